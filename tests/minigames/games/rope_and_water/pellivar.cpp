// Whole roads to a win and a loss are in tests/touches/.
#include "engine/data/deep-copy.h"
#include "minigames/games/rope_and_water/pellivar/CjControle.h"
#include "minigames/games/rope_and_water/pellivar/CrowControl.h"
#include "minigames/games/rope_and_water/pellivar/DuoGuanPinScr.h"
#include "minigames/games/rope_and_water/pellivar/Hints.h"
#include "minigames/games/rope_and_water/pellivar/PingScr.h"
#include "minigames/games/rope_and_water/pellivar/UIControls.h"
#include "tests/minigames/games/GameTest.h"

using Pellivar::Game;

struct PellivarTest : GameTest {
    static Ref<Pellivar::CaiLiao> Material(int kind, int count = 1) {
        auto hud = Game()->uikongzhi;
        auto material = Instantiate((kind == 0 ? hud->shitou : kind == 1 ? hud->luosi : hud->haimian)->object, hud->transform->parent());
        material->SetActive(true);
        material->GetComponent<Pellivar::CaiLiao>()->OnsetType(kind, count);
        return material->GetComponent<Pellivar::CaiLiao>();
    }
};

TEST_F(PellivarTest, PoisonDecidesWhatAMaterialDoes) {
    tq::NativeHost host("Pellivar", 3);
    host.RunFor(1);
    auto bottle = Game()->cjcontrol->pinscr;
    struct {
        float water, poison;
        int kind, count;
        std::array<float, 2> after;
        int full, over;
        bool hard;
    } cases[] = {
        {92.5f, 0, 0, 1, {100, 0}, 1, 0, false}, {96, 0, 1, 2, {100, 0}, 1, 1, false}, {32, 0, 2, 1, {30, 0}, 0, 0, false},
        {60, 5, 0, 3, {60, 5}, 0, 0, false},     {90, 8, 1, 1, {90, 10}, 2, 2, false}, {60, 3, 2, 1, {60, 0}, 0, 0, true},
    };
    for (auto& c : cases) {
        SCOPED_TRACE(Format("{} {} kind {}", c.water, c.poison, c.kind));
        bottle->iswin = bottle->isman = 0;
        bottle->jindu = c.water;
        bottle->dujindu = c.poison;
        bottle->AddCaiLiao(Material(c.kind, c.count));
        EXPECT_THAT((std::array{bottle->jindu, bottle->dujindu}), c.after);
        EXPECT_EQ(bottle->iswin, c.full);
        EXPECT_EQ(bottle->isman, c.over);
        EXPECT_EQ(bottle->isyin, c.hard);
    }
    host.RunFor(1);
    EXPECT_TRUE(Game()->cjcontrol->myCrow->iskun);
    Game()->cjcontrol->XiaoYingtrue();
    host.RunFor(1.3);
    EXPECT_FALSE(Game()->cjcontrol->myCrow->iskun);
}

// The second kind of the bottle is in no level.
TEST_F(PellivarTest, WaterAndPoisonFindTheirPlacesInTubes) {
    tq::NativeHost host("Pellivar", 8);
    host.RunFor(1);
    auto bottle = Game()->cjcontrol->duopinscr;
    auto spare = CreateObject("Spare", bottle->transform->parent());
    spare->SetActive(false);
    auto other = spare->AddComponent<Pellivar::LiuTongPing>();
    CopyLikeMembers(*other, *bottle);
    spare->SetActive(true);

    using Amounts = std::array<float, 6>;  // water in the chamber, which holds 50, and the tubes; poison
    struct {
        Amounts before, after;
        int full = 0;
    } cases[] = {
        {{50, 20, 0, 0, 0, 0}, {50, 10, 10, 0, 0, 0}},       {{40, 30, 0, 10, 0, 0}, {50, 10, 10, 0, 5, 5}},
        {{50, 10, 0, 0, 3, 0}, {50, 5, 5, 0, 3, 0}},         {{30, 0, 0, 0, 30, 0}, {30, 0, 0, 20, 5, 5}},
        {{50, 30, 20, 0, 0, 0}, {50, 25, 25, 0, 0, 0}, 1},   {{50, 30, 10, 0, 0, 5}, {50, 20, 20, 0, 0, 5}, 2},
        {{50, 20, 20, 0, 20, 5}, {50, 20, 20, 0, 20, 5}, 3},
    };
    for (Ref<Pellivar::TubeBottle> b : {Ref<Pellivar::TubeBottle>(bottle), Ref<Pellivar::TubeBottle>(other)}) {
        for (auto& c : cases) {
            b->isman = b->overtype = 0;
            b->jindu = c.before[0];
            b->dujindu0 = c.before[3];
            b->OnsetGuan(c.before[1], c.before[4], c.before[2], c.before[5], true);
            EXPECT_THAT((Amounts{b->jindu, b->jindu1, b->jindu2, b->dujindu0, b->dujindu1, b->dujindu2}), c.after);
            EXPECT_EQ(b->isman, c.full);
        }
        b->jindu = 5;
        b->OnsetGuan(4, 0, 0, 0, true);
        EXPECT_EQ(b->jindu, b == bottle ? 24 : 9);
        b->AddCaiLiao(Material(1), true);
        host.RunFor(2);
    }
}

