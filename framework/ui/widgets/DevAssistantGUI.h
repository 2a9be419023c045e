#pragma once
#include "engine/ui/controls/gui.h"

// A panel for developers: pages that are switched on at its top, and pieces for further ones in a grid of cells.
class DevAssistantGUI : public engine::GuiComponent {
public:
    using StringDelegate = engine::Callback<void(const std::string&)>;

    int HorizontalCount = 4, VerticalCount = 32;
    float m_UpdateShowDeltaTime = 0.5f;  // seconds between two measurements
    float m_FPS = 0;
    bool isShow = true;

    void Start() override;
    void Update() override;
    void OnGUI() override;

    // In the next cells.
    void Button(const engine::Callback<void()>& action, const std::string& caption, const std::string& log = "");
    void ButtonGo(engine::Ref<engine::SceneObject> object, const engine::Callback<void()>& action, const std::string& caption,
                  const std::string& log = "");
    void MyInput(const StringDelegate& callback, const std::string& caption);  // what is typed lasts
    void MyLabel(const std::string& text);                                     // a whole row
    engine::Rect getPos(int index) const;

    void SwitchEnable(int page);
    bool GetEnable(int page) const;
    void SetCanvasDisable(int) {}
    void SetCanvasRestore() {}

private:
    bool ButtonSwitch(const std::string& caption);
    void Caption(const std::string& caption);

    std::map<int, std::string> dicString;  // by cell
    std::map<int, bool> enableList;
    int x = 0, y = 0, w = 0, h = 0;  // of a cell, with and without its margin
    int index = 0, m_FrameUpdate = 0;
    double m_LastUpdateShowTime = 0;
    engine::GuiStyle fontStyle, fontStyle2;
};
