#pragma once
#include "engine/animation/animator.h"
#include "engine/device/sound.h"
#include "engine/draw/renderer.h"
#include "minigames/games/races_and_runners/ketholm/RoadManager.h"

namespace Ketholm {

class PlayerControl;

// Shows how a form appears, vanishes, moves and climbs; it stands on the form's model.
class PlayerAniHelper : public Component {
public:
    Ref<Animator> mPlayerAni;
    Ref<PlayerControl> mPlayerCtrl;

    void Awake() override;
    void PlayShowAni();
    void PlayHideAni() { mPlayerAni->Play("HideAni"); }
    void PlayClimbAni() { mPlayerAni->SetBool("IsClimbing", true); }
    void StopClimbAni() { mPlayerAni->SetBool("IsClimbing", false); }
    void ShowRunning(bool on) { mPlayerAni->SetBool("IsRunning", on); }
    void OnShowAniComplete();  // these two by the clips
    void OnHideAniComplete();
};

// Paints a part of a form in its racer's colour.
class PlayerMaterial : public Component {
public:
    List<Ref<Material>> mMatArr;  // by EControlType
    Ref<Renderer> mBodyRenderer;

    void UpdatePlayerControl(EControlType type);
};

// A racer in one of its forms. Each step it asks the form how it falls, how it is driven, and how fast it may be on this piece of road.
class PlayerControl : public Component {
public:
    float mMaxSpeedInPool = 0, mMaxSpeedInSinglePlank = 0, mMaxSpeedInElevator = 0;
    float mMaxSpeedInForward = 0;  // on all other roads
    Ref<AudioSource> mRunningAudio;
    Ref<RigidBody> mRigidbody;
    Ref<CapsuleCollider> mCollider;
    Ref<PlayerAniHelper> mAniHelper;
    EControlType mControlType = EControlType::Player;
    EPlayerType mChangeTargetType = EPlayerType::None;
    Callback<void(EControlType, EPlayerType)> mOnChangeHideComplete;
    bool mIsRunning = false, mIsComplete = false;
    ERoadType mCurRoadType = ERoadType::Normal;  // of the last step, also of a race before

    void Awake() override;
    void FixedUpdate() override;
    void OnDestroy() override { mAniHelper = nullptr; }

    void Init(EControlType controlType);
    void StartRun(float velocityZ);
    void StopRun();
    void PlayChangeHideAni(Callback<void(EControlType, EPlayerType)> onComplete, EPlayerType targetType);
    void PlayChangeShowAni() { mAniHelper->PlayShowAni(); }
    void OnHideAniComplete() { mOnChangeHideComplete.Try(mControlType, mChangeTargetType); }
    void OnShowAniComplete() {}
    Vector3 GetChangePos(EPlayerType) const { return transform->position(); }

    bool IsComplete() const { return mIsComplete; }
    bool IsRunning() const { return mIsRunning; }
    bool IsRollOver() const;  // lies on its back
    ERoadType CurRoadType() const { return mCurRoadType; }
    EControlType CurControlType() const { return mControlType; }
    float CurVelocityZ() const { return mRigidbody->velocity().z; }
    Bounds BodyBounds() const { return mCollider->bounds(); }
    static RaycastHit Below(Vector3 point);  // what lies there, racers aside

    virtual EPlayerType CurPlayerType() const = 0;
    virtual void DealRoadChanged(ERoadType oldType, ERoadType newType);
    virtual void AddGravity(Ref<RoadItem>) { Fall(1); }
    virtual void RunForward(Ref<RoadItem> roadItem) { Push({0, 0, GetMaxSpeed(roadItem)}); }
    virtual void FixVelocity(Ref<RoadItem> roadItem);
    virtual float GetMaxSpeed(Ref<RoadItem> roadItem);

protected:
    void Push(Vector3 acceleration) { mRigidbody->AddForce(acceleration, ForceMode::Acceleration); }
    void Fall(float share) { Push({0, Physics::gravity().y * share, 0}); }
    void StopRising() { mRigidbody->velocity(mRigidbody->velocity() * Vector3(1, 0, 1)); }
    void Brake();
    bool NearGround(float height) const;  // the rear end is
};

}