TEST_F(PellivarTest, ACrowWakesWhenTheBlockThatStunnedItIsCleared) {
    tq::NativeHost host("Pellivar", 8);
    host.RunFor(1);
    auto scene = Game()->cjcontrol;
    auto bottle = scene->duoai_pinscr;
    bottle->jindu = 30;
    bottle->dujindu0 = 10;
    bottle->OnsetGuan(0, 0, 0, 0, false);
    bottle->AddCaiLiao(Material(2), false);
    host.RunFor(2);
    EXPECT_TRUE(scene->myCrow->iskun);
    scene->XiaoYingFlase();
    host.RunFor(1.3);
    EXPECT_FALSE(scene->myCrow->iskun);
}

TEST_F(PellivarTest, ARefreshCostsTheTurnAtOnceUnlessTheRivalIsStunned) {
    tq::NativeHost host("Pellivar", 5);
    host.RunFor(1);
    auto hud = Game()->uikongzhi;
    auto button = hud->btnss[0];
    Game()->cjcontrol->AiCrow->PlayKun();
    hud->ShuaXin();
    host.RunFor(0.35);
    hud->ShuaXin();  // while the pictures still slide
    host.RunFor(1);
    EXPECT_EQ(button->bntcai->obg->localPosition().y, 0);
    EXPECT_EQ(button->bntcai->obg1->sprite(), hud->imgs[button->typenum]);

    Game()->cjcontrol->AiCrow->JieKun();
    hud->ShuaXin();
    button->OnClickThis();
    EXPECT_EQ(Game()->cjcontrol->myCrow->isdong, 0);
}

TEST_F(PellivarTest, ADecidedWinOutlivesTheHostsFail) {
    tq::NativeHost host("Pellivar", 1);
    host.RunFor(1);
    Game()->OverGame(true);
    host.entry->Fail();
    host.RunFor(3);
    EXPECT_THAT(host.results, ElementsAre(Won));
}

TEST_F(PellivarTest, TheRulesCanBeReadAgain) {
    tq::NativeHost host("Pellivar", 1);
    host.RunFor(1);
    auto rules = FindComponent<Pellivar::TishiScr>(true);
    for (int i = 0; i < 2; ++i) {
        rules->OnsetShow();
        host.RunFor(0.3);
        for (int touch = 0; touch < 6; ++touch) {
            EXPECT_TRUE(rules->object->active() && rules->tishixin->object->active());
            rules->ShwoTi();
        }
        EXPECT_FALSE(rules->object->active() || rules->tishixin->object->active());
    }
}

TEST_F(PellivarTest, TheClockWaitsForNobodyAndEndsInALoss) {
    tq::NativeHost host("Pellivar", 1);
    auto clock = FindComponent<Pellivar::TimeScr>();
    FindComponent<Pellivar::TishiScr>(true)->OnsetShow();
    host.RunFor(2.5);
    EXPECT_EQ(clock->tex->text(), "02:58");
    clock->timenum1 = 0;
    clock->timenum2 = 2;
    host.RunFor(2);
    EXPECT_EQ(clock->tex->text(), "00:00");
    host.RunFor(2);
    EXPECT_THAT(host.results, ElementsAre(Lost));
}
