// Whole roads to a win and a loss are in tests/touches/.
#include "minigames/games/aim_and_shoot/wendolich/WendolichBehaviour.h"
#include "tests/minigames/games/GameTest.h"

using WendolichTest = GameTest;
using Wendolich::Level;

TEST_F(WendolichTest, ABirdShotDuringTheOpeningCannotBeCaughtAgain) {
    tq::NativeHost host("Wendolich", 1);
    host.Touches("0.1 drag Wendolich.Bird to world -3.4 -2.4 0 in 0.2");
    host.RunFor(1.3);
    EXPECT_TRUE(Level()->lastBird->isFly);
    EXPECT_FALSE(Level()->lastBird->CanMove);
}

TEST_F(WendolichTest, TheSliderPansAndTheCameraComesBack) {
    tq::NativeHost host("Wendolich", 5);
    host.Touches("3 drag Handle by 0.7 0 hold 0.5");
    host.RunFor(3.6);
    EXPECT_EQ(Level()->m_camera->transform->position().x, Level()->camLimitX);
    host.RunFor(2.5);
    EXPECT_NEAR(Level()->m_camera->transform->position().x, 0, 1e-4);
}

TEST_F(WendolichTest, ABombAtRestWaitsForItsTap) {
    tq::NativeHost host("Wendolich", 33);
    host.Touches("3 drag Wendolich.Bird to world -2.7 -0.2 0 hold 0.6\n20 tap 0.5 0.7");
    host.RunFor(19);
    EXPECT_TRUE(Level()->lastBird && Level()->isUsingClickTip);
    host.RunFor(2);
    EXPECT_FALSE(Level()->lastBird || Level()->isUsingClickTip);
}

TEST_F(WendolichTest, MusicAndAmbienceAreChannelsOfTheirOwn) {
    tq::NativeHost host("Wendolich", 1);
    auto audio = Wendolich::AudioManager::Instance;
    auto clip = Load<AudioClip>("dezororevo/common/music.sound");
    audio->PlayMusic(clip, 0.5f);
    audio->PlayEnvMusic(clip, 1);
    audio->StopMusic();
    EXPECT_FALSE(audio->Player->isPlaying());
    EXPECT_TRUE(audio->envPlayer->isPlaying());
    audio->PlayEnvMusic("Sound/Missing", 1);  // silences the one before
    EXPECT_FALSE(audio->envPlayer->isPlaying());
    audio->PlaySeSoundOnObject(clip, Level()->object, 0.5f);
    EXPECT_TRUE(Level()->GetComponent<AudioSource>()->isPlaying());
}

TEST_F(WendolichTest, ThePanelTellsTheControllersLevelAndPlacesOnTheScreen) {
    tq::NativeHost host("Wendolich", 1);
    host.RunFor(0.1);
    auto panel = Wendolich::MainPanel::Instance;
    Wendolich::LevelController::Instance->CurrentLevelNum = 7;
    panel->RefreshLevelTitle();
    EXPECT_EQ(panel->levelTitle->text(), "7");
    EXPECT_NEAR(panel->GetUICamScreenPos(Level()->stick->object).x, 540 - 3.2 * 96, 1);  // 96 pixels a unit
}
