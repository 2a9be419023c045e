#include "engine/device/recording.h"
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
        const auto count = size_t(seconds * 100);
        c->name(name);
        c->recording = std::make_shared<Recording>(Recording{100, count, std::vector<int16_t>(2 * count)});
        return c;
    }
    static std::string Playing(const Ref<AudioSource>& s) { return s->isPlaying() && s->clip() ? s->clip()->name() : ""; }
};

// Wishes and stops in any order; the loader answers late, in any order, and now and then with nothing.
TEST_F(SoundTest, TheLatestWishPlays) {
    struct {
        const char* bundle;
        Ref<AudioSource> source;
        void (*play)(int);
        void (*stop)();
    } channels[] = {
        {"art/sound/bgm/{}.ogg", Mc::BGS, Mc::PlayBGSAudio, Mc::StopBGSAudio},
        {"art/sound/hero/{}.mp3", Mc::heroAudio, Mc::PlayHeroAudio, Mc::StopHeroAudio},
        {"art/sound/ui/{}.mp3", Mc::uiAudio, Mc::SetUISound, nullptr},
        {"art/sound/ui/{}.mp3", Mc::uiFxAudio, [](int id) { Mc::PlayFxAudio(id, false, true); }, nullptr},
        {"art/sound/bgm/{}.mp3", Mc::AS, [](int id) { Mc::SetBackgroundMusic(id, true, true, {}); }, nullptr},
    };
    Random::Seed(3);
    for (auto& channel : channels) {
        for (int round = 0; round < 40; ++round) {
            std::string wish;
            bool heard = false;
            int answersIt = 0;  // which of the waiting loads; 0: none does
            for (int step = 0; step < 12 || Waiting(); ++step) {
                int what = step == 0 ? 1 : step < 12 ? Random::Range(0, 5) : 4;
                if (what == 0 && channel.stop) {
                    channel.stop();
                    wish.clear();
                    heard = false;
                    answersIt = 0;
                } else if (what < 3) {
                    int id = Random::Range(1, 5), before = Waiting();
                    channel.play(id);
                    wish = Format(channel.bundle, id);
                    heard = true;
                    answersIt = Waiting() > before ? Waiting() : 0;
                } else if (what == 3) {
                    RunFor(Random::Range(0.f, 0.5f));
                } else if (Waiting()) {
                    int n = Random::Range(1, Waiting() + 1);
                    bool found = Random::Range(0, 4);
                    if (n == answersIt) heard = found;
                    answersIt = n == answersIt ? 0 : answersIt - (n < answersIt);
                    Answer(n, found ? Clip(Next(n)) : Ref<AudioClip>());
                }
            }
            RunFor(1.5);
            ASSERT_EQ(Playing(channel.source), heard ? wish : "") << channel.bundle << " " << round;
            std::string held = Held();  // a track that is asked for again is held again
            if (channel.source == Mc::AS) held.replace(held.find('='), held.find(' ') - held.find('='), "=1");
            ASSERT_EQ(held, wish.empty() ? "" : wish + "=1") << round;
        }
        lua->Run("held = {}", "test");
        Mc::recordeUIID = Mc::recordeFxID = 0;
    }
}

TEST_F(SoundTest, MusicFadesFromTrackToTrack) {
    lua->Run("lengths = '' function Hear(length) lengths = lengths .. length .. ' ' end", "test");
    auto hear = lua->globals().Get<LuaFunction>(std::string("Hear"));
    Mc::SetBackgroundMusic(1, true, true, hear);
    Answer(1, Clip("one", 100));
    EXPECT_EQ(Playing(Mc::AS), "one");
    RunFor(2);
    EXPECT_EQ(Mc::AS->volume, 1);
    Mc::SetBackgroundMusic(2, true, true, hear);
    Mc::SetBackgroundMusic(3, true, true, hear);
    Answer(2, Clip("three", 300));
    Answer(1, Clip("two", 200));  // late: an older wish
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
    Mc::SetBackgroundMusic(4, true, true, hear);
    Answer(1, {});
    RunFor(2);
    EXPECT_EQ(lua->globals().Get(std::string("lengths")).text(), "100 300 300 ");
    EXPECT_EQ(Held(), "art/sound/bgm/4.mp3=1");
    Mc::SetBackgroundMusic(5, true, true, {});
    Answer(1, Clip("five"));
    RunFor(2);
    Mc::SetBackgroundMusic(6, true, true, {});
    Answer(1, Clip("six"));  // waits for the fade
    Mc::AS->Stop();
    Mc::SetBackgroundMusic(7, true, true, {});
    Answer(1, Clip("seven"));
    EXPECT_EQ(Held(), "art/sound/bgm/7.mp3=1");
    DestroyNow(Mc::AS->object);
    EXPECT_EQ(Held(), "");
}

