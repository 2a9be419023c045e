#pragma once
#include "engine/draw/particles.h"
#include "engine/physics/physics2d.h"
#include "minigames/games/aim_duel_arena/ambrosk/Kit.h"

namespace Ambrosk {

class Thrower;

// A javelin: held until it is thrown, then it flies, and sticks where its tip hits a tower or a fighter.
class Bow : public Component {
public:
    Ref<Collider2D> pointCollider, mainCollider;  // the tip and the shaft; off until the throw
    float aliveLongTime = 5, aliveTime = 2;       // seconds in flight, and stuck
    Ref<RigidBody2D> _body;
    Ref<Thrower> owner;
    bool _alive = true, _attached = false, _canBeAttached = false, _flying = false, _throwed = false;
    Ref<Collider2D> _attachedObject;
    Vector3 _cachedVelocity;  // at the end of the frame before
    Vector3 _collisionPoint;
    float _angle = 0;  // its heading

    void Awake() override;
    void Update() override;
    void FixedUpdate() override;
    void LateUpdate() override;
    void OnCollisionEnter2D(const Collision2D& collision) override;

    void Show() {}
    void Throw(float angle, float power, bool isFan);  // along its right axis; isFan: to the other side
    void EnablePhysics();
    void RotateTowardsVelocity(Vector2 velocity);
    void AttachTo(Ref<Collider2D> shape, Vector3 point);
    void Kill();

private:
    Ref<SceneObject> PlaceEffect(const std::string& name, Ref<SceneObject> on) const;
};

// What a javelin can hurt.
class DamageableSurface : public Component {
public:
    virtual void OnDamage(Vector3 /*point*/, Vector3 /*projectileVelocity*/, Ref<Collider2D> /*projectileCollider*/,
                          Ref<Collider2D> /*thisCollider*/, Vector3 /*normal*/) {}
};

// Removes an effect when it has ended.
class FxU : public Component {
public:
    Ref<ParticleSystem> ps;

    void Awake() override;
    void OnParticlesStopped() override;
};

}
