#include "engine/animation/solvers.h"
#include "engine/animation/full-body.h"
#include "engine/ui/tweenanimation.h"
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
    arm->transform->SetParent(CreateObject("mirror")->transform);
    arm->transform->parent()->localScale({1, -1, 1});
    Frame();
    EXPECT_LT(Vector3::Angle(arm->transform->TransformVector(Vector3::up), Vector3(1, 1, 5) - arm->transform->position()), 0.1f);
}

TEST_F(SolverTest, AimsOnlyAsFarAsItsWeightSays) {
    auto head = CreateObject("head");
    auto aim = head->AddComponent<AimSolver>();
    aim->position = Vector3::right;
    aim->weight = 0.3f;
    RunFor(2);
    EXPECT_NEAR(head->transform->eulerAngles().y, 27, 0.01);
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
    tween->ease = Ease::Linear;  // the same way again
    tween->Restart();
    Frame();
    EXPECT_NEAR(star->transform->localScale().x, 1.5f, 0.01f);
    tween->duration = 9;
    tween->Play();  // goes on as before
    run();
    EXPECT_EQ(star->transform->localScale(), Vector3::one * 2);
    tween->duration = 0.2f;
    tween->end = {3, 3, 3};
    tween->Restart();
    run();
    EXPECT_EQ(star->transform->localScale(), Vector3::one * 3);
    tween->end = {};
    tween->from = true;
    tween->Restart();
    Frame();
    tween->delay = 0.1f;  // changed on its way
    tween->Restart();
    run();
    EXPECT_EQ(star->transform->localScale(), Vector3::one * 3);
}

TEST_F(SolverTest, ATemplatesTweenGoesAllTheWayRound) {
    auto coin = Instantiate(ParseTemplate(
        R"({"turn": [-10, 0, 0], "TweenAnimation": {"kind": "LocalRotate", "end": [-10, 360, 0], "duration": 0.4, "ease": "Linear"}})",
        "test"));
    auto other = Instantiate(coin);
    other->transform->localRotation(Quaternion::Euler(20, 0, 0));  // lies on a slope
    RunFor(0.1);
    EXPECT_LT(Quaternion::Angle(coin->transform->localRotation(), Quaternion::Euler(-10, 90, 0)), 0.1);
    EXPECT_LT(Quaternion::Angle(other->transform->localRotation(), Quaternion::Euler(20, 90, 0)), 0.1);
}

TEST_F(SolverTest, ATweenIsSetAfterItWasAdded) {
    auto row = CreateObject("row");
    row->transform->localPosition({5, 0, 0});
    auto tween = row->AddComponent<TweenAnimation>();
    tween->kind = TweenKind::Scale;
    tween->from = true;  // from nothing
    Frame();
    EXPECT_LT(row->transform->localScale().x, 0.5f);
    RunFor(1.1);
    EXPECT_EQ(row->transform->localScale(), Vector3::one);
    EXPECT_EQ(row->transform->localPosition().x, 5);
}

TEST_F(SolverTest, ContentGivesAHeadItsPoint) {
    auto head = Instantiate(ParseTemplate(R"({"AimSolver": {"position": [3, 0, 0]}})", "test"))->transform;
    Frame();
    EXPECT_TRUE(head->forward() == Vector3::right);
}

TEST_F(SolverTest, ABodyFollowsItsHandAndReturns) {
    auto hips = CreateObject("hips")->transform;
    auto limb = [&](Vector3 at) {
        auto bone = hips;
        for (Vector3 step : {at, Vector3::down, Vector3::down}) (bone = CreateObject("bone", bone)->transform)->localPosition(step);
        return bone;
    };
    auto solver = hips->object->AddComponent<FullBodySolver>();
    solver->body = hips;
    solver->rightHand = limb({0, 2, 0});
    solver->leftFoot = limb({});
    EffectorKind kind;
    Vector3 offset, hand;
    solver->onPreUpdate.Add([&] { solver->AddPositionOffset(kind, offset); });
    solver->onPostUpdate.Add([&] { hand = solver->Bone(EffectorKind::RightHand)->position(); });
    struct Case {
        EffectorKind kind;
        Vector3 offset, hand, hips;
    };
    for (auto& c : {Case{EffectorKind::RightHand, {1, 1, 0}, {1, 1, 0}, {}},
                    {EffectorKind::RightHand, {3, 2, 0}, {3, 2, 0}, {1, 0, 0}},
                    {EffectorKind::Body, {0, -0.5f, 0}, {}, {0, -0.5f, 0}},
                    {EffectorKind::Body, {}, {}, {}}}) {
        kind = c.kind;
        offset = c.offset;
        RunFor(0.5);
        EXPECT_LT(Vector3::Distance(hand, c.hand), 0.01f);
        EXPECT_LT(Vector3::Distance(hips->position(), c.hips), 0.01f);
        if (c.hips.x == 0) {
            EXPECT_LT(Vector3::Distance(solver->leftFoot->position(), {0, -2, 0}), 0.01f);
        }
    }
}
