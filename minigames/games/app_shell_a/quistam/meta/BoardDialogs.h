#pragma once
#include "minigames/games/app_shell_a/quistam/QuistamEnter.h"

// What belongs to the board of guns.
namespace QuistamEnter {

// A gun that the player never had: two halves meet, and it is taken in hand.
class MergeDlg : public MonoSingleton<MergeDlg, BaseDlg> {
public:
    Ref<Image> plane1, plane2;
    Ref<SceneObject> planeMsg, hide, hideBg, rawImage, dizuo;
    Ref<ParticleSystem> particle1, particle2;
    Ref<Text> namePlane, fireUp;
    Ref<Slider> speed, profit;

    void OnShow(Value obj) override;
    void OnHide() override;
    void Close();
    void OnBtnLisitener(Ref<SceneObject> btn);

private:
    Routine Reveal(int level);
};

struct SelectedTankeInfo {
    int nowBloodVolume = 30, nowTankeHurt = 10, nowShootingSpeed = 7, nowShootingDistance = 70;
};

// The new gun's numbers, and a bonus of diamonds for it.
class Attribute : public MonoSingleton<Attribute> {
public:
    Ref<SceneObject> bg, infoObj, teachBG1;
    Ref<Image> gunImg;
    Ref<Text> gunName, rongliangNum, fanweiNum, lianfaNum, diamNumText;
    Ref<Image> rongliangFill, fanweiNumFill, lianfaNumFill;
    Ref<Animation> anim;
    Ref<Transform> obj, startPosition;  // the panel's body, and where the diamonds come from
    Vector3 v1{0, -221, 0}, v2{900, -221, 0};
    Ref<Button> closeBtn, doubleBtn;
    int time1 = 0, diamNum2 = 0;
    bool go = false, addBool = false;  // the close button is to come; the bars grow

    void Info(int id, bool animBol);
    void AttributeRefresh(int, const SelectedTankeInfo&) {}
    void CloseClick() { AddDiam(diamNum2); }
    void DoubleBtnClick();
    void AddDiam(int num);
    void Hide();
    void OnEnable() override { Hide(); }
    void Update() override;

private:
    Routine Leave(float after);
};

// What the guns have earned while the player was away.
class OfflineDlg : public BaseDlg {
public:
    Ref<Text> offlineCoin;
    double tempCoin = 0;
    int needDiamonds = 30;
    double OfflineCoin();
    void OnShow(Value obj) override;
    void OnBtnListener(Ref<SceneObject> btn);
};

// A player's level: another slot, or coins, and diamonds.
class UpgradeDlg : public BaseDlg {
public:
    Ref<Text> level, coin, diamonds;
    Ref<SceneObject> parking, coinRow, tip;
    float haveDia = 0;
    void OnShow(Value obj) override;
    void OnBtnListener(Ref<SceneObject> btn);
};

// Eight gifts for a video.
class AirdropDlg : public BaseDlg {
public:
    void OnBtnListener(Ref<SceneObject> btn);
};

// Doubles the speed of the guns' income for a minute.
class AdSpeedDlg : public BaseDlg {
public:
    void OnBtnListener(Ref<SceneObject> btn);
};

}
