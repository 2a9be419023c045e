#include "engine/draw/assets/texture.h"
#include "engine/core/begins-anew.h"
#include "engine/core/clock.h"
#include "engine/draw/assets/material.h"
#include "engine/draw/output/picture.h"
#include <deque>

namespace engine {

DESCRIBE(FilterMode) { VALUES(Point, Bilinear, Trilinear) }
DESCRIBE(WrapMode) { VALUES(Repeat, Clamp, Mirror) }
DESCRIBE(Texture, Asset) {
    FIELDS(filterMode, wrapMode)
    VIEWS(width, height)
    METHODS(Create, Resize, EncodePng, SavePng, GetPixel, SetPixel, GetPixels, SetPixels, ReadPixels, Apply, White)
    METHOD(LoadImage, [](Ref<Texture> self, std::string file) {
        return self->LoadImage({reinterpret_cast<const uint8_t*>(file.data()), file.size()});
    })
}
DESCRIBE(RenderTexture, Texture) {
    STATICS(active)
    METHODS(Create, GetTemporary, ReleaseTemporary, Release)
    FUNCTIONS(Blit)
}

static uint32_t Pack(Color c) {
    auto byte = [](float v) { return uint32_t(Clamp01(v) * 255 + 0.5f); };
    return byte(c.r) | byte(c.g) << 8 | byte(c.b) << 16 | byte(c.a) << 24;
}
static Color Unpack(uint32_t p) { return {(p & 255) / 255.f, (p >> 8 & 255) / 255.f, (p >> 16 & 255) / 255.f, (p >> 24) / 255.f}; }

Ref<Texture> Texture::Create(int width, int height) {
    auto t = New<Texture>();
    t->Resize(width, height);
    return t;
}

void Texture::Resize(int width, int height) {
    if (width < 1 || height < 1 || width > 16384 || height > 16384)
        throw Error(Format("a texture can't have {} × {} pixels", width, height));
    width_ = width;
    height_ = height;
    if (alphas.empty()) pixels.assign(size_t(width) * height, 0);
    else alphas.assign(size_t(width) * height, 0);
    Apply();
}

// Clear pixels hold whatever a program left there, which would show as a rim where filtering mixes it in: they take the next edge's colour.
// All of them, since one pixel of a large picture that is shown small mixes many.
void Texture::FillClear() {
    if (!std::exchange(isRaw_, false)) return;
    const std::span all(pixels);  // an atlas has millions
    const int count = pixels.count();
    std::vector<bool> clear(all.size());  // and still without a colour
    for (int i = 0; i < count; ++i) clear[i] = !(all[i] >> 24);
    auto IsClear = [&](int i) { return i >= 0 && i < count && clear[i]; };
    std::deque<int> edge;
    for (int i = 0; i < count; ++i)
        if (!clear[i] && (IsClear(i - 1) || IsClear(i + 1) || IsClear(i - width_) || IsClear(i + width_))) edge.push_back(i);
    for (; !edge.empty(); edge.pop_front())
        for (const int from = edge.front(); int to : {from - 1, from + 1, from - width_, from + width_})
            if (IsClear(to)) {
                all[to] = all[from] & 0xffffff;
                clear[to] = false;
                edge.push_back(to);
            }
    Apply();
}

void Texture::ApplyRows(int from, int to) {
    changed.from = std::min(changed.from, from);
    changed.to = std::max(changed.to, to);
    ++version;
}

Color Texture::GetPixel(int x, int y) const {
    const size_t at = size_t(Clamp(y, 0, height_ - 1)) * width_ + Clamp(x, 0, width_ - 1);
    if (!alphas.empty()) return {1, 1, 1, float(alphas[at]) / 255};
    return pixels.empty() ? Color::clear : Unpack(pixels[at]);
}

void Texture::SetPixel(int x, int y, Color color) {
    if (x >= 0 && y >= 0 && x < width_ && y < height_ && !pixels.empty()) pixels[size_t(y) * width_ + x] = Pack(color);
}

List<Color> Texture::GetPixels() const {
    List<Color> all(pixels.size());
    std::transform(pixels.begin(), pixels.end(), all.begin(), Unpack);
    return all;
}

void Texture::SetPixels(const List<Color>& colors) {
    if (colors.size() != pixels.size()) throw Error(Format("{} colours for a texture of {} pixels", colors.size(), pixels.size()));
    std::transform(colors.begin(), colors.end(), pixels.begin(), Pack);
}

Ref<Texture> Texture::White() {
    static Ref<Texture> white;
    if (!white) {
        white = Create(1, 1);
        white->name("White");
        white->pixels = {0xffffffff};
    }
    return white;
}

Ref<RenderTexture> RenderTexture::active;
static const BeginsAnew target(RenderTexture::active);
static List<std::pair<Ref<RenderTexture>, int>> spare;  // and when they came back

Ref<RenderTexture> RenderTexture::Create(int width, int height, int depthBits) {
    auto t = New<RenderTexture>();
    t->width_ = width;
    t->height_ = height;
    t->depthBits = depthBits;
    return t;
}

Ref<RenderTexture> RenderTexture::GetTemporary(int width, int height, int depthBits) {
    for (int i = spare.count() - 1; i >= 0; --i)
        if (auto& t = spare[i].first; t && t->width_ == width && t->height_ == height) return spare.Take(i).first;
    return Create(width, height, depthBits);
}

// Effects take the same ones again in each frame; those that nobody has wanted for a second go as others come back.
void RenderTexture::ReleaseTemporary(Ref<RenderTexture> texture) {
    if (!texture || std::ranges::any_of(spare, [&](auto& s) { return s.first == texture; })) return;
    std::erase_if(spare, [](auto& s) { return std::abs(Time::frameCount() - s.second) > 60; });
    spare.push_back({texture, Time::frameCount()});
}

}
