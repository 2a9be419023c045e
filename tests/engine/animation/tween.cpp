#include "engine/animation/tween.h"
#include "engine/core/engine.h"
#include "engine/draw/assets/material.h"
#include <gmock/gmock.h>

using namespace engine;
using testing::ElementsAre;

struct TweenTest : testing::Test {
    Ref<Transform> box;
    std::vector<std::string> heard;
    auto Say(const std::string& what) {
        return [this, what] { heard.push_back(what); };
    }

    void SetUp() override {
        LogToOutput(false);
        Start({.headless = true, .storage = {}, .frameSeconds = 0.1});
        box = CreateObject("box")->transform;
    }
    void TearDown() override {
        Stop();
        box = nullptr;
        EXPECT_THAT(LiveObjects(), testing::IsEmpty());
    }
    float x() const { return box->localPosition().x; }
    static void Frames(int n) {
        while (n--) Frame();
    }
};

TEST_F(TweenTest, MovesFromItsFirstPassAndEndsExactly) {
    auto t = Tweens::MoveX(box, 10, 1).SetEase(Ease::Linear).OnComplete(Say("complete"));
    Frame();
    EXPECT_FLOAT_EQ(x(), 1);
    Frames(8);
    EXPECT_TRUE(t.active());
    EXPECT_TRUE(heard.empty());
    Frame();
    EXPECT_EQ(x(), 10);
    EXPECT_FALSE(t.active());
    Frames(3);
    EXPECT_THAT(heard, ElementsAre("complete"));
}

TEST_F(TweenTest, EndsInTheFrameOfAnEqualWaitAndBeforeIt) {
    auto wait = [](TweenTest& t) -> Routine {
        co_await Seconds(0.3);
        Tweens::MoveX(t.box, 1, 0.5f).OnComplete(t.Say("tween"));
        co_await Seconds(0.5);
        t.heard.push_back("wait");
    };
    StartRoutine(wait(*this));
    Frames(7);
    EXPECT_TRUE(heard.empty());
    Frame();
    EXPECT_THAT(heard, ElementsAre("tween", "wait"));
}

TEST_F(TweenTest, EndsWithAnEqualWaitWhateverItsLength) {
    Time::Drive(1 / 60.);
    std::map<int, int> frames;
    auto wait = [](std::map<int, int>& frames, int i) -> Routine {
        co_await Seconds(float(i) * 0.05f);
        frames[i] -= Time::frameCount();
    };
    for (int i = 1; i <= 400; ++i) {
        Tweens::DelayedCall(float(i) * 0.05f, [&frames, i] { frames[i] += Time::frameCount(); });
        StartRoutine(wait(frames, i));
    }
    RunFor(21);
    EXPECT_EQ(frames.size(), 400u);
    for (auto& [i, apart] : frames) EXPECT_EQ(apart, 0) << float(i) * 0.05f;
}

TEST_F(TweenTest, KilledOnesNeverComplete) {
    auto t = Tweens::MoveX(box, 1, 0.3f).OnComplete(Say("complete")).OnKill(Say("kill"));
    Frame();
    t.Kill();
    t.Kill();
    float at = x();
    Frames(5);
    EXPECT_EQ(x(), at);
    EXPECT_THAT(heard, ElementsAre("kill"));

    // from inside a callback: itself, all others, and one made there goes on
    heard.clear();
    Tweens::MoveY(box, 1, 0.1f).OnComplete([&] {
        Tweens::KillAll();
        Tweens::DelayedCall(0.1f, Say("made"));
    });
    Tweens::DelayedCall(0.1f, Say("late"));
    Tweens::DelayedCall(0.2f, Say("later"));
    Frames(5);
    EXPECT_THAT(heard, ElementsAre("made"));
}

