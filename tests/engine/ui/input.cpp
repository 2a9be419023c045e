#include "screen.h"

namespace engine {

struct StepCounter : Component {
    int steps = 0, stepDowns = 0, frameDowns = 0;
    void FixedUpdate() override {
        ++steps;
        stepDowns += Input::ButtonDown();
    }
    void Update() override { frameDowns += Input::ButtonDown(); }
};
DESCRIBE(StepCounter, Component) {}

TEST_F(UiTest, ATapIsSeenOnceByFramesAndOnceBySteps) {
    auto c = CreateObject("Counter")->AddComponent<StepCounter>();
    for (float step : {0.005f, 0.07f}) {  // several steps a frame, several frames a step
        Time::fixedStep(step);
        RunFor(0.2);
        c->stepDowns = c->frameDowns = 0;
        Input::FeedTouch(1, TouchPhase::Began, {5, 5});
        Input::FeedTouch(1, TouchPhase::Ended, {5, 5});  // down and up between two frames
        RunFor(0.2);
        EXPECT_EQ(c->stepDowns, 1) << step;
        EXPECT_EQ(c->frameDowns, 1) << step;
    }
}

TEST_F(UiTest, FingersKeepTheirNumbers) {
    Input::FeedTouch(70, TouchPhase::Began, {10, 10});
    Input::FeedTouch(80, TouchPhase::Began, {20, 20});
    Frame();
    Input::FeedTouch(70, TouchPhase::Ended, {11, 10});
    Frame();
    ASSERT_EQ(Input::touchCount(), 2);
    EXPECT_EQ(Input::GetTouch(0).phase, TouchPhase::Ended);
    Frame();
    ASSERT_EQ(Input::touchCount(), 1);
    EXPECT_EQ(Input::GetTouch(0).fingerId, 1);
    EXPECT_EQ(Input::GetTouch(0).phase, TouchPhase::Stationary);
    EXPECT_EQ(Input::pointerPosition(), Vector2(11, 10));  // the first finger's, kept after it left
    Input::FeedFocusLost();
    Frame();
    EXPECT_EQ(Input::GetTouch(0).phase, TouchPhase::Canceled);
    Frame();
    Input::multiTouch(false);
    Input::FeedTouch(1, TouchPhase::Began, {1, 1});
    Input::FeedTouch(2, TouchPhase::Began, {2, 2});
    Frame();
    EXPECT_EQ(Input::touchCount(), 1);
}

TEST_F(UiTest, TheMouseDragsAsAFingerDoes) {
    Input::FeedTouch(1, TouchPhase::Began, {10, 10});
    Input::FeedTouch(1, TouchPhase::Ended, {50, 10});
    Frame();
    Frame();
    const float byFinger = Input::Axis("Mouse X");
    ASSERT_GT(byFinger, 0);

    Input::FeedMouse({10, 10});
    Input::FeedButton(0, true);
    Input::FeedMouse({50, 10});
    Frame();
    EXPECT_TRUE(Input::ButtonDown());
    EXPECT_EQ(Input::pointerPosition(), Vector2(10, 10));  // where it was pressed
    Frame();
    EXPECT_EQ(Input::GetTouch(0).delta, Vector2(40, 0));
    EXPECT_EQ(Input::Axis("Mouse X"), byFinger);
}

TEST_F(UiTest, AFingerIsSeenWhereItWentBeforeItsLift) {
    for (float way : {5.f, 50.f}) {
        Finger(TouchPhase::Began, {0, 0});
        Input::FeedTouch(0, TouchPhase::Moved, Pixel({way, 0}));
        Finger(TouchPhase::Ended, {way, 0});
        EXPECT_EQ(Input::ButtonHeld(), way > 10);  // a tap may slip
        Frame();
    }
}

TEST_F(UiTest, AnEarlyPressIsHeardOnce) {
    auto frame = [](TouchPhase phase, Vector2 at) {
        Input::FeedTouch(1, phase, at);
        Frame();
    };
    frame(TouchPhase::Began, {10, 10});
    frame(TouchPhase::Moved, {30, 10});
    for (int listener = 0; listener < 2; ++listener) EXPECT_EQ(Input::HearPress(), Vector2(10, 10));
    frame(TouchPhase::Moved, {40, 10});
    EXPECT_FALSE(Input::HearPress());
    frame(TouchPhase::Ended, {40, 10});
    frame(TouchPhase::Began, {20, 20});
    frame(TouchPhase::Ended, {20, 20});
    EXPECT_FALSE(Input::HearPress());  // too late
}

TEST_F(UiTest, NothingStaysDownAfterTheFocusIsLost) {
    for (bool down : {true, false, true}) {  // all between two frames
        Input::FeedKey(Key::Space, down);
        Input::FeedButton(0, down);
    }
    Input::FeedFocusLost();
    Input::FeedKey(Key::A, true);  // the focus is back
    for (int i = 0; i < 5; ++i) Frame();
    EXPECT_FALSE(Input::KeyHeld(Key::Space) || Input::ButtonHeld());
    EXPECT_EQ(Input::touchCount(), 0);
    EXPECT_TRUE(Input::KeyHeld(Key::A));
}

}
