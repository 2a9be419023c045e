#pragma once
#include "engine/animation/tween.h"
#include "engine/physics/physics.h"
#include "minigames/games/races_and_runners/glenthor/RoadManager.h"

// What the runner meets on the course.
namespace Glenthor {

// Stands on a tile, and falls with it.
class Prop : public Component {
public:
    Ref<SceneObject> underGround;  // the tile
    bool trigger = false;          // it falls

    void LateUpdate() override;
    void AddRig();
};

// Makes the runner's pole longer.
class PropStick : public Prop {
public:
    int num = 1;
    Vector3 orgLocalScale;

    void Start() override;
    void OnTriggerEnter(Ref<Collider> other) override;
};

// A wall in a zone: who runs into it is held until all of him has left the zone.
class Stone : public Prop {
public:
    Ref<Collider> _collider;
    bool enterTrigger = false;  // the runner is in the zone
    List<Ref<Collider>> colList;

    void Awake() override { _collider = GetComponent<Collider>(); }
    void OnTriggerEnter(Ref<Collider> other) override;
    void OnTriggerExit(Ref<Collider> other) override;
    void OnCollisionEnter(const Collision& collision) override;
};

// Lava: burns the pole of who treads on it.
class Magma : public Prop {
public:
    Ref<PlayerController> playerController;  // burns

    void OnTriggerEnter(Ref<Collider> other) override;
    void OnTriggerStay(Ref<Collider> other) override;
    void OnTriggerExit(Ref<Collider> other) override;
};

// A saw: cuts the pole, and kills who touches it with his body. Its first child is the blade, the second its rail.
class ChiLun : public Prop {
public:
    Tween rotateTween, moveTween;
    float movetime = 3;
    Vector3 relativePos;  // how far it travels, along its own axes

    void Start() override;
    void OnCollisionEnter(const Collision& collision) override;
    void OnDestroy() override;
    void StopTween() { moveTween.Kill(); }
};

// A springboard up to a raised road; or, at that road's end, what takes it away.
class JumpPos : public Prop {
public:
    Ref<BrokenRoad> nextRoad;  // the raised one
    bool isOut = false, isTrigger = false;

    void OnTriggerEnter(Ref<Collider> other) override;
};

// Makes the runner faster for a while.
class SpeedRocket : public Prop {
public:
    bool isTrigger = false;

    void Start() override;
    void OnTriggerEnter(Ref<Collider> other) override;
};

// Kills who falls into it.
class DeadPos : public Component {
public:
    void OnTriggerEnter(Ref<Collider> other) override;
};

// Shows a tip, once.
class TipsTrigger : public Component {
public:
    int strType = 0;
    bool triggered = false;

    void OnTriggerEnter(Ref<Collider> other) override;
};

}
