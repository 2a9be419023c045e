#include "framework/ui/sound/MusicController.h"
#include "framework/ui/sound/SoundEngine.h"
#include "late-loader.h"

#include <fstream>

using namespace engine;
using Mc = Dravo::Script::MusicController;
using Dravo::Script::ChannelGroup;
using Dravo::Script::SoundEngine;

struct SoundTest : LateLoaderTest {
    SoundTest() {
        auto scene = CreateObject("Sound");
        scene->AddComponent<SoundEngine>();
        scene->AddComponent<Mc>();
        Frame();
    }
    Ref<AudioClip> Clip(const std::string& name, float seconds = 100) {
        auto c = New<AudioClip>();
        c->name(name), c->rate = 100, c->samples.resize(size_t(seconds * 200));
        return c;
    }
    static std::string Playing(const Ref<AudioSource>& s) { return s->isPlaying() && s->clip() ? s->clip()->name() : ""; }
};

TEST_F(SoundTest, TheLatestWishPlays) {
    Random::Seed(3);
    for (int round = 0; round < 60; ++round) {
        int wish = 0;
        bool silent = true;                                    // the wish's own answer had no clip
        std::map<std::string, bool> broken;
        for (int step = 0; step < 12 || Waiting(); ++step) {
            int what = step < 12 ? Random::Range(0, 4) : 3;
            if (what == 0) Mc::StopBGSAudio(), wish = 0;
            else if (what < 3) Mc::PlayBGSAudio(wish = Random::Range(1, 5));
            else if (Waiting()) {
                int n = Random::Range(1, Waiting() + 1);
                std::string name = Next(n);
                Answer(n, Clip(name));
            }
        }
        silent = !wish;
        EXPECT_EQ(Playing(Mc::BGS), silent ? "" : Format("art/sound/bgm/{}.ogg", wish)) << round;
        EXPECT_EQ(Held(), silent ? "" : Format("art/sound/bgm/{}.ogg=1", wish)) << round;
    }
    Mc::StopBGSAudio();
    Mc::PlayBGSAudio(7);
    Answer(1, {});
    Mc::PlayBGSAudio(7);                                       // nothing came: asked again
    EXPECT_EQ(Waiting(), 1);
}

TEST_F(SoundTest, MusicFadesFromTrackToTrack) {
    lua->Run("lengths = '' function Hear(length) lengths = lengths .. length .. ' ' end", "test");
    auto hear = lua->globals().Get<LuaFunction>(std::string("Hear"));
    Mc::SetBackgroundMusic(1, true, true, hear);
    Answer(1, Clip("one", 100));
    EXPECT_EQ(Playing(Mc::AS), "one");
    RunFor(2);
    EXPECT_EQ(Mc::AS->volume, 1);
    Mc::SetBackgroundMusic(2, true, true, hear), Mc::SetBackgroundMusic(3, true, true, hear);
    Answer(2, Clip("three", 300));
    Answer(1, Clip("two", 200));                               // late: an older wish
    RunFor(0.1);
    EXPECT_EQ(Playing(Mc::AS), "one");
    EXPECT_LT(Mc::AS->volume, 0.95f);
    RunFor(2);
    EXPECT_EQ(Playing(Mc::AS), "three");
    EXPECT_EQ(Held(), "art/sound/bgm/3.mp3=1");
    Mc::SetBackgroundMusic(3, true, true, hear);
    Answer(1, Clip("three again", 300));
    RunFor(2);
    EXPECT_EQ(Held(), "art/sound/bgm/3.mp3=2");
    Mc::SetBackgroundMusic(4, true, true, hear), Answer(1, {});
    RunFor(2);
    EXPECT_EQ(lua->globals().Get(std::string("lengths")).text(), "100 300 300 ");
    EXPECT_EQ(Held(), "art/sound/bgm/4.mp3=1");
    Mc::SetBackgroundMusic(5, true, true, {}), Answer(1, Clip("five"));
    RunFor(2);
    Mc::SetBackgroundMusic(6, true, true, {}), Answer(1, Clip("six"));             // waits for the fade
    Mc::AS->Stop();
    Mc::SetBackgroundMusic(7, true, true, {}), Answer(1, Clip("seven"));
    EXPECT_EQ(Held(), "art/sound/bgm/7.mp3=1");
    DestroyNow(Mc::AS->object);
    EXPECT_EQ(Held(), "");
}

