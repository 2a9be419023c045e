#pragma once
#include "minigames/games/app_shell_a/torvenik/meta/MainLayer.h"
#include "minigames/games/app_shell_a/torvenik/meta/Tables.h"

// The daily sign-in, the income of the time away, and money for an advert. Only the main layer opens the first, and nothing the others.
namespace TorvenikEnter {

// A day.
class SignInItem : public Component {
public:
    int id = 0, type = 0, num = 0;
    List<Ref<SceneObject>> bgList;  // the second marks today
    Ref<Image> moneyIcon, heroIcon, tailIcon;
    List<Ref<Sprite>> iconSpriteLsit, tailSprite;  // two of money and two of heroes; one for each effect
    Ref<Text> dayText, moneyNum;
    List<Ref<SceneObject>> objTypeList;  // what each type of reward shows
    Ref<SceneObject> ok;                 // claimed
    Ref<ParticleSystem> starsObj;        // to be claimed now

    void Init(int day, Ref<SignInConfig> signInConfig);
    void Reward(bool dounle);
    void ShowObjType(int which) { ShowOnly(objTypeList, which); }
};

class SignInDlg : public MonoSingleton<SignInDlg, BaseDlg> {
public:
    Ref<SceneObject> signInItem;  // a day's template
    Ref<Transform> itemParent;
    List<Ref<SignInItem>> signInItemList;
    Ref<SceneObject> getBtn, getBtnOk, adGetBtn, adGetBtnOk;  // to claim, and claimed; the latter two: doubled by an advert
    Ref<Animation> anim;

    void OnShow(Value obj) override;
    void BtnClickList(Ref<SceneObject> button);
    void AdBack(bool success);
    void Close(Callback<void()> then = {});
    Routine CloseSoon();

private:
    void Claim(bool doubled);
};

class OffLineDlg : public MonoSingleton<OffLineDlg, BaseDlg> {
public:
    Ref<Animation> anim;
    Ref<Text> moneyText;
    int moneyNum = 0;
    Ref<Button> getBtn, getBtnX;  // the latter with an advert
    void OnShow(Value obj) override;
    void BtnClickList(Ref<SceneObject> button);
    void ClickEnable(bool yes);

private:
    Routine CloseSoon();
};

class AddMoneyDlg : public BaseDlg {
public:
    Ref<Animation> anim;
    Ref<Text> moneyText;
    int moneyNum = 100;
    void OnShow(Value obj) override;
    void BtnClickList(Ref<SceneObject> button);

private:
    Routine Close(float after);
};

}
