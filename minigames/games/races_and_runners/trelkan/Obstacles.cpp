#include "minigames/games/races_and_runners/trelkan/Obstacles.h"
#include "engine/animation/animator.h"
#include "engine/animation/tween.h"
#include "minigames/games/races_and_runners/trelkan/BaseMan.h"
#include "minigames/games/races_and_runners/trelkan/BattleView.h"

using namespace engine;

DESCRIBE(Trelkan::Follower, Component) {
    STATE(isFollow, FollowTar, defY)
    METHODS(setFollow)
}
DESCRIBE(Trelkan::Cup, Trelkan::Follower) {
    FIELDS(Fx_Goal)
    STATE(isFull)
    METHODS(OnGoalTrigger, OnReSet)
}
DESCRIBE(Trelkan::StackBoxType) { VALUES(NorMal_Long, NorMal_Short, NorMal_TNT) }
DESCRIBE(Trelkan::BoxCtrl, Component) {
    FIELDS(Ori_NorMal_Long, Ori_NorMal_Short, Ori_NorMal_TNT, CurNorMals)
    STATE(mHeight, collisionBalls)
    METHODS(FreshBox, ClearChilds)
}
DESCRIBE(Trelkan::StackBox, Component) { STATE(mBoxCtrl, wasHit) }
DESCRIBE(Trelkan::StackBoxTNT, Trelkan::StackBox) { FIELDS(FxBoom) }
DESCRIBE(Trelkan::GlassBarrier, Component) {
    FIELDS(FxBoom, canHitNum)
    METHODS(Fresh, OnReSet)
}
DESCRIBE(Trelkan::Trampoline, Component) {
    FIELDS(canStopBall, isAI)
    METHODS(setCanStopBall)
}
DESCRIBE(Trelkan::TrampolineStopColloder, Component) {}
DESCRIBE(Trelkan::LiftingState) { VALUES(High, Low) }
DESCRIBE(Trelkan::Lifting, Component) {
    FIELDS(moveObj, mState, Speed, MaxY, MinY)
    STATE(InitState)
    METHODS(setMyState, OnReSet)
}
DESCRIBE(Trelkan::LiftofCup, Component) {
    FIELDS(mTime, mDef)
    METHODS(onFresh, OnReSet)
}
DESCRIBE(Trelkan::PartEnd, Component) {}

