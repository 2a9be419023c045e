// References: random loads, releases and short memory against a plain count.
#include "framework/assets/BaseLoadGameObject_Loader.h"
#include "framework/assets/pools/GameObjectPool.h"
#include "host.h"

#include <random>

namespace {

// Bundles 0 to 29; each needs some of those with lower numbers.
class BundleCounts : public Test {
protected:
    static constexpr int Count = 30;
    static std::string Name(int i) { return Format("b/{:02d}.prefab", i); }
    // A bundle the manager has no entry for counts as 0, so the model can be compared with all 30
    // at any time.
    static int References(int i) {
        auto entry = M::GetLoadState(Name(i));
        return entry ? entry->m_ReferencedCount : 0;
    }

    BundleCounts() {
        for (int i = 0; i < Count; ++i) {
            std::string children;
            // Bundle 10 uses 5, 7 and 3. Bundle 6 uses 3 twice, as 6 / 2 and as 6 - 3, so repeated
            // children are covered too. Bundle 0 uses none, since a child must have a lower
            // number; that also rules out cycles.
            for (int other : {i / 2, i - 3, i - 7}) {
                if (other >= 0 && other < i) children += Format(R"({}{"use": "{}"})", children.empty() ? "" : ", ", Name(other));
            }
            WriteFile(temporary.path / "content" / Name(i), Format(R"({"name": "{}", "children": [{}]})", i, children));
        }
        PackContent({.content = temporary.path / "content", .out = temporary.path / "out"});
        app = std::make_unique<RunningApp>(temporary.path / "out/package", temporary.path / "storage");
    }

    static void ShortOfMemory(int megabytes) {
        Device::memoryMegabytes(megabytes);
        M::MEM_UNLOAD_SIZE = std::numeric_limits<int>::max();
    }
    // Needs an entry for the bundle, unlike References, so ask only about bundles that were
    // requested or are needed by one that was.
    static bool Loaded(int i) { return M::GetLoadState(Name(i))->IsMem(); }

    // Declared before the app and so destroyed after it: the engine has stopped by the time the
    // folder goes.
    Folder temporary;
    std::unique_ptr<RunningApp> app;
};

}

TEST_F(BundleCounts, AgreeWithAPlainModel) {
    ASSERT_TRUE(app->Ready());
    for (int i = 0; i < Count; ++i) EXPECT_GT(M::GetResSize(Name(i)), 0);  // asking changes nothing
    // A fixed seed gives the same run of requests each time, so the turn named in a failure can be
    // reached again.
    std::mt19937 random(5);
    M::MEM_UNLOAD_COUNT = 1;
    ShortOfMemory(2000);
    struct Request {
        std::string name;
        // Shared with the callback, which may still be called after its request was released and
        // erased from the list.
        std::shared_ptr<int> answers;
    };
    std::vector<Request> requests;
    // Each open request counts once for its own bundle and once for each bundle it depends on. Two
    // requests for 2 and one for 1 make 2 for bundle 2 and 3 for bundle 1.
    auto expected = [&](const std::string& name) {
        int count = 0;
        for (auto& request : requests)
            count += (request.name == name) + M::m_AssetBundleManifest->Dependencies(request.name).Contains(name);
        return count;
    };
    for (int turn = 0; turn < 1500; ++turn) {
        const int dice = int(random() % 10);
        // 0 to 2 load one asset, 3 loads all, 4 to 6 release, 7 unloads and 8 or 9 run a frame.
        // With 12 requests open, 0 to 3 release as well; with none open, 4 to 6 run a frame.
        if (dice < 4 && requests.size() < 12) {
            Request request{Name(int(random() % Count)), std::make_shared<int>()};
            // An answer without an asset adds 0, so a count of exactly 1 later means one success
            // and no second answer.
            auto answered = [answers = request.answers](Value asset) { *answers += bool(asset); };
            if (dice < 3) AssetLoader::LoadAssetAsync(request.name, "", answered);
            else AssetLoader::LoadAssetBundleLoadAllAssetsAsync(request.name, answered);
            requests.push_back(request);
        } else if (dice < 7 && !requests.empty()) {
            const size_t i = random() % requests.size();
            // This may come before the answer. The request leaves the model at once, so nobody
            // waits for it.
            AssetLoader::UnloadAssetBundle(requests[i].name, true);
            requests.erase(requests.begin() + long(i));
        } else if (dice == 7) M::UnloadAllUnusedBundle(int(random() % 101));
        else engine::Frame();  // whose own check finds memory short, too

        // Compared straight after the call, without a frame between: references have to change
        // when a load or release is asked for, not when the file arrives.
        for (int i = 0; i < Count; ++i) ASSERT_EQ(References(i), expected(Name(i))) << Name(i) << " in turn " << turn;
        // Only turns 0, 25, 50 and so on let the loads finish. In between, requests and releases
        // pile up on unfinished work.
        if (turn % 25) continue;
        auto answered = [](const Request& request) { return *request.answers == 1; };
        ASSERT_TRUE(app->Until(30, [&] { return M::IsIdle() && std::ranges::all_of(requests, answered); }))
            << "unanswered in turn " << turn;
        // A bundle in memory must have all it depends on in memory too, whatever the unloading in
        // between has chosen.
        for (int i = 0; i < Count; ++i) {
            auto entry = M::GetLoadState(Name(i));
            if (!entry || !entry->IsMem()) continue;
            for (auto& needed : M::m_AssetBundleManifest->Dependencies(Name(i)))
                ASSERT_TRUE(M::GetLoadState(needed)->IsMem()) << Name(i) << " lacks " << needed;
        }
    }
    for (auto& request : requests) AssetLoader::UnloadAssetBundle(request.name, true);
    ASSERT_TRUE(app->Until(10, [] { return M::IsIdle(); }));
    for (int i = 0; i < 3; ++i) M::UnloadAllUnusedBundle(100);
    for (auto& [name, entry] : M::m_LoadedAssetBundles) {
        if (name == "Android") continue;  // the manifest stays
        EXPECT_EQ(entry->m_ReferencedCount, 0) << name;
        EXPECT_FALSE(entry->IsMem()) << name;
    }
}

