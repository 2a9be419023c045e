// Whole roads to a win and a loss are in tests/touches/.
#include "minigames/games/arena_battles/oskavel/InGameUI.h"
#include "minigames/games/arena_battles/oskavel/SoliderEntity.h"
#include "minigames/games/arena_battles/oskavel/WorldManager.h"
#include "tests/minigames/games/GameTest.h"

using namespace Oskavel;

struct OskavelTest : GameTest {
    static Ref<WorldManager> World() { return WorldManager::Instance; }
    static Ref<PlayerManager> Own() { return World()->mSelfMgr->PlayerMgr(); }
    static Ref<PlayerManager> Enemy(int i = 0) { return World()->mEnemyList[i]->PlayerMgr(); }
    static Ref<TileEntity> NewTile() { return PrefabPoolManager::TileEmptyPrefab().Get()->GetComponent<TileEntity>(); }
    static void MeetEnemy() { World()->StartBattle(Own(), Enemy()); }
    static int Objects() { return FindAllComponents<Transform>(true).count(); }
};

TEST_F(OskavelTest, TheOthersGatherAndWinWhileNobodySails) {
    int lost = 0, gathered = 0;
    for (int seed = 1; seed <= 4; ++seed) {
        Restart(seed);
        tq::NativeHost host("Oskavel", 2);
        host.RunFor(30);
        for (auto& enemy : World()->mEnemyList) gathered += enemy->PlayerMgr()->mAddToolNum;
        const int objects = Objects();
        host.RunFor(90);
        EXPECT_LT(Objects(), objects * 3 / 2);
        EXPECT_THAT(host.results, testing::AnyOf(IsEmpty(), ElementsAre(Lost)));
        lost += host.results.size();
    }
    EXPECT_GT(lost, 0);
    EXPECT_GT(gathered, 10);
}

TEST_F(OskavelTest, EnemiesStartApartAndOnTheSea) {
    for (int seed = 1; seed <= 5; ++seed) {
        Restart(seed);
        tq::NativeHost host("Oskavel", 3);
        host.Frame();
        List<Rect> rafts{Own()->TileMgr()->CalcuTakeupRect()};
        for (auto& enemy : World()->mEnemyList) rafts.Add(enemy->PlayerMgr()->TileMgr()->CalcuTakeupRect());
        EXPECT_EQ(rafts.count(), 6);
        for (int i = 0; i < rafts.count(); ++i)
            for (int j = 0; j < i; ++j) EXPECT_FALSE(rafts[i].Overlaps(rafts[j])) << "seed " << seed << ", rafts " << i << " and " << j;
    }
}

TEST_F(OskavelTest, AMarkerPointsToAnEnemyBehindTheCamera) {
    tq::NativeHost host("Oskavel", 1);
    host.RunFor(3);
    auto enemy = Enemy();
    auto marker = [&] {
        for (auto& m : FindAllComponents<Item_EnemyPosUI>())
            if (m->EnemyColor() == enemy->mTeamColor) return m->selfTrans->localPosition();
        return Vector3();
    };
    for (float behind : {30.f, 100.f}) {
        enemy->transform->localPosition(Own()->transform->localPosition() - Vector3(0, 0, behind));
        host.Frame();
        EXPECT_LT(marker().y, 0) << behind;
    }
}

TEST_F(OskavelTest, SoldiersCutNoCorners) {
    tq::NativeHost host("Oskavel", 1);
    host.Frame();
    auto raft = Own()->TileMgr();
    raft->OnRecycleEvent();
    raft->InitMgr(Color::blue, ECampType::Self);
    auto start = raft->GetTileByXY(0, 0), goal = NewTile(), corner = NewTile();
    raft->AddOneTile(1, 1, goal);
    EXPECT_THAT(raft->FindPathActual(start, goal), IsEmpty());
    raft->AddOneTile(1, 0, corner);
    EXPECT_THAT(raft->FindPathActual(start, goal), ElementsAre(start, corner, goal));
    raft->AddOneTile(0, 1, NewTile());
    EXPECT_THAT(raft->FindPathActual(start, goal), ElementsAre(start, goal));
}

