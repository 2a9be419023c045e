#pragma once
#include "engine/animation/animator.h"
#include "minigames/games/aim_and_shoot/wendolich/Bird.h"

// What the birds act on.
namespace Wendolich {

// What dogs and blocks share: they sound when a bird hits them, and stand still after the result.
class Target : public Struck {
public:
    Ref<AudioClip> CollisionClip;
    Ref<RigidBody2D> rb;

    void Awake() override { rb = GetComponent<RigidBody2D>(); }
    void Start() override;
    void OnDisable() override;
    void OnCollisionEnter2D(const Collision2D& hit) override;
    void OnPause() { Freeze(rb); }

protected:
    virtual void OnBirdHit(const Collision2D&) {}
};

enum class DogState { Idle, Hurt, Fall, Laugh };

// Dies only in a deadly zone, and laughs when it has survived a push.
class Dog : public Target {
public:
    static constexpr float RestSpeed = 0.2f;

    DogState dogState = DogState::Idle;
    bool isFall = false;
    float angularDrag = 99;  // at rest

    void FixedUpdate() override;
    void OnTriggerEnter2D(Ref<Collider2D> zone) override;
    void SwitchState(DogState state);
    bool CheckIsOnHorizontalGround() const;
    void Die();
};

// A piece of what the dogs stand on or hide behind.
class Block : public Target {
public:
    Ref<Template> CollisionVFX;  // may be absent

    void OnTriggerEnter2D(Ref<Collider2D> zone) override;
    void AddVFX(Vector2 pos);
    void Die() { Destroy(object); }

private:
    void OnBirdHit(const Collision2D& hit) override;
};

// Pushes the receivers in range, and sets off the bombs among them.
void Blast(Vector3 centre, float range, float force);

// Lets a blast move its body.
class ExplosionReceiver : public Component {
public:
    Ref<Template> explosionReceivedVFX;  // may be absent
    Vector2 maxVelicity{8, 8};
    bool isBomb = false;

    void AddExplosionForce(Vector2 force, Vector3 VFXPos);
    Vector2 ClampVelocity(Vector2 v) const;
};

// A bomb that lies about, and goes off when it is hit hard.
class BombScene : public Component {
public:
    float bombForce = 2, range = 2;
    Ref<Template> explode;
    Ref<AudioClip> boomAudio;

    void OnCollisionEnter2D(const Collision2D& hit) override;
    void Explode();  // pushes nothing
};

// Blows birds along its up axis.
class Blower : public Component {
public:
    float Force = 1;

    void OnTriggerStay2D(Ref<Collider2D> other) override;
};

// Throws birds, blocks and dogs back.
class Spring : public Component {
public:
    float SpringForce = 10;
    Ref<Transform> tr;  // what is seen to bounce

    void OnTriggerEnter2D(Ref<Collider2D> other) override;
};

}
