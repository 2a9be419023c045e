#include "minigames/games/line_drawing/splitmesh/SplitObject.h"
#include "engine/physics/physics.h"
#include "minigames/games/line_drawing/splitmesh/SpiltManager.h"

using namespace engine;

DESCRIBE(SplitMesh::SplitObject, Component) {
    FIELDS(index, fill, uvRange, area, perCount, isMove, deltTime, dir)
    METHODS(Split, RefreshArea)
}
DESCRIBE(SplitMesh::CreateMesh) { METHODS(CreateSpriteMesh) }

namespace SplitMesh {

constexpr float DriftSeconds = 0.2f, WeldRange = 0.001f;
constexpr float SamePoint = 0.000001f;  // a squared distance

void CreateMesh::CreateSpriteMesh(Ref<SceneObject> obj, Ref<Transform> parent) {
    auto shown = obj->GetComponent<SpriteRenderer>();
    const Sprite& sprite = *shown->sprite.operator->();
    MeshInfo info;
    auto add = [&](Vector2 vertex, Vector2 uv) { info.Add(vertex, uv, Vector3::up, {0, 1, 0, 0}); };
    if (sprite.vertices.empty()) {  // its outline is its rectangle
        for (Vector2 corner : {Vector2::zero, Vector2::up, Vector2::one, Vector2::right})
            add(Vector2(sprite.bounds().min()) + Vector2(sprite.bounds().size) * corner,
                sprite.outerUV().min() + sprite.outerUV().size() * corner);
        info.triangles = {0, 1, 2, 0, 2, 3};
    } else {
        for (int i = 0; i < sprite.vertices.count(); ++i) add(sprite.vertices[i], sprite.uv[i]);
        info.triangles = sprite.triangles;
    }

    SpiltManager::instance->meshObjParent = parent;
    auto piece = CreateObject("MeshObj");
    piece->transform->SetParent(parent);
    piece->transform->localScale(Vector3::one);
    piece->AddComponent<MeshRenderer>()->sharedMaterial(shown->material());
    auto mesh = info.GetMesh();
    piece->AddComponent<MeshFilter>()->mesh(mesh);
    piece->AddComponent<SplitObject>();
    piece->AddComponent<MeshCollider>()->sharedMesh(mesh);
    SpiltManager::instance->allArea = MeshExtend::GetArea(piece->transform);
}

const MeshInfo& SplitObject::Buffer() {
    if (!buffer_) {
        buffer_.emplace(GetComponent<MeshFilter>()->sharedMesh);
        LogInfo(name() + ":SplitMesh.MeshInfo");
    }
    return *buffer_;
}

void SplitObject::Start() {
    Buffer();
    area = MeshExtend::GetArea(transform);
}

void SplitObject::Update() {
    if (!isMove) return;
    deltTime += Time::frameTime();
    if (deltTime < DriftSeconds) transform->Translate(dir * Time::frameTime());
    else isMove = false, deltTime = 0;
}

void SplitObject::RefreshArea() {
    area = MeshExtend::GetArea(transform);
    LogInfo(Format("{}面积为{}", name(), area));
}

void SplitObject::UpdateMesh(const List<MeshInfo>& info) {
    MeshInfo whole;
    for (auto& part : info) whole.Add(part.GetMesh());
    whole.center = info[0].center, whole.size = info[0].size;
    auto mesh = whole.GetMesh();
    GetComponent<MeshFilter>()->mesh(mesh);
    GetComponent<MeshCollider>()->sharedMesh(mesh);
    buffer_ = std::move(whole);
}

// ---- cutting -------------------------------------------------------------------------------------------------------------------

void SplitObject::Split(Plane plane) {
    const MeshInfo& source = Buffer();
    const Vector3 point = transform->InverseTransformPoint(plane.normal * -plane.distance);
    const Vector3 normal = (transform->InverseTransformDirection(plane.normal) * transform->localScale()).normalized();

    MeshInfo pos, neg;
    List<MeshInfo*> side;    // of each vertex
    List<int> newTriangles;  // its index there
    for (int i = 0; i < source.vertices.count(); ++i) {
        side.Add(Vector3::Dot(source.vertices[i] - point, normal) >= 0 ? &pos : &neg);
        newTriangles.Add(side[i]->Add(source.vertices[i], source.uvs[i], source.normals[i], source.tangents[i]));
    }

    List<Vector3> cut;  // segments, all in one sense around the normal
    for (int first = 0; first + 2 < source.triangles.count(); first += 3) {
        int a = source.triangles[first], b = source.triangles[first + 1], c = source.triangles[first + 2];
        if (side[a] == side[b] && side[b] == side[c]) {
            side[a]->AddTriangle(newTriangles[a], newTriangles[b], newTriangles[c]);
            continue;
        }
        while (side[b] != side[c]) std::tie(a, b, c) = std::tuple(b, c, a);  // until a is the lone corner
        Vector3 pos0, pos1;
        SplitTriangle(*side[a], *side[b], point, normal, newTriangles, a, b, c, pos0, pos1);
        if (side[a] == &neg) std::swap(pos0, pos1);
        cut.insert(cut.end(), {pos0, pos1});
    }
    for (auto* half : {&pos, &neg}) {
        half->CombineVertices(WeldRange);
        half->center = source.center, half->size = source.size;
    }

    if (fill && cut.count() >= 3) {
        MeshInfo cap = FastFillCutEdges(std::move(cut), point, normal);
        AddHalf("_1", {neg, cap});
        cap.Reverse();
        AddHalf("_2", {pos, cap});
    } else {
        LogOrdinaryError("另外一边");
        AddHalf("_1", {pos});
        AddHalf("_2", {neg});
    }
    Destroy(object);
}

void SplitObject::AddHalf(const char* suffix, const List<MeshInfo>& info) {
    auto half = Instantiate(Ref(this), SpiltManager::instance->meshObjParent, true);
    half->UpdateMesh(info);
    half->name(name() + suffix);
    half->RefreshArea();
    SpiltManager::instance->splitList.Add(half);
}

void SplitObject::SplitTriangle(MeshInfo& top, MeshInfo& bottom, Vector3 point, Vector3 normal, const List<int>& newTriangles, int up,
                                int down0, int down1, Vector3& pos0, Vector3& pos1) {
    const MeshInfo& source = Buffer();
    auto cross = [&](int down, Vector3& at) {  // adds the crossing to both sides
        const float along = Vector3::Dot(normal, source.vertices[down] - source.vertices[up]);
        const float t = along == 0 ? 0 : Clamp01(Vector3::Dot(normal, point - source.vertices[up]) / along);
        auto between = [&](auto& values) { return values[up] + (values[down] - values[up]) * t; };
        const Vector4 mixed = between(source.tangents);
        const float length = std::hypot(std::hypot(mixed.x, mixed.y, mixed.z), mixed.w);
        Vector4 tangent = length > 0.00001f ? mixed / length : Vector4();
        tangent.w = source.tangents[down].w;
        at = between(source.vertices);
        auto add = [&](MeshInfo& half) { return half.Add(at, between(source.uvs), between(source.normals).normalized(), tangent); };
        return std::pair(add(top), add(bottom));
    };
    const auto [topA, bottomA] = cross(down0, pos0);
    const auto [topB, bottomB] = cross(down1, pos1);
    top.AddTriangle(newTriangles[up], topA, topB);
    bottom.AddTriangle(newTriangles[down0], newTriangles[down1], bottomB);
    bottom.AddTriangle(newTriangles[down0], bottomB, bottomA);
}

// ---- caps ----------------------------------------------------------------------------------------------------------------------

static void RequireOutline(const List<Vector3>& edges) {
    if (edges.count() < 3) throw Error("edges point less 3!");
}

MeshInfo SplitObject::FastFillCutEdges(List<Vector3> edges, Vector3, Vector3 normal) {
    RequireOutline(edges);
    for (int i = 0; i < edges.count() - 3; ++i) {  // the chain ends at i + 1; the loose segments follow
        auto continues = [&](int j) { return (edges[j] - edges[i + 1]).lengthSquared() < SamePoint; };
        for (int j = i + 2; j < edges.count() - 1; j += 2) {
            if (!continues(j) && !continues(j + 1)) continue;
            const auto [joint, onward] = continues(j) ? std::pair(j, j + 1) : std::pair(j + 1, j);
            const Vector3 next = edges[onward];
            edges[joint] = edges[i + 2];
            edges[onward] = edges[i + 3];
            edges[i + 3] = next;
            break;
        }
        edges.RemoveAt(i + 2);
    }
    edges.pop_back();  // the first again
    return Fan(edges, normal);
}

// Sorts the points by their angle around the first. Along the first direction the nearer comes first, along any other the farther.
MeshInfo SplitObject::FillCutEdges(List<Vector3> edges, Vector3, Vector3 normal) {
    constexpr float Duplicate = 0.00001f, SameAngle = 0.001f, AlongFirst = 0.9999f;
    RequireOutline(edges);
    for (int i = 0; i < edges.count(); ++i)
        for (int j = i + 1; j < edges.count(); ++j)
            if ((edges[j] - edges[i]).lengthSquared() < Duplicate) edges.RemoveAt(j);
    Vector3 first;
    for (int k = 1; k < edges.count() && first == Vector3::zero; ++k) first = (edges[k] - edges[0]).normalized();

    auto distance = [&](int i) { return (edges[i] - edges[0]).lengthSquared(); };
    auto cosine = [&](int i) { return Vector3::Dot((edges[i] - edges[0]).normalized(), first); };
    for (int i = 2; i < edges.count() - 1; ++i) {
        if (distance(i) < SamePoint) continue;
        bool turned = false;
        for (int j = i + 1; j < edges.count(); ++j) {
            const float lead = cosine(j) - cosine(i);
            const bool same = distance(j) < SamePoint, earlier = !same && lead > SameAngle;
            const bool winsTie = !turned && -lead < SameAngle && (cosine(j) > AlongFirst) == (distance(j) < distance(i));
            if (same || earlier || winsTie) std::swap(edges[i], edges[j]);
            turned |= earlier;
        }
    }
    return Fan(edges, normal);
}

MeshInfo SplitObject::Fan(const List<Vector3>& outline, Vector3 normal) {
    MeshInfo cap;
    for (auto& point : outline) cap.Add(point, {}, normal, MeshInfo::CalculateTangent(normal));
    for (int k = 1; k < outline.count() - 1; ++k) cap.AddTriangle(0, k, k + 1);
    cap.center = Buffer().center, cap.size = Buffer().size;
    cap.MapperCube(uvRange);
    return cap;
}

}
