#include "minigames/host/NativeHost.h"
#include "engine/draw/screen.h"
#include "framework/assets/AssetBundleManager.h"
#include "minigames/host/base/LuaBase.h"
#include <set>
#include <sstream>

DESCRIBE(tq::MiniGames) { METHODS(Names, Entry, Levels) }

namespace tq {

std::map<std::string, Class*> Games() {
    std::map<std::string, Class*> games;
    for (auto* c : AllClasses()) {
        std::string name = c->name;
        size_t dot = name.rfind('.');
        bool base = c == &classOf<GameEntry> || c == &classOf<MiniGameBase::LuaGame>;
        if (c->make && dot != name.npos && !base && c->Is(classOf<GameEntry>)) games[name.substr(0, dot)] = c;
    }
    return games;
}

Ref<GameEntry> EntryOf(const std::string& game) {
    auto games = Games();
    auto found = games.find(game);
    if (found == games.end()) throw Error("no mini-game is called " + game);
    auto& one = SingletonOf(*found->second);
    return Ref<GameEntry>(static_cast<GameEntry*>(one.object()));
}

std::vector<int> LevelsOf(GameEntry& entry) {
    auto files = FindFiles();
    std::set<std::string> all(files.begin(), files.end());
    if (auto bundles = Dravo::Base::AssetBundleManager::hashRemote())
        for (auto& name : bundles->GetNames()) all.insert(name);
    std::vector<int> levels;
    for (int i = 0; i < 1000; ++i)
        if (all.contains(entry.LevelPath(i))) levels.push_back(i);
    return levels;
}

List<std::string> MiniGames::Names() {
    List<std::string> names;
    for (auto& [name, c] : Games()) names.Add(name);
    return names;
}
List<int> MiniGames::Levels(const std::string& game) {
    auto levels = LevelsOf(*EntryOf(game));
    return {levels.begin(), levels.end()};
}

// ---- a finger ------------------------------------------------------------------------------------------------------------------

Finger::Finger(const std::string& text, const std::string& file) {
    std::istringstream lines(text);
    std::string line;
    for (int n = 1; std::getline(lines, line); ++n) {
        if (line.find_first_not_of(" \t\r") == line.npos || line[0] == '#') continue;
        std::istringstream words(line);
        std::string what, rest;
        Touch t{};
        if (!(words >> t.time >> t.place.x >> t.place.y >> what) || words >> rest || (what != "down" && what != "move" && what != "up"))
            throw Error(Format("{}:{}: \"time x y down\", \"move\" or \"up\" is expected", file, n));
        t.phase = what == "down" ? TouchPhase::Began : what == "move" ? TouchPhase::Moved : TouchPhase::Ended;
        touches_.push_back(t);
    }
}

void Finger::Move(double time) {
    for (; next_ < touches_.size() && touches_[next_].time <= time + 1e-4; ++next_) {
        auto& t = touches_[next_];
        Input::FeedTouch(0, t.phase, {t.place.x * float(Screen::width), t.place.y * float(Screen::height)});
    }
}

// ---- a level -------------------------------------------------------------------------------------------------------------------

NativeHost::NativeHost(const std::string& game, int level) : entry(EntryOf(game)) {
    auto store = std::make_shared<std::map<std::string, std::string>>();
    auto set = [store](std::string key, std::string value, Callback<void(std::string)> reply) {
        (*store)[key] = value;
        reply.Try("0");
    };
    auto get = [store](std::string key, Callback<void(std::string)> reply) { reply.Try((*store)[key]); };
    auto load = [](std::string path, Callback<void(Ref<Object>)> reply) { reply.Try(LoadAsset(path, classOf<Object>)); };
    auto hear = [this](std::string message, Value values) {
        messages.push_back(values ? message + " " + values.text() : message);
        LogInfo(messages.Last());
    };
    entry->SetupNetAPI(set, get);
    entry->Open(level, load, hear);
}

void NativeHost::Frame() {
    if (began_ < 0 && entry && entry->State() == GAME_STATE::PLAYING) began_ = Time::unscaledTime();
    if (began_ >= 0) finger.Move(Time::unscaledTime() - began_);
    engine::Frame();
}

}
