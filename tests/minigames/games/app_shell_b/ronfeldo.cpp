// Whole roads to a win and a loss are in tests/touches/.
#include "minigames/games/app_shell_b/ronfeldo/BattleMgr.h"
#include "minigames/games/app_shell_b/ronfeldo/PlayerMgr.h"
#include "minigames/games/app_shell_b/ronfeldo/Tower.h"
#include "minigames/games/app_shell_b/ronfeldo/Windows.h"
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

TEST_F(RonfeldoTest, TheLastShotAtNothingLosesWhileItFlies) {
    tq::NativeHost host("Ronfeldo", 1);
    host.RunFor(0.1);
    shell.SendMsg(SendType::UseChance, 3);
    host.Touches("0.5 tap btnStart\n+0.5 drag 0.5 0.4 by 0.06 0 in 0.3 hold 0.3");
    host.RunFor(2.5);
    EXPECT_THAT(host.results, ElementsAre("Finish [false, 0]"));
    host.entry->Reset();
    host.RunFor(0.5);
    shell.states.SwitchState(GameState::Battle);
    host.RunFor(0.5);
    EXPECT_EQ(Find("txtTip")->GetComponent<Text>()->alpha(), 0) << "it was still being shown when the level was lost";
}

TEST_F(RonfeldoTest, TheBarShowsTheLargestShareThatFellAtOnce) {
    tq::NativeHost host("Ronfeldo", 1);
    host.Touches("0.5 tap btnStart");
    host.RunFor(1);
    const auto fall = [&](int count) {
        for (auto& piece : FindAllComponents<PieceItemView>())
            if (piece->CurState == ItemViewState::Use && count-- > 0) piece->object->SetActive(false);
        shell.SendMsg(SendType::RemovePiece);
        host.RunFor(0.3);
        return FindComponent<TopProxy>()->imgFill->fillAmount();
    };
    const float most = fall(4);
    EXPECT_EQ(fall(1), most);
}

TEST_F(RonfeldoTest, AShotGoesWhereTheMarkerHasComeWhichThenWaitsAtTheLine) {
    tq::NativeHost host("Ronfeldo", 1);
    host.Touches("0.5 tap btnStart\n+0.5 drag 0.5 0.4 by 0 -0.06 in 0.1");
    host.RunFor(2.5);
    EXPECT_GT(FindComponent<BallItemView>()->transform->position().y, 60) << "the marker didn't come down so quickly";
    shell.SendMsg(SendType::ResetCtrl);
    host.RunFor(0.3);
    EXPECT_EQ(As<RectTransform>(Find("imgTarget")->transform)->anchoredPosition().y, BattleWindow::Instance()->GetHeigh());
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
