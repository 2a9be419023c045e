#pragma once
#include "engine/animation/tween.h"
#include "engine/ui/graphic.h"
#include "minigames/games/app_shell_a/torvenik/TorvenikEnter.h"

namespace TorvenikEnter {

// What runs out in a level. Its tick comes sixty times a second.
class Budget : public Component {
public:
    List<Ref<Sprite>> spriteList;  // the background: as usual, and as a warning
    Ref<Image> countDownImg, bg;
    Ref<Text> countDownText;
    Ref<Animation> anim, timeOverAnim;
    List<Ref<Sprite>> timeSpriteList;  // "time over", in Chinese and English
    Ref<Image> timeOverImg;

    void PlayAnim(const std::string& name) { anim->Play(name); }
    void Update() override;
    virtual void CountDown() = 0;

protected:
    void Reset();
    void Warn(bool now);  // blinks, and grows once
    void TimeOver();
    static bool TargetsRemain();
    bool changeBool = false;

private:
    int changeTime2 = 0, bgId = 0;
};

class RunCountDown : public Budget {
public:
    bool goTimeBool = false;  // it runs
    int allTime2 = 0;         // seconds left
    void Init(bool running);
    void CountDown() override;

private:
    int allTime1 = 0, goTime1 = 0, goTime2 = 0;
};

class StepsCountDown : public Budget {
public:
    float allSteps = 0, steps = 0;
    void Init(int, int);
    void ReduceSteps();
    void CountDown() override;
};

// Says what to do in the first levels, and holds the game until it is done or read.
class Teach : public Component {
public:
    Ref<Text> teachText;
    Ref<SceneObject> teachAnim, closeBtn;  // the first is a hand that swipes
    void ClickBtn();
    void OnEnable() override;
    void Update() override;

private:
    float timer = 0;
};

// The attack or the health on the run's screen: up to four icons, or a number.
struct ResultAtkHPInfo {
    List<Ref<SceneObject>> atkHpobjList, atkHpFourList;
    Ref<Text> atkHpMoreText;
    void Show(float value) const;
};

// The health of a guard at the top of the screen.
struct UIAIInfo {
    Ref<SceneObject> aiTopHp;
    Ref<Image> aiHPImg;
    Ref<Text> aiHPText;
};

// The screen of a running level.
class RunDlg : public MonoSingleton<RunDlg, BaseDlg> {
public:
    Ref<SceneObject> stopBtn, bg, btnStartObj;                                // the last two belong to the offer of items
    bool firstBool = true;                                                    // the next offer is the first
    bool freeBool = true, freeBool2 = true;                                   // an item can be taken without an advert
    bool preventBtnBool = false;                                              // none can be taken now
    List<int> randomItemList;                                                 // what is offered
    List<Ref<Sprite>> spriteList, bgSpriteList, bgMaskList, icon2SpriteList;  // an item's picture, frame, mark, and badge
    int lvMoneyNum = 0;
    Ref<SceneObject> topMoney;
    Ref<Text> topMoneyText;
    List<::TorvenikEnter::UIAIInfo> uiAIInfoList;
    Ref<SceneObject> comboObj;
    Ref<Text> comboText;
    Ref<Animator> comboAnim, killAnim, redWarning, vibrationAnim;
    Ref<Image> killNum;
    List<Ref<Sprite>> killSpriteList;  // for two, three and four at once
    Ref<Animation> bossTipAnim;
    Ref<SceneObject> bossBlood;
    Ref<Image> bossFillAm;
    Ref<Text> bossBloodNolume, nowLv;
    Ref<SceneObject> teach;
    Ref<::TorvenikEnter::RunCountDown> runCountDown;
    Ref<::TorvenikEnter::StepsCountDown> stepsCountDown;
    ResultAtkHPInfo atkInfo, hpInfo;
    Ref<Image> heroIcon, weaponIcon;

    void OnShow(Value obj) override;
    void Init();
    void StartGame();
    void StartGameNow();
    void ShowTeach(bool show);
    void ShowRunCountDown(bool show);
    void ShowRedWarning(bool show);
    void StartCombo();
    void HideCombo();
    void ShowKillAnim(int index);
    void AddTopMoneyNum(double num);
    void LvAddMoneyNum(int num) { lvMoneyNum += num; }
    void ShowBossBlood(float value);
    void ReduceBossBlood(float value);
    void HideBossTip() { bossTipAnim->object->SetActive(false); }
    void RefreshNowLv();
    void RefreshAtkHp();
    void BtnClick(Ref<SceneObject> button);
    void RandomItem();
    void OnClickExit();
    void OnClickReset() { App::instance->OnReset(); }
    static Vector2 GetUIPosByScreen(Vector2 point);

    void Update() override;

private:
    int DrawItem() const;

    double topMoneyNum = 0;  // gained since it is shown
    int _topMoneyShowTime = 0;
    bool topMoneyShowBool = false;
    bool comboBool = false;
    int comboTime = 0, comboNum = 0;
    float bloodNolume = 0, bloodNolume1 = 0;  // the boss's full health, and what the bar says
    Tween mReduceBloodSequence;
};

}