TEST_F(SoundTest, AScriptsOwnTrackIsAWishToo) {
    Mc::SetBackgroundMusic(1, true, true, {});
    lua->Run("held['art/sound/bgm/2.mp3'] = 1", "test");  // loaded once, played twice
    Mc::PlayMusic(2, Clip("own"));
    Mc::PlayMusic(2, Clip("own"));
    Answer(1, Clip("late"));
    RunFor(2);
    EXPECT_EQ(Playing(Mc::AS), "own");
    Mc::PlayMusic(0, {});
    DestroyNow(Mc::AS->object);
    EXPECT_EQ(Held(), "");
}

TEST_F(SoundTest, ElementsSoundWhenTheyAreTapped) {
    auto plain = Make("Plain", {0, 200}, {100, 100}), toggle = Make("Toggle", {}, {100, 100});
    plain->object->AddComponent<Dravo::Script::UISound>();
    toggle->object->AddComponent<Dravo::Script::UISound>()->soundID = 5;
    toggle->object->AddComponent<Toggle>();
    Frame();
    Tap({0, 200});
    ASSERT_EQ(Waiting(), 1);
    EXPECT_EQ(Next(1), "art/sound/ui/300001.mp3");
    Answer(1, Clip("click"));
    Tap({0, 200});
    EXPECT_EQ(Waiting(), 0);  // played again without loading
    Tap({});
    Tap({});
    EXPECT_EQ(Waiting(), 1);  // only when it was switched on
    Answer(1, {});
    Mc::SetUISound(5);
    EXPECT_EQ(Waiting(), 1);  // nothing came: asked again
}

// The loudest sample while a quiet clip plays, as a part of that clip's own.
static float Loudest(const Ref<AudioSource>& source) {
    std::string file = (std::filesystem::temp_directory_path() / Format("volume-{}.wav", getpid())).string();
    auto clip = New<AudioClip>();
    clip->recording = std::make_shared<Recording>(Recording{48000, 48000, std::vector<int16_t>(48000 * 2, 4000)});
    source->clip(clip);
    source->volume = 1;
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
    return float(most) / 4000;
}
TEST_F(SoundTest, VolumesAreHeardInDecibels) {
    SoundEngine::SetVolume(ChannelGroup::Master, -6.0206f);
    SoundEngine::SetVolume(ChannelGroup::SFX, -6.0206f);
    SoundEngine::SetVolume(ChannelGroup::BGM, -20);
    SoundEngine::SetVolume(ChannelGroup::UI, 9.5424f);
    for (auto [source, gain] : {std::pair(Mc::AS, 0.05), {Mc::uiAudio, 1.5}, {Mc::uiFxAudio, 0.25}, {Mc::heroAudio, 0.25}, {Mc::BGS, 0.25}})
        EXPECT_NEAR(Loudest(source), gain, 0.002) << source->group->path;
    SoundEngine::SetMute(ChannelGroup::SFX, true);
    EXPECT_EQ(Loudest(Mc::heroAudio), 0);

    auto written = [&] {
        float v = 0;
        SoundEngine::Instance->mixer->GetFloat("VolumeSFX", v);
        return v;
    };
    SoundEngine::SetVolume(ChannelGroup::SFX, 30);
    EXPECT_EQ(written(), -80);
    SoundEngine::SetMute(ChannelGroup::SFX, false);
    EXPECT_EQ(written(), 30);  // as it was set
    SoundEngine::SetVolume(ChannelGroup::SFX, 30);
    EXPECT_EQ(written(), 20);
    EXPECT_EQ(SoundEngine::GetVolume(ChannelGroup::SFX), 30);
    EXPECT_EQ(SoundEngine::GetVolume(ChannelGroup(9)), 1);
    SoundEngine::volumes = {0, 0, 0, 0};
}
