#pragma once
#include "engine/draw/texture.h"

// Letters and their measures. Both are exact without a window: layout reads the same numbers that the drawing uses.
namespace engine {

enum class FontStyle { Normal, Bold, Italic, BoldAndItalic };
enum class TextAnchor { UpperLeft, UpperCenter, UpperRight, MiddleLeft, MiddleCenter, MiddleRight, LowerLeft, LowerCenter, LowerRight };

struct Glyph {
    float advance = 0;                // to the next letter
    Rect box;                         // the ink, relative to the pen on the base line, y up; empty for a space
    Rect uv;                          // its place in the font's texture
};

// Characters that the font lacks come from the other fonts of the system; unknown ones show an empty box.
class Font : public Asset {
public:
    Font();
    ~Font() override;

    static Ref<Font> Default();                                    // the system's plain sans serif

    float Ascent(float size) const;                                // from the base line up
    float LineHeight(float size) const;
    const Glyph& GetGlyph(char32_t c, float size, FontStyle style = FontStyle::Normal);      // always there
    bool HasCharacter(char32_t c);
    float Width(std::string_view text, float size, FontStyle style = FontStyle::Normal);     // one line, no markup
    Ref<Texture> texture();                                        // the glyph atlas: holds what GetGlyph was asked for

    struct Faces;                                                  // FreeType's side
private:
    std::unique_ptr<Faces> faces_;
};

struct TextStyle {
    Ref<Font> font;                   // none: the default one
    float size = 14;
    FontStyle style = FontStyle::Normal;
    Color color = Color::white;
    TextAnchor anchor = TextAnchor::UpperLeft;
    float lineSpacing = 1;
    bool markup = true;               // <b> <i> <color=…> <size=…> <quad name= size= width=/>
    Vector2 area;                     // lines break at this width and stand in this box; 0: no limit on that side
    float resolution = 1;             // pixels per unit: how finely the letters are drawn, no effect on the layout
};

struct TextGlyph {
    char32_t character = 0;
    int index = 0;                    // the character's first byte in the text
    int line = 0;
    Rect box;                         // y up; x = 0, y = 0 is the top left corner of the area, so y is negative
    Rect uv;
    Color color;
    float pen = 0, advance = 0;       // where the letter begins, and how far the next one is
    bool visible = true;              // false: a space or line end, its box has no width
    std::string quad;                 // the name of a <quad>: the caller draws its picture into the box
};

struct TextLine { int begin = 0, end = 0; float top = 0, height = 0, width = 0; };           // glyphs [begin, end)

struct TextLayout {
    List<TextGlyph> glyphs;           // every character outside the markup, in order
    List<TextLine> lines;             // at least one
    float width = 0, height = 0;      // of the text, not of the area
};

TextLayout LayoutText(std::string_view text, const TextStyle& style);

}
