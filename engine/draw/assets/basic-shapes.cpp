#include "engine/core/begins-anew.h"
#include "engine/draw/assets/coarse-mesh.h"
#include <array>
#include <unordered_map>

namespace engine {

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
                points.push_back(p);
                normals.push_back(normal);
                uv.push_back({float(i) / n, float(j) / m});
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
    // Six sheets: `at` gives a point and its normal for a face's normal, its two directions and fractions along them.
    template<class F> void Cube(int fields, F at) {
        for (int axis = 0; axis < 3; ++axis)
            for (float side : {-1.f, 1.f}) {
                Vector3 n, v;
                n[axis] = side;
                v[axis == 1 ? 2 : 1] = 1;
                Vector3 u = Vector3::Cross(n, v);  // so that each face shows itself clockwise from outside
                Sheet(fields, fields, [&](float i, float j) { return at(n, u, v, i, j); });
            }
    }
    // An outline in x and y, clockwise as seen from −z, one unit deep. Its middle must see all of it.
    void Extrude(const std::vector<Vector2>& outline) {
        Vector3 half{0, 0, 0.5f};
        for (size_t i = 0; i < outline.size(); ++i) {
            Vector3 a = outline[i], b = outline[(i + 1) % outline.size()];
            Facet(-half, a - half, b - half);
            Facet(half, b + half, a + half);
            Facet(a - half, a + half, b + half);
            Facet(a - half, b + half, b - half);
        }
    }
    void Facet(Vector3 a, Vector3 b, Vector3 c) {
        Vector3 normal = Vector3::Cross(b - a, c - a).normalized();
        if (normal.lengthSquared() == 0) return;
        for (Vector3 p : {a, b, c}) {
            triangles.push_back(points.count());
            points.push_back(p);
            normals.push_back(normal);
            uv.push_back({p.x + 0.5f, p.y + 0.5f});
        }
    }
    // Each triangle becomes a flat face of its own.
    void Cut() {
        Builder smooth = std::exchange(*this, {});
        auto Corner = [&](int i) { return smooth.points[smooth.triangles[i]]; };
        for (int i = 0; i < smooth.triangles.count(); i += 3) Facet(Corner(i), Corner(i + 1), Corner(i + 2));
    }
};

// Bottom to top of a ball whose halves stand `gap` apart.
std::array<float, 4> Ball(float v, float gap) {
    float angle = (v - 0.5f) * Pi, s = std::sin(angle), c = std::cos(angle);
    return {c * 0.5f, s * 0.5f + (v < 0.5f ? -gap / 2 : gap / 2), c, s};
}

}

