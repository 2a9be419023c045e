#include "engine/core/engine.h"
#include "engine/ui/canvas.h"
#include <gmock/gmock.h>
#include <sys/syscall.h>
#include <unistd.h>

using namespace engine;
using testing::ElementsAre;

// A phone that sleeps: the steady clock stands still.
static time_t slept = 0;
extern "C" int clock_gettime(clockid_t clock, timespec* now) noexcept {
    const long result = syscall(SYS_clock_gettime, clock, now);
    if (clock == CLOCK_BOOTTIME) now->tv_sec += slept;
    return int(result);
}

namespace {

List<std::string> heard;

struct Probe : Component {
    std::string word;
    Ref<Probe> friendly;
    Ref<SceneObject> met;
    List<Ref<SceneObject>> crowd;
    Event<> onHit;
    int hits = 0, worth = 0;
    std::function<void(Probe&)> onStart, onEnd;

    void Say(const char* what) { heard.push_back(name() + "." + what); }
    void Awake() override { Say("Awake"); }
    void OnEnable() override { Say("OnEnable"); }
    void Start() override {
        Say("Start");
        if (word == "throws") throw Error("no");
        if (onStart) onStart(*this);
    }
    void OnDisable() override { Say("OnDisable"); }
    void OnDestroy() override {
        Say("OnDestroy");
        if (onEnd) onEnd(*this);
    }
    void Hit(int n = 1) { hits += n; }
    void HitBy(int n) { hits += n; }
    void Meet(Ref<SceneObject> other) { met = other; }
};
struct Switch : Component {
    using Weight = std::array<char, 300>;  // more than a call keeps on the stack
    Ref<SceneObject> lamp;
    int told = 0;
    bool stuck = false;
    static inline std::function<void()> onceSet;
    bool on() const { return on_; }
    void on(bool v) {
        on_ = v;
        ++told;
    }
    void Set(bool v) {
        if (stuck) throw Error("it is stuck");
        on_ = v;
        if (auto f = std::exchange(onceSet, {})) f();
    }
    const Weight& weight() const { return weight_; }
    void weight(const Weight& v) { weight_ = v; }
    void Take(Ref<SceneObject>) { throw Error("no hands"); }

private:
    bool on_ = false;
    Weight weight_{};
};
struct Early : Component {
    void Awake() override { heard.push_back("early " + name()); }
};
struct Changing : Component {
    void Awake() override {
        DestroyNow(GetComponent<Early>());
        object->AddComponent<RectTransform>();
    }
};
struct Counting : Component {
    int steps = 0, frames = 0, lates = 0;
    void FixedUpdate() override { ++steps; }
    void Update() override {
        ++frames;
        if (frames == 2) throw Error("the second frame");
    }
    void LateUpdate() override { ++lates; }
};
struct Walking : Component {
    float seenAt = 0;
    Ref<Transform> next;
    void FixedUpdate() override {
        transform->Translate({1, 0, 0});
        if (Ref<Transform> old = transform->parent(); next) transform->SetParent(std::exchange(next, old));
    }
    void LateUpdate() override {
        const Vector3 at = transform->position();
        seenAt = at.x;
        transform->position({at.x, 5, at.z});
    }
};
}
DESCRIBE(Probe, Component) {
    FIELDS(word, friendly, crowd, onHit)
    ALIAS(price, worth)
    METHODS(Hit, HitBy, Meet)
}
DESCRIBE(Switch::Weight) {}
DESCRIBE(Switch, Component) {
    FIELDS(lamp, stuck)
    PROPERTY(on, Set)
    PROPERTIES(weight)
    METHODS(Take)
}
DESCRIBE(Early, Component) { ORDER(-10) }
DESCRIBE(Changing, Component) {}
DESCRIBE(Counting, Component) {}
DESCRIBE(Walking, Component) {}

struct SceneTest : testing::Test {
    void SetUp() override {
        LogToOutput(false);
        Start({.headless = true, .frameSeconds = 1 / 60.});
        heard.clear();
    }
    void TearDown() override {
        Stop();
        EXPECT_THAT(LiveObjects(), testing::IsEmpty());
    }
};

