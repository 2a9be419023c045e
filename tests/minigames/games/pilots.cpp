#include "engine/ui/pointer.h"
#include "minigames/host/NativeHost.h"
#include <gmock/gmock.h>
#include <random>

using namespace engine;
using testing::Contains;

struct GamesTest : testing::Test {
    std::shared_ptr<AssetSource> content = FolderSource("content");
    void SetUp() override {
        LogToOutput(false);
        AddAssetSource(content);
        Begin(1);
    }
    void TearDown() override {
        Stop();
        RemoveAssetSource(content);
    }
    static void Begin(int seed) {
        Start({.headless = true, .seed = seed, .frameSeconds = 1 / 60.});
        KeepAcrossScenes(CreateObject("EventSystem")->AddComponent<EventSystem>()->object);
    }
};

// A tap, then a swipe a second of 20 pixels a frame.
static std::string Swipes(float dx, float dy) {
    std::string s = "0.3 0.5 0.3 down\n0.35 0.5 0.3 up\n";
    for (int n = 1; n < 15; ++n)
        for (int i = 0; i < 10; ++i)
            s += Format("{} {} {} {}\n", n + i / 60., 0.4 + dx * float(i) * 20 / 1080, 0.3 + dy * float(i) * 20 / 1920, i == 0 ? "down" : i < 9 ? "move" : "up");
    return s;
}

TEST_F(GamesTest, AFingerWinsAndLoses) {
    struct { const char* game; std::string touches; const char* end; double seconds; } cases[] = {
        {"Orvinta", "1 0.5 0.4 down", "Finish [true, 51]", 4},
        {"Orvinta", "0.3 0.5 0.4 down", "Finish [false, 51]", 10},             // three stabs; the finger stays down
        {"Orvinta", "0.8 0.5 0.4 down\n0.85 0.5 0.4 up", "Finish [false, 51]", 30},       // the AI is faster
        {"Fandrisk", Swipes(0, 1), "Finish [true, 51]", 8},
        {"Fandrisk", Swipes(1, 0), "Finish [false, 51]", 12},
    };
    int errors = LoggedErrors();
    for (auto& c : cases)
        for (int seed = 1; seed <= 3; ++seed) {
            Random::Seed(seed);
            tq::NativeHost host(c.game, 1);
            host.Touches(c.touches);
            host.RunFor(c.seconds);
            EXPECT_THAT(host.messages, testing::ElementsAre(c.end)) << c.game << ", seed " << seed;
            Input::Reset();
        }
    EXPECT_EQ(LoggedErrors(), errors);
}

// Every registered game, with a finger that does anything, a loader that answers at once, later, with nothing or never, and a
// host that pauses, resets and closes whenever it likes. Nothing may be left behind.
TEST_F(GamesTest, NothingIsLeftBehind) {
    auto living = [] {
        RunFor(0.1);
        EmptyDeadObjects();
        RunFor(0.1);
        return LiveObjects();
    };
    for (auto& [name, c] : tq::Games()) {
        auto entry = tq::EntryOf(name);
        auto levels = tq::LevelsOf(*entry);
        if (levels.empty()) continue;
        { tq::NativeHost host(name, levels[0]); host.RunFor(0.2); }            // makes what stays for the life of the process
        auto before = living();
        float gravity = Time::timeScale();
        int errors = LoggedErrors();
        for (int seed = 0; seed < 12; ++seed) {
            std::mt19937 random(seed);
            auto one = [&](int n) { return int(random() % unsigned(n)); };
            List<std::pair<int, std::function<void()>>> late;
            int mode = seed % 4;                                               // at once, later, sometimes nothing, sometimes never
            entry->Open(levels[size_t(one(int(levels.size())))], [&](std::string path, Callback<void(Ref<Object>)> reply) {
                auto answer = [=] { reply.Try(mode == 2 && path.size() % 3 == 0 ? Ref<Object>() : LoadAsset(path, classOf<Object>)); };
                if (mode == 0) answer();
                else if (mode != 3 || one(4)) late.push_back({one(10), answer});
            }, [](std::string, Value) {});
            for (int frame = 0; frame < 300; ++frame) {
                for (auto& [when, answer] : std::exchange(late, {})) when > 0 ? late.push_back({when - 1, answer}) : answer();
                Vector2 place(float(one(1080)), float(one(1920)));
                if (one(6) == 0) Input::FeedTouch(0, one(2) ? TouchPhase::Began : TouchPhase::Ended, place);
                else Input::FeedTouch(0, TouchPhase::Moved, place);
                if (one(80) == 0) entry->Pause();
                if (one(40) == 0) entry->Resume();
                if (one(150) == 0) entry->Reset();
                Frame();
            }
            entry->Close();
            for (auto& [when, answer] : late) answer();                        // too late
            Input::Reset();
            EXPECT_EQ(entry->State(), tq::GAME_STATE::NONE);
            EXPECT_EQ(Time::timeScale(), gravity);
        }
        if (!c->name) continue;
        EXPECT_EQ(living(), before) << name;
        EXPECT_LE(LoggedErrors() - errors, 12 * 4) << name;                    // those of assets that never came
    }
}
