// The start-up update against a content host.
#include "engine/data/preferences.h"
#include "engine/device/java.h"
#include "engine/lua/lua.h"
#include "framework/assets/package/BundleCipher.h"
#include "framework/core/FileEd.h"
#include "framework/net/servers/ServerInfo.h"
#include "framework/platform/GameConfig.h"
#include "framework/util/log/LogDebug.h"
#include "tests/framework/update/updating.h"

#include <random>
#include <sys/inotify.h>

namespace fs = std::filesystem;

// ---- descriptions and file lists -------------------------------------------------------------------------------------------

TEST_F(Updating, ListsAreFetchedOnceAndKept) {
    Serve();
    ASSERT_TRUE(Starts());
    EXPECT_EQ(RemoteVersion(), "2");
    EXPECT_EQ(AssetBundleManager::hashStreamingAssets()->GetVer("a.bin"), "1");
    EXPECT_EQ(Stored("localfiles.txt"), ListOf("2"));
    EXPECT_THAT(errors, ElementsAre());
    EXPECT_THAT(sdk->notes, testing::IsSupersetOf({"asset_updator_start", "updateBegin", "GetExtParams", "update_config_start",
                                                   "update_file_start", "update_file_finish", "asset_updator_end", "updateEnd"}));

    folder.Write("server/resource/2/files2.txt", ListOf("asked again"));  // nothing new
    ASSERT_TRUE(Starts());
    EXPECT_EQ(RemoteVersion(), "2");
    EXPECT_EQ(updator->iReportFilesFinish, 2);

    folder.Write("server/resource/3/files2.txt", ListOf("3"));  // a new list
    Publish(Files(3));
    ASSERT_TRUE(Starts());
    EXPECT_EQ(RemoteVersion(), "3");

    Publish(Files(2));
    AssetsUpdator::first = true;  // as scripts have it run again
    updator->Init();
    ASSERT_TRUE(Completes());
    EXPECT_EQ(std::ranges::count(sdk->notes, "asset_updator_end"), std::ranges::count(sdk->notes, "updateEnd"));
    EXPECT_EQ(RemoteVersion(), "asked again");
    Publish(Files(3));

    Store("localfiles.txt", R"({"list": {)");  // cut short, as older versions left them
    Store("files.txt", R"({"li)");
    Store("files.txtbackup", ListOf("kept"));
    ASSERT_TRUE(Starts());
    EXPECT_EQ(RemoteVersion(), "3");
    EXPECT_EQ(AssetBundleManager::hashPersistent()->GetVer("a.bin"), "kept");
}

TEST_F(Updating, ThePackagesListMayStandForTheRemoteOne) {
    struct {
        const char* why;
        std::string package, remote, list;
        int finish;
    } cases[] = {
        {"the same version", R"("wholepackage": "true", )" + Files(2), R"("use_inner_files": "true", )" + Files(2), "1", 3},
        {"only the text counts", R"("wholepackage": true, )" + Files(2), R"("use_inner_files": "true", )" + Files(2), "2", 1},
        {"a list that never comes", R"("wholepackage": "true", )" + Files(1), R"("use_inner_files": "true", )" + Files(9), "1", 0},
        {"no list is named", Files(1), "", "1", 0},
        {"under review", R"("reviewing_version": 5)", R"("reviewing_version": 5, "downdload_url": "game_9.9.9.apk", )" + Files(2), "1", 0},
        {"another one under review", R"("reviewing_version": 4)", R"("reviewing_version": 5, )" + Files(2), "2", 2},
    };
    Serve();
    for (auto& c : cases) {
        Package(c.package);
        Publish(c.remote);
        ASSERT_TRUE(Starts()) << c.why;
        EXPECT_EQ(RemoteVersion(), c.list) << c.why;
        EXPECT_EQ(updator->iReportFilesFinish, c.finish) << c.why;
        EXPECT_EQ(AssetsUpdator::Is_RWing, std::string(c.why) == "under review") << c.why;
    }
}

TEST_F(Updating, ABrokenPackageSaysSo) {
    fs::remove(folder.path + "/package/AssetBundles/Android/update.json");
    Begin();
    ASSERT_TRUE(Wait([&] { return errors.size() == 2; }));
    EXPECT_THAT(errors, ElementsAre("ELoadStreamAssetsVersion", "ELoadStreamAssetsVersion"));
    Packaged("update.json", R"({"update_urls": []})");
    ASSERT_TRUE(Wait([&] { return errors.Last() == "ERequestRemoteAssetVersion"; }));
    EXPECT_EQ(completed, 0);
}