TEST_F(SceneTest, HooksRunInTheirOrder) {
    auto parent = ParseTemplate(R"({"name": "P", "Probe": {}, "children": [{"name": "C", "Probe": {}, "Early": {}}]})", "test");
    EXPECT_THAT(heard, ElementsAre());  // templates sleep
    auto copy = Instantiate(parent);
    EXPECT_EQ(copy->name(), "P(Clone)");
    EXPECT_THAT(heard, ElementsAre("early C", "P(Clone).Awake", "P(Clone).OnEnable", "C.Awake", "C.OnEnable"));
    heard.clear();
    Frame();
    EXPECT_THAT(heard, ElementsAre("P(Clone).Start", "C.Start"));
    heard.clear();
    copy->SetActive(false);
    copy->SetActive(true);
    EXPECT_THAT(heard, ElementsAre("P(Clone).OnDisable", "C.OnDisable", "P(Clone).OnEnable", "C.OnEnable"));
    heard.clear();
    Destroy(copy);
    EXPECT_TRUE(copy && copy->dying());
    StartRoutine([](Ref<SceneObject> destroyed) -> Routine {
        co_await EndOfFrame();
        EXPECT_FALSE(destroyed);  // nor has it been drawn
    }(copy));
    Frame();
    EXPECT_FALSE(copy);
    EXPECT_THAT(heard, ElementsAre("P(Clone).OnDisable", "C.OnDisable", "P(Clone).OnDestroy", "C.OnDestroy"));
}

TEST_F(SceneTest, SleepingCopiesWakeWhenFirstSwitchedOn) {
    auto t = ParseTemplate(R"({"name": "S", "active": false, "Probe": {"word": "a"}})", "test");
    auto copy = Instantiate(t);
    copy->GetComponent<Probe>()->word = "b";
    EXPECT_TRUE(heard.empty());
    copy->SetActive(true);
    EXPECT_THAT(heard, ElementsAre("S(Clone).Awake", "S(Clone).OnEnable"));
}

TEST_F(SceneTest, CopiesReferToTheirOwnParts) {
    auto t = ParseTemplate(
        R"({"name": "A", "Probe": {"friendly": "/A/B", "crowd": ["/A", "/A/B"], "price": 7,
                                   "onHit": ["/A/B:Hit", {"call": "/A/B:HitBy", "with": 5}, {"call": "/A:Meet", "with": "/A/B"}]},
        "children": [{"name": "B", "Probe": {}}]})",
        "test");
    t->GetComponent<Probe>()->onHit.Add([] { FAIL() << "what code has added isn't copied"; });
    auto outside = Instantiate(t)->GetComponent<Probe>();
    t->GetComponent<Probe>()->crowd.Add(outside->object);
    auto one = Instantiate(t), two = Instantiate(one);
    for (auto& o : {one, two}) {
        auto p = o->GetComponent<Probe>();
        EXPECT_EQ(p->friendly, o->transform->child(0)->GetComponent<Probe>());
        EXPECT_THAT(p->crowd, ElementsAre(o, o->transform->child(0)->object, outside->object));
        EXPECT_EQ(p->worth, 7);
        p->onHit();
        EXPECT_EQ(p->friendly->hits, 6);
        EXPECT_EQ(p->met, p->friendly->object);
    }
    EXPECT_EQ(outside->friendly->hits, 0);
}

TEST_F(SceneTest, CopiesAreFilledSilentlyAndFailuresLeaveNoTrace) {
    auto lamp = ParseTemplate(R"({"name": "lamp", "Switch": {"on": true}})", "test");
    auto original = lamp->GetComponent<Switch>();
    auto weight = original->weight();
    weight[299] = 7;
    original->weight(weight);
    auto copy = Instantiate(original);
    EXPECT_TRUE(copy->on() && copy->weight()[299] == 7 && original->told + copy->told == 0);

    auto other = CreateObject("other")->AddComponent<Switch>();
    other->lamp = lamp;
    original->stuck = true;
    EXPECT_THROW(Instantiate(lamp), Error);
    EXPECT_EQ(Instantiate(other)->lamp, lamp);
    EXPECT_THROW(other->object->Send("Take", New<SceneObject>()), Error);
}

