// Each game is played by its touch files, tests/touches/GAME/LEVEL-win.txt and LEVEL-loss-HOW.txt.
#include "engine/data/preferences.h"
#include "engine/data/text.h"
#include "tests/minigames/games/common/EveryGame.h"
#include <regex>
#include <set>

using namespace tq;

namespace {

template<class F> auto WithContent(F f) {
    const auto content = FolderSource("content");
    AddAssetSource(content);
    auto result = f();
    RemoveAssetSource(content);
    return result;
}

struct TouchFile {
    std::string path;
    int level = -1;
    bool wins = false;
    Finger finger;
};

std::vector<TouchFile> TouchFilesOf(const std::string& game) {
    const auto folder = FolderSource("tests/touches/" + game);
    std::vector<TouchFile> files;
    for (auto& name : folder->Files("")) {
        EXPECT_THAT(name, testing::MatchesRegex("[0-9]+-(win|loss)(-.+)?\\.txt"));
        const std::string path = folder->Place(name);
        files.push_back({path, std::atoi(name.c_str()), name.find("-win") == name.find('-'), Finger(*folder->Read(name), path)});
    }
    return files;
}

}

INSTANTIATE_TEST_SUITE_P(All, EveryGame, testing::ValuesIn(WithContent(MiniGames::Names)), [](auto& i) {
    return std::regex_replace(i.param, std::regex("\\W"), "_");  // a game may be called "Cube Squad", a case may not
});
GTEST_ALLOW_UNINSTANTIATED_PARAMETERIZED_TEST(EveryGame);  // a folder may hold no game, as the FTP client's

TEST_F(GameTest, EachFileNamesAnEntryClassInItsFolder) {
    const std::string page = FolderSource(".")->Read("docs/games.md").value_or("");
    const char* built = std::getenv("GAMES");  // those of the build, told by tests.cmake
    const auto folders = Split(built ? built : "all", ",");
    for (auto& game : MiniGames::All()) {
        EXPECT_TRUE(std::filesystem::is_directory(Format("minigames/games/{}/{}", game.group, game.source))) << game.name;
        EXPECT_TRUE(game.present() || !(folders.Contains("all") || folders.Contains(game.source))) << "no class " << game.entry;
        const std::string row = Format("| {} | {} | ", game.name, game.about);
        EXPECT_TRUE(page.find(row) != page.npos) << "docs/games.md lacks the row " << row;
    }
}

