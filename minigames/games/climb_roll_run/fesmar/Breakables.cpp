/*
 * Breaks the tower's paired pieces when the figure's catcher touches them. The left piece of a
 * pair handles the contact, switches the catcher off and makes its twin break at the player's
 * leftCollider. A wall swaps its mesh for fragments and sheds those near the contact, ice shatters
 * through the root, and a ball becomes a loose physics body. Ice and balls also make the root
 * lower what stands above them. Each catch is reported as a FootTrigger event with the piece's
 * type as its first detail.
 */
#include "minigames/games/climb_roll_run/fesmar/Breakables.h"
#include "engine/math/random.h"

using namespace engine;

DESCRIBE(Fesmar::Piece, Component) { FIELDS(type) }
DESCRIBE(Fesmar::Twin, Fesmar::Piece) { STATE(rightFlag, rightTrans) }
DESCRIBE(Fesmar::Wall, Fesmar::Twin) {
    FIELDS(sliderFlag, boxLength, boxWidth, boxHeight)
    STATE(wallBreak, breakAllFlag)
    METHODS(BreakAll)
}
DESCRIBE(Fesmar::Ice, Fesmar::Twin) {}
DESCRIBE(Fesmar::Ball, Fesmar::Twin) { METHODS(RemoveSelf) }

