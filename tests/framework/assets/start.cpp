// The whole road, against a real content host: start, downloads, second start, changes, broken connections and answers.
#include "engine/data/archive.h"
#include "engine/data/preferences.h"
#include "engine/lua/lua.h"
#include "framework/assets/download/BgDownloadFileMgr.h"
#include "host.h"

#include <csignal>
#include <set>
#include <sys/resource.h>

using FirstStart = Packed;

TEST_F(FirstStart, FetchesWhatIsMissingAndNothingTwice) {
    ContentHost host(out / "host");
    Publish({host.address()});
    {
        RunningApp app(package, storage);
        ASSERT_TRUE(app.Ready());
        std::map<std::string, std::string> scripts;
        AssetLoader::LoadAssetBundleLoadAllAssetsAsync("luascript", [&](Value all) {
            for (auto& asset : *all.If<List<Ref<Object>>>()) scripts[asset->name()] = As<TextAsset>(asset)->text;
        });
        ASSERT_TRUE(app.Until(20, [&] { return !scripts.empty(); }));
        LuaState lua;
        lua.AddLoader([&](const std::string& name) { return scripts.contains(name) ? std::optional(scripts[name]) : std::nullopt; });
        lua.Run("require 'init'", "start");
        EXPECT_EQ(lua.globals().Get("answer").number(), 42);

        auto panel = As<Template>(app.Load("ui/panel.prefab"));
        ASSERT_TRUE(panel);
        EXPECT_TRUE(panel->transform->Find("Button"));
        EXPECT_THAT(host.News(), Contains(HasSubstr("luascript.zip")));
    }
    {
        RunningApp app(package, storage);
        ASSERT_TRUE(app.Ready());
        EXPECT_TRUE(app.Load("luascript"));
        EXPECT_TRUE(app.Load("ui/panel.prefab"));
        EXPECT_THAT(host.News(), Not(Contains(HasSubstr("Android/"))));
    }
    WriteFile(content / "ui/button.prefab", R"({"name": "Button", "layer": 5})");
    fs::remove_all(out / "host");  // another machine packs it, which knows nothing of the last time
    Publish({host.address()});
    {
        RunningApp app(package, storage);
        ASSERT_TRUE(app.Ready());
        EXPECT_EQ(As<Template>(app.Load("ui/panel.prefab"))->transform->Find("Button")->object->layer, 5);
        std::vector<std::string> fetched;
        for (auto& line : host.News())
            if (line.find("Android/") != line.npos) fetched.push_back(line.substr(line.find("Android/")));
        EXPECT_THAT(fetched, ElementsAre(EndsWith("/ui/button.prefab")));
        EXPECT_THAT(M::GetDiffList(), ElementsAre("texts/hello.txt"));
    }
}

// The app that is killed is in tests/app.
TEST_F(FirstStart, GoesOnWhereAConnectionWasCut) {
    constexpr size_t Size = 3 << 20, Before = 1 << 20;
    WriteFile(content / "films/long.txt", Noise(Size));
    std::optional<ContentHost> host(std::in_place, out / "host", "limit_rate_after 1m; limit_rate 20k;");
    Publish({host->address()});
    RunningApp app(package, storage);
    ASSERT_TRUE(app.Ready());
    M::s_IsEnableHttpsocket2Rewww = false;                            // as the updater sets it
    M::hashCaching()->Update("films/long.txt", {"0", "", "5", "6"});  // an older version has been here

    Logged logged;
    M::LoadAssetBundle("films/long.txt", false);
    const std::string file = BgDownloadFileMgr::GetNewCachingDataPath("films/long.txt");
    ASSERT_TRUE(app.Until(60, [&] { return FileSize(file).value_or(0) >= Before; }));
    const int port = host->port;
    Preferences::SetText("filesVer_new", "the list's address");
    host.reset();
    const double cut = Time::realTime();
    ASSERT_TRUE(app.Until(60, [&] { return logged.Count("BackgroundHttpError") >= 3; }));
    EXPECT_GE(Time::realTime() - cut, M::DELAY_RECALL_TIME);  // only the first retry comes at once
    EXPECT_TRUE(Preferences::Has("filesVer_new"));            // which says nothing about the list

    host.emplace(out / "host", "", port);
    EXPECT_TRUE(app.Text("films/long.txt") == Noise(Size));
    ASSERT_TRUE(app.Until(20, [&] { return !host->Log().empty(); }));
    const auto asked = host->News();
    ASSERT_THAT(asked, ElementsAre(StartsWith("206")));
    EXPECT_LE(std::stoul(asked[0].substr(4)), fs::file_size(Hosted(out / "host", "films/long.txt")) - Before + 1);
}

