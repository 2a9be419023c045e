#include "engine/animation/tween.h"
#include "engine/animation/tween-span.h"
#include "engine/animation/tween/watch.h"
#include "engine/core/copying.h"
#include "engine/core/engine.h"

namespace engine {

using Tweens::Numbers;

struct Tween::State : std::enable_shared_from_this<Tween::State> {
    struct Step {
        double at;
        std::shared_ptr<State> tween;  // or
        Callback<void()> call;
        bool done = false;
    };

    static inline int64_t made = 0;
    const int64_t number = made++;
    const Guest::Mark mark;

    Ref<Object> target;
    bool bound = false;  // ends with its target
    std::function<Numbers()> get;
    std::function<void(const Numbers&)> set;
    std::function<void(Numbers& start, Numbers& end)> prepare;
    Numbers start, end, given;  // `given` is the end as its user wrote it
    Tweens::Watch watch;
    int loopShown = 0;

    bool sequence = false, levelClosed = false, ofTemplate = false;
    State* within = nullptr;     // the sequence that has taken it in
    std::vector<Step> steps;     // by time, then in order of adding
    double lastAt = 0, gap = 0;  // where Join starts; up to where intervals reach

    double seconds = 0, pace = 0, delay = 0;  // pace: the given seconds, or units a second
    Ease ease = DefaultEase;
    float overshoot = DefaultOvershoot;
    std::optional<Curve> curve;
    int loops = 1;
    LoopKind loopKind = LoopKind::Restart;
    bool unscaled = false, relative = false, backwards = false, speedBased = false, fixedStep = false, autoKill = true;
    std::string id;
    Callback<void()> onStart, onUpdate, onStepComplete, onComplete, onKill;

    double at = 0;  // since its creation, delay included
    float timeScale = 1;
    int loopsDone = 0;
    bool playing = true, started = false, finished = false, completing = false, dead = false;
    int jumps = 0;  // grows when somebody sends it elsewhere: a step that is under way ends there
    bool Goes(int since) const { return !dead && jumps == since; }
    bool Comes() const { return backwards && !sequence && !within && !finished; }
    bool Waits() const { return Comes() && started && (at == 0 || at < delay); }        // there where it comes from
    bool Away() const { return Waits() || (Comes() && started && !watch.loopBegins); }  // but a path can't be found in its middle
    bool Arrived() const {  // and is still there: laid out anew, it comes to that place when it begins anew
        return backwards && !sequence && !within && started && finished && !watch.begins && !Orphaned() &&
               std::ranges::equal(get().v, end.v);
    }

    double Length() const {  // of one loop
        if (!sequence) return seconds;
        double l = gap;
        for (auto& s : steps)
            l = std::max(l, s.at + (!s.tween ? 0 : s.tween->loops < 0 ? s.tween->delay + s.tween->Length() : s.tween->Total()));
        return l;
    }
    double Total() const { return loops < 0 ? INFINITY : delay + loops * Length(); }

    // A sequence goes on without the targets of its steps, to call what it has to call; but not beyond its level, nor for ever in silence.
    bool Orphaned() const {
        if (bound && !target) return true;
        return (levelClosed || (loops < 0 && !Calls())) && MovesNobody();
    }
    bool MovesNobody() const {  // though it did
        if (bound && !target) return true;
        bool any = false;
        for (auto& s : steps)
            if (s.tween && !s.tween->MovesNobody()) return false;
            else any |= bool(s.tween);
        return any;
    }
    bool Calls() const {
        return onUpdate || onStepComplete ||
               std::any_of(steps.begin(), steps.end(), [](auto& s) { return !s.tween || (s.tween->sequence && s.tween->Calls()); });
    }
    static inline std::unordered_multimap<const Object*, State*> aimed;  // by target: games ask for each piece of a board
    void Aim(Ref<Object> at) {
        for (auto [i, end] = aimed.equal_range(target.object()); i != end; ++i)
            if (i->second == this) {
                aimed.erase(i);
                break;
            }
        target = std::move(at);
        bound = target.object();
        if (bound) aimed.emplace(target.object(), this);
    }
    void Forget() {  // callbacks may hold this very state, and so may its target
        dead = true;
        Aim(nullptr);
        get = nullptr;
        set = nullptr;
        prepare = nullptr;
        watch = {};
        onStart = onUpdate = onStepComplete = onComplete = onKill = nullptr;
        for (auto& s : steps)
            if (s.tween) s.tween->Forget();
        steps.clear();
    }
};

// All that run by themselves, in order of creation: the younger of two on one value shows.
struct TweenPass {
    using State = Tween::State;
    static constexpr double Nearly = Time::Nearly;
    static inline std::vector<std::shared_ptr<State>> running;
    static inline int depth = 0;

