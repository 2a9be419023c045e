#pragma once
#include "framework/battle/cards/ActingConfig.h"
#include "framework/battle/stage/ActorNode.h"

namespace Dravo::Battle {

// Puts a card back on its node when a state begins.
class AnimMoveBehaviour : public StateBehaviour {
public:
    void Enter(Ref<Animator> animator, const AnimatorState& state, int layer) override;
};

}

// While its state plays, moves the animator's card to the target that the card's acting configuration names, or back.
class ControlBattleBehaviour : public engine::StateBehaviour {
public:
    template<class T> using Ref = engine::Ref<T>;
    using Vector3 = engine::Vector3;
    enum class m_state { forward, back };

    m_state moveState = m_state::forward;
    engine::Curve moveCurve;  // the share of the way over the share of the state
    Dravo::Battle::e_MoveTo targetType = Dravo::Battle::e_MoveTo::Target;
    bool moveFromCurPos = false;
    bool useAttackRange = true;
    float attackRange = 3;
    engine::List<Dravo::Battle::AttachBoolConfig> extendsBool;  // set when it begins
    engine::List<Dravo::Battle::AttachIntConfig> extendsInt;
    Ref<Dravo::Battle::BattleActorNode> source, dest;

    void Enter(Ref<engine::Animator> animator, const engine::AnimatorState& state, int layer) override;
    void Update(Ref<engine::Animator> animator, const engine::AnimatorState& state, int layer) override;
    void Exit(Ref<engine::Animator> animator, const engine::AnimatorState& state, int layer) override;
    void SetTargetPosition(float posPercent);
    Vector3 GetAttackRangeVect(Vector3 A, Vector3 B, float Range);

private:
    Vector3 AimPoint() const;

    Vector3 orgPos, targetPos;
    engine::Quaternion targetRote;
};
