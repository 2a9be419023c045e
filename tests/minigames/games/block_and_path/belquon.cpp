// Whole roads to a win and a loss are in tests/touches/.
#include "minigames/games/block_and_path/belquon/Drawing.h"
#include "minigames/games/block_and_path/belquon/GameManager.h"
#include "minigames/games/block_and_path/belquon/Riders.h"
#include "tests/minigames/games/GameTest.h"

using namespace Belquon;

class BelquonTest : public GameTest {
protected:
    std::optional<tq::NativeHost> host;

    void SetUp() override {
        GameTest::SetUp();
        host.emplace("Belquon", 1);
        host->RunFor(0.5);
    }
    void TearDown() override {
        host.reset();
        GameTest::TearDown();
    }
    static GameManager& Game() { return *GameManager::Instance; }
};

TEST_F(BelquonTest, AStrokeThatTakesTheLastInkIsBuiltOnceAndLeavesTheSeatFree) {
    auto& nodes = Game().itemParent->ballList;
    const int before = nodes.count();
    DrawLineManager::Instance->inkNum = 100;
    host->Touches("0.6 drag world 0 1.07 3.9 to world 0 1.07 2.1 in 1");  // through the rider, and on without ink
    host->RunFor(3);
    const int balls = nodes.count() - before;
    EXPECT_GT(balls, 3);
    EXPECT_EQ(Game().isCreatBall, 0);
    for (int i = before; i < nodes.count(); ++i) {
        const auto at = nodes[i]->transform->position();
        EXPECT_GT(Vector3::Distance(at, {0, 1.07f, 3}), 0.25f);
        for (int k = before; k < i; ++k) EXPECT_GT(Vector3::Distance(at, nodes[k]->transform->position()), 0.1f);
    }
    host->Touches("4 drag world 0 0.3 3.9 to world 0 0.3 2.1 in 0.5");
    host->RunFor(1.5);
    EXPECT_EQ(nodes.count() - before, balls);
}

TEST_F(BelquonTest, ADrawnShieldStaysUp) {
    const std::pair<int, const char*> shields[] = {
        {1, "world 0 0.31 2.5 to world 0 0.31 1.6 to world 0 1.7 1.6"},
        {2, "world 0 0.31 2.2 to world 0 0.9 2.3 to world 0 0.9 1.5 to world 0 1.8 1.5"}};  // from the cannon
    for (auto& [level, shield] : shields) {
        host.emplace("Belquon", level);
        host->Touches(Format("0.6 drag world 0 0.31 3.8 to world 0 0.68 3 to {}\n+1 tap StartButton", shield));
        host->RunFor(6);
        EXPECT_GT(Game().itemParent->ballList.back()->transform->position().y, 1.3f) << shield;
    }
}

TEST_F(BelquonTest, WheelsDriveWhileTheyReachTheRiderThenTheLargestGroupDoes) {
    auto tie = [](Ref<BaseNode> a, Ref<BaseNode> b) {
        a->conList.Add(b);
        b->conList.Add(a);
    };
    auto ball = [] { return Ref<BaseNode>(Instantiate(Game().ballPrefab, Game().itemParent->transform)->GetComponent<BaseNode>()); };
    auto& wheels = Game().wheelsP;
    ASSERT_EQ(wheels.count(), 2);
    Ref<BaseNode> rider = Game().itemParent->rider, link = ball(), tail = ball();
    tie(wheels[0], link);
    tie(link, rider);
    tie(wheels[1], tail);
    Game().JudgeDeath(wheels);
    EXPECT_FALSE(wheels[0]->isDeath);
    EXPECT_TRUE(wheels[1]->isDeath);

    wheels[1]->isDeath = false;
    link->GetComponent<ItemBehaviour>()->Death();  // judges again: the second wheel still has its ball
    EXPECT_TRUE(wheels[0]->isDeath);
    EXPECT_FALSE(wheels[1]->isDeath);
}
