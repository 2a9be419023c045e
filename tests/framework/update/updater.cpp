// The start-up update against a content host.
#include "engine/core/engine.h"
#include "engine/data/codec.h"
#include "engine/data/preferences.h"
#include "engine/device/app.h"
#include "engine/device/java.h"
#include "engine/draw/picture.h"
#include "engine/ui/canvas.h"
#include "framework/assets/AssetLoader.h"
#include "framework/core/Config.h"
#include "framework/net/servers/ServerInfo.h"
#include "framework/update/local/I18N.h"
#include "framework/update/updater/AssetsSync.h"
#include "framework/update/updater/GameUpdateUI.h"
#include "tests/peer.h"

#include <gmock/gmock.h>

using namespace engine;
using namespace Dravo::Base;
using namespace Dravo::GameUpdate;
using testing::ElementsAre;

namespace {

struct Updating : testing::Test {
    TemporaryFolder folder;                                  // package, storage and what the server has
    int port = FreePort();
    std::optional<Nginx> server;
    Ref<AssetsUpdator> updator;
    List<std::string> errors;
    int completed = 0;

    std::string Storage(const std::string& name) { return folder.path + "/storage/AssetBundles/Android/" + name; }
    std::string Url(const std::string& name) { return "http://127.0.0.1:" + std::to_string(port) + "/" + name; }
    static std::string Read(const std::string& path) {
        std::ifstream file(path, std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }
    static std::string List_(const std::string& version) { return "{\"list\": {\"a.bin\": [\"" + version + "\", \"h" + version + "\", \"1\", \"2\", \"0\"]}}"; }

    void Package(const std::string& update) { folder.Write("package/AssetBundles/Android/update.json", update); }
    void Remote(const std::string& update) { folder.Write("server/update.json", update); }
    std::string Files(int version) { return "\"files_url\": \"" + Url("resource/" + std::to_string(version) + "/files.txt") + "\""; }

    void SetUp() override {
        LogToOutput(std::getenv("LOUD"));
        folder.Write("package/AssetBundles/Android/files.txt", List_("1"));
        Package("{\"version\": 1, \"update_url\": \"" + Url("update.json") + "\", " + Files(1) + "}");
        Remote("{\"version\": 2, " + Files(2) + "}");
        folder.Write("server/resource/2/files2.txt", List_("2"));
    }
    void Serve() { server.emplace(folder.path + "/server", "", port); }
    static void StartApp(const std::string& folder) {
        engine::Start({.headless = true, .storage = folder + "/storage", .frameSeconds = 1 / 60.});
        App::persistentPath(folder + "/storage");
        App::packagePath(folder + "/package");
        App::Describe("1.2.2", "test", "test");
    }
    void Begin() {
        End();
        StartApp(folder.path);
        completed = 0, errors.clear();
        AssetsUpdator::OnCompleted.Add([this] { ++completed; });
        AssetsUpdator::OnError.Add([this](ErrCode code, std::string) { errors.Add(EnumName(code)); });
        updator = CreateObject("Updator")->AddComponent<AssetsUpdator>();
    }
    void End() {
        updator = nullptr;
        if (engine::Running()) engine::Stop();
    }
    // A new package in three parts.
    std::string OfferPackage() {
        std::string package, sums;
        for (uint32_t i = 0; package.size() < (13u << 20); ++i) package += Hex(std::string(reinterpret_cast<char*>(&i), 4));
        folder.Write("server/game_1.2.3.apk", package);
        for (int i = 0; i < 3; ++i)
            sums += (i ? ",\"0" : "\"0") + std::to_string(i) + "\": \"" + Hex(Md5(package.substr(size_t(i) * AssetsUpdator::_6M, AssetsUpdator::_6M))) + "\"";
        Remote("{\"downdload_url\": \"" + Url("game_1.2.3.apk") + "\", \"md5\": {" + sums + "}, " + Files(2) + "}");
        return package;
    }
    void TearDown() override {
        End();
        Config::SetConfig("p_encryptUpdateAndServerInfo", "false");
    }
    bool Wait(const std::function<bool()>& until, int seconds = 20) {
        for (auto end = std::chrono::steady_clock::now() + std::chrono::seconds(seconds); !until();) {
            if (std::chrono::steady_clock::now() > end) return false;
            Frame();
            std::this_thread::sleep_for(std::chrono::microseconds(300));
        }
        return true;
    }
    bool Completes() {
        bool good = Wait([&] { return completed > 0; }) && completed == 1;
        for (int i = 0; i < 3; ++i) Frame();                 // it ends all that it has begun
        return good;
    }
    std::string Remote() { return AssetBundleManager::hashRemote() ? AssetBundleManager::hashRemote()->GetVer("a.bin") : "none"; }
};

}

TEST_F(Updating, ListsAreFetchedOnceAndKept) {
    Serve();
    Begin();
    ASSERT_TRUE(Completes());
    EXPECT_EQ(Remote(), "2");
    EXPECT_EQ(AssetBundleManager::hashStreamingAssets()->GetVer("a.bin"), "1");
    EXPECT_EQ(Read(Storage("localfiles.txt")), List_("2"));
    EXPECT_THAT(errors, ElementsAre());

    folder.Write("server/resource/2/files2.txt", List_("asked again"));
    Begin();                                                 // nothing new
    ASSERT_TRUE(Completes());
    EXPECT_EQ(Remote(), "2");
    folder.Write("server/resource/2/files2.txt", List_("2"));

    folder.Write("storage/AssetBundles/Android/localfiles.txt", "{\"list\": {");       // cut short, as older versions left it
    folder.Write("storage/AssetBundles/Android/files.txt", "{\"li");
    folder.Write("storage/AssetBundles/Android/files.txtbackup", List_("kept"));
    Begin();
    ASSERT_TRUE(Completes());
    EXPECT_EQ(Remote(), "2");
    EXPECT_EQ(AssetBundleManager::hashPersistent()->GetVer("a.bin"), "kept");
}

TEST_F(Updating, WaitsForAHostThatAnswers) {
    Package("{\"update_url\": \"x\", \"update_urls\": [\"http://127.0.0.1:1/update.json\", \"" + Url("update.json") + "\"]}");
    Begin();
    EXPECT_FALSE(Wait([&] { return completed > 0; }, 2));
    Serve();
    ASSERT_TRUE(Completes());
    EXPECT_EQ(Remote(), "2");

    std::filesystem::remove(folder.path + "/package/AssetBundles/Android/update.json");
    Begin();
    ASSERT_TRUE(Wait([&] { return errors.size() == 2; }));
    EXPECT_THAT(errors, ElementsAre("ELoadStreamAssetsVersion", "ELoadStreamAssetsVersion"));
    Package("{\"update_urls\": []}");
    ASSERT_TRUE(Wait([&] { return errors.Last() == "ERequestRemoteAssetVersion"; }));
    EXPECT_EQ(completed, 0);
}

TEST_F(Updating, PackedAndScrambledAnswers) {
    Package("{\"update_url\": \"" + Url("update.json") + "\"}");
    Config::SetConfig("p_encryptUpdateAndServerInfo", "true");
    Remote("not this one");
    folder.Write("server/update.data", Unscramble("{\"use_file2_zip\": \"true\", " + Files(3) + "}"));
    folder.Write("server/resource/3/files2.txt", List_("3"));
    ASSERT_EQ(std::system(("cd " + folder.path + "/server/resource/3 && zip -q files2.bytes files2.txt && echo '{}' > files2.txt").c_str()), 0);
    Serve();
    Begin();
    ASSERT_TRUE(Completes());
    EXPECT_EQ(Remote(), "3");

    folder.Write("server/resource/4/files2.bytes", "no archive");              // then the text will do
    folder.Write("server/resource/4/files2.txt", List_("4"));
    folder.Write("server/update.data", Unscramble("{\"use_file2_zip\": \"true\", " + Files(4) + "}"));
    Begin();
    ASSERT_TRUE(Completes());
    EXPECT_EQ(Remote(), "4");
}

TEST_F(Updating, AVersionUnderReviewIsLeftAlone) {
    Package("{\"reviewing_version\": 5, \"update_url\": \"" + Url("update.json") + "\", " + Files(1) + "}");
    Remote("{\"reviewing_version\": 5, \"downdload_url\": \"" + Url("game_9.9.9.apk") + "\", " + Files(2) + "}");
    Serve();
    Begin();
    ASSERT_TRUE(Completes());
    EXPECT_TRUE(AssetsUpdator::Is_RWing);
    EXPECT_EQ(Remote(), "1");
}

TEST_F(Updating, ANewPackageComesInParts) {
    auto package = OfferPackage();
    folder.Write("storage/AssetBundles/Android/game_1.2.3.apk00", package.substr(0, AssetsUpdator::_6M));
    folder.Write("storage/AssetBundles/Android/game_1.2.3.apk01", package.substr(AssetsUpdator::_6M, 1000));     // damaged
    folder.Write("storage/AssetBundles/Android/game_1.2.1-apk.new", "half");
    Serve();
    Begin();
    List<int> progress;
    AssetsUpdator::OnDownload.Add([&](int now, int) { progress.Add(now); });
    auto prompt = CreateObject("install", CreateObject("ConfirmRoot")->transform);
    CreateObject("install", prompt->transform->parent())->SetActive(false);
    ASSERT_TRUE(Wait([&] { return updator->shouldInstallApk; }));
    EXPECT_TRUE(Read(Storage("game_1.2.3.apk")) == package);
    EXPECT_FALSE(std::filesystem::exists(Storage("game_1.2.3.apk01")));
    EXPECT_FALSE(std::filesystem::exists(Storage("game_1.2.1-apk.new")));
    EXPECT_EQ(server->Requests("game_1.2.3.apk"), 2);
    EXPECT_TRUE(prompt->transform->parent()->child(1)->object->activeSelf());
    for (int now : progress) EXPECT_TRUE(now >= 33 && now <= 100) << now;
    EXPECT_EQ(completed, 0);
    updator->SkipUpdateJumpAppStore();
    ASSERT_TRUE(Completes());

    Begin();                                                 // it waits, ready to be installed
    ASSERT_TRUE(Wait([&] { return updator->shouldInstallApk; }));
    EXPECT_EQ(server->Requests("game_1.2.3.apk"), 2);
}

TEST_F(Updating, APackageThatCannotTakeItsPlace) {
    OfferPackage();
    folder.Write("storage/AssetBundles/Android/game_1.2.3.apk/in-the-way", "");
    Serve();
    Begin();
    ASSERT_TRUE(Wait([&] { return !errors.empty(); }));
    EXPECT_THAT(errors, ElementsAre("EShowAppStoreUI"));
    for (auto& entry : std::filesystem::directory_iterator(Storage(""))) EXPECT_NE(entry.path().extension(), ".new");
}

// The app as a program of its own, for the next test.
TEST(App, DISABLED_Updates) {
    LogToOutput(false);
    Updating::StartApp(std::getenv("APP_FOLDER"));
    CreateObject("Updator")->AddComponent<AssetsUpdator>();
    for (;; std::this_thread::sleep_for(std::chrono::microseconds(300))) Frame();
}

TEST_F(Updating, KilledAtAnyMomentTheNextStartWorks) {
    auto package = OfferPackage();
    Serve();
    auto self = std::filesystem::read_symlink("/proc/self/exe").string();
    for (int i = 0; i < 15; ++i) {
        Peer app({"env", "APP_FOLDER=" + folder.path, self, "--gtest_filter=App.*", "--gtest_also_run_disabled_tests"});
        std::this_thread::sleep_for(std::chrono::milliseconds(50 + 40 * i));
    }
    Begin();
    ASSERT_TRUE(Wait([&] { return updator->shouldInstallApk; }));
    EXPECT_TRUE(Read(Storage("game_1.2.3.apk")) == package);
    EXPECT_EQ(Remote(), "2");
    EXPECT_THAT(errors, ElementsAre());
}

TEST_F(Updating, APackageThatNeverComes) {
    struct { std::string remote; bool enters; } cases[] = {
        {"\"downdload_url\": \"" + Url("game_1.2.3.apk") + "\"", false},
        {"\"downdload_url\": \"" + Url("update_9.9.9.apk") + "\", \"md5\": {\"../x\": \"0\"}", false},
        {"\"downdload_url\": \"" + Url("game_1.2.2.apk") + "\"", true},
        {"\"downdload_url\": \"" + Url("game_20240131120000.apk") + "\"", true},
    };
    Serve();
    for (auto& c : cases) {
        Remote("{" + c.remote + ", " + Files(2) + "}");
        Begin();
        ASSERT_TRUE(Wait([&] { return completed || !errors.empty(); })) << c.remote;
        EXPECT_EQ(completed, int(c.enters)) << c.remote;
        if (!c.enters) EXPECT_THAT(errors, ElementsAre("EShowAppStoreUI"));
        EXPECT_EQ(updator->shouldInstallApk, !c.enters);
    }
}

TEST_F(Updating, PatchesAreUnpackedAndRecorded) {
    auto patch = [&](int version, std::string name, std::string text) {
        folder.Write("pack/" + name, text);
        std::filesystem::create_directories(folder.path + "/server/" + std::to_string(version));
        EXPECT_EQ(std::system(("cd " + folder.path + "/pack && zip -q " + folder.path + "/server/" + std::to_string(version) + "/p.zip " + name).c_str()), 0);
        folder.Write("server/patch" + std::to_string(version) + ".json",
                     "{\"list\": {\"" + name + "\": [\"" + std::to_string(version) + "\", \"h\", \"" + std::to_string(text.size()) + "\", \"" + std::to_string(Crc32(text)) +
                         "\"], \"absent\": [\"1\", \"h\", \"1\", \"1\"]}, \"patch_list\": [\"" + Url(std::to_string(version) + "/p.zip") + "\"]}");
    };
    patch(3, "a/b/c.bundle", "third");
    patch(4, "other", "fourth");
    patch(5, "other", "fifth");
    ASSERT_EQ(std::system(("python3 -c \"import zipfile; z = zipfile.ZipFile('" + folder.path + "/server/5/p.zip', 'a'); z.writestr('../../escaped', 'x')\"").c_str()), 0);
    Serve();
    Begin();
    ASSERT_TRUE(Completes());
    List<std::string> versions;
    AssetsUpdator::StartDownloadApk.Add([&](std::string version) { versions.Add(version); });
    Java::Describe("android.app.Activity", "*", JavaValue());
    completed = 0;
    updator->StartRoutine(updator->HandlePatchsFromServer(Url("patch$version.json"), 2, 5));
    ASSERT_TRUE(Completes());
    EXPECT_THAT(errors, ElementsAre());
    EXPECT_EQ(versions.size(), 2u);                          // version 4 adds nothing to 5
    EXPECT_EQ(Read(Storage("a/b/c.bundle")), "third");
    EXPECT_EQ(Read(Storage("other")), "fifth");
    EXPECT_FALSE(std::filesystem::exists(folder.path + "/storage/escaped"));
    EXPECT_EQ(updator->hashPersistent->GetVer("a/b/c.bundle"), "3");
    EXPECT_EQ(updator->hashPersistent->GetVer("other"), "5");
    EXPECT_TRUE(updator->hashPersistent->GetEntry("absent").empty());

    completed = 0;
    updator->StartRoutine(updator->HandlePatchsFromServer(Url("nothing$version.json"), 2, 3));
    ASSERT_TRUE(Completes());
    EXPECT_THAT(errors, ElementsAre("ERequestPatchList"));
}

TEST_F(Updating, ServersAreReadAfterFailures) {
    Serve();
    Begin();
    ASSERT_TRUE(Completes());
    updator->StartRoutine(updator->WaitUpdateServerInfo(Url("servers.json")));
    EXPECT_FALSE(Wait([&] { return Dravo::Script::ServerInfo::Instance()->IsValid(); }, 1));
    folder.Write("server/servers.json", R"({"server_list": [{"server_id": 1, "server_name": "a", "tcp_ip_port": ["h:1"], "udp_ip_port": [], "is_new": true, "region_id": 5}]})");
    EXPECT_TRUE(Wait([&] { return Dravo::Script::ServerInfo::Instance()->IsValid(); }));
}

// The scene that the app opens on. PICTURES=folder saves what it looks like.
TEST_F(Updating, TheScreenShowsItAndLoadsTheMainScene) {
    auto picture = [](const std::string& name) {
        if (auto* to = std::getenv("PICTURES")) SavePicture(std::string(to) + "/" + name + ".png");
    };
    std::string package((1 << 20) + 7, 'x');
    folder.Write("server/game_1.2.3.apk", package);
    folder.Write("scenes/main.scene", R"({"name": "main", "active": false, "children": [{"name": "Main"}]})");
    Begin();
    DestroyNow(updator->object);
    AssetsUpdator::first = true;
    AddAssetSource(FolderSource("content"));
    AddAssetSource(FolderSource(folder.path));
    LoadScene("startup");
    ASSERT_TRUE(Wait([&] { return bool(Find("StartupCanvas")); }));
    updator = FindComponent<AssetsUpdator>();
    auto info = Find("StartupCanvas/info")->GetComponent<Text>();
    ASSERT_TRUE(Wait([&] { return AssetsUpdator::CurrStatus() == Status::LoadingLocalVersionInfo; }));
    EXPECT_EQ(info->text(), "Looking for what is installed …");
    picture("start");

    updator->RaiseError(ErrCode::ERequestPatchList, "");
    EXPECT_EQ(info->text(), "The update failed (ERequestPatchList). Please check the network.");
    AssetsUpdator::StartDownloadApk("7/res_a");
    AssetsUpdator::OnProgress(4'194'304, 10'485'760);
    RunFor(1);
    AssetsUpdator::OnProgress(5'242'880, 10'485'760);
    EXPECT_THAT(info->text(), testing::MatchesRegex("Downloading 7/res_a\\(10.00M (1024.0|1023.9)KB/s\\): 50%"));
    EXPECT_EQ(Find("StartupCanvas/progressBg/bar")->GetComponent<Slider>()->value(), 0.5f);
    RunFor(0.1);
    picture("patch");
    updator->RaiseError(ErrCode::EShowAppStoreUI, "");
    auto skip = Find("StartupCanvas/newVersion")->transform->Find("btns/skip")->object;
    for (auto& [least, may] : std::map<std::string, bool>{{"1.2.1", true}, {"1.2.3b", false}, {"1.2.3", false}}) {
        AssetsUpdator::UpdateConfig["skip_install_version"] = least;
        skip->SetActive(!may);
        updator->RaiseError(ErrCode::EShowAppStoreUI, "");
        EXPECT_EQ(skip->activeSelf(), may) << least;
    }
    AssetsUpdator::UpdateConfig.clear();
    RunFor(0.1);
    picture("new-version");
    Find("StartupCanvas/newVersion")->SetActive(false);

    Serve();
    ASSERT_TRUE(Wait([&] { return completed == 1; }));
    ASSERT_TRUE(Wait([&] { return bool(Find("Main")); }));
    EXPECT_FALSE(Find("StartupCanvas"));
    EXPECT_FALSE(AssetsUpdator::OnProgress || AssetsUpdator::OnError.handlers.size() > 1);          // only this test still listens
}
