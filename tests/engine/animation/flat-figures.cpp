#include "engine/animation/2d/armature.h"
#include "engine/animation/2d/skeleton.h"
#include "engine/core/engine.h"
#include "engine/draw/sorting-group.h"
#include "engine/draw/sprite.h"
#include <gmock/gmock.h>

using namespace engine;
using testing::ElementsAre;

struct Shown : Component {
    int times = 0;
    void OnEnable() override { ++times; }
};
DESCRIBE(Shown, Component) {}

struct FlatFigureTest : testing::Test {
    std::vector<std::string> heard;

    void SetUp() override {
        LogToOutput(false);
        Start({.headless = true, .frameSeconds = 0.1});
    }
    void TearDown() override {
        Stop();
        EXPECT_THAT(LiveObjects(), testing::IsEmpty());
    }
    template<class T> static Ref<T> Figure() {
        auto text = Format(R"({"{}": {"animationName": "stand", "animations": {"stand": "bob", "down": "fall 0.4", "down_2": "down",
                "aim": {"length": 1, "events": [[0.5, "Half"]], "curves": {
                    "Body position": {"x": [[0, 0], [1, 4]]}, "mouth active": [[0, 0]]}}}},
            "children": [{"name": "Body", "at": [1, 0, 0], "SpriteRenderer": {"sortingOrder": 1}}, {"name": "mouth", "at": [2, 0, 0], "Shown": {}}]})",
                           classOf<T>.name);
        return Instantiate(ParseTemplate(text, "test"))->template GetComponent<T>();
    }
};

TEST_F(FlatFigureTest, AListenerHandsOverToTheNext) {
    auto armature = Figure<Armature>();
    Callback<void(std::string, ArmatureEvent)> first, second;
    auto note = [&](const ArmatureEvent& e) { heard.push_back(Format("{} at {}", e.animationName, Time::frameCount())); };
    first = [&](std::string, ArmatureEvent e) {
        note(e);
        armature->onComplete.Remove(first);
        armature->onComplete.Add(second);
        armature->FadeIn("down_2", 0.1f, 2);
    };
    second = [&](std::string, ArmatureEvent e) { note(e); };
    armature->onComplete.Add(first);
    armature->Play("down");
    RunFor(2);
    armature->Play("down", 0);
    RunFor(1);
    armature->Play("missing");
    RunFor(1);
    EXPECT_THAT(heard, ElementsAre("down at 4", "down_2 at 12", "missing at 31"));
}

TEST_F(FlatFigureTest, PosesHoldMirrorAndReturnToRest) {
    auto armature = Figure<Armature>();
    auto body = armature->transform->Find("Body");
    armature->StopAtFrame("aim", 12);
    armature->flipX = true;
    armature->sortingOrder = 10;
    RunFor(0.3);
    EXPECT_NEAR(body->position().x, -2, 1e-4);
    auto mouth = armature->transform->Find("mouth");
    EXPECT_EQ(mouth->position().x, 2);
    armature->StopAtFrame("aim", 12);
    EXPECT_FALSE(mouth->object->activeSelf());
    EXPECT_EQ(mouth->GetComponent<Shown>()->times, 1);  // not also for a moment as the same began anew

    auto twin = Instantiate(armature);
    armature->FadeIn("down", 0.2f);
    Frame();
    EXPECT_NEAR(body->position().x, -1.5, 1e-4);
    EXPECT_TRUE(mouth->object->activeSelf());
    mouth->object->SetActive(false);  // by the game
    for (auto* name : {"aim", "down"}) armature->Play(name);
    EXPECT_FALSE(mouth->object->activeSelf());
    RunFor(1);
    EXPECT_TRUE(body->up() == Vector3::right);
    auto twinBody = twin->transform->Find("Body");
    EXPECT_NEAR(twinBody->position().x, -1, 1e-4);
    EXPECT_TRUE(twin->transform->Find("mouth")->object->activeSelf());
    auto group = twin->object->AddComponent<SortingGroup>();
    twin->sortingOrder = 15;
    Frame();
    EXPECT_EQ(group->sortingOrder, 5);
    EXPECT_EQ(twinBody->GetComponent<Renderer>()->sortingOrder, 11);
}

TEST_F(FlatFigureTest, ASkeletonTellsOfEachEntry) {
    auto skeleton = Figure<SkeletonPlayer>();
    auto state = skeleton->state();
    for (auto [event, what] : {std::pair(&state->onStart, "start"),
                               {&state->onInterrupt, "interrupt"},
                               {&state->onEnd, "end"},
                               {&state->onDispose, "dispose"},
                               {&state->onComplete, "complete"}})
        event->Add([this, what](Ref<TrackEntry> entry) { heard.push_back(what + (" " + entry->animationName)); });
    state->onEvent.Add([this](Ref<TrackEntry>, ClipEvent e) { heard.push_back(e.function); });
    Frame();
    for (int i = 0; i < 16; ++i) {
        skeleton->animationName = "aim";
        skeleton->loop = true;
        Frame();
    }
    EXPECT_THAT(heard,
                ElementsAre("start stand", "interrupt stand", "start aim", "end stand", "dispose stand", "Half", "complete aim", "Half"));

    skeleton->GetComponent<MeshRenderer>()->enabled(false);
    Frame();
    EXPECT_FALSE(skeleton->GetComponentInChildren<SpriteRenderer>()->enabled());
}

TEST_F(FlatFigureTest, AnUnknownMotionIsRefused) {
    for (auto* text : {R"({"a": "wobble"})", R"({"a": "bob fast"})"}) EXPECT_THROW(MakeAsset(text, classOf<AnimationSet>, "test"), Error);
}

TEST_F(FlatFigureTest, PicturesThatTakeTurnsLeaveNoGap) {
    auto armature = Instantiate(ParseTemplate(R"({"Armature": {"animationName": "run", "animations": {"run": {
            "length": 0.4, "loop": true, "curves": {"A active": [[0, 1], [0.2, 0]], "B active": [[0, 0], [0.2, 1], [0.4, 0]]}}}},
        "children": [{"name": "A"}, {"name": "B"}]})",
                                              "test"));
    for (int i = 0; i < 8; ++i) {
        Frame();
        EXPECT_NE(armature->transform->child(0)->object->activeSelf(), armature->transform->child(1)->object->activeSelf()) << i;
    }
}
