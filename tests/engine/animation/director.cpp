#include "engine/animation/director.h"
#include "engine/animation/animator.h"
#include "engine/animation/camera-rig.h"
#include "engine/core/engine.h"
#include "engine/data/text.h"
#include "engine/device/sound.h"

#include <gmock/gmock.h>

using namespace engine;

namespace DirectorTests {

std::string told;
std::function<void(const std::string&, TimelineDirector&)> onTold;

struct Teller : ClipBehaviour {
    std::string say;
    bool frames = false;

    void Tell(const std::string& what) {
        told += what + " ";
        if (onTold) onTold(what, *director);
    }
    void GraphStart() override { Tell("start:" + say); }
    void ClipPlay(const FrameInfo&) override { Tell("+" + say); }
    void ProcessFrame(const FrameInfo&, const Ref<Object>&) override {
        if (frames) Tell(Format("{}@{}", say, time));
    }
    void ClipPause(const FrameInfo& info) override { Tell((info.played() ? "-" : "cut:") + say); }
    void GraphStop() override { Tell("stop:" + say); }
};
class TellerClip : public ClipOf<Teller> {};

struct Scales : TrackMixer {
    void ProcessFrame(const FrameInfo&, const Ref<Object>&) override { told = Format("{} {}", inputs[0]->weight(), inputs[1]->weight()); }
};
struct Walker : Component {
    int steps = 0;
    void Step() { ++steps; }
};
class TellerTrack : public TimelineTrack {
public:
    bool mixes = false;

    Class* clipType() const override { return &classOf<TellerClip>; }
    std::unique_ptr<TrackMixer> CreateMixer(TimelineDirector&) override { return mixes ? std::make_unique<Scales>() : nullptr; }
};

}
DESCRIBE(DirectorTests::Teller) { FIELDS(say, frames) }
DESCRIBE_CLIP(DirectorTests::TellerClip)
DESCRIBE(DirectorTests::Walker, Component) { METHODS(Step) }
DESCRIBE(DirectorTests::TellerTrack, TimelineTrack) { FIELDS(mixes) }

namespace DirectorTests {

// Four frames a second; the first of a play shows time 0.
class Director : public testing::Test {
protected:
    void SetUp() override {
        Start({.headless = true, .frameSeconds = 0.25});
        director = CreateObject("Stage")->AddComponent<TimelineDirector>();
    }
    void TearDown() override {
        onTold = nullptr;
        Stop();
    }
    static Ref<TimelineAsset> Timeline(const std::string& text) {
        return As<TimelineAsset>(MakeAsset(Replace(text, "TRACK", "\"DirectorTests.TellerTrack\""), classOf<TimelineAsset>, "test"));
    }
    void Play(const std::string& text) {
        director->asset(Timeline(text));
        director->Play();
        told.clear();
    }
    static std::string After(int frames) {
        while (frames--) Frame();
        return std::exchange(told, "");
    }

    Ref<TimelineDirector> director;
};

TEST_F(Director, PassesShortClipsInTimeOrderAndEndsByItself) {
    Play(R"({TRACK: {"clips": [{"say": "late", "start": 0.2, "duration": 0.01}, {"say": "last", "start": 0.5, "duration": 0}]},
             TRACK: {"clips": [{"say": "early", "start": 0.1, "duration": 0.01}, {"say": "long", "duration": 0.5, "timeScale": 2, "frames": true}]},
             TRACK: {"muted": true, "clips": [{"say": "never", "duration": 9}]}})");
    EXPECT_EQ(After(1), "+long long@0 ");
    EXPECT_EQ(After(1), "+early -early +late -late long@0.5 ");
    EXPECT_EQ(After(1), "-long +last -last stop:long stop:early stop:late stop:last ");
    EXPECT_FALSE(director->IsPlaying());
}

