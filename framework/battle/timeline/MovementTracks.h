#pragma once
#include "framework/battle/cards/ActingConfig.h"
#include "framework/battle/effects/Flight.h"
#include "framework/battle/timeline/SkillTrack.h"

// Tracks that move the caster.

namespace Dravo::Battle {
class CameraRigController;
}

// Starts the caster's attack, once a play, and turns it to its first target for a while.
struct AnimationTriggerBehaviour : ClipBehaviour {
    std::string trigger = "Ability";
    engine::List<Dravo::Battle::AttachBoolConfig> boolConfig{Dravo::Battle::AttachBoolConfig()};
    engine::List<Dravo::Battle::AttachIntConfig> IntConfig{Dravo::Battle::AttachIntConfig()};
    engine::List<Dravo::Battle::AttachBoolConfig> ConflitBool;  // when one of them holds, nothing is set
    Dravo::Battle::e_MoveTo m_moveTo{};                         // these three go into the card's acting configuration
    float attackRange = 3;
    bool moveFromOrigin = true;
    bool needRote = true;
    float roteBackDelay = 0.5f;  // then it begins to turn back

    engine::Ref<BattleActorNode> SourceCard;
    std::optional<ActorNodes> TargetCards;
    engine::Ref<engine::Animator> animator, summonAnimator;

    void GraphStart() override;
    void ClipPlay(const FrameInfo&) override;
    void ProcessFrame(const FrameInfo&, const engine::Ref<engine::Object>&) override;
    void ClipPause(const FrameInfo&) override { Face({}); }
    void GraphStop() override;

private:
    void Fire();
    void Tell(engine::Animator& whom) const;
    void Face(engine::Quaternion facing);

    bool excuted = false;
    engine::Vector3 mainTargetPos;
    engine::Quaternion tempFacing;
};
class AnimationTriggerClip : public ClipOf<AnimationTriggerBehaviour> {};
class AnimationTriggerTrack : public SkillTrack<AnimationTriggerClip, engine::Animator> {
public:
    int segment = 0;
    engine::Ref<engine::Animator> summonAnimator;
    engine::Ref<BattleActorNode> source;
    std::optional<ActorNodes> dests;

private:
    void Hand(Behaviour& clip, Bound bound) override;
};

struct AnimationSpeedBehaviour : ClipBehaviour {
    engine::Curve speedCurve;
    float speed = 1;  // when the curve has no keys
    bool revertWhenEnd = true;
    float oldSpeed = 1;  // before the play: other clips may have changed it when this one begins

    void ProcessFrame(const FrameInfo&, const engine::Ref<engine::Object>& bound) override;
    void GraphStop() override;

private:
    engine::Ref<engine::Animator> animator;
};
class AnimationSpeedClip : public ClipOf<AnimationSpeedBehaviour> {};
class AnimationSpeedTrack : public SkillTrack<AnimationSpeedClip, BattleActorNode> {
    void Hand(Behaviour& clip, Bound bound) override;
};

// Slides the caster's card to its first target's spot, or back.
struct MoveAttackBehaviour : ClipBehaviour {
    Dravo::Battle::MoveAttackConfig moveAttackConfig;
    engine::Ref<BattleActorNode> source, dest;
    engine::Ref<engine::Animator> animator;

    void GraphStart() override;
    void ClipPlay(const FrameInfo&) override;
    void ProcessFrame(const FrameInfo&, const engine::Ref<engine::Object>&) override;
    void ClipPause(const FrameInfo&) override;
    void GraphStop() override;

private:
    bool goesBack() const { return moveAttackConfig.moveType == Dravo::Battle::MoveAttackConfig::MoveType::Backward; }
    void Place(float share);
    void GoHome();

    engine::Vector3 orgPos, targetPos, orgSize, targeSize;
    bool reached = false;
};
class MoveAttackClip : public ClipOf<MoveAttackBehaviour> {};
class MoveAttackTrack : public SkillTrack<MoveAttackClip, engine::Transform> {
public:
    int segment = 0;
    engine::Ref<BattleActorNode> source;
    ActorNodes dest;
    engine::List<int> targetPosSet;  // for tools, like the rig
    engine::Ref<Dravo::Battle::CameraRigController> rigControl;
    engine::Ref<engine::Animator> animator;

private:
    void Hand(Behaviour& clip, Bound bound) override;
};

// Plays an animation of a transform on the caster's node and bar, as offsets from where they rest.
struct TransformAnimationBehaviour : ClipBehaviour {
    using TransformSnapshot = Dravo::Battle::TransformInfo;

    engine::Ref<engine::AnimationClip> clip;
    bool shouldDistinguishNodeFoward = false;  // mirrored by the node's facing
    bool shouldInvertYAxis = false;
    engine::Ref<BattleActorNode> node;

    void GraphStart() override;
    void ProcessFrame(const FrameInfo&, const engine::Ref<engine::Object>&) override;
    void ClipPause(const FrameInfo& info) override;
    void GraphStop() override;

private:
    void Apply(const TransformSnapshot& offset);

    engine::Ref<engine::SceneObject> dummy;  // that the animation poses
    TransformSnapshot node_shot, hud_shot;
};
class TransformAnimationClip : public ClipOf<TransformAnimationBehaviour> {};
class TransformAnimationTrack : public NodeTrack<TransformAnimationClip> {};