TEST_F(Updating, PackedAndScrambledAnswers) {
    auto publish = [&](int version) {
        auto json = R"({"use_file2_zip": "true", )" + Files(version) + "}";
        folder.Write("server/update.data", *Dravo::Common::AlgorithmUtils::XorEncrypt(json));
    };
    configs["p_encryptUpdateAndServerInfo"] = "true";
    publish(3);
    folder.Write("server/resource/3/files2.txt", ListOf("3"));
    Shell("cd server/resource/3 && zip -qm files2.bytes files2.txt");
    Serve();
    ASSERT_TRUE(Starts());
    EXPECT_EQ(RemoteVersion(), "3");

    folder.Write("server/resource/4/files2.bytes", "");  // no archive, and the last one's list is no answer: the text will do
    folder.Write("server/resource/4/files2.txt", ListOf("4"));
    publish(4);
    ASSERT_TRUE(Starts());
    EXPECT_EQ(RemoteVersion(), "4");
}

TEST_F(Updating, ThePackagesFilesMayBeEnciphered) {
    folder.Write("package/builtin/garbleabpath.json", R"({"keys": {"update.json": "u.bin", "files.txt": "f.bin"}})");
    for (auto [plain, name] : {std::pair("update.json", "u.bin"), std::pair("files.txt", "f.bin")})
        Shell(Fill("cd package/AssetBundles/Android && iconv -t UTF-16LE {0} | openssl enc -aes-256-cbc -K {2} -iv {3} > {1} && rm {0}",
                   plain, name, Hex(UpdateConfigEncryptKey()), Hex(Hex(Md5(name)).substr(8, 16))));
    Store("files.txt", ListOf("stored"));
    Serve();
    ASSERT_TRUE(Starts());
    EXPECT_EQ(RemoteVersion(), "2");
    EXPECT_EQ(AssetBundleManager::hashStreamingAssets()->GetVer("a.bin"), "1");
    EXPECT_EQ(AssetBundleManager::hashPersistent()->GetVer("a.bin"), "stored");
    auto name = AssetsUpdator::IsGarble("files.txt");
    EXPECT_EQ(AssetsUpdator::Decryptor(FileBytes(folder.path + "/package/AssetBundles/Android/" + name), name), ListOf("1"));
    EXPECT_EQ(AssetsUpdator::IsGarble("other"), "other");
}

TEST_F(Updating, TheSdkHasItsSay) {
    Package(R"("use_specific_updatejson": true, "specific_updatejson": "a,,b", "a": "own", "c": "own")");
    sdk->agreed = false;
    sdk->extParams = R"({"n": 5, "extConfig": [{"Key": "update", "Value": "{\"a\": \"sdk\", \"c\": \"sdk\"}"}]})";
    Serve();
    Begin();
    Pass(10);
    EXPECT_THAT(sdk->notes, ElementsAre());  // nothing before the player agrees
    sdk->agreed = true;
    ASSERT_TRUE(Completes());
    EXPECT_EQ(TextOf(AssetsUpdator::ApkUpdateConfig, "a") + TextOf(AssetsUpdator::ApkUpdateConfig, "c"), "ownsdk");
    EXPECT_EQ(TextOf(*AssetsUpdator::ExtParams, "n"), "5");

    for (auto* useless : {"", "{", R"({"n": 5})"}) {  // the wait ends all the same
        sdk->extParams = useless;
        ASSERT_TRUE(Starts()) << useless;
        EXPECT_TRUE(Json::Parse(sdk->last["GetExtParams"])["domainIsNull"].boolean());
    }
    configs["p_getExtParamsLoop"] = "true";  // unless the package insists
    Begin();
    Pass(20);
    EXPECT_FALSE(AssetsUpdator::hasUpdateConfig);
    sdk->extParams = "not support";
    EXPECT_TRUE(Completes());
}

TEST_F(Updating, ASubPackageHasItsParameters) {
    folder.Write("package/builtin/game_config.json", R"({"ENABLE_SUB_PACKAGE": true, "CHANNEL_ID": 7, "CHANNEL_TAG": "all"})");
    folder.Write("package/SplitParameters.json", R"({"suffix": "one"})");
    Serve();
    ASSERT_TRUE(Starts());
    EXPECT_EQ(GameConfig::Instance()->TryGetString("CHANNEL_TAG", ""), "one");
}