TEST_F(TweenTest, ACallbackMayAskForItsOwnEnd) {
    std::vector<std::function<void(const Tween&)>> ends = {[](auto& t) { t.Complete(); }, [](auto& t) { t.Kill(true); },
                                                           [&](auto&) { Tweens::KillTarget(box, true); }};
    for (auto& end : ends)
        for (bool kept : {false, true})
            for (bool step : {false, true}) {
                heard.clear();
                auto t = Tweens::LocalMoveX(box, 10, 0.3f).SetLoops(3).SetAutoKill(!kept).OnComplete(Say("complete"));
                auto ask = [&] {
                    if (x() > 4) end(t);
                };
                step ? t.OnStepComplete(ask) : t.OnUpdate(ask);
                Frames(12);
                EXPECT_THAT(heard, ElementsAre("complete"));
                EXPECT_EQ(x(), 10);
                Tweens::KillAll();
            }
    // one that begins anew isn't over
    auto again = Tweens::LocalMoveX(box, 1, 0.2f).SetAutoKill(false);
    again.OnStepComplete([&] {
        again.Restart();
        again.OnStepComplete(nullptr);
    });
    Frames(3);
    EXPECT_TRUE(again.active());
}

TEST_F(TweenTest, ReadsTheStartLate) {
    Tweens::Sequence().Append(Tweens::ScaleTo(box, 2, 0.2f)).Append(Tweens::ScaleTo(box, 1, 0.2f).SetEase(Ease::Linear));
    Frames(3);
    EXPECT_FLOAT_EQ(box->localScale().x, 1.5f);
    Tweens::MoveX(box, 1, 0.2f).SetDelay(0.2f).SetEase(Ease::Linear);
    box->localPosition({3, 0, 0});
    Frames(3);
    EXPECT_FLOAT_EQ(x(), 2);
}

TEST_F(TweenTest, AFractionGoesToAWholeEnd) {
    float value = 0;
    Tweens::Value([&] { return value; }, [&](float v) { value = v; }, 1, 1).SetEase(Ease::Linear);
    Frame();
    EXPECT_FLOAT_EQ(value, 0.1f);
}

TEST_F(TweenTest, WaitsWhereItComesFrom) {
    box->localPosition({3, 0, 0});
    Tweens::DelayedCall(0.1f,
                        [&] { Tweens::LocalMoveX(box, 1, 0.2f).SetFrom().SetDelay(0.2f).SetEase(Ease::Linear).OnStart(Say("start")); });
    for (auto [at, starts] : {std::pair(1.f, 0u), {1, 0}, {1, 1}, {2, 1}, {3, 1}}) {
        Frame();
        EXPECT_FLOAT_EQ(x(), at);
        EXPECT_EQ(heard.size(), starts);
    }
    for (bool kills : {true, true, false, false}) {  // begun anew while it waits
        Tweens::DelayedCall(0.1f, [&] {
            if (kills) Tweens::KillTarget(box);
            Tweens::LocalMoveX(box, 1, 0.2f).SetFrom().SetDelay(0.2f);
        });
        Frame();
        EXPECT_EQ(x(), 1);
    }
    Tweens::DelayedCall(0.1f, [&] { EXPECT_EQ(x(), 1); });  // for the rules, too
    EXPECT_EQ(Instantiate(box->object)->transform->localPosition().x, 3);
    Frame();
    EXPECT_EQ(x(), 1);
    Frames(4);
    EXPECT_EQ(x(), 3);
    auto again = Tweens::LocalMoveX(box, 1, 0.1f).SetFrom().SetAutoKill(false);
    Frame();
    again.Rewind();
    EXPECT_EQ(Instantiate(box->object)->transform->localPosition().x, 3);
    EXPECT_EQ(x(), 1);
}

TEST_F(TweenTest, EachRoundWaitsAnew) {
    Tweens::Sequence().Append(Tweens::MoveX(box, 1, 0).SetDelay(0.3f)).SetLoops(2);
    for (float at : {0, 0, 1, 0, 0, 1}) {
        Frame();
        EXPECT_EQ(x(), at);
    }
}

TEST_F(TweenTest, Loops) {
    struct {
        LoopKind kind;
        int loops;
        float after3, end;
    } cases[] = {// 2 frames a loop
                 {LoopKind::Restart, 2, 0.5f, 1},
                 {LoopKind::Yoyo, 2, 0.5f, 0},
                 {LoopKind::Yoyo, 3, 0.5f, 1},
                 {LoopKind::Incremental, 3, 1.5f, 3}};
    for (auto& c : cases) {
        heard.clear();
        box->localPosition({});
        Tweens::LocalMoveX(box, 1, 0.2f).SetEase(Ease::Linear).SetLoops(c.loops, c.kind).OnStepComplete(Say("step")).OnComplete(Say("end"));
        Frames(3);
        EXPECT_NEAR(x(), c.after3, 1e-5f) << int(c.kind);
        Frames(6);
        EXPECT_NEAR(x(), c.end, 1e-5f) << int(c.kind);
        EXPECT_EQ(heard.size(), size_t(c.loops) + 1);
    }
    // a frame longer than several loops takes all of them
    box->localPosition({});
    auto endless = Tweens::LocalMoveX(box, 1, 0.04f).SetEase(Ease::Linear).SetLoops(-1, LoopKind::Incremental);
    Frame();
    EXPECT_NEAR(x(), 2.5f, 1e-4f);
    EXPECT_TRUE(endless.active());
}

