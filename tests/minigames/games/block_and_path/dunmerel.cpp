// Whole roads to a win and a loss are in tests/touches/.
#include "engine/data/preferences.h"
#include "minigames/games/block_and_path/dunmerel/BlockController.h"
#include "minigames/games/block_and_path/dunmerel/PlayingController.h"
#include "minigames/games/block_and_path/dunmerel/TutorialManager.h"
#include "minigames/games/block_and_path/dunmerel/UIAnimation.h"
#include "tests/minigames/games/GameTest.h"

using namespace Dunmerel;

class DunmerelTest : public GameTest {
protected:
    std::optional<tq::NativeHost> host;

    void TearDown() override {
        host.reset();
        GameTest::TearDown();
    }
    static PlayingController& Play() { return *PlayingController::Instance; }
    static BlockController& Blocks() { return *BlockController::Instance; }

    void Open(int level) { host.emplace("Dunmerel", level); }
    bool WaitFor(std::function<bool()> what, double seconds = 20) {
        for (double end = host->time() + seconds; host->time() < end; host->Frame())
            if (what()) return true;
        return false;
    }
    bool Settled() {
        return WaitFor([] { return Play().currentGameState == GameState::PLAY; });
    }
    // A finger that carries a block to a column.
    void Slide(const Ref<BlockObj>& block, int column) {
        const Vector3 from = block->transform->position();
        auto pixels = [](Vector3 place) { return Vector2(Play().GameCamera->WorldToScreenPoint(place)); };
        Play().OnTouchStart(pixels(from), block->boxObjs[0]);
        Play().OnDrag(pixels({float(column), from.y, 0}), nullptr);
        Play().OnTouchEnd({}, nullptr);
        host->RunFor(0.1);
    }

    // An empty board, on which a test sets its own blocks.
    void Clear() {
        ASSERT_TRUE(Settled());
        Play().ClearAllDataBeginGame(false, true);
        host->Frame();
    }
    static Ref<BlockObj> Put(int column, int row, int width, int color = 0, bool rainbow = false) {
        auto block = Blocks().CreateBlockLineTutorial({{column, width}}, {width - 1})[0];
        block->transform->position({float(column), float(row), 0});
        block->colorID = color;
        block->BlockSpecial = rainbow;
        block->UpdateBoxGrid();
        return block;
    }
};

// What stands on the board: nothing overlaps, floats, hangs between two cells or fills a row.
static std::string Faults() {
    auto& play = *PlayingController::Instance;
    std::map<std::pair<int, int>, Ref<BlockObj>> cells;
    std::string faults;
    const auto blocks = BlockController::Instance->GetBlockInBoard();
    for (auto& block : blocks) {
        const Vector3 at = block->transform->position();
        const int x = block->GetIntPositionX(), y = block->GetIntPositionY();
        if (at.x != float(x) || at.y != float(y)) faults += Format("off its cell: {} {}\n", at.x, at.y);
        for (int i = 0; i < block->blockType; ++i) {
            if (x + i < 0 || x + i >= play.gridWidth || y >= play.gridHeight) faults += Format("outside: {} {}\n", x + i, y);
            else if (play.gridInGame[y].gridList[x + i] != block->boxObjs[i]) faults += Format("not in the grid: {} {}\n", x + i, y);
            if (!cells.emplace(std::pair(x + i, y), block).second) faults += Format("overlap: {} {}\n", x + i, y);
        }
    }
    for (auto& block : blocks) {
        const int x = block->GetIntPositionX(), y = block->GetIntPositionY();
        bool held = y == 0;
        for (int i = 0; i < block->blockType; ++i) held |= cells.contains({x + i, y - 1});
        if (!held) faults += Format("floats: {} {}\n", x, y);
    }
    for (int y = 0; y < play.gridHeight; ++y) {
        int filled = 0;
        for (int x = 0; x < play.gridWidth; ++x) filled += cells.contains({x, y});
        if (filled == play.gridWidth) faults += Format("a full row: {}\n", y);
    }
    return faults;
}

TEST_F(DunmerelTest, AfterAnyMoveTheBoardSettlesWithoutOverlapsOrFloatingBlocks) {
    const int moves = std::getenv("THOROUGH") ? 4000 : 300;
    Open(2);
    for (bool small : {true, false}) {
        GameController::Instance->OnEventChangeBoard(small);
        host->entry->Reset();
        auto level = GameSetting::Level();
        level->m_winPoint = 1'000'000;
        level->m_rainbowPro = 30;
        for (int move = 0; move < moves / 2; ++move) {
            if (!WaitFor([&] { return Play().currentGameState == GameState::PLAY || host->entry->finished(); }))
                FAIL() << "it never settled";
            if (host->entry->finished()) {  // lost: again
                host->entry->Reset();
                GameSetting::Level()->m_winPoint = 1'000'000;
                GameSetting::Level()->m_rainbowPro = 30;
                continue;
            }
            ASSERT_EQ(Faults(), "") << "after move " << move << (small ? "" : " on the large board");
            const auto blocks = Blocks().GetBlockInBoard();
            Slide(blocks[Random::Range(0, blocks.count())], Random::Range(-2, 12));
        }
    }
}

// After a slow frame the next one comes at once.
TEST_F(DunmerelTest, ABlockThatFillsARowClearsItHoweverSoonTheNextFrameComes) {
    Open(2);
    Clear();
    Put(0, 0, 3);
    Put(3, 0, 3);
    auto block = Put(4, 1, 2);
    Play().SetStateGame(GameState::PLAY);
    Time::Drive(1 / 240.);
    Slide(block, 6);
    ASSERT_TRUE(Settled());
    EXPECT_EQ(Play().currentScore, 16);
}

