#include "minigames/games/line_drawing/splitmesh/MeshExtend.h"
#include "engine/draw/assets/mesh.h"

using namespace engine;

DESCRIBE(MeshExtend) { METHODS(GetArea, GetVolume, CalculateTriangleArea, CalculateVolumeOfTriangle, GetCenter) }

static Ref<Mesh> MeasuredMesh(Ref<Transform> obj, const Callback<void()>& callbackError) {
    if (auto filter = obj->GetComponent<MeshFilter>(); filter && filter->sharedMesh) return filter->sharedMesh;
    LogWarning(obj->name() + " has no mesh filter component");
    callbackError.Try();
    return nullptr;
}

template<class F> static float SumOverTriangles(const Mesh& mesh, F measure) {
    auto& points = mesh.vertices();
    float sum = 0;
    for (auto& indices : mesh.subMeshes())
        for (int i = 0; i + 2 < indices.count(); i += 3) sum += measure(points[indices[i]], points[indices[i + 1]], points[indices[i + 2]]);
    return sum;
}

float MeshExtend::GetArea(Ref<Transform> obj, Callback<void()> callbackError) {
    auto mesh = MeasuredMesh(obj, callbackError);
    const Vector3 scale = obj->worldScale();
    return mesh ? SumOverTriangles(*mesh, [&](auto... corners) { return CalculateTriangleArea(corners..., scale); }) : -1;
}

float MeshExtend::GetVolume(Ref<Transform> obj, Callback<void()> callbackError) {
    auto mesh = MeasuredMesh(obj, callbackError);
    if (!mesh) return -1;
    const Vector3 scale = obj->worldScale(), center = GetCenter(mesh->vertices());
    return std::abs(SumOverTriangles(*mesh, [&](auto... corners) { return CalculateVolumeOfTriangle(corners..., center, scale); }));
}

// By the cross product: from the sides' lengths, rounding would give an area to the flat cap of every cut.
float MeshExtend::CalculateTriangleArea(Vector3 point1, Vector3 point2, Vector3 point3, Vector3 lossyScale) {
    return Vector3::Cross((point2 - point1) * lossyScale, (point3 - point1) * lossyScale).length() / 2;
}

float MeshExtend::CalculateVolumeOfTriangle(Vector3 point1, Vector3 point2, Vector3 point3, Vector3 center, Vector3 lossyScale) {
    return Vector3::Dot(point3 * lossyScale - center, Vector3::Cross(point1 * lossyScale - center, point2 * lossyScale - center)) / 6;
}

Vector3 MeshExtend::GetCenter(const List<Vector3>& points) {
    Vector3 sum;
    for (auto& point : points) sum += point;
    return points.empty() ? sum : sum / float(points.count());
}
