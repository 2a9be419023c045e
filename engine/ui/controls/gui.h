#pragma once
#include "engine/core/component.h"
#include "engine/draw/assets/font.h"

// Overlays for developers: a component says every frame what is to be seen, and hears at once what was touched. Places are
// pixels from the upper left corner, y down.
namespace engine {

struct GuiStyle {
    float fontSize = 28;
    FontStyle fontStyle = FontStyle::Normal;
    TextAnchor alignment = TextAnchor::UpperLeft;
    Color textColor;
    bool wraps = true;  // else a line may run over its place
};

class Gui {
public:
    static Color color;  // tints all that follows, until the end of the hook
    static void Label(Rect at, const std::string& text, const GuiStyle& style = {});
    static bool Button(Rect at, const std::string& caption, const GuiStyle& style = {});         // true: it was tapped in this frame
    static std::string TextField(Rect at, const std::string& text, const GuiStyle& style = {});  // as the player left it
};

class GuiComponent : public Component {
public:
    virtual void OnGUI() = 0;  // once a frame, over everything else
    void OnEnable() override;
    void OnDisable() override;
};

}
