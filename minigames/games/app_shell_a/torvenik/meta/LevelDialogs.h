#pragma once
#include "engine/ui/controls/controls.h"
#include "minigames/games/app_shell_a/torvenik/AIEnemy.h"
#include "minigames/kits/shell_a/Money.h"

// The dialogs around a level.
namespace TorvenikEnter {

// A level on the bar of its world.
class LvItme : public Component {
public:
    enum class Kind { No, Natural, Boss };
    Ref<Image> icon;
    int lv = 0;
    Ref<Text> lvText;
    Kind lvItmeType = Kind::No;
    List<Ref<Sprite>> bgSpriteList;  // a level, the current one; a boss, the current one
    void Init(bool nowBool);
};
class LvItem : public LvItme {};

// The world's name, and the bar of its levels.
class TopLevelsDlg : public MonoSingleton<TopLevelsDlg, BaseDlg> {
public:
    List<Ref<Sprite>> bgSprite_G, bgSprite_S, bgSprite_O;  // the pictures of three worlds
    Ref<Transform> lvInfo, itemParent;
    Ref<Text> nowLv;
    Ref<CanvasGroup> canvasGroup;
    List<Ref<LvItme>> lvItmeList;

    void Init(bool changeBool);
    void Alpha(float alpha, float time, bool show);
    void OnShow(Value obj) override;
    void PlaceBanner();
    void Start() override { PlaceBanner(); }
};

// The pause.
class StopDlg : public BaseDlg {
public:
    Ref<Animation> anim;
    void OnShow(Value obj) override;
    void BtnClick(Ref<SceneObject> button);

private:
    void GoOn();
};

// On it, how strong an item is that the hero holds.
class StopItem : public Component {
public:
    int id = 0;
    Ref<Image> bg;
    int bgId = 0;
    void OnEnable() override;
};

// Shows a hero, a weapon or an effect on a turntable.
class RewardPlayer : public MonoSingleton<RewardPlayer> {
public:
    List<Ref<SceneObject>> playerList, playerList2, typeList, trialList, weaponList, weaponList2, weaponList3;
    Ref<Animator> anim1;
    Ref<ParticleSystem> upEff;
    Ref<Transform> rotateObj;
    float rotateSpeed = 50;

    void Init(int id, bool playAnim = false);
    void ShowType(int index) { ShowOnly(typeList, index); }
    void ShowTrialList(int index) { ShowOnly(trialList, index); }
    void ShowWeapon(int index);
    void PlayAnim();
    void Update() override;
};

// Won or lost, and how near the next reward is.
class ResultDlg : public MonoSingleton<ResultDlg, BaseDlg> {
public:
    Ref<Animation> anim;
    TryType rewardType = TryType::No;
    int rewardId = 1;
    Ref<Text> title, lv, rewardName, rawFilledNum;
    List<Color> titleColor;                 // won, lost
    Ref<SceneObject> reward, noReward, di;  // the last is what a hero stands on
    Ref<SceneObject> clostBtn, now100Btn, nextBtn, getBtn, againBtn;
    Ref<Image> rawImage;

    void OnShow(Value obj) override;
    void OnClickList(Ref<SceneObject> button);
    TryType ShowType();
    void ShowReward();

private:
    void ToStart();
    void Again();
    void Grant();
};

// The targets of a level, for three seconds before it begins. Nothing opens it.
class ReadyItem : public Component {
public:
    Ref<Image> icon;
    Ref<Text> des, num;
    void Init(AiEnemyId kind, int count, const List<Ref<Sprite>>& icons);
};
class ReadyDlg : public MonoSingleton<ReadyDlg, BaseDlg> {
public:
    Ref<Animation> anim;
    List<Ref<Sprite>> iconSprite, gameTypeSprite;  // of each kind of target; of the time and the steps
    Ref<Text> lv, timeText;
    Ref<Image> gameType;
    Ref<Transform> itemParent;
    Ref<SceneObject> item;  // a row
    Ref<Camera> uiCamera;
    int showTime1 = 180;  // frames

    void OnShow(Value obj) override;
    void Update() override;

private:
    int showTime2 = 0;
    bool showBool = false;
};

// A new life for an advert. Nothing opens it.
class ReviveDlg : public BaseDlg {
public:
    Ref<Text> countDownText, stepsText;
    int allTime = 9;  // seconds to decide
    Ref<Button> reviveBtn, closeBtn, quickenBtn;
    Ref<Animation> reviveAnim, centerAnim;
    Ref<Image> title;
    List<Ref<Sprite>> titleSprite;
    Ref<SceneObject> stepsObj;

    void OnEnable() override;
    void Update() override;
    void OnClickBtnList(Ref<SceneObject> button);
    void Hide(Callback<void()> act);

private:
    void GiveUp();
    void Revive();
    bool goTimeBool = true;
    int allTime2 = 0, timeGo = 0;
};

// The picture of a reward. Nothing opens it.
class RewardDlg : public BaseDlg {
public:
    Ref<SceneObject> closeBtn;  // comes after two seconds
    Ref<Image> weapIcon;
    List<Ref<Sprite>> weapIconList;
    void OnShow(Value obj) override;
    void BtnClickList(Ref<SceneObject> button);
    void Update() override;

private:
    int time = 0;
};

// The money bar.
class TopMoney : public MonoSingleton<TopMoney> {
public:
    Ref<SceneObject> moneyIcon;
    Ref<Text> moneyNum;
    void RefreshMoney();
    void OnEnable() override { RefreshMoney(); }

private:
    shella::Balance money_;
};

}
