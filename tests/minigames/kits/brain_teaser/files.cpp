// Files, archives, bundles and pools of the brain-teaser framework.
#include "minigames/kits/brain_teaser/original/Managers.h"
#include "minigames/kits/brain_teaser/original/assets/Pools.h"
#include "tests/minigames/kits/brain_teaser/InstalledApp.h"

TEST_F(InstalledApp, AnotherPackageDropsTheUpdate) {
    struct Case {
        const char* update;
        bool stays;
    };
    for (auto& [update, stays] : {Case{R"({"appVersion": "2", "isReleaseOk": true, "curLanguage": 3})", true},
                                  Case{R"({"appVersion": "2", "isReleaseOk": false, "curLanguage": 3})", false},
                                  Case{R"({"appVersion": "1", "isReleaseOk": true, "curLanguage": 3})", false}}) {
        Packaged("dezororevo/halcyra/pkg/appinfo.json", R"({"appVersion": "2", "curLanguage": 1, "curLevel": 4})");
        Updated("appinfo.json", update);
        Updated("Release/a", "a");
        ResourceLoad.ClearLocalAppInfo();
        ResourceLoad.InitResourceLoad();
        EXPECT_EQ(Read(UpdateFolder() + "Release/a"), stays ? "a" : "none");
        EXPECT_EQ(ResourceLoad.GetLocalAppInfo().appVersion, "2");
        EXPECT_EQ(ResourceLoad.GetResourceLevel(), stays ? 0 : 4);
        EXPECT_EQ(ResourceLoad.GetLanguageMark(), "es_es");
    }
}

TEST_F(InstalledApp, ThePackageIsReadAndCopied) {
    for (auto name : {"Release/DB/store.db", "Release/DB/old/store.db"}) Packaged(name, name);
    Shell("cd apk && zip -qr ../app.apk .");
    const std::string home = App::persistentPath() + "/";
    for (auto package : {"/apk", "/app.apk"}) {
        App::dataPath(phone.path + package);
        EXPECT_EQ(ApkReader::PathTransform(PathUtil::AppContentPath() + "a/b"), "assets/a/b");
        EXPECT_EQ(ApkReader::ReadAll("Release\\DB\\store.db"), "Release/DB/store.db");
        EXPECT_EQ(ApkReader::ReadAll("Release/none"), std::nullopt);
        FileUtils.Copy(PathUtil::AppContentPath() + "Release/DB/store.db", "copied.db");
        EXPECT_EQ(Read(home + "copied.db"), "Release/DB/store.db");
        EXPECT_TRUE(ApkReader::CopyDirectory("Release/DB", "out"));
        EXPECT_EQ(Read(home + "out/assets/Release/DB/old/store.db"), "Release/DB/old/store.db");
        EXPECT_FALSE(ApkReader::CopyDirectory("Release/DB/store.db", "out"));
        EXPECT_FALSE(ApkReader::CopyDirectory("", "all"));
        EXPECT_FALSE(std::filesystem::exists(home + "all"));
        std::filesystem::remove_all(home + "out");
        std::filesystem::remove(home + "copied.db");
    }
    Packaged("../StreamingAssets/Release/b", "b");
    App::dataPath(phone.path + "/apk");
    App::platform(Platform::Linux);
    EXPECT_EQ(ApkReader::ReadAll("Release/b"), "b");
    EXPECT_TRUE(ApkReader::CopyDirectory("Release", "out"));
    EXPECT_EQ(Read(home + "out/assets/Release/b"), "b");
    FileUtils.Copy("a", "a");
    EXPECT_THAT(Logged(LogLevel::Info), testing::Contains("Source path and destination path can not same when copy : a"));

    std::filesystem::create_directory_symlink(phone.path + "/apk", home + "link");  // clearing a folder clears nothing elsewhere
    FileUtils.ClearFolder(App::persistentPath());
    EXPECT_TRUE(std::filesystem::is_empty(App::persistentPath()));
    EXPECT_TRUE(std::filesystem::exists(phone.path + "/apk/assets/Release/DB/store.db"));
}

TEST_F(InstalledApp, WhatDoesNotFitLeavesItsRoom) {
    Updated("list", "old");
    std::filesystem::create_symlink("/dev/full", UpdateFolder() + "list.new");
    EXPECT_THROW(Updated("list", "new"), Error);
    EXPECT_EQ(Read(UpdateFolder() + "list"), "old");
    EXPECT_FALSE(std::filesystem::exists(UpdateFolder() + "list.new"));
}

TEST_F(InstalledApp, AnUpdateOvertakesThePackage) {
    Packaged("dezororevo/halcyra/pkg/Release/a", "old");
    ResourceLoad.EnableAssetBundle = true;
    ResourceLoad.InitResourceLoad();
    EXPECT_EQ(FileUtils.GetDataFromFile("Release/a"), "old");
    Updated("Release/a", "new");
    EXPECT_EQ(FileUtils.GetDataFromFile("Release/a"), "new");
}

