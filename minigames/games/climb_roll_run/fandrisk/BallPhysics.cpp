#include "minigames/games/climb_roll_run/fandrisk/BallPhysics.h"
#include "engine/ui/input.h"
#include "minigames/games/climb_roll_run/fandrisk/FollowTarget.h"

using namespace engine;

DESCRIBE(Fandrisk::BallPhysics, Component) {
    FIELDS(mScreenTouchHorzontail, mScreenTouchVertical, mForcePower, mForcePowerAir, mTorquePowerAir, mForcePowerSlippery,
           mTorquePowerSlippery, soundRollFloorLayers, soundRollPipeLayers, soundRollVolume, soundRollPitch, mRigidbody, fpsUpdateInterval)
    STATE(mCurrentContacts, mBallCollider, mBraking, initState, heading, velocityMagnitude, velocity, angularVelocityMagnitude,
          angularVelocity, freeFallStartY, freeFallStarted, mIsDying, fps, fpsAccum, fpsFrames, fpsTimeleft, mInAirTimes, mIsGrounded,
          mIsOnSlippery, isAirborne, airborneDirection, mPreviousPosition, mTempGO, beginPos, beginRotation)
    STATE(mScreenTouchMultiplier, mScreenTouchLimit, mIsProcessTouch, mHaveCurrentValues, mCurTouchStartPosition, mCurTouchPosition,
          mHavePrevValues, mPrevTouchPosition, mIsTouchBegan)
    METHODS(StopMovement, ResumeMovement, Reset, OnReset, OnResurgence, OnTrampoline, OnLevelEnd, LevelEndAnimationFinished, SetManualData,
            GetRigidbodyPosition, SetRigidbodyPosition, KillLevelEndTween, SetToNeutralPosition, SetToSpawnPoint, SetRollSound,
            OneTouchBegin, OneTouchMove, OneTouchEnd, HandleTouch)
}
DESCRIBE(Fandrisk::BallModel, Component) {
    FIELDS(mBallTrans)
    STATE(lookVelocity)
}
DESCRIBE(Fandrisk::BallBehaviour, Component) {
    FIELDS(mPhysics, mModel)
    STATICS(s_instance)
    VIEWS(Physics, Model)
    METHODS(OnReset, OnResurgence)
}
DESCRIBE(Fandrisk::TestBall, Fandrisk::BaseEntity) { STATE(isDrag, oldMousePos, startMousePos, angleY) }

