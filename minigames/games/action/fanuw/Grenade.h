#pragma once
#include "engine/ui/controls/controls.h"
#include "minigames/games/action/fanuw/Projectile.h"

// The two weapons that the player drags onto the field. Both cost fuel, and each needs a while before the next.
namespace tqFaNuwEnter {

// Flies to where it was dropped, and goes off there.
class ThrownWeapon : public Component {
public:
    float damage = 100;
    Ref<AudioClip> sound;
    Vector2 targetPos;
    float moveSpeed = 20;
    bool isWorked = false;  // it has gone off

    void Update() override;

protected:
    void Aim(Vector2 at) {
        targetPos = at;
        aimed_ = true;
    }
    virtual void GoOff() = 0;

private:
    bool aimed_ = false;  // otherwise it goes off where it is
};

// Hurts everything in a circle.
class Grenade : public ThrownWeapon {
public:
    float radius = 3;
    int targetLayer = 0;
    Ref<Template> blowFX;

    void Init(Vector2 _targetPos, float _damage = -1);  // -1 leaves the template's

protected:
    void GoOff() override;
};

// Sets a strip of the field on fire.
class FlameBottle : public ThrownWeapon {
public:
    float timeToLive = 6;  // of the fire
    Ref<Template> flameZone;

    void Init(Vector2 _targetPos) { Aim(_targetPos); }

protected:
    void GoOff() override;
};

class FlameFireZone : public Component {
public:
    Vector2 boxZone{10, 1.5f};
    int targetAsLayer = 0, damage = 30;
    float damageRate = 1, timeToWork = 6, beginTime = 0;

    void Start() override { StartRoutine(Burn()); }
    void Init(float timeToLive, float _damage);

private:
    Routine Burn();
};

class FuelBarController : public kits::WithInstance<FuelBarController> {
public:
    Ref<Slider> fuelBarSlider;
    Ref<Text> fuelBarTxt;
    float fuelRechargeSpeed = 5, fuelMax = 100, currentFuel = 0;
    float lerpSpeed = 2;
    int grenadeCost = 25, flameBottleCost = 25;
    float grenadeRechargeTime = 10, flameBottleRechargeTime = 10;
    float grenadeRechargeTimeCounter = 0, flameBottleRechargeTimeCounter = 0;
    Ref<Button> grenadeBtn, flameBottleBtn;
    Ref<Image> grenadeFillImage, flameBottleFillImage;

    void Awake() override;
    void Update() override;
    bool canUseGrenade() const { return grenadeBtn->interactable(); }
    bool canUseFlameBottle() const { return flameBottleBtn->interactable(); }
    void UseGrenade();
    void UseFlameBottle();
};

// A button from which a weapon is dragged onto the field, under a marker that shows where it will land.
class ThrowButton : public Component {
public:
    Ref<AudioClip> throwSound;
    Ref<Text> costTxt;
    Ref<SceneObject> currentLocator;
    Ref<Button> btn;
    float limitY = -5.5f;  // below it stands the wall

    void Start() override;
    void OnDisable() override;
    void BeginDrag();
    void Drag();
    void EndDrag();
    void OnBeginDrag(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override;

protected:
    virtual int Cost() const = 0;
    virtual Ref<Template> Marker() const = 0;
    virtual void Throw(Vector3 from, Vector2 to) = 0;
    virtual Vector2 MarkerPlace(Vector2 finger) const { return finger; }

private:
    Vector2 FingerInTheWorld() const;
    std::shared_ptr<PointerEvent> finger_;  // that drags it
};

class GrenadeBtn : public ThrowButton {
public:
    Ref<Template> grenadeLocator, grenade;

protected:
    int Cost() const override { return FuelBarController::Instance->grenadeCost; }
    Ref<Template> Marker() const override { return grenadeLocator; }
    void Throw(Vector3 from, Vector2 to) override;
};

class FlameBottleBtn : public ThrowButton {
public:
    Ref<Template> locator, flameBottle;

protected:
    int Cost() const override { return FuelBarController::Instance->flameBottleCost; }
    Ref<Template> Marker() const override { return locator; }
    Vector2 MarkerPlace(Vector2 finger) const override { return {0, finger.y}; }  // the fire reaches across the field
    void Throw(Vector3 from, Vector2 to) override;
};

}
