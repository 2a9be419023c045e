#include "minigames/games/line_drawing/hollivard/Rope.h"
#include "engine/math/random.h"
#include "engine/math/usable.h"

using namespace engine;

DESCRIBE(Hollivard::LRRope, Component) {
    FIELDS(pointMotor)
    STATE(posStart)
    METHODS(ReSet, startMove, getConnectRig, setSpeed)
}
DESCRIBE(Hollivard::Rope::SegmentSelectionMode) { VALUES(RoundRobin, Random) }
DESCRIBE(Hollivard::Rope::LineOverflowMode) { VALUES(Round, Shrink, Extend) }
DESCRIBE(Hollivard::Rope, Component) {
    FIELDS(SegmentsPrefabs, SegmentsMode, OverflowMode, useBendLimit, bendLimit, HangFirstSegment, FirstSegmentConnectionAnchor,
           LastSegmentConnectionAnchor, HangLastSegment, overlapFactor, nodes, WithPhysics, mLeftRope, mRightRope)
    METHODS(StartMove)
}
DESCRIBE(Hollivard::CreateRope) { METHODS(calcuteRope, UpdateRope, DestroyChildren) }

namespace Hollivard {

// ---- winches -----------------------------------------------------------------------------------------------------------------------

void LRRope::Start() {
    Resettable::Start();
    for (auto& child : transform->children()) posStart.Add(child->localPosition());
    Park();
}
void LRRope::ReSet() {
    for (int i = 0; i < posStart.count(); ++i) transform->child(i)->localPosition(posStart[i]);
    Park();
}
void LRRope::Park() {
    for (auto& child : transform->children())
        if (auto body = child->GetComponent<RigidBody2D>()) body->simulated(false);
}
void LRRope::startMove() {
    for (auto& body : GetComponentsInChildren<RigidBody2D>()) body->simulated(true);
}
void LRRope::setSpeed(float speed) {
    constexpr float Torque = 500;
    pointMotor->useMotor(true);
    pointMotor->maxMotorTorque(Torque);
    pointMotor->motorSpeed(speed);
}

// ---- the rope ----------------------------------------------------------------------------------------------------------------------

void Rope::StartMove() {
    mLeftRope->startMove();
    mRightRope->startMove();
}

// From now on it only has to look right.
void Rope::Over() {
    for (int i = 0; i + 1 < transform->childCount(); ++i)
        if (auto body = transform->child(i)->GetComponent<RigidBody2D>()) body->collisionDetectionMode(CollisionDetectionMode::Discrete);
}

struct Link {
    Vector3 centre;
    float angle, bend;  // degrees; the second from the stretch before, for the first of a stretch
};

static float StepOf(const Rope& rope) { return rope.SegmentsPrefabs[0]->bounds().size.y * (1 + rope.overlapFactor); }

constexpr int MostSegments = 10'000;  // of a stretch

static List<Link> LayOut(const Rope& rope) {
    using Overflow = Rope::LineOverflowMode;
    List<Link> links;
    if (rope.SegmentsPrefabs.empty()) return links;
    const float step = StepOf(rope);
    float before = 0;
    for (int i = 0; i + 1 < rope.nodes.count(); ++i) {
        const Vector2 from = rope.nodes[i], way = Vector2(rope.nodes[i + 1]) - from;
        const float angle = std::atan2(way.y, way.x) * RadToDeg, pieces = way.length() / step;
        const float whole = rope.OverflowMode == Overflow::Extend   ? std::ceil(pieces)
                            : rope.OverflowMode == Overflow::Shrink ? std::trunc(pieces)
                                                                    : std::nearbyint(pieces);
        const int count = Bounded(whole < MostSegments ? int(whole) : INT_MAX, MostSegments);
        for (int j = 0; j < count; ++j)
            links.Add({from + way.normalized() * (step * (float(j) + 0.5f)), angle, j == 0 ? DeltaAngle(before, angle) : 0});
        before = angle;
    }
    return links;
}

List<Vector3> CreateRope::calcuteRope(Ref<Rope> rope) {
    List<Vector3> centres;
    for (auto& link : LayOut(*rope)) centres.Add(link.centre);
    LogInfo(Format("{}   {}", centres.count(), centres.count()));
    return centres;
}

static void AddJoint(const Rope& rope, const Link& link, Ref<RigidBody2D> previous, Ref<SceneObject> segment) {
    const Vector2 end{0, StepOf(rope) / 2};
    auto joint = segment->AddComponent<HingeJoint2D>();
    joint->connectedBody(previous);
    joint->anchor(-end);
    joint->connectedAnchor(end);
    if (!rope.useBendLimit) return;
    joint->useLimits(true);
    joint->limits({link.bend - float(rope.bendLimit), link.bend + float(rope.bendLimit)});
}

// The end that is farther left hangs on the left winch, whichever way the line was drawn.
static void TieEnds(const Rope& rope) {
    auto first = rope.transform->child(0), last = rope.transform->child(rope.transform->childCount() - 1);
    auto tie = [&](Ref<Transform> end, bool left, bool hangs) {
        const Vector3 at = rope.transform->TransformPoint(left ? rope.FirstSegmentConnectionAnchor : rope.LastSegmentConnectionAnchor);
        auto joint = end->object->AddComponent<HingeJoint2D>();
        if (hangs) joint->anchor(end->InverseTransformPoint(at));
        joint->enableCollision(true);  // or it would not wind around the drum
        joint->connectedBody((left ? rope.mLeftRope : rope.mRightRope)->getConnectRig());
    };
    const bool fromLeft = first->position().x < last->position().x;
    tie(first, fromLeft, rope.HangFirstSegment);
    tie(last, !fromLeft, rope.HangLastSegment);
}

void CreateRope::UpdateRope(Ref<Rope> rope) {
    DestroyChildren(rope);
    if (rope->SegmentsPrefabs.empty()) return LogWarning("Rope Segments Prefabs is Empty");
    const int kinds = rope->SegmentsPrefabs.count();
    int kind = 0, number = 0;
    Ref<RigidBody2D> previous;
    for (auto& link : LayOut(*rope)) {
        kind = rope->SegmentsMode == Rope::SegmentSelectionMode::Random ? Random::Range(0, kinds) : (kind + 1) % kinds;
        auto segment = Instantiate(rope->SegmentsPrefabs[kind], rope->transform)->object;
        segment->name(Format("Segment_{}", number++));
        segment->transform->localPosition(link.centre);
        segment->transform->localEulerAngles({0, 0, link.angle - 90});
        if (!rope->WithPhysics) continue;
        auto body = segment->NeedComponent<RigidBody2D>();
        if (previous) AddJoint(*rope, link, previous, segment);
        previous = body;
    }
    if (!previous) return;
    TieEnds(*rope);
    rope->StartMove();
}

void CreateRope::DestroyChildren(Ref<Rope> rope) {
    while (rope->transform->childCount() > 0) DestroyNow(rope->transform->child(0)->object);
}

}