    static Tween Add(std::shared_ptr<State> s) {
        running.push_back(s);
        Tween t;
        t.state = std::move(s);
        return t;
    }
    static State* Get(const Tween& t) { return t.state && !t.state->dead ? t.state.get() : nullptr; }
    static auto& Share(const Tween& t) { return t.state; }

    static void Call(const Callback<void()>& f) {
        if (f) {
            auto keep = f;
            Guarded("tween", [&] { keep(); });
        }
    }

    static void Step(double scaled, double unscaled, bool inStep) {
        ++depth;
        for (size_t i = 0, n = running.size(); i < n; ++i) {
            auto s = running[i];
            double by = (s->unscaled ? unscaled : scaled) * s->timeScale;
            if (s->dead || s->within || s->fixedStep != inStep || s->mark.rests()) continue;
            if (s->Orphaned()) {
                s->onKill = nullptr;
                Kill(*s);
            } else if (s->playing && by > 0 && Advance(*s, s->at + by)) Finish(*s);
        }
        if (--depth) return;
        std::erase_if(running, [](auto& s) {
            if (s->dead) s->Forget();
            return s->dead || s->within;
        });
    }

    static void Finish(State& s) {
        s.finished = true;
        s.playing = false;
        Call(s.onComplete);
        if (!s.finished || !s.autoKill || s.within) return;
        std::erase_if(s.steps, [](auto& step) { return step.tween && !step.tween->within; });  // endless ones outlive it
        Kill(s);
    }

    static void Kill(State& s) {
        if (s.dead) return;
        if (s.Waits()) GoHome(s);
        s.dead = true;
        s.playing = false;
        if (s.watch.cutShort && s.started && !s.finished && s.target) Guarded("tween", s.watch.cutShort);
        for (auto& step : s.steps)
            if (step.tween) Kill(*step.tween);
        Call(s.onKill);
    }

    static void FindWay(State& s) {
        s.end = s.given;
        if (!s.sequence) {
            if (s.watch.begins) s.watch.begins(s.relative);
            s.start = s.get();
            if (s.relative)
                for (int i = 0; i < s.end.count; ++i) s.end.v[i] += s.start.v[i];
            if (s.prepare) s.prepare(s.start, s.end);
            if (!std::all_of(s.end.v, s.end.v + s.end.count, [](double v) { return std::isfinite(v); })) {
                LogError("a tween's end is not finite: it stays where it is");
                s.end = s.start;
            }
            if (s.backwards) std::swap(s.start, s.end);
            if (s.speedBased) {
                double d = 0;
                for (int i = 0; i < s.end.count; ++i) d += (s.end.v[i] - s.start.v[i]) * (s.end.v[i] - s.start.v[i]);
                s.seconds = s.pace > 0 ? std::sqrt(d) / s.pace : 0;
            }
        }
        s.started = true;
    }
    static void Show(State& s) {
        if (!s.backwards || s.sequence || s.finished) return;
        s.at > s.delay ? Apply(s, s.at - s.delay, s.Length(), s.at >= s.Total()) : s.set(s.start);
    }
    static void Begin(std::vector<std::shared_ptr<State>> tweens) {
        std::erase_if(tweens, [](auto& s) { return s->dead || s->started || s->Orphaned(); });
        for (auto f : {FindWay, Show})  // the ways of all before one leaves
            for (auto& s : tweens)
                if (!s->dead && !Guarded("tween", [&] { f(*s); })) Kill(*s);
    }

    // Moves on, or back, to a time of its own. True: it has reached its end.
    static bool Advance(State& s, double to) {
        auto keep = s.shared_from_this();
        if (to < s.delay - Nearly && (!s.started || to >= s.at)) {  // also when it begins anew
            s.at = to;
            if (s.Waits()) Guarded("tween", [&] { Show(s); });  // whatever else moves it
            return false;
        }
        if (!s.started) Begin({keep});
        if (s.dead || !s.started) return false;
        if (s.onStart) Call(std::exchange(s.onStart, nullptr));
        if (s.dead) return false;
        const int since = s.jumps;
        double total = s.Total(), from = std::max(0., s.at - s.delay);
        bool end = to >= total - Nearly;
        s.at = std::clamp(to, 0., total);
        double now = std::max(0., s.at - s.delay), length = s.Length();
        int done = length <= 0 ? std::max(s.loops, 0) : end ? s.loops : int((now + Nearly) / length);
        if (s.sequence) now < from ? RetreatSteps(s, from, now, length) : AdvanceSteps(s, from, now, length, done);
        else if (!Guarded("tween", [&] { Apply(s, now, length, end); })) Kill(s);
        if (s.Goes(since)) Call(s.onUpdate);
        while (s.Goes(since) && s.loopsDone < done) {
            ++s.loopsDone;
            Call(s.onStepComplete);
        }
        if (!s.Goes(since)) return false;
        s.loopsDone = done;  // fewer on the way back
        return end;
    }

