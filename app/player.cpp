// The player: puts the engine, the framework and the mini-games together and runs them in a window, or headless.
#include "app/terminal.h"
#include "engine/core/engine.h"
#include "engine/draw/output/picture.h"
#include "engine/draw/screen.h"
#include "engine/device/app.h"
#include "engine/ui/pointer.h"
#include "framework/assets/AssetBundleManager.h"
#include "framework/assets/package/BundlePacker.h"
#include "framework/core/LuaManager.h"
#include "framework/platform/ZenqaSDK.h"
#include "minigames/host/HostScripts.h"
#include "minigames/host/NativeHost.h"
#include <charconv>
#include <fstream>
#include <random>
#include <thread>

using namespace engine;
using namespace std::chrono_literals;

static constexpr const char* usage = R"(options:
  (none)                   the whole app, from its start-up to the menu of the mini-games
  --list                   the mini-games: name, entry class, levels in the content
  --game NAME --level N    opens that level at once
  --headless               no window, sound device or graphics card needed; as fast as it can
  --seconds S              ends after S seconds of game time; without it a headless run ends when nothing more is to come
  --touches FILE           lines "time x y down", "move" or "up": seconds since the level plays or the menu opens, and parts of
                           the screen from its lower left corner; tests/touches/ has some
  --seed N                 the same run again, frame by frame
  --picture FILE.png       the last frame
  --size WIDTHxHEIGHT      the screen, 1080x1920 at first
  --content DIR            another content folder
  --storage DIR            a private storage that stays
  --verbose                all that the whole app logs, also the steps of its start-up and its analytics
The exit status is 1 when an error was logged, and 2 for wrong options.
)";

// ---- options -------------------------------------------------------------------------------------------------------------------

struct WrongOption : std::runtime_error {
    using std::runtime_error::runtime_error;
};

template<class T> static T Number(const std::string& option, std::string_view text, T least, T most = std::numeric_limits<T>::max()) {
    T v{};
    auto [end, error] = std::from_chars(text.begin(), text.end(), v);
    if (error != std::errc() || end != text.end() || !(v >= least && v <= most)) throw WrongOption(Format("{} can't be {}", option, text));
    return v;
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
    std::filesystem::path content = "content";
    std::optional<std::string> game, picture;
    std::optional<int> level, seed;
    std::optional<double> seconds;
    std::optional<tq::Finger> finger;
    bool help = false, list = false, verbose = false;

    Arguments(int count, char** words) {
        for (int i = 1; i < count; ++i) {
            const std::string name = words[i];
            auto value = [&]() -> std::string {
                if (++i == count) throw WrongOption(name + " needs a value");
                return words[i];
            };
            if (name == "--help") help = true;
            else if (name == "--list") list = true;
            else if (name == "--verbose") verbose = true;
            else if (name == "--game") game = value();
            else if (name == "--level") level = Number(name, value(), 0);
            else if (name == "--headless") engine.headless = true;
            else if (name == "--seconds") seconds = Number(name, value(), 0.);
            else if (name == "--touches") finger = ReadTouches(value());
            else if (name == "--seed") seed = Number(name, value(), INT_MIN);
            else if (name == "--picture") picture = value();
            else if (name == "--size") ReadSize(value());
            else if (name == "--content") content = value();
            else if (name == "--storage") engine.storage = value();
            else throw WrongOption(Format("there is no option {}; --help tells them", name));
        }
        if (help) return;
        if (!std::filesystem::is_directory(content)) throw WrongOption(content.string() + " is no folder");
        if (level && !game) throw WrongOption("--level needs --game");
        if (game && !tq::Games().contains(*game)) throw WrongOption(Format("no mini-game is called {}; --list tells them", *game));

        // Only somebody who plays by hand gets the wall clock, and another game each time.
        if (engine.headless || seed || finger) engine.frameSeconds = 1 / 60.;
        engine.seed = seed.value_or(engine.frameSeconds > 0 ? 1 : int(std::random_device()()));
    }

    void ReadSize(std::string_view text) {
        size_t x = text.find('x');
        if (x == text.npos) throw WrongOption(Format("--size can't be {}", text));
        engine.width = Number("the width", text.substr(0, x), 16, 8192);
        engine.height = Number("the height", text.substr(x + 1), 16, 8192);
    }

    // When the run ends. Nobody can close a headless one, so it goes on only for a while after the last touch.
    double End(double afterLastTouch) const {
        if (seconds) return *seconds - 1e-4;
        return engine.headless ? (finger ? finger->end() : 0) + afterLastTouch : Infinity;
    }
};

static void Show(const Arguments& a) {
    if (!a.engine.headless && !ShowPictures(Pictures::Window)) throw Error("there is no display; --headless needs none");
}
static void Keep(const Arguments& a) {
    if (a.picture && !SavePicture(*a.picture)) LogError(*a.picture + " can't be written");
}

