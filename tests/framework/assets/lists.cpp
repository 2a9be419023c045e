// File lists, the update description, stored names and addresses.
#include "engine/data/preferences.h"
#include "framework/assets/UpdateInfo.h"
#include "framework/assets/download/FSMgr.h"
#include "framework/assets/package/PackageKeys.h"
#include "host.h"

namespace {

// An engine without an AssetLoader, for tests that call the lists and the manager directly.
// Storage and the downloading address both lie in the temporary folder.
class BundleLists : public Test {
protected:
    BundleLists() {
        Options options;
        options.headless = true;
        options.storage = temporary.path;
        engine::Start(options);
        App::persistentPath(temporary.path.string());
        M::BaseDownloadingURL("file://" + (temporary.path / "AssetBundles/").string());
    }
    // Runs before the members are destroyed, so the engine stops while its storage folder is still
    // there.
    ~BundleLists() override { engine::Stop(); }
    Folder temporary;
};

}

TEST(UpdateDescription, ReadsWhatFitsAndSkipsTheRest) {
    // A value of the wrong type leaves its own field unset and spoils no other: 3 is no address,
    // null among the addresses becomes an empty text, and 2.5 empties the whole list of versions.
    auto info =
        UpdateInfo::FromJson(R"({"version": 7, "files_url": 3, "update_urls": ["a", null], "res_key": "k", "reinstall_versions": [1, 2.5],
                                         "reviewing_version": 9, "review_files_url": "r", "Patch_url": "x"})");
    ASSERT_TRUE(info);
    EXPECT_EQ(info->Version, 7);
    EXPECT_FALSE(info->FilesUrl);
    EXPECT_THAT(info->Update_Urls, ElementsAre("a", ""));
    EXPECT_EQ(info->Res_Key, "k");
    EXPECT_TRUE(info->ReinstallVersions.empty());
    EXPECT_EQ(info->RwVersion, 9);
    EXPECT_EQ(info->RwFilesUrl, "r");
    // Its value is a fitting text, so it is the spelling of the key that keeps it from being read.
    EXPECT_FALSE(info->PatchUrl);
    EXPECT_FALSE(UpdateInfo::FromJson("<html>"));
}

TEST_F(BundleLists, GiveDefaultsForWhatTheyLack) {
    // The values go by position, and an entry may end early. "a" stops after its size, so its
    // checksum reads as 0. The fifth value of "b" is the largest that 32 unsigned bits hold and
    // must not turn negative.
    auto list = hashCheck::Parse(R"({"list": {"a": ["3", "h", "10"], "b": ["4", "i", "11", "12", "4294967295"], "c": null}})");
    ASSERT_TRUE(list);
    EXPECT_EQ(list->GetVer("a") + (*list)["a"] + list->GetCheckSumStr("a"), "3h0");
    EXPECT_EQ(list->GetSize("a"), 10);
    EXPECT_EQ(list->GetEngineCrc("b"), 4294967295);
    EXPECT_EQ(list->GetVer("x") + (*list)["x"], "current");
    EXPECT_THAT(list->GetNames(), ElementsAre("a", "b"));
    EXPECT_FALSE(list->isDirty());
    // Removing a name that isn't in the list succeeds too, and marks the list as changed.
    EXPECT_TRUE(list->Remove("x") && list->isDirty());

    for (const char* none : {"", "<html>", R"({"code": 404})", "[]"}) EXPECT_FALSE(hashCheck::Parse(none)) << none;
    // The list itself is read, but names that are absolute, climb up, or have empty or dot parts
    // are left out. The last but one is a single backslash once C++ and JSON have both unescaped
    // it.
    for (const char* name : {"../a", "a/../../b", "/a", "a//b", "a\\\\b", "./a"})
        EXPECT_TRUE(hashCheck::Parse(std::string(R"({"list": {")") + name + R"(": ["1"]}})")->GetNames().empty()) << name;
}

TEST_F(BundleLists, KeepTheMarksThatTheKeysChoose) {
    // A key chooses marks, and a mark lists files. An unmarked file is kept without a key; one
    // with several marks needs all of them, so "both" comes only when big and small are given
    // together.
    const std::string text = R"({"list": {"plain": ["1"], "hd": ["1"], "sd": ["1"], "both": ["1"]},
        "key2mark": {"big": ["HD"], "small": ["SD"]}, "mark2list": {"HD": ["hd", "both"], "SD": ["sd", "both"]}})";
    EXPECT_THAT(hashCheck::Parse(text, "big")->GetNames(), ElementsAre("plain", "hd"));
    EXPECT_THAT(hashCheck::Parse(text, "big", "", "small")->GetNames(), ElementsAre("plain", "hd", "sd", "both"));
    EXPECT_THAT(hashCheck::Parse(text)->GetNames(), ElementsAre("plain"));
    const std::string bytes = hashCheck::Read(text)->ToBytes();
    // The range takes in eight zero bytes after the content, which must not change what is read.
    EXPECT_EQ(hashCheck::Parse(bytes + std::string(8, '\0'), 0, int(bytes.size()) + 8)->ToJson(), hashCheck::Read(text)->ToJson());
    // A preference named after a key, with mgame_ before it, chooses that key as if it had been
    // passed. Parse also leaves it in HookResKey, which is emptied below before the next list is
    // read.
    Preferences::SetInt("mgame_small", 1);
    EXPECT_THAT(hashCheck::Parse(text, "big")->GetNames(), ElementsAre("plain", "hd", "sd", "both"));
    EXPECT_EQ(Config::HookResKey(), "small");
    Config::HookResKey("");

    // No key is given, so intact marks would drop "a". One mark without a list makes all the marks
    // void, and both files stay.
    const std::string broken = R"({"list": {"a": ["1"], "b": ["1"]}, "key2mark": {"k": ["A", "B"]}, "mark2list": {"A": ["a"], "B": null}})";
    EXPECT_THAT(hashCheck::Parse(broken)->GetNames(), ElementsAre("a", "b"));
}

