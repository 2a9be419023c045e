#pragma once
#include "engine/draw/particles.h"
#include "engine/ui/graphic.h"
#include "minigames/games/app_shell_a/gastrel/GastrelEnter.h"
#include "minigames/kits/shell_a/Tables.h"

// The daily sign-in: a cycle of days, each with a reward that is collected once. Nothing opens it or moves it on.
namespace GastrelEnter {

struct SignInInfo {
    int id = 0;    // the day, from 0
    int type = 0;  // 0 money, 1 a figure
    std::string dayChinese, dayEnglish, nameEnglish, nameChinese;
    int num = 0;
};
class SignInConfig : public shella::Config<SignInInfo> {
    SignInInfo Read(shella::Row row) const override;
};

// One day.
class SignInItem : public Component {
public:
    Ref<Transform> center;         // raised for today
    Ref<ParticleSystem> starsObj;  // about today, while it is open
    List<Ref<SceneObject>> bgList;
    Ref<Image> icon;
    List<Ref<Sprite>> iconSpriteLsit;  // money of the first day, a figure, money of the third
    Ref<Text> dayText, nameText, moneyNum;
    Ref<SceneObject> moneyObj, playerObj, haveObj;  // the last marks a collected day
    int id = 0, type = 0, num = 0;

    void Init(int day, Ref<SignInConfig> config);
    void Reward(bool dounle);
};

class SignInDlg : public BaseDlg {
public:
    Ref<SignInItem> signInItem;  // their template
    Ref<Transform> itemParent;
    List<Ref<SignInItem>> signInItemList;
    Ref<SceneObject> getBtn, getBtnDone, adGetBtn, adGetBtnDone;
    Ref<Animation> anim;

    void OnShow(Value obj) override;
    void BtnClickList(Ref<SceneObject> btn);
    void AdBack(bool success);  // doubled, after an advert

private:
    void Collect(bool doubled);
};

// Moves the cycle on when the date has changed.
class DatasInfo : public MonoSingleton<DatasInfo> {
public:
    void TimeInfo();
};

}
