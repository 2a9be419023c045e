#pragma once
#include "engine/draw/renderer.h"
#include "engine/physics/physics.h"

namespace Ferrocand {
using namespace engine;

class Bike;

// Drives one axle of a bike, on each terrain in its way. The terrain's zones tell it where it is.
class LunTaiScr : public Component {
public:
    enum Terrain { Ground, Water, Wall, Lava, Ice, Flight, Booster, Stopped = 9 };

    Ref<RigidBody> rig;
    bool qianlun = false;       // the front axle
    bool ispaly = false;        // the player's
    bool iskai = false;         // the race has begun
    float istime = 0.5f;        // since lava burnt it
    float istimezon = 0.8f;     // until it burns again
    float chux = 0;             // the lane
    float ftime = 0;            // frames since the front axle touched anything
    float fchecktime = 45;      // after so many the bike is righted
    bool outcollision = false;  // the next contact ends that
    static int Pltype, AItype;  // the terrain of the player and of the computer
    bool stopvelocity = false;  // stopped for good
    static bool typestart;      // begin on the ground
    float speed = 0;            // a tenth of the wheels' speed class
    bool ispengflag = false;    // an effect was just shown
    int ttype = Ground;
    float yzhi = 0;  // the height of the water
    Ref<SceneObject> flyeff1, flyeff2, rusheff1, rusheff2;

    void Awake() override;
    void Update() override;
    void OnCollisionEnter(const Collision& collision) override;

    void Onset(bool falg);
    void Onsettui(bool flga) { qianlun = flga; }
    void Stargame();
    void Overgame();
    void SetSpeed(float sppd) { speed = sppd / 10; }
    void FlagPeng() { ispengflag = false; }
    void RuShui(float yzhis);
    void ChuShui();
    void RuWall();
    void ChuWall();
    void RuJava();
    void ChuJava();
    void RuIce();
    void ChuIce();
    void SpeedUp();
    void EndSpeedUp();
    void ShowFlyEff();
    void HidFlyeEff();
    void ShaotaiEff();

private:
    Ref<Bike> Rider() const;
    bool Racing() const;
    void Hard(bool on) const;
    void RightTheBike();
    void Drive(float topSpeed, float chasing);
    void Paddle();
    void Swim();
    void Climb();
    void Burn();
    void Splash(Ref<SceneObject> (*effect)());
    void Quiet(float seconds);
    Ref<SceneObject> Trail(Ref<SceneObject> effect, Vector3 at) const;
};

// Gives a rider one of three colours.
class LunTaiMaters : public Component {
public:
    List<Ref<Material>> materss;
    Ref<MeshRenderer> node1, node2, node3;
    void Start() override;
};

}
