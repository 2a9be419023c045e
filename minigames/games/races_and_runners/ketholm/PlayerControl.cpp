/*
 * Drives a racer's body, animation and sound in whichever form it has. Init prepares a form,
 * StartRun sets it moving, and from then on each physics step finds the road piece under the
 * collider, reacts to a change of road, and lets the form fall, push forward and brake, in that
 * order. Forms override those virtual steps; what stands here is the common behaviour. A change of
 * form starts with the hiding clip, whose end comes back through the animation helper to the
 * stored callback.
 */
#include "minigames/games/races_and_runners/ketholm/PlayerControl.h"
#include "minigames/games/races_and_runners/ketholm/WorldManager.h"

DESCRIBE(Ketholm::PlayerAniHelper, engine::Component) {
    STATE(mPlayerAni, mPlayerCtrl)
    METHODS(PlayShowAni, PlayHideAni, PlayClimbAni, StopClimbAni, OnShowAniComplete, OnHideAniComplete)
}
DESCRIBE(Ketholm::PlayerMaterial, engine::Component) {
    FIELDS(mMatArr, mBodyRenderer)
    METHODS(UpdatePlayerControl)
}
DESCRIBE(Ketholm::PlayerControl, engine::Component) {
    FIELDS(mMaxSpeedInPool, mMaxSpeedInSinglePlank, mMaxSpeedInElevator, mMaxSpeedInForward)
    STATE(mRunningAudio, mRigidbody, mCollider, mAniHelper, mControlType, mChangeTargetType, mOnChangeHideComplete, mIsRunning, mIsComplete,
          mCurRoadType)
    VIEWS(IsComplete, IsRunning, IsRollOver, CurRoadType, CurControlType, CurVelocityZ, BodyBounds, CurPlayerType)
    METHODS(Init, StartRun, StopRun, PlayChangeHideAni, PlayChangeShowAni, OnHideAniComplete, OnShowAniComplete, GetChangePos,
            DealRoadChanged, AddGravity, RunForward, FixVelocity, GetMaxSpeed)
}

