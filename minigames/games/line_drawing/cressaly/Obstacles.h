#pragma once
#include "engine/animation/tween.h"
#include "minigames/games/line_drawing/cressaly/WorldManager.h"
#include "minigames/kits/starter/PrefabPool.h"

namespace Cressaly {

struct Kit {};
using PrefabPoolManager = starter::PrefabPoolManager<Kit>;  // of the effects, and of the figures that levels choose from

// What a hit shows. Fire and magma also burn.
enum class EFxHitType { Blood, Smoke, Fire, DropWater, DropVenom, DropMagma, None };

// Makes a collider or a trigger knock the figure off its handle, or kill it.
class DamageObstacle : public Component {
public:
    bool mIsTriggerDead = false;
    EFxHitType mFxHitType = EFxHitType::Blood;

    void OnCollisionEnter(const Collision& c) override;
    void OnTriggerEnter(Ref<Collider> other) override;
    void AddHitFx(Vector3 pos, Ref<Transform> parentTrans);

private:
    void Hit(Ref<Component> part, std::optional<Vector3> place);
};

// What the movers have in common: they drive the kinematic body beside them. A way takes 2 seconds at speed 1.
class Mover : public Component {
public:
    float mSpeedRatio = 1;
    Ease mEase = Ease::Linear;

    void Start() override { mRigidbody = GetComponent<RigidBody>(); }

protected:
    float Advance() { return mElpase += Time::fixedStep() * mSpeedRatio * 0.5f; }

    Ref<RigidBody> mRigidbody;
    float mElpase = 0;  // ways so far
};

// One that goes between two points.
class Carrier : public Mover {
public:
    Vector3 mStartPos, mTargetPos;
    bool mIsLocalPos = false;  // they are in the parent's space

protected:
    Vector3 Placed(Vector3 p) const { return mIsLocalPos ? transform->parent()->TransformPoint(p) : p; }
};

// Goes there once, when the ride begins.
class MoveTo : public Carrier, public IBattleStateListener {
public:
    void FixedUpdate() override;
    void OnStartRun() override;
    void OnResetBattle(float t) override;

private:
    bool mIsDoing = false;
};

// Goes to and fro for ever.
class MoveYoyo : public Carrier {
public:
    bool mIsLookTarget = false;  // it turns to where it goes

    void FixedUpdate() override;
};

// Spins about its z axis, 10 degrees a second at speed 1.
class RotateForever : public Mover {
public:
    void FixedUpdate() override;
};

// Swings between two angles.
class RotateYoyo : public Mover {
public:
    Vector3 mStartAngle, mTargetAngle;
    bool mIsLocalRot = false;  // they are the parent's

    void FixedUpdate() override;
};

}
