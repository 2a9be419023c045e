// The whole road, against a real content host: start, downloads, second start, changes, broken connections and answers.
#include "engine/lua/lua.h"
#include "host.h"

#include <gmock/gmock.h>

#include <set>

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

namespace {

class FirstStart : public testing::Test {
protected:
    FirstStart() {
        WriteFile(content / "luascript/init.lua", "answer = require 'Second' + 1");
        WriteFile(content / "luascript/Second.lua", "return 41");
        WriteFile(content / "texts/hello.txt", "hello");
        WriteFile(content / "ui/panel.prefab", R"({"name": "Panel", "children": [{"use": "ui/button.prefab"}]})");
        WriteFile(content / "ui/button.prefab", R"({"name": "Button"})");
    }
    void Pack(const List<std::string>& hosts) { PackContent({.content = content, .out = out, .hosts = hosts, .remote = {""}}); }

    Folder temporary;
    const fs::path content = temporary.path / "content", out = temporary.path / "out", package = out / "package", storage = temporary.path / "storage";
};

// The same for every test: bytes that don't repeat.
std::string Noise(size_t size) {
    std::string bytes(size, '\0');
    uint32_t state = 1;
    for (char& byte : bytes) byte = char((state = state * 1664525 + 1013904223) >> 24);
    return bytes;
}

}

TEST_F(FirstStart, FetchesWhatIsMissingAndNothingTwice) {
    ContentHost host(out / "host");
    Pack({host.address()});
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
    Pack({host.address()});
    {
        RunningApp app(package, storage);
        ASSERT_TRUE(app.Ready());
        EXPECT_EQ(As<Template>(app.Load("ui/panel.prefab"))->transform->Find("Button")->object->layer, 5);
        std::vector<std::string> fetched;
        for (auto& line : host.News()) if (line.find("Android/") != line.npos) fetched.push_back(line.substr(line.find("Android/")));
        EXPECT_THAT(fetched, ElementsAre("Android/2/ui/button.prefab"));
    }
}

TEST_F(FirstStart, GoesOnWhereADownloadWasCut) {
    constexpr size_t Size = 3 << 20;
    WriteFile(content / "films/long.txt", Noise(Size));
    ContentHost host(out / "host", "limit_rate_after 1m; limit_rate 600k;");
    Pack({host.address()});
    {
        RunningApp app(package, storage);
        ASSERT_TRUE(app.Ready());
        EXPECT_FALSE(app.Load("films/long.txt", 1.5));       // the app is killed
    }
    host.News();
    RunningApp app(package, storage);
    ASSERT_TRUE(app.Ready());
    EXPECT_EQ(app.Text("films/long.txt"), Noise(Size));
    size_t sent = 0;
    for (auto& line : host.News()) {
        if (line.find("films/long.txt") == line.npos) continue;
        EXPECT_TRUE(line.starts_with("206")) << line;
        sent += std::stoul(line.substr(4));
    }
    EXPECT_LT(sent, Size - (1 << 20));
}

TEST_F(FirstStart, NeverKeepsABrokenOrForeignFile) {
    // The first host has the right lists, but each bundle is damaged, cut short or a portal's log-in page.
    ContentHost bad(out / "bad"), good(out / "host");
    Pack({bad.address(), good.address()});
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
        EXPECT_THAT(bad.News(), Contains(HasSubstr("hello")));
    }
    int kept = 0;
    for (const auto& file : fs::recursive_directory_iterator(storage)) {
        const std::string path = file.path().lexically_relative(storage).string();
        if (!file.is_regular_file() || path.ends_with("files.txt") || path.ends_with("Fightlog.txt") || path == "preferences.json") continue;
        EXPECT_TRUE(right.contains(FileText(file.path()))) << path;
        ++kept;
    }
    EXPECT_EQ(kept, 5);                        // the manifest and four bundles
}

TEST_F(FirstStart, MovesOnFromADeadHost) {
    ContentHost host(out / "host");
    WriteFile(content / "update.json", R"({"files_url": ")" + host.address() + R"(/files.txt", "resource_url": ")" + host.address() + R"(/$platform/$file_ver/"})");
    Pack({"http://127.0.0.1:" + std::to_string(FreePort()) + "/" + ContentHost::Path, host.address()});
    RunningApp app(package, storage);
    ASSERT_TRUE(app.Ready());
    EXPECT_EQ(app.Text("texts/hello.txt"), "hello");
}

TEST_F(FirstStart, ReadsAScrambledPackageWithoutAHost) {
    WriteFile(content / "builtin/bconfig.json", R"({"worker": "3", "abBaseOffset": "100", "abNameMod": "7"})");
    WriteFile(content / "builtin/garbleabpath.json", R"({"keys": {"luascript.zip": "a/5f.bin", "texts/hello.txt": "b",
        "keptluascript.zip": "", "movedluascript.zip": "c"}})");
    WriteFile(content / "keptluascript.bundle/a.lua", "return 'kept'");
    WriteFile(content / "movedluascript.bundle/a.lua", "return 'moved'");
    PackContent({.content = content, .out = out, .hosts = {}, .remote = {}});
    EXPECT_TRUE(fs::exists(package / "AssetBundles/Android/a/5f.bin"));
    fs::remove_all(out / "host/Android");
    fs::rename(package / "AssetBundles/Android/c", package / "c");
    RunningApp app(package, storage);
    ASSERT_TRUE(app.Ready());
    EXPECT_EQ(app.Text("texts/hello.txt"), "hello");
    EXPECT_EQ(app.Text("luascript"), "return 41");
    EXPECT_EQ(app.Text("keptluascript"), "return 'kept'");
    EXPECT_EQ(app.Text("movedluascript"), "return 'moved'");
    EXPECT_TRUE(app.Load("ui/panel.prefab"));
}
