#pragma once
#include "engine/animation/animator.h"
#include "engine/draw/text-mesh.h"
#include "minigames/games/action/fanuw/Projectile.h"

namespace tqFaNuwEnter {

// The castle's wall. The level is lost with it.
class TheFortrest : public Component, public ICanTakeDamage {
public:
    float maxHealth = 300, extraHealth = 0, currentHealth = 0;  // extra: bought in the shop
    float speed = 30, amount = 0.5f, shakeTime = 0.3f;          // of its shaking when hit
    bool shakeX = false, shakeY = false;
    Vector2 startingPos;
    RoutineHandle ShakeCoDo;

    void Awake() override { startingPos = transform->position(); }
    void Start() override;
    void TakeDamage(float damage, Vector2 force, Vector2 hitPoint, Ref<SceneObject> instigator, BODYPART bodyPart,
                    SharedRef<WeaponEffect> weaponEffect, WEAPON_EFFECT forceEffect) override;
    Routine ShakeCo(float time);
};

struct UpgradeStep {
    int price = 0, rangeDamageStep = 0;
};

// A kind of soldier: the damage that the shop adds to it, step by step. Stored under its ID.
class UpgradedCharacterParameter : public Component {
public:
    std::string ID = "unique ID";
    List<UpgradeStep> UpgradeSteps;

    int CurrentUpgrade() const;  // steps bought; -1: all
    void CurrentUpgrade(int v) { Preferences::SetInt(ID + "upgradeHealthCurrent", v); }
    int UpgradeRangeDamage() const { return Preferences::GetInt(ID + "UpgradeRangeDamage"); }
    void UpgradeRangeDamage(int v) { Preferences::SetInt(ID + "UpgradeRangeDamage", v); }
    void UpgradeCharacter();
    void Erase() const;
};

// Stands on the wall and shoots at the nearest enemy.
class SoldierController : public Component {
public:
    Ref<UpgradedCharacterParameter> upgradedCharacterID;
    int damage = 20;
    float shootingRate = 1;
    Ref<Transform> firePoint;
    int layerAsTarget = 0;
    float checkRadius = 6;
    Ref<Projectile> bullet;
    float bulletSpeed = 35;
    Ref<AudioClip> soundShowup, soundShoot;
    float soundShootVolume = 0.5f, lastShootTime = -999;
    Ref<SceneObject> target;
    Ref<Animator> anim;
    float angle = 0;
    int extraDamage = 0;

    void Start() override;
    void Update() override;
    void Shoot() { StartRoutine(ShootCo()); }
    bool CheckTarget();
    Routine ShootCo();
};

// Something in the scene that answers a tap.
class IGetTouchEvent {
public:
    virtual ~IGetTouchEvent() = default;
    virtual void TouchEvent() = 0;
};

// A place on the wall. The first tap hires a soldier, each further one puts a better one there.
class AddAndUpgradePlayer : public Component, public IGetTouchEvent {
public:
    int unlockAtLevel = 0;
    Ref<SceneObject> addIcon, upgradeIcon, locked;
    Ref<Template> upgradeFX;
    List<int> prices;  // of each of the Players
    List<Ref<SoldierController>> Players;
    Ref<TextMesh> priceTxt, unlockAtLevelTxt;
    Ref<Animator> upgradebtn_ani;
    int currentPlayer = -1;

    void Awake() override;
    void Start() override;
    void CheckStatus();
    void TouchEvent() override;
    void clickPlayer() { LogError(Format(">>>>>> chickPlay currentPlayer:{}", currentPlayer)); }

private:
    bool HasNext() const { return currentPlayer + 1 < Players.count(); }
    bool Affordable() const { return GlobalValue::SavedCoins() >= prices[size_t(currentPlayer + 1)]; }
    void ShowOnly(int player);
    Routine Teach();
};

}
