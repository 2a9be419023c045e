#include "engine/draw/sprite.h"
#include "engine/draw/draw-list.h"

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
    s->rect = rect, s->pivot = {rect.width * pivot.x, rect.height * pivot.y}, s->pixelsPerUnit = pixelsPerUnit;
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
    return {(rect.x + border.x) / w, (rect.y + border.y) / h, (rect.width - border.x - border.z) / w, (rect.height - border.y - border.w) / h};
}

Bounds Sprite::bounds() const {
    Bounds b;
    Vector2 low = pivot * -1.f / pixelsPerUnit, high = (rect.size() - pivot) / pixelsPerUnit;
    if (!vertices.empty()) {
        low = high = vertices[0];
        for (auto v : vertices) low = {std::min(low.x, v.x), std::min(low.y, v.y)}, high = {std::max(high.x, v.x), std::max(high.y, v.y)};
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
    if (!t->LoadImage({reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size()})) throw Error(path + ": not a PNG or JPEG picture");
    return t;
}

// The whole picture as a sprite with its pivot in the middle; other cuts are content of their own, naming the picture.
static Ref<Object> ReadSprite(const std::string&, const std::string& path) {
    auto t = Load<Texture>(path);
    if (!t) throw Error(path + ": no picture");
    return Sprite::Create(t, {0, 0, float(t->width()), float(t->height())}, {0.5f, 0.5f});
}

static const Importer textures({".png", ".jpg", ".jpeg"}, classOf<Texture>, ReadTexture);
static const Importer wholeSprites({".png", ".jpg", ".jpeg"}, classOf<Sprite>, ReadSprite);

// "sprite:square", "sprite:circle": white, one unit wide, for games that need no picture.
static const BuiltIn plainSprites("sprite", classOf<Sprite>, [](const std::string& rest) -> Ref<Object> {
    constexpr int size = 128;
    bool round = rest == "circle";
    if (!round && rest != "square") throw Error("no such sprite: " + rest);
    auto t = Texture::Create(round ? size : 4, round ? size : 4);
    for (int y = 0; y < t->height(); ++y)
        for (int x = 0; x < t->width(); ++x) {
            float edge = size / 2.f - 1 - std::hypot(x + 0.5f - size / 2.f, y + 0.5f - size / 2.f);
            t->SetPixel(x, y, {1, 1, 1, round ? Clamp01(edge + 0.5f) : 1});
        }
    float pixels = float(t->width());
    return Sprite::Create(t, {0, 0, pixels, pixels}, {0.5f, 0.5f}, pixels);
});

}
