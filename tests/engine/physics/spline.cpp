#include "engine/animation/spline.h"
#include "engine/ui/tweenanimation.h"
#include "engine/core/engine.h"
#include "engine/physics/physics.h"
#include <gmock/gmock.h>

using namespace engine;

struct SplineTest : testing::Test {
    void SetUp() override { Start({.headless = true, .frameSeconds = 0.02}); }
    void TearDown() override { Stop(); }
    template<class T> static Ref<T> Make(const std::string& text) {
        return Instantiate(ParseTemplate(text, "test"))->GetComponentInChildren<T>();
    }
    static float Off(Vector3 a, Vector3 b) { return Vector3::Distance(a, b); }
};

TEST_F(SplineTest, AFollowerKeepsItsSpeedAndReportsTheEndOnce) {
    auto follower = Make<SplineFollower>(R"({"SplinePath": {"positions": [[0, 0, 0], [0, 0, 3], [10, 2, 20], [-5, 0, 30]]},
        "children": [{"SplineFollower": {"spline": "@..", "followSpeed": 5}}]})");
    auto spline = follower->spline;
    spline->transform->localScale(Vector3::one * (50 / spline->Length()));
    std::vector<float> ends;
    follower->onEndReached.Add([&] { ends.push_back(float(Time::gameTime())); });
    for (int i = 0; i < 490; ++i) {
        Vector3 before = follower->transform->position();
        Frame();
        ASSERT_NEAR(Off(follower->transform->position(), before), 0.1, 0.002);
    }
    RunFor(2);
    EXPECT_THAT(ends, testing::ElementsAre(testing::FloatNear(10, 0.03f)));
    EXPECT_LT(Off(follower->transform->position(), spline->GetPoints()[3].position), 1e-3);
}

TEST_F(SplineTest, AFollowerSetsOutWhenItsPathHasPoints) {
    auto follower = Make<SplineFollower>(R"({"SplinePath": {}, "children": [{"SplineFollower": {"spline": "@..", "followSpeed": 5}}]})");
    RunFor(1);
    follower->spline->positions({{0, 0, 0}, {0, 0, 20}});
    Frame();
    EXPECT_NEAR(follower->distance(), 0.1, 1e-3);
}

TEST_F(SplineTest, AClosedOneGoesRoundWithItsOffset) {
    auto follower = Make<SplineFollower>(R"({"at": [0, 5, 0],
        "SplinePath": {"splineType": "Linear", "isClosed": true, "positions": [[0, 0, 0], [0, 0, 4], [2, 0, 4], [2, 0, 0]]},
        "children": [{"SplineFollower": {"spline": "@..", "followSpeed": 2, "motion": {"offset": [0.5, 1]}}}]})");
    follower->onEndReached.Add([] { FAIL(); });
    EXPECT_NEAR(follower->spline->Length(0, follower->spline->PointPercent(2)), 6, 1e-4);
    follower->SetDistance(11);
    RunFor(3);
    EXPECT_LT(Off(follower->transform->position(), {1, 6, 3.5f}), 0.05);
    EXPECT_LT(Off(follower->transform->forward(), Vector3::right), 1e-3);
}

TEST_F(SplineTest, ChordalKnotsDontOvershootAndOddPointsDoNoHarm) {
    auto spline = Make<SplinePath>(R"({"SplinePath": {"positions": [[0, 0, 0], [0, 0, 30], [0, 0, 31], [0, 0, 60]]}})");
    EXPECT_GT(spline->Length(), 61);
    spline->knotParametrization(1);
    EXPECT_NEAR(spline->Length(), 60, 1e-3);
    for (auto points : {List<Vector3>{}, {{1, 0, 0}}, {{1, 0, 0}, {1, 0, 0}, {1, 0, 0}}}) {
        spline->positions(points);
        EXPECT_NEAR(spline->Length(), 0, 1e-4);
        EXPECT_NEAR(spline->Evaluate(spline->PercentAt(1)).forward.length(), 1, 1e-4);
    }
}

TEST_F(SplineTest, ItsMeshIsSolidAndFollowsThePoints) {
    auto spline = Make<SplinePath>(R"({"SplinePath": {"positions": [[0, 0, 0], [5, 0, 10], [0, 0, 20]]},
        "SplineMesh": {"scale": [2, 1, 1], "offset": [0, -0.5, 0]}, "MeshCollider": {}})");
    Frame();
    EXPECT_NEAR(Physics::Raycast({5.8f, 3, 10}, Vector3::down).distance, 3, 0.02);
    EXPECT_FALSE(Physics::Raycast({0, 3, 10}, Vector3::down));
    spline->positions({{0, 0, 0}, {0, 0, 20}});
    Frame();
    EXPECT_TRUE(Physics::Raycast({0, 3, 10.5f}, Vector3::down));
    EXPECT_FALSE(Physics::Raycast({0, -0.5f, 0.5f}, Vector3::forward)) << "lids between the pieces";
    spline->positions({{0, 0, 0}, {6, 0, 0}, {6, 0, 6}, {0, 0, 6}});
    spline->splineType(SplineType::Linear);
    spline->isClosed(true);
    Frame();
    EXPECT_TRUE(Physics::Raycast({-0.3f, 3, -0.3f}, Vector3::down)) << "a hole where it closes";
}

TEST_F(SplineTest, APathAnimationWaitsAndRunsAtItsSpeed) {
    auto path = Make<TweenAnimation>(R"({"TweenAnimation": {"kind": "Path", "points": [[0, 0, 4], [9, 0, 4]], "duration": 2,
        "speedBased": true, "ease": "Linear", "autoPlay": false}})");
    RunFor(1);
    path->Play();
    RunFor(1);
    path->tween.timeScale(3);
    RunFor(1);
    EXPECT_LT(Off(path->transform->position(), {4, 0, 4}), 0.15);
}