TEST_F(Director, EveryWayToEndReachesClipsThatNeverPlayed) {
    const std::function<void()> ends[] = {[&] { director->Stop(); }, [&] { director->asset(nullptr); }, [&] { director->enabled(false); },
                                          [&] {
                                              director->enabled(true);
                                              DestroyNow(director->object);
                                          }};
    for (auto& end : ends) {
        Play(R"({TRACK: {"clips": [{"say": "a"}, {"say": "b", "start": 5}]}})");
        After(2);
        end();
        EXPECT_EQ(After(2), "cut:a stop:a stop:b ");
    }
}

TEST_F(Director, AHookMayStopItOrBeginAnotherPlay) {
    const auto next = Timeline(R"({TRACK: {"clips": [{"say": "next"}]}})");
    onTold = [&](auto& what, auto& own) {
        if (what == "+a") own.Stop();
        if (what == "stop:a") {
            own.asset(next);
            own.Play();
        }
        if (what == "+next") throw Error("ends this hook alone");
    };
    Play(R"({TRACK: {"clips": [{"say": "a", "frames": true}, {"say": "b", "frames": true}]}})");
    EXPECT_EQ(After(1), "+a cut:a stop:a start:next stop:b ");
    EXPECT_EQ(After(5), "+next -next stop:next ");
}

TEST_F(Director, WhatAHookBeginsElsewhereShowsAtOnce) {
    const auto other = CreateObject("Other")->AddComponent<TimelineDirector>();
    other->asset(Timeline(R"({TRACK: {"clips": [{"say": "b"}]}})"));
    onTold = [&](auto& what, auto&) {
        if (what == "+a") other->Play();
    };
    Play(R"({TRACK: {"clips": [{"say": "a"}]}})");
    EXPECT_EQ(After(1), "+a start:b +b ");
}

TEST_F(Director, HoldsStandsPausesAndJumps) {
    director->wrapMode = TimelineDirector::WrapMode::Hold;
    Play(
        R"({TRACK: {"clips": [{"say": "a", "duration": 0.5, "frames": true}, {"say": "b", "start": 0.5, "duration": 0.4, "frames": true}]}})");
    director->graphSpeed = 0;
    EXPECT_EQ(After(2), "+a a@0 a@0 ");
    director->graphSpeed = 1;
    After(1);
    director->Pause();
    EXPECT_EQ(After(2), "cut:a ");
    director->Play();
    EXPECT_EQ(After(2), "+a a@0.25 -a +b b@0 ");
    After(2);
    EXPECT_EQ(After(1), "b@0.4 ");
    EXPECT_EQ(director->time(), director->duration());
    director->time(0.25);
    director->Evaluate();
    EXPECT_EQ(After(0), "cut:b +a a@0.25 ");
}

TEST_F(Director, MixersWeighClipsThatOverlap) {
    Play(R"({TRACK: {"mixes": true, "clips": [{"duration": 1.25}, {"start": 0.25, "duration": 2}]}})");
    EXPECT_EQ(After(1), "1 0");
    EXPECT_EQ(After(2), "0.75 0.25");
    EXPECT_EQ(After(4), "0 1");
}

TEST_F(Director, AClipThatLoopsFiresItsEventsInEachRound) {
    const auto hero = Instantiate(ParseTemplate(R"({"Animator": {}, "DirectorTests.Walker": {}, "TimelineDirector": {"playOnAwake": true,
        "references": {"Hero": "@"}, "asset": {"AnimationTrack": {"name": "Hero", "clips": [
            {"duration": 2, "asset": {"length": 0.5, "loop": true, "events": [[0, "Step"], [0.3, "Step"]]}}]}}}})",
                                                "test"));
    After(12);
    EXPECT_EQ(hero->GetComponent<Walker>()->steps, 8);
    director = hero->GetComponent<TimelineDirector>();
    director->Play();
    After(2);  // at 0.25 s
    director->time(0);
    After(2);
    EXPECT_EQ(hero->GetComponent<Walker>()->steps, 10);
}