TEST_F(BundleLists, KeepTheOrderOfTheirFile) {
    const std::string text =
        R"({"isDirty":true,"list":{"z":["1"],"a":["1"],"m":["1"]},"key2mark":{"z":[],"a":[]},"mark2list":{},"acc":null})";
    Preferences::SetInt("mgame_a", 1);
    Preferences::SetInt("mgame_z", 1);
    auto list = hashCheck::Parse(text);
    // Both keys are set, "a" even first; the one that stands first in the file wins.
    EXPECT_EQ(Config::HookResKey(), "z");
    Config::HookResKey("");
    EXPECT_EQ(list->ToJson(), text);
    list->Update("z", {"2"});
    list->Remove("a");
    list->Update("a", {"2"});
    M::hashRemote(list);
    EXPECT_THAT(M::GetDiffList(), ElementsAre("a", "m", "z"));
}

TEST_F(BundleLists, SurviveABrokenWrite) {
    const std::string path = M::BaseDownloadingPath() + "files.txt";
    M::hashRemote(hashCheck::Parse(R"({"list": {"a": ["3", "h", "10", "12"]}})"));
    M::hashPersistent(std::make_shared<hashCheck>());
    // The remote list has no such name, so there is nothing to take over and the local list stays
    // unchanged.
    M::SaveLocalHash("missing");
    EXPECT_FALSE(M::hashPersistent()->isDirty());
    M::SaveLocalHash("a");
    M::UpdateFileTxt();
    EXPECT_FALSE(M::hashPersistent()->isDirty());
    EXPECT_FALSE(fs::exists(path + "backup"));
    EXPECT_TRUE(hashCheck::Parse(*M::ReadLocalFile(path))->CheckSame("a", M::hashRemote()->GetEntry("a")));

    // The folder takes the name of the temporary file, so the write fails. The list must stay
    // marked as changed, and the file written before must still be readable.
    fs::create_directory(path + "tmp");  // nothing can be written there
    M::SaveLocalHash("a");
    M::UpdateFileTxt();
    EXPECT_TRUE(M::hashPersistent()->isDirty());
    EXPECT_TRUE(hashCheck::Parse(*M::ReadLocalFile(path)));
}

TEST_F(BundleLists, NoHashLeadsOutOfTheCache) {
    const fs::path folder = temporary.path / "cache/of/bundles";
    BundleCache::Use(folder, 1 << 20);
    // Each hash is also the content stored under it, so reading the file back shows that the three
    // don't overwrite each other.
    for (const std::string hash : {"0123456789abcdef0123456789abcdef", "../../../../out", "/etc"}) {
        BundleCache::Store("a.prefab", hash, hash);
        const std::string stored = BundleCache::Find("a.prefab", hash);
        EXPECT_TRUE(stored.starts_with((folder / "a").string()) && stored.find("..") == stored.npos) << stored;
        EXPECT_EQ(FileText(stored), hash);
    }
    // With std::filesystem, a folder joined with an absolute path gives just that path, so a name
    // like this would leave the cache if it were simply appended.
    BundleCache::Store((temporary.path / "outside").string(), "", "bytes");
    EXPECT_FALSE(fs::exists(temporary.path / "outside"));
}

