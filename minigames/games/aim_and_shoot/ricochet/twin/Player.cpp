#include "minigames/games/aim_and_shoot/ricochet/twin/Player.h"
#include "minigames/games/aim_and_shoot/ricochet/LevelGameController.h"
#include "minigames/kits/small/Stroke.h"

using namespace engine;

DESCRIBE(ArdenvoMatchman::Player, Pemoski::Player) { FIELDS(bloodHitParticle, firePoint) }
DESCRIBE(ArdenvoMatchman::Bullet, Pemoski::Bullet) { METHODS(DelayDetectBullet) }
DESCRIBE(ArdenvoMatchman::StruckObject, Pemoski::StruckObject) { FIELDS(bloodHitParticle) }

namespace ArdenvoMatchman {

static void Bleed(const Ref<ParticleSystem>& blood, Vector2 at) {
    if (!blood) return;  // the host may have closed the level
    blood->transform->position(Flat(at));
    blood->Play();
}

// ---- the shooter ----------------------------------------------------------------------------------------------------------------

void Player::Update() {
    NoticePress();
    if (isGameOver || isDead) return;
    AimShootRay();
    if (shootTimer > 0) {
        shootTimer -= Time::frameTime();
        for (auto& icon : bulletIconList) icon->fillAmount((shootCD - shootTimer) / shootCD);
    } else OutlineIcons(true);
    rigidVelocity = rigid2D->velocity();
}
void Player::OutlineIcons(bool on) {
    for (auto& icon : bulletIconList) icon->GetComponent<Outline>()->enabled(on);
}

void Player::AimShootRay() {
    if (bulletCount < 1 || pressedUI_ || IsPointerOverUI()) return;
    if (Input::ButtonHeld()) {
        if (Input::ButtonDown() || !shootRay->object->activeSelf()) {  // the guide may have left the line on
            isAim = true;
            ShowLine(shootTimer <= 0);
        }
        FollowFinger();
    }
    if (!Input::ButtonUp() || !isAim) return;
    isAim = false;
    if (shootTimer <= 0 && !kits::GivesWay()) Shoot();
    ShowLine(false);
}

void Player::NoviceGuideAim(Vector2 pos) {
    ShowLine(true);
    AimAt(pos);
    auto hit = Physics2D::Raycast(shootTrans->position(), shootTrans->forward(), 20, 1 << level->canDetectLayer);
    shootRay->SetPosition(1, {hit.distance, 0, 0});
}

void Player::Shoot() {
    animator->SetTrigger("Shoot");
    Launch(Flat(firePoint->position()), firePoint->forward());
    OutlineIcons(false);
}

void Player::OnCollisionEnter2D(const Collision2D& c) {
    if (isDead || isGameOver || !c.object || c.contacts.empty()) return;
    if (Impact(c) >= collideMaxVel) TakeHit(c.transform->position(), Blow(c));
}

void Player::TakeHit(Vector2 hitPos, Vector3 force) {
    if (isDead || isGameOver) return;
    Bleed(bloodHitParticle, hitPos);
    Die(hitPos, force, 0.03f);
    for (auto& c : GetComponents<Collider2D>()) SwitchOff(c);
    level->Game_Fail();
}
void Player::ActivateRagdoll() {
    Pemoski::Player::ActivateRagdoll();
    for (auto& b : ragdollRds) b->interpolation = true;
}
void Player::GameOver() {
    Pemoski::Player::GameOver();
    object->layer = level->cantDetectLayer;
}

// ---- the bullet -----------------------------------------------------------------------------------------------------------------

void Bullet::DelayDetectBullet() { levelGameController->DetectGameResult(); }

// ---- struck objects -------------------------------------------------------------------------------------------------------------

void StruckObject::OnCollisionEnter2D(const Collision2D& c) {
    if (objectType == ObjectType::Platform || !c.object || c.contacts.empty()) return;
    float impact = Impact(c);
    if (impact >= collideMaxVel) Smash(person() ? BlastPoint() : Vector2(), Blow(c));
    else if (impact >= collideMaxVel / 2 && person()) Stun();
}

void StruckObject::WoodBomb() {
    if (!bombFX) return;
    Burst(woodBreak, false);
    SpreadBreak();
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
    if (animator->GetBool("IsTerrified") != isAimed) Pemoski::StruckObject::TakeAimed(hitPos, isAimed);
}

}
