#include "minigames/games/aim_and_shoot/ricochet/Character.h"
#include "engine/animation/tween.h"
#include "minigames/games/aim_and_shoot/ricochet/LevelGameController.h"
#include "minigames/games/aim_and_shoot/ricochet/StruckObject.h"

using namespace engine;

DESCRIBE(Pemoski::BodyCollider2D, Component) { FIELDS(parent) }
DESCRIBE(Pemoski::Character, Component) {
    FIELDS(ragdollRootRd, bodyColliderArray, deadCollider2D, circleCenter, collideMaxVel, forceTime, roleHeight)
    STATE(level, audioSource, animator, ragdollRig, rigid2D, rigidVelocity, isDead, ragdollRds, isDeadTrigger, isDeadForce, deadForce,
          deadPoint, forceTimer)
    METHODS(ActivateRagdoll, CloseContinuousDetect, ApplyDeadForce)
}

namespace Pemoski {

void Character::Awake() {
    level = GetComponentInParent<LevelGameController>();
    audioSource = GetComponent<AudioSource>();
    rigid2D = GetComponent<RigidBody2D>();
    forceTimer = forceTime;
}

void Character::Face(float x, Ref<SceneObject> model) {
    model->transform->localEulerAngles({0, x >= transform->position().x ? 90.f : -90.f, 0});
}

// ---- falling -------------------------------------------------------------------------------------------------------------------

void Character::SwitchOff(Ref<Collider2D> collider) {
    collider->isTrigger(true);
    collider->enabled(false);
}
void Character::SwitchOffBody() {
    rigid2D->velocity({});
    rigid2D->angularVelocity(0);
    rigid2D->simulated(false);
    for (auto& part : bodyColliderArray) SwitchOff(part);
}

void Character::ActivateRagdoll() {
    CallLater("CloseContinuousDetect", RestDelay());
    auto rig = ragdollRig;
    auto limp = [rig](float w) {
        if (rig) rig->pinWeight = rig->muscleWeight = w;
    };
    limp(0.5f);
    ragdollRootRd->AddForceAtPosition(deadForce * 120, deadPoint, ForceMode::Impulse);
    Tweens::Value([rig] { return rig->pinWeight; }, limp, Limpness(), 0.3f, rig).SetEase(Ease::Linear);
    isDeadForce = true;
    WakeRagdollBodies();
}
void Character::WakeRagdollBodies() {
    ragdollRds = ragdollRig->GetComponentsInChildren<RigidBody>();
    for (auto& b : ragdollRds) b->collisionDetectionMode(CollisionDetectionMode::ContinuousDynamic);
}

void Character::ApplyDeadForce(Vector3 force, Vector3 point) {
    ragdollRootRd->AddForceAtPosition(force * (150 * forceTimer / forceTime), point);
}

void Character::FallStep() {
    if (isDead && !isDeadTrigger && ragdollRootRd->velocity().length() <= 0.05f) {
        isDeadTrigger = true;
        for (auto& b : ragdollRds) {
            b->collisionDetectionMode(CollisionDetectionMode::Discrete);
            b->interpolation = false;
        }
        Settled();
    }
    if (!isDeadForce || forceTimer <= 0) return;
    ApplyDeadForce(deadForce, deadPoint);
    forceTimer -= Time::fixedStep();
    if (forceTimer <= 0) ForceSpent();
}

// ---- collisions ----------------------------------------------------------------------------------------------------------------

Vector3 Character::Blow(const Collision2D& c) const { return (Vector2(transform->position()) - c.contacts[0].point).normalized() * 5; }

float Character::CorpseSpeed(const Ref<SceneObject>& other) const {
    if (other->tag != level->deadTag || !other->transform->parent()) return 0;
    auto body = other->transform->parent()->GetComponent<RigidBody>();
    return body ? body->velocity().length() : 0;
}

// Something heavy on its head, however slow.
bool Character::Crushes(const Collision2D& c) const {
    if (!c.body || c.contacts.empty()) return false;
    Vector2 off = c.contacts[0].point - Vector2(transform->position());
    return std::fabs(off.x) < 0.35f && off.y >= roleHeight && c.body->mass() >= 2 * rigid2D->mass();
}

}