    static void Apply(State& s, double now, double length, bool end) {
        int loop = length <= 0 ? s.loops - 1 : end ? s.loops - 1 : int(now / length);
        double share = end || length <= 0 ? 1 : now / length - loop;
        auto back = [&](int l) { return s.loopKind == LoopKind::Yoyo && l % 2; };
        while (s.watch.loopBegins && s.loopShown < loop && !s.dead) {
            ++s.loopShown;
            s.watch.loopBegins(s.loopShown, back(s.loopShown));
        }
        if (back(loop)) share = 1 - share;
        double way = share >= 1 && !s.curve ? 1 : s.curve ? s.curve->Evaluate(share) : Eased(s.ease, float(share), s.overshoot);
        if (s.loopKind == LoopKind::Incremental) way += loop;
        Numbers n = s.end;
        if (way != 1)
            for (int i = 0; i < n.count; ++i) n.v[i] = s.start.v[i] + (s.end.v[i] - s.start.v[i]) * way;
        s.set(n);
    }

    static void AdvanceSteps(State& s, double from, double now, double length, int done) {
        const int since = s.jumps;
        for (int loop = s.loopsDone; s.Goes(since); ++loop) {
            double begin = loop ? loop * length : 0, a = std::max(0., from - begin), b = loop < done ? length : now - begin;
            if (loop == done && (done == s.loops || b <= 0) && done) return;
            if (s.loopKind == LoopKind::Yoyo && loop % 2) Backwards(s, length - a, length - b);
            else {
                if (loop && a <= 0 && s.loopKind != LoopKind::Yoyo) RewindSteps(s);
                Forwards(s, a, b);
            }
            if (loop >= done) return;
        }
    }
    // As a step of a sequence that goes there and back.
    static void RetreatSteps(State& s, double from, double now, double length) {
        const int since = s.jumps;
        for (int loop = std::max(int(std::ceil((from - Nearly) / length)) - 1, 0); loop >= 0 && s.Goes(since); --loop) {
            double begin = loop * length, a = std::min(from - begin, length), b = std::max(0., now - begin);
            if (s.loopKind == LoopKind::Yoyo && loop % 2) Forwards(s, length - a, length - b);
            else Backwards(s, a, b);
            if (now >= begin) return;
        }
    }
    // From one beginning or end of a step to the next, so that a long frame runs everything in order of time.
    static void Forwards(State& s, double from, double to) {
        const int since = s.jumps;
        for (double p = from; s.Goes(since);) {
            double next = to;
            for (auto& step : s.steps)
                for (double t : {step.at, step.at + (step.tween && step.tween->loops >= 0 ? step.tween->Total() : 0)})
                    if (t > p + Nearly && t < next) next = t;
            for (size_t i = 0; i < s.steps.size() && s.Goes(since); ++i) {
                auto& step = s.steps[i];
                if (step.done || step.at > next + Nearly) continue;
                if (!step.tween) {
                    step.done = true;
                    if (!Completes(s)) Call(step.call);
                } else if (step.tween->dead || step.tween->finished || step.tween->Orphaned()) step.done = true;
                else if (step.tween->loops < 0) {
                    step.done = true;
                    Release(*step.tween);
                } else if (next > step.at + Nearly || step.tween->Total() <= Nearly)
                    if (auto t = step.tween; Advance(*t, next - step.at)) {
                        if (i < s.steps.size()) s.steps[i].done = true;
                        Finish(*t);
                    }
            }
            if (next >= to) return;
            p = next;
        }
    }
    static void Backwards(State& s, double from, double to) {
        const int since = s.jumps;
        for (size_t i = s.steps.size(); i-- && i < s.steps.size() && s.Goes(since);) {
            auto& step = s.steps[i];
            if (step.at > from + Nearly || (step.tween && step.tween->loops < 0)) continue;
            if (!step.tween) {
                if (step.at >= to - Nearly && step.done) {
                    step.done = false;
                    if (!Completes(s)) Call(step.call);
                }
            } else if (!step.tween->Orphaned() && !step.tween->dead && to < step.at + step.tween->Total()) {
                step.done = false;
                step.tween->finished = false;
                Advance(*step.tween, std::max(0., to - step.at));
            }
        }
    }
    // Everything back to where it started, without a word.
    static void RewindSteps(State& s) {
        for (size_t i = s.steps.size(); i--;) {
            auto& step = s.steps[i];
            if (step.tween && step.tween->loops < 0) continue;  // runs on its own by now
            step.done = false;
            if (step.tween) Rewind(*step.tween);
        }
    }
    static void Rewind(State& s) {
        RewindSteps(s);
        ++s.jumps;
        s.at = 0;
        s.loopsDone = s.loopShown = 0;
        s.finished = false;
        if (s.watch.loopBegins) s.watch.loopBegins(0, false);
        if (s.started && !s.sequence && !s.Orphaned()) Guarded("tween", [&] { s.set(s.start); });
    }
    // An endless step runs on by itself once it is reached.
    static void Release(State& s) {
        s.within = nullptr;
        if (auto self = s.shared_from_this(); std::find(running.begin(), running.end(), self) == running.end()) running.push_back(self);
    }

