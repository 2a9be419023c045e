// Whole roads to a win and a loss are in tests/touches/.
#include "engine/draw/screen.h"
#include "minigames/games/races_and_runners/glenthor/GamePanel.h"
#include "minigames/games/races_and_runners/glenthor/PlayerController.h"
#include "minigames/games/races_and_runners/glenthor/Props.h"
#include "minigames/games/races_and_runners/glenthor/Rails.h"
#include "tests/minigames/games/GameTest.h"

using namespace Glenthor;

class GlenthorTest : public GameTest {
protected:
    std::optional<tq::NativeHost> host;
    Ref<GlenthorManager> game;
    Ref<PlayerController> runner;
    Ref<RoadManager> course;

    void Open(int level = 1) {
        host.emplace("Glenthor", level);
        host->RunFor(0.1);
        game = GlenthorManager::Instance();
        runner = game->playerController;
        course = RoadManager::Instance();
    }
    void TearDown() override {
        host.reset();
        GameTest::TearDown();
    }
};

TEST_F(GlenthorTest, TilesBreakBehindTheRunnerAndTakeTheirPropsAlong) {
    Open();
    const auto road = course->roadArray[0];
    EXPECT_EQ(road->distanceFromGameStartList.count(), 20);
    EXPECT_NEAR(road->distanceFromGameStartList[3], 7.5f, 0.01f);
    const auto rocket = FindComponent<SpeedRocket>();
    EXPECT_EQ(rocket->underGround->transform->parent(), course->roadArray[1]->transform);

    game->GameState(GameState::Gaming);
    runner->midFowllow->follower->SetDistance(12.6f);  // 5 behind him the fourth tile begins
    host->RunFor(0.2);
    EXPECT_FALSE(road->transform->child(4)->object->active());
    EXPECT_TRUE(road->transform->child(5)->object->active());
    EXPECT_FALSE(rocket->trigger);
    rocket->underGround->SetActive(false);
    host->RunFor(2);
    EXPECT_LT(rocket->transform->position().y, -5);
    host->RunFor(2.1);
    EXPECT_FALSE(rocket->object->active());
}

TEST_F(GlenthorTest, ThePoleGrowsAndIsWeighed) {
    Open();
    struct Row {
        int more;
        const char* shown;
        bool red, alarm, slow;
    };
    const auto panel = game->gamePanel;
    for (auto& [more, shown, red, alarm, slow] : {Row{0, "20KG", false, false, false},
                                                  {9, "110KG", false, false, false},
                                                  {2, "130KG", true, false, false},
                                                  {1, "TOO HEAVY", true, true, true}}) {
        SCOPED_TRACE(shown);
        runner->StickLong(more);
        host->RunFor(0.4);
        EXPECT_EQ(panel->currentNumText->text(), shown);
        EXPECT_EQ(panel->redPowerFill->object->activeSelf(), red);
        EXPECT_EQ(panel->redBg->object->activeSelf(), alarm);
        EXPECT_EQ(runner->triggerBrokenRoad, slow);
    }
    EXPECT_FLOAT_EQ(runner->leftStick->length(), 7);
    for (auto [boost, speed] : {std::pair(true, 14), {false, 5}}) {
        runner->SpeedUp(boost);
        EXPECT_FLOAT_EQ(runner->midFowllow->currentSpeed, speed);
    }
    runner->leftStick->StickShort(-1);
    EXPECT_EQ(runner->leftStick->length(), 0);
}

TEST_F(GlenthorTest, ARailGroupThatHasSwayedStillHoldsOnBothSides) {
    Open();
    game->GameState(GameState::Gaming);
    const auto rails = FindComponent<SliderMove>();
    rails->transform->Translate({1, 0, 0}, true);
    runner->StickLong(6);
    const auto pieces = rails->object->GetComponentsInChildren<SlideInPos>();
    EXPECT_TRUE(runner->OnSliderL(pieces[0]->col, true));
    EXPECT_TRUE(runner->OnSliderR(pieces[1]->col, true));
    runner->transform->localPosition({-3, 2, 0});
    host->RunFor(0.04);
    EXPECT_NEAR(runner->transform->localPosition().x, -1.5f + 1 + 0.12f + 0.5f, 0.02f);
}

TEST_F(GlenthorTest, OnlyThePoleMeetsRails) {
    Open();
    game->GameState(GameState::Gaming);
    runner->StickLong(6);
    host->RunFor(0.2);
    runner->transform->localPosition({-1.4f, 0, 0});  // just before the left rail
    runner->midFowllow->follower->SetDistance(48);
    runner->midFowllow->SetMoveSpeedMult(1);
    host->RunFor(1);
    EXPECT_TRUE(runner->isSlide);
    EXPECT_FALSE(runner->isDead);
}

TEST_F(GlenthorTest, WhoOnlyBrushesAWallsZoneKeepsHisSpeed) {
    Open(17);
    runner->SpeedUp(true);
    const auto wall = FindComponent<Stone>();
    const auto pole = runner->leftStick->GetComponent<Collider>();
    wall->OnTriggerEnter(pole);
    wall->OnTriggerExit(pole);
    EXPECT_FLOAT_EQ(runner->midFowllow->currentSpeed, 14);
    runner->HitStone(true);
    EXPECT_EQ(runner->midFowllow->currentSpeed, 0);
    wall->OnTriggerEnter(pole);
    wall->OnTriggerExit(pole);
    EXPECT_FLOAT_EQ(runner->midFowllow->currentSpeed, 10);
    runner->PlayerDead();
    EXPECT_FALSE(runner->speedupEffect->activeSelf()) << "no rocket burns under the dead";
}

// What no level and no button reaches.
TEST_F(GlenthorTest, ToolsForBuilders) {
    Open();
    const auto rails = FindComponent<SliderMove>();
    rails->transform->position({});
    rails->ConnectRoad();
    EXPECT_EQ(rails->transform->position(), Vector3(0, 0, 50));
    const int props = course->propList.count();
    course->RemoveAllPropbehindRoad({0, 0, 30});
    EXPECT_EQ(props - course->propList.count(), 2);

    const auto music = MyMusicController::Instance;
    music->PlaySound("none", true, false);
    music->SetBackgroundMusic("none", true, true);
    EXPECT_THAT(std::exchange(errors, {}), ElementsAre("FX -- none == null", "bgm -- none == null"));

    using enum kits::DeviceInfo::DeviceType;
    const int height = Screen::height;
    for (auto [tall, type] :
         {std::pair{1440, iPad}, {1920, Normal}, {1944, Normal}, {2160, AndroidNarrow}, {2340, iPhoneX}, {2500, SuperNarrow}}) {
        Screen::height = tall;
        EXPECT_EQ(DeviceInfo::CurrentDevice(), type) << tall;
    }
    Screen::height = height;
}
