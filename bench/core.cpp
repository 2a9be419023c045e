// What the frame, copies of templates and waiting routines cost, each beside the least that the same work can cost.
#include "engine/core/engine.h"
#include <benchmark/benchmark.h>
#include <chrono>

using namespace engine;

namespace {

struct Idle : Component {
    void Update() override {}
};
struct Soldier : Component {
    int health = 0;
    float speed = 0;
    Vector3 home;
    std::string word;
    Ref<SceneObject> leader;
};

struct Engine {
    Engine() { LogToOutput(false), Start({.headless = true, .storage = {}, .frameSeconds = 1 / 60.}); }
    ~Engine() { Stop(); }
};

// The least time of many rounds, in microseconds: both sides in turn, as machines are noisy.
template<class A, class B> void Compare(benchmark::State& state, const char* name, int rounds, A&& ours, B&& bare) {
    auto time = [](auto& f) {
        auto start = std::chrono::steady_clock::now();
        f();
        return std::chrono::duration<double, std::micro>(std::chrono::steady_clock::now() - start).count();
    };
    double least = 1e9, bound = 1e9;
    for (auto _ : state)
        for (int i = 0; i < rounds; ++i) least = std::min(least, time(ours)), bound = std::min(bound, time(bare));
    state.counters["ours, µs"] = least;
    state.counters[std::string(name) + ", µs"] = bound;
    state.counters["ratio"] = least / bound;
}

}
DESCRIBE(Idle, Component) {}
DESCRIBE(Soldier, Component) { FIELDS(health, speed, home, word, leader) }

static void FrameOver10000Components(benchmark::State& state) {
    Engine engine;
    std::vector<Component*> all;
    for (int i = 0; i < 10000; ++i) all.push_back(CreateObject("o")->AddComponent<Idle>().get());
    Frame();
    Compare(state, "virtual calls", 300, [] { Frame(); }, [&] { for (auto* c : all) c->Update(); });
}
BENCHMARK(FrameOver10000Components)->Iterations(1);

// 50 objects with 100 components.
static void CopyOfATemplate(benchmark::State& state) {
    Engine engine;
    auto fill = [](const Ref<Soldier>& s, int i, const Ref<SceneObject>& leader) {
        s->health = i, s->speed = 2, s->home = {1, 2, 3}, s->word = "forward", s->leader = leader;
    };
    auto make = [&] {
        auto root = CreateObject("squad");
        for (int i = 0; i < 49; ++i) {
            auto o = CreateObject("man", root->transform);
            fill(o->AddComponent<Soldier>(), i, root);
            fill(o->AddComponent<Soldier>(), i, root);
        }
        fill(root->AddComponent<Soldier>(), 0, root), fill(root->AddComponent<Soldier>(), 1, root);
        return root;
    };
    auto original = make();
    auto clean = [](const Ref<SceneObject>& o) { DestroyNow(o), EmptyDeadObjects(), Frame(); };
    double copies = 1e9, made = 1e9;
    auto time = [](auto&& f) {
        auto start = std::chrono::steady_clock::now();
        auto o = f();
        return std::pair(std::chrono::duration<double, std::micro>(std::chrono::steady_clock::now() - start).count(), o);
    };
    for (auto _ : state)
        for (int i = 0; i < 300; ++i) {
            auto [copied, a] = time([&] { return Instantiate(original); });
            auto [by, b] = time(make);
            copies = std::min(copies, copied), made = std::min(made, by);
            clean(a), clean(b);
        }
    state.counters["copied, µs"] = copies;
    state.counters["by hand, µs"] = made;
    state.counters["ratio"] = copies / made;
}
BENCHMARK(CopyOfATemplate)->Iterations(1);

static Routine Patient(bool waits) {
    for (;;)
        if (waits) co_await Seconds(1e6);
        else co_await NextFrame();
}
static void FrameOver10000Routines(benchmark::State& state) {
    double waiting[2] = {1e9, 1e9};
    for (auto _ : state)
        for (int stepping : {0, 1}) {
            Engine engine;
            auto owner = CreateObject("o")->AddComponent<Idle>();
            for (int i = 0; i < 10000; ++i) owner->StartRoutine(Patient(!stepping));
            for (int i = 0; i < 200; ++i) {
                auto start = std::chrono::steady_clock::now();
                Frame();
                waiting[stepping] = std::min(waiting[stepping], std::chrono::duration<double, std::micro>(std::chrono::steady_clock::now() - start).count());
            }
        }
    state.counters["waiting, µs"] = waiting[0];
    state.counters["stepping, µs"] = waiting[1];
    state.counters["ratio"] = waiting[0] / waiting[1];
}
BENCHMARK(FrameOver10000Routines)->Iterations(1);
