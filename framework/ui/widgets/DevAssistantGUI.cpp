#include "framework/ui/widgets/DevAssistantGUI.h"

#include "engine/core/clock.h"
#include "engine/core/scene.h"
#include "engine/data/text.h"
#include "engine/device/app.h"
#include "engine/draw/screen.h"
#include "engine/ui/input.h"
#include "framework/util/local/LocalData.h"

using namespace engine;

DESCRIBE(DevAssistantGUI, GuiComponent) {
    FIELDS(HorizontalCount, VerticalCount, m_UpdateShowDeltaTime, isShow)
    STATE(m_FPS)
    METHODS(Button, ButtonGo, MyInput, MyLabel, getPos, SwitchEnable, GetEnable, SetCanvasDisable, SetCanvasRestore)
}

static const Color colors[] = {Color::white, Color::yellow, Color::cyan, Color::green, Color(1, 0.7f, 0)};
static float Inset() { return float(Screen::height) - Screen::safeArea().yMax(); }
static int Cells(int count) {
    if (count < 1) throw Error("the grid needs a cell at least");
    return count;
}

void DevAssistantGUI::Start() {
    x = Screen::width / Cells(HorizontalCount);
    y = Screen::height / Cells(VerticalCount);
    w = x - 4;
    h = y - 4;
    fontStyle = {float(Screen::width * 28 / 1080), FontStyle::Bold, TextAnchor::MiddleCenter, Color::white};
    fontStyle2 = {float(Screen::width * 32 / 1080), FontStyle::Bold, TextAnchor::MiddleLeft, Color::white};
}

void DevAssistantGUI::Update() {
    static constexpr Key toggles[] = {Key::Escape, Key::Return, Key::Space, Key::Break, Key::Menu};
    if (std::ranges::any_of(toggles, Input::KeyDown) || Input::KeyHeld(Key::A)) isShow = !isShow;
    ++m_FrameUpdate;
    double passed = Time::realTime() - m_LastUpdateShowTime;
    if (passed < m_UpdateShowDeltaTime) return;
    m_FPS = float(m_FrameUpdate / passed);
    m_FrameUpdate = 0;
    m_LastUpdateShowTime = Time::realTime();
}

void DevAssistantGUI::OnGUI() {
    if (!isShow || x == 0) return;
    index = 0;
    if (ButtonSwitch("GM")) SwitchEnable(1);
    if (ButtonSwitch("Log")) SwitchEnable(2);
    if (GetEnable(1)) index = (HorizontalCount - 1) / 4 * 4 + 4;
    if (GetEnable(2)) {
        index = 1;
        MyLabel(Format(" 游戏帧率 : {}", m_FPS));
        MyLabel(" 游戏版本 : " + App::version());
    }
    if (GetEnable(4)) index = HorizontalCount;
}

bool DevAssistantGUI::ButtonSwitch(const std::string& caption) {
    Gui::color = Color::yellow;
    return Gui::Button({float(index++ * x / 2), Inset(), float(w) / 2.5f, float(h) / 1.5f}, caption, fontStyle);
}

void DevAssistantGUI::SwitchEnable(int page) {
    for (auto& [other, on] : enableList)
        if (other != page) on = false;
    enableList[page] = !enableList[page];
}

bool DevAssistantGUI::GetEnable(int page) const {
    auto found = enableList.find(page);
    return found != enableList.end() && found->second;
}

Rect DevAssistantGUI::getPos(int i) const {
    const int columns = Cells(HorizontalCount);
    return {float(x * (i % columns)), float(i / columns * y) + Inset(), float(w), float(h)};
}

void DevAssistantGUI::MyLabel(const std::string& text) {
    Gui::color = colors[index % 5];
    Rect row{0, float(index * y) + Inset(), float(Screen::width - 4), float(h)};
    Gui::Button(row, "");
    Gui::Label(row, "   " + text, fontStyle2);
    ++index;
}

// Over the button in the next cell.
void DevAssistantGUI::Caption(const std::string& caption) {
    Gui::color = colors[index % 5];
    Gui::Label(getPos(index++), caption, fontStyle);
}

void DevAssistantGUI::Button(const Callback<void()>& action, const std::string& caption, const std::string& log) {
    Gui::color = Color::white;
    if (Gui::Button(getPos(index), "")) {
        action.Try();
        if (!log.empty()) LogInfo(Fill(log));
    }
    Caption(caption);
}

void DevAssistantGUI::ButtonGo(Ref<SceneObject> object, const Callback<void()>& action, const std::string& caption,
                               const std::string& log) {
    if (object) Button(action, caption, log);
}

void DevAssistantGUI::MyInput(const StringDelegate& callback, const std::string& caption) {
    Gui::color = Color::cyan;
    auto key = "DevAssistantGUI" + std::to_string(index);
    auto& text = dicString.try_emplace(index, LocalData::GetString(key)).first->second;
    text = Gui::TextField(getPos(index), text, fontStyle);
    LocalData::SetString(key, text);
    if (Gui::Button(getPos(++index), "")) callback.Try(text);
    Caption(caption);
}
