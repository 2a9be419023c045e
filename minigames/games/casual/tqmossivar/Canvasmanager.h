#pragma once
#include "engine/ui/graphic.h"
#include "minigames/games/casual/tqmossivar/GameManager.h"

namespace TQMossivar {

// The screen: the guide, the tips, the banner at the end of the time, the curtain before the battle, and its buttons.
class Canvasmanager : public Component {
public:
    Ref<Transform> AttackBtn;  // holds a button for each kind of weapon
    Ref<SceneObject> Progressbar;
    Ref<SceneObject> Guide;            // tells the first level's player what to do; its button hides it
    Ref<Transform> Leftdown, Rightup;  // the corners of the screen that may be used
    Ref<SceneObject> TransRocker;      // the joystick
    Ref<Transform> Panel;              // the banner and the curtain, piece by piece
    Ref<SceneObject> ScalingBtn;       // for the view
    Vector3 vecscreen;                 // width, height and depth of the screen in the world

    // For those games whose screens have them:
    static inline Ref<Transform> unlockTips, unlockTipsShow;  // a picture of each kind; where one is shown
    static inline Ref<Transform> btnTips, finger, GuidObj;    // a text and a finger that lie under the guide

    void Awake() override;
    void Start() override;
    void Update() override;
    bool GuideActive() const { return Guide->activeSelf(); }
    void HideGuide() { Guide->SetActive(false); }
    void ShowTip(int size);  // of the weapon that the hole can swallow from this size on
    void HideBattleTips();

    void AttackButton();  // lays the level's buttons out, hidden
    void ButtonLayOut(int count);
    void AtkBtnMove(Ref<Transform> button);  // it rises into view
    void HideWeapon() { AttackBtn->object->SetActive(false); }

    void TimeUpStage();
    void StageChange();
    void BeginBattle();

private:
    void BannerStands();
    void BannerLeaves();
    void ShowBattleTips();
    void Measure();

    Ref<Transform> PanelUp, PanelDown, TextUp, TextDown, TimeUp;
};

// The time for collecting. It runs once the hole has been touched.
class CountDown : public Component {
public:
    float fcountime = 0, fMaxtime = 0;
    bool bChange = true;

    void Awake() override { Game()->countDown = Ref(this); }
    void Start() override;
    void Update() override;
    void TimeCount();
    void InvisibleImage() { object->SetActive(false); }
};

}
