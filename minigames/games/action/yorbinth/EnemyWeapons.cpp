#include "minigames/games/action/yorbinth/EnemyWeapons.h"
#include "engine/math/random.h"
#include "minigames/games/action/yorbinth/EnemyBase.h"
#include "minigames/games/action/yorbinth/PlayerController.h"
#include "minigames/games/action/yorbinth/Props.h"
#include "minigames/games/action/yorbinth/WeaponCtrl.h"
#include "minigames/kits/small/Delays.h"

using namespace engine;

DESCRIBE(Yorbinth::EnemyWeaponBase, Component) {
    FIELDS(canRotate)
    STATE(isThorw, rotateSpeed, rig, _collider, isDestory)
    METHODS(InitWeapon, WeaponAttack)
}
DESCRIBE(Yorbinth::EnemyKnife, Yorbinth::EnemyWeaponBase) {
    FIELDS(headToPlayer)
    STATE(allRigs)
}
DESCRIBE(Yorbinth::EnemyBoomerang, Yorbinth::EnemyWeaponBase) { STATE(allRigs) }
DESCRIBE(Yorbinth::EnemyBomb, Yorbinth::EnemyWeaponBase) {
    FIELDS(Explodeparticle)
    STATE(allRigs)
}
DESCRIBE(Yorbinth::EnemyMissile, Yorbinth::EnemyBomb) {}
DESCRIBE(Yorbinth::EnemySpecialWeapon, Yorbinth::EnemyWeaponBase) {
    FIELDS(hiteffect, upToDir)
    ALIAS(type, kind)
}
DESCRIBE(Yorbinth::EnemySword, Yorbinth::EnemyWeaponBase) { METHODS(SetCollider) }
DESCRIBE(Yorbinth::EnemyShield, Yorbinth::EnemyWeaponBase) { STATE(enemyBase) }

