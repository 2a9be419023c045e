// Whole roads to a win and a loss are in tests/touches/.
#include "engine/ui/graphic.h"
#include "minigames/games/races_and_runners/trelkan/BaseMan.h"
#include "minigames/games/races_and_runners/trelkan/BasePart.h"
#include "minigames/games/races_and_runners/trelkan/BattleView.h"
#include "tests/minigames/games/GameTest.h"

using namespace Trelkan;

class TrelkanTest : public GameTest {
protected:
    std::optional<tq::NativeHost> host;
    Ref<LevelEnter> level;

    void Open(int number) {
        host.emplace("Trelkan", number);
        host->RunFor(0.2);
        level = TrelkanEnter::Instance()->curLevelEnter();
    }
    void TearDown() override {
        host.reset();
        GameTest::TearDown();
    }
    void Score(Ref<GoalTrigger> goal) {  // with a ball of its own
        auto ball = Instantiate(level->mPlayer->BallPrefab, level->transform)->GetComponent<Ball>();
        goal->BallEnter(ball, goal->top);
        goal->BallExit(ball, goal->bot);
        DestroyNow(ball->object);
    }
};

TEST_F(TrelkanTest, ARaceThatTheHostEndsStandsOnThePodiumAndStartsAnew) {
    Open(1);
    const Vector3 start = level->mPlayer->transform->position(), view = level->mCameraFollow->transform->position();
    host->Touches("0 tap 0.5 0.3\n1.2 tap 0.5 0.3");
    host->RunFor(4);  // he is on his way to the second trampoline
    EXPECT_EQ(level->mPlayer->mPlayerState, PlayerState::Flying);
    host->entry->Fail();
    host->RunFor(3);
    EXPECT_THAT(host->results, ElementsAre(Lost));
    EXPECT_GT(level->mAi->transform->position().y, level->mPlayer->transform->position().y);
    host->entry->Reset();
    host->RunFor(1);
    EXPECT_EQ(level->mPlayer->transform->position(), start);
    EXPECT_EQ(level->mCameraFollow->transform->position(), view);
    EXPECT_EQ(level->mPlayer->getCompNum(), 0);
    EXPECT_EQ(level->mBattleView->Text_Time->text(), "10:00");
    EXPECT_EQ(BattleView::ToTimeFormat(59.9f) + BattleView::ToTimeFormat(3725), "00:5902:05");
}

TEST_F(TrelkanTest, TheAIWinsWhenTheTimeIsUp) {
    Open(1);
    level->firstShoot();
    level->LeaveTime = 1;
    host->RunFor(4);
    EXPECT_THAT(host->results, ElementsAre(Lost));
    EXPECT_GT(level->mAi->transform->position().y, level->mPlayer->transform->position().y);
}

TEST_F(TrelkanTest, TheLastStandIsPassedWhenNoCupIsLeftOnOnesSide) {
    Open(4);
    auto stand = level->GetComponentInChildren<BossHoopStand>();
    auto cup = [&](int i) { return stand->triggers[i]; };  // left, right, left
    level->firstShoot();
    level->mPlayer->mTrampoIndex = level->mAi->mTrampoIndex = stand->mIndex;
    Score(cup(0));
    host->RunFor(1);
    Score(cup(1));
    host->RunFor(1);
    EXPECT_EQ(level->mGameState, GameState::Playing);
    Score(cup(0));  // back again: now the player has none
    host->RunFor(3);
    EXPECT_THAT(host->results, ElementsAre("Finish [true, 100]"));
}

TEST_F(TrelkanTest, TheTurntableIsPassedWithThreeFullCups) {
    Open(3);
    auto table = level->GetComponentInChildren<Turntable>();
    level->firstShoot();
    level->mPlayer->mTrampoIndex = table->mIndex;
    for (int i : {0, 1, 1, 2}) {  // a full cup may be scored again
        EXPECT_EQ(level->mPlayer->mTrampoIndex, table->mIndex);
        Score(table->triggers[i]);
        host->RunFor(1);
    }
    EXPECT_EQ(level->mPlayer->mTrampoIndex, table->mIndex + 1);
}
