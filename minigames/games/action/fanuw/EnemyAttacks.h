#pragma once
#include "engine/animation/animator.h"
#include "minigames/games/action/fanuw/Projectile.h"

// What enemies attack with; each stands on the enemy's own object.
namespace tqFaNuwEnter {

// Strikes what stands in a circle before it.
class EnemyMeleeAttack : public Component {
public:
    int targetLayer = 0;  // a mask, as in all attacks
    int maxTargetPerHit = 1;
    Vector2 checkPointOffset{0, -1};
    float radiusCheck = 1;  // how far it sees; the strike reaches a fifth further
    float dealDamage = 20;
    float attackDamageDelay = 0.5f;  // into the swing
    int criticalPercent = 10;
    float meleeRate = 1, lastShoot = -999;
    bool isAttacking = false;
    Ref<SceneObject> MeleeObj;
    float soundAttacksVol = 0.5f;
    List<Ref<AudioClip>> soundAttacks;
    SharedRef<WeaponEffect> hasWeaponEffect;

    bool AllowAction() const { return Time::gameTime() - lastShoot > meleeRate; }
    bool CheckPlayer() const { return !Reached(radiusCheck).empty(); }
    void Check4Hit() { StartRoutine(Strike()); }

private:
    List<RaycastHit2D> Reached(float radius) const;
    Routine Strike();
    void Hit();
};

// Shoots straight down.
class EnemyRangeAttack : public Component {
public:
    int targetAsLayer = 0;
    Ref<AudioClip> soundShoot;
    float soundShootVolume = 0.5f, bulletSpeed = 20;
    Ref<Transform> shootingPoint;
    float damage = 30, checkTargetDistance = 5;
    Ref<Projectile> bullet;
    float shootingRate = 1, lastShoot = -999;

    bool CheckAttack() const;
    bool Shoot();  // false: not yet
};

// Throws things that fly by their own weight.
class EnemyThrowAttack : public Component {
public:
    float angleThrow = 60, throwForceMin = 290, throwForceMax = 320, addTorque = 100, throwRate = 0.5f, damage = 30;
    Ref<Transform> throwPosition;
    Ref<Template> _Grenade;
    float lastShoot = 0;
    int targetPlayer = 0;
    bool onlyAttackTheFortrest = true;
    Ref<Transform> checkPoint;
    float radiusDetectPlayer = 5;

    bool AllowAction() const { return Time::gameTime() - lastShoot > throwRate; }
    bool CheckPlayer() const;
    void Action();
    void Throw(bool isFacingRight);
};

// Calls others out of the ground beside it.
class EnemyCallMinion : public Component {
public:
    Ref<Template> minion;
    int layerAsGround = 0;
    float delayCallMin = 3, delayCallMax = 6, distanceMin = 1, distanceMax = 3;
    int numberMinionMax = 3;
    float lastCallTime = 0, delaySpawn = 0;
    bool isSpawning = false;
    List<Ref<SceneObject>> listEnemy;

    void Start() override;
    int numberEnemyLive() const;
    bool CanCallMinion() const;
    void CallMinion(bool isFacingRight);
    void TryOtherSide() { CallMinion(!facedRight_); }

private:
    bool facedRight_ = false;
};

// In an animation's state: an enemy that can throw or call others does so while this state lasts.
class SpecialAttacks : public StateBehaviour {
public:
    void Update(Ref<Animator> animator, const AnimatorState& state, int layer) override;
};

}
