// Whole matches are in tests/touches/.
#include "minigames/games/aim_duel_arena/zuvalle/CameraFollow.h"
#include "minigames/games/aim_duel_arena/zuvalle/InGameUI.h"
#include "minigames/games/aim_duel_arena/zuvalle/WorldManager.h"
#include "minigames/games/aim_duel_arena/zuvalle/ZuvalleEnter.h"
#include "tests/minigames/games/GameTest.h"

using namespace Zuvalle;

class ZuvalleTest : public GameTest {
protected:
    Ref<WorldManager> world;
    std::optional<tq::NativeHost> host;

    void Open(int level) {
        host.emplace("Zuvalle", level);
        world = WorldManager::Instance;
    }
    void Begin() {
        while (world->CurGameState != GameDefine::EGameState::Battle) host->Frame();
    }
    void TearDown() override {
        host.reset();
        world = nullptr;
        GameTest::TearDown();
    }
    // A blob of so many cells and that score, far from the others; none of the computer's moves by itself.
    void Shape(Ref<RoleBehaviour> role, int cells, int score, Vector3 place = {}) {
        while (!role->mCellList.empty()) role->DropCell(role->mCellList[0]);
        role->mTotalScore = 1;
        role->transform->position(place);
        for (int i = 0; i < cells; ++i) role->AddCell(place + Vector3(1, 0, 0), i ? 0 : score - 1);
    }
    int Lying() const { return int(world->mRoleDropDict.size()); }
};

TEST_F(ZuvalleTest, TheScoreIsSharedOutAndTheHeadComesFirst) {
    Open(1);
    auto player = world->mPlayer;
    const struct {
        int score, cells;
        List<int> shares;  // the head's, the cells'
    } cases[] = {{7, 2, {3, 2, 2}}, {10, 3, {3, 3, 2, 2}}, {8, 3, {2, 2, 2, 2}}};
    for (auto& c : cases) {
        Shape(player, c.cells, c.score);
        List<int> shares{player->HeadScore()};
        for (auto& cell : player->CellList()) shares.Add(cell->Score());
        EXPECT_EQ(shares, c.shares) << c.score;
    }
}

TEST_F(ZuvalleTest, SizeAndSpeedMoveEvenlyThroughARowOfTheTable) {
    Open(1);
    auto player = world->mPlayer;
    Shape(player, 1, 25);  // the middle of the second rows: 105 to 125, and 96 to 88 per cent
    EXPECT_FLOAT_EQ(player->transform->localScale().x, 1.15f);
    EXPECT_FLOAT_EQ(player->mNormalMoveSpeed, 9 * 0.92f);
    EXPECT_FLOAT_EQ(player->CellList()[0]->transform->localScale().x, 1.15f);
    player->AddCell({}, 10000);  // no row: it stays as it is
    EXPECT_FLOAT_EQ(player->transform->localScale().x, 1.15f);
}

TEST_F(ZuvalleTest, TheStartingCellsLieAsTheTableSays) {
    Open(2);
    StaticPool::Get<LevelStatic>()->GetByKey(2)->m_initPoint = 4;
    world->ResetBattle();
    auto player = world->mPlayer;
    ASSERT_EQ(player->TotalScore(), 4);
    const Vector3 places[] = {{1, 0, 0}, {1.06066f, 1.06066f, 0}, {0, 1, 0}};
    for (int i = 0; i < 3; ++i) EXPECT_EQ(player->CellList()[i]->transform->position() - player->transform->position(), places[i]) << i;
}

TEST_F(ZuvalleTest, AFingerThatIsThereBeforeTheStartSteers) {
    Open(1);
    host->Touches("1 drag 0.5 0.3 to 0.7 0.3 in 0.5 hold 5");
    Begin();
    const float start = world->mPlayer->transform->position().x;
    host->RunFor(0.5);
    EXPECT_GT(world->mPlayer->transform->position().x, start + 2);

    host->entry->Reset();  // another round wants another press
    Begin();
    const float next = world->mPlayer->transform->position().x;
    host->RunFor(0.5);
    EXPECT_NEAR(world->mPlayer->transform->position().x, next, 0.5);
}

TEST_F(ZuvalleTest, TheLargerBlobWinsAndThePlayerWinsATie) {
    Open(2);
    Begin();
    auto player = world->mPlayer;
    Ref<RoleBehaviour> one = world->mEnemyList[0], two = world->mEnemyList[1];
    Shape(player, 3, 10);
    Shape(one, 3, 10, {20, 0, 0});
    Shape(two, 3, 10, {-20, 0, 0});

    world->TriggerCellAndCell(one->CellList()[0], player->CellList()[0]);  // a tie: the player takes it
    EXPECT_EQ(one->TotalScore(), 7);
    EXPECT_EQ(Lying(), 1);
    world->TriggerCellAndCell(player->CellList()[0], one->CellList()[0]);
    EXPECT_EQ(one->CellList().count(), 1);
    EXPECT_EQ(player->TotalScore(), 10);  // until the drops have come in

    world->TriggerRoleAndCell(two, player->CellList()[0]);  // it loses its head to the cell that it touched
    EXPECT_FALSE(two->IsAlive());
    EXPECT_EQ(player->mEatNum, 1);
    EXPECT_EQ(InGameUI::Instance->mEatTxt->text(), "Eaten 1");
    EXPECT_EQ(Lying(), 2 + 1 + 3);  // its head comes in, its cells stay
    EXPECT_EQ(player->mDropList.count(), 3);

    Shape(one, 3, 11, {20, 0, 0});
    world->TriggerRoleAndRole(player, one);
    EXPECT_FALSE(world->mPlayer);
    EXPECT_EQ(player->mDropList.count(), 0);
    host->RunFor(0.1);
    EXPECT_EQ(host->results, List<std::string>{Lost});
}

