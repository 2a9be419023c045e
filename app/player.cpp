// The player: puts the engine, the framework and the mini-games together and runs them in a window, or headless.
#include "app/rounds.h"
#include "app/terminal.h"
#include "app/watching.h"
#include "engine/core/engine.h"
#include "engine/device/app.h"
#include "engine/device/sound.h"
#include "engine/draw/assets/font.h"
#include "engine/draw/output/picture.h"
#include "framework/assets/AssetBundleManager.h"
#include "framework/assets/package/BundlePacker.h"
#include "framework/main/LuaManager.h"
#include "minigames/host/NativeHost.h"
#include <csignal>
#include <ctime>
#include <fstream>
#include <malloc.h>
#include <random>
#include <sys/mman.h>
#include <thread>
#include <unistd.h>

using namespace engine;
using namespace std::chrono_literals;

static constexpr const char* usage = R"(options:
  (none)                   the whole app, from its start-up to the menu of the mini-games
  --list                   the mini-games: name, entry class, levels in the content
  --game NAME --level N    opens that level at once; without a number the first one. Headless, no app stands around it
  --app                    headless too, the level is opened in the whole app
  --rounds DIR             the whole app plays every game that has touch files there, in random order, and then again; somebody
                           pauses, lays a second finger on the screen and begins levels anew meanwhile
  --headless               no window, sound device or graphics card needed; as fast as it can
  --seconds S              ends after S seconds of game time; without it a headless run ends when nothing more is to come
  --touches FILE           a recorded finger, with lines such as "0.5 tap 0.3 0.8": seconds since the level plays or the menu opens,
                           and parts of the screen from its lower left corner; see tests/touches/ and docs/writing-a-game.md
  --seed N                 the same run again, frame by frame
  --frames N               as on a slow phone, a mini-game runs so many frames for each picture: 2 for 30 pictures a second
  --picture FILE           the last frame, as .png or .jpg
  --film FILE              a dozen stills of the run on one sheet
  --sound FILE             what is heard, as .wav
  --cover Y                makes the game's cover from the last frame: the band around that height, from 0 to 1
  --watch NAME             each second, what has changed of these objects: place, place on the screen, turn, fields; may be repeated
  --every S                watches so often instead
  --size WIDTHxHEIGHT      the screen, 1080x1920 at first
  --content DIR            another content folder
  --storage DIR            a private storage that stays
  --packed DIR             without a storage, keeps the packed content there for the next start
  --verbose                all that the whole app logs, also the steps of its start-up and its analytics
The exit status is 1 when an error was logged or, without --seconds, the touches didn't bring what they expect, and 2 for wrong options.
)";

// Gives the heap large pages, and keeps them. Where a level begins, thousands of small ones would take longer than the objects that they
// hold, and for each frame that a renderer without a graphics card draws, longer than the drawing.
static void UseLargePages() {
    constexpr size_t Room = 128 << 20, LargePage = 2 << 20;
    mallopt(M_TOP_PAD, Room);
    mallopt(M_TRIM_THRESHOLD, 2 * Room);
    mallopt(M_MMAP_THRESHOLD, 32 << 20);
    void* volatile first = std::malloc(LargePage);  // makes the heap so large
    std::free(first);
    const size_t end = reinterpret_cast<size_t>(sbrk(0)) / LargePage * LargePage;
    madvise(reinterpret_cast<void*>(end - Room), Room, MADV_HUGEPAGE);  // refused, it only is as it was
}

// ---- options -------------------------------------------------------------------------------------------------------------------

struct WrongOption : std::runtime_error {
    using std::runtime_error::runtime_error;
};

template<class T> static T Number(const std::string& option, std::string_view text, T least, T most = std::numeric_limits<T>::max()) {
    auto v = Spelt<T>(text);
    if (!v || !(*v >= least && *v <= most)) throw WrongOption(Format("{} can't be {}", option, text));
    return *v;
}

