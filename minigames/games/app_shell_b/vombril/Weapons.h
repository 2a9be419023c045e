#pragma once
#include "engine/physics/joint.h"
#include "minigames/games/app_shell_b/vombril/VombrilEnter.h"

namespace VombrilEnter {

void LetPass(const Ref<Collider>& own, const List<Ref<Collider>>& others);  // they never collide again
void PutOn(const char* layer, const Component& root);                       // with all below it

// One weapon's model, a child of the holder. When it has fallen off, it lies about and can be picked up.
class ColliderSize : public Component {
public:
    Vector3 centerPos, sizePos;  // of the holder's box while it is shown; a size of 0: the model's own box counts
    Weapon EnemyWeaponType{};
    bool isCanReach = true;  // it hurts by touching
    bool isConnect = true;   // false: it isn't fixed to the hand
    bool isBreak = false;    // it may be picked up

    void Awake() override;
    List<Ref<Transform>> GetBulletPos() const;  // its muzzles
    void SetBreak() { StartRoutine(BreakSoon()); }
    void Rotate(Vector3 target);

private:
    Routine BreakSoon();
};

// The holder in a fighter's hand. A strong blow breaks it off, and its model falls into the level.
class ColliderProxy : public Component {
public:
    bool isPlayer = false;
    Callback<void(const Collision&)> ColliderStay;
    Callback<void()> BreakWeapon;   // the joint to the hand is broken
    Callback<void()> BreackAction;  // the weapon is gone, in whatever way

    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;
    void Update() override;
    void OnCollisionStay(const Collision& c) override;
    void OnJointBreak(float force) override;

    void SetWeapon(EnemyWeaponType type);
    List<Ref<Transform>> GetCurWeaponTR() const { return curColliderSize ? curColliderSize->GetBulletPos() : List<Ref<Transform>>(); }
    void Break();
    void EnmeyDeath();
    void Release();  // removes the joint

private:
    void OnGameBattleStart();
    void Limit(float strength, bool collides);

    Ref<BoxCollider> boxCollider;
    Ref<FixedJoint> fixedJoint;
    List<Ref<ColliderSize>> colliderSizeList;
    Ref<ColliderSize> curColliderSize;
    Quaternion localRotation;
    Vector3 localPos;
    bool isCollider = false, isBreak = false;
};

// On a fighter: where its weapon is.
class WeaponProxy : public Component {
public:
    Ref<ColliderProxy> colliderProxy;
    Ref<SceneObject> weaponGO;  // a holder to copy, for one that takes weapons up
    void ReleaseWeapon() {
        if (colliderProxy) colliderProxy->Release();
    }
};

// On a fighter's volume that takes weapons up.
class TriggerWeapon : public Component {
public:
    Ref<Transform> rootTR;
    Callback<void(Ref<SceneObject>)> TriggerEnter;
    void Awake() override;
    void OnTriggerEnter(Ref<Collider> other) override;
};

// One of the boss's weapons.
class BossCollider : public Component {
public:
    Callback<void(Ref<SceneObject>)> playerEnter;
    void OnCollisionEnter(const Collision& c) override {
        if (c.object->tag == HITTABLE) playerEnter.Try(c.object);
    }
};

// On the boss: hears of all its weapons.
class BossWeaponProxy : public Component {
public:
    List<Ref<Transform>> weaponList;
    Callback<void(Ref<SceneObject>)> playerEnter;
    void Awake() override;

private:
    void Tell(Ref<SceneObject> touched) { playerEnter.Try(touched); }
};

// On a bullet.
class ColliderCheck : public Component {
public:
    Callback<void(const Collision&)> colliderEvent;
    void OnCollisionEnter(const Collision& c) override { colliderEvent.Try(c); }
};

// For whoever edits a level's walls.
class WallColliderTool : public Component {
public:
    void Hide() { Show(false); }
    void Show() { Show(true); }
    void AddRB();

private:
    void Show(bool shown);
};

}
