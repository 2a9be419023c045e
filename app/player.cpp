// The player: puts the engine, the framework and the mini-games together and runs them in a window, or headless.
#include "engine/core/engine.h"
#include "engine/draw/picture.h"
#include "engine/draw/screen.h"
#include "engine/ui/pointer.h"
#include "minigames/host/HostScripts.h"
#include "minigames/host/NativeHost.h"
#include <charconv>
#include <fstream>

using namespace engine;

static constexpr const char* usage = R"(options:
  (none)                   the menu
  --list                   the mini-games: name, entry class, levels in the content
  --game NAME --level N    opens that level at once
  --headless               no window, sound device or graphics card needed; as fast as it can
  --seconds S              ends after S seconds of game time
  --touches FILE           lines "time x y down", "move" or "up": seconds since the level plays, parts of the screen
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

static void Play(const Arguments& a) {
    if (!tq::Games().contains(a.game)) throw WrongOption("no mini-game is called " + a.game);
    std::ifstream touches(a.touches);
    if (!a.touches.empty() && !touches) throw WrongOption(a.touches + " can't be read");
    if (!a.engine.headless && !ShowPictures(Pictures::Window)) throw Error("there is no display; --headless needs none");
    tq::NativeHost host(a.game, a.level);
    if (touches) host.Touches({std::istreambuf_iterator<char>(touches), {}}, a.touches);
    while (!quitting() && !(a.seconds > 0 && Time::gameTime() >= a.seconds - 1e-4)) host.Frame();
    if (!a.picture.empty() && !SavePicture(a.picture)) LogError(a.picture + " can't be written");
}

int main(int count, char** words) {
    try {
        Arguments a(count, words);
        Screen::SetResolution(a.engine.width, a.engine.height);
        AddAssetSource(FolderSource(a.content));
        Start(a.engine);
        KeepAcrossScenes(CreateObject("EventSystem")->AddComponent<EventSystem>()->object);
        tq::RunHostScripts();
        if (a.list) PrintGames();
        else Play(a);
        Stop();
    } catch (const WrongOption& e) {
        std::fprintf(stderr, "%s\n%s", e.what(), usage);
        return 2;
    } catch (const std::exception& e) {
        LogError(e.what());
    }
    return LoggedErrors() ? 1 : 0;
}
