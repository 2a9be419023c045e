// The player as it is called from the command line.
#include <filesystem>
#include <fstream>
#include <gmock/gmock.h>
#include <sys/wait.h>

namespace fs = std::filesystem;
using namespace testing;

namespace {

std::string Read(const fs::path& path) {
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

// One run of the player, without a display. Several may go side by side until they are asked.
class Played {
public:
    explicit Played(const std::string& options, bool headless = true) {
        auto program = fs::relative(fs::read_symlink("/proc/self/exe").parent_path()) / "player";  // the folder above may have a quote
        pipe_ = popen(
            ("env -u DISPLAY -u WAYLAND_DISPLAY '" + program.string() + (headless ? "' --headless " : "' ") + options + " 2>&1").c_str(),
            "r");
    }
    Played(const Played&) = delete;
    ~Played() { status(); }

    int status() {
        if (!pipe_) return status_;
        for (char piece[4096]; size_t n = fread(piece, 1, sizeof piece, pipe_);) output_.append(piece, n);
        int how = pclose(std::exchange(pipe_, nullptr));
        return status_ = WIFEXITED(how) ? WEXITSTATUS(how) : -1;
    }
    const std::string& output() {
        status();
        return output_;
    }
    // Those that begin so, without that beginning; the lines of tracebacks are left out.
    std::vector<std::string> Lines(const std::string& beginning) {
        std::vector<std::string> lines;
        std::istringstream all(output());
        for (std::string line; std::getline(all, line);)
            if (line.starts_with(beginning) && line[beginning.size()] != '\t' && line.find("stack traceback") == line.npos)
                lines.push_back(line.substr(beginning.size()));
        return lines;
    }

private:
    FILE* pipe_;
    std::string output_;
    int status_ = 0;
};

struct Player : Test {
    const std::string folder = TempDir() + "player-test-" + std::to_string(getpid());

    void SetUp() override {
        const char* built = std::getenv("GAMES");  // by tests.cmake
        if (built && built != std::string("all")) GTEST_SKIP() << "it plays several games";
        fs::create_directories(folder);
    }
    void TearDown() override { fs::remove_all(folder); }

    // The option for a content folder in which one file holds this text.
    std::string ContentWith(const std::string& file, const std::string& text) {
        fs::remove_all(folder + "/content");
        fs::copy("content", folder + "/content", fs::copy_options::recursive);
        std::ofstream(folder + "/content/" + file, std::ios::binary) << text;
        return " --content " + folder + "/content";
    }
    // Takes all other games out of that folder, so that its menu is always the same.
    void KeepOnly(const std::string& name) {
        for (auto& game : fs::directory_iterator(folder + "/content/games"))
            if (game.path().stem() != name) fs::remove(game);
    }
    std::string SmallContent() {
        const std::string option = ContentWith("unused", "");
        KeepOnly("Pemoski");
        return option;
    }
    // Assets come so many seconds late, by their paths: a Lua table.
    void Delay(const std::string& seconds) {
        std::ofstream(folder + "/content/luascript/init.lua", std::ios::app) << "\nlocal delays = " + seconds + R"(
            local Loader = CS.Dravo.Base.AssetLoader
            local function late(path, name, reply)
                game.after(delays[path] or 0.01, function()
                    native.replace(Loader, "LoadAssetAsync", nil)
                    Loader.LoadAssetAsync(path, name, reply)
                    native.replace(Loader, "LoadAssetAsync", late)
                end)
            end
            native.replace(Loader, "LoadAssetAsync", late))";
    }
    // For a tap at each of these places or objects, one every four seconds.
    std::string Taps(std::initializer_list<const char*> places) {
        std::ofstream touches(folder + "/touches");
        for (int second = 1; auto place : places) touches << std::exchange(second, second + 4) << " tap " << place << "\n";
        return " --touches " + folder + "/touches";
    }
};

}

