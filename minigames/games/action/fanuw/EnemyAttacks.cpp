#include "minigames/games/action/fanuw/EnemyAttacks.h"
#include "minigames/games/action/fanuw/Enemy.h"
#include "minigames/games/action/fanuw/LevelEnemyManager.h"
#include "minigames/games/action/fanuw/TheFortrest.h"
#include "minigames/games/action/fanuw/screen/Guides.h"
#include "minigames/games/action/fanuw/screen/SoundManager.h"

using namespace engine;

DESCRIBE(tqFaNuwEnter::EnemyMeleeAttack, Component) {
    FIELDS(targetLayer, maxTargetPerHit, checkPointOffset, radiusCheck, dealDamage, attackDamageDelay, criticalPercent, meleeRate, MeleeObj,
           soundAttacksVol, soundAttacks, hasWeaponEffect)
    STATE(lastShoot, isAttacking)
    METHODS(AllowAction, CheckPlayer, Check4Hit)
}
DESCRIBE(tqFaNuwEnter::EnemyRangeAttack, Component) {
    FIELDS(targetAsLayer, soundShoot, soundShootVolume, bulletSpeed, shootingPoint, damage, checkTargetDistance, bullet, shootingRate)
    STATE(lastShoot)
    METHODS(CheckAttack, Shoot)
}
DESCRIBE(tqFaNuwEnter::EnemyThrowAttack, Component) {
    FIELDS(angleThrow, throwForceMin, throwForceMax, addTorque, throwRate, damage, throwPosition, _Grenade, targetPlayer,
           onlyAttackTheFortrest, checkPoint, radiusDetectPlayer)
    STATE(lastShoot)
    METHODS(AllowAction, CheckPlayer, Action, Throw)
}
DESCRIBE(tqFaNuwEnter::EnemyCallMinion, Component) {
    FIELDS(minion, layerAsGround, delayCallMin, delayCallMax, distanceMin, distanceMax, numberMinionMax)
    STATE(lastCallTime, delaySpawn, isSpawning, listEnemy)
    METHODS(numberEnemyLive, CanCallMinion, CallMinion, TryOtherSide)
}
DESCRIBE(tqFaNuwEnter::SpecialAttacks, StateBehaviour) {}

