#include "engine/animation/animator.h"
#include "engine/animation/state-view.h"
#include "engine/core/engine.h"
#include "engine/data/json.h"
#include "engine/data/text.h"
#include "engine/draw/particles.h"
#include "engine/ui/graphic.h"
#include <gmock/gmock.h>

using namespace engine;
using testing::ElementsAre;

namespace {
std::vector<std::string> heard;
struct Listener : Component {
    void Plain() { heard.push_back("plain"); }
    void Worded(std::string text) { heard.push_back(text); }
    void Whole(ClipEvent e) { heard.push_back(e.clip->name() + " " + std::to_string(e.number)); }
};
struct Noting : StateBehaviour {
    void Enter(Ref<Animator>, const AnimatorState&, int) override { heard.push_back("enter"); }
    void Update(Ref<Animator>, const AnimatorState&, int) override { heard.push_back("update"); }
    void Exit(Ref<Animator>, const AnimatorState&, int) override { heard.push_back("exit"); }
};
struct Sliding : StateBehaviour {
    Curve way;
    int entries = 0;
    void Enter(Ref<Animator>, const AnimatorState&, int) override { ++entries; }
    void Update(Ref<Animator> a, const AnimatorState& s, int) override { a->transform->position({way.Evaluate(s.normalizedTime), 0, 0}); }
    void Exit(Ref<Animator>, const AnimatorState& s, int) override { heard.push_back(Format("{} {}", s.name, entries)); }
};
struct Reaching : Component {
    float weight = 1;
    void OnAnimatorIK(int) override {
        GetComponent<Animator>()->SetIKPosition(IKGoal::LeftHand, {1, 0, 0});
        GetComponent<Animator>()->SetIKPositionWeight(IKGoal::LeftHand, weight);
    }
};
struct Leaving : Component {
    void Leave() { GetComponent<Animator>()->Play("idle"); }
};
struct Hiding : StateBehaviour {
    bool atEntry = false, atExit = false;
    void Enter(Ref<Animator> a, const AnimatorState&, int) override {
        if (atEntry) a->object->SetActive(false);
    }
    void Exit(Ref<Animator> a, const AnimatorState&, int) override {
        if (atExit) a->object->SetActive(false);
    }
};
struct Reviving : Component {
    void OnDisable() override { GetComponent<Animator>()->enabled(true); }
};
struct Flashing : Component {
    void OnEnable() override { heard.push_back("flash"); }
};
struct Beginning : Component {
    void Awake() override {
        GetComponentInChildren<ParticleSystem>()->Play();
        GetComponentInChildren<Animation>()->Play("open");
    }
};
struct Fragile : Component {
    Ref<Transform> shown;
    float size() const { return 0; }
    void size(float v) { shown->localScale(Vector3::one * v); }
};
}
DESCRIBE(Hiding, StateBehaviour) { FIELDS(atEntry, atExit) }
DESCRIBE(Reviving, Component) {}
DESCRIBE(Beginning, Component) {}
DESCRIBE(Flashing, Component) {}
DESCRIBE(Fragile, Component) { PROPERTIES(size) }
DESCRIBE(Sliding, StateBehaviour) { FIELDS(way) }
DESCRIBE(Reaching, Component) {}
DESCRIBE(Leaving, Component) { METHODS(Leave) }
DESCRIBE(Listener, Component) { METHODS(Plain, Worded, Whole) }
DESCRIBE(Noting, StateBehaviour) {}

struct AnimatorTest : testing::Test {
    Ref<SceneObject> hero;
    Ref<Animator> animator;

    void SetUp() override {
        LogToOutput(false);
        Start({.headless = true, .storage = {}, .frameSeconds = 0.1});
        hero = CreateObject("hero");
        hero->AddComponent<Listener>();
        heard.clear();
    }
    void Play(const char* controller) {
        animator = hero->AddComponent<Animator>();
        animator->controller(AnimatorController::From(Json::Parse(controller), "test"));
    }
    void TearDown() override {
        Stop();
        hero = nullptr;
        animator = nullptr;
        EXPECT_THAT(LiveObjects(), testing::IsEmpty());
    }
    static void Frames(int n) {
        while (n--) Frame();
    }
    std::string now() { return animator->CurrentState().name; }
};

