#pragma once
#include "engine/physics/physics.h"
#include "minigames/games/races_and_runners/zelvorin/base/Tables.h"
#include "minigames/games/races_and_runners/zelvorin/player/PlayerController.h"

// The hero's gun, and what is found on the road. A clip of the hero fires it: the stroke at nothing.
namespace ZelvorinEnter {

class Weapon : public Component {
public:
    Ref<SceneObject> bulletPrefab, fireEffect;
    Ref<Transform> gunFront;

    void InitData(Ref<SceneObject> bullet) { bulletPrefab = bullet; }
    void Fire();
    void CreateButtle(Ref<SceneObject> prefab, float angle);
};

// The hero's hands. It does nothing: he keeps the gun that his model holds.
class WeaponSys : public Component {
public:
    Ref<Transform> leftTf, rightTf;
    Ref<GunConfig> gunConfig;

    void SetWeapon(int /*index*/) {}
    void Awake() override;
};

class Bullet : public Component {
public:
    float force = 200, lifetime = 2;  // a second; seconds
    Ref<SceneObject> hitEffect, dieEffect;
    int bulletPower = 1;

    void SetVelocity(float angle);  // 0 is straight ahead
    void DestorySelf() { Destroy(object); }
    void OnEnable() override;
    void OnDisable() override;
    void OnTriggerEnter(Ref<Collider> other) override;

private:
    Routine End();
};

enum class BuffType { FireHurt = 1, FireBall, ShockWave, ThreeBullet, AddShootSpeed };

class BuffTrigger : public Component {
public:
    BuffType buffType = BuffType::FireHurt;
    bool isTrigger = false;
    void OnTriggerEnter(Ref<Collider> other) override;
};

// Rolls ahead and clears the road.
class BuffFireBall : public Component {
public:
    Ref<Transform> effectTrans;
    Curve aniCurve;  // its size over its time
    float totalTime = 1;
    int moveLength = 120;  // a second
    void Update() override;

private:
    float curTime = 0;
};
class BuffShockWave : public Component {};

}
