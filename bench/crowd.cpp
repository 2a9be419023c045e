// Two armies of 2,000 look for their targets: what more cores bring, and what is left to the main thread.
#include "bench/measure.h"
#include "minigames/host/luagames/ombrikel/LookAtTargetSystem.h"
#include <thread>

using namespace tqombrikel;

static void Targets(benchmark::State& state) {
    LogToOutput(false);
    Start({.headless = true, .storage = {}, .frameSeconds = 1 / 60.});
    LookAtTargetSystem::maxSize = 2000;
    auto system = CreateObject("system")->AddComponent<LookAtTargetSystem>();
    for (int i = 0; i < 4000; ++i) {
        auto unit = CreateObject("unit")->transform;
        unit->position(Random::InsideUnitSphere() * 500);
        i % 2 ? system->RegisterSoldier(unit, 100) : system->RegisterEnemy(unit, 100);
    }
    double one = 1e9, eight = 1e9, own = 1e9;  // own: the main thread's part, beside eight workers
    for (auto _ : state)
        for (int i = 0; i < 50; ++i)
            for (int workers : {1, 8}) {
                LookAtTargetSystem::workers = workers;
                double begin = TimeOf([&] { system->Update(); });
                double wait = TimeOf([&] {
                    while (JobHandleManger::Instance().working()) std::this_thread::yield();
                });
                double end = TimeOf([&] { JobHandleManger::Instance().OnLateUpdate(); });
                double& best = workers == 1 ? one : eight;
                best = std::min(best, begin + wait + end);
                if (workers == 8) own = std::min(own, begin + end);
            }
    state.counters["one worker, s"] = one;
    state.counters["eight workers, s"] = eight;
    state.counters["times as fast"] = one / eight;
    state.counters["main thread, s"] = own;
    state.counters["main thread's share"] = own / one;  // of all the work
    Stop();
}
BENCHMARK(Targets)->Iterations(1);
