// The player: puts the engine, the framework and the mini-games together and runs them in a window, or headless.
#include "engine/core/engine.h"
#include "engine/draw/picture.h"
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
#include <thread>

using namespace engine;

static constexpr const char* usage = R"(options:
  (none)                   the whole app, from its start-up to the menu of the mini-games
  --list                   the mini-games: name, entry class, levels in the content
  --game NAME --level N    opens that level at once
  --headless               no window, sound device or graphics card needed; as fast as it can
  --seconds S              ends after S seconds of game time
  --touches FILE           lines "time x y down", "move" or "up": seconds since the level plays or the menu opens, parts of the screen
  --seed N                 the same run again, frame by frame
  --picture FILE.png       the last frame
  --size WIDTHxHEIGHT      the screen, 1080x1920 at first
  --content DIR            another content folder
  --storage DIR            another private storage
)";

struct WrongOption : std::runtime_error { using std::runtime_error::runtime_error; };

struct Arguments {
    std::string game, touches, picture;
    std::filesystem::path content = "content";
    Options engine;
    int level = 1;
    double seconds = 0;
    bool list = false, seeded = false;

    Arguments(int count, char** words) {
        for (int i = 1; i < count; ++i) {
            std::string name = words[i];
            auto text = [&]() -> std::string {
                if (i + 1 >= count) throw WrongOption(name + " needs a value");
                return words[++i];
            };
            auto number = [&](auto least) {
                auto v = least;
                std::string t = text();
                auto end = std::from_chars(t.data(), t.data() + t.size(), v);
                if (end.ec != std::errc() || *end.ptr || v < least) throw WrongOption(Format("{} can't be {}", name, t));
                return v;
            };
            if (name == "--help") std::printf("%s", usage), std::exit(0);
            else if (name == "--list") list = true;
            else if (name == "--game") game = text();
            else if (name == "--level") level = number(0);
            else if (name == "--headless") engine.headless = true;
            else if (name == "--seconds") seconds = number(0.);
            else if (name == "--touches") touches = text();
            else if (name == "--seed") engine.seed = number(INT_MIN), seeded = true;
            else if (name == "--picture") picture = text();
            else if (name == "--size") {
                std::string t = text();
                if (std::sscanf(t.c_str(), "%dx%d", &engine.width, &engine.height) != 2 || engine.width < 16 || engine.height < 16 || engine.width > 8192 || engine.height > 8192)
                    throw WrongOption(Format("{} can't be {}", name, t));
            } else if (name == "--content") content = text();
            else if (name == "--storage") engine.storage = text();
            else throw WrongOption(Format("there is no option {}", name));
        }
        if (!std::filesystem::is_directory(content)) throw WrongOption(Format("{} is no folder", content.string()));
        if (engine.headless || seeded) engine.frameSeconds = 1 / 60.;          // else the wall clock would decide
    }
};

static void PrintGames() {
    for (auto& [name, c] : tq::Games()) {
        std::string levels;
        for (int l : tq::LevelsOf(*tq::EntryOf(name))) levels += " " + std::to_string(l);
        std::printf("%s %s%s\n", name.c_str(), c->name, levels.c_str());
    }
}

static std::optional<tq::Finger> FingerOf(const Arguments& a) {
    if (a.touches.empty()) return {};
    std::ifstream file(a.touches);
    if (!file) throw WrongOption(a.touches + " can't be read");
    return tq::Finger({std::istreambuf_iterator<char>(file), {}}, a.touches);
}

static void Show(const Arguments& a) {
    if (!a.engine.headless && !ShowPictures(Pictures::Window)) throw Error("there is no display; --headless needs none");
}
static void Keep(const Arguments& a) {
    if (!a.picture.empty() && !SavePicture(a.picture)) LogError(a.picture + " can't be written");
}

// One level, without the main game around it.
static void PlayLevel(const Arguments& a) {
    if (!tq::Games().contains(a.game)) throw WrongOption("no mini-game is called " + a.game);
    auto finger = FingerOf(a);
    Show(a);
    KeepAcrossScenes(CreateObject("EventSystem")->AddComponent<EventSystem>()->object);
    tq::NativeHost host(a.game, a.level);
    if (finger) host.finger = *finger;
    while (!quitting() && !(a.seconds > 0 && Time::gameTime() >= a.seconds - 1e-4)) host.Frame();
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

// As on a phone: the content is packed and installed, the start-up scene brings it up to date, the main scene runs its scripts.
static void PlayApp(const Arguments& a) {
    using namespace Dravo;
    auto finger = FingerOf(a);
    Show(a);
    const auto installed = StartedWith().storage / "installed";
    Base::PackContent({.content = a.content, .out = installed});
    App::packagePath((installed / "package").string());
    App::persistentPath(StartedWith().storage.string());
    AddAssetSource(FolderSource(installed / "package"));
    Zenqa::ZenqaSDK::Instance = std::make_shared<DeskSDK>();
    LoadScene("0");

    constexpr double LongestStart = 30;
    double began = -1;                                         // when the scripts took over: from then on seconds count
    while (!quitting() && !(a.seconds > 0 && Time::unscaledTime() >= (began < 0 ? LongestStart : began) + a.seconds - 1e-4)) {
        auto scripts = Script::LuaManager::Instance;
        if (began < 0 && scripts && scripts->UpdateFunc) began = Time::unscaledTime();
        if (finger && began >= 0) finger->Move(Time::unscaledTime() - began);
        Frame();
        // Files are read on other threads, which a driven clock would leave behind.
        if (Time::driven() > 0 && (began < 0 || !Base::AssetBundleManager::IsIdle())) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    if (began < 0 && !LoggedErrors()) LogError("the app didn't get beyond its start-up");
    Keep(a);
}

int main(int count, char** words) {
    try {
        Arguments a(count, words);
        Screen::SetResolution(a.engine.width, a.engine.height);
        const bool app = a.game.empty() && !a.list;            // which reads nothing but its package
        if (!app) AddAssetSource(FolderSource(a.content));
        Start(a.engine);
        if (!app) tq::RunHostScripts();
        if (app) PlayApp(a);
        else if (a.list) PrintGames();
        else PlayLevel(a);
        Stop();
    } catch (const WrongOption& e) {
        std::fprintf(stderr, "%s\n%s", e.what(), usage);
        return 2;
    } catch (const std::exception& e) {
        LogError(e.what());
    }
    return LoggedErrors() ? 1 : 0;
}
