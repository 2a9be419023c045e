#pragma once
#include "engine/device/sound.h"
#include "engine/physics/physics2d.h"
#include "minigames/games/action/fanuw/GameManager.h"

namespace tqFaNuwEnter {

// Flies, and hits whatever lies on its way since the frame before.
class Projectile : public Component {
public:
    float Speed = 3;
    int LayerCollision = 0;  // a mask
    Ref<SceneObject> Owner;
    Vector2 Direction, InitialVelocity;
    bool CanGoBackOwner = false;
    float NewDamage = 0;     // replaces the template's, unless 0
    bool Explosion = false;  // an arrow leaves its ExplosionObj
    Vector2 force;
    SharedRef<WeaponEffect> weaponEffect;
    Vector2 lastPosition;  // up to here it has looked for what it hits

    void Start() override { BeginHere(); }
    void Update() override;
    // A speed of -1 leaves the template's.
    void Initialize(Ref<SceneObject> owner, Vector2 direction, Vector2 initialVelocity, float speed, bool isExplosion,
                    bool canGoBackToOwner, float _newDamage, SharedRef<WeaponEffect> _weaponEffect);
    void Initialize(Ref<SceneObject> owner, Vector2 direction, Vector2 initialVelocity, float speed, bool isExplosion, float _newDamage = 0,
                    float critPercent = 0, Vector2 _force = {}, SharedRef<WeaponEffect> _weaponEffect = {});

protected:
    Projectile() = default;
    void BeginHere() { lastPosition = transform->position(); }  // a copy from the pool forgets where it was before
    virtual void OnInitialized() {}
    virtual void OnCollideOwner(const RaycastHit2D&) {}
    virtual void OnCollideTakeDamage(const RaycastHit2D& hit, Ref<ICanTakeDamage> receiver) = 0;
    virtual void OnCollideOther(const RaycastHit2D& hit) = 0;
};

// The crossbow's.
class ArrowProjectile : public Projectile, public ICanTakeDamage {
public:
    int Damage = 30;
    Ref<Template> DestroyEffect, ExplosionObj;
    float timeToLive = 3, timeToLiveCounter = 0;
    Ref<AudioClip> soundHitEnemy, soundHitNothing;
    float soundHitEnemyVolume = 0.5f, soundHitNothingVolume = 0.5f;
    bool criticalDamage = false;  // only says so
    SharedRef<WeaponEffect> arrowEffect;
    WEAPON_EFFECT forceEffect = WEAPON_EFFECT::NORMAL;
    float speed = 1;

    void Init(int damage, float _speed, bool isCritical, SharedRef<WeaponEffect> _arrowEffect, WEAPON_EFFECT _forceEffect);
    void OnEnable() override;
    void Update() override;
    void TakeDamage(float, Vector2, Vector2, Ref<SceneObject>, BODYPART, SharedRef<WeaponEffect>, WEAPON_EFFECT) override { End(); }

protected:
    void OnCollideTakeDamage(const RaycastHit2D& hit, Ref<ICanTakeDamage> receiver) override;
    void OnCollideOther(const RaycastHit2D& hit) override;

private:
    void End();
    Routine EndLater();
};

// The bullets of soldiers and enemies, and what enemies throw.
class SimpleProjectile : public Projectile, public ICanTakeDamage {
public:
    int Damage = 30;
    Ref<Template> DestroyEffect;
    float timeToLive = 3, timeToLiveCounter = 0;
    Ref<AudioClip> soundHitEnemy;
    float soundHitEnemyVolume = 0.5f;
    Ref<Template> spawnGrenade;  // goes off where it ends

    void OnEnable() override { timeToLiveCounter = timeToLive; }
    void Update() override;
    void TakeDamage(float, Vector2, Vector2, Ref<SceneObject>, BODYPART, SharedRef<WeaponEffect>, WEAPON_EFFECT) override { End(); }

protected:
    void OnCollideTakeDamage(const RaycastHit2D& hit, Ref<ICanTakeDamage> receiver) override;
    void OnCollideOther(const RaycastHit2D&) override { End(); }

private:
    float damage() const { return NewDamage == 0 ? float(Damage) : NewDamage; }
    void End();
};

}
