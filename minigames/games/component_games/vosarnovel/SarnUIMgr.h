#pragma once
#include "engine/animation/tween.h"
#include "engine/ui/controls/controls.h"
#include "minigames/games/component_games/vosarnovel/VoSarnovelEnter.h"
#include "minigames/kits/component/Fsm.h"

namespace DezoroRevo::VoSarnovel {
inline namespace UI {

// A control that sounds, and shows a text for a moment.
class SarnUIControl : public TrelmMono {
public:
    Ref<CanvasGroup> showTextRect;
    Ref<Image> bg1, bg2, fg, img;
    float waitTime = 1;

    void OnDisable() override;

protected:
    void Press(const std::string& sound) const;
    void ShowText();

private:
    Routine HideText();
    RoutineHandle co;
    Tween tween;
};

class SarnUIBtn : public SarnUIControl {
public:
    std::string soundFx;
    Ref<Button> btn;
    Ref<Text> extraInfoText;

    UiEvent<>& onClick() const { return btn->onClick; }
    void PlaySoundFx() { Press(soundFx); }
    void ShowTextForAWhile() { ShowText(); }
    void Awake() override;

private:
    Routine FillTexts();
};

class SarnUIToggle : public SarnUIControl {
public:
    std::string soundFxOn, soundFxOff;
    Ref<Toggle> toggle;
    Ref<Text> showText;

    bool isOn() const { return toggle->isOn(); }
    void isOn(bool v) { toggle->isOn(v); }
    UiEvent<bool>& onValueChanged() const { return toggle->onValueChanged; }
    void PlaySoundFx(bool on) { Press(on ? soundFxOn : soundFxOff); }
    void ShowTextForAWhile(bool) { ShowText(); }
    void Awake() override;
};

class PopUIView : public TrelmMono {
public:
    Ref<Button> bg, closeBtn, trueBtn, falseBtn;
    Callback<void()> trueFunc, falseFunc;

    void Show(Callback<void()> trueFunc, Callback<void()> falseFunc);
    void Close();
    void SetBg(Ref<Button> bg);
    void Awake() override;

private:
    Tween Fade(float alpha, float scale) const;
    void Hide();
    Tween fading_;
};

// The play screen: what to build with, what it costs, and the run's load.
class SarnUIMgr : public trelm::UIMgr {
public:
    static inline std::string lang_str1 = "自动链接", lang_str2 = "网格", lang_str13 = "开启", lang_str14 = "关闭";
    static inline std::string lang_str3 = "已用$:{0}", lang_str4 = "超出预算", lang_str5 = "预算$:{0}", lang_str6 = "开始";

    Ref<Sprite> buttonFg1, buttonFg2, toggleImg1, toggleImg2, toggleImg11, toggleImg22;
    Ref<Text> levelText;
    Ref<SarnUIBtn> roadBtn, woodBtn, steelBtn, ropeBtn, prestepBtn, clearAllBtn, StartBtn, descriptionBtn, inGameQuitBtn;
    Ref<SarnUIToggle> autoConnectToggle, gridToggle;
    Ref<Text> budgetText, consumptionText;
    Ref<Image> inGameMaxLoadBar, inGameMaxLoadBarMax;
    Ref<Text> inGameMaxLoadText;
    Ref<Button> popBg;
    Ref<PopUIView> tutorialPop, deletePop;
    std::shared_ptr<TextFsm> fsm;
    float targetMax = 0;  // the load as shown
    Ref<SarnUIBtn> lastBtn;

    std::string curState() const { return fsm ? fsm->State() : ""; }
    void Fire(const std::string& trigger);
    void InitFsm();
    void Init();
    void SetBtnStyle(Ref<SarnUIBtn> btn);
    void OnClickSetCurPrefab(ReferObject referObject);
    Vector3 OnOverlay(Vector3 world) const;  // where the canvas in front covers this point

    void LateUpdate() override;

protected:
    Ref<Camera> canvasCamera() const override;

private:
    struct Kind {
        Ref<SarnUIBtn> button;
        ReferObject refer;
    };
    List<Kind> Kinds() const;
    void StartWork();
    void ShowPrices();
    void ShowCost(float cost);
    void ShowSwitches();
    void ShowSwitch(const SarnUIToggle& of, const std::string& label, bool on, Ref<Sprite> picture) const;
    void SetAuto(bool on);
    void SetGrid(bool on);
    void TryStart();
    void Clear();
    void ShowDrawing(bool shown);
    void OnTran(const TextFsm::Transition& t);
    Routine ShowQuit();
    RoutineHandle quitCo;
};

}
}