TEST_F(ZuvalleTest, ADropIsPulledByOneBlobUntilThatLosesTheCell) {
    Open(1);
    Begin();
    auto player = world->mPlayer;
    Shape(player, 2, 6);
    auto drop = world->GetRandomDrop(), other = world->GetRandomDrop();
    drop->transform->position(player->transform->position() + Vector3(0, 4, 0));
    drop->StartAttract(player, player->CellList()[1]->transform);
    EXPECT_TRUE(drop->IsAttracting());
    player->DropCell(player->CellList()[1]);
    EXPECT_FALSE(drop->IsAttracting());
    const int before = player->TotalScore(), id = drop->object.id();
    drop->StartAttract(player, player->transform);
    host->RunFor(0.6);  // 4 units there and 4 back, at 20 a second
    EXPECT_GT(player->TotalScore(), before);
    EXPECT_FALSE(world->GetDropByID(id));
}

TEST_F(ZuvalleTest, WhoeverIsLargestWhenTimeIsUpWinsAndATieCountsForThePlayer) {
    for (int more : {0, 1}) {
        Open(1);
        Begin();
        for (auto& enemy : world->mEnemyList) Shape(enemy, 1, 5, {20, 0, 0});
        Shape(world->mPlayer, 1, 30);
        Shape(world->mEnemyList[1], 1, 30 + more, {-20, 0, 0});
        world->OnTimeOut();
        host->RunFor(2.1);
        EXPECT_EQ(host->results, List<std::string>{more ? Lost : Won});
    }
}

// The fireworks of the match before must not win the next one.
TEST_F(ZuvalleTest, TheHostMayEndTheFireworksOfAWinAndBeginAgain) {
    Open(1);
    Begin();
    world->OnSuccess();
    auto entry = ZuvalleEnter::Instance();
    entry->Reset();
    EXPECT_TRUE(world->IsOver());
    entry->Fail();
    entry->Reset();
    EXPECT_EQ(world->CurGameState, GameDefine::EGameState::Ready);
    EXPECT_EQ(InGameUI::Instance->mTimeTxt->text(), "00:40");
    host->RunFor(2.5);
    EXPECT_EQ(host->results, List<std::string>{Lost});
}

TEST_F(ZuvalleTest, GroupsOfDropsAreToppedUpWhenFewAreLeft) {
    Open(1);
    const int full = world->mMaxEmptyDropNum + 1;
    EXPECT_EQ(int(world->mEmptyGroupDict.size()), full);
    auto leave = [&](int groups) {
        while (int(world->mEmptyGroupDict.size()) > groups) {
            auto drop = world->mEmptyGroupDict.begin()->second[0];
            world->RemoveEmptyDrop(drop);
            PrefabPoolManager::Instance->Recycle(drop->object);
        }
        world->CheckEmptyDropNum();
        return int(world->mEmptyGroupDict.size());
    };
    EXPECT_EQ(leave(27), 27);  // 60 per cent of 44 are 26.4
    EXPECT_EQ(leave(26), full);
}

TEST_F(ZuvalleTest, ATagStaysAtTheEdgeAndPointsToItsBlob) {
    Open(1);
    Begin();
    auto tag = InGameUI::Instance->mNameInfoBindingDict.at(world->mEnemyList[0]->object.id());
    world->mEnemyList[0]->StopBattle();
    world->mEnemyList[0]->transform->position(world->mPlayer->transform->position() + Vector3(25, 0, 0));
    host->Frame();
    const Rect area = InGameUI::Instance->mUITrans->rect();
    EXPECT_FLOAT_EQ(tag->transform->localPosition().x, area.xMax() - 50);
    EXPECT_EQ(tag->mNameGroup->alpha, 0);
    EXPECT_NEAR(tag->mDirImg->transform->localEulerAngles().z, 90, 20);
}

TEST_F(ZuvalleTest, AWideNameStaysOnItsLine) {
    Open(1);
    auto name = InGameUI::Instance->mThirdItem.nameTxt;
    name->text("Mimmzm");
    EXPECT_LT(name->preferredHeight(), name->fontSize() * 1.5f);
}

TEST_F(ZuvalleTest, TheCameraSwingsToWhereItCanAlsoJump) {
    Open(1);
    auto eye = world->CameraMgr();
    eye->TweenBattle(false);
    const Vector3 battle = eye->mAngleTrans->localPosition();
    eye->TweenReady(false);
    const Vector3 ready = eye->mAngleTrans->localPosition();
    EXPECT_NE(ready, battle);
    eye->TweenBattle(true);
    host->RunFor(3.1);
    EXPECT_EQ(eye->mAngleTrans->localPosition(), battle);
    eye->TweenReady(true);
    host->RunFor(0.6);
    EXPECT_EQ(eye->mAngleTrans->localPosition(), ready);
}
