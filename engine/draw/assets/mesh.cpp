#include "engine/draw/assets/mesh.h"
#include <array>

namespace engine {

DESCRIBE(BoneWeight) { FIELDS(bone0, weight0, bone1, weight1, bone2, weight2, bone3, weight3) }
DESCRIBE(BlendShape) { FIELDS(name, offsets) }
DESCRIBE(CombineInstance) { FIELDS(mesh, subMeshIndex, transform) }
DESCRIBE(Mesh, Asset) {
    FIELDS(normals, tangents, colors, uv, uv2, uv3, uv4, boneWeights, bindposes, blendShapes)
    PROPERTIES(vertices)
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
    subMeshes_.resize(size_t(std::max(count, 0)));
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
    for (auto& v : vertices_) low = Vector3::Min(low, v), high = Vector3::Max(high, v);
    bounds_.SetMinMax(low, high);
}

void Mesh::RecalculateNormals() {
    normals.assign(vertices_.size(), {});
    for (auto& t : subMeshes_)
        for (size_t i = 0; i + 2 < t.size(); i += 3) {
            size_t a = size_t(t[i]), b = size_t(t[i + 1]), c = size_t(t[i + 2]);
            Vector3 n = Vector3::Cross(vertices_[b] - vertices_[a], vertices_[c] - vertices_[a]);  // as long as the triangle is large
            normals[a] += n, normals[b] += n, normals[c] += n;
        }
    for (auto& n : normals) {
        float length = n.length();
        n = length > 0 ? n / length : Vector3::up;
    }
    Touch();
}

void Mesh::RecalculateTangents() {
    tangents.assign(vertices_.size(), {1, 0, 0, -1});
    if (uv.size() != vertices_.size() || normals.size() != vertices_.size()) return;
    List<Vector3> along(vertices_.size());
    for (auto& t : subMeshes_)
        for (size_t i = 0; i + 2 < t.size(); i += 3) {
            size_t a = size_t(t[i]), b = size_t(t[i + 1]), c = size_t(t[i + 2]);
            Vector2 u = uv[b] - uv[a], v = uv[c] - uv[a];
            float area = u.x * v.y - u.y * v.x;
            if (area == 0) continue;
            Vector3 d = ((vertices_[b] - vertices_[a]) * v.y - (vertices_[c] - vertices_[a]) * u.y) / area;
            along[a] += d, along[b] += d, along[c] += d;
        }
    for (size_t i = 0; i < along.size(); ++i) {
        Vector3 d = (along[i] - normals[i] * Vector3::Dot(along[i], normals[i])).normalized();
        if (d.lengthSquared() > 0) tangents[i] = {d, -1};
    }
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
void Mesh::CombineMeshes(const List<CombineInstance>& parts, bool mergeSubMeshes, bool useMatrices) {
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
        Matrix4 place = useMatrices ? part.transform : Matrix4();
        Matrix4 turn = place.inverse().transpose();  // keeps normals upright under uneven scales
        auto direction = [](const Matrix4& by, Vector3 v) { return by.MultiplyVector(v).normalized(); };
        if (!mergeSubMeshes || subMeshes.empty()) subMeshes.emplace_back();
        std::vector<int> at(size_t(m.vertexCount()), -1);
        auto& from = m.subMeshes_[size_t(part.subMeshIndex)];
        bool mirrored = Vector3::Dot(Vector3::Cross(place.column(0), place.column(1)), place.column(2)) < 0;
        for (size_t i = 0; i < from.size(); ++i) {
            int v = from[mirrored ? i / 3 * 3 + 2 - i % 3 : i];
            if (at[size_t(v)] < 0) {
                at[size_t(v)] = points.count();
                points.push_back(place.MultiplyPoint3x4(m.vertices_[size_t(v)]));
                Take(newNormals, m.normals, v, Vector3::up, [&](Vector3 n) { return direction(turn, n); });
                Take(newTangents, m.tangents, v, Vector4(1, 0, 0, -1), [&](Vector4 t) {
                    return Vector4(direction(place, {t.x, t.y, t.z}), t.w);
                });
                Take(newColors, m.colors, v, Color::white, same);
                const List<Vector2>* uvs[] = {&m.uv, &m.uv2, &m.uv3, &m.uv4};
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
    Fill(normals, newNormals, Vector3::up), Fill(tangents, newTangents, Vector4(1, 0, 0, -1)), Fill(colors, newColors, Color::white);
    Fill(uv, newUv[0], Vector2()), Fill(uv2, newUv[1], Vector2()), Fill(uv3, newUv[2], Vector2()), Fill(uv4, newUv[3], Vector2());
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

// ---- basic shapes ------------------------------------------------------------------------------------------------------------

namespace {

struct Builder {
    List<Vector3> points, normals;
    List<Vector2> uv;
    List<int> triangles;

    // A sheet of n × m fields; `at` gives a point and its normal for fractions of both.
    template<class F> void Sheet(int n, int m, F at) {
        int first = points.count();
        for (int j = 0; j <= m; ++j)
            for (int i = 0; i <= n; ++i) {
                auto [p, normal] = at(float(i) / n, float(j) / m);
                points.push_back(p), normals.push_back(normal), uv.push_back({float(i) / n, float(j) / m});
            }
        for (int j = 0; j < m; ++j)
            for (int i = 0; i < n; ++i) {
                int a = first + j * (n + 1) + i, b = a + n + 1;
                for (int v : {a, b, b + 1, a, b + 1, a + 1}) triangles.push_back(v);
            }
    }
    // Round about the y axis, from one height to another: `outline` gives radius, height and the normal's two parts.
    template<class F> void Lathe(int sides, int rings, F outline) {
        Sheet(sides, rings, [&](float u, float v) {
            float angle = u * 2 * Pi, s = std::sin(angle), c = std::cos(angle);
            std::array<float, 4> o = outline(v);
            return std::pair(Vector3(c * o[0], o[1], s * o[0]), Vector3(c * o[2], o[3], s * o[2]));
        });
    }
};

// Bottom to top of a ball whose halves stand `gap` apart.
std::array<float, 4> Ball(float v, float gap) {
    float angle = (v - 0.5f) * Pi, s = std::sin(angle), c = std::cos(angle);
    return {c * 0.5f, s * 0.5f + (v < 0.5f ? -gap / 2 : gap / 2), c, s};
}

}

Ref<Mesh> Mesh::Shape(const std::string& name) {
    static std::map<std::string, Ref<Mesh>> made;
    if (auto i = made.find(name); i != made.end() && i->second) return i->second;
    Builder b;
    if (name == "box") {
        for (int axis = 0; axis < 3; ++axis)
            for (float side : {-1.f, 1.f}) {
                Vector3 n, u, v;
                n[axis] = side;
                v[axis == 1 ? 2 : 1] = 1;
                u = Vector3::Cross(n, v);  // so that each face shows itself clockwise from outside
                b.Sheet(1, 1, [&](float i, float j) { return std::pair((n + u * (i * 2 - 1) + v * (j * 2 - 1)) * 0.5f, n); });
            }
    } else if (name == "quad") {
        b.Sheet(1, 1, [](float i, float j) { return std::pair(Vector3(i - 0.5f, j - 0.5f, 0), Vector3::back); });
    } else if (name == "plane") {
        b.Sheet(10, 10, [](float i, float j) { return std::pair(Vector3(i * 10 - 5, 0, j * 10 - 5), Vector3::up); });
    } else if (name == "sphere") {
        b.Lathe(24, 16, [](float v) { return Ball(v, 0); });
    } else if (name == "capsule") {
        b.Lathe(24, 17, [](float v) {  // the middle ring of fields is the straight part
            int ring = int(std::lround(v * 17));
            return Ball(ring < 9 ? ring / 16.f : (ring - 1) / 16.f, ring < 9 ? 1 : 1.00001f);
        });
    } else if (name == "cylinder") {
        b.Lathe(24, 1, [](float v) { return std::array{0.5f, v * 2 - 1, 1.f, 0.f}; });
        for (float end : {-1.f, 1.f})
            b.Lathe(24, 1, [&](float v) { return std::array{end > 0 ? 0.5f - v * 0.5f : v * 0.5f, end, 0.f, end}; });
    } else if (name == "cone") {
        b.Lathe(24, 1, [](float v) { return std::array{0.5f - v * 0.5f, v * 2 - 1, 0.97f, 0.24f}; });
        b.Lathe(24, 1, [](float v) { return std::array{v * 0.5f, -1.f, 0.f, -1.f}; });
    } else return {};
    auto mesh = New<Mesh>();
    mesh->name(name);
    mesh->vertices(std::move(b.points));
    mesh->normals = std::move(b.normals), mesh->uv = std::move(b.uv);
    mesh->triangles(std::move(b.triangles));
    return made[name] = mesh;
}

// {"vertices": [[0, 0, 0], [0, 1, 0], [1, 0, 0]], "triangles": [0, 1, 2]}, in this order, and whichever other fields. Normals that
// aren't given are worked out.
static const Importer meshes({".mesh"}, classOf<Mesh>, [](const std::string& bytes, const std::string& place) -> Ref<Object> {
    auto mesh = New<Mesh>();
    ReadFields(*mesh, bytes, place);
    if (mesh->normals.empty()) mesh->RecalculateNormals();
    return mesh;
});

static const BuiltIn shapes("shape", classOf<Mesh>, [](const std::string& rest) -> Ref<Object> {
    auto mesh = Mesh::Shape(rest);
    if (!mesh) throw Error("no such shape: " + rest);
    return mesh;
});

}
