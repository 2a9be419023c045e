// Every registered game under a rude host: it loads at once, late, with nothing or never, touches at random, pauses, resets and
// closes whenever it likes, even inside the game's messages. Nothing may be left behind.
#include "engine/draw/lighting.h"
#include "engine/draw/screen.h"
#include "engine/physics/physics.h"
#include "engine/physics/physics2d.h"
#include "tests/minigames/games/GameTest.h"
#include <deque>
#include <malloc.h>
#include <random>
#ifdef __SANITIZE_ADDRESS__
extern "C" size_t __sanitizer_get_current_allocated_bytes();
#endif

using namespace tq;

namespace {

enum class Loads { AtOnce, Late, Nothing, Never };
enum class AtFinish { Waits, Closes, Resets, Opens };

struct Host : std::enable_shared_from_this<Host> {
    Ref<GameEntry> game;
    int level = 0;
    Loads loads = Loads::AtOnce;
    AtFinish atFinish = AtFinish::Waits;
    std::mt19937 random;
    std::deque<std::function<void()>> late;
    int closed = 0;
    bool down = false;
    Vector2 finger;

    bool Chance(unsigned oneIn) { return random() % oneIn == 0; }
    float Between(int from, int to) { return float(from + int(random() % unsigned(to - from))); }

    void Open() {
        auto self = shared_from_this();
        game->Open(
            level, [self](std::string path, Callback<void(Ref<Object>)> reply) { self->Load(path, reply); },
            [self](std::string message, Value) { self->Hear(message); });
    }
    void Load(const std::string& path, const Callback<void(Ref<Object>)>& reply) {
        if (loads == Loads::AtOnce) reply(LoadAsset(path, classOf<Object>));
        else if (loads == Loads::Nothing) reply(nullptr);
        else if (loads == Loads::Late) late.push_back([=] { reply(LoadAsset(path, classOf<Object>)); });
    }
    void Hear(const std::string& message) {
        if (message == "Close") {
            if (++closed == 1) game->Close();  // as a host answers a game's own back button
        } else if (message != "Finish") return;
        else if (atFinish == AtFinish::Closes) game->Close();
        else if (atFinish == AtFinish::Resets) game->Reset();
        else if (atFinish == AtFinish::Opens) Open();
    }

    void Touch() {
        if (down) finger += Vector2(Between(-20, 21), Between(-10, 31));
        else finger = {Between(0, Screen::width), Between(0, Screen::height)};
        if (Chance(down ? 15 : 5)) {
            down = !down;
            Input::FeedTouch(0, down ? TouchPhase::Began : TouchPhase::Ended, finger);
        } else if (down) Input::FeedTouch(0, TouchPhase::Moved, finger);
    }
    void Play(int frames) {
        Open();
        for (int i = 0; i < frames && !closed; ++i) {
            if (!late.empty() && Chance(3)) {
                auto answer = late.front();
                late.pop_front();
                answer();
            }
            Touch();
            const unsigned calm = game->State() == GAME_STATE::LOADING ? 1 : 15;  // loading is soon over
            if (Chance(10 * calm)) game->Pause();
            if (Chance(20)) game->Resume();
            if (Chance(25 * calm)) game->Reset();
            if (Chance(25 * calm)) game->Fail();
            Frame();
        }
        game->Close();
        Input::Reset();
    }
};

size_t AllocatedBytes() {
#ifdef __SANITIZE_ADDRESS__
    return __sanitizer_get_current_allocated_bytes();
#else
    return mallinfo2().uordblks;
#endif
}

std::string SettingsNow() {
    auto g = Physics::gravity();
    auto flat = Physics2D::gravity();
    auto light = RenderSettings::ambientLight;
    std::string text =
        Format("time {} step {} rate {} fingers {}", Time::timeScale(), Time::fixedStep(), Time::targetFrameRate(), Input::multiTouch());
    text += Format(" gravity {} {} {} and {} {} offset {}", g.x, g.y, g.z, flat.x, flat.y, Physics::defaultContactOffset());
    text +=
        Format(" light {} {} {} fog {} smoothing {} pairs", light.r, light.g, light.b, RenderSettings::fog, QualitySettings::antiAliasing);
    for (int a = 0; a < 32; ++a)
        for (int b = a; b < 32; ++b) {
            if (Physics::GetIgnoreLayerCollision(a, b)) text += Format(" {}/{}", a, b);
            if (Physics2D::GetIgnoreLayerCollision(a, b)) text += Format(" {}/{} flat", a, b);
        }
    return text;
}

int ObjectsInScenes() { return FindAllComponents<Transform>(true).count(); }

}

