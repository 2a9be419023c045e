#pragma once
#include "engine/animation/animator.h"
#include "engine/ui/graphic.h"
#include "minigames/games/races_and_runners/zelvorin/player/PlayerController.h"

// The dice of a dice box: one of three is chosen and thrown, and makes the hero better for the rest of the run.
namespace ZelvorinEnter {
using DiceAwardType = PlayerController::DiceAwardType;

struct IconMessage {
    DiceAwardType awardType = DiceAwardType::AttackDamage;
    List<Ref<Sprite>> iconArrays;  // one to six points
};

class DiceAwardDlg;

// The throw.
class DiceAnimationCtrl : public Component {
public:
    Ref<Animator> diceAnimator;

    void PlayerAnimation(DiceAwardType diceType, Callback<void()> cb);
    float GetLengthByName(const std::string& name) const { return diceAnimator->ClipLength(name); }

private:
    Routine WaitHideCorotinue(float waitTimer, Callback<void()> cb);
};

// The panel of the dice that was thrown.
class DiceAwardInfo : public Component {
public:
    Ref<DiceAwardDlg> diceDlg;
    Ref<Text> titleText, infoText;
    Ref<Image> icon;
    Ref<DiceAnimationCtrl> diceAniCtrl;
    Ref<SceneObject> vedioButton;
    int diceTimes = 1;  // its points
    DiceAwardType curDiceType = DiceAwardType::AttackDamage;

    void OnSetAwardInfo(DiceAwardType type, bool isNormal);  // else 4 to 6 points
    void Btn_OnSureClick();
    void Btn_OnVedioAgainClick();
    void CallBack(bool isSuccess);
    void ShowIcon() { icon->object->SetActive(true); }
};

class DiceAwardDlg : public Component {
public:
    Ref<SceneObject> awardLoadGo, awardInfoGo;  // the choice, and the throw
    List<IconMessage> iconImageList;
    DiceAwardType curAwardType = DiceAwardType::AttackDamage;

    void OnSelectAward(DiceAwardType type);
    void OnHide() { object->SetActive(false); }
    void OnEnable() override;
};

// A dice to choose.
class DiceAwardItem : public Component {
public:
    DiceAwardType diceType = DiceAwardType::AttackDamage;
    Ref<Text> diceText;
    Ref<DiceAwardDlg> diceDlg;

    void Btn_OnSelectClick();
    void OnEnable() override;
};

int PerPoint(DiceAwardType type);  // per cent

}
