// The player as it is called from the command line, with a content folder of one game.
#include <filesystem>
#include <fstream>
#include <gmock/gmock.h>
#include <regex>
#include <sys/wait.h>

namespace fs = std::filesystem;
using testing::ContainsRegex;

namespace {

struct Player : testing::Test {
    const fs::path folder = testing::TempDir() + "player-test", content = folder / "content";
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
    std::vector<std::string> Errors() const {
        std::vector<std::string> lines;
        std::istringstream all(output);
        for (std::string line; std::getline(all, line);) if (line.starts_with("error ")) lines.push_back(line.substr(6));
        return lines;
    }
};

}

// Start-up scene, updater, bundles, scripts, menu, a level to its end, the menu, the level again, a pause, the menu.
TEST_F(Player, TheAppLeadsToALevelAndBack) {
    auto touches = Write(folder / "touches", R"(
        0.5  0.26 0.82 down
        0.6  0.26 0.82 up
        2    0.5  0.4  down
        20   0.5  0.4  up
        21   0.5  0.4  down
        21.1 0.5  0.4  up
        22   0.26 0.82 down
        22.1 0.26 0.82 up
        23   0.07 0.96 down
        23.1 0.07 0.96 up
        24   0.5  0.4  down
        24.1 0.5  0.4  up
    )");
    EXPECT_EQ(Run("--seconds 25 --touches " + touches.string() + " --storage " + (folder / "storage").string()), 0) << output;
    EXPECT_THAT(output, ContainsRegex("Finish\t(true|false)\t51(.|\n)*Close(.|\n)*Close"));
    EXPECT_EQ(Run("--seconds 1 --storage " + (folder / "storage").string()), 0) << output;     // and once more, with what is stored
}

TEST_F(Player, BadInputGivesOneClearLine) {
    struct Case { const char *file, *text, *error; };
    const Case cases[] = {
        {"luascript/menu.lua", "local a\nerror 'on purpose'", "menu:2: on purpose"},
        {"menu/menu.prefab", R"({"name": "Menu",)" "\n" R"("Imagine": {}})", R"(menu/menu.prefab:2: no component is called Imagine)"},
        {"menu/menu.prefab", R"({"use": "menu/none.prefab"})", "menu/menu.prefab:1: missing: menu/none.prefab"},
        {"menu/star.png", "\x89PNG, or so", "menu/star.png"},
    };
    for (auto& c : cases) {
        TearDown(), SetUp();
        Write(content / c.file, c.text);
        if (std::string(c.file).ends_with(".png")) Write(content / "menu/menu.prefab", R"({"name": "Menu", "Image": {"sprite": "menu/star.png"}})");
        EXPECT_EQ(Run("--seconds 1"), 1) << c.error;
        EXPECT_THAT(Errors(), testing::ElementsAre(testing::HasSubstr(c.error))) << output;
    }
    EXPECT_EQ(Run("--game Orvinta --level none"), 2);
    EXPECT_EQ(Run("--game Nobody"), 2);
}