class EveryGame : public GameTest, public testing::WithParamInterface<std::string> {
protected:
    std::vector<int> levels;

    void SetUp() override {
        GameTest::SetUp();
        levels = LevelsOf(*EntryOf(GetParam()));
        ASSERT_FALSE(levels.empty()) << "the content has no level of this game";
    }
    // Dead objects too. A game's statics may name a few of its last level, so that is always the same one.
    std::map<std::string, int> InMemory() const {
        NativeHost(GetParam(), levels[0]).RunFor(0.5);
        RunFor(0.05);
        return LiveObjects();
    }
};
INSTANTIATE_TEST_SUITE_P(All, EveryGame, testing::ValuesIn(MiniGames::Names()), [](auto& i) { return i.param; });

// Each file tests/touches/GAME-LEVEL-win.txt or GAME-LEVEL-loss-HOW.txt does what its name says. Six frames hold five physics steps, and a
// level may begin in any of them, which shifts a landing by a frame: the ten runs try all six.
TEST_P(EveryGame, IsWonAndLostTenTimesOutOfTen) {
    auto touches = FolderSource("tests/touches");
    EXPECT_GE(touches->Files(GetParam() + "-").size(), 2u) << "a win and a loss, at least";
    for (int level : levels)
        for (auto& file : touches->Files(Format("{}-{}-", GetParam(), level)))
            for (int seed = 1; seed <= 10; ++seed) {
                while (Time::frameCount() % 6 != seed % 6) Frame();
                Random::Seed(seed);
                NativeHost host(GetParam(), level);
                host.Touches(*touches->Read(file), file);
                host.RunFor(host.finger.end());
                for (int second = 0; second < 60 && host.messages.empty(); ++second) host.RunFor(1);
                EXPECT_THAT(host.messages, ElementsAre(file.ends_with("-win.txt") ? Won : Lost)) << file << ", seed " << seed;
                host.Close();
                Input::Reset();
                Frame();
            }
}

// Counts what is allocated, as the sanitizer's own memory hides the resident size; bench/memory.cpp measures that.
TEST_P(EveryGame, NeedsNoMoreMemoryWithTime) {
    size_t afterTenth = 0;
    for (int i = 1; i <= 200; ++i) {
        NativeHost(GetParam(), levels[0]).RunFor(0.1);
        RunFor(0.03);
        if (i == 10) afterTenth = AllocatedBytes();
    }
    EXPECT_LT(AllocatedBytes(), afterTenth + (1 << 20));
}

TEST_P(EveryGame, LeavesNothingBehind) {
    const std::string settings = SettingsNow();
    for (int level : levels) NativeHost(GetParam(), level).RunFor(0.5);  // fills the caches
    auto before = InMemory();
    const int objects = ObjectsInScenes();
    for (unsigned round = 0; round < 8; ++round) {
        SCOPED_TRACE(Format("round {}", round));
        for (auto loads : {Loads::AtOnce, Loads::Late, Loads::Nothing, Loads::Never}) {
            auto host = std::make_shared<Host>();
            host->game = EntryOf(GetParam());
            host->level = levels[round % levels.size()];
            host->loads = loads;
            host->atFinish = AtFinish(round / 2);
            host->random.seed(round);
            host->Play(loads == Loads::AtOnce ? 600 : round % 2 ? 200 : int(round));  // the short ones close it while it loads
            for (auto& answer : std::exchange(host->late, {})) answer();
            RunFor(0.05);
            EXPECT_EQ(host->closed, 1);
            EXPECT_EQ(host->game->State(), GAME_STATE::NONE);
            EXPECT_EQ(SettingsNow(), settings);
            EXPECT_EQ(ObjectsInScenes(), objects);
            if (loads == Loads::Nothing) std::erase_if(errors, [](auto& e) { return e.starts_with("no such asset: "); });
            EXPECT_THAT(std::exchange(errors, {}), IsEmpty());
        }
    }
    for (auto& [name, count] : InMemory()) EXPECT_LE(count, before[name]) << name;
}
