#pragma once
#include "engine/physics/physics.h"

// Stretches of the track on which the wheels behave otherwise. They judge the wheels by their place.
namespace Ferrocand {
using namespace engine;

class Bike;
class LunTaiScr;

// A pool as large as its object. The scene manager asks it about each wheel: 1 is the front one, 2 the rear one.
class ShuimianScr : public Component {
public:
    Vector2 minmaxZ, minmaxY;
    float yzhi = 0;     // the surface
    bool isru = false;  // it gurgles

    void Awake() override;
    bool Wanjia1RuShui();
    bool Wanjia1ChuShui();
    bool Wanjia2RuShui();
    bool Wanjia2ChuShui();
    bool AI1RuShui();
    bool AI1ChuShui();
    bool AI2RuShui();

private:
    bool Holds(Ref<LunTaiScr> wheel) const;
    bool Left(Ref<LunTaiScr> wheel) const;
};

// The other zones lie between two markers.
class Stretch : public Component {
public:
    Ref<SceneObject> qidian, enddian;

protected:
    bool Holds(Ref<LunTaiScr> wheel) const;
};

class IceScr : public Stretch {
public:
    bool isru = false;  // it scrapes

    void Awake() override;
    bool Wanjia1RuShui();
    bool Wanjia2RuShui();
    bool AI1RuShui();
    bool AI2RuShui();
};

// A wall that the wheels climb.
class WallScr : public Stretch {
public:
    void Update() override;

private:
    void Judge(Ref<Bike> bike, bool& inside);
    bool player_ = false, ai_ = false;  // who is at this wall
};

// Lava, which burns the wheels down.
class JavaScr : public Stretch {
public:
    void Update() override;

private:
    bool inside_[4] = {};
};

// A gap over which fast wheels carry a bike.
class FlyControl : public Component {
public:
    Ref<Transform> StartLine, EndLine;
    Ref<Transform> player, Ai;
    Ref<RigidBody> playrig, Airig;
    static bool PlayerFly, AiFly;         // in any zone
    bool playerin = false, Aiin = false;  // this one has begun it
    bool isijin = false;                  // ready

    void Start() override;
    void Update() override;
    void FixedUpdate() override;

private:
    Routine GetReady();
    void TakeOff(Ref<Bike> bike, Ref<RigidBody> body, bool& in, bool& flies);
    void Carry(Ref<Bike> bike, Ref<RigidBody> body, bool& flies, float push, float lift);
};

}
