#pragma once
#include "engine/draw/renderer.h"

namespace engine {

// A piece of a texture, with its outline in units. Rectangles are in pixels from the texture's lower left corner.
class Sprite : public Asset {
public:
    Ref<Texture> texture;
    Rect rect;
    Vector2 pivot;   // in pixels from the rectangle's lower left corner
    Vector4 border;  // left, bottom, right, top: what slicing leaves unstretched
    float pixelsPerUnit = 100;
    List<Vector2> vertices;  // an outline of its own; empty: the rectangle's corners
    List<Vector2> uv;
    List<int> triangles;

    static Ref<Sprite> Create(Ref<Texture> texture, Rect rect, Vector2 pivot, float pixelsPerUnit = 100);  // pivot as a fraction

    Rect textureRect() const { return rect; }
    Rect outerUV() const;   // the rectangle as fractions of the texture
    Rect innerUV() const;   // without the border
    Bounds bounds() const;  // in units, the pivot at 0
};

class SpriteAtlas : public Asset {
public:
    List<Ref<Sprite>> sprites;
    Ref<Sprite> GetSprite(const std::string& name) const;  // none when missing
    int spriteCount() const { return int(sprites.size()); }
};

class SpriteRenderer : public Renderer {
public:
    Ref<Sprite> sprite;
    Color color;
    bool flipX = false, flipY = false;

    Bounds localBounds() const override;
    void Draw(DrawList&) override;
};

// Stored only: no rule reads the pixels behind it.
class SpriteMask : public Component {
public:
    Ref<Sprite> sprite;
};

}