TEST_F(TweenTest, TheYoungerOfTwoShows) {
    Tweens::ScaleTo(box, 0, 0.2f);
    Tweens::ScaleTo(box, 2, 0.5f);
    Frames(6);
    EXPECT_EQ(box->localScale().x, 2);
}

TEST_F(TweenTest, SequencesRunInOrderOfTime) {
    auto make = [&] {
        return Tweens::Sequence()
            .Append(Tweens::MoveX(box, 1, 0.02f).OnComplete(Say("a")))
            .AppendCallback(Say("b"))
            .AppendInterval(0.02f)
            .AppendCallback(Say("c"))
            .Append(Tweens::MoveX(box, 2, 0.02f).OnComplete(Say("d")))
            .OnComplete(Say("end"));
    };
    make();
    Frame();
    EXPECT_THAT(heard, ElementsAre("a", "b", "c", "d", "end"));
    EXPECT_EQ(x(), 2);

    heard.clear();
    make().SetLoops(2);
    Frames(2);
    EXPECT_THAT(heard, ElementsAre("a", "b", "c", "d", "a", "b", "c", "d", "end"));

    // completing jumps to the end; the calls on the way never run
    heard.clear();
    auto s = Tweens::Sequence().Append(Tweens::MoveX(box, 5, 0.3f).OnComplete(Say("a"))).AppendCallback(Say("b")).OnComplete(Say("end"));
    Frame();
    s.Complete();
    Frames(5);
    EXPECT_THAT(heard, ElementsAre("a", "end"));
    EXPECT_EQ(x(), 5);
    auto endless = Tweens::ScaleTo(box, 2, 0.1f).SetLoops(-1);
    Tweens::Sequence().Append(Tweens::MoveX(box, 6, 0.3f)).Append(endless);
    Tweens::KillTarget(box, true);
    EXPECT_EQ(x(), 6);
    EXPECT_FALSE(endless);

    // kept for another time; a tween for an ended one runs on its own; an empty one is fine
    heard.clear();
    auto kept = make();
    kept.SetAutoKill(false).Pause();
    Frames(2);
    EXPECT_TRUE(heard.empty());
    kept.Play();
    Frame();
    kept.Restart();
    Frame();
    EXPECT_EQ(heard.size(), 10u);
    auto ended = Tweens::Sequence().OnComplete(Say("empty"));
    Frames(2);
    static_cast<const TweenSequence&>(TweenSequence()).Append(Tweens::MoveY(box, 7, 0.1f));
    Frames(2);
    EXPECT_EQ(heard.back(), "empty");
    EXPECT_EQ(box->localPosition().y, 7);
}

TEST_F(TweenTest, ASequenceWithinAnotherSwingsBack) {
    auto inner = Tweens::Sequence().Append(Tweens::MoveX(box, 10, 0.4f).SetEase(Ease::Linear)).AppendCallback(Say("there"));
    Tweens::Sequence().Append(inner).SetLoops(-1, LoopKind::Yoyo);
    for (float at : {5.f, 10.f, 5.f, 0.f, 5.f, 10.f, 5.f}) {
        Frames(2);
        EXPECT_NEAR(x(), at, 1e-4f);
    }
    EXPECT_EQ(heard.size(), 4u);  // passed both ways
}

