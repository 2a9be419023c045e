#pragma once
#include "engine/physics/rope.h"
#include "engine/draw/renderer.h"

namespace GollimarGame {
using namespace engine;

// The lasso: a rope along the drawn loop, held at both ends by the player figure, that shortens until it has closed or stalls.
class RopeEdge : public Component {
public:
    using CallbackDelegate = Callback<void()>;
    CallbackDelegate callbackDelegate;      // it has closed
    CallbackDelegate stopCallbackDelegate;  // it has stalled; only one of the two is ever called
    Ref<Transform> start, end;
    Ref<RopeSolver> solver;
    List<Vector3> positions;
    float restLength = 0;  // of the stroke
    PhysicsMaterial ropeCollisionMaterial;
    Ref<Material> material;
    Ref<Rope> rope;
    Ref<RopeCursor> cursor;
    Ref<RopeAttachment> attachment1, attachment2;
    float stretchingScale = 4;  // seconds in which it would shrink to nothing
    float miniRestLength = 4;
    float ScaleEndTime1 = 0, ScaleEndTime2 = 0;  // seconds at its shortest, and held open
    bool IsTear = false;

    void Start() override { Generate(); }
    void LateUpdate() override;
    void Generate();
    bool IsPointInside(Vector3 point) const;  // of the loop as drawn, seen from above
    void Tear(int i);
    void Boom(int i);
    void BoomForce();
    void OnStop() { rope->enabled(false); }
    void End() { Report(callbackDelegate); }
    void Stop() { Report(stopCallbackDelegate); }

private:
    void Report(CallbackDelegate& callback);
};

}
