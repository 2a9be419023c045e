/*
 * Bends fighters' limbs and turns a touch between two camps into a death. Each solve is bracketed
 * by two callbacks: the stored offsets go in before it, and the resulting bone positions are read
 * after it, so what callers get is the outcome of the last solve. A trigger contact picks a
 * winner, marks the loser dead, announces the hit, and leaves a push that the loser's own fixed
 * steps spend. When a wait is announced, both fighters' limb controllers are passed on to whoever
 * shows the handles.
 */
#include "minigames/games/grow_fight_demolish/ulvatra/Character.h"
#include "engine/physics/ragdoll.h"
#include "minigames/games/grow_fight_demolish/ulvatra/UlvatraEnter.h"

using namespace engine;

DESCRIBE(Ulvatra::IKController, Component) {
    FIELDS(ik, avaiableIKList, delayFixTransforms)
    METHODS(GetIKPosition, SetIKPosition, Recover)
}
DESCRIBE(Ulvatra::CharacterCamp) { VALUES(Player, Enemy) }
DESCRIBE(Ulvatra::Character, Component) {
    FIELDS(camp, playerColor, enemyColor, deathColor, renderers, forcedTime)
    STATE(dead)
    VIEWS(ikCtrl)
    METHODS(Hit, OnDead, AddForce, ResetColor)
}
DESCRIBE(Ulvatra::HitBox, Component) {}
DESCRIBE(Ulvatra::CharacterColliderController, Component) { FIELDS(delayEnable, colliderList) }
DESCRIBE(Ulvatra::PlayerController, Component) { FIELDS(ikCtrl) }