TEST_F(FirstStart, LoadsFromMemoryWhatFullStorageCannotTake) {
    WriteFile(content / "films/long.txt", Noise(3 << 20));
    ContentHost host(out / "host");
    Publish({host.address()});
    RunningApp app(package, storage);
    ASSERT_TRUE(app.Ready());
    M::s_IsEnableHttpsocket2Rewww = false;
    std::signal(SIGXFSZ, SIG_IGN);
    const rlimit room{1 << 20, RLIM_INFINITY};
    setrlimit(RLIMIT_FSIZE, &room);

    host.News();
    EXPECT_TRUE(app.Text("films/long.txt") == Noise(3 << 20));
    std::vector<std::string> asked;
    app.Until(10, [&] {
        std::ranges::copy(host.News(), std::back_inserter(asked));
        return asked.size() >= 2;
    });
    EXPECT_THAT(asked, ElementsAre(StartsWith("206"), StartsWith("200")));
    EXPECT_FALSE(fs::exists(BgDownloadFileMgr::GetNewCachingDataPath("films/long.txt")));  // saved games need the room
    for (const std::string old : {"films/long.txt", "texts/hello.txt"}) {
        EXPECT_ANY_THROW(M::SaveFile(content / old, Noise(3 << 20), ""));
        EXPECT_EQ(fs::exists(content / (old + "backup")), old == "texts/hello.txt");  // the other has no room for all of it
    }
    BundleCache::Store("films/long.txt", std::string(32, 'a'), Noise(3 << 20));
    for (const auto& file : fs::recursive_directory_iterator(storage)) EXPECT_LT(FileSize(file.path()).value_or(0), room.rlim_cur) << file;
}

TEST_F(FirstStart, NeverKeepsABrokenOrForeignFile) {
    // The first host has the right lists, but each bundle is damaged, cut short or a portal's log-in page.
    ContentHost bad(out / "bad"), good(out / "host");
    Publish({bad.address(), good.address()});
    fs::copy(out / "host", out / "bad", fs::copy_options::recursive);
    std::set<std::string> right;
    int number = 0;
    for (const auto& file : fs::recursive_directory_iterator(out / "bad/Android")) {
        if (!file.is_regular_file()) continue;
        std::string text = FileText(file.path());
        right.insert(text);
        if (++number % 3 == 0) text.back() ^= 1;
        else if (number % 3 == 1) text.resize(text.size() / 2);
        else text = "<html>Please log in</html>";
        WriteFile(file.path(), text);
    }
    {
        RunningApp app(package, storage);
        ASSERT_TRUE(app.Ready(40));
        EXPECT_EQ(app.Text("texts/hello.txt"), "hello");
        EXPECT_TRUE(app.Load("luascript"));
        EXPECT_TRUE(app.Load("ui/panel.prefab"));
        EXPECT_THAT(bad.News(), AllOf(Contains(HasSubstr("hello")), Contains(HasSubstr("luascript"))));
    }
    int kept = 0;
    for (const auto& file : fs::recursive_directory_iterator(storage)) {
        const std::string path = file.path().lexically_relative(storage).string();
        if (!file.is_regular_file() || path.ends_with("files.txt") || path.ends_with("Fightlog.txt") || path == "preferences.json" ||
            path == "lock")
            continue;
        EXPECT_TRUE(right.contains(FileText(file.path()))) << path;
        ++kept;
    }
    EXPECT_EQ(kept, 5);  // the manifest and four bundles
}

