// Every game under a rude host: it loads at once, late, with nothing or never, touches at random, pauses, resets and
// closes whenever it likes, even inside the game's messages. Nothing may be left behind, and nothing of the host's touched.
#include "engine/animation/tween.h"
#include "engine/data/preferences.h"
#include "engine/draw/assets/font.h"
#include "engine/draw/lighting.h"
#include "engine/draw/screen.h"
#include "engine/physics/physics.h"
#include "engine/physics/physics2d.h"
#include "tests/minigames/games/common/EveryGame.h"
#include <malloc.h>
#include <random>
#include <set>
#ifdef __SANITIZE_ADDRESS__
extern "C" size_t __sanitizer_get_current_allocated_bytes();
#endif

using namespace tq;

namespace {

enum class Loads { AtOnce, Late, Nothing, Never };
enum class AtFinish { Waits, Closes, Resets, Opens };

struct Host : std::enable_shared_from_this<Host> {
    std::string name;
    Ref<GameEntry> game;
    int level = 0;
    Loads loads = Loads::AtOnce;
    AtFinish atFinish = AtFinish::Waits;
    std::mt19937 random;
    LateAnswers late;
    int closed = 0;
    bool down = false;
    Vector2 finger;

    bool Chance(unsigned oneIn) { return random() % oneIn == 0; }
    float Between(int from, int to) { return float(from + int(random() % unsigned(to - from))); }

    void Open() {
        auto self = shared_from_this();
        auto set = [](std::string, std::string, Callback<void(std::string)> reply) { reply.Try("0"); };
        auto get = [](std::string, Callback<void(std::string)> reply) { reply.Try(""); };
        MiniGames::Prepare(name, level, set, get, [self] {
            self->game->Open(
                self->level, [self](std::string path, Callback<void(Ref<Object>)> reply) { self->Load(path, reply); },
                [self](std::string message, Value) { self->Hear(message); });
        });
    }
    void Load(const std::string& path, const Callback<void(Ref<Object>)>& reply) {
        if (loads == Loads::AtOnce) NativeHost::LoadAtOnce(path, reply);
        else if (loads == Loads::Nothing) reply(nullptr);
        else if (loads == Loads::Late) late.Load(path, reply);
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
            if (!late.waiting.empty() && Chance(2)) late.GiveOne();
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
    const auto heap = mallinfo2();
    return heap.uordblks + heap.hblkhd;  // large blocks are mapped apart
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

std::multiset<std::string> ObjectsInScenes() {
    std::multiset<std::string> names;
    for (auto& t : FindAllComponents<Transform>(true)) names.insert(t->name());
    return names;
}

// Seeded, as a level may be made by chance.
void OpenBriefly(const std::string& game, int level, double seconds) {
    Random::Seed(1);
    NativeHost(game, level).RunFor(seconds);
    RunFor(0.05);
}

}

// Counts what is allocated, as the sanitizer's own memory hides the resident size; bench/memory.cpp measures that.
TEST_P(EveryGame, NeedsNoMoreMemoryWithTime) {
    constexpr int BytesEach = 5000;
    const int first = thorough ? 10 : 4, more = thorough ? 190 : 16;
    for (int i = 0; i < first; ++i) OpenBriefly(game, levels[0], 0.1);
    const size_t before = AllocatedBytes();
    for (int i = 0; i < more; ++i) OpenBriefly(game, levels[0], 0.1);
    EXPECT_LT(AllocatedBytes(), before + more * BytesEach);
}

TEST_P(EveryGame, LeavesNothingBehind) {
    const auto ofHost = CreateObject("[Host]");
    const Tween hostsTween = Tweens::MoveX(ofHost->transform, 1, 1).SetLoops(-1);
    Preferences::SetInt("of the host", 1);
    const std::string settings = SettingsNow();

    for (int level : levels) OpenBriefly(game, level, 0.5);  // fills the caches
    Font::Default();                                         // the same, for games whose first text or effect comes later
    Shader::Find("Sprite");
    auto inMemory = [&] {  // dead objects too. A game's statics may name a few of its last level, so that is always the same one
        OpenBriefly(game, levels[0], 0.5);
        RunFor(15, [] { return Tweens::Count() == 1; });
        EXPECT_EQ(Tweens::Count(), 1) << "beside the host's tween, none may run on";
        EmptyDeadObjects();
        return LiveObjects();
    };
    auto before = inMemory();
    const auto objects = ObjectsInScenes();
    for (int round = 0; round < 8 && !HasFailure(); ++round)
        for (auto loads : {Loads::AtOnce, Loads::Late, Loads::Nothing, Loads::Never}) {
            auto host = std::make_shared<Host>();
            host->name = game;
            host->game = MiniGames::Entry(game);
            host->level = levels[round % levels.count()];
            host->loads = loads;
            host->atFinish = AtFinish(round / 2);
            host->random.seed(unsigned(round));
            const auto frames = thorough ? std::array{600, 200, 200, 200} : std::array{300, 150, 40, 40};
            SCOPED_TRACE(Format("level {}, loads {}, at \"Finish\" the host {}", host->level,
                                std::array{"at once", "late", "nothing", "never"}[int(loads)],
                                std::array{"waits", "closes", "resets", "opens"}[int(host->atFinish)]));
            host->Play(loads == Loads::AtOnce || round % 2 ? frames[int(loads)] : round);  // the short ones close it while it loads
            host->late.GiveAll();
            RunFor(0.05);
            EXPECT_EQ(host->closed, 1);
            EXPECT_EQ(host->game->State(), GAME_STATE::NONE);
            EXPECT_EQ(SettingsNow(), settings);
            EXPECT_EQ(ObjectsInScenes(), objects);
            if (loads == Loads::Nothing) std::erase_if(errors, [](auto& e) { return e.starts_with("no such asset: "); });
            EXPECT_THAT(std::exchange(errors, {}), IsEmpty());
        }
    for (auto& [name, count] : inMemory()) EXPECT_LE(count, before[name]) << name;
    EXPECT_TRUE(ofHost && ofHost->active());
    EXPECT_TRUE(hostsTween.playing());
    EXPECT_TRUE(Preferences::Has("of the host"));
}
