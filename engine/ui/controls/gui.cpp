#include "engine/ui/controls/gui.h"
#include "engine/core/begins-anew.h"
#include "engine/core/players.h"
#include "engine/draw/screen.h"
#include "engine/ui/canvas-pass.h"
#include "engine/ui/input.h"

namespace engine {

DESCRIBE(GuiStyle) { FIELDS(fontSize, fontStyle, alignment, textColor) }
DESCRIBE(Gui) {
    STATICS(color)
    METHODS(Label, Button, TextField)
}
DESCRIBE(GuiComponent, Component) {}

static Players<GuiComponent> drawers;
static CanvasBatch picture;  // of this frame
static Vector2 pressedAt;
static Rect focused;  // the field that is typed into

Color Gui::color;
void GuiComponent::OnEnable() { drawers.Add(this); }
void GuiComponent::OnDisable() { drawers.Remove(this); }

static Vector2 Finger() { return {Input::pointerPosition().x, float(Screen::height) - Input::pointerPosition().y}; }
static void Box(Rect at, Color color) {
    picture.AddQuad({at.x, float(Screen::height) - at.yMax(), at.width, at.height}, color * Gui::color);
}

void Gui::Label(Rect at, const std::string& text, const GuiStyle& style) {
    static TextGenerator generator;
    TextGenerator::Settings s;
    s.style.size = style.fontSize;
    s.style.style = style.fontStyle;
    s.style.anchor = style.alignment;
    s.style.color = style.textColor * color;
    s.style.area = at.size();
    if (!style.wraps) s.horizontal = HorizontalWrap::Overflow;
    s.vertical = VerticalWrap::Overflow;
    s.emptyQuads = false;
    generator.Populate(text, s);
    List<CanvasVertex> letters;
    std::vector<uint32_t> triangles;
    Vector2 corner{at.x, float(Screen::height) - at.yMax()};
    for (auto& v : generator.vertices()) letters.push_back({v.position + Vector3(corner), {v.uv0.x, v.uv0.y}, v.color});
    for (uint32_t i = 0; i + 4 < letters.size(); i += 4) triangles.insert(triangles.end(), {i, i + 1, i + 2, i + 2, i + 3, i});
    picture.Add(letters, triangles, Font::Default()->texture());
}
bool Gui::Button(Rect at, const std::string& caption, const GuiStyle& style) {
    bool held = Input::ButtonHeld() && at.Contains(pressedAt);
    Box(at, held ? Color(0.5f, 0.5f, 0.5f, 0.9f) : Color(0.2f, 0.2f, 0.2f, 0.9f));
    GuiStyle middle = style;
    middle.alignment = TextAnchor::MiddleCenter;
    Label(at, caption, middle);
    return Input::ButtonUp() && at.Contains(pressedAt) && at.Contains(Finger());
}
std::string Gui::TextField(Rect at, const std::string& text, const GuiStyle& style) {
    if (Input::ButtonDown() && at.Contains(Finger())) focused = at;
    bool typing = focused == at;
    Box(at, {0.1f, 0.1f, 0.1f, 0.9f});
    std::string now = typing ? Input::Edited(text) : text;
    Label(at, typing ? now + "|" : now, style);
    return now;
}

static void PaintGui(CanvasBatches& batches) {
    if (!picture.draws.empty()) batches.push_back(std::make_shared<CanvasBatch>(picture));
}
static const AtStage drawing(Stage::Particles, [] {  // behind the layout, before the picture
    picture = {};
    if (Input::ButtonDown()) {
        pressedAt = Finger();
        if (!focused.Contains(pressedAt)) focused = {};
    }
    drawers.Each([](auto& d) {
        Gui::color = Color::white;
        d.OnGUI();
    });
});
static const AtStage started(Stage::Started, [] { CanvasPass::PaintOver = PaintGui; });
static const BeginsAnew guis(picture, focused);

}