// Round shapes have so many sides.
static Ref<Mesh> MakeShape(const std::string& name, int sides) {
    Builder b;
    if (name == "box") {
        b.Cube(1, [](Vector3 n, Vector3 u, Vector3 v, float i, float j) {
            return std::pair((n + u * (i * 2 - 1) + v * (j * 2 - 1)) * 0.5f, n);
        });
    } else if (name == "rounded") {
        constexpr float radius = 0.14f, inner = 0.5f - radius, cuts[] = {-0.5f, -0.42f, -inner, inner, 0.42f, 0.5f};
        b.Cube(sides < 12   ? 1
               : sides < 24 ? 3
                            : 5,
               [&](Vector3 n, Vector3 u, Vector3 v, float i, float j) {
                   Vector3 p = n * 0.5f + u * cuts[std::lround(i * 5)] + v * cuts[std::lround(j * 5)];
                   Vector3 core = Vector3::Min(Vector3::Max(p, Vector3::one * -inner), Vector3::one * inner), out = (p - core).normalized();
                   return std::pair(core + out * radius, out);
               });
        for (auto& uv : b.uv) uv = {cuts[std::lround(uv.x * 5)] + 0.5f, cuts[std::lround(uv.y * 5)] + 0.5f};
    } else if (name == "rock") {
        b.Cube(sides < 12 ? 1 : 2, [](Vector3 n, Vector3 u, Vector3 v, float i, float j) {
            Vector3 way = (n + u * (i * 2 - 1) + v * (j * 2 - 1)).normalized();
            return std::pair(way * (0.48f + 0.06f * std::sin(way.x * 7 + way.y * 11 + way.z * 5)), way);
        });
        b.Cut();
    } else if (name == "quad") {
        b.Sheet(1, 1, [](float i, float j) { return std::pair(Vector3(i - 0.5f, j - 0.5f, 0), Vector3::back); });
    } else if (name == "plane") {
        b.Sheet(10, 10, [](float i, float j) { return std::pair(Vector3(i * 10 - 5, 0, j * 10 - 5), Vector3::up); });
    } else if (name == "sphere" || name == "bead") {
        if (name == "bead") sides = std::min(sides, 12);
        b.Lathe(sides, sides / 3 * 2, [](float v) { return Ball(v, 0); });
    } else if (name == "capsule") {
        b.Lathe(sides, sides / 3 * 2 + 1, [half = sides / 3](float v) {  // the middle ring of fields is the straight part
            const int ring = int(std::lround(v * float(half * 2 + 1)));
            return Ball(float(ring <= half ? ring : ring - 1) / float(half * 2), ring == half ? -1.f : 1.f);
        });
        for (int i = 0; i < b.uv.count(); ++i) b.uv[i].y = (b.points[i].y + 1) / 2;
    } else if (name == "cylinder") {
        b.Lathe(sides, 1, [](float v) { return std::array{0.5f, v * 2 - 1, 1.f, 0.f}; });
        for (float end : {-1.f, 1.f})
            b.Lathe(sides, 1, [&](float v) { return std::array{end > 0 ? 0.5f - v * 0.5f : v * 0.5f, end, 0.f, end}; });
    } else if (name == "cone") {
        b.Lathe(sides, 1, [](float v) { return std::array{0.5f - v * 0.5f, v * 2 - 1, 0.97f, 0.24f}; });
        b.Lathe(sides, 1, [](float v) { return std::array{v * 0.5f, -1.f, 0.f, -1.f}; });
    } else if (name == "dome") {
        b.Lathe(sides, sides / 3, [](float v) { return Ball(0.5f + v / 2, 0); });
        b.Lathe(sides, 1, [](float v) { return std::array{v * 0.5f, 0.f, 0.f, -1.f}; });
    } else if (name == "torus") {
        b.Lathe(sides, std::max(sides * 10 / 24, 8), [](float v) {
            float s = std::sin(v * 2 * Pi), c = std::cos(v * 2 * Pi);
            return std::array{0.4f + c * 0.1f, s * 0.1f, c, s};
        });
        for (auto& p : b.points)  // the sine of a whole turn isn't quite 0, and who cuts the ring must find it closed
            for (int i = 0; i < 3; ++i) p[i] = std::round(p[i] * 1e5f) / 1e5f;
    } else if (name == "gem") {
        constexpr std::array<float, 4> outline[] = {{0, -0.5f}, {0.5f, 0.2f}, {0.3f, 0.5f}, {0, 0.5f}};
        b.Lathe(8, 3, [&](float v) { return outline[std::lround(v * 3)]; });
        b.Cut();
    } else if (name == "roof") {
        b.Extrude({{-0.5f, -0.5f}, {0, 0.5f}, {0.5f, -0.5f}});
    } else if (name == "ramp") {
        b.Extrude({{-0.5f, -0.5f}, {0.5f, 0.5f}, {0.5f, -0.5f}});
    } else if (name == "star") {
        std::vector<Vector2> outline;
        for (int i = 0; i < 10; ++i) outline.push_back(Vector2(std::sin(i * Pi / 5), std::cos(i * Pi / 5)) * (i % 2 ? 0.25f : 0.5f));
        b.Extrude(outline);
    } else return {};
    auto mesh = New<Mesh>();
    mesh->name(name);
    mesh->vertices(std::move(b.points));
    mesh->normals(std::move(b.normals));
    mesh->uv(std::move(b.uv));
    mesh->triangles(std::move(b.triangles));
    return mesh;
}

static std::map<std::string, Ref<Mesh>> basicShapes;
static const BeginsAnew noShapes(basicShapes);  // as their coarser ones do
Ref<Mesh> Mesh::Shape(const std::string& name) {
    auto& mesh = basicShapes[name];
    if (mesh) return mesh;
    constexpr int Sides = 24;
    mesh = MakeShape(name, Sides);
    std::vector<CoarseMesh> coarser;
    for (auto [sides, below] : {std::pair(8, 10.f), {12, 30.f}, {16, 55.f}}) {
        const auto coarse = MakeShape(name, sides);
        if (!coarse || coarse->vertexCount() == mesh->vertexCount()) continue;
        if (coarser.empty() || coarse->vertexCount() != coarser.back().mesh->vertexCount()) coarser.push_back({0, coarse});
        coarser.back().below = below;
    }
    if (!coarser.empty()) SetCoarser(*mesh, std::move(coarser));
    return mesh;
}

static std::unordered_map<int, std::pair<int, std::vector<CoarseMesh>>> coarserThan;  // by instance id, with the mesh's version
static const BeginsAnew noCoarser(coarserThan);

void SetCoarser(const Mesh& mesh, std::vector<CoarseMesh> meshes) { coarserThan[mesh.instanceId()] = {mesh.version(), std::move(meshes)}; }
std::span<const CoarseMesh> CoarserThan(const Mesh& mesh) {
    auto found = coarserThan.find(mesh.instanceId());
    if (found == coarserThan.end() || found->second.first != mesh.version()) return {};
    return found->second.second;
}

static const BuiltIn shapes("shape", classOf<Mesh>, [](const std::string& rest) -> Ref<Object> {
    auto mesh = Mesh::Shape(rest);
    if (!mesh) throw Error("no such shape: " + rest);
    return mesh;
});

}
