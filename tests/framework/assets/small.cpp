// The smaller parts: task executor, tapped code, settings of the package.
#include "engine/draw/screen.h"
#include "engine/lua/lua.h"
#include "engine/ui/input.h"
#include "framework/assets/DebugSecret.h"
#include "framework/assets/package/ChannelCfg.h"
#include "framework/net/http/RunableTaskExecutor.h"
#include "host.h"

using AssetLoadCfg::LoadChannelCfg;
using AssetLoadSubPackageCfg::SubPackageCfg;

namespace {

struct CountingTask : IRunnableTask {
    int steps = 0;
    Routine OnExcute() override {
        for (;;) {
            ++steps;
            co_await Seconds(100);
        }
    }
};

class SmallParts : public Test {
protected:
    void Begin() {
        Options options;
        options.headless = true;
        options.storage = folder.path;
        options.frameSeconds = 0.1;
        engine::Start(options);
        App::packagePath(folder.path.string());
        AddAssetSource(source);
    }
    ~SmallParts() override {
        engine::Stop();
        RemoveAssetSource(source);
    }
    Folder folder;
    std::shared_ptr<AssetSource> source = FolderSource(folder.path);
};

}

TEST_F(SmallParts, TasksTakeTurns) {
    Begin();
    std::vector<CountingTask> tasks(25);
    engine::Guest::Enter();
    auto executor = RunableTaskExecutor::instance();
    executor->SetMaxConcurrent(10);
    for (auto& task : tasks) executor->AddTask(task);
    auto steps = [&] {
        std::string all;
        for (auto& task : tasks) all += char('0' + task.steps);
        return all;
    };
    engine::Frame();
    EXPECT_EQ(steps(), "1111111111000000000000000");
    engine::Guest::Hold(true);  // they go on in a game's pause
    engine::Frame();
    engine::Frame();
    EXPECT_EQ(steps(), "2222211111111111111111111");
}

TEST_F(SmallParts, ACodeIsTappedWithoutPauses) {
    Begin();
    DebugSecret secret({1, 3, 2});
    auto tap = [&](int third, int pause) {
        Input::FeedTouch(1, TouchPhase::Began, {float(Screen::width) * (float(third) - 0.5f) / 3, 5});
        engine::Frame();
        secret.Check();
        Input::FeedTouch(1, TouchPhase::Ended, {0, 0});
        for (int i = 0; i < pause; ++i) {
            engine::Frame();
            secret.Check();
        }
        return secret.IsChecked();
    };
    EXPECT_FALSE(tap(1, 2) || tap(3, 15) || tap(2, 2));  // too slow
    EXPECT_FALSE(tap(1, 2) || tap(1, 2) || tap(3, 2));   // a wrong third does no harm
    EXPECT_TRUE(tap(2, 2));
    EXPECT_FALSE(DebugSecret({}).Check());
}

TEST_F(SmallParts, ThePackagesCodeBringsOneDump) {
    WriteFile(folder.path / "builtin/bconfig.json", R"({"debugTaps": "13"})");
    Begin();
    CreateObject("AssetBundleManager")->AddComponent<M>();
    M::SimulateLoadBundle("ui/panel");
    Logged logged;
    for (float x : {0.1f, 0.9f}) {
        for (auto phase : {TouchPhase::Began, TouchPhase::Ended}) Input::FeedTouch(1, phase, {float(Screen::width) * x, 5});
        RunFor(0.5);
    }
    EXPECT_EQ(logged.Count("la:-ui/panel,rc:1,IsResValid:False"), 1);
    EXPECT_EQ(logged.Count("***** dump done ******"), 1);
    const auto asleep = CreateObject("Asleep");
    asleep->SetActive(false);
    asleep->AddComponent<M>()->_Update();  // by a script
}

TEST_F(SmallParts, ThePackagesSettings) {
    WriteFile(folder.path / "builtin/bconfig.json", R"({"abBaseOffset": "9", "worker": "4"})");
    WriteFile(folder.path / "builtin/game_config.json", R"({"ENABLE_SUB_PACKAGE": true, "CHANNEL_ID": 1, "CHANNEL_TAG": "old"})");
    WriteFile(folder.path / "SplitParameters.json", R"({"id": "12", "suffix": 5, "other": 1, "zenqa_sdk_module": {"ad_tiktok": true}})");
    WriteFile(folder.path / "AssetBundles/Android/update.json", R"({"abBaseOffset": 7, "worker": 3.0})");
    Begin();
    EXPECT_EQ(LoadChannelCfg::TryGetResKeyInt("abBaseOffset"), 9);  // not loaded yet
    int loaded = 0;
    LoadChannelCfg::LoadConfig([&](auto) { ++loaded; });
    LoadChannelCfg::LoadConfig([&](auto) { ++loaded; });
    Time::Drive(0);  // files are read on another thread
    RunFor(30, [&] { return loaded == 2; });
    EXPECT_EQ(loaded, 2);
    EXPECT_EQ(LoadChannelCfg::TryGetResKeyInt("abBaseOffset"), 7);
    EXPECT_EQ(LoadChannelCfg::TryGetResKeyInt("worker"), 4);
    EXPECT_EQ(LoadChannelCfg::TryGetResKeyInt("abNameMod"), 0);

    AssetLoadSubPackageCfg::LoadSubPackageCfg::LoadConfig([&] { ++loaded; });
    RunFor(30, [&] { return loaded == 3; });
    EXPECT_TRUE(SubPackageCfg::isFinishReplace);
    EXPECT_EQ(SubPackageCfg::GetReplaceGameconfig(), R"({"ENABLE_SUB_PACKAGE":true,"CHANNEL_ID":12,"CHANNEL_TAG":"5"})");
    EXPECT_TRUE(SubPackageCfg::subPackageAssetInfo["ENABLE_TIKTOKREPORT"].boolean());

    LuaState().Run(R"(
        local channel, Sub = CS.AssetLoadCfg.LoadChannelCfg.channelCfg, CS.AssetLoadSubPackageCfg.SubPackageCfg
        channel.assetsUpdateInfo.abBaseOffset, channel.assetsUpdateInfo.deep = 8, {}
        select(2, channel:TryGetValue "deep").x = 1
        Sub.SubPackageAssetInfo "{}".ENABLE_TIKTOKREPORT = false
        assert(channel.assetsUpdateInfo.deep.x == 1 and Sub.subPackageAssetInfo.ENABLE_TIKTOKREPORT == false)

        local config = Sub.game_config
        native.clear(config)
        config.a = {list = {"gone", 0.1, {x = 1}}}
        local list = config.a.list
        list:RemoveAt(1)
        list[2].x = 2
        list:Add {3}
        list[3]:Add(4)
        assert(list[1] == 0.1 and #config.a.list == 3)
        config.b = {y = 1}
        local old = config.b
        config.b = nil
        old.y = 2
    )",
                   "test");
    EXPECT_EQ(LoadChannelCfg::TryGetResKeyInt("abBaseOffset"), 8);
    EXPECT_EQ(SubPackageCfg::GetReplaceGameconfig(), R"({"a":{"list":[0.1,{"x":2},[3,4]]}})");
}
