#pragma once
#include "engine/animation/animator.h"
#include "engine/draw/renderer.h"
#include "engine/physics/physics.h"

// What stands on the track, the riders' crown, and the place of the finish.
namespace Ferrocand {
using namespace engine;

class Bike;

// Throws a bike up. Its children are pairs of pads: one in the player's lane, one in the computer's.
class Trampoline : public Component {
public:
    float Force = 1;
    float fptime = 0, fatime = 0;  // frames that the player, the computer has spent over a pad
    void Update() override;

private:
    bool Counts(Ref<Transform> rider, Ref<Transform> pad, float& frames) const;
};

// A belt that carries the bikes along, or back.
class conveyor : public Component {
public:
    Ref<MeshRenderer> meshRenderer;
    bool goforword = false;
    float speed = 1;
    float ftime = 0;  // how far the belt has run

    void Start() override { meshRenderer = GetComponent<MeshRenderer>(); }
    void Update() override;
    void OnTriggerEnter(Ref<Collider> other) override;
    void OnTriggerStay(Ref<Collider> other) override;
};

// Speeds the first bike that takes it up, for a while.
class PowerDash : public Component {
public:
    bool accelerate = false;  // used up
    Ref<Transform> transCar;  // what took it

    void OnTriggerEnter(Ref<Collider> other) override;
    void End();

private:
    Ref<Bike> Taker() const;
};

// A wooden block that clatters when wheels knock it about.
class WooddeScr : public Component {
public:
    bool isbno = true;  // quiet
    Ref<RigidBody> rig;

    void Start() override;
    void OnCollisionEnter(const Collision& collision) override;
    void Listen() { isbno = false; }
};

// A box in the way that breaks at the fifth blow.
class BoxBomb : public Component {
public:
    int pengci = 0;  // blows
    Ref<Animator> ani;
    Ref<BoxCollider> box;

    void Awake() override { box = GetComponent<BoxCollider>(); }
    void OnPneg();
};

class Rolling : public Component {
public:
    bool clockwise = false;
    float speed = 1;  // at most
    void Update() override;
};

class Windmill : public Component {
public:
    void Start() override;
    void FixedUpdate() override;
};

class StarRock : public Component {
public:
    float speed = 0.1f;  // degrees a second
    void Update() override { transform->Rotate({0, 0, speed * Time::frameTime()}); }
};

// A platform that goes up and down.
class UpandDown : public Component {
public:
    enum class moveposition { Up, Down, HalfUp, HalfDown };
    bool bnext = false;  // the next swing is due
    float fspeed = 1;    // seconds of half a swing
    float DelayT = 0;    // more of them for the first one
    moveposition dirMove = moveposition::Up;

    void Start() override;
    void Update() override;

private:
    void Swing(float height, float seconds);
    float next_ = 0;  // how far it will go
};

// A rider, who may wear the leader's crown.
class ManNode : public Component {
public:
    Ref<SceneObject> head;
    bool isflag = false;  // wears it
    Vector3 speed{0, 2, 0};

    void Update() override;
    void OnsetWangGuan();
    void OnHideWangGuan() { isflag = false; }
};

// Where a track ends: the finish is put there.
class ChanEnd : public Component {
public:
    void Awake() override;
    void Onset();
};

}
