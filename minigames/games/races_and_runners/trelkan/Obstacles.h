#pragma once
#include "engine/draw/particles.h"
#include "engine/physics/physics.h"
#include "minigames/games/races_and_runners/trelkan/Kit.h"

// What stations are made of, and what stands in a ball's way.
namespace Trelkan {

class Ball;

// Keeps its height to something else: goals sink with the stack below them.
class Follower : public Component {
public:
    bool isFollow = false;
    Ref<SceneObject> FollowTar;
    float defY = 0;  // how much higher the target is

    void LateUpdate() override;
    void setFollow(Ref<SceneObject> tar);
};

// Swallows the ball that scores.
class Cup : public Follower {
public:
    Ref<ParticleSystem> Fx_Goal;
    bool isFull = false;

    void OnGoalTrigger(Ref<Ball> ball);  // wired to its goal
    void OnReSet();
};

// ---- boxes ---------------------------------------------------------------------------------------------------------------------

enum class StackBoxType { NorMal_Long, NorMal_Short, NorMal_TNT };

// Builds a stack. Each ball knocks out one box of it.
class BoxCtrl : public Component {
public:
    Ref<Template> Ori_NorMal_Long, Ori_NorMal_Short, Ori_NorMal_TNT;
    float mHeight = 0;
    List<StackBoxType> CurNorMals;   // the lowest comes last
    List<Ref<Ball>> collisionBalls;  // have knocked

    void FreshBox();
    void ClearChilds(Ref<Transform> pt);
};

class StackBox : public Component {
public:
    Ref<BoxCtrl> mBoxCtrl;
    bool wasHit = false;

    void Awake() override { mBoxCtrl = GetComponentInParent<BoxCtrl>(); }
    void OnCollisionEnter(const Collision& hit) override;

protected:
    virtual void OnHit();  // flies out of the stack
};

// Takes the boxes around it along.
class StackBoxTNT : public StackBox {
public:
    Ref<Template> FxBoom;

private:
    void OnHit() override;
};

// ---- glass, trampolines, lifts -----------------------------------------------------------------------------------------------------

// A pane in front of a hoop: the first ball cracks it, the second breaks it.
class GlassBarrier : public Component {
public:
    Ref<Template> FxBoom;
    int canHitNum = 2;

    void Start() override { OnReSet(); }
    void OnCollisionExit(const Collision& hit) override;
    void Fresh();
    void OnReSet();
};

// Stops the balls that fly past a station, when its man hasn't reached it yet.
class Trampoline : public Component {
public:
    bool canStopBall = true, isAI = false;

    void setCanStopBall(bool canstop);
};
class TrampolineStopColloder : public Component {
    void OnTriggerEnter(Ref<Collider> other) override;
};

enum class LiftingState { High, Low };

// Carries a cup up and down.
class Lifting : public Component {
public:
    Ref<SceneObject> moveObj;
    LiftingState mState = LiftingState::High, InitState = LiftingState::High;  // High: on its way down
    float Speed = 1, MaxY = 1.5f, MinY = 0.2f;

    void Awake() override { InitState = mState; }
    void Update() override;
    void setMyState();
    void OnReSet();

private:
    void Height(float y);
};

// Carries a cup to and fro.
class LiftofCup : public Component {
public:
    float mTime = 2, mDef = 1;  // seconds a way; half of it

    void Start() override { onFresh(); }
    void onFresh();
    void OnReSet();

private:
    void MyPingPong(Vector3 from, Vector3 to);
};

// Marks the piece with the podium.
class PartEnd : public Component {};

}
