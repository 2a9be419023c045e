#include "minigames/games/line_drawing/gollimar/RopeEdge.h"
#include "engine/core/clock.h"

DESCRIBE(GollimarGame::RopeEdge, engine::Component) {
    STATE(callbackDelegate, stopCallbackDelegate, start, end, solver, positions, restLength, ropeCollisionMaterial, material, rope, cursor,
          attachment1, attachment2, stretchingScale, miniRestLength, ScaleEndTime1, ScaleEndTime2, IsTear)
    METHODS(Generate, IsPointInside, Tear, Boom, BoomForce, OnStop, End, Stop)
}

namespace GollimarGame {

constexpr float Radius = 0.2f, Resolution = 0.5f, ParticleMass = 0.1f;
constexpr float Stiffness = 180;       // a firmer loop that was begun behind the figures would fling them away
constexpr float MostParticles = 800;   // a long scribble gets a coarser rope, or its steps would take longer than they last
constexpr float FastestShrinking = 3;  // as stretchingScale
constexpr float Patience = 1;          // seconds at its shortest, or held open
const Vector3 Push{0, 0, -50};         // up, as the solver lies on its back

void RopeEdge::Generate() {
    if (!start || !end) return;
    transform->position((start->position() + end->position()) / 2);

    auto blueprint = New<RopeBlueprint>();
    for (auto& p : positions) blueprint->points.Add(transform->InverseTransformPoint(p));
    blueprint->thickness = Radius;
    blueprint->mass = ParticleMass;
    blueprint->resolution = std::min(Resolution, MostParticles * Radius / restLength);
    blueprint->Generate();

    rope = object->AddComponent<Rope>();
    rope->collisionMaterial = ropeCollisionMaterial;
    rope->maxCompression = 1;
    rope->stiffness = Stiffness;
    rope->blueprint(blueprint);
    cursor = object->AddComponent<RopeCursor>();
    cursor->cursorPosition = cursor->sourcePosition = 0.5f;
    attachment1 = object->AddComponent<RopeAttachment>();
    attachment2 = object->AddComponent<RopeAttachment>();
    attachment1->target = attachment2->target = transform;
    attachment2->particleGroup = -1;

    auto tube = object->AddComponent<RopeTubeRenderer>();
    tube->normalizeV = true;
    tube->uvScale = {1, restLength / 5};
    tube->thicknessScale = 0.8f;
    GetComponent<MeshRenderer>()->sharedMaterial(material);
}

void RopeEdge::LateUpdate() {
    if (IsTear || !rope) return;
    const float length = rope->currentLength(), rest = rope->restLength(), scale = rope->stretchingScale, passed = Time::frameTime();
    const float slack = std::min(6.f, (rest - miniRestLength) / 5);
    if (length - rest * scale >= slack) {
        if ((ScaleEndTime2 += passed) > Patience) Stop();
        return;
    }
    ScaleEndTime2 = 0;
    if (length <= miniRestLength || scale <= 0.01f) return End();
    if (scale > miniRestLength / rest) {
        rope->stretchingScale = scale - passed / stretchingScale;
        stretchingScale = std::max(FastestShrinking, stretchingScale - passed);
        ScaleEndTime1 = 0;
    } else if ((ScaleEndTime1 += passed) > Patience) End();
}

void RopeEdge::Report(CallbackDelegate& callback) {
    if (!callback) return;
    auto report = callback;
    callbackDelegate = stopCallbackDelegate = {};
    report();
}

// The loop's last edge is its end at the hand: it isn't joined to the first point.
bool RopeEdge::IsPointInside(Vector3 point) const {
    int turns = 0;  // edges to the right of it that go up, less those that go down
    for (int i = 0; i + 1 < positions.count(); ++i) {
        const Vector3 a = positions[i], b = positions[i + 1];
        const bool up = a.z <= point.z && point.z < b.z, down = b.z <= point.z && point.z < a.z;
        if (!up && !down) continue;
        const double x = double(point.z - a.z) / double(b.z - a.z) * double(b.x - a.x) + a.x;
        if (x > point.x) turns += up ? 1 : -1;
    }
    return turns != 0;
}

void RopeEdge::Tear(int i) {
    attachment1->attachmentType = attachment2->attachmentType = RopeAttachmentType::Dynamic;  // without a body they let go
    rope->Tear(i);
    rope->RebuildConstraintsFromElements();
    IsTear = true;
}
void RopeEdge::Boom(int i) {
    Tear(i);
    CallLater("BoomForce", 0.01f);
}
void RopeEdge::BoomForce() { rope->AddForce(solver->transform->TransformDirection(Push), ForceMode::Impulse); }

}
