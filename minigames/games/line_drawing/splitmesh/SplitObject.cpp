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
    else {
        isMove = false;
        deltTime = 0;
    }
}

void SplitObject::RefreshArea() {
    area = MeshExtend::GetArea(transform);
    LogInfo(Format("{}面积为{}", name(), area));
}

void SplitObject::UpdateMesh(const List<MeshInfo>& info) {
    MeshInfo whole;
    for (auto& part : info) whole.Add(part.GetMesh());
    whole.center = info[0].center;
    whole.size = info[0].size;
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
    List<Vector3> cut = source.Cut(point, normal, pos, neg);
    for (auto* half : {&pos, &neg}) half->CombineVertices(WeldRange);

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

MeshInfo SplitObject::FastFillCutEdges(List<Vector3> edges, Vector3, Vector3 normal) {
    return Buffer().CapOfSegments(std::move(edges), normal, uvRange);
}
MeshInfo SplitObject::FillCutEdges(List<Vector3> edges, Vector3, Vector3 normal) {
    return Buffer().CapOfPoints(std::move(edges), normal, uvRange);
}

}
