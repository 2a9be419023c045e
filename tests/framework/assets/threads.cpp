// Five download threads, the checksum thread, cancels and retries, all at once.
#include "framework/assets/download/BgDownloadFileMgr.h"
#include "framework/assets/download/BgDownloadMgr.h"
#include "host.h"

#include <gmock/gmock.h>

#include <random>

TEST(DownloadThreads, MeetWithoutHarm) {
    Folder temporary;
    constexpr int Count = 40;
    auto name = [](int i) { return Format("f/{:02d}.txt", i); };
    auto text = [](int i) { return std::string(size_t(1000 + i * 9000), char('a' + i % 26)); };
    for (int i = 0; i < Count; ++i) WriteFile(temporary.path / "content" / name(i), text(i));
    ContentHost host(temporary.path / "out/host", "limit_rate_after 100k; limit_rate 1m;");
    PackContent({.content = temporary.path / "content", .out = temporary.path / "out", .hosts = {host.address()}, .remote = {"f/"}});
    RunningApp app(temporary.path / "out/package", temporary.path / "storage");
    ASSERT_TRUE(app.Ready(60));
    AssetBundleManager::s_IsEnableHttpsocket2Rewww = false;  // retries go to the background, too

    std::map<int, std::string> arrived;
    for (int i = 0; i < Count; ++i)
        AssetLoader::LoadAssetAsync(name(i), "", [&, i](Value asset) { arrived[i] = As<TextAsset>(*asset.If<Ref<Object>>())->text; });
    std::mt19937 random(3);
    for (int turn = 0; turn < 60; ++turn) {
        const int i = int(random() % Count);
        if (turn % 3) BgDownloadMgr::Instance().CancleTask(name(i));
        else if (auto entry = AssetBundleManager::GetLoadState(name(i)); !entry->IsMem()) AssetBundleManager::ReWWW(entry, "a test");
        app.Until(0.02, [] { return false; });
    }
    ASSERT_TRUE(app.Until(120, [&] { return arrived.size() == Count; })) << arrived.size();
    for (int i = 0; i < Count; ++i) {
        EXPECT_EQ(arrived[i], text(i)) << name(i);
        EXPECT_TRUE(AssetBundleManager::IsNewCaching(name(i))) << name(i);
        EXPECT_TRUE(fs::exists(BgDownloadFileMgr::GetNewCachingDataPath(name(i))));
    }
    AssetBundleManager::s_IsEnableHttpsocket2Rewww = true;
}
