#include "engine/draw/screen.h"
#include "engine/physics/physics.h"
#include "engine/physics/physics2d.h"
#include "engine/ui/input.h"
#include "minigames/host/GameEntry.h"
#include "minigames/host/HostScripts.h"
#include <gmock/gmock.h>
#include <malloc.h>
#include <random>
#ifdef __SANITIZE_ADDRESS__
extern "C" size_t __sanitizer_get_current_allocated_bytes();
#endif

using namespace tq;

// Every registered game under a rude host: it loads at once, late, with nothing or never, touches at random, pauses, resets and
// closes whenever it likes. Nothing may be left behind.
namespace {

enum class Loads { AtOnce, Late, Nothing, Never };
struct Host {
    Loads loads;
    std::mt19937 random;
    Ref<GameEntry> game;
    std::vector<std::function<void()>> late;
    bool closesInside = false;
    int closed = 0;

    bool Chance(int oneIn) { return random() % unsigned(oneIn) == 0; }
    void Load(const std::string& path, const Callback<void(Ref<Object>)>& reply) {
        if (loads == Loads::AtOnce) reply(LoadAsset(path, classOf<Object>));
        else if (loads == Loads::Nothing) reply(nullptr);
        else if (loads == Loads::Late) late.push_back([=] { reply(LoadAsset(path, classOf<Object>)); });
    }
    void Hear(const std::string& message) {
        closed += message == "Close";
        if (message == "Finish" && closesInside) game->Close();
    }
    void Play(const std::shared_ptr<Host>& self, int level, int frames) {
        game->Open(level, [self](std::string path, Callback<void(Ref<Object>)> reply) { self->Load(path, reply); },
                   [self](std::string message, Value) { self->Hear(message); });
        bool down = false;
        for (int i = 0; i < frames && !closed; ++i) {
            if (!late.empty() && Chance(3)) std::exchange(late, {})[0]();          // the others never come
            if (Chance(down ? 10 : 5)) {
                Vector2 at(float(random() % unsigned(Screen::width)), float(random() % unsigned(Screen::height)));
                Input::FeedTouch(0, down ? TouchPhase::Ended : TouchPhase::Began, at);
                down = !down;
            }
            if (Chance(100)) game->Pause();
            if (Chance(30)) game->Resume();
            if (Chance(200)) game->Reset();
            if (Chance(1000)) game->Fail();
            Frame();
        }
        game->Close();
        Input::Reset();
    }
};

std::vector<Class*> Games() {
    std::vector<Class*> games;
    for (auto* c : AllClasses())
        if (c->make && c->Ready().Is(classOf<GameEntry>) && std::string_view(c->name).find('.') != std::string_view::npos && c != &classOf<GameEntry>) games.push_back(c);
    return games;
}

size_t AllocatedBytes() {
#ifdef __SANITIZE_ADDRESS__
    return __sanitizer_get_current_allocated_bytes();
#else
    return mallinfo2().uordblks;
#endif
}

std::string SettingsNow() {
    auto g = Physics::gravity();
    auto g2 = Physics2D::gravity();
    std::string text = Format("time {} step {} rate {} gravity {} {} {} and {} {} fingers {} pairs", Time::timeScale(), Time::fixedStep(), Time::targetFrameRate(),
                              g.x, g.y, g.z, g2.x, g2.y, Input::multiTouch());
    for (int a = 0; a < 32; ++a)
        for (int b = a; b < 32; ++b) {
            if (Physics::GetIgnoreLayerCollision(a, b)) text += Format(" {}/{}", a, b);
            if (Physics2D::GetIgnoreLayerCollision(a, b)) text += Format(" {}/{} flat", a, b);
        }
    return text;
}

}

class EveryGame : public testing::TestWithParam<Class*> {
protected:
    std::vector<std::string> errors;
    int listener = AddLogListener([this](LogLevel level, std::string_view text) { if (level == LogLevel::Error) errors.emplace_back(text); });
    std::shared_ptr<AssetSource> content = FolderSource("content");
    Ref<GameEntry> game;
    int level = 0;                                 // the first one that the content has

    void SetUp() override {
        LogToOutput(false);
        AddAssetSource(content);
        engine::Start({.headless = true, .storage = {}, .frameSeconds = 1 / 60.});
        RunHostScripts();
        game = As<GameEntry>(SingletonOf(*GetParam()));
        while (level < 100 && !ReadFile(game->LevelPath(level))) ++level;
        ASSERT_LT(level, 100) << "the content has no level of this game";
    }
    void TearDown() override {
        game = nullptr;
        engine::Stop();
        RemoveAssetSource(content);
        RemoveLogListener(listener);
    }
};
GTEST_ALLOW_UNINSTANTIATED_PARAMETERIZED_TEST(EveryGame);
INSTANTIATE_TEST_SUITE_P(All, EveryGame, testing::ValuesIn(Games()), [](auto& i) {
    std::string name = i.param->name;
    return name.substr(0, name.find('.'));
});

TEST_P(EveryGame, NeedsNoMoreMemoryWithTime) {
    size_t before = 0;
    for (int i = 0; i < 200; ++i) {
        game->Open(level, [](std::string path, Callback<void(Ref<Object>)> reply) { reply(LoadAsset(path, classOf<Object>)); }, [](std::string, Value) {});
        for (int k = 0; k < 5; ++k) Frame();
        game->Close();
        Frame(), Frame();
        if (i == 10) before = AllocatedBytes();
    }
    EXPECT_LT(AllocatedBytes(), before + (1 << 20));
}

TEST_P(EveryGame, LeavesNothingBehind) {

    std::string settings = SettingsNow();
    std::map<std::string, int> objects;
    for (int round = 0; round < 6; ++round) {
        for (auto loads : {Loads::AtOnce, Loads::Late, Loads::Nothing, Loads::Never}) {
            auto host = std::make_shared<Host>(Host{.loads = loads, .random = std::mt19937(unsigned(round)), .game = game, .late = {}, .closesInside = round % 2 == 1});
            host->Play(host, level, loads == Loads::AtOnce ? 600 : 60 + 20 * round);
            EXPECT_EQ(host->closed, 1);
            EXPECT_EQ(game->State(), GAME_STATE::NONE);
            for (auto& answer : std::exchange(host->late, {})) answer();
            for (int i = 0; i < 3; ++i) Frame();
            EXPECT_EQ(SettingsNow(), settings) << "round " << round;
            if (loads != Loads::Nothing) { EXPECT_THAT(errors, testing::IsEmpty()) << "round " << round; }
            errors.clear();
        }
        EmptyDeadObjects();
        Frame();
        auto now = LiveObjects();
        for (auto& [name, count] : now)                        // the first rounds fill caches
            if (round > 2) { EXPECT_EQ(count, objects[name]) << name << " in round " << round; }
        objects = now;
    }
}
