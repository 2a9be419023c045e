// Whole roads to a win and a loss are in tests/touches/.
#include "engine/math/random.h"
#include "minigames/games/board_and_chase/chase/ChessManager.h"
#include "minigames/games/board_and_chase/chase/Lostrava.h"
#include "minigames/games/board_and_chase/chase/Panels.h"
#include "minigames/games/board_and_chase/chase/Scenery.h"
#include "tests/minigames/games/GameTest.h"

using Chase::E_PointType;
using Point = Ref<Chase::MovePoint>;
using ChaseTest = GameTest;

static std::map<Chase::MovePoint*, int> BreadthFirst(Point start) {
    std::map<Chase::MovePoint*, int> distance;
    List<Point> queue{start};
    for (int i = 0; i < queue.count(); ++i) {
        const Point at = queue[i];
        if (at->pointType == E_PointType::Exit) continue;
        for (auto& next : at->connectPointList)
            if (next->isEnpty && distance.emplace(next.get(), distance[at.get()] + 1).second) queue.Add(next);
    }
    return distance;
}

TEST_F(ChaseTest, TheRouteSearchAgreesWithABreadthFirstSearch) {
    for (int round = 0; round < 300 && !HasFailure(); ++round) {
        auto root = CreateObject("Board");
        auto board = root->AddComponent<Chase::PointManager>();
        auto& all = board->allPoint;
        for (int i = Random::Range(2, 30); i > 0; --i) all.Add(CreateObject("Point", root->transform)->AddComponent<Chase::MovePoint>());
        const Point thief = all[0];
        for (auto& point : all) {
            for (auto& other : all)  // one-way links
                if (other != point && Random::Range(0, all.count()) < 3) point->connectPointList.Add(other);
            point->isEnpty = point != thief && Random::Value() > 0.15f;
            if (point == thief || Random::Value() > 0.15f) continue;
            point->pointType = E_PointType::Exit;
            board->endPoint.Add(point);
        }

        auto expected = BreadthFirst(thief);
        thief->GetAllMovePoint();
        int nearest = 0;
        for (auto& point : all) {
            EXPECT_EQ(point->step, expected[point.get()]);
            if (point->step == 0) continue;
            EXPECT_EQ(point->frontPoint->step, point->step - 1);
            EXPECT_TRUE(point->frontPoint->connectPointList.Contains(point));
            EXPECT_EQ(thief->canMovePointList.Contains(point), point->step == 1);
            if (point->pointType == E_PointType::Exit && (nearest == 0 || point->step < nearest)) nearest = point->step;
        }
        auto exit = board->GetNextPoint();
        EXPECT_EQ(exit ? exit->step : 0, nearest);
        DestroyNow(root);
    }
}

TEST_F(ChaseTest, ALightHoldsThePieceThatStartsAtItForTwoTurnsInSeven) {
    tq::NativeHost host("RoTrovadin", 6);
    auto chess = FindComponent<RoTrovadin::ChessManager>();
    auto police = FindComponent<RoTrovadin::PlayerController>();
    auto taken = chess->lightList[0], empty = chess->lightList[1];
    police->NowPoint = taken->NowPoint;
    host.Frame();
    for (int turn = 0; turn < 15; ++turn) {
        SCOPED_TRACE(turn);
        const bool red = turn % 7 >= 5;
        EXPECT_EQ(chess->isInLight(police), red);
        EXPECT_EQ(police->isRed, red);
        EXPECT_FALSE(taken->NowPoint->isEnpty);
        EXPECT_EQ(empty->NowPoint->isEnpty, !red);
        for (auto& light : chess->lightList) light->UpdateState();
    }
}

TEST_F(ChaseTest, PoliceWhoCannotMovePass) {
    tq::NativeHost host("RoTrovadin", 2);
    host.Frame();
    for (auto& police : FindAllComponents<RoTrovadin::PlayerController>()) police->NowPoint->connectPointList.clear();
    FindComponent<RoTrovadin::ChessManager>()->Delay();
    host.RunFor(10);
    EXPECT_THAT(host.results, ElementsAre(Lost));
}

