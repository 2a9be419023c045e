#include "minigames/games/aim_and_shoot/ithravel3d/Pieces.h"
#include "minigames/games/aim_and_shoot/ithravel3d/GameManager.h"
#include "minigames/games/aim_and_shoot/ithravel3d/Laser.h"
#include <ranges>

using namespace engine;

DESCRIBE(Ithravel3D::Carver, Component) {
    ORDER(-1)
    FIELDS(outline, face, anchors, density)
}
DESCRIBE(Ithravel3D::Ithravel3DCreat3D, Component) {
    FIELDS(ga, IsNonCheck)
    STATE(IsSub)
}

namespace Ithravel3D {

constexpr float CrumbArea = 0.02f;      // smaller islands melt away
constexpr float LeastDiagonal = 0.52f;  // of a piece in play, its depth included

void Carver::FixedUpdate() {
    auto stamps = Ithravel3DPoolManager::Ins();
    if (stamps->hot.empty()) return;
    auto strokes = stamps->Strokes();
    for (auto& stroke : strokes)
        for (auto& point : stroke) point = transform->InverseTransformPoint(point);
    auto islands = Carve(outline->paths(), strokes, stamps->radius(), CrumbArea);
    if (!islands) return;
    if (islands->empty()) return object->SetActive(false);
    auto body = GetComponent<RigidBody2D>();
    for (auto& island : *islands | std::views::drop(1)) {
        auto piece = Instantiate(Ref(this), transform->parent());
        piece->Become(island);
        auto loose = piece->GetComponent<RigidBody2D>();
        loose->velocity(body->GetPointVelocity(loose->position()));
        loose->angularVelocity(body->angularVelocity());
    }
    Become(islands->front());
}

void Carver::Become(Outlines island) {
    // The rules ask where a body is, so its origin must keep to what is left of it.
    Bounds rim{island[0][0], {}};
    for (auto point : island[0]) rim.Encapsulate(point);
    for (auto& path : island)
        for (auto& point : path) point -= Vector2(rim.center);
    transform->position(transform->TransformPoint(rim.center));

    auto body = GetComponent<RigidBody2D>();
    body->mass(AreaOf(island) * density);
    outline->paths(std::move(island));
    std::erase_if(anchors, [&](Vector2 anchor) { return !outline->OverlapPoint(anchor); });
    body->bodyType(anchors.empty() ? BodyType2D::Dynamic : BodyType2D::Static);
    ShowFace();
    if (auto walls = GetComponentInChildren<Ithravel3DCreat3D>(); walls && walls->mesh) walls->Update3DMesh();
}

void Carver::ShowFace() {
    List<Vector3> vertices;
    List<int> triangles;
    for (auto& piece : ConvexPieces(outline->paths())) {
        int first = vertices.count();
        for (auto point : piece) vertices.Add(point);
        for (int i = first + 2; i < vertices.count(); ++i) triangles.AddRange({first, i, i - 1});
    }
    auto front = face->sharedMesh = New<Mesh>();
    front->vertices(std::move(vertices));
    front->triangles(std::move(triangles));
    front->RecalculateNormals();
}

void Ithravel3DCreat3D::Start() {
    GetComponent<MeshFilter>()->sharedMesh = mesh = New<Mesh>();
    parent = transform->parent();
    m_Rigidbody2D = parent->GetComponent<RigidBody2D>();
    for (auto& leftover : std::exchange(ga, {})) Destroy(leftover);
    if (auto first = parent->GetComponentInChildren<PolygonCollider2D>()) colliders = first->transform;
    Manager()->AddMeltObjs(object);
    parent->SetParent(Manager()->transform);
    Update3DMesh();  // what it hits in its first step asks for its size
}

void Ithravel3DCreat3D::Update3DMesh() {
    List<Vector3> vertices;
    List<int> triangles;
    for (auto& outline : parent->GetComponentsInChildren<PolygonCollider2D>())
        for (auto& path : outline->paths()) {
            int base = vertices.count();
            for (auto point : path) {
                Vector2 at = colliders->parent()->InverseTransformPoint(colliders->TransformPoint(point));
                vertices.AddRange({{at, 0}, {at, 1}});
            }
            int n = vertices.count();
            auto around = [&](int i) { return base + (i - base) % (n - base); };
            for (int j = base; j < n; ++j) {
                int a = around(j + 1), b = around(j + 2), c = around(j + 3);
                triangles.insert(triangles.end(), {j, a, b, a, c, b, b, a, j, b, c, a});  // seen from both sides
            }
        }
    if (vertices.count() < 4) return parent->object->SetActive(false);
    mesh->Clear();
    mesh->vertices(std::move(vertices));
    mesh->triangles(std::move(triangles));
}

void Ithravel3DCreat3D::FixedUpdate() {
    if (parent->position().y <= -1) object->SetActive(false);
    if (!std::exchange(m_MeshRenderer, GetComponent<MeshRenderer>())) return;  // in its first step it has had no time to move
    Bounds bounds = m_MeshRenderer->bounds();
    float x = Manager()->m_Camera->WorldToViewportPoint(bounds.center).x;
    bool aside = x < 0 || x > 0.99f || bounds.center.y < 0.2f;
    if (bounds.size.length() < LeastDiagonal || (aside && m_Rigidbody2D->velocity().lengthSquared() < 1e-10f)) LeavePlay();
}

void Ithravel3DCreat3D::LeavePlay() {
    if (!IsNonCheck && !std::exchange(IsSub, true) && Manager()) Manager()->SubMeltObjs(object);
}

}
