#include "engine/draw/assets/mesh.h"
#include "engine/math/usable.h"

namespace engine {

DESCRIBE(BoneWeight) { FIELDS(bone0, weight0, bone1, weight1, bone2, weight2, bone3, weight3) }
DESCRIBE(BlendShape) { FIELDS(name, offsets) }
DESCRIBE(CombineInstance) { FIELDS(mesh, subMeshIndex, transform) }
DESCRIBE(Mesh, Asset) {
    FIELDS(boneWeights, bindposes, blendShapes)
    PROPERTIES(vertices, normals, tangents, colors, uv, uv2, uv3, uv4)
    VIEWS(triangles, subMeshes, subMeshCount, vertexCount, bounds, version)
    METHODS(GetTriangles, SetTriangles, RecalculateBounds, RecalculateNormals, RecalculateTangents, Clear, CombineMeshes, Copy, Shape)
}
DESCRIBE(MeshFilter, Component) {
    FIELDS(sharedMesh)
    VIEWS(mesh)
}

void Mesh::vertices(List<Vector3> v) {
    bool first = vertices_.empty();
    vertices_ = std::move(v);
    if (first) RecalculateBounds();
    Touch();
}

List<int> Mesh::triangles() const {
    List<int> all;
    for (auto& t : subMeshes_) all.AddRange(t);
    return all;
}

void Mesh::subMeshes(List<List<int>> v) {
    subMeshCount(v.count());
    for (int i = 0; i < v.count(); ++i) SetTriangles(std::move(v[i]), i);
}

void Mesh::subMeshCount(int count) {
    subMeshes_.resize(size_t(std::max(Bounded(count), 0)));
    Touch();
}

void Mesh::SetTriangles(List<int> triangles, int subMesh) {
    for (int i : triangles)
        if (i < 0 || i >= vertexCount()) throw Error(Format("mesh {}: a triangle names vertex {} of {}", name(), i, vertexCount()));
    if (subMesh >= subMeshCount()) subMeshCount(subMesh + 1);
    subMeshes_[size_t(subMesh)] = std::move(triangles);
    RecalculateBounds();
    Touch();
}

void Mesh::RecalculateBounds() {
    bounds_ = {};
    if (vertices_.empty()) return;
    Vector3 low = vertices_[0], high = low;
    for (auto& v : vertices_) {
        low = Vector3::Min(low, v);
        high = Vector3::Max(high, v);
    }
    bounds_.SetMinMax(low, high);
}

void Mesh::RecalculateNormals() {
    normals_.assign(vertices_.size(), {});
    for (auto& t : subMeshes_)
        for (size_t i = 0; i + 2 < t.size(); i += 3) {
            size_t a = size_t(t[i]), b = size_t(t[i + 1]), c = size_t(t[i + 2]);
            Vector3 n = Vector3::Cross(vertices_[b] - vertices_[a], vertices_[c] - vertices_[a]);  // as long as the triangle is large
            normals_[a] += n;
            normals_[b] += n;
            normals_[c] += n;
        }
    for (auto& n : normals_) {
        float length = n.length();
        n = length > 0 ? n / length : Vector3::up;
    }
    Touch();
}

void Mesh::RecalculateTangents() {
    tangents_.assign(vertices_.size(), {1, 0, 0, -1});
    if (uv_.size() != vertices_.size() || normals_.size() != vertices_.size()) return;
    List<Vector3> along(vertices_.size());
    for (auto& t : subMeshes_)
        for (size_t i = 0; i + 2 < t.size(); i += 3) {
            size_t a = size_t(t[i]), b = size_t(t[i + 1]), c = size_t(t[i + 2]);
            Vector2 u = uv_[b] - uv_[a], v = uv_[c] - uv_[a];
            float area = u.x * v.y - u.y * v.x;
            if (area == 0) continue;
            Vector3 d = ((vertices_[b] - vertices_[a]) * v.y - (vertices_[c] - vertices_[a]) * u.y) / area;
            along[a] += d;
            along[b] += d;
            along[c] += d;
        }
    for (size_t i = 0; i < along.size(); ++i) {
        Vector3 d = (along[i] - normals_[i] * Vector3::Dot(along[i], normals_[i])).normalized();
        if (d.lengthSquared() > 0) tangents_[i] = {d, -1};
    }
    Touch();
}

void Mesh::Clear() {
    static_cast<MeshData&>(*this) = {};
    Touch();
}

Ref<Mesh> Mesh::Copy() const {
    auto m = New<Mesh>();
    static_cast<MeshData&>(*m) = *this;
    m->name(name());
    return m;
}

// Each part brings only the vertices that its sub-mesh uses. A channel exists in the result when any part has it.
void Mesh::CombineMeshes(const List<CombineInstance>& parts, bool mergeSubMeshes) {
    List<Vector3> points;
    List<List<int>> subMeshes;
    List<Vector3> newNormals;
    List<Vector4> newTangents;
    List<Color> newColors;
    List<Vector2> newUv[4];
    auto Take = [&](auto& to, auto& from, int v, auto otherwise, auto change) {
        if (from.empty() && to.empty()) return;
        to.resize(points.size() - 1, otherwise);
        to.push_back(from.empty() ? otherwise : change(from[size_t(v)]));
    };
    auto same = [](auto v) { return v; };
    for (auto& part : parts) {
        if (!part.mesh) continue;
        const Mesh& m = *part.mesh;
        const Matrix4& place = part.transform;
        Matrix4 turn = place.inverse().transpose();  // keeps normals upright under uneven scales
        auto direction = [](const Matrix4& by, Vector3 v) { return by.MultiplyVector(v).normalized(); };
        if (!mergeSubMeshes || subMeshes.empty()) subMeshes.emplace_back();
        List<int> at(size_t(m.vertexCount()), -1);
        auto& from = m.subMeshes_[size_t(part.subMeshIndex)];
        bool mirrored = Vector3::Dot(Vector3::Cross(place.column(0), place.column(1)), place.column(2)) < 0;
        for (size_t i = 0; i < from.size(); ++i) {
            int v = from[mirrored ? i / 3 * 3 + 2 - i % 3 : i];
            if (at[size_t(v)] < 0) {
                at[size_t(v)] = points.count();
                points.push_back(place.MultiplyPoint3x4(m.vertices_[size_t(v)]));
                Take(newNormals, m.normals_, v, Vector3::up, [&](Vector3 n) { return direction(turn, n); });
                Take(newTangents, m.tangents_, v, Vector4(1, 0, 0, -1), [&](Vector4 t) {
                    return Vector4(direction(place, {t.x, t.y, t.z}), t.w);
                });
                Take(newColors, m.colors_, v, Color::white, same);
                const List<Vector2>* uvs[] = {&m.uv_, &m.uv2_, &m.uv3_, &m.uv4_};
                for (int k = 0; k < 4; ++k) Take(newUv[k], *uvs[k], v, Vector2(), same);
            }
            subMeshes.Last().push_back(at[size_t(v)]);
        }
    }
    Clear();
    auto Fill = [&](auto& to, auto& from, auto otherwise) {
        if (!from.empty()) from.resize(points.size(), otherwise);
        to = std::move(from);
    };
    Fill(normals_, newNormals, Vector3::up);
    Fill(tangents_, newTangents, Vector4(1, 0, 0, -1));
    Fill(colors_, newColors, Color::white);
    Fill(uv_, newUv[0], Vector2());
    Fill(uv2_, newUv[1], Vector2());
    Fill(uv3_, newUv[2], Vector2());
    Fill(uv4_, newUv[3], Vector2());
    vertices_ = std::move(points);
    if (!subMeshes.empty()) subMeshes_ = std::move(subMeshes);
    RecalculateBounds();
}

Ref<Mesh> MeshFilter::mesh() const {
    auto* self = const_cast<MeshFilter*>(this);  // the first read makes the copy
    if (!sharedMesh) return self->sharedMesh = self->own_ = New<Mesh>();
    if (own_.object() != sharedMesh.object()) self->sharedMesh = self->own_ = sharedMesh->Copy();
    return own_;
}

void MeshFilter::mesh(Ref<Mesh> v) { sharedMesh = own_ = std::move(v); }
void MeshFilter::CopiedFrom(const Component& other) {
    if (sharedMesh && sharedMesh == static_cast<const MeshFilter&>(other).own_) sharedMesh = own_ = sharedMesh->Copy();
}

// {"vertices": [[0, 0, 0], [0, 1, 0], [1, 0, 0]], "triangles": [0, 1, 2]}, in this order, and whichever other fields. Normals that
// aren't given are worked out.
static const Importer meshes({".mesh"}, classOf<Mesh>, [](const std::string& bytes, const std::string& place) -> Ref<Object> {
    auto mesh = New<Mesh>();
    ReadFields(*mesh, bytes, place);
    if (mesh->normals().empty()) mesh->RecalculateNormals();
    return mesh;
});

}