TEST_F(SceneTest, ASetterMayCopyWhatIsBeingCopied) {
    auto t = ParseTemplate(
        R"({"name": "A", "Switch": {"on": true}, "children": [{"name": "B"}, {"name": "C", "Switch": {"lamp": "/A/B"}}]})", "test");
    Ref<SceneObject> inner;
    Switch::onceSet = [&] { inner = Instantiate(t); };
    for (auto& copy : {Instantiate(t), inner})
        EXPECT_EQ(copy->transform->child(1)->GetComponent<Switch>()->lamp, copy->transform->child(0)->object);
}

TEST_F(SceneTest, AnErrorEndsOneHookOnly) {
    auto o = CreateObject("o");
    auto c = o->AddComponent<Counting>();
    int before = LoggedErrors();
    RunFor(0.1 - 1e-3);
    EXPECT_EQ(c->frames, 6);
    EXPECT_EQ(c->lates, 6);
    EXPECT_EQ(c->steps, 5);
    EXPECT_EQ(LoggedErrors(), before + 1);
    Time::timeScale(0);
    RunFor(0.1 - 1e-3);
    EXPECT_EQ(c->frames, 12);
    EXPECT_EQ(c->steps, 5);
}

TEST_F(SceneTest, WhatStepsMoveIsSeenToMoveEvenly) {
    auto road = CreateObject("road")->transform;
    road->SetPlace({300, 0, 0}, Quaternion::Euler(0, 60, 0));
    auto lane = Instantiate(road->object)->transform;
    auto walking = CreateObject("walker", road)->AddComponent<Walking>();
    for (int i = 0; i < 5; ++i) Frame();
    for (int i = 0; i < 12; ++i) {
        const float before = walking->seenAt;
        walking->transform->SetParent(std::exchange(lane, walking->transform->parent()));
        Frame();
        EXPECT_NEAR(walking->seenAt - before, 5 / 12.f, 1e-3f);
    }
    EXPECT_NEAR(walking->transform->localPosition().x, 14, 1e-3f);

    walking->next = CreateObject("other road")->transform;
    for (int i = 0; i < 12; ++i) {
        const float before = walking->seenAt;
        Frame();
        EXPECT_NEAR(walking->seenAt - before, 0.5f, 0.51f);  // wherever it belongs
    }
}

TEST_F(SceneTest, AFailingListenerEndsNothing) {
    int heard = 0, before = LoggedErrors();
    const int listeners[] = {AddLogListener([](LogLevel, std::string_view) { throw Error("deaf"); }),
                             AddLogListener([&](LogLevel, std::string_view) { ++heard; })};
    LogInfo("one");
    LogInfo("two");
    EXPECT_EQ(heard, 4);  // the errors, too
    EXPECT_EQ(LoggedErrors(), before + 2);
    for (int id : listeners) RemoveLogListener(id);
}

TEST_F(SceneTest, OnlyRealErrorsCountEvenUnheard) {
    int heard = 0, before = LoggedErrors(), listener = AddLogListener([&](LogLevel, std::string_view) { ++heard; });
    LogOrdinaryError("part of the game");
    EXPECT_EQ(LoggedErrors(), before);
    auto settings = Settings::Save();
    LogEnabled(false);
    LogError("unheard");
    EXPECT_EQ(LoggedErrors(), before + 1);
    settings.Restore();
    LogInfo("heard again");
    EXPECT_EQ(heard, 2);
    RemoveLogListener(listener);
}

// Away for long, or with a level that took long to load, a game goes on where it was.
TEST_F(SceneTest, AnAbsenceIsNotPlayed) {
    auto p = CreateObject("p")->AddComponent<Probe>();
    p->CallEvery("Hit", 0.1f, 0.1f);
    auto waits = p->StartRoutine([]() -> Routine { co_await RealSeconds(0.6f); }());
    Time::Drive(0);
    Frame();
    const float game = Time::gameTime(), unscaled = Time::unscaledTime();
    const double real = Time::realTime();
    slept += 3600;
    Frame();
    EXPECT_NEAR(Time::frameTime(), 1 / 3.f, 1e-5);
    EXPECT_NEAR(Time::gameTime() - game, 1 / 3.f, 1e-5);
    EXPECT_NEAR(Time::unscaledTime() - unscaled, 1 / 3.f, 1e-5);
    EXPECT_GE(Time::realTime() - real, 3600);
    EXPECT_TRUE(Running(waits));
    for (int i = 0; i < 5; ++i) Frame();
    EXPECT_LE(float(p->hits), (Time::gameTime() - game) * 10 + 2);
}

