#pragma once
#include "engine/physics/joint2d.h"
#include "engine/physics/physics2d.h"
#include "minigames/games/component_games/vosarnovel/Copies.h"

// What takes part in a run: vehicles, zones and hazards. Tags: "Player" is a vehicle's collider, "tag1" wrecks it, "Road" is a road,
// "Respawn" a piece of the bridge in space.
namespace DezoroRevo::VoSarnovel {

class GridPoint;

// Tells its vehicle of obstacles.
class SarnLevel_Wheel : public TrelmMono {
public:
    Event<Collision2D> onCollisionEnter2D;
    void OnCollisionEnter2D(const Collision2D& hit) override;
};

// Drives to the right, until it has arrived or is wrecked: also by standing still.
class SarnLevel_Car : public TrelmMono {
public:
    float winWaitTime = 6, normalWaitTime = 2;  // how long it may stand still, after the goal and before it
    std::string beginSfx, endSfx, doingSfx;
    bool isLevelCompleted = false, isLevelDestroyed = false;
    Ref<RigidBody2D> leftWheelRb, rightWheelRb, carRb;
    float torque = 10, force = 10;
    bool canUpdate = false;
    Vector3 prePos;
    bool isNotMoving = false;
    float isNotMovingTimer = 0;
    float waitTime = 0;  // before it starts; content gives three times as much
    Ref<PhysicObject2D> p2d;
    Ref<PhysicObject3D> p3d;
    Ref<SarnLevel_Wheel> wheel1, wheel2;
    Ref<AudioSource> doingSfxSource;
    Event<Ref<SarnLevel_Car>> onSetNotMoving;
    std::string carType;

    void SetCanUpdate(bool canUpdate);
    void SetLevelCompleted();
    void SetLevelDestroyed(const std::string& crashSound);
    void OnP2DDestro();  // an obstacle or a hazard hit it

    void Start() override;
    void Update() override;
    void FixedUpdate() override;
    void OnCollisionEnter2D(const Collision2D& hit) override;
    void OnDisable() override;

private:
    List<Ref<RigidBody2D>> Bodies() const { return {carRb, leftWheelRb, rightWheelRb}; }
    void OnWheelHit(Collision2D hit) { OnCollisionEnter2D(hit); }
    void Switch(bool on);
    Routine SetOff();
    Routine Explode();
    void SilenceEngine(const std::string& with);
    RoutineHandle settingOff_, exploding_;
};

class SarnLevel_WinLoseCollider : public TrelmMono {
public:
    bool isWin = false;
    Callback<void(Ref<Collider2D>)> onTriggerEnter;
    void OnTriggerEnter2D(Ref<Collider2D> other) override { onTriggerEnter.Try(other); }
};

class SarnLevel_Water : public TrelmMono {
public:
    Ref<MeshRenderer> cube;  // shown while the player draws

    void BeginRun();
    void EndRun();
    void OnTriggerEnter2D(Ref<Collider2D> other) override;  // roads sink
};

// Holds an anchor in the air.
class SarnLevel_Balloon : public TrelmMono {
public:
    Ref<RigidBody2D> rb2d, gridRb2d;
    Ref<GridPoint> grid;  // marks the anchor's place
    bool canUpdate = false;
    Ref<HingeJoint2D> joint;

    void SetCanUpdate(bool canUpdate);
};

inline namespace UI {

// Flies through the scene and tears away what it meets.
class SarnLevel_AirPlaner : public TrelmMono {
public:
    std::string beginSfx, endSfx, doingSfx;
    void OnTriggerEnter(Ref<Collider> other) override;
};

}

// Takes away pieces that touch it.
class SarnLevel_Test : public TrelmMono {
public:
    void OnCollisionEnter2D(const Collision2D& hit) override;
};

}
