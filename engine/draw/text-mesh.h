#pragma once
#include "engine/draw/assets/font.h"
#include "engine/draw/renderer.h"

namespace engine {

enum class TextAlignment { Left, Center, Right };

// Text that stands in the scene.
class TextMesh : public Renderer {
public:
    std::string text;
    Color color;
    Color outline = Color::clear;  // around the letters, so that they can be read on anything
    Ref<Font> font;
    int fontSize = 0;  // 0: 13
    FontStyle fontStyle = FontStyle::Normal;
    float characterSize = 1, lineSpacing = 1, tabSize = 4, offsetZ = 0;
    TextAnchor anchor = TextAnchor::UpperLeft;
    TextAlignment alignment = TextAlignment::Left;
    bool richText = true;

    Bounds localBounds() const override;
    void Draw(DrawList&) override;

private:
    TextLayout Layout(Vector2& corner) const;
};

}
