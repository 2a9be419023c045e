#include "engine/core/engine.h"
#include "engine/device/recording.h"
#include "engine/device/sound.h"
#include <fstream>
#include <gmock/gmock.h>
#include <thread>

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

// What is heard meanwhile, both sides in turn.
static std::vector<int16_t> Heard(const std::function<void()>& play) {
    auto path = StartedWith().storage / "heard.wav";
    Audio::Record(path.string());
    play();
    Audio::Record("");
    std::ifstream in(path, std::ios::binary);
    std::string bytes((std::istreambuf_iterator<char>(in)), {});
    auto clip = As<AudioClip>(MakeAsset(bytes, classOf<AudioClip>, "heard.wav"));
    return clip->recording->samples;
}
static float Loudest(const std::vector<int16_t>& samples, double from = 0, double to = 1) {
    int loudest = 0;
    for (size_t i = size_t(double(samples.size()) * from), end = size_t(double(samples.size()) * to); i < end; ++i)
        loudest = std::max(loudest, std::abs(int(samples[i])));
    return float(loudest) / 32767;
}

TEST_F(SoundTest, AFullDiskIsTold) {
    const int before = LoggedErrors();
    Audio::Record("/dev/full");
    Audio::Record("");
    EXPECT_EQ(LoggedErrors(), before + 1);
}

TEST_F(SoundTest, FollowsTheVolumes) {
    source->group = Load<AudioMixerGroup>("mixer:Master/BGM");
    UnloadUnusedAssets();
    auto mixer = AudioMixer::Standard();
    source->volume = 0.5f;
    auto loudest = [&] {
        auto heard = Heard([&] {
            source->Play();
            Frames(3);
        });
        EXPECT_EQ(heard.size(), size_t(0.3 * 48000) * 2);
        return Loudest(heard);
    };
    EXPECT_NEAR(loudest(), 0.1f, 0.001f);
    mixer->SetFloat("VolumeMaster", -20);
    EXPECT_NEAR(loudest(), 0.01f, 0.001f);
    mixer->SetFloat("VolumeMaster", -80);
    EXPECT_EQ(loudest(), 0);
    mixer->SetFloat("VolumeMaster", 0);
    source->mute = true;
    EXPECT_EQ(loudest(), 0);
    EXPECT_FALSE(mixer->SetFloat("VolumeNobody", 0));
    EXPECT_EQ(mixer->FindGroups("Master/SFX")[0]->path, "Master/SFX");
    EXPECT_NEAR(Load<AudioClip>("beep:440,0.25")->length(), 0.25f, 1e-3f);
}

TEST_F(SoundTest, AGuestFollowsTheVolumesWithoutAGroup) {
    Guest::Enter();
    auto guests = CreateObject("game")->AddComponent<AudioSource>();
    auto follows = [&](float seconds, bool loop) {
        guests->clip(AudioClip::Beep("sound", 440, seconds));
        guests->loop = loop;
        std::string all;
        for (auto* volume : {"VolumeBGM", "VolumeSFX"}) {
            AudioMixer::Standard()->SetFloat(volume, -80);
            auto heard = Heard([&] {
                guests->Play();
                Frames(3);
            });
            if (Loudest(heard, 0.5) == 0) all += volume;
            AudioMixer::Standard()->SetFloat(volume, 0);
        }
        return all;
    };
    EXPECT_EQ(follows(4, true), "VolumeBGM");
    EXPECT_EQ(follows(4, false), "VolumeSFX");
    EXPECT_EQ(follows(2, true), "VolumeSFX");  // an engine
    Guest::Leave();
    EXPECT_EQ(follows(4, true), "");
}

TEST_F(SoundTest, ManyAtOnceAreTurnedDownRatherThanCutOff) {
    source->group = Load<AudioMixerGroup>("mixer:Master/BGM");
    auto play = [&] {
        for (int i = 0; i < 20; ++i) source->PlayOnce(AudioClip::Beep("tone", 440, 2));
        Frames(20);
    };
    auto many = Heard(play);
    EXPECT_LT(Loudest(many), 0.99f);
    size_t flat = 0;  // a wave that is cut off stands still at its top
    for (size_t i = 2; i < many.size(); ++i) flat += std::abs(many[i]) > 30000 && many[i] == many[i - 2];
    EXPECT_LT(flat, many.size() / 100);
    EXPECT_NEAR(Loudest(many, 0.9), 0.28f, 0.01f);  // -14 dB of loudness
    AudioMixer::Standard()->SetFloat("VolumeBGM", -6);
    EXPECT_NEAR(Loudest(Heard(play), 0.9), 0.14f, 0.01f);  // the player's volumes still count
}

