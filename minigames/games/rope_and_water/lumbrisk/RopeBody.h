#pragma once
#include "engine/animation/tween.h"
#include "engine/physics/rope.h"
#include "minigames/games/rope_and_water/lumbrisk/LumbriskEnter.h"

namespace Lumbrisk {

// A loop that was drawn round big balls: a real rope, tied to where the stroke began. It is drawn tight until the balls in it burst;
// an obstacle in it stops that.
class RopeBody : public Component {
public:
    Ref<RopeSection> mSection;
    Ref<RopeCollider> mPinCollider;  // holds both its ends

    void Awake() override;
    void OnEnable() override { Listen(true); }
    void OnDisable() override { Listen(false); }
    void OnDestroy() override { m_flash.Kill(); }
    bool IsBusying() const { return mIsDrawing || mIsSqueezing; }
    void UpdateRope(List<Vector3> points, Callback<void()> callback);  // a stroke in the world; called when the rope is there
    void ClearRope();
    void StartSqueezing() { StartRoutine(Squeeze()); }
    void CollisionObstacleCallback(Value data);
    void TearRopeCallback(Value data);

private:
    void Listen(bool on);
    Routine Build(List<Vector3> points, Callback<void()> callback);
    Routine Squeeze();
    float GoalLength() const;

    Ref<Rope> mRope;
    Color m_initColor;
    bool mIsDrawing = false, mIsSqueezing = false;
    bool m_isCollisionObstacle = false, m_isSuccess = false;
    int m_haveInCount = 0, m_bigBallNum = 0;  // obstacles and big balls in the loop
    float m_pullSpeed = 30;
    Tween m_flash;
};

// Beside the ropes' solver: tells obstacles that a rope touches them, and lets the ropes fall when big balls burst.
class RopeSolverColliderCheck : public Component {
public:
    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;
    void BigBallExplode(Value data);

private:
    void OnContacts(Ref<RopeSolver> solver, const List<RopeContact>& contacts);
};

}
