// The player as it is called from the command line, with a content folder of one game.
#include <filesystem>
#include <fstream>
#include <gmock/gmock.h>
#include <regex>
#include <sys/wait.h>

namespace fs = std::filesystem;
using namespace testing;

namespace {

struct Player : Test {
    const fs::path folder = TempDir() + "player-test", content = folder / "content";
    std::string output;

    void SetUp() override {
        fs::remove_all(folder);
        for (auto part : {"builtin", "luascript", "menu", "package", "scenes", "dezororevo/orvinta"}) {
            fs::create_directories((content / part).parent_path());
            fs::copy(fs::path("content") / part, content / part, fs::copy_options::recursive);
        }
    }
    void TearDown() override { fs::remove_all(folder); }

    fs::path Write(const fs::path& path, const std::string& text) {
        std::ofstream(path, std::ios::binary) << text;
        return path;
    }
    int Run(const std::string& options) {                      // gives its exit status
        auto program = fs::read_symlink("/proc/self/exe").parent_path() / "player";
        auto command = program.string() + " --headless --content " + content.string() + " " + options + " 2>&1";
        output.clear();
        auto* pipe = popen(command.c_str(), "r");
        for (char piece[4096]; size_t n = fread(piece, 1, sizeof piece, pipe);) output.append(piece, n);
        return WEXITSTATUS(pclose(pipe));
    }
    std::vector<std::string> Lines(const std::string& level) const {           // of the log, without those of tracebacks
        std::vector<std::string> lines;
        std::istringstream all(output);
        for (std::string line; std::getline(all, line);)
            if (line.starts_with(level) && line[level.size()] != '\t' && line.find("stack traceback") == line.npos) lines.push_back(line.substr(level.size()));
        return lines;
    }
};

}

// Start-up scene, updater, bundles, scripts, menu, a game's levels, the first one to its end, the menu, the level again, a pause, the menu.
TEST_F(Player, TheAppLeadsToALevelAndBack) {
    auto touches = Write(folder / "touches", R"(
        0.5  0.26 0.82 down
        0.6  0.26 0.82 up
        1    0.74 0.82 down
        1.1  0.74 0.82 up
        2    0.5  0.4  down
        20   0.5  0.4  up
        21   0.5  0.4  down
        21.1 0.5  0.4  up
        22   0.74 0.82 down
        22.1 0.74 0.82 up
        23   0.07 0.03 down
        23.1 0.07 0.03 up
        24   0.5  0.4  down
        24.1 0.5  0.4  up
    )");
    EXPECT_EQ(Run("--seconds 25 --touches " + touches.string() + " --storage " + (folder / "storage").string()), 0) << output;
    std::string messages;                                      // the game itself logs its closing, too
    for (auto& line : Lines("info ")) if (line.starts_with("Finish [") || line == "Close") messages += line + ";";
    EXPECT_THAT(messages, MatchesRegex("(Finish \\[(true|false), 51\\];)+(Close;Close;){2}"));
    EXPECT_EQ(Run("--seconds 1 --storage " + (folder / "storage").string()), 0) << output;     // and once more, with what is stored
}

TEST_F(Player, BadInputGivesOneClearLine) {
    struct Case { const char *file, *text, *error; };
    const Case cases[] = {
        {"luascript/init.lua", "local a = nil + 1", "init:1: attempt to perform arithmetic on a nil value"},
        {"luascript/menu.lua", "local a\nerror 'on purpose'", "menu:2: on purpose"},
        {"menu/menu.prefab", "{\"name\": \"Menu\",\n\"Imagine\": {}}", "menu/menu.prefab:2: no component is called Imagine"},
        {"menu/menu.prefab", "{\"use\": \"menu/none.prefab\"}", "missing: menu/none.prefab"},
        {"gallery/coin.png", "\x89PNG, or so", "gallery/coin.png: not a PNG or JPEG picture"},
    };
    std::ifstream menu(content / "menu/menu.prefab");
    std::string withPicture{std::istreambuf_iterator<char>(menu), {}}, color = R"("Image": {"color": "#18202b"})";
    withPicture.replace(withPicture.find(color), color.size(), R"("Image": {"sprite": "gallery/coin.png"})");
    for (auto& c : cases) {
        TearDown(), SetUp();
        fs::create_directories(content / "gallery");
        Write(content / "menu/menu.prefab", withPicture);
        fs::copy("content/gallery/coin.png", content / "gallery/coin.png");
        Write(content / c.file, c.text);
        EXPECT_EQ(Run("--seconds 1"), 1) << c.error;
        EXPECT_THAT(Lines("error "), AllOf(Not(IsEmpty()), Each(HasSubstr(c.error)))) << output;
    }
    EXPECT_EQ(Run("--game Orvinta --level none"), 2);
    EXPECT_EQ(Run("--game Nobody"), 2);
}
