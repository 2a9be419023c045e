#pragma once
#include "engine/animation/tween.h"
#include "engine/draw/lines.h"
#include "engine/physics/physics.h"
#include "minigames/games/casual/fahemborel/IngameUi.h"

namespace FaHemborel {

// A line that a finger draws on the ground, and the path along which a car then drives.
class DrawnPath : public Component {
public:
    Ref<Camera> cam;
    List<Vector3> linePoints, path;  // what is shown, and what is driven
    Ref<LineRenderer> lineRenderer;
    float startWidth = 1, endWidth = 1;
    float threshold = 0.001f, mindistance = 0;                           // the least steps that extend the line, and the path as well
    Vector3 lastPos = Vector3::one * std::numeric_limits<float>::max();  // the last sample
    Vector3 mouseWorld;                                                  // the finger's place on the ground
    int lineCount = 0;                                                   // points that the renderer has been given
    int i = 0;                                                           // the point of the path that is driven to
    RaycastHit hit;

    void Start() override;

protected:
    DrawnPath() = default;
    bool Touched();           // what is under the finger is in `hit`
    void Sample(float step);  // the finger's place joins the line
    void ShowLine();
    void Erase(Vector3 start);
    void Drive(Ref<Transform> car);
    void DriveOn(Ref<Transform> car);

private:
    Tween drive_;
};

// A car. Every release of the finger sets all cars going. Four classes, as a script names them by their numbers.
class Car : public DrawnPath {
public:
    Ref<Transform> mycar;
    Vector3 car1startpos, startrotation;
    Ref<Car> car1, car2, car3, car4;  // the others; absent where the level has fewer
    bool reachedEnd = true;           // false once the finger has reached the spot: nothing extends the path any more
    bool car1move = false;            // it is being drawn
    bool othermove = false;           // another one is
    Ref<IngameUi> ui;

    void Start() override;
    void LateUpdate() override;
    void OnDestroy() override { Tweens::KillTarget(mycar); }
    void OnCollisionEnter(const Collision& contact) override;
    void OnTriggerEnter(Ref<Collider> other) override;
    void movecar1() {
        if (!Thrown()) Drive(mycar);
    }
    void nextpos() { DriveOn(mycar); }
    void myreset();
    void AfterBlast();

protected:
    explicit Car(int number) : number_(number), start_(Format("Car{}Pos", number)), end_(Format("Car{}Endpos", number)) {}

private:
    bool Thrown() const { return CallPending("AfterBlast"); }  // by a crash
    List<Ref<Car>> Others() const;
    void GoToStart();
    void BeginLine();
    void DrawTo(Vector3 place);
    bool WayIsClear() const;
    void Crash(float seconds);
    void Recover();
    const int number_;
    const std::string start_, end_;  // the tags of its markers
};

struct Car1 : Car {
    Car1() : Car(1) {}
};
struct Car2 : Car {
    Car2() : Car(2) {}
};
struct Car3 : Car {
    Car3() : Car(3) {}
};
struct Car4 : Car {
    Car4() : Car(4) {}
};

// A parking spot: it counts the car of its own tag, and glows in its colour.
class FinishPoint : public Component {
public:
    bool checklevelComplete = false;  // its car stands on it
    Ref<GameManager> Gm;
    int totalcars = 0;
    Ref<Material> Black, color;  // the second material shows whether it is taken, the first one how

    void Start() override;
    void OnTriggerStay(Ref<Collider> other) override;
    void OnTriggerExit(Ref<Collider> other) override;

private:
    void Count(bool parked);
};

// Something in the way that can be knocked over.
class Obstacle : public Component {
public:
    Vector3 starpos;

    void Start() override { starpos = transform->position(); }
    void resetmyobstacleposition();
};

// Takes a collected coin to the counter on the screen.
class COINS : public Component {
public:
    Ref<IngameUi> UI;
    Ref<GameManager> GM;
    bool colldied = false;

    void Start() override;
    void FixedUpdate() override;
    void OnTriggerEnter(Ref<Collider> other) override;
};

// Names the car that a start marker belongs to.
class PositionMarker : public Component {
public:
    Ref<Transform> thisCar;
    Ref<LineRenderer> thisLineRenderer;
};

// A simpler way to draw, for any number of cars: one object draws and drives whichever car was touched last.
class palyer : public DrawnPath {
public:
    Ref<Transform> myTransfrom;
    Vector3 carStartPosition;
    Ref<PositionMarker> positionMark;

    void LateUpdate() override;
    void OnDestroy() override { Tweens::KillTarget(myTransfrom); }
    void CarPositionChecker() { Drive(myTransfrom); }
    void nextpos() { DriveOn(myTransfrom); }
    void ResettingMyPosition();
};

}
