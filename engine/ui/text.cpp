#include "engine/ui/graphic.h"
#include "engine/draw/assets/phrases.h"

namespace engine {

DESCRIBE(HorizontalWrap) { VALUES(Wrap, Overflow) }
DESCRIBE(VerticalWrap) { VALUES(Truncate, Overflow) }
DESCRIBE(Text, Graphic) {
    PROPERTIES(text, font, fontSize, fontStyle, alignment, lineSpacing, richText, horizontalOverflow, verticalOverflow)
    METHODS(preferredWidth, preferredHeight, pixelsPerUnit)
}

bool TextGenerator::Populate(const std::string& text, const Settings& s) {
    TextStyle style = s.style;
    Vector2 area = style.area;
    if (s.horizontal == HorizontalWrap::Overflow) style.area.x = 0;
    layout_ = LayoutWords(text, style);
    float across = int(style.anchor) % 3 / 2.f, down = int(style.anchor) / 3 / 2.f;
    float shift = style.area.x > 0 ? 0 : across * (area.x - layout_.width);  // the layout had no box to stand in
    if (s.showsEnd && s.horizontal == HorizontalWrap::Overflow && area.x > 0 && !layout_.glyphs.empty())  // of one long line
        shift = std::min(shift, area.x - layout_.glyphs.Last().box.xMax());
    for (auto& g : layout_.glyphs) {
        g.pen += shift;
        g.box.x += shift;
    }

    // What doesn't fit is cut line by line. One always stays: a box that is a little low must not swallow its text.
    int begin = 0, end = layout_.glyphs.count();
    if (s.vertical == VerticalWrap::Truncate && area.y > 0 && layout_.height > area.y + 0.01f) {
        float kept = 0;
        for (int i = 0, count = layout_.lines.count(); i < count; ++i) {
            auto& line = layout_.lines[s.showsEnd ? count - 1 - i : i];
            if (kept > 0 && kept + line.height > area.y + 0.01f) {
                if (s.showsEnd) begin = line.end;
                else end = line.begin;
                break;
            }
            kept += line.height;
        }
        for (int i = begin; i < end; ++i) layout_.glyphs[i].box.y += (s.showsEnd - down) * (layout_.height - kept);
    }

    Ref<Font> font = style.font ? style.font : Font::Default();
    Vector2 corner{-s.pivot.x * area.x, (1 - s.pivot.y) * area.y};
    auto add = [&](Rect box, Rect uv, Color32 color) {
        auto vertex = [&](float x, float y, float u, float v) {
            UiVertex one;
            one.position = Vector3(corner + Vector2(x, y)) * s.scale;
            one.color = color;
            one.uv0 = {u, v, 0, 0};
            vertices_.push_back(one);
        };
        vertex(box.x, box.yMax(), uv.x, uv.yMax());
        vertex(box.xMax(), box.yMax(), uv.xMax(), uv.yMax());
        vertex(box.xMax(), box.y, uv.xMax(), uv.y);
        vertex(box.x, box.y, uv.x, uv.y);
    };
    int filling = -1;
    for (int round = 0; round < 2 && filling != font->textureFilling(); ++round) {  // again if the first letters have lost their places
        filling = font->textureFilling();
        vertices_.clear();
        vertices_.reserve(size_t(end) * 4 + 4);
        for (int i = begin; i < end; ++i) {
            auto& g = layout_.glyphs[i];
            bool empty = g.box.width <= 0;
            if (!s.emptyQuads && (g.character == ' ' || g.character == '\t' || g.character == '\n')) continue;
            if (!g.quad.empty()) add(g.box, {}, Color32(255, 255, 255, 0));  // room for a picture
            else if (empty) add({g.pen, g.box.y, 0, 0}, {}, g.color);
            else add(g.box, font->Paint(g.character, g.size, g.style, s.scale).uv, g.color);
        }
    }
    Vector2 last = vertices_.empty() ? Vector2() : Vector2(vertices_[vertices_.size() - 2].position) / s.scale - corner;
    add({last.x, last.y, 0, 0}, {}, style.color);
    return true;
}

void Text::text(const std::string& v) { Set(text_, v); }
void Text::font(Ref<Font> v) { Set(font_, v); }
void Text::fontSize(float v) { Set(size_, v); }
void Text::fontStyle(FontStyle v) { Set(style_, v); }
void Text::alignment(TextAnchor v) { Set(alignment_, v); }
void Text::lineSpacing(float v) { Set(lineSpacing_, v); }
void Text::richText(bool v) { Set(richText_, v); }
void Text::horizontalOverflow(HorizontalWrap v) { Set(horizontal_, v); }
void Text::verticalOverflow(VerticalWrap v) { Set(vertical_, v); }

TextStyle Text::Style(Vector2 area) const { return {font_, size_, style_, color(), alignment_, lineSpacing_, richText_, area}; }
Vector2 Text::Measure(float width) {  // in lines of this width; 0: without line breaks of its own
    auto& last = measured_[width > 0];
    std::tuple looks{font_, size_, style_, lineSpacing_, richText_, width};
    if (last.looks != looks || last.text != shownText()) {
        TextLayout layout = LayoutWords(shownText(), Style({width, 0}));
        last = {shownText(), looks, {layout.width, layout.height}};
    }
    return last.size;
}
float Text::preferredWidth() { return Measure(0).x; }
float Text::preferredHeight() {
    const float width = PixelAdjustedRect().width;
    return Measure(horizontal_ == HorizontalWrap::Wrap && width > 0 && Measure(0).x > width ? width : 0).y;
}
float Text::pixelsPerUnit() {
    auto c = canvas();
    return c && c->scaleFactor() > 0 ? c->scaleFactor() : 1;
}
TextGenerator::Settings Text::GenerationSettings(Vector2 size) {
    auto r = rectTransform();
    return {Style(size), r ? r->pivot() : Vector2(), horizontal_, vertical_, pixelsPerUnit(), emptyQuads, showsEnd};
}

Ref<Texture> Text::mainTexture() { return UsedFont()->texture(); }
bool Text::Outdated() { return letters_ != UsedFont()->textureFilling(); }

static TextGenerator generator;  // one mesh at a time
const TextLayout& Text::lastLayout() { return generator.layout(); }
void Text::OnPopulateMesh(VertexBuilder& b) {
    b.Clear();
    letters_ = UsedFont()->textureFilling();  // an empty text isn't outdated for ever
    if (shownText().empty()) return;
    auto settings = GenerationSettings(PixelAdjustedRect().size());
    generator.Populate(shownText(), settings);
    auto& v = generator.vertices();
    b.vertices.assign(v.begin(), v.end() - 4);  // without the closing quad
    for (auto& one : b.vertices) one.position /= settings.scale;
    for (int i = 0; i < b.VertexCount(); i += 4) b.JoinQuad(i);
}

}
