#include "minigames/games/app_shell_b/vombril/Traps.h"

DESCRIBE(VombrilEnter::ITrap, engine::Component) { METHODS(TrapStart, TrapEnd) }
DESCRIBE(VombrilEnter::BobTrap, VombrilEnter::ITrap) {}
DESCRIBE(VombrilEnter::TrapColliderProxy, engine::Component) { STATE(collierEnter) }
DESCRIBE(VombrilEnter::HammerTrap, VombrilEnter::ITrap) {}
DESCRIBE(VombrilEnter::StabTrap, VombrilEnter::ITrap) {}
DESCRIBE(VombrilEnter::TrapBulletProxy, engine::Component) {}
DESCRIBE(VombrilEnter::CannonTrap, VombrilEnter::ITrap) {}
DESCRIBE(VombrilEnter::TrapButton, engine::Component) {
    FIELDS(trapProxy)
    STATE(Stay)
}
DESCRIBE(VombrilEnter::BoxProxy, engine::Component) {}

namespace VombrilEnter {

// ---- traps -----------------------------------------------------------------------------------------------------------------------

void ITrap::Trigger(const char* name) const { GetComponent<Animator>()->SetTrigger(name); }
void ITrap::Strike(const Collision& c, Vector3 point, float force) const {
    if (c.object->tag == HITTABLE && IsOn(c.object, ENEMY_LAYER)) shell.SendMsg(SendType::PlayerTrapATK, c.object, point, DAMAGE, force);
}

void BobTrap::TrapStart() {
    if (!std::exchange(isStart, true)) Trigger("Start");
}
void BobTrap::OnCollisionEnter(const Collision& c) { Strike(c, transform->Find("point")->position(), 10); }

void HammerTrap::Awake() {
    transform->Find("Object001 (1)")->GetComponent<TrapColliderProxy>()->collierEnter.Add({this, &HammerTrap::OnHit});
}
void HammerTrap::TrapStart() {
    if (!std::exchange(isStart, true)) Trigger("Start");
}
void HammerTrap::OnHit(const Collision& c) { Strike(c, transform->Find("Point")->position(), 6.5f); }

void StabTrap::TrapStart() {
    if (!std::exchange(isStart, true)) Trigger("Start");
}
void StabTrap::TrapEnd() {
    if (std::exchange(isStart, false)) Trigger("Idle");
}

void CannonTrap::TrapStart() {
    for (auto& muzzle : GetComponentsInChildren<TrapBulletProxy>())
        shell.SendMsg(SendType::CreateTrapCannonBullet, BulletType::Cannon, muzzle->transform, DAMAGE);
}

// ---- the button ------------------------------------------------------------------------------------------------------------------

void TrapButton::OnTriggerEnter(Ref<Collider> other) {
    if (!IsOn(other->object, PLAYER_LAYER)) return;
    if (!partList.Contains(other->object)) partList.Add(other->object);
    if (!Stay) Press(true);
}
void TrapButton::OnTriggerExit(Ref<Collider> other) {
    if (!IsOn(other->object, PLAYER_LAYER)) return;
    partList.Remove(other->object);
    if (partList.empty()) Press(false);
}
void TrapButton::Press(bool down) {
    Stay = down;
    GetComponent<Animator>()->SetTrigger(down ? "Down" : "Up");
    if (!trapProxy) return LogError("trapProxy is null!");
    if (down) trapProxy->TrapStart();
    else trapProxy->TrapEnd();
}

// ---- boxes -----------------------------------------------------------------------------------------------------------------------

void BoxProxy::FixedUpdate() {
    if (transform->position().y <= -1) object->SetActive(false);
}
void BoxProxy::OnCollisionEnter(const Collision& c) {
    const auto& tag = c.object->tag;
    const auto parent = c.transform->parent();
    if (!IsOn(c.object, PLAYER_LAYER) || (tag != "Player" && tag != HITTABLE && tag != "Skill")) return;
    if (parent && parent->name().find("cannon") != std::string::npos) return;
    GetComponent<RigidBody>()->AddForce(Way(c.transform, transform) * 50, ForceMode::Impulse);
    StartRoutine(Vanish());
}
Routine BoxProxy::Vanish() {
    co_await Seconds(2);
    shell.particles.CreateParticle(ParticleType::Smoke, transform->position());
    object->SetActive(false);
}

}
