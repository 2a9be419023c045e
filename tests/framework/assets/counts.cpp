// References: random loads, releases and short memory against a plain count.
#include "framework/assets/BaseLoadGameObject_Loader.h"
#include "framework/util/pools/GameObjectPool.h"
#include "host.h"

#include <gmock/gmock.h>

#include <random>

using testing::ElementsAre;
using M = AssetBundleManager;

namespace {

// Bundles 0 to 29; each needs some of those with lower numbers.
class BundleCounts : public testing::Test {
protected:
    static constexpr int Count = 30;
    static std::string Name(int i) { return Format("b/{:02d}.prefab", i); }
    static int References(int i) { auto entry = M::GetLoadState(Name(i)); return entry ? entry->m_ReferencedCount : 0; }

    BundleCounts() {
        for (int i = 0; i < Count; ++i) {
            std::string children;
            for (int other : {i / 2, i - 3, i - 7}) if (other >= 0 && other < i) children += (children.empty() ? "" : ", ") + ("{\"use\": \"" + Name(other) + "\"}");
            WriteFile(temporary.path / "content" / Name(i), "{\"name\": \"" + std::to_string(i) + "\", \"children\": [" + children + "]}");
        }
        PackContent({.content = temporary.path / "content", .out = temporary.path / "out", .hosts = {}, .remote = {}});
        app = std::make_unique<RunningApp>(temporary.path / "out/package", temporary.path / "storage");
    }

    Folder temporary;
    std::unique_ptr<RunningApp> app;
};

}

TEST_F(BundleCounts, AgreeWithAPlainModel) {
    ASSERT_TRUE(app->Ready());
    for (int i = 0; i < Count; ++i) EXPECT_GT(M::GetResSize(Name(i)), 0);       // asking changes nothing
    std::mt19937 random(5);
    M::MEM_UNLOAD_COUNT = 1;
    struct Request { std::string name; std::shared_ptr<int> answers; };
    std::vector<Request> requests;
    auto expected = [&](const std::string& name) {
        int count = 0;
        for (auto& request : requests) count += (request.name == name) + M::m_AssetBundleManifest->Dependencies(request.name).Contains(name);
        return count;
    };
    for (int turn = 0; turn < 1500; ++turn) {
        const int dice = int(random() % 10);
        if (dice < 4 && requests.size() < 12) {
            Request request{Name(int(random() % Count)), std::make_shared<int>()};
            auto answered = [answers = request.answers](Value asset) { *answers += bool(asset); };
            if (dice < 3) AssetLoader::LoadAssetAsync(request.name, "", answered);
            else AssetLoader::LoadAssetBundleLoadAllAssetsAsync(request.name, answered);
            requests.push_back(request);
        } else if (dice < 7 && !requests.empty()) {
            const size_t i = random() % requests.size();
            AssetLoader::UnloadAssetBundle(requests[i].name, true);
            requests.erase(requests.begin() + long(i));
        } else if (dice == 7) M::UnloadAllUnusedBundle(int(random() % 101));
        else engine::Frame();

        for (int i = 0; i < Count; ++i)
            ASSERT_EQ(References(i), expected(Name(i))) << Name(i) << " in turn " << turn;
        if (turn % 25) continue;
        ASSERT_TRUE(app->Until(10, [&] { return M::IsIdle() && std::all_of(requests.begin(), requests.end(), [](auto& r) { return *r.answers == 1; }); }))
            << "unanswered in turn " << turn;
        for (int i = 0; i < Count; ++i) {
            auto entry = M::GetLoadState(Name(i));
            if (!entry || !entry->IsMem()) continue;
            for (auto& needed : M::m_AssetBundleManifest->Dependencies(Name(i))) ASSERT_TRUE(M::GetLoadState(needed)->IsMem()) << Name(i) << " lacks " << needed;
        }
    }
    for (auto& request : requests) AssetLoader::UnloadAssetBundle(request.name, true);
    ASSERT_TRUE(app->Until(10, [] { return M::IsIdle(); }));
    for (int i = 0; i < 3; ++i) M::UnloadAllUnusedBundle(100);
    for (auto& [name, entry] : M::m_LoadedAssetBundles) {
        if (name == "Android") continue;       // the manifest stays
        EXPECT_EQ(entry->m_ReferencedCount, 0) << name;
        EXPECT_FALSE(entry->IsMem()) << name;
    }
}

