#include "engine/draw/assets/font.h"
#include "engine/core/clock.h"
#include "engine/data/text.h"
#include "engine/device/app.h"
#include "engine/draw/screen.h"
#include <fast_float/fast_float.h>
#include <fontconfig/fontconfig.h>
#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H
#include <map>
#include <utf8.h>

namespace engine {

DESCRIBE(FontStyle) { VALUES(Normal, Bold, Italic, BoldAndItalic) }
DESCRIBE(TextAnchor) {
    VALUES(UpperLeft, UpperCenter, UpperRight, MiddleLeft, MiddleCenter, MiddleRight, LowerLeft, LowerCenter, LowerRight)
}
DESCRIBE(Font, Asset) { METHODS(Ascent, LineHeight, HasCharacter, texture, Default) }

namespace {

constexpr int SmallAtlas = 2048, LargeAtlas = 4096;
constexpr float Sizes[] = {12, 16, 20, 24, 32, 40, 48, 64, 80, 96, 128, 192};  // letters are painted in few sizes and scaled between them

bool IsBold(FontStyle s) { return s == FontStyle::Bold || s == FontStyle::BoldAndItalic; }
bool IsItalic(FontStyle s) { return s == FontStyle::Italic || s == FontStyle::BoldAndItalic; }

FT_Library Library() {
    static FT_Library library = [] {
        FT_Library l = nullptr;
        if (FT_Init_FreeType(&l)) throw Error("no letters: FreeType doesn't start");
        return l;
    }();
    return library;
}

struct Face {
    FT_Face face = nullptr;
    Face() = default;
    Face(Face&& o) noexcept : face(std::exchange(o.face, nullptr)) {}
    ~Face() {
        if (face) FT_Done_Face(face);
    }
};

// The system's font for a name such as "family:weight", or one that has the character.
Face SystemFace(const char* name, char32_t c) {
    Face found;
    FcPattern* wish = FcNameParse(reinterpret_cast<const FcChar8*>(name));
    FcPatternAddBool(wish, FC_SCALABLE, FcTrue);
    FcPatternAddBool(wish, FC_COLOR, FcFalse);  // letters that are pictures have no outline
    if (c) {
        FcCharSet* set = FcCharSetCreate();
        FcCharSetAddChar(set, c);
        FcPatternAddCharSet(wish, FC_CHARSET, set);
        FcCharSetDestroy(set);
        const Language reader = Device::language();
        const char* forms = reader == Language::Japanese ? "ja" : reader == Language::ChineseTraditional ? "zh-tw" : "zh-cn";
        FcPatternAddString(wish, FC_LANG, reinterpret_cast<const FcChar8*>(forms));  // of the forms that share a character
    }
    FcConfigSubstitute(nullptr, wish, FcMatchPattern);
    FcDefaultSubstitute(wish);
    FcResult result;
    if (FcPattern* match = FcFontMatch(nullptr, wish, &result)) {
        FcChar8* path = nullptr;
        int index = 0;
        FcPatternGetInteger(match, FC_INDEX, 0, &index);
        if (FcPatternGetString(match, FC_FILE, 0, &path) == FcResultMatch)
            FT_New_Face(Library(), reinterpret_cast<const char*>(path), index, &found.face);
        FcPatternDestroy(match);
    }
    FcPatternDestroy(wish);
    return found;
}

}

struct Font::Faces {
    struct Measured {  // for size 1
        int face = 0;
        FT_UInt glyph = 0;
        float advance = 0;
        Rect box;
    };
    std::vector<Face> faces;  // the usual one, then others for what it lacks
    std::map<std::pair<char32_t, FontStyle>, Measured> measured;
    struct Waiting {
        char32_t c;
        FontStyle style;
        float size;
        int x, y;  // where its pen stands in the texture
    };
    std::map<std::tuple<char32_t, FontStyle, float>, Rect> places;  // pixels of the texture
    std::vector<Waiting> waiting;                                   // letters to be painted when somebody looks
    Ref<Texture> texture;
    int side = SmallAtlas;      // of the texture
    int x = 0, y = 0, row = 0;  // where the next letter goes
    int filling = 0;
    int begun = 0;        // the frame in which this filling was
    float sharpness = 1;  // of letters; less while all that are wanted at once wouldn't fit

