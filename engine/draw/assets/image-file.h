#pragma once
#include "engine/draw/assets/texture.h"

namespace engine {

// As JPEG where the path ends with ".jpg" or ".jpeg", else as PNG. False, with an error in the log: it can't be written.
bool SaveImage(const Texture& picture, const std::string& path, int jpegQuality = 85);

// How many a PNG or JPEG will have; 0: it is neither. A few kB may unfold to hundreds of MB.
int64_t PixelsOf(std::span<const uint8_t> file);

}
