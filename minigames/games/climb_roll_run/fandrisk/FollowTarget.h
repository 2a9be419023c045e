#pragma once
#include "engine/draw/camera.h"

namespace Fandrisk {
using namespace engine;

class BallPhysics;

// The camera's rig: behind the ball along its way, farther off at speed, tilted with the course; back and low in a jump.
class FollowTarget : public Component {
public:
    static Ref<FollowTarget> Instance;
    Ref<Camera> mCamera;
    float mCamDistance = 4, mCamAngleVertical = 20;  // at rest
    bool mIsLerpUpdate = true;
    float mLerpFactorTargetPosition = 6, mLerpFactorAngleHorizontal = 5, mLerpFactorAngleVertical = 5;
    float mLerpFactorDistance = 4, mLerpFactorHeight = 6;
    Vector3 mTargetPosition;
    float mAngleHorizontal = 0, mAngleVertical = 25, mDistance = 50, mHeight = 1;
    Vector3 mCurrentTargetPosition;
    float mCurrentAngleHorizontal = 0, mCurrentAngleVertical = 0, mCurrentDistance = 0, mCurrentHeight = 0;
    float mAcceleration = 1;
    bool mInAirView = false, mInAirViewAscending = true;
    bool lockVertical = false;  // the pitch stays as at rest
    Vector3 mTargetDirection = Vector3::forward;
    bool mIsShaking = false;

    void Awake() override;
    void OnDestroy() override;
    void Follow(Ref<BallPhysics> ball);
    void OnBallLiftOff(Ref<BallPhysics> ball);
    void SwitchToAirView(Ref<BallPhysics> ball);
    void OnBallInAirPeaked();
    void OnBallLanded();
    void EndAirView();
    void Shake(float shakeDuration, float shakeMagnitude);
    // The way on the course of an offset on the screen, not normalised.
    Vector3 getDirectionForTouchOffset(Ref<BallPhysics> ball, Vector3 offset) const;
    void UpdateCurrentValues();
    void UpdateCurrentValuesLerped();
    void UpdateCamera();

private:
    void Aim(Ref<BallPhysics> ball);
    void AimInAir(float speed, float rise, float pitch);
    Routine Shaking(float duration, float magnitude);
};

}
