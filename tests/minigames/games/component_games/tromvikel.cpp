// Whole roads to a win and a loss are in tests/touches/.
#include "engine/draw/camera.h"
#include "minigames/games/component_games/tromvikel/Balls.h"
#include "minigames/games/component_games/tromvikel/ProgressMgr.h"
#include "tests/minigames/games/GameTest.h"

namespace DezoroRevo::Tromvikel {

using TromvikelTest = GameTest;
static Ref<BallLevel> CurrentLevel() { return TrelmGame::GetMgr<TromvikelLevelMgr>()->curLevel; }
static Ref<PlayerBall> Player() { return CurrentLevel()->currentPlayerBall; }

TEST_F(TromvikelTest, ARunThatBeginsAgainAtOnceIsNotWon) {
    tq::NativeHost host("Tromvikel", 2);
    host.RunFor(0.2);
    TrelmGame::GetMgr<ProgressMgr>()->WinRun();
    host.RunFor(0.5);
    host.entry->Reset();
    EXPECT_LT(TrelmGame::GetMgr<ProgressMgr>()->inGameTiemr, 0.1f);
    host.RunFor(1);
    EXPECT_THAT(host.results, IsEmpty());
    EXPECT_EQ(TrelmGame::GetMgr<ProgressMgr>()->state(), "running");
}

// The camera begins right above it.
TEST_F(TromvikelTest, TheBallIsInViewFromTheStart) {
    tq::NativeHost host("Tromvikel", 2);
    for (int run = 0; run < 2; ++run, host.entry->Reset())
        for (int i = 0; i < 15; ++i) {
            host.RunFor(0.1);
            const float height = TrelmGame::Instance()->mainCam()->WorldToViewportPoint(Player()->transform->position()).y;
            EXPECT_TRUE(height > 0.1f && height < 0.9f) << "run " << run << ", step " << i << ": " << height;
        }
}

TEST_F(TromvikelTest, SpikesTakeOneStepOnceAndNoneFromTheLowest) {
    tq::NativeHost host("Tromvikel", 2);
    host.RunFor(0.2);
    const auto ball = Player();
    const auto trap = CurrentLevel()->GetComponentInChildren<Spikes>();
    const Ref<Collider> box = trap->GetComponent<BoxCollider>();
    ball->OnTriggerEnter(box);
    EXPECT_EQ(ball->currentNum, 1);
    ball->CurrentNum(4);
    ball->OnTriggerEnter(box);
    ball->OnTriggerEnter(box);
    EXPECT_EQ(ball->currentNum, 3);
    const auto popped = CurrentLevel()->GetComponentInChildren<ReduceBall>();
    ASSERT_TRUE(popped);
    EXPECT_EQ(popped->currentNum, 3);
    host.RunFor(1.1);
    EXPECT_FALSE(CurrentLevel()->GetComponentInChildren<ReduceBall>());
}

// Open to scripts and events, but no level uses it.
TEST_F(TromvikelTest, ALevelIsPutAwayAndPlacedAgain) {
    tq::NativeHost host("Tromvikel", 1);
    host.RunFor(0.2);
    const auto level = CurrentLevel();
    const auto root = CreateObject("Stored", level->transform);
    const auto stored = root->AddComponent<Level::TrelmLevel>();
    const auto group = CreateObject("Road", root->transform)->AddComponent<TromvikFragmentGroup>();
    group->groupType = "Road";
    const auto piece = Instantiate(level->Fragments[1], group->transform);
    piece->refer = std::make_shared<TrelmReferObject>();
    piece->refer->_realRefer = level->Fragments[1]->object;
    piece->transform->position({1, 2, 3});
    stored->ToData();
    host.RunFor(0.1);
    EXPECT_TRUE(!piece && stored->isDataing && stored->levelGuid.size() == 36);
    ASSERT_EQ(stored->LevelObjects.count(), 1);
    stored->FromData();
    const auto again = group->GetComponentInChildren<TromvikLevelFragment>(true);
    ASSERT_TRUE(again && !stored->isDataing);
    EXPECT_EQ(again->transform->position(), Vector3(1, 2, 3));
}

TEST_F(TromvikelTest, EventsInTemplatesCanLetTheBallJumpOverThePanels) {
    tq::NativeHost host("Tromvikel", 2);
    host.RunFor(0.2);
    const auto ball = Player();
    ball->endGo = CurrentLevel()->FragmentGroup->EndGo;
    ball->isForwad = false;
    ball->EndJumpOnce();
    host.RunFor(0.6);
    EXPECT_TRUE(ball->isJumping);
    EXPECT_FLOAT_EQ(ball->jumpPower, 4.6f);
    ball->jumpSq.Kill();
    ball->StartWinMoving(false);
    host.RunFor(4);
    EXPECT_THAT(host.results, ElementsAre(Won));
}

}
