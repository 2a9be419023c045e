// A rope of 400 particles is shaken over a floor, beside one of 100. Both are drawn as tubes.
#include "engine/physics/rope.h"
#include "bench/measure.h"
#include "engine/core/engine.h"

using namespace engine;

// Builds a level with a floor, a rope and a hand that carries it, runs 250 frames and tears the
// level down again. LongRope times this for 400 and for 100 particles in one running engine, so
// each call must leave an empty scene to the next.
static void Shake(int particles) {
    auto level = Instantiate(ParseTemplate(R"({"RopeSolver": {}, "children": [
        {"at": [0, -1, 0], "BoxCollider": {"size": [400, 1, 400]}, "RopeCollider": {}},
        {"name": "Hand", "Rope": {}, "RopeTubeRenderer": {}, "RopeAttachment": {"target": "@"}}]})",
                                           "bench"));
    auto shape = New<RopeBlueprint>();
    // Particles 0.2 apart: 400 of them span 399 * 0.2 = 79.8.
    shape->points = {{0, 0, 0}, {float(particles - 1) * 0.2f, 0, 0}};
    shape->Generate();
    level->GetComponentInChildren<Rope>()->blueprint(shape);
    auto hand = level->transform->Find("Hand");
    for (int i = 0; i < 250; ++i) {
        // One swing takes about 63 frames, so the hand makes roughly four.
        hand->position({0, 0, std::sin(float(i) * 0.1f)});
        Frame();
    }
    DestroyNow(level);
}

static void LongRope(benchmark::State& state) {
    Start({.headless = true, .frameSeconds = 0.02});
    Compare(
        state, [] { Shake(400); }, [] { Shake(100); });
    Stop();
}
BENCHMARK(LongRope)->Iterations(10)->Unit(benchmark::kMillisecond);