// The test that plays every game tries all of tests/touches/; the sanitizers make a start too dear for that.
TEST_F(Player, AFingerWinsAndLoses) {
    const std::pair<std::string, std::string> games[] = {
        {"Orvinta", "stabs"}, {"Fandrisk", "back"}, {"Pemoski", "rebound"}, {"ArdenvoMatchman", "rebound"}};
    for (auto& [game, loss] : games) {
        const std::string options = "--game " + game + " --level 1 --touches tests/touches/" + game;
        Played won(options + "/1-win.txt"), lost(options + "/1-loss-" + loss + ".txt");
        EXPECT_THAT(won.Lines("info Finish "), ElementsAre("[true, 51]")) << game;
        EXPECT_THAT(lost.Lines("info Finish "), ElementsAre("[false, 51]")) << game;
        EXPECT_EQ(won.status(), 0) << won.output();
        EXPECT_EQ(lost.status(), 0) << lost.output();
    }
}

// Start-up scene, updater, bundles and scripts come first.
TEST_F(Player, TheAppLeadsToALevelAndBack) {
    const std::string options = SmallContent() + " --storage " + folder + "/storage";
    const char *onTheTile = "0.05 0.68 times 2 every 0.15", *atTheEnemy = "Skull", *atTheWall = "world -3.6 1.14 0";  // a double tap, too
    Played run(options + Taps({onTheTile, "Level1", atTheEnemy, "Onward", atTheWall, "Buttons/Again", "Pause", "Leave"}));
    EXPECT_EQ(run.status(), 0) << run.output();
    auto messages = run.Lines("info ");
    std::erase_if(messages, [](auto& line) { return !line.starts_with("Finish [") && line != "Close"; });
    EXPECT_THAT(messages, ElementsAre("Finish [true, 51]", "Close", "Finish [false, 51]", "Close"));

    Played again("--seconds 1" + options);  // with what is stored
    EXPECT_EQ(again.status(), 0) << again.output();
    EXPECT_LT(again.Lines("").size(), 10u) << again.output();  // the start-up keeps its steps to the log file
}

TEST_F(Player, ALevelThatIsFetchedForLongCanBeTakenBack) {
    const std::string options = SmallContent() + Taps({"List/Pemoski", "Level1", "Wait/Loading", "Sheet/Close"});
    Delay(R"({["menu/panel.prefab"] = 6})");
    Played run(options);
    EXPECT_EQ(run.status(), 0) << run.output();
    EXPECT_THAT(run.output(), Not(HasSubstr("is not on the screen")));
}

TEST_F(Player, TheLastChoiceStandsHoweverLateTheOthersCome) {
    const std::string options = SmallContent() + " --seconds 13 --touches " + folder + "/touches";
    std::ofstream(folder + "/content/games/Other.json")
        << R"({"entry": "Pemoski.PemoskiEnter", "levels": [1, 2, 3], "cover": "menu/tour/cover.jpg"})";
    std::ofstream(folder + "/touches") << "1 tap List/Gallery\n1.3 tap List/Pemoski\n3 tap Level1\n3.3 tap Sheet/Close\n"
                                          "5 tap List/Other\n9 tap Level1\n9.3 tap Level3\n";
    Delay(R"({["dezororevo/pemoski/cover.jpg"] = 6, ["gallery/gallery.prefab"] = 0.45, ["menu/panel.prefab"] = 0.45})");
    std::ofstream(folder + "/content/luascript/init.lua", std::ios::app) << R"(
        game.after(0, function()                               -- when the menu opens
            game.after(8, function()
                print(CS.SceneObject.Find "Sheet".transform:Find "Cover/Picture".object:GetComponent(CS.RawImage).texture.path)
            end)
            game.after(12, function() print("level", CS.tq.MiniGames.Entry("Other").levelId) end)
        end))";
    EXPECT_THAT(Played(options).Lines("info "), AllOf(Contains("menu/tour/cover.jpg"), Contains("level\t3")));
}

