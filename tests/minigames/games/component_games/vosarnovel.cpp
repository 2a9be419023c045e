// Whole roads to a win and a loss are in tests/touches/.
#include "engine/data/record.h"
#include "minigames/games/component_games/vosarnovel/CameraMgr.h"
#include "minigames/games/component_games/vosarnovel/lessons/Lessons.h"
#include "minigames/games/component_games/vosarnovel/Level.h"
#include "minigames/games/component_games/vosarnovel/ProgressMgr.h"
#include "tests/minigames/games/GameTest.h"

namespace DezoroRevo::VoSarnovel {

class VoSarnovelTest : public GameTest {
protected:
    template<class T> static Ref<T> Mgr() { return TrelmGame::GetMgr<T>(); }
    static std::string Board() {  // the points and pieces that stand
        Mgr<SnapshotMgr>()->Snapshot();
        const auto board = ToJson(*Mgr<SnapshotMgr>()->curMap()).Write();
        const auto before = Mgr<SnapshotMgr>()->saveMapStack.Take(Mgr<SnapshotMgr>()->saveMapStack.count() - 1);
        Mgr<SnapshotMgr>()->curMap(before);
        return board;
    }
    static void Choose(const char* kind) {
        const auto ui = Mgr<SarnUIMgr>();
        const std::string name = kind;
        (name == "Road" ? ui->roadBtn : name == "Wood" ? ui->woodBtn : name == "Rope" ? ui->ropeBtn : ui->steelBtn)->onClick().Invoke();
    }
    static Vector2 OnScreen(Vector2 node) { return Mgr<CameraMgr>()->camMain->WorldToScreenPoint({node, -3.3f}); }
    static void Lay(Vector2 from, Vector2 to) {
        const auto bars = Mgr<BarCreatorUIMgr>();
        const auto view = bars->GetView(Mgr<GridMgr>()->PointAt(from));
        auto finger = std::make_shared<PointerEvent>();
        finger->position = OnScreen(to);
        bars->StartCreate(view, finger, 0);
        bars->EndCreate(view, finger, false, true);
    }
    static int Pieces() { return Mgr<SupportsMgr>()->connections.count(); }
};

TEST_F(VoSarnovelTest, RandomBuildingAndAsManyUndosGiveTheFirstBoard) {
    tq::NativeHost host("VoSarnovel", 3);
    host.RunFor(0.5);
    const auto saved = Mgr<SnapshotMgr>();
    const auto grid = Mgr<GridMgr>();
    const std::string first = Board();
    int most = 0;
    for (int round = 0; round < 6; ++round) {
        for (int step = 0; step < 25; ++step) {
            Choose(std::array{"Road", "Wood", "Rope", "Steel"}[size_t(Random::Range(0, 4))]);
            const auto any = grid->allPoints[Random::Range(0, grid->allPoints.count())].point;
            const Vector2 from = any->posInGrid(), to = from + Vector2(float(Random::Range(-4, 5)), float(Random::Range(-4, 5)));
            const int act = Random::Range(0, 8);
            if (act == 0 && Pieces()) Mgr<BarCreatorUIMgr>()->OnDoubleClickDestroySupport(Mgr<SupportsMgr>()->connections[0].support);
            else if (act == 1) saved->ClearCurMap();
            else if (act == 2 && any->notStatic) {
                const auto bars = Mgr<BarCreatorUIMgr>();
                auto finger = std::make_shared<PointerEvent>();
                finger->position = OnScreen(to);
                bars->StartMove(bars->GetView(any), finger, 0);
                host.Frame();
                bars->EndMove(bars->GetView(any), finger, false);
            } else Lay(from, to);
            most = std::max(most, Pieces());
            if (step % 5 == 0) host.Frame();
            for (auto& known : Mgr<SupportsMgr>()->connections)
                for (auto& end : {known.connection->a, known.connection->b}) ASSERT_EQ(grid->PointAt(end->posInGrid()), end);
        }
        const std::string built = Board();  // comes back equal from its text
        saved->LoadMapFroLevelMap(built);
        saved->SyncCurrentMap();
        EXPECT_EQ(Board(), built);
        while (!saved->saveMapStack.empty()) saved->PreStop();
        EXPECT_EQ(Board(), first);
        host.Frame();
        EXPECT_EQ(Mgr<BarCreatorUIMgr>()->barParent->childCount(), 0);
    }
    EXPECT_GT(most, 8);
}

TEST_F(VoSarnovelTest, APieceAlongAnotherOneSplitsIt) {
    tq::NativeHost host("VoSarnovel", 3);
    host.RunFor(0.5);
    Lay({-4, 0}, {0, 0});
    Lay({-4, 0}, {-2, 0});  // nothing: it would lie on the first
    EXPECT_EQ(Pieces(), 1);
    Choose("Rope");
    Lay({-4, -3}, {-2, 0});
    EXPECT_EQ(Pieces(), 3);
    EXPECT_EQ(Mgr<SupportsMgr>()->curMoney, 2 * 20 + 2 * 20 + 10 * std::sqrt(13.f));
}

TEST_F(VoSarnovelTest, StoppingKeepsTheBridgeAndAResetInARunDiscardsIt) {
    tq::NativeHost host("VoSarnovel", 3);
    host.RunFor(0.5);
    Lay({-4, 0}, {0, 0});
    for (bool stops : {true, false}) {
        const auto bars = Mgr<BarCreatorUIMgr>();  // a finger still draws another piece
        auto finger = std::make_shared<PointerEvent>();
        finger->position = OnScreen({0, 0});
        const auto view = bars->GetView(Mgr<GridMgr>()->PointAt({4, 0}));
        view->OnPointerDown(*finger);
        view->OnBeginDrag(*finger);
        Mgr<SarnUIMgr>()->StartBtn->onClick().Invoke();
        host.RunFor(2.5);  // it hangs from one end meanwhile
        EXPECT_EQ(Mgr<ProgressMgr>()->state(), "running");
        EXPECT_FALSE(bars->isCreating);
        stops ? Mgr<SarnUIMgr>()->inGameQuitBtn->onClick().Invoke() : host.entry->Reset();
        host.RunFor(0.5);
        EXPECT_EQ(Mgr<ProgressMgr>()->state(), "drawing");
        EXPECT_EQ(Pieces(), stops ? 1 : 0);
    }
    EXPECT_THAT(host.results, IsEmpty());
}

// What a run or an undo gives back to the pools is lent again, as good as new.
TEST_F(VoSarnovelTest, AGoodBridgeStaysGoodHoweverOftenItIsLaid) {
    tq::NativeHost host("VoSarnovel", 3);
    host.RunFor(0.5);
    Lay({-4, 0}, {0, 0});
    Mgr<SnapshotMgr>()->PreStop();
    for (float x : {-4.f, 0.f}) Lay({x, 0}, {x + 4, 0});
    Choose("Rope");
    Lay({0, 0}, {0, 4});
    Mgr<BarCreatorUIMgr>()->isAutoConnect = false;
    for (int run = 0; run < 12; ++run) {
        Mgr<SarnUIMgr>()->StartBtn->onClick().Invoke();
        host.RunFor(0.3);
        Destroy(Mgr<SupportsMgr>()->connections.Last().support->startJoint);  // the rope tears at its end
        host.RunFor(0.1);
        Mgr<SarnUIMgr>()->inGameQuitBtn->onClick().Invoke();
        host.RunFor(0.8);
    }
    Mgr<SarnUIMgr>()->StartBtn->onClick().Invoke();
    host.RunFor(15);
    EXPECT_THAT(host.results, ElementsAre(Won));
}

TEST_F(VoSarnovelTest, OtherFingersDontSpoilAPiece) {
    struct Case {
        const char *touches, *what;
        float money;
    };
    for (auto& [touches, what, money] : {
             Case{"0.1 tap Kinds/Steel\n0.5 drag world 4 0 -3.3 by 0.02 0 hold 0.1", "a twitch lays nothing", 0},
             Case{"0.1 tap Kinds/Rope\n0.5 drag world -4 0 -3.3 to world 3 0 -3.3 in 0.3 hold 0.6\n1 second tap Kinds/Road",
                  "the kind chosen meanwhile is the next one's", 60},
             Case{"0.1 drag world -4 0 -3.3 to world 0 0 -3.3 in 0.3\n1 drag world 0 0 -3.3 to world 3 0 -3.3 in 0.3 hold 0.6\n"
                  "1.5 second tap Undo",
                  "an undo takes the piece from the finger", 0},
             Case{"0.1 drag world -4 0 -3.3 to world 0 0 -3.3 in 0.3\n1 drag world -2.3 0 -3.3 by 0 0.05 hold 0.2\n"
                  "1 second drag world -1.7 0 -3.3 by 0 -0.05 hold 0.2",
                  "a pinch over a piece leaves it", 80},
             Case{"0.1 drag 0.1 0.85 to 0.3 0.7 in 1\n0.2 second drag world 4 0 -3.3 to 0.6 0.65 in 1",
                  "a pinch from a point on lays nothing", 0},
             Case{"0.1 drag world 4 0 -3.3 to 0.6 0.65 in 1\n0.2 second drag 0.1 0.85 to 0.3 0.7 in 1", "nor does its other finger", 0},
         }) {
        tq::NativeHost host("VoSarnovel", 3);
        host.Touches(touches);
        host.RunFor(3);
        EXPECT_EQ(Mgr<SupportsMgr>()->curMoney, money) << what;
    }
}

// The lesson that comes again would look for what the player has changed.
TEST_F(VoSarnovelTest, AResetAfterALossGivesALessonItsBridgeBack) {
    tq::NativeHost host("VoSarnovel", 2);
    host.RunFor(0.5);
    const int first = Pieces();
    Mgr<Tutorial::TutorialMgr>()->Finished(true);
    Mgr<BarCreatorUIMgr>()->OnDoubleClickDestroySupport(Mgr<SupportsMgr>()->connections.Last().support);
    Mgr<SarnUIMgr>()->StartBtn->onClick().Invoke();
    for (int i = 0; i < 20 && host.results.empty(); ++i) host.RunFor(1);
    EXPECT_EQ(Mgr<ProgressMgr>()->state(), "fail");
    host.entry->Reset();
    host.RunFor(1);
    EXPECT_EQ(Mgr<ProgressMgr>()->state(), "drawing");
    EXPECT_EQ(Pieces(), first);
    EXPECT_EQ(Mgr<Tutorial::TutorialMgr>()->curTutorial->currentStepIndex, 0);
}

TEST_F(VoSarnovelTest, NothingStartsAboveTheBudgetAndTheSwitchesAreStored) {
    for (bool second : {false, true}) {
        tq::NativeHost host("VoSarnovel", 3);
        host.RunFor(0.5);
        const auto ui = Mgr<SarnUIMgr>();
        EXPECT_EQ(ui->gridToggle->isOn(), !second);
        ui->gridToggle->isOn(false);
        Choose("Steel");
        Mgr<BarCreatorUIMgr>()->isAutoConnect = false;
        for (float x : {-1.f, 0.f, 1.f, 2.f}) Lay({-4, 0}, {x, -2});
        ui->StartBtn->onClick().Invoke();
        host.RunFor(0.5);
        EXPECT_EQ(Mgr<ProgressMgr>()->state(), "drawing");
        EXPECT_EQ(ui->StartBtn->showTextRect->GetComponentInChildren<Text>(true)->text(), SarnUIMgr::lang_str4);
    }
}

TEST_F(VoSarnovelTest, ALessonTakesTwoQuickPressesForADoubleOneWhereverTheyAre) {
    tq::NativeHost host("VoSarnovel", 2);
    host.Touches("1 tap 0.2 0.4\n+0.1 tap 0.8 0.4");
    host.RunFor(0.5);
    const auto lesson = Mgr<Tutorial::TutorialMgr>()->curTutorial;
    lesson->At(1)->actionType = lesson->At(0)->actionType;  // any press will do
    host.RunFor(1);
    EXPECT_EQ(lesson->currentStepIndex, 1);
}

TEST_F(VoSarnovelTest, ALessonEndsInTheSameViewOnATallScreen) {
    tq::NativeHost host("VoSarnovel", 3);
    host.RunFor(0.5);
    const auto camera = Mgr<CameraMgr>();
    camera->camRatio = 1.2f;
    camera->BackFov(0.1f);
    host.RunFor(0.2);
    EXPECT_EQ(camera->camMain->fieldOfView, 60);
}

// Each lesson does on the game what its steps teach.
TEST_F(VoSarnovelTest, EveryLessonCanBeFollowed) {
    struct Case {
        Class& lesson;
        int steps, pieces;
    };
    for (auto& [lesson, steps, pieces] :
         {Case{classOf<Tutorial_level3>, 3, 1}, Case{classOf<Tutorial_level4>, 3, 1}, Case{classOf<Tutorial_level5>, 3, 0},
          Case{classOf<Tutorial2_level2>, 3, 1}, Case{classOf<Tutorial2_Level3>, 2, 0}, Case{classOf<Tutorial2_Level4>, 4, 0}}) {
        tq::NativeHost host("VoSarnovel", 3);
        host.RunFor(0.5);
        Lay({4, -3}, {4, 0});
        Mgr<BarCreatorUIMgr>()->isAutoConnect = false;
        const auto level = Mgr<SarnLevelMgr>()->curLevel;
        const auto course = As<Lesson>(level->object->AddComponent(lesson));
        course->tutorialSo = New<Tutorial::TutorialSo>();
        for (int i = 0; i < steps; ++i) course->tutorialSo->tutorialSteps.Add(std::make_shared<Tutorial::TutorialStep>());
        if (auto laying = As<PieceLesson>(course)) {
            laying->point1Pos = {-4, 0};
            laying->point2Pos = {-4, -3};
        }
        if (auto budget = As<Tutorial2_Level3>(course)) {
            budget->barToDestroyedPoint1Pos = {4, -3};
            budget->barToDestroyedPoint2Pos = {4, 0};
        }
        Mgr<ProgressMgr>()->StartRoutine(Mgr<ProgressMgr>()->GenTutorial());
        host.RunFor(0.3);
        const auto finger = Mgr<Tutorial::TutorialMgr>()->eventData = std::make_shared<PointerEvent>();
        finger->position = OnScreen({-4, -3});
        for (int i = 0; i < steps; ++i) {
            EXPECT_EQ(course->currentStepIndex, i) << lesson.name;
            course->curStep()->Complete();
            host.Frame();
        }
        EXPECT_TRUE(Mgr<ProgressMgr>()->tutorialMgr->isFinished) << lesson.name;
        EXPECT_EQ(Pieces(), pieces + (lesson.name == classOf<Tutorial2_Level3>.name ? 0 : 1)) << lesson.name;
    }
}

}
