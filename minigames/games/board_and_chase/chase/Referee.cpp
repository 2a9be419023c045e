#include "minigames/games/board_and_chase/chase/Referee.h"
#include "engine/draw/camera.h"
#include "engine/math/random.h"
#include "minigames/games/board_and_chase/chase/Police.h"

DESCRIBE(Chase::AIController, Chase::BaseController) { STATE(isTheifHide, intervalTime) }
DESCRIBE(Chase::Referee, Chase::SingletonMono) {
    FIELDS(UICamera, theif, grandmas, boxs)
    STATE(isPlayerMove, isGameOver)
    METHODS(Delay)
}

namespace Chase {

constexpr int BoxClosedTurns = 3;

void Referee::ResetGrandma() {
    for (auto& grandma : grandmas) grandma->NowPoint->isEnpty = false;
}
void Referee::ResetBoxs() {
    for (auto& box : boxs) box->NowPoint->isEnpty = false;
}

void Referee::PassIfStuck() {
    constexpr float passSeconds = 1;
    if (!Instance<PoliceManager>()->CheckAllPoliceCanMove()) CallLater("Delay", passSeconds);
}

List<Ref<AIController>> Referee::Shelters() const {
    auto all = grandmas;
    all.AddRange(boxs);
    std::erase_if(all, [](auto& figure) { return !figure->shelters(); });
    return all;
}

void Referee::GetTheifCanMovePoint() {
    for (auto& shelter : Shelters()) shelter->NowPoint->isEnpty = true;
}

bool Referee::IsTheifCanMove() {
    for (auto& shelter : Shelters())
        if (shelter->NowPoint->IsCanMove()) shelter->NowPoint->isEnpty = true;
    return theif->NowPoint->IsCanMove();
}

Ref<MovePoint> Referee::StepTowardsExit() {
    GetTheifCanMovePoint();
    theif->NowPoint->GetAllMovePoint();
    auto point = Instance<PointManager>()->GetNextPoint();
    while (point && point->step > 1) point = point->frontPoint;
    return point;
}

Ref<MovePoint> Referee::AnyMove(Ref<MovePoint> from) { return from->canMovePointList[Random::Range(0, from->canMovePointList.count())]; }

void Referee::SetHidden(Ref<AIController> box, bool hidden) {
    box->isTheifHide = hidden;
    theif->object->SetActive(!hidden);
    ShowBox(box, hidden);
}

void Referee::LeaveBox() {
    for (auto& box : boxs)
        if (box->NowPoint == theif->NowPoint) SetHidden(box, false);
}

void Referee::EnterBox() {
    for (auto& box : boxs) {
        if (box->NowPoint == theif->NowPoint) {
            SetHidden(box, true);
            box->intervalTime = BoxClosedTurns;
        }
        if (box->intervalTime > 0) --box->intervalTime;
    }
}

void Referee::LeaveGrandmas() {
    for (auto& grandma : grandmas)
        if (grandma->NowPoint != theif->NowPoint) grandma->isTheifHide = false;
}

// She rests in one turn of three.
void Referee::Wander(Ref<AIController> grandma) {
    if (Random::Range(0, 3) == 1) return LogInfo("不动");
    auto from = grandma->NowPoint;
    from->GetCanMovePoint();
    if (!from->canMovePointList.empty()) grandma->move(AnyMove(from));
}

// Once he has arrived: a leap of joy, and off the screen.
TweenSequence Referee::Escape() {
    constexpr float leap = 60, seconds = 0.5f;
    auto rect = theif->rectTransform();
    auto escape = Tweens::Sequence();
    escape.AppendInterval(seconds)
        .Append(Tweens::AnchoredMoveY(rect, leap, seconds).SetRelative())
        .Append(Tweens::AnchoredMoveY(rect, -leap, seconds).SetRelative())
        .Append(Tweens::AnchoredMoveY(rect, EscapeHeight, EscapeSeconds))
        .SetTarget(rect);
    return escape;
}

}
