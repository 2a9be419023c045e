#pragma once
#include "app/clear.h"
#include "app/memory.h"
#include "app/people.h"
#include "app/sitting.h"
#include "app/stillness.h"
#include <filesystem>
#include <fstream>
#include <random>

// The touches that win a game's first level.
struct FirstWin {
    std::string game, file;
    int level = 0;
};

inline std::vector<FirstWin> FirstWins(const std::filesystem::path& folder) {
    std::map<std::string, FirstWin> wins;
    auto order = [](const FirstWin& win) { return std::pair(win.level, std::filesystem::path(win.file).stem()); };  // the plain win first
    for (auto& file : std::filesystem::recursive_directory_iterator(folder, std::filesystem::directory_options::follow_directory_symlink)) {
        const std::string name = file.path().filename(), game = file.path().parent_path().filename();
        if (name.find("-win") == name.npos) continue;
        const FirstWin win{game, file.path(), std::atoi(name.c_str())};
        auto& first = wins.try_emplace(game, win).first->second;
        if (order(win) < order(first)) first = win;
    }
    std::vector<FirstWin> all;
    for (auto& [game, win] : wins) all.push_back(win);
    return all;
}

// A level in the app, as people play it: with pauses and a second finger, and again after its result.
class Player {
public:
    Player(Sitting& sitting, const FirstWin& win, std::mt19937& chance) : sitting_(sitting), win_(win), chance_(chance) {
        std::ifstream text(win.file);
        finger_ = tq::Finger({std::istreambuf_iterator<char>(text), {}}, win.file);
    }

    void Open(const Callback<void()>& show) {
        sitting_.Open(win_.game, finger_.seed.value_or(1), show,
                      {Format("0.1 tap \"List/{}\"\n+0.3 tap Numbers/Level{}", win_.game, win_.level), "the menu"});
    }
    // On a phone, a tall phone and a tablet.
    void FindHiddenButtons() {
        const auto levels = tq::MiniGames::Levels(win_.game);
        for (auto [w, h] : {std::pair(1080, 1920), std::pair(1080, 2340), std::pair(1536, 2048)})
            for (int level : {levels[0], levels.Last()}) {
                const int errors = LoggedErrors();
                Screen::SetDevice(w, h);
                sitting_.Open(win_.game, 1, [&] { Scripts().Get<LuaFunction>("OpenLevel").Call({win_.game, level}); });
                for (tq::Finger none; sitting_.time() < 1;) sitting_.Frame(none);
                if (!entry_->hasPauseScreen()) FindButtonsBelow("Panel/Pause");
                if (LoggedErrors() != errors) std::printf("^ in level %d of %s\n", level, win_.game.c_str());
                entry_->Close();  // the scripts follow
            }
        Screen::SetDevice(StartedWith().width, StartedWith().height);
    }
    // True: it brings what the touches expect. Not to the end: only until that is heard.
    bool Play(bool toTheEnd = true) {
        auto finger = finger_;
        People people(chance_, *entry_, finger.end(), bool(finger.seed));
        Stillness stillness;
        auto ends = [&] {
            return sitting_.Over(finger) ||
                   (!toTheEnd && sitting_.results() == finger.expected && sitting_.time() > sitting_.resultTime() + Soon);
        };
        while (!quitting() && !ends()) {
            sitting_.Frame(finger);
            people.Act(sitting_.time());
            stillness.Look();
            if (entry_->open() && !entry_->finished() && sitting_.time() > 2 && BoxIsUp() && !Guest::held()) {
                LogError("the app shows a result over a level that plays");
                break;
            }
        }
        Input::FeedFocusLost();  // some touches never lift the finger
        return quitting() || sitting_.results() == finger.expected;
    }
    // The second time by the game's own button, before the app's box has come, or else by the box.
    void WinTwice(const std::string& when) {
        const bool once = bool(finger_.seed), byGame = chance_() % 2;  // a seed holds for a first opening
        if (!Play(once || !byGame)) Tell(when);
        if (once) return;
        for (int attempt = 1; !quitting(); ++attempt) {  // chance may ask for another
            const bool anew = (byGame && attempt == 1 && BeginAgain("0 tap 0.91 0.94")) ||
                              BeginAgain(BoxIsUp() ? "0 tap Box/Buttons/Again" : "0 tap Panel/Pause\n+0.5 tap Box/Buttons/Again");
            if (!anew) return LogError("the level doesn't begin again");
            if (Play()) return;
            if (attempt == Attempts) return Tell("again and again");
        }
    }

    void GiveUp() {                                // where no result has come
        if (!entry_->finished()) entry_->Close();  // the scripts follow
    }

private:
    static constexpr double Soon = 0.3;
    static constexpr int Attempts = 4;

    void Tell(const std::string& when) const { LogError(Format("{} {} brings {}", win_.file, when, Value(sitting_.results()).text())); }

    bool BeginAgain(const std::string& touches) {
        tq::Finger hand(touches, "people"), none;
        for (const double began = Time::unscaledTime(); !hand.done(); sitting_.Frame(none)) hand.Move(Time::unscaledTime() - began);
        return sitting_.Again(*entry_);
    }
    static bool BoxIsUp() { return !tq::ObjectsCalled("Choice/Box").empty(); }

    Sitting& sitting_;
    const FirstWin& win_;
    std::mt19937& chance_;
    const Ref<tq::GameEntry> entry_ = tq::MiniGames::Entry(win_.game);
    tq::Finger finger_;
};

// All games in one process: a finger opens each in the menu, wins it and leaves; then again in another order. The menu's other
// places come in between. What ran before may change no result, and the second round may leave next to nothing in memory. At last, the
// app's button may hide none of theirs.
inline void PlayRounds(const std::filesystem::path& touches, int seed) {
    constexpr double LookAround = 3, MostMoreMiB = 20;
    constexpr size_t GamesBetween = 10;
    const std::vector<std::string> places = {"Gallery", "Battle", "World", "Tour", "Maze", "Account"};
    Sitting sitting(true);
    auto show = [](const std::string& tile) { Scripts().Get<LuaFunction>("ShowTile").Call({tile}); };
    auto goBack = [] { Scripts().Get<LuaFunction>("ClickBackBtn").Call({false}); };

    auto wins = FirstWins(touches);
    std::erase_if(wins, [built = tq::MiniGames::Names()](auto& win) { return !built.Contains(win.game); });
    if (wins.empty()) throw Error("no touches in " + touches.string() + " win a game that is built");
    std::mt19937 chance{uint32_t(seed)};
    double before = 0;
    for (int round = 1; round <= 2; ++round) {
        std::ranges::shuffle(wins, chance);
        std::string last = "the start";
        for (size_t i = 0; i < wins.size(); ++i) {
            const std::string& game = wins[i].game;
            const int errors = LoggedErrors();
            Player player(sitting, wins[i], chance);
            player.Open([&] { show(game); });
            player.WinTwice("after " + last);
            if (quitting()) return;
            if (LoggedErrors() != errors) std::printf("^ in %s, after %s\n", game.c_str(), last.c_str());
            Input::Reset();  // some touches never lift the finger
            player.GiveUp();
            for (int k = 0; k < 2; ++k) goBack();  // leaves the result; closes the sheet of levels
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
    for (auto& win : wins) Player(sitting, win, chance).FindHiddenButtons();
}
