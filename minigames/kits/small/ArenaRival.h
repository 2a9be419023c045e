#pragma once
#include "engine/core/engine.h"

namespace kits {
using namespace engine;

// The mind of a computer's player in an arena. It wanders, fetches what lies about, approaches the nearest role (another player, the
// finger's too), and chases one that comes close. The game says where those are, and how it moves.
class ArenaMind {
public:
    enum class EAIState { None, RandomMove, FindEmpty, CloseToEnemy, Pursuit };

    float mRandomMovePr = 0, mFindEmptyPr = 0, mCloseToEnemyPr = 0;  // how likely it plans each of the first three
    float mMinRandomMoveTime = 0, mMaxRandomMoveTime = 0;            // seconds, like all times here
    float mMinPursuitTime = 0, mMaxPursuitTime = 0;
    float mPursuitPlayerCD = 0;  // its rest after it has chased the finger's player
    float mWarningDistance = 0;  // how close is too close
    float mCurMoveSpeed = 0;
    EAIState mCurState = EAIState::None;
    float mDoingTime = 0;         // left for what it does now
    float mPursuitSpaceTime = 0;  // left of its rest
    float mStuckTime = 0;
    Vector3 mLastPos;  // where it was not stuck
    Vector3 mRandomMoveDir;
    int mTargetDropID = 0, mTargetRoleID = 0;  // the latter outlives the chase

    static List<int> Numbers(const std::string& text, int count);  // of "2#4"; fewer are an Error

protected:
    ~ArenaMind() = default;
    void Think();  // once a frame

    // From a table's row: chances in per cent, and least and most seconds.
    void ReadPlans(const std::string& chances, const std::string& wander, const std::string& pursuit);

    virtual bool Plays() const = 0;
    virtual Vector3 Here() const = 0;
    virtual Ref<SceneObject> RandomDrop() const = 0;
    virtual Ref<SceneObject> Drop(int id) const = 0;  // none: somebody else has it
    virtual Ref<SceneObject> NearestRole() const = 0;
    virtual Ref<SceneObject> Role(int id) const = 0;  // none: it is out
    virtual bool IsPlayer(const Ref<SceneObject>& role) const = 0;
    virtual void Head(Vector3 direction) { mRandomMoveDir = direction; }
    virtual void Move() = 0;  // one frame in that direction

    virtual Vector3 RandomDirection() const = 0;
    virtual Vector3 WayOut() const { return RandomDirection(); }  // when it is stuck
    virtual float Reach(const Ref<SceneObject>&) const { return mWarningDistance; }
    virtual Ref<SceneObject> Prey() const;                     // whom to start chasing
    virtual float ApproachTime() const { return mDoingTime; }  // what the last action has left
    virtual void OnPlan() {}                                   // each plan that it makes, and the way out

    bool Near(const Ref<SceneObject>& role) const;

private:
    void Wander(Vector3 direction);
    void Plan();
    void Follow(const Ref<SceneObject>& target);
};

// The same as a component of its own, on the player's object.
class ArenaRival : public Component, public ArenaMind {
public:
    void Update() override { Think(); }

protected:
    Vector3 Here() const override { return transform->position(); }
};

}
