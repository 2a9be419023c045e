#pragma once
#include "engine/draw/camera.h"
#include "engine/draw/lines.h"
#include "minigames/games/line_drawing/hollivard/Rope.h"

namespace Hollivard {

class LineSmoother : public Component {};  // templates may carry it; it does nothing

// Takes the player's line, turns it into the rope, and judges the battle five seconds later. Its object stands at the world's origin.
class DrawColliderLine : public Resettable {
public:
    Vector3 upPoint;            // the line's last one
    List<Vector3> colliderPos;  // the line, later the rope
    Ref<Camera> mCamera;
    Ref<Rope> mRope;
    Ref<LRRope> mLeftRope, mRightRope;
    int MaxRopeCount = 0;
    Ref<LineRenderer> _curLine;
    float leftC = -2.9f, rightC = 2.9f;  // the field's edges, where the rope is pinned at height 0
    Ref<LevelEnter> curLevelEnter;
    float CalculateTime = 0;  // seconds since the release

    void Start() override;
    void Update() override;
    void ReSet() override;

private:
    void Draw();
    void AddPoint(Vector2 p);
    void Release();
    void Discard();
    void Redraw();
    bool CheckLineTouchObstacle2(Vector2 start, Vector2 end) const;  // a piece of the line
    bool CheckLineTouchObstacle(Vector2 start, Vector2 end) const;   // a link to a winch

    void CountDown();
    void Judge();
    void StartAttack();
    bool CheckAtkOver() const;
    bool checkBeContain() const;
    bool checkArea2() const;

    void Track();
    List<Vector3> RopeInField() const;
    void UpdateRopeSpeed(int Count);
};

}
