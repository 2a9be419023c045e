#pragma once
#include "app/memory.h"
#include "app/sitting.h"
#include <filesystem>
#include <fstream>
#include <random>

// The touches that win a game's first level.
struct FirstWin {
    std::string game, file;
    int level = 0;
};

inline std::vector<FirstWin> FirstWins(const std::filesystem::path& folder) {
    std::map<std::string, FirstWin> wins;  // by the game
    for (auto& file : std::filesystem::recursive_directory_iterator(folder)) {
        const std::string name = file.path().filename(), game = file.path().parent_path().filename();
        if (name.find("-win") == name.npos) continue;
        const FirstWin win{game, file.path(), std::atoi(name.c_str())};
        auto& first = wins.try_emplace(game, win).first->second;
        if (std::tie(win.level, win.file) < std::tie(first.level, first.file)) first = win;
    }
    std::vector<FirstWin> all;
    for (auto& [game, win] : wins) all.push_back(win);
    return all;
}

// All games in one process: a finger opens each in the menu, wins it and leaves; then again in another order. The menu's other
// places come in between. What ran before may change no result, and the second round may leave next to nothing in memory.
inline void PlayRounds(const std::filesystem::path& touches, int seed) {
    constexpr double LookAround = 3, MostMoreMiB = 20;
    constexpr size_t GamesBetween = 10;
    const std::vector<std::string> places = {"Gallery", "Battle", "World", "Tour", "Maze", "Account"};
    Sitting sitting;
    auto show = [](const std::string& tile) { Scripts().Get<LuaFunction>("ShowTile").Call({tile}); };
    auto goBack = [] { Scripts().Get<LuaFunction>("ClickBackBtn").Call({false}); };

    auto wins = FirstWins(touches);
    std::erase_if(wins, [built = tq::MiniGames::Names()](auto& win) { return !built.Contains(win.game); });
    std::mt19937 chance{uint32_t(seed)};
    double before = 0;
    for (int round = 1; round <= 2; ++round) {
        std::ranges::shuffle(wins, chance);
        std::string last = "the start";
        for (size_t i = 0; i < wins.size(); ++i) {
            const auto& [game, file, level] = wins[i];
            const int errors = LoggedErrors();
            std::ifstream text(file);
            tq::Finger finger({std::istreambuf_iterator<char>(text), {}}, file);
            sitting.Open(game, finger.seed.value_or(1), [&] { show(game); },
                         {Format("0.1 tap List/{}\n+0.3 tap Numbers/Level{}", game, level), "the menu"});
            while (!quitting() && !sitting.Over(finger)) sitting.Frame(finger);
            if (quitting()) return;
            if (sitting.results() != finger.expected)
                LogError(Format("{} after {} brings {}", file, last, Value(sitting.results()).text()));
            if (LoggedErrors() != errors) std::printf("^ in %s, after %s\n", game.c_str(), last.c_str());
            Input::Reset();                        // some touches never lift the finger
            for (int k = 0; k < 3; ++k) goBack();  // pauses a level that still plays; leaves it; closes the sheet of levels
            last = game;

            if (i % GamesBetween) continue;
            const std::string& place = places[i / GamesBetween % places.size()];
            show(place);
            tq::Finger opener(Format("{} tap List/{}", sitting.time() + 0.1, place), "the menu");
            for (const double until = sitting.time() + LookAround; sitting.time() < until;) sitting.Frame(opener);
            if (!tq::ObjectsCalled("List/" + place).empty()) LogError(place + " doesn't open");
            goBack();
            last += " and " + place;
        }
        const double now = ResidentMiB();
        std::printf("round %d: %zu games, %.0f MiB\n", round, wins.size(), now);
        if (round > 1 && now > before + MostMoreMiB) LogError(Format("a second round needs {:.0f} MiB more", now - before));
        before = now;
    }
}
