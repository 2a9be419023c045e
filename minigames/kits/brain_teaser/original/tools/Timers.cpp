#include "minigames/kits/brain_teaser/original/tools/Timers.h"
#include "engine/data/timers.h"
#include "minigames/kits/brain_teaser/original/Manager.h"

namespace tqHalcyra::Plugins::Vorsane::VuCore {

namespace {

// What the engine's timers call. They take two for the same when the framework's callbacks are.
struct TimerCall final : CallTarget {
    GameTimers::TimerCallback callback;
    Value param;
    int left;

    TimerCall(GameTimers::TimerCallback c, Value p, int times) : callback(std::move(c)), param(std::move(p)), left(std::max(times, 0)) {}
    void Invoke(void**, void*) override {
        if (left > 0) --left;
        GameTimers::repeat = left;
        callback(param);
    }
    bool Equals(const CallTarget& other) const override {
        auto* call = dynamic_cast<const TimerCall*>(&other);
        return call && call->callback == callback;
    }
};

Callback<void()> Timed(const GameTimers::TimerCallback& callback, const Value& param = {}, int times = 0) {
    Callback<void()> timed;
    timed.target = std::make_shared<TimerCall>(callback, param, times);
    return timed;
}

}

void GameTimers::Add(float interval, int times, bool ignoreTimeScale, const TimerCallback& callback, const Value& param) {
    if (!callback) return LogWarning(Format("timer callback is null, {},{}", interval, times));
    Timers::Every(interval, times, Timed(callback, param, times), {.key = {}, .realTime = ignoreTimeScale, .owner = {}});
}
bool GameTimers::Exists(const TimerCallback& callback) { return Timers::Running(Timed(callback)); }
void GameTimers::Remove(const TimerCallback& callback) { Timers::Cancel(Timed(callback)); }
RoutineHandle GameTimers::StartRoutine(Routine routine) { return GameManager::Instance()->StartRoutine(std::move(routine)); }

}
