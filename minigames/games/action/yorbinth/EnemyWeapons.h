#pragma once
#include "engine/physics/physics.h"
#include "minigames/games/action/yorbinth/GameManager.h"

namespace Yorbinth {

class EnemyBase;

// What enemies hold, throw or fire. Each kind answers the touch of the hero, of the scene and of his weapon in its own way.
class EnemyWeaponBase : public Component {
public:
    bool canRotate = false;  // spins in flight
    bool isThorw = false;    // in flight
    float rotateSpeed = 500;
    Ref<RigidBody> rig;
    Ref<Collider> _collider;
    bool isDestory = false;  // broken

    void Awake() override;
    void Update() override;
    void OnCollisionEnter(const Collision& c) override;

    virtual void InitWeapon() {}
    virtual void WeaponAttack(Vector3 direction, Ref<Transform> target);

protected:
    virtual void OnCollidePlayer(const Collision&) {}
    virtual void OnCollideSence(const Collision&) {}
    virtual void OnCollidePlayerWeapon(const Collision&) {}

    void Fly(Vector3 velocity);  // and touch things
    void Stop();                 // and touch nothing any more
    void KillHero(const Collision& c, bool push = true) const;
};

// One that breaks to pieces: its second child takes the place of the first.
class BreakableWeapon : public EnemyWeaponBase {
public:
    List<Ref<RigidBody>> allRigs;

    void Awake() override;

protected:
    void OnCollideSence(const Collision&) override { DestroyWeapon(); }
    void OnCollidePlayerWeapon(const Collision&) override { DestroyWeapon(); }
    void DestroyWeapon();
    virtual void Broken() {}
};

// Flies straight at the hero.
class EnemyKnife : public BreakableWeapon {
public:
    bool headToPlayer = false;  // with its upper end ahead

    void WeaponAttack(Vector3 direction, Ref<Transform> target) override;

protected:
    void OnCollidePlayer(const Collision& c) override { KillHero(c); }
};

// Flies out, hangs there for a while, and comes back.
class EnemyBoomerang : public BreakableWeapon {
public:
    void WeaponAttack(Vector3 direction, Ref<Transform> target) override;

protected:
    void OnCollidePlayer(const Collision& c) override { KillHero(c); }
    void Broken() override;

private:
    void Return();
    float reach_ = 0;  // how far it flies
    Vector3 way_;
    Tween t1, t2;
};

// Flies where its upper end points, and blows up.
class EnemyBomb : public BreakableWeapon {
public:
    Ref<Template> Explodeparticle;

    void WeaponAttack(Vector3 direction, Ref<Transform> target) override;

protected:
    void OnCollidePlayer(const Collision&) override { DestroyWeapon(); }
    void Broken() override;
};

// The same, but flies at the hero.
class EnemyMissile : public EnemyBomb {
public:
    void WeaponAttack(Vector3 direction, Ref<Transform> target) override;
};

// A boss's magic.
class EnemySpecialWeapon : public EnemyWeaponBase {
public:
    Ref<Template> hiteffect;
    bool upToDir = false;  // with its upper end ahead
    int kind = 0;          // 1: it hangs in the air for a second, and then goes for the hero

    void WeaponAttack(Vector3 direction, Ref<Transform> target) override;

protected:
    void OnCollidePlayer(const Collision& c) override;
    void OnCollideSence(const Collision&) override { DestroyWeapon(); }
    void OnCollidePlayerWeapon(const Collision&) override { DestroyWeapon(); }

private:
    void DestroyWeapon();
    void FireAtTarget();
    Ref<Transform> target_;
};

// Stays in a hand.
class EnemySword : public EnemyWeaponBase {
public:
    void SetCollider(bool on) { _collider->enabled(on); }

protected:
    void OnCollidePlayer(const Collision& c) override { KillHero(c); }
};

// The hero who runs into it dies, while its bearer lives.
class EnemyShield : public EnemyWeaponBase {
public:
    Ref<EnemyBase> enemyBase;

    void Awake() override;

protected:
    void OnCollidePlayer(const Collision& c) override;
};

}
