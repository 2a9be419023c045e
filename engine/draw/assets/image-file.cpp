#include "engine/draw/assets/image-file.h"
#include <fstream>
#include <spng.h>
#include <turbojpeg.h>

namespace engine {

using Png = std::unique_ptr<spng_ctx, decltype(&spng_ctx_free)>;
using Jpeg = std::unique_ptr<void, decltype(&tjDestroy)>;

// Perhaps a stranger's: both libraries are made for that.
struct ImageFile {
    const Png png{spng_ctx_new(0), spng_ctx_free};
    const Jpeg jpeg{tjInitDecompress(), tjDestroy};
    bool isPng;
    int width = 0, height = 0;  // 0: it is neither
    int sampling = 0, colors = 0;

    explicit ImageFile(std::span<const uint8_t> file) {
        constexpr size_t MostBeside = 16 << 20;  // bytes of texts and the like, which may be packed, too
        spng_ihdr header;
        spng_set_png_buffer(png.get(), file.data(), file.size());
        spng_set_chunk_limits(png.get(), MostBeside, MostBeside);
        isPng = !spng_get_ihdr(png.get(), &header);
        if (isPng) {
            width = int(header.width);
            height = int(header.height);
        } else tjDecompressHeader3(jpeg.get(), file.data(), file.size(), &width, &height, &sampling, &colors);
    }
};

int64_t PixelsOf(std::span<const uint8_t> file) {
    const ImageFile image(file);
    return int64_t(image.width) * image.height;
}

bool Texture::LoadImage(std::span<const uint8_t> file) {
    constexpr int MostSide = 8192;
    const ImageFile image(file);
    const int width = image.width, height = image.height;
    if (!width || std::max(width, height) > MostSide) return false;
    List<uint32_t> rows(size_t(width) * height);  // files begin at the top
    if (image.isPng) {
        if (spng_decode_image(image.png.get(), rows.data(), rows.size() * 4, SPNG_FMT_RGBA8, SPNG_DECODE_TRNS)) return false;
    } else {
        const bool printed = image.colors == TJCS_CMYK || image.colors == TJCS_YCCK;
        const auto jpeg = image.jpeg.get();
        if (tjDecompress2(jpeg, file.data(), file.size(), reinterpret_cast<uint8_t*>(rows.data()), width, 0, height,
                          printed ? TJPF_CMYK : TJPF_RGBA, TJFLAG_LIMITSCANS) &&
            tjGetErrorCode(jpeg) == TJERR_FATAL)
            return false;
        for (size_t i = 0; printed && i < rows.size(); ++i) {
            const uint32_t inks = rows[i], black = inks >> 24;
            auto light = [&](int at) { return (inks >> at & 255) * black / 255 << at; };
            rows[i] = light(0) | light(8) | light(16) | 255u << 24;
        }
    }
    Resize(width, height);
    for (int y = 0; y < height; ++y) std::copy_n(&rows[size_t(height - 1 - y) * width], width, &pixels[size_t(y) * width]);
    isRaw_ = true;
    return true;
}

std::string Texture::EncodePng() const {
    if (pixels.empty()) return {};
    const Png png(spng_ctx_new(SPNG_CTX_ENCODER), spng_ctx_free);
    spng_ihdr header{.width = uint32_t(width_), .height = uint32_t(height_), .bit_depth = 8, .color_type = SPNG_COLOR_TYPE_TRUECOLOR_ALPHA};
    spng_set_ihdr(png.get(), &header);
    spng_set_option(png.get(), SPNG_ENCODE_TO_BUFFER, 1);
    spng_encode_image(png.get(), nullptr, 0, SPNG_FMT_PNG, SPNG_ENCODE_PROGRESSIVE | SPNG_ENCODE_FINALIZE);
    for (int y = height_; y--;) spng_encode_row(png.get(), &pixels[size_t(y) * width_], size_t(width_) * 4);
    size_t size = 0;
    const std::unique_ptr<void, decltype(&std::free)> bytes(spng_get_png_buffer(png.get(), &size, nullptr), std::free);
    return {static_cast<char*>(bytes.get()), size};  // none when one of these has failed
}

static std::string EncodeJpeg(const Texture& picture, int quality) {
    if (picture.pixels.empty()) return {};
    const Jpeg jpeg(tjInitCompress(), tjDestroy);
    const int sampling = quality > 90 ? TJSAMP_444 : TJSAMP_420;
    std::string out(tjBufSize(picture.width(), picture.height(), sampling), 0);
    auto* bytes = reinterpret_cast<uint8_t*>(out.data());
    unsigned long size = 0;
    const bool failed = tjCompress2(jpeg.get(), reinterpret_cast<const uint8_t*>(picture.pixels.data()), picture.width(), 0,
                                    picture.height(), TJPF_RGBA, &bytes, &size, sampling, quality, TJFLAG_BOTTOMUP | TJFLAG_NOREALLOC);
    out.resize(failed ? 0 : size);
    return out;
}

static bool WriteImage(const std::string& bytes, const std::string& path) {
    std::ofstream file(path, std::ios::binary);
    file << bytes;
    file.close();
    if (bytes.empty() || !file) {
        Log(LogLevel::Error, "can't write the picture " + path);
        return false;
    }
    return true;
}

bool Texture::SavePng(const std::string& path) const { return WriteImage(EncodePng(), path); }
bool SaveImage(const Texture& picture, const std::string& path, int jpegQuality) {
    return WriteImage(path.ends_with(".jpg") || path.ends_with(".jpeg") ? EncodeJpeg(picture, jpegQuality) : picture.EncodePng(), path);
}

}
