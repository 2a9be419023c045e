#include "engine/ui/graphic.h"

namespace engine {

DESCRIBE(Image::Type) { VALUES(Simple, Sliced, Tiled, Filled) }
DESCRIBE(Image::FillMethod) { VALUES(Horizontal, Vertical, Radial90, Radial180, Radial360) }
DESCRIBE(Image, Graphic) {
    PROPERTIES(sprite, imageType, preserveAspect, fillCenter, pixelsPerUnitMultiplier, fillAmount, fillMethod, fillOrigin, fillClockwise)
    VIEWS(overrideSprite)
}
DESCRIBE(RawImage, Graphic) { PROPERTIES(texture, uvRect) }

void Image::sprite(Ref<Sprite> v) {
    if (!(v == sprite_)) {
        sprite_ = v;
        SetVerticesDirty();
        SetLayoutDirty();
    }
}
void Image::overrideSprite(Ref<Sprite> v) {
    if (!(v == override_)) {
        override_ = v;
        SetVerticesDirty();
        SetLayoutDirty();
    }
}
void Image::imageType(Type v) { Set(type_, v); }
void Image::preserveAspect(bool v) { Set(preserveAspect_, v); }
void Image::fillCenter(bool v) { Set(fillCenter_, v); }
void Image::pixelsPerUnitMultiplier(float v) { Set(multiplier_, std::max(v, 0.01f)); }
void Image::fillAmount(float v) { Set(fillAmount_, std::isnan(v) ? 0 : Clamp01(v)); }
void Image::fillMethod(FillMethod v) { Set(fillMethod_, v); }
void Image::fillOrigin(int v) { Set(fillOrigin_, v); }
void Image::fillClockwise(bool v) { Set(fillClockwise_, v); }

float Image::pixelsPerUnit() {
    auto s = overrideSprite();
    auto c = canvas();
    float reference = c ? c->rootCanvas()->referencePixelsPerUnit : 100;
    return (s ? s->pixelsPerUnit : 100) / (reference > 0 ? reference : 100);
}
Vector2 Image::PreferredSize() {
    auto s = overrideSprite();
    return s ? s->rect.size() / pixelsPerUnit() : Vector2();
}
void Image::SetNativeSize() {
    auto r = rectTransform();
    if (!r || !overrideSprite()) return;
    r->anchorMax(r->anchorMin());
    r->sizeDelta(PreferredSize());
    SetAllDirty();
}
Ref<Texture> Image::mainTexture() {
    auto s = overrideSprite();
    return s && s->texture ? s->texture : Texture::White();
}

// The whole rectangle, or the largest part of it with the sprite's proportions.
Rect Image::DrawingRect() {
    Rect r = PixelAdjustedRect();
    auto s = overrideSprite();
    if (!preserveAspect_ || !s || s->rect.width <= 0 || s->rect.height <= 0 || r.height <= 0) return r;
    Vector2 pivot = rectTransform()->pivot();
    float wanted = s->rect.width / s->rect.height;
    if (wanted > r.width / r.height) {
        float h = r.width / wanted;
        r.y += (r.height - h) * pivot.y;
        r.height = h;
    } else {
        float w = r.height * wanted;
        r.x += (r.width - w) * pivot.x;
        r.width = w;
    }
    return r;
}

static Rect Part(Rect of, float x0, float y0, float x1, float y1) {
    return {of.x + of.width * x0, of.y + of.height * y0, of.width * (x1 - x0), of.height * (y1 - y0)};
}

void Image::OnPopulateMesh(VertexBuilder& b) {
    b.Clear();
    auto s = overrideSprite();
    bool bordered = s && (s->border.x > 0 || s->border.y > 0 || s->border.z > 0 || s->border.w > 0);
    if (type_ == Type::Filled) Fill(b);
    else if (type_ == Type::Tiled && s) Slice(b, true);
    else if (type_ == Type::Sliced && bordered) Slice(b, false);
    else b.AddQuad(DrawingRect(), s ? s->outerUV() : Rect{0, 0, 1, 1}, color());
}

// Nine parts: corners keep their size, edges and the middle stretch, or repeat.
void Image::Slice(VertexBuilder& b, bool tiled) {
    auto s = overrideSprite();
    Rect r = PixelAdjustedRect(), outer = s->outerUV(), inner = s->innerUV();
    float unit = pixelsPerUnit() * multiplier_;
    Vector4 border = s->border * (1 / unit);  // left, bottom, right, top
    for (int axis = 0; axis < 2; ++axis) {    // borders share what room there is
        float both = border[axis] + border[axis + 2], room = r.size()[axis];
        if (both > room && both > 0) {
            border[axis] *= room / both;
            border[axis + 2] *= room / both;
        }
    }
    float x[] = {r.x, r.x + border.x, r.xMax() - border.z, r.xMax()}, y[] = {r.y, r.y + border.y, r.yMax() - border.w, r.yMax()};
    float u[] = {outer.x, inner.x, inner.xMax(), outer.xMax()}, v[] = {outer.y, inner.y, inner.yMax(), outer.yMax()};
    Vector2 tile = (s->rect.size() - Vector2(s->border.x + s->border.z, s->border.y + s->border.w)) / unit;
    constexpr float MostTiles = 100;  // a side; more would only cost time
    for (int i = 0; i < 3; ++i)
        for (int j = 0; j < 3; ++j) {
            if ((i == 1 && j == 1 && !fillCenter_) || x[i + 1] <= x[i] || y[j + 1] <= y[j]) continue;
            Rect box{x[i], y[j], x[i + 1] - x[i], y[j + 1] - y[j]}, uv{u[i], v[j], u[i + 1] - u[i], v[j + 1] - v[j]};
            float w = tiled && i == 1 && tile.x > 0 ? std::max(tile.x, box.width / MostTiles) : box.width;
            float h = tiled && j == 1 && tile.y > 0 ? std::max(tile.y, box.height / MostTiles) : box.height;
            for (float top = 0; top < box.height; top += h)
                for (float left = 0; left < box.width; left += w) {
                    float right = std::min(left + w, box.width), up = std::min(top + h, box.height);
                    b.AddQuad({box.x + left, box.y + top, right - left, up - top}, Part(uv, 0, 0, (right - left) / w, (up - top) / h),
                              color());
                }
        }
}

void Image::Fill(VertexBuilder& b) {
    if (fillAmount_ < 0.001f) return;
    auto s = overrideSprite();
    Rect r = DrawingRect(), uv = s ? s->outerUV() : Rect{0, 0, 1, 1};
    float f = fillAmount_;
    if (fillMethod_ <= FillMethod::Vertical) {
        bool across = fillMethod_ == FillMethod::Horizontal;
        float from = fillOrigin_ == 1 ? 1 - f : 0, to = fillOrigin_ == 1 ? 1 : f;
        float x0 = across ? from : 0, x1 = across ? to : 1, y0 = across ? 0 : from, y1 = across ? 1 : to;
        return b.AddQuad(Part(r, x0, y0, x1, y1), Part(uv, x0, y0, x1, y1), color());
    }
    if (f == 1) return b.AddQuad(r, uv, color());
    // A fan around the point that the hand turns about. Angles count as in the square that each quarter is stretched from, so
    // that an eighth of a turn always points into a corner.
    static const Vector2 corners[] = {{0, 0}, {0, 1}, {1, 1}, {1, 0}}, sides[] = {{0.5f, 0}, {0, 0.5f}, {0.5f, 1}, {1, 0.5f}};
    int origin = fillOrigin_ & 3;
    Vector2 center{0.5f, 0.5f}, reach{0.5f, 0.5f};
    float begin, whole = 360;
    if (fillMethod_ == FillMethod::Radial360) {
        begin = float(origin) * 90 - 90;
    } else {
        bool half = fillMethod_ == FillMethod::Radial180;
        whole = half ? 180 : 90;
        center = half ? sides[origin] : corners[origin];
        reach = {center.x == 0.5f ? 0.5f : 1, center.y == 0.5f ? 0.5f : 1};
        float middle = (half ? 90 : 45) - float(origin) * 90;  // straight into the rectangle
        begin = middle + (fillClockwise_ ? whole / 2 : -whole / 2);
    }
    float turn = (fillClockwise_ ? -1 : 1) * whole * f;
    auto add = [&](Vector2 at) {
        b.AddVertex({r.x + r.width * at.x, r.y + r.height * at.y}, color(), {uv.x + uv.width * at.x, uv.y + uv.height * at.y, 0, 0});
    };
    auto onEdge = [&](float degrees) {
        float c = std::cos(degrees * DegToRad), n = std::sin(degrees * DegToRad), longest = std::max(std::fabs(c), std::fabs(n));
        add(center + Vector2(c, n) / longest * reach);
    };
    add(center);
    onEdge(begin);
    int step = turn < 0 ? -1 : 1;
    for (int corner = step > 0 ? FloorToInt((begin - 45) / 90) + 1 : CeilToInt((begin - 45) / 90) - 1;; corner += step) {
        float at = float(corner) * 90 + 45;
        if ((at - begin - turn) * float(step) >= 0) break;
        onEdge(at);
    }
    onEdge(begin + turn);
    for (int i = 1; i + 1 < b.VertexCount(); ++i) b.AddTriangle(0, i, i + 1);
}

void RawImage::texture(Ref<Texture> v) {
    if (!(v == texture_)) {
        texture_ = v;
        SetVerticesDirty();
    }
}
void RawImage::uvRect(Rect v) {
    if (!(v == uvRect_)) {
        uvRect_ = v;
        SetVerticesDirty();
    }
}
Ref<Texture> RawImage::mainTexture() { return texture_ ? texture_ : Texture::White(); }
void RawImage::SetNativeSize() {
    auto r = rectTransform();
    if (!r || !texture_) return;
    r->anchorMax(r->anchorMin());
    r->sizeDelta({texture_->width() * uvRect_.width, texture_->height() * uvRect_.height});
}
void RawImage::OnPopulateMesh(VertexBuilder& b) {
    b.Clear();
    b.AddQuad(PixelAdjustedRect(), uvRect_, color());
}

}
