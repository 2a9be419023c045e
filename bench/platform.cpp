// The bridge to the platform SDK, beside the least that would do the same.
#include "bench/measure.h"
#include "engine/core/engine.h"
#include "engine/device/java.h"
#include "engine/lua/lua.h"
#include "framework/platform/sdk/ZenqaHelper.h"

using namespace engine;

// Two calls from the engine into the platform SDK are timed beside bare counterparts: tasks handed
// to the game thread against a vector under a mutex, and an event tracked from Lua against the
// direct Java call. Each benchmark holds one of these objects as its first local with a
// destructor, so the engine starts before the rest and stops after it.
struct RunningEngine {
    RunningEngine() {
        LogToOutput(false);
        Start({.headless = true, .frameSeconds = 1 / 60.});
    }
    ~RunningEngine() { Stop(); }
};

static void HandingOverTasks(benchmark::State& state) {  // at most 1.5
    constexpr int count = 100'000;
    RunningEngine running;
    Zenqa::ZenqaHelper::CreateObject();
    int64_t done = 0;
    std::mutex mutex;
    std::vector<std::function<void()>> queued, taken;
    auto ours = [&] {
        for (int i = 0; i < count; ++i) Zenqa::ZenqaHelper::RunOnGameThread([&done] { ++done; });
        // The queued tasks run within this frame, so the time covers queueing and running, as in
        // the bare version.
        Frame();
    };
    auto bare = [&] {
        for (int i = 0; i < count; ++i) {
            std::lock_guard hold(mutex);
            queued.push_back([&done] { ++done; });
        }
        // Swapping under the lock lets the tasks run without it, and both vectors keep their
        // capacity for the next turn.
        mutex.lock();
        taken.swap(queued);
        mutex.unlock();
        for (auto& task : taken) task();
        taken.clear();
    };
    Compare(state, ours, bare);
    // Both sides raise the same counter, hence twice the count per iteration.
    if (done != 2 * count * state.iterations()) state.SkipWithError("tasks were lost");
}
BENCHMARK(HandingOverTasks);

static void TrackEventFromLua(benchmark::State& state) {  // at most 2
    constexpr int count = 10'000;
    RunningEngine running;
    LuaState lua;
    const std::string name = "level_finished", properties = R"({"game":"Orvinta","level":12,"won":true})";
    // The script runs once and yields a function, so compiling it stays outside the measured time.
    const auto track = lua.Run(R"lua(
        local sdk = CS.Zenqa.ZenqaSDK.Instance
        return function(count, name, properties) for _ = 1, count do sdk:TrackEvent(name, properties) end end)lua",
                               "=ours")[0];
    const JavaClass wrapper("com.zenqa.support.ZenqaSDKWrapper");
    auto bare = [&] {
        for (int i = 0; i < count; ++i) wrapper.CallStatic("trackEvent", name, properties);
    };
    Compare(
        state,
        [&] {
            track.If<LuaFunction>()->Call({count, name, properties});
        },
        bare);
}
BENCHMARK(TrackEventFromLua);
