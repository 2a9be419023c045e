#include "engine/draw/sprite.h"
#include "engine/draw/output/draw-list.h"

namespace engine {

DESCRIBE(Sprite, Asset) {
    FIELDS(texture, rect, pivot, border, pixelsPerUnit, vertices, uv, triangles)
    VIEWS(textureRect, outerUV, innerUV, bounds)
    METHODS(Create)
}
DESCRIBE(SpriteAtlas, Asset) {
    FIELDS(sprites)
    VIEWS(spriteCount)
    METHODS(GetSprite)
}
DESCRIBE(SpriteRenderer, Renderer) { FIELDS(sprite, color, flipX, flipY) }
DESCRIBE(SpriteMask, Component) { FIELDS(sprite) }

Ref<Sprite> Sprite::Create(Ref<Texture> texture, Rect rect, Vector2 pivot, float pixelsPerUnit) {
    auto s = New<Sprite>();
    s->texture = std::move(texture);
    s->rect = rect;
    s->pivot = {rect.width * pivot.x, rect.height * pivot.y};
    s->pixelsPerUnit = pixelsPerUnit;
    return s;
}

Rect Sprite::outerUV() const {
    if (!texture) return {0, 0, 1, 1};
    float w = float(texture->width()), h = float(texture->height());
    return {rect.x / w, rect.y / h, rect.width / w, rect.height / h};
}

Rect Sprite::innerUV() const {
    if (!texture) return {0, 0, 1, 1};
    float w = float(texture->width()), h = float(texture->height());
    return {(rect.x + border.x) / w, (rect.y + border.y) / h, (rect.width - border.x - border.z) / w,
            (rect.height - border.y - border.w) / h};
}

Bounds Sprite::bounds() const {
    Bounds b;
    Vector2 low = pivot * -1.f / pixelsPerUnit, high = (rect.size() - pivot) / pixelsPerUnit;
    if (!vertices.empty()) {
        low = high = vertices[0];
        for (auto v : vertices) {
            low = {std::min(low.x, v.x), std::min(low.y, v.y)};
            high = {std::max(high.x, v.x), std::max(high.y, v.y)};
        }
    }
    b.SetMinMax(low, high);
    return b;
}

Ref<Sprite> SpriteAtlas::GetSprite(const std::string& name) const {
    for (auto& s : sprites)
        if (s && s->name() == name) return s;
    return {};
}

Bounds SpriteRenderer::localBounds() const {
    Bounds b = sprite ? sprite->bounds() : Bounds();
    if (flipX) b.center.x = -b.center.x;
    if (flipY) b.center.y = -b.center.y;
    return b;
}

void SpriteRenderer::Draw(DrawList& list) {
    if (!sprite || color.a <= 0) return;
    const Matrix4& place = transform->localToWorld();
    auto At = [&](Vector2 p) { return place.MultiplyPoint3x4({flipX ? -p.x : p.x, flipY ? -p.y : p.y}); };
    if (sprite->vertices.size() < 3 || sprite->uv.size() != sprite->vertices.size()) {
        Bounds b = sprite->bounds();
        Vector2 low = b.min(), high = b.max();
        list.AddQuad(*this, {At(low), At({high.x, low.y}), At(high), At({low.x, high.y})}, sprite->outerUV(), color, sprite->texture);
        return;
    }
    List<CanvasVertex> vertices;
    for (size_t i = 0; i < sprite->vertices.size(); ++i) vertices.push_back({At(sprite->vertices[i]), sprite->uv[i], color});
    list.Add(*this, vertices, List<uint32_t>(sprite->triangles.begin(), sprite->triangles.end()), sprite->texture);
}

// ---- pictures in content --------------------------------------------------------------------------------------------------------

static Ref<Object> ReadTexture(const std::string& bytes, const std::string& path) {
    auto t = New<Texture>();
    t->wrapMode = WrapMode::Repeat;
    if (!t->LoadImage({reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size()}))
        throw Error(path + ": not a PNG or JPEG picture of at most 8192 pixels a side");
    return t;
}

// The whole picture as a sprite with its pivot in the middle; other cuts are content of their own, naming the picture.
static Ref<Object> ReadSprite(const std::string& bytes, const std::string& path) {
    auto t = As<Texture>(ReadTexture(bytes, path));
    t->wrapMode = WrapMode::Clamp;
    return Sprite::Create(t, {0, 0, float(t->width()), float(t->height())}, {0.5f, 0.5f});
}

static const Importer textures({".png", ".jpg", ".jpeg"}, classOf<Texture>, ReadTexture);

// A cut of a picture, in its pixels; without "rect" all of it, without "pivot" the middle is at the object's place:
//     {"texture": "pictures/all.png", "rect": [0, 64, 64, 64], "border": [8, 8, 8, 8]}
static const Importer cuts({".sprite"}, classOf<Sprite>, [](const std::string& bytes, const std::string& place) -> Ref<Object> {
    auto s = New<Sprite>();
    constexpr Vector2 none{-1e9f, 0};
    s->pivot = none;
    ReadFields(*s, bytes, place);
    if (s->texture && s->rect.width <= 0) s->rect = {0, 0, float(s->texture->width()), float(s->texture->height())};
    if (s->pivot.x == none.x) s->pivot = s->rect.size() / 2;
    return s;
});
static const Importer wholeSprites({".png", ".jpg", ".jpeg"}, classOf<Sprite>, ReadSprite);  // behind the cuts, which templates write out
static const Importer atlases({".atlas", ".spriteatlas"}, classOf<SpriteAtlas>,
                              [](const std::string& bytes, const std::string& place) -> Ref<Object> {
                                  auto a = New<SpriteAtlas>();
                                  ReadFields(*a, bytes, place);
                                  return a;
                              });

// ---- plain shapes ---------------------------------------------------------------------------------------------------------------

// How far a point lies inside the shape; the shape fills [−1, 1] on both axes.
static float Inside(const std::string& shape, Vector2 p) {
    auto Polygon = [&](std::initializer_list<Vector2> corners) {
        float nearest = Infinity;
        bool inside = false;
        Vector2 a = *(corners.end() - 1);
        for (Vector2 b : corners) {
            Vector2 side = b - a, to = p - a;
            nearest = std::min(nearest, (to - side * Clamp01(Vector2::Dot(to, side) / side.lengthSquared())).length());
            if ((a.y > p.y) != (b.y > p.y) && p.x < a.x + side.x * (p.y - a.y) / side.y) inside = !inside;
            a = b;
        }
        return inside ? nearest : -nearest;
    };
    auto Box = [&](Vector2 half, float corner) {
        Vector2 q{std::fabs(p.x) - half.x + corner, std::fabs(p.y) - half.y + corner};
        return corner - Vector2(std::max(q.x, 0.f), std::max(q.y, 0.f)).length() - std::min(std::max(q.x, q.y), 0.f);
    };
    if (shape == "square") return 1;
    if (shape == "fade") return ((p.y + 1) / 2 - 0.5f) / 64;  // from clear at the bottom to full at the top
    if (shape == "glow") return (SmoothStep(1, 0, p.length()) - 0.5f) / 64;
    if (shape == "circle") return 1 - p.length();
    if (shape == "ring") return 0.12f - std::fabs(p.length() - 0.88f);
    if (shape == "rounded") return Box({1, 1}, 0.5f);
    if (shape == "frame") return std::min(Box({1, 1}, 0.5f), 0.12f - Box({1, 1}, 0.5f));
    if (shape == "dome") return std::min(1 - p.length(), p.y);
    if (shape == "diamond") return Polygon({{-1, 0}, {0, 1}, {1, 0}, {0, -1}});
    if (shape == "triangle") return Polygon({{-1, -0.87f}, {0, 0.87f}, {1, -0.87f}});
    if (shape == "star")
        return Polygon({{0, 1},
                        {0.24f, 0.33f},
                        {0.95f, 0.31f},
                        {0.38f, -0.12f},
                        {0.59f, -0.81f},
                        {0, -0.4f},
                        {-0.59f, -0.81f},
                        {-0.38f, -0.12f},
                        {-0.95f, 0.31f},
                        {-0.24f, 0.33f}});
    if (shape == "arrow")
        return Polygon({{-0.9f, 0.3f}, {0.1f, 0.3f}, {0.1f, 0.8f}, {0.9f, 0}, {0.1f, -0.8f}, {0.1f, -0.3f}, {-0.9f, -0.3f}});
    if (shape == "check") return Polygon({{-0.9f, 0}, {-0.6f, 0.3f}, {-0.25f, -0.05f}, {0.6f, 0.8f}, {0.9f, 0.5f}, {-0.25f, -0.65f}});
    if (shape == "cross") {
        p = {(p.x + p.y) * 0.7071f, (p.x - p.y) * 0.7071f};
        return std::max(Box({1.1f, 0.2f}, 0.05f), Box({0.2f, 1.1f}, 0.05f));
    }
    if (shape == "heart") {
        p = {std::fabs(p.x), p.y + 0.1f};
        return std::max(0.52f - (p - Vector2(0.45f, 0.35f)).length(),
                        Polygon({{0, -0.9f}, {-0.1f, 0.35f}, {0, 0.6f}, {0.45f, 0.6f}, {0.86f, 0.02f}}));
    }
    throw Error("no such sprite: " + shape);
}

// White and one unit wide, for all that needs no picture of its own: "sprite:star". "rounded" and "frame" keep their corners when sliced.
static const BuiltIn plainSprites("sprite", classOf<Sprite>, [](const std::string& shape) -> Ref<Object> {
    constexpr int size = 128;
    auto t = Texture::Create(size, size);
    for (int y = 0; y < size; ++y)
        for (int x = 0; x < size; ++x) {
            Vector2 p{(float(x) + 0.5f) * 2 / size - 1, (float(y) + 0.5f) * 2 / size - 1};
            t->SetPixel(x, y, {1, 1, 1, Clamp01(Inside(shape, p) * size / 2 + 0.5f)});
        }
    auto s = Sprite::Create(t, {0, 0, size, size}, {0.5f, 0.5f}, size);
    if (shape == "rounded" || shape == "frame") s->border = {size / 4.f, size / 4.f, size / 4.f, size / 4.f};
    s->name(shape);
    return s;
});

}
