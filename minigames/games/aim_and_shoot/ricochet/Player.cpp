#include "minigames/games/aim_and_shoot/ricochet/Player.h"
#include "engine/math/random.h"
#include "minigames/games/aim_and_shoot/ricochet/Bullet.h"
#include "minigames/games/aim_and_shoot/ricochet/LevelGameController.h"
#include "minigames/games/aim_and_shoot/ricochet/StruckObject.h"
#include "minigames/kits/small/Stroke.h"

using namespace engine;

DESCRIBE(Pemoski::Player, Pemoski::Character) {
    FIELDS(shootRay, gunFireParticle, playerDie, gunFire, bulletPrefab, bulletIconPrefab, shootTrans, bulletIconTrans, aimStartTrans,
           rockGo, shootCD, aimRadius)
    STATE(shootTimer, aimTarget, playerRoot, playerBody, aimPerson, bulletIconList, aimSolver, bulletCount, bulletReflectCount, hitInfo,
          isAim, isGameOver, isShooting, shootAnimLength, shootDir, shootStartPos)
    VIEWS(playerAnimator)
    METHODS(StartGame, NoviceGuideAim, AimShootRay, intersection, Shoot, ShootOver, TakeHit, GameOver, GameWin, GameFail)
}

namespace Pemoski {

void Player::Awake() {
    FindParts();
    shootAnimLength = animator->ClipLength("AimThrow");
    Time::targetFrameRate(60);
}
void Player::FindParts() {
    Character::Awake();
    playerRoot = transform->child(0)->object;
    playerBody = playerRoot->transform->Find("FBX Player Bone")->object;
    aimSolver = playerBody->GetComponent<AimSolver>();
    animator = playerBody->GetComponent<Animator>();
    ragdollRig = playerRoot->GetComponentInChildren<RagdollController>(true);
    aimTarget = transform->Find("AimTarget");
    circleCenter = transform->Find("CircleCenter");
    ShowLine(false);
}

void Player::Start() {
    level->victoryEvent.Add({Ref(this), &Player::GameWin});
    level->defeatEvent.Add({Ref(this), &Player::GameFail});
}

void Player::StartGame() {
    level = GetComponentInParent<LevelGameController>();  // it wakes before the shooter does
    bulletCount = level->bulletCount;
    bulletReflectCount = level->bulletReflectCount;
    transform->Find("PlayerCanvas")->GetComponent<Canvas>()->worldCamera(level->mainCamera);
    bulletIconList.clear();
    for (int i = 0; i < bulletCount; ++i) bulletIconList.push_back(Instantiate(bulletIconPrefab, bulletIconTrans)->GetComponent<Image>());
}

void Player::Update() {
    NoticePress();
    if (isGameOver || isDead) return;
    AimShootRay();
    if (shootTimer > 0) shootTimer -= Time::frameTime();
    else {
        for (auto& icon : bulletIconList) icon->color(Color::white);
        if (bulletCount > 0) rockGo->SetActive(true);
    }
    rigidVelocity = rigid2D->velocity();
}

// ---- aiming ---------------------------------------------------------------------------------------------------------------------

Vector2 Player::intersection(Vector3 circle, Vector3 point) const {
    Vector2 out = Vector2(point - circle).normalized();
    return Vector2(circle) + (out == Vector2::zero ? Vector2::up : out) * aimRadius;
}
// The model stays as it is while the aim is nearly above it.
void Player::TurnTo(float x) {
    if (std::fabs(x - transform->position().x) > 0.5f) Face(x, playerRoot);
}

void Player::AimAt(Vector2 point) {
    if (Vector2::Distance(point, circleCenter->position()) < aimRadius) point = intersection(circleCenter->position(), point);
    aimTarget->position(point);
    TurnTo(point.x);
}

// One straight piece up to the first obstacle; none without one.
RaycastHit2D Player::DrawLine() {
    Vector3 from = aimStartTrans->position();
    auto hit = Physics2D::Raycast(from, aimTarget->position() - from, 50, 1 << level->canDetectLayer);
    float start = Vector2::Distance(shootRay->transform->position(), from);
    shootRay->SetPosition(1, !hit ? Vector3() : Vector3(hit.distance < start ? 0.05f : hit.distance - start, 0, 0));
    return hit;
}

void Player::FollowFinger() {
    AimAt(level->mainCamera->ScreenToWorldPoint(Input::pointerPosition()));
    aimSolver->position = aimTarget->position();
    if (shootTimer > 0) return;
    hitInfo = DrawLine();
    if (hitInfo) Notice(hitInfo);
}

void Player::Notice(const RaycastHit2D& hit) {
    auto person = level->IsPerson(hit.object) ? StruckObject::Of(hit.object) : nullptr;
    if (person == aimPerson) return;
    if (aimPerson) aimPerson->TakeAimed(person ? hit.point : Vector2(transform->position()), false);
    aimPerson = person;
    if (person) person->TakeAimed(hit.point, true);
}

void Player::AimShootRay() {
    if (isShooting || bulletCount < 1) {
        if (Input::ButtonUp()) EndAim();
        return;
    }
    if (Input::ButtonHeld() && !pressedUI_) {
        isAim = true;
        if (shootTimer <= 0) ShowLine(true);
        FollowFinger();
    }
    if (!Input::ButtonUp() || !isAim) return;
    if (shootTimer <= 0 && !kits::GivesWay() && !CallPending("Shoot")) {
        shootDir = (aimTarget->position() - Flat(aimStartTrans->position())).normalized();
        shootStartPos = Flat(shootTrans->position());
        animator->SetTrigger("Shoot");
        CallLater("Shoot", Random::Range(0.3f * shootAnimLength, 0.7f * shootAnimLength));
        CallLater("ShootOver", shootAnimLength);
    }
    EndAim();
}
void Player::EndAim() {
    ShowLine(false);
    isAim = false;
}

void Player::NoviceGuideAim(Vector2 pos) {
    ShowLine(true);
    AimAt(pos);
    DrawLine();
}

// ---- firing ---------------------------------------------------------------------------------------------------------------------

void Player::Launch(Vector3 from, Vector3 direction) {
    shootTimer = shootCD;
    audioSource->PlayOnce(gunFire);
    gunFireParticle->Play();
    auto bullet = Instantiate(bulletPrefab, transform->parent())->GetComponent<Bullet>();
    bullet->transform->position(from);
    bullet->transform->right(direction);
    bullet->isShoot = true;
    bullet->collideCount = bulletReflectCount;
    if (--bulletCount < 1) bullet->isLastBullet = true;
    if (!bulletIconList.empty()) bulletIconList.Take(bulletIconList.count() - 1)->object->SetActive(false);
}

void Player::Shoot() {
    if (bulletCount < 1 || isDead || isGameOver) return;
    isShooting = true;
    aimSolver->enabled(false);
    Launch(shootStartPos, shootDir);
    for (auto& icon : bulletIconList) icon->color({1, 1, 1, 0.5f});
    rockGo->SetActive(false);
}
// The clip recoils from a level arm, and the solver is off meanwhile.
void Player::LateUpdate() {
    if (!isShooting || isDead || isGameOver) return;
    auto arm = aimSolver->bone;
    arm->rotation(Quaternion::FromToRotation(Vector3::right * (shootDir.x < 0 ? -1.f : 1.f), shootDir) * arm->rotation());
}
void Player::ShootOver() {
    isShooting = false;
    if (!isDead && !isGameOver) aimSolver->enabled(true);  // a bullet may end the level before the shot's animation is over
}

// ---- the end --------------------------------------------------------------------------------------------------------------------

float Player::Impact(const Collision2D& c) const {
    auto mover = level->IsPerson(c.object) || c.object->tag == level->bodyTag ? StruckObject::Of(c.object) : nullptr;
    return std::max({c.relativeVelocity.length(), rigidVelocity.length(), mover ? mover->rigidVelocity.length() : 0});
}

void Player::OnCollisionEnter2D(const Collision2D& c) {
    if (isDead || isGameOver || !c.object || c.contacts.empty()) return;
    if (std::max(Impact(c), CorpseSpeed(c.object)) >= collideMaxVel || Crushes(c)) TakeHit(c.contacts[0].point, Blow(c));
}

void Player::Die(Vector2 hitPos, Vector3 force, float ragdollDelay) {
    isDead = true;
    aimSolver->enabled(false);
    rigid2D->collisionDetectionMode(CollisionDetectionMode::Continuous);
    Face(hitPos.x, playerRoot);
    ragdollRig->mode(RagdollController::Mode::Active);
    animator->SetTrigger("Die");
    audioSource->PlayOnce(playerDie);
    ShowLine(false);
    object->tag = "Untagged";
    deadForce = force;
    deadPoint = Flat(hitPos);
    SwitchOffBody();
    CallLater("ActivateRagdoll", ragdollDelay);
}
void Player::TakeHit(Vector2 hitPos, Vector3 force) {
    if (isDead || isGameOver) return;
    rockGo->SetActive(false);
    Die(hitPos, force, 0.02f);
    SwitchOff(GetComponent<CapsuleCollider2D>());
    deadCollider2D->SetActive(true);
    level->Game_Fail();
}

void Player::Pose(const char* trigger) {
    if (isDead) return;
    for (auto& part : bodyColliderArray) SwitchOff(part);
    aimSolver->enabled(false);
    rockGo->SetActive(false);
    playerRoot->transform->rotation(Quaternion::Euler(0, 180, 0));
    animator->SetTrigger(trigger);
}
void Player::GameOver() {
    isGameOver = true;
    ShowLine(false);
    object->tag = "Untagged";
}

}