namespace Trelkan {

static bool IsBall(Ref<Collider> collider) { return collider->name().find("Ball") != std::string::npos; }
static Ref<Transform> LevelRoot() { return TrelkanEnter::Instance()->curLevelEnter()->transform; }

// ---- followers -----------------------------------------------------------------------------------------------------------------

void Follower::setFollow(Ref<SceneObject> tar) {
    FollowTar = tar;
    isFollow = true;
    defY = tar->transform->position().y - transform->position().y;
    LogInfo(Format("{}", defY));
}
void Follower::LateUpdate() {
    if (!isFollow) return;
    const Vector3 at = transform->position();
    transform->position({at.x, FollowTar->transform->position().y - defY, at.z});
}

void Cup::OnGoalTrigger(Ref<Ball> ball) {
    if (ball) Destroy(ball->object);
    GetComponent<Animator>()->Play("Take", -1, 0);
    Fx_Goal->Play();
    isFull = true;
}
void Cup::OnReSet() {
    GetComponent<Animator>()->Play("Reset");
    isFull = false;
}

// ---- boxes ---------------------------------------------------------------------------------------------------------------------

void BoxCtrl::ClearChilds(Ref<Transform> pt) {
    for (auto& child : List<Ref<Transform>>(pt->children())) DestroyNow(child->object);
}

void BoxCtrl::FreshBox() {
    ClearChilds(transform);
    mHeight = 0;
    for (int i = CurNorMals.count() - 1; i >= 0; --i) {
        const auto kind = CurNorMals[i];
        const float height = kind == StackBoxType::NorMal_Long ? 2 : 1;
        auto box = Instantiate(kind == StackBoxType::NorMal_Long    ? Ori_NorMal_Long
                               : kind == StackBoxType::NorMal_Short ? Ori_NorMal_Short
                                                                    : Ori_NorMal_TNT,
                               transform);
        box->transform->localPosition({0, mHeight + height / 2, 0});
        mHeight += height;
    }
}

void StackBox::OnCollisionEnter(const Collision& hit) {
    if (wasHit || !IsBall(hit.collider)) return;
    auto ball = hit.collider->GetComponent<Ball>();
    if (mBoxCtrl->collisionBalls.Contains(ball)) return;
    mBoxCtrl->collisionBalls.Add(ball);
    wasHit = true;
    OnHit();
}

void StackBox::OnHit() {
    auto body = GetComponent<RigidBody>();
    body->constraints(Freeze::None);
    body->AddForce({0, 0, -20}, ForceMode::Impulse);
    Tweens::ScaleTo(transform, 0, 0.5f).SetDelay(2);
    Destroy(object, 2.5f);
}

void StackBoxTNT::OnHit() {
    const auto near = Physics::OverlapSphere(transform->position(), 1);
    LogInfo(Format("{}", near.count()));
    for (auto& other : near) {
        if (other->name().find("StackBox_") == std::string::npos) continue;
        LogInfo(other->name());
        Destroy(other->object);
    }
    Destroy(object);
    Instantiate(FxBoom, transform->position(), Quaternion::identity, LevelRoot());
    SoundManager::Instance->PlayTNT_explode();
}

// ---- glass ---------------------------------------------------------------------------------------------------------------------

void GlassBarrier::OnReSet() {
    canHitNum = 2;
    Fresh();
}
void GlassBarrier::OnCollisionExit(const Collision& hit) {
    if (canHitNum <= 0 || !IsBall(hit.collider)) return;
    --canHitNum;
    Fresh();
}
void GlassBarrier::Fresh() {
    GetComponent<BoxCollider>()->enabled(canHitNum > 0);
    transform->Find("Glass_01")->object->SetActive(canHitNum > 1);
    transform->Find("Crack_01")->object->SetActive(canHitNum == 1);
    if (canHitNum == 1) SoundManager::Instance->PlayGlass_crack();
    if (canHitNum > 0) return;
    Instantiate(FxBoom, transform->position(), Quaternion::identity, LevelRoot());
    SoundManager::Instance->PlayGlass_break();
}

// ---- trampolines ---------------------------------------------------------------------------------------------------------------

void Trampoline::setCanStopBall(bool canstop) {
    canStopBall = canstop;
    transform->Find("Collider")->object->SetActive(canstop);
}
void TrampolineStopColloder::OnTriggerEnter(Ref<Collider> other) {
    if (IsBall(other)) Destroy(other->object);
}

// ---- lifts ---------------------------------------------------------------------------------------------------------------------

void Lifting::Height(float y) {
    const Vector3 at = moveObj->transform->localPosition();
    moveObj->transform->localPosition({at.x, y, at.z});
}
void Lifting::Update() {
    const float step = Speed * Time::frameTime();
    float y = moveObj->transform->localPosition().y;
    if (mState == LiftingState::High) {
        y = std::max(y - step, MinY);
        if (y == MinY) mState = LiftingState::Low;
    }
    if (mState == LiftingState::Low) {  // in the frame of its turn too
        y = std::min(y + step, MaxY);
        if (y == MaxY) mState = LiftingState::High;
    }
    Height(y);
}
void Lifting::setMyState() { Height(mState == LiftingState::High ? MaxY : MinY); }
void Lifting::OnReSet() {
    mState = InitState;
    setMyState();
    transform->Find("Lifting_02/Cup")->GetComponent<Cup>()->OnReSet();
}

void LiftofCup::onFresh() {
    auto lift = transform->Find("Lifting_01");
    Tweens::KillTarget(lift);
    lift->localPosition({});
    MyPingPong({0, 0, -mDef}, {0, 0, mDef});
}
void LiftofCup::MyPingPong(Vector3 from, Vector3 to) {
    Tweens::LocalMoveTo(transform->Find("Lifting_01"), to, mTime).SetEase(Ease::Linear).OnComplete([self = Ref(this), from, to] {
        self->MyPingPong(to, from);
    });
}
void LiftofCup::OnReSet() {
    onFresh();
    transform->Find("Lifting_01/Cup")->GetComponent<Cup>()->OnReSet();
}

}