TEST_F(Updating, TheSdksLateAnswersReachTheScripts) {
    sdk->extParams = "";
    Serve();
    ASSERT_TRUE(Starts());
    int heard = 0;
    AssetsUpdator::RegisterDriverNodeUpdateCb([&](std::string) { ++heard; });
    for (std::string when : {"late", "gone"}) {
        sdk->answer(R"({"n": ")" + when + R"(", "extConfig": [{"Key": "update", "Value": {"c": ")" + when + R"("}}]})");
        EXPECT_EQ(TextOf(*AssetsUpdator::ExtParams, "n"), when);
        EXPECT_EQ(TextOf(AssetsUpdator::ApkUpdateConfig, "c"), when);
        if (updator) Destroy(updator->object);
        Pass(0.1);
    }
    EXPECT_EQ(heard, 2);
}

TEST_F(Updating, TheCountryAndTheHostsAreLookedUp) {
    folder.Write("server/country", "NZ");
    Serve();
    Boot();
    auto object = CreateObject("Updator");
    object->SetActive(false);
    object->AddComponent<AssetsUpdator>()->ISOUrl = Url("country");
    sdk->agreed = false;  // which it doesn't wait for
    object->SetActive(true);
    EXPECT_TRUE(Wait([] { return AssetsUpdator::ISOReqStr == "NZ"; }));

    std::atomic<bool> told = false;
    int listener = AddLogListener([&](LogLevel, std::string_view line) {
        if (line.find("dns:127.0.0.1|127.0.0.1") != line.npos) told = true;
    });
    AssetsUpdator::PrintDns(Url("country"));
    EXPECT_TRUE(Wait([&] { return told.load(); }));
    RemoveLogListener(listener);
}

TEST_F(Updating, WhatThePackageHasIsNotStoredTwice) {
    Boot();
    auto remote = hashCheck::Parse(R"({"list": {"same": ["2"], "newer": ["2"], "lost": ["2"]}})");
    auto packaged = hashCheck::Parse(R"({"list": {"same": ["2"], "newer": ["1"]}})");
    auto stored = hashCheck::Parse(remote->ToJson());
    for (auto* name : {"same", "newer"}) Store(name, "x");
    AssetsUpdator::CombineHashCheck(remote, stored, packaged);
    EXPECT_EQ(Stored("same") + Stored("newer"), "nonex");
    auto written = hashCheck::Parse(Stored("files.txt"));
    ASSERT_TRUE(written);
    EXPECT_THAT(written->GetNames(), testing::UnorderedElementsAre("same", "newer"));
}

TEST_F(Updating, ThePhonesLogGoesIntoTheFile) {
    Boot();
    std::shared_ptr<JavaProxy> capture;
    auto javaClass = "com.zenqa.sample.logcat.LogcatManager";
    Java::Describe(javaClass, "*", [&](const std::string& method, const JavaArguments& arguments) -> JavaValue {
        if (method == "start") capture = arguments[0].As<std::shared_ptr<JavaProxy>>();
        return method == "getInstance" ? JavaValue(JavaObject::New(javaClass)) : JavaValue();
    });
    LogDebug::Instance()->Destroy();  // an earlier test's, with its folder
    auto log = LogDebug::Instance();
    log->CHECK_LOG_INTERVAL_TIME(10);
    log->EnableLogFile(true);
    AssetsUpdator::InitLogCat(nullptr);
    AssetsUpdator::InitLogCat(nullptr);
    ASSERT_TRUE(capture);
    for (auto& line : {std::string("another app"), Format("{} ours", getpid()), Format("{} last", getpid())})
        capture->Invoke("onReceiveLog", {line});
    std::string file;
    ASSERT_TRUE(Wait([&] {
        auto path = log->GetCurrentLogFilePath();
        return path && (file = AssetsUpdator::ReadLocalFile(*path).value_or("")).find("last") != file.npos;
    }));
    EXPECT_EQ(Split(file, " ours").size(), 2u);
    EXPECT_THAT(file, testing::Not(testing::HasSubstr("another app")));
}

// ---- the package -----------------------------------------------------------------------------------------------------------

