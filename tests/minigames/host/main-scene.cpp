// The whole road of the app, on what lies in the content folder: packed bundles, the main scene, its scripts, a mini-game.
#include "engine/core/engine.h"
#include "engine/device/app.h"
#include "engine/ui/input.h"
#include "framework/assets/package/BundlePacker.h"
#include "framework/main/LuaManager.h"
#include "minigames/games/climb_roll_run/orvinta/OrvintaEnter.h"  // links the game that is played here
#include "tests/peer.h"
#include <gtest/gtest.h>

using namespace engine;

static int heard;
struct ListensToTheBackKey : Component {
    void LateUpdate() override { heard += Input::KeyDown(Key::Escape); }
};
DESCRIBE(ListensToTheBackKey, Component) {}

TEST(MainScene, ItsScriptsPlayAMiniGame) {
    TemporaryFolder temporary;
    const auto out = std::filesystem::path(temporary.path), package = out / "package";
    Dravo::Base::PackContent({.content = "content", .out = out, .hosts = {}, .remote = {}});
    LogToOutput(false);
    Options options;
    options.headless = true;
    Start(options);
    App::packagePath(package.string());
    auto source = FolderSource(package);
    AddAssetSource(source);
    const int errors = LoggedErrors();
    auto until = [](const std::function<bool()>& condition) {
        RunFor(20, condition);
        return condition();
    };

    LoadScene("main");
    Frame();
    Frame();
    EXPECT_TRUE(Find("StartupCanvas"));
    ASSERT_TRUE(until([] { return !Find("StartupCanvas"); }));  // a script takes it away at 100 %
    auto* lua = Dravo::Script::LuaManager::Instance->luaEnv;
    auto is = [&](const char* what) { return lua->Run(std::string("return ") + what, "=test")[0].text() == "true"; };
    lua->Run("entry = CS.tq.MiniGames.Entry 'Orvinta'; require 'level'.Play('Orvinta', 1)", "=test");
    EXPECT_TRUE(until([&] { return is("CS.tq.MiniGames.LevelIsSeen() and entry:State() == CS.tq.GAME_STATE.PLAYING"); }));
    Frame();  // the scripts see it, too
    CreateObject("Window")->AddComponent<ListensToTheBackKey>();
    for (const char* then : {"PAUSE", "PLAYING"}) {
        for (bool down : {true, false}) {
            Input::FeedKey(Key::Escape, down);
            Frame();
        }
        EXPECT_TRUE(is((std::string("entry:State() == CS.tq.GAME_STATE.") + then).c_str()));
        EXPECT_EQ(heard, 0) << "the game hears the key, too";
    }
    RunFor(0.5);
    EXPECT_EQ(LoggedErrors(), errors);
    Stop();
    RemoveAssetSource(source);
}
