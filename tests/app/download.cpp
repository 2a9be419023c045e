// The packer and the player as programs, with a real content host between them.
#include "tests/peer.h"
#include <gmock/gmock.h>

namespace fs = std::filesystem;
using namespace testing;

namespace {

std::string Program(const char* name) { return fs::relative(fs::read_symlink("/proc/self/exe").parent_path()) / name; }

struct Download : Test {
    static constexpr size_t Size = 3 << 20;
    const std::string whole = "the film has " + std::to_string(Size);
    TemporaryFolder folder;
    const fs::path content = folder.path + "/content", published = folder.path + "/out/host", storage = folder.path + "/storage";

    // The scripts ask for the film when a file tells them to.
    void SetUp() override {
        for (auto part : {"builtin", "package", "scenes"}) {
            fs::create_directories(content / part);
            fs::copy(fs::path("content") / part, content / part, fs::copy_options::recursive);
        }
        folder.Write("content/film.txt", std::string(Size, 'x'));
        folder.Write("content/luascript/init.lua", "local go = '" + folder.path + R"(/go'
            function Update()
                if not os.remove(go) then return end
                CS.Dravo.Script.IOSystem.LoadAssetAsync("film.txt", nil, function(film) print("the film has " .. #film.text) end)
            end
        )");
    }

    // Once all that is on disk has been checked, it asks for the film. It ends by `kill -9` when it is let go.
    std::unique_ptr<Peer> StartApp() {
        auto app = std::make_unique<Peer>(std::vector<std::string>{Program("player"), "--headless", "--verbose", "--seconds", "1e9",
                                                                   "--content", content, "--storage", storage});
        Await(*app, "ThreadCheckSum Del:0");
        folder.Write("go", "");
        return app;
    }
    static void Await(Peer& app, const std::string& text) {
        for (std::string line; (line = app.Line(120)).find(text) == line.npos;) {
            if (line.starts_with("error ")) throw std::runtime_error(line);
        }
    }

    uintmax_t FilmOnDisk() const {
        std::error_code none;
        for (const auto& version : fs::directory_iterator(storage / "NewCaching/film.txt", none)) {
            const auto size = fs::file_size(version.path() / "__data", none);
            if (!none) return size;
        }
        return 0;
    }
};

}

TEST_F(Download, AKilledAppGoesOnWhereItStopped) {
    // The app as it was installed has neither the film nor the script that wants it.
    const int port = FreePort();
    const std::string pack = "'" + Program("pack") + "' --host http://127.0.0.1:" + std::to_string(port);
    ASSERT_EQ(std::system((pack + " " + content.string() + " " + folder.path + "/out").c_str()), 0);
    fs::remove(content / "film.txt");
    folder.Write("content/luascript/init.lua", "error 'the old scripts run'");
    fs::copy(published / "update.json", content / "update.json");
    {
        const Nginx host(published, "limit_rate_after 1m; limit_rate 20k;", port);
        const auto app = StartApp();
        for (int i = 0; i < 6000 && FilmOnDisk() < 1 << 20; ++i) std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
    const uintmax_t before = FilmOnDisk();
    ASSERT_THAT(before, AllOf(Ge(1u << 20), Lt(Size)));

    const Nginx host(published, "", port);
    Await(*StartApp(), whole);
    fs::path film;
    for (auto& file : fs::recursive_directory_iterator(published / "Android"))
        if (file.path().filename() == "film.txt") film = file.path();
    const uintmax_t rest = fs::file_size(film) - before + 1;  // its last byte is fetched again
    EXPECT_EQ(host.Requests(film.lexically_relative(published)), 1);
    EXPECT_THAT(host.Log(), HasSubstr("film.txt HTTP/1.1\" 206 " + std::to_string(rest) + " "));
    EXPECT_THAT(host.Log(), Not(HasSubstr("luascript.zip")));
}

TEST_F(Download, ASlowHostIsWaitedFor) {
    const int port = FreePort();
    const std::string pack = "'" + Program("pack") + "' --host http://127.0.0.1:" + std::to_string(port);
    ASSERT_EQ(std::system((pack + " " + content.string() + " " + folder.path + "/out").c_str()), 0);
    fs::copy(published / "update.json", content / "update.json");
    const Nginx host(published, "limit_rate 200;", port);
    Await(*StartApp(), whole);
}

TEST_F(Download, ADisguisedPackageNeedsNoHostForItsBundles) {
    folder.Write("content/update.json", R"({"worker": 3, "abBaseOffset": 40, "abNameMod": 7, "p_use_single_encryp": true})");
    folder.Write("content/builtin/garbleabpath.json", R"({"singleEcryptWorker": 2,
        "keys": {"update.json": "u", "package.json": "p", "files.txt": "f_worker.bytes", "luascript.zip": "s"}})");
    Await(*StartApp(), whole);
    EXPECT_FALSE(fs::exists(storage / "installed/package/AssetBundles/Android/files.txt"));
}

TEST_F(Download, ChangedContentReachesAnAppThatHasRunBefore) {
    Await(*StartApp(), whole);
    folder.Write("content/film.txt", "short");
    Await(*StartApp(), "the film has 5");
}
