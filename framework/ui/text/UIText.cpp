#include "framework/ui/text/UIText.h"

using namespace engine;

DESCRIBE(Dravo::UI::UIText, Text) {
    FIELDS(ellipsis)
    METHODS(RefreshUnderLineSetting, PopulateMesh)
}
DESCRIBE(Dravo::UI::TextSpacing::HorizontalAligmentType) { VALUES(Left, Center, Right) }
DESCRIBE(Dravo::UI::TextSpacing, MeshEffect) { FIELDS(Spacing) }
DESCRIBE(Dravo::UI::Gradient, MeshEffect) {
    FIELDS(topColor, bottomColor)
    VIEWS(TopColor, BottomColor)
}

namespace Dravo::UI {

// ---- ellipsis ------------------------------------------------------------------------------------------------------------------

void UIText::OnEnable() {
    REPLACEABLE(OnEnable);
    Text::OnEnable();
    RefreshUnderLineSetting();
}
void UIText::OnDisable() {
    REPLACEABLE(OnDisable);
    Text::OnDisable();
    ellipsisStream.clear();
}
void UIText::RefreshUnderLineSetting() {
    REPLACEABLE(RefreshUnderLineSetting);
    textSettings = GenerationSettings(rectTransform()->rect().size());
}

// From the end, those that lie outside, and one or two more to make room for the dots.
int UIText::LettersToCut(Rect rect) const {
    int letters = vertexStream.count() / 6, k = 0;
    auto inside = [&](int letter, int vertex) { return rect.Contains(vertexStream[letter * 6 + vertex].position); };
    while (k < letters && !inside(letters - 1 - k, 5)) ++k;
    if (k == letters) return letters;
    int reached = letters - 1 - k;
    if (inside(reached, 4) && inside(reached, 3)) return k ? k + 1 : 0;
    return std::min(k + 2, letters);
}
// Where a letter begins on its base line.
static Vector2 Begin(const TextLayout& layout, int letter, Font& font) {
    const TextGlyph& g = layout.glyphs[letter];
    return {g.box.x, g.box.y - (g.character > ' ' ? font.Measure(g.character, g.size, g.style).box.y : 0)};
}
void UIText::OnPopulateMesh(VertexBuilder& toFill) {
    REPLACEABLE(OnPopulateMesh, toFill);
    Text::OnPopulateMesh(toFill);
    kept = INT_MAX;
    if (!ellipsis) return;
    toFill.GetTriangleStream(vertexStream);
    int cut = vertexStream.count() < 3 ? 0 : LettersToCut(rectTransform()->rect());
    if (!cut) return;
    kept = vertexStream.count() / 6 - cut;
    toFill.vertices.resize(size_t(kept) * 4);  // four a letter, as effects expect
    toFill.triangles.resize(size_t(kept) * 6);

    RefreshUnderLineSetting();  // size, font and colour may have changed
    textGenerator.Populate("...", textSettings);
    ellipsisStream = textGenerator.vertices();
    Vector2 offset;
    if (Font& used = *(font() ? font() : Font::Default()); kept)
        offset = Begin(lastLayout(), kept, used) - Begin(textGenerator.layout(), 0, used);
    PopulateMesh(ellipsisStream, toFill, offset);
}
void UIText::PopulateMesh(const List<UiVertex>& vertices, VertexBuilder& toFill, Vector3 offset) {
    REPLACEABLE(PopulateMesh, vertices, toFill, offset);
    float unit = 1 / pixelsPerUnit();
    List<UiVertex> quad(4);
    for (int i = 0; i + 4 < vertices.count(); i += 4) {  // the last four close the generator's text
        for (int j = 0; j < 4; ++j) {
            quad[j] = vertices[i + j];
            quad[j].position = offset + quad[j].position * unit;
        }
        toFill.AddQuad(quad);
    }
}

// ---- spacing -------------------------------------------------------------------------------------------------------------------

void TextSpacing::ModifyMesh(VertexBuilder& vh) {
    REPLACEABLE(ModifyMesh, vh);
    if (!activeAndEnabled() || !vh.VertexCount()) return;
    auto text = GetComponent<Text>();
    if (!text) return LogError("Missing Text component");
    auto alignment = HorizontalAligmentType(int(text->alignment()) % 3);

    const int own = vh.bare ? vh.bare : vh.VertexCount(), count = own / 4 * 6;
    const auto cut = As<UIText>(text);
    List<Line> lines;
    const TextLayout& layout = Text::lastLayout();
    const auto& seen = layout.lines;  // without the markup, and as they are wrapped
    for (auto& line : seen) {
        const bool last = &line == &seen.Last() || (cut && cut->kept < line.end);  // it may end with an ellipsis
        lines.push_back(Line(6 * line.begin, (last ? count / 6 : line.end) - line.begin));
        if (last) break;
    }
    for (auto& line : lines) {
        const bool full = &line == &lines.Last() || layout.glyphs[line.EndVertexIndex() / 6].box.width > 0;  // else it ends with a blank
        int start = line.StartVertexIndex(), span = line.EndVertexIndex() - start + (full ? 6 : 0), m = span / 6;
        for (int j = start; j <= line.EndVertexIndex() && j < count; ++j) {
            if (j % 6 == 3 || j % 6 == 5) continue;  // repeat vertices already moved
            int k = (j - start) / 6;
            float steps = alignment == HorizontalAligmentType::Left    ? float(k)
                          : alignment == HorizontalAligmentType::Right ? float((j - start - span) / 6 + 1)
                                                                       : float(k - m / 2) + (m % 2 ? 0 : 0.5f);
            for (int at = 4 * (j / 6) + (j % 6 == 4 ? 3 : j % 6); at < vh.VertexCount(); at += own)  // with its shadow
                vh.vertices[at].position.x += Spacing * steps;
        }
    }
}

// ---- gradient ------------------------------------------------------------------------------------------------------------------

void Gradient::TopColor(Color32 v) {
    REPLACEABLE(TopColor, v);
    topColor = v;
}
void Gradient::BottomColor(Color32 v) {
    REPLACEABLE(BottomColor, v);
    bottomColor = v;
}
void Gradient::ModifyMesh(VertexBuilder& vh) {
    REPLACEABLE(ModifyMesh, vh);
    if (!activeAndEnabled() || !vh.VertexCount()) return;
    float bottom = vh.vertices[0].position.y, top = bottom;
    for (auto& v : vh.vertices) {
        bottom = std::min(bottom, v.position.y);
        top = std::max(top, v.position.y);
    }
    for (auto& v : vh.vertices) v.color = Color32::Lerp(bottomColor, topColor, top > bottom ? (v.position.y - bottom) / (top - bottom) : 0);
}

}
