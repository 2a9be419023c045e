/*
 * Runs an enemy's life from its start to its disappearance, with a health bar that follows it.
 * Damage comes in through TakeDamage, the poison ticks or CheckDamagePerFrame; each lowers
 * currentHealth, refreshes the bar and calls Die once health falls below 1. enemyState says what
 * the enemy does and enemyEffect what is done to it, and the walking code reads both each frame.
 * Die is virtual, so the ground enemy's version runs first and calls the shared one. Delayed calls
 * go by method name, so a renamed method needs its string changed too.
 */
#include "minigames/games/action/fanuw/Enemy.h"
#include "engine/physics/physics2d.h"
#include "minigames/games/action/fanuw/EnemyAttacks.h"
#include "minigames/games/action/fanuw/LevelEnemyManager.h"
#include "minigames/games/action/fanuw/screen/Guides.h"
#include "minigames/games/action/fanuw/screen/MenuManager.h"
#include "minigames/games/action/fanuw/screen/SceneUtilities.h"
#include "minigames/games/action/fanuw/screen/SoundManager.h"

using namespace engine;

DESCRIBE(tqFaNuwEnter::HealthBarEnemyNew, Component) {
    FIELDS(healthBar, showTime, hideSpeed, backgroundImage, barImage)
    STATE(oriBGImage, oriBarImage, target, offset)
    METHODS(Init, UpdateValue, HideBar)
}
DESCRIBE(tqFaNuwEnter::Enemy, Component) {
    FIELDS(walkSpeed, dieBehavior, health, hitFX, disableFX, bloodPuddleFX, spawnDisableFX, explosionFX, randomHitPoint,
           randomBloodPuddlePoint, healthBarOffset, freezeFX, poisonFX, lightningFX, canBeFreeze, canBePoison, resistPoisonPercent,
           poisonSlowSpeed, soundHitVol, soundDieVol, soundDieBlowVol, soundAggressiveVolume, soundHit, soundDie, soundDieBlow,
           soundAggressive, soundAggressiveDelayMin, soundAggressiveDelayMax, chanceToPlayAggressive)
    STATE(multipleSpeed, enemyState, enemyEffect, damagePoisonPerSecond, currentHealth, hitPos, isPlaying, isStopping, isStunning,
          healthBar, anim, moveSpeed, _bodyPart, _bodyPartForce, _damage)
    METHODS(TakeDamage, CheckDamagePerFrame, Hit, KnockBack, Die, Freeze, Lighting, Poison, Stun, StunManuallyOn, StunManuallyOff, UnFreeze,
            UnLighting, PoisonEnd, AnimSetTrigger, AnimSetBool, AnimSetFloat, SetEnemyState, SetEnemyEffect, isFacingRight)
}
DESCRIBE(tqFaNuwEnter::SmartEnemyGrounded, tqFaNuwEnter::Enemy) {
    FIELDS(allowCheckAttack)
    STATE(isDead, velocity, meleeAttack, rangeAttack, spawnItem, velocityXSmoothing)
    METHODS(SetForce)
}