static tq::Finger ReadTouches(const std::string& path) {
    std::ifstream file(path);
    if (!file || std::filesystem::is_directory(path)) throw WrongOption(path + " can't be read");
    try {
        return tq::Finger({std::istreambuf_iterator<char>(file), {}}, path);
    } catch (const Error& e) {
        throw WrongOption(e.what());
    }
}

struct Arguments {
    Options engine;
    std::filesystem::path content = "content", packed, rounds;
    std::optional<std::string> game, picture, film, sound;
    std::optional<int> level, seed;
    std::optional<double> seconds, cover;
    int frames = 1;  // for each picture
    watching::Watch watch;
    std::optional<tq::Finger> finger;
    bool help = false, list = false, app = false, verbose = false;

    Arguments(int count, char** words) {
        for (int i = 1; i < count; ++i) {
            const std::string name = words[i];
            auto value = [&]() -> std::string {
                if (++i == count) throw WrongOption(name + " needs a value");
                return words[i];
            };
            if (name == "--help") help = true;
            else if (name == "--list") list = true;
            else if (name == "--app") app = true;
            else if (name == "--rounds") rounds = value();
            else if (name == "--packed") packed = value();
            else if (name == "--verbose") verbose = true;
            else if (name == "--game") game = value();
            else if (name == "--level") level = Number(name, value(), 0);
            else if (name == "--headless") engine.headless = true;
            else if (name == "--seconds") seconds = Number(name, value(), 0.);
            else if (name == "--touches") finger = ReadTouches(value());
            else if (name == "--seed") seed = Number(name, value(), INT_MIN);
            else if (name == "--frames") frames = Number(name, value(), 1, 60);
            else if (name == "--picture") picture = value();
            else if (name == "--film") film = value();
            else if (name == "--sound") sound = value();
            else if (name == "--cover") cover = Number(name, value(), 0., 1.);
            else if (name == "--watch") watch.names.push_back(value());
            else if (name == "--every") watch.every = Number(name, value(), 0.);
            else if (name == "--size") ReadSize(value());
            else if (name == "--content") content = value();
            else if (name == "--storage") engine.storage = value();
            else throw WrongOption(Format("there is no option {}; --help tells them", name));
        }
        if (help) return;
        if (!std::filesystem::is_directory(content)) throw WrongOption(content.string() + " is no folder");
        if (game && !std::filesystem::exists(content / "games" / (*game + ".json")))
            throw WrongOption(Format("no mini-game is called {}; --list tells them", *game));
        if (level && !game) throw WrongOption("--level needs --game");
        if (cover && !game) throw WrongOption("--cover needs --game");
        if (!rounds.empty() && (game || !std::filesystem::is_directory(rounds)))
            throw WrongOption("--rounds needs a folder, and no --game");
        app = !list && (app || !game || !engine.headless);
        if (!engine.storage.empty()) packed.clear();  // what a storage has fetched goes with its own package
        if (finger && !seed) seed = finger->seed;

        // Only somebody who plays by hand gets the wall clock, and another game each time.
        if (engine.headless || seed || finger) engine.frameSeconds = frames / 60.;
        engine.seed = seed.value_or(engine.frameSeconds > 0 ? 1 : int(std::random_device()()));
    }

    void ReadSize(std::string_view text) {
        size_t x = text.find('x');
        if (x == text.npos) throw WrongOption(Format("--size can't be {}", text));
        engine.width = Number("the width", text.substr(0, x), 16, 8192);
        engine.height = Number("the height", text.substr(x + 1), 16, 8192);
    }

    // Nobody can close a headless run, so it ends when nothing more is to come.
    bool Ends(double time, bool nothingToCome) const { return seconds ? time >= *seconds - 1e-4 : engine.headless && nothingToCome; }
};

// What the options want to see of a run.
class Onlooker {
public:
    explicit Onlooker(const Arguments& a) : a(a), watch(a.watch), film(a.seconds.value_or(a.finger ? a.finger->end() + 3 : 10)) {
        if (a.sound) Audio::Record(*a.sound);
    }

