// Whole roads to a win and a loss are in tests/touches/.
#include "minigames/games/aim_and_shoot/silvanok/GameManager.h"
#include "minigames/games/aim_and_shoot/silvanok/GlowPost.h"
#include "minigames/games/aim_and_shoot/silvanok/LevelObjects.h"
#include "tests/minigames/games/GameTest.h"

using SilvanokTest = GameTest;
using Silvanok::Game;

TEST_F(SilvanokTest, ATapShootsWhateverTheClockShows) {
    tq::NativeHost host("Silvanok", 1);
    Time::wallMilliseconds(0);
    host.Touches("0.7 tap 0.5 0.3 hold 0.6\n3 tap 0.5 0.3 hold 1.2");  // the second is too long for one
    host.RunFor(5);
    EXPECT_EQ(Game().jiannum, 2);
}

TEST_F(SilvanokTest, ADragTurnsEachArcherAtHisOwnRateAndNeverShoots) {
    tq::NativeHost host("Silvanok", 16);
    host.Touches("0.2 drag 0.5 0.3 by -0.25 0 hold 0.1\n1 drag 0.5 0.3 by 0.002 0 hold 0.1");  // 270 pixels, and 2 back
    host.RunFor(0.9);
    EXPECT_NEAR(Game().Playerscr[0]->transform->eulerAngles().y, 40 + 90, 0.1);
    EXPECT_NEAR(Game().Playerscr[1]->transform->eulerAngles().y, 130 + 90 * 1.23, 0.1);
    host.RunFor(1);
    EXPECT_EQ(Game().jiannum, 3);
}

TEST_F(SilvanokTest, ADragBegunWhileArrowsFlyTurnsOnceTheyHaveLanded) {
    tq::NativeHost host("Silvanok", 1);
    host.Touches("0.2 tap 0.5 0.3\n0.7 drag 0.7 0.3 hold 1 to 0.45 0.3 in 0.3 hold 1");  // 270 pixels
    host.RunFor(2.5);
    EXPECT_NEAR(Game().Playerscr[0]->transform->eulerAngles().y, 90, 0.1);
}

TEST_F(SilvanokTest, ABossArcherKeepsHisHeadingAndTracesOnlyWhenHeShoots) {
    tq::NativeHost host("Silvanok", 1);
    host.RunFor(0.1);
    auto made = ParseTemplate(R"({"at": [2, 0, 0], "turn": [0, 180, 0], "Silvanok.AIBossScr": {"zhuacrarr": ["@Beam"]},
                                  "children": [{"use": "dezororevo/silvanok/prefab/beam"}]})",
                              "test");
    auto boss = Instantiate(made, Game().leveinter->transform)->GetComponent<Silvanok::AIBossScr>();
    auto beam = boss->zhuacrarr[0];
    host.RunFor(0.1);
    EXPECT_NEAR(boss->starRnum, 180, 0.01);
    EXPECT_EQ(beam->transform->localScale().z, 1);
    boss->Init(9, false);  // beyond the level's headings
    boss->Kavro();
    EXPECT_GT(beam->transform->localScale().z, 4);
    EXPECT_TRUE(boss->jiantou[0]->move);
    Game().ChongLai();
    EXPECT_FALSE(boss || Game().leveinter);
}

TEST_F(SilvanokTest, AFighterGuardsHisFrontButNotHisBack) {
    tq::NativeHost host("Silvanok", 5);
    host.Touches("0.2 tap 0.5 0.3");
    host.RunFor(2);
    auto fighter = Find("jinzhan(Clone)")->GetComponent<Silvanok::Player>();
    EXPECT_FALSE(fighter->isdie);
    FindComponent<Silvanok::JiguanJian>()->OpengKai();
    host.RunFor(1);
    EXPECT_TRUE(fighter->isdie);
}

TEST_F(SilvanokTest, TheGlowDrawsWhatIsShownAndLeavesTheCameraClean) {
    tq::NativeHost host("Silvanok", 1);
    host.RunFor(0.1);
    auto glow = FindComponent<Silvanok::GlowPost>();
    Game().Playerscr[0]->HideZhu();
    glow->OnPostRender();
    EXPECT_EQ(glow->drawObjsCmd->count(), 3);  // target, clearing, the enemy's marker
    EXPECT_EQ(CommandList::Of(*glow->cam).size(), 2u);
    glow->enabled(false);
    EXPECT_THAT(CommandList::Of(*glow->cam), IsEmpty());
}

TEST_F(SilvanokTest, ADecorationBobsBetweenItsLimits) {
    auto bob = CreateObject("Bob")->AddComponent<Silvanok::UpDownAni>();
    RunFor(1.5);
    EXPECT_NEAR(bob->transform->position().y, 5, 0.6);
}