namespace tqFaNuwEnter {

// ---- strikes ---------------------------------------------------------------------------------------------------------------------

List<RaycastHit2D> EnemyMeleeAttack::Reached(float radius) const {
    return Physics2D::CircleCastAll(Vector2(transform->position()) + checkPointOffset, radius, {}, 0, targetLayer);
}

Routine EnemyMeleeAttack::Strike() {
    lastShoot = Time::gameTime();
    co_await Seconds(attackDamageDelay);
    if (GetComponent<Enemy>()->CanAttack()) Hit();  // it may have frozen or fallen in mid-swing
    co_await Seconds(1);
    isAttacking = false;
}
void EnemyMeleeAttack::Hit() {
    int struck = 0;
    for (auto& hit : Reached(1.2f * radiusCheck)) {
        if (struck >= maxTargetPerHit) break;
        if (auto target = TargetOf(hit)) {
            float damage = dealDamage + float(int(Random::Range(-0.1f, 0.1f) * dealDamage));
            if (Random::Range(0, 100) < criticalPercent) {
                FloatingTextManager::Instance->ShowText("CRIT!", {0, 1}, Color::red, hit.transform->position(), 30);
                damage *= 2;
            }
            target->TakeDamage(damage, {}, hit.point, object, BODYPART::NONE, hasWeaponEffect);
            ++struck;
        }
        SoundManager::PlaySfx(soundAttacks, soundAttacksVol);
    }
}

// ---- shots -----------------------------------------------------------------------------------------------------------------------

bool EnemyRangeAttack::CheckAttack() const {
    return bool(Physics2D::Raycast(shootingPoint->position(), Vector2::down, checkTargetDistance, targetAsLayer));
}
bool EnemyRangeAttack::Shoot() {
    if (Time::gameTime() - lastShoot <= shootingRate) return false;
    lastShoot = Time::gameTime();
    SoundManager::PlaySfx(soundShoot, soundShootVolume);
    if (auto shot = SpawnSystemHelper::GetNextObject(bullet->object, shootingPoint->position(), false)) {
        shot->transform->right(Vector3::down);
        shot->GetComponent<Projectile>()->Initialize(object, Vector2::down, {}, bulletSpeed, false, damage * Random::Range(0.9f, 1.1f));
        shot->SetActive(true);
    }
    return true;
}

// ---- throws ----------------------------------------------------------------------------------------------------------------------

bool EnemyThrowAttack::CheckPlayer() const {
    for (auto& hit : Physics2D::CircleCastAll(checkPoint->position(), radiusDetectPlayer, {}, 0, targetPlayer))
        if (!onlyAttackTheFortrest || hit.object->GetComponent<TheFortrest>()) return true;
    return false;
}
void EnemyThrowAttack::Action() {
    if (_Grenade) lastShoot = Time::gameTime();
}
void EnemyThrowAttack::Throw(bool isFacingRight) {
    auto thing = PlaceInLevel(_Grenade, throwPosition->position());
    thing->GetComponent<Projectile>()->NewDamage = damage;
    thing->transform->Rotate({0, 0, isFacingRight ? angleThrow : 135});
    const Vector2 ahead = thing->transform->right();
    auto body = thing->GetComponent<RigidBody2D>();
    body->AddRelativeForce(ahead * Random::Range(throwForceMin, throwForceMax));
    body->AddTorque(ahead.x * addTorque);
}

// ---- calls -----------------------------------------------------------------------------------------------------------------------

void EnemyCallMinion::Start() { delaySpawn = Random::Range(delayCallMin, delayCallMax); }

int EnemyCallMinion::numberEnemyLive() const {
    return int(std::ranges::count_if(listEnemy, [](auto& enemy) { return enemy && enemy->active(); }));
}
bool EnemyCallMinion::CanCallMinion() const {
    return !isSpawning && numberEnemyLive() < numberMinionMax && Time::gameTime() - lastCallTime >= delaySpawn;
}
void EnemyCallMinion::CallMinion(bool isFacingRight) {
    isSpawning = true;
    facedRight_ = isFacingRight;
    const Vector2 here = transform->position();
    const float x = here.x + (isFacingRight ? 1 : -1) * Random::Range(distanceMin, distanceMax);
    const auto ground = Physics2D::Raycast({x, here.y + 1}, Vector2::down, 10, layerAsGround);
    if (!ground) return CallLater("TryOtherSide", 0.1f);
    auto called = Instantiate(minion, ground.point + Vector2(0, 0.1f), Quaternion::identity, transform->parent());
    listEnemy.Add(called);
    if (auto enemies = LevelEnemyManager::Instance) enemies->listEnemySpawned.Add(called);  // no victory before it has fallen too
    isSpawning = false;
    lastCallTime = Time::gameTime();
    delaySpawn = Random::Range(delayCallMin, delayCallMax);
}

void SpecialAttacks::Update(Ref<Animator> animator, const AnimatorState&, int) {
    auto enemy = animator->GetComponentInParent<Enemy>();
    if (!enemy->CanAttack()) return;
    if (auto thrower = enemy->GetComponent<EnemyThrowAttack>(); thrower && thrower->AllowAction() && thrower->CheckPlayer()) {
        thrower->Action();
        animator->SetTrigger("shoot");
        thrower->Throw(enemy->isFacingRight());
    }
    if (auto caller = enemy->GetComponent<EnemyCallMinion>(); caller && caller->CanCallMinion()) {
        animator->SetTrigger("call");
        caller->CallMinion(Random::Range(0, 2) == 1);
    }
}

}
