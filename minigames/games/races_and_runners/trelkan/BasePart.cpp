#include "minigames/games/races_and_runners/trelkan/BasePart.h"
#include "minigames/games/races_and_runners/trelkan/BaseMan.h"
#include "minigames/games/races_and_runners/trelkan/BattleView.h"

using namespace engine;

DESCRIBE(Trelkan::GoalTrigger, Component) {
    FIELDS(onBallTrigger, top, bot)
    STATE(isTriggered, currentBall)
    METHODS(BallEnter, BallExit, Reset)
}
DESCRIBE(Trelkan::GoalTriggerPart, Component) { STATE(goalTrigger) }
DESCRIBE(Trelkan::BasePart, Component) {
    FIELDS(isBossHoopStand, isAI)
    STATE(triggers, Init_Pos, Init_Rot, mIndex)
    METHODS(init, initIndex, OnGoalTrigger, OnCheckPass, getTigPos, getCompNum, OnReSet)
}
DESCRIBE(Trelkan::GroupCup, Trelkan::BasePart) {}
DESCRIBE(Trelkan::GroupLiftCup, Trelkan::BasePart) {}
DESCRIBE(Trelkan::GroupLifts, Trelkan::BasePart) {}
DESCRIBE(Trelkan::Turntable, Trelkan::BasePart) { METHODS(OnGoalTrigger) }
DESCRIBE(Trelkan::BossHoopStandPartState) { VALUES(Left, Right) }
DESCRIBE(Trelkan::BossHoopStandPart, Component) {
    FIELDS(mState)
    STATE(InitState)
    METHODS(OnGoalTrigger, OnRoateteOver, OnReSet)
}
DESCRIBE(Trelkan::BossHoopStand, Trelkan::BasePart) {}
DESCRIBE(Trelkan::Backboard, Trelkan::Follower) {
    FIELDS(Fx_Goal)
    METHODS(OnGoalTrigger, setNeedGlass, OnReSet)
}
DESCRIBE(Trelkan::MovingBackboard, Trelkan::BasePart) {
    FIELDS(NeedGlass, mTime)
    METHODS(onFresh)
}
DESCRIBE(Trelkan::BackboardFrontBack, Trelkan::MovingBackboard) { FIELDS(mDef) }
DESCRIBE(Trelkan::BackboardUpDown, Trelkan::MovingBackboard) { FIELDS(mDef) }
DESCRIBE(Trelkan::BackboardRotateLR, Trelkan::MovingBackboard) { FIELDS(mAngle) }
DESCRIBE(Trelkan::StackedPart, Trelkan::BasePart) {
    FIELDS(CurNorMals, NeedGlass)
    METHODS(onFresh)
}
DESCRIBE(Trelkan::CupWithStackBox, Trelkan::StackedPart) {}
DESCRIBE(Trelkan::BackboardWithStackBox, Trelkan::StackedPart) {}

