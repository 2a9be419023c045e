#include "minigames/games/app_shell_b/vombril/Weapons.h"
#include "engine/animation/tween.h"
#include "engine/draw/renderer.h"
#include "minigames/games/app_shell_b/vombril/BattleMgr.h"
#include "minigames/games/app_shell_b/vombril/EnemyMgr.h"
#include "minigames/games/app_shell_b/vombril/PlayerMgr.h"

DESCRIBE(VombrilEnter::ColliderSize, engine::Component) {
    FIELDS(centerPos, sizePos, EnemyWeaponType, isCanReach, isConnect)
    STATE(isBreak)
    METHODS(SetBreak, Rotate)
}
DESCRIBE(VombrilEnter::ColliderProxy, engine::Component) {
    FIELDS(isPlayer)
    STATE(ColliderStay, BreakWeapon, BreackAction)
}
DESCRIBE(VombrilEnter::WeaponProxy, engine::Component) { FIELDS(colliderProxy, weaponGO) }
DESCRIBE(VombrilEnter::TriggerWeapon, engine::Component) {
    FIELDS(rootTR)
    STATE(TriggerEnter)
}
DESCRIBE(VombrilEnter::BossCollider, engine::Component) { STATE(playerEnter) }
DESCRIBE(VombrilEnter::BossWeaponProxy, engine::Component) {
    FIELDS(weaponList)
    STATE(playerEnter)
}
DESCRIBE(VombrilEnter::ColliderCheck, engine::Component) { STATE(colliderEvent) }
DESCRIBE(VombrilEnter::WallColliderTool, engine::Component) {
    METHODS(Hide, AddRB)
    OVERLOAD(Show, void())
}

namespace VombrilEnter {

void LetPass(const Ref<Collider>& own, const List<Ref<Collider>>& others) {
    for (auto& other : others)
        if (own && other) Physics::IgnoreCollision(own, other);
}
void PutOn(const char* layer, const Component& root) {
    for (auto& part : root.GetComponentsInChildren<Transform>(true)) part->object->layer = LayerByName(layer);
}

// ---- the model -------------------------------------------------------------------------------------------------------------------

void ColliderSize::Awake() {
    if (const auto holder = isConnect ? nullptr : transform->parent()->GetComponent<ColliderProxy>()) holder->Release();
}
List<Ref<Transform>> ColliderSize::GetBulletPos() const {
    List<Ref<Transform>> muzzles;
    for (auto& child : transform->children())
        if (child->name().find("BulletPos") != std::string::npos) muzzles.Add(child);
    return muzzles;
}
Routine ColliderSize::BreakSoon() {
    co_await Seconds(0.75f);
    isBreak = true;
}
void ColliderSize::Rotate(Vector3 target) {
    const Vector3 way = target - transform->position();
    Tweens::RotateTo(transform, Quaternion::LookRotation({way.x, 0, way.z}), 0.5f);
}

// ---- the holder ------------------------------------------------------------------------------------------------------------------

void ColliderProxy::Awake() {
    fixedJoint = GetComponent<FixedJoint>();
    boxCollider = GetComponent<BoxCollider>();
    localRotation = transform->localRotation();
    localPos = transform->localPosition();
    for (auto& child : transform->children())
        if (const auto model = child->GetComponent<ColliderSize>()) {
            child->object->SetActive(false);
            colliderSizeList.Add(model);
        }
}
void ColliderProxy::OnEnable() {
    if (isPlayer) {
        if (const auto fighter = PlayerMgr::Instance()->view) {
            LetPass(boxCollider, fighter->colliderList);
            for (auto& model : colliderSizeList) LetPass(model->GetComponent<Collider>(), fighter->colliderList);
        }
    } else
        for (auto& enemy : EnemyMgr::Instance()->Hittable()) LetPass(boxCollider, enemy->colliderList);
    transform->localPosition(localPos);
    transform->localRotation(localRotation);
    shell.RegisterMsg(SendType::GameBattleStart, this, &ColliderProxy::OnGameBattleStart);
}
void ColliderProxy::OnDisable() {
    Limit(999999, false);
    shell.UnregisterAll(this);
}
void ColliderProxy::OnGameBattleStart() { Limit(isPlayer ? 5000 : 850, true); }
void ColliderProxy::Limit(float strength, bool collides) {
    if (!fixedJoint) return;
    fixedJoint->breakForce(strength);
    fixedJoint->breakTorque(strength);
    fixedJoint->enableCollision(collides);
}
void ColliderProxy::Update() {
    if (transform->position().y <= -5) object->SetActive(false);
}
void ColliderProxy::OnCollisionStay(const Collision& c) {
    if (isCollider && c.object->tag == HITTABLE && BattleMgr::Instance()->state != BattleState::Wait) ColliderStay.Try(c);
}
void ColliderProxy::OnJointBreak(float) {
    BreakWeapon.Try();
    if (curColliderSize) Break();
}

void ColliderProxy::SetWeapon(EnemyWeaponType type) {
    for (auto& model : colliderSizeList) {
        if (model->EnemyWeaponType == type) curColliderSize = model;
        else model->object->SetActive(false);
    }
    if (!curColliderSize) return;
    isCollider = curColliderSize->isCanReach;
    curColliderSize->object->SetActive(true);
    if (boxCollider) {
        boxCollider->center(curColliderSize->centerPos);
        boxCollider->size(curColliderSize->sizePos);
    }
    if (const auto own = curColliderSize->GetComponent<BoxCollider>()) own->enabled(curColliderSize->sizePos == Vector3());
}

void ColliderProxy::Break() {
    if (std::exchange(isBreak, true)) return;
    if (boxCollider) boxCollider->enabled(false);
    if (const auto model = curColliderSize) {
        model->SetBreak();
        model->transform->SetParent(EnemyMgr::Instance()->WeaponRoot);
        model->transform->localScale(Vector3::one);
        PutOn("Default", *model);  // a skill may have hidden it
        model->object->NeedComponent<RigidBody>();
        if (const auto own = model->GetComponent<BoxCollider>()) own->enabled(true);
    }
    BreackAction.Try();
    object->SetActive(false);
}
void ColliderProxy::EnmeyDeath() {
    Break();
    Release();
}
void ColliderProxy::Release() {
    if (fixedJoint) DestroyNow(std::exchange(fixedJoint, nullptr));
}

// ---- who hears of weapons --------------------------------------------------------------------------------------------------------

void TriggerWeapon::Awake() {
    if (!rootTR) return LogError("Root TR is null!");
    LetPass(GetComponent<Collider>(), rootTR->GetComponentsInChildren<Collider>(true));
}
void TriggerWeapon::OnTriggerEnter(Ref<Collider> other) {
    const auto weapon = other->GetComponent<ColliderSize>();
    if (weapon && weapon->isBreak) TriggerEnter.Try(weapon->object);
}

void BossWeaponProxy::Awake() {
    for (auto& weapon : weaponList) weapon->GetComponent<BossCollider>()->playerEnter = {this, &BossWeaponProxy::Tell};
}

void WallColliderTool::Show(bool shown) {
    for (auto& renderer : GetComponentsInChildren<MeshRenderer>()) renderer->enabled(shown);
}
void WallColliderTool::AddRB() {
    for (auto& renderer : GetComponentsInChildren<MeshRenderer>(true)) renderer->object->NeedComponent<RigidBody>()->isKinematic(true);
}

}
