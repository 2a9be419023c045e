/*
 * Takes a javelin from the hand to its end. Awake keeps the body kinematic and the colliders off,
 * Throw wakes both and gives it speed, and FixedUpdate turns it along its path until its tip
 * strikes: towers and damageable surfaces hold it, weapons only get an effect. The flags _throwed,
 * _flying, _canBeAttached and _attached guard these steps, and Update counts down the flight, or
 * the rest in the target, before Kill.
 */
#include "minigames/games/aim_duel_arena/ambrosk/Bow.h"
#include "minigames/games/aim_duel_arena/ambrosk/GameMgr.h"
#include "minigames/games/aim_duel_arena/ambrosk/SoundMgr.h"
#include "minigames/games/aim_duel_arena/ambrosk/Thrower.h"

DESCRIBE(Ambrosk::Bow, engine::Component) {
    FIELDS(pointCollider, mainCollider, aliveLongTime, aliveTime)
    STATE(_body, owner, _alive, _attached, _canBeAttached, _flying, _throwed, _attachedObject, _cachedVelocity, _collisionPoint, _angle)
    METHODS(Show, Throw, EnablePhysics, RotateTowardsVelocity, AttachTo, Kill)
}
DESCRIBE(Ambrosk::DamageableSurface, engine::Component) { METHODS(OnDamage) }
DESCRIBE(Ambrosk::FxU, engine::Component) { FIELDS(ps) }

namespace Ambrosk {

constexpr float WeaponFxPause = 0.3f, HitFxScale = 0.3f, SecondsToGo = 0.3f;

void Bow::Awake() {
    _body = GetComponent<RigidBody2D>();
    _body->isKinematic(true);
    pointCollider->enabled(false);
    mainCollider->enabled(false);
}

void Bow::EnablePhysics() {
    _body->collisionDetectionMode(CollisionDetectionMode::Continuous);
    _body->bodyType(BodyType2D::Dynamic);
    pointCollider->enabled(true);
    mainCollider->enabled(true);
}

void Bow::Throw(float, float power, bool isFan) {
    EnablePhysics();
    _throwed = _flying = _canBeAttached = true;
    // The right axis gives the way and power the speed: an axis of (0.8, 0.6) at power 10 starts
    // at (8, 6), and with isFan at (-8, 6). The unnamed angle plays no part.
    Vector2 velocity = Vector2(transform->right()) * power;
    if (isFan) velocity.x = -velocity.x;
    _body->velocity(velocity);
    RotateTowardsVelocity(velocity);
}

void Bow::RotateTowardsVelocity(Vector2 velocity) {
    // Without speed there is no heading; atan2(0, 0) is 0 and would lay the javelin flat.
    if (velocity == Vector2::zero) return;
    _angle = std::atan2(velocity.y, velocity.x) * RadToDeg;
    transform->rotation(Quaternion::AngleAxis(_angle, Vector3::forward));
}

void Bow::FixedUpdate() {
    if (_alive && _flying && _canBeAttached && !_attached) RotateTowardsVelocity(_body->velocity());
}
// OnDamage gets this speed, because by then AttachTo has stopped the body.
void Bow::LateUpdate() { _cachedVelocity = _body->velocity(); }

void Bow::Update() {
    // Two clocks: aliveLongTime runs until it sticks, aliveTime after that. Kill clears _alive, so
    // neither runs on; a stuck javelin is also hidden at once, not after the 0.3 seconds that Kill
    // leaves.
    if (!_alive || !_throwed) return;
    if (!_attached) {
        if ((aliveLongTime -= Time::frameTime()) <= 0) Kill();
    } else if (!_flying && (aliveTime -= Time::frameTime()) <= 0 && _attachedObject) {
        _attachedObject = nullptr;
        Kill();
        object->SetActive(false);
    }
}

void Bow::Kill() {
    _alive = false;
    Destroy(object, SecondsToGo);
}

// ---- hits ------------------------------------------------------------------------------------------------------------------------

void Bow::OnCollisionEnter2D(const Collision2D& collision) {
    auto struck = collision.object;
    if (struck->tag == Tag::Kill) return Destroy(object);
    if (collision.contacts.empty()) return;
    auto& contact = collision.contacts[0];
    if (!contact.thisCollider) return;
    _collisionPoint = contact.point;
    if (contact.thisCollider->name() != Const::NANME_JAVELIN_HEAD || !_throwed || !_flying || !_canBeAttached || _attached) return;

    if (struck->tag == Tag::Tower) {
        SoundMgr::Instance->PlaySoundHitTower();
        PlaceEffect(Const::FX_WALL, struck);
        return AttachTo(collision.collider, _collisionPoint);
    }
    if (struck->tag == Tag::Weapon) {
        auto game = GameMgr::Instance();
        // mWeaponFxTime is shared by all javelins: after a clash at 10.0 seconds, one at 10.2
        // stays silent and one at 10.4 is heard. Either way the javelin isn't attached.
        if (Time::gameTime() - game->mWeaponFxTime < WeaponFxPause) return;
        game->mWeaponFxTime = float(Time::gameTime());
        SoundMgr::Instance->PlaySoundHitWeapon();
        PlaceEffect(Const::FX_WEAPON, struck)->transform->localScale(Vector3::one);
        return;
    }
    auto surfaces = collision.collider->GetComponentsInChildren<DamageableSurface>();
    if (surfaces.empty()) return;
    if (owner) {
        auto fire = PlaceEffect(Const::FX_HIT, struck)->transform;
        fire->localScale(Vector3::one * HitFxScale);
        fire->rotation(Quaternion::identity);
        auto blood = owner->xue;
        blood->transform->position({_collisionPoint.x, _collisionPoint.y, blood->transform->position().z});
        blood->Play();
    }
    AttachTo(collision.collider, _collisionPoint);  // first, as a hit may end the level
    surfaces[0]->OnDamage(_collisionPoint, _cachedVelocity, pointCollider, collision.collider, {});
}

// As a child of what it hit, the javelin moves along with it, and with both colliders off it
// strikes nothing more.
void Bow::AttachTo(Ref<Collider2D> shape, Vector3) {
    if (_attached || _body->isKinematic()) return;
    _attached = true;
    _canBeAttached = _flying = false;
    _body->bodyType(BodyType2D::Static);  // which takes its speed
    _body->bodyType(BodyType2D::Kinematic);
    _attachedObject = shape;
    transform->SetParent(shape->transform);
    pointCollider->enabled(false);
    mainCollider->enabled(false);
}

Ref<SceneObject> Bow::PlaceEffect(const std::string& name, Ref<SceneObject> on) const {
    auto effect = PrefabPoolManager::Instance->Get(BundleLoader::PrefabFullPath(name));
    effect->transform->SetParent(on->transform);
    effect->transform->position(_collisionPoint);
    return effect;
}

// Callback makes the particle system announce its end, which OnParticlesStopped needs to remove
// the object.
void FxU::Awake() { ps->stopAction = StopAction::Callback; }
void FxU::OnParticlesStopped() { Destroy(object); }

}