    static bool Completes(const State& s) { return s.completing || (s.within && Completes(*s.within)); }
    // Its callbacks may ask for the end that they are part of.
    static void Complete(State& s) {
        if (s.dead || s.finished || s.completing || s.loops < 0) return;
        auto keep = s.shared_from_this();
        ++s.jumps;
        s.completing = true;
        const bool end = Advance(s, INFINITY);
        s.completing = false;
        if (end) Finish(s);
    }
    static void Kill(State& s, bool complete) {
        if (s.completing) return;
        if (complete) {
            s.autoKill = false;  // its endless steps would outlive it
            Complete(s);
        }
        Kill(s);
    }

    using Found = std::vector<std::shared_ptr<State>>;
    static Found Where(auto&& f) {
        Found found;
        for (auto& s : running)
            if (!s->dead && !s->within && std::invoke(f, *s)) found.push_back(s);
        return found;
    }
    // What moves it, or holds a step that does.
    static Found Of(const Ref<Object>& target) {
        Found found;
        for (auto [i, end] = State::aimed.equal_range(target.object()); i != end; ++i) {
            auto* s = i->second;
            while (s->within) s = s->within;
            if (!s->dead) found.push_back(s->shared_from_this());
        }
        std::ranges::sort(found, {}, [](auto& s) { return s->number; });
        found.erase(std::unique(found.begin(), found.end()), found.end());
        return found;
    }
    static void KillAll(const Found& found, bool complete) {
        for (auto& s : found) Kill(*s, complete);
    }
    static void PlayAll(const Found& found, bool on) {
        for (auto& s : found) s->playing = on && !s->finished;
    }