struct Counting : ZipHelper::ZipCallback, ZipHelper::UnzipCallback {
    int files = 0;
    std::string skipped;
    std::vector<bool> results;

    bool OnPreZip(const ZipEntry& entry) override { return entry.name != skipped; }
    void OnPostZip(const ZipEntry& entry) override { files += !entry.isFolder(); }
    void OnPostUnzip(const ZipEntry&) override { ++files; }
    void OnFinished(bool result) override { results.push_back(result); }
};

TEST_F(InstalledApp, ArchivesGoBothWays) {
    phone.Write("in/a.txt", "alpha");
    phone.Write("in/deep/b.txt", "beta");
    phone.Write("in/deep/c.txt", "gamma");
    const std::string archive = phone.path + "/a.zip", out = phone.path + "/out";
    for (std::string password : {"", "secret"}) {
        Counting told;
        told.skipped = "in/deep/c.txt";
        EXPECT_TRUE(ZipHelper::Zip({phone.path + "/in"}, archive, password, &told));
        EXPECT_EQ(told.files, 2);
        EXPECT_EQ(
            Shell("rm -rf x && unzip -q " + (password.empty() ? "" : "-P " + password + " ") + "a.zip -d x && cat x/in/a.txt x/in/deep/*"),
            "alphabeta");
        EXPECT_TRUE(ZipHelper::Zip({phone.path + "/in"}, phone.path + "/in/deep/own.zip"));
        EXPECT_EQ(Shell("unzip -Z1 in/deep/own.zip | grep -c own; rm in/deep/own.zip"), "0\n");
        Shell("rm -f b.zip && zip -qrD " + (password.empty() ? "" : "-P " + password + " ") + "b.zip in");  // without entries for folders
        EXPECT_TRUE(ZipHelper::UnzipFile(phone.path + "/b.zip", out, password, &told));
        EXPECT_EQ(Read(out + "/in/deep/c.txt"), "gamma");
        EXPECT_THAT(told.results, ElementsAre(true, true));
    }
    // What fails leaves the files that are there.
    phone.Write("out/in/a.txt", "mine");
    EXPECT_THROW(ZipHelper::UnzipFile(phone.path + "/b.zip", out, "wrong"), Error);
    EXPECT_EQ(Read(out + "/in/a.txt"), "mine");
    const std::string whole = Read(archive);
    EXPECT_FALSE(ZipHelper::Zip({phone.path + "/in", phone.path + "/none"}, archive));
    EXPECT_EQ(Read(archive), whole);
    Shell("/usr/bin/python3 -c \"import zipfile; zipfile.ZipFile('evil.zip', 'w').writestr('../evil.txt', 'x')\"");
    EXPECT_FALSE(ZipHelper::UnzipFile(phone.path + "/evil.zip", out));
    EXPECT_FALSE(std::filesystem::exists(phone.path + "/evil.txt"));
    EXPECT_EQ(Errors().size(), 2u);
}

// ---- bundles -----------------------------------------------------------------------------------------------------------------------

class InstalledBundles : public InstalledApp {
protected:
    static constexpr int Count = 8;

    // Each has a text and a template; the first half need two of the second.
    static std::string Name(int bundle) { return Format("ResAssetbundle/{}", bundle); }
    static List<int> Needs(int bundle) { return bundle < Count / 2 ? List<int>{bundle + 4, (bundle + 1) % 4 + 4} : List<int>(); }
    void SetUp() override {
        InstalledApp::SetUp();
        AssetTotalInfo all;
        for (int i = 0; i < Count; ++i) {
            const std::string key = Format("assets/dezororevo/halcyra/resource/resources/{}", i);
            AssetInfo info{.bundleName = Name(i),
                           .resources = {{key + "text", Format("{}.txt", i)}, {key + "thing", Format("{}.prefab", i)}}};
            for (int other : Needs(i)) info.depends.Add(Name(other));
            all.allAssetBundles.Add(info);
            Updated(info.bundleName, WriteBundle({.files = {{Format("{}.txt", i), "text"},
                                                            {Format("{}.prefab", i), R"({"name": "Thing", "ParticleSystem": {}})"}}}));
        }
        ResourceLoad.SaveJson(ToJson(all), UpdateFolder() + "assetinfo.json");
        ResourceLoad.EnableAssetBundle = true;
        ResourceLoad.InitResourceLoad();
    }
    std::set<int> Open() {
        std::set<int> open;
        Logged(LogLevel::Info);
        AssetBundleManager.LogAllLoadAB();
        for (auto& line : Logged(LogLevel::Info))
            if (line.starts_with("ResAssetbundle/")) open.insert(line[15] - '0');
        EXPECT_EQ(int(open.size()), Bundle::all().count());
        return open;
    }
};

