/*
 * Makes obstacles and helpers react when the structure touches them. Each piece subscribes to its
 * collider events in Start, and the callback looks for the point, bar or ground behind the
 * collider that came in. The single-use props share one callback, which runs Use once and then
 * switches the prop off; the others stay in the scene. Effects on the whole structure or on the
 * level go through CurrentPlayer and CurrentLevel, looked up at the moment of contact.
 */
#include "minigames/games/component_games/voremulvo/Props.h"
#include "engine/draw/particles.h"
#include "engine/math/usable.h"
#include "minigames/games/component_games/voremulvo/Level.h"
#include "minigames/games/component_games/voremulvo/LittleMan.h"

DESCRIBE(DezoroRevo::VoRemulvo::VoRemulvoPropBase, trelm::TrelmMono) {
    FIELDS(trigger)
    STATE(isUsed)
}
DESCRIBE(DezoroRevo::VoRemulvo::VoRemulvoPropAddPoint, DezoroRevo::VoRemulvo::VoRemulvoPropBase) { FIELDS(num) }
DESCRIBE(DezoroRevo::VoRemulvo::VoRemulvoPropBomb, DezoroRevo::VoRemulvo::VoRemulvoPropBase) {
    FIELDS(range)
    METHODS(Boom)
}
DESCRIBE(DezoroRevo::VoRemulvo::VoRemulvoPropLaunchPoint, DezoroRevo::VoRemulvo::VoRemulvoPropBase) {
    FIELDS(colorPoint, num, speed)
    METHODS(LaunchPoint)
}
DESCRIBE(DezoroRevo::VoRemulvo::VoRemulvoPropLightning, DezoroRevo::VoRemulvo::VoRemulvoPropBase) { METHODS(Lightning) }
DESCRIBE(DezoroRevo::VoRemulvo::VoRemulvoFinishLine, DezoroRevo::VoRemulvo::VoRemulvoPropBase) {}
DESCRIBE(DezoroRevo::VoRemulvo::VoRemulvoBalloon, trelm::TrelmMono) { FIELDS(trigger2d, force) }
DESCRIBE(DezoroRevo::VoRemulvo::VoRemulvoSticky, trelm::TrelmMono) {
    FIELDS(collider)
    METHODS(StickyPoint)
}
DESCRIBE(DezoroRevo::VoRemulvo::VoRemulvoColorPoint, trelm::TrelmMono) { FIELDS(trigger) }
DESCRIBE(DezoroRevo::VoRemulvo::VoRemulvoWindArea, trelm::TrelmMono) {
    FIELDS(trigger, trigger1, forceDir, force)
    STATE(listPoint)
}
DESCRIBE(DezoroRevo::VoRemulvo::VoRemulvoFireArea, trelm::TrelmMono) {
    FIELDS(trigger, fireTime)
    METHODS(BurnNode, JudgeGame)
}

