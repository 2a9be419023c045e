#pragma once
#include "minigames/games/aim_duel_arena/varrusk/VarruskLevelEnter.h"
#include "minigames/kits/small/FollowCamera.h"

// What stands in a level and acts on the gun or on the view.
namespace Varrusk {

class FixedFollowCamera : public kits::WithIns<FixedFollowCamera, kits::FollowCamera> {
public:
    void Start() override;
};

enum class BoardType { None, Success, KillEnemiesAbove, Fail };

// A floor: the goal, a trap, or a spring for as long as an enemy stands above it.
class Board : public Component {
public:
    BoardType type = BoardType::None;
    bool lastBoard = true;  // becomes the goal; others vanish
    float halfWidths = 0;
    Ref<Transform> cellTrans;               // its body
    float bounds = 1, constAddForceY = 20;  // the spring's strength, and the speed that it gives

    void Start() override;
    void Update() override;
    void Init();
    void ChangeBoardType();
};

// Blows the gun along its own right.
class AirDuct : public Component {
public:
    void Start() override;
    void OnTriggerEnter(Ref<Collider> other) override;
};

// A zone in which the camera follows the gun sideways. Once the gun has left, it comes to rest where it passes one of the zone's marks.
class Direction : public Component {
public:
    bool followX = false;                                // watches for the place at which the camera is to stay
    float leftX = 0, rightX = 0;                         // of the marks
    bool BossFlag = false, HorizantalFlag = false;       // a boss's room, and one that is entered from the side
    bool leftAbsFlag = false, bossVerticalFlag = false;  // the camera stays once it is at leftX

    void Start() override;
    void OnTriggerEnter(Ref<Collider> other) override;
    void OnTriggerExit(Ref<Collider> other) override;
    void LateUpdate() override;
};

// Scratches the gun, once a second.
class Thorn : public Component {
public:
    bool flag = true;  // armed
    void OnTriggerEnter(Ref<Collider> other) override;
    void Arm() { flag = true; }
};

class Heart : public Component {
public:
    bool destroyFlag = false;  // used
    void OnTriggerEnter(Ref<Collider> other) override;
};

// A barrel: a shot blows it up, with all enemies around.
class Explosion : public Component {
public:
    bool deadFlag = false;
    void Start() override;
    void BoomExplosion();
};

// A clock on a rod. A shot through the rod drops it, also onto an enemy.
class WallClock : public Component {
public:
    Ref<Transform> fallTrans, gan;  // the clock, its rod
    bool breakFlag = false;
    Ref<Transform> initGan;  // the other piece of the rod
    void TriggerRope(Vector3 triggerPos);
};

}