TEST_F(OskavelTest, TheDeadLeaveTheirPlaces) {
    tq::NativeHost host("Oskavel", 1);
    host.Frame();
    auto held = [] {
        size_t spots = 0;
        for (auto& tile : Own()->TileMgr()->GetAllTiles()) spots += tile->mTakeupPosDict.size();
        return spots;
    };
    Own()->InitSolider(0, 0, 5);
    EXPECT_EQ(held(), 6);
    Own()->SetAtkTarget(Enemy());
    for (int i = 0; i < 4; ++i) Own()->DealAtkDamage(1000);  // one each time, whatever is left of the blow
    EXPECT_EQ(Own()->mSoliderList.count(), 2);
    EXPECT_EQ(held(), 2);
}

TEST_F(OskavelTest, AMagnetDrawsSwimmersAboard) {
    tq::NativeHost host("Oskavel", 1);
    host.Frame();
    auto raft = Own()->TileMgr();
    raft->AddSomeTiles(1, [] { return PrefabPoolManager::TileWithMagnetPrefab().Get()->GetComponent<TileEntity>(); });
    auto swimmer = World()->mEmptySoliderStrongList[0];
    swimmer->transform->position(raft->GetAllTiles().Last()->transform->position() + Vector3(0, 0, 6));
    host.RunFor(2.5);
    EXPECT_TRUE(Own()->mSoliderList.Contains(swimmer));
    EXPECT_FALSE(World()->mEmptySoliderStrongList.Contains(swimmer));
}

TEST_F(OskavelTest, ACastawayLeavesATileThatHasNoPlaceOnTheRaft) {
    tq::NativeHost host("Oskavel", 1);
    host.Frame();
    auto raft = Own()->TileMgr();
    raft->AddSomeTiles(StaticDataUtils::GetMaxTileNum());
    const int crew = Own()->mSoliderList.count(), castaways = World()->mEmptyTileWithSoliderList.count();
    auto tile = World()->mEmptyTileWithSoliderList[0];
    tile->transform->position(Own()->transform->TransformPoint({float(raft->mMaxGridX) * 2 + 1.2f, 0, 0}));
    host.RunFor(0.1);
    EXPECT_EQ(Own()->mSoliderList.count(), crew + 1);
    EXPECT_TRUE(World()->mEmptyTileList.Contains(tile));
    EXPECT_EQ(World()->mEmptyTileWithSoliderList.count(), castaways - 1);
}

TEST_F(OskavelTest, AResetBuildsTheLevelAnewAlsoInAFight) {
    tq::NativeHost host("Oskavel", 5);  // the second row again
    host.Frame();
    EXPECT_EQ(InGameUI::Instance->levelTxt->text(), "Level-5");
    for (double wait : {0., 0.02, 1., 4.}) {  // at once, between two builds, in a fight, and when it is decided
        Own()->InitSolider(0, 0, 1);
        MeetEnemy();
        host.RunFor(wait);
        host.entry->Reset();
        host.RunFor(0.05);
        host.entry->Reset();
        host.RunFor(0.2);
        EXPECT_EQ(World()->CurGameState, EGameState::Freedom);
        EXPECT_EQ(World()->mEnemyList.count(), 3);
        EXPECT_EQ(InGameUI::Instance->targetNumTxt->text(), "3/3");
        EXPECT_EQ(FindAllComponents<PlayerManager>().count(), 4);
        EXPECT_EQ(Own()->mSoliderList.count(), 2);
    }
    EXPECT_THAT(host.results, IsEmpty());
}

TEST_F(OskavelTest, ACrossingIsNoTouch) {
    const Rect box{2, -1, 2, 2};
    Vector2 point;
    EXPECT_TRUE(Utils::IntersectionPoint({0, 0}, {10, 0}, box, point));
    EXPECT_EQ(point, Vector2(2, 0));
    EXPECT_TRUE(Utils::IntersectionPoint({3, 0}, {3, 9}, box, point));
    EXPECT_EQ(point, Vector2(3, 1));
    EXPECT_FALSE(Utils::IntersectionPoint({0, 0}, {2, 0}, box, point));
}