TEST_F(Director, ShowsWhatThePassedClipsHaveLedTo) {
    const auto stage = Instantiate(ParseTemplate(R"({"TimelineDirector": {"references": {"Curtain": "@Curtain"}, "asset": {
        "AnimationTrack": {"name": "Curtain", "clips": [{"start": 1, "asset": {"curves": {"position": {"x": [[0, 1], [1, 5, 4, 4]]}}}},
                                                        {"start": 3, "asset": {"curves": {"position": {"x": [[0, 5], [1, 2, 3, 3]]}}}}]},
        "AudioTrack": {"name": "Curtain", "clips": [{"start": 2, "asset": "beep:440,2"}]}}},
        "children": [{"name": "Curtain", "Animator": {}, "AudioSource": {}}]})",
                                                 "test"));
    director = stage->GetComponent<TimelineDirector>();
    const auto curtain = stage->transform->Find("Curtain");
    auto sent = [&](double time, bool begins) {
        director->time(time);
        if (begins) director->Play();
        After(1);
        return curtain->position().x;
    };
    EXPECT_EQ(sent(2.5, true), 5);
    EXPECT_EQ(sent(0.5, false), 1);
    EXPECT_EQ(sent(2.25, false), 5);
    EXPECT_EQ(sent(9, false), 2);
    EXPECT_FALSE(curtain->GetComponent<AudioSource>()->isPlaying());
    EXPECT_EQ(sent(2.25, true), 5);
    EXPECT_EQ(sent(9, true), 2);  // though it plays
    sent(2.25, true);
    sent(0.5, false);
    director->Stop();
    EXPECT_EQ(curtain->position().x, 1);

    director->graphSpeed = 4;
    EXPECT_EQ(sent(2.25, true), 5);
    After(2);
    EXPECT_FALSE(director->IsPlaying() || curtain->GetComponent<AudioSource>()->isPlaying());
    director->graphSpeed = 40;  // past it in one frame
    director->Play();
    After(3);
    EXPECT_FALSE(director->IsPlaying() || curtain->GetComponent<AudioSource>()->isPlaying());
}

TEST_F(Director, DrivesWhatItsReferencesName) {
    const auto stage = Instantiate(ParseTemplate(R"({"name": "Stage", "AudioSource": {},
        "TimelineDirector": {"playOnAwake": true, "references": {"Hero": "@Hero", "Voice": "@", "Near": "@Near"}, "asset": {
            "AnimationTrack": {"name": "Hero", "clips": [{"asset": {"curves": {"position": {"x": [[0, 0], [1, 4]]}}}}]},
            "AudioTrack": {"name": "Voice", "clips": [{"start": 0.25, "duration": 1, "asset": "beep:440,2"}]},
            "CameraShotTrack": {"clips": [{"start": 0.25, "camera": "Near"}]}}},
        "children": [{"name": "Near", "active": false, "VirtualCamera": {}}, {"name": "Hero", "Animator": {"controller": {
            "states": {"idle": {"clip": {"curves": {"position": {"x": [[0, 9]]}}}}}}}}]})",
                                                 "test"));
    auto seen = [&] {
        return Format("{} {} {}", stage->transform->Find("Hero")->position().x, stage->GetComponent<AudioSource>()->isPlaying(),
                      stage->transform->Find("Near")->object->active());
    };
    After(3);
    EXPECT_EQ(seen(), "2 true true");
    director = stage->GetComponent<TimelineDirector>();
    director->Pause();
    After(1);
    EXPECT_EQ(seen(), "2 false true");
    director->Play();
    After(1);
    EXPECT_EQ(seen(), "2 true true");
    director->Stop();
    EXPECT_EQ(seen(), "4 false false");
    const auto hero = stage->transform->Find("Hero")->object;
    hero->GetComponent<Animator>()->enabled(false);
    hero->transform->position({});
    director->time(1.1);
    director->Play();
    After(1);
    EXPECT_EQ(seen(), "4 true true");
    After(1);  // the sound is longer than its clip
    EXPECT_EQ(seen(), "4 false false");
    director->SetBinding(director->asset()->tracks[0], hero);  // stands for its animator
    EXPECT_EQ(director->GetBinding(director->asset()->tracks[0]), Ref<Object>(hero->GetComponent<Animator>()));
}

}