    // What comes from its end goes home meanwhile to be copied or laid out anew, and when its tween is killed while it waits.
    static void GoHome(State& s) {
        if (!s.finished && !s.Orphaned()) Guarded("tween", [&] { s.set(s.end); });
        s.started = false;
    }
    static Found AllGoHome() {
        auto found = Where([](auto& s) { return s.Away() || s.Arrived(); });
        for (size_t i = found.size(); i--;) GoHome(*found[i]);
        return found;
    }
};

static const AtStage frame(Stage::Tweens, [] { TweenPass::Step(Time::frameTime(), Time::unscaledFrameTime(), false); });
static const AtStage fixedStep(Stage::StepTweens, [] { TweenPass::Step(Time::fixedStep(), Time::fixedStep(), true); });
std::shared_ptr<void> Tweens::AtHome() {
    return {nullptr, [all = TweenPass::AllGoHome()](void*) { TweenPass::Begin(all); }};
}
static const AtStage copies(Stage::Started, [] { AtHomeForCopy = Tweens::AtHome; });

void Tweens::BeginFrom() {
    const auto fresh = TweenPass::Where([](auto& s) { return s.Comes() && !s.started && s.playing; });
    if (fresh.empty()) return;
    auto all = TweenPass::AllGoHome();  // a new one may come from where another waits
    all.insert(all.end(), fresh.begin(), fresh.end());
    TweenPass::Begin(all);
}
static const AtStage stopped(Stage::Stopped, [] {
    for (auto& s : TweenPass::running) s->Forget();
    TweenPass::running.clear();
});

// The settings are saved when a level opens, and put back when it closes.
static const Setting sequencesOfLevel([] {
    return [first = Tween::State::made] {
        for (auto& s : TweenPass::running) s->levelClosed |= s->number >= first;
    };
});

// ---- the handle ------------------------------------------------------------------------------------------------------------

static const char* const NoStepBySpeed = "a tween by speed can't be a step of a sequence, which must know its length";

#define SETTER(call, code)                     \
    Tween Tween::call const {                  \
        if (auto* s = TweenPass::Get(*this)) { \
            code;                              \
        }                                      \
        return *this;                          \
    }
SETTER(SetEase(Ease kind, float overshoot), s->ease = kind; s->overshoot = overshoot; s->curve.reset())
SETTER(SetEase(const Curve& curve), s->curve = curve)
SETTER(SetDelay(float seconds), s->delay = std::max(0.f, seconds))
SETTER(SetLoops(int count, LoopKind kind), s->loops = count < 0 ? -1 : std::max(count, 1); s->loopKind = kind)
SETTER(SetUnscaled(bool on), s->unscaled = on)
SETTER(SetRelative(bool on), s->relative = on)
SETTER(SetFrom(bool on), s->backwards = on)
SETTER(SetSpeedBased(bool on), if (on && s->within) LogWarning(NoStepBySpeed); else s->speedBased = on)
SETTER(SetFixedStep(bool on), s->fixedStep = on)
SETTER(SetAutoKill(bool on), s->autoKill = on)
SETTER(SetId(const std::string& id), s->id = id)
SETTER(SetTarget(const Ref<Object>& target), s->Aim(target))
SETTER(OnStart(Callback<void()> f), s->onStart = std::move(f))
SETTER(OnUpdate(Callback<void()> f), s->onUpdate = std::move(f))
SETTER(OnStepComplete(Callback<void()> f), s->onStepComplete = std::move(f))
SETTER(OnComplete(Callback<void()> f), s->onComplete = std::move(f))
SETTER(OnKill(Callback<void()> f), s->onKill = std::move(f))
#undef SETTER

void Tween::Kill(bool complete) const {
    if (auto* s = TweenPass::Get(*this)) TweenPass::Kill(*s, complete);
}
void Tween::Complete() const {
    if (auto* s = TweenPass::Get(*this)) TweenPass::Complete(*s);
}
void Tween::Pause() const {
    if (auto* s = TweenPass::Get(*this)) s->playing = false;
}
void Tween::Play() const {
    if (auto* s = TweenPass::Get(*this); s && !s->finished) s->playing = true;
}
void Tween::Restart() const {
    if (auto* s = TweenPass::Get(*this)) {
        TweenPass::Rewind(*s);
        s->playing = true;
    }
}
void Tween::Rewind() const {
    if (auto* s = TweenPass::Get(*this)) {
        TweenPass::Rewind(*s);
        s->playing = false;
    }
}

bool Tween::active() const {
    auto* s = TweenPass::Get(*this);
    return s && !s->finished;
}
bool Tween::playing() const {
    auto* s = TweenPass::Get(*this);
    return s && s->playing;
}
float Tween::elapsed() const { return state ? float(std::max(0., state->at - state->delay)) : 0; }
float Tween::duration() const { return state ? float(state->Length()) : 0; }
float Tween::timeScale() const { return state ? state->timeScale : 1; }
void Tween::timeScale(float scale) const {
    if (auto* s = TweenPass::Get(*this)) s->timeScale = std::isfinite(scale) ? scale : 0;
}

static void AddStep(const Tween& sequence, double at, const Tween& tween, Callback<void()> call, bool joins) {
    auto *s = TweenPass::Get(sequence), *t = TweenPass::Get(tween);
    if (!s || s->finished || (!t && !call) || (t && t->within)) return;  // a tween for an ended sequence runs on its own
    if (t && t->speedBased) return LogWarning(NoStepBySpeed);
    if (t) t->within = s;
    if (joins) s->lastAt = at;
    auto after = std::find_if(s->steps.begin(), s->steps.end(), [&](auto& step) { return step.at > at; });
    s->steps.insert(after, {at, t ? TweenPass::Share(tween) : nullptr, std::move(call)});
}
static double EndOf(const Tween& sequence) {
    auto* s = TweenPass::Get(sequence);
    return s ? s->Length() : 0;
}

TweenSequence TweenSequence::Append(const Tween& t) const {
    AddStep(*this, EndOf(*this), t, {}, true);
    return *this;
}
TweenSequence TweenSequence::Join(const Tween& t) const {
    AddStep(*this, state ? state->lastAt : 0, t, {}, true);
    return *this;
}
TweenSequence TweenSequence::Insert(float at, const Tween& t) const {
    AddStep(*this, std::max(0.f, at), t, {}, true);
    return *this;
}
TweenSequence TweenSequence::AppendCallback(Callback<void()> f) const {
    AddStep(*this, EndOf(*this), {}, std::move(f), false);
    return *this;
}
TweenSequence TweenSequence::InsertCallback(float at, Callback<void()> f) const {
    AddStep(*this, std::max(0.f, at), {}, std::move(f), false);
    return *this;
}
TweenSequence TweenSequence::AppendInterval(float seconds) const {
    if (auto* s = TweenPass::Get(*this)) s->lastAt = s->gap = s->Length() + std::max(0.f, seconds);
    return *this;
}

// ---- the service -----------------------------------------------------------------------------------------------------------

namespace Tweens {

Tween Value(const std::optional<Ref<Object>>& target, std::function<Numbers()> get, std::function<void(const Numbers&)> set, Numbers end,
            float seconds, std::function<void(Numbers& start, Numbers& end)> prepare) {
    if (target && !*target) {
        LogWarning("a tween of something that is missing or gone");
        return {};
    }
    auto s = std::make_shared<Tween::State>();
    if (target) s->Aim(*target);
    s->get = std::move(get);
    s->set = std::move(set);
    s->prepare = std::move(prepare);
    s->given = end;
    s->seconds = s->pace = std::max(0.f, seconds);
    return TweenPass::Add(std::move(s));
}

Tween Watched(Tween tween, Watch watch) {
    if (auto* s = TweenPass::Get(tween)) s->watch = std::move(watch);
    return tween;
}

void MarkOfTemplate(const Tween& tween) {
    if (auto* s = TweenPass::Get(tween)) s->ofTemplate = true;
}
void Undo(const Tween& tween) {
    auto* s = TweenPass::Get(tween);
    if (s && s->started && !s->finished && !s->Orphaned()) s->set(s->backwards ? s->end : s->start);
    tween.Kill();
}

Tween DelayedCall(float seconds, Callback<void()> f, bool unscaled) {
    return Value(
               std::nullopt, [] { return Numbers(); }, [](const Numbers&) {}, {}, seconds)
        .SetUnscaled(unscaled)
        .OnComplete(std::move(f));
}
TweenSequence Sequence() {
    auto s = std::make_shared<Tween::State>();
    s->sequence = true;
    TweenSequence t;
    static_cast<Tween&>(t) = TweenPass::Add(std::move(s));
    return t;
}

void KillTarget(const Ref<Object>& o, bool complete) { TweenPass::KillAll(TweenPass::Of(o), complete); }
void PauseTarget(const Ref<Object>& o) { TweenPass::PlayAll(TweenPass::Of(o), false); }
void PlayTarget(const Ref<Object>& o) { TweenPass::PlayAll(TweenPass::Of(o), true); }
bool IsTweening(const Ref<Object>& o) {
    return std::ranges::any_of(TweenPass::Of(o), [](auto& s) { return !s->finished; });
}
static auto Named(const std::string& id) {
    return TweenPass::Where([&](auto& s) { return s.id == id; });
}
void KillId(const std::string& id, bool complete) { TweenPass::KillAll(Named(id), complete); }
void PauseId(const std::string& id) { TweenPass::PlayAll(Named(id), false); }
void PlayId(const std::string& id) { TweenPass::PlayAll(Named(id), true); }
void KillAll(bool complete) { Span().Kill(complete); }
void PauseAll() { Span().Pause(); }
void PlayAll() { Span().Play(); }

int64_t Made() { return Tween::State::made; }
static auto Within(Span span) {
    return TweenPass::Where(
        [&](auto& s) { return s.number >= span.from && s.number < span.to && !(s.ofTemplate && span.sparesTemplates); });
}
void Span::Kill(bool complete) const { TweenPass::KillAll(Within(*this), complete); }
void Span::Pause() const { TweenPass::PlayAll(Within(*this), false); }
void Span::Play() const { TweenPass::PlayAll(Within(*this), true); }
int Count() {
    return int(TweenPass::Where([](auto&) { return true; }).size());
}

}
}
