/*
 * Drives a boss. EnemyBossStateMachine decides and EnemyBossBase carries it out: a hit comes in at
 * the state machine's GetHurt, costs one health, and leads either to death or to at least three
 * seconds of Hurt, halfway through which the boss moves to its next place behind a shield. Then it
 * idles or attacks again. Thrown weapons leave when the clip calls AttackPlayerByEvent, while a
 * sword in the hand strikes for a time after AttackPlayer. InitPos has to fill allPosArray before
 * the first hit if the places are to come from posTransArray.
 */
#include "minigames/games/action/yorbinth/EnemyBossBase.h"
#include "engine/draw/assets/mesh.h"
#include "minigames/games/action/yorbinth/PlayerController.h"
#include "minigames/kits/small/Delays.h"

using namespace engine;

DESCRIBE(Yorbinth::EnemyBossState) { VALUES(Idle, Attack, Hurt, Dead) }
DESCRIBE(Yorbinth::EnemyBossBase, Component) {
    FIELDS(allPosArray, posTransArray, bossTpye, grayMat, whiteMat)
    STATE(posindex, ragdoll, animator, parentRig, wudiCollider, playerController, orgQuaterion, weponParent, handWeapon,
          enemyWeaponTemplate, skinnedMeshRenderer)
    METHODS(InitPos, IdleState, LongRangeDetectPlayer, AttackPlayer, AttackPlayerByEvent, FaceToPlayerAndReadyToThrow, GetHurt,
            FlashToNextPos, BossDead, CheckCurrentIsBeyondOne)
}
DESCRIBE(Yorbinth::EnemyBossStateMachine, Component) {
    FIELDS(healtlh)
    STATE(currentState, enemyBossBase, isDead, canHurt)
    METHODS(GetHurt)
}