namespace Fandrisk {

static constexpr float topSpeed = 23.187023f;  // no push adds to it
static constexpr int airSteps = 6;             // without ground until the ball counts as flying

// ---- from life to life ---------------------------------------------------------------------------------------------------------

void BallPhysics::Awake() {
    if (!mRigidbody) mRigidbody = GetComponent<RigidBody>();
    mRigidbody->isKinematic(true);
    mIsProcessTouch = false;
    beginPos = transform->position();  // not only in Start: a reset may come before the first frame
    beginRotation = transform->rotation();
    EventManager::Instance().AddListener(EventDefine::Defeat, Callback<void()>(this, &BallPhysics::StopMovement));
    EventManager::Instance().AddListener(EventDefine::Win, Callback<void()>(this, &BallPhysics::StopMovement));
}
void BallPhysics::Start() {
    if (!mTempGO) mTempGO = CreateObject("TempGO", transform->parent());
    mCurrentContacts = {};
    mBraking = false;
    initState = true;
    mBallCollider = GetComponent<SphereCollider>();
    mRigidbody->maxAngularVelocity(53);
    mScreenTouchMultiplier = Utils::GetScreenTouchMultiplier();
    ResumeMovement();
}
void BallPhysics::OnDestroy() {
    EventManager::Instance().RemoveListener(EventDefine::Defeat, Callback<void()>(this, &BallPhysics::StopMovement));
    EventManager::Instance().RemoveListener(EventDefine::Win, Callback<void()>(this, &BallPhysics::StopMovement));
}

void BallPhysics::Keep(Vector3 v, Vector3 spin) {
    velocity = v;
    velocityMagnitude = v.length();
    angularVelocity = spin;
    angularVelocityMagnitude = spin.length();
}
void BallPhysics::StopMovement() {
    mRigidbody->isKinematic(true);
    mIsProcessTouch = false;
    Keep({}, {});
}
void BallPhysics::ResumeMovement() {
    mRigidbody->isKinematic(false);
    mIsProcessTouch = true;
    mHaveCurrentValues = mIsTouchBegan = mHavePrevValues = false;
    mRigidbody->velocity({});
    mRigidbody->angularVelocity({});
    mRigidbody->WakeUp();
}
void BallPhysics::Reset(float resumeDelay) {
    KillLevelEndTween();
    StopMovement();
    initState = true;
    freeFallStarted = mIsDying = false;
    mCurrentContacts.clear();
    soundRollVolume = 0;
    CallLater("ResumeMovement", resumeDelay);
}
void BallPhysics::OnReset(Vector3 position) {
    Reset(0.1f);
    transform->SetPlace(position == Vector3::zero ? beginPos : position, beginRotation);
    heading = Vector3::forward;
    FollowTarget::Instance->Follow(Ref(this));
}
void BallPhysics::OnResurgence() {
    auto checkpoint = GameManager::Instance->LastResurgence();
    OnReset(checkpoint ? checkpoint->transform->position() : beginPos);
}

void BallPhysics::SetToNeutralPosition() {
    transform->position({10000, 10000, 10000});
    heading = Vector3::forward;
}

void BallPhysics::OnTrampoline(float elastic) {
    Vector3 v = mRigidbody->velocity();
    LogInfo(Format("velocity:({}, {}, {})", v.x, v.y, v.z));
    mRigidbody->velocity({v.x, 0, v.z});
    mRigidbody->AddForce(Vector3::up * elastic, ForceMode::Impulse);
}

// ---- the end of a level: the ball hovers over the finish -----------------------------------------------------------------------

void BallPhysics::SetManualData(Vector3 position, Quaternion rotation, Vector3 v, Vector3 spin) {
    mRigidbody->isKinematic(true);
    mRigidbody->MovePosition(position);
    mRigidbody->MoveRotation(rotation);
    Keep(v, spin);
}
void BallPhysics::OnLevelEnd(Ref<Transform> levelEnd) {
    StopMovement();
    Ref self(this);
    auto get = [self] { return self->GetRigidbodyPosition(); };
    auto set = [self](Vector3 p) { self->SetRigidbodyPosition(p); };
    Tweens::Value(get, set, levelEnd->position() + Vector3(0, 0.75f, 0), 0.4f, self)
        .SetEase(Ease::OutCubic)
        .OnComplete({self, &BallPhysics::LevelEndAnimationFinished});
    levelEndTween = Tweens::Value(get, set, Vector3(0, -0.1f, 0), 1, self)
                        .SetRelative()
                        .SetDelay(0.4f)
                        .SetEase(Ease::InOutSine)
                        .SetLoops(100, LoopKind::Yoyo)
                        .SetAutoKill(false);
}
void BallPhysics::KillLevelEndTween() {
    levelEndTween.Kill();
    levelEndTween = {};
}

// ---- each frame: the finger, the fall, the frame rate --------------------------------------------------------------------------

void BallPhysics::Update() {
    if (GameManager::Instance->State() != GameState::Playing) return;
    TakeTouches();
    WatchFall();
    MeasureFrames();
}
void BallPhysics::LateUpdate() { FollowTarget::Instance->Follow(Ref(this)); }

bool BallPhysics::IsPointerOverUI(Vector3 position) {
    auto system = EventSystem::current();
    if (!system) return false;
    mPointerEventData.position = position;
    system->RaycastAll(mPointerEventData, mRaycastResults);
    return !mRaycastResults.empty();
}

void BallPhysics::TakeTouches() {
    Vector3 position = Input::pointerPosition();
    if (Input::ButtonDown()) OneTouchBegin(position);
    if (Input::ButtonHeld()) OneTouchMove(position);
    if (Input::ButtonUp() && mIsTouchBegan) OneTouchEnd(position);
}
void BallPhysics::OneTouchBegin(Vector3 position) {
    if (IsPointerOverUI(position) || !mIsProcessTouch) return;
    mBraking = initState = false;
    mCurTouchStartPosition = mCurTouchPosition = position;
    mIsTouchBegan = mHaveCurrentValues = true;
    mHavePrevValues = false;
}
void BallPhysics::OneTouchMove(Vector3 position) {
    if (IsPointerOverUI(position)) {
        mHaveCurrentValues = mIsTouchBegan = false;
        return;
    }
    if (!mIsTouchBegan) return;
    if (!mIsProcessTouch) return OneTouchEnd(position);
    if (!std::exchange(mHavePrevValues, true)) mPrevTouchPosition = mCurTouchStartPosition;
    mCurTouchPosition = position;
    mHaveCurrentValues = true;
}
void BallPhysics::OneTouchEnd(Vector3 position) {
    mIsTouchBegan = mBraking = false;
    mCurTouchPosition = position;
    mHaveCurrentValues = true;
}

void BallPhysics::WatchFall() {
    if (!isAirborne) {
        freeFallStarted = false;
        return;
    }
    float y = transform->position().y;
    if (!std::exchange(freeFallStarted, true)) {
        freeFallStartY = y;
        return;
    }
    if (mIsDying) {
        if (freeFallStartY - y > 100) StopMovement();
    } else if (freeFallStartY - y > 17 && !mRigidbody->isKinematic()) mIsDying = true;
}

void BallPhysics::MeasureFrames() {
    fpsTimeleft -= Time::frameTime();
    if (float frame = Time::unscaledFrameTime(); frame > 0) fpsAccum += 1 / frame;
    ++fpsFrames;
    if (fpsTimeleft > 0) return;
    fps = fpsAccum / float(fpsFrames);
    fpsAccum = 0;
    fpsFrames = 0;
    fpsTimeleft = fpsUpdateInterval;
    mScreenTouchLimit = Utils::GetScreenTouchLimit(true, fps);
}

// ---- each physics step ---------------------------------------------------------------------------------------------------------

void BallPhysics::FixedUpdate() {
    if (!mBallCollider) return;
    mIsGrounded = Physics::CheckSphere(transform->position(), 1.05f * mBallCollider->radius(), LayerDefine::LAYERMASK_GROUND);
    mIsOnSlippery = std::ranges::any_of(mCurrentContacts, [](auto& c) { return c && c->object->tag == "slippery"; });
    WatchAir();
    mPreviousPosition = transform->position();
    float known = initState ? Vector3(velocity.x, 0, velocity.z).length() : velocityMagnitude;
    if (known > (initState ? 0.01f : 0.001f)) heading = velocity;
    if (mRigidbody->isKinematic()) return;
    Keep(mRigidbody->velocity(), mRigidbody->angularVelocity());
    HandleTouch();
    if (mIsGrounded && !mBraking) mRigidbody->AddForce(Vector3::down * 2 * std::min(velocityMagnitude, 10.f), ForceMode::Acceleration);
}

void BallPhysics::WatchAir() {
    auto camera = FollowTarget::Instance;
    if (mIsGrounded) {
        if (std::exchange(isAirborne, false)) camera->OnBallLanded();
        mInAirTimes = 0;
        return;
    }
    if (++mInAirTimes < airSteps) return;
    if (!isAirborne) {
        if (velocity.y > 1) camera->OnBallLiftOff(Ref(this));
        airborneDirection = 1;
        isAirborne = true;
    }
    int way = transform->position().y < mPreviousPosition.y ? -1 : 1;
    if (airborneDirection >= 0 && way < 0) camera->OnBallInAirPeaked();
    airborneDirection = way;
}

void BallPhysics::HandleTouch() {
    if (!mHaveCurrentValues) return;
    mHaveCurrentValues = false;
    Vector3 last = std::exchange(mPrevTouchPosition, mCurTouchPosition);
    if (!std::exchange(mHavePrevValues, true)) return;  // the first sample only primes

    Vector3 swipe = mCurTouchPosition - last;
    swipe.x *= mScreenTouchHorzontail * mScreenTouchMultiplier;
    swipe.y *= mScreenTouchVertical * mScreenTouchMultiplier;
    Vector3 way = FollowTarget::Instance->getDirectionForTouchOffset(Ref(this), swipe);
    way.y = 0;
    Vector3 push = way.normalized() * Clamp(swipe.length(), 0.f, mScreenTouchLimit);
    if (mIsGrounded) mBraking = false;
    if (isAirborne) {
        mRigidbody->AddForce(push * mForcePowerAir);
        mRigidbody->AddTorque(Vector3::Cross(Vector3::up, push * mTorquePowerAir));
    } else if (mIsGrounded && mIsOnSlippery) {
        mRigidbody->AddForce(push * mForcePowerSlippery);
        mRigidbody->AddTorque(Vector3::Cross(Vector3::up, push * mTorquePowerSlippery));
    } else if (mIsGrounded) mRigidbody->AddForce(GroundForce(push * mForcePower, swipe.length()));
}

Vector3 BallPhysics::GroundForce(Vector3 push, float swipe) {
    float fade = std::tan(std::min(velocityMagnitude, topSpeed) / 15);  // 0 at rest, 40 at top speed
    Vector3 place = mRigidbody->position();
    auto along = mTempGO->transform;
    along->position(place);
    along->LookAt(place + velocity);
    Vector3 target = along->InverseTransformPoint(place + push);
    if (target.z > 0) target.z *= 1 - fade / 40;
    Vector3 force = along->TransformPoint(target) - place;
    bool hardlyStarts = velocityMagnitude < 0.2f && swipe < 4 * mScreenTouchMultiplier;
    return hardlyStarts ? force * (velocityMagnitude + 0.02f) : force;
}

// ---- impacts -------------------------------------------------------------------------------------------------------------------

void BallPhysics::OnCollisionEnter(const Collision& c) {
    if (mRigidbody->isKinematic()) return;
    if (!mCurrentContacts.Contains(c.collider)) mCurrentContacts.Add(c.collider);
    if (!initState) {
        float hit = (c.relativeVelocity + mRigidbody->velocity()).lengthSquared() * 0.005f;
        if (c.collider->object->tag == "LowCollision") hit /= 4;
        hit = Clamp01(hit);
        float shake = (hit - 0.01f) * 0.5f;
        if (hit > 0.01f) FollowTarget::Instance->Shake(0.2f * shake, 0.15f * shake);
    }
    if (c.collider->object->layer == LayerDefine::LAYER_OBSTACLE && FandriskEnter::Instance()->Level == 1) GameManager::Instance->Toast();
}
void BallPhysics::OnCollisionExit(const Collision& c) { mCurrentContacts.Remove(c.collider); }

// ---- what is seen --------------------------------------------------------------------------------------------------------------

void BallModel::UpdateFrame(Ref<BallPhysics> ball) { transform->position(ball->transform->position()); }

void BallModel::UpdateStep(Ref<BallPhysics> ball) {
    if (ball->angularVelocity.lengthSquared() > 0) lookVelocity = ball->angularVelocity;
    Vector3 rolling = Vector3::Cross(ball->heading, Vector3::down);
    if (ball->velocity.lengthSquared() < 0.001f) lookVelocity = rolling;
    lookVelocity.y = 0;
    if (lookVelocity.lengthSquared() > 0) {
        bool level = std::fabs(90 - Vector3::Angle(Vector3::up, ball->heading)) <= 1;
        float t = Clamp(ball->velocity.lengthSquared(), level ? 0.25f : 0.f, 0.25f);
        transform->rotation(Quaternion::Slerp(transform->rotation(), Quaternion::LookRotation(lookVelocity), t));
    }
    Vector3 spin = ball->angularVelocity;
    mBallTrans->Rotate({0.5f * Vector3(spin.x, 0, spin.z).length(), 0, 0});
    if (!ball->initState) return;
    lookVelocity = rolling;
    transform->rotation(Quaternion::LookRotation(lookVelocity));
}

// ---- the ball's root -----------------------------------------------------------------------------------------------------------

Ref<BallBehaviour> BallBehaviour::s_instance;

void BallBehaviour::Awake() {
    s_instance = Ref(this);
    EventManager::Instance().AddListener(EventDefine::Reset, Callback<void(Vector3)>(this, &BallBehaviour::OnReset));
    EventManager::Instance().AddListener(EventDefine::Resurgence, Callback<void()>(this, &BallBehaviour::OnResurgence));
}
void BallBehaviour::LateUpdate() { mModel->UpdateFrame(mPhysics); }  // when the camera follows, or it would shake
void BallBehaviour::FixedUpdate() { mModel->UpdateStep(mPhysics); }
void BallBehaviour::OnDestroy() {
    s_instance = nullptr;
    EventManager::Instance().RemoveListener(EventDefine::Reset, Callback<void(Vector3)>(this, &BallBehaviour::OnReset));
    EventManager::Instance().RemoveListener(EventDefine::Resurgence, Callback<void()>(this, &BallBehaviour::OnResurgence));
}

void TestBall::FixedUpdate() {
    Vector3 pointer = Input::pointerPosition();
    if (Input::ButtonDown()) {
        oldMousePos = startMousePos = pointer;
        isDrag = true;
    }
    if (Input::ButtonUp()) isDrag = false;
    if (!isDrag) return;
    Vector3 drag = pointer - startMousePos;
    float a = Vector3::Angle(drag, Vector3::up);
    if (a != 0 && std::fabs(a - std::fabs(angleY)) >= 10) {
        angleY = drag.x < 0 ? -a : a;
        LogInfo(Format("{}", angleY));
        startMousePos = pointer;
    }
    transform->eulerAngles({transform->eulerAngles().x, angleY, 0});
}

}
