#include "framework/battle/timeline/MovementTracks.h"
#include "framework/battle/effects/ParticleUtility.h"
#include "framework/battle/hud/BattleHud.h"
#include "framework/core/Config.h"

using namespace engine;
using namespace Dravo::Battle;

DESCRIBE(AnimationTriggerBehaviour) {
    FIELDS(trigger, boolConfig, IntConfig, ConflitBool, m_moveTo, attackRange, moveFromOrigin, needRote, roteBackDelay)
}
DESCRIBE_CLIP(AnimationTriggerClip)
DESCRIBE(AnimationTriggerTrack, TimelineTrack) { FIELDS(segment) }
DESCRIBE(AnimationSpeedBehaviour) { FIELDS(speedCurve, speed, revertWhenEnd) }
DESCRIBE_CLIP(AnimationSpeedClip)
DESCRIBE(AnimationSpeedTrack, TimelineTrack) {}
DESCRIBE(MoveAttackBehaviour) { FIELDS(moveAttackConfig) }
DESCRIBE_CLIP(MoveAttackClip)
DESCRIBE(MoveAttackTrack, TimelineTrack) { FIELDS(segment) }
DESCRIBE(TransformAnimationBehaviour) { FIELDS(clip, shouldDistinguishNodeFoward, shouldInvertYAxis) }
DESCRIBE_CLIP(TransformAnimationClip)
DESCRIBE(TransformAnimationTrack, TimelineTrack) {}

// ---- the attack ----------------------------------------------------------------------------------------------------------------

void AnimationTriggerTrack::Hand(Behaviour& clip, Bound bound) {
    if (!bound) return;
    clip.animator = bound;
    clip.SourceCard = source;
    clip.TargetCards = dests;
    clip.summonAnimator = dests ? summonAnimator : nullptr;
}

void AnimationTriggerBehaviour::GraphStart() {
    if (auto first = TargetCards && !TargetCards->empty() ? TargetCards->front() : nullptr)
        mainTargetPos = (first->card ? first->card->transform : first->transform)->position();
}

void AnimationTriggerBehaviour::Tell(Animator& whom) const {
    for (auto& parameter : boolConfig) whom.SetBool(parameter.animStr, parameter.animBool);
    for (auto& parameter : IntConfig) whom.SetInteger(parameter.animStr, parameter.value);
    if (!trigger.empty()) whom.SetTrigger(trigger);
}

void AnimationTriggerBehaviour::Fire() {
    excuted = true;
    const auto card = CardOn(SourceCard);
    if (!animator) LogWarning("没有动画状态控制器组件，请检查角色：" + (card ? card->name() : ""));
    else {
        if (std::ranges::any_of(ConflitBool, [&](auto& c) { return animator->GetBool(c.animStr) == c.animBool; })) return;
        const bool canMove = std::ranges::any_of(boolConfig, [](auto& c) { return c.animStr == "CanMove" && c.animBool; });
        if (canMove) needRote = false;  // its states turn it
        if (card && TargetCards && trigger == "Ability") {
            if (!card->actConfig) card->actConfig = std::make_shared<ActingConfig>();
            auto& acting = *card->actConfig;
            acting.ActingNode = SourceCard;
            acting.TargetNodes = *TargetCards;
            acting.moveTo = m_moveTo;
            acting.attackRange = attackRange;
            acting.moveFromOrigin = moveFromOrigin;
        }
        Tell(*animator);
        animator->SetBool("CanMove", canMove);
    }
    if (summonAnimator) Tell(*summonAnimator);
}

void AnimationTriggerBehaviour::Face(Quaternion facing) {
    if (auto card = CardOn(SourceCard); card && needRote) card->transform->localRotation(facing);
}

void AnimationTriggerBehaviour::ClipPlay(const FrameInfo&) {
    if (excuted) LogError("excuted animator >>>> " + (animator ? animator->name() : ""));
    else Fire();
    if (SourceCard && mainTargetPos != Vector3::zero)
        Face(tempFacing = ParticleUtility::GetRotation(SourceCard->transform->position(), mainTargetPos));
}

void AnimationTriggerBehaviour::ProcessFrame(const FrameInfo&, const Ref<Object>&) {
    if (time > roteBackDelay && time < duration)
        Face(Quaternion::Lerp(tempFacing, {}, float((time - roteBackDelay) / (duration - roteBackDelay))));
}

void AnimationTriggerBehaviour::GraphStop() {
    if (!excuted) Fire();
}