TEST_F(SoundTest, ALoopGoesOnFromItsEndToItsBeginning) {
    source->clip(As<AudioClip>(
        MakeAsset(R"({"notes": [[440, 0.1, 452.5], [452.5, 0.1, 440]], "volume": 0.2, "loops": true})", classOf<AudioClip>, "hum.sound")));
    source->loop = true;
    auto heard = Heard([&] {
        source->Play();
        Frames(10);
    });
    for (double at = 0.05; at < 0.99; at += 0.005) EXPECT_NEAR(Loudest(heard, at, at + 0.005), 0.2f, 0.01f) << at;  // no dip
    int step = 0;
    for (size_t i = 2; i < heard.size(); ++i) step = std::max(step, std::abs(heard[i] - heard[i - 2]));
    EXPECT_LT(step, 450);  // no click

    source->loop = false;
    heard = Heard([&] {
        source->Play();
        Frames(2);
    });
    EXPECT_GT(Loudest(heard, 0.9, 0.95), 0.19f);
    EXPECT_LT(Loudest(heard, 0.998), 0.03f);  // nor one where it ends, played once
}

TEST_F(SoundTest, AFileThatCannotBePlayedSaysWhy) {
    const std::pair<std::string, const char*> cases[] = {
        {{"ID3\4\0", 5}, "a recording is"},
        {R"({"notes": [440, 0.1]})", "a.mp3:1: a note is"},
        {R"({"notes": [[220, 70000]]})", "a.mp3:1: a note lasts"},
        {R"({"notes": [[440, 0.1]], "wave": "saw"})", "a.mp3:1: a wave is"},
    };
    for (auto& [bytes, reason] : cases)
        EXPECT_THAT([&] { MakeAsset(bytes, classOf<AudioClip>, "a.mp3"); }, testing::ThrowsMessage<Error>(testing::HasSubstr(reason)));
}

TEST_F(SoundTest, TheSameInOneMomentIsHeardOnce) {
    source->volume = 0.5f;
    auto loudest = [&](int count) {
        return Loudest(Heard([&] {
            while (count--) source->PlayOnce(source->clip());
            Frames(3);
        }));
    };
    EXPECT_EQ(loudest(5), loudest(1));
    auto other = CreateObject("Other")->AddComponent<AudioSource>();
    other->volume = source->volume;
    auto oneEnds = Heard([&] {
        source->Play();
        other->PlayOnce(source->clip());
        Frame();
        source->Stop();
        Frames(2);
    });
    EXPECT_GT(Loudest(oneEnds, 0.6), 0.05f);  // the other one is heard then

    Time::Drive(1 / 60.);
    auto everyFrames = [&](int n, auto play) {
        return Heard([&] {
            for (int i = 0; i < 12; ++i) {
                if (i % n == 0) play();
                Frame();
            }
            source->Stop();
        });
    };
    auto again = [&] { source->Play(); };
    EXPECT_EQ(everyFrames(2, again), everyFrames(6, again));  // who begins again and again is heard now and then
    auto hit = [&, tick = AudioClip::Beep("tick", 440, 0.08f)] { source->PlayOnce(tick); };
    EXPECT_EQ(everyFrames(3, hit), everyFrames(6, hit));  // each from its beginning
}

TEST_F(SoundTest, ASourceWithoutANumberSilencesNobody) {
    constexpr float none = std::numeric_limits<float>::quiet_NaN();
    auto other = source->object->AddComponent<AudioSource>();
    other->clip(source->clip());
    other->time(none);
    EXPECT_EQ(other->time(), 0);
    for (float AudioSource::*field : {&AudioSource::volume, &AudioSource::pitch}) {
        other.get()->*field = none;
        other->Play();
        EXPECT_GT(Loudest(Heard([&] {
                              source->Play();
                              Frames(3);
                          }),
                          0.9),
                  0.1f);
        other.get()->*field = 1;
        other->Stop();
    }
}

