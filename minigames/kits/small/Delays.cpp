#include "minigames/kits/small/Delays.h"

DESCRIBE(kits::DelayEventHandler, engine::Component) { STATE(onTimerOver, timer, start, dontTriggerAfterGameOver) }

namespace kits {

namespace {

// An action that waits. It lives in its routine, so the list of all holds nothing that has ended.
struct Waiting {
    static inline List<Waiting*> all;
    int owner;
    Callback<void()> action;

    Waiting(int ownerId, Callback<void()> f) : owner(ownerId), action(std::move(f)) { all.Add(this); }
    Waiting(const Waiting&) = delete;
    ~Waiting() { all.Remove(this); }
};

Routine DelayEvent(int owner, Wait wait, Callback<void()> action, Callback<bool()> unless) {
    Waiting waiting(owner, std::move(action));
    co_await wait;
    if (!unless || !unless()) std::exchange(waiting.action, {}).Try();
}

RoutineHandle After(Ref<Component> owner, Wait wait, Callback<void()> action, Callback<bool()> unless = {}) {
    return owner->StartRoutine(DelayEvent(owner.id(), std::move(wait), std::move(action), std::move(unless)));
}

}

RoutineHandle LTimer::CreateTimer(Ref<Component> owner, float seconds, Callback<void()> action) {
    return After(owner, Seconds(seconds), action);
}
RoutineHandle LTimer::CreateEndoFFrame(Ref<Component> owner, Callback<void()> action) { return After(owner, EndOfFrame(), action); }
void LTimer::StopTimer(Ref<Component> owner, float, const Callback<void()>& action) {
    for (auto* waiting : Waiting::all)
        if (waiting->owner == owner.id() && waiting->action == action) waiting->action = {};
}

void DelayEventHandler::Delay(float seconds, Callback<void()> action, Callback<bool()> unless) {
    timer = seconds;
    onTimerOver = std::move(action);
    skip = std::move(unless);
    dontTriggerAfterGameOver = bool(skip);
    start = seconds > 0;
}

void DelayEventHandler::Update() {
    if (!start || !onTimerOver || (timer -= Time::frameTime()) > 0) return;
    start = false;
    if (!dontTriggerAfterGameOver || !skip || !skip()) std::exchange(onTimerOver, {})();
}

void DelayExtend::NewDelay(Ref<Component> owner, float seconds, Callback<void()> action, Callback<bool()> unless) {
    After(owner, Seconds(seconds), action, unless);
}
void DelayExtend::NewDelayReal(Ref<Component> owner, float seconds, Callback<void()> action) { After(owner, RealSeconds(seconds), action); }
Ref<SceneObject> DelayExtend::Delay(Ref<SceneObject> object, float seconds, Callback<void()> action, Callback<bool()> unless) {
    GetDelayEventHandler(object)->Delay(seconds, action, unless);
    return object;
}

}
