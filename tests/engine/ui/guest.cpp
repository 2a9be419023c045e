#include "engine/animation/tween.h"
#include "engine/data/timers.h"
#include "engine/device/sound.h"
#include "engine/physics/physics.h"
#include "screen.h"
#include <gmock/gmock.h>
#include <thread>

namespace engine {

// A game that moves in every way there is, and writes down in each frame what it sees.
struct Player : Component {
    List<std::string> seen;
    int early = 0, late = 0, waits = 0, rings = 0, calls = 0;
    const double began = Time::playTime();
    Ref<RigidBody> falling;
    Ref<AudioSource> music;

    Routine EachFrame() {
        for (;; ++early) co_await NextFrame();
    }
    Routine EachFiftieth() {
        for (;; ++waits) co_await RealSeconds(0.05);
    }
    void Call() { ++calls; }
    void Start() override {
        StartRoutine(EachFrame());
        StartRoutine(EachFiftieth());
        CallEvery("Call", 0, 0.03f);
        Timers::Every(0.07, 0, [this] { ++rings; }, {.realTime = true, .owner = Ref<Object>(this)});
        Tweens::MoveX(transform, 100, 1).SetUnscaled();
        falling = object->AddComponent<RigidBody>();
        music = object->AddComponent<AudioSource>();
        music->clip(AudioClip::Beep("music", 440, 5));
        music->Play();
    }
    void Update() override {
        falling->AddForce({0, 1, 0});
        const Vector3 at = transform->position();
        const Vector2 finger = Input::pointerPosition();
        seen.push_back(Format("{:.3f} {:.3f} at {:.4f} {:.4f}, {} {} {} {} {}, sound {:.3f}, finger {} {} {} {}", Time::playTime() - began,
                              Time::gameTime(), at.x, at.y, early, late, waits, rings, calls, music->time(), finger.x, finger.y,
                              Input::touchCount(), Input::ButtonDown() + 2 * Input::ButtonUp()));
    }
    void LateUpdate() override { ++late; }
};
DESCRIBE(Player, Component) { METHODS(Call) }

struct OfApp : Component {
    int frames = 0;
    void Update() override { ++frames; }
};
DESCRIBE(OfApp, Component) {}

struct GuestRun : UiTest {
    void TestBody() override {}
    ~GuestRun() override { TearDown(); }
};

// What the game sees in 42 frames, with its thumb on the glass. If it is held in between, the thumb slips meanwhile.
static List<std::string> Seen(bool held, double ageOfApp = 0.02) {
    GuestRun run;
    const Vector2 button(-400, -800);
    auto pause = run.Make("Pause", button, {100, 100})->object->AddComponent<Button>();
    auto app = pause->object->AddComponent<OfApp>();
    pause->onClick.Add([] { Guest::Hold(!Guest::held()); });
    Time::Drive(ageOfApp);
    Frame();
    Time::Drive(0.02);
    Guest::Enter();
    auto game = CreateObject("Game")->AddComponent<Player>();
    run.Finger(TouchPhase::Began, {0, 100}, 1);
    for (int i = 0; i < 18; ++i) Frame();
    Vector2 slipped;
    if (held) {
        run.Finger(TouchPhase::Began, button, 2);
        run.Finger(TouchPhase::Ended, button, 2);
        const int frames = app->frames;
        auto ofBox = CreateObject("Box");
        Tweens::MoveX(ofBox->transform, 1, 0.5f).SetUnscaled();
        slipped = {30, -20};
        run.Finger(TouchPhase::Moved, Vector2(0, 100) + slipped, 1);
        run.Tap({200, 100});  // beside all buttons
        RunFor(1);
        EXPECT_EQ(ofBox->transform->position().x, 1);
        EXPECT_GT(app->frames, frames + 50);
        EXPECT_EQ(game->seen.count(), 20);
        run.Tap(button);
    } else {
        Frame();
        Frame();
    }
    run.Finger(TouchPhase::Moved, Vector2(10, 100) + slipped, 1);
    run.Finger(TouchPhase::Ended, Vector2(10, 100) + slipped, 1);
    for (int i = 0; i < 19; ++i) Frame();
    EXPECT_EQ(run.Errors(), 0);
    return game->seen;
}

TEST(Guest, DoesNotSeeThatItWasHeld) { EXPECT_EQ(Seen(true), Seen(false)); }
TEST(Guest, DoesNotSeeThatTheAppIsDaysOld) { EXPECT_EQ(Seen(false, 5 * 86400), Seen(false)); }

// Nor any finger on the app's buttons, whether it asks for events or reads the input.
TEST_F(UiTest, AFingerBelongsToTheSideThatItCameDownOn) {
    Make("Button", {0, 0}, {100, 100});
    Frame();
    Guest::Enter();
    Finger(TouchPhase::Began, {0, 0}, 1);
    Finger(TouchPhase::Moved, {300, 0}, 1);
    EXPECT_TRUE(Input::touchCount() == 0 && !Input::ButtonHeld() && !Input::AnyKeyDown());
    Finger(TouchPhase::Began, {300, 300}, 2);
    EXPECT_TRUE(Input::touchCount() == 1 && Input::ButtonDown());
    EXPECT_EQ(Input::GetTouch(0).fingerId, 0);
    Finger(TouchPhase::Moved, {0, 0}, 1);
    EXPECT_FALSE(IsPointerOverUI());  // the app's finger is
    Finger(TouchPhase::Ended, {300, 0}, 1);
    EXPECT_TRUE(Input::ButtonHeld());

    Guest::Hold(true);
    Frame();
    EXPECT_EQ(Input::touchCount(), 0);
    Finger(TouchPhase::Began, {0, 300}, 3);
    EXPECT_EQ(Input::touchCount(), 1);  // the app's
    Guest::Leave();
}

// A slingshot isn't let go by a pause: the next finger holds it, wherever it comes down.
TEST_F(UiTest, AFingerLiftedWhileTheGuestIsHeldRestsUntilTheNextCarriesOn) {
    auto releases = [](auto lift) {
        Guest::Hold(true);
        Frame();
        lift();
        Frame();
        Guest::Hold(false);
        Frame();
        return Input::ButtonUp() || !Input::ButtonHeld();
    };
    Guest::Enter();
    const auto settings = Settings::Save();
    int clicks = 0;
    Make("Again", {0, 300}, {100, 100})->object->AddComponent<Button>()->onClick.Add([&] { ++clicks; });
    Finger(TouchPhase::Began, {0, 0}, 1);
    Finger(TouchPhase::Moved, {100, 0}, 1);
    EXPECT_FALSE(releases([&] { Finger(TouchPhase::Ended, {50, 50}, 1); }));
    Finger(TouchPhase::Began, {-300, -300}, 2);
    EXPECT_FALSE(Input::ButtonDown());
    Finger(TouchPhase::Moved, {-280, -300}, 2);
    EXPECT_EQ(Input::pointerPosition(), Pixel({120, 0}));
    EXPECT_FALSE(releases([] { Input::FeedFocusLost(); }));
    Finger(TouchPhase::Began, {0, 0}, 1);
    Finger(TouchPhase::Ended, {0, 0}, 1);
    EXPECT_TRUE(Input::ButtonUp());

    Finger(TouchPhase::Began, {0, 0}, 1);
    EXPECT_FALSE(releases([&] { Finger(TouchPhase::Ended, {0, 0}, 1); }));
    Tap({0, 300});
    Frame();
    EXPECT_EQ(clicks, 1);

    Finger(TouchPhase::Began, {0, 0}, 1);
    EXPECT_FALSE(releases([&] { Finger(TouchPhase::Ended, {0, 0}, 1); }));
    Finger(TouchPhase::Began, {200, 0}, 2);
    settings.Restore();  // the game ends
    EXPECT_FALSE(Input::ButtonHeld() || Input::ButtonUp());
    Finger(TouchPhase::Moved, {250, 0}, 2);
    EXPECT_EQ(Input::touchCount(), 0);
    Guest::Leave();
}
TEST_F(UiTest, WhoComesBackMayHoldThePhoneFirstOrPlayWithFewerFingers) {
    const auto settings = Settings::Save();
    auto comesBack = [] {
        Guest::Hold(true);
        Input::FeedFocusLost();
        Frame();
        Guest::Hold(false);
        Frame();
    };
    Guest::Enter();
    for (bool several : {false, true}) {
        SCOPED_TRACE(several);
        Input::multiTouch(several);
        Finger(TouchPhase::Began, {0, 0}, 1);
        comesBack();
        Finger(TouchPhase::Began, {float(Screen::width) / 2 - 30, 0}, 2);
        Finger(TouchPhase::Began, {100, 0}, 3);
        EXPECT_TRUE(Input::ButtonHeld() && !Input::ButtonDown());
        Finger(TouchPhase::Moved, {120, 0}, 3);
        EXPECT_EQ(Input::pointerPosition(), Pixel({20, 0}));
        for (int finger : {3, 2}) Finger(TouchPhase::Ended, {120, 0}, finger);
        Frame();
        EXPECT_EQ(Input::touchCount(), 0);

        Finger(TouchPhase::Began, {0, 0}, 1);
        comesBack();
        Finger(TouchPhase::Began, {100, 0}, 2);
        Finger(TouchPhase::Moved, {float(Screen::width) / 2 - 30, 0}, 2);  // who plays gets there as well
        Finger(TouchPhase::Began, {0, 300}, 3);
        Finger(TouchPhase::Moved, {120, 0}, 2);
        EXPECT_EQ(Input::pointerPosition(), Pixel({20, 0}));
        for (int finger : {3, 2}) Finger(TouchPhase::Ended, {120, 0}, finger);
        Frame();
    }

    for (int finger : {1, 2}) Finger(TouchPhase::Began, {0, 200.f * float(finger)}, finger);
    comesBack();
    for (auto phase : {TouchPhase::Began, TouchPhase::Ended}) Finger(phase, {0, 200}, 1);
    Frame();
    Finger(TouchPhase::Began, {300, 0}, 1);
    EXPECT_TRUE(Input::ButtonDown());
    EXPECT_EQ(Input::pointerPosition(), Pixel({300, 0}));
    settings.Restore();
    Guest::Leave();
}

// What the rules of a game see of a slow phone: all their frames, and a finger that goes a part of its way in each.
struct Rules : Component {
    List<std::string> seen;
    void Update() override {
        const char* turn = Input::ButtonDown() ? " down" : Input::ButtonUp() ? " up" : "";
        seen.push_back(Format("{:.3f} s, at {:.1f}{}", Time::frameTime(), Input::pointerPosition().x, turn));
    }
};
DESCRIBE(Rules, Component) {}
static int drawn = 0;
static const AtStage countsPictures(Stage::Drawing, [] { ++drawn; });

TEST_F(UiTest, AGuestGetsAllItsFramesWhereAPictureTakesSeveral) {
    Time::Drive(0.06, 3);
    auto app = CreateObject("App")->AddComponent<OfApp>();
    Frame();
    EXPECT_EQ(app->frames, 1);
    Guest::Enter();
    auto rules = CreateObject("Game")->AddComponent<Rules>();
    drawn = 0;
    Input::FeedTouch(1, TouchPhase::Began, {110, 10});
    Input::FeedTouch(1, TouchPhase::Moved, {130, 10});
    Frame();
    for (float x : {160, 190, 160, 130}) Input::FeedTouch(1, TouchPhase::Moved, {x, 10});  // there and back
    Input::FeedTouch(1, TouchPhase::Ended, {130, 10});
    Frame();
    Frame();
    EXPECT_THAT(rules->seen, testing::ElementsAre("0.020 s, at 110.0 down", "0.020 s, at 120.0", "0.020 s, at 130.0", "0.020 s, at 170.0",
                                                  "0.020 s, at 170.0", "0.020 s, at 130.0", "0.020 s, at 130.0 up", "0.020 s, at 130.0",
                                                  "0.020 s, at 130.0"));
    EXPECT_EQ(drawn, 3);

    Time::Drive(0);  // by the wall clock
    Frame();
    const int frames = Time::frameCount();
    std::this_thread::sleep_for(std::chrono::milliseconds(100));
    Frame();
    EXPECT_EQ(Time::frameCount(), frames + 4);
    EXPECT_EQ(Time::frameTime(), 1 / 60.f);
    std::this_thread::sleep_for(std::chrono::milliseconds(17));
    Frame();
    EXPECT_GE(Time::frameCount(), frames + 6);  // one was left over
    Guest::Leave();
}

TEST_F(UiTest, APressWaitsUntilItIsSureThatTheGuestIsMeant) {
    auto next = Make("Next level", {0, 0}, {100, 100})->object->AddComponent<Button>();
    next->onClick.Add([&] {
        next->object->SetActive(false);
        Guest::Enter();
    });
    struct Press {
        const char* name;
        Vector2 at, to;
        float loads, stays;  // the guest, and the finger, in seconds
        std::optional<float> felt;
    };
    for (auto& p : {Press{"elsewhere", {0, 500}, {0, 500}, 0, 0.1f, 0},
                    {"a double tap", {30, -10}, {35, -10}, 0, 0.1f, {}},
                    {"beside the button, and stays", {30, -10}, {35, -10}, 0, 0.5f, 0.2f},
                    {"a stroke from the button", {30, -10}, {230, -10}, 0, 0.1f, 0.02f},
                    {"a tap that comes too early", {0, 500}, {0, 500}, 0.5f, 0.3f, {}},
                    {"a stroke that comes too early", {0, 500}, {300, 500}, 0.5f, 1, 0.5f}}) {
        SCOPED_TRACE(p.name);
        next->object->SetActive(true);
        Frame();
        const auto settings = Settings::Save();
        Tap({0, 0});
        const float began = Time::unscaledTime();
        Input::guestLoads = [&] { return Time::unscaledTime() < began + p.loads; };
        std::optional<float> felt;
        auto finger = [&](TouchPhase phase, Vector2 at) {
            Finger(phase, at);
            if (!Input::ButtonDown()) return;
            EXPECT_FALSE(felt);
            EXPECT_EQ(Input::pointerPosition(), Pixel(p.at));
            felt = Time::unscaledTime() - began;
        };
        finger(TouchPhase::Began, p.at);
        while (Time::unscaledTime() < began + p.stays) finger(TouchPhase::Moved, p.to);
        finger(TouchPhase::Ended, p.to);
        for (int i = 0; i < 3; ++i) finger(TouchPhase::Ended, p.to);
        EXPECT_NEAR(felt.value_or(-1), p.felt.value_or(-1), 0.05f);
        EXPECT_TRUE(!felt || Input::pointerPosition() == Pixel(p.to));
        EXPECT_FALSE(Input::ButtonHeld());

        RunFor(0.5);
        Finger(TouchPhase::Began, {30, -10});
        EXPECT_TRUE(Input::ButtonDown());
        Finger(TouchPhase::Ended, {30, -10});
        settings.Restore();
        Guest::Leave();
    }
}

TEST_F(UiTest, AThumbThatOnlyHoldsThePhoneGivesWayToTheNextFinger) {
    const float edge = float(Screen::width) / 2 - 30;
    for (auto [plays, several] : {std::pair{false, false}, {true, false}, {false, true}, {true, true}}) {
        SCOPED_TRACE(Format("plays: {}, a game for several fingers: {}", plays, several));
        const auto settings = Settings::Save();
        Guest::Enter();
        Input::multiTouch(several);
        Finger(TouchPhase::Began, {edge, 0}, 1);
        EXPECT_TRUE(Input::ButtonDown());  // who plays there is felt
        Finger(TouchPhase::Moved, {plays ? 0 : edge - 5, 20}, 1);
        Finger(TouchPhase::Began, {100, 300}, 2);
        EXPECT_EQ(Input::ButtonUp(), !plays);
        Frame();
        EXPECT_EQ(Input::ButtonDown(), !plays);
        EXPECT_EQ(Input::touchCount(), 1 + several);
        Finger(TouchPhase::Moved, {plays ? 0 : edge, 40}, 1);
        EXPECT_EQ(Input::pointerPosition(), Pixel(plays ? Vector2(0, 40) : Vector2(100, 300)));
        for (int finger : {1, 2}) Finger(TouchPhase::Ended, {100, 300}, finger);
        EXPECT_FALSE(Input::ButtonHeld());
        settings.Restore();
        Guest::Leave();
    }
}

TEST_F(UiTest, AThumbIsFeltForAFrameEvenIfAnotherFingerComesWithIt) {
    const auto settings = Settings::Save();
    Guest::Enter();
    Input::FeedTouch(1, TouchPhase::Began, {30, 900});
    Finger(TouchPhase::Began, {0, 300}, 2);
    EXPECT_TRUE(Input::ButtonDown() && Input::ButtonHeld());
    Frame();
    EXPECT_TRUE(Input::ButtonUp());
    Frame();
    EXPECT_TRUE(Input::ButtonDown());
    EXPECT_EQ(Input::pointerPosition(), Pixel({0, 300}));
    settings.Restore();
    Guest::Leave();
}

TEST_F(UiTest, ATapAtTheEdgeCountsEvenIfAnotherFingerFollowsAtOnce) {
    const auto settings = Settings::Save();
    Guest::Enter();
    Input::multiTouch(false);
    Input::FeedTouch(1, TouchPhase::Began, {30, 900});
    Frame();
    Input::FeedTouch(1, TouchPhase::Moved, {50, 900});
    Input::FeedTouch(1, TouchPhase::Ended, {50, 900});
    Input::FeedTouch(2, TouchPhase::Began, {800, 900});
    Frame();
    EXPECT_TRUE(Input::ButtonHeld());
    Frame();
    EXPECT_EQ(Input::GetTouch(0).phase, TouchPhase::Ended);
    Frame();
    EXPECT_TRUE(Input::ButtonDown());
    settings.Restore();
    Guest::Leave();
}

TEST_F(UiTest, PressesThatWaitedComeInTheirOrder) {
    const auto settings = Settings::Save();
    bool loads = true;
    Guest::Enter();
    Input::multiTouch(false);
    Input::guestLoads = [&] { return loads; };
    Finger(TouchPhase::Began, {200, 300}, 1);
    Finger(TouchPhase::Began, {-200, 300}, 2);
    loads = false;
    Frame();
    EXPECT_EQ(Input::pointerPosition(), Pixel({200, 300}));
    settings.Restore();
    Guest::Leave();
}

TEST_F(UiTest, ADoubleTapOnAButtonOfTheAppsCostsNobodyHisPressAtTheEdge) {
    Make("Pause", {0, 0}, {100, 100});
    Frame();
    const auto settings = Settings::Save();
    Guest::Enter();
    Input::multiTouch(false);
    Finger(TouchPhase::Began, {float(Screen::width) / 2 - 30, 300}, 1);
    for (float beside : {0.f, 60.f})
        for (auto phase : {TouchPhase::Began, TouchPhase::Ended}) Finger(phase, {beside, 0}, 2);
    RunFor(0.3);
    EXPECT_TRUE(Input::ButtonHeld());
    settings.Restore();
    Guest::Leave();
}

TEST_F(UiTest, WhatAGuestKeepsIsHeldOnItsNextVisitAndTheAppsServicesNever) {
    Guest::Enter();
    auto kept = CreateObject("Music")->AddComponent<OfApp>();
    Ref<OfApp> service;
    if (const Guest::Aside ofApp; true) service = CreateObject("Service")->AddComponent<OfApp>();
    Guest::Leave();
    Frame();
    Guest::Enter();
    auto game = CreateObject("Game")->AddComponent<Player>();
    Guest::Hold(true);
    Frame();
    EXPECT_TRUE(kept->frames == 1 && service->frames == 2);
    EXPECT_FALSE(game->falling);  // it hasn't started
    Guest::Leave();
}

}
