#include "engine/physics/navigation.h"
#include "engine/core/engine.h"
#include "engine/physics/physics.h"
#include <gmock/gmock.h>

using namespace engine;

struct NavigationTest : testing::Test {
    void SetUp() override {
        LogToOutput(false);
        Start({.headless = true, .storage = {}, .frameSeconds = 0.1});
        Box({0, -0.5f, 0}, {20, 1, 20});  // the floor, and a wall across it that is open at one end
        Box({-1, 1, 0}, {18, 2, 1});
    }
    void TearDown() override { Stop(); }
    static Ref<SceneObject> Box(Vector3 at, Vector3 size) {
        auto o = CreateObject("box");
        o->transform->position(at);
        o->transform->localScale(size);
        o->AddComponent<BoxCollider>();
        return o;
    }
};

TEST_F(NavigationTest, WalksRoundAWall) {
    List<Vector3> way;
    ASSERT_TRUE(Navigation::FindPath({0, 0, -5}, {0, 0, 5}, way));
    EXPECT_GT(way.size(), 1u);
    EXPECT_FALSE(Navigation::FindPath({0, 0, -5}, {0, 0, 50}, way));  // off the floor
    Vector3 nearest;
    EXPECT_TRUE(Navigation::SamplePosition({5, 0.4f, 5}, 1, nearest));
    EXPECT_NEAR(nearest.y, 0, 1e-3f);

    auto agent = CreateObject("walker")->AddComponent<NavAgent>();
    agent->transform->position({0, 0, -5});
    agent->speed = 5;
    agent->SetDestination({0, 0, 5});
    EXPECT_TRUE(agent->isOnNavMesh());
    float widest = 0;
    for (int i = 0; i < 80; ++i) {
        Frame();
        Vector3 p = agent->transform->position();
        widest = std::max(widest, p.x);
        EXPECT_FALSE(std::abs(p.z) < 0.5f && p.x < 8) << "through the wall";
        if (i == 10) agent->isStopped(true);
        if (i == 20) agent->isStopped(false);
    }
    EXPECT_LT(Vector3::Distance(agent->transform->position(), {0, 0, 5}), 0.1f);
    EXPECT_GT(widest, 8);

    Box({9, 1, 0}, {2, 2, 1});  // now nobody passes
    EXPECT_FALSE(agent->HasPathTo({0, 0, -5}));
}
