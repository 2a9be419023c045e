#pragma once
#include "engine/physics/physics.h"
#include "minigames/games/races_and_runners/ferrocand/MyGameManager.h"

namespace Ferrocand {
using namespace engine;

class LunTaiScr;
class ManNode;

// What the two bikes share: a body on two axles, and on each axle two wheels that are scribbled shapes.
class Bike : public Component {
public:
    Ref<Transform> Car, Front, Back;  // the body and the axles
    Ref<Transform> FR, BR, FL, BL;    // where the wheels are held, as first children
    List<Vector3> transPos;           // the stroke that becomes a wheel, in the pad's units
    float ry = 0;                     // the turn of its last segment
    float carx = 0;                   // the lane
    bool isTouchWall = false, isFly = false;
    bool clear = true;          // not frozen yet
    Ref<ManNode> mankongzhi;    // the rider
    Ref<LunTaiScr> lun1, lun2;  // what drives the front and the back axle

    virtual void Onset() = 0;
    virtual void Staryouxi();
    virtual void Feixing();
    virtual void TingFeixing();
    virtual void SetFly(bool isfly);
    virtual void StopMove();
    virtual void ClearRig();
    virtual void BurntireFront() = 0;
    virtual void BurntireBack() = 0;
    virtual float GetSpeed() const = 0;  // the speed class of the wheels
    void FlyStart();
    void Resetires();
    void HoldPitch(bool held);  // physics turns the body no more

protected:
    static constexpr float Piece = 38400, Stick = 3840;  // the pad's units to a wheel's, and to the length of a stick

    void Bind(Ref<Transform> rider, bool isPlayer);
    void HoldLane();  // on the ground; in the air the wheels turn like propellers
    bool HasWheels() const { return FR && FR->childCount() > 0; }
    Ref<Transform> Scribble(int points, float fillerHeight);
    void MountWheels(Ref<Transform> wheel, float speedClass);
    void DropWheels();
    static void Burn(Ref<Transform> right, Ref<Transform> left, int kept);  // leaves so many pieces of each wheel

private:
    void Tilt(float right, float left, Vector3 rightTurn, Vector3 leftTurn, float seconds);
};

}