TEST_F(BundleCounts, WhatIsReleasedStaysUntilMemoryIsShort) {
    ASSERT_TRUE(app->Ready());
    const auto asset = app->Load(Name(2));  // which needs 1 and 0
    ASSERT_TRUE(app->Load(Name(1)));
    ShortOfMemory(4500);
    // The first Load and the 200 in here make 201 references, and 201 releases take them all back.
    // Bundle 1 keeps the reference from its own Load, and 0 is needed by 1, so just bundle 2 is
    // left waiting to be unloaded.
    for (int i = 0; i < 201; ++i) {
        AssetLoader::UnloadAssetBundle(Name(2), true);
        if (i < 200) M::LoadAssetBundle(Name(2), false);
    }
    ASSERT_TRUE(app->Until(20, [] { return M::m_BundleToUnLoad.size() == 1; }));  // so large a device only trims
    EXPECT_EQ(M::TRIM_UNLOAD_COUNT, 75);
    M::UnloadAllUnusedBundle(100);  // too few to be worth it
    // A Ref turns false once its object is destroyed, so holding it doesn't keep the asset; it
    // shows whether bundle 2 was unloaded.
    EXPECT_TRUE(asset);

    // With a count of 1 the single waiting bundle is enough, and one megabyte less than before
    // puts the device on the other side of the limit.
    M::MEM_UNLOAD_COUNT = 1;
    ShortOfMemory(4499);
    ASSERT_TRUE(app->Until(20, [&] { return !asset; }));
    EXPECT_TRUE(!Loaded(2) && Loaded(1) && Loaded(0));
    EXPECT_TRUE(app->Load(Name(2)));
}

TEST_F(BundleCounts, WhatCameForABundleThatNeverDidGoesToo) {
    ASSERT_TRUE(app->Ready());
    M::MEM_UNLOAD_COUNT = 1;
    const fs::path out = temporary.path / "out";
    // Taken from the package and from the host's folder, so that bundle 2 can be found in neither.
    for (const fs::path& file : {out / "package/AssetBundles/Android" / Name(2), Hosted(out / "host", Name(2))}) fs::remove(file);
    int ended = 0;
    for (int i : {2, 5}) AssetLoader::LoadLevelAsync(Name(i), "", true, [&] { ++ended; });  // 5 needs 2
    // Bundle 5 itself arrives although 2, which it needs, can't. 0 and 1 were fetched for the sake
    // of 2 and must not stay behind after the release.
    ASSERT_TRUE(app->Until(20, [] { return Loaded(0) && Loaded(1) && Loaded(5) && !M::GetLoadState(Name(2))->IsResValid(); }));
    for (int i : {2, 5}) AssetLoader::UnloadAssetBundle(Name(i), true);
    ASSERT_TRUE(app->Until(20, [&] { return ended == 2 && M::IsIdle(); }));  // it isn't tried for ever
    M::UnloadAllUnusedBundle(100);
    EXPECT_FALSE(Loaded(0) || Loaded(1));

    M::MAJOR_UNLOAD_TYPE = false;  // now also what the manager knows of it goes
    AssetLoader::LoadLevelAsync(Name(2), "", true, [&] { ++ended; });
    // Released and swept before a frame has run. The callback is still owed, so the third end must
    // be counted all the same.
    AssetLoader::UnloadAssetBundle(Name(2), true);
    M::UnloadAllUnusedBundle(100);
    EXPECT_TRUE(app->Until(20, [&] { return ended == 3; }));
}

