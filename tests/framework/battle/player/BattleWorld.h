#pragma once
// The battle's content in packed bundles, a battle player, and scripts that run the frames themselves: see battles.lua.
#include "engine/core/engine.h"
#include "engine/device/app.h"
#include "framework/assets/AssetLoader.h"
#include "framework/assets/package/BundlePacker.h"
#include "framework/core/LuaEnvironment.h"
#include "framework/main/MainLoop.h"
#include <fstream>
#include <source_location>
#include <thread>

class BattleWorld {
public:
    using Files = std::map<std::string, std::string>;  // beside the content's own

    explicit BattleWorld(const Files& files = {}) {
        using namespace engine;
        namespace fs = std::filesystem;
        LogToOutput(std::getenv("SHOW_LOG"));
        Start({.headless = true, .frameSeconds = 1 / 60.});
        const fs::path content = StartedWith().storage / "content", out = StartedWith().storage / "out";
        for (auto* folder : {"art", "menu", "dezororevo/common"}) {
            fs::create_directories(content / folder);
            fs::copy(fs::path("content") / folder, content / folder, fs::copy_options::recursive);
        }
        for (auto& [path, text] : files) std::ofstream(content / path) << text;
        Dravo::Base::PackContent({.content = content, .out = out});
        App::packagePath((out / "package").string());
        AddAssetSource(source = FolderSource(out / "package"));
        const auto services = CreateObject("Framework");
        services->AddComponent<Dravo::Base::AssetLoader>();
        services->AddComponent<Dravo::Script::MainLoop>();
        while (!Dravo::Base::AssetLoader::IsReady() && Time::unscaledTime() < 60) {
            Step(0.001);
            std::this_thread::sleep_for(pause);
        }

        Lua().globals().Set("frame", Callback<void(double)>(&Step));
        Lua().globals().Set("takeLog", Callback<std::string()>([this] { return std::exchange(log, {}); }));
        Lua().globals().Set("countObjects",
                            Callback<int()>([] { return int(std::ranges::count_if(FindAllComponents<Transform>(true), Counts)); }));
        listener = AddLogListener([this](LogLevel level, std::string_view text) {
            const bool matters = (level == LogLevel::Warning || level == LogLevel::Error) && !text.starts_with("LogHelp:");  // no timings
            if (matters && OnMainThread()) log += std::string(text.substr(0, text.find('\n'))) + "\n";
        });
        std::ifstream helpers("tests/framework/battle/player/battles.lua");
        Lua().Run(std::string(std::istreambuf_iterator<char>(helpers), {}), "=battles.lua");
    }
    ~BattleWorld() {
        engine::RemoveLogListener(listener);
        engine::Stop();
        engine::RemoveAssetSource(source);
    }

    static engine::LuaState& Lua() { return *Dravo::Script::LuaEnvironment::LuaEnv(); }
    // The script must end without a warning or an error that it hasn't taken from the log. A failure names the line here.
    void Script(const std::string& script, std::source_location at = std::source_location::current()) {
        Lua().Run(std::string(at.line() - 1, '\n') + script + "\nsame(takeLog(), '')", std::string("@") + at.file_name());
    }

private:
    static constexpr std::chrono::milliseconds pause{1};

    // Bundles are read on other threads: the clock all but stands meanwhile.
    static void Step(double seconds) {
        engine::Time::Drive(seconds);
        engine::Frame();
        engine::Time::Drive(1e-6);
        for (int i = 0; i < 10000 && !Dravo::Base::AssetBundleManager::IsIdle(); ++i) {
            std::this_thread::sleep_for(pause);
            engine::Frame();
        }
    }
    // The stage keeps as many floating texts as it has ever shown at once.
    static bool Counts(engine::Ref<engine::Transform> place) {
        return !place || (!place->name().starts_with("FloatText") && Counts(place->parent()));
    }

    std::shared_ptr<engine::AssetSource> source;
    std::string log;
    int listener;
};