TEST_F(DunmerelTest, AFingerThatComesWhileBlocksFallCarriesNone) {
    Open(2);
    Clear();
    auto block = Put(2, 0, 2);
    host->Touches(Format("{} drag world 2.5 0.5 0 hold 0.2 to world 5 0.5 0 in 0.2", host->time()));
    host->RunFor(0.1);
    Play().SetStateGame(GameState::PLAY);
    host->RunFor(0.25);
    EXPECT_EQ(block->transform->position().x, 2);
}

TEST_F(DunmerelTest, TheTutorialTakesOnlyTheDropThatItTeaches) {
    Open(1);
    host->RunFor(0.2);
    GameController::Instance->OnEventRestart();  // before its first row has come
    ASSERT_TRUE(Settled());
    host->RunFor(0.2);
    auto& hand = TutorialManager::Instance->handObject;
    EXPECT_TRUE(hand->activeSelf());
    GameController::Instance->OnEventRestart();
    EXPECT_FALSE(hand->activeSelf());
    ASSERT_TRUE(Settled());
    host->RunFor(0.2);
    auto at = [](int x, int y) { return BlockOf(Play().gridInGame[y].gridList[x]); };
    for (auto [x, y, to] : {std::tuple(3, 1, 4), {2, 0, 5}, {0, 1, 1}}) {
        auto block = at(x, y);
        Slide(block, to);
        EXPECT_EQ(block->GetIntPositionX(), x);
        EXPECT_EQ(Play().currentGameState, GameState::PLAY);
    }
    Slide(at(3, 1), 5);
    ASSERT_TRUE(Settled());
    EXPECT_TRUE(Blocks().Tutorial_step_2);
    EXPECT_GE(Play().currentScore, 16);
    host->RunFor(0.2);
    Slide(at(6, 2), 3);
    ASSERT_TRUE(Settled());
    EXPECT_FALSE(Blocks().tutorial);
    EXPECT_EQ(Preferences::GetInt("Tutorial"), 1);
}

TEST_F(DunmerelTest, RowsScoreByWidthColourAndCombo) {
    Open(2);
    Clear();
    auto pass = [] {
        Play().score = 0;
        Play().DeleteLine();
        return Play().score;
    };
    Put(0, 0, 3);
    Put(3, 0, 2);
    Put(5, 0, 2);
    Put(7, 0, 1);
    EXPECT_EQ(pass(), 16);
    Put(0, 0, 4);
    Put(4, 0, 2, DoubleColor);
    Put(6, 0, 2);
    EXPECT_EQ(pass(), (8 + 8 + 4) * 2);  // the second row of the turn

    Play().comboBlockLine = 0;  // a rainbow takes along what touches it above and below, once
    Put(0, 1, 4, 7, true);
    Put(4, 1, 4);
    Put(0, 0, 2);
    Put(2, 0, 1);
    Put(6, 0, 2);
    Put(3, 2, 3);
    EXPECT_EQ(pass(), 2 * (4 + 4 + 2 + 1 + 3));
    EXPECT_EQ(Blocks().GetBlockInBoard().count(), 1);
}

// Nothing in the game opens these: neither boosters, nor chains, nor a second chance.
TEST_F(DunmerelTest, WhatOnlyScriptsCallWorks) {
    Open(2);
    Clear();
    auto boosters = BoosterController::Instance;
    Put(0, 0, 2);
    Put(0, 3, 1);
    auto target = Put(4, 0, 3);
    boosters->ShowGrid(target);
    EXPECT_THAT(boosters->gridsPosition, testing::Contains(Vector3(3, 1, 0)));
    EXPECT_EQ(boosters->gridsPosition.count(), 2 * 9);
    boosters->HideGrid(target);

    boosters->OnEventUseBooster(int(BoosterType::ONE_BLOCK_DESTROY));
    boosters->destroyObj = target->object;
    Play().DeleteLine();
    EXPECT_EQ(Blocks().GetBlockInBoard().count(), 2);
    boosters->OnEventUseBooster(int(BoosterType::ONE_BLOCK_DESTROY));  // it was the only one
    EXPECT_EQ(boosters->boosterType, BoosterType::NONE);
    EXPECT_EQ(Preferences::GetInt("ONE_BLOCK_DESTROY", 7), 0);

    host->Touches(Format("{} tap world 4 3 0", host->time() + 0.1));
    host->RunFor(0.3);
    boosters->OnEventUseBooster(int(BoosterType::ONE_ROW_DESTROY));
    Play().DeleteLine();
    host->RunFor(2);
    EXPECT_EQ(Blocks().GetBlockInBoard().count(), 1);

    auto chained = Put(0, 1, 4), other = Put(4, 1, 4);
    chained->hasBlockChain = true;
    Play().DeleteLine();
    EXPECT_TRUE(chained && !chained->Destroy && !chained->hasBlockChain && other->Destroy);

    auto title = As<RectTransform>(Play().level->transform);
    UIAnimation::Alpha(title, 0.5f, 0.2f)->Play();
    UIAnimation::Width(title, 300, 0.2f)->Play();
    host->RunFor(0.5);
    EXPECT_EQ(title->sizeDelta().x, 300);
    EXPECT_FALSE(title->object->GetComponent<UIAnimation>() || title->object->GetComponent<CanvasGroup>());

    GameController::Instance->OnEventRestart();
    ASSERT_TRUE(Settled());
    EXPECT_EQ(Faults(), "");
    Play().SecondChance();
    Play().ResetManualUpdate();
    host->RunFor(2);
    EXPECT_EQ(Play().currentGameState, GameState::PLAY);
    Play().GoToMainMenu();
    host->RunFor(0.5);
    EXPECT_THAT(Blocks().GetBlockInBoard(), IsEmpty());
}
