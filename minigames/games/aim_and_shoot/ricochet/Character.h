#pragma once
#include "engine/animation/animator.h"
#include "engine/device/sound.h"
#include "engine/draw/particles.h"
#include "engine/physics/physics2d.h"
#include "engine/physics/ragdoll.h"

namespace Pemoski {
using namespace engine;

class LevelGameController;
class StruckObject;

inline Vector3 Flat(Vector2 v) { return v; }  // in the plane of the game

// On each collider of a body part: whose it is.
class BodyCollider2D : public Component {
public:
    Ref<StruckObject> parent;
};

// Whoever can be shot dead. It stands in the flat world; dead, it is a ragdoll in space that the shot goes on pushing.
class Character : public Component {
public:
    Ref<RigidBody> ragdollRootRd;
    List<Ref<Collider2D>> bodyColliderArray;  // of its parts, while it lives
    Ref<SceneObject> deadCollider2D;          // the corpse in the flat world
    float collideMaxVel = 2;                  // an impact that kills
    float forceTime = 0.4f;                   // how long the shot goes on pushing
    float roleHeight = 0.8f;                  // what falls on it from at least there crushes it

    Ref<LevelGameController> level;
    Ref<Transform> circleCenter;  // its middle
    Ref<AudioSource> audioSource;
    Ref<Animator> animator;
    Ref<RagdollController> ragdollRig;
    Ref<RigidBody2D> rigid2D;
    Vector2 rigidVelocity;  // as it was before a contact
    bool isDead = false;
    List<Ref<RigidBody>> ragdollRds;
    bool isDeadTrigger = true;  // false while the fallen body is watched until it rests
    bool isDeadForce = false;
    Vector3 deadForce, deadPoint;
    float forceTimer = 0;

    void Awake() override;
    virtual Vector2 BlastPoint() const { return circleCenter->position(); }
    virtual void ActivateRagdoll();
    void CloseContinuousDetect() { isDeadTrigger = false; }
    void ApplyDeadForce(Vector3 force, Vector3 point);

protected:
    virtual float Limpness() const { return 0.02f; }  // what is left of the muscles
    virtual float RestDelay() const { return 2; }
    virtual void Settled() {}  // the body has come to rest
    virtual void ForceSpent() {}

    void FallStep();  // of the dead, in each physics step
    static void SwitchOff(Ref<Collider2D> collider);
    void SwitchOffBody();  // in the flat world
    void WakeRagdollBodies();
    void Face(float x, Ref<SceneObject> model);              // sideways, towards x
    Vector3 Blow(const Collision2D& c) const;                // what a deadly collision pushes with
    float CorpseSpeed(const Ref<SceneObject>& other) const;  // of a dead body that flies about; 0 for anything else
    bool Crushes(const Collision2D& c) const;
};

}
