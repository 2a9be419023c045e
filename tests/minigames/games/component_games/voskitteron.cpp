// Whole roads to a win and a loss are in tests/touches/.
#include "minigames/games/component_games/voskitteron/Pieces.h"
#include "minigames/games/component_games/voskitteron/ProgressMgr.h"
#include "minigames/games/component_games/voskitteron/Worm.h"
#include "tests/minigames/games/GameTest.h"

using testing::HasSubstr;
using testing::Not;

namespace DezoroRevo::VoSkitteron {

class VoSkitteronTest : public GameTest {
protected:
    static Ref<SkitteronTrelmLevel> Level() { return TrelmGame::GetMgr<TrelmLevelMgr>()->curLevel; }
    static Ref<Worm> TheWorm() { return Level()->GetComponentInChildren<Worm>(true); }
    static Ref<GridMgr> Grid() { return TrelmGame::GetMgr<GridMgr>(); }
    static std::string State() { return TrelmGame::GetMgr<ProgressMgr>()->state(); }

    // What stands where, the worm last. With a "?" what the grid doesn't know, or whose picture is elsewhere.
    static std::string Board() {
        std::multiset<std::string> pieces;
        auto text = [](const Ref<GridMono>& piece, bool shown, const Ref<Transform>& picture) {
            const auto cell = piece->gridIndex();
            Ref<GridMono> known;
            Grid()->TryGet(cell, known);
            const bool right = known == piece && Vector3::Distance(picture->position(), piece->transform->position()) < 0.01f;
            return Format("{} {},{}{}\n", piece->type().name, cell.x, cell.y, !shown ? " hidden" : right ? "" : "?");
        };
        for (auto& mono : Grid()->allList)
            if (auto box = As<Box>(mono)) pieces.insert(text(box, box->render->enabled(), box->renderParent));
            else if (auto food = As<Food>(mono)) pieces.insert(text(food, food->object->active(), food->transform));
        std::string all;
        for (auto& piece : pieces) all += piece;
        for (auto& part : TheWorm()->partList) all += text(part, part->render->enabled(), part->rotator);
        return all;
    }

