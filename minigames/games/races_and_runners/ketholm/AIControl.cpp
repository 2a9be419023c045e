/*
 * Picks a new form for a computer racer whenever its wait runs out. Step counts the wait down;
 * then Candidates reads the road, Sort matches the answer with the forms on offer, and Choose asks
 * WorldManager for the change. Step also measures how long the racer has been held up, and Choose
 * reads that time to decide whether to try something odd. StartRun draws the first wait; without
 * it the first look comes at once.
 */
#include "minigames/games/races_and_runners/ketholm/AIControl.h"
#include "engine/math/random.h"
#include "minigames/games/races_and_runners/ketholm/InGameUI.h"
#include "minigames/games/races_and_runners/ketholm/WorldManager.h"

DESCRIBE(Ketholm::AIControl) {
    FIELDS(mAIType, mCheckSpace, mLastPos, mSeizingTime, mFailTimes, mChangeSortList, mInvalidSortList)
    METHODS(StartRun, Step)
}

namespace Ketholm {

constexpr float LookAhead = 0.5f;   // beyond the racer's nose
constexpr float HighAbove = 2;      // the ground: time to glide
constexpr float StuckAfter = 0.5f;  // seconds
constexpr float ClearMoveSquared = 0.1f;
constexpr float OddTry = 0.1f, BestTry = 0.9f;  // chances

void AIControl::UpdateCheckSpace() {
    const float r = Random::Value();
    switch (mAIType) {
    case EAIType::Bad: mCheckSpace = 3 + r; break;
    case EAIType::Normal: mCheckSpace = 2 + r; break;
    case EAIType::Good: mCheckSpace = r; break;
    case EAIType::None: break;
    }
    // Each odd form tried in a row halves the wait: a Normal racer that draws 2.6 waits 1.3 after
    // one and 0.65 after two.
    mCheckSpace *= std::pow(0.5f, float(mFailTimes));
}

void AIControl::Step(Ref<PlayerControl> player) {
    if (!player->IsRunning() || player->IsComplete()) return;
    if ((mCheckSpace -= Time::fixedStep()) < 0) {
        if (auto* candidates = Candidates(player)) {
            Sort(*candidates, player->CurPlayerType());
            Choose(player);
        }
        // Drawn after Choose, so that a try just counted there already shortens this wait. It is
        // drawn even if nothing suits, or the racer would look again in every step.
        UpdateCheckSpace();
    }
    const Vector3 place = player->transform->position();
    // The old place is kept until the racer is about 0.32 away from it, so creeping counts as
    // being stuck: at 0.5 units a second that takes 0.63 seconds, longer than StuckAfter.
    if ((place - mLastPos).lengthSquared() < ClearMoveSquared) mSeizingTime += Time::fixedStep();
    else {
        mSeizingTime = 0;
        mLastPos = place;
    }
}

// A block ahead counts before a road ahead, and that before the road underfoot. The result points
// into the constant tables and is not to be freed.
const List<EPlayerType>* AIControl::Candidates(Ref<PlayerControl> player) const {
    auto suiting = [](auto& forms, auto type) {
        auto row = forms.find(type);
        return row == forms.end() ? nullptr : &row->second;
    };
    const Bounds body = player->BodyBounds();
    const Vector3 ahead = player->transform->forward();
    const float reach = body.extents().z + LookAhead;

    for (auto& hit : Physics::RaycastAll(body.center, ahead, reach))
        if (auto block = hit.collider->GetComponent<BlockItem>()) return suiting(GameDefine::BLOCK_MATCH_DICT, block->mBlockType);
    for (auto& hit : Physics::RaycastAll(body.center, ahead, reach, 1 << GameDefine::LAYER_ROAD_TRIGGER, Triggers::Hit))
        if (auto road = hit.collider->GetComponent<RoadItem>(); road && hit.collider->isTrigger())
            return suiting(GameDefine::PERFECT_MATCH_DICT, road->mRoadType);

    auto here = player->CurRoadType();
    // These two have no row in the table, so they are treated as plain road.
    if (here == ERoadType::PoolSteep || here == ERoadType::ElevatorTop) here = ERoadType::Normal;
    auto* candidates = suiting(GameDefine::PERFECT_MATCH_DICT, here);
    // Where the plane is best, as over a Cliif, a deep drop is no reason to prefer gliding.
    if (!candidates || candidates->front() == EPlayerType::Plane) return candidates;
    auto ground = PlayerControl::Below({body.center.x, body.min().y, body.center.z});
    return ground && ground.distance > HighAbove ? suiting(GameDefine::PERFECT_MATCH_DICT, ERoadType::Slope) : candidates;
}

void AIControl::Sort(const List<EPlayerType>& candidates, EPlayerType current) {
    auto& offered = InGameUI::Instance->ChangeTypeArr();
    mChangeSortList.clear();
    mInvalidSortList.clear();
    // The current form is kept only in first place, which tells Choose that no change is needed.
    // With Car and Run both suitable and offered, a car gets Car, Run; a runner gets Car alone.
    for (auto form : candidates)
        if (offered.Contains(form) && (mChangeSortList.empty() || form != current)) mChangeSortList.Add(form);
    for (auto form : offered)
        if (form != current && !mChangeSortList.Contains(form)) mInvalidSortList.Add(form);
}

void AIControl::Choose(Ref<PlayerControl> player) {
    auto change = [&](EPlayerType form) { WorldManager::Instance->ChangePlayerToOtherType(player->CurControlType(), form); };
    auto any = [](const List<EPlayerType>& forms, int from) { return forms[Random::Range(from, forms.count())]; };

    if (mSeizingTime > StuckAfter) {
        // At most two odd tries follow each other; the next look while stuck clears the count and
        // takes the best form again.
        if (mFailTimes <= 1 && Random::Value() < OddTry && !mInvalidSortList.empty()) {
            ++mFailTimes;
            return change(any(mInvalidSortList, 0));
        }
        mFailTimes = 0;
        if (!mChangeSortList.empty()) change(mChangeSortList[0]);
        else if (!mInvalidSortList.empty()) change(any(mInvalidSortList, 0));
    } else if (!mChangeSortList.empty() && mChangeSortList[0] != player->CurPlayerType()) {
        mFailTimes = 0;
        if (Random::Value() < BestTry) change(mChangeSortList[0]);
        else if (mChangeSortList.count() > 1) change(any(mChangeSortList, 1));
    }
}

}
