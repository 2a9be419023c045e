#include "minigames/games/line_drawing/hollivard/DrawColliderLine.h"
#include "engine/math/polygon.h"
#include "engine/ui/input.h"
#include "engine/ui/pointer.h"
#include "minigames/games/line_drawing/hollivard/Animals.h"
#include "minigames/games/line_drawing/hollivard/BattleView.h"
#include "minigames/kits/small/SmoothLine.h"

using namespace engine;

DESCRIBE(Hollivard::DrawColliderLine, Component) {
    FIELDS(mCamera, mRope, mLeftRope, mRightRope, MaxRopeCount)
    STATE(upPoint, colliderPos, _curLine, leftC, rightC, curLevelEnter, CalculateTime)
    METHODS(ReSet)
}
DESCRIBE(Hollivard::LineSmoother, Component) {}

namespace Hollivard {

constexpr float LineWidth = 0.2f, LeastStep = 0.1f, Smoothness = 0.05f;
constexpr float AttackAt = 4, EndsFrom = 4.5f, EndsAt = 5;  // seconds after the release

template<class Animal> static List<Ref<Animal>> All() { return HollivardEnter::Instance()->gameObj->GetComponentsInChildren<Animal>(); }

void DrawColliderLine::Start() {
    Resettable::Start();
    curLevelEnter = GetComponentInParent<LevelEnter>();
    _curLine = GetComponent<LineRenderer>();
    _curLine->useWorldSpace = false;
    _curLine->positions.clear();
    _curLine->startWidth = _curLine->endWidth = LineWidth;
}

void DrawColliderLine::Update() {
    if (curLevelEnter->mState == GameState::Draw) {
        if (HollivardEnter::Instance()->State() != tq::GAME_STATE::PLAYING || !curLevelEnter->isBuilt) return;
        Draw();
    }
    if (curLevelEnter->mState == GameState::Calculate) CountDown();
    if (mRope && mRope->transform->childCount() > 0) Track();  // the host may have closed the level
}

void DrawColliderLine::ReSet() {
    Discard();
    CreateRope::DestroyChildren(mRope);
}

// ---- drawing -----------------------------------------------------------------------------------------------------------------------

void DrawColliderLine::Draw() {
    if (IsPointerOverUI()) return;
    if (Input::ButtonDown()) Discard();
    if (Input::ButtonHeld()) AddPoint(mCamera->ScreenToWorldPoint(Input::pointerPosition()));
    if (Input::ButtonUp() && !colliderPos.empty()) Release();
}

void DrawColliderLine::AddPoint(Vector2 p) {
    auto under = Physics2D::OverlapPointAll(p, LayerMask({GameLayer::DrawHit, GameLayer::Attack, GameLayer::Defense, GameLayer::Obstacle}));
    if (under.count() != 1 || under[0]->name() != "DrawHit") return;  // beside the field, or on something that stands there
    if (!colliderPos.empty() && (Vector2::Distance(upPoint, p) <= LeastStep || CheckLineTouchObstacle2(upPoint, p))) return;
    upPoint = p;
    colliderPos.Add(p);
    Redraw();
}

void DrawColliderLine::Release() {
    const float x = colliderPos[0].x;
    const bool fromLeft = x - leftC < rightC - x;
    colliderPos.Insert(0, (fromLeft ? mLeftRope : mRightRope)->transform->position());
    colliderPos.Add((fromLeft ? mRightRope : mLeftRope)->transform->position());
    mRope->nodes = colliderPos;

    const int segments = CreateRope::calcuteRope(mRope).count(), last = colliderPos.count() - 1;
    LogInfo(Format("绳子数量：{}", segments));
    if (segments > MaxRopeCount) {
        LogInfo("绳子数量过多 取消绳子");
        return Discard();
    }
    if (CheckLineTouchObstacle(colliderPos[last - 1], colliderPos[last]) || CheckLineTouchObstacle(colliderPos[0], colliderPos[1])) {
        LogInfo("绳子穿过障碍");
        return Discard();
    }
    curLevelEnter->mState = GameState::Calculate;
    CreateRope::UpdateRope(mRope);
    CalculateTime = 0;
    curLevelEnter->battleView->ShowDeadTime();
    curLevelEnter->HideTip();
    curLevelEnter->SetRenIdleOrWalk("walk");
}

void DrawColliderLine::Discard() {
    colliderPos.clear();
    _curLine->positions.clear();
}

void DrawColliderLine::Redraw() { _curLine->positions = kits::SmoothLine(colliderPos, Smoothness); }

static bool Touches(Vector2 start, Vector2 end, int mask) {
    LogInfo(Format("({}, {}) ({}, {})", start.x, start.y, end.x, end.y));
    const Vector2 way = end - start;
    auto hit = Physics2D::OverlapBox((start + end) / 2, {way.length(), LineWidth}, std::atan2(way.y, way.x) * RadToDeg, mask);
    if (hit) LogInfo("hit==  " + hit->name());
    return bool(hit);
}
bool DrawColliderLine::CheckLineTouchObstacle2(Vector2 start, Vector2 end) const {
    return Touches(start, end, LayerMask({GameLayer::Obstacle, GameLayer::Attack, GameLayer::Defense}));
}
bool DrawColliderLine::CheckLineTouchObstacle(Vector2 start, Vector2 end) const {
    return Touches(start, end, LayerMask({GameLayer::Obstacle}));
}

// ---- the battle --------------------------------------------------------------------------------------------------------------------

void DrawColliderLine::CountDown() {
    curLevelEnter->battleView->UpdateDeadTime(CalculateTime, EndsAt);
    const float before = std::exchange(CalculateTime, CalculateTime + Time::frameTime());
    if (before < AttackAt && CalculateTime >= AttackAt) StartAttack();
    if (CalculateTime >= EndsAt || (CalculateTime >= EndsFrom && CheckAtkOver())) Judge();
}

void DrawColliderLine::StartAttack() {
    for (auto& attacker : All<AttackAnimal>()) attacker->CanAttack();
}
bool DrawColliderLine::CheckAtkOver() const {
    return std::ranges::none_of(All<AttackAnimal>(), [](auto& attacker) { return attacker->IsAttacking(); });
}

void DrawColliderLine::Judge() {
    curLevelEnter->mState = GameState::Over;
    curLevelEnter->battleView->HideDeadTime();
    bool won = false;
    if (checkBeContain()) LogInfo("isContainisContainisContain   false");
    else {
        won = checkArea2();
        LogInfo(Format("checkAreacheckAreacheckArea{}", won ? "True" : "False"));
    }
    curLevelEnter->battleView->ShowResault(won);
    curLevelEnter->GameOver(won);
}

bool DrawColliderLine::checkBeContain() const {
    auto wrapped = [](auto& animal) { return animal->checkBeContain(); };
    if (!std::ranges::any_of(All<AttackAnimal>(), wrapped)) return std::ranges::any_of(All<DefenseAnimal>(), wrapped);
    LogInfo("AttackAnimal  isContainisContainisContainisContainisContain ");
    return true;
}

// Each kind must have a side of the rope for itself, and there must be as many of one as of the other.
bool DrawColliderLine::checkArea2() const {
    constexpr float Top = 3.5f, HalfWidth = 3;
    auto above = RopeInField();
    const float side = above.Last().x < 0 ? -HalfWidth : HalfWidth;
    above.Add({side, Top, 0});
    above.Add({-side, Top, 0});
    auto count = [&](auto animals) {
        const int inside =
            int(std::ranges::count_if(animals, [&](auto& animal) { return Encloses(above, animal->transform->position()); }));
        return std::pair(inside, animals.count() - inside);
    };
    const auto [attackersAbove, attackersBelow] = count(All<AttackAnimal>());
    const auto [defendersAbove, defendersBelow] = count(All<DefenseAnimal>());
    LogInfo("=====================================");
    LogInfo(Format("{} {}", attackersAbove, defendersAbove));
    LogInfo(Format("{} {}", attackersBelow, defendersBelow));
    return (attackersAbove == 0 && defendersBelow == 0 && attackersBelow == defendersAbove) ||
           (attackersBelow == 0 && defendersAbove == 0 && attackersAbove == defendersBelow);
}

// ---- the rope ----------------------------------------------------------------------------------------------------------------------

void DrawColliderLine::Track() {
    colliderPos = RopeInField();
    Redraw();
    UpdateRopeSpeed(colliderPos.count());
}

List<Vector3> DrawColliderLine::RopeInField() const {
    List<Vector3> points;
    for (auto& segment : mRope->transform->children())
        if (auto p = segment->position(); p.x > leftC && p.x < rightC) points.Add(p);
    const bool fromLeft = points.empty() || rightC - points[0].x > points[0].x - leftC;
    points.Insert(0, {fromLeft ? leftC : rightC, 0, 0});
    points.Add({fromLeft ? rightC : leftC, 0, 0});
    return points;
}

// Fast while there is much of it, and not at all once it is tight; one that is wound around animals is longer then.
void DrawColliderLine::UpdateRopeSpeed(int Count) {
    constexpr int Fastest = 2000, Tight = 38, AroundAnimal = 10;
    int speed = Fastest;
    if (Count <= MaxRopeCount / 2) {
        const int wrapped = int(std::ranges::count_if(All<BaseAnimal>(), [](auto& animal) { return animal->checkBeContain(); }));
        speed = Count < AroundAnimal * wrapped + Tight ? 0 : int(float(Count) / float(MaxRopeCount) * Fastest);
    }
    mRightRope->setSpeed(float(speed));
    mLeftRope->setSpeed(float(-speed));
}

}