TEST_F(InstalledBundles, ABundleIsOpenWhileAnyoneHoldsIt) {
    std::array<List<Ref<TextAsset>>, Count> texts;
    std::array<List<Ref<SceneObject>>, Count> things;
    for (int round = 0; round < 150; ++round) {
        for (int i = Random(6); i-- > 0;) {
            const int bundle = Random(Count);
            auto& held = texts[size_t(bundle)];
            auto& standing = things[size_t(bundle)];
            switch (Random(5)) {
            case 0: held.Add(ResourceLoad.LoadResource<TextAsset>(Format("{}text", bundle))); break;
            case 1: standing.Add(ResourceLoad.LoadPrefab(Format("{}thing", bundle))); break;
            case 2:
                if (!standing.empty()) DestroyNow(standing.Take(0));
                break;
            default:
                if (!held.empty()) ResourceLoad.UnloadResource(held.Take(0));
            }
        }
        if (round % 40 == 39) {  // all of them at once, by force
            ResourceLoad.UnloadAllResource();
            for (auto& all : texts) all.clear();
            for (auto& all : things)
                for (auto& thing : std::exchange(all, {})) DestroyNow(thing);
        }
        RunFor(1.2);
        std::set<int> expected;
        for (int i = 0; i < Count; ++i) {
            if (texts[size_t(i)].empty() && things[size_t(i)].empty()) continue;
            expected.insert(i);
            for (int other : Needs(i)) expected.insert(other);
        }
        ASSERT_EQ(Open(), expected) << round;
    }
}

TEST_F(InstalledBundles, TheNextStartClosesThemToo) {
    DestroyNow(ResourceLoad.LoadPrefab("1thing"));
    engine::Stop();  // before the look at what is unused
    InstalledBundles::SetUp();
    DestroyNow(ResourceLoad.LoadPrefab("1thing"));
    RunFor(3);
    EXPECT_THAT(Open(), IsEmpty());
}

TEST_F(InstalledBundles, RecycledObjectsComeBackInTurn) {
    auto pools = PrefabPoolManager::Instance();
    auto make = [] { return ResourceLoad.LoadPrefab("1thing"); };
    auto a = make(), b = make();
    ResourceLoad.LoadPrefab("none");
    RecycleManager::Instance()->RecycleDelay(0.5f, b->transform);
    RecycleManager::Instance()->RecycleDelay(0.1f, b->transform);  // the first delay holds
    pools->Recycle(a);
    pools->Recycle(a);  // has no second owner
    EXPECT_FALSE(a->active());
    RunFor(0.3);
    EXPECT_TRUE(b->active());
    RunFor(0.4);
    EXPECT_FALSE(b->active());
    EXPECT_EQ(make(), a);
    EXPECT_TRUE(a->GetComponent<ParticleSystem>()->isPlaying());
    EXPECT_EQ(make(), b);
    auto group = CreateObject("group");  // has no pool, but what it holds has
    a->transform->SetParent(group->transform);
    b->transform->SetParent(group->transform);
    pools->Recycle(group);
    Frames(1);
    EXPECT_FALSE(group);
    DestroyNow(a);
    EXPECT_EQ(make(), b);
    pools->Recycle(b);
    RunFor(115);
    EXPECT_TRUE(b);
    RunFor(20);  // nobody has asked for two minutes
    EXPECT_FALSE(b);

    ResourceLoad.EnableAssetBundle = false;
    EXPECT_EQ(ResourceLoad.LoadPrefab("1thing"), nullptr);
    EXPECT_THAT(Errors(), ElementsAre("LoadPrefab error ! name = 1thing，资源不存在或者有问题"));
}

TEST_F(InstalledBundles, WhatEndsByItselfDoesSoEachTime) {
    auto spark = ResourceLoad.LoadPrefab("1thing");
    auto end = spark->AddComponent<DelayedDestroy>();
    end->bWhenStart = true;
    end->destroyDelay = 0.5f;
    for (int i = 0; i < 2; ++i) {
        RunFor(0.4);
        EXPECT_TRUE(spark->active());
        RunFor(0.3);
        EXPECT_FALSE(spark->active());
        EXPECT_EQ(ResourceLoad.LoadPrefab("1thing"), spark);
    }
}