TEST_F(FirstStart, TakesNoMoreThanIsListedAndDoubtsTheList) {
    ContentHost host(out / "host", "limit_rate_after 200k; limit_rate 1k;");
    Publish({host.address()});
    RunningApp app(package, storage);
    ASSERT_TRUE(app.Ready());
    const std::pair<const char*, const char*> cases[] = {
        {"texts/hello.txt", "not as long as the list says"}, {"luascript", "aborted"}, {"unlisted", "unlisted can not load"}};
    for (const char* file : {"texts/hello.txt", "luascript.zip"}) fs::resize_file(Hosted(out / "host", file), 300 << 20);
    for (auto& [bundle, complaint] : cases) {
        Logged logged;
        Preferences::SetText("filesVer_new", "the list's address");
        M::LoadAssetBundle(bundle, false);
        EXPECT_TRUE(app.Until(20, [&] { return logged.Count(complaint) && !Preferences::Has("filesVer_new"); })) << bundle;
        M::UnloadAssetBundle(bundle, false);
    }
}

TEST_F(FirstStart, MovesOnFromADeadOrWrongHost) {
    ContentHost host(out / "host");
    const Nginx portal(out.string(), "return 200 '<html>Please log in</html>';");
    for (int port : {FreePort(), portal.port}) {
        fs::remove_all(storage);
        WriteFile(content / "update.json",
                  Format(R"({"files_url": "{}/files.txt", "resource_url": "{}/$platform/$file_ver/"})", host.address(), host.address()));
        Publish({Format("http://127.0.0.1:{}/{}", port, ContentHost::Path), host.address()});
        RunningApp app(package, storage);
        ASSERT_TRUE(app.Ready());
        EXPECT_EQ(M::DNS_IND, 1);
        EXPECT_EQ(app.Text("texts/hello.txt"), "hello");
    }
}

TEST_F(FirstStart, AsksAgainUntilTheManifestComes) {
    Pack();
    fs::rename(out / "host", out / "away");
    Logged logged;
    RunningApp app(package, storage);
    auto dialog = CreateObject("Dialog");
    dialog->transform->SetParent(CreateObject("ConfirmRoot")->transform, false);
    std::string report;
    AssetLoader::trackEvent = [&](std::string ev, std::string json) { report = ev + json; };
    ASSERT_TRUE(app.Until(20, [&] { return logged.Count("Remote UpdateJson times-11") == 1; }));
    fs::rename(out / "away", out / "host");
    ASSERT_TRUE(app.Ready());
    EXPECT_THAT(report, MatchesRegex(R"(abm_initialize_end\{"since_start_time":[0-9.]+,"consume":[0-9.]+,"loop_times":2\})"));
    EXPECT_FALSE(dialog->activeSelf());
}

// With either search for stalled loads.
TEST_F(FirstStart, FetchesAgainWhatWasDamagedInStorage) {
    ContentHost host(out / "host");
    Publish({host.address()});
    for (const char* run : {"fresh", "full search", "thrifty search"}) {
        RunningApp app(package, storage);
        Config::SetConfig("p_CheckFakeBundle", run[0] == 't');
        ASSERT_TRUE(app.Ready());
        EXPECT_EQ(app.Text("luascript"), "return 41") << run;
        EXPECT_EQ(app.Text("texts/hello.txt"), "hello") << run;
        for (const char* name : {"luascript", "texts/hello.txt"}) {
            const std::string path = M::LocalPath(name, false), bytes = FileText(path);
            ASSERT_GT(bytes.size(), 50u) << run;
            WriteFile(path, bytes.substr(0, bytes.size() - 1) + char(~bytes.back()));
        }
    }
}