TEST_F(AnimatorTest, PlaysThroughAndIsSeenAtTheEnd) {
    Play(
        R"({"states": {"idle": {}, "jump": {"clip": {"length": 0.3, "events": [[0.3, "Plain"]]}, "next": "idle"}}, "any": {"Jump": "jump"}})");
    EXPECT_EQ(now(), "idle");
    EXPECT_EQ(animator->CurrentState().length, 1);
    animator->SetTrigger("Jump");
    Frame();
    EXPECT_EQ(now(), "jump");
    animator->Play("jump");  // goes on
    Frames(2);
    EXPECT_EQ(now(), "jump");
    EXPECT_GE(animator->CurrentState().normalizedTime, 1);
    EXPECT_THAT(heard, ElementsAre("plain"));
    Frame();
    EXPECT_EQ(now(), "idle");
    Frames(20);
    EXPECT_GT(animator->CurrentState().normalizedTime, 2);  // counts on
    EXPECT_THAT(heard, ElementsAre("plain"));
    EXPECT_FALSE(animator->GetBool("Jump"));
}

TEST_F(AnimatorTest, FiresEachEventOncePerPass) {
    Play(R"({"states": {"walk": {"clip": {"name": "walk", "length": 0.25, "loop": true,
             "events": [[0, "Worded", "start"], [0.1, "Whole", 7], [0.25, "Worded", "end"], [0.1, "Nobody"]]}}}})");
    Frames(1);
    EXPECT_THAT(heard, ElementsAre("start", "walk 7"));
    animator->speed = 0;
    Frames(3);
    EXPECT_EQ(heard.size(), 2u);
    animator->speed = 5;  // two runs a frame
    Frame();
    EXPECT_THAT(heard, ElementsAre("start", "walk 7", "end", "start", "walk 7", "end", "start", "walk 7"));
    heard.clear();
    animator->Clips()[0]->AddEvent({.time = 0.2f, .function = "Plain", .text = {}, .object = {}, .clip = {}});
    Frame();
    EXPECT_THAT(heard, ElementsAre("plain", "end", "start", "walk 7", "plain", "end", "start", "walk 7"));
}

TEST_F(AnimatorTest, AClipThatLoopsNeverStops) {
    Play(R"({"states": {"walk": {"clip": {"length": 1, "loop": true, "events": [[0, "Worded", "start"], [1, "Worded", "end"]]}}}})");
    animator->Play("walk", 0, 20000);
    for (float speed : {NAN, Infinity, 1.f}) {
        animator->speed = speed;
        Frame();
    }
    animator->Play("walk", 0, 20000);
    Time::timeScale(0.001f);
    Frames(100);
    EXPECT_NEAR(animator->CurrentState().normalizedTime, 20000.01, 0.002);
    Time::timeScale(1);
    heard.clear();
    animator->Play("walk", 0, 0.05f);
    animator->speed = -1;
    Frames(22);
    EXPECT_THAT(heard, ElementsAre("start", "end", "start", "end", "start", "end"));
}

TEST_F(AnimatorTest, GoesByConditions) {
    Play(R"({"parameters": {"Speed": 1},
             "states": {"idle": {"when": {"Speed > 2 & !Tired": "run", "Aim": {"to": "aim", "blend": 0.2}}},
                        "run": {"speed": 2, "clip": 0.4, "when": {"Speed < 2": "idle"}}, "aim": {"behaviours": ["Noting"]}}})");
    animator->SetBool("Tired", true);
    animator->SetFloat("Speed", 3);
    Frame();
    EXPECT_EQ(now(), "idle");
    animator->SetBool("Tired", false);
    Frame();
    EXPECT_EQ(now(), "run");
    EXPECT_FLOAT_EQ(animator->CurrentState().normalizedTime, 0.5f);
    animator->SetFloat("Speed", 0);
    animator->SetTrigger("Aim");
    Frame();
    EXPECT_EQ(now(), "idle");
    Frame();  // a fade: the old one is current until it is over
    EXPECT_EQ(now(), "idle");
    EXPECT_EQ(animator->NextState().name, "aim");
    animator->CrossFadeSeconds("aim", 0.2f);  // asked for every frame it still comes to an end
    Frame();
    EXPECT_EQ(now(), "aim");
    EXPECT_FALSE(animator->IsInTransition());
    hero->SetActive(false);  // left early, and shown again from the start
    EXPECT_EQ(heard.front(), "enter");
    EXPECT_EQ(heard.back(), "exit");
    animator->SetBool("Later", true);
    hero->SetActive(true);
    EXPECT_EQ(now(), "idle");
    EXPECT_TRUE(animator->GetBool("Later"));
    animator->Play("run", 0, 0.9f);
    animator->enabled(false);
    Frames(3);
    animator->enabled(true);
    EXPECT_FLOAT_EQ(animator->CurrentState().normalizedTime, 0.9f);
    animator->Play("nowhere");
    EXPECT_EQ(now(), "run");
    animator->Play(std::to_string(Animator::Hash("idle")));  // as a script's number comes
    EXPECT_EQ(now(), "idle");
}

