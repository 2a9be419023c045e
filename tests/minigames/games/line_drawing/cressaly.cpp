// Whole roads to a win and to each kind of loss are in tests/touches/.
#include "engine/draw/screen.h"
#include "minigames/games/line_drawing/cressaly/DrawController.h"
#include "minigames/games/line_drawing/cressaly/PlayerController.h"
#include "tests/minigames/games/GameTest.h"

using namespace Cressaly;

class CressalyTest : public GameTest {
protected:
    static void Touch(TouchPhase phase, Vector2 place, int finger = 0) { Input::FeedTouch(finger, phase, place); }

    // From one place to the next, one in each frame; the finger may rest first.
    static void Draw(tq::NativeHost& host, const List<Vector2>& places, float rest = 0) {
        for (int i = 0; i < places.count(); ++i) {
            Touch(i ? TouchPhase::Moved : TouchPhase::Began, places[i]);
            host.Frame();
            if (!i) host.RunFor(rest);
        }
        Touch(TouchPhase::Ended, places.Last());
        host.Frame();
    }
    static Vector2 OnScreen(Vector3 place) {
        const Vector3 p = Camera::main()->WorldToScreenPoint(place);
        return {p.x, p.y};
    }
    static EGameState State() { return WorldManager::Instance->CurGameState; }
};

TEST_F(CressalyTest, OddStrokesHarmNone) {
    tq::NativeHost host("Cressaly", 1);
    host.RunFor(0.5);
    const Vector2 start = OnScreen({-2.7f, 4.3f, 0}), middle{Screen::width / 2.f, Screen::height / 2.f};
    const auto ring = [&](int i) { return start + Vector2(std::sin(i * 0.1f), std::cos(i * 0.1f)) * 150.f; };
    const struct {
        const char* name;
        std::function<void()> draw;
    } strokes[] = {
        {"a mere tap", [&] { Draw(host, {start}); }},
        {"off the screen",
         [&] {
             Draw(host, {start, {-5000, 90000}, middle, {1e7f, -40}});
         }},
        {"across itself",
         [&] {
             Draw(host, {start, middle, {middle.x, start.y}, {start.x, middle.y}});
         }},
        {"5,000 points",
         [&] {
             Touch(TouchPhase::Began, start);
             host.Frame();
             for (int i = 0; i < 5000; ++i) FindComponent<DrawController>()->AddTouchPos(ring(i));
             EXPECT_GT(FindComponent<DrawController>()->mValidLine->positionCount(), 5000);
             Touch(TouchPhase::Ended, middle);
             host.Frame();
         }},
        {"a second finger",
         [&] {
             Touch(TouchPhase::Began, start);
             host.Frame();
             Touch(TouchPhase::Began, middle, 1);
             host.Frame();
             Touch(TouchPhase::Ended, middle, 1);
             host.Frame();
             EXPECT_EQ(State(), EGameState::Drawing);
             Draw(host, {start, middle});
         }},
        {"a pause",
         [&] {
             Touch(TouchPhase::Began, start);
             host.entry->Pause();
             host.RunFor(1);
             host.entry->Resume();
             Draw(host, {start, middle});
         }},
    };
    for (auto& [name, draw] : strokes) {
        SCOPED_TRACE(name);
        draw();
        EXPECT_EQ(State(), EGameState::Running);
        host.RunFor(1);
        host.entry->Reset();
        host.RunFor(0.6);
        EXPECT_EQ(State(), EGameState::Drawing);
    }
    EXPECT_THAT(host.results, IsEmpty());
    host.entry->Reset();
    Draw(host, {start, OnScreen({-0.7f, -2, 0}), OnScreen({2.4f, -2.7f, 0})}, 0.6f);  // pressed while he still flies back
    host.RunFor(7);
    EXPECT_THAT(host.results, ElementsAre(Won));
}

// The first touch is beyond the rock; the finger comes back to where it stopped the line, and leaps across again.
TEST_F(CressalyTest, NoRopeGoesThroughRock) {
    tq::NativeHost host("Cressaly", 1);
    host.RunFor(0.5);
    const auto drawing = FindComponent<DrawController>();
    for (Vector3 place : {Vector3(3, -3, 0), Vector3(1, -0.15f, 0), Vector3(1.1f, -3, 0)}) drawing->AddTouchPos(OnScreen(place));
    EXPECT_TRUE(drawing->mInvalidCircleObj->activeSelf());
    EXPECT_GT(drawing->mValidLine->positions.Last().y, -0.6f);
}

// The finger goes on, but its stroke has ended with the attempt. Gates go back too.
TEST_F(CressalyTest, AResetEndsTheStrokeAndOpensTheGate) {
    tq::NativeHost host("Cressaly", 3);
    host.RunFor(0.5);
    const auto gate = FindComponent<MoveTo>()->transform;
    const float open = gate->position().x;
    Touch(TouchPhase::Began, OnScreen({2, 4, 0}));
    host.Frame();
    host.entry->Reset();
    host.RunFor(1);
    EXPECT_EQ(FindComponent<DrawController>()->mValidLine->positionCount(), 1);
    Touch(TouchPhase::Ended, {});
    host.Frame();
    EXPECT_EQ(State(), EGameState::Drawing);

    Draw(host, {OnScreen({2, 4, 0}), OnScreen({1, 4, 0})});
    host.RunFor(1);
    EXPECT_LT(gate->position().x, open - 0.3f);
    host.entry->Reset();
    host.RunFor(1);
    EXPECT_NEAR(gate->position().x, open, 0.01f);
}

TEST_F(CressalyTest, ANewFigureTakesTheLastOnesPlace) {
    tq::NativeHost host("VuVantorius", 1);
    host.RunFor(0.5);
    const auto first = FindComponent<RoleBehaviour>();
    FindComponent<VuVantorius::LevelBehaviour>()->mRoleType = ERoleType::SuitMale;
    WorldManager::Instance->InitBattle(1);
    host.RunFor(2);
    const auto second = FindComponent<RoleBehaviour>();
    EXPECT_FALSE(first->object->activeSelf());
    EXPECT_EQ(second->mRoleType, ERoleType::SuitMale);
    EXPECT_GT(second->mLeftArmRigidbody->position().y, 3);  // it hangs
}
