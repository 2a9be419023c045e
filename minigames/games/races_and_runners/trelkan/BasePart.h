#pragma once
#include "engine/animation/tween.h"
#include "minigames/games/races_and_runners/trelkan/Obstacles.h"

// The stations of a lane, and the goals in them.
namespace Trelkan {

class Ball;
class GoalTriggerPart;

// A hoop or the mouth of a cup: a ball scores when it comes in at the top and leaves at the bottom. Only the first one does.
class GoalTrigger : public Component {
public:
    Event<Ref<Ball>> onBallTrigger;  // what the template does about it
    bool isTriggered = false;        // scored
    Ref<Ball> currentBall;           // came in at the top
    Ref<GoalTriggerPart> top, bot;

    void BallEnter(Ref<Ball> ball, Ref<GoalTriggerPart> part);
    void BallExit(Ref<Ball> ball, Ref<GoalTriggerPart> part);
    void Reset();
};

// One of its two zones.
class GoalTriggerPart : public Component {
public:
    Ref<GoalTrigger> goalTrigger;

    void Awake() override { goalTrigger = GetComponentInParent<GoalTrigger>(); }
    void OnTriggerEnter(Ref<Collider> other) override;
    void OnTriggerExit(Ref<Collider> other) override;
};

// A station in front of a trampoline: cleared when all its goals are scored. This plain one is a hoop that stands still.
class BasePart : public Component {
public:
    List<Ref<GoalTrigger>> triggers;
    bool isBossHoopStand = false;  // belongs to both lanes
    bool isAI = false;
    Vector3 Init_Pos, Init_Rot;
    int mIndex = 0;  // among the stations of its lane

    void Awake() override;
    void OnDestroy() override;
    void init();
    void initIndex(int index) { mIndex = index; }
    void OnGoalTrigger(Ref<GoalTrigger> tig) { OnCheckPass(tig); }
    virtual void OnCheckPass(Ref<GoalTrigger> tig);
    virtual Vector3 getTigPos() const;  // where the AI aims: the nearest open goal
    virtual int getCompNum() const;     // goals scored
    virtual void OnReSet();

protected:
    void Cleared(bool ofAI) const;
    template<class T> void ResetAll() {
        for (auto& part : GetComponentsInChildren<T>(true)) part->OnReSet();
    }
};

class GroupCup : public BasePart {
    void OnReSet() override {
        BasePart::OnReSet();
        ResetAll<Cup>();
    }
};
class GroupLiftCup : public BasePart {
    void OnReSet() override {
        BasePart::OnReSet();
        ResetAll<LiftofCup>();
    }
};
class GroupLifts : public BasePart {
    void OnReSet() override {
        BasePart::OnReSet();
        ResetAll<Lifting>();
    }
};

// Three cups on a stand that turns the next one to the front after each goal.
class Turntable : public BasePart {
public:
    void OnGoalTrigger();  // wired to its goals
    void OnCheckPass(Ref<GoalTrigger> tig) override;
    Vector3 getTigPos() const override;
    int getCompNum() const override;
    void OnReSet() override;
};

// ---- the tug of war -------------------------------------------------------------------------------------------------------------

enum class BossHoopStandPartState { Left, Right };

// A cup on an arm: each goal swings it over to the other lane.
class BossHoopStandPart : public Component {
public:
    BossHoopStandPartState mState = BossHoopStandPartState::Left, InitState = BossHoopStandPartState::Left;

    void Awake() override { InitState = mState; }
    void Start() override { OnReSet(); }
    void OnGoalTrigger();  // wired to its goal
    void OnRoateteOver();  // it can be scored again
    void OnReSet();
};

// Stands between the lanes. The player passes when no cup is left on his side, Right; the AI when none is on its own.
class BossHoopStand : public BasePart {
public:
    BossHoopStand() { isBossHoopStand = true; }
    void OnCheckPass(Ref<GoalTrigger> tig) override;
    void OnReSet() override {
        BasePart::OnReSet();
        ResetAll<BossHoopStandPart>();
    }
};

// ---- backboards and stacks --------------------------------------------------------------------------------------------------------

// The board behind a hoop.
class Backboard : public Follower {
public:
    Ref<ParticleSystem> Fx_Goal;

    void OnGoalTrigger() { Fx_Goal->Play(); }  // wired to its hoop
    void setNeedGlass(bool need) { transform->Find("GlassBarrier")->object->SetActive(need); }
    void OnReSet() { transform->Find("GlassBarrier")->GetComponent<GlassBarrier>()->OnReSet(); }
};

// A hoop that never stands still.
class MovingBackboard : public BasePart {
public:
    bool NeedGlass = false;
    float mTime = 2;  // seconds a way

    void Start() override { onFresh(); }
    void onFresh();
    void OnReSet() override;

protected:
    void MyPingPong(Vector3 from, Vector3 to);
    virtual Vector3 Way() const = 0;
    virtual Tween Leg(Vector3 to) const;
};
class BackboardFrontBack : public MovingBackboard {
public:
    float mDef = 1;

private:
    Vector3 Way() const override { return {0, 0, mDef}; }
};
class BackboardUpDown : public MovingBackboard {
public:
    float mDef = 2;

private:
    Vector3 Way() const override { return {0, mDef, 0}; }
};
class BackboardRotateLR : public MovingBackboard {
public:
    float mAngle = 30;

    BackboardRotateLR() { mTime = 1; }

private:
    Vector3 Way() const override { return {0, mAngle, 0}; }
    Tween Leg(Vector3 to) const override;
};

// A goal on a stack of boxes: it comes down with each box that is knocked out.
class StackedPart : public BasePart {
public:
    List<StackBoxType> CurNorMals;
    bool NeedGlass = false;

    void Start() override { onFresh(); }
    virtual void onFresh() = 0;

protected:
    void Stack(Ref<Follower> goal, Vector3 goalAbove, float followAbove);
};
class CupWithStackBox : public StackedPart {
public:
    void onFresh() override;
    void OnReSet() override;
};
class BackboardWithStackBox : public StackedPart {
public:
    void onFresh() override;
    void OnReSet() override;
};

}