    const Measured& Measure(char32_t c, FontStyle style);
    FT_GlyphSlot Load(const Measured& m, FontStyle style, int flags);
    Rect Place(char32_t c, FontStyle style, float size);
    void Paint(const Waiting& letter);
};

Font::Font() : faces_(std::make_unique<Faces>()) {}
Font::~Font() = default;

Ref<Font> Font::Default() {
    static Ref<Font> font;
    if (!font) {
        font = New<Font>();
        font->name("Arial");
    }
    return font;
}

// Bold and slanted letters are made from the plain ones, so that every font has them, with the same measures everywhere.
FT_GlyphSlot Font::Faces::Load(const Measured& m, FontStyle style, int flags) {
    FT_Face face = faces[m.face].face;
    if (!face || FT_Load_Glyph(face, m.glyph, flags | FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP)) return nullptr;
    FT_GlyphSlot slot = face->glyph;
    if (slot->format != FT_GLYPH_FORMAT_OUTLINE) return nullptr;
    FT_Pos em = flags & FT_LOAD_NO_SCALE ? face->units_per_EM : FT_MulFix(face->units_per_EM, face->size->metrics.y_scale);
    if (IsBold(style)) FT_Outline_Embolden(&slot->outline, em / 24);
    if (IsItalic(style)) {
        FT_Matrix slant{0x10000, 0x3333, 0, 0x10000};
        FT_Outline_Transform(&slot->outline, &slant);
    }
    return slot;
}

const Font::Faces::Measured& Font::Faces::Measure(char32_t c, FontStyle style) {
    auto [at, isNew] = measured.try_emplace({c, style});
    Measured& m = at->second;
    if (!isNew) return m;
    if (faces.empty()) {
        faces.push_back(SystemFace("Quicksand,DejaVu Sans:bold", 0));
        if (!faces[0].face) LogError("no font is installed: texts have no letters");
    }
    for (size_t i = 0; i < faces.size() && !m.glyph; ++i)
        if (faces[i].face && (m.glyph = FT_Get_Char_Index(faces[i].face, c))) m.face = int(i);
    if (!m.glyph && c > ' ') {
        Face other = SystemFace("DejaVu Sans,sans", c);
        if (other.face && (m.glyph = FT_Get_Char_Index(other.face, c))) {
            m.face = int(faces.size());
            faces.push_back(std::move(other));
        }
    }
    if (FT_GlyphSlot slot = Load(m, style, FT_LOAD_NO_SCALE)) {
        float em = slot->face->units_per_EM;
        FT_BBox box;
        FT_Outline_Get_CBox(&slot->outline, &box);
        m.advance = slot->metrics.horiAdvance / em + (IsBold(style) ? 1 / 24.f : 0);
        m.box = {box.xMin / em, box.yMin / em, (box.xMax - box.xMin) / em, (box.yMax - box.yMin) / em};
    }
    return m;
}

// Only keeps a place for the letter: many texts are laid out in frames that nobody draws.
Rect Font::Faces::Place(char32_t c, FontStyle style, float size) {
    auto [at, isNew] = places.try_emplace({c, style, size});
    Rect& place = at->second;
    const Measured& m = Measure(c, style);
    if (!isNew || m.box.width <= 0) return place;
    float left = std::floor(m.box.x * size), bottom = std::floor(m.box.y * size);
    int w = int(std::ceil(m.box.xMax() * size) - left) + 3, h = int(std::ceil(m.box.yMax() * size) - bottom) + 3;  // with a pixel around it
    if (x + w > side) {
        x = 0;
        y += row;
        row = 0;
    }
    if (y + h > side) {  // full: begin again; who draws each frame asks for its letters again
        LogWarning("the texture of letters is full and begins again");
        places.clear();
        waiting.clear();
        const int last = std::exchange(begun, Time::frameCount());
        sharpness = side == LargeAtlas && std::abs(begun - last) < 600 ? sharpness * 0.7f : 1;
        side = LargeAtlas;  // a long chat in Chinese shows more at once
        if (texture) texture->Resize(side, side);
        x = y = row = 0;
        ++filling;
        return Place(c, style, size);
    }
    waiting.push_back({c, style, size, x + 1 - int(left), y + 1 - int(bottom)});
    place = {float(x + 1) + m.box.x * size - left, float(y + 1) + m.box.y * size - bottom, m.box.width * size, m.box.height * size};
    x += w;
    row = std::max(row, h);
    return place;
}

void Font::Faces::Paint(const Waiting& l) {
    const Measured& m = Measure(l.c, l.style);
    if (FT_Set_Char_Size(faces[m.face].face, 0, FT_F26Dot6(l.size * 64), 72, 72)) return;
    FT_GlyphSlot slot = Load(m, l.style, FT_LOAD_DEFAULT);
    if (!slot || FT_Render_Glyph(slot, FT_RENDER_MODE_NORMAL)) return;
    const FT_Bitmap& b = slot->bitmap;
    int left = l.x + slot->bitmap_left, top = l.y + slot->bitmap_top - 1;
    for (int i = 0; i < int(b.rows) && top - i >= 0; ++i)  // bitmaps begin at the top, textures at the bottom
        for (int j = 0; j < int(b.width) && left + j < side; ++j)
            texture->alphas[size_t(top - i) * size_t(side) + size_t(left + j)] = b.buffer[i * b.pitch + j];
    texture->ApplyRows(std::max(top + 1 - int(b.rows), 0), top + 1);
}

float Font::Ascent(float size) {
    faces_->Measure(' ', FontStyle::Normal);
    FT_Face f = faces_->faces[0].face;
    return f ? size * f->ascender / f->units_per_EM : size;
}

float Font::LineHeight(float size) {
    faces_->Measure(' ', FontStyle::Normal);
    FT_Face f = faces_->faces[0].face;
    return f ? size * f->height / f->units_per_EM : size;
}

Glyph Font::Measure(char32_t c, float size, FontStyle style) {
    auto& m = faces_->Measure(c, style);
    return {m.advance * size, {m.box.x * size, m.box.y * size, m.box.width * size, m.box.height * size}, {}};
}

Glyph Font::Paint(char32_t c, float size, FontStyle style, float resolution) {
    Glyph g = Measure(c, size, style);
    if (g.box.width <= 0) return g;
    float pixels = Sizes[0];
    for (float s : Sizes)
        if (pixels < size * resolution * Screen::density * faces_->sharpness) pixels = s;
    Rect r = faces_->Place(c, style, pixels);
    const float side = float(faces_->side);
    g.uv = {r.x / side, r.y / side, r.width / side, r.height / side};
    return g;
}

bool Font::HasCharacter(char32_t c) { return faces_->Measure(c, FontStyle::Normal).glyph; }

float Font::Width(std::string_view text, float size, FontStyle style) {
    float width = 0;
    for (char32_t c : utf8::utf8to32(utf8::replace_invalid(text))) width += faces_->Measure(c, style).advance;
    return width * size;
}

Ref<Texture> Font::texture() {
    Faces& f = *faces_;
    if (!f.texture) {
        f.texture = New<Texture>();
        f.texture->name(name() + " letters");
        f.texture->alphas.resize(1);  // in place of pixels
        f.texture->Resize(f.side, f.side);
    }
    for (auto& l : std::exchange(f.waiting, {})) f.Paint(l);
    return f.texture;
}

int Font::textureFilling() const { return faces_->filling; }

// ---- layout ----------------------------------------------------------------------------------------------------------------

namespace {

struct Looks {
    float size;
    bool bold, italic;
    Color color;
};

std::string_view Unquoted(std::string_view v) {
    if (v.size() > 1 && (v[0] == '"' || v[0] == '\'') && v.back() == v[0]) v = v.substr(1, v.size() - 2);
    return v;
}
float Number(std::string_view v, float otherwise) {
    v = Trim(Unquoted(v));
    float number = NAN;  // unless the text begins with one
    fast_float::from_chars(v.data(), v.data() + v.size(), number);
    return std::isfinite(number) ? number : otherwise;
}
std::string_view Attribute(std::string_view tag, std::string_view name) {
    for (size_t at = 0; (at = tag.find(name, at)) != tag.npos; at += name.size()) {
        size_t value = at + name.size();
        if (at && tag[at - 1] == ' ' && value < tag.size() && tag[value] == '=')
            return tag.substr(value + 1, tag.find(' ', value) - value - 1);
    }
    return {};
}

// Reads the tags; what isn't one stands in the text.
class Markup {
public:
    explicit Markup(const TextStyle& style) {
        bool bold = style.style == FontStyle::Bold || style.style == FontStyle::BoldAndItalic;
        open_.push_back({"", {style.size, bold, style.style == FontStyle::Italic || style.style == FontStyle::BoldAndItalic, style.color}});
    }
    const Looks& looks() const { return open_.back().second; }

