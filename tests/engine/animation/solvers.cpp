#include "engine/animation/solvers.h"
#include "engine/animation/tweenanimation.h"
#include "engine/core/engine.h"
#include <gmock/gmock.h>

using namespace engine;

struct SolverTest : testing::Test {
    void SetUp() override {
        LogToOutput(false);
        Start({.headless = true, .storage = {}, .frameSeconds = 0.1});
    }
    void TearDown() override { Stop(); }
};

TEST_F(SolverTest, AimsAnAxisAtAPoint) {
    auto arm = CreateObject("arm");
    arm->transform->position({1, 1, 0});
    auto aim = arm->AddComponent<AimSolver>();
    aim->axis = Vector3::up;
    Frame();
    EXPECT_TRUE(arm->transform->up() == Vector3::up);
    aim->position = Vector3(1, 1, 5);
    Frame();
    EXPECT_TRUE(arm->transform->up() == Vector3::forward);
}

TEST_F(SolverTest, BendsALimbToItsGoal) {
    auto upper = CreateObject("upper")->transform, lower = CreateObject("lower", upper)->transform,
         end = CreateObject("end", lower)->transform;
    lower->localPosition({0, 0, 2});
    end->localPosition({0, 0, 1});
    for (Vector3 goal : {Vector3(0, 2, 1), Vector3(-1, 0.5f, 1), Vector3(2, -1, -1)}) {
        SolveLimb(upper, lower, end, goal, {0, 10, 0});
        EXPECT_NEAR(Vector3::Distance(end->position(), goal), 0, 1e-3f);
        EXPECT_NEAR(Vector3::Distance(end->position(), lower->position()), 1, 1e-4f);
    }
    SolveLimb(upper, lower, end, {0, 0, 9}, {0, 10, 0});  // too far: straight towards it
    EXPECT_NEAR(Vector3::Distance(end->position(), {0, 0, 3}), 0, 0.05f);
}

TEST_F(SolverTest, TemplatesHoldTweens) {
    auto star = Instantiate(ParseTemplate(
        R"({"name": "star", "TweenAnimation": {"kind": "Scale", "end": [2, 2, 2], "duration": 0.2, "autoPlay": false}})", "test"));
    auto tween = star->GetComponent<TweenAnimation>();
    int ended = 0;
    tween->onComplete.Add([&] { ++ended; });
    auto run = [&] {
        for (int i = 0; i < 3; ++i) Frame();
    };
    run();
    EXPECT_EQ(star->transform->localScale(), Vector3::one);
    tween->Play();
    run();
    EXPECT_EQ(star->transform->localScale(), Vector3::one * 2);
    tween->Restart();
    run();
    EXPECT_EQ(ended, 2);
}
