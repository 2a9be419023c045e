#include "framework/ui/sound/MusicController.h"
#include "framework/ui/sound/SoundEngine.h"
#include "minigames/host/components/Music.h"
#include <gmock/gmock.h>

using namespace tq::MiniGameBase;
using MainMusic = Dravo::Script::MusicController;

struct MusicTest : testing::Test {
    Ref<AudioSource> main;
    int errors = 0;

    void SetUp() override {
        LogToOutput(false);
        engine::Start({.headless = true, .storage = {}, .frameSeconds = 0.1});
        auto o = CreateObject("main music");
        o->AddComponent<AudioListener>();
        MainMusic::AS = main = o->AddComponent<AudioSource>();
        CreateObject("sound")->AddComponent<Dravo::Script::SoundEngine>()->mixer = AudioMixer::Standard();
        errors = LoggedErrors();
    }
    void TearDown() override {
        engine::Stop();
        MainMusic::AS = nullptr;
    }
};

TEST_F(MusicTest, ALevelHasItsOwnSound) {
    auto level = Instantiate(ParseTemplate(R"({"name": "Music", "tq.MiniGameBase.MusicController": {
        "BGM": [{"Name": "calm", "audioClip": "beep:220,1"}, {"Name": "empty"}],
        "FX": [{"Name": "click", "audioClip": "beep:880,0.1"}, {"Name": "hit", "audioClip": "beep:440,0.3"}]}})", "test"));
    Frame();
    auto music = MusicController::Instance;
    ASSERT_TRUE(music);
    EXPECT_TRUE(main->mute);
    EXPECT_FALSE(main->GetComponent<AudioListener>()->enabled());
    EXPECT_TRUE(music->BGM_AS->isPlaying());       // the first one, by itself
    EXPECT_TRUE(music->BGM_AS->loop);
    if (music->bgm_AM) { EXPECT_EQ(music->bgm_AM->path, "Master/BGM"); }
    music->SetBackgroundMusic("empty", true, true);
    EXPECT_TRUE(music->BGM_AS->isPlaying());
    music->PlayFX("hit");
    EXPECT_TRUE(music->FX_AS[1]->isPlaying());
    float length = 0;
    music->PlayFX("hit", {}, [&](float l) { length = l; });
    EXPECT_NEAR(length, 0.3f, 1e-3f);
    music->PlayFX("none", {}, [&](float) { length = -1; });
    music->PlayUI("click");
    EXPECT_TRUE(music->UI_AS->isPlaying());
    EXPECT_GT(length, 0);
    EXPECT_EQ(LoggedErrors() - errors, 2);
    DestroyNow(level);
    EXPECT_FALSE(main->mute);
    EXPECT_TRUE(main->GetComponent<AudioListener>()->enabled());
    EXPECT_FALSE(MusicController::Instance);
}
