// The ways in which a package stores its files: what the packer writes, the app reads.
#include "framework/assets/package/BundleCipher.h"
#include "engine/data/codec.h"
#include "host.h"
#include "generated/release.h"

using Package = Packed;

TEST_F(Package, IsReadWithoutAHostInEveryDisguise) {
    struct Case {
        const char *keys, *description;
        bool zipped;
    };
    const Case cases[] = {
        {R"({"worker": "3"})", "{}", false},
        {R"({"worker": "3", "abBaseOffset": "100", "abNameMod": "7"})", "{}", false},
        {R"({"worker": "3", "abBaseOffset": "100", "abNameMod": "7"})", R"({"p_use_single_encryp": true})", false},
        {"{}", R"({"p_use_single_encryp": true})", true},
        {R"({"abBaseOffset": "100", "abNameMod": "7"})", "{}", true},  // as on a phone
    };
    WriteFile(content / "builtin/garbleabpath.json", R"({"singleEcryptWorker": 2,
        "keys": {"luascript.zip": "a/5f.bin", "texts/hello.txt": "b", "movedluascript.zip": "c", "update.json": "u"}})");
    WriteFile(content / "builtin/m_config.json", R"({"baferp.nottub/iu": "renamed"})");
    WriteFile(content / "keptluascript.bundle/a.lua", "return 'kept'");
    WriteFile(content / "movedluascript.bundle/a.lua", "return 'moved'");
    const fs::path bundles = package / "AssetBundles/Android", archive = out / "game.apk";
    for (const auto& [keys, description, zipped] : cases) {
        SCOPED_TRACE(std::string(keys) + description);
        WriteFile(content / "builtin/bconfig.json", keys);
        WriteFile(content / "update.json", description);
        Pack();
        EXPECT_FALSE(FileText(bundles / "b").starts_with("BNDL"));
        EXPECT_THAT(FileText(bundles / "u"), Not(HasSubstr("files_url")));
        EXPECT_TRUE(fs::exists(bundles / "renamed"));
        fs::remove_all(out / "host/Android");
        fs::rename(bundles / "c", package / "c");  // outside the folder of the bundles
        if (zipped) {
            fs::remove(archive);
            ASSERT_EQ(std::system(("cd " + out.string() + " && zip -qr game.apk package && rm -r package/AssetBundles package/c").c_str()),
                      0);
        }

        Logged logged;
        RunningApp app(package, storage, zipped ? "jar:file://" + archive.string() + "!/package" : "");
        M::UPDATE_CONFIG = "u";  // these two are the updater's work
        Config::SetConfig("p_use_single_encryp", description != std::string("{}"));
        ASSERT_TRUE(app.Ready());
        EXPECT_EQ(app.Text("texts/hello.txt"), "hello");
        EXPECT_EQ(app.Text("luascript"), "return 41");
        EXPECT_EQ(app.Text("keptluascript"), "return 'kept'");
        EXPECT_EQ(app.Text("movedluascript"), "return 'moved'");
        EXPECT_TRUE(app.Load("ui/panel.prefab"));
        EXPECT_EQ(logged.Count("ReWWW"), 0);
    }
}

// The recipe that other tools follow: key and vector are digits of MD5 sums, taken as characters.
TEST_F(Package, AgreesWithOpenssl) {
    ContentHost host(out / "host");
    Publish({host.address()});
    auto openssl = [&](const std::string& options) {
        const std::string recipe = R"sh(digits() { printf %s "$1" | md5sum | cut -c$2 | tr -d '\n' | od -An -v -tx1 | tr -d ' \n'; }
                                        openssl enc -aes-256-cbc -K $(digits "$(cat phrase)" 1-32) -iv $(digits luascript 9-24) )sh";
        return std::system(("cd " + out.string() + "; " + recipe + options).c_str());
    };
    WriteFile(out / "phrase", BUNDLE_PASS_PHRASE);
    const fs::path scripts = Hosted(out / "host", "luascript.zip");
    ASSERT_EQ(openssl("-d -out opened -in " + scripts.string()), 0);
    const BundleFile opened(FileText(out / "opened"));
    EXPECT_EQ(opened.Bytes(opened.entries()[0]), "return 41");

    const std::string bundle = WriteBundle({.files = {{"luascript/a.lua", "return 'by openssl'"}}});
    WriteFile(out / "plain", bundle);
    ASSERT_EQ(openssl("-in plain -out " + scripts.string()), 0);
    const std::string file = FileText(scripts);
    auto list = hashCheck::Parse(FileText(out / "host/files2.txt"));
    list->Update("luascript.zip", {list->GetVer("luascript.zip"), Hex(Md5(file)), Format("{}", file.size()), Format("{}", Crc32(file)),
                                   Format("{}", Crc32(bundle))});
    for (const auto& folder : fs::directory_iterator(out / "host/resource")) WriteFile(folder.path() / "files2.txt", list->ToJson());
    RunningApp app(package, storage);
    ASSERT_TRUE(app.Ready());
    EXPECT_EQ(app.Text("luascript"), "return 'by openssl'");

    EXPECT_THROW(DecryptBundle(file.substr(1), "luascript"), Error);
    EXPECT_EQ(DecryptDescription(EncryptDescription("{\"名\": 1}", "x"), "x"), "{\"名\": 1}");
}