namespace Fesmar {

// Both ends are included: the integer range stops short of its upper bound, hence the + 1. Roll(2,
// 4) gives 2, 3 or 4.
float Roll(int least, int most) { return float(Random::Range(least, most + 1)); }

void Piece::Report(List<Value> details) const {
    details.Insert(0, type);
    EventMgr::ExecuteEvent("FootTrigger", details);
}

// ---- pairs ---------------------------------------------------------------------------------------------------------------------

void Twin::Start() {
    // The side is decided by world x, and a piece at exactly 0 counts as left. The twin is looked
    // up once, before breaking starts to move pieces.
    rightFlag = transform->position().x > 0;
    if (!rightFlag) rightTrans = Root()->GetRightTransform(transform);
}

void Twin::BreakTwin() {
    if (auto twin = rightTrans ? rightTrans->GetComponent<Twin>() : nullptr) twin->BreakRight();
}

void Twin::BreakRight() {
    auto catcher = Root()->player->GetComponent<Player>()->leftCollider;
    catcher->enabled(false);
    BreakUnder(catcher);
}

Vector3 Twin::Away(Ref<Collider> catcher, Vector3 towards) const {
    return (towards - catcher->ClosestPoint(transform->position())).normalized();
}

// ---- walls ---------------------------------------------------------------------------------------------------------------------

void Wall::OnTriggerEnter(Ref<Collider> other) {
    if (!Caught(other) || !Root()->_startFlag) return;
    // The catcher is switched off slightly later, so it is still enabled when BreakUnder measures
    // the contact below.
    DelayTest(0.0005f, [other] { other->enabled(false); });
    Play(SoundType::Wall, transform);
    BreakTwin();
    Report();
    if (sliderFlag) {
        LogInfo("滑动墙******");
        EventMgr::ExecuteEvent("SliderTrigger", {transform->parent()});
    }
    // After BreakAll the fragments are already falling, so none are picked out again.
    if (!breakAllFlag) BreakUnder(other);
}

void Wall::BreakUnder(Ref<Collider> catcher) { WallBreak(catcher->transform->position(), Away(catcher, Root()->player->position())); }

// Must run once per wall, which callers ensure by testing wallBreak: child 0 is the whole mesh
// only until it is destroyed here.
void Wall::InitBreakWall() {
    auto whole = transform->child(0);
    bool left = transform->parent()->localEulerAngles().y == 180 || whole->position().x < 0;
    wallBreak = Instantiate(Root()->wallBreakPrefab, whole->position(), {}, transform);
    wallBreak->transform->localEulerAngles({0, left ? -90.f : 90.f, 0});
    for (auto& fragment : wallBreak->GetComponentsInChildren<Renderer>())
        fragment->sharedMaterial(whole->GetComponent<Renderer>()->sharedMaterial());
    Destroy(whole->object);
}

void Wall::WallBreak(Vector3 pos, Vector3 direction) {
    if (!wallBreak) InitBreakWall();
    for (auto& fragment : Physics::OverlapBox(pos, {boxLength, boxWidth, boxHeight})) {
        auto group = fragment->transform->parent();
        // Fragments are recognised by depth, as grandchildren of wallBreak. Moving one to the
        // wall's parent takes it out of this test, so a later contact does not launch it twice.
        if (!group || group->parent() != wallBreak->transform) continue;
        fragment->transform->SetParent(transform->parent());
        fragment->object->layer = DebrisLayer;
        // About half the fragments leave at once; the others wait 0 to 0.19 seconds, so a second
        // roll of 7 means 0.07.
        BreakOne(fragment->object, direction, Roll(1, 99) >= 50 ? Roll(0, 19) * 0.01f : 0);
    }
}

void Wall::BreakOne(Ref<SceneObject> fragment, Vector3 direction, float delay) {
    DelayTest(delay, [=, this] {
        auto body = fragment->NeedComponent<RigidBody>();
        body->AddForce(direction * (Roll(1, 24) * 0.1f), ForceMode::Impulse);
        body->AddTorque(direction * Roll(1, 39), ForceMode::Impulse);
        DelayRemoveBreak(DebrisLife, fragment);
    });
}

void Wall::BreakAll() {
    if (std::exchange(breakAllFlag, true)) return;
    if (!wallBreak) InitBreakWall();
    auto Toss = [this](Ref<SceneObject> fragment) {
        fragment->layer = DebrisLayer;
        fragment->NeedComponent<RigidBody>()->AddForce(Vector3::up * (Roll(2, 14) * 0.1f), ForceMode::Impulse);
        DelayRemoveBreak(DebrisLife, fragment);
    };
    for (auto& group : wallBreak->transform->children()) {
        // A group without children is itself a fragment; it gets a collider here, and the inner
        // loop then finds nothing.
        if (group->childCount() == 0) Toss(group->object->NeedComponent<BoxCollider>()->object);
        for (auto& fragment : group->children()) Toss(fragment->object);
    }
}

// ---- ice and balls -------------------------------------------------------------------------------------------------------------

void Ice::Start() {
    Twin::Start();
    Instantiate(Root()->iceEffect, transform)->transform->localPosition({});
}

void Ice::OnTriggerEnter(Ref<Collider> other) {
    if (!Caught(other)) return;
    other->enabled(false);
    BreakTwin();
    // Only pieces strictly above this height drop, so this one stays put. The twin has already
    // left its wall through BreakTwin, so a slightly greater height does not make it drop either.
    Root()->MoveDown(transform->position().y);
    BreakUnder(other);
    Report();
}

void Ice::IceBreak(Vector3 pos) {
    Root()->IceBreak(pos);
    // Leaving the wall takes the piece out of the wall's children at once, without waiting for the
    // destruction.
    LeaveWall();
    Destroy(object);
}

void Ball::Start() {
    Twin::Start();
    transform->localScale(Vector3::one);
    auto look = Instantiate(Root()->ballPrefab, transform)->transform;
    look->localScale(Vector3::one * 0.8f);
    look->localPosition({});
}

void Ball::OnTriggerEnter(Ref<Collider> other) {
    if (!Caught(other)) return;
    LogInfo("碰撞  球球球");
    Play(SoundType::Ball, transform);
    other->enabled(false);
    BreakTwin();
    Root()->MoveDown(transform->position().y);
    BallFly(Away(other, other->transform->position()));
    Report();
}

void Ball::BallFly(Vector3 direction) {
    auto body = object->NeedComponent<RigidBody>();
    Destroy(GetComponent<BoxCollider>());
    object->AddComponent<SphereCollider>();
    body->AddForce(direction * Roll(2, 9), ForceMode::Impulse);
    body->AddForce(Vector3::forward * Roll(-2, 1), ForceMode::Impulse);
    // Off the wall, the ball is no longer among the pieces that MoveDown tweens while physics is
    // moving it.
    LeaveWall();
    object->layer = DebrisLayer;
    CallLater("RemoveSelf", 4);
}

}