    void Look(double time) {
        watch.Look(time);
        if (a.film) film.Look(time);
    }
    void Keep(double time) {
        if (a.film) film.Save(*a.film, time);
        if (a.cover) watching::SaveCover(a.content / tq::MiniGames::Info(*a.game).cover, *a.cover);
        if (a.picture) SavePicture(*a.picture);
    }

private:
    const Arguments& a;
    watching::Watch watch;
    watching::Film film;
};

// Tells how a level has ended, and whether that is what the touches expect.
static void TellResult(const Arguments& a, const List<std::string>& results, double resultTime, double time) {
    if (results.empty()) LogInfo(Format("no result after {:.1f} s", time));
    else LogInfo(Format("result after {:.2f} s of {:.1f} s", resultTime, time));
    if (!a.engine.headless || a.seconds || !a.finger) return;
    if (auto& expected = a.finger->expected; !expected.empty() && results != expected)
        LogError(Format("the touches expect {}, not {}", Value(expected).text(), Value(results).text()));
}

// ---- mini-games without the main game around them ------------------------------------------------------------------------------

static void PrintGames() {
    for (auto& game : tq::MiniGames::All()) {
        std::string levels;
        for (int level : game.levels) levels += Format(" {}", level);
        if (game.present()) std::printf("%s %s%s\n", game.name.c_str(), game.entry.c_str(), levels.c_str());
    }
}

static int ChosenLevel(const Arguments& a) {
    const auto levels = tq::MiniGames::Levels(*a.game);
    const int level = a.level.value_or(levels[0]);
    if (!levels.Contains(level)) throw WrongOption(Format("the content has no level {} of {}; --list tells them", level, *a.game));
    return level;
}

// The processor's time that a level takes. Its first second doesn't count among the frames: there it still builds itself.
class Effort {
public:
    void FrameDone(double time) {
        const double frame = Now() - done_;
        if (time > 1 && frame > longest_) {
            longest_ = frame;
            longestAt_ = time;
        }
        done_ += frame;
    }
    std::string text(double time) const {
        return Format("played {:.2f} s in {:.4f} s of the processor, the longest frame in {:.2f} ms at {:.2f} s", time, done_ - began_,
                      longest_ * 1000, longestAt_);
    }

private:
    static double Now() { return double(std::clock()) / CLOCKS_PER_SEC; }

    const double began_ = Now();  // the start would outweigh a short level
    double done_ = began_, longest_ = 0, longestAt_ = 0;
};

static void PlayLevel(const Arguments& a) {
    const int level = ChosenLevel(a);
    tq::StandInForMainGame();
    tq::NativeHost host(*a.game, level);
    if (a.finger) host.finger = *a.finger;
    Onlooker onlooker(a);
    Effort effort;
    while (!quitting() && !a.Ends(host.time(), host.over())) {
        if (host.entry->State() == tq::GAME_STATE::LOADING && LoggedErrors()) return;  // nothing will come any more
        host.Frame();
        effort.FrameDone(host.time());
        onlooker.Look(host.time());
    }
    LogInfo(effort.text(host.time()));
    onlooker.Keep(host.time());
    TellResult(a, host.results, host.resultTime, host.time());
}

// ---- the whole app -------------------------------------------------------------------------------------------------------------

