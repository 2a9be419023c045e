/*
 * Decides, frame by frame, what a computer's player does. Think first checks whether it is stuck,
 * then whether to start a chase, and only then plans or carries on with its current state. Wander
 * and Follow merely set a direction through Head; Move takes the step. A state that is over falls
 * back to None, and the next frame plans anew.
 */
#include "minigames/kits/small/ArenaRival.h"
#include "engine/data/text.h"
#include "engine/math/random.h"

DESCRIBE(kits::ArenaMind::EAIState) { VALUES(None, RandomMove, FindEmpty, CloseToEnemy, Pursuit) }
DESCRIBE(kits::ArenaRival, engine::Component) {
    STATE(mRandomMovePr, mFindEmptyPr, mCloseToEnemyPr, mMinRandomMoveTime, mMaxRandomMoveTime, mMinPursuitTime, mMaxPursuitTime)
    STATE(mPursuitPlayerCD, mWarningDistance, mCurMoveSpeed, mCurState, mDoingTime, mPursuitSpaceTime, mStuckTime, mLastPos)
    STATE(mRandomMoveDir, mTargetDropID, mTargetRoleID)
}

namespace kits {

constexpr float LeastMove = 0.1f, PatienceWhenStuck = 1;

// "2#4" gives 2 and 4; a part that is no number counts as 0, and numbers beyond count are kept.
List<int> ArenaMind::Numbers(const std::string& text, int count) {
    List<int> numbers;
    for (auto& part : Split(text, "#")) numbers.Add(int(ToInteger(part).value_or(0)));
    if (numbers.count() < count) throw Error(Format("\"{}\" should hold {} numbers", text, count));
    return numbers;
}

void ArenaMind::ReadPlans(const std::string& chances, const std::string& wander, const std::string& pursuit) {
    // All three texts are read before a field is set, so an Error leaves the old values whole.
    const auto percent = Numbers(chances, 3), wanders = Numbers(wander, 2), pursuits = Numbers(pursuit, 2);
    mRandomMovePr = float(percent[0]) / 100;
    mFindEmptyPr = float(percent[1]) / 100;
    mCloseToEnemyPr = float(percent[2]) / 100;
    mMinRandomMoveTime = float(wanders[0]);
    mMaxRandomMoveTime = float(wanders[1]);
    mMinPursuitTime = float(pursuits[0]);
    mMaxPursuitTime = float(pursuits[1]);
}

void ArenaMind::Think() {
    if (!Plays()) return;
    const float frame = Time::frameTime();
    // The distance is taken from mLastPos, not from the last frame, so slow steps add up: at 0.03
    // a frame in one direction, the fourth is enough.
    if (mCurState == EAIState::None || Vector3::Distance(Here(), mLastPos) >= LeastMove) {
        mStuckTime = 0;
        mLastPos = Here();
    } else if ((mStuckTime += frame) > PatienceWhenStuck) {
        mStuckTime = 0;
        return Wander(WayOut());
    }

    if (mPursuitSpaceTime > 0) mPursuitSpaceTime -= frame;
    else if (auto prey = Prey()) {
        mTargetRoleID = prey.id();
        mDoingTime = Random::Range(mMinPursuitTime, mMaxPursuitTime);
        mCurState = EAIState::Pursuit;
        return;
    }

    if (mCurState == EAIState::None) Plan();
    else if (mCurState == EAIState::RandomMove) {
        if ((mDoingTime -= frame) <= 0) mCurState = EAIState::None;
    } else if (mCurState == EAIState::FindEmpty) Follow(Drop(mTargetDropID));
    else {
        auto role = Role(mTargetRoleID);
        const bool chases = mCurState == EAIState::Pursuit;
        // If the role is gone, Follow has already set None, and neither the time nor a rest is
        // counted.
        Follow(role);
        if (role && (mDoingTime -= frame) < 0) {
            mCurState = EAIState::None;
            if (chases) mPursuitSpaceTime = IsPlayer(role) ? mPursuitPlayerCD : 0;
        }
    }
    Move();
}

void ArenaMind::Wander(Vector3 direction) {
    mCurState = EAIState::RandomMove;
    mDoingTime = Random::Range(mMinRandomMoveTime, mMaxRandomMoveTime);
    Head(direction);
    OnPlan();
}

void ArenaMind::Plan() {
    // The chances are taken off one after another. With 0.3, 0.5 and 0.2, a roll of 0.6 leaves 0.3
    // and picks a drop; 0.9 leaves 0.6, then 0.1, and approaches a role. Where they add up to less
    // than 1, a roll beyond them makes no plan, and the next frame rolls again.
    const float chance = Random::Value() - mRandomMovePr;
    if (chance <= 0) return Wander(RandomDirection());
    if (chance <= mFindEmptyPr) {
        auto drop = RandomDrop();
        if (!drop) return;
        mTargetDropID = drop.id();
        mCurState = EAIState::FindEmpty;
    } else if (chance - mFindEmptyPr <= mCloseToEnemyPr) {
        auto role = NearestRole();
        if (!role) return;
        mTargetRoleID = role.id();
        mDoingTime = ApproachTime();
        mCurState = EAIState::CloseToEnemy;
    } else return;
    OnPlan();
}

void ArenaMind::Follow(const Ref<SceneObject>& target) {
    if (target) Head((target->transform->position() - Here()).normalized());
    else mCurState = EAIState::None;
}

bool ArenaMind::Near(const Ref<SceneObject>& role) const {
    return role && Vector3::Distance(role->transform->position(), Here()) < Reach(role);
}

Ref<SceneObject> ArenaMind::Prey() const {
    // Otherwise a chase would start afresh each frame and its time would never run out.
    if (mCurState == EAIState::Pursuit) return {};
    auto nearest = NearestRole();
    return Near(nearest) ? nearest : nullptr;
}

}