TEST_F(ChaseTest, TheTutorialFreesAllPiecesAfterItsSteps) {
    tq::NativeHost host("RoTrovadin", 1);
    host.Frame();
    auto guide = FindComponent<RoTrovadin::Guide>();
    auto pieces = FindAllComponents<Chase::PlayerController>();
    for (int allowed : {1, 1, 1, 3, 3}) {
        EXPECT_EQ(std::ranges::count_if(pieces, [&](auto& piece) { return guide->CheckChoose(piece); }), allowed);
        guide->UpdateGuide();
    }
}

TEST_F(ChaseTest, DecorationsAndTheCarAnswerATap) {
    tq::NativeHost host("RoTrovadin", 2);
    auto town = FindComponent<RoTrovadin::Interactive>();
    host.Touches("0.5 tap Part1/5\n0.7 tap Car");
    host.RunFor(0.85);
    EXPECT_GT(town->clickInterval2, 0);
    EXPECT_EQ(town->clickInterval1, 0);
    EXPECT_FALSE(town->canCarClick);
    host.RunFor(0.5);
    EXPECT_TRUE(town->canCarClick);
}

TEST_F(ChaseTest, TheDevelopersKeyWinsAndNothingRestartsAfterThat) {
    tq::NativeHost host("RoTrovadin", 2);
    auto first = FindComponent<RoTrovadin::LevelEnter>();
    first->OnReset();
    EXPECT_FALSE(first);
    host.Frame();
    Input::FeedKey(Key::M, true);
    host.RunFor(0.1);
    EXPECT_THAT(host.results, ElementsAre(Won));

    auto second = FindComponent<RoTrovadin::LevelEnter>();
    second->OnReset();
    second->OnClickRestBtn();
    EXPECT_TRUE(second);
}

TEST_F(ChaseTest, ASoundCanBeStopped) {
    tq::NativeHost host("RoTrovadin", 2);
    host.Frame();
    auto sounds = FindComponent<RoTrovadin::MusicManager>();
    sounds->PlayMusic(Chase::Caught);
    EXPECT_TRUE(sounds->GetComponent<AudioSource>()->isPlaying());
    sounds->StopMusic();
    EXPECT_FALSE(sounds->GetComponent<AudioSource>()->isPlaying());
}

TEST_F(ChaseTest, CopiesThatAreOpenTogetherKeepApart) {
    tq::NativeHost first("RoTrovadin", 2), copy("PexRoTrovadinNew", 1);
    pexrotrovadinnew::RoTrovadinEnter::Instance()->showLevel = 7;
    first.Frame();
    auto caption = [](auto& host) {
        return host.entry->gameObj->template GetComponentInChildren<RoTrovadin::GamePanel>()->txtLevel->text();
    };
    EXPECT_EQ(caption(first), "Level 2");
    EXPECT_EQ(caption(copy), "Level 7");
    first.entry->gameObj->GetComponentInChildren<RoTrovadin::GameManager>()->GameOver(true);
    first.RunFor(1.2);
    EXPECT_THAT(first.results, ElementsAre(Won));
    EXPECT_THAT(copy.results, IsEmpty());
}

TEST_F(ChaseTest, TheSmallerChasePlaysOnAfterTheHostsFail) {
    tq::NativeHost host("Lostrava", 1);
    auto panel = FindComponent<Lostrava::GamePanel>();
    for (bool on : {false, true}) {
        panel->UpdateInfo(on);
        EXPECT_EQ(panel->btnImg->sprite(), on ? panel->vibratorOnSprite : panel->vibratorOffSprite);
    }

    host.entry->Fail();
    host.Touches(*FolderSource("tests/touches/Lostrava")->Read("1-win.txt"));
    host.RunFor(5);
    EXPECT_THAT(host.results, ElementsAre(Lost, Won));
}

TEST_F(ChaseTest, AnOfficerTakenUpDuringHisMoveFollowsTheFinger) {
    tq::NativeHost host("Lostrava", 1);
    host.Touches("0.8 drag Police1 to c2 in 0.1\n+0.3 drag Police1 to b2 in 0.1\n+0.3 drag Police1 to b1 in 0.1");
    host.RunFor(4);
    EXPECT_THAT(host.results, ElementsAre(Won));
}