// ---- mini-games without the main game around them ------------------------------------------------------------------------------

static void PrintGames() {
    for (auto& [name, entry] : tq::Games()) {
        std::string levels;
        for (int level : tq::LevelsOf(*tq::EntryOf(name))) levels += Format(" {}", level);
        std::printf("%s %s%s\n", name.c_str(), entry->name, levels.c_str());
    }
}

static void PlayLevel(const Arguments& a) {
    const int level = a.level.value_or(1);
    if (!std::ranges::count(tq::LevelsOf(*tq::EntryOf(*a.game)), level))
        throw WrongOption(Format("the content has no level {} of {}; --list tells them", level, *a.game));
    Show(a);
    KeepAcrossScenes(CreateObject("EventSystem")->AddComponent<EventSystem>()->object);
    tq::RunHostScripts();
    tq::NativeHost host(*a.game, level);
    if (host.entry->State() == tq::GAME_STATE::LOADING && LoggedErrors()) return;  // nothing will come any more
    if (a.finger) host.finger = *a.finger;

    constexpr double LongestWait = 60, Afterglow = 1;  // for a result, and after it
    double end = a.End(LongestWait);
    while (!quitting() && Time::unscaledTime() < end) {
        host.Frame();
        if (!host.messages.empty()) end = std::min(end, std::max(a.End(Afterglow), Time::unscaledTime() + Afterglow));
    }
    Keep(a);
}

// ---- the whole app -------------------------------------------------------------------------------------------------------------

// A desk has no platform SDK: whoever asks hears so at once.
struct DeskSDK : Zenqa::IZenqaSDK {
    bool GetIsAgreePri() override { return true; }
    void GetExtParams(Callback<void(std::string)> callback) override { callback("not support"); }
    void StartEvent(const std::string&, const std::string&) override {}
    void TrackEvent(const std::string&, const std::string&) override {}
    void SetSuperProperties(const std::string&) override {}
    void TrackUpdateBegin() override {}
    void TrackUpdateEnd() override {}
    void TrackUpdateError(const std::string&) override {}
    void OpenURLWithBrowser(const std::string& url) override { App::OpenAddress(url); }
    std::string GetUUID() override { return Device::id(); }
    std::string GetImeiMD5() override { return ""; }
    std::string GetRadid() override { return ""; }
    std::string GetRsid() override { return ""; }
};

// Bundles are read on other threads. A driven clock all but stands meanwhile, so that a touch finds the same on any machine.
static void WaitForBundles() {
    const double frameSeconds = Time::driven();
    if (frameSeconds <= 0) return;
    Time::Drive(1e-6);
    for (int i = 0; i < 5000 && !quitting() && !Dravo::Base::AssetBundleManager::IsIdle(); ++i) {
        std::this_thread::sleep_for(1ms);
        Frame();
    }
    Time::Drive(frameSeconds);
}

// As on a phone: the content is packed and installed, the start-up scene brings it up to date, the main scene runs its scripts.
static void PlayApp(const Arguments& a) {
    using namespace Dravo;
    const auto quiet = a.verbose ? nullptr : std::make_unique<QuietTerminal>();
    Show(a);
    const auto installed = StartedWith().storage / "installed";
    Base::PackContent({.content = a.content, .out = installed});
    App::packagePath((installed / "package").string());
    App::persistentPath(StartedWith().storage.string());
    AddAssetSource(FolderSource(installed / "package"));
    Zenqa::ZenqaSDK::Instance = std::make_shared<DeskSDK>();
    LoadScene("0");

    auto scriptsRun = [] { return Script::LuaManager::Instance && Script::LuaManager::Instance->UpdateFunc; };
    const double longestStart = a.engine.headless || a.seconds ? 30 : Infinity;
    while (!quitting() && !scriptsRun() && Time::unscaledTime() < longestStart) {
        Frame();
        if (Time::driven() > 0) std::this_thread::sleep_for(1ms);  // for the threads that read files
    }
    if (!scriptsRun() && !quitting() && !LoggedErrors()) LogError("the app didn't get beyond its start-up");

    constexpr double Afterglow = 3;
    auto finger = a.finger.value_or(tq::Finger());
    const double began = Time::unscaledTime();
    while (!quitting() && scriptsRun() && Time::unscaledTime() - began < a.End(Afterglow)) {
        finger.Move(Time::unscaledTime() - began);
        Frame();
        WaitForBundles();
    }
    Keep(a);
}

static void Run(const Arguments& a) {
    const bool app = !a.game && !a.list;  // which reads nothing but its package
    if (!app) AddAssetSource(FolderSource(a.content));
    Screen::SetResolution(a.engine.width, a.engine.height);
    Start(a.engine);
    if (app) PlayApp(a);
    else if (a.list) PrintGames();
    else PlayLevel(a);
}

int main(int count, char** words) {
    bool wrongOption = false;
    try {
        const Arguments a(count, words);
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
