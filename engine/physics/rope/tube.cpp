#include "engine/draw/renderer.h"
#include "engine/physics/rope.h"

namespace engine {

static const List<Vector2> roundSection = [] {
    constexpr int sides = 8;
    List<Vector2> points;
    for (int i = 0; i <= sides; ++i) points.Add({std::cos(2 * Pi * float(i) / sides), std::sin(2 * Pi * float(i) / sides)});
    return points;
}();

RopeSection::RopeSection() : points(roundSection) {}

void RopeTubeRenderer::Awake() {
    object->NeedComponent<MeshFilter>()->sharedMesh = mesh_ = New<Mesh>();
    object->NeedComponent<MeshRenderer>();
}

void RopeTubeRenderer::LateUpdate() {
    auto rope = GetComponent<Rope>();
    if (!rope) return;
    rope->GoAlong();
    const auto holds = rope->enabled() ? rope->Holds() : std::vector<Rope::Hold>();
    rope->LayToHolds(holds);
    auto all = rope->particles();
    for (auto& h : holds) all[h.particle].position = h.point;  // targets also move between the steps
    auto& outline = section ? section->points : roundSection;
    const int ring = outline.count();
    const float radius = rope->radius() * thicknessScale, length = rope->restLength();
    const Matrix4 toLocal = transform->worldToLocal();

    mesh_->Clear();
    List<Vector3> vertices, normals;
    List<Vector2> uv;
    List<int> triangles;
    Vector3 side = Vector3::up;  // is handed on from ring to ring, so that the tube doesn't twist
    float way = -uvAnchor * length;
    for (size_t i = 0; i < all.size(); ++i) {
        const bool goesOn = all[i].rest > 0;
        Vector3 along = all[i + goesOn].position - all[i - (i && all[i - 1].rest > 0)].position;
        if (along == Vector3::zero) along = Vector3::forward;
        Vector3::OrthoNormalize(along, side);
        const Vector3 across = Vector3::Cross(along, side);
        const float v = uvScale.y * (normalizeV && length > 0 ? way / length : way);
        for (int k = 0; k < ring; ++k) {
            const Vector3 out = side * outline[k].x + across * outline[k].y;
            if (int at = vertices.count(); goesOn && k + 1 < ring)
                triangles.insert(triangles.end(), {at, at + 1, at + ring, at + 1, at + ring + 1, at + ring});
            vertices.Add(toLocal.MultiplyPoint3x4(all[i].position + out * radius));
            normals.Add(toLocal.MultiplyVector(out));
            uv.Add({uvScale.x * float(k) / float(std::max(ring - 1, 1)), v});
        }
        way += all[i].rest;
    }
    mesh_->vertices(std::move(vertices));
    mesh_->triangles(std::move(triangles));
    mesh_->normals(std::move(normals));
    mesh_->uv(std::move(uv));
}

}

DESCRIBE(engine::RopeSection, engine::DataAsset) { FIELDS(points) }
DESCRIBE(engine::RopeTubeRenderer, engine::Component) {
    FIELDS(section, uvScale, uvAnchor, normalizeV, thicknessScale)
    ORDER(1000)  // after whatever moves the targets
}
