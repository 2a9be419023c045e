#pragma once
#include "engine/draw/sprite.h"
#include "engine/physics/joint2d.h"
#include "minigames/games/line_drawing/hollivard/HollivardEnter.h"

namespace Hollivard {

// Winds in one end of the rope. Its first child is the drum; it rests until a rope hangs on it.
class LRRope : public Resettable {
public:
    List<Vector3> posStart;  // of the children
    Ref<HingeJoint2D> pointMotor;

    void Start() override;
    void ReSet() override;
    void startMove();
    Ref<RigidBody2D> getConnectRig() const { return transform->child(0)->GetComponent<RigidBody2D>(); }
    void setSpeed(float speed);  // degrees a second

private:
    void Park();
};

// The rope's settings; its children are its segments. It stands at the world's origin.
class Rope : public Component {
public:
    enum class SegmentSelectionMode { RoundRobin, Random };
    enum class LineOverflowMode { Round, Shrink, Extend };  // for a stretch that is no whole number of segments long

    List<Ref<SpriteRenderer>> SegmentsPrefabs;
    SegmentSelectionMode SegmentsMode = SegmentSelectionMode::RoundRobin;
    LineOverflowMode OverflowMode = LineOverflowMode::Round;
    bool useBendLimit = false;
    int bendLimit = 180;
    bool HangFirstSegment = true, HangLastSegment = true;               // else an end hangs by its segment's middle
    Vector2 FirstSegmentConnectionAnchor, LastSegmentConnectionAnchor;  // at the left and at the right winch
    float overlapFactor = 0;                                            // lengthens the step from one segment to the next
    List<Vector3> nodes{{-3, 0, 0}, {3, 0, 0}};                         // what it follows
    bool WithPhysics = true;
    Ref<LRRope> mLeftRope, mRightRope;

    void Start() override { EventManager::Instance().AddListener(EventDefine::Battle_Over, Callback<void()>(this, &Rope::Over)); }
    void OnDestroy() override { EventManager::Instance().RemoveListener(EventDefine::Battle_Over, Callback<void()>(this, &Rope::Over)); }
    void StartMove();

private:
    void Over();
};

// Makes a rope's segments, each hinged to the one before, and ties the ends to the winches.
struct CreateRope {
    static List<Vector3> calcuteRope(Ref<Rope> rope);  // where they would lie
    static void UpdateRope(Ref<Rope> rope);
    static void DestroyChildren(Ref<Rope> rope);  // at once
};

}
