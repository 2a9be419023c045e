// The player in a window, used by mouse and keyboard.
#include "tests/peer.h"
#include <cmath>
#include <gmock/gmock.h>
#include <map>
#include <regex>

namespace fs = std::filesystem;
using namespace testing;

namespace {

// A display of its own, without a window manager: the player's window has the size that it asks for.
struct Desktop : Test {
    const TemporaryFolder folder;
    const std::string content = folder.path + "/content", storage = folder.path + "/storage";
    Peer screen{{"Xvfb", "-displayfd", "1", "-screen", "0", "320x560x24", "-nolisten", "tcp", "-fbdir", folder.path}};
    const std::string display = "DISPLAY=:" + screen.Line();

    const std::string player = fs::read_symlink("/proc/self/exe").parent_path() / "player";
    std::optional<Peer> app;
    struct Place {
        double x, y, since;
    };
    std::map<std::string, Place> seen;  // the watched objects
    double now = 0;                     // on the app's clock

    // A long menu, and scripts that keep what is typed in the gallery.
    void SetUp() override {
        const char* built = std::getenv("GAMES");  // by tests.cmake
        if (built && built != std::string("all")) GTEST_SKIP() << "it plays a game";
        fs::copy("content", content, fs::copy_options::recursive);
        for (auto& game : fs::directory_iterator(content + "/games"))
            if (game.path().stem() != "Pemoski") fs::remove(game);
        for (int i = 10; i < 22; ++i) fs::copy(content + "/games/Pemoski.json", content + "/games/Pemoski" + std::to_string(i) + ".json");
        std::ofstream(content + "/luascript/init.lua", std::ios::app) << R"(
            print("kept: " .. CS.LocalData.GetString("typed", ""))
            table.insert(game.onUpdate, function()
                print("now " .. CS.Time.unscaledTime)
                local name = CS.SceneObject.Find "Your name"
                local field = name and name:GetComponent(CS.InputField)
                if not field or not field.isFocused then return end
                print("typed: " .. field.text)
                CS.LocalData.SetString("typed", field.text)
            end))";
    }

    void Open(const std::vector<std::string>& watched, const std::vector<std::string>& options = {}) {
        // The desktop's libraries leak, and are gone when the search for leaks would name them. Runs without a window are searched.
        std::vector<std::string> command{"env", display, "SDL_VIDEODRIVER=x11", "SDL_AUDIODRIVER=dummy", "LSAN_OPTIONS=detect_leaks=0",
                                         player};
        command.insert(command.end(), {"--size", "270x480", "--every", "0", "--content", content, "--storage", storage});
        for (auto& object : watched) command.insert(command.end(), {"--watch", object});
        command.insert(command.end(), options.begin(), options.end());
        seen.clear();
        now = 0;
        app.emplace(command);
    }
    std::string Line() {
        static const std::regex place(R"(\S+ s ([^:]+):.* screen=\((\S+) (\S+)\).*)");
        const std::string line = app->Line(120);
        if (line.starts_with("error") || now > 300) throw std::runtime_error(line);
        if (line.starts_with("info now ")) now = std::stod(line.substr(9));
        else if (std::smatch part; std::regex_match(line, part, place)) {
            const double x = std::stod(part[2]), y = std::stod(part[3]);
            auto& at = seen[part[1]];
            if (std::hypot(x - at.x, y - at.y) > 0.01) at = {x, y, now};  // a figure may breathe
        }
        return line;
    }
    void Await(const std::string& text) {
        while (Line().find(text) == std::string::npos) {}
    }

    // How many rows of the display's middle column aren't black.
    int LitRows() const {
        std::vector<uint32_t> pixels(320 * 560);
        std::ifstream file(folder.path + "/Xvfb_screen0", std::ios::binary);
        file.seekg(-4 * 320 * 560, std::ios::end).read(reinterpret_cast<char*>(pixels.data()), 4 * 320 * 560);
        int lit = 0;
        for (int y = 0; y < 560; ++y) lit += (pixels[320 * y + 160] & 0xffffff) != 0;
        return lit;
    }

    void Do(const std::string& what, const std::string& window = "--sync --onlyvisible --name Mini-games") const {
        ASSERT_EQ(std::system((display + " xdotool search " + window + " " + what).c_str()), 0) << what;
    }
    // Once it has rested for a second: what has only just appeared doesn't hear yet.
    void Click(const std::string& object) {
        while (!seen.contains(object) || now < seen[object].since + 1) Line();
        const int x = int(270 * seen[object].x), y = int(480 * (1 - seen[object].y));
        Do("mousemove --window %1 " + std::to_string(x) + " " + std::to_string(y) + " click 1");
    }
};

}

TEST_F(Desktop, IsPlayedByMouseAndKeyboard) {
    Open({"List/Pemoski", "List/Gallery", "Tabs/Buttons", "Your name"});
    Await("List/Pemoski");
    Do("mousemove --window %1 135 240 click --repeat 20 --delay 20 5");
    Click("List/Gallery");
    Click("Tabs/Buttons");
    Click("Your name");
    Await("typed: ");
    Do("type Ann");
    Await("typed: Ann");
    const double latest = now + 10;  // a second, unless the machine is busy
    while (now < latest && std::system(("grep -qs Ann " + storage + "/preferences.json").c_str()) != 0) Line();
    ASSERT_LT(now, latest);
    app->End(SIGKILL);

    Open({"List/Pemoski", "Level1", "Skull", "Onward"});
    Await("kept: Ann");
    EXPECT_THAT(Peer({player, "--headless", "--storage", storage}).Line(), HasSubstr("is in use"));
    Click("List/Pemoski");
    Click("Level1");
    Await("Skull: at");
    Do("windowfocus", "--maxdepth 0 --class ''");  // the empty desk
    Click("Onward");
    Await("Onward: count=0");
    Click("Skull");
    Await("Finish [true, 51]");
    Do("windowunmap");
    Await("paused");
    EXPECT_EQ(app->End(SIGTERM), 0);
}

TEST_F(Desktop, ShowsItsPictureUpToTheEdge) {
    Open({"List/Pemoski"}, {"--size", "720x1600"});
    Await("List/Pemoski");
    const double latest = now + 10;
    while (now < latest && LitRows() != 504) Line();
    EXPECT_EQ(LitRows(), 504);
}

TEST_F(Desktop, EndsWithItsDisplay) {
    Open({"Skull"}, {"--game", "Pemoski"});
    Await("Skull: at");
    screen.End(SIGTERM);
    EXPECT_EQ(app->End(0), EXIT_FAILURE) << "it has crashed";
}
