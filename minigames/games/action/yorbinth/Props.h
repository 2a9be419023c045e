#pragma once
#include "engine/draw/particles.h"
#include "engine/physics/physics.h"
#include "minigames/games/action/yorbinth/GameManager.h"

namespace Yorbinth {

class EnemyBase;
class EnemyWeaponBase;

// What stands about in a level and answers the weapons that hit it.
class PropBase : public Component {
public:
    virtual void TakeEffect() {}       // of the hero
    virtual void EnemyTakeEffect() {}  // of an enemy
};

// Kills the hero. Whoever touches it sets it off.
class Bomb : public PropBase {
public:
    bool canMove = false;  // to and fro, between its place and the x of moveLength
    float internalTime = 1, moveLength = 0;
    Ref<ParticleSystem> explodeparticle;
    float explodeRange = 2;

    void Start() override;
    void OnDestroy() override { Tweens::KillTarget(transform); }
    void OnCollisionEnter(const Collision& c) override;
    void TakeEffect() override;
};

// Kills the enemies around it. Only the hero's weapon sets it off.
class Powder : public PropBase {
public:
    Ref<ParticleSystem> explodeparticle;
    float explodeRange = 4;

    void TakeEffect() override;
};

// Falls to pieces, which lie ready below it.
class Crashed : public PropBase {
public:
    std::string playsoundName;
    bool canBeNoneCol = false;  // the pieces soon fall through the ground
    List<Ref<Collider>> _colliders;
    List<Ref<RigidBody>> Rigidbodies;
    Ref<Collider> parentCol;
    Ref<RigidBody> parentRig;
    bool triggered = false;

    void Awake() override;
    void Start() override;
    void FixedUpdate() override;
    void OnCollisionEnter(const Collision& c) override;
    void TakeEffect() override { SmashIt(); }
    void EnemyTakeEffect() override { SmashIt(); }
    void SmashIt();

private:
    void Solid(bool on);  // of the pieces
};

// A saw that goes to and fro.
class Gear : public PropBase {
public:
    float internalTime = 1, moveLength = 0.5f;
    bool startToLeftOrDown = false, isUpDown = false;

    void Start() override;
    void Update() override { transform->Rotate({0, 0, 200 * Time::frameTime()}, true); }
    void FixedUpdate() override;
    void OnDestroy() override { s.Kill(); }

private:
    Tween s;
};

class AirBox : public Component {};

// A gun that aims at the hero for as long as the enemy who works it lives.
class Paotai : public Component {
public:
    Ref<EnemyBase> connectedEnemy;
    Ref<Material> grayMat;
    Ref<PlayerController> playerController;
    Ref<Transform> center;  // its head
    Ref<EnemyWeaponBase> bullet;
    Ref<Collider> _collider;
    bool isToLeft = false;  // it aims
    bool turnGray = false;

    void Awake() override;
    void Start() override;
    void Update() override;
    void LimitViewZ(float minView, float MaxView, Vector3 axes);
    void Fire();

private:
    Stopwatch timer;  // since its last shot
};

}