TEST_F(AnimatorTest, PosesWhatItsCurvesName) {
    auto lamp = CreateObject("Lamp", hero->transform), page = CreateObject("Page", hero->transform);
    page->AddComponent<Image>();
    auto group = page->AddComponent<CanvasGroup>();
    Play(
        R"({"states": {"up": {"clip": {"length": 0.2, "curves": {"Lamp position": {"y": [[0, 0], [0.2, 2]]}, "Lamp active": [[0, 1], [0.2, 0]],
             "Lamp scale": [[0, 3]], "Lamp rotation": [[0, 90]],
             "speed": [[0, 1], [0.2, 1]], "Page alpha": [[0, 1], [0.2, 0]]}}}}})");
    Frame();
    animator->Advance(0.05f);
    EXPECT_TRUE(lamp->activeSelf());
    Frame();
    EXPECT_EQ(group->alpha, 0);
    EXPECT_EQ(lamp->transform->localPosition(), Vector3(0, 2, 0));
    EXPECT_EQ(lamp->transform->localScale(), Vector3::one * 3);
    EXPECT_EQ(lamp->transform->up(), Vector3::left);
    EXPECT_FALSE(lamp->activeSelf());
    auto written = Instantiate(ParseTemplate(R"({"name": "A", "Animator": {"speed": 2, "controller": {"states": {"only": {}}}}})", "test"));
    EXPECT_EQ(written->GetComponent<Animator>()->CurrentState().name, "only");
    for (auto* wrong : {R"({"next": "b"})", R"({"when": {"Speed != 0": "a"}})", R"({"when": {"!Speed > 0": "a"}})"})
        EXPECT_THROW(AnimatorController::From(Json::Parse(Format(R"({"states": {"a": {}}})", wrong), "file"), "file"), Error);
}

TEST_F(AnimatorTest, CurvesRunOnThroughTheirKeysAndNeverBeyondThem) {
    struct {
        const char* clip;
        float at, value;
    } cases[] = {
        {R"({"loop": true, "curves": {"speed": [[0, 0], [2, 360]]}})", 0.5f, 90},                 // a wheel turns evenly
        {R"({"loop": true, "curves": {"speed": [[0, -1], [1, 1], [2, -1]]}})", 0.25f, -0.6875f},  // a swing rests at both ends
        {R"({"curves": {"speed": [[0, 0], [1, 1]]}})", 0.25f, 0.15625f},                          // and so does a gesture
        {R"({"curves": {"speed": [[0, 0, 0, 1], [1, 1, 1], [2, 2], [3, 3, 1]]}})", 2.5f, 2.5f},   // unless a key says otherwise
        {R"({"curves": {"speed": [[0, 0], [0.1, 1], [2, 1], [3, 5]]}})", 1, 1},
    };
    for (auto& c : cases)
        EXPECT_FLOAT_EQ(AnimationClip::From(Json::Parse(c.clip, "clip"), "clip")->tracks[0].parts[0].Evaluate(c.at), c.value) << c.clip;
}

TEST_F(AnimatorTest, FadesFromPoseToPoseInAnyLayer) {
    Play(R"({"states": {"low": {"clip": {"curves": {"position": {"y": [[0, 0]]}}}}},
             "layers": [{"states": {"none": {}, "high": {"clip": {"curves": {"position": {"y": [[0, 4]]}}}}}}]})");
    animator->CrossFade("high", 0.4f);
    Frame();
    EXPECT_EQ(animator->NextState(1).name, "high");
    EXPECT_FLOAT_EQ(hero->transform->position().y, 1);
    Frames(3);
    EXPECT_FLOAT_EQ(hero->transform->position().y, 4);
    animator->CrossFadeSeconds("none", 0.4f);
    Frame();
    EXPECT_FLOAT_EQ(hero->transform->position().y, 3);
    animator->CrossFadeSeconds("high", 0.4f);  // back again on the way
    Frame();
    EXPECT_FLOAT_EQ(hero->transform->position().y, 3.25f);
}

TEST_F(AnimatorTest, WhatBothStatesSwitchIsSwitchedOnceInAFade) {
    auto gun = Instantiate(
        ParseTemplate(R"({"children": [{"name": "Flash", "active": false, "Flashing": {}}], "Animator": {"controller": {"states": {
        "idle": {"clip": {"curves": {"Flash active": [[0, 0]]}}}, "shoot": {"clip": {"curves": {"Flash active": [[0, 1]]}}}}}}})",
                      "test"));
    gun->GetComponent<Animator>()->CrossFadeSeconds("shoot", 0.5f);
    Frames(8);
    EXPECT_THAT(heard, ElementsAre("flash"));
}

