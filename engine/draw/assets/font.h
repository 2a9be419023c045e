#pragma once
#include "engine/math/color.h"
#include "engine/draw/assets/texture.h"

// Letters and their measures. Both are exact without a window: layout reads the same numbers that the drawing uses.
namespace engine {

enum class FontStyle { Normal, Bold, Italic, BoldAndItalic };
enum class TextAnchor { UpperLeft, UpperCenter, UpperRight, MiddleLeft, MiddleCenter, MiddleRight, LowerLeft, LowerCenter, LowerRight };

struct Glyph {
    float advance = 0;  // to the next letter
    Rect box;           // the ink, relative to the pen on the base line, y up; empty for a space
    Rect uv;            // its place in the font's texture, when it was asked for
};

// Characters that the font lacks come from the other fonts of the system; unknown ones show an empty box.
class Font : public Asset {
public:
    Font();
    ~Font() override;

    static Ref<Font> Default();  // a rounded sans serif of the system

    float Ascent(float size);  // from the base line up
    float LineHeight(float size);
    Glyph Measure(char32_t c, float size, FontStyle style = FontStyle::Normal);
    Glyph Paint(char32_t c, float size, FontStyle style = FontStyle::Normal,
                float resolution = 1);  // the same, and its place in the texture
    bool HasCharacter(char32_t c);
    float Width(std::string_view text, float size, FontStyle style = FontStyle::Normal);  // one line, no markup
    Ref<Texture> texture();                                                               // with all letters that were asked for
    int textureFilling() const;  // grows when it was full and began again: places handed out before are void

    struct Faces;  // FreeType's side
private:
    std::unique_ptr<Faces> faces_;
};

struct TextStyle {
    Ref<Font> font;  // none: the default one
    float size = 14;
    FontStyle style = FontStyle::Normal;
    Color color = Color::white;
    TextAnchor anchor = TextAnchor::UpperLeft;
    float lineSpacing = 1;
    bool markup = true;  // <b> <i> <color=…> <size=…> <quad name= size= width=/>
    Vector2 area;        // lines break at this width and stand in this box; 0: no limit on that side
};

struct TextGlyph {
    char32_t character = 0;
    int index = 0;  // the character's first byte in the text
    float size = 0;
    FontStyle style = FontStyle::Normal;
    Color color;
    float pen = 0, advance = 0;  // where it begins on its line, and how far the next one is
    Rect box;                    // the ink; y is up and 0 at the top of the area, so that it is negative. Empty for spaces and line ends
    std::string quad;            // the name of a <quad>: the caller draws a picture of its own into the box
};

struct TextLine {
    int begin = 0, end = 0;  // glyphs [begin, end)
    float top = 0, height = 0, width = 0;
};

struct TextLayout {
    List<TextGlyph> glyphs;       // every character outside the markup, in order
    List<TextLine> lines;         // at least one
    float width = 0, height = 0;  // of the text, not of the area
};

// Needs no texture: only who draws the glyphs asks the font to Paint them.
TextLayout LayoutText(std::string_view text, const TextStyle& style);

}