namespace Trelkan {

// ---- goals ---------------------------------------------------------------------------------------------------------------------

void GoalTriggerPart::OnTriggerEnter(Ref<Collider> other) {
    if (auto ball = other->GetComponent<Ball>()) goalTrigger->BallEnter(ball, Ref(this));
}
void GoalTriggerPart::OnTriggerExit(Ref<Collider> other) {
    if (auto ball = other->GetComponent<Ball>()) goalTrigger->BallExit(ball, Ref(this));
}

void GoalTrigger::BallEnter(Ref<Ball> ball, Ref<GoalTriggerPart> part) {
    if (!isTriggered && part == top) currentBall = ball;
}
void GoalTrigger::BallExit(Ref<Ball> ball, Ref<GoalTriggerPart> part) {
    if (isTriggered || ball != currentBall || part != bot) return;
    isTriggered = true;
    onBallTrigger(ball);
    SoundManager::Instance->PlayBall_goal();
    EventManager::Instance().Broadcast(EventDefine::GoalTrigger, Ref(this));
}
void GoalTrigger::Reset() {
    isTriggered = false;
    currentBall = nullptr;
}

// ---- stations ------------------------------------------------------------------------------------------------------------------

static EventManager::CallBack<Ref<GoalTrigger>> Listener(BasePart* part) { return {part, &BasePart::OnGoalTrigger}; }

void BasePart::Awake() {
    triggers = GetComponentsInChildren<GoalTrigger>(true);
    EventManager::Instance().AddListener(EventDefine::GoalTrigger, Listener(this));
}
void BasePart::OnDestroy() { EventManager::Instance().RemoveListener(EventDefine::GoalTrigger, Listener(this)); }

void BasePart::init() {
    Init_Pos = transform->position();
    Init_Rot = transform->eulerAngles();
}

void BasePart::OnReSet() {
    for (auto& goal : triggers) goal->Reset();
    Tweens::KillTarget(transform);
    transform->SetPlace(Init_Pos, Quaternion::Euler(Init_Rot));
}

void BasePart::Cleared(bool ofAI) const { TrelkanEnter::Instance()->curLevelEnter()->MoveToNext(ofAI, mIndex); }

void BasePart::OnCheckPass(Ref<GoalTrigger> tig) {
    if (triggers.Contains(tig) && getCompNum() == triggers.count()) Cleared(isAI);
}

int BasePart::getCompNum() const {
    return int(std::ranges::count_if(triggers, [](auto& goal) { return goal->isTriggered; }));
}

// The last of several that are equally near.
static Vector3 Nearest(const List<Vector3>& goals) {
    Vector3 nearest;
    for (auto& goal : goals)
        if (&goal == &goals[0] || goal.z >= nearest.z) nearest = goal;
    return nearest;
}

Vector3 BasePart::getTigPos() const {
    List<Vector3> open;
    for (auto& goal : triggers)
        if (!goal->isTriggered) open.Add(goal->transform->position());
    return Nearest(open);
}

// ---- the turntable -------------------------------------------------------------------------------------------------------------

void Turntable::OnGoalTrigger() {
    LogInfo("旋转");
    Tweens::RotateTo(transform, {0, transform->eulerAngles().y + 120, 0}, 0.5f);
    for (auto& goal : triggers) goal->Reset();
}

void Turntable::OnCheckPass(Ref<GoalTrigger> tig) {
    if (triggers.Contains(tig) && getCompNum() == GetComponentsInChildren<Cup>().count()) Cleared(isAI);
}

int Turntable::getCompNum() const {
    return int(std::ranges::count_if(GetComponentsInChildren<Cup>(), [](auto& cup) { return cup->isFull; }));
}

Vector3 Turntable::getTigPos() const {
    List<Vector3> open;
    for (auto& cup : GetComponentsInChildren<Cup>())
        if (!cup->isFull) open.Add(cup->template GetComponentInChildren<GoalTrigger>()->transform->position());
    return Nearest(open);
}

void Turntable::OnReSet() {
    BasePart::OnReSet();
    transform->eulerAngles({});
    ResetAll<Cup>();
}

// ---- the tug of war --------------------------------------------------------------------------------------------------------------

using enum BossHoopStandPartState;

// The cup leans towards the throwers on either side.
static Vector3 TurnOf(BossHoopStandPartState state) { return {0, state == Right ? 180.f : 0, 0}; }
static Vector3 LeanOf(BossHoopStandPartState state) { return {state == Right ? -30.f : 30, 0, 0}; }

void BossHoopStandPart::OnGoalTrigger() {
    LogInfo("旋转");
    mState = mState == Left ? Right : Left;
    Tweens::RotateTo(transform, TurnOf(mState), 0.5f).OnComplete({this, &BossHoopStandPart::OnRoateteOver});
    Tweens::LocalRotateTo(transform->Find("Cup"), LeanOf(mState), 0.5f);
}

void BossHoopStandPart::OnRoateteOver() {
    GetComponentInChildren<GoalTrigger>()->Reset();
    GetComponentInChildren<Cup>()->OnReSet();
}

void BossHoopStandPart::OnReSet() {
    auto cup = transform->Find("Cup");
    Tweens::KillTarget(transform);
    Tweens::KillTarget(cup);
    OnRoateteOver();
    mState = InitState;
    transform->eulerAngles(TurnOf(mState));
    cup->localEulerAngles(LeanOf(mState));
}

void BossHoopStand::OnCheckPass(Ref<GoalTrigger> tig) {
    if (!triggers.Contains(tig)) return;
    auto none = [&](auto state) {
        return std::ranges::none_of(GetComponentsInChildren<BossHoopStandPart>(), [&](auto& part) { return part->mState == state; });
    };
    const bool player = none(Right), ai = none(Left);
    LogInfo(Format("{}   {}", player ? "True" : "False", ai ? "True" : "False"));
    if (player) Cleared(false);
    if (ai) Cleared(true);
}

// ---- backboards and stacks --------------------------------------------------------------------------------------------------------

static Ref<Backboard> BoardOf(const BasePart& part) { return part.transform->Find("Backboard")->GetComponent<Backboard>(); }

void MovingBackboard::onFresh() {
    BoardOf(*this)->setNeedGlass(NeedGlass);
    Tweens::KillTarget(transform);
    MyPingPong(-Way(), Way());
}
void MovingBackboard::MyPingPong(Vector3 from, Vector3 to) {
    Leg(to).SetEase(Ease::Linear).OnComplete([self = Ref(this), from, to] { self->MyPingPong(to, from); });
}
Tween MovingBackboard::Leg(Vector3 to) const { return Tweens::MoveTo(transform, to, mTime).SetRelative(); }
Tween BackboardRotateLR::Leg(Vector3 to) const { return Tweens::RotateTo(transform, to, mTime); }

void MovingBackboard::OnReSet() {
    BasePart::OnReSet();
    onFresh();
    BoardOf(*this)->OnReSet();
}

void StackedPart::Stack(Ref<Follower> goal, Vector3 goalAbove, float followAbove) {
    auto boxes = transform->Find("BoxCtrl")->GetComponent<BoxCtrl>();
    boxes->CurNorMals = CurNorMals;
    boxes->FreshBox();
    goal->transform->localPosition(goalAbove + Vector3(0, boxes->mHeight, 0));
    auto follow = transform->Find("Follow");
    follow->localPosition({0, boxes->mHeight + followAbove, 0});
    goal->setFollow(follow->object);
}

void CupWithStackBox::onFresh() { Stack(transform->Find("Cup")->GetComponent<Cup>(), {0, 0.05f, 0}, 0.5f); }
void CupWithStackBox::OnReSet() {
    BasePart::OnReSet();
    onFresh();
    ResetAll<Cup>();
}

void BackboardWithStackBox::onFresh() {
    auto board = BoardOf(*this);
    Stack(board, {0, 1.5f, 1.5f}, 1);
    board->setNeedGlass(NeedGlass);
}
void BackboardWithStackBox::OnReSet() {
    BasePart::OnReSet();
    onFresh();
    BoardOf(*this)->OnReSet();
}

}