TEST_F(AnimatorTest, ClipsByName) {
    auto make = [](const char* name, float length) {
        auto c = New<AnimationClip>();
        c->name(name);
        c->length = length;
        c->AddEvent({.time = length, .function = "Worded", .text = name, .object = {}, .clip = {}});
        return c;
    };
    auto player = hero->AddComponent<Animation>();
    player->clip = make("hit", 0.2f);
    player->clips = {make("fall", 0.3f)};
    player->AddClip(make("spare", 1), "spare");
    EXPECT_FALSE(player->Play("missing"));
    EXPECT_FALSE(player->IsPlaying("missing"));
    EXPECT_TRUE(player->Play());
    player->PlayQueued("fall");
    Frames(2);
    EXPECT_TRUE(player->IsPlaying("fall"));
    Frames(3);
    EXPECT_FALSE(player->IsPlaying());
    EXPECT_THAT(heard, ElementsAre("hit", "fall"));
    player->Play("hit");
    player->CrossFadeQueued("fall");
    player->Play("hit");  // drops what was queued
    Frames(5);
    EXPECT_THAT(heard, ElementsAre("hit", "fall", "hit"));
    EXPECT_EQ(player->Clip("fall").length, 0.3f);
    EXPECT_EQ(player->Clip("missing").length, 0);

    player->enabled(false);
    player->enabled(true);  // only its object starts it anew
    EXPECT_FALSE(player->IsPlaying());
    hero->SetActive(false);
    hero->SetActive(true);
    EXPECT_TRUE(player->IsPlaying("hit"));
    EXPECT_TRUE(Instantiate(player)->Play("spare"));
}

TEST_F(AnimatorTest, WhatAParentsAwakePlaysGoesOn) {
    auto door = Instantiate(ParseTemplate(R"({"Beginning": {}, "children": [{"ParticleSystem": {"playOnAwake": false},
        "Animation": {"clip": {"name": "idle"}, "clips": [{"name": "open"}]}}]})",
                                          "test"));
    Frame();
    EXPECT_TRUE(door->GetComponentInChildren<ParticleSystem>()->isPlaying());
    EXPECT_TRUE(door->GetComponentInChildren<Animation>()->IsPlaying("open"));
}

TEST_F(AnimatorTest, TheLastPoseIsSilentAndAHiddenPlayIsForgotten) {
    Play(R"({"states": {"idle": {}, "open": {"clip": {"length": 1, "events": [[1, "Plain"]]}}}})");
    animator->Play("open", 0, 1);
    Frames(2);
    EXPECT_THAT(heard, testing::IsEmpty());
    hero->SetActive(false);
    animator->Play("open");
    hero->SetActive(true);
    EXPECT_EQ(now(), "idle");
}

TEST_F(AnimatorTest, WhatIsAskedOfAHiddenObjectIsForgotten) {
    Play(R"({"states": {"idle": {}, "dance": {}}, "any": {"Spin": "dance"}})");
    auto clips = hero->AddComponent<Animation>();
    auto open = New<AnimationClip>();
    open->name("open");
    clips->clips = {open};
    animator->SetTrigger("Spin");
    for (int i = 0; i < 2; ++i) {
        hero->SetActive(false);
        animator->SetTrigger("Spin");
        EXPECT_FALSE(clips->Play("open") || clips->IsPlaying());
        hero->SetActive(true);
        Frames(3);
        EXPECT_EQ(now(), "idle");
    }

    for (bool hidden : {false, true, true}) {  // while both players are off
        animator->Play("dance");
        animator->enabled(false);
        clips->enabled(false);
        clips->Play("open");
        if (hidden) hero->SetActive(false);
        hero->SetActive(true);
        EXPECT_EQ(now(), hidden ? "idle" : "dance");
        animator->enabled(true);
        EXPECT_EQ(now(), hidden ? "idle" : "dance");
        EXPECT_EQ(clips->IsPlaying(), !hidden);
    }
}

