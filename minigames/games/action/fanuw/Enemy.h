/*
 * Declares what enemies share in health, effects and death, the bar that shows the health, and the
 * walking enemy built on them. A hit enters by TakeDamage; the virtual methods are where a kind of
 * enemy adds its own reaction, and those with an empty body are optional. A derived class that
 * overrides Start, Update or Die still has to call the Enemy version, which sets up the bar and
 * animator, mirrors the bar and marks the death.
 */
#pragma once
#include "engine/animation/animator.h"
#include "engine/device/sound.h"
#include "engine/draw/sprite.h"
#include "minigames/games/action/fanuw/Drops.h"

namespace tqFaNuwEnter {

// Only named here, as the Ref members need no more; Enemy.cpp includes EnemyAttacks.h.
class EnemyMeleeAttack;
class EnemyRangeAttack;

// Shows an enemy's health above it for a moment after each change.
class HealthBarEnemyNew : public Component {
public:
    // Scaled in x by the share of health left, from 1 down to 0.
    Ref<Transform> healthBar;
    float showTime = 1, hideSpeed = 0.5f;  // seconds shown, seconds of fading
    Ref<SpriteRenderer> backgroundImage, barImage;
    // Taken in Awake, before the images are made transparent.
    Color oriBGImage, oriBarImage;
    Ref<Transform> target;
    Vector3 offset;

    void Awake() override;
    void Update() override;
    void Init(Ref<Transform> _target, Vector3 _offset) {
        target = _target;
        offset = _offset;
    }
    // Takes a share, not points: 30 of 120 is 0.25. At 0 or less the bar is switched off.
    void UpdateValue(float value);
    void HideBar();
};

// What all enemies share: health, its bar, the three effects of the boost arrows, and death.
class Enemy : public Component, public ICanTakeDamage {
public:
    float walkSpeed = 3;
    DIEBEHAVIOR dieBehavior = DIEBEHAVIOR::NORMAL;
    float multipleSpeed = 1;  // slower while poisoned
    // Full health, and the divisor of the bar's share, so it must not be 0.
    int health = 100;
    Ref<Template> hitFX, disableFX, bloodPuddleFX;  // from the pool, as are the explosions
    // Where disableFX appears; the enemy's own place unless set.
    Ref<Transform> spawnDisableFX;
    List<Ref<Template>> explosionFX;
    Vector2 randomHitPoint{0.2f, 0.2f}, randomBloodPuddlePoint{0.5f, 0.25f}, healthBarOffset{0, 1.5f};
    ENEMYSTATE enemyState = ENEMYSTATE::IDLE;
    // Holds one effect at a time; FREEZE covers a shock as well.
    ENEMYEFFECT enemyEffect = ENEMYEFFECT::NONE;
    Ref<SceneObject> freezeFX, poisonFX, lightningFX;
    bool canBeFreeze = true, canBePoison = true;
    // The resistance is a percentage taken off each poison tick, with 0 to 10 points more at
    // random.
    float resistPoisonPercent = 10, poisonSlowSpeed = 0.3f, damagePoisonPerSecond = 0;
    float soundHitVol = 0.5f, soundDieVol = 0.5f, soundDieBlowVol = 0.5f, soundAggressiveVolume = 0.5f;
    List<Ref<AudioClip>> soundHit, soundDie, soundDieBlow, soundAggressive;
    float soundAggressiveDelayMin = 2, soundAggressiveDelayMax = 8, chanceToPlayAggressive = 0.5f;
    int currentHealth = 0;
    Vector2 hitPos;
    bool isPlaying = false;   // alive and enabled
    bool isStopping = false;  // neither moves nor can be hurt
    bool isStunning = false;
    Ref<HealthBarEnemyNew> healthBar;
    Ref<Animator> anim;
    // Copied from walkSpeed in Start, so a change while the enemy lives belongs here.
    float moveSpeed = 0;
    BODYPART _bodyPart = BODYPART::NONE;
    Vector2 _bodyPartForce;
    float _damage = 0;

    void OnEnable() override { isPlaying = true; }
    void Start() override;
    void Update() override;
    void TakeDamage(float damage, Vector2 force, Vector2 hitPoint, Ref<SceneObject> instigator, BODYPART bodyPart,
                    SharedRef<WeaponEffect> weaponEffect, WEAPON_EFFECT forceEffect) override;
    void CheckDamagePerFrame(float damage);
    virtual void Hit(Vector2 force, bool pushBack, bool knockDownRagdoll, bool shock);
    virtual void KnockBack(Vector2 /*force*/, float /*stunningTime*/) {}
    virtual void Die();
    virtual void Freeze(float time, Ref<SceneObject> instigator);
    virtual void Lighting(float time, Ref<SceneObject> instigator);
    virtual void Poison(float damage, float time, Ref<SceneObject> instigator);
    virtual void Stun(float /*time*/) {}
    virtual void StunManuallyOn() {}
    virtual void StunManuallyOff() {}
    void UnFreeze();
    void UnLighting() { UnFreeze(); }
    void PoisonEnd();

    void AnimSetTrigger(const std::string& name) { anim->SetTrigger(name); }
    void AnimSetBool(const std::string& name, bool value) { anim->SetBool(name, value); }
    void AnimSetFloat(const std::string& name, float value) { anim->SetFloat(name, value); }
    void SetEnemyState(ENEMYSTATE state) { enemyState = state; }
    void SetEnemyEffect(ENEMYEFFECT effect) { enemyEffect = effect; }
    // Poison doesn't hinder attacks; ice and shock do.
    bool CanAttack() const { return isPlaying && enemyEffect != ENEMYEFFECT::FREEZE; }
    bool isFacingRight() const { return transform->eulerAngles().y == 180; }

protected:
    void Lose(int amount);  // health, with a number that rises from it

private:
    // look names an animator flag that UnFreeze has to clear, so a new one must be added there
    // too.
    void Hold(const char* look, Ref<SceneObject> effect, float time);
    void BlowUp();
    Routine Growl();
    Routine SufferPoison(int ticks);
    // Kept so that a new poisoning can stop the one before.
    RoutineHandle poison_;
};

// An enemy on foot: walks down the field to the wall, and attacks what it reaches.
class SmartEnemyGrounded : public Enemy {
public:
    bool isDead = false;
    Vector3 velocity;  // y: how fast it walks down
    bool allowCheckAttack = true;
    Ref<EnemyMeleeAttack> meleeAttack;
    Ref<EnemyRangeAttack> rangeAttack;
    Ref<SpawnItemHelper> spawnItem;
    // What SmoothDamp remembers between frames; it serves the y speed.
    float velocityXSmoothing = 0;

    void Start() override;
    void Update() override;
    void LateUpdate() override;
    void Hit(Vector2 force, bool pushBack, bool knockDownRagdoll, bool shock) override;
    void KnockBack(Vector2 force, float stunningTime) override;
    void Die() override;
    void Stun(float time) override;
    void StunManuallyOn() override;
    void StunManuallyOff() override { isStunning = false; }
    // LateUpdate then eases the speed back to walking pace.
    void SetForce(float x, float y) { velocity = {x, y, 0}; }

private:
    void CheckAttack();
    Routine Vanish(float delay);
};

}
