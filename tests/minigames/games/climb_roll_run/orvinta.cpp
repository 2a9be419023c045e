// Whole roads to a win and a loss are in tests/touches/.
#include "minigames/games/climb_roll_run/orvinta/AIControl.h"
#include "minigames/games/climb_roll_run/orvinta/BallScr.h"
#include "minigames/games/climb_roll_run/orvinta/BanCiControl.h"
#include "minigames/games/climb_roll_run/orvinta/DaoziScr.h"
#include "minigames/games/climb_roll_run/orvinta/FirstManager.h"
#include "tests/minigames/games/GameTest.h"

using Orvinta::Game;
using OrvintaTest = GameTest;

TEST_F(OrvintaTest, QuickLandingsBounceEverHigher) {
    tq::NativeHost host("Orvinta", 1);
    host.RunFor(1);
    auto ball = Game()->qiuqiu->ball;
    struct {
        float sinceThrow;
        int grade;
        float speed;
    } landings[] = {{0.1f, 4, 43}, {0.3f, 2, 45}, {0.5f, 1, 47}, {0.55f, 0, 28}, {0.2f, 3, 43}};
    for (auto& l : landings) {
        ball->chadaotime = 2 * l.sinceThrow;
        ball->OnTriggerEnter(Game()->chayidao->_arrdao[0]->GetComponent<Collider>());
        EXPECT_EQ(ball->chadengji, l.grade);
        RunFor(1, [&] { return !ball->istan; });
        EXPECT_EQ(ball->rig->velocity().y, l.speed);
    }
}

TEST_F(OrvintaTest, ARedStingCostsKnivesButNoLife) {
    tq::NativeHost host("Orvinta", 2);
    host.Touches("6.2 0.5 0.4 down\n6.9 0.5 0.4 up");  // the lowest sting, at slot 4, is red from 5 s and in the way from 6 s
    auto thrower = Game()->chayidao;
    host.RunFor(7);
    EXPECT_EQ(thrower->chanum, 5);
    EXPECT_FALSE(thrower->isclick());
    EXPECT_EQ(Game()->kongzhiqi->cicontrol->bancia.count(), 1);
    host.RunFor(2);
    EXPECT_EQ(thrower->chanum, 1);
    EXPECT_TRUE(thrower->isclick());
    EXPECT_EQ(Game()->zhapo->qiuzu.count(), 3);
}

TEST_F(OrvintaTest, BothBallsLandOnTheirFirstKnifeInSlowFrames) {
    Time::Drive(0.3);
    tq::NativeHost host("Orvinta", 1);
    host.RunFor(3);
    EXPECT_TRUE(Game()->qiuqiu->ball->isflag && Game()->qiuqiuai->ball->isflag);
    EXPECT_EQ(Game()->zhapo->qiuzu.count(), 3);
}

TEST_F(OrvintaTest, AFailedLevelIsOver) {
    tq::NativeHost host("Orvinta", 6);  // whose AI looks at its next knife before each throw
    host.entry->Fail();
    host.Touches("1 0.5 0.4 down");
    host.RunFor(60);
    EXPECT_EQ(Game()->aichayidao->chanum, 1);
    EXPECT_THAT(host.messages, ElementsAre(Lost));
}

TEST_F(OrvintaTest, AFingerThatIsDownTooEarlyThrowsOnlyWhenPutDownAgain) {
    tq::NativeHost host("Orvinta", 1);
    host.Touches("0.1 tap 0.5 0.4 hold 1\n+0.1 tap 0.5 0.4 hold 1");
    host.RunFor(0.15);
    ASSERT_FALSE(Orvinta::EventClick::iskaishi);
    host.RunFor(0.95);
    EXPECT_EQ(Game()->chayidao->chanum, 1);  // the game threw it
    host.RunFor(0.2);
    EXPECT_GT(Game()->chayidao->chanum, 1);
}
