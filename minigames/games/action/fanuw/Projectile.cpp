#include "minigames/games/action/fanuw/Projectile.h"
#include "minigames/games/action/fanuw/Grenade.h"
#include "minigames/games/action/fanuw/LevelEnemyManager.h"
#include "minigames/games/action/fanuw/screen/Guides.h"
#include "minigames/games/action/fanuw/screen/SoundManager.h"

using namespace engine;

DESCRIBE(tqFaNuwEnter::Projectile, Component) {
    FIELDS(Speed, LayerCollision, Explosion)
    STATE(Owner, Direction, InitialVelocity, CanGoBackOwner, NewDamage, force, weaponEffect, lastPosition)
    OVERLOAD(Initialize, void(Ref<SceneObject>, Vector2, Vector2, float, bool, bool, float, SharedRef<tqFaNuwEnter::WeaponEffect>))
    OVERLOAD(Initialize,
             void(Ref<SceneObject>, Vector2, Vector2, float, bool, float, float, Vector2, SharedRef<tqFaNuwEnter::WeaponEffect>))
}
DESCRIBE(tqFaNuwEnter::ArrowProjectile, tqFaNuwEnter::Projectile) {
    FIELDS(Damage, DestroyEffect, ExplosionObj, timeToLive, soundHitEnemy, soundHitNothing, soundHitEnemyVolume, soundHitNothingVolume)
    STATE(timeToLiveCounter, criticalDamage, arrowEffect, forceEffect, speed)
    METHODS(Init, TakeDamage)
}
DESCRIBE(tqFaNuwEnter::SimpleProjectile, tqFaNuwEnter::Projectile) {
    FIELDS(Damage, DestroyEffect, timeToLive, soundHitEnemy, soundHitEnemyVolume, spawnGrenade)
    STATE(timeToLiveCounter)
    METHODS(TakeDamage)
}

namespace tqFaNuwEnter {

void Projectile::Initialize(Ref<SceneObject> owner, Vector2 direction, Vector2 initialVelocity, float speed, bool isExplosion,
                            bool canGoBackToOwner, float _newDamage, SharedRef<WeaponEffect> _weaponEffect) {
    transform->right(direction);
    CanGoBackOwner = isExplosion && canGoBackToOwner;
    Initialize(owner, direction, initialVelocity, speed, isExplosion, _newDamage, 0, force, _weaponEffect);
}
void Projectile::Initialize(Ref<SceneObject> owner, Vector2 direction, Vector2 initialVelocity, float speed, bool isExplosion,
                            float _newDamage, float, Vector2 _force, SharedRef<WeaponEffect> _weaponEffect) {
    Owner = owner;
    Direction = direction;
    InitialVelocity = initialVelocity;
    NewDamage = _newDamage;
    Explosion = isExplosion;
    force = _force;
    weaponEffect = _weaponEffect;
    if (speed != -1) Speed = speed;
    BeginHere();
    OnInitialized();
}

void Projectile::Update() {
    const Vector2 from = std::exchange(lastPosition, Vector2(transform->position()));
    for (auto& hit : Physics2D::LinecastAll(from, lastPosition, LayerCollision)) {
        auto other = hit.object->GetComponent<Projectile>();
        auto bullet = As<SimpleProjectile>(other);
        auto receiver = hit.object->GetComponent<ICanTakeDamage>();
        if (bullet && bullet->Owner == Owner) OnCollideOwner(hit);
        else if (receiver && !other) OnCollideTakeDamage(hit, receiver);
        else OnCollideOther(hit);
    }
}

// ---- arrows ----------------------------------------------------------------------------------------------------------------------

void ArrowProjectile::Init(int damage, float _speed, bool isCritical, SharedRef<WeaponEffect> _arrowEffect, WEAPON_EFFECT _forceEffect) {
    BeginHere();
    Damage = int(float(damage) * Random::Range(0.9f, 1.1f));
    speed = _speed;
    criticalDamage = isCritical;
    arrowEffect = _arrowEffect;
    forceEffect = _forceEffect;
}
void ArrowProjectile::OnEnable() { timeToLiveCounter = timeToLive; }

void ArrowProjectile::Update() {
    Projectile::Update();
    transform->Translate({0, speed * Time::frameTime(), 0});
    timeToLiveCounter -= Time::frameTime();
    if (timeToLiveCounter <= 0) object->SetActive(false);
}

void ArrowProjectile::OnCollideTakeDamage(const RaycastHit2D& hit, Ref<ICanTakeDamage> receiver) {
    if (criticalDamage) FloatingTextManager::Instance->ShowText("CRIT!", {0, 1}, Color::yellow, hit.transform->position(), 30);
    receiver->TakeDamage(float(Damage), {}, transform->position(), Owner, BODYPART::NONE, arrowEffect, forceEffect);
    SoundManager::PlaySfx(soundHitEnemy, soundHitEnemyVolume);
    End();
}
void ArrowProjectile::OnCollideOther(const RaycastHit2D&) {
    SoundManager::PlaySfx(soundHitNothing, soundHitNothingVolume);
    if (object->active()) StartRoutine(EndLater());
}

Routine ArrowProjectile::EndLater() {
    co_await Seconds(3);
    End();
}
void ArrowProjectile::End() {
    if (!object->active()) return;  // it has hit two at once
    ShowEffect(DestroyEffect, transform->position());
    if (Explosion && ExplosionObj) PlaceInLevel(ExplosionObj, transform->position());
    object->SetActive(false);
}

// ---- bullets ---------------------------------------------------------------------------------------------------------------------

void SimpleProjectile::Update() {
    Projectile::Update();
    timeToLiveCounter -= Time::frameTime();
    if (timeToLiveCounter <= 0) End();
    transform->Translate(Vector2(Direction.x + InitialVelocity.x, Direction.y) * (Speed * Time::frameTime()), true);
}

void SimpleProjectile::OnCollideTakeDamage(const RaycastHit2D&, Ref<ICanTakeDamage> receiver) {
    receiver->TakeDamage(damage(), {}, transform->position(), Owner, BODYPART::NONE, weaponEffect);
    SoundManager::PlaySfx(soundHitEnemy, soundHitEnemyVolume);
    End();
}

void SimpleProjectile::End() {
    if (!object->active()) return;
    ShowEffect(DestroyEffect, transform->position());
    if (spawnGrenade) PlaceInLevel(spawnGrenade, transform->position())->GetComponent<Grenade>()->Init(transform->position(), damage());
    object->SetActive(false);
}

}