TEST_F(TweenTest, AKeptSequenceCanBeCompletedAndPlayedAgain) {
    auto s = Tweens::Sequence()
                 .Append(Tweens::MoveX(box, 1, 0.2f).SetEase(Ease::Linear))
                 .Append(Tweens::MoveX(box, 5, 0.2f).SetEase(Ease::Linear))
                 .SetAutoKill(false)
                 .OnComplete(Say("end"));
    Frame();
    s.Complete();
    EXPECT_EQ(x(), 5);
    s.Restart();
    Frames(3);
    EXPECT_FLOAT_EQ(x(), 3);
    Frames(2);
    EXPECT_EQ(x(), 5);
    EXPECT_THAT(heard, ElementsAre("end", "end"));
}

TEST_F(TweenTest, TimesThatAreNoNumbersCountAsNone) {
    const float none = std::numeric_limits<float>::quiet_NaN();
    Tweens::Sequence()
        .AppendInterval(none)
        .AppendCallback(Say("a"))
        .AppendInterval(-1)
        .InsertCallback(none, Say("b"))
        .OnComplete(Say("end"));
    auto held = Tweens::MoveX(box, 1, 0.1f).SetLoops(-1);
    held.timeScale(Infinity);
    Tweens::MoveY(box, none, 0.1f).OnComplete(Say("stays"));
    Tweens::ShakePosition(box, 0.1f, {0, none, 0});
    Frames(2);
    EXPECT_THAT(heard, ElementsAre("a", "b", "end", "stays"));
    EXPECT_EQ(box->localPosition(), Vector3::zero);
}

TEST_F(TweenTest, AnObjectsTweensAreFoundWithinSequencesToo) {
    auto moves = [&] { return Tweens::IsTweening(box); };
    EXPECT_FALSE(moves());
    auto whole = Tweens::Sequence().Append(Tweens::Sequence().Append(Tweens::MoveX(box, 1, 1)));
    auto aimed = Tweens::DelayedCall(1, Say("never")).SetTarget(box);
    EXPECT_TRUE(moves());
    Tweens::PauseTarget(box);
    EXPECT_FALSE(whole.playing() || aimed.playing());
    Tweens::KillTarget(box);
    EXPECT_FALSE(whole || aimed || moves());
    Tweens::MoveX(box, 1, 1).SetTarget(CreateObject("other"));
    EXPECT_FALSE(moves());
}

TEST_F(TweenTest, EndsSilentlyWithItsTarget) {
    Tweens::MoveX(box, 1, 0.3f).OnComplete(Say("tween"));
    Tweens::Sequence().Append(Tweens::MoveX(box, 1, 0.3f)).SetTarget(box).OnComplete(Say("sequence"));
    Tweens::MoveY(box, 1, 0.3f).Pause();
    Tweens::DelayedCall(0.4f, Say("call"));
    Frame();
    DestroyNow(box->object);
    Frames(5);
    EXPECT_THAT(heard, ElementsAre("call"));
    EXPECT_EQ(Tweens::Count(), 0);
    EXPECT_FALSE(Tweens::MoveX(box, 1, 1));
    EXPECT_FALSE(Tweens::MoveX(nullptr, 1, 1));
}

TEST_F(TweenTest, AStepOfInfiniteSecondsHoldsUpOnlyItsSequence) {
    auto t = Tweens::Sequence().Append(Tweens::MoveX(box, 10, Infinity)).AppendCallback(Say("after"));
    Frames(3);
    EXPECT_TRUE(t.active() && heard.empty());
}

TEST_F(TweenTest, AnEndlessStepOutlivesItsSequence) {
    auto endless = Tweens::MoveX(box, 1, 0.1f).SetLoops(-1, LoopKind::Incremental);
    Tweens::Sequence().Append(endless).OnComplete(Say("end"));
    Frames(10);
    EXPECT_THAT(heard, ElementsAre("end"));
    EXPECT_GT(x(), 8);
}

TEST_F(TweenTest, MaterialsByTheNamesOfTheirValues) {
    auto material = New<Material>();
    material->SetFloat("_Glow", 2);
    Tweens::MaterialTo(material, "_Glow", 4, 0.2f).SetEase(Ease::Linear);
    Tweens::MaterialTo(material, "_Rim", Color(1, 0, 0, 1), 0.1f);
    Frame();
    Tweens::KillTarget(material);
    Frame();
    EXPECT_FLOAT_EQ(material->GetFloat("_Glow"), 3);
    EXPECT_EQ(material->GetColor("_Rim"), Color(1, 0, 0, 1));
}

