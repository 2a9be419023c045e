#pragma once
#include "engine/ui/controls/controls.h"
#include "minigames/kits/shell_a/UIManager.h"

// Screens that the shell brings along. Of those that differ, a copy carries its own kind under the usual name.
namespace shella {

class ExitDlg : public BaseDlg {
public:
    Ref<SceneObject> img;  // seen only when asked for
    void ShowImg() { img->SetActive(true); }
    void OnHide() override;
};

// With buttons: "ExitBtn" ends the app, "CloseBtn" goes back.
class ExitButtonsDlg : public BaseDlg {
public:
    void OnBtnListener(Ref<SceneObject> btn);
};

// A short message that goes by itself.
class TipDlg : public BaseDlg {
public:
    Ref<Text> tip;
    void OnShow(Value obj) override;
};

// The same from a table, under "_text"; it counts frames, and leaves the list of shown dialogs too.
class TableTipDlg : public BaseDlg {
public:
    Ref<Text> mText;
    void OnShow(Value obj) override;
    void Update() override;

private:
    int goTime = 0;
    bool goBool = true;
};

// The same with a second look for "0", and a text that stays.
class SpeedTipDlg : public BaseDlg {
public:
    static constexpr const char* Staying = "人质死亡";
    Ref<Text> tip;
    Ref<SceneObject> speedTip, tipBg;
    void OnShow(Value obj) override;
};

class NoticeDlg : public BaseDlg {};
class RankDlg : public BaseDlg {};

// Loads the scene "Game" behind a bar that fills in a hundred frames.
class SplashLayer : public BaseLayer {
public:
    Ref<Image> jindu_tiao;
    Ref<Text> loadSliderText;
    void Start() override;
};
class SplashSlider : public Component {
public:
    Ref<Slider> loadSlider;
    Ref<Text> loadSliderText;
    Ref<Image> sliderFillAmount;
    void Start() override;
};

// Stands below the notch.
class AdapterSafeArea : public Component {
public:
    void Start() override;
};

// The same, some way further down, and measured by its own width.
class LowSafeArea : public Component {
public:
    float downNum = 40;
    void Start() override;
};

}
