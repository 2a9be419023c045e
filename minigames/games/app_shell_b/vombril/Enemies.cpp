/*
 * Makes enemies out of the fighter's figure: they approach a target, strike or shoot at it, and
 * die. EnemyMgr calls Init, SetData, SetBlood and SetWeapon in this order, and gives the target
 * once the fighter exists. Shots leave as TryCreateBullet, blows as EnemyATK and a death as
 * EnemyDeath, after which Recycle waits and clears the enemy. The shield bearer, the boss and the
 * cannon replace single steps of this course, and isWeaponBreak switches those that can be
 * disarmed over to fists.
 */
#include "minigames/games/app_shell_b/vombril/Enemies.h"
#include "minigames/games/app_shell_b/vombril/EnemyMgr.h"
#include "minigames/games/app_shell_b/vombril/PlayerMgr.h"
#include "minigames/kits/shell_b/Tools.h"

DESCRIBE(VombrilEnter::EnemyItemView, VombrilEnter::PlayerItemView) {}
DESCRIBE(VombrilEnter::EnemyShieldItemView, VombrilEnter::EnemyItemView) {}
DESCRIBE(VombrilEnter::EnemyBossItemView, VombrilEnter::EnemyItemView) {}
DESCRIBE(VombrilEnter::EnemyCannonItemView, VombrilEnter::EnemyItemView) {}