TEST_F(SceneTest, NumbersThatAreNoneStopNoClock) {
    const float none = std::numeric_limits<float>::quiet_NaN();
    auto p = CreateObject("p")->AddComponent<Probe>();
    p->CallLater("Hit", none);
    p->CallLater("Hit", 0.05f);
    auto wait = [](float seconds) -> Routine { co_await RealSeconds(seconds); };
    auto first = p->StartRoutine(wait(none)), second = p->StartRoutine(wait(0.05f));
    for (float v : {none, std::numeric_limits<float>::infinity()}) {
        Time::timeScale(v);
        Time::fixedStep(v);
    }
    RunFor(0.1);
    EXPECT_EQ(p->hits, 2);
    EXPECT_FALSE(Running(first) || Running(second));
    EXPECT_NEAR(Time::gameTime(), 0.1f, 1e-3);
}

TEST_F(SceneTest, FlatParentsKeepTheOtherAxes) {
    auto flat = CreateObject("flat")->transform, child = CreateObject("child", CreateObject("between", flat)->transform)->transform;
    flat->SetPlace({1, 1, 0}, Quaternion::Euler(0, 0, 90));
    flat->localScale({2, 2, 0});
    child->parent()->localPosition({5, 0, 0});
    child->position({3, 4, 0});
    EXPECT_EQ(child->position(), Vector3(3, 4, 0));
    EXPECT_EQ(flat->InverseTransformPoint({1, 3, 8}), Vector3(1, 0, 0));
    const auto between = child->parent();
    child->SetParent({});
    EXPECT_EQ(child->position(), Vector3(3, 4, 0));

    flat->localScale({0, 1, 1});  // rounding hides it below a turned one
    flat->localRotation(Quaternion::Euler(0, 0, 37));
    between->localRotation(Quaternion::Euler(0, 0, 23));
    child->SetParent(between);
    child->position({1, 2, 3});
    EXPECT_LT(child->localPosition().length(), 10);
}

TEST_F(SceneTest, ParentsKeepOrChangeTheWorldPlace) {
    auto a = CreateObject("a")->transform, b = CreateObject("b")->transform;
    a->SetPlace({1, 2, 3}, Quaternion::Euler(0, 90, 0));
    a->localScale({2, 2, 2});
    b->position({5, 5, 5});
    b->SetParent(a);
    EXPECT_EQ(b->position(), Vector3(5, 5, 5));
    EXPECT_EQ(b->localScale(), Vector3(0.5f, 0.5f, 0.5f));
    EXPECT_EQ(b->localPosition(), Vector3(-1, 1.5f, 2));
    b->SetParent({}, false);
    EXPECT_EQ(b->position(), Vector3(-1, 1.5f, 2));
    EXPECT_EQ(Find("b"), b->object);
    EXPECT_THROW(a->SetParent(a), Error);

    auto mirror = CreateObject("mirror", a)->transform;
    mirror->localScale({-1, 1, 1});
    mirror->localEulerAngles({0, 0, 30});
    b->SetParent(mirror, false);
    b->localScale({-0.5f, 0.5f, 0.5f});
    b->eulerAngles({10, 20, 45});
    EXPECT_EQ(b->up(), Quaternion::Euler(10, 20, 45) * Vector3::up);
    EXPECT_EQ(b->up(), b->TransformVector(Vector3::up).normalized());
    b->SetParent({});
    EXPECT_EQ(b->localScale(), Vector3::one);
}