    // At a "<": the tag's length, 0 when it is just text. A <quad> fills `quad`.
    size_t Read(std::string_view text, TextGlyph& quad) {
        size_t end = text.find('>');
        if (end == text.npos) return 0;
        std::string_view tag = text.substr(1, end - 1);
        if (tag.starts_with('/')) {
            if (open_.size() == 1 || open_.back().first != tag.substr(1)) return 0;
            open_.pop_back();
            return end + 1;
        }
        Looks f = looks();
        std::string name(tag.substr(0, tag.find_first_of("= ")));
        std::string_view value = tag.size() > name.size() ? Unquoted(tag.substr(name.size() + 1)) : "";
        if (name == "quad") {
            quad.size = Number(Attribute(tag, "size"), f.size);
            quad.advance = quad.size * Number(Attribute(tag, "width"), 1);
            quad.quad = Unquoted(Attribute(tag, "name"));
            if (quad.quad.empty()) quad.quad = "quad";
            return end + 1;
        }
        if (text.find("</" + name + ">", end) == text.npos) return 0;  // never closed: text
        if (tag == "b") f.bold = true;
        else if (tag == "i") f.italic = true;
        else if (name == "size") f.size = Number(value, f.size);
        else if (name == "color") {
            if (Color c; ParseColor(value, c)) f.color = c * Color(1, 1, 1, open_[0].second.color.a);  // it fades with the text
        } else return 0;
        open_.emplace_back(name, f);
        return end + 1;
    }

private:
    std::vector<std::pair<std::string, Looks>> open_;
};

// A line may end after a space, and beside the signs of scripts that use none, unless one of the two clings to the other.
bool IsSpace(char32_t c) { return c == ' ' || c == '\t' || c == 0x200b; }
bool IsIdeograph(char32_t c) {
    return (c >= 0x2e80 && c < 0xd7b0) || (c >= 0xf900 && c < 0xfb00) || (c >= 0xff00 && c < 0xff61) || c >= 0x20000;
}
bool MayPart(char32_t before, char32_t after) {
    constexpr std::u32string_view opening = U"([{“‘（［｛「『【《〈", closing = U"!%),.:;?]}”’…！％），．：；？］｝」』】》〉、。";
    if (IsSpace(before)) return true;
    return (IsIdeograph(before) || IsIdeograph(after)) && opening.find(before) == opening.npos && closing.find(after) == closing.npos;
}

}

TextLayout LayoutText(std::string_view source, const TextStyle& style) {
    TextLayout out;
    Ref<Font> font = style.font ? style.font : Font::Default();
    std::string text = utf8::replace_invalid(source);
    Markup markup(style);

    for (auto at = text.begin(); at != text.end();) {
        TextGlyph g;
        g.index = int(at - text.begin());
        if (*at == '<' && style.markup)
            if (size_t length = markup.Read(std::string_view(text).substr(g.index), g)) {
                at += ptrdiff_t(length);
                if (!g.quad.empty()) {
                    g.color = markup.looks().color;
                    g.box = {0, 0, g.advance, g.size};
                    out.glyphs.push_back(std::move(g));
                }
                continue;
            }
        const Looks& f = markup.looks();
        g.character = utf8::unchecked::next(at);
        g.size = f.size;
        g.color = f.color;
        g.style = FontStyle(f.bold + 2 * f.italic);
        if (g.character == '\r' || g.character == 0xad) continue;  // soft hyphens come with copied texts
        if (g.character == '\t') g.advance = 4 * font->Measure(' ', g.size, g.style).advance;
        else if (g.character != '\n') {
            Glyph m = font->Measure(g.character, g.size, g.style);
            g.advance = m.advance;
            g.box = m.box;
        }
        out.glyphs.push_back(std::move(g));
    }

    // Break into lines: at line ends, and where the width is used up.
    int count = out.glyphs.count(), begin = 0, breakAt = 0;
    float x = 0;
    auto EndLine = [&](int end) {
        out.lines.push_back({begin, end, 0, 0, 0});
        begin = breakAt = end;
        x = 0;
    };
    for (int i = 0; i < count; ++i) {
        char32_t c = out.glyphs[i].character;
        if (style.area.x > 0 && i > begin && x + out.glyphs[i].advance > style.area.x + 0.001f && !IsSpace(c) && c != '\n') {
            EndLine(breakAt > begin ? breakAt : i);
            for (int j = begin; j < i; ++j) x += out.glyphs[j].advance;
        }
        x += out.glyphs[i].advance;
        if (c == '\n') EndLine(i + 1);
        else if (i + 1 < count && MayPart(c, out.glyphs[i + 1].character)) breakAt = i + 1;
    }
    EndLine(count);

    for (auto& line : out.lines) {
        float size = line.begin == line.end ? markup.looks().size : 0;
        x = 0;
        for (int i = line.begin; i < line.end; ++i) {
            auto& g = out.glyphs[i];
            g.pen = x;
            x += g.advance;
            size = std::max(size, g.size);
            if (!IsSpace(g.character)) line.width = x;  // spaces at the end hang over
        }
        line.top = out.height;
        line.height = font->LineHeight(size) * style.lineSpacing;
        out.height += line.height;
        out.width = std::max(out.width, line.width);
        float base = -line.top - font->Ascent(size);
        for (int i = line.begin; i < line.end; ++i) {
            out.glyphs[i].box.x += out.glyphs[i].pen;
            out.glyphs[i].box.y += base;
        }
    }

    Vector2 box{style.area.x > 0 ? style.area.x : out.width, style.area.y > 0 ? style.area.y : out.height};
    float across = int(style.anchor) % 3 / 2.f, down = int(style.anchor) / 3 / 2.f * (box.y - out.height);
    for (auto& line : out.lines) {
        line.top += down;
        for (int i = line.begin; i < line.end; ++i) {
            float shift = across * (box.x - line.width);
            out.glyphs[i].pen += shift;
            out.glyphs[i].box.x += shift;
            out.glyphs[i].box.y -= down;
        }
    }
    return out;
}

}
