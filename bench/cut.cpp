// A solid of 40,000 triangles is cut and closed, beside one of 10,000.
#include "bench/measure.h"
#include "minigames/kits/small/MeshCut.h"

using namespace engine;
using kits::MeshCut, kits::MeshPart;

static Ref<Mesh> Ball(int rings) {  // of 4 × rings² triangles
    auto mesh = New<Mesh>();
    List<Vector3> points;
    List<int> triangles;
    const int around = rings * 2;
    for (int r = 0; r <= rings; ++r)
        for (int i = 0; i < around; ++i) {
            const float down = float(r) / float(rings) * Pi, turn = float(i) / float(around) * 2 * Pi;
            points.Add({std::sin(down) * std::cos(turn), std::cos(down), std::sin(down) * std::sin(turn)});
            const int a = r * around + i, b = r * around + (i + 1) % around;
            if (r < rings) triangles.AddRange({a, b, a + around, b, b + around, a + around});
        }
    mesh->vertices(points);
    mesh->triangles(triangles);
    return mesh;
}

static void Cut(const Mesh& mesh) {
    MeshCut cut({0.1f, 0, 0}, {1, 2, 3});
    cut.Add(mesh, [&](int v) { return MeshPart::Corner{mesh.vertices()[v]}; });
    for (auto& ring : cut.Outlines()) cut.Cap(ring, Vector3::up, {}, {});
    if (cut.up.Connected().count() != 1 || cut.down.Connected().count() != 1) throw Error("a ball has two halves");
}

static void FourTimesTheTriangles(benchmark::State& state) {
    auto large = Ball(100), small = Ball(50);
    Compare(
        state, [&] { Cut(*large); }, [&] { Cut(*small); });
}
BENCHMARK(FourTimesTheTriangles)->Iterations(20)->Unit(benchmark::kMillisecond);
