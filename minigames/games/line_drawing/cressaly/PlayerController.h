#pragma once
#include "engine/animation/animator.h"
#include "engine/draw/renderer.h"
#include "engine/physics/joint.h"
#include "minigames/games/line_drawing/cressaly/Obstacles.h"

namespace Cressaly {

// What the figure hangs from: a kinematic body that gets a fixed joint for each of its arms.
class HandleBehaviour : public Component {
public:
    void Awake() override;
    Ref<RigidBody> Body() const { return GetComponent<RigidBody>(); }
    Ref<Animation> Ani() const { return GetComponent<Animation>(); }  // plays during the ride
    bool IsBroken() const { return mIsJointBroken; }

    void AddConnectBody(Ref<RigidBody> rigidbody);
    void ClearConnectBody();
    void ConnectJoint();
    void BreakJoint();

private:
    struct Hold {
        Ref<FixedJoint> joint;
        Ref<RigidBody> body;
    };
    List<Hold> holds_;
    bool mIsJointBroken = false;
};

// The figure, a ragdoll.
class RoleBehaviour : public Component {
public:
    ERoleType mRoleType = ERoleType::Female;
    Ref<RigidBody> mLeftArmRigidbody, mRightArmRigidbody;
    Ref<Material> mCharringMat;  // of a burnt one
    float mMassRatio = 1;

    void Awake() override;
    void LateUpdate() override;
    bool IsDead() const { return mIsDead; }

    void StartReady();         // limp, and as good as new
    void ResetTrans(float t);  // takes up its first pose again
    void ChangeCharring();
    void TriggerDead();

private:
    struct Bone {
        Ref<RigidBody> body;
        Vector3 position;  // both as it was made
        Quaternion rotation;
    };
    struct Part {
        Ref<MeshRenderer> renderer;
        Ref<Material> normal;
    };
    List<Bone> mBodyList;
    List<Part> parts_;  // all but the eyes
    bool mIsDead = false;
    bool mIsCheckY = false;  // a dead one stops once it is out of sight
};

// Leads the handle along the drawn way, and decides what a hit means.
class PlayerController : public Component, public IBattleStateListener {
public:
    Ref<HandleBehaviour> mHandle;
    Ref<RoleBehaviour> mRole;  // where the levels choose one, the pool's
    float mMoveSpeed = 4;

    void FixedUpdate() override;
    void TakeFigure(const std::string& path);
    void InitStartPos(Vector3 startPos, EFaceType faceType);
    void StartMove(const List<Vector3>& path) { mMovePosArr = path; }

    void OnTriggerBreak();  // it loses its hold
    void OnTriggerDead(EFxHitType eFxHitType);
    bool OnTriggerDestination();  // true: alive

    void OnResetBattle(float t) override;
    void OnStartDraw() override;
    void OnStartRun() override;

private:
    Vector3 Advance(float distance);

    List<Vector3> mMovePosArr;
    int mCurPosIndex = 0;  // the point passed last
    bool mIsMoving = false;
    float mElpaseTimeWhenBroken = 0;  // of this ride
};

}
