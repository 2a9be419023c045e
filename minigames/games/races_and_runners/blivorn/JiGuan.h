#pragma once
#include "minigames/games/races_and_runners/blivorn/Racer.h"

namespace Blivorn {

class EnemyControl;
class PlayerControl;

// A ride: takes a racer along the children of its last child.
class JiGuan : public Component {
public:
    Ref<PlayerControl> player;  // who came last
    Ref<EnemyControl> enemy;
    bool isPlayer = false;
    List<Vector3> pathPointsTra;
    float doTime = 0;  // seconds
    int i = 0;         // points passed

    virtual void DoPathMove(Ref<Collider> collider, Ref<Transform> rider) = 0;
    virtual void MoveOver(int /*point*/, Ref<Transform> /*rider*/) { ++i; }
    void Start() override;
    void OnTriggerEnter(Ref<Collider> other) override;

protected:
    Tween Ride(Ref<Transform> vehicle, Ref<Transform> rider);
    void Release(Ref<Transform> rider);
};

// Drives once, and is gone.
class CarJiGuan : public JiGuan {
public:
    Ref<Transform> startPlayerTra;  // the rider's parent before
    void DoPathMove(Ref<Collider> collider, Ref<Transform> rider) override;
};
// An elevator.
class DianTi : public JiGuan {
public:
    Ref<Transform> dianTiPlane, startPlayerTra;
    void DoPathMove(Ref<Collider> collider, Ref<Transform> rider) override;
};
// A slide.
class HuaDaoJiGuan : public JiGuan {
public:
    void DoPathMove(Ref<Collider> collider, Ref<Transform> rider) override;
};
// A chute, for the player alone.
class HuaTiJiGuan : public JiGuan {
public:
    void DoPathMove(Ref<Collider> collider, Ref<Transform> rider) override;
};

}