TEST_F(BundleLists, WhoHearsTheLogMayComeBack) {
    auto& files = FSMgr::Instance();
    const std::string path = (temporary.path / "file").string();
    int heard = 0;
    // The listener calls back into the classes that are logging at that moment. If they held a
    // plain mutex while they log, this would hang. A line counts only when the file is already
    // lent and no key exists yet.
    const int listener =
        AddLogListener([&](LogLevel, std::string_view) { heard += files.IsLent(path) && !Dravo::Common::ABPathKey::Instance(); }, true);
    EXPECT_TRUE(files.Get(path));
    EXPECT_FALSE(Dravo::Common::ABPathKey::Instance());
    // A path that is lent out is refused until it is returned.
    EXPECT_FALSE(files.Get(path));
    EXPECT_FALSE(files.Get(temporary.path.string()));  // a folder
    files.Return("unknown", nullptr);
    files.Print();
    RemoveLogListener(listener);
    EXPECT_EQ(heard, 5);
    files.Return(path, nullptr);
}

TEST_F(BundleLists, AddressesFollowTheHosts) {
    M::hashRemote(hashCheck::Parse(R"({"list": {"a": ["3"], "b": []}})"));
    for (const std::string path : {"", "/a/long/path/for/all/of/the/hosts"}) {
        M::InitResUrls("http://cdn1.x.com" + path + "/$file_ver/",
                       {"http://cdn1.x.com" + path + "/update.json", "http://cdn2.x.com" + path + "/update.json"});
        EXPECT_EQ(M::GetResUrlOffset("a"), "http://cdn1.x.com" + path + "/3/a");
        // Moves on to the next host of the list. The path and the version, 3 for "a", stay the
        // same.
        M::RetryTimes("a");
        EXPECT_EQ(M::GetResUrlOffset("a"), "http://cdn2.x.com" + path + "/3/a");
        M::RetryTimes("a");
    }
    EXPECT_FALSE(M::GetResUrlOffset("unknown"));
    // This address belongs to neither host and has no $file_ver, so it is used as it stands, with
    // just the name added.
    M::InitResUrls("http://other/", {"http://cdn1.x.com/u", "http://cdn11.x.com/u"});
    EXPECT_EQ(M::GetResUrlOffset("a"), "http://other/a");
    EXPECT_EQ(M::GetTimeout(5), 10);
}

TEST_F(BundleLists, NamesOfEncryptedAndShiftedBundles) {
    EXPECT_EQ(M::GetEncryPath("/x/luascript", false, "luascript"), "/x/luascript.zip");
    EXPECT_EQ(M::GetEncryPath("/x/luascript", true, "luascript"), "/x/luascript");
    EXPECT_EQ(M::GetEncryPath("/x/luascript.zip", false, "luascript"), "/x/luascript.zip");
    // The text has 10 characters. 10 % 7 = 3 is added to 100; a divisor of 0 adds the full 10, and
    // a negative one adds nothing.
    EXPECT_EQ(M::GetABOffset(100, 7, "0123456789"), 103);
    EXPECT_EQ(M::GetABOffset(100, 0, "0123456789"), 110);
    EXPECT_EQ(M::GetABOffset(100, -1, "0123456789"), 100);
}

TEST_F(BundleLists, EventsBearTheUsersProperties) {
    std::string heard;
    // The error of a receiver must not reach the one who tracks the event.
    M::trackEvent.Add([](std::string, std::string) { throw Error("a bad receiver"); });
    M::TrackEvent("first", {{"a", 1}});
    M::trackEvent.Clear();
    M::trackEvent.Add([&](std::string ev, std::string json) { heard = ev + json; });
    // The manager's own properties win over the caller's: "mine" is replaced by a number.
    M::TrackEvent("second", {{"since_start_time", "mine"}}, JsonModule::Compact);
    EXPECT_THAT(heard, MatchesRegex(R"(second\{"random_ver":[0-9]+,"since_start_time":[0-9.e-]+,"utc0_timestamp":[0-9]+\})"));
    M::TrackEvent("third");
    // Without properties none are added either, and the receiver gets the text null.
    EXPECT_EQ(heard, "thirdnull");
    EXPECT_EQ(M::GetUserRandomClassify(), M::GetFirstTimeStamp() % 1000);
}
