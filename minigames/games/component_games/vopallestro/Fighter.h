#pragma once
#include "engine/physics/physics.h"
#include "engine/ui/pointer.h"
#include "minigames/games/component_games/vopallestro/VoPallestroEnter.h"

namespace engine {
class Animator;
class RagdollController;
}

// The fighters, and what moves them: the player's finger, or a clock.
namespace DezoroRevo::VoPallestro {

class PallestroCubeBase;
class PallestroWeaponBase;
class PallestroWeaponGun;

// Takes the finger anywhere on the screen, while it is on: from a duel's start until it is decided.
class PallestroInputMgr : public FingerMgr {
public:
    void OnDisable() override { Lift(); }  // else a finger that lifts unheard would fire for ever
};

// A ragdoll with a gun. Whoever touches the water is dead.
class PallestroPlayer : public TrelmMono {
public:
    Ref<RagdollController> ragdollRig;
    Ref<Animator> animator;  // of the skeleton that the ragdoll's muscles follow
    Ref<PallestroWeaponBase> weapon;
    Vector3 direction;  // of the last shot
    bool isPlayer = false;
    bool isPointerDown = false;
    float pointerDownTime = 0, pressTime = 0;  // for a gun that fires on; seconds since the press, and since its last shot
    Ref<Transform> pelvisTf;                   // looks for the ground below it
    bool isFall = false;
    Ref<Transform> weaponSlot;
    Ref<PallestroCubeBase> cube;  // where it last stood
    bool isDead = false;

    Ref<RigidBody> Hips() const;  // the ragdoll's root
    Vector3 Place() const;        // where he has got to: his object stays where he began
    void OnPointerDown();
    void OnPointerUp();
    void UseGunA(Vector3 point) { Use("Shoot1", point); }
    void UseGunB(Vector3 point) { Use("Shoot2", point); }
    void UseGunC(Vector3 point) { Use("Shoot3", point); }
    void Dead();

    void Start() override;
    void OnDisable() override;
    void Update() override;
    void FixedUpdate() override;

private:
    void Use(const char* trigger, Vector3 point);
    Vector3 AimPoint() const;
    Routine HideLater();
    Routine LeaveCameraLater();
};

// Shoots at the player every so often. It doesn't care whether its fighter still lives.
class PallestroAI : public TrelmMono {
public:
    Ref<PallestroPlayer> player, aiPlayer;  // its target, and its own fighter
    Vector3 direction;
    float randomRange = 0.2f, randomRangeY = 0.4f;  // how badly it aims
    float startTime = 3, repeatTime = 5, startTimeTimer = 0, repeatTimeTimer = 0;
    bool isStart = false, isInit = false;
    bool isShield = false;  // hides behind its shield and never shoots
    Ref<SceneObject> goShield;
    Ref<PallestroWeaponGun> Gun;

    void Shoot();
    void Start() override;
    void Update() override;

private:
    void Init();
};

// Ties the muscles of a ragdoll to the bones of its own skeleton, by their names.
class UnitRagdollGetRelativeReference : public TrelmMono {
public:
    Ref<RagdollController> ragdollRig;

    void GetRelativeReference();
};

class PallestroGameMgr : public Component {};

}