TEST_F(Updating, ANewPackageComesInParts) {
    OfferPackage();
    Store("game_1.2.3.apk00", Part(0));
    Store("game_1.2.3.apk01", Part(1).substr(0, 1000));  // damaged
    Store("game_1.2.1-apk.new", "half");
    Store("game_1.2.1.apk", "old");
    Serve("max_ranges 0;");  // some hosts answer the first request for a file with all of it
    Begin();
    ASSERT_TRUE(Wait([&] { return server->Requests("game_1.2.3.apk") == 1; }));
    Serve();
    ASSERT_TRUE(WantsToInstall());
    EXPECT_TRUE(Stored("game_1.2.3.apk") == package);
    for (auto* gone : {"game_1.2.3.apk01", "game_1.2.1-apk.new", "game_1.2.1.apk"}) EXPECT_EQ(Stored(gone), "none");
    EXPECT_EQ(completed, 0);
    updator->SkipUpdateJumpAppStore();
    ASSERT_TRUE(Completes());

    Begin();  // it waits, ready to be installed
    ASSERT_TRUE(WantsToInstall());
    EXPECT_EQ(server->Requests("game_1.2.3.apk"), 2);
    EXPECT_THAT(errors, ElementsAre());
}

TEST_F(Updating, AnInstalledPackageLeavesNothing) {
    for (auto* name : {"game_1.2.2.apk", "game_1.2.2.apk00"}) Store(name, "installed");
    Serve();
    ASSERT_TRUE(Starts());
    EXPECT_EQ(Stored("game_1.2.2.apk") + Stored("game_1.2.2.apk00"), "nonenone");

    folder.Write("package/builtin/game_config.json", R"({"ENABLE_LUA_APK": true})");
    Store("game_1.2.3.apk00", "a script's");
    ASSERT_TRUE(Starts());
    EXPECT_EQ(Stored("game_1.2.3.apk00"), "a script's");
}

TEST_F(Updating, APartThatArrivesDamagedIsFetchedAgain) {
    OfferPackage();
    auto damaged = package;
    damaged.back() ^= 1;
    folder.Write("server/game_1.2.3.apk", damaged);
    Serve("max_ranges 0;");  // all of the package, whatever part is asked for
    Begin();
    ASSERT_TRUE(Wait([&] { return !errors.empty(); }));
    EXPECT_TRUE(Wait([&] { return server->Requests("game_1.2.3.apk") == 3; }));
    End();
    Serve();
    Begin();
    ASSERT_TRUE(Wait([&] { return !errors.empty(); }));  // but not for ever
    EXPECT_THAT(errors, ElementsAre("EShowAppStoreUI"));
    EXPECT_TRUE(Wait([&] { return server->Requests("game_1.2.3.apk") == 2 + AssetsUpdator::MaxTry; }));

    Begin();
    ASSERT_TRUE(Wait([&] { return server->Requests("game_1.2.3.apk") > 2 + AssetsUpdator::MaxTry; }));
    folder.Write("server/game_1.2.3.apk", package);
    ASSERT_TRUE(WantsToInstall());
    EXPECT_TRUE(Stored("game_1.2.3.apk") == package);
}

