// What the frame, copies of templates and waiting routines cost, each beside the least that the same work can cost.
#include "bench/measure.h"
#include "engine/core/engine.h"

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
    Engine() {
        LogToOutput(false);
        Start({.headless = true, .storage = {}, .frameSeconds = 1 / 60.});
    }
    ~Engine() { Stop(); }
};

}
DESCRIBE(Idle, Component) {}
DESCRIBE(Soldier, Component) { FIELDS(health, speed, home, word, leader) }

static void FrameOver10000Components(benchmark::State& state) {
    Engine engine;
    std::vector<Component*> all;
    for (int i = 0; i < 10000; ++i) all.push_back(CreateObject("o")->AddComponent<Idle>().get());
    Frame();
    Compare(
        state, [] { Frame(); },
        [&] {
            for (auto* c : all) c->Update();
        });
}
BENCHMARK(FrameOver10000Components)->Iterations(300);  // at most 3

// 50 objects with 100 components.
static void CopyOfATemplate(benchmark::State& state) {
    Engine engine;
    auto fill = [](const Ref<Soldier>& s, int i, const Ref<SceneObject>& leader) {
        s->health = i;
        s->speed = 2;
        s->home = {1, 2, 3};
        s->word = "forward";
        s->leader = leader;
    };
    auto make = [&] {
        auto root = CreateObject("squad");
        for (int i = 0; i < 49; ++i) {
            auto o = CreateObject("man", root->transform);
            fill(o->AddComponent<Soldier>(), i, root);
            fill(o->AddComponent<Soldier>(), i, root);
        }
        fill(root->AddComponent<Soldier>(), 0, root);
        fill(root->AddComponent<Soldier>(), 1, root);
        return root;
    };
    auto original = make();
    auto clean = [](const Ref<SceneObject>& o) {
        DestroyNow(o);
        EmptyDeadObjects();
        Frame();
    };
    double copies = 1e9, made = 1e9;
    for (auto _ : state) {
        Ref<SceneObject> copy, byHand;
        copies = std::min(copies, TimeOf([&] { copy = Instantiate(original); }));
        made = std::min(made, TimeOf([&] { byHand = make(); }));
        clean(copy);
        clean(byHand);
    }
    Report(state, copies, made);
}
BENCHMARK(CopyOfATemplate)->Iterations(300);  // at most 5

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
            for (int i = 0; i < 200; ++i) waiting[stepping] = std::min(waiting[stepping], TimeOf(Frame));
        }
    Report(state, waiting[0], waiting[1]);
}
BENCHMARK(FrameOver10000Routines)->Iterations(1);  // waiting beside stepping: at most 0.05
