#pragma once
#include <array>
#include "engine/animation/animator.h"
#include "engine/ui/controls/controls.h"
#include "minigames/games/action/fanuw/Projectile.h"

namespace tqFaNuwEnter {

// The nearest collider's object within this range; none: there is none.
Ref<SceneObject> NearestTarget(Vector2 from, float radius, int layers);

enum class SHOOTING_MODE { Manual, Auto };

// Shoots by itself at the nearest enemy, or where the player has tapped.
class CrossbowController : public kits::WithInstance<CrossbowController> {
public:
    float speed = 20;  // of the arrows
    int damage = 20;
    float shootingRate = 1;
    Ref<Transform> firePoint;
    int layerAsTarget = 0;
    float checkRadius = 6;
    SharedRef<WeaponEffect> weaponEffect = std::make_shared<WeaponEffect>();  // also chooses the arrows' look
    Ref<AudioClip> soundShoot;
    Ref<Template> normalArrow, freezeArrow, lightningArrow, poisonedArrow;
    float lastShootTime = -999;
    Ref<SceneObject> target;
    Ref<Animator> crossBowAnimator;

    void Update() override;
    bool CheckTarget();
    Ref<Template> GetArrow() const;
    void Shoot();
    Ref<SceneObject> getTarget() const { return target; }

private:
    bool Forced() const;
    Vector3 Aim() const;  // from the crossbow to what it shoots at
};

// The field under the finger: a tap forces the crossbow's aim for a while.
class CrossbowShootPointBtn : public kits::WithInstance<CrossbowShootPointBtn> {
public:
    bool isWorking = false;  // a point is forced
    Ref<Image> percentImg;
    Ref<SceneObject> tutorialTxt;
    Vector2 forcePoint;
    float forceTime = 5;
    Ref<Transform> crosshairObj;
    float counter = 0;
    Ref<SceneObject> autoShootingBtn;

    void Awake() override;
    void Update() override;
    void OnPointerDown(PointerEvent& event) override;
    void SetPoint();
    void setGuildPoint() { Tapped(Input::pointerPosition()); }
    void Tapped(Vector2 touch);  // on the target that the guide shows: ends the guide
    void StopWorking() { counter = 0; }

private:
    void AimAt(Vector2 touch);
};

// The boosts: for half a minute every arrow poisons, freezes or shocks. Each costs one of the player's stored items.
class BoostItemUI : public kits::WithInstance<BoostItemUI> {
public:
    WEAPON_EFFECT currentEffect = WEAPON_EFFECT::NORMAL;
    Ref<Text> LA_remainTxt, PA_remainTxt, FA_remainTxt;  // LA lightning, PA poison, FA freeze
    Ref<Button> LA_Button, PA_Button, FA_Button;
    int LA_Time = 25, PA_Time = 30, FA_Time = 30;
    float LA_TimeCounter = 0, PA_TimeCounter = 0, FA_TimeCounter = 0;
    Ref<Animator> boostItemAnim, boostButtonAnim;
    float boostItemautoHide = 3;
    Ref<Text> timeRemainTxt;
    Ref<SceneObject> activeIcons;

    void Start() override;
    void Update() override;
    void ActiveLightningArrow() { Activate(WEAPON_EFFECT::LIGHTING); }
    void ActivePoisonArrow() { Activate(WEAPON_EFFECT::POISON); }
    void ActiveFrezzeArrow() { Activate(WEAPON_EFFECT::FREEZE); }
    void BoostItem();
    void HideBoostPanel();
    void RunTimerAutoHideBoostPanel();

private:
    struct Boost {
        WEAPON_EFFECT effect;
        int (*left)();
        void (*setLeft)(int);
        const Ref<Text>& remainTxt;
        const Ref<Button>& button;
        int seconds;
        float& counter;
    };
    std::array<Boost, 3> Boosts();
    void Activate(WEAPON_EFFECT effect);
};

}