namespace tqFaNuwEnter {

// Each axis is drawn by itself: a spread of 0.2 gives an offset between -0.2 and 0.2.
static Vector3 Near(Vector2 p, Vector2 spread) {
    return {p.x + Random::Range(-spread.x, spread.x), p.y + Random::Range(-spread.y, spread.y), 0};
}

// ---- the bar above ---------------------------------------------------------------------------------------------------------------

void HealthBarEnemyNew::Awake() {
    healthBar->localScale({1, healthBar->localScale().y, 0});
    // The full colours are kept because the bar starts transparent and fades again later;
    // UpdateValue puts them back.
    oriBGImage = backgroundImage->color;
    oriBarImage = barImage->color;
    backgroundImage->color.a = barImage->color.a = 0;
}
void HealthBarEnemyNew::Update() {
    if (target) transform->position(target->position() + offset);
}
void HealthBarEnemyNew::UpdateValue(float value) {
    // A running fade or a waiting HideBar from the change before would cut this showing short.
    StopAllRoutines();
    CancelCalls();
    backgroundImage->color = oriBGImage;
    barImage->color = oriBarImage;
    healthBar->localScale({std::max(0.f, value), healthBar->localScale().y, 0});
    if (value > 0) CallLater("HideBar", showTime);
    else object->SetActive(false);
}
void HealthBarEnemyNew::HideBar() {
    if (!object->active()) return;
    for (auto& image : {backgroundImage, barImage}) {
        Color gone = image->color;
        gone.a = 0;
        StartRoutine(MMFade::FadeSpriteRenderer(image, hideSpeed, gone));
    }
}

// ---- every enemy -----------------------------------------------------------------------------------------------------------------

void Enemy::Start() {
    currentHealth = health;
    moveSpeed = walkSpeed;
    const Vector3 above(healthBarOffset.x, healthBarOffset.y, 0);
    // The bar hangs under the enemy's parent, not under the enemy, so it follows by target and
    // offset instead.
    healthBar = Instantiate(MenuManager::Instance->healthBarObj, above, Quaternion::identity, transform->parent());
    healthBar->Init(transform, above);
    anim = GetComponentInChildren<Animator>();
    enemyState = ENEMYSTATE::WALK;
    StartRoutine(Growl());
    for (auto& effect : {freezeFX, poisonFX, lightningFX})
        if (effect) effect->SetActive(false);
}

void Enemy::Update() {
    const Vector3 bar = healthBar->transform->localScale();
    // The bar doesn't inherit the enemy's scale, so its mirroring is copied by sign. The absolute
    // value keeps it from flipping back on the next frame.
    healthBar->transform->localScale({std::fabs(bar.x) * (transform->localScale().x > 0 ? 1 : -1), bar.y, 0});
}

Routine Enemy::Growl() {
    for (;;) {
        co_await Seconds(Random::Range(soundAggressiveDelayMin, soundAggressiveDelayMax));
        if (Random::Value() < chanceToPlayAggressive) SoundManager::PlaySfx(soundAggressive, soundAggressiveVolume);
    }
}

void Enemy::TakeDamage(float damage, Vector2 force, Vector2 hitPoint, Ref<SceneObject> instigator, BODYPART bodyPart,
                       SharedRef<WeaponEffect> weaponEffect, WEAPON_EFFECT forceEffect) {
    if (!healthBar) return;  // it appears in this very frame
    if (enemyState == ENEMYSTATE::DEATH || GameManager::Instance->State != GameState::Playing || isStopping) return;
    _bodyPart = bodyPart;
    _bodyPartForce = force;
    _damage = damage;
    hitPos = hitPoint;
    ShowEffect(hitFX, Near(hitPos, randomHitPoint));
    ShowEffect(bloodPuddleFX, Near(transform->position(), randomBloodPuddlePoint));
    // Whole points only: 20.9 takes 20. Health is whole too, so below 1 means that none is left.
    Lose(int(damage));
    if (currentHealth < 1) {
        // Has to precede Die, which chooses between explosion and plain death by this value.
        if (dieBehavior == DIEBEHAVIOR::BLOWUP) enemyEffect = ENEMYEFFECT::EXPLOSION;
        return Die();
    }
    // forceEffect only replaces the kind; freezing time and poison values still come from
    // weaponEffect, and without one there is no effect. Ice and poison return at once, so they
    // skip the sound and flinch of Hit, even if the enemy is immune to them. A shock goes on to
    // Hit.
    if (weaponEffect) switch (forceEffect == WEAPON_EFFECT::NORMAL ? weaponEffect->effectType : forceEffect) {
        case WEAPON_EFFECT::LIGHTING: Lighting(0.5f, instigator); break;
        case WEAPON_EFFECT::FREEZE: return Freeze(weaponEffect->freezeTime, instigator);
        case WEAPON_EFFECT::POISON: return Poison(weaponEffect->poisonDamagePerSec, weaponEffect->poisonTime, instigator);
        case WEAPON_EFFECT::NORMAL: break;
        }
    Hit(force, false, false, false);
}

void Enemy::Lose(int amount) {
    currentHealth -= amount;
    FloatingTextManager::Instance->ShowText(std::to_string(amount), healthBarOffset, Color::red, transform->position());
    healthBar->UpdateValue(float(currentHealth) / float(health));
}
void Enemy::CheckDamagePerFrame(float damage) {
    if (enemyState == ENEMYSTATE::DEATH) return;
    currentHealth -= int(damage);
    healthBar->UpdateValue(float(currentHealth) / float(health));
    if (currentHealth < 1) Die();
}

void Enemy::Hit(Vector2, bool, bool, bool) { SoundManager::PlaySfx(soundHit, soundHitVol); }

void Enemy::Die() {
    isPlaying = false;
    enemyState = ENEMYSTATE::DEATH;
    // Ends the growling and any poison, whose ticks would otherwise go on hurting a dead enemy.
    StopAllRoutines();
    for (auto& effect : {freezeFX, poisonFX, lightningFX})
        if (effect) effect->SetActive(false);
    if (auto coins = GetComponent<GiveCoinWhenDie>()) coins->GiveCoin();
    if (enemyEffect == ENEMYEFFECT::EXPLOSION) BlowUp();
    else SoundManager::PlaySfx(soundDie, soundDieVol);
}
void Enemy::BlowUp() {
    // The bound is drawn anew before each round, which gives 2 to 4 puddles; below, 1 or 2
    // explosions, or none when the list is empty.
    for (int i = 0; i < Random::Range(2, 5); ++i) ShowEffect(bloodPuddleFX, Near(transform->position(), 2 * randomBloodPuddlePoint));
    for (int i = 0; i < Random::Range(1, 3) && !explosionFX.empty(); ++i)
        ShowEffect(explosionFX[size_t(Random::Range(0, explosionFX.count()))], transform->position());
    SoundManager::PlaySfx(soundDieBlow, soundDieBlowVol);
}

// ---- effects: one at a time, but poison goes on under ice -------------------------------------------------------------------------

void Enemy::Freeze(float time, Ref<SceneObject>) {
    if (canBeFreeze) Hold("isFreezing", freezeFX, time);
}
void Enemy::Lighting(float time, Ref<SceneObject>) { Hold("isLighting", lightningFX, time); }

void Enemy::Hold(const char* look, Ref<SceneObject> effect, float time) {
    // Ice and shock share the FREEZE state, so whichever comes first holds, and a second is
    // dropped without lengthening it. A poison's mark is overwritten here, though its routine
    // keeps ticking.
    if (enemyEffect == ENEMYEFFECT::FREEZE) return;
    enemyEffect = ENEMYEFFECT::FREEZE;
    anim->SetBool(look, true);
    if (effect) effect->SetActive(true);
    CallLater("UnFreeze", time);
}
void Enemy::UnFreeze() {
    if (enemyEffect != ENEMYEFFECT::FREEZE || enemyState == ENEMYSTATE::DEATH) return;
    // Poison can thaw the enemy early. Were the old call left waiting, a freeze at 0 seconds for
    // 5, thawed at 2 and renewed at 3, would end at 5 instead of 8.
    CancelCalls("UnFreeze");
    enemyEffect = ENEMYEFFECT::NONE;
    anim->SetBool("isFreezing", false);
    anim->SetBool("isLighting", false);
    for (auto& effect : {freezeFX, lightningFX})
        if (effect) effect->SetActive(false);
}

void Enemy::Poison(float damage, float time, Ref<SceneObject>) {
    if (enemyEffect == ENEMYEFFECT::POISON) return;
    // Poison ends ice and shock, even for an enemy that can't be poisoned.
    UnFreeze();
    if (!canBePoison) return;
    damagePoisonPerSecond = damage;
    enemyEffect = ENEMYEFFECT::POISON;
    // After ice over poison the effect reads NONE while the old routine may still tick; stopping
    // it keeps two from running at once.
    StopRoutine(poison_);
    poison_ = StartRoutine(SufferPoison(int(time)));
}
Routine Enemy::SufferPoison(int ticks) {
    anim->SetBool("isPoisoning", true);
    if (poisonFX) poisonFX->SetActive(true);
    multipleSpeed = poisonSlowSpeed;
    for (; ticks > 0; --ticks) {
        co_await Seconds(1);
        // With 80 per second and a resistance of 10 the factor lies between 80 and 90 percent,
        // about 64 to 72 points a tick.
        Lose(int(damagePoisonPerSecond * Random::Range(90 - resistPoisonPercent, 100 - resistPoisonPercent) * 0.01f));
        if (currentHealth < 1) {
            PoisonEnd();
            Die();
            co_return;
        }
    }
    PoisonEnd();
}
void Enemy::PoisonEnd() {
    anim->SetBool("isPoisoning", false);
    multipleSpeed = 1;
    if (poisonFX) poisonFX->SetActive(false);
    // Ice may have taken over the effect meanwhile, and must not end with the poison.
    if (enemyEffect == ENEMYEFFECT::POISON) enemyEffect = ENEMYEFFECT::NONE;
}

// ---- on foot ---------------------------------------------------------------------------------------------------------------------

void SmartEnemyGrounded::Start() {
    Enemy::Start();
    isPlaying = true;
    meleeAttack = GetComponent<EnemyMeleeAttack>();
    rangeAttack = GetComponent<EnemyRangeAttack>();
    spawnItem = GetComponent<SpawnItemHelper>();
    if (meleeAttack && meleeAttack->MeleeObj) meleeAttack->MeleeObj->SetActive(true);
}

void SmartEnemyGrounded::Update() {
    Enemy::Update();
    anim->SetFloat("speed", std::fabs(velocity.y));
    // Stops an attacker at once, where the smoothing in LateUpdate would let it glide to a halt.
    if (enemyState != ENEMYSTATE::WALK) velocity = {};
}

void SmartEnemyGrounded::LateUpdate() {
    if (!isPlaying) {
        velocity = {};
        return;
    }
    const bool walks = enemyState == ENEMYSTATE::WALK && enemyEffect != ENEMYEFFECT::FREEZE && !isStopping && !isStunning;
    // The speed counts downwards and is negated for the move. It eases towards its goal in about
    // 0.1 seconds; with the defaults that goal is 3, or 3 * 0.3 = 0.9 while poisoned, and 0 for an
    // enemy that is held, stunned or attacking.
    velocity = {0, SmoothDamp(velocity.y, walks ? moveSpeed * multipleSpeed : 0, velocityXSmoothing, 0.1f, Time::frameTime()), 0};
    transform->Translate({0, -velocity.y * Time::frameTime(), 0});
    if (allowCheckAttack && enemyEffect != ENEMYEFFECT::FREEZE) CheckAttack();
}

void SmartEnemyGrounded::CheckAttack() {
    if (meleeAttack && meleeAttack->AllowAction()) {
        // The ATTACK state holds the enemy in place. It walks on once no player is found and no
        // blow is under way; the ranged check runs after this and can set ATTACK again in the same
        // frame.
        if (meleeAttack->CheckPlayer()) {
            enemyState = ENEMYSTATE::ATTACK;
            anim->SetTrigger("melee");
            meleeAttack->Check4Hit();
        } else if (!meleeAttack->isAttacking && enemyState == ENEMYSTATE::ATTACK) enemyState = ENEMYSTATE::WALK;
    }
    if (rangeAttack && rangeAttack->CheckAttack()) {
        enemyState = ENEMYSTATE::ATTACK;
        if (rangeAttack->Shoot()) anim->SetTrigger("shoot");
    }
}

void SmartEnemyGrounded::Hit(Vector2 force, bool pushBack, bool knockDownRagdoll, bool shock) {
    // The damage is already taken by now; a stunned enemy merely makes no sound, doesn't flinch
    // and drops nothing.
    if (!isPlaying || isStunning) return;
    Enemy::Hit(force, pushBack, knockDownRagdoll, shock);
    if (isDead) return;
    anim->SetTrigger("hit");
    if (spawnItem && spawnItem->spawnWhenHit) spawnItem->Spawn();
    if (pushBack) SetForce(force.x, force.y);
}
void SmartEnemyGrounded::KnockBack(Vector2 force, float) { SetForce(force.x, force.y); }

void SmartEnemyGrounded::Stun(float time) {
    StunManuallyOn();
    CallLater("StunManuallyOff", time);
}
void SmartEnemyGrounded::StunManuallyOn() {
    anim->SetTrigger("stun");
    isStunning = true;
}

void SmartEnemyGrounded::Die() {
    if (isDead) return;
    isDead = true;
    // Must come before Vanish is started, since it stops all routines.
    Enemy::Die();
    // Drops a waiting UnFreeze or StunManuallyOff.
    CancelCalls();
    // A body that still lies there must not be found by NearestTarget.
    for (auto& collider : GetComponentsInChildren<Collider2D>()) collider->enabled(false);
    if (spawnItem && spawnItem->spawnWhenDie) spawnItem->Spawn();
    anim->SetBool("isDead", true);
    // These two leave no body. Otherwise it lies for the length of its death animation and 2
    // seconds more: 1.5 gives 3.5.
    if (enemyEffect == ENEMYEFFECT::EXPLOSION || dieBehavior == DIEBEHAVIOR::DESTROY) object->SetActive(false);
    else StartRoutine(Vanish(AnimationHelper::getAnimationLength(anim, "Die") + 2));
}
Routine SmartEnemyGrounded::Vanish(float delay) {
    co_await Seconds(delay);
    ShowEffect(disableFX, (spawnDisableFX ? spawnDisableFX : transform)->position());
    object->SetActive(false);
}

}