namespace Ketholm {

constexpr float SuccessEffectSeconds = 2;
constexpr float RolledOver = 0.8f;  // of the rotation's x
constexpr float Braking = 0.95f;    // what a step leaves of the speed

void PlayerAniHelper::Awake() {
    mPlayerAni = GetComponent<Animator>();
    mPlayerCtrl = GetComponentInParent<PlayerControl>();
}
void PlayerAniHelper::PlayShowAni() {
    mPlayerAni->Play("ShowAni");
    mPlayerAni->Advance(0);  // it comes while this frame's animators play, and would stand there at full size
}
void PlayerAniHelper::OnShowAniComplete() { mPlayerCtrl->OnShowAniComplete(); }
void PlayerAniHelper::OnHideAniComplete() { mPlayerCtrl->OnHideAniComplete(); }

void PlayerMaterial::UpdatePlayerControl(EControlType type) {
    // A type beyond the list leaves the part's material as it was.
    if (int(type) < mMatArr.count()) mBodyRenderer->sharedMaterial(mMatArr[int(type)]);
}

// ---- life ------------------------------------------------------------------------------------------------------------------------

void PlayerControl::Awake() {
    mRunningAudio = GetComponent<AudioSource>();
    mRigidbody = GetComponent<RigidBody>();
    mCollider = GetComponent<CapsuleCollider>();
    mAniHelper = GetComponentInChildren<PlayerAniHelper>();
    // The engine's gravity is off because AddGravity pushes the racer down by the share that its
    // form wants. With both, it would fall twice as hard.
    mRigidbody->useGravity(false);
}

void PlayerControl::Init(EControlType controlType) {
    mControlType = controlType;
    mIsRunning = mIsComplete = false;
    mRigidbody->velocity({});
    // Only the player's racer is heard. The other methods read this flag before they start the
    // sound, so it must be set before StartRun.
    mRunningAudio->mute = controlType != EControlType::Player;
    mAniHelper->ShowRunning(false);
    for (auto& part : GetComponentsInChildren<PlayerMaterial>()) part->UpdatePlayerControl(controlType);
}

void PlayerControl::StartRun(float velocityZ) {
    mIsRunning = true;
    // Replaces the velocity outright, so a racer can begin with speed instead of from rest.
    mRigidbody->velocity({0, 0, velocityZ});
    mAniHelper->ShowRunning(true);
    if (!mRunningAudio->mute) mRunningAudio->Play();
}

void PlayerControl::StopRun() {
    mIsRunning = false;
    mRigidbody->velocity({});
    mRigidbody->angularVelocity({});
    mAniHelper->ShowRunning(false);
    mRunningAudio->Stop();
}

void PlayerControl::PlayChangeHideAni(Callback<void(EControlType, EPlayerType)> onComplete, EPlayerType targetType) {
    // Target and callback are stored before the clip plays, since OnHideAniComplete hands over
    // both when it ends.
    mChangeTargetType = targetType;
    mOnChangeHideComplete = onComplete;
    mAniHelper->PlayHideAni();
    if (!mRunningAudio->mute) mRunningAudio->Stop();
}

// ---- a step ----------------------------------------------------------------------------------------------------------------------

void PlayerControl::FixedUpdate() {
    if (!mIsRunning) return mRigidbody->velocity({});  // the push of the step in which it was stopped still comes
    auto road = WorldManager::Instance->RoadMgr()->GetRoadItemByCollider(mCollider);
    // Off the road there is no road type to ask for, so this step adds no fall, push or brake and
    // keeps the last road type.
    if (!road) return;
    const bool arrives = road->mRoadType == ERoadType::End && !mIsComplete;  // the pool's forms may remember the end of another race
    if (road->mRoadType != mCurRoadType || arrives) {
        // Called while mCurRoadType still holds the old type, and before the forces, so a form can
        // react to the new road first.
        DealRoadChanged(mCurRoadType, road->mRoadType);
        mCurRoadType = road->mRoadType;
    }
    AddGravity(road);
    RunForward(road);
    FixVelocity(road);
}

void PlayerControl::DealRoadChanged(ERoadType, ERoadType newType) {
    if (newType != ERoadType::End) return;
    // The effect is for a player who arrives before the AI racers do. It stands in the middle of
    // the road, at x 0, level with the racer's z.
    if (mControlType == EControlType::Player && !WorldManager::Instance->IsAIComplete()) {
        auto pool = PrefabPoolManager::Instance;
        auto effect = pool->Get(GameDefine::PREFAB_KEY_FX_SUCCESS);
        effect->transform->SetParent(transform->parent());
        effect->transform->position({0, 0, transform->position().z});
        pool->Recycle(effect, SuccessEffectSeconds);
    }
    // Keeps the arrival from being handled again on each further step on the end piece.
    mIsComplete = true;
    if (!mRunningAudio->mute) mRunningAudio->Stop();
}

void PlayerControl::FixVelocity(Ref<RoadItem> roadItem) {
    // Runs after the push, so the speed may pass the limit a little and is then worn down. With a
    // limit of 10, a speed of 12 goes to 11.4, 10.83, 10.29 and 9.77 if no push is counted, and
    // there the braking ends.
    if (GetMaxSpeed(roadItem) <= CurVelocityZ()) Brake();
}

// Only z shrinks; a fall or a sideways movement keeps its speed.
void PlayerControl::Brake() { mRigidbody->velocity(mRigidbody->velocity() * Vector3(1, 1, Braking)); }

// Also the strength of the push in RunForward, so a form with a low limit on a road gathers speed
// slowly there too.
float PlayerControl::GetMaxSpeed(Ref<RoadItem> roadItem) {
    switch (roadItem->mRoadType) {
    case ERoadType::SinglePlank: return mMaxSpeedInSinglePlank;
    case ERoadType::Elevator: return mMaxSpeedInElevator;
    case ERoadType::Pool: return mMaxSpeedInPool;
    default: return mMaxSpeedInForward;
    }
}

// The x of a quaternion is the sine of half the angle for a turn about x alone, so 0.8 is passed
// at about 106 degrees. The sign is dropped so that both directions count.
bool PlayerControl::IsRollOver() const { return std::abs(mRigidbody->rotation().x) > RolledOver; }

RaycastHit PlayerControl::Below(Vector3 point) {
    // The mask has every layer but the racers', so a racer never finds itself or another one
    // below.
    return Physics::Raycast(point, Vector3::down, Infinity, ~(1 << GameDefine::LAYER_PLAYER_CONTROL));
}

bool PlayerControl::NearGround(float height) const {
    // The box's minimum is its low rear corner. The ray starts 0.1 above it so that it doesn't
    // begin inside the ground, and that 0.1 is part of the distance: a height of 0.3 allows a gap
    // of less than 0.2.
    auto ground = Below(BodyBounds().min() + Vector3(0, 0.1f, 0));
    return ground && ground.distance < height;
}

}