TEST_F(TweenTest, TimeAndActivity) {
    Tweens::MoveX(box, 1, 0.2f);
    Tweens::MoveY(box, 1, 0.2f).SetUnscaled();
    box->object->SetActive(false);
    Time::timeScale(0);
    Frames(3);
    EXPECT_EQ(box->localPosition(), Vector3(0, 1, 0));
    Time::timeScale(1);
    Frames(3);
    EXPECT_EQ(x(), 1);
    // nothing to wait for: completes in the next pass, not inside the call
    Tweens::MoveX(box, 2, 0).OnComplete(Say("now"));
    EXPECT_TRUE(heard.empty());
    Frame();
    EXPECT_THAT(heard, ElementsAre("now"));
    EXPECT_EQ(x(), 2);
}

TEST_F(TweenTest, Turns) {
    box->localEulerAngles({0, 350, 0});
    Tweens::LocalRotateTo(box, Vector3(0, 10, 0), 0.2f).SetEase(Ease::Linear);
    Frame();
    EXPECT_NEAR(std::abs(DeltaAngle(0, box->localEulerAngles().y)), 0, 0.01f);
    Frame();
    box->localEulerAngles({});
    Tweens::LocalRotateTo(box, Vector3(0, 0, 720), 0.4f, TurnMode::FullTurns).SetEase(Ease::Linear);
    Frame();
    EXPECT_NEAR(box->localEulerAngles().z, 180, 0.01f);
    Frames(3);
    box->localEulerAngles({0, 90, 0});
    Tweens::LocalRotateTo(box, Vector3(90, 0, 0), 0.1f, TurnMode::LocalAdd);
    Frame();
    EXPECT_TRUE(box->forward() == Vector3::down);
}

TEST_F(TweenTest, PathsJumpsAndShakes) {
    std::vector<int> reached;
    Tweens::PathTo(box, {{0, 0, 0}, {3, 0, 0}, {3, 1, 0}}, 10, {.onWaypoint = [&](int i) { reached.push_back(i); }})
        .SetSpeedBased()
        .SetEase(Ease::Linear);
    Frames(2);
    EXPECT_TRUE(box->position() == Vector3(2, 0, 0));
    Frames(2);
    EXPECT_TRUE(box->position() == Vector3(3, 1, 0));
    EXPECT_THAT(reached, ElementsAre(0, 1, 2));

    Tweens::JumpTo(box, {5, 1, 0}, 2, 1, 0.4f);
    Frames(2);
    EXPECT_TRUE(box->position() == Vector3(4, 3, 0));
    Frames(2);
    Tweens::ShakePosition(box, 0.5f, Vector3::one);
    Frames(2);
    EXPECT_FALSE(box->position() == Vector3(5, 1, 0));
    EXPECT_LT(Vector3::Distance(box->position(), {5, 1, 0}), 2);
    Frames(4);
    EXPECT_EQ(box->position().x, 5);
}

TEST_F(TweenTest, ShakesAreLaidOverOtherMovesAndAddUp) {
    for (int i = 0; i < 6; ++i) {
        auto shake = Tweens::ShakePosition(box, 0.5f, {0, 1, 0});
        for (int k = 0; k < 3; ++k) {
            box->Translate({1, 0, 0});
            Frame();
        }
        if (i == 2) shake.Kill();
    }
    Frames(3);
    EXPECT_FLOAT_EQ(x(), 18);
    EXPECT_NEAR(box->localPosition().y, 0, 1e-5f);
}

TEST(EaseTest, CurvesBeginEndAndBend) {
    for (int i = 0; i <= int(Ease::InFlash); ++i) {
        EXPECT_NEAR(Eased(Ease(i), 0), 0, 1e-3f) << i;
        EXPECT_NEAR(Eased(Ease(i), 1), 1, 1e-3f) << i;
    }
    struct {
        Ease ease;
        float at, value;
    } cases[] = {{Ease::InSine, 0.5f, 0.292893f},    {Ease::OutQuad, 0.5f, 0.75f},       {Ease::InOutCubic, 0.25f, 0.0625f},
                 {Ease::InExpo, 0.5f, 0.03125f},     {Ease::OutCirc, 0.5f, 0.866025f},   {Ease::InBack, 0.5f, -0.087698f},
                 {Ease::OutBounce, 0.5f, 0.765625f}, {Ease::OutElastic, 0.5f, 1.015625f}};
    for (auto& c : cases) EXPECT_NEAR(Eased(c.ease, c.at), c.value, 1e-4f) << int(c.ease);
}