TEST_F(AnimatorTest, EachStateAndAnimatorHasBehavioursOfItsOwn) {
    Play(R"({"states": {"idle": {}, "near": {"behaviours": {"Sliding": {"way": {"keys": [[0, 0], [1, 2]]}}}},
                                   "far": {"behaviours": [{"Sliding": {"way": {"keys": [[0, 0], [1, 10]]}}}]}}})");
    auto twin = Instantiate(hero)->GetComponent<Animator>();
    animator->Play("near");
    twin->Play("far");
    Frames(5);
    EXPECT_NEAR(animator->transform->position().x, 1, 1e-4);
    EXPECT_NEAR(twin->transform->position().x, 5, 1e-4);
    for (auto* state : {"far", "near", "idle"}) animator->Play(state);
    EXPECT_THAT(heard, ElementsAre("near 1", "far 1", "near 2"));
}

TEST_F(AnimatorTest, NoUpdateFollowsAnExit) {
    hero->AddComponent<Leaving>();
    Play(R"({"states": {"hit": {"clip": {"events": [[0.15, "Leave"]]}, "behaviours": ["Noting"]}, "idle": {}}})");
    Frames(3);
    EXPECT_THAT(heard, ElementsAre("enter", "update", "exit"));
}

TEST_F(AnimatorTest, ABehaviourMayHideItsObjectAtAnyTime) {
    const char* first =
        R"({"states": {"idle": {"clip": {"length": 0.1, "loop": true, "events": [[0.1, "Plain"]]}, "behaviours": {"Hiding": {"AT": true}}}}})";
    for (auto [at, steps] : {std::pair("atEntry", 0u), {"atExit", 3u}}) {
        heard.clear();
        auto one = CreateObject(at);
        one->AddComponent<Listener>();
        one->SetActive(false);
        auto player = one->AddComponent<Animator>();
        player->controller(AnimatorController::From(Json::Parse(Replace(first, "AT", at)), "test"));
        one->SetActive(true);
        Frames(3);
        player->controller(AnimatorController::From(Json::Parse(R"({"states": {"other": {}}})"), "test"));
        EXPECT_EQ(heard.size(), steps) << at;
        EXPECT_FALSE(one->active()) << at;
        EXPECT_EQ(player->CurrentState().name, "other") << at;
        DestroyNow(one);
        RunFor(11);  // its memory is gone by now
    }
}

TEST_F(AnimatorTest, NeitherADeadNorAFailingPlayerStopsTheOthers) {
    hero->AddComponent<Reviving>();
    Play(R"({"states": {"idle": {}}})");
    animator->enabled(false);
    DestroyNow(hero);
    animator = nullptr;

    hero = CreateObject("fragile");
    hero->AddComponent<Fragile>();
    Play(R"({"states": {"idle": {"clip": {"curves": {"size": [[0, 1]]}}}, "next": {}}})");
    animator->CrossFadeSeconds("next", 0.2f);
    Frames(3);
    EXPECT_EQ(now(), "next");
    animator->Play("idle");
    hero = CreateObject("behind");
    Play(R"({"states": {"idle": {"clip": {"curves": {"position": {"x": [[0, 3]]}}}}}})");
    std::string logged;
    int listener = AddLogListener([&](LogLevel, std::string_view text) { logged = text; });
    RunFor(11);
    RemoveLogListener(listener);
    EXPECT_EQ(hero->transform->position().x, 3);
    EXPECT_THAT(logged, testing::StartsWith("fragile: "));
}

TEST_F(AnimatorTest, AHandReachesAsFarAsItsWeightSays) {
    auto elbow = CreateObject("elbow", CreateObject("shoulder", hero->transform)->transform)->transform;
    auto hand = CreateObject("hand", elbow)->transform;
    elbow->localPosition({0, -1, 0});
    hand->localPosition({0, -1, 0});
    auto reaching = hero->AddComponent<Reaching>();
    Play(R"({"ikPass": true, "states": {"idle": {}}})");
    animator->leftHand = hand;
    for (float weight : {1.f, 0.5f, 0.f}) {
        reaching->weight = weight;
        Frames(3);
        EXPECT_LT(Vector3::Distance(hand->position(), Vector3::Lerp({0, -2, 0}, {1, 0, 0}, weight)), 0.01f) << weight;
    }
}

TEST_F(AnimatorTest, AViewFollowsAndSteersOneState) {
    Play(R"({"states": {"idle": {}, "run": {"clip": 2, "speed": 2}}})");
    auto view = AnimationStateView::Of(animator, "run");
    EXPECT_TRUE(view->isStopped() && view->speed() == 2);
    animator->Play("run");
    view->normalizedTime(0.5f);
    view->speed(0.5f);
    Frames(4);
    EXPECT_TRUE(view->isPlaying());
    EXPECT_NEAR(view->time(), 1.2, 1e-4);
}
