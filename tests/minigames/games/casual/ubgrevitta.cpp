// Runs to a win and a loss are in tests/touches/.
#include "engine/ui/controls/controls.h"
#include "engine/ui/input.h"
#include "minigames/games/casual/ubgrevitta/PlayerController.h"
#include "tests/minigames/games/GameTest.h"

using namespace UbGrevitta;

struct UbGrevittaTest : GameTest {
    static Ref<SceneEnter> Scene() { return UbGrevittaEnter::Instance()->sceneEnter; }
    static void Press(const char* button) { Scene()->page->transform->Find(button)->GetComponent<Button>()->onClick(); }
};

TEST_F(UbGrevittaTest, RestartBuildsTheSceneAnewAndReturnClosesIt) {
    tq::NativeHost host("UbGrevitta", 1);
    RunFor(0.2);
    auto before = Scene();
    before->player->PlayerDead();
    Press("RestButton");
    EXPECT_FALSE(before);
    RunFor(0.2);
    EXPECT_FALSE(Scene()->player->LockMove);
    EXPECT_THAT(host.messages, IsEmpty());
    Press("ReturnButton");
    EXPECT_EQ(host.entry->State(), tq::GAME_STATE::NONE);
}

TEST_F(UbGrevittaTest, ASecondFlightStartsTheTimeAnewAndItsEndIsCounted) {
    tq::NativeHost host("UbGrevitta", 2);
    auto runner = Scene()->player;
    auto flight = runner->propBuffeController->GetPropBuff(PropType::Flying);
    auto countdown = Scene()->page->buffTimer;
    flight->AddTime(7, runner);
    RunFor(3);
    EXPECT_FALSE(countdown->object->active());
    flight->AddTime(7, runner);
    RunFor(4.5);
    EXPECT_TRUE(flight->IsValid);
    EXPECT_EQ(countdown->text(), "3");
    RunFor(2.6);
    EXPECT_FALSE(flight->IsValid || countdown->object->active());
}

TEST_F(UbGrevittaTest, AFingerHeldSinceBeforeTheLevelIsTheHosts) {
    Input::FeedTouch(0, TouchPhase::Began, {500, 500});
    RunFor(0.1);
    tq::NativeHost host("UbGrevitta", 1);
    Vector3 start = Scene()->player->transform->position();
    Input::FeedTouch(0, TouchPhase::Moved, {600, 500});
    RunFor(0.5);
    EXPECT_EQ(Scene()->player->transform->position(), start);
}
