#include "engine/math/random.h"
#include "minigames/kits/small/MeshCut.h"
#include "tests/minigames/EngineTest.h"

using kits::MeshCut, kits::MeshPart;

namespace {

// A bar bent to a U, from cubes without the faces between them.
Ref<Mesh> Bent() {
    auto mesh = New<Mesh>();
    const Vector3 cubes[] = {{-1, 1, 0}, {-1, 0, 0}, {0, 0, 0}, {1, 0, 0}, {1, 1, 0}};
    List<Vector3> points;
    List<int> triangles;
    for (Vector3 cube : cubes)
        for (Vector3 side : {Vector3::up, Vector3::down, Vector3::left, Vector3::right, Vector3::forward, Vector3::back}) {
            if (std::any_of(std::begin(cubes), std::end(cubes), [&](Vector3 other) { return other == cube + side; })) continue;
            const Vector3 u(side.y, side.z, side.x), v = Vector3::Cross(side, u), middle = cube + side / 2;
            const int first = points.count();
            points.AddRange({middle - (u + v) / 2, middle + (u - v) / 2, middle + (u + v) / 2, middle + (v - u) / 2});
            triangles.AddRange({first, first + 1, first + 2, first, first + 2, first + 3});
        }
    mesh->vertices(points);
    mesh->triangles(triangles);
    return mesh;
}

MeshCut Cut(Ref<Mesh> mesh, Vector3 point, Vector3 normal) {
    MeshCut cut(point, normal);
    cut.Add(*mesh, [&](int v) { return MeshPart::Corner{mesh->vertices()[v]}; });
    return cut;
}
void Close(MeshCut& cut) {
    for (auto& ring : cut.Outlines()) cut.Cap(ring, Vector3::up, {}, {});
}

float Volume(const MeshPart& part) {
    float sum = 0;
    for (auto& list : part.triangles)
        for (int i = 0; i < list.count(); i += 3) {
            auto at = [&](int k) { return part.corners[list[i + k]].place; };
            sum += Vector3::Dot(at(0), Vector3::Cross(at(1), at(2))) / 6;
        }
    return sum;
}

// Each edge is there as often in one sense as in the other.
bool Closed(const MeshPart& part) {
    auto place = [&](int i) {
        auto at = [&](float v) { return std::lround(v * 10000); };
        const Vector3 p = part.corners[i].place;
        return std::array{at(p.x), at(p.y), at(p.z)};
    };
    std::map<std::pair<std::array<long, 3>, std::array<long, 3>>, int> edges;
    for (auto& list : part.triangles)
        for (int i = 0; i < list.count(); i += 3)
            for (int k = 0; k < 3; ++k) {
                auto a = place(list[i + k]), b = place(list[i + (k + 1) % 3]);
                if (a < b) ++edges[{a, b}];
                if (b < a) --edges[{b, a}];
            }
    return std::all_of(edges.begin(), edges.end(), [](auto& edge) { return edge.second == 0; });
}

}

using MeshCutTest = EngineTest;

TEST_F(MeshCutTest, HalvesAreClosedAndAddUp) {
    for (auto& mesh : {Mesh::Shape("box"), Mesh::Shape("sphere"), Mesh::Shape("torus"), Bent()}) {
        const float whole = Volume(Cut(mesh, {0, -9, 0}, Vector3::up).up);
        ASSERT_GT(whole, 0);
        int parted = 0;
        for (int i = 0; i < 200; ++i) {
            Vector3 normal = i == 0 ? Vector3::right : i == 1 ? Vector3::forward : Random::OnUnitSphere();
            Vector3 point = Random::InsideUnitSphere() * 0.7f;
            if (i % 2) {  // through three corners, or just beside them
                auto corner = [&] { return mesh->vertices()[Random::Range(0, mesh->vertexCount())]; };
                point = corner();
                normal = Vector3::Cross(corner() - point, corner() - point).normalized();
                if (i % 4 == 1) point += normal * Random::Range(-0.00003f, 0.00003f);
            }
            auto cut = Cut(mesh, point, normal);
            Close(cut);
            parted += cut.parted();
            ASSERT_TRUE(Closed(cut.up) && Closed(cut.down)) << i;
            ASSERT_NEAR(Volume(cut.up) + Volume(cut.down), whole, whole * 0.001f) << i;
            float parts = 0;
            for (auto* side : {&cut.up, &cut.down})
                for (auto& part : side->Connected()) parts += Volume(part);
            ASSERT_NEAR(parts, whole, whole * 0.001f) << i;
        }
        EXPECT_GT(parted, 50);
    }
}

TEST_F(MeshCutTest, AUFallsIntoThree) {
    auto cut = Cut(Bent(), {0, 0.8f, 0}, Vector3::up);
    Close(cut);
    EXPECT_EQ(cut.Outlines().count(), 2);
    EXPECT_EQ(cut.up.Connected().count(), 2);
    EXPECT_EQ(cut.down.Connected().count(), 1);
    for (auto& arm : cut.up.Connected()) EXPECT_NEAR(Volume(arm), 0.7f, 0.001f);

    auto ring = Cut(Mesh::Shape("torus"), {0, 0, 0.1f}, Vector3::forward);
    EXPECT_EQ(ring.up.Connected().count() + ring.down.Connected().count(), 2);
}

TEST_F(MeshCutTest, MissesTouchesAndOpenMeshes) {
    auto box = Mesh::Shape("box");
    EXPECT_FALSE(Cut(box, {0, 2, 0}, Vector3::up).parted());
    for (float side : {1.f, -1.f})
        for (Vector3 normal : {Vector3::one, Vector3::up})  // at a corner, along a face
            EXPECT_FALSE(Cut(box, {0.5f, 0.5f, 0.5f}, normal * side).parted());

    auto open = box->Copy();  // without its first face
    auto rest = open->triangles();
    rest.erase(rest.begin(), rest.begin() + 6);
    open->triangles(rest);
    for (int i = 0; i < 100; ++i) {
        auto cut = Cut(open, Random::InsideUnitSphere() * 0.4f, Random::OnUnitSphere());
        EXPECT_TRUE(cut.parted());
        EXPECT_LE(cut.Outlines().count(), 1);
    }
}