namespace Yorbinth {

using Mode = RagdollController::Mode;

void EnemyBossBase::Awake() {
    ragdoll = GetComponentInChildren<RagdollController>();
    animator = GetComponentInChildren<Animator>();
    parentRig = GetComponent<RigidBody>();
    weponParent = GetComponentInChildren<EnemyWeaponPosTag>();
    skinnedMeshRenderer = GetComponentInChildren<SkinnedMeshRenderer>();
    wudiCollider = transform->Find("BossShield")->GetComponent<Collider>();
    for (auto& r : animator->GetComponentsInChildren<Renderer>())
        if (r->showsMeshes()) parts_.Add({r, r->sharedMaterial()});
}

void EnemyBossBase::Start() {
    posindex = 0;
    orgQuaterion = transform->rotation();
    auto list = EnemyReferenceList::Instance;
    enemyWeaponTemplate = list->bossWeaponList[bossTpye];
    // Skins count from type 1: type 3 takes the skin at index 2 and weapon child 3, while type 0
    // keeps the mesh it has. The sword is looked for only afterwards, once its child is active.
    if (bossTpye <= 7) {
        if (bossTpye > 0) skinnedMeshRenderer->sharedMesh = list->enemyBossSkinList[bossTpye - 1];
        weponParent->transform->child(bossTpye)->object->SetActive(true);
    }
    handWeapon = GetComponentInChildren<EnemySword>();
    StopStriking();
    SetColliderIgnore();
}

// Its own shield stops neither it nor the weapon in its hand.
void EnemyBossBase::SetColliderIgnore() {
    auto hand = handWeapon ? handWeapon->_collider : Ref<Collider>();
    for (auto& part : GetComponentsInChildren<Collider>()) {
        if (part != wudiCollider) Physics::IgnoreCollision(part, wudiCollider);
        if (hand && part != hand) Physics::IgnoreCollision(part, hand);
    }
    HideShield();
}

void EnemyBossBase::InitPos() {
    allPosArray.clear();
    for (auto& mark : posTransArray) allPosArray.Add(mark->position());
}
bool EnemyBossBase::IsBeaten() const { return GetComponent<EnemyBossStateMachine>()->healtlh <= 0; }

// Undoes what a hit has done to the ragdoll: FlashToNextPos has switched its object off, and
// GetHurt has set its mapping to 1.
void EnemyBossBase::Show(const char* state) {
    ragdoll->object->SetActive(true);
    ragdoll->mode(Mode::Active);
    ragdoll->mappingWeight = 0;
    animator->CrossFade(state, 0.1f);
}
void EnemyBossBase::IdleState() { Show("Idle"); }

bool EnemyBossBase::LongRangeDetectPlayer() {
    const auto hero = HeroNear(transform->position() + Vector3::up * 2, 6, "L12");
    if (hero) playerController = hero;  // whom it knew it still knows
    return bool(hero);
}

void EnemyBossBase::AttackPlayer() {
    Show("Attack");
    FaceToPlayerAndReadyToThrow();
    if (!handWeapon) return;
    handWeapon->SetCollider(true);
    kits::DelayExtend::NewDelay(this, 1.5f, {this, &EnemyBossBase::StopStriking});
}
void EnemyBossBase::StopStriking() {
    if (handWeapon) handWeapon->SetCollider(false);
}

void EnemyBossBase::FaceToPlayerAndReadyToThrow() {
    if (!playerController) return;
    const Vector3 side = transform->position().x > playerController->transform->position().x ? Vector3::left : Vector3::right;
    if (Vector3::Dot(transform->forward(), side) <= 0) Tweens::RotateTo(transform, Quaternion::LookRotation(side), 0.5f);
}

// Unlike an ordinary enemy, a boss keeps playerController after the throw, so it can throw again
// at a hero who has gone out of range. The new weapon must ignore the shield, or it could hit it
// on the way out.
void EnemyBossBase::AttackPlayerByEvent() {
    if (!playerController || !enemyWeaponTemplate) return;
    const Vector3 from = weponParent->transform->position();
    auto thrown = Instantiate(enemyWeaponTemplate, {from.x, from.y, 0}, Quaternion::identity, transform->parent());
    Physics::IgnoreCollision(wudiCollider, thrown->_collider);
    auto hero = playerController->transform;
    thrown->WeaponAttack((hero->position() - transform->position()).normalized(), hero);
}

void EnemyBossBase::GetHurt(Vector3, Vector3, float) {
    animator->Play("Idle");
    StopStriking();
    ragdoll->muscleWeight = 0.1f;
    ragdoll->pinWeight = 0;
    ragdoll->mappingWeight = 1;
    Events().Broadcast(MyEventType::BossHurt);
    AudioManager::Instance->PlaySound("02beattacked");
    for (auto& p : parts_) p.part->sharedMaterial(whiteMat);
    kits::DelayExtend::NewDelay(this, 0.2f, {this, &EnemyBossBase::ShowOwnColours});
}
void EnemyBossBase::ShowOwnColours() {
    // This comes 0.2 seconds after the hit, and must not undo the grey of a boss beaten by then.
    if (!IsBeaten())
        for (auto& p : parts_) p.part->sharedMaterial(p.orgMat);
}

// posindex starts at 0, so with 3 places the hits lead to 1, then 2, then 2 again. The move falls
// 1.5 seconds into Hurt and the shield stays for 3, so if Hurt ends at 3 seconds it still covers
// about the first 1.5 of the next state.
void EnemyBossBase::FlashToNextPos() {
    ragdoll->mode(Mode::Disabled);
    ragdoll->object->SetActive(false);
    ragdoll->muscleWeight = ragdoll->pinWeight = 1;
    if (posindex + 1 < allPosArray.count()) ++posindex;  // with too few places it stays at the last
    parentRig->isKinematic(true);
    if (posindex < allPosArray.count()) transform->SetPlace(allPosArray[posindex], orgQuaterion);
    parentRig->isKinematic(false);
    animator->CrossFade("Angry", 0.1f);
    wudiCollider->object->SetActive(true);
    kits::DelayExtend::NewDelay(this, 3, {this, &EnemyBossBase::HideShield});
}

void EnemyBossBase::BossDead() {
    Events().Broadcast(MyEventType::BossHurt);
    animator->CrossFade("Dead", 0.1f);
    ragdoll->mode(Mode::Active);
    ragdoll->state = RagdollController::State::Dead;
    ragdoll->mappingWeight = 1;
    TurnGray(object, grayMat);
    // Emptying handWeapon also keeps a StopStriking still pending from AttackPlayer away from the
    // sword, which would otherwise lose its collider again.
    if (auto sword = std::exchange(handWeapon, nullptr)) sword->SetCollider(true);  // to lie on the floor
    Drop(weponParent->transform, transform->parent());
}

// ---- its decisions ---------------------------------------------------------------------------------------------------------------

void EnemyBossStateMachine::Start() {
    Enter(EnemyBossState::Idle);
    isDead = false;
}

// Only Idle opens the boss to hits again, so an attack begun straight out of Hurt can't be
// interrupted. Hurt leaves timer alone and counts with hurt_; it clears next_, so that an old
// decision can't end it.
void EnemyBossStateMachine::Enter(EnemyBossState state) {
    currentState = state;
    switch (state) {
    case EnemyBossState::Idle:
        timer.Restart();
        canHurt = true;
        return enemyBossBase->IdleState();
    case EnemyBossState::Attack: timer.Restart(); return enemyBossBase->AttackPlayer();
    case EnemyBossState::Hurt:
        hurt_.Restart();
        isFlash = false;
        next_.reset();
        return enemyBossBase->GetHurt({}, {}, 0);
    case EnemyBossState::Dead: return enemyBossBase->BossDead();
    }
}

void EnemyBossStateMachine::Update() {
    using enum EnemyBossState;
    auto& boss = *enemyBossBase.operator->();
    if (currentState == Idle && boss.LongRangeDetectPlayer() && timer.seconds() > 0.1f) Enter(Attack);
    else if (currentState == Attack && timer.seconds() > 0.2f && boss.CheckCurrentIsBeyondOne("Attack")) Enter(Idle);
    else if (currentState == Hurt) SufferOn();
}

// What it does next is decided on the way, but it doesn't begin before 3 seconds have passed.
void EnemyBossStateMachine::SufferOn() {
    // The choice may change from frame to frame, and the last one counts. If none has been made by
    // 3 seconds, the boss stays in Hurt until there is one.
    if (enemyBossBase->CheckCurrentIsBeyondOne("Angry2")) next_ = EnemyBossState::Idle;
    else if (enemyBossBase->LongRangeDetectPlayer() && timer.seconds() > 0.1f) next_ = EnemyBossState::Attack;
    // The exchange stands behind the time test, so isFlash is set only when the moment has come,
    // and the move happens once for each hit.
    if (hurt_.seconds() > 1.5f && !std::exchange(isFlash, true)) enemyBossBase->FlashToNextPos();
    if (hurt_.seconds() > 3 && next_) Enter(*next_);
}

// The first hit closes canHurt, so a swing that touches several parts costs one health. With
// healtlh at 3 the hits leave 2 and 1, both Hurt, and then 0, which is death and is counted once.
void EnemyBossStateMachine::GetHurt(Vector3, Vector3, float) {
    if (!std::exchange(canHurt, false)) return;
    if (--healtlh > 0) return Enter(EnemyBossState::Hurt);
    Enter(EnemyBossState::Dead);
    GameManager::Instance->EnemyKilled();
}

}
