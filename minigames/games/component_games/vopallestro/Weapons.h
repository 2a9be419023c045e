#pragma once
#include "engine/physics/physics.h"
#include "minigames/games/component_games/vopallestro/VoPallestroEnter.h"
#include "minigames/kits/component/Relays.h"

// Guns and their bullets.
namespace DezoroRevo::VoPallestro {

class PallestroPlayer;

enum class EWeaponType { Null, GunA, GunB, GunC, Stick };  // one shot a tap; fires on while held; a spray

class PallestroWeaponBase : public TrelmMono {
public:
    EWeaponType type = EWeaponType::Null;
    int weaponID = 0;

    void SetPlayer(Ref<PallestroPlayer> player);
};

// Flies until it hits a body, which it pushes; bouncing cubes throw it back.
class PallestroBullet : public TrelmMono {
public:
    Ref<TrelmFunc_OnCollideEnter> collide;
    float force = 10, forctToPlayer = 80;  // its push on things, on fighters
    Ref<PallestroPlayer> player;           // who fired it

    void OnShoot() { StartRoutine(Life()); }
    void Fly(Vector3 velocity);
    void OnColliderEnter(const Collision& hit);
    Ref<RigidBody> Body() {
        if (!body_) body_ = GetComponentInChildren<RigidBody>(true);
        return body_;
    }
    void Awake() override;
    void FixedUpdate() override;

private:
    Routine Life();
    void Return();
    Ref<RigidBody> body_;
    Vector3 way;  // before the step: an impact has turned it when it is heard of
};

// A duel's bullets, used again and again.
class PallestroBulletPool : public Component {
public:
    List<Ref<PallestroBullet>> sFireBll;  // those that wait; the last one goes first
    Ref<PallestroBullet> bullet;

    Ref<PallestroBullet> GetObj(Vector3 position, Quaternion rotation);
    void Creat(int count);
    void Recyele(Ref<PallestroBullet> used);
};

// Its shots push the shooter back, and the cube below him three times as hard.
class PallestroWeaponGun : public TrelmMono {
public:
    Ref<Transform> muzzle;
    Ref<SceneObject> meshRoot;
    Ref<PallestroPlayer> player;
    float speed = 10;
    int bulletNum = 1;         // in a shot
    float randomRange = 0.2f;  // how far apart they start
    float force = 10;          // its recoil

    Vector3 GetDirection(Vector3 point) const { return muzzle ? (point - muzzle->position()).normalized() : Vector3(); }
    void Shoot(Vector3 direction);
    void ShootBullet(Ref<PallestroBullet> bullet, Vector3 direction);
    void Start() override;

private:
    void Turn(Vector3 direction);
};

class PallestroStick : public TrelmMono {
public:
    Ref<PallestroPlayer> player;
};

}
