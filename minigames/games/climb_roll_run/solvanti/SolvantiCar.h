#pragma once
#include "engine/animation/animator.h"
#include "engine/draw/particles.h"
#include "engine/physics/physics.h"
#include "minigames/games/climb_roll_run/solvanti/SolvantiEnter.h"

// What stands and drives on a stage.
namespace Solvanti {

// A car of the player's: it crashes, or tells that it has stopped outside the frames.
class SolvantiCar : public Component {
public:
    Ref<Transform> CCcarTrans, CCstartTrans;  // what drives, and where its curve starts
    Ref<RigidBody> rb;
    List<Ref<SceneObject>> TrailPS, CarModels;     // one of each for eight levels
    bool IsTweenEnd = false, IsCollision = false;  // its curve is over; it has crashed
    bool IsEnterKuang = false, IsCarEnd = false;   // a frame has it; it is parked
    float TiaobanUPH = 0;                          // of the springboard that it touches

    void Start() override;
    void Update() override;
    void OnCollisionEnter(const Collision& hit) override;
    void OnCollisionStay(const Collision& hit) override;
    void OnCollisionExit(const Collision& hit) override;
    std::pair<Ref<Transform>, Ref<Transform>> GetCarData() const { return {CCcarTrans, CCstartTrans}; }
    void HideTrail();

private:
    void Crash(const Collision& hit);
};

// A car carrier: it leaves when it is full.
class SolvantiTruck : public Component {
public:
    int NeedCar = 0, m_CarNum = 0;
    Ref<Animator> animator;

    int CarNum() const { return m_CarNum; }
    void CarNum(int count);
    void TruckFinish();
};

// A parking frame: it catches the first car that touches it.
class SolvantiKuang : public Component {
public:
    bool IsIn = true;                            // it is free
    bool IsKache = false, IsCourseFive = false;  // it lies on a truck; the hint of level 5 is about it
    Ref<SolvantiTruck> parkTruck;
    List<Ref<ParticleSystem>> FireWorks;

    void OnTriggerStay(Ref<Collider> other) override;
    void PlayFireWork();
};

// A springboard.
class SolvantiTiaoban : public Component {
public:
    float TiaobanUPH = 0.3f;  // how far it lifts a car in each step of their contact
};

// Spares the physics of a car that nobody sees.
class SolvantiRenderCar : public Component {
public:
    Ref<RigidBody> rb;

    void OnBecameVisible() override {
        rb->useGravity(true);
        rb->isKinematic(false);
    }
    void OnBecameInvisible() override {
        rb->useGravity(false);
        rb->isKinematic(true);
    }
};

enum class ECarType { Straight, Turn, Drift };  // the last two both circle

// Traffic: it moves while its stage is the current one.
class SolvantiEnemyCar : public Component {
public:
    ECarType CarType = ECarType::Straight;
    int levelID = 0;      // its stage, from 1
    float DelayTime = 0;  // after that begins
    List<Ref<SceneObject>> trailPs;

    Ref<SceneObject> circleModel;          // the centre
    int changeAngle = 0, OffsetIndex = 0;  // degrees between the circle's points; the one to start from
    float r = 5, RotateSpeed = 3;          // the second: seconds a lap
    float angle = 0;                       // of the next point that is made

    Ref<Transform> m_Point01, m_Point02;  // the ends of a straight way
    float MoveTime = 5;
    LoopKind loopType = LoopKind::Yoyo;
    bool IsNONTurnRound = false, Direction = false;  // it goes back in reverse; it has turned round

    void Awake() override;
    void Start() override;
    void Move();
    void DelayMove();
    void CarExplosion(Vector3 point);
    void PlayPS();
    void StopPS();

private:
    void Circle();
    void EndLeg();
    void Stop();
};

}