TEST_F(Player, ALevelOpensInTheAppWhichIsPackedOnlyWhenItChanges) {
    const std::string options =
        SmallContent() + " --packed " + folder + "/packed --app --game Pemoski --level 3 --touches tests/touches/Pemoski/";
    auto packedAt = [&] { return fs::last_write_time(folder + "/packed/host/update.json"); };
    Played won(options + "3-win.txt");
    EXPECT_EQ(won.status(), 0) << won.output();
    const auto first = packedAt();
    EXPECT_THAT(Played(options + "4-loss-hostage.txt").Lines("error "), ElementsAre(HasSubstr("the touches expect")));
    EXPECT_TRUE(packedAt() == first);
    std::ofstream(folder + "/content/luascript/init.lua", std::ios::app) << "print 'changed'";
    EXPECT_THAT(Played(options + "3-win.txt --seconds 0").Lines("info "), Contains("changed"));
    std::ofstream(folder + "/content/luascript/init.lua") << "function Update() end";
    EXPECT_THAT(Played(options + "3-win.txt").Lines("error "), ElementsAre(HasSubstr("no script sets OpenLevel")));
}

TEST_F(Player, WhoHasLeftTheAppFindsTheLevelPaused) {
    const std::string options = SmallContent() + " --app --game Pemoski --level 1" + Taps({"Onward"});
    std::ofstream(folder + "/content/luascript/init.lua", std::ios::app)
        << "table.insert(game.onUpdate, function() CS.Dravo.Script.MainLoop.Instance:OnApplicationPause(true) end)";
    EXPECT_THAT(Played(options + " --seconds 2").output(), AllOf(HasSubstr("paused"), Not(HasSubstr("Onward is not on the screen"))));
}

TEST_F(Player, AScriptThatFailsInEachFrameOrClosesTooMuchLeavesTheMenu) {
    const std::string options = SmallContent() + " --seconds 2";
    std::ofstream(folder + "/content/luascript/init.lua", std::ios::app) << R"(
        table.insert(game.onUpdate, 1, function() error("each frame: " .. game.time) end)
        game.show "menu/star.prefab"
        game.after(0, function()                               -- when the menu opens
            game.after(0.5, function() CS.SceneObject.Find 'Star(Clone)':Destroy() end)
            game.after(1, function() game.close() game.close() print(CS.SceneObject.Find 'Menu(Clone)') end)
        end))";
    Played run(options);
    EXPECT_THAT(run.Lines("info "), Contains(HasSubstr("Menu(Clone)")));
    EXPECT_THAT(run.Lines("error "), ElementsAre(HasSubstr("each frame")));  // once
}

TEST_F(Player, TheGalleryEndsWithTheAppAndTellsItsErrors) {
    Played run(SmallContent() + Taps({"List/Gallery"}));
    EXPECT_EQ(run.status(), 0) << run.output();
    std::ofstream(folder + "/content/luascript/gallery.lua") << "error 'on purpose'";
    Played broken("--content " + folder + "/content" + Taps({"List/Gallery"}));
    EXPECT_EQ(broken.status(), 1);
    EXPECT_THAT(broken.output(), AllOf(HasSubstr("gallery:1: on purpose"), HasSubstr("stack traceback")));
}

TEST_F(Player, TheGallerysMusicEndsWithIt) {
    std::ofstream(folder + "/touches") << "1 tap List/Gallery\n2 tap Tabs/Sound\n3 tap \"Grid/Slow music\"\n"
                                          "5 tap \"Grid/Quick music\"\n5.2 tap Canvas/Back\n";  // while one fades into the other
    Played run(SmallContent() + " --seconds 8 --touches " + folder + "/touches");
    EXPECT_EQ(run.status(), 0) << run.output();  // another track would tell its length
}

TEST_F(Player, WithoutADisplayItSaysSo) {
    Played run("--seconds 1", false);
    EXPECT_EQ(run.status(), 1);
    EXPECT_THAT(run.output(), HasSubstr("no window"));
}

// The example script, twice: in, back, in again.
TEST_F(Player, TheTourRunsThrough) {
    Played run(SmallContent() + Taps({"List/Tour", "Back", "List/Tour"}));
    EXPECT_EQ(run.status(), 0) << run.output();
    EXPECT_THAT(run.Lines("info "), AllOf(Contains("A timer has ticked 5 times.").Times(2), Contains(EndsWith(", 1 counts.")).Times(2)));
}

