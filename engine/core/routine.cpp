#include "engine/core/internals.h"

namespace engine {

struct RoutineState : std::enable_shared_from_this<RoutineState> {
    std::vector<Routine> frames;  // the innermost one runs; each waits for the next
    Ref<Component> owner;
    size_t place = 0;  // among the owner's routines
    Wait wait;
    int since = 0;  // the frame in which it began to wait
    const Guest::Mark mark;
    bool running = false, stopped = false, ended = false;
    const Guest::Mark& by() const { return owner.object() ? owner.object()->mark() : mark; }
    ~RoutineState() {  // the innermost first, as their locals may refer outward
        while (!frames.empty()) frames.pop_back();
    }
};

// ---- who waits for what ------------------------------------------------------------------------------------------------------

using Timers = std::multimap<double, RoutineHandle>;  // equal times keep their order
static Timers gameTimers, realTimers, playTimers;     // play: of guests, who may be held
static std::vector<RoutineHandle> eachFrame, steps, endOfFrame;
static std::unordered_map<Component*, std::vector<RoutineHandle>> owned;

static void Queue(const RoutineHandle& r) {
    auto& clock = Clock::the();
    const double seconds = r->wait.seconds;
    r->since = clock.frames;
    switch (r->wait.what) {
    case Wait::For::Seconds:
    case Wait::For::RealSeconds:
        if (!(seconds > 0)) eachFrame.push_back(r);
        else if (r->wait.what == Wait::For::Seconds) gameTimers.emplace(clock.gameTime + seconds, r);
        else if (r->by().guests()) playTimers.emplace(clock.playTime + seconds, r);
        else realTimers.emplace(clock.unscaledTime + seconds, r);
        break;
    case Wait::For::Frame:
    case Wait::For::Condition:
    case Wait::For::Routine: eachFrame.push_back(r); break;
    case Wait::For::Step: steps.push_back(r); break;
    case Wait::For::EndOfFrame: endOfFrame.push_back(r); break;
    }
}

static void End(const RoutineHandle& r) {
    if (std::exchange(r->ended, true)) return;
    auto i = owned.find(r->owner.get());
    if (i != owned.end()) {
        auto& all = i->second;
        all[r->place] = all.back();
        all[r->place]->place = r->place;
        all.pop_back();
        if (all.empty()) owned.erase(i);
    }
    while (!r->frames.empty()) r->frames.pop_back();
    r->wait = {};
    r->owner = nullptr;  // who may hold the handle
}

static bool Holds(const Wait& w) {
    return w.what == Wait::For::Condition ? w.condition() : w.what == Wait::For::Routine ? !Running(w.routine) : true;
}

// Runs up to the next wait that lasts.
static void Advance(RoutineState& r) {
    while (!r.frames.empty() && !r.stopped) {
        auto frame = r.frames.back().frame;
        r.wait = {};
        size_t depth = r.frames.size();
        frame.promise().state = &r;
        Routine::running = frame.promise().number;
        frame.resume();
        if (frame.promise().error) std::rethrow_exception(frame.promise().error);
        if (frame.done()) {
            r.frames.erase(r.frames.begin() + long(depth) - 1);
            continue;
        }
        if (r.frames.size() == depth) break;  // else it began an inner one, which runs at once
    }
}
static void Step(const RoutineHandle& r) {
    if (r->ended) return;
    r->running = true;
    try {
        Advance(*r);
    } catch (const std::exception& e) {
        LogError(r->owner.object()
                     ? Format("a routine of {} on \"{}\": {}", r->owner.object()->type().name, r->owner.get()->name(), e.what())
                     : Format("a routine: {}", e.what()));
        r->stopped = true;
    }
    r->running = false;
    if (r->stopped || r->frames.empty()) End(r);
    else Queue(r);
}

static RoutineHandle StateOf(Routine routine) {
    if (!routine.frame) throw Error("no routine to start, or one that was started before");
    auto r = std::make_shared<RoutineState>();
    r->frames.push_back(std::move(routine));
    return r;
}

SteppedRoutine::SteppedRoutine(Routine r) : state(StateOf(std::move(r))) {}
bool SteppedRoutine::Step() {
    auto keep = state;
    Advance(*keep);
    return !keep->frames.empty();
}

static void Resume(const RoutineHandle& r) {
    if (r->ended) return;
    bool ready = true;
    r->running = true;  // a condition may stop its own routine
    const bool failed = !Guarded("a routine's condition", [&] { ready = Holds(r->wait); });
    r->running = false;
    if (failed || r->stopped) End(r);
    else if (ready) Step(r);
    else eachFrame.push_back(r);
}

void StepRoutines(Wait::For pass) {
    auto& clock = Clock::the();
    if (pass != Wait::For::Frame) {
        auto& list = pass == Wait::For::Step ? steps : endOfFrame;
        for (auto& r : std::exchange(list, {}))
            if (r->by().rests()) list.push_back(r);
            else Step(r);
        return;
    }
    auto now = std::exchange(eachFrame, {});  // what these start waits for the next frame
    std::vector<RoutineHandle> due;
    auto take = [&](Timers& timers, double time) {
        auto end = timers.upper_bound(time + Time::Nearly);
        for (auto i = timers.begin(); i != end;)
            if (i->second->by().rests()) ++i;
            else {
                due.push_back(std::move(i->second));
                i = timers.erase(i);
            }
    };
    take(gameTimers, clock.gameTime);
    take(realTimers, clock.unscaledTime);
    take(playTimers, clock.playTime);
    for (auto& r : due) Step(r);
    for (auto& r : now) {
        const bool early = r->since == clock.frames && r->wait.what != Wait::For::Routine;  // begun in this frame's Update, say
        if (early || r->by().rests()) eachFrame.push_back(r);
        else Resume(r);
    }
}

Routine::promise_type::Awaiter Routine::promise_type::await_transform(Wait w) {
    if ((w.what == Wait::For::Condition || w.what == Wait::For::Routine) && Holds(w)) return {true};
    state->wait = std::move(w);
    return {false};
}
Routine::promise_type::Awaiter Routine::promise_type::await_transform(Routine inner) {
    if (!inner.frame) return {true};
    state->frames.push_back(std::move(inner));
    return {false};
}
Routine::promise_type::Awaiter Routine::promise_type::await_transform(RoutineHandle other) {
    return await_transform(Wait{Wait::For::Routine, 0, {}, std::move(other)});
}

bool Running(const RoutineHandle& r) { return r && !r->ended && !r->stopped; }

RoutineHandle StartRoutine(Routine routine) {
    auto r = StateOf(std::move(routine));
    Step(r);
    return r;
}
void StopRoutine(const RoutineHandle& r) {
    if (!Running(r)) return;
    r->stopped = true;
    if (!r->running) End(r);  // else the present piece finishes
}

RoutineHandle Component::StartRoutine(Routine routine) {
    if (destroyed() || !object || !object->active()) {
        LogError(Format("{} on the inactive object \"{}\" can't start a routine", type().name, name()));
        return {};
    }
    auto r = StateOf(std::move(routine));
    r->owner = Ref<Component>(this);
    auto& all = owned[this];
    r->place = all.size();
    all.push_back(r);
    Step(r);
    return r;
}
void Component::StopRoutine(const RoutineHandle& r) { engine::StopRoutine(r); }
void Component::StopAllRoutines() { EndRoutinesOf(*this); }
void EndRoutinesOf(Component& c) {
    if (owned.empty()) return;
    auto i = owned.find(&c);
    if (i == owned.end()) return;
    for (auto& r : std::vector(i->second)) StopRoutine(r);
}

// ---- calls by name -----------------------------------------------------------------------------------------------------------

struct NamedCall {
    Ref<Component> owner;
    const Method* method;
    double interval;
    int round;  // of the pass that it was added in: never runs in that one
};
static std::multimap<double, NamedCall> calls;
static int round_ = 0;

static void Add(Component& c, std::string_view name, double first, double interval) {
    if (c.destroyed()) return;
    auto* m = c.type().FindMethod(name, 0);
    if (!m) throw Error(Format("{} has no method {} without arguments", c.type().name, name));
    calls.emplace(Clock::the().gameTime + (first > 0 ? first : 0), NamedCall{Ref(&c), m, interval, round_});
    Internals::CallAdded(c, 1);
}
void Component::CallLater(std::string_view m, float seconds) { Add(*this, m, seconds, 0); }
void Component::CallEvery(std::string_view m, float first, float interval) {
    Add(*this, m, first, interval > 0.0001f ? interval : 0.0001f);
}

void Component::CancelCalls(std::string_view m) {
    for (auto i = calls.begin(); calls_ && i != calls.end();)
        if (i->second.owner.get() == this && (m.empty() || m == i->second.method->name)) {
            i = calls.erase(i);
            --calls_;
        } else ++i;
}
bool Component::CallPending(std::string_view m) const {
    return calls_ && std::any_of(calls.begin(), calls.end(),
                                 [&](auto& c) { return c.second.owner.get() == this && (m.empty() || m == c.second.method->name); });
}
void EndCallsOf(Component& c) { c.CancelCalls(); }

void RunCalls() {
    ++round_;
    double now = Clock::the().gameTime;
    for (auto i = calls.begin(); i != calls.end() && Time::Due(i->first, now);) {
        if (i->second.round == round_ || i->second.owner.object()->rests()) {
            ++i;
            continue;
        }
        auto [due, call] = *i;
        calls.erase(i);
        Internals::CallAdded(*call.owner.get(), -1);
        if (call.interval > 0) {
            calls.emplace(due + call.interval, NamedCall{call.owner, call.method, call.interval, round_});
            Internals::CallAdded(*call.owner.get(), 1);
        }
        Guarded(Format("{}.{} of \"{}\"", call.owner->type().name, call.method->name, call.owner->name()),
                [&] { CallMethod(*call.owner, *call.method); });
        i = calls.begin();  // the call may have changed the list
    }
}

void ClearRoutines() {
    for (auto* timers : {&gameTimers, &realTimers, &playTimers})
        for (auto& [due, r] : Timers(*timers)) StopRoutine(r);
    for (auto* list : {&eachFrame, &steps, &endOfFrame})
        for (auto& r : std::vector(*list)) StopRoutine(r);
    gameTimers.clear();
    realTimers.clear();
    playTimers.clear();
    eachFrame.clear();
    steps.clear();
    endOfFrame.clear();
    owned.clear();
    calls.clear();
}

}