// World places are kept until something above moves: against working them out anew, with moves, looks and new parents in any order.
TEST_F(SceneTest, NoMoveIsMissed) {
    std::map<Ref<Transform>, float> listed;
    List<Ref<Transform>> all;
    for (int i = 0; i < 12; ++i) all.Add(CreateObject("o", i ? all[Random::Range(0, i)] : nullptr)->transform);
    std::map<Ref<Transform>, Vector3> followed;
    for (int round = 0; round < 5000; ++round) {
        auto t = all[Random::Range(0, all.count())], other = all[Random::Range(0, all.count())];
        Vector3 expected;
        for (auto up = t; up; up = up->parent()) expected += up->localPosition();
        switch (Random::Range(0, 5)) {
        case 0: t->localPosition({float(Random::Range(0, 100)), 0, 0}); break;
        case 1:
            if (!other->IsChildOf(t)) t->SetParent(other, false);
            break;
        case 2: ASSERT_EQ(t->position().x, expected.x) << round; break;
        case 3:
            if (!listed.contains(t)) t->Follow(Transform::Physics);
            for (auto& moved : Transform::TakeMoved(Transform::Physics)) {
                listed[moved] = 0;
                for (auto up = moved; up; up = up->parent()) listed[moved] += up->localPosition().x;
            }
            ASSERT_EQ(listed[t], expected.x) << round;
            break;
        case 4:
            if (t->TakeChanged(Transform::Game)) followed[t] = expected;
            ASSERT_EQ(followed[t].x, expected.x) << round;
        }
    }
}

// Routine rules: first piece at once, waits of 0 in the next frame, deactivation ends them, calls by name go on.
static Routine Steps(Probe& p) {
    p.Say("0");
    co_await Seconds(0);
    p.Say("1");
    co_await Seconds(0.05f);
    p.Say("2");
    co_await [](Probe& p) -> Routine {
        p.Say("in");
        co_await NextFrame();
    }(p);
    p.Say("out");
    co_await EndOfFrame();
    p.Say("end");
}
TEST_F(SceneTest, RoutinesAndCallsByName) {
    auto p = CreateObject("p")->AddComponent<Probe>();
    Frame();
    heard.clear();
    auto r = p->StartRoutine(Steps(*p));
    EXPECT_THAT(heard, ElementsAre("p.0"));
    Frame();
    EXPECT_THAT(heard, ElementsAre("p.0", "p.1"));
    RunFor(0.2);
    EXPECT_THAT(heard, ElementsAre("p.0", "p.1", "p.2", "p.in", "p.out", "p.end"));
    EXPECT_FALSE(Running(r));
    heard.clear();
    r = p->StartRoutine(Steps(*p));
    p->CallLater("Hit", 0.05f);
    p->CallLater("Hit", 0);
    EXPECT_EQ(p->hits, 0);
    p->object->SetActive(false);
    EXPECT_FALSE(Running(r));
    RunFor(0.1);
    EXPECT_EQ(p->hits, 2);
    p->CallEvery("Hit", 0, 0.04f);
    RunFor(0.98);
    EXPECT_EQ(p->hits, 2 + 25);  // though few are due at a frame
    EXPECT_THROW(p->CallLater("Nothing", 0), Error);
}

TEST_F(SceneTest, AWaitForTheNextFrameLastsWhereverItBegins) {
    static int waited;
    auto count = [](Wait wait) -> Routine {
        const int begun = Time::frameCount();
        co_await std::move(wait);
        waited = Time::frameCount() - begun;
    };
    for (auto wait : {+[] { return NextFrame(); }, +[] { return Seconds(0); }, +[] { return RealSeconds(0); },
                      +[] { return Until([asked = false]() mutable { return std::exchange(asked, true); }); }}) {
        waited = -1;
        auto p = CreateObject("p")->AddComponent<Probe>();
        p->onStart = [&](Probe& p) { p.StartRoutine(count(wait())); };
        Frame();
        Frame();
        EXPECT_EQ(waited, 1);
    }
}

