#include "engine/ui/pointer.h"
#include "minigames/host/NativeHost.h"
#include <gmock/gmock.h>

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
static std::string Swipes(float dx, float dy, double start = 0) {
    std::string s = Format("{} 0.5 0.3 down\n{} 0.5 0.3 up\n", start + 0.3, start + 0.35);
    for (int n = 1; n < 15; ++n)
        for (int i = 0; i < 10; ++i)
            s += Format("{} {} {} {}\n", start + n + i / 60., 0.4 + dx * float(i) * 20 / 1080, 0.3 + dy * float(i) * 20 / 1920, i == 0 ? "down" : i < 9 ? "move" : "up");
    return s;
}

TEST_F(GamesTest, AFingerWinsAndLoses) {
    struct { const char* game; int level; std::string touches; const char* end; double seconds; } cases[] = {
        {"Orvinta", 1, "1 0.5 0.4 down", "Finish [true, 51]", 4},
        {"Orvinta", 1, "0.3 0.5 0.4 down", "Finish [false, 51]", 10},             // three stabs; the finger stays down
        {"Orvinta", 1, "0.8 0.5 0.4 down\n0.85 0.5 0.4 up", "Finish [false, 51]", 30},       // the AI is faster
        {"Orvinta", 2, "6.2 0.5 0.4 down\n6.9 0.5 0.4 up\n9.4 0.5 0.4 down", "Finish [true, 51]", 14},        // a red sting breaks a knife
        {"Orvinta", 2, "6.2 0.5 0.4 down", "Finish [false, 51]", 25},
        {"Fandrisk", 1, Swipes(0, 1), "Finish [true, 51]", 8},
        {"Fandrisk", 1, Swipes(1, 0), "Finish [false, 51]", 12},
        {"Fandrisk", 2, Swipes(0, 1), "Finish [true, 51]", 12},                // over a gap
        {"Fandrisk", 2, Swipes(1, 0), "Finish [false, 51]", 12},
    };
    int errors = LoggedErrors();
    for (auto& c : cases)
        for (int seed = 1; seed <= 3; ++seed) {
            Random::Seed(seed);
            tq::NativeHost host(c.game, c.level);
            host.Touches(c.touches);
            host.RunFor(c.seconds);
            EXPECT_THAT(host.messages, testing::ElementsAre(c.end)) << c.game << " " << c.level << ", seed " << seed;
            Input::Reset();
        }
    EXPECT_EQ(LoggedErrors(), errors);
}

TEST_F(GamesTest, AWonRunStartsAnew) {
    tq::NativeHost host("Fandrisk", 1);
    auto banner = host.entry->gameObj->transform->Find("UI/Win")->object;
    for (int run = 1; run <= 3; ++run) {
        host.Touches(Swipes(0, 1, 8 * (run - 1)));
        host.RunFor(4);
        EXPECT_TRUE(banner->active()) << run;
        host.RunFor(4);
        EXPECT_FALSE(banner->active()) << run;
        EXPECT_EQ(host.messages.count(), run);
        host.entry->Reset();
        Input::Reset();
    }
}