    // A board of eleven rows in the place of level 1.
    static void PlayOn(const std::string& rows, const std::string& wormCells) {
        const auto level = ParseTemplate(
            R"({"DezoroRevo.VoSkitteron.SkitteronTrelmLevel": {}, "children": [
                {"use": "dezororevo/voskitteron/levels/board", "height": 11, "rows": [)" +
                rows + R"(]},
                {"use": "dezororevo/voskitteron/pieces/worm", "cells": )" +
                wormCells + "}]}",
            "test");
        TrelmGame::GetMgr<TrelmLevelMgr>()->levelParts[1] = level->GetComponent<SkitteronTrelmLevel>();
    }
};

// The worm can fall far, die on spikes and gears, push boxes off spikes and lose them over the edge.
TEST_F(VoSkitteronTest, AsManyUndosAsMovesGiveTheFirstBoard) {
    int deaths = 0, meals = 0;
    for (int seed = 1; seed <= 12; ++seed) {
        tq::NativeHost host("VoSkitteron", 1);
        PlayOn(R"(".fb.....", "..^b....", "=====...", "", "", "", "", "", "", ".f...f.b", "=====*==")",
               "[[1, 9, 0], [0, 9, 0], [0, 10, 0]]");
        host.RunFor(1);
        Random::Seed(seed);
        const auto ui = TrelmGame::GetMgr<UIMgr>();
        const std::string first = Board();
        for (int i = 0; i < 40; ++i) {
            deaths += State() == "fail";
            (State() == "fail" ? ui->back : ui->ButtonOf(Directions[Random::Range(0, 4)]))->Click();
            host.RunFor(Random::Range(0.05f, 0.5f));
        }
        host.RunFor(1.2);
        EXPECT_THAT(Board(), Not(HasSubstr("?"))) << "seed " << seed;
        meals += TheWorm()->partList.count() - 3;
        for (int i = 0; i < 200 && Grid()->snapshotIndex > 0; ++i) {
            ui->back->Click();
            EXPECT_NE(State(), "fail") << "seed " << seed;
            host.RunFor(0.1);
        }
        host.RunFor(1.2);
        EXPECT_EQ(Board(), first) << "seed " << seed;
        EXPECT_THAT(host.results, IsEmpty());
    }
    EXPECT_TRUE(deaths > 0 && meals > 0) << deaths << " deaths, " << meals << " meals";
}

TEST_F(VoSkitteronTest, AForcedLossTakesAWinBackThatIsStillCelebrated) {
    tq::NativeHost host("VoSkitteron", 1);
    host.RunFor(1);
    TrelmGame::GetMgr<ProgressMgr>()->FireWinRun();
    EXPECT_TRUE(host.entry->winIsSure());
    TrelmGame::Instance()->ForceLose();
    host.RunFor(3);
    EXPECT_THAT(host.results, ElementsAre(Lost));
}

TEST_F(VoSkitteronTest, AMoveRightAfterALongFallTakesThePictureAlong) {
    tq::NativeHost host("VoSkitteron", 1);
    PlayOn(R"("", "=", "", "", "", "", "", "", "", "", "========")", "[[2, 10, 0], [1, 10, 0], [0, 10, 0]]");
    host.RunFor(1);
    for (int moves = 0; moves < 2; ++moves) {
        TrelmGame::GetMgr<UIMgr>()->right->Click();
        while (!TheWorm()->canInput) host.Frame();
    }
    host.RunFor(1);
    EXPECT_EQ(TheWorm()->head()->gridIndex(), Vector2Int(4, 1));
    EXPECT_THAT(Board(), Not(HasSubstr("?")));
}

// Boxes wait for a long fall elsewhere, and may come down at any time.
TEST_F(VoSkitteronTest, ABoxLandsOnAFallingWorm) {
    tq::NativeHost host("VoSkitteron", 1);
    PlayOn(R"("", "", "", "", ".b", "", "", "", ".f", "", "===")", "[[1, 3, 0], [1, 4, 0], [1, 5, 0]]");
    host.RunFor(1);
    TrelmGame::GetMgr<UIMgr>()->down->Click();
    host.RunFor(0.2);
    Level()->GetComponentInChildren<Box>()->Drop2();
    host.RunFor(1);
    EXPECT_THAT(Board(), Not(HasSubstr("?")));
}

// The box has left the level, so that nothing can land on it.
TEST_F(VoSkitteronTest, WhoFollowsABoxOverTheEdgeDies) {
    tq::NativeHost host("VoSkitteron", 1);
    PlayOn(R"("", "", "", "", "", "", "", "", "", "..b", "===")", "[[1, 1, 0], [0, 1, 0], [0, 2, 0]]");
    host.RunFor(1);
    const std::string first = Board();
    for (int moves = 0; moves < 4; ++moves) {
        EXPECT_EQ(State(), "running");
        TrelmGame::GetMgr<UIMgr>()->right->Click();
        host.RunFor(0.4);
    }
    EXPECT_EQ(State(), "fail");
    for (int moves = 0; moves < 4; ++moves) {
        TrelmGame::GetMgr<UIMgr>()->back->Click();
        host.RunFor(0.5);
    }
    EXPECT_EQ(Board(), first);
}

TEST_F(VoSkitteronTest, AResetRewindsTheSameLevel) {
    tq::NativeHost host("VoSkitteron", 2);
    host.RunFor(1);
    const std::string first = Board();
    const auto level = Level();
    host.Touches("0 tap Right\n+0.6 tap Right\n+0.6 tap Right\n+0.6 tap Up\n+0.6 tap Right\n+0.6 tap Right");
    host.RunFor(4);
    EXPECT_EQ(TheWorm()->partList.count(), 4);
    host.entry->Reset();
    host.RunFor(1);
    EXPECT_EQ(Board(), first);
    EXPECT_EQ(Level(), level);
    EXPECT_EQ(State(), "running");
}

TEST_F(VoSkitteronTest, InTestModeADeathPlaysTheLevelAgain) {
    tq::NativeHost host("VoSkitteron", 3);
    host.RunFor(1);
    TrelmGame::GetMgr<ProgressMgr>()->isTesting = true;
    const auto worm = TheWorm();
    worm->SyncGridInfo1();
    for (auto& part : worm->partList) part->gridIndex(part->gridIndex() + Right * 3 + Up * 2);
    worm->SyncGridInfo2();
    EXPECT_TRUE(worm->Drop());  // onto the spikes, cell by cell
    host.RunFor(0.5);
    EXPECT_TRUE(worm->isDead && State() == "transition");
    host.RunFor(3);
    EXPECT_EQ(State(), "running");
    EXPECT_THAT(host.results, IsEmpty());
}

}