TEST_F(Updating, PackagesThatComeInOnePieceOrNever) {
    enum Outcome { Enters, Waits, Fails };
    auto offered = [&](const std::string& name) { return Format(R"("downdload_url": "{}")", Url(name)); };
    auto inParts = [&](const std::string& suffix) { return R"(, "md5": {")" + suffix + "\": \"" + Hex(Md5("package")) + "\"}"; };
    struct {
        std::string remote;
        Outcome outcome;
    } cases[] = {
        {offered("$CHANNEL_ID/game_1.2.3.apk"), Waits},
        {offered("7/game_1.2.3.apk") + R"(, "md5": {})", Waits},
        {offered("missing_1.2.3.apk"), Fails},
        {offered("7/game_1.2.3.apk") + inParts("/../x"), Fails},
        {offered("7/blocked_1.2.3.apk") + inParts("00"), Fails},
        {offered("game_1.2.2.apk"), Enters},
        {offered("game_20240131120000.apk"), Enters},
        {offered(std::string(100'000, '1') + ".apk"), Enters},
    };
    folder.Write("package/builtin/game_config.json", R"({"CHANNEL_ID": 7})");
    folder.Write("server/7/game_1.2.3.apk", "package");
    folder.Write("server/7/blocked_1.2.3.apk", "package");
    Store("blocked_1.2.3.apk/in-the-way", "");
    Serve();
    for (auto& c : cases) {
        SCOPED_TRACE(c.remote.substr(0, 200));
        Publish(c.remote + ", " + Files(2));
        Begin();
        ASSERT_TRUE(Wait([&] { return completed || updator->shouldInstallApk; }));
        EXPECT_EQ(completed, int(c.outcome == Enters));
        EXPECT_EQ(errors, c.outcome == Fails ? List<std::string>{"EShowAppStoreUI"} : List<std::string>());
        EXPECT_EQ(AssetsUpdator::ReadLocalFile(updator->cachefullfileName) == "package", c.outcome == Waits);
        for (auto& entry : fs::directory_iterator(Storage())) EXPECT_NE(entry.path().extension(), ".new");
    }
}

TEST_F(Updating, ScriptsDownloadPackagesThemselves) {
    folder.Write("server/game.apk", "package");
    Store("old.apk", "old");
    Serve();
    ASSERT_TRUE(Starts());
    LuaState lua;
    lua.globals().Set("owner", updator);
    lua.Run(Fill(R"(
        local Updator, url, to = CS.Dravo.GameUpdate.AssetsUpdator, "{0}", "{1}"
        local function note(name) return function(result, part) _G[name] = result .. "/" .. part end end
        Updator.DownloadApk_Async(owner, url .. "missing.apk", nil, to .. "old.apk", note("failed"))
        Updator.DownloadApk_Async(owner, url .. "game.apk", nil, to .. "new.bin", note("whole"))
        Updator.DownloadApk_Md5_Async(owner, url .. "game.apk", function(now) percent = now end, to .. "p", "00", "{2}", 0, true, note("part"))
    )",
                 Url(""), Storage(), Hex(Md5("package"))),
            "test");
    ASSERT_TRUE(Wait([&] { return lua.Run("return failed and whole and part and 1 or 0", "test")[0].number(0) == 1; }));
    lua.Run(R"(assert(failed == "1/0" and whole == "0/0" and part == "0/0" and percent == 100))", "test");
    EXPECT_EQ(Stored("new.bin") + Stored("p00") + Stored("old.apk"), "packagepackagenone");
    lua.Run("CS.Dravo.GameUpdate.AssetsUpdator.UpdateConfig = {update_urls = {'a', 'b'}}", "test");
    EXPECT_EQ(TextsOf(std::exchange(AssetsUpdator::UpdateConfig, {}), "update_urls"), (List<std::string>{"a", "b"}));
}

// ---- killed ----------------------------------------------------------------------------------------------------------------

// The app as a program of its own, for the next test.
TEST(App, DISABLED_Updates) {
    LogToOutput(false);
    Updating::StartApp(std::getenv("APP_FOLDER"));
    Zenqa::ZenqaSDK::instance = std::make_shared<NotingSDK>();
    auto updator = CreateObject("Updator")->AddComponent<AssetsUpdator>();
    Updating::Wait([&] { return updator->shouldInstallApk; });
    std::ofstream(PersistentPath() + "ended");
    pause();
}

// Each round kills it a random moment after one more of its changes to storage, until it gets to its end. Then the publisher goes
// back to the list before, which the app has had once: the next start must not take the newer one for it.
TEST_F(Updating, KilledAtAnyMomentTheNextStartWorks) {
    OfferPackage();
    folder.Write("server/resource/3/files2.txt", ListOf("3"));
    Shell("cd server/resource/3 && zip -qm files2.bytes files2.txt");
    Serve();
    std::mt19937 random(std::random_device{}());
    int round = 0;
    for (bool ended = false; !ended;) {
        Publish(offer + R"(, "use_file2_zip": "true", )" + Files(3));
        fs::create_directories(Storage());
        int changes = inotify_init1(IN_CLOEXEC);
        inotify_add_watch(changes, Storage().c_str(), IN_CREATE | IN_MOVED_TO | IN_DELETE);
        auto delay = std::chrono::microseconds(random() % (1 << random() % 14));
        SCOPED_TRACE(Format("killed {} µs after change {}", delay.count(), ++round));
        {
            Peer app({"env", "APP_FOLDER=" + folder.path, fs::read_symlink("/proc/self/exe"), "--gtest_filter=App.*",
                      "--gtest_also_run_disabled_tests"});
            for (int seen = 0; seen < round && !ended;) {
                pollfd one{changes, POLLIN, 0};
                ASSERT_EQ(poll(&one, 1, 60'000), 1);
                alignas(inotify_event) char events[4096];
                for (ssize_t at = 0, size = read(changes, events, sizeof events); at < size; ++seen) {
                    auto* event = reinterpret_cast<inotify_event*>(events + at);
                    ended |= std::string_view(event->name) == "ended";
                    at += ssize_t(sizeof *event + event->len);
                }
            }
            std::this_thread::sleep_for(delay);
        }
        close(changes);

        Publish(offer + ", " + Files(2));
        Begin();
        ASSERT_TRUE(WantsToInstall());
        EXPECT_THAT(errors, ElementsAre());
        EXPECT_EQ(RemoteVersion(), "2");
        EXPECT_TRUE(Stored("game_1.2.3.apk") == package);
        End();
        for (auto& entry : fs::directory_iterator(Storage())) {
            auto name = entry.path().filename().string();
            EXPECT_TRUE(name == "game_1.2.3.apk" || name.find("apk") == name.npos) << name;
            if (name != "localfiles.txt") fs::remove_all(entry.path());
        }
    }
    EXPECT_GT(round, 8);
}

// ---- other roads -----------------------------------------------------------------------------------------------------------

using UnpackThread = Updating;

TEST_F(UnpackThread, PatchesAreUnpackedAndRecorded) {
    auto patch = [&](int version, const std::string& name, const std::string& text, const std::string& more = "") {
        folder.Write(Format("server/{}/{}", version, name), text);
        Shell(Format("cd server/{} && zip -qm p.zip {}", version, name));
        folder.Write(Format("server/patch{}.json", version),
                     Fill(R"({{"list": {{"{0}": ["{1}", "h", "{2}", "{3}"], "absent": ["1", "h", "1", "1"]}}, "patch_list": ["{4}"{5}]}})",
                          name, version, text.size(), Crc32(text), Url("$version/p.zip"), more));
    };
    auto take = [&](int from, int to) { updator->StartRoutine(updator->HandlePatchsFromServer(Url("patch$version.json"), from, to)); };
    Java::Calls();  // from here on they are noted
    auto rebooted = [] { return std::ranges::count(Java::Calls(), "reboot", &Java::Call::method) > 0; };
    patch(3, "a/b/c.bundle", "third");
    patch(4, "other", "fourth");
    patch(5, "other", "fifth");
    patch(7, "last", "seventh", ", \"" + Url("7/missing.zip") + "\"");
    Shell(
        "python3 -c \"import zipfile; zip = zipfile.ZipFile('server/5/p.zip', 'a'); "
        "zip.writestr('../../escaped', 'x'); zip.writestr('folder' + chr(92), '')\"");
    Serve();
    ASSERT_TRUE(Starts());
    List<std::string> versions;
    AssetsUpdator::StartDownloadApk.Add([&](std::string version) { versions.Add(version); });

    AssetBundleManager::hashPersistent(hashCheck::Parse(R"({"list": {"mine": ["1"]}})"));  // the manager has begun anew
    take(2, 5);
    ASSERT_TRUE(Completes());
    EXPECT_TRUE(rebooted());
    EXPECT_THAT(versions, ElementsAre("3/p", "5/p"));  // version 4 adds nothing to 5
    EXPECT_EQ(Stored("a/b/c.bundle") + Stored("other") + Stored("../../escaped"), "thirdfifthnone");
    auto stored = hashCheck::Parse(Stored("files.txt"));
    ASSERT_TRUE(stored);
    EXPECT_THAT(stored->GetNames(), testing::UnorderedElementsAre("mine", "a/b/c.bundle", "other"));
    EXPECT_EQ(stored->GetVer("other"), "5");

    take(5, 6);  // which has no list
    ASSERT_TRUE(Completes());
    EXPECT_FALSE(rebooted());
    take(6, 7);
    ASSERT_TRUE(Wait([&] { return errors.size() == 2; }));
    EXPECT_THAT(errors, ElementsAre("ERequestPatchList", "EDownloadPatch"));
    EXPECT_TRUE(Wait([&] { return server->Requests("7/missing.zip") == 4; }));
    EXPECT_EQ(hashCheck::Parse(Stored("files.txt"))->GetVer("last"), "7");
}

TEST_F(Updating, ServersAreReadAfterFailures) {
    Serve();
    ASSERT_TRUE(Starts());
    updator->StartRoutine(updator->WaitUpdateServerInfo(Url("servers.json")));
    ASSERT_TRUE(Wait([&] { return server->Requests("servers.json") > 12; }));
    folder.Write("server/servers.json", R"({"server_list": [{"server_id": "faulty"}]})");
    ASSERT_TRUE(Wait([&] { return sdk->last.contains("update_server_finish"); }));
    folder.Write("server/servers.json", R"({"server_list": [{"server_id": 1, "server_name": "a", "tcp_ip_port": ["h:1"], "udp_ip_port": [],
                                                             "is_new": true, "region_id": 5}]})");
    EXPECT_TRUE(Wait([&] { return Dravo::Script::ServerInfo::Instance()->IsValid(); }));
}
