#include "minigames/games/climb_roll_run/fandrisk/FollowTarget.h"
#include "engine/math/random.h"
#include "engine/draw/screen.h"
#include "minigames/games/climb_roll_run/fandrisk/BallPhysics.h"

using namespace engine;

DESCRIBE(Fandrisk::FollowTarget, Component) {
    STATICS(Instance)
    FIELDS(mCamera, mCamDistance, mCamAngleVertical, mIsLerpUpdate, mLerpFactorTargetPosition, mLerpFactorAngleHorizontal,
           mLerpFactorAngleVertical, mLerpFactorDistance, mLerpFactorHeight, mTargetPosition, mAngleHorizontal, mAngleVertical, mDistance,
           mHeight, mAcceleration, lockVertical)
    STATE(mCurrentTargetPosition, mCurrentAngleHorizontal, mCurrentAngleVertical, mCurrentDistance, mCurrentHeight, mInAirView,
          mInAirViewAscending, mTargetDirection, mIsShaking)
    METHODS(Follow, OnBallLiftOff, SwitchToAirView, OnBallInAirPeaked, OnBallLanded, EndAirView, Shake, getDirectionForTouchOffset,
            UpdateCurrentValues, UpdateCurrentValuesLerped, UpdateCamera)
}

namespace Fandrisk {

Ref<FollowTarget> FollowTarget::Instance;

void FollowTarget::Awake() { Instance = Ref(this); }
void FollowTarget::OnDestroy() {
    if (Instance.object() == this) Instance = nullptr;
}

void FollowTarget::Follow(Ref<BallPhysics> ball) {
    Aim(ball);
    if (mIsLerpUpdate) UpdateCurrentValuesLerped();
    else UpdateCurrentValues();
    UpdateCamera();
}

// ---- where it should be --------------------------------------------------------------------------------------------------------

void FollowTarget::Aim(Ref<BallPhysics> ball) {
    Vector3 v = ball->velocity;
    float speed = v.length();
    mTargetDirection = ball->heading.normalized();
    mTargetPosition = ball->transform->position();
    float pitch = Clamp(90 - Vector3::Angle(Vector3::up, mTargetDirection), -60.f, 90.f);
    mTargetDirection.y = 0;
    mAngleHorizontal = Vector3::Angle(Vector3::forward, mTargetDirection);
    if (mTargetDirection.x < 0) mAngleHorizontal = 360 - mAngleHorizontal;
    mAngleVertical = lockVertical ? mCamAngleVertical : mCamAngleVertical - pitch;
    float far = (speed + 4) * 0.02f;
    mDistance = 25 * far * far + mCamDistance - 0.16f;
    mLerpFactorAngleHorizontal = Clamp((v.x * v.x + v.z * v.z) * 0.5f, 0.f, 5.f);
    mLerpFactorAngleVertical = Clamp(speed + 0.1f, 0.f, 2.f);
    mLerpFactorDistance = 4;
    if (speed < 0.01f && ball->initState) mLerpFactorAngleHorizontal = mLerpFactorAngleVertical = 5;
    if (mInAirView) AimInAir(speed, v.y, pitch);
}

void FollowTarget::AimInAir(float speed, float rise, float pitch) {
    mDistance = 0.08f * speed + 1.5f * mCamDistance;
    float fast = std::min(std::fabs(rise), 10.f);
    if (mInAirViewAscending) {
        mAngleVertical = mCamAngleVertical;
        mLerpFactorHeight = fast / 10;
    } else {
        mHeight = 0;
        mAngleVertical = mCamAngleVertical - 0.75f * pitch;
        mLerpFactorHeight = fast / 20;
        mLerpFactorAngleVertical = Clamp(0.7f * fast, 0.f, 2.f);
    }
    mLerpFactorDistance = 6 * mLerpFactorHeight;
}

// ---- how it gets there ---------------------------------------------------------------------------------------------------------

void FollowTarget::UpdateCurrentValues() {
    mCurrentTargetPosition = mTargetPosition;
    mCurrentAngleHorizontal = mAngleHorizontal;
    mCurrentAngleVertical = mAngleVertical;
    mCurrentDistance = mDistance;
    mCurrentHeight = mHeight;
}

void FollowTarget::UpdateCurrentValuesLerped() {
    float dt = Time::frameTime();
    auto approach = [&](float x, float to, float rate) { return Lerp(x, to, dt * rate * mAcceleration); };
    float& yaw = mCurrentAngleHorizontal;
    if (std::fabs(yaw - mAngleHorizontal) > 180) yaw += mAngleHorizontal > yaw ? 360 : -360;  // the shorter way
    mCurrentTargetPosition = mTargetPosition;
    if (mLerpFactorAngleHorizontal > 0) yaw = MoveTowards(yaw, approach(yaw, mAngleHorizontal, mLerpFactorAngleHorizontal), 5);
    else {
        float gap = mAngleHorizontal - yaw, step = std::fabs(gap) < 30 ? dt * gap : dt * 30 * Sign(gap);
        if (std::fabs(gap) > std::fabs(step)) yaw += step;
    }
    mCurrentAngleVertical = approach(mCurrentAngleVertical, mAngleVertical, mLerpFactorAngleVertical);
    mCurrentDistance = approach(mCurrentDistance, mDistance, mLerpFactorDistance);
    mCurrentHeight = approach(mCurrentHeight, mHeight, mLerpFactorHeight);
    mAcceleration = std::min(mAcceleration + dt, 1.f);
}

void FollowTarget::UpdateCamera() {
    Quaternion turn = Quaternion::Euler(mCurrentAngleVertical, mCurrentAngleHorizontal, 0);
    transform->SetPlace(mCurrentTargetPosition + turn * Vector3(0, 1, -mCurrentDistance) + Vector3::up * mCurrentHeight, turn);
}

// ---- jumps ---------------------------------------------------------------------------------------------------------------------

void FollowTarget::OnBallLiftOff(Ref<BallPhysics> ball) { SwitchToAirView(ball); }
void FollowTarget::SwitchToAirView(Ref<BallPhysics> ball) {
    if (mInAirView) return;
    float c = Clamp(ball->velocity.y, -12.f, 12.f) / 12;
    mDistance = mCamDistance * (1 + 25 * c * c);
    mHeight = Clamp(-18 * c, -5.f, 0.f);
    mAngleVertical = mCamAngleVertical;
    mLerpFactorHeight = 1;
    mInAirView = mInAirViewAscending = true;
}
void FollowTarget::OnBallInAirPeaked() {
    if (mInAirView) mInAirViewAscending = false;
}
void FollowTarget::OnBallLanded() {
    if (mInAirView) EndAirView();
}
void FollowTarget::EndAirView() {
    mInAirView = false;
    mHeight = 0;
    mLerpFactorHeight = 1;
}

// ---- shaking -------------------------------------------------------------------------------------------------------------------

void FollowTarget::Shake(float duration, float magnitude) {
    if (!std::exchange(mIsShaking, true)) StartRoutine(Shaking(duration, magnitude));
}
Routine FollowTarget::Shaking(float duration, float magnitude) {
    auto camera = mCamera->transform;
    for (float elapsed = 0; elapsed < duration && mIsShaking;) {
        elapsed += Time::frameTime();
        float strength = (1 - Clamp01(elapsed / duration * 4 - 3)) * magnitude;  // fades in the last quarter
        float x = 2 * Random::Value() - 1, y = 2 * Random::Value() - 1;
        camera->localPosition({x * strength, y * strength, 0});
        co_await NextFrame();
    }
    mIsShaking = false;
    camera->localPosition({});
}

// ---- from the screen to the course ---------------------------------------------------------------------------------------------

Vector3 FollowTarget::getDirectionForTouchOffset(Ref<BallPhysics> ball, Vector3 offset) const {
    Vector3 centre(float(Screen::width / 2), float(Screen::height / 2));
    Ray ahead = mCamera->ScreenPointToRay(centre);
    Vector3 up = Quaternion::Euler(mCurrentAngleVertical - 20, mCurrentAngleHorizontal, 0) * Vector3::up;
    Plane course(up, ahead.GetPoint(mCamera->farClipPlane));
    auto meet = [&](Ray ray) { return -course.GetDistanceToPoint(ray.origin) / Vector3::Dot(course.normal, ray.direction); };
    Ray touched = mCamera->ScreenPointToRay(centre + Vector3(offset.x, offset.y));
    float t = meet(touched);
    Vector3 way = touched.GetPoint(t) - ahead.GetPoint(meet(ahead));
    if (t < 0) {
        LogInfo(Format("getDirectionForTouchOffset distanceOnRay < 0 ({}, {})", offset.x, offset.y));
        way = -way;
    }
    float speed = ball->velocity.length();
    if (speed < 0.2f) {  // at rest a push leans towards the view
        Vector3 f = transform->forward();
        float k = Clamp01(speed + 0.6f);
        way = {f.x + k * (way.x - f.x), k * way.y, f.z + k * (way.z - f.z)};
    }
    return way;
}

}
