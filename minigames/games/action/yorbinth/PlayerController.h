#pragma once
#include "engine/animation/animator.h"
#include "engine/draw/particles.h"
#include "engine/draw/renderer.h"
#include "engine/physics/ragdoll.h"
#include "minigames/games/action/yorbinth/GameManager.h"

namespace Yorbinth {

// Turns the first finger into presses, holds and releases. In level 1 it lets go only of throws along the arrow.
class PlayerInput : public kits::WithInstance<PlayerInput> {
public:
    Event<bool> inputMouseDownEvent, inputMouseKeepDownEvent, inputMouseUpEvent;  // in each frame, whether it is so
    bool play = false;

    void Start() override;
    void Update() override;
    void SetPlay() { play = true; }
    bool IsOnUI(Vector2 point) const;

private:
    bool MayThrow();
};

// Lets the hero's hands reach for his weapon once he has thrown it.
class PlayerIKCtrl : public Component {
public:
    Ref<Animator> animator;
    bool activeIK = false;
    Ref<Transform> weapon;
    float weight = 0;
    int mult = 0;  // its change a second

    void Awake() override { animator = GetComponent<Animator>(); }
    void Update() override;
    void OnAnimatorIK(int layer) override;
    void StartIK(bool active, Ref<Transform> reachFor);
};

// The hero. He hangs from his weapon while a finger is down, throws it when that is lifted, and falls limply until the next
// press takes him to the weapon.
class PlayerController : public Listener {
public:
    Ref<Material> grayMat;  // of the dead
    Ref<ParticleSystem> trail, smoketrail, flashTemplate, hittedEffect;

    bool isStartGame = false, playerDie = false;
    bool isHoldWeapon = false;
    bool isClick = false;  // a finger is down
    Ref<WeaponCtrl> weaponCtrl;
    float offSetY = -0.7f;              // from the weapon to his feet
    Ref<RigidBody> parentRig, rootRig;  // the figure's, and its ragdoll's hips
    Ref<RagdollController> ragdoll;
    Ref<PlayerIKCtrl> playerIKCtrl;
    Ref<Animator> animator;
    Ref<ParticleSystem> flashIns;
    Ref<SkinnedMeshRenderer> skinnedMeshRenderer;  // his hat, where levels choose one

    void Awake() override;
    void Start() override;
    void OnDestroy() override;

    void InitPlayer(Ref<Mesh> skin);
    void OnInputMouseDown(bool pressed);
    void OnInputMouseKeepDown(bool held);
    void OnInputMouseUp(bool released);
    void ReverseForce(Vector2 v);
    void isEnd();  // the level is over
    void PlayerDead(Vector3 direction);

private:
    void Teleport();
    void WakeRagdoll();
    void SetPuppetRigKinematic(bool on);
    void ChangePuppet(bool follow);
    void HoldOn();
    Routine RideWeapon();
    void Fall();

    Tween pin_, muscle_;
    Ref<PlayerInput> input_;
};

}