TEST_P(EveryGame, HasALineACoverAndAWinForEachLevel) {
    const GameInfo info = MiniGames::Info(game);
    EXPECT_NE(info.about, "");
    EXPECT_THAT(ReadFile(info.cover).value_or("").size(), testing::AllOf(testing::Gt(0), testing::Lt(50'000)))
        << info.cover << ", which ./run --headless --game " << game << " --seconds 4 --cover 0.5 writes";
    std::set<int> won;
    for (auto& file : TouchFilesOf(game)) {
        EXPECT_THAT(levels, testing::Contains(file.level)) << file.path;
        if (file.wins) won.insert(file.level);
    }
    EXPECT_THAT(won, testing::IsSupersetOf(levels));
}

// Each run is the player's with that seed. A file that names no seed is tried with up to ten, as far as they fit into half a minute of
// play; SEEDS=10 tries so many whatever it costs.
TEST_P(EveryGame, TouchFilesBringTheirMessageAndNoTapWins) {
    constexpr double Budget = 30, CostOfAStart = 2;
    const int leastSeeds = std::getenv("SEEDS") ? std::atoi(std::getenv("SEEDS")) : thorough ? 10 : 1;
    std::map<int, double> wonAfter;
    const auto files = TouchFilesOf(game);
    const TouchFile* celebrated = nullptr;  // the first win that the game shows before it tells it
    for (auto& file : files) {
        double each = 0;
        for (int run = 1; run == 1 || (!file.finger.seed && (run <= leastSeeds || run <= std::min(10., Budget / each))); ++run) {
            const int seed = file.finger.seed.value_or(run);
            SCOPED_TRACE(Format("./run --headless --game {} --level {} --touches {} --seed {}", game, file.level, file.path, seed));
            Restart(seed);
            NativeHost host(game, file.level);
            host.finger = file.finger;
            while (!host.over()) {
                host.Frame();
                if (!celebrated && host.entry->winIsSure()) celebrated = &file;
            }
            each = host.time() + CostOfAStart;
            host.Close();
            EXPECT_THAT(std::exchange(errors, {}), IsEmpty());
            EXPECT_FALSE(file.finger.expected.empty()) << "a line is missing, such as: expect " << (file.wins ? Won : Lost);
            EXPECT_THAT(host.results, testing::ElementsAreArray(file.finger.expected));
            EXPECT_EQ(host.won, file.wins);
            if (HasFailure()) break;
            if (file.wins) wonAfter[file.level] = host.resultTime;
        }
    }

    // The game's own "Back" and "Again" lie in the upper corners: whichever is pressed meanwhile, the win is told, and only once. The
    // host's Fail may take it back.
    if (celebrated)
        for (std::string press : {"0 tap 0.09 0.94", "0 tap 0.91 0.94", ""})
            for (double after : {0., 0.4, 0.8}) {
                Restart(celebrated->finger.seed.value_or(1));
                NativeHost host(game, celebrated->level);
                host.finger = celebrated->finger;
                while (!host.over() && !host.entry->winIsSure()) host.Frame();
                host.RunFor(after);
                if (!host.entry->winIsSure()) break;
                Input::Reset();
                if (press.empty()) {
                    host.entry->Fail();
                    host.RunFor(3);
                    EXPECT_TRUE(host.results.count() == 1 && host.won == host.entry->winOutlivesFail())
                        << celebrated->path << ", and Fail when it has been won";
                    break;
                }
                host.Touches(press);
                while (!host.over()) host.Frame();
                EXPECT_THAT(host.results, testing::ElementsAreArray(celebrated->finger.expected))
                    << celebrated->path << ", and \"" << press << "\" when it has been won for " << after << " s";
            }

    // For as long as the recorded finger needed, and a little more. None: no result.
    auto winsBy = [&](int level, const std::string& touches) -> std::optional<bool> {
        Restart();
        NativeHost host(game, level);
        host.Touches(touches);
        while (host.results.empty() && host.time() < wonAfter[level] + 3) host.Frame();
        return host.results.empty() ? std::nullopt : std::optional(host.won);
    };
    for (auto& [level, seconds] : wonAfter) {
        const auto tapped = winsBy(level, "0.5 tap 0.3 0.35");
        EXPECT_FALSE(tapped == true && winsBy(level, "0.9 tap 0.75 0.7") == true && winsBy(level, "1.3 tap 0.55 0.15") == true)
            << "level " << level << " is won by a tap anywhere";
        // What doesn't end after a tap is not tried again without one.
        EXPECT_FALSE(tapped && winsBy(level, "") == true) << "level " << level << " is won without a finger";
    }
}

// The host closes the level inside its "Finish", opens it with assets that come late, the last one first, and at last over itself.
TEST_P(EveryGame, IsWonAgain) {
    const auto files = TouchFilesOf(game);
    const auto file = std::ranges::find_if(files, [&](auto& f) { return f.wins && f.level == levels[0]; });
    ASSERT_TRUE(file != files.end());
    Restart(file->finger.seed.value_or(1));
    double wonAfter = 0;
    for (bool again : {false, true}) {
        LateAnswers late;
        HostManners manners;
        if (again) manners.loader = [&](std::string path, Callback<void(Ref<Object>)> reply) { late.Load(path, reply); };
        else
            manners.onMessage = [&](std::string name) {
                if (name == "Finish") MiniGames::Entry(game)->Close();
            };
        NativeHost host(game, file->level, manners);
        host.finger = file->finger;
        const bool byChance = again && file->finger.seed;  // the seed holds for a first opening only
        while (host.results.empty() && (byChance ? host.time() < 3 : !host.over())) {
            if (!late.waiting.empty()) late.GiveLast();
            host.Frame();
        }
        EXPECT_TRUE(byChance ? host.entry->State() != GAME_STATE::LOADING : host.won) << file->path << (again ? ", the second time" : "");
        if (!again) wonAfter = host.resultTime;
        host.Close();
        Input::Reset();
        RunFor(1);
        Preferences::DeleteAll();
    }

    Restart(file->finger.seed.value_or(1));
    NativeHost before(game, file->level);
    before.finger = file->finger;
    while (before.time() < wonAfter - 0.3) before.Frame();
    before.entry = nullptr;  // nobody closes it
    LateAnswers late;
    NativeHost host(game, file->level, {.loader = [&](std::string path, auto reply) { late.Load(path, reply); }});
    host.RunFor(2);
    EXPECT_THAT(host.results, IsEmpty()) << "the level before has told its own";
    while (host.entry->State() == GAME_STATE::LOADING && host.time() < 5) {
        late.GiveAll();
        host.Frame();
    }
    EXPECT_EQ(host.entry->State(), GAME_STATE::PLAYING);
}