TEST_F(SoundTest, ElementsSoundWhenTheyAreTapped) {
    auto plain = Make("Plain", {0, 200}, {100, 100}), toggle = Make("Toggle", {}, {100, 100});
    plain->object->AddComponent<Dravo::Script::UISound>();
    toggle->object->AddComponent<Dravo::Script::UISound>()->soundID = 5, toggle->object->AddComponent<Toggle>();
    Frame();
    Tap({0, 200});
    ASSERT_EQ(Waiting(), 1);
    EXPECT_EQ(Next(1), "art/sound/ui/300001.mp3");
    Answer(1, Clip("click"));
    Tap({0, 200});
    EXPECT_EQ(Waiting(), 0);                                   // played again without loading
    Tap({}), Tap({});
    EXPECT_EQ(Waiting(), 1);                                   // only when it was switched on
}

// The loudest sample while a clip of half the greatest volume plays.
static float Loudest(const Ref<AudioSource>& source) {
    std::string file = (std::filesystem::temp_directory_path() / Format("volume-{}.wav", getpid())).string();
    auto clip = New<AudioClip>();
    clip->rate = 48000, clip->samples.assign(48000 * 2, 16000);
    source->clip(clip), source->volume = 1;
    Audio::Record(file);
    source->Play();
    RunFor(0.2);
    Audio::Record("");
    source->Stop();
    std::ifstream in(file, std::ios::binary);
    std::string bytes((std::istreambuf_iterator<char>(in)), {});
    std::filesystem::remove(file);
    int most = 0;
    for (size_t i = 44; i + 1 < bytes.size(); i += 2) most = std::max(most, std::abs(int(int16_t(uint8_t(bytes[i]) | bytes[i + 1] << 8))));
    return float(most) / 16000;
}
TEST_F(SoundTest, VolumesAreHeardInDecibels) {
    EXPECT_NEAR(Loudest(Mc::heroAudio), 1, 0.02);
    SoundEngine::SetVolume(ChannelGroup::SFX, -6.0206f);
    EXPECT_NEAR(Loudest(Mc::heroAudio), 0.5, 0.02);
    EXPECT_NEAR(Loudest(Mc::uiAudio), 1, 0.02);
    SoundEngine::SetVolume(ChannelGroup::Master, -6.0206f);
    EXPECT_NEAR(Loudest(Mc::heroAudio), 0.25, 0.02);
    SoundEngine::SetMute(ChannelGroup::SFX, true);
    EXPECT_EQ(Loudest(Mc::heroAudio), 0);

    auto written = [&] { float v = 0; return SoundEngine::Instance->mixer->GetFloat("VolumeSFX", v), v; };
    SoundEngine::SetVolume(ChannelGroup::SFX, 30);
    EXPECT_EQ(written(), -80);
    SoundEngine::SetMute(ChannelGroup::SFX, false);
    EXPECT_EQ(written(), 30);                                  // as it was set
    SoundEngine::SetVolume(ChannelGroup::SFX, 30);
    EXPECT_EQ(written(), 20);
    EXPECT_EQ(SoundEngine::GetVolume(ChannelGroup::SFX), 30);
    EXPECT_EQ(SoundEngine::GetVolume(ChannelGroup(9)), 1);
    SoundEngine::SetVolume(ChannelGroup::Master, 0), SoundEngine::SetVolume(ChannelGroup::SFX, 0);
}
