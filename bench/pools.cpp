// What a pooled copy saves against a new one, and what a log message costs its thread.
#include "bench/measure.h"
#include "engine/core/engine.h"
#include "framework/assets/IOSystem_Loader.h"
#include "framework/assets/pools/GameObjectPool.h"
#include "framework/assets/pools/PrefabObjectPool.h"
#include "framework/util/log/LogDebug.h"
#include <span>

using namespace Dravo::Base;

// Only getting and making count: giving back and destroying lie outside the measured time.
static void PooledCopies(benchmark::State& state) {
    constexpr int Count = 40;  // what the characters' cache holds
    LogToOutput(false);
    Start({.headless = true, .frameSeconds = 1 / 60.});
    GameObjectPool::Initialize();
    auto original = ParseTemplate(R"({"name": "unit", "children": [
        {"name": "body", "Animator": {}, "children": [{"name": "hand"}, {"name": "foot"}]},
        {"name": "bar", "SpriteRenderer": {}}, {"name": "fx", "ParticleSystem": {}}, {"name": "shadow", "SpriteRenderer": {}}]})",
                                  "bench");
    // The entry is put into the cache by hand, so that the requests for "unit" find their asset
    // without a bundle on disk.
    auto loaded = IOSystem_Loader::Instance().IOSystemCache["unit"] = std::make_shared<IOCache>();
    loaded->cacheTagName["ObjectPool"] = 1;
    loaded->assetObj = Ref<Object>(original);
    auto pools = FindComponent<GameObjectPool>();
    auto parent = CreateObject("parent")->transform;

    List<Ref<Object>> got;
    // Brings a pooled copy to the state in which Instantiate leaves a new one, under the parent
    // and active, so that the ways are compared for equal results. The second argument is not
    // needed here.
    const GameObjectPool::PoolCallback keep = [&](Ref<Object> instance, bool) {
        As<SceneObject>(instance)->transform->SetParent(parent, false);  // ready to be seen, like a new one
        As<SceneObject>(instance)->SetActive(true);
        got.Add(instance);
    };
    // One way of getting a copy, with its matching return. Each get must end in exactly one
    // addition to the list of copies, at once or by callback, because the count is checked
    // afterwards.
    struct Way {
        const char* name;
        std::function<void()> get;
        std::function<void(const Ref<Object>&)> giveBack;
        double best = 1e9;
    } ways[] = {
        {"new", [&] { got.Add(Instantiate(original, parent)); }, [](auto& o) { DestroyNow(o); }},
        {"by template", [&] { keep(PrefabObjectPool::Get(original), true); }, [](auto& o) { PrefabObjectPool::Release(o); }},
        {"by bundle", [&] { GameObjectPool::GetAsync("unit", "", keep); }, [](auto& o) { GameObjectPool::Release(o); }},
        {"by cache type", [&] { GameObjectPool::GetAsyncWithCache("character", "unit", "", keep); },
         [](auto& o) { GameObjectPool::ReleaseWithCache("character", o); }},
    };
    for (auto _ : state)
        for (auto& way : ways) {
            double time = TimeOf([&] {
                for (int i = 0; i < Count; ++i) way.get();
                // The asynchronous ways may answer later than the request, so the loader and the
                // pools get their turn inside the measured time. The other ways pay for these two
                // calls as well.
                IOSystem_Loader::Instance().InitCheckLoader();
                pools->Update();
            });
            if (got.count() != Count) state.SkipWithError("requests stayed unanswered");
            // The minimum over the iterations leaves out the first ones, in which the pools are
            // still empty and have to make their copies.
            way.best = std::min(way.best, time / Count);
            // The exchange empties the list before the next way starts; otherwise its count would
            // begin at 40 and the check above would fail.
            for (auto& instance : std::exchange(got, {})) way.giveBack(instance);
        }
    state.counters["new, s"] = ways[0].best;
    // The first way is the baseline, so the shares start at the second.
    for (auto& way : std::span(ways).subspan(1)) state.counters[std::string("share ") + way.name] = way.best / ways[0].best;  // below 0.1
    Stop();
}
BENCHMARK(PooledCopies)->Iterations(200);

static void LogMessages(benchmark::State& state) {
    LogToOutput(false);
    Start({.headless = true, .storage = {}, .frameSeconds = 1 / 60.});
    auto log = LogDebug::Instance();
    log->EnableLogFile(true);
    // The run logs 50 * 1,000 = 50,000 messages, far below this bound of 1,048,576.
    log->MAX_CACHED_COUNT(1 << 20);
    LogDebug::Listen(true);
    double formatted = 1e9, logged = 1e9;
    char buffer[200];
    for (auto _ : state)
        for (int i = 0; i < 50; ++i) {
            // Each call overwrites the same buffer, so a returned text holds only until the next
            // one. Both loops format through it, which makes their difference the cost of logging
            // alone.
            auto line = [&](int n) {
                std::snprintf(buffer, sizeof buffer, "unit %d of %d hits %s for %.1f", n, i, "the left tower", n * 0.1);
                return buffer;
            };
            formatted = std::min(formatted, TimeOf([&] {
                                     for (int n = 0; n < 1000; ++n) benchmark::DoNotOptimize(line(n));
                                 }));
            logged = std::min(logged, TimeOf([&] {
                                  for (int n = 0; n < 1000; ++n) LogInfo(line(n));
                              }));
        }
    Report(state, logged, formatted);  // at most 3; the formatting is part of it
    // Listening ends before the log is destroyed, and both come before the engine stops.
    LogDebug::Listen(false);
    log->Destroy();
    Stop();
}
BENCHMARK(LogMessages)->Iterations(1);