TEST_F(InstalledBundles, ASoundHoldsItsBundleWhileItPlays) {
    const std::string folder = "assets/dezororevo/halcyra/resource/resources/";
    AssetInfo info{.bundleName = "ResAssetbundle/9", .resources = {{folder + "hit", "hit.sound"}}};
    Updated(info.bundleName, WriteBundle({.files = {{"hit.sound", R"({"notes": [[440, 0.3]]})"}}}));
    AssetInfo bell{.bundleName = "ResAssetbundle/8", .resources = {{folder + "bell", "bell.prefab"}}, .depends = {info.bundleName}};
    Updated(bell.bundleName, WriteBundle({.files = {{"bell.prefab", R"({"AudioSource": {"clip": "hit.sound"}})"}}}));
    ResourceLoad.SaveJson(ToJson(AssetTotalInfo{.allAssetBundles = {info, bell}}), UpdateFolder() + "assetinfo.json");
    ResourceLoad.PreloadResource({"hit"}, false, "next", {});  // is still on its way when the bell needs it
    auto made = ResourceLoad.LoadPrefab("bell");
    EXPECT_TRUE(made->GetComponent<AudioSource>()->clip());
    DestroyNow(made);
    ASSERT_TRUE(Until([] { return Bundle::all().empty(); }));
    auto sounds = SoundManager::Instance();
    EXPECT_EQ(sounds->object->name(), "GameManager");
    const int id = sounds->Play2DEffect("hit");
    EXPECT_TRUE(sounds->Is2DEffectPlaying(id));
    EXPECT_THAT(Open(), ElementsAre(9));
    RunFor(1.5);
    EXPECT_THAT(Open(), IsEmpty());

    struct Told : RunloopObserver {
        int runs = 0;
        void Operate() override { heard.push_back(std::to_string(++runs)); }
        void Reset() override { runs = 10; }
    };
    Runloop::Add(Runloop::Create<Told>());
    Frames(1);
    Runloop::Add(Runloop::Create<Told>());  // the same one
    Frames(1);
    EXPECT_THAT(Heard(), ElementsAre("1", "11"));
}

// ---- timers ------------------------------------------------------------------------------------------------------------------------

static void Tick(const Value&) { EngineTest::heard.push_back("tick"); }

// Each firing adds and removes others by chance; a plain list does the same.
TEST_F(InstalledApp, TimersFireAsInAPlainList) {
    struct Plain {
        int id, frames, repeat, elapsed, since;  // since: the frame in which it was added
    };
    std::vector<Plain> list;
    std::array<GameTimers::TimerCallback, 12> calls;
    std::vector<int> fired;
    std::vector<std::function<void()>> orders;  // what the callbacks of this frame did, for the list to repeat
    int frame = 0;
    auto change = [&] {
        const int id = Random(int(calls.size())), frames = 1 + Random(5), repeat = Random(4);
        if (Random(3)) {
            GameTimers::Add(float(frames) / 10, repeat, calls[size_t(id)]);
            return std::function([=, &list, &frame] {
                std::erase_if(list, [=](auto& each) { return each.id == id; });
                list.push_back({id, frames, repeat, 0, frame});
            });
        }
        GameTimers::Remove(calls[size_t(id)]);
        return std::function([=, &list] { std::erase_if(list, [=](auto& each) { return each.id == id; }); });
    };
    for (int i = 0; i < int(calls.size()); ++i)
        calls[size_t(i)] = [&, i](const Value&) {
            fired.push_back(i);
            orders.push_back(change());
        };
    while (++frame < 3000) {
        fired.clear();
        orders.clear();
        Frames(1);
        std::vector<int> expected, round;
        for (auto& each : list) round.push_back(each.id);
        for (int id : round) {
            auto each = std::ranges::find(list, id, &Plain::id);
            if (each == list.end() || each->since == frame || ++each->elapsed < each->frames) continue;
            each->elapsed = 0;
            if (each->repeat && !--each->repeat) list.erase(each);
            expected.push_back(id);
            if (expected.size() <= orders.size()) orders[expected.size() - 1]();
        }
        ASSERT_EQ(fired, expected) << frame;
        for (int id = 0; id < int(calls.size()); ++id)
            ASSERT_EQ(GameTimers::Exists(calls[size_t(id)]), std::ranges::find(list, id, &Plain::id) != list.end());
        if (list.size() < 6) change()();
    }
    GameTimers::Add(
        0.1f, 2, true, [](const Value& name) { heard.push_back(Format("{} {}", *name.If<std::string>(), GameTimers::repeat)); }, "x");
    Frames(4);
    EXPECT_THAT(Heard(), ElementsAre("x 1", "x 0"));
    for (int i = 0; i < 2; ++i) GameTimers::Add(0.1f, 1, Tick);
    Frames(4);
    EXPECT_THAT(Heard(), ElementsAre("tick"));
    GameTimers::Add(1, 1, {});
    EXPECT_THAT(Logged(LogLevel::Warning), ElementsAre("timer callback is null, 1,1"));
}
