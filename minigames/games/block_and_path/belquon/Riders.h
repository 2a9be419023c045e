#pragma once
#include "engine/animation/animator.h"
#include "engine/physics/physics.h"
#include "minigames/games/block_and_path/belquon/Nodes.h"

// What the carts do to each other: weapons, cannons, the end wheels, and the riders' five ways to lose.
namespace Belquon {

class WeaponController;

// Sits in a cart. Whose rider falls first has lost.
class RoleController : public BaseItem {
public:
    Ref<SceneObject> emoji;  // with two faces
    bool isEnemy = false;

    void OnTriggerEnter(Ref<Collider> other) override;
    void OnCollisionEnter(const Collision& hit) override;
    void DieByWeapon(Ref<WeaponController> weapon, Ref<Collider> touched);
    void DieByBall();
    void DieByEndWheel(Ref<Collider> touched);

private:
    void DieInWater();
    void DieOnGround();
    void Lose();
    void ThrowSeat(bool asItIs = false);
    void DropJoints();
    void ShowEmoji(int hiddenFace, float seconds);
    Ref<RoleController> Winner() const;
    float Facing() const { return isEnemy ? -90 : 90; }

    bool drowned = false;
};

// The edge of a weapon, on a child of its node.
class WeaponController : public Component {
public:
    Ref<RigidBody> _rigidbody;  // the node's

    void Awake() override;
    void OnTriggerEnter(Ref<Collider> other) override;
};

// Fires every two seconds, from the first time that the player drives.
class CannonController : public Component {
public:
    Ref<Template> ballNode;

    void Awake() override;
    void OnDestroy() override;
    void StartShoot();
    void Shoot();
};

class BallController : public Component {
public:
    Ref<RigidBody> _rigidbody;
    Ref<SceneObject> cannonParent;  // the node that fired it

    void Awake() override;
    void OnCollisionEnter(const Collision& hit) override;
};

// A wheel that ends a long battle grinds both carts.
class EndWeaponController : public Component {
public:
    Ref<RigidBody> _rigidbody;

    void Awake() override;
    void OnTriggerEnter(Ref<Collider> other) override;
};

// Keeps a rider's face above its head, towards the camera.
class EmojiBehaviour : public Component {
public:
    void Update() override;
};

}