// As on a phone: the content is packed and installed, the start-up scene brings it up to date, the main scene runs its scripts.
static void PlayApp(const Arguments& a) {
    using namespace Dravo;
    if (!a.engine.headless && !ShowPictures(Pictures::Window))
        throw Error("--headless plays without one, and --picture FILE shows how it ends");
    const auto own = StartedWith().storage / "installed";
    auto installed = a.packed.empty() ? own : std::filesystem::absolute(a.packed);
    auto inUse = Base::PackChangedContent({.content = a.content, .out = installed});
    if (!inUse) inUse = Base::PackChangedContent({.content = a.content, .out = installed = own});  // a player still needs the old
    if (!inUse) throw Error(own.string() + " is in use, or can't be written");
    App::packagePath((installed / "package").string());
    App::dataPath(App::packagePath());
    App::persistentPath(StartedWith().storage.string());
    AddAssetSource(FolderSource(installed / "package"));
    const int level = a.game ? ChosenLevel(a) : 0;
    LoadScene("0");

    auto scriptsRun = [] { return Script::LuaManager::Instance && Script::LuaManager::Instance->UpdateFunc; };
    const double longestStart = a.engine.headless || a.seconds ? 30 : Infinity;
    while (!quitting() && !scriptsRun() && Time::unscaledTime() < longestStart) {
        Frame();
        // For the threads that read files; what a host sends to a storage that stays takes its time.
        if (Time::driven() > 0) std::this_thread::sleep_for(a.engine.storage.empty() ? 1ms : 16ms);
    }
    if (!scriptsRun() && !quitting() && !LoggedErrors()) LogError("the app didn't get beyond its start-up");
    if (!a.engine.headless && !Audio::OpenDevice()) LogWarning("there is no sound device: nothing will be heard");
    // A driven run goes on from the same moment each time, however long other threads have taken.
    constexpr double Started = 30;
    if (Time::driven() > 0 && Time::playTime() < Started) {
        FrameOf(Started - Time::playTime());
        WaitForBundles();
    }

    Sitting sitting;
    if (!a.rounds.empty() && scriptsRun()) return PlayRounds(a.rounds, a.engine.seed);
    if (a.game && scriptsRun())
        sitting.Open(*a.game, a.engine.seed, [&] { Scripts().Get<LuaFunction>("OpenLevel").Call({*a.game, level}); });
    auto finger = a.finger.value_or(tq::Finger());
    Onlooker onlooker(a);
    while (!quitting() && scriptsRun() && !a.Ends(sitting.time(), sitting.Over(finger))) {
        sitting.Frame(finger);
        onlooker.Look(sitting.time());
    }
    onlooker.Keep(sitting.time());
    if (a.game && a.engine.headless) TellResult(a, sitting.results(), sitting.resultTime(), sitting.time());
}

static void Run(const Arguments& a) {
    if (!a.app) AddAssetSource(FolderSource(a.content));  // the app reads nothing but its package
    Start(a.engine);
    Time::Drive(a.engine.frameSeconds, a.frames);
    if (a.list) return PrintGames();
    for (char32_t letter : {U'A', U'←', U'第'}) Font::Default()->HasCharacter(letter);  // opens a font for each, which would hold up a game
    if (a.app) PlayApp(a);
    else PlayLevel(a);
}

int main(int count, char** words) {
    UseLargePages();
    // The first Ctrl-C ends the run in order, one that comes a second later at once. So does a terminal that is closed. Some send two
    // signals in one moment.
    for (int signal : {SIGINT, SIGTERM, SIGHUP})
        std::signal(signal, [](int number) {
            using Clock = std::chrono::steady_clock;
            static std::atomic<Clock::time_point> first;
            Clock::time_point before;
            if (const auto now = Clock::now(); first.compare_exchange_strong(before, now)) Quit();
            else if (now - before > 1s) {
                std::signal(number, SIG_DFL);
                std::raise(number);
            }
        });
    std::signal(SIGPIPE, [](int) { Quit(); });  // whoever read the output has enough
    bool wrongOption = false;
    std::optional<QuietTerminal> quiet;  // until the app has ended
    try {
        const Arguments a(count, words);
        if (a.app && !a.verbose) quiet.emplace(!a.rounds.empty());
        if (a.help) std::fputs(usage, stdout);
        else Run(a);
    } catch (const WrongOption& e) {
        std::fprintf(stderr, "%s\n", e.what());
        wrongOption = true;
    } catch (const std::exception& e) {
        LogError(e.what());
    }
    Stop();
    return wrongOption ? 2 : LoggedErrors() ? 1 : 0;
}
