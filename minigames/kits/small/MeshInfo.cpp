#include "minigames/kits/small/MeshInfo.h"

namespace kits {

MeshInfo::MeshInfo(Ref<Mesh> mesh) : size(mesh->bounds().size), center(mesh->bounds().center) { Add(mesh); }

int MeshInfo::Add(Vector3 vert, Vector2 uv, Vector3 normal, Vector4 tangent) {
    vertices.Add(vert);
    uvs.Add(uv);
    normals.Add(normal);
    tangents.Add(tangent);
    return vertices.count() - 1;
}

void MeshInfo::Add(Ref<Mesh> mesh) {
    for (int index : mesh->triangles()) triangles.Add(vertices.count() + index);
    vertices.AddRange(mesh->vertices());
    uvs.AddRange(mesh->uv());
    normals.AddRange(mesh->normals());
    tangents.AddRange(mesh->tangents());
    uvs.resize(vertices.size());
    normals.resize(vertices.size());
    tangents.resize(vertices.size());  // where the mesh has none
}

Ref<Mesh> MeshInfo::GetMesh() const {
    auto mesh = New<Mesh>();
    mesh->vertices(vertices);
    mesh->uv(uvs);
    mesh->normals(normals);
    mesh->tangents(tangents);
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
            vertices.RemoveAt(j);
            uvs.RemoveAt(j);
            normals.RemoveAt(j);
            tangents.RemoveAt(j);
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

// ---- cutting -------------------------------------------------------------------------------------------------------------------

List<Vector3> MeshInfo::Cut(Vector3 point, Vector3 normal, MeshInfo& above, MeshInfo& below) const {
    List<MeshInfo*> side;  // of each vertex
    for (auto& vertex : vertices) side.Add(Vector3::Dot(vertex - point, normal) >= 0 ? &above : &below);
    for (auto* half : {&above, &below}) {
        const auto most = half->vertices.size() + size_t(std::ranges::count(side, half)) + triangles.size() / 8;  // few edges are cut
        half->vertices.reserve(most);
        half->uvs.reserve(most);
        half->normals.reserve(most);
        half->tangents.reserve(most);
    }
    List<int> index;  // its own there
    for (int i = 0; i < vertices.count(); ++i) index.Add(side[i]->Add(vertices[i], uvs[i], normals[i], tangents[i]));

    // Adds the point where an edge crosses the plane to both sides.
    auto cross = [&](int up, int down, Vector3& at) {
        const float along = Vector3::Dot(normal, vertices[down] - vertices[up]);
        const float t = along == 0 ? 0 : Clamp01(Vector3::Dot(normal, point - vertices[up]) / along);
        auto between = [&](auto& values) { return values[up] + (values[down] - values[up]) * t; };
        const Vector4 mixed = between(tangents);
        const float length = std::hypot(std::hypot(mixed.x, mixed.y, mixed.z), mixed.w);
        Vector4 tangent = length > 0.00001f ? mixed / length : Vector4();
        tangent.w = tangents[down].w;
        at = between(vertices);
        auto add = [&](MeshInfo& half) { return half.Add(at, between(uvs), between(normals).normalized(), tangent); };
        return std::pair(add(*side[up]), add(*side[down]));
    };

    List<Vector3> cut;
    for (int first = 0; first + 2 < triangles.count(); first += 3) {
        int a = triangles[first], b = triangles[first + 1], c = triangles[first + 2];
        if (side[a] == side[b] && side[b] == side[c]) {
            side[a]->AddTriangle(index[a], index[b], index[c]);
            continue;
        }
        while (side[b] != side[c]) std::tie(a, b, c) = std::tuple(b, c, a);  // until a is the lone corner
        Vector3 from, to;
        const auto [loneB, otherB] = cross(a, b, from);
        const auto [loneC, otherC] = cross(a, c, to);
        side[a]->AddTriangle(index[a], loneB, loneC);
        side[b]->AddTriangle(index[b], index[c], otherC);
        side[b]->AddTriangle(index[b], otherC, otherB);
        if (side[a] == &below) std::swap(from, to);
        cut.insert(cut.end(), {from, to});
    }
    for (auto* half : {&above, &below}) {
        half->center = center;
        half->size = size;
    }
    return cut;
}

// ---- caps ----------------------------------------------------------------------------------------------------------------------

constexpr float SamePoint = 0.000001f;  // a squared distance

static void RequireOutline(const List<Vector3>& edges) {
    if (edges.count() < 3) throw Error("edges point less 3!");
}

MeshInfo MeshInfo::CapOfSegments(List<Vector3> edges, Vector3 normal, Rect uvRange) const {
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
    return Fan(edges, normal, uvRange);
}

// Sorts the points by their angle around the first. Along the first direction the nearer comes first, along any other the farther.
MeshInfo MeshInfo::CapOfPoints(List<Vector3> edges, Vector3 normal, Rect uvRange) const {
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
    return Fan(edges, normal, uvRange);
}

MeshInfo MeshInfo::Fan(const List<Vector3>& outline, Vector3 normal, Rect uvRange) const {
    MeshInfo cap;
    for (auto& point : outline) cap.Add(point, {}, normal, CalculateTangent(normal));
    for (int k = 1; k < outline.count() - 1; ++k) cap.AddTriangle(0, k, k + 1);
    cap.center = center;
    cap.size = size;
    cap.MapperCube(uvRange);
    return cap;
}

}