TEST_F(SoundTest, ALongRecordingIsUnpackedWhileItPlays) {
    AddAssetSource(FolderSource("tests/engine/device"));
    source->clip(Load<AudioClip>("tone.ogg"));  // 12 seconds of 440 Hz
    EXPECT_TRUE(source->clip()->recording->samples.empty());
    EXPECT_FLOAT_EQ(source->clip()->length(), 12);
    source->loop = true;
    source->volume = 0.2f;
    for (float pitch : {1.f, -1.f}) {  // across the loop's end either way
        source->pitch = pitch;
        source->time(pitch > 0 ? 11.7f : 0.3f);
        auto heard = Heard([&] {
            source->Play();
            Frames(6);
        });
        for (double part = 0.1; part < 0.9; part += 0.1) EXPECT_NEAR(Loudest(heard, part, part + 0.1), 0.1f, 0.01f) << pitch << " " << part;
        EXPECT_NEAR(source->time(), pitch > 0 ? 0.3f : 11.7f, 0.001f);
        source->Stop();
    }
}

// The device writes a file here, at its own pace.
struct SoundThread : SoundTest {
    std::string path;

    void SetUp() override {
        SoundTest::SetUp();
        path = (StartedWith().storage / "device").string();
        setenv("SDL_AUDIODRIVER", "disk", 1);
        setenv("SDL_DISKAUDIOFILE", path.c_str(), 1);
        ASSERT_TRUE(Audio::OpenDevice());
        Time::Drive(0);
    }
    double Played() const { return double(std::filesystem::file_size(path)) / 4 / 48000; }
    // When something is heard from then on, and when no more: seconds.
    std::pair<double, double> Sounds(double from) const {
        std::ifstream in(path, std::ios::binary);
        in.seekg(std::streamoff(from * 48000) * 4);
        std::pair<double, double> sounds{-1, -1};
        int16_t sides[2];
        for (int i = 0, silent = 0; in.read(reinterpret_cast<char*>(sides), sizeof sides); ++i) {
            silent = std::abs(sides[0]) < 100 ? silent + 1 : 0;
            if (!silent && sounds.first < 0) sounds.first = i / 48000.;
            if (silent == 480 && sounds.first >= 0) {
                sounds.second = (i - silent) / 48000.;
                return sounds;
            }
        }
        return sounds;
    }
};

TEST_F(SoundThread, PlaysOnInALongFrameAndIsNeverLate) {
    source->clip(AudioClip::Beep("long", 440, 0.5f));
    source->Play();
    const double first = Played();
    Frame();
    while (Played() < first + 0.8) std::this_thread::sleep_for(std::chrono::milliseconds(5));
    Frame();
    source->PlayOnce(AudioClip::Beep("short", 440, 0.1f));
    const double second = Played();
    while (Played() < second + 0.4) Frame();
    Audio::CloseDevice();
    for (auto [begin, length] : {std::pair(first, 0.5), {second, 0.1}}) {
        auto [from, to] = Sounds(begin);
        EXPECT_LT(from, 0.1);
        EXPECT_NEAR(to - from, length, 0.01);
    }
}
static Ref<AudioSource> struck;
static const AtStage strikes(Stage::Updated, [] {
    if (struck) struck->Play();
});
static const AtStage drawsSlowly(Stage::Drawing, [] {
    if (std::exchange(struck, nullptr)) std::this_thread::sleep_for(std::chrono::milliseconds(300));
});
TEST_F(SoundThread, IsHeardWhileItsPictureIsDrawn) {
    struck = source;
    Frame();
    Audio::CloseDevice();
    EXPECT_GE(Sounds(0).first, 0);
}
TEST_F(SoundThread, LeavesTheScreenWithoutAClickAndBringsNoScrapBack) {
    source->clip(AudioClip::Beep("long", 440, 3));
    source->Play();
    while (Played() < 0.3) Frame();
    Audio::OffScreen(true);
    const double left = Played();
    source->Stop();
    while (Played() < left + 0.1) std::this_thread::sleep_for(std::chrono::milliseconds(5));
    Audio::OffScreen(false);
    while (Played() < left + 0.2) Frame();
    Audio::CloseDevice();
    std::ifstream in(path, std::ios::binary);
    int steepest = 0, loudestBack = 0;
    int16_t sides[2], before = 0;
    for (int i = 0; in.read(reinterpret_cast<char*>(sides), sizeof sides); before = sides[0], ++i) {
        steepest = std::max(steepest, std::abs(sides[0] - before));
        if (i > left * 48000) loudestBack = std::max(loudestBack, std::abs(sides[0]));
    }
    EXPECT_LT(steepest, 1200);  // the tone itself has 940
    EXPECT_EQ(loudestBack, 0);
}
