#pragma once
#include "engine/physics/wheel.h"
#include "minigames/games/races_and_runners/tessumo/DrawLine.h"

namespace Tessumo {

class WheelColCtrl;
class WheelCtrl;

// A car: loose axles and a seat, held together by the frame on its two sides.
class CharactorCtrl : public Component {
public:
    bool carMode = false;  // rolls on wheel colliders
    float moveSpeed = 0;   // of the wheels; for wheel colliders the torque
    float maxSpeed = 0;
    Ref<Transform> carL, carR, chair, otherAxis;
    Ref<Material> mat;
    List<Ref<WheelCtrl>> wheels;
    List<Ref<WheelColCtrl>> wheelCols;
    List<Ref<Transform>> axises;  // all that a stroke can reach
    Ref<Transform> chairPlayer;   // wheels that get too far from it break off
    Ref<Transform> car, wheelModel;
    CarType carType = CarType::Player;

    void Awake() override;
    void Start() override { Init(); }
    virtual void StartRace();  // its parts are bodies from now on

protected:
    void Drive();

private:
    void Init();
};

// Drives while a finger is on the screen.
class PlayerCtrl : public CharactorCtrl {
public:
    bool firstRun = true;
    void FixedUpdate() override;
};
class EnemyCtrl : public CharactorCtrl {
public:
    void FixedUpdate() override;
};

// The wheels of an axle.
class WheelMgr : public Component {
public:
    List<Ref<WheelCtrl>> wheels;
    Ref<Transform> axis;
    Ref<CharactorCtrl> playerCtrl;
    void Awake() override;
};

// A wheel pushes its axle along when it is on the ground and a frame holds the axle.
class WheelCtrl : public Component {
public:
    static inline float BREAK_DISTANCE = 4;  // from the seat; farther off it is broken

    CarType carType = CarType::Player;
    Ref<Transform> modelWheel;
    Ref<RigidBody> rig;  // the axle's
    bool isGround = false;
    Ref<Axis> axis;
    float speed = 0;
    float stopTime = 1.2f, stopTimer = 0, OriZ = 0;  // braking after the race, from that speed
    bool stopCar = false;
    float groundTimer = 0, groundTime = 0.5f;  // a landing after so long in the air is heard
    bool canCrash = false;
    Ref<WheelMgr> wheelMgr;
    bool broken = false;

    void WheelMove(float moveSpeed, float maxSpeed);
    void Awake() override;
    void Start() override;
    void FixedUpdate() override;
    void Update() override;
    void OnCollisionEnter(const Collision& c) override;
    void OnCollisionStay(const Collision& c) override;
    void OnCollisionExit(const Collision& c) override;
};

// A pair of wheel colliders.
class WheelColCtrl : public Component {
public:
    Ref<WheelCollider> leftCol, rightCol;
    Ref<Transform> leftM, rightM;
    float angle = 0, angleSpeed = 0;

    void WheelsControl_Update(float moveSpeed) { leftCol->motorTorque = rightCol->motorTorque = moveSpeed; }
    void WheelsControl_Brake(float brakeSpeed) { leftCol->brakeTorque = rightCol->brakeTorque = brakeSpeed; }
    void Update() override;
};

// A car on four wheel colliders that drives while a finger is down.
class CarCtrl : public Component {
public:
    float angle = 0, angleSpeed = 0, moveSpeed = 0;
    Ref<RigidBody> rig;
    Ref<WheelCollider> leftF, leftB, rightF, rightB;
    Ref<Transform> model_leftF, model_leftB, model_rightF, model_rightB;
    void Update() override;
};

class ItemChild : public Component {
public:
    Ref<RigidBody> rig;
    CarType carType = CarType::Player;
    void Awake() override { rig = GetComponentInParent<RigidBody>(); }
};

}
