#pragma once
#include "engine/physics/physics.h"
#include "minigames/games/block_and_path/vunuvrisk/VuNuvriskEnter.h"
#include "minigames/kits/small/NumberedDoor.h"

namespace VuNuvrisk {

class BallTrigger : public kits::DoorBall {
public:
    Ref<SphereCollider> sphereCollider;

    void SetMaterial(Ref<Material> material) { meshRenderer->sharedMaterial(material); }
};

Ref<BallTrigger> BallOf(Ref<Collider> other);  // none: it is something else

// Makes the balls, and takes them back.
class BallFac : public SingletonMonoBehavior<BallFac> {
public:
    List<float> scaleList;  // what a ball's size and look are picked from
    List<Ref<Material>> materialList;
    Ref<Template> ballPrefab;
    Ref<PoolManager> pm;
    List<Ref<BallTrigger>> ballList;  // the live ones
    int totalBallNum = 0;             // what the screen shows: those that the bucket drained still count

    void Start() override { Warm(); }
    void Warm();
    void BeginBornBall(Ref<Transform> tran, int cnt);
    void FunctionDoorBornBall(Vector3 pos, int cnt, Ref<BallTrigger> functionBall);
    void ReleaseBall(Ref<BallTrigger> ball);  // a door takes it
    void HideBall(Ref<BallTrigger> ball);     // the bucket drains it
    void ClearAllBall();

private:
    Ref<BallTrigger> Born(Vector3 position);
    void Count(int more);
};

// Where a level's balls begin.
class BallSpawner : public Component {
public:
    void Start() override { BallFac::Instance()->BeginBornBall(transform, GameMgr::Instance()->initBallNum); }
};

// The maze. It follows fingers that go round its middle, and carries its balls along.
class MazeRotateCtrl : public SingletonMonoBehavior<MazeRotateCtrl> {
public:
    Vector3 m_localEluer;  // z goes on without an end

    void Start() override;
    void Update() override;
    void OnDestroy() override;
    void SuccessCallback(Value data);

private:
    void FollowTouches();
    void FollowMouse();
    void Turn(Vector3 from, Vector3 to);

    Vector3 m_modelPos;  // the middle on the screen, in pixels; z: how far ahead
    Vector3 m_preMousePos;
    bool m_isSelect = false;                  // the mouse drags
    std::map<int, Vector3> m_preMousePosDic;  // where each finger was
};

// The space that the maze takes: a ball that has left it turns with it no longer.
class OutMazeTrigger : public Component {
public:
    void OnTriggerExit(Ref<Collider> other) override;
};

}