TEST_F(SceneTest, WhatALastHookBeginsEndsWithIt) {
    for (bool alone : {true, false}) {
        auto p = CreateObject("p")->AddComponent<Probe>();
        p->onEnd = [](Probe& p) {
            p.CallEvery("Hit", 0, 0.01f);
            p.StartRoutine(Steps(p));
        };
        alone ? Destroy(p) : Destroy(p->object);
        Frame();
        heard.clear();
        RunFor(0.1);
        EXPECT_EQ(p.get()->hits, 0);
        EXPECT_THAT(heard, testing::IsEmpty());
    }
}

TEST_F(SceneTest, AConditionMayStopItsRoutine) {
    auto p = CreateObject("p")->AddComponent<Probe>();
    static int ends = 0;
    auto watch = [](Probe& p, std::string text) -> Routine {
        std::function<bool()> seen = [&p, text, asked = 0]() mutable {
            if (!asked++) return false;
            p.StopAllRoutines();
            ends += text.size() == 40;  // still there
            return true;
        };
        co_await Until(seen);
        ends += 100;
    };
    auto r = p->StartRoutine(watch(*p, std::string(40, 'x')));
    Frame();
    Frame();
    EXPECT_FALSE(Running(r));
    EXPECT_EQ(ends, 1);
}

TEST_F(SceneTest, MistakesInTemplatesNameTheirLine) {
    struct {
        const char* text;
        const char* message;
    } cases[] = {
        {"{\n\"Nobody\": {}}", "t.prefab:2: no component is called Nobody"},
        {"{\n\"Probe\": [{}, {}]}", "t.prefab:2: an object is expected here"},
        {"{\n\"Probe\": {\n\"wrod\": 1}}", "t.prefab:3: Probe has no field wrod"},
        {"{\n\"Probe\": {\"word\": 1}}", "t.prefab:2: a text is expected here"},
        {"{\"name\": \"A\",\n\"Probe\": {\"friendly\": \"/A/B\"}}", "t.prefab:2: nothing stands at /A/B"},
        {"{\n\"Probe\": {\"friendly\": \"@:Transform\"}}", "t.prefab:2: no engine.Transform can stand here"},
        {"{\n\"layer\": \"L99\"}", "t.prefab:2: no layer is called L99"},
        {"{\n\"wheels\": 4}", "t.prefab:2: an object has no \"wheels\""},
    };
    for (auto& c : cases) {
        try {
            ParseTemplate(c.text, "t.prefab");
            ADD_FAILURE() << c.text;
        } catch (const std::exception& e) {
            EXPECT_THAT(e.what(), testing::StartsWith(c.message));
        }
    }
}

TEST_F(SceneTest, ALaterRectangleKeepsWhoFollows) {
    auto object = CreateObject("Sign");
    object->transform->Follow(Transform::Physics);
    Transform::TakeMoved(Transform::Physics);
    auto rect = object->AddComponent<RectTransform>();
    EXPECT_THAT(Transform::TakeMoved(Transform::Physics), ElementsAre(rect));
    EXPECT_EQ(object->AddComponent<RectTransform>(), rect);
}

TEST_F(SceneTest, ACopiedComponentIsFoundWhateverItsAwakeHasChanged) {
    auto original = ParseTemplate(R"({"Early": {}, "Changing": {}, "Probe": {"word": "it"}})", "test");
    EXPECT_EQ(Instantiate(original->GetComponent<Probe>())->word, "it");
    EXPECT_TRUE(Instantiate(original->transform));
}

TEST_F(SceneTest, ADestroyedObjectStaysOutOfTheTree) {
    auto parent = CreateObject("Parent"), child = CreateObject("Child");
    Transform& gone = *child->transform;
    DestroyNow(child);
    EXPECT_THROW(gone.SetParent(parent->transform), Error);
    EXPECT_EQ(parent->transform->childCount(), 0);
}

TEST_F(SceneTest, ADestroyedChildThatIsStillHeldForgetsItsParent) {
    auto parent = CreateObject("Parent");
    auto child = CreateObject("Child", parent->transform)->transform;
    child->Follow(Transform::Physics);
    DestroyNow(std::exchange(parent, nullptr));
    RunFor(11);  // until the parent's memory is free
    EXPECT_EQ(child->parent().object(), nullptr);
    EXPECT_TRUE(Transform::TakeMoved(Transform::Physics).empty());
}