TEST_F(Package, HoldsVariantsAndScenes) {
    WriteFile(content / "icons.hd.bundle/star.txt", "sharp");
    WriteFile(content / "icons.sd.bundle/star.txt", "small");
    WriteFile(content / "levels/Cave.scene", "\ufeff{\"children\": [{\"use\": \"ui/panel.prefab\"}]}");  // as some editors write it
    WriteFile(content / "scenes/scenes.txt", "\ufeffFirst\r\n");
    WriteFile(content / "scenes/First.scene", "{}");
    WriteFile(content / ".git/config", "password");
    Pack();
    EXPECT_FALSE(fs::exists(package / "AssetBundles/Android/.git"));
    EXPECT_TRUE(fs::exists(package / "scenes/first.scene"));
    RunningApp app(package, storage);
    ASSERT_TRUE(app.Ready());
    M::m_Variants = {"sd", "hd"};
    EXPECT_EQ(app.Text("icons.hd"), "small");
    AssetLoader::UnloadAssetBundle("icons.hd", true);
    EXPECT_TRUE(M::GetLoadState("icons.sd")->IsDispose());
    M::m_Variants = {"other"};
    EXPECT_EQ(app.Text("icons.hd"), "sharp");

    bool loaded = false;
    AssetLoader::LoadLevelAsync("levels/cave.scene", "", true, [&] { loaded = true; });
    AssetLoader::UnloadAssetBundle("levels/cave.scene", true);  // what has begun still comes
    ASSERT_TRUE(app.Until(20, [&] { return loaded; }));
    EXPECT_TRUE(Find("/Panel/Button"));
}

TEST_F(Package, OfItsScenesTheOneAskedForLastStands) {
    for (std::string name : {"Cave", "Hall"})
        WriteFile(content / ("levels/" + name + ".scene"), R"({"children": [{"name": "In)" + name + "\"}]}");
    Pack();
    RunningApp app(package, storage);
    ASSERT_TRUE(app.Ready());
    const std::string cave = "levels/cave.scene", hall = "levels/hall.scene";
    int ended = 0;
    auto ask = [&](const std::string& scene) { AssetLoader::LoadLevelAsync(scene, "", false, [&] { ++ended; }); };
    ask(cave);
    const auto entry = M::GetLoadState(cave);
    const auto late = std::exchange(entry->m_AssetBundleRequest, nullptr);
    entry->m_bgId = 1;  // as if it were on its way from a host
    ask(hall);
    ask("levels/nowhere.scene");  // never comes, and so replaces nothing
    ASSERT_TRUE(app.Until(20, [&] { return ended == 2; }));
    AssetLoader::UnloadAssetBundle(cave, true);
    entry->m_AssetBundleRequest = late;
    entry->m_bgId = 0;
    ASSERT_TRUE(app.Until(20, [&] { return entry->IsMem(); }));
    AssetBundleLoadLevelOperation overtaken(cave, "", false), later(hall, "", false), failed("levels/nowhere.scene", "", false);
    later.Update();
    for (auto* one : {&later, &failed}) overtaken.GiveWay(*one);
    engine::RunFor(0.1);
    EXPECT_TRUE(Find("/InHall") && !Find("/InCave"));
    EXPECT_TRUE(overtaken.IsDone());
}

TEST_F(Package, IsRefusedWhenTwoScriptsHaveOneName) {
    WriteFile(content / "luascript/pl.pretty.lua", "");
    EXPECT_NO_THROW(Pack());
    WriteFile(content / "luascript/library/init.lua", "");
    EXPECT_THROW(Pack(), Error);
}

TEST_F(Package, IsRefusedWhenNoHostCouldServeAName) {
    WriteFile(content / "ui/coin#1.txt", "");
    EXPECT_THROW(Pack(), Error);
}

TEST_F(Package, IsRefusedWhenBundlesNeedEachOther) {
    EXPECT_NO_THROW(PackContent({.content = "content", .out = out}));  // the game's own
    WriteFile(content / "ui/button.prefab", R"({"children": [{"use": "ui/panel.prefab"}]})");
    EXPECT_THROW(Pack(), Error);
}

TEST_F(Package, TakesNobodysFolderAway) {
    for (const char* name : {"package", "host"}) {
        const fs::path mine = out / name / "mine";
        WriteFile(mine, "");
        EXPECT_THROW(PackChangedContent({.content = content, .out = out}), Error);
        EXPECT_THROW(Pack(), Error);
        EXPECT_TRUE(fs::remove(mine));
    }
    Pack();
    EXPECT_TRUE(PackChangedContent({.content = content, .out = out}));  // what it made itself
    const fs::path document = content / "package/AssetBundles/Android/more.json";
    WriteFile(document, "{}");
    for (const auto& [from, to] : {std::pair(content, content), {out, content}, {package, out}})  // the second is the wrong way round
        EXPECT_THROW(PackContent({.content = from, .out = to}), Error) << from << to;
    EXPECT_TRUE(fs::exists(document));
    EXPECT_TRUE(fs::exists(package / "AssetBundles/Android/files.txt"));
}