TEST_F(Player, TheBattleIsPlayedSkippedAndReplayed) {
    const std::string content = SmallContent();
    for (int i = 0; i < 200; ++i) fs::copy("content/games/Pemoski.json", folder + "/content/games/Copy" + std::to_string(i) + ".json");
    Played run(content + " --touches tests/app/battle-touches.txt");  // far down a long menu
    EXPECT_EQ(run.status(), 0) << run.output();
    EXPECT_THAT(run.Lines("info Battle"), ElementsAre("Begin", "End", "Begin", "End", "Begin"));
    EXPECT_THAT(run.Lines("error "), IsEmpty());
    EXPECT_THAT(run.output(), Not(AnyOf(HasSubstr("is not on the screen"), HasSubstr("找不到对象")))) << run.output();
}

TEST_F(Player, TheWorldLoadsWhatIsInViewAndTheMazeIsWalked) {
    const std::string content = SmallContent();
    Played world(content + " --touches tests/app/world-touches.txt"), maze(content + " --touches tests/app/maze-touches.txt");
    EXPECT_EQ(world.status(), 0) << world.output();
    std::vector<int> levels, shown;
    for (auto& line : world.Lines("info level ")) {
        levels.push_back(std::stoi(line));
        shown.push_back(std::stoi(line.substr(9)));
    }
    ASSERT_THAT(levels, ElementsAre(3, 2, 1, 2, 3, 4, 5, 6, 3));
    EXPECT_TRUE(shown[2] > 0 && shown[2] < shown[0] / 2 && shown[6] > 2 * shown[0]) << world.output();

    EXPECT_EQ(maze.status(), 0) << maze.output();
    const char* blob = "A blob was in the way";
    EXPECT_THAT(maze.Lines("info "),
                ElementsAre("No way leads there", "Tap a cell to walk there", "A coin", blob, blob, "Maze 1 is done!"));
}

TEST_F(Player, EachButtonOfTheAccountScreenIsAnswered) {
    Played run(SmallContent() + " --size 270x480 --touches tests/app/account-touches.txt");
    EXPECT_EQ(run.status(), 0) << run.output();
    for (auto* answer : {"Guest login: Logged in as user 5821", "Other login: Cancelled", R"(Bind: Bound: {"user":5821,"partner_id":3})",
                         "The share was cancelled", "Region: The store's region is ", "Rewarded ad: Watched", "Screenshot: Goes to",
                         "Safe area: 1080 × 1920", "Location: Latitude 51.48", "Frame rate: 6"})
        EXPECT_THAT(run.output(), HasSubstr(answer));
}

TEST_F(Player, TheSameSeedGivesTheSamePicture) {
    auto picture = [&](int seed) {
        Played run("--game Orvinta --level 2 --touches tests/touches/Orvinta/1-loss-race.txt --seconds 4 --size 270x585 --seed " +
                   std::to_string(seed) + " --picture " + folder + "/last.png");
        EXPECT_EQ(run.status(), 0) << run.output();
        EXPECT_EQ(run.Lines("info ").size() + run.Lines("warning ").size(), run.Lines("").size()) << run.output();
        return Read(folder + "/last.png");
    };
    const std::string first = picture(5);
    EXPECT_EQ(first.substr(16, 8), std::string("\0\0\x01\x0e\0\0\x02\x49", 8));  // its size
    EXPECT_TRUE(picture(5) == first);
    EXPECT_FALSE(picture(6) == first);
}