TEST_F(TweenTest, ASequenceOutlivesItsTargetsButNotItsLevel) {
    auto shrinkAndSay = [&](const char* what) {
        auto tile = CreateObject("tile");
        return Tweens::Sequence()
            .Append(Tweens::ScaleTo(tile->transform, 0.f, 0.2f))
            .AppendCallback([=] { Destroy(tile); })
            .AppendInterval(0.5f)
            .AppendCallback(Say(what));
    };
    shrinkAndSay("host").OnComplete(Say("complete"));
    auto beforeLevel = Settings::Save();
    shrinkAndSay("level");
    beforeLevel.Restore();
    Tweens::Sequence().Append(Tweens::MoveX(box, 1, 1)).SetLoops(-1);
    Destroy(box->object);
    Frames(10);
    EXPECT_THAT(heard, ElementsAre("host", "complete"));
    EXPECT_EQ(Tweens::Count(), 0);
}

TEST_F(TweenTest, TurnsJumpsAndPathsCanBeRelative) {
    box->position({5, 0, 0});
    Tweens::LocalRotateTo(box, Vector3(0, 360, 0), 1).SetRelative().SetEase(Ease::Linear);
    Tweens::JumpTo(box, {1, 0, 0}, 1, 1, 0.5f).SetRelative();
    Frames(5);
    EXPECT_NEAR(box->eulerAngles().y, 180, 0.1);
    EXPECT_FLOAT_EQ(x(), 6);
    Tweens::PathTo(box, {{1, 1, 0}, {2, 0, 0}}, 0.2f).SetRelative();
    Frames(2);
    EXPECT_FLOAT_EQ(x(), 8);
    Frames(4);  // the first turn is over
    box->eulerAngles({0, 90, 0});
    Tweens::RotateTo(box, Quaternion::Euler(0, 45, 0), 0.2f).SetRelative();
    Frames(3);
    EXPECT_NEAR(box->eulerAngles().y, 135, 0.1);
}

TEST_F(TweenTest, WhoGoesBackOnAPathFacesHisWayAndAClosedCurveHasNoCorner) {
    auto there = [&] { return Tweens::PathTo(box, {{5, 0, 0}}, 0.5f, {.lookAhead = 0}); };
    for (auto& back : {std::function([&] { there().SetLoops(2, LoopKind::Yoyo); }),
                       {[&] { Tweens::Sequence().Append(there()).SetLoops(2, LoopKind::Yoyo); }},
                       {[&] { there().SetFrom().SetDelay(0.5f); }}}) {
        back();
        Frames(7);
        EXPECT_TRUE(box->forward() == Vector3::left);
        Frames(3);
    }
    there().SetEase(Ease::OutBack);  // beyond the end, and back to it
    Frames(5);
    EXPECT_TRUE(box->forward() == Vector3::right);
    for (auto& points : {List<Vector3>{{0, 0, 9}, {9, 0, 9}, {9, 0, 0}}, {{}, {0, 0, 9}, {9, 0, 9}, {9, 0, 0}, {}}}) {
        box->position({});
        Tweens::PathTo(box, points, 20, {.kind = PathKind::CatmullRom, .closed = true, .lookAhead = 0.05f}).SetEase(Ease::Linear);
        Frame();
        const Vector3 first = box->forward();
        Frames(198);
        EXPECT_LT(Vector3::Angle(first, box->forward()), 10);
        Tweens::KillTarget(box);
    }
}

TEST_F(TweenTest, WaypointsAreToldInEveryLoop) {
    for (auto [kind, wanted] : {std::pair(LoopKind::Restart, "012012012"), {LoopKind::Yoyo, "01210012"}}) {
        std::string told;
        box->position({});
        Tweens::PathTo(box, {{1, 0, 0}, {2, 0, 0}, {3, 0, 0}}, 0.51f, {.onWaypoint = [&](int i) { told += std::to_string(i); }})
            .SetLoops(3, kind);
        Frames(20);
        EXPECT_EQ(told, wanted);
    }
}
