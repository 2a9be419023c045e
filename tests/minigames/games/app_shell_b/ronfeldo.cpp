// Whole roads to a win and a loss are in tests/touches/.
#include "minigames/games/app_shell_b/ronfeldo/BattleMgr.h"
#include "minigames/games/app_shell_b/ronfeldo/PlayerMgr.h"
#include "minigames/games/app_shell_b/ronfeldo/Tower.h"
#include "tests/minigames/games/GameTest.h"

using RonfeldoTest = GameTest;
using namespace RonfeldoEnter;

TEST_F(RonfeldoTest, ARestartGivesBackShotsAndTowerAndTakesBackAWinButNotItsGold) {
    tq::NativeHost host("Ronfeldo", 1);
    host.Touches("0.5 tap btnStart\n+0.5 drag 0.5 0.4 by 0 -0.03 in 0.3 hold 0.3");
    host.RunFor(5);
    auto& battle = *BattleMgr::Instance();
    auto standing = [] { return FindAllComponents<PieceItemView>().count(); };
    const int pieces = standing();
    EXPECT_EQ(LevelMgr::Instance()->ChangeCount(), 3);
    EXPECT_EQ(Time::timeScale(), 2);

    shell.SendMsg(SendType::GameOver, true);
    host.entry->Reset();
    host.RunFor(2);
    EXPECT_THAT(host.results, IsEmpty());
    EXPECT_EQ(CurrencyMgr::Instance()->CurrentGold(), BattleMgr::PASS_GOLD);
    EXPECT_EQ(battle.state, BattleState::Wait);
    EXPECT_EQ(LevelMgr::Instance()->ChangeCount(), 4);
    EXPECT_EQ(Time::timeScale(), 1);
    EXPECT_EQ(standing(), pieces);

    shell.SendMsg(SendType::NextGame);  // does what a restart does
    host.RunFor(0.1);
    shell.states.SwitchState(GameState::Battle);
    shell.SendMsg(SendType::GameOver, true);
    host.RunFor(2);
    EXPECT_THAT(host.results, ElementsAre("Finish [true, 100]"));
}

TEST_F(RonfeldoTest, AQuickFingerHitsWhereItHasAimed) {
    tq::NativeHost host("Ronfeldo", 1);
    host.Touches("0.5 tap btnStart\n+0.5 drag 0.5 0.4 by 0 -0.06 in 0.1");
    host.RunFor(2.5);
    EXPECT_LT(FindComponent<BallItemView>()->transform->position().y, 40) << "it was at the top of the tower before";
}

TEST_F(RonfeldoTest, ABarrelThatHasRolledAwayExplodesWhereItLies) {
    tq::NativeHost host("Ronfeldo", 3);
    host.RunFor(0.1);
    const Vector3 place(60, 5, -100);
    auto barrel = FindByTag("TNT"), ball = CreateObject("ball");
    barrel->transform->position(place);
    ball->tag = "Ball";
    barrel->GetComponent<ColliderProxy>()->EnterAction(ball);
    EXPECT_EQ(Find("Explosion(Clone)")->transform->position(), place);
}
