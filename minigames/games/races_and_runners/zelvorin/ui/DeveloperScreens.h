#pragma once
#include "engine/ui/controls/gui.h"
#include "engine/ui/graphic.h"
#include "minigames/games/races_and_runners/zelvorin/base/UIMgr.h"

// What only developers and a start without a host use. No level carries any of it.
namespace ZelvorinEnter {

// Loads the scene "Game", and shows how far it is.
class Loading : public Component {
public:
    Ref<Image> loadingSlider;
    Ref<Text> loadingText;
    float loadingSpeed = 1;
    void Start() override;
    void Update() override;

private:
    std::shared_ptr<SceneLoad> operation;  // while it loads
};

class Screenshot : public Component {
public:
    std::string mPath1;  // the last file
    int index = 0;       // the next one's number
    void CaptureByEngine(const std::string& mFileName);
    Ref<Texture> CaptureCamera(Ref<Camera> camera, const Rect& rect);
    void Update() override;
};

class ShowFpsOnGUI : public GuiComponent {
public:
    float f_UpdateInterval = 0.5f;
    bool displayFPSInfo = false;
    void Awake() override { Time::targetFrameRate(33); }
    void Start() override { f_LastInterval = Time::realTime(); }
    void Update() override;
    void OnGUI() override;

private:
    double f_LastInterval = 0;
    int i_Frames = 0;
    float f_Fps = 0;
};

// A second holder of windows, which loads them from the app's package when they are wanted.
class UIWindowMount : public AbstractUIWindow {
public:
    static Ref<SceneObject> GetPrefable(const std::string& path);
    void Mount(UIWindowID s, Ref<AbstractUIWindow> w);
    void Create(UIWindowID s, const std::string& path);
    void ChangeWindows(UIWindowID id);

private:
    std::map<UIWindowID, Ref<AbstractUIWindow>> mWindows;
    std::map<UIWindowID, std::string> mWindowsPath{{UIWindowID::Main, "MainWindow"}};
};

}
