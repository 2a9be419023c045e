// Whole roads to a win and a loss are in tests/touches/.
#include "minigames/games/line_drawing/gollimar/GameController.h"
#include "minigames/games/line_drawing/gollimar/Hazards.h"
#include "engine/ui/input.h"
#include "tests/minigames/games/GameTest.h"

using namespace GollimarGame;

class GollimarTest : public GameTest {
protected:
    static Ref<GameController> Game() { return GollimarEnter::Instance()->gameObj->GetComponentInChildren<GameController>(); }

    static void Touch(int finger, TouchPhase phase, Vector3 place) {
        Input::FeedTouch(finger, phase, Camera::main()->WorldToScreenPoint(place));
        Frame();
    }
    // Round the two of the first level; after half of the way something happens.
    static constexpr int Steps = 40;
    static Vector3 OnLoop(float step) {
        const float angle = 2 * Pi * step / Steps;
        return {-0.3f - 5 * std::sin(angle), 1.5f, -1.4f - 5 * std::cos(angle)};
    }
    static void DrawLoop(std::function<void()> halfway) {
        Touch(0, TouchPhase::Began, OnLoop(0));
        for (int i = 1; i <= Steps; ++i) {
            Touch(0, TouchPhase::Moved, OnLoop(float(i)));
            if (2 * i == Steps) halfway();
        }
        Touch(0, TouchPhase::Ended, OnLoop(Steps));
    }
};

TEST_F(GollimarTest, OddStrokesHarmNothing) {
    auto tap = [] {
        Touch(0, TouchPhase::Began, {3, 1.5f, 5});
        Touch(0, TouchPhase::Ended, {3, 1.5f, 5});
    };
    auto loopWith = [](int finger, TouchPhase phase, Vector3 place) { return [=] { DrawLoop([=] { Touch(finger, phase, place); }); }; };
    auto pause = [] { DrawLoop([] { RunFor(5); }); };
    auto thousands = [] {  // five times round
        Game()->OnBeginDrag(OnLoop(0));
        for (int i = 1; i < 5000; ++i) Game()->OnMove(OnLoop(float(i) * Steps / 1000));
        Game()->OnEndDrag(OnLoop(0));
    };
    struct {
        const char* name;
        std::function<void()> draw;
        const char* result;
    } strokes[] = {
        {"a mere tap", tap, Lost},
        {"it leaves the screen", loopWith(0, TouchPhase::Moved, {-90, 1.5f, 5}), Won},
        {"it crosses itself", loopWith(0, TouchPhase::Moved, {5.8f, 1.5f, -5}), Won},
        {"a second finger", loopWith(1, TouchPhase::Began, {0, 1.5f, 0}), Won},
        {"a pause", pause, Won},
        {"5,000 points", thousands, Won},
    };
    for (auto& s : strokes) {
        SCOPED_TRACE(s.name);
        tq::NativeHost host("Gollimar", 1);
        host.RunFor(0.2);
        s.draw();
        host.RunFor(12);
        EXPECT_THAT(host.messages, ElementsAre(s.result));
        Input::Reset();
    }
}

TEST_F(GollimarTest, ALassoThatNeverClosesLosesAfterTenSeconds) {
    tq::NativeHost host("Gollimar", 1);
    host.RunFor(0.2);
    DrawLoop([] {});
    Game()->ropeEdge->IsTear = true;
    EXPECT_FALSE(Game()->CheckWin());
    host.RunFor(9.9);
    EXPECT_THAT(host.messages, IsEmpty());
    EXPECT_EQ(Game()->gameUI->timeText->text(), "1");
    host.RunFor(0.2);
    EXPECT_THAT(host.messages, ElementsAre(Lost));
}

TEST_F(GollimarTest, AFigureDraggedAgainstABombBlowsUpThoseNearIt) {
    tq::NativeHost host("Gollimar", 2);
    host.RunFor(0.2);
    DrawLoop([] {});
    auto bomb = Game()->stageView->GetComponentInChildren<BombView>();
    auto others = Game()->stageView->GetOtherPositionTransforms();
    others[0]->transform->position(bomb->transform->position() + Vector3(0, 0, 1));
    host.RunFor(0.1);
    EXPECT_FALSE(bomb->IsBoom());
    EXPECT_TRUE(others[0]->IsDie);
    EXPECT_FALSE(others[2]->IsDie);
    EXPECT_TRUE(others[2]->IsRun);
    EXPECT_THAT(host.messages, ElementsAre(Lost));
}
