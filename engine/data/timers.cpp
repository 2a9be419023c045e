#include "engine/data/timers.h"
#include "engine/core/begins-anew.h"

namespace engine::Timers {

namespace {

struct Timer {
    double interval;
    int count;  // firings left; 0: without end
    bool repeating;
    Callback<void()> action;
    Options options;
    double elapsed = 0;
    Guest::Mark mark = {};

    bool orphaned() const { return options.owner.object() && !options.owner; }
};

std::map<Handle, Timer> timers;
Handle newest = 0;

constexpr double LongestCarried = 0.03;  // what a slow frame took beyond this is not made up for

// By handle, since an action may make and cancel timers. Those that it makes wait for the next frame.
void MoveOn() {
    const Handle last = newest;
    Handle at = 0;
    for (auto next = timers.begin(); next != timers.end() && next->first <= last; next = timers.upper_bound(at)) {
        at = next->first;
        Timer& timer = next->second;
        if (timer.orphaned()) {
            timers.erase(next);
            continue;
        }
        if (timer.mark.rests()) continue;
        timer.elapsed += timer.options.realTime ? Time::unscaledFrameTime() : Time::frameTime();
        if (!Time::Due(timer.interval, timer.elapsed)) continue;
        timer.elapsed -= timer.interval;
        if (timer.elapsed > LongestCarried) timer.elapsed = 0;
        const auto action = timer.action;
        if (timer.count > 0 && --timer.count == 0) timers.erase(next);
        Guarded("a timer", [&] { action.Try(); });
    }
}

Handle Add(Timer timer) {
    if (!(timer.interval > 0)) timer.interval = 0;  // also what is no number
    timers.emplace(++newest, std::move(timer));
    return newest;
}

const AtStage moveOn(Stage::Calls, MoveOn);
const BeginsAnew noTimers(timers);

}

Handle After(double seconds, Callback<void()> action, Options options) {
    return Add({seconds, 1, false, std::move(action), std::move(options)});
}

Handle Every(double seconds, int count, Callback<void()> action, Options options) {
    std::erase_if(timers, [&](const auto& each) { return each.second.repeating && each.second.action == action; });
    return Add({seconds, std::max(count, 0), true, std::move(action), std::move(options)});
}

bool Running(Handle timer) {
    auto found = timers.find(timer);
    return found != timers.end() && !found->second.orphaned();
}

bool Running(const Callback<void()>& action) {
    return std::ranges::any_of(timers, [&](const auto& each) { return each.second.action == action && !each.second.orphaned(); });
}

void Cancel(Handle timer) { timers.erase(timer); }
void Cancel(const Callback<void()>& action) {
    std::erase_if(timers, [&](const auto& each) { return each.second.action == action; });
}
void CancelKey(const std::string& key) {
    std::erase_if(timers, [&](const auto& each) { return each.second.options.key == key; });
}

}
