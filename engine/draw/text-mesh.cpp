#include "engine/draw/text-mesh.h"
#include "engine/draw/assets/phrases.h"
#include "engine/draw/output/draw-list.h"

namespace engine {

DESCRIBE(TextAlignment) { VALUES(Left, Center, Right) }
DESCRIBE(TextMesh, Renderer) {
    FIELDS(text, color, outline, font, fontSize, fontStyle, characterSize, lineSpacing, tabSize, offsetZ, anchor, alignment, richText)
}

// A letter of size 10 is one unit high.
TextLayout TextMesh::Layout(Vector2& corner) const {
    TextStyle style;
    style.font = font;
    style.size = float(fontSize ? fontSize : 13) * characterSize / 10;
    style.style = fontStyle;
    style.anchor = TextAnchor(int(alignment));
    style.lineSpacing = lineSpacing;
    style.markup = richText;
    TextLayout layout = LayoutWords(text, style);
    corner = {-layout.width * float(int(anchor) % 3) / 2, layout.height * float(int(anchor) / 3) / 2};  // upper left
    return layout;
}

Bounds TextMesh::localBounds() const {
    Vector2 corner;
    TextLayout layout = Layout(corner);
    Bounds b;
    b.SetMinMax({corner.x, corner.y - layout.height, offsetZ}, {corner.x + layout.width, corner.y, offsetZ});
    return b;
}

void TextMesh::Draw(DrawList& list) {
    Vector2 corner;
    TextLayout layout = Layout(corner);
    Ref<Font> letters = font ? font : Font::Default();
    auto OnScreen = [&](Vector3 local) { return list.camera.WorldToScreenPoint(transform->TransformPoint(local)); };
    float pixels = Clamp(Vector2::Distance(OnScreen({}), OnScreen(Vector3::up)), 1.f, 1000.f);  // for a unit of the text
    List<CanvasVertex> vertices;
    List<uint32_t> triangles;
    auto AddLetters = [&](Vector2 shift, bool asOutline) {  // shift: in parts of their size
        for (auto& g : layout.glyphs) {
            if (g.box.width <= 0 || !g.character) continue;
            Rect uv = letters->Paint(g.character, g.size, g.style, pixels).uv, box = g.box;
            Color c = asOutline ? outline * Color(1, 1, 1, color.a) : g.color * color;
            Vector2 from = corner + shift * g.size;
            auto At = [&](float x, float y) { return transform->TransformPoint({from.x + x, from.y + y, offsetZ}); };
            uint32_t v = uint32_t(vertices.size());
            vertices.AddRange({{At(box.x, box.y), {uv.x, uv.y}, c},
                               {At(box.x, box.yMax()), {uv.x, uv.yMax()}, c},
                               {At(box.xMax(), box.yMax()), {uv.xMax(), uv.yMax()}, c},
                               {At(box.xMax(), box.y), {uv.xMax(), uv.y}, c}});
            triangles.AddRange({v, v + 1, v + 2, v, v + 2, v + 3});
        }
    };
    constexpr float OutlineWidth = 0.06f;
    if (outline.a > 0)
        for (int i = 0; i < 8; ++i) AddLetters(Vector2(std::cos(i * Pi / 4), std::sin(i * Pi / 4)) * OutlineWidth, true);
    AddLetters({}, false);
    list.Add(*this, vertices, triangles, letters->texture());
}

}
