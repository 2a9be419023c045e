#include "framework/battle/cards/ActingBehaviours.h"
#include "framework/battle/effects/ParticleUtility.h"

using namespace engine;
using namespace Dravo::Battle;

DESCRIBE(Dravo::Battle::AnimAttachConfig) {}
DESCRIBE(Dravo::Battle::AttachBoolConfig, AnimAttachConfig) { FIELDS(animStr, animBool) }
DESCRIBE(Dravo::Battle::AttachIntConfig, AnimAttachConfig) { FIELDS(animStr, value) }
DESCRIBE(Dravo::Battle::e_MoveTo) { VALUES(Target, Row, Team, Center) }
DESCRIBE(Dravo::Battle::ActingConfig) { FIELDS(ActingNode, TargetNodes, moveFromOrigin, AttachBool, moveTo, attackRange) }
DESCRIBE(Dravo::Battle::MoveAttackConfig::MoveType) { VALUES(Forward, Backward) }
DESCRIBE(Dravo::Battle::MoveAttackConfig) { FIELDS(m_AnimStr, moveCurve, moveType, AnimTrigger) }
DESCRIBE(Dravo::Battle::BattleActorMoveAttackCfg) { FIELDS(targetLayoutPos, moveAttackConfig) }
DESCRIBE(Dravo::Battle::AnimMoveBehaviour, StateBehaviour) { METHODS(Enter) }
DESCRIBE(ControlBattleBehaviour::m_state) { VALUES(forward, back) }
DESCRIBE(ControlBattleBehaviour, StateBehaviour) {
    FIELDS(moveState, moveCurve, targetType, moveFromCurPos, useAttackRange, attackRange, extendsBool, extendsInt)
    STATE(source, dest)
    METHODS(Enter, Update, Exit, SetTargetPosition, GetAttackRangeVect)
}

static std::shared_ptr<ActingConfig> ActingOf(const Ref<Animator>& animator) {
    auto card = animator->GetComponent<Card>();
    return card ? card->actConfig : nullptr;
}

void AnimMoveBehaviour::Enter(Ref<Animator> animator, const AnimatorState& state, int layer) {
    REPLACEABLE(Enter, animator, state, layer);
    const auto config = ActingOf(animator);
    if (auto node = config ? config->ActingNode : nullptr; node && node->card) {
        node->card->SetDrityPosition(node->transform->position());
        if (std::exchange(config->away, false)) node->card->SetDrityRotation({});
    }
}

Vector3 ControlBattleBehaviour::AimPoint() const {
    switch (targetType) {
    case e_MoveTo::Row: return dest->rowPoint();
    case e_MoveTo::Team: return dest->areaPoint();
    case e_MoveTo::Center: return dest->centerPoint();
    default: return dest->transform->position();
    }
}

void ControlBattleBehaviour::Enter(Ref<Animator> animator, const AnimatorState& state, int layer) {
    REPLACEABLE(Enter, animator, state, layer);
    const auto config = ActingOf(animator);
    if (!config) return;
    moveFromCurPos = config->moveFromOrigin;
    attackRange = config->attackRange;
    if (config->AttachBool) animator->SetBool(config->AttachBool->animStr, config->AttachBool->animBool);
    targetType = config->moveTo;
    source = config->ActingNode;
    if (!source || !source->card) return LogError("找不到Card组件，无法移动");
    dest = config->TargetNodes.empty() ? nullptr : config->TargetNodes[0];
    if (!dest) return LogError("Card组件中TargetCard未初始化，无法移动");

    const bool forward = moveState == m_state::forward;
    config->away = true;
    orgPos = (forward && moveFromCurPos ? source->card->transform : source->transform)->position();
    if (forward) SetTargetPosition(0);
    targetPos = orgPos + GetAttackRangeVect(orgPos, AimPoint(), attackRange);
    targetRote = ParticleUtility::GetRotation(source->transform->position(), AimPoint());
    source->card->SetDrityRotation(targetRote);
    for (auto& parameter : extendsBool) animator->SetBool(parameter.animStr, parameter.animBool);
    for (auto& parameter : extendsInt) animator->SetInteger(parameter.animStr, parameter.value);
}

void ControlBattleBehaviour::Update(Ref<Animator> animator, const AnimatorState& state, int layer) {
    REPLACEABLE(Update, animator, state, layer);
    SetTargetPosition(moveCurve.Evaluate(moveState == m_state::forward ? state.normalizedTime : 1 - state.normalizedTime));
}

void ControlBattleBehaviour::Exit(Ref<Animator> animator, const AnimatorState& state, int layer) {
    REPLACEABLE(Exit, animator, state, layer);
    if (!source || !source->card) return;
    if (moveState == m_state::forward) return SetTargetPosition(1);
    if (const auto config = ActingOf(animator)) config->away = false;
    if (!moveFromCurPos) source->card->transform->localRotation(targetRote = {});  // else he stays turned to his target
    source->card->SetDrityRotation(targetRote);
    SetTargetPosition(0);
}

void ControlBattleBehaviour::SetTargetPosition(float posPercent) {
    REPLACEABLE(SetTargetPosition, posPercent);
    if (source && source->card) source->card->SetDrityPosition(Vector3::LerpUnclamped(orgPos, targetPos, posPercent));
}

Vector3 ControlBattleBehaviour::GetAttackRangeVect(Vector3 A, Vector3 B, float Range) {
    REPLACEABLE(GetAttackRangeVect, A, B, Range);
    return B - A - (B - A).normalized() * (useAttackRange ? Range : 0);
}
