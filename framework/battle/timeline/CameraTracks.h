#pragma once
#include "framework/assets/pools/BattleObjectPool.h"
#include "framework/battle/stage/CameraRigController.h"
#include "framework/battle/timeline/SkillTrack.h"

// Tracks that move cameras.

// A camera's way over the progress of a clip.
class ShowModelCameraStyleAssets : public engine::DataAsset {
public:
    engine::Curve offsetCurve_x, offsetCurve_y, offsetCurve_z;
    engine::Curve roteCurve_x, roteCurve_y, roteCurve_z;  // degrees
    engine::Vector3 agentValue, movePos;                  // the last answers

    engine::Vector3 DoCircle(float percent) { return agentValue = RoteAt(percent) + engine::Vector3(0, 180, 0); }
    engine::Vector3 DoMove(float percent) { return movePos = OffsetAt(percent); }
    engine::Vector3 StartOffset() const { return OffsetAt(0); }
    engine::Vector3 EndOffset() const { return OffsetAt(1); }
    engine::Vector3 MinRote() const { return RoteAt(0); }
    engine::Vector3 MaxRote() const { return RoteAt(1); }

private:
    engine::Vector3 OffsetAt(float percent) const;
    engine::Vector3 RoteAt(float percent) const;
};

// A close-up: the way of the child "Root" of a template that follows the caster, and how the picture blends there and back.
class CameraStyleAssets : public ShowModelCameraStyleAssets {
public:
    engine::Ref<engine::Template> CameraRoot;
    float FOV = 60;
    float startBlendDuring = 0.5f, endBlendDuring = 0.5f;
    engine::Curve startBlendCurve = EaseCurve(), endBlendCurve = EaseCurve();
    bool needHidOthers = true;
    bool baseOnCurrentRote = true;  // it starts turned like the caster's node
    bool autoLookAt = false;        // instead of the curves of rotation

    void UpdateLoockAt(engine::Transform& go, engine::Vector3 targetPos) const { go.LookAt(targetPos); }
};

// Takes the camera for a close-up, or moves the group camera's focus.
struct SkillCameraBehaviour : ClipBehaviour {
    enum class CamType { Skill, Attacker, Defender, Both };

    CamType m_type = CamType::Skill;
    int triggerRate = 100;  // its chance in percent
    float FOV = 90, blendDuring = 0.5f;
    engine::Curve BlendCurve = EaseCurve();
    bool needHidOthers = true;
    engine::Ref<CameraStyleAssets> styleAsset;  // its values come before those four
    Dravo::Battle::FoucesInfo attackerFocus{5, 2}, defenderFocus{5, 2};
    engine::Ref<BattleActorNode> node;
    engine::Ref<BattlePlayer> player;
    ActorNodes dest;

    void GraphStart() override;
    void ClipPlay(const FrameInfo&) override;
    void PrepareFrame(const FrameInfo&) override;
    void ClipPause(const FrameInfo&) override;

private:
    void Mount();
    void CloseUp();
    void HideOthers();
    void Refocus();
    void SetBlend(float seconds, const engine::Curve& curve);

    engine::Ref<Dravo::Battle::CameraRigController> contorller;
    bool isBlock = false;  // chance has left it out of this play
    GenericObjectPool::Element camNode;
    engine::Ref<engine::Transform> camTrans;
    ActorNodes otherNodes;  // that it has hidden
};
class SkillCameraClip : public ClipOf<SkillCameraBehaviour> {};
class SkillCameraTrack : public SkillTrack<SkillCameraClip, BattleActorNode> {
public:
    int segment = 0;
    engine::Ref<BattlePlayer> player;
    ActorNodes dest;
    int triggerRate = 100;

private:
    void Hand(Behaviour& clip, Bound bound) override;
};

struct CameraShakeBehaviour : ClipBehaviour {
    engine::Curve signalSourceAsset;  // without keys a small tremor
    float amplitudeGain = 1;
    int frequencyGain = 10;
    engine::Ref<engine::CameraImpulseSource> impulseSource;

    void ClipPlay(const FrameInfo&) override;
};
class CameraShakeClip : public ClipOf<CameraShakeBehaviour> {};
class CameraShakeTrack : public SkillTrack<CameraShakeClip, engine::CameraImpulseSource> {
public:
    int segment = 0;

private:
    void Hand(Behaviour& clip, Bound bound) override { clip.impulseSource = bound; }
};

// A shake that is stored for scripts.
struct ShakeScreenCfg {
    float amplitudeGain = 0;
    int frequencyGain = 0;
    float duration = 0;
    engine::List<std::string> expandParams;
    engine::Ref<engine::Object> signalSource;
};
class ShakeScreenCfgAsset : public engine::DataAsset {
public:
    ShakeScreenCfg shakeScreenCfg;
};

// Moves the bound object, or else the director's own, and leaves it there.
struct ShowModelCameraBehaviour : ClipBehaviour {
    engine::Ref<ShowModelCameraStyleAssets> styleAsset;
    engine::Ref<engine::SceneObject> node;

    void ClipPlay(const FrameInfo&) override;
    void PrepareFrame(const FrameInfo&) override;
};
class ShowModelCameraClip : public ClipOf<ShowModelCameraBehaviour> {};
class ShowModelCameraTrack : public SkillTrack<ShowModelCameraClip, engine::SceneObject> {
    void Hand(Behaviour& clip, Bound bound) override { clip.node = bound; }
};

// Plays a camera's timeline when a showcased model has nearly finished its state "ShowUI".
class ShowCameraAnim : public engine::Component {
public:
    void Awake() override;
    void Update() override;
    void Play(float ignored, const engine::Ref<engine::TimelineAsset>& asset, const engine::Ref<engine::Animator>& animator);
    bool IsPlaying() const { return isPlay; }

private:
    engine::Ref<engine::TimelineDirector> timelineDirector;
    engine::Ref<engine::Animator> runtimeAnimtor;
    engine::Vector3 initPos;
    engine::Quaternion initRot;
    bool isPlay = false;  // it waits for that
};