// ---- its speed -----------------------------------------------------------------------------------------------------------------

void AnimationSpeedTrack::Hand(Behaviour& clip, Bound bound) {
    if (const auto card = CardOn(bound); card && card->animator) clip.oldSpeed = card->animator->speed;
}

void AnimationSpeedBehaviour::ProcessFrame(const FrameInfo&, const Ref<Object>& bound) {
    if (auto card = animator ? nullptr : CardOn(As<BattleActorNode>(bound)); card && card->animator) {
        animator = card->animator;
        card->MarkResetting(CardResetting::AnimationSpeed);
    }
    if (animator) animator->speed = speedCurve.keys.empty() ? speed : speedCurve.Evaluate(progress());
}

void AnimationSpeedBehaviour::GraphStop() {
    if (revertWhenEnd && animator) animator->speed = oldSpeed;
}

// ---- sliding -------------------------------------------------------------------------------------------------------------------

void MoveAttackTrack::Hand(Behaviour& clip, Bound bound) {
    if (!bound) return;
    clip.source = source;
    clip.dest = dest.empty() ? nullptr : dest[0];
    clip.animator = animator;
}

void MoveAttackBehaviour::GraphStart() {
    if (!CardOn(source) || !dest) return;
    orgPos = source->transform->position();
    targetPos = dest->transform->position();
    orgSize = targeSize = source->card->transform->localScale();
    if (auto target = CardOn(dest); target && target->config && target->config->size != 0)
        targeSize = target->transform->localScale() / target->config->size;
}

void MoveAttackBehaviour::Place(float share) {
    const auto card = CardOn(source);
    if (!card || !dest || !Dravo::Base::Config::EnableMoveAttackBehaviour) return;
    card->transform->position(Vector3::LerpUnclamped(orgPos, targetPos, share));
    card->transform->localScale(Vector3::LerpUnclamped(orgSize, targeSize, share));
}

void MoveAttackBehaviour::ClipPlay(const FrameInfo&) {
    reached = true;
    if (moveAttackConfig.AnimTrigger && animator) animator->SetTrigger(moveAttackConfig.m_AnimStr[int(moveAttackConfig.moveType)]);
}

void MoveAttackBehaviour::ProcessFrame(const FrameInfo&, const Ref<Object>&) {
    Place(moveAttackConfig.moveCurve.Evaluate(goesBack() ? 1 - progress() : progress()));
}

void MoveAttackBehaviour::GoHome() {
    if (source) orgPos = source->transform->position();  // another clip may have it elsewhere just now, and put it back later
    Place(0);
}

void MoveAttackBehaviour::ClipPause(const FrameInfo&) {
    if (goesBack()) GoHome();
}

// A skill that is cut off on its way there must not leave the card with its target.
void MoveAttackBehaviour::GraphStop() {
    if (goesBack() && !reached) GoHome();
}

// ---- offsets -------------------------------------------------------------------------------------------------------------------

void TransformAnimationBehaviour::GraphStart() {
    if (!node) return;
    node_shot = TransformInfo::Of(*node->transform);
    if (node->Hud) hud_shot = TransformInfo::Of(*node->Hud->transform);
    dummy = CreateObject("TransformAnimationDummy");
}

void TransformAnimationBehaviour::Apply(const TransformSnapshot& offset) {
    auto move = [&](Transform& target, const TransformSnapshot& rest) {
        TransformInfo{rest.localPosition + offset.localPosition, rest.localRotation * offset.localRotation,
                      rest.localScale * offset.localScale}
            .ApplyTo(target);
    };
    move(*node->transform, node_shot);
    if (node->Hud) move(*node->Hud->transform, hud_shot);
}

void TransformAnimationBehaviour::ProcessFrame(const FrameInfo&, const Ref<Object>&) {
    if (!CardOn(node) || !clip || !dummy) return;
    clip->Sample(dummy, float(time));
    auto offset = TransformInfo::Of(*dummy->transform);
    if (const Vector3 facing = node->torward; shouldDistinguishNodeFoward)
        offset.localPosition =
            offset.localPosition * Vector3(Sign(facing.x), Sign(shouldInvertYAxis ? -facing.y : facing.y), Sign(facing.z));
    Apply(offset);
}

void TransformAnimationBehaviour::ClipPause(const FrameInfo& info) {
    if (info.played()) GraphStop();
}

void TransformAnimationBehaviour::GraphStop() {
    if (node && dummy) Apply({{}, {}, Vector3::one});
    Destroy(std::exchange(dummy, nullptr));
}
