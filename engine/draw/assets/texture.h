#pragma once
#include <span>
#include "engine/core/asset.h"

namespace engine {

// The drawing knows by it when the object has gone for which it keeps something.
using LifeSign = std::shared_ptr<const bool>;
inline LifeSign NewLifeSign() { return std::make_shared<bool>(); }

enum class FilterMode { Point, Bilinear, Trilinear };
enum class WrapMode { Repeat, Clamp, Mirror };

// A picture: rows from the bottom, four bytes a pixel. It lives in memory; the drawing uploads it when it first shows it.
class Texture : public Asset {
public:
    FilterMode filterMode = FilterMode::Bilinear;
    WrapMode wrapMode = WrapMode::Clamp;

    static Ref<Texture> Create(int width, int height);  // transparent black
    static Ref<Texture> White();                        // one white pixel

    int width() const { return width_; }
    int height() const { return height_; }
    void Resize(int width, int height);             // clears it
    bool LoadImage(std::span<const uint8_t> file);  // PNG or JPEG; takes its size. False: not a picture, unchanged
    std::string EncodePng() const;
    bool SavePng(const std::string& path) const;

    Color GetPixel(int x, int y) const;
    void SetPixel(int x, int y, Color color);
    List<Color> GetPixels() const;
    void SetPixels(const List<Color>& colors);  // fractions are kept at 8 bits
    void ReadPixels(Rect from);                 // from the active render texture, or else the last frame
    void FillClear();                           // of a loaded one, for see-through things; solid ones show it as it is
    void Apply() { ApplyRows(0, height_); }     // call after writing to pixels
    void ApplyRows(int from, int to);           // the same when only these have changed

    List<uint32_t> pixels;  // red in the lowest byte
    List<uint8_t> alphas;   // instead of pixels: white ones, such as letters
    uint32_t version = 0;   // the drawing uploads again when it has changed
    struct Rows {
        int from = 0, to = 0;
        uint32_t since = 0;
    } changed;  // after that version

protected:
    int width_ = 0, height_ = 0;
    bool isRaw_ = false;  // its clear pixels are to be filled
};

// A texture that cameras draw into.
class RenderTexture : public Texture {
public:
    int depthBits = 24;
    LifeSign life = NewLifeSign();

    static Ref<RenderTexture> Create(int width, int height, int depthBits = 24);
    void Release() { life = NewLifeSign(); }  // gives up its picture; the next one drawn into it begins anew
    void Clear(Color to);                     // its colours and its depth
    static Ref<RenderTexture> GetTemporary(int width, int height, int depthBits = 0);
    static void ReleaseTemporary(Ref<RenderTexture> texture);  // may be handed out again
    static Ref<RenderTexture> active;                          // where ReadPixels reads; none: the screen
};

}