namespace VombrilEnter {

bool EnemyItemView::MayAct() { return PlayerMgr::Instance()->IsPlayerMove; }

// ---- one with a weapon in its hand -----------------------------------------------------------------------------------------------

void EnemyItemView::Init(Ref<SceneObject> figure) {
    PlayerItemView::Init(figure);
    controller->moveSpeed = 0.5f;
    defaultSpeed = 0;
    resetForceTime = totalAtkTime = 1;
    defaultForce = 80;
    Atk_Mask = PLAYER_LAYER;
}
void EnemyItemView::AddListen() {
    weaponProxy = ItemGO->GetComponent<WeaponProxy>();
    colliderProxy = weaponProxy->colliderProxy;
    // The hands are not bound here either in this case, and the methods below that can run without
    // a proxy test for it.
    if (!colliderProxy) return LogError("ColliderProxy is null!");
    colliderProxy->ColliderStay = {this, &EnemyItemView::OnColliderStayEvent};
    colliderProxy->BreakWeapon = {this, &EnemyItemView::OnBreakWeapon};
    for (auto& hand : {controller->GrabRight, controller->GrabLeft}) hand->ColliderStay = {this, &EnemyItemView::OnColliderStayEvent};
}
void EnemyItemView::SetData(Ref<Transform> place) {
    isWeaponBreak = false;
    PlayerItemView::SetData(place);
    skin.Own();
    skin.material()->color(ToolMgr::HexToColor(AliveColor()));
}
void EnemyItemView::ClearData() {
    IsCanMove = true;
    // Stops a Recycle that is still waiting when a restart clears the enemy early. The handle is
    // emptied in the same step, so it is not stopped twice.
    shell.StopCoroutineEx(std::exchange(CoDelayRecycle, nullptr));
    PlayerItemView::ClearData();
}
void EnemyItemView::SetWeapon(EnemyWeaponType type) {
    weaponType = type;
    // A shooter gets radius 8, one with a hand weapon 1; OnBreakWeapon takes a disarmed shooter
    // down to 1 as well.
    radius = Shoots() ? 8 : 1;
    if (Shoots()) PutWeaponNotDown();
    if (colliderProxy) colliderProxy->SetWeapon(type);
}
void EnemyItemView::OnBreakWeapon() {
    if (Shoots()) {
        // From now on TryPunch uses the fist where it would have fired.
        isWeaponBreak = true;
        radius = 1;
    }
    PutWeaponDown();
}

void EnemyItemView::SetTarget(Ref<Transform> target) {
    PlayerItemView::SetTarget(target);
    // A cannon has no controller, because its Init does not set one.
    if (controller) controller->Rotate(Way(BodyTR, target));
}
void EnemyItemView::Move() {
    constexpr float NEAR = 10, TOO_HIGH = 4, ROOM = 1.5f;
    // A body at height 4 or above, for example one thrown into the air, does not walk.
    if (BodyTR->position().y >= TOO_HIGH || !MayAct()) return;
    if (!IsCanMove && Vector3::Distance(TargetTR->position(), BodyTR->position()) > NEAR) return;
    const Vector3 way = Way(BodyTR, TargetTR);
    // Another enemy within 1.5 units ahead makes this one stand still, so that they do not press
    // into each other.
    if (Physics::Raycast(BodyTR->position(), BodyTR->forward(), ROOM, LayerMask({ENEMY_LAYER})))
        return controller->Move(0, way, defaultSpeed);
    controller->Rotate(way);
    controller->Move(1, way, MoveSpeed * defaultSpeed);
}

void EnemyItemView::TryPunch() {
    if (!MayAct()) return;
    // The state is forced here, so a shooter that keeps its place does not have to come near its
    // target first.
    if (!IsCanMove && Shoots()) State = RoleState::ATK;
    // Strikes is asked last, so it is not called at all outside an attack.
    if (State != RoleState::ATK || !Strikes(totalAtkTime)) return;
    if (!Shoots() || isWeaponBreak) return controller->Punch(PunchType::Right);
    if (TargetTR) controller->Rotate(Way(BodyTR, TargetTR));
    CreateBullet();
}
void EnemyItemView::CreateBullet() {
    if (!colliderProxy) return;
    // Each muzzle gives a bullet of its own. The direction runs from the body through the muzzle,
    // not to the target, so the aim depends on how the figure is turned.
    for (auto& muzzle : colliderProxy->GetCurWeaponTR())
        shell.SendMsg(SendType::TryCreateBullet, Bullet(), Way(BodyTR, muzzle), muzzle, Ref(this));
}
void EnemyItemView::OnColliderStayEvent(const Collision& c) {
    if (!Shoots()) ColliderEvent(c.object);
}
void EnemyItemView::ColliderEvent(Ref<SceneObject> touched) {
    const auto body = isPunch ? touched->GetComponentInParent<RigidBody>() : nullptr;
    // Stay events repeat for as long as two things touch. lastForce lets only the first one for a
    // body count, or a single punch would hurt again and again.
    if (!body || body == lastForce) return;
    lastForce = body;
    if (IsOn(body->object, ENEMY_LAYER)) return;
    Push(body, defaultForce);
    shell.SendMsg(SendType::EnemyATK, Damage);
}

void EnemyItemView::Death() {
    // Refuses a second death. EnemyMgr counts the EnemyDeath messages, so a repeated one would end
    // the battle while another enemy still stands.
    if (State == RoleState::Idle || State == RoleState::Die) return;
    // Virtual, because the boss and the cannon have nothing to release here.
    LetGo();
    State = RoleState::Die;
    shell.SendMsg(SendType::EnemyDeath);
    CoDelayRecycle = shell.Coroutine(Recycle());
}
void EnemyItemView::LetGo() {
    weaponProxy->ReleaseWeapon();
    controller->enabled(false);
    if (colliderProxy) colliderProxy->EnmeyDeath();
}
Routine EnemyItemView::Recycle() {
    Tweens::ColorTo(skin.material(), ToolMgr::HexToColor("BCBCBCFF"), 0.2f);
    co_await Seconds(1);
    const Vector3 body = BodyTR->position();
    shell.particles.CreateParticle(ParticleType::Smoke, {body.x, 1.5f, body.z});
    // Must come before ClearData: the cannon's effect needs the list of pieces, which its
    // ClearData empties.
    DeathEffect();
    ClearData();
}

// ---- one with a shield -----------------------------------------------------------------------------------------------------------

void EnemyShieldItemView::SetWeapon(EnemyWeaponType type) {
    weaponType = type;
    // Both arms stay raised round the shield until PutWeaponDown lowers them.
    controller->PunchNotDown(PunchType::Right, -0.2f);
    controller->PunchNotDown(PunchType::Left, -0.2f);
    colliderProxy->SetWeapon(type);
}
void EnemyShieldItemView::OnBreakWeapon() {
    isWeaponBreak = true;
    PutWeaponDown();
}
void EnemyShieldItemView::PutWeaponDown() {
    controller->PunchDown(PunchType::Right);
    controller->PunchDown(PunchType::Left);
}
void EnemyShieldItemView::TryPunch() {
    // While the shield holds, Strikes is not reached and no punch starts.
    if (MayAct() && isWeaponBreak && State == RoleState::ATK && Strikes(totalAtkTime)) controller->Punch(PunchType::Right);
}
void EnemyShieldItemView::ColliderEvent(Ref<SceneObject> touched) {
    // The touch of a whole shield does no harm.
    if (isWeaponBreak) EnemyItemView::ColliderEvent(touched);
}

// ---- the boss --------------------------------------------------------------------------------------------------------------------

void EnemyBossItemView::Init(Ref<SceneObject> figure) {
    EnemyItemView::Init(figure);
    bossWeaponProxy = figure->GetComponent<BossWeaponProxy>();
    // Bound straight to ColliderEvent, past the test for shooters in OnColliderStayEvent.
    bossWeaponProxy->playerEnter = {Ref<EnemyItemView>(this), &EnemyItemView::ColliderEvent};
    // Set after the base Init, which would otherwise put totalAtkTime back to 1.
    radius = 2;
    totalAtkTime = 0.8f;
}
void EnemyBossItemView::SetData(Ref<Transform> place) {
    EnemyItemView::SetData(place);
    for (auto& weapon : bossWeaponProxy->weaponList)
        for (auto& enemy : EnemyMgr::Instance()->Hittable()) LetPass(weapon->GetComponent<Collider>(), enemy->colliderList);
}
void EnemyBossItemView::ClearData() {
    // The proxy holds a reference to this enemy; without this the figure would go on reporting
    // touches to it after it was cleared.
    if (bossWeaponProxy) bossWeaponProxy->playerEnter = {};
    EnemyItemView::ClearData();
}
void EnemyBossItemView::TryPunch() {
    if (!MayAct() || State != RoleState::ATK || !Strikes(totalAtkTime)) return;
    controller->Punch(PunchType::Right);
    controller->Punch(PunchType::Left);
}
void EnemyBossItemView::PutWeaponDown() {
    controller->PunchDown(PunchType::Right);
    controller->Punch(PunchType::Left);
}

// ---- the cannon ------------------------------------------------------------------------------------------------------------------

void EnemyCannonItemView::Init(Ref<SceneObject> figure) {
    // The base Init is not called, since a turret has no walking body. What the methods below use
    // must therefore be filled in here.
    ItemGO = figure;
    const auto cannon = figure->transform->Find("cannon/Weapon");
    BodyTR = cannon;
    bulletTR = cannon->Find("BulletPos");
    skin = Skin(figure->transform, "cannon/Weapon/Root/body01");
    TakeBar("cannon/Weapon/Root/Blood");
    for (int i = 1; i <= 3; ++i) breakList.Add(cannon->Find(Format("Break{}", i)));
    // The colliders under Root overlap the cannon's own and those of its pieces, so they are made
    // to pass through both.
    for (auto& soft : cannon->Find("Root")->GetComponentsInChildren<Collider>(true)) {
        LetPass(soft, {cannon->GetComponent<Collider>()});
        for (auto& piece : breakList) LetPass(soft, piece->GetComponentsInChildren<Collider>(true));
    }
    Atk_Mask = PLAYER_LAYER;
    radius = 15;
    totalAtkTime = 1;
    Damage = 20;
}
void EnemyCannonItemView::ClearData() {
    breakList.clear();
    EnemyItemView::ClearData();
}
void EnemyCannonItemView::TryPunch() {
    if (!MayAct()) return;
    if (!IsCanMove) State = RoleState::ATK;
    if (State != RoleState::ATK || !Strikes(totalAtkTime)) return;
    // The turn takes 0.3 s and the shot does not wait for it: the ball leaves along the barrel as
    // it stands now.
    RotateWeapon(TargetTR->position());
    CreateBullet();
}
void EnemyCannonItemView::RotateWeapon(Vector3 target) {
    const Vector3 way = target - BodyTR->position();
    // Dropping the height keeps the turret level: a way of (3, 5, 4) turns it towards (3, 0, 4).
    Tweens::RotateTo(BodyTR, Quaternion::LookRotation({way.x, 0, way.z}), 0.3f);
}
void EnemyCannonItemView::CreateBullet() {
    shell.SendMsg(SendType::TryCreateBullet, BulletType::Cannon, Way(BodyTR, bulletTR), bulletTR, Ref<EnemyItemView>(this));
}
void EnemyCannonItemView::DisActive() {
    BodyTR->GetComponent<RigidBody>()->isKinematic(false);
    // A running animator would go on writing its pose over what physics does to the parts.
    if (const auto animator = BodyTR->Find("Root")->GetComponent<Animator>()) animator->enabled(false);
    // With a rigid body of its own, each piece falls separately.
    for (auto& piece : breakList) piece->object->NeedComponent<RigidBody>();
}
void EnemyCannonItemView::DeathEffect() {
    for (auto& piece : breakList) shell.particles.CreateParticle(ParticleType::Smoke, piece->position());
}

}
