// The player: puts the engine, the framework and the mini-games together and runs them in a window, or headless.
#include "engine/core/engine.h"
#include "engine/draw/picture.h"
#include "engine/draw/screen.h"
#include "engine/ui/input.h"
#include "minigames/host/GameEntry.h"
#include "minigames/host/HostScripts.h"
#include <charconv>
#include <fstream>
#include <set>
#include <sstream>

using namespace engine;
using tq::GameEntry;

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
            if (name == "--list") list = true;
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

// ---- the mini-games ------------------------------------------------------------------------------------------------------------

// A game goes by the namespace of its entry class.
static std::map<std::string, Class*> Games() {
    std::map<std::string, Class*> games;
    for (auto* c : AllClasses())
        if (c->make && c->Ready().Is(classOf<GameEntry>) && c != &classOf<GameEntry>) {
            std::string name = c->name;
            games[name.substr(0, name.find('.'))] = c;
        }
    return games;
}

static std::vector<int> Levels(const GameEntry& entry) {
    static const auto files = FindFiles();
    static const std::set<std::string> all(files.begin(), files.end());
    std::vector<int> levels;
    for (int i = 0; i < 1000; ++i) {
        auto path = entry.LevelPath(i);
        if (path.empty() || entry.LevelPath(i + 1) == path) break;             // one template for all levels
        if (all.contains(path)) levels.push_back(i);
    }
    return levels;
}

static void PrintGames() {
    for (auto& [name, c] : Games()) {
        std::string levels;
        auto entry = As<GameEntry>(tq::SingletonOf(*c));
        for (int l : Levels(*entry)) levels += " " + std::to_string(l);
        std::printf("%s %s%s\n", name.c_str(), c->name, levels.c_str());
    }
}

// A finger from a file.
class Finger {
public:
    explicit Finger(const std::string& file) {
        std::ifstream in(file);
        if (!in) throw WrongOption(file + " can't be read");
        std::string line;
        for (int n = 1; std::getline(in, line); ++n) {
            std::istringstream words(line);
            std::string what, rest;
            Event e;
            if (line.find_first_not_of(" \t\r") == line.npos || line[0] == '#') continue;
            if (!(words >> e.time >> e.place.x >> e.place.y >> what) || words >> rest || (what != "down" && what != "move" && what != "up"))
                throw WrongOption(Format("{}:{}: \"time x y down\", \"move\" or \"up\" is expected", file, n));
            e.phase = what == "down" ? TouchPhase::Began : what == "move" ? TouchPhase::Moved : TouchPhase::Ended;
            events_.push_back(e);
        }
    }
    void Move(double time) {
        for (; next_ < events_.size() && events_[next_].time <= time + 1e-6; ++next_) {
            auto& e = events_[next_];
            Input::FeedTouch(0, e.phase, {e.place.x * float(Screen::width), e.place.y * float(Screen::height)});
        }
    }

private:
    struct Event { double time = 0; Vector2 place; TouchPhase phase{}; };
    std::vector<Event> events_;
    size_t next_ = 0;
};

static Ref<GameEntry> OpenLevel(const std::string& name, int level) {
    auto games = Games();
    auto found = games.find(name);
    if (found == games.end()) throw WrongOption("no mini-game is called " + name);
    auto entry = As<GameEntry>(tq::SingletonOf(*found->second));
    auto store = std::make_shared<std::map<std::string, std::string>>();
    entry->SetupNetAPI([store](std::string key, std::string value, Callback<void(std::string)> reply) { (*store)[key] = value, reply.Try("0"); },
                       [store](std::string key, Callback<void(std::string)> reply) { reply.Try((*store)[key]); });
    entry->Open(level, [](std::string path, Callback<void(Ref<Object>)> reply) { reply.Try(LoadAsset(path, classOf<Object>)); },
                [](std::string message, Value values) { LogInfo(values ? message + " " + values.text() : message); });
    return entry;
}

static void Play(const Arguments& a) {
    std::optional<Finger> finger;
    if (!a.touches.empty()) finger.emplace(a.touches);
    if (!a.engine.headless || !a.picture.empty())
        if (!ShowPictures(a.engine.headless ? Pictures::OffScreen : Pictures::Window)) throw Error("nothing can be drawn here");
    auto entry = OpenLevel(a.game, a.level);
    double began = -1;
    while (!quitting() && !(a.seconds > 0 && Time::gameTime() >= a.seconds - 1e-4)) {
        if (began < 0 && entry->State() == tq::GAME_STATE::PLAYING) began = Time::unscaledTime();
        if (finger && began >= 0) finger->Move(Time::unscaledTime() - began);
        Frame();
    }
    if (!a.picture.empty() && !SavePicture(a.picture)) LogError(a.picture + " can't be written");
    entry->Close();
}

int main(int count, char** words) {
    try {
        Arguments a(count, words);
        Screen::SetResolution(a.engine.width, a.engine.height);
        AddAssetSource(FolderSource(a.content));
        Start(a.engine);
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
