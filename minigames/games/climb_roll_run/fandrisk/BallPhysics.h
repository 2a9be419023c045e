#pragma once
#include "engine/animation/tween.h"
#include "engine/physics/physics.h"
#include "engine/ui/pointer.h"
#include "minigames/games/climb_roll_run/fandrisk/GameManager.h"

namespace Fandrisk {

using Utils = starter::Utils<Game>;

// The ball that rolls. Each physics step turns the latest movement of the finger into a push, in the direction that it has on
// the course as the camera shows it. The share of a push along the way fades out towards a top speed.
class BallPhysics : public Component {
public:
    float mScreenTouchHorzontail = 1, mScreenTouchVertical = 1;
    float mForcePower = 3.5f, mForcePowerAir = 0.4f, mTorquePowerAir = 0.3f, mForcePowerSlippery = 0.25f, mTorquePowerSlippery = 1.5f;
    int soundRollFloorLayers = 0, soundRollPipeLayers = 0;
    float soundRollVolume = 0, soundRollPitch = 1;

    List<Ref<Collider>> mCurrentContacts;
    Ref<RigidBody> mRigidbody;
    Ref<SphereCollider> mBallCollider;
    bool mBraking = false, initState = false;  // initState: until the first touch of a life
    Vector3 heading = Vector3::forward;
    float velocityMagnitude = 0, angularVelocityMagnitude = 0;  // as of the last step
    Vector3 velocity, angularVelocity;
    float freeFallStartY = -9999;
    bool freeFallStarted = false, mIsDying = false;
    float fps = 60, fpsUpdateInterval = 0.5f, fpsAccum = 0, fpsTimeleft = 0.5f;
    int fpsFrames = 0;
    int mInAirTimes = 0;  // steps in a row without ground
    bool mIsGrounded = false, mIsOnSlippery = false, isAirborne = false;
    int airborneDirection = 0;  // 1 rising, -1 falling
    Vector3 mPreviousPosition;
    Ref<SceneObject> mTempGO;  // looks along the way of the ball
    float mScreenTouchMultiplier = 1, mScreenTouchLimit = 1000;
    bool mIsProcessTouch = false, mHaveCurrentValues = false, mHavePrevValues = false, mIsTouchBegan = false;
    Vector3 mCurTouchStartPosition, mCurTouchPosition, mPrevTouchPosition;
    Tween levelEndTween;
    Vector3 beginPos;
    Quaternion beginRotation;

    void Awake() override;
    void Start() override;
    void Update() override;
    void FixedUpdate() override;
    void LateUpdate() override;
    void OnDestroy() override;
    void OnCollisionEnter(const Collision& c) override;
    void OnCollisionExit(const Collision& c) override;

    void StopMovement();
    void ResumeMovement();
    void Reset(float resumeDelay);
    void OnReset(Vector3 position);
    void OnResurgence();
    void OnTrampoline(float elastic);
    void OnLevelEnd(Ref<Transform> levelEnd);
    void SetManualData(Vector3 position, Quaternion rotation, Vector3 velocity, Vector3 angularVelocity);
    Vector3 GetRigidbodyPosition() const { return mRigidbody->position(); }
    void SetRigidbodyPosition(Vector3 p) { SetManualData(p, mRigidbody->rotation(), velocity, angularVelocity); }
    void KillLevelEndTween();
    void SetToNeutralPosition();  // far out of sight
    void OneTouchBegin(Vector3 position);
    void OneTouchMove(Vector3 position);
    void OneTouchEnd(Vector3 position);
    void HandleTouch();

    // Where a ball with more to show would do it.
    void LevelEndAnimationFinished() {}
    void SetToSpawnPoint() {}
    void SetRollSound(bool /* isGrounded */) {}

private:
    void TakeTouches();
    void WatchFall();
    void MeasureFrames();
    void WatchAir();
    Vector3 GroundForce(Vector3 push, float swipe);
    bool IsPointerOverUI(Vector3 position);
    void Keep(Vector3 v, Vector3 spin);

    PointerEvent mPointerEventData;
    List<RaycastResult> mRaycastResults;
};

// The ball that is seen: follows the other one, faces its rolling axis and spins.
class BallModel : public Component {
public:
    Ref<Transform> mBallTrans;
    Vector3 lookVelocity;
    void UpdateFrame(Ref<BallPhysics> ball);
    void UpdateStep(Ref<BallPhysics> ball);
};

class BallBehaviour : public Component {
public:
    static Ref<BallBehaviour> s_instance;
    Ref<BallPhysics> mPhysics;
    Ref<BallModel> mModel;
    static Ref<BallPhysics> Physics() { return s_instance->mPhysics; }
    static Ref<BallModel> Model() { return s_instance->mModel; }

    void Awake() override;
    void LateUpdate() override;
    void FixedUpdate() override;
    void OnDestroy() override;
    void OnReset(Vector3 position) { mPhysics->OnReset(position); }
    void OnResurgence() { mPhysics->OnResurgence(); }
};

// For developers: turns an object by dragging.
class TestBall : public BaseEntity {
public:
    bool isDrag = false;
    Vector3 oldMousePos, startMousePos;
    float angleY = 0;
    void FixedUpdate() override;
};

}