namespace Yorbinth {

void EnemyWeaponBase::Awake() {
    rig = GetComponent<RigidBody>();
    _collider = GetComponent<Collider>();
}
void EnemyWeaponBase::Update() {
    if (isThorw && canRotate && !isDestory) transform->Rotate({0, 0, rotateSpeed * Time::frameTime()}, true);
}

void EnemyWeaponBase::OnCollisionEnter(const Collision& c) {
    const int layer = c.object->layer;
    if (layer == LayerByName("L12")) OnCollidePlayer(c);
    else if (layer == LayerByName("L16")) {
        OnCollideSence(c);
        if (auto prop = c.object->GetComponent<PropBase>()) prop->EnemyTakeEffect();
    } else if (layer == LayerByName("L14") && c.object->GetComponentInParent<WeaponCtrl>()) OnCollidePlayerWeapon(c);
}

void EnemyWeaponBase::WeaponAttack(Vector3, Ref<Transform>) {
    isThorw = true;
    rig->isKinematic(false);
    rig->useGravity(false);
}
void EnemyWeaponBase::Fly(Vector3 velocity) {
    _collider->isTrigger(false);
    rig->isKinematic(false);
    rig->useGravity(false);
    rig->AddForce(velocity, ForceMode::VelocityChange);
}
void EnemyWeaponBase::Stop() {
    isDestory = true;
    isThorw = false;
    _collider->enabled(false);
    rig->isKinematic(true);
    rig->useGravity(false);
}
void EnemyWeaponBase::KillHero(const Collision& c, bool push) const {
    if (auto hero = c.collider->GetComponentInParent<PlayerController>())
        hero->PlayerDead(push ? hero->transform->position() - transform->position() : Vector3());
}

// ---- those that break ------------------------------------------------------------------------------------------------------------

void BreakableWeapon::Awake() {
    EnemyWeaponBase::Awake();
    allRigs = GetComponentsInChildren<RigidBody>(true);
}
void BreakableWeapon::DestroyWeapon() {
    if (isDestory) return;
    Stop();
    transform->child(0)->object->SetActive(false);
    transform->child(1)->object->SetActive(true);
    for (auto& piece : allRigs) {
        if (piece == rig) continue;
        piece->isKinematic(false);
        piece->AddForce(Random::InsideUnitCircle() * 2, ForceMode::VelocityChange);
        Tweens::ScaleTo(piece->transform, 0.1f, 2);
    }
    Broken();
    Destroy(object, 2.2f);
}

void EnemyKnife::WeaponAttack(Vector3 direction, Ref<Transform> target) {
    EnemyWeaponBase::WeaponAttack(direction, target);
    if (headToPlayer) transform->up(direction);
    Fly(direction * 4);
}

void EnemyBoomerang::WeaponAttack(Vector3 direction, Ref<Transform> target) {
    EnemyWeaponBase::WeaponAttack(direction, target);
    Fly({});
    reach_ = 2.5f + 2 * Random::Value();
    way_ = direction * reach_;
    t1 = Tweens::MoveTo(transform, transform->position() + way_, reach_ * 0.5f).SetEase(Ease::Linear);
    kits::DelayExtend::NewDelay(this, reach_, {this, &EnemyBoomerang::Return});
}
void EnemyBoomerang::Return() {
    t2 = Tweens::MoveTo(transform, transform->position() - way_, reach_ * 0.5f).SetEase(Ease::Linear).OnComplete([boomerang = object] {
        DestroyNow(boomerang);
    });
}
void EnemyBoomerang::Broken() {
    StopAllRoutines();
    t1.Kill();
    t2.Kill();
}

void EnemyBomb::WeaponAttack(Vector3 direction, Ref<Transform> target) {
    EnemyWeaponBase::WeaponAttack(direction, target);
    Fly(transform->up() * 6);
}
void EnemyMissile::WeaponAttack(Vector3 direction, Ref<Transform> target) {
    EnemyWeaponBase::WeaponAttack(direction, target);
    Fly(direction * 6);
}
void EnemyBomb::Broken() {
    const Vector3 place = transform->position();
    if (Explodeparticle) Instantiate(Explodeparticle, place, transform->rotation(), transform->parent());
    if (auto hero = HeroNear(place, 1.2f, "L13")) hero->PlayerDead(hero->transform->position() - place);
    if (GameManager::Instance->IsInView(place)) AudioManager::Instance->PlaySound("05bang");
}

// ---- magic -----------------------------------------------------------------------------------------------------------------------

void EnemySpecialWeapon::WeaponAttack(Vector3 direction, Ref<Transform> target) {
    EnemyWeaponBase::WeaponAttack(direction, target);
    if (upToDir) transform->up(direction);
    target_ = target;
    if (kind == 1 && target) kits::DelayExtend::NewDelay(this, 1, {this, &EnemySpecialWeapon::FireAtTarget});
    else Fly(direction * 5);
}
void EnemySpecialWeapon::FireAtTarget() {
    if (target_) Fly((target_->position() - transform->position()).normalized() * 3);
}

void EnemySpecialWeapon::OnCollidePlayer(const Collision& c) {
    DestroyWeapon();
    KillHero(c);
}
void EnemySpecialWeapon::DestroyWeapon() {
    if (isDestory) return;
    Stop();
    if (hiteffect) Instantiate(hiteffect, transform->position(), transform->rotation(), transform->parent());
    if (kind != 1) return Destroy(object);
    Tweens::ScaleTo(transform, 0.1f, 2);
    Destroy(object, 2.2f);
}

// ---- held ------------------------------------------------------------------------------------------------------------------------

void EnemyShield::Awake() {
    EnemyWeaponBase::Awake();
    enemyBase = GetComponentInParent<EnemyBase>();
}
void EnemyShield::OnCollidePlayer(const Collision& c) {
    if (!enemyBase || !enemyBase->isDead) KillHero(c, false);
}

}
