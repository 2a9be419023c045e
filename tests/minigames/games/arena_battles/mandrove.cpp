// Whole matches are in tests/touches/.
#include "minigames/games/arena_battles/mandrove/CameraBehaviour.h"
#include "minigames/games/arena_battles/mandrove/GameMgr.h"
#include "minigames/games/arena_battles/mandrove/UIPanel.h"
#include "tests/minigames/games/GameTest.h"

using namespace Mandrove;

class MandroveTest : public GameTest {
protected:
    static constexpr Vector3 Corner{-90, 0, -90};
    Ref<GameMgr> game;
    std::optional<tq::NativeHost> host;

    void Open(int level) {
        host.emplace("Mandrove", level);
        game = GameMgr::Instance();
        while (game->CurGameState != EGameState::Battle) host->Frame();
    }
    void TearDown() override {
        host.reset();
        game = nullptr;
        GameTest::TearDown();
    }
    // Leaves a leader alone in a corner with so many archers, all else away.
    void Alone(Ref<RobotBehaviour> robot, int archers, Vector3 place) {
        while (robot->mAllyList.count() < archers) robot->AddAlly(game->BuildAlly(robot->mPrefabName, place));
        robot->transform->position(place);
    }
    void ClearArena(int leadersToStay) {
        for (auto& [id, archer] : std::exchange(game->mEmptyAllyDict, {})) PrefabPoolManager::Instance->Recycle(archer);
        while (game->mEnemyList.count() > leadersToStay) {
            auto robot = game->mEnemyList.Last();
            game->RemoveRobot(robot);
            DestroyNow(robot->object);
        }
        for (auto& robot : game->mEnemyList) robot->GetComponent<EnemyBehaviour>()->enabled(false);
    }
};

TEST_F(MandroveTest, LeadersOfTheComputerGatherFightAndWinAMatchThatNobodyTouches) {
    Open(2);
    game->mPlayerRobot->transform->position(Corner);  // where it meets nobody for a while
    auto most = [&] {
        int count = 0;
        for (auto& robot : game->mEnemyList) count = std::max(count, robot->mAllyList.count());
        return count;
    };
    const int atFirst = most(), leaders = game->mEnemyList.count();
    bool fought = false;
    while (game->CurGameState == EGameState::Battle) {
        fought |= !game->mCrateDict.empty() || game->mEnemyList.count() < leaders;
        host->Frame();
    }
    EXPECT_GT(most(), atFirst);
    EXPECT_TRUE(fought);
    EXPECT_FALSE(game->mPlayerRobot && game->mPlayerRobot->isFirst);
    host->RunFor(3);
    EXPECT_EQ(host->results, List<std::string>{Lost});
}

// The contact takes one archer of each side, and so does each exchange of shots.
TEST_F(MandroveTest, TheLargerRingIsLeftWithTheDifference) {
    Open(1);
    ClearArena(1);
    auto player = game->mPlayerRobot, enemy = game->mEnemyList[0];
    Alone(player, 7, Corner);
    Alone(enemy, 3, Corner + Vector3(0, 0, 3.5f));  // near enough to be chased
    player->GetComponent<MoveBehaviour>()->enabled(false);
    enemy->GetComponent<EnemyBehaviour>()->enabled(true);
    EXPECT_EQ(game->CheckCrown(), player->mTeamId);
    while (enemy && host->time() < 20) host->Frame();
    EXPECT_FALSE(enemy);
    EXPECT_EQ(player->mAllyList.count(), 4);
    host->RunFor(0.8);
    EXPECT_EQ(game->mEmptyAllyDict.size(), 3);                                   // one for each that the player lost
    EXPECT_EQ(int(game->mCrateDict.size()) + player->mAllyList.count(), 4 + 3);  // some may have been picked up
}

TEST_F(MandroveTest, ThePlayerWinsATieForTheCrown) {
    Open(1);
    ClearArena(2);
    Alone(game->mPlayerRobot, 4, Corner);
    Alone(game->mEnemyList[0], 4, -Corner);
    Alone(game->mEnemyList[1], 5, {});
    EXPECT_EQ(game->CheckCrown(), game->mEnemyList[1]->mTeamId);
    game->mEnemyList[1]->RemoveAlly(game->mEnemyList[1]->mAllyList[0]);
    EXPECT_EQ(game->CheckCrown(), game->mPlayerRobot->mTeamId);
}

TEST_F(MandroveTest, ARingGrowsWithItsArchers) {
    Open(1);
    auto ring = game->mPlayerRobot;
    const float radii[] = {0.65f, 0.65f, 0.65f, 1.2f, 1.2f, 1.6f, 2.1f, 2.1f};
    for (int i = 0; i < 8; ++i) {
        Alone(ring, i + 1, {});
        EXPECT_FLOAT_EQ(ring->GetRadius(), radii[i]) << i + 1;
    }
}

TEST_F(MandroveTest, APickupSpeedsUpForAWhileAndThenTheNextOneComes) {
    Open(1);
    ClearArena(0);
    auto player = game->mPlayerRobot;
    auto steering = player->GetComponent<MoveBehaviour>();
    const float speed = steering->mMoveSpeed;
    while (!game->mBuffObj && host->time() < 12) host->Frame();
    ASSERT_TRUE(game->mBuffObj);
    player->transform->position(game->mBuffObj->transform->position() - Vector3(0, 0.9f, 0));
    host->RunFor(0.1);
    EXPECT_EQ(steering->mMoveSpeed, speed + GlobalConfig::GetBuffSpeed());
    EXPECT_FALSE(game->mBuffObj);
    host->RunFor(GlobalConfig::GetBuffTime());
    EXPECT_EQ(steering->mMoveSpeed, speed);
    host->RunFor(GlobalConfig::GetBuffAppearTime());
    EXPECT_TRUE(game->mBuffObj);
}

TEST_F(MandroveTest, TheCameraDrawsBackFasterAfterAJump) {
    Open(9);
    auto camera = CameraBehaviour::Instance;
    const float first = camera->mOldFollowVec.length();
    Alone(game->mPlayerRobot, 2, {});
    host->Frame();
    Alone(game->mPlayerRobot, 9, {});  // one more than 5 and 2, and no entry in its list
    host->Frame();
    EXPECT_EQ(camera->mFieldSpeed2, 9 * 15);
    EXPECT_NEAR(camera->mTargetFollowVec.length(), first + 2 * game->mPlayerRobot->GetRadius() - 1.2f, 0.001f);
    host->Frame();
    EXPECT_EQ(camera->mFieldSpeed2, 5);
}

TEST_F(MandroveTest, NoTowerStandsWhereAnArcherCanWalk) {
    Open(1);
    auto tower = Find("Tower 0")->transform;
    const Vector3 corner(Const::MapRadiusWalk, tower->position().y, Const::MapRadiusWalk);
    EXPECT_GT(Vector3::Distance(tower->position(), corner), tower->localScale().x / 2);
}
