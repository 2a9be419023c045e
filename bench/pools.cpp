// What a pooled copy saves against a new one, and what a log message costs its thread.
#include "engine/core/engine.h"
#include "framework/util/pools/BattleObjectPool.h"
#include "framework/util/log/LogDebug.h"
#include "framework/util/pools/PrefabObjectPool.h"
#include <benchmark/benchmark.h>
#include <chrono>

using namespace Dravo::Base;

template<class F> static double Nanoseconds(int times, F&& f) {
    auto start = std::chrono::steady_clock::now();
    for (int i = 0; i < times; ++i) f(i);
    return std::chrono::duration<double, std::nano>(std::chrono::steady_clock::now() - start).count() / times;
}

static void PooledCopies(benchmark::State& state) {
    LogToOutput(false);
    Start({.headless = true, .storage = {}, .frameSeconds = 1 / 60.});
    auto original = ParseTemplate(R"({"name": "unit", "children": [{"name": "body", "Animator": {}, "children": [{"name": "hand"}, {"name": "foot"}]},
        {"name": "bar", "SpriteRenderer": {}}, {"name": "fx", "ParticleSystem": {}}, {"name": "shadow", "SpriteRenderer": {}}]})", "bench");
    PrefabObjectPool::Release(PrefabObjectPool::Get(original));
    double fresh = 1e9, pooled = 1e9;
    for (auto _ : state)
        for (int i = 0; i < 20; ++i) {
            fresh = std::min(fresh, Nanoseconds(100, [&](int) { DestroyNow(Instantiate(original)); }));
            pooled = std::min(pooled, Nanoseconds(100, [&](int) { PrefabObjectPool::Release(PrefabObjectPool::Get(original)); }));
        }
    state.counters["new, ns"] = fresh;
    state.counters["pooled, ns"] = pooled;
    state.counters["share"] = pooled / fresh;
    Stop();
}
BENCHMARK(PooledCopies)->Iterations(1);

static void LogMessages(benchmark::State& state) {
    LogToOutput(false);
    Start({.headless = true, .storage = {}, .frameSeconds = 1 / 60.});
    auto log = LogDebug::Instance();
    log->EnableLogFile(true);
    log->MAX_CACHED_COUNT(1 << 20);
    LogDebug::Listen(true);
    double formatted = 1e9, logged = 1e9;
    char buffer[200];
    for (auto _ : state)
        for (int i = 0; i < 50; ++i) {
            auto line = [&](int n) { std::snprintf(buffer, sizeof buffer, "unit %d of %d hits %s for %.1f at %.2f, %.2f", n, i, "the left tower", n * 0.1, n * 0.5, i * 0.25); };
            formatted = std::min(formatted, Nanoseconds(1000, [&](int n) { line(n), benchmark::DoNotOptimize(buffer); }));
            logged = std::min(logged, Nanoseconds(1000, [&](int n) { line(n), LogInfo(buffer); }));
        }
    state.counters["formatted, ns"] = formatted;
    state.counters["logged, ns"] = logged;
    state.counters["times formatting"] = logged / formatted;
    LogDebug::Listen(false);
    log->Destroy();
    Stop();
}
BENCHMARK(LogMessages)->Iterations(1);
