/*
 * Runs the computer's racer by two separate loops. LateUpdate compares progress with the player
 * and chooses a pace state, which Speed turns into a number when asked. FixedUpdate steers: it
 * lets go of a target that is reached or passed, then looks for something to dodge, and only then
 * for a part to take. While isMoveWarming is set it looks for nothing new, so whatever starts a
 * turn depends on a later step to clear that flag.
 */
#include "minigames/games/races_and_runners/corventa/AIPlayer.h"
#include "engine/math/random.h"
#include "engine/physics/box-cast.h"
#include "minigames/games/races_and_runners/corventa/RunnerLooks.h"

using namespace engine;

DESCRIBE(Corventa::AiState) { VALUES(Normal, RunAfter, RunAfterStay, SlowWait) }
DESCRIBE(Corventa::AIPlayer, Component) {
    FIELDS(warmingDistance)
    STATE(targetCollectable, playerMove, isMoveWarming, ingoreObject, ingoreOBstacleObject, curState, runAfterStaySpeed)
    VIEWS(CurState, RunAfterStaySpeed)
    METHODS(OnTriggerCollectable, OnRunAfterEnd, CheckAiVehicle, CheckCollectable, GetTargetByLevel)
}

namespace Corventa {

void AIPlayer::Awake() { playerMove = GetComponent<PlayerMove>(); }

static Ref<Player> Rival() { return GameManager::Instance->Runner()->GetComponent<Player>(); }
float AIPlayer::Gap() const {
    auto game = GameManager::Instance;
    return game->GetCurDistance(game->Runner()->transform) - game->GetCurDistance(transform);
}

// ---- its pace ------------------------------------------------------------------------------------------------------------------

constexpr float CatchUpGap = 50, LevelGap = 17, StayGap = 11, LongLead = 95;

float AIPlayer::Speed(float base) {
    switch (curState) {
    // A gap of 25 gives 1.125 times the player's speed, and 50 or more gives 1.25. The surplus
    // shrinks with the gap, so it closes in gently.
    case AiState::RunAfter: return (1 + std::min(Gap() / CatchUpGap, 1.f) * 0.25f) * Rival()->CalSpeed();
    case AiState::RunAfterStay:
        // Holds only while the player is faster than its own base speed. Otherwise the state ends
        // right here, so asking for the speed can change curState.
        if (float players = Rival()->CalSpeed(); players > base) return players;
        OnRunAfterEnd();
        return base;
    // 0.9 of the base when just ahead, 0.75 at a lead of 47.5, and 0.6 from a lead of 95 on.
    case AiState::SlowWait: return (0.9f - 0.3f * std::min(-Gap() / LongLead, 1.f)) * base;
    default: return base;
    }
}

void AIPlayer::LateUpdate() {
    auto game = GameManager::Instance;
    if (game->State() != GameState::Playing || game->LevelStaticItem()->AiAction() == 0) return;
    const float gap = Gap();
    if (gap < 0) {
        // Once slowed, it stays slow until the player draws level or passes, not merely until the
        // lead drops below 95. This keeps the pace from flickering at the limit.
        if (curState == AiState::SlowWait) return;
        if (gap <= -LongLead) {
            LogInfo("ai开始减速");
            curState = AiState::SlowWait;
        } else if (curState == AiState::RunAfter) curState = AiState::Normal;
        return;
    }
    if (curState == AiState::SlowWait) curState = AiState::Normal;
    // The limits are apart on purpose of the states: a chase starts at a gap of 50, becomes
    // keeping level at 17 and ends at 11. In Normal a gap of 30 therefore starts nothing, while in
    // RunAfter it goes on with the chase.
    if (curState == AiState::RunAfterStay) {
        if (gap <= StayGap) OnRunAfterEnd();
    } else if (curState == AiState::RunAfter) {
        if (gap > LevelGap) return;
        curState = AiState::RunAfterStay;
        runAfterStaySpeed = Rival()->MoveSpeed();
        LogInfo("ai开始保持");
    } else if (gap >= CatchUpGap) {
        LogInfo("ai开始加速");
        curState = AiState::RunAfter;
        CheckAiVehicle();
    }
}
void AIPlayer::OnRunAfterEnd() {
    curState = AiState::Normal;
    LogInfo("ai结束加速");
}

void AIPlayer::CheckAiVehicle() {
    auto runner = GetComponent<Player>();
    auto held = runner->playerCollectable;
    if (!held->CheckByCount(3) || held->CheckIsHaveBody()) return;
    const int level = Random::Range(1, 3);
    auto parts = StaticPool::Get<PartStatic>();
    // Takes the first row that is a body of the drawn level and stops there. If no row fits,
    // nothing is added.
    for (int i = 0; i < parts->Count(); ++i) {
        auto part = parts->Get(i);
        if (part->Type() != int(CollectableType::Body) || part->Lv() != level) continue;
        held->OnTriggerCollectable(part);
        runner->vehicle->AddBodyByName(level == 1 ? "BodyPart3" : "BodyPart5");
        return runner->playerAnimator->OnDriving();
    }
}

// ---- its way -------------------------------------------------------------------------------------------------------------------

void AIPlayer::FaceForward() {
    if (!playerMove->IsTurnAround()) transform->eulerAngles(playerMove->ForwardAngle());  // a corner turns him by itself
}
// Degrees are added to the present heading, positive to the right. The flag is not cleared here: a
// dodge clears it when the tween completes, a turn to a part when the part is reached, passed or
// taken.
void AIPlayer::Turn(float degrees, float seconds) {
    isMoveWarming = true;
    rotateTweener = Tweens::RotateTo(transform, transform->eulerAngles() + Vector3(0, degrees, 0), seconds);
}
bool AIPlayer::DrawsWithin(int chance, const char* what) const {
    const int drawn = Random::Range(0, 100);
    LogInfo(Format("{}:{}", what, drawn));
    // The limit is included: a chance of 30 passes on draws from 0 to 30.
    return drawn <= chance;
}

void AIPlayer::FixedUpdate() {
    if (playerMove->IsTurnAround() || !GetComponent<Player>()->CanMove()) return;  // spinning, it would see what lies behind
    if (targetCollectable) {
        const Vector3 way = targetCollectable->transform->position() - transform->position();
        const bool passed = Vector3::Dot(transform->forward(), way) < 0;
        // A target ahead is done with at less than 2 units, one behind only at more than 10. One
        // that lies 5 units behind is still kept, and with it the turn towards it.
        if (passed ? way.length() > 10 : way.length() < 2) {
            isMoveWarming = false;
            FaceForward();
            targetCollectable = nullptr;
        }
    }
    // The order matters: a sighted obstacle also rules out parts for this step, even if it was
    // decided not to dodge it.
    if (!isMoveWarming && !AvoidsObstacle() && curState != AiState::SlowWait) CheckCollectable();
}

bool AIPlayer::AvoidsObstacle() {
    // When waiting it steers round the parts instead of the obstacles. LAYER_COLLECTABLE is a
    // layer index and needs the shift; LAYERMASK_OBSTACLE is a mask already.
    const int mask = curState == AiState::SlowWait ? 1 << LayerDefine::LAYER_COLLECTABLE : LayerDefine::LAYERMASK_OBSTACLE;
    auto hit = BoxCast(transform->position(), {2, 2, 2}, transform->rotation(), transform->forward(), warmingDistance, mask);
    if (!hit) return false;
    // Each new sighting is decided once. Without this the draw below would be repeated at every
    // physics step until it came out as a dodge.
    if (hit.object == ingoreOBstacleObject) return true;
    ingoreOBstacleObject = targetCollectable = hit.object;
    // Chance plays a part only in Normal; in the other states it dodges every newly seen object.
    if (curState == AiState::Normal && !DrawsWithin(GameManager::Instance->LevelStaticItem()->AiAvoidPro(), "躲避随机数")) return true;
    // Turns right by default, and left if terrain lies within 3 units on the right.
    const bool wall = bool(Physics::Raycast(transform->position(), transform->right(), 3, LayerDefine::LAYERMASK_TERRAIN));
    Turn(wall ? -35 : 35, 0.65f);
    rotateTweener.OnComplete([self = Ref(this)] {
        self->isMoveWarming = false;
        self->FaceForward();
    });
    return true;
}

void AIPlayer::CheckCollectable() {
    const Vector3 at = transform->position(), far = at + transform->up() + transform->forward() * warmingDistance;
    const Vector3 aside = transform->right() * warmingDistance;
    List<Ref<SceneObject>> seen;
    // The lines form a T: one forward, rising by one unit, then one to each side from its far end.
    // Each reports at most one hit, so at most three parts compete.
    for (auto& [from, to] : {std::pair(at, far), {far, far - aside}, {far, far + aside}})
        if (auto hit = Physics::Linecast(from, to, 1 << LayerDefine::LAYER_COLLECTABLE)) seen.Add(hit.object);
    if (seen.empty()) return;
    targetCollectable = GetTargetByLevel(seen, at);
    if (targetCollectable == ingoreObject) return;
    if (!DrawsWithin(GameManager::Instance->LevelStaticItem()->AiCollectPro(), "捡零件随机数")) {
        // Remembers the refusal, so that the same part is not drawn for again at the next step.
        ingoreObject = targetCollectable;
        return;
    }
    const Vector3 ahead = transform->forward(), way = targetCollectable->transform->position() - at;
    // Angle has no sign, so the cross product supplies the side: a part 30 degrees to the left
    // gives a negative y and a turn of -30.
    Turn(Vector3::Angle(ahead, way) * (Vector3::Cross(ahead, way).y < 0 ? -1 : 1), 0.5f);
}

Ref<SceneObject> AIPlayer::GetTargetByLevel(const List<Ref<SceneObject>>& seen, Vector3 position) const {
    for (auto& object : seen)
        if (object->tag == TagsDefine::TagNos) return object;
    auto rank = [&](auto& object) {
        auto pickup = object->template GetComponent<Collectable>();
        auto part = pickup ? pickup->StaticItem() : nullptr;
        // Compared from left to right: level, then type, then nearness, with the distance negated
        // so that the nearest is greatest. A level 2 part 20 units away beats a level 1 part at 5.
        // Objects without a table row rank as 0.
        return std::tuple(part ? part->Lv() : 0, part ? part->Type() : 0, -Vector3::Distance(object->transform->position(), position));
    };
    auto best = std::ranges::max_element(seen, {}, rank);  // the first of equals
    return best == seen.end() ? nullptr : *best;
}

void AIPlayer::OnTriggerCollectable() {
    // The turn must end before FaceForward, or the tween could overwrite the straightened heading.
    EndTurn();
    FaceForward();
    targetCollectable = nullptr;
}
void AIPlayer::EndTurn() {
    isMoveWarming = false;
    rotateTweener.Complete();
}

}
