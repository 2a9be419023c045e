#pragma once
#include "engine/ui/controls/controls.h"
#include "engine/ui/tweenanimation.h"
#include "minigames/games/races_and_runners/zelvorin/level/SceneControl.h"

namespace ZelvorinEnter {

// Stands there for a moment between runs: sets the scenery up, and hands over to the run.
class MainWindow : public WithInstance<MainWindow> {
public:
    Ref<SceneObject> normalRacePanel;
    Ref<Text> rankText, towerText;

    void Refresh();
    void RefreshLevelText();
    void RefreshEnvironmentSet();
    void Btn_OnStartGameClick();
    void OnStartGame();
    void MapToMainWindow();
    Vector3 WorldToScreen(Ref<Transform> t) const;
    void OnEnable() override;

private:
    Routine HandOver();
};

// The screen of a run, with its pause and the offer of a revive.
class PlayWindow : public WithInstance<PlayWindow> {
public:
    Ref<SceneObject> topBarGo;  // progress; not on the road of a boss
    Ref<Slider> topBarSlider;
    Ref<Text> levelText, goldNumber, attackAddText, hpAddText;
    Ref<SceneObject> awardGoldGo, bossBloodGo, warningGo, revivePanel, reviveStartPanel, percentText, buffStartPanel, hpFollowUI, stopPanel;
    Ref<TweenAnimation> goldTween;  // lets the gold pulse
    Ref<Image> bossBloodImage, circleImage, hpHintImage;
    float totalTime = 5;                 // of the revive's offer
    Ref<SceneObject> curHpEffectSprite;  // flashes at a hit
    bool isBossStart = false;            // one runs ahead

    void UpdateBossHP(float percent) { bossBloodImage->fillAmount(percent); }
    void SetBossHpActive(bool isActive) { bossBloodGo->SetActive(isActive); }
    void SetWarningActive(bool isActive) { warningGo->SetActive(isActive); }
    void SetPlayerInfoAdd(int attackNum, int hpNum);
    void PlayOn();  // now, or after the pause
    static bool Paused() { return Instance && Instance->stopPanel->active(); }
    void GoldCoinAnimation() { StartRoutine(PulseGold()); }
    void OpenRevivePanel();
    void CloseRevivePanel();

    void Btn_OnPauseClick();
    void Btn_OnContinueClick();
    void Btn_OnReturnMainWindowClick();
    void Btn_OnMoveClick();
    void Btn_OnAttackClick();
    void Btn_OnReviveClick();
    void Btn_OnCancelClick() { GoToResultDlg(); }
    void OnRestartGame();
    void CallBack(bool isSuccess);
    void GoToResultDlg();

    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;
    void Update() override;

private:
    void Refresh();
    Routine StartRun();
    Routine PulseGold();
    Routine CountDown();
    Routine ReviveStart();
    void BossStart(bool there) { SetBossHpActive(isBossStart = there); }
    void RefreshGoldNumber();
    void AttackBossStep_One() { SetWarningActive(true); }
    void AttackBossStep_Two() { SetWarningActive(false); }
    void AttackBossStep_Three();
    void AttackBossStep_Four();
    void CutHpEffect();

    bool wasPlaying = true;  // before the pause
    int shownFloor = -1;
    RoutineHandle countDownCorotinue;
    List<Ref<SceneObject>> hpEffectList;
};

// The buffs that were had before the run.
class BuffStartPanel : public Component {
public:
    Ref<SceneObject> fireGo, shootSpeedGo;
    void OnEnable() override;
};

// The hero's hit points, below it.
class HpUIFollow : public Component {
public:
    Ref<Image> fllImage;
    Ref<Text> hpText;

    void Awake() override;
    void OnEnable() override;
    void LateUpdate() override;

private:
    Ref<CanvasGroup> group;
    int shownHp = -1;
};

}
