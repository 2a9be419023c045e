#pragma once
#include "minigames/games/grow_fight_demolish/eblorn/EblornEnter.h"

namespace Eblorn {

// What a dragged limb picks up and carries. It rides on moving boards.
class Prop : public Component {
public:
    bool inHand = false;
    Ref<RigidBody> rig;
    Ref<Transform> oriParent;
    Ref<Transform> followParent;  // the board
    Vector3 followOffset;
    Ref<Transform> limb;  // the sensor that holds it

    void Awake() override;
    void LateUpdate() override;
    void OnCollisionEnter(const Collision& c) override;
    void OnCollisionExit(const Collision& c) override;
    void HoldProp(Ref<Transform> trans);
    void PutDown();
};

// A bomb: it goes off on a brick.
class Boom : public Prop {
public:
    void OnCollisionEnter(const Collision& c) override;
};

// Carried into a gun, it is fired at wood and enemies.
class Bullet : public Prop {
public:
    float speed = 0, waitTime = 0;
    bool shoot = false;  // it has been fired
    Vector3 dir;

    void OnTriggerEnter(Ref<Collider> other) override;
    void OnCollisionEnter(const Collision& c) override;
    void Shoot();
};

// Destroys enemies and bubbles.
class Weapon : public Prop {
public:
    void OnTriggerEnter(Ref<Collider> other) override;
    void OnCollisionEnter(const Collision& c) override;
};
void DestroyEnemyOrBubble(Ref<SceneObject> touched);

// Marks what a bullet is loaded into.
class Gun : public Component {};

// Keeps up a supply of props, and clears away those that fall into its trigger.
class PropLoop : public Component {
public:
    bool loop = false;  // one every loopTime; else one for each that is lost
    float loopTime = 0, loopTimer = 0;
    Ref<Transform> oriPos, propParent;
    List<Ref<Prop>> props;  // the hidden models

    void Awake() override;
    void Update() override;
    void OnTriggerEnter(Ref<Collider> other) override;
    void CreateProp();
};

}
