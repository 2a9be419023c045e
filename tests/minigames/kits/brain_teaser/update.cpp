// Bringing the game's files up to date, with servers that are well, that fail, and while the app is killed.
#include "tests/minigames/kits/brain_teaser/UpdateScreen.h"

DESCRIBE(UpdateScreen, Component) {}

namespace {

const std::string folders[] = {"ResAssetbundle/", "Lua/", "Release/"};

List<AssetInfo>& ListOf(AssetTotalInfo& all, const std::string& name) {
    return name.starts_with("Res") ? all.allAssetBundles : name.starts_with("Lua") ? all.allLuaAsset : all.needReleaseAsset;
}

// Starts a run that asks this server.
Ref<UpdateScreen> StartUpdate(const std::string& server, bool byStep = false) {
    UrlManager::Instance()->ParseServerJson(Json::object().Set("update_url", server));
    auto object = CreateObject("Update");
    auto screen = object->AddComponent<UpdateScreen>();
    auto view = object->AddComponent<DownloadView>();
    byStep ? view->DownloadByStep() : view->StartGame();  // waits for its listener
    view->SetDownloadListener(Ref<IDownloadListener>(screen.get()));
    return screen;
}

}

class UpdateThreads : public InstalledApp {
protected:
    void SetUp() override {
        InstalledApp::SetUp();
        AddAssetSource(FolderSource("content"));
        Packaged("gameconfig.json", R"({"checkUpdate": true})");
        UrlManager::Instance()->OnInitUrl();
        ResourceLoad.InitResourceLoad();
        ResourceLoad.CurLang(int(LanguageType::en_us));
    }
    void Publish(const std::string& hash, const AssetTotalInfo& files) const {
        phone.Write("server/appinfo.json", R"({"appVersion": "1.0", "updateNotice": "News", "assetTotalHash": ")" + hash + "\"}");
        phone.Write("server/assetinfo.json", DescriptionOf(files));
    }
};