namespace Ulvatra {

constexpr float KnockBack = 20;  // the first step's impulse

// ---- limbs ---------------------------------------------------------------------------------------------------------------------

void IKController::Start() {
    if (!ik) ik = GetComponent<FullBodySolver>();
    if (!Require(*this, bool(ik), "full-body IK component")) return;
    ik->onPreUpdate.Add({this, &IKController::OnIKModifyOffset});
    ik->onPostUpdate.Add({this, &IKController::OnPostUpdate});
    // The nodes are built once, so a kind added to the list after Start gets no offset and no
    // position.
    for (auto kind : avaiableIKList) mIKNodeList.Add({kind, {}, {}, {}});
    StartRoutine(ReleaseTransforms());
}

Routine IKController::ReleaseTransforms() {
    co_await Seconds(delayFixTransforms);
    ik->fixTransforms = false;
}

void IKController::OnDestroy() {
    if (!ik) return;
    ik->onPreUpdate.Remove({this, &IKController::OnIKModifyOffset});
    ik->onPostUpdate.Remove({this, &IKController::OnPostUpdate});
}

IKController::IKNode* IKController::Node(EffectorKind ikName) {
    auto found = std::ranges::find(mIKNodeList, ikName, &IKNode::ikName);
    return found == mIKNodeList.end() ? nullptr : &*found;
}

// The position dates from the last solve. A kind without a node yields the origin rather than an
// error.
Vector3 IKController::GetIKPosition(EffectorKind ikName) {
    auto* node = Node(ikName);
    return node ? node->position : Vector3::zero;
}

// From the animated bone: measured from the bent one, each call would undo the one before.
void IKController::SetIKPosition(EffectorKind ikName, Vector3 position) {
    // With the animated bone at y 1.0 and a wish of 1.5 the offset is 0.5; once the animation
    // lifts the bone to 1.2, the same offset aims at 1.7.
    if (auto* node = Node(ikName)) node->offset = position - node->animated;
}

void IKController::Recover(float delta) {
    // Calls compound: 0.5 twice leaves a quarter of the offset. The clamp makes a share above 1
    // clear it and a negative one change nothing.
    for (auto& node : mIKNodeList) node.offset *= 1 - Clamp01(delta);
}

void IKController::OnIKModifyOffset() {
    for (auto& node : mIKNodeList) {
        // Noted before the solve bends the bone, because SetIKPosition measures from this value.
        node.animated = ik->Bone(node.ikName)->position();
        ik->AddPositionOffset(node.ikName, node.offset);
    }
}

void IKController::OnPostUpdate() {
    for (auto& node : mIKNodeList) node.position = ik->Bone(node.ikName)->position();
}

// ---- fighters ------------------------------------------------------------------------------------------------------------------

void Character::ResetColor() {
    for (auto& renderer : renderers)
        renderer->material()->color(dead ? deathColor : camp == CharacterCamp::Enemy ? enemyColor : playerColor);
}

void Character::Hit(Ref<Character> target) {
    // Death comes before the announcement: LevelController reads the dead flag in its handler to
    // tell a lost level from a won one.
    target->OnDead();
    Global::Dispatch(EventName::HitCharacter, Ref(this), target);
    Global::Dispatch(EventName::SpawnDeathSound);
}

void Character::OnDead() {
    dead = true;
    if (auto ragdoll = GetComponentInChildren<RagdollController>()) {
        ragdoll->state = RagdollController::State::Dead;
        ragdoll->mode(RagdollController::Mode::Active);
    }
    ResetColor();
}

void Character::AddForce(Ref<RigidBody> rb, Vector3 dir, float force) {
    // There is one push at a time; a new one replaces the old and restarts its clock.
    mForcedBody = rb;
    mForcedDir = dir;
    mForce = force;
    mForcedTimeEscaped = 0;
}

void Character::FixedUpdate() {
    if (!mForcedBody || mForcedTimeEscaped >= forcedTime) return;
    // The fading compounds on the already reduced force. With steps of 0.02 s, 20 is followed by
    // 19.6 and then 18.816. The min keeps the factor from turning negative when forcedTime exceeds
    // one second.
    mForce *= 1 - std::min(mForcedTimeEscaped, 1.f);
    mForcedBody->AddForce(mForcedDir * mForce, ForceMode::Impulse);
    mForcedTimeEscaped += Time::fixedStep();
}

void HitBox::OnTriggerEnter(Ref<Collider> other) {
    auto winner = GetComponentInParent<Character>(), loser = other->GetComponentInParent<Character>();
    // Once either is dead the contact counts for nothing, so when both limbs report the same touch
    // only the first report kills.
    if (!winner || !loser || winner->dead || loser->dead || winner->camp == loser->camp) return;
    auto body = other->attachedBody();
    // Here a player's limb reports touching an enemy's striking limb. The roles are swapped, so
    // the result is the same whichever side reports first, and the body to push becomes this
    // limb's own.
    if (loser->camp == CharacterCamp::Enemy && other->GetComponent<HitBox>()) {
        std::swap(winner, loser);
        body = GetComponent<Collider>()->attachedBody();
    }
    winner->Hit(loser);
    if (!loser) return;  // the host has closed the level
    // The push points from winner to loser. It is only stored here; FixedUpdate applies it after
    // Hit has already switched the ragdoll on.
    if (body) loser->AddForce(body, (loser->transform->position() - winner->transform->position()).normalized(), KnockBack);
    Global::Dispatch(EventName::SpawnParticle, other->transform->position());
    Global::Dispatch(EventName::SpawnHitSound);
}

Routine CharacterColliderController::EnableColliders() {
    co_await Seconds(delayEnable);
    for (auto& collider : colliderList) collider->enabled(true);
}

void PlayerController::Awake() {
    if (!ikCtrl) ikCtrl = GetComponent<IKController>();
    Require(*this, bool(ikCtrl), "IKController");
}
void PlayerController::Start() { Global::Listen(true, EventName::WaitForInput, this, &PlayerController::OnWaitForInput); }
void PlayerController::OnDestroy() { Global::Listen(false, EventName::WaitForInput, this, &PlayerController::OnWaitForInput); }
void PlayerController::OnWaitForInput(Ref<Character> target) { Global::Dispatch(EventName::ShowUIInput, ikCtrl, target->ikCtrl()); }

}
