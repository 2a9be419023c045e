#pragma once
#include "engine/physics/physics.h"
#include "minigames/games/line_drawing/meridole/MeridoleEnter.h"

// What moves once the finger has lifted, and the way that it goes.
namespace Meridole {

enum class GSDir { None, Up, Down, Left, Right };  // on the screen: Up is +z

// An attacker. It walks the path, or straight on until it is near the couple, or it is a missile. Being both placed and pushed it
// shoves walls aside, and walls hold it back.
class MonsterMove : public Part {
public:
    Ref<RigidBody> RB;
    Ref<Animator> Anim;  // of those that have legs
    int index = 0;       // the point of the path that it heads for
    Vector3 Temp;        // the way there
    float speed = 2, force = 2;
    bool gostraight = false, bFire = false;  // no walker of the path: goes straight, flies
    GSDir GoDir = GSDir::None;               // where to
    bool bonfire = false;                    // has hit something on its way

    static bool canMove() { return MeridoleLevelEnter::Ins() && MeridoleLevelEnter::Ins()->canMove(); }  // for scripts
    void Start() override;
    void FixedUpdate() override;
    void OnCollisionEnter(const Collision&) override;

protected:
    virtual void SetOff();
    virtual void Hit();
    void Run(bool runs);

private:
    void Aim();
    void Go(Vector3 way, float share, ForceMode mode = ForceMode::Force);
    void Moving(float share);
    void StraightMove();
    void OnFire();

    bool going_ = false;
};

// The attackers' path, a child for each point.
class GetPath : public Part {
public:
    static List<Ref<Transform>> wayPoint() {
        return MeridoleLevelEnter::Ins() ? MeridoleLevelEnter::Ins()->wayPoint : List<Ref<Transform>>();
    }
    void Start() override;
};

// Holds the couple as its last child, and puts it at the end of the path.
class playerpos : public Part {
public:
    void transPos();
};

// A wall or gate that slides while the attackers are on their way.
class WallMove : public Part {
public:
    GSDir Type = GSDir::None;
    void Update() override;
};

// A tap: opens with the attack, and drips for good.
class InfinityWater : public Part {
public:
    Ref<Template> faucet;  // a drop
    Ref<Transform> Wall;   // what keeps it shut
    float Ftimes = 3;      // physics steps between two drops
    float ftime = 0;
    bool btemp = false;  // open

    void FixedUpdate() override;
};

// A drain: drops end here.
class MonsterClear : public Component {
public:
    void OnCollisionEnter(const Collision& hit) override;
};

}
