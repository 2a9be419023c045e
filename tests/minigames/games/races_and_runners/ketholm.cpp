// Whole roads to a win and a loss are in tests/touches/.
#include "minigames/games/races_and_runners/ketholm/Forms.h"
#include "minigames/games/races_and_runners/ketholm/InGameUI.h"
#include "minigames/games/races_and_runners/ketholm/WorldManager.h"
#include "tests/minigames/games/GameTest.h"

using namespace Ketholm;

class KetholmTest : public GameTest {
protected:
    std::optional<tq::NativeHost> host;

    void SetUp() override {
        GameTest::SetUp();
        host.emplace("Ketholm", 2);
        host->RunFor(0.1);
    }
    void TearDown() override {
        host.reset();
        GameTest::TearDown();
    }
    static Ref<WorldManager> World() { return WorldManager::Instance; }
    static Ref<PlayerControl> Racer(EControlType who = EControlType::Player) { return World()->mPlayerDict.at(who); }
    void Start() {
        host->Touches(Format("{} tap 0.5 0.5", host->time()));
        host->RunFor(0.2);
    }
    void PutAt(float z) {
        const Vector3 place = Racer()->transform->position();
        Racer()->mRigidbody->position({place.x, 0.05f, z});
    }
    void Become(EPlayerType form) {
        World()->ChangePlayerToOtherType(EControlType::Player, form);
        host->RunFor(0.2);
    }
};

TEST_F(KetholmTest, RoadEntriesAreReadLeniently) {
    const struct {
        std::string entry;
        int road, height, block;
    } cases[] = {{"3", 3, 0, -1},    {"0+2", 0, 2, -1}, {"1-1#1", 1, -1, 1}, {"2#0", 2, 0, 0},  {"#", 0, 0, 0},  {"-3", 0, -3, -1},
                 {"0--3", 0, 0, -1}, {"abc", 0, 0, -1}, {"", 0, 0, -1},      {"12", 12, 0, -1}, {"7+", 7, 0, -1}};
    for (auto& c : cases) {
        const RoadInfo info = RoadManager::ParseRoadInfo(c.entry);
        EXPECT_THAT((List<int>{info.roadId, info.offsetHeight, info.blockId}), ElementsAre(c.road, c.height, c.block)) << c.entry;
    }
}

TEST_F(KetholmTest, LevelStretchesStandOnOneBox) {
    const struct {
        std::string road;
        List<float> lengths;  // of each piece's own box, from the start piece to the last before the end; 0: it is off, −1: a trigger
    } cases[] = {{"", {30, 0}}, {"0+2,0,0", {30, 0, 32, 0}}, {"4,0", {14, -1, 16}}, {"12,2,7,3", {36, 0, -1, 32}}};
    auto level = std::make_shared<LevelStaticItem>();
    auto roads = World()->RoadMgr();
    for (auto& c : cases) {
        roads->ClearAllRoads();
        level->m_roadInfo = c.road;
        roads->CreateRoadByLevelData(level);
        List<float> lengths;
        for (auto& piece : roads->mRoadList) {
            auto box = piece->GetComponent<BoxCollider>();
            lengths.Add(box->isTrigger() ? -1 : box->enabled() ? box->size().z : 0);
        }
        EXPECT_EQ(lengths.Take(lengths.count() - 1), -1) << c.road;
        EXPECT_EQ(lengths, c.lengths) << c.road;
    }
}

TEST_F(KetholmTest, ARacerBecomesWhatWasAskedForLast) {
    Start();
    World()->ChangePlayerToOtherType(EControlType::Player, EPlayerType::Car);
    World()->ChangePlayerToOtherType(EControlType::Player, EPlayerType::Bike);
    host->RunFor(0.3);
    EXPECT_EQ(Racer()->CurPlayerType(), EPlayerType::Bike);
    EXPECT_TRUE(Racer()->IsRunning() && Racer()->CurVelocityZ() > 1);
    EXPECT_EQ(World()->GetComponentsInChildren<PlayerControl>().count(), 4);
}

TEST_F(KetholmTest, ACarOnItsBackIsNoLongerDriven) {
    Start();
    Become(EPlayerType::Car);
    host->RunFor(1);
    Racer()->mRigidbody->constraints(Freeze::PositionX | Freeze::Rotation);
    Racer()->mRigidbody->rotation(Quaternion::Euler(180, 0, 0));
    host->RunFor(1.5);
    EXPECT_TRUE(Racer()->IsRollOver());
    EXPECT_LT(Racer()->CurVelocityZ(), 0.5f);
}

TEST_F(KetholmTest, ADrillOpensTheWayAndTheNextRaceHasItsRocksAgain) {
    auto rocks = [] { return FindAllComponents<BlockItem>().count(); };
    const int all = rocks();
    Start();
    Become(EPlayerType::Zuandiji);
    PutAt(42);
    host->RunFor(1);
    EXPECT_EQ(rocks(), all - 1);
    EXPECT_GT(Racer()->transform->position().z, 47);
    host->entry->Reset();
    EXPECT_EQ(rocks(), all);
    EXPECT_EQ(World()->CurGameState, EGameState::Ready);
    for (auto& [who, racer] : World()->mPlayerDict) {
        EXPECT_EQ(racer->CurPlayerType(), EPlayerType::Run);
        EXPECT_EQ(racer->transform->position(), World()->RoadMgr()->GetPlayerPos(int(who)));
    }
}

TEST_F(KetholmTest, EachFormComesOutOfAPool) {
    auto level = std::make_shared<LevelStaticItem>();
    level->m_roadInfo = "4,0,0";
    for (auto& [form, prefab] : GameDefine::PLAYER_DICT) {
        World()->RoadMgr()->ClearAllRoads();
        World()->RoadMgr()->CreateRoadByLevelData(level);
        Start();
        Become(form);
        PutAt(38);
        for (double end = host->time() + 8; Racer()->transform->position().z < 46 && host->time() < end;) host->Frame();
        EXPECT_GE(Racer()->transform->position().z, 46) << EnumName(form);
        host->entry->Reset();
        host->RunFor(0.1);
    }
}

TEST_F(KetholmTest, AWonRaceStaysWon) {
    Start();
    Racer()->mCurRoadType = ERoadType::End;  // as a form from the pool may have it, that appears behind the line
    PutAt(World()->RoadMgr()->mTotalLength + 1);
    host->RunFor(0.2);
    host->entry->Reset();
    EXPECT_EQ(host->entry->State(), tq::GAME_STATE::PLAYING);
    host->entry->Fail();
    EXPECT_THAT(host->results, ElementsAre(Won));
    EXPECT_EQ(World()->CurGameState, EGameState::Over);
}

TEST_F(KetholmTest, AFormsButtonStaysWhereItIsOnOtherLevels) {
    auto car = [] { return InGameUI::Instance->mChangeBtnArr[int(EPlayerType::Car) - 1]->transform->position(); };
    const Vector3 place = car();
    InGameUI::Instance->InitUI(3);
    host->RunFor(0.1);
    EXPECT_EQ(car(), place);
}

// Nothing in the game asks for it.
TEST_F(KetholmTest, TheGuidePointsAtAPlaceOfTheScreen) {
    auto ui = InGameUI::Instance;
    ui->StartTutorial({540, 500});
    EXPECT_EQ(ui->mGuideGroup->alpha, 1);
    EXPECT_EQ(ui->mGuideGroup->transform->position(), Vector3(540, 580, 0));
    ui->OverTutorial();
    EXPECT_EQ(ui->mGuideGroup->alpha, 0);
}