TEST_F(BundleCounts, TagsHoldOneReferenceEach) {
    ASSERT_TRUE(app->Ready());
    auto& io = IOSystem_Loader::Instance();
    auto count = [] { return References(1); };
    std::vector<std::string> heard;
    auto hear = [&](const char* who) { return [&heard, who](Value asset) { heard.push_back(who + std::string(asset ? "" : " none")); }; };
    io.LoadAssetAsync(Name(1), "", hear("a1"), "a");
    io.LoadAssetAsync(Name(1), "", [](Value) { throw Error("a bad user"); }, "a");
    io.LoadAssetAsync(Name(1), "", hear("b1"), "b");
    io.LoadAssetAsync(Name(1), "", hear("c1"), "c");
    EXPECT_EQ(count(), 3);
    io.UnloadAssetBundle(Name(1), "c", true);                // before it comes
    ASSERT_TRUE(app->Until(10, [&] { return heard.size() == 2; }));
    EXPECT_THAT(heard, ElementsAre("b1", "a1"));
    EXPECT_EQ(count(), 2);

    heard.clear();
    io.LoadAssetAsync(Name(1), "", hear("a3"), "a");         // there already: at the next physics step
    EXPECT_TRUE(heard.empty());
    io.InitCheckLoader();
    EXPECT_THAT(heard, ElementsAre("a3"));
    for (int i = 0; i < 4; ++i) io.UnloadAssetBundle(Name(1), "a", true);
    EXPECT_EQ(count(), 1);
    io.UnloadAssetBundle(Name(1), "b", true);
    EXPECT_EQ(count(), 0);
    EXPECT_TRUE(io.IOSystemCache.empty());

    auto loader = std::make_shared<AssetLoader_Loader>(Name(2), "x");
    int loads = 0;
    loader->Load([&](auto) { ++loads; });
    loader->Load([&](auto) { ++loads; });
    ASSERT_TRUE(app->Until(10, [&] { return loads == 2; }));
    loader->assetPath = Name(3);
    loader->Load([&](auto) { ++loads; });
    ASSERT_TRUE(app->Until(10, [&] { return loads == 3; }));
    EXPECT_EQ(References(2), 0);
    loader->Dispose();
    loader->Dispose();
    EXPECT_EQ(References(3), 0);
}

TEST_F(BundleCounts, OneSceneObjectForItsOwner) {
    ASSERT_TRUE(app->Ready());
    GameObjectPool::Initialize();
    auto parent = CreateObject("Owner")->transform;
    auto loader = std::make_shared<BaseLoadGameObject_Loader>();
    std::vector<std::string> shown;
    auto show = [&](Ref<Object> made) { shown.push_back(made->name()); };
    for (bool own : {false, true}) {           // from the pools, then from the bundle itself
        shown.clear();
        loader->LoadResource(Name(1), "", show, parent, "t", own);
        loader->LoadResource(Name(2), "", show, parent, "t", own);             // overtakes the first
        ASSERT_TRUE(app->Until(10, [&] { return !shown.empty(); }));
        app->Until(0.3, [] { return false; });
        EXPECT_EQ(shown.size(), 1u);
        EXPECT_THAT(shown[0], testing::StartsWith("2"));
        EXPECT_EQ(parent->childCount(), 1);
        loader->LoadResource(Name(2), "", show, parent, "t", own);             // held already
        EXPECT_EQ(shown.size(), 2u);
        loader->Dispose();
        EXPECT_EQ(parent->childCount(), 0);
    }
    EXPECT_EQ(References(2), 1);               // the pools keep theirs
    GameObjectPool::Destroy();
}