TEST_F(BundleCounts, CallbacksComeLaterInOrderAndApart) {
    ASSERT_TRUE(app->Ready());
    std::string heard;
    auto hear = [&](const char* who) {
        // The ending tells what arrived, not what was asked for: a single object adds a space,
        // anything else "s ". That is why the third, a request for all assets, is heard as "third"
        // and the inner one as "inners".
        return [&heard, who](Value asset) { heard += who + std::string(asset.If<Ref<Object>>() ? " " : "s "); };
    };
    AssetLoader::LoadAssetAsync(Name(3), "", hear("first"));
    AssetLoader::LoadAssetAsync(Name(3), "", [&](Value) {
        AssetLoader::LoadAssetBundleLoadAllAssetsAsync(Name(3), hear("inner"));
        // The error must stay with this callback; the third request is still answered after it.
        throw Error("a bad user");
    });
    AssetLoader::LoadAssetBundleLoadAllAssetsAsync(Name(3), hear("third"));  // gets what the first has asked for
    AssetLoader::LoadAssetAsync(Name(9), "", hear("released"));
    AssetLoader::UnloadAssetBundle(Name(9), true);
    // "first third " has 12 characters, so more than 12 means that the inner request was answered
    // too.
    ASSERT_TRUE(app->Until(20, [&] { return heard.size() > 12 && M::IsIdle(); }));
    AssetLoader::LoadAssetAsync(Name(3), "", hear("cached"));
    // An asset already in memory isn't handed over during the call itself. "cached" is missing
    // here and comes with the next frame.
    EXPECT_EQ(heard, "first third inners ");
    engine::Frame();
    EXPECT_EQ(heard, "first third inners cached ");

    heard.clear();
    AssetLoader::LoadAssetAsync(Name(12), "", hear("released"));
    AssetLoader::UnloadAssetBundle(Name(12), true);
    // The release cancels the earlier request for the same bundle but not this later one, so only
    // "again" is heard.
    AssetLoader::LoadAssetAsync(Name(12), "", hear("again"));
    ASSERT_TRUE(app->Until(20, [&] { return !heard.empty(); }));
    EXPECT_EQ(heard, "again ");
}

TEST_F(BundleCounts, TagsHoldOneReferenceEach) {
    ASSERT_TRUE(app->Ready());
    auto& io = IOSystem_Loader::Instance();
    auto count = [] { return References(1); };
    std::vector<std::string> heard;
    auto hear = [&](const char* who) { return [&heard, who](Value asset) { heard.push_back(who + std::string(asset ? "" : " none")); }; };
    io.LoadAssetAsync(Name(1), "", hear("a1"), "a");
    io.LoadAssetAsync(
        Name(1), "", [](Value) { throw Error("a bad user"); }, "a");
    io.LoadAssetAsync(Name(1), "", hear("b1"), "b");
    io.LoadAssetAsync(Name(1), "", hear("c1"), "c");
    // Four loads under three tags: "a" asked twice but holds one reference.
    EXPECT_EQ(count(), 3);
    io.UnloadAssetBundle(Name(1), "c", true);  // before it comes
    ASSERT_TRUE(app->Until(10, [&] { return heard.size() == 2; }));
    EXPECT_THAT(heard, ElementsAre("b1", "a1"));
    EXPECT_EQ(count(), 2);

    heard.clear();
    io.LoadAssetAsync(Name(1), "", hear("a3"), "a");  // there already: at the next physics step
    EXPECT_TRUE(heard.empty());
    io.InitCheckLoader();
    EXPECT_THAT(heard, ElementsAre("a3"));
    // "a" has loaded three times and is released four times, yet just its one reference goes, from
    // 2 to 1. The surplus releases must not eat into what "b" holds.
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
    // A new path on the same loader makes the next Load give back the old bundle, so 2 falls to 0
    // without Dispose. The second Dispose below must change nothing.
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
    for (bool own : {false, true}) {  // from the pools, then from the bundle itself
        shown.clear();
        loader->LoadResource(Name(1), "", show, parent, "t", own);
        loader->LoadResource(Name(2), "", show, parent, "t", own);  // overtakes the first
        ASSERT_TRUE(app->Until(10, [&] { return !shown.empty(); }));
        // The condition is never met, so this runs the full 0.3 seconds and gives the overtaken
        // load of bundle 1 time to show up if it wrongly would.
        app->Until(0.3, [] { return false; });
        EXPECT_EQ(shown.size(), 1u);
        EXPECT_THAT(shown[0], StartsWith("2"));
        EXPECT_EQ(parent->childCount(), 1);
        loader->LoadResource(Name(2), "", show, parent, "t", own);  // held already
        // No frame has run since the call: an object already held is shown again within
        // LoadResource, and no second one is made.
        EXPECT_EQ(shown.size(), 2u);
        loader->Dispose();
        EXPECT_EQ(parent->childCount(), 0);
    }
    EXPECT_EQ(References(2), 1);  // the pools keep theirs
    GameObjectPool::Destroy();
}
