#include "minigames/host/Games.h"
#include "engine/data/record.h"
#include "engine/draw/output/picture.h"
#include "engine/ui/input.h"

DESCRIBE(tq::GameInfo) { FIELDS(name, entry, group, source, about, cover, levels) }
DESCRIBE(tq::MiniGames) { METHODS(Names, Info, Levels, Entry, Prepare, Hold, LevelIsSeen, Text) }

namespace tq {

// ---- the games' files ------------------------------------------------------------------------------------------------------------

static JsonReading ReadingOf(const std::string& game) { return {.file = "games/" + game + ".json", .strict = true}; }

static Json FileOf(const std::string& game) {
    const std::string path = ReadingOf(game).file;
    auto text = ReadFile(path);
    if (!text) throw Error("no mini-game is called " + game);
    return Json::Parse(*text, path);
}

bool GameInfo::present() const {
    auto* c = FindClass(entry);
    return c && c->make && c->Is(classOf<GameEntry>);
}

GameInfo MiniGames::Info(const std::string& game) {
    const Json file = FileOf(game);
    const auto reading = ReadingOf(game);
    GameInfo info{.name = game};
    for (auto& [key, value] : file.members())
        if (key != "set" && key != "texts") reading.Member(&info, classOf<GameInfo>.Ready(), key, value);
    if (info.entry.empty() || info.levels.empty()) reading.Fail(file, "a game needs its \"entry\" and its \"levels\"");
    return info;
}

List<GameInfo> MiniGames::All() {
    List<GameInfo> all;
    for (std::filesystem::path file : FindFiles("games/"))
        if (file.extension() == ".json") Guarded("the list of games", [&] { all.Add(Info(file.stem())); });
    return all;
}

List<std::string> MiniGames::Names() {
    List<std::string> names;
    for (auto& game : All())
        if (game.present()) names.Add(game.name);
    return names;
}

Ref<GameEntry> MiniGames::Entry(const std::string& game) {
    const GameInfo info = Info(game);
    if (!info.present())
        throw Error(Format("{} needs the entry class {}, which this program lacks: does GAMES leave it out?", game, info.entry));
    return As<GameEntry>(SingletonOf(*FindClass(info.entry)));
}

// ---- what a host sets ------------------------------------------------------------------------------------------------------------

static Json textsOfGame;

std::optional<std::string> MiniGames::Text(int id) {
    auto& text = textsOfGame[std::to_string(id)];
    return text.isText() ? std::optional(text.text()) : std::nullopt;
}

static void SetIfThere(Object* entry, const char* name, const Value& value) {
    auto* field = entry->type().FindField(name);
    if (field && !(field->Address(entry) && Assign(field->Address(entry), *field->type, value)))
        LogError(Format("the host can't set {}.{}", entry->type().name, name));
}

// Some games save through three fields in place of SetupNetAPI. The entry holds these callbacks, so they mustn't hold it.
static void SetStoreFields(GameEntry* entry, const Setter& setter, const Getter& getter, const Callback<void()>& open) {
    static int asked = 0;
    const int turn = ++asked;
    if (!entry->type().FindField("GetServerDataStr")) return open.Try();
    auto handBack = [entry](std::string text) { SetIfThere(entry, "GetServerDataStr", text); };
    auto save = [=](std::string text) {
        handBack(text);
        setter(entry->gameType, text, [](std::string outcome) {
            if (outcome != "0") LogWarning("a game's progress was not stored");
        });
    };
    SetIfThere(entry, "SendDataCallBack", Callback<void(std::string)>(save));
    SetIfThere(entry, "GetDataCallBack", Callback<void()>([entry] { entry->GameEntry::Reset(); }));
    getter(entry->gameType, [=](std::string text) {
        if (turn != asked) return;  // answered already, or another level has been asked for: this would take back what is stored since
        ++asked;
        handBack(text);
        open.Try();
    });
}

bool MiniGames::LevelIsSeen() { return !PictureIsKept() && !Input::guestLoads(); }

void MiniGames::Prepare(const std::string& game, int level, Setter setter, Getter getter, Callback<void()> open) {
    GameEntry* entry = Entry(game).get();
    const Class& c = entry->type();
    entry->SetupNetAPI(setter, getter);
    SetIfThere(entry, "showLevel", level);
    for (auto* name : {"bgmVolume", "effectVolume"})
        if (auto* f = c.FindField(name); f && f->Address(entry) && Value(*f->type, f->Address(entry)).number() == 0)
            SetIfThere(entry, name, 1.f);

    const Json file = FileOf(game);
    textsOfGame = file["texts"];
    const std::string fullName = c.name, space = fullName.substr(0, fullName.rfind('.') + 1);
    for (auto& [name, value] : file["set"].members()) {
        const size_t dot = name.rfind('.');  // "Screen.title" is a static member of another class beside the entry's
        const Class* owner = dot == name.npos ? &c : FindClass(space + name.substr(0, dot));
        const Field* f = owner ? owner->FindField(name.substr(dot + 1)) : nullptr;
        if (f && f->flags == Field::Static) ReadingOf(game).Value(f->Address(entry), *f->type, value);
        else ReadingOf(game).Member(entry, c, name, value);
    }
    SetStoreFields(entry, setter, getter, open);
}

}
