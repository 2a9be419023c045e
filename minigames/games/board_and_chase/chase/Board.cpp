/*
 * Holds the board as a graph of points and finds the shortest free way to an exit. ClearAllPoint
 * has to come before a new search; GetAllMovePoint then spreads step counts and frontPoint links
 * from the start, and GetNextPoint picks the nearest exit. A step of 0 means not reached.
 */
#include "minigames/games/board_and_chase/chase/Board.h"
#include "minigames/games/board_and_chase/chase/Police.h"

DESCRIBE(Chase::Managers, engine::Component) {}
DESCRIBE(Chase::Member, engine::Component) {}
DESCRIBE(Chase::SingletonMono, Chase::Member) {}
DESCRIBE(Chase::E_PointType) { VALUES(Normal, Exit) }
DESCRIBE(Chase::MovePoint, Chase::Member) {
    FIELDS(pointType, connectPointList, isEnpty)
    STATE(canMovePointList, step, frontPoint)
}
DESCRIBE(Chase::PointManager, Chase::SingletonMono) { FIELDS(allPoint, endPoint) }
DESCRIBE(Chase::BaseController, Chase::Member) { FIELDS(NowPoint) }

namespace Chase {

constexpr float MoveSeconds = 0.5f;

void MovePoint::Awake() {
    object->NeedComponent<EventTrigger>()->Add(
        PointerHook::Click, [self = Ref(this)](std::shared_ptr<PointerEvent>) { self->Instance<PoliceManager>()->MovePolice(self); });
}

bool MovePoint::IsCanMove() const {
    return std::ranges::any_of(connectPointList, [](auto& next) { return next->isEnpty; });
}

void MovePoint::GetCanMovePoint() {
    for (auto& next : connectPointList)
        if (next->isEnpty && !canMovePointList.Contains(next)) canMovePointList.Add(next);
}

// Depth first, and again wherever a shorter way arrives: this order decides which of two equal routes the thief takes.
void MovePoint::GetAllMovePoint() {
    if (pointType == E_PointType::Exit) return;
    const int temp = step + 1;
    for (auto& next : connectPointList) {
        // Occupied points are left out, as are those reached in as few steps. From step 1, a
        // neighbour at 3 is lowered to 2 and searched again; one at 2 is dropped.
        if (!next->isEnpty || (next->step != 0 && next->step <= temp)) {
            std::erase(canMovePointList, next);
            continue;
        }
        next->step = temp;
        next->frontPoint = this;
        if (!canMovePointList.Contains(next)) canMovePointList.Add(next);
    }
    for (int i = 0; i < canMovePointList.count(); ++i) canMovePointList[i]->GetAllMovePoint();
}

void MovePoint::ChangeBKPoint(bool isActive) {
    for (auto& point : canMovePointList) point->Highlight(isActive);
}

Ref<MovePoint> PointManager::GetNextPoint() {
    // Unreached exits sort to the front and are skipped: steps 0, 4, 2 yield the exit at 2.
    // Without a reachable exit the result is empty.
    std::ranges::stable_sort(endPoint, {}, [](auto& exit) { return exit->step; });
    for (auto& exit : endPoint)
        if (exit->step != 0) return exit;
    return {};
}

void PointManager::ClearAllPoint() {
    for (auto& point : allPoint) {
        // The frontPoint stays, so it counts only where step isn't 0.
        point->step = 0;
        point->canMovePointList.clear();
    }
}

void BaseController::move(Ref<MovePoint> point) {
    moving_ = Tweens::MoveTo(transform, point->transform->position(), MoveSeconds);
    // Freed before the new point is taken, so a move to the same point leaves it occupied. Both
    // change at once, while the tween still runs.
    NowPoint->isEnpty = true;
    NowPoint = point;
    point->isEnpty = false;
}

}
