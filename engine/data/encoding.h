#pragma once
#include "engine/data/text.h"

namespace engine {

// The way back of FromEncoding. None: there is no such encoding, or it lacks a character.
std::optional<std::string> ToEncoding(std::string_view text, const std::string& name);

}