TEST_F(Player, ARunCanBeWatched) {
    const std::string options = "--game Pemoski --touches tests/touches/Pemoski/1-win.txt";
    Played run(options + " --watch Pemoski.LevelGameController --film " + folder + "/film.jpg --cover 0.3" + ContentWith("unused", ""));
    Played idle("--game Pemoski --seconds 2"), other(options + " --level 3");
    EXPECT_EQ(run.status(), 0) << run.output();
    EXPECT_THAT(run.output(), AllOf(HasSubstr("levelID=1"), HasSubstr("isGameOver=true"), HasSubstr("info result after ")));
    EXPECT_THAT(Read(folder + "/film.jpg"), StartsWith("\xff\xd8"));
    const std::string cover = "content/dezororevo/pemoski/cover.jpg";
    EXPECT_THAT(Read(folder + "/" + cover), AllOf(StartsWith("\xff\xd8"), SizeIs(Lt(30'000)), Ne(Read(cover))));
    EXPECT_THAT(idle.Lines("info no result"), ElementsAre(" after 2.0 s"));
    EXPECT_THAT(other.Lines("error "), ElementsAre(HasSubstr("the touches expect")));
}

TEST_F(Player, TheListHasTheLevelsOfItsContent) {
    Played run("--list" + ContentWith("games/Fandrisk.json", R"({"entry": "Fandrisk.FandriskEnter", "levels": [1, 77]})"));
    EXPECT_EQ(run.status(), 0);
    EXPECT_THAT(run.Lines(""), Each(MatchesRegex("[A-Za-z0-9]+ [A-Za-z0-9.]+( [0-9]+)+")));
    EXPECT_THAT(run.Lines("Fandrisk Fandrisk.FandriskEnter "), ElementsAre("1 77"));
}

TEST_F(Player, AWrongOptionGivesOneClearLine) {
    std::ofstream(folder + "/touches") << "1 0.5 0.5 down\n2 0.5 up\n";
    const std::pair<std::string, const char*> cases[] = {
        {"--fast", "there is no option --fast"},
        {"--seconds", "--seconds needs a value"},
        {"--seconds nan", "--seconds can't be nan"},
        {"--size 1080x2", "the height can't be 2"},
        {"--level 2", "--level needs --game"},
        {"--game Nobody", "no mini-game is called Nobody"},
        {"--game Orvinta --level none", "--level can't be none"},
        {"--game Orvinta --level 99", "no level 99 of Orvinta"},
        {"--content nowhere", "nowhere is no folder"},
        {"--touches nothing", "nothing can't be read"},
        {"--touches " + folder + "/touches", "touches:2: "},
    };
    for (auto& [options, line] : cases) {
        Played run(options);
        EXPECT_EQ(run.status(), 2) << options;
        EXPECT_THAT(run.Lines(""), ElementsAre(HasSubstr(line)));
    }
}

TEST_F(Player, BadInputGivesOneClearLine) {
    const char* level = "dezororevo/fandrisk/prefab/levelcomponents/level1.prefab";
    struct {
        const char *options, *file, *text, *error;
    } cases[] = {
        {"--game Fandrisk", level, "{\"name\": \"Course\",\n\"Imagine\": {}}", "level1.prefab:2: no component is called Imagine"},
        {"--game Fandrisk", level, "{\"Fandrisk.Level\": {\n\n\"MaxLives\": 2}}", "level1.prefab:3: Fandrisk.Level has no field MaxLives"},
        {"--game Fandrisk --picture /none/a.png", "unused", "", "/none/a.png"},
        {"--game Fandrisk --storage /dev/null/a", "unused", "", "/dev/null/a"},
        {"--rounds docs", "unused", "", "no touches in docs win a game that is built"},
        {"", "menu/menu.prefab", "{\"name\": \"Menu\",\n\"Imagine\": {}}", "menu/menu.prefab:2: no component is called Imagine"},
        {"", "menu/menu.prefab", "{\"use\": \"menu/None.prefab\"}", "missing: menu/none.prefab"},
        {"", "dezororevo/fandrisk/cover.jpg", "\x89PNG, or so", "cover.jpg: not a PNG or JPEG picture"},
        {"", "luascript/init.lua", "local a = nil + 1", "init:1: attempt to perform arithmetic on a nil value"},
        {"", "luascript/menu.lua", "local a\nerror 'on purpose'", "menu:2: on purpose"},
    };
    for (auto& c : cases) {
        const std::string content = ContentWith(c.file, c.text);
        KeepOnly("Fandrisk");  // the menu loads only the covers in view
        Played run(c.options + (" --seconds 1" + content));
        EXPECT_EQ(run.status(), 1) << c.error;
        auto lines = run.Lines("error ");
        std::erase(lines, std::string("no such asset: ") + c.file);  // what the game makes of it
        EXPECT_THAT(lines, AllOf(Not(IsEmpty()), Each(HasSubstr(c.error)))) << run.output();
        if (std::string_view(c.file).ends_with(".lua")) {
            EXPECT_THAT(run.output(), HasSubstr("stack traceback"));
        }
    }
}