namespace DezoroRevo::VoRemulvo {

// ---- props that are used up ------------------------------------------------------------------------------------------------------

void VoRemulvoPropBase::Start() { trigger->onTriggerEnter.Add({this, &VoRemulvoPropBase::OnPropTriggerEnter}); }

void VoRemulvoPropBase::OnPropTriggerEnter(Ref<Collider2D> other) {
    const auto point = takesParts() ? other->GetComponentInParent<VoRemulvoPoint>() : other->GetComponent<VoRemulvoPoint>();
    const auto bar = takesParts() ? other->GetComponentInParent<VoRemulvoLine>() : other->GetComponent<VoRemulvoLine>();
    // Only a bar or a point of type Normal sets a prop off; a Finish or Prop point leaves it
    // unused.
    if ((!point && !bar) || (point && point->type != EPointType::Normal)) return;
    // The flag is raised before Use runs, so a second contact, even one that comes while Use is
    // working, cannot run it again.
    if (!std::exchange(isUsed, true)) Use(point, bar);
    object->SetActive(false);
}

// Several colliders may belong to one ground, so ground that is already inactive is passed over,
// as are colliders with no ground above them.
static void DestroyGround(const List<Ref<Collider2D>>& colliders) {
    for (auto& collider : colliders)
        if (auto ground = collider ? collider->GetComponentInParent<VoRemulvoGround>() : nullptr; ground && ground->object->active())
            ground->BeDestory();
}

void VoRemulvoPropAddPoint::Use(const Ref<VoRemulvoPoint>&, const Ref<VoRemulvoLine>&) {
    const auto player = CurrentPlayer();
    player->AddPointToBox(num);
    player->pointBox->GetComponent<VoRemulvoPointBox>()->StopeWarning();
    // New balls are of no use while the input manager is off, so the refill switches it on as
    // well.
    GetMgr<VoRemulvoInputMgr>()->enabled(true);
    PlayEffect("05_chupeng", 5, transform->position());
}

void VoRemulvoPropBomb::Boom() {
    DestroyGround(Physics2D::OverlapCircleAll(transform->position(), range));
    PlaySound("BombBoom", 3);
    PlayPreset(*this, HapticType::SoftImpact);
    PlayEffect("04_baozha", 5, transform->position());
    // The ground goes at once, but the structure is fixed 0.1 seconds later, by a routine that
    // runs on the player and not on this prop, which is about to be switched off.
    CurrentPlayer()->FixAllNode(0.1f);
}

void VoRemulvoPropLaunchPoint::LaunchPoint() {
    PlayPreset(*this, HapticType::SoftImpact);
    PlayEffect("07_tanshecaidai", 5, transform->position());
    const auto pointPool = CurrentPlayer()->pointPool;
    for (int i = 0; i < Bounded(num, 1000); ++i) {
        // Normalizing gives the points different headings but one speed: x 0.3 and y 0.4 become
        // 0.6 and 0.8, and at speed 5 the velocity is (3, 4).
        const float x = Random::Range(-1.f, 1.f), y = Random::Range(-1.f, 1.f);
        // The points go into the pool that holds the structure, not under the prop, which is
        // switched off once Use returns.
        Instantiate(colorPoint, transform->position(), {}, pointPool)
            ->GetComponent<RigidBody2D>()
            ->velocity(Vector2(x, y).normalized() * speed);
    }
}

void VoRemulvoPropLightning::Use(const Ref<VoRemulvoPoint>& point, const Ref<VoRemulvoLine>& bar) {
    // The base class lets a contact through only with a point or a bar, so without a point there
    // is a bar, and its end point is passed on.
    Lightning(point ? point : bar->m_endPoint);
}

void VoRemulvoPropLightning::Lightning(Ref<VoRemulvoPoint> point) {
    // The band is centred on the prop and not turned with it: it reaches 5 to each side and 0.75
    // up and down.
    DestroyGround(Physics2D::OverlapBoxAll(transform->position(), {10, 1.5f}, 0));
    CurrentPlayer()->FixAllNode(0.1f);
    CurrentPlayer()->AutomaticBuildProp(point);
}

// Crossing the line fixes the structure and celebrates, but does not end the level here.
void VoRemulvoFinishLine::Use(const Ref<VoRemulvoPoint>&, const Ref<VoRemulvoLine>&) {
    CurrentPlayer()->FixAllNode(0.1f);
    PlaySound("Arrived", 3);
    PlayPreset(*this, HapticType::SoftImpact);
    PlayEffect("06_caidai", 5, transform->position());
}

// ---- props that stay -------------------------------------------------------------------------------------------------------------

void VoRemulvoBalloon::Start() { trigger2d->onTriggerEnter.Add({this, &VoRemulvoBalloon::OnPropCollideEnter}); }

void VoRemulvoBalloon::OnPropCollideEnter(Ref<Collider2D> other) {
    // The touching object itself must carry the bar; points and child colliders are ignored.
    if (!other->GetComponent<VoRemulvoLine>()) return;
    const auto body = GetComponent<RigidBody2D>();
    body->bodyType(BodyType2D::Dynamic);
    // A negative scale turns gravity round, so at -40 the balloon is driven upwards.
    body->gravityScale(force);
}

void VoRemulvoSticky::Start() { collider->onCollideEnter.Add({this, &VoRemulvoSticky::OnPropCollideEnter}); }

void VoRemulvoSticky::OnPropCollideEnter(const Collision2D& collision) {
    if (auto point = collision.collider->GetComponent<VoRemulvoPoint>()) StickyPoint(point);
}

// The point's isFixed is left alone, so a later OnFixed still runs in full. Until then the static
// body holds against the pushes of its bars.
void VoRemulvoSticky::StickyPoint(Ref<VoRemulvoPoint> point) {
    point->SetBlack();
    point->rig2D->bodyType(BodyType2D::Static);
}

void VoRemulvoColorPoint::Start() {
    trigger->onTriggerEnter.Add({this, &VoRemulvoColorPoint::OnPropTriggerEnter});
    GetComponent<VoRemulvoPoint>()->isActive = false;
    StartRoutine(HideUnlessSettled());
}

void VoRemulvoColorPoint::OnPropTriggerEnter(Ref<Collider2D> other) {
    if (!other->GetComponentInParent<VoRemulvoGround>()) return;
    const auto body = GetComponent<RigidBody2D>();
    // HideUnlessSettled judges by speed alone, so the point has to be stopped here to stay
    // visible.
    body->velocity({});
    body->bodyType(BodyType2D::Static);
    GetComponent<VoRemulvoPoint>()->isActive = true;
}

// A point still moving after five seconds is hidden. One that lies still without having touched
// ground stays visible, but is not made active here.
Routine VoRemulvoColorPoint::HideUnlessSettled() {
    co_await Seconds(5);
    if (GetComponent<RigidBody2D>()->velocity().length() > 0.01f) object->SetActive(false);
}

// ---- wind and fire ---------------------------------------------------------------------------------------------------------------

void VoRemulvoWindArea::Start() {
    trigger->onTriggerEnter.Add({this, &VoRemulvoWindArea::OnNodeTriggerEnter});
    // Leaving is reported by a component of its own; without it a point would be pushed on after
    // it left the area.
    trigger1->onTriggerExit.Add({this, &VoRemulvoWindArea::OnNodeTriggerExit});
}

void VoRemulvoWindArea::OnNodeTriggerEnter(Ref<Collider2D> other) {
    if (auto point = other->GetComponentInParent<VoRemulvoPoint>()) listPoint.Add(point);
}
void VoRemulvoWindArea::OnNodeTriggerExit(Ref<Collider2D> other) { listPoint.Remove(other->GetComponentInParent<VoRemulvoPoint>()); }

// In the physics steps: it blows alike at any frame rate.
void VoRemulvoWindArea::FixedUpdate() {
    // A listed point may be gone by now, hence the check. The length of forceDir counts too: (1,
    // 0) with force 10 pushes with 10, (2, 0) would push with 20.
    for (auto& point : listPoint)
        if (point) point->rig2D->AddForce(forceDir * force);
}

void VoRemulvoFireArea::Start() { trigger->onTriggerEnter.Add({this, &VoRemulvoFireArea::OnNodeTriggerEnter}); }

void VoRemulvoFireArea::OnNodeTriggerEnter(Ref<Collider2D> other) {
    if (auto point = other->GetComponentInParent<VoRemulvoPoint>()) BurnNode(point);
}

// Takes the points within reach and all their bars, even bars that stretch out of the circle.
// Points at the far ends of those bars are not burnt by this call.
void VoRemulvoFireArea::BurnNode(Ref<VoRemulvoPoint> firePoint) {
    constexpr float Reach = 3;
    for (auto& collider : Physics2D::OverlapCircleAll(firePoint->transform->position(), Reach)) {
        const auto point = collider->GetComponent<VoRemulvoPoint>();
        if (!point) continue;
        // The point is inactive from now on, though it stays in the scene until fireTime has
        // passed.
        point->isActive = false;
        StartRoutine(BurnPoint(point));
        for (auto& bar : point->listConLines) {
            if (auto flames = PlayEffect("10_ranshao", fireTime, bar->middle())) flames->transform->SetParent(bar->transform);
            StartRoutine(BurnBar(bar));
        }
    }
}

Routine VoRemulvoFireArea::BurnPoint(Ref<VoRemulvoPoint> point) {
    co_await Seconds(fireTime);
    if (!point) co_return;
    point->object->SetActive(false);  // and who stands on it
    JudgeGame();
}

Routine VoRemulvoFireArea::BurnBar(Ref<VoRemulvoLine> bar) {
    co_await Seconds(fireTime);
    // A bar between two burning points gets a routine from each end; the second finds it switched
    // off and leaves without another burst.
    if (!bar || !bar->object->activeSelf()) co_return;
    PlayEffect("10_ranshao_02baozhasuipian", 3, bar->middle());
    bar->object->SetActive(false);
    JudgeGame();
}

// Asked after each burnt point or bar, so the loss comes as soon as the level counts no figure.
void VoRemulvoFireArea::JudgeGame() {
    const auto level = CurrentLevel();
    if (level->IsNobodyLeft()) level->GameFail();
}

}