TEST_F(UpdateThreads, WhatIsNewArrivesAndTheGameStarts) {
    AssetTotalInfo files;
    auto add = [&](const std::string& name, int level) {
        phone.Write("server/" + name, name);
        ListOf(files, name).Add({.bundleName = name, .hash = "1", .fileSize = std::ssize(name), .level = level});
    };
    add("Lua/a#1", 0);
    add("Release/DB/b", 10);
    add("ResAssetbundle/c", 11);
    Publish("new", files);
    Nginx server(phone.path + "/server");
    auto screen = StartUpdate(server.Address(""));
    ASSERT_TRUE(Until([&] { return screen->over(); }));
    EXPECT_THAT(screen->shown, ElementsAre("0 Preparing the game's files", "0 Preparing the game's files", "0 Looking for updates",
                                           "There is something new (0.00 MB): News", "100 The game starts", "0 The game starts"));
    EXPECT_EQ(screen->refused, 3);
    screen->accept();  // pressed once more, when it is over
    Frames(2);
    EXPECT_EQ(screen->done, 1);
    EXPECT_EQ(Read(UpdateFolder() + "Release/DB/b"), "Release/DB/b");
    EXPECT_EQ(Read(UpdateFolder() + "ResAssetbundle/c"), "none");  // held back
    EXPECT_EQ(ResourceLoad.GetLocalAppInfo().assetTotalHash, "");  // so it looks again

    ResourceLoad.UpdateResourceLevel(11);
    screen = StartUpdate(server.Address(""), true);
    ASSERT_TRUE(Until([&] { return screen->over(); }));
    EXPECT_EQ(screen->shown.back(), "The download is complete [OK]");
    EXPECT_EQ(Read(UpdateFolder() + "ResAssetbundle/c"), "ResAssetbundle/c");
    EXPECT_EQ(server.Requests("Lua/a%231"), 1);
    ResourceLoad.ClearLocalAppInfo();
    EXPECT_EQ(ResourceLoad.GetLocalAppInfo().assetTotalHash, "new");

    phone.Write("server/appinfo.json", R"({"appVersion": "2.0"})");
    UrlManager::Instance()->ParseServerJson(Json::Parse(R"({"force_update_url": "https://store"})"));
    screen = StartUpdate(server.Address(""));
    ASSERT_TRUE(Until([&] { return !App::openedAddress().empty(); }));
    EXPECT_EQ(App::openedAddress(), "https://store");
}

TEST_F(UpdateThreads, AGameThatIsStartedTwiceStartsOnce) {
    Packaged("gameconfig.json", "{}");
    UrlManager::Instance()->OnInitUrl();
    auto screen = StartUpdate("");
    screen->GetComponent<DownloadView>()->StartGame();
    Frames(20);
    EXPECT_EQ(screen->done, 1);
}

TEST_F(UpdateThreads, AFullDeviceEndsInANoticeToo) {
    const std::string inTheWay = UpdateFolder() + "appinfo.json.new";
    std::filesystem::create_directories(inTheWay);
    phone.Write("server/appinfo.json", "{}");
    Nginx server(phone.path + "/server");
    auto screen = StartUpdate(server.Address(""));
    ASSERT_TRUE(Until([&] { return screen->over(); }));
    EXPECT_EQ(screen->shown.back(), "The game's files can't be prepared. Is there room on the device? [Retry]");
    std::filesystem::remove(inTheWay);
    std::exchange(screen->again, {})();
    ASSERT_TRUE(Until([&] { return screen->over(); }));
    EXPECT_TRUE(screen->done);
}

TEST_F(UpdateThreads, BadAnswersEndInANoticeWithRetry) {
    Peer bad({"/usr/bin/python3", "tests/minigames/kits/brain_teaser/server.py", "{}"});
    const std::string page = Format("http://127.0.0.1:{}/", bad.Number());
    const std::string cut = "The update server can't be reached: ";
    for (auto& [address, error] : std::map<std::string, std::string>{{page, page + "appinfo.json:1"},
                                                                     {page + "cut/", "error: "},
                                                                     {page + "empty/", "error: StatusCode : NoContent"},
                                                                     {"file://" + phone.path + "/server/", "error: no web address"}}) {
        auto screen = StartUpdate(address);
        ASSERT_TRUE(Until([&] { return screen->over(); }));
        EXPECT_THAT(screen->shown.back(), testing::AllOf(testing::StartsWith(cut + error), testing::EndsWith("[Retry]")));
    }

    // Of these only the last can be had.
    AssetTotalInfo files;
    for (std::string name :
         {"Lua/../../../../evil", "Other/evil", "Release/short", "Release/long", "Release/none", "Lua/cut", "Lua/silent", "Lua/good"})
        ListOf(files, name).Add({.bundleName = name, .hash = "1", .fileSize = 10});
    files.needReleaseAsset.Add({.bundleName = "Lua/astray", .hash = "1", .fileSize = 10});  // scripts have a list of their own
    for (std::string name : {"evil", "Other/evil", "Lua/astray", "Lua/good"}) phone.Write("server/" + name, "0123456789");
    phone.Write("server/Release/short", "123");
    phone.Write("server/Release/long", std::string(1 << 20, 'x'));
    Publish("new", files);
    Updated("Release/short", "as it was");
    Nginx server(phone.path + "/server",
                 "location ~ cut|silent { proxy_buffering off; proxy_pass " + page.substr(0, page.size() - 1) + "; }");
    auto screen = StartUpdate(server.Address(""));
    ASSERT_TRUE(Until([&] { return screen->over(); }));
    EXPECT_EQ(screen->shown.back(), "Some files could not be downloaded [Retry]");
    for (auto part :
         {"evil save is error\n", "/Other/evil save is error\n", "/Lua/astray save is error\n",
          "/Release/short size is error : down is 3   server is 10\n", "/Release/long size is error : down is ",
          "/Release/none response is error : httpResponse.StatusCode  NotFound\n", "/Lua/cut is error\n", "/Lua/silent is error\n"})
        EXPECT_THAT(screen->errors, HasSubstr(part));
    EXPECT_EQ(std::ranges::count(screen->errors, '\n'), 8);
    EXPECT_EQ(Read(UpdateFolder() + "Lua/good"), "0123456789");
    EXPECT_EQ(Read(UpdateFolder() + "Release/short"), "as it was");
    EXPECT_EQ(Shell("find . -name evil | sort"), "./server/Other/evil\n./server/evil\n");

    files = {};
    files.allLuaAsset.Add({.bundleName = "Lua/good", .hash = "1", .fileSize = 10});
    Publish("new", files);
    std::exchange(screen->again, {})();
    ASSERT_TRUE(Until([&] { return screen->over(); }));
    EXPECT_TRUE(screen->done);
    EXPECT_EQ(server.Requests("Lua/good"), 1);  // it was recorded
}

// ---- cut off -----------------------------------------------------------------------------------------------------------------------

// Processes of their own run the update against a server that changes, and are killed. A file's text is its hash, over and over.
TEST(UpdateCutOff, FilesAreWholeAndTheNextRunGoesOn) {
    TemporaryFolder place;
    std::mt19937 chance(11);
    auto random = [&](int count) { return int(chance() % unsigned(count)); };
    place.Write("apk/assets/gameconfig.json", R"({"checkUpdate": true})");
    place.Write("server/x", "");
    Nginx server(place.path + "/server");
    const std::string update = place.path + "/phone/INIT/DezoroRevo/Halcyra/update/";
    auto text = [](const std::string& path) { return FileSize(path) ? FileBytes(path) : ""; };
    auto textOf = [](const AssetInfo& file) {
        std::string text;
        while (std::ssize(text) < file.fileSize) text += file.hash;
        return text.substr(0, size_t(file.fileSize));
    };

    std::map<std::string, AssetInfo> published;
    std::map<std::string, std::set<std::string>> texts;  // all that a file has ever been
    auto publish = [&](int round) {
        auto put = [&](const std::string& name, int level) {
            AssetInfo file{.bundleName = name, .hash = Format("{}.{} ", round, random(100)), .fileSize = random(300000), .level = level};
            published[name] = file;
            texts[name].insert(textOf(file));
            place.Write("server/" + name, textOf(file));
        };
        for (int i = 0; i < 6; ++i) {
            const std::string name = folders[random(3)] + std::to_string(random(8));
            if (random(5)) put(name, random(6) ? 0 : 99);
            else published.erase(name);
        }
        put("Lua/late", 0);
        if (round % 6 == 0) std::filesystem::remove(place.path + "/server/Lua/late");  // the server forgot it: the run fails
        AssetTotalInfo all;
        for (auto& [name, file] : published) ListOf(all, name).Add(file);
        place.Write("server/appinfo.json", Format(R"({"assetTotalHash": "{}"})", round));
        place.Write("server/assetinfo.json", DescriptionOf(all));
    };
    int took = 0;                       // the last run, in milliseconds from its first request on
    auto run = [&](int milliseconds) {  // at most
        int started[2];
        EXPECT_EQ(pipe(started), 0);
        const pid_t child = fork();
        if (!child) {
            LogToOutput(false);
            engine::Start({.headless = true, .storage = place.path + "/phone", .frameSeconds = 0.1});
            App::dataPath(place.path + "/apk");
            UrlManager::Instance()->OnInitUrl();
            ResourceLoad.InitResourceLoad();
            auto screen = StartUpdate(server.Address(""));
            close(started[0]);
            close(started[1]);
            while (!screen->over()) {
                std::this_thread::sleep_for(std::chrono::milliseconds(1));
                Frame();
            }
            _exit(screen->done ? 0 : 3);
        }
        close(started[1]);
        int status = 0;
        EXPECT_EQ(read(started[0], &status, 1), 0);  // it has closed its end
        close(started[0]);
        for (took = 1; took <= milliseconds; ++took) {
            if (waitpid(child, &status, WNOHANG)) return status;
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        kill(child, SIGKILL);
        waitpid(child, &status, 0);
        return status;
    };
    auto recorded = [&] {
        std::map<std::string, std::string> hashes;
        const Json list = Json::Parse(text(update + "assetinfo.json"));
        for (auto& kind : list.members())
            for (auto& file : kind.value.items()) hashes[file["bundleName"].text()] = file["hash"].text();
        return hashes;
    };

    int killed = 0, failed = 0, whole = 0;
    for (int round = 0; round < 18 || (killed < 4 && round < 90); ++round) {  // on a busy machine a run may outpace its killer
        publish(round);
        const int outcome = run(round % 3 ? random(whole) : 60000);  // two of three are killed somewhere on their way
        if (round % 3 == 0) whole = took;
        EXPECT_TRUE(outcome == 0 || outcome == SIGKILL || outcome == 3 << 8) << outcome;  // anything else is a crash
        killed += outcome == SIGKILL;
        failed += outcome == 3 << 8;
        for (auto& [name, hash] : recorded()) EXPECT_TRUE(texts[name].contains(text(update + name))) << name;
        for (auto& [name, all] : texts) EXPECT_TRUE(!FileSize(update + name) || all.contains(text(update + name))) << name;
    }
    EXPECT_GT(killed, 3);
    EXPECT_GE(failed, 3);

    publish(99);
    for (auto& [name, file] : published) place.Write("server/" + name, textOf(file));
    const auto before = recorded();
    std::map<std::string, int> requests;
    for (auto& [name, file] : published) requests[name] = server.Requests(name);
    EXPECT_EQ(run(60000), 0);
    const auto after = recorded();
    for (auto& [name, file] : published) {
        const bool known = before.contains(name) && before.at(name) == file.hash;
        EXPECT_EQ(server.Requests(name) - requests[name], !known && !file.level) << name;
        if (file.level) continue;
        EXPECT_EQ(text(update + name), textOf(file)) << name;
        EXPECT_EQ(after.at(name), file.hash);
    }
    for (auto& [name, hash] : after) EXPECT_TRUE(published.contains(name)) << name;
}
