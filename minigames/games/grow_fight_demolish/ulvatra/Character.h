#pragma once
#include "engine/animation/full-body.h"
#include "engine/draw/renderer.h"
#include "engine/physics/physics.h"

namespace Ulvatra {
using namespace engine;

// Lays the player's drags over a fighter's animated limbs, and knows where each limb ended up.
class IKController : public Component {
public:
    Ref<FullBodySolver> ik;
    List<EffectorKind> avaiableIKList;  // the player's may be dragged, an enemy's give a drag its depth
    float delayFixTransforms = 0.1f;

    void Start() override;
    void OnDestroy() override;
    Vector3 GetIKPosition(EffectorKind ikName);
    void SetIKPosition(EffectorKind ikName, Vector3 position);
    void Recover(float delta);  // takes that share off every offset

private:
    struct IKNode {
        EffectorKind ikName;
        Vector3 animated, position;  // the bone before and after the last solve
        Vector3 offset;
    };
    IKNode* Node(EffectorKind ikName);
    Routine ReleaseTransforms();
    void OnIKModifyOffset();
    void OnPostUpdate();

    List<IKNode> mIKNodeList;
};

enum class CharacterCamp { Player, Enemy };

// A fighter: the first hit makes it a pale ragdoll, and throws it back.
class Character : public Component {
public:
    CharacterCamp camp = CharacterCamp::Player;
    Color playerColor = Color::blue, enemyColor = Color::red, deathColor = Color::white;
    List<Ref<Renderer>> renderers;  // those that take the colour
    float forcedTime = 1;           // seconds of a knock-back
    bool dead = false;

    Ref<IKController> ikCtrl() const { return GetComponent<IKController>(); }
    void Start() override { ResetColor(); }
    void FixedUpdate() override;
    void Hit(Ref<Character> target);
    void OnDead();
    void AddForce(Ref<RigidBody> rb, Vector3 dir, float force);
    void ResetColor();

private:
    Ref<RigidBody> mForcedBody;
    Vector3 mForcedDir;
    float mForce = 0, mForcedTimeEscaped = 0;
};

// A striking limb. It kills whom it touches in the other camp; where two meet, the enemy's wins.
class HitBox : public Component {
public:
    void OnTriggerEnter(Ref<Collider> other) override;
};

// Switches colliders on once the fighter has taken its pose.
class CharacterColliderController : public Component {
public:
    float delayEnable = 0.1f;
    List<Ref<Collider>> colliderList;

    void Start() override { StartRoutine(EnableColliders()); }

private:
    Routine EnableColliders();
};

// Answers a wait of the timeline by showing this fighter's handles.
class PlayerController : public Component {
public:
    Ref<IKController> ikCtrl;

    void Awake() override;
    void Start() override;
    void OnDestroy() override;
    void OnWaitForInput(Ref<Character> target);
};

}
