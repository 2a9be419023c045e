// The packer and the player as programs, with a real content host between them.
#include "tests/peer.h"
#include <gmock/gmock.h>
#include <regex>

namespace fs = std::filesystem;
using namespace testing;

namespace {

std::string Program(const char* name) { return fs::read_symlink("/proc/self/exe").parent_path() / name; }

// The app as it was installed knows nothing of the film, nor of the script that wants it: the content host has both.
struct Download : Test {
    static constexpr size_t Size = 3 << 20;
    TemporaryFolder folder;
    const fs::path content = folder.path + "/content", published = folder.path + "/out/host", storage = folder.path + "/storage";
    const int port = FreePort();

    void SetUp() override {
        for (auto part : {"builtin", "package", "scenes"}) {
            fs::create_directories(content / part);
            fs::copy(fs::path("content") / part, content / part, fs::copy_options::recursive);
        }
        folder.Write("content/film.txt", std::string(Size, 'x'));
        folder.Write("content/luascript/init.lua", R"(
            CS.Dravo.Script.IOSystem.LoadAssetAsync("film.txt", nil, function(film) print("the film has " .. #film.text) end)
            function Update() end
            print "the new scripts run"
        )");
        const std::string host = "http://127.0.0.1:" + std::to_string(port);
        ASSERT_EQ(std::system((Program("pack") + " --host " + host + " " + content.string() + " " + folder.path + "/out").c_str()), 0);
        fs::remove(content / "film.txt");
        folder.Write("content/luascript/init.lua", "print 'the old scripts run'");
        fs::copy(published / "update.json", content / "update.json");
    }

    // Ends by `kill -9` when it is let go.
    std::unique_ptr<Peer> RunUntil(const std::string& text) {
        auto app = std::make_unique<Peer>(std::vector<std::string>{Program("player"), "--headless", "--content", content, "--storage", storage});
        while (app->Line(120).find(text) == std::string::npos) {}
        return app;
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
    {
        const Nginx host(published, "limit_rate_after 1m; limit_rate 20k;", port);
        const auto app = RunUntil("the new scripts run");
        for (int i = 0; i < 6000 && FilmOnDisk() < 1 << 20; ++i) std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
    const uintmax_t before = FilmOnDisk();
    ASSERT_THAT(before, AllOf(Ge(1u << 20), Lt(Size)));

    // The whole start lies between the kill and the new request, also the check of all that is on disk.
    const std::string whole = "the film has " + std::to_string(Size);
    const Nginx host(published, "", port);
    RunUntil(whole);
    RunUntil(whole);                           // from storage alone
    const std::string log = host.Log(), rest = std::to_string(fs::file_size(published / "Android/1/film.txt") - before + 1);
    const std::regex bundle(R"(GET /Android/(\S+) \S+ (\d+ \d+))");
    std::vector<std::string> fetched;
    for (std::sregex_iterator line(log.begin(), log.end(), bundle), end; line != end; ++line) {
        if (line->str(1).ends_with("film.txt")) fetched.push_back(line->str(2));
    }
    EXPECT_THAT(fetched, ElementsAre("206 " + rest)) << log;
}
