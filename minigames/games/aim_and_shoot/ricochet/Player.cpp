#include "minigames/games/aim_and_shoot/ricochet/Player.h"
#include "engine/core/random.h"
#include "engine/ui/pointer.h"
#include "minigames/games/aim_and_shoot/ricochet/Bullet.h"
#include "minigames/games/aim_and_shoot/ricochet/LevelGameController.h"
#include "minigames/games/aim_and_shoot/ricochet/StruckObject.h"

using namespace engine;

DESCRIBE(Pemoski::Player, Pemoski::Character) {
    FIELDS(shootRay, gunFireParticle, playerDie, gunFire, bulletPrefab, bulletIconPrefab, shootTrans, bulletIconTrans, aimStartTrans, rockGo,
           circleCenter, shootCD, aimRadius)
    STATE(shootTimer, aimTarget, playerRoot, playerBody, aimPerson, bulletIconList, aimSolver, bulletCount, bulletReflectCount, hitInfo, isAim,
          isGameOver, isShooting, shootAnimLength, shootDir, shootStartPos)
    VIEWS(playerAnimator)
    METHODS(StartGame, NoviceGuideAim, AimShootRay, intersection, Shoot, ShootOver, TakeHit, GameOver, GameWin, GameFail)
}

namespace Pemoski {

static Ref<LevelGameController> Level() { return LevelGameController::instance; }
static Vector3 Flat(Vector2 v) { return {v.x, v.y, 0}; }

void Player::Awake() {
    playerRoot = transform->child(0)->object;
    playerBody = playerRoot->transform->Find("FBX Player Bone")->object;
    aimSolver = playerBody->GetComponent<AimSolver>();
    animator = playerBody->GetComponent<Animator>();
    ragdollRig = playerRoot->GetComponentInChildren<RagdollController>(true);
    aimTarget = transform->Find("AimTarget");
    circleCenter = transform->Find("CircleCenter");
    audioSource = GetComponent<AudioSource>();
    rigid2D = GetComponent<RigidBody2D>();
    forceTimer = forceTime;
    ShowLine(false);
    shootAnimLength = animator->ClipLength("AimThrow");
    Time::targetFrameRate(60);
}

void Player::Start() {
    Level()->victoryEvent.Add({Ref(this), &Player::GameWin});
    Level()->defeatEvent.Add({Ref(this), &Player::GameFail});
}

void Player::StartGame() {
    auto level = GetComponentInParent<LevelGameController>();
    bulletCount = level->bulletCount;
    bulletReflectCount = level->bulletReflectCount;
    transform->Find("PlayerCanvas")->GetComponent<Canvas>()->worldCamera(level->mainCamera);
    bulletIconList.clear();
    for (int i = 0; i < bulletCount; ++i) bulletIconList.push_back(Instantiate(bulletIconPrefab, bulletIconTrans)->GetComponent<Image>());
}

void Player::Update() {
    if (Input::ButtonDown()) pressedUI_ = IsPointerOverUI();
    if (isGameOver || isDead) return;
    AimShootRay();
    if (shootTimer > 0) shootTimer -= Time::frameTime();
    else {
        for (auto& icon : bulletIconList) icon->color(Color::white);
        if (bulletCount > 0) rockGo->SetActive(true);
    }
    rigidVelocity = rigid2D->velocity();
}

// ---- aiming ----------------------------------------------------------------------------------------------------------------------

Vector2 Player::intersection(Vector3 circle, Vector3 point) const {
    Vector2 out = Vector2(point - circle).normalized();
    return Vector2(circle) + (out == Vector2::zero ? Vector2::up : out) * aimRadius;
}
void Player::TurnTo(float x, bool band) {
    float off = x - transform->position().x;
    if (!band || std::fabs(off) > 0.5f) Face(off >= 0, playerRoot->transform);
}

// One straight piece up to the first obstacle; none without one.
void Player::DrawLine(const RaycastHit2D& hit) {
    float start = Vector2::Distance(shootRay->transform->position(), aimStartTrans->position());
    shootRay->SetPosition(1, !hit ? Vector3() : Vector3(hit.distance < start ? 0.05f : hit.distance - start, 0, 0));
}

void Player::FollowFinger(bool band) {
    Vector2 aim = Level()->mainCamera->ScreenToWorldPoint(Input::pointerPosition());
    if (Vector2::Distance(aim, circleCenter->position()) < aimRadius) aim = intersection(circleCenter->position(), aim);
    aimTarget->position(Flat(aim));
    TurnTo(aim.x, band);
    aimSolver->position = Flat(aim);
    if (shootTimer > 0) return;
    hitInfo = Physics2D::Raycast(aimStartTrans->position(), aimTarget->position() - aimStartTrans->position(), 50, 1 << Level()->canDetectLayer);
    DrawLine(hitInfo);
    if (hitInfo) Notice(hitInfo);
}

void Player::Notice(const RaycastHit2D& hit) {
    bool person = hit.object->tag == Level()->enemyTag || hit.object->tag == Level()->hostageTag;
    Notice(person ? hit.object->GetComponent<StruckObject>() : Ref<StruckObject>(), hit.point);
}
void Player::Notice(Ref<StruckObject> person, Vector2 point) {
    if (person == aimPerson) return;
    if (aimPerson) aimPerson->TakeAimed(person ? point : Vector2(transform->position()), false);
    aimPerson = person;
    if (person) person->TakeAimed(point, true);
}

void Player::AimShootRay() {
    if (isShooting || bulletCount < 1) return;
    if (Input::ButtonHeld() && !pressedUI_) {
        isAim = true;
        if (shootTimer <= 0) ShowLine(true);
        FollowFinger(true);
    }
    if (!Input::ButtonUp() || !isAim) return;
    if (shootTimer <= 0 && !CallPending("Shoot")) {
        shootDir = (aimTarget->position() - Flat(aimStartTrans->position())).normalized();
        shootStartPos = Flat(shootTrans->position());
        animator->SetTrigger("Shoot");
        CallLater("Shoot", Random::Range(0.3f * shootAnimLength, 0.7f * shootAnimLength));
        CallLater("ShootOver", shootAnimLength);
    }
    ShowLine(false);
    isAim = false;
}

void Player::NoviceGuideAim(Vector2 pos) {
    ShowLine(true);
    if (Vector2::Distance(pos, circleCenter->position()) <= aimRadius) pos = intersection(circleCenter->position(), pos);
    aimTarget->position(Flat(pos));
    TurnTo(pos.x, true);
    DrawLine(Physics2D::Raycast(aimStartTrans->position(), aimTarget->position() - aimStartTrans->position(), 50, 1 << Level()->canDetectLayer));
}

// ---- firing ----------------------------------------------------------------------------------------------------------------------

Ref<SceneObject> Player::Launch(Vector3 from, Vector3 direction) {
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
    return bullet->object;
}

void Player::Shoot() {
    if (bulletCount < 1 || isDead || isGameOver) return;
    isShooting = true;
    aimSolver->enabled(false);
    Launch(shootStartPos, shootDir);
    for (auto& icon : bulletIconList) icon->color({1, 1, 1, 0.5f});
    rockGo->SetActive(false);
}
void Player::ShootOver() {
    isShooting = false;
    aimSolver->enabled(true);
}

// ---- the end ---------------------------------------------------------------------------------------------------------------------

// Of an enemy, a hostage or one of their parts.
float Player::MoverSpeed(const Ref<SceneObject>& other) const {
    Ref<StruckObject> mover;
    if (other->tag == Level()->enemyTag || other->tag == Level()->hostageTag) mover = other->GetComponent<StruckObject>();
    else if (auto part = other->tag == Level()->bodyTag ? other->GetComponent<BodyCollider2D>() : Ref<BodyCollider2D>()) mover = part->parent;
    return std::max(mover ? mover->rigidVelocity.length() : 0, CorpseSpeed(other));
}

void Player::OnCollisionEnter2D(const Collision2D& c) {
    if (isDead || isGameOver || !c.object || c.contacts.empty()) return;
    float impact = std::max({c.relativeVelocity.length(), rigidVelocity.length(), MoverSpeed(c.object)});
    if (impact < collideMaxVel && !Crushes(c)) return;
    Vector2 at = c.contacts[0].point;
    TakeHit(at, Flat((Vector2(transform->position()) - at).normalized() * 5));
}

void Player::Die(Vector2 hitPos, Vector3 force, float ragdollDelay) {
    isDead = true;
    aimSolver->enabled(false);
    rigid2D->collisionDetectionMode(CollisionDetectionMode::Continuous);
    TurnTo(hitPos.x, false);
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
    auto capsule = GetComponent<CapsuleCollider2D>();
    capsule->isTrigger(true), capsule->enabled(false);
    deadCollider2D->SetActive(true);
    Level()->Game_Fail();
}

void Player::Pose(const char* trigger) {
    if (isDead) return;
    for (auto& c : bodyColliderArray) c->isTrigger(true), c->enabled(false);
    aimSolver->enabled(false);
    rockGo->SetActive(false);
    playerRoot->transform->rotation(Quaternion::Euler(0, 180, 0));
    animator->SetTrigger(trigger);
}
void Player::GameOver() {
    isGameOver = true;
    object->tag = "Untagged";
}

}
