#include "minigames/games/line_drawing/splitmesh/MeshInfo.h"

using namespace engine;

DESCRIBE(MeshExtend) { METHODS(GetArea, GetVolume, CalculateTriangleArea, CalculateVolumeOfTriangle, GetCenter) }

namespace SplitMesh {

MeshInfo::MeshInfo(Ref<Mesh> mesh) : size(mesh->bounds().size), center(mesh->bounds().center) { Add(mesh); }

int MeshInfo::Add(Vector3 vert, Vector2 uv, Vector3 normal, Vector4 tangent) {
    vertices.Add(vert), uvs.Add(uv), normals.Add(normal), tangents.Add(tangent);
    return vertices.count() - 1;
}

void MeshInfo::Add(Ref<Mesh> mesh) {
    for (int index : mesh->triangles()) triangles.Add(vertices.count() + index);
    vertices.AddRange(mesh->vertices()), uvs.AddRange(mesh->uv), normals.AddRange(mesh->normals), tangents.AddRange(mesh->tangents);
    uvs.resize(vertices.size()), normals.resize(vertices.size()), tangents.resize(vertices.size());  // where the mesh has none
}

Ref<Mesh> MeshInfo::GetMesh() const {
    auto mesh = New<Mesh>();
    mesh->vertices(vertices);
    mesh->uv = uvs, mesh->normals = normals, mesh->tangents = tangents;
    mesh->triangles(triangles);
    return mesh;
}

void MeshInfo::CombineVertices(float range) {
    constexpr float Parallel = 0.999f;
    const float near = range * range;
    for (int i = 0; i < vertices.count(); ++i)
        for (int j = i + 1; j < vertices.count(); ++j) {
            const bool alike = (vertices[i] - vertices[j]).lengthSquared() < near && (uvs[i] - uvs[j]).lengthSquared() < near &&
                               Vector3::Dot(normals[i], normals[j]) > Parallel;
            if (!alike) continue;
            for (int& index : triangles) index = index == j ? i : index - (index > j);
            vertices.RemoveAt(j), uvs.RemoveAt(j), normals.RemoveAt(j), tangents.RemoveAt(j);
        }
}

void MeshInfo::MapperCube(Rect range) {
    if (uvs.size() < vertices.size()) uvs.assign(vertices.size(), {});
    for (int first = 0; first + 2 < triangles.count(); first += 3) {
        Vector3 r[3];  // not finite in a flat box: then no side is the largest
        for (int corner = 0; corner < 3; ++corner)
            for (int axis = 0; axis < 3; ++axis)
                r[corner][axis] = (vertices[triangles[first + corner]] - center + size / 2)[axis] / size[axis];
        const Vector3 face = Vector3::Cross(r[0] - r[1], r[2] - r[1]);
        const float x = std::abs(face.x), y = std::abs(face.y), z = std::abs(face.z);
        for (int corner = 0; corner < 3; ++corner) {
            Vector2& uv = uvs[triangles[first + corner]];
            if (x > y && x > z) uv = {r[corner].z, r[corner].y};
            else if (y > x && y > z) uv = {r[corner].x, r[corner].z};
            else if (z > x && z > y) uv = {r[corner].x, r[corner].y};
            uv = range.min() + range.size() * uv;
        }
    }
}

void MeshInfo::Reverse() {
    for (int first = 0; first + 2 < triangles.count(); first += 3) std::swap(triangles[first + 1], triangles[first + 2]);
    for (auto& normal : normals) normal = -normal;
    for (auto& tangent : tangents) tangent.w = -1;
}

Vector4 MeshInfo::CalculateTangent(Vector3 normal) {
    Vector3 across = Vector3::Cross(normal, Vector3::up);
    if (across == Vector3::zero) across = Vector3::Cross(normal, Vector3::forward);
    return {Vector3::Cross(across, normal), 1};
}

}

// ---- measures ------------------------------------------------------------------------------------------------------------------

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
