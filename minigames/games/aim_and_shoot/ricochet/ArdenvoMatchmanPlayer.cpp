#include "minigames/games/aim_and_shoot/ricochet/ArdenvoMatchmanPlayer.h"
#include "engine/ui/pointer.h"
#include "minigames/games/aim_and_shoot/ricochet/Effects.h"
#include "minigames/games/aim_and_shoot/ricochet/LevelGameController.h"

using namespace engine;

DESCRIBE(ArdenvoMatchman::Player, Pemoski::Player) { FIELDS(bloodHitParticle, firePoint) }
DESCRIBE(ArdenvoMatchman::Bullet, Pemoski::Bullet) { METHODS(DelayDetectBullet) }
DESCRIBE(ArdenvoMatchman::StruckObject, Pemoski::StruckObject) { FIELDS(bloodHitParticle) }

namespace ArdenvoMatchman {

static Ref<Pemoski::LevelGameController> Level() { return Pemoski::LevelGameController::instance; }
static Vector3 Flat(Vector2 v) { return {v.x, v.y, 0}; }

// On a person itself, or on one of its parts.
static Ref<Pemoski::StruckObject> PersonOf(const Ref<SceneObject>& o) {
    if (auto person = o->GetComponent<Pemoski::StruckObject>()) return person;
    auto part = o->GetComponent<Pemoski::BodyCollider2D>();
    return part ? part->parent : Ref<Pemoski::StruckObject>();
}
static void Bleed(const Ref<ParticleSystem>& blood, Vector2 at) {
    if (!blood) return;                                        // the host may have closed the level
    blood->transform->position(Flat(at));
    blood->Play();
}

// ---- the shooter -----------------------------------------------------------------------------------------------------------------

void Player::Update() {
    if (isGameOver || isDead) return;
    AimShootRay();
    if (shootTimer > 0) {
        shootTimer -= Time::frameTime();
        for (auto& icon : bulletIconList) icon->fillAmount((shootCD - shootTimer) / shootCD);
    } else for (auto& icon : bulletIconList) if (auto o = icon->GetComponent<Outline>()) o->enabled(true);
    rigidVelocity = rigid2D->velocity();
}

void Player::AimShootRay() {
    if (bulletCount < 1 || IsPointerOverUI()) return;
    if (Input::ButtonDown() && !isAim && shootTimer <= 0) isAim = true, ShowLine(true);
    if (Input::ButtonHeld()) {
        if (!shootRay->object->activeSelf()) isAim = true, ShowLine(shootTimer <= 0);
        FollowFinger(false);
    }
    if (!Input::ButtonUp() || !isAim) return;
    isAim = false;
    if (shootTimer <= 0) Shoot();
    ShowLine(false);
}
void Player::Notice(const RaycastHit2D& hit) {
    bool person = hit.object->tag == Level()->enemyTag || hit.object->tag == Level()->hostageTag;
    Pemoski::Player::Notice(person ? PersonOf(hit.object) : Ref<Pemoski::StruckObject>(), hit.point);
}

void Player::NoviceGuideAim(Vector2 pos) {
    ShowLine(true);
    if (Vector2::Distance(pos, circleCenter->position()) <= aimRadius) pos = intersection(circleCenter->position(), pos);
    aimTarget->position(Flat(pos));
    TurnTo(pos.x, false);
    auto hit = Physics2D::Raycast(shootTrans->position(), shootTrans->forward(), 20, 1 << Level()->canDetectLayer);
    shootRay->SetPosition(1, {hit.distance, 0, 0});
}

void Player::Shoot() {
    animator->SetTrigger("Shoot");
    Launch(Flat(firePoint->position()), firePoint->forward());
    for (auto& icon : bulletIconList) if (auto o = icon->GetComponent<Outline>()) o->enabled(false);
}

void Player::OnCollisionEnter2D(const Collision2D& c) {
    if (isDead || isGameOver || !c.object || c.contacts.empty()) return;
    float mover = c.object->tag == Level()->deadTag ? 0 : MoverSpeed(c.object);           // corpses do no harm here
    if (std::max({c.relativeVelocity.length(), rigidVelocity.length(), mover}) < collideMaxVel) return;
    TakeHit(c.transform->position(), Flat((Vector2(transform->position()) - c.contacts[0].point).normalized() * 5));
}

void Player::TakeHit(Vector2 hitPos, Vector3 force) {
    if (isDead || isGameOver) return;
    Bleed(bloodHitParticle, hitPos);
    Die(hitPos, force, 0.03f);
    for (auto& c : GetComponents<Collider2D>()) c->isTrigger(true), c->enabled(false);
    Level()->Game_Fail();
}
void Player::ActivateRagdoll() {
    Pemoski::Player::ActivateRagdoll();
    for (auto& b : ragdollRds) b->interpolation = true;
}
void Player::GameOver() {
    Pemoski::Player::GameOver();
    object->layer = Level()->cantDetectLayer;
}

// ---- the bullet ------------------------------------------------------------------------------------------------------------------

void Bullet::DelayDetectBullet() { Level()->DetectGameResult(); }
Ref<Pemoski::StruckObject> Bullet::PersonAt(const Ref<SceneObject>& hit) const { return PersonOf(hit); }
void Bullet::CutRope(const Ref<SceneObject>& link) {
    if (auto rope = link->transform->parent()->GetComponent<Pemoski::Rope>()) rope->HangLastSegment = false;
    Destroy(link);
}

// ---- struck objects --------------------------------------------------------------------------------------------------------------

void StruckObject::OnCollisionEnter2D(const Collision2D& c) {
    if (objectType == ObjectType::Platform || !c.object || c.contacts.empty()) return;
    float impact = Impact(c);
    if (impact >= collideMaxVel) {
        if (objectType == ObjectType::Wood) WoodBomb();
        else if (objectType == ObjectType::Tnt) TNTBomb();
        else if (objectType == ObjectType::Iron) audioSource->PlayOnce(ironImpact);
        else if (!isDead) TakeHit(BlastPoint(), Flat((Vector2(transform->position()) - c.contacts[0].point).normalized() * 5));
    } else if (impact >= collideMaxVel / 2 && person()) {
        isStun = true;
        animator->SetBool("IsStun", true);
        stunParticle->Play();
    }
}

void StruckObject::WoodBomb() {
    if (!bombFX) return;
    Burst(woodBreak, false);
    for (auto& c : Physics2D::OverlapCircleAll(transform->position(), bombRange, 1 << 12))
        if (auto wood = c->object->tag == Level()->woodTag ? c->GetComponent<StruckObject>() : Ref<StruckObject>()) wood->TakeHit(1);
}
void StruckObject::TNTBomb() {
    if (!bombFX) return;
    DestroyRopeConnect();
    Burst(tntExplosion, true);
    SpreadBlast(1 << 12);
}

void StruckObject::TakeHit(Vector2 hitPos, Vector3 force) {
    if (isDead || !person()) return;
    Fall(hitPos, force);
    ActivateRagdoll();
    ReportDeath();
    Bleed(bloodHitParticle, hitPos);
}
void StruckObject::ActivateRagdoll() {
    SwitchOffBody();
    ragdollRig->mode(RagdollController::Mode::Active);
    Pemoski::StruckObject::ActivateRagdoll();
    for (auto& b : ragdollRds) b->interpolation = true;
}

void StruckObject::TakeAimed(Vector2 hitPos, bool isAimed) {
    if (isDead || animator->GetBool("IsTerrified") == isAimed) return;
    animator->SetBool("IsTerrified", isAimed);
    if (isAimed) {
        SwitchDirection(hitPos);
        audioSource->PlayOnce(objectType == ObjectType::Enemy ? enemyTerrified : hostageTerrified);
    } else if (objectType == ObjectType::Enemy) characterBody->transform->localRotation(Quaternion::Euler(0, 180, 0));
}

}
