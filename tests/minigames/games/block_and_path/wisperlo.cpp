// Whole roads to a win are in tests/touches/.
#include "minigames/games/block_and_path/wisperlo/GameMgr.h"
#include "minigames/games/block_and_path/wisperlo/Grid.h"
#include "minigames/games/block_and_path/wisperlo/LevelView.h"
#include "minigames/games/block_and_path/wisperlo/StepCtrl.h"
#include "tests/minigames/games/GameTest.h"

using namespace Wisperlo;

class WisperloTest : public GameTest {
protected:
    std::optional<tq::NativeHost> host;

    void SetUp() override {
        GameTest::SetUp();
        host.emplace("Wisperlo", 1);
        host->RunFor(0.5);
    }
    void TearDown() override {
        host.reset();
        GameTest::TearDown();
    }
    static GameMgr& Game() { return *GameMgr::Instance().operator->(); }
};

TEST_F(WisperloTest, ARingIsFittedToTheNextBoard) {
    struct Case {
        List<int> ring, target, fitted;
    };
    const Case cases[] = {
        {{0, 4, 20}, {1, 2, 3, 5}, {0, 1, 4, 20}},              // on an edge, between its ends
        {{0, 4, 20}, {1, 2, 3, 5, 6, 7}, {0, 1, 2, 3, 4, 20}},  // several of one edge in their order
        {{0, 7, 16}, {1, 2, 3, 5}, {0, 7, 16, 1}},              // none lies on one: the first that is free
        {{0, 4, 24, 20, 10, 5}, {1, 2, 3, 5}, {0, 4, 24, 20}},  // the last ones go
    };
    for (auto& c : cases) {
        Game().m_initIndexList = c.ring;
        Game().m_stepCtrlList[0]->targetIndexList = c.target;
        Game().ResetPoint();
        EXPECT_EQ(Game().m_initIndexList, c.fitted);
    }
}

TEST_F(WisperloTest, TheOutlineMatchesFromAnyCornerAndInEitherDirection) {
    auto matches = [&](List<int> almost, int corner, int to) {  // the last corner is dragged home
        auto& grid = *Game().gridCtrl.operator->();
        Game().ResetGame();
        Game().m_initIndexList = almost;
        grid.InitControllerPoint(almost);
        grid.InitTargetPoint({0, 4, 24, 20});
        host->RunFor(0.2);
        host->Touches(Format("{} drag Wisperlo.CellCtrl#{} to Dot{}", host->time() + 0.1, corner, to));
        host->RunFor(1);
        return !FindComponent<CellButton>()->interactable();
    };
    EXPECT_TRUE(matches({24, 4, 0, 21}, 4, 20));
    EXPECT_FALSE(matches({24, 0, 4, 21}, 4, 20));  // crosses itself
}

TEST_F(WisperloTest, WhatFailedBeforeItsBoardsStoodCanBeWonAfterAReset) {
    host.emplace("Wisperlo", 1);
    host->entry->Fail();
    host->entry->Reset();
    host->RunFor(0.5);
    Game().ResultSuccuss();
    host->RunFor(2.5);
    EXPECT_THAT(host->results, ElementsAre(Lost, Won));
}

TEST_F(WisperloTest, TheHintMustBeWaitedForAndOpensAndCloses) {
    auto view = Game().levelView;
    auto opens = [&] {
        host->Touches(Format("{} tap Ask", host->time() + 0.1));
        host->RunFor(0.4);
        return view->tipViewObj->activeSelf();
    };
    view->delayTime = 1;
    view->SetInitTipImg();
    EXPECT_FALSE(opens());
    host->RunFor(1);
    EXPECT_TRUE(opens());
    EXPECT_FALSE(opens());
}

// No rule of the game calls these.
TEST_F(WisperloTest, ABoardGetsItsOwnColourBackAndALossIsToldInTheEnd) {
    auto board = Game().m_stepCtrlList[1];
    auto wood = board->transform->Find("ToCut")->GetComponent<MeshRenderer>()->material();
    host->RunFor(1);
    const Color pulsing = wood->color();
    board->SetCommonStatus();
    host->RunFor(0.1);
    const Color own = wood->color();
    EXPECT_NE(own, pulsing);
    host->RunFor(0.5);
    EXPECT_EQ(wood->color(), own);

    Game().ResultFail();
    host->RunFor(1.9);
    EXPECT_THAT(host->results, IsEmpty());
    host->RunFor(0.3);
    EXPECT_THAT(host->results, ElementsAre(Lost));
}
