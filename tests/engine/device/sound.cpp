#include "engine/core/engine.h"
#include "engine/device/sound.h"
#include <gmock/gmock.h>

using namespace engine;

struct SoundTest : testing::Test {
    Ref<AudioSource> source;

    void SetUp() override {
        LogToOutput(false);
        Start({.headless = true, .storage = {}, .frameSeconds = 0.1});
        source = CreateObject("speaker")->AddComponent<AudioSource>();
        source->clip(AudioClip::Beep("tone", 440, 0.3f));
    }
    void TearDown() override {
        Stop();
        source = nullptr;
        EXPECT_THAT(LiveObjects(), testing::IsEmpty());
    }
    static void Frames(int n) {
        while (n--) Frame();
    }
};

TEST_F(SoundTest, PlaysByTheRealClock) {
    EXPECT_FALSE(source->isPlaying());
    Time::timeScale(0);
    source->Play();
    EXPECT_TRUE(source->isPlaying());
    Frames(2);
    EXPECT_NEAR(source->time(), 0.2f, 1e-4f);
    source->Play();  // from the beginning
    EXPECT_EQ(source->time(), 0);
    Frames(3);
    EXPECT_FALSE(source->isPlaying());
    EXPECT_FLOAT_EQ(source->time(), source->clip()->length());  // stays there, but the next one starts at 0
    source->Play();
    EXPECT_EQ(source->time(), 0);
    source->Stop();
    source->time(0.2f);
    source->Play();
    EXPECT_FLOAT_EQ(source->time(), 0.2f);
    source->loop = true;
    Frames(2);
    EXPECT_NEAR(source->time(), 0.1f, 1e-3f);
    source->Pause();
    Frames(5);
    EXPECT_FALSE(source->isPlaying());
    source->Play();
    EXPECT_NEAR(source->time(), 0.1f, 1e-3f);
}

TEST_F(SoundTest, PlaysOnTopAndWithItsObject) {
    source->PlayOnce(source->clip());
    Frame();
    source->PlayOnce(AudioClip::Beep("short", 880, 0.1f), 0.5f);
    Frames(1);
    EXPECT_TRUE(source->isPlaying());
    Frames(1);
    EXPECT_FALSE(source->isPlaying());
    source->Play();
    source->object->SetActive(false);
    EXPECT_FALSE(source->isPlaying());
    source->Play();
    EXPECT_FALSE(source->isPlaying());
    source->object->SetActive(true);  // plays on enable
    EXPECT_TRUE(source->isPlaying());

    Audio::PlayAt(source->clip(), {1, 2, 3});
    EXPECT_TRUE(Find("Sound"));
    Frames(5);
    EXPECT_FALSE(Find("Sound"));
}

TEST_F(SoundTest, WhatALevelPlaysAtAPlaceEndsWithIt) {
    Audio::PlayAt(source->clip(), {});
    auto hosts = Find("Sound");
    auto beforeLevel = Settings::Save();
    Audio::PlayAt(source->clip(), {});
    beforeLevel.Restore();
    EXPECT_THAT(FindAllComponents<AudioSource>(), testing::UnorderedElementsAre(source, hosts->GetComponent<AudioSource>()));
}

TEST_F(SoundTest, MixesIntoAFileThatReadsBack) {
    auto path = StartedWith().storage / "heard.wav";
    auto mixer = AudioMixer::Standard();
    source->group = mixer->FindGroups("Master/BGM")[0];
    auto loudest = [&](std::function<void()> change) {
        change();
        Audio::Record(path.string());
        source->Play();
        Frames(3);
        Audio::Record("");
        auto folder = FolderSource(StartedWith().storage);
        AddAssetSource(folder);
        auto heard = Load<AudioClip>("heard.wav");
        RemoveAssetSource(folder);
        EXPECT_NEAR(heard->length(), 0.3f, 1e-3f);
        int loudest = 0;
        for (int v : heard->samples) loudest = std::max(loudest, std::abs(v));
        heard = nullptr;
        UnloadUnusedAssets();
        return loudest / 32767.f;
    };
    EXPECT_NEAR(loudest([] {}), 0.5f, 0.01f);
    EXPECT_NEAR(loudest([&] { mixer->SetFloat("VolumeMaster", -20); }), 0.05f, 0.005f);
    EXPECT_EQ(loudest([&] { mixer->SetFloat("VolumeMaster", -80); }), 0);
    EXPECT_EQ(loudest([&] { mixer->SetFloat("VolumeMaster", 0), source->mute = true; }), 0);
    EXPECT_FALSE(mixer->SetFloat("VolumeNobody", 0));
    EXPECT_EQ(mixer->FindGroups("Master/SFX")[0]->path, "Master/SFX");
    EXPECT_NEAR(Load<AudioClip>("beep:440,0.25")->length(), 0.25f, 1e-3f);
}
