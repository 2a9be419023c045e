#include "framework/assets/FileList.h"

#include "engine/core/asset.h"
#include "engine/data/preferences.h"
#include "engine/data/record.h"
#include "engine/data/text.h"
#include "framework/assets/AssetBundleManager.h"
#include "framework/assets/BinaryFormat.h"
#include "framework/core/Config.h"
#include "framework/util/StringEx.h"

#include <set>

namespace Dravo::Base {

namespace {

List<std::string> Texts(const Json& json) {
    List<std::string> texts;
    for (const Json& item : json.items()) texts.Add(item.isText() || item.isNull() ? item.text() : item.Write());
    return texts;
}

// A failure, and behind the bar the place for a stack trace.
void Warn(std::string_view failure) { LogWarning(Format("{}|", failure)); }

}

bool IsSafeFileName(std::string_view name) {
    for (size_t start = 0;;) {
        size_t end = std::min(name.find('/', start), name.size());
        std::string_view part = name.substr(start, end - start);
        if (part.empty() || part == "." || part == "..") return false;
        if (end == name.size()) break;
        start = end + 1;
    }
    return std::none_of(name.begin(), name.end(), [](unsigned char c) { return c < ' ' || c == 127 || c == '\\'; });
}

// ---- reading --------------------------------------------------------------------------------------------------------

std::shared_ptr<hashCheck> hashCheck::Parse(const std::string& text, const std::string& res_key, const std::string& ch_res_key,
                                            const std::string& extend_res_key) {
    REPLACEABLE_STATIC(Parse, text, res_key, ch_res_key, extend_res_key);
    auto list = Read(text);
    try {
        ChooseMark(list, {res_key, ch_res_key, extend_res_key});
    } catch (const Error& error) {
        Warn(error.what());
    }
    return list;
}

std::shared_ptr<hashCheck> hashCheck::Parse(const std::string& bs, int index, int size) {
    REPLACEABLE_STATIC(Parse, bs, index, size);
    if (bs.empty()) return nullptr;
    try {
        const Value read = BinaryFormat::Deserialize(bs, index, size);
        if (auto* list = read.If<std::shared_ptr<hashCheck>>()) return *list;
        if (read) throw Error("these bytes hold no file list");
    } catch (const std::exception& error) {
        Warn(error.what());
    }
    return nullptr;
}

std::shared_ptr<hashCheck> hashCheck::Read(const std::string& text) {
    if (text.empty()) return nullptr;
    Json json;
    try {
        json = Json::Parse(text, "file list");
        if (!json["list"].isObject()) throw Error("a file list without \"list\"");
    } catch (const std::exception& error) {
        Warn(error.what());
        return nullptr;
    }
    auto result = std::make_shared<hashCheck>();
    result->dirty = json["isDirty"].boolean();
    for (const auto& [file, entry] : json["list"].members()) {
        if (!IsSafeFileName(file)) LogWarning("file list: \"" + file + "\" is no file name");
        else if (entry.isList()) result->Put(file, Texts(entry));
    }
    result->marksOfKeys = json["key2mark"];
    result->filesOfMarks = json["mark2list"];
    result->carried = json["acc"];
    return result;
}

// A resource key that names no marks is a mark itself. Files of marks that no key chooses leave the list, also those that
// bear a chosen mark as well.
std::shared_ptr<hashCheck> hashCheck::ChooseMark(const std::shared_ptr<hashCheck>& n, const List<std::string>& keys) {
    REPLACEABLE_STATIC(ChooseMark, n, keys);
    if (!n) return n;
    std::unique_lock hold(n->lock);
    const Json key2mark = n->marksOfKeys;
    hold.unlock();  // printing may reach scripts
    if (!key2mark.isObject()) return n;

    std::string first = keys.empty() || keys[0].empty() ? "allmarks" : keys[0];
    for (const auto& [key, marks] : key2mark.members()) {
        if (Preferences::GetInt("mgame_" + key) != 1) continue;
        StringEx::print("hook res_key", first, "to", key);
        Config::HookResKey(key);
        first = key;
        break;
    }

    std::set<std::string> keep;
    auto choose = [&](const std::string& key) {
        const auto marks = Texts(key2mark[key]);
        if (marks.empty()) keep.insert(key);
        keep.insert(marks.begin(), marks.end());
    };
    choose(first);
    if (keys.size() > 1) {
        for (const std::string& key : keys)
            if (!key.empty()) choose(key);
    }

    hold.lock();
    List<std::string> dropped;
    for (const auto& [key, marks] : key2mark.members()) {
        if (!marks.isList()) throw Error("the marks of \"" + key + "\" are no list");
        for (const std::string& mark : Texts(marks)) {
            if (keep.contains(mark) || !n->filesOfMarks.Has(mark)) continue;
            if (!n->filesOfMarks[mark].isList()) throw Error("the files of \"" + mark + "\" are no list");
            for (std::string& file : Texts(n->filesOfMarks[mark])) dropped.Add(std::move(file));
        }
    }
    for (const std::string& file : dropped) n->files.erase(file);
    return n;
}

std::shared_ptr<hashCheck> hashCheck::ChooseMark(const std::shared_ptr<hashCheck>& n, const std::string& key) {
    REPLACEABLE_STATIC(ChooseMark, n, key);
    return ChooseMark(n, List<std::string>{key});
}

// ---- looking up -----------------------------------------------------------------------------------------------------

hashCheck::Entry hashCheck::GetEntry(const std::string& key) const {
    const std::string mapped = MapFileInfo::GetFileKey(key, this);
    std::lock_guard hold(lock);
    auto file = files.find(mapped);
    return file == files.end() ? Entry() : file->second.entry;
}

std::string hashCheck::Field(const std::string& key, size_t position, std::string otherwise) const {
    const std::string mapped = MapFileInfo::GetFileKey(key, this);
    std::lock_guard hold(lock);
    auto file = files.find(mapped);
    return file == files.end() || file->second.entry.size() <= position ? otherwise : file->second.entry[position];
}

std::string hashCheck::operator[](const std::string& key) const { return Field(key, 1, ""); }
std::string hashCheck::GetVer(const std::string& key) const {
    REPLACEABLE(GetVer, key);
    return Field(key, 0, "current");
}
int hashCheck::GetSize(const std::string& key) const {
    REPLACEABLE(GetSize, key);
    return StringEx::ToInt(Field(key, 2, "0"));
}
std::string hashCheck::GetCheckSumStr(const std::string& key) const {
    REPLACEABLE(GetCheckSumStr, key);
    return Field(key, 3, "0");
}
int64_t hashCheck::GetCheckSum(const std::string& key) const {
    REPLACEABLE(GetCheckSum, key);
    return ToInteger(Field(key, 3, "0")).value_or(0);
}
int64_t hashCheck::GetEngineCrc(const std::string& key) const {
    REPLACEABLE(GetEngineCrc, key);
    return ToInteger(Field(key, 4, "0")).value_or(0);
}

bool hashCheck::CheckSame(const std::string& key, const Entry& hashR) const {
    REPLACEABLE(CheckSame, key, hashR);
    std::lock_guard hold(lock);
    auto file = files.find(key);
    return file != files.end() && file->second.entry == hashR;
}

std::vector<const hashCheck::Files::value_type*> hashCheck::InOrder() const {
    std::vector<const Files::value_type*> all;
    for (const auto& file : files) all.push_back(&file);
    std::ranges::sort(all, {}, [](const auto* file) { return file->second.place; });
    return all;
}

List<std::string> hashCheck::GetNames() const {
    std::lock_guard hold(lock);
    List<std::string> names;
    for (const auto* file : InOrder()) names.Add(file->first);
    return names;
}

SharedRef<hashCheck::Entries> hashCheck::list() const {
    auto get = [self = Kept()](const std::string& file) {
        std::lock_guard hold(self->lock);
        auto found = self->files.find(file);
        return found == self->files.end() ? std::nullopt : std::optional(found->second.entry);
    };
    auto set = [self = Kept()](const std::string& file, const Entry* entry) {
        std::lock_guard hold(self->lock);
        if (entry) self->Put(file, *entry);
        else self->files.erase(file);
        self->dirty = true;
    };
    return std::make_shared<Entries>(Entries::Source{[self = Kept()] { return self->GetNames(); }, get, set});
}

bool hashCheck::isDirty() const {
    std::lock_guard hold(lock);
    return dirty;
}

JsonAccess hashCheck::Locked(Json hashCheck::*member) const {
    return [self = Kept(), member](const auto& use) {
        std::lock_guard hold(self->lock);
        use((*self).*member);
    };
}
SharedRef<hashCheck::Entries> hashCheck::key2mark() const { return Entries::OfJson(Locked(&hashCheck::marksOfKeys)); }
SharedRef<hashCheck::Entries> hashCheck::mark2list() const { return Entries::OfJson(Locked(&hashCheck::filesOfMarks)); }
SharedRef<ListView<std::string>> hashCheck::acc() const { return ListView<std::string>::OfJson(Locked(&hashCheck::carried)); }

// ---- changing -------------------------------------------------------------------------------------------------------

void hashCheck::Put(const std::string& file, Entry entry) { files.try_emplace(file, ++places).first->second.entry = std::move(entry); }

void hashCheck::list(const SharedRef<Entries>& entries) {
    const Json all = engine::ToJson(entries);  // before the lock: they may be this list's own
    std::lock_guard hold(lock);
    files.clear();
    for (const auto& [file, entry] : all.members())
        if (IsSafeFileName(file)) Put(file, Texts(entry));
    dirty = true;
}

void hashCheck::isDirty(bool changed) {
    std::lock_guard hold(lock);
    dirty = changed;
}

void hashCheck::Replace(Json& member, const Value& by) {
    Json json = engine::ToJson(by);
    std::lock_guard hold(lock);
    member = std::move(json);
}
void hashCheck::key2mark(const SharedRef<Entries>& map) { Replace(marksOfKeys, map); }
void hashCheck::mark2list(const SharedRef<Entries>& map) { Replace(filesOfMarks, map); }
void hashCheck::acc(const SharedRef<ListView<std::string>>& texts) { Replace(carried, texts); }

bool hashCheck::Update(const std::string& key, const Entry& hashR) {
    REPLACEABLE(Update, key, hashR);
    const std::string mapped = MapFileInfo::GetFileKey(key, this);
    if (mapped.empty() || hashR.empty()) return false;
    std::lock_guard hold(lock);
    Put(mapped, hashR);
    dirty = true;
    return true;
}

bool hashCheck::Remove(const std::string& abname) {
    REPLACEABLE(Remove, abname);
    const std::string mapped = MapFileInfo::GetFileKey(abname, this);
    if (mapped.empty()) return false;
    std::lock_guard hold(lock);
    files.erase(mapped);
    dirty = true;
    return true;
}

// ---- writing --------------------------------------------------------------------------------------------------------

std::string hashCheck::ToJson() const {
    REPLACEABLE(ToJson);
    return Text(0, std::unique_lock(lock));
}

std::string hashCheck::TakeJson(int indent) {
    std::unique_lock hold(lock);
    dirty = false;
    return Text(indent, std::move(hold));
}

std::string hashCheck::ToBytes() {
    REPLACEABLE(ToBytes);
    return BinaryFormat::Serialize(shared_from_this());
}

// Made of a copy: the main thread must not wait for the text when it looks something up.
std::string hashCheck::Text(int indent, std::unique_lock<std::mutex> hold) const {
    std::vector<std::pair<std::string, Listed>> all(files.begin(), files.end());
    Json text = Json::object()
                    .Set("isDirty", dirty)
                    .Set("list", Json())
                    .Set("key2mark", marksOfKeys)
                    .Set("mark2list", filesOfMarks)
                    .Set("acc", carried);
    hold.unlock();
    std::ranges::sort(all, {}, [](const auto& file) { return file.second.place; });
    Json entries = Json::object();
    for (const auto& [file, listed] : all) entries.Append(file, engine::ToJson(listed.entry));
    return text.Set("list", std::move(entries)).Write(indent);
}

// ---- the package's own names ----------------------------------------------------------------------------------------

namespace {

std::mutex mapLock;
std::optional<std::map<std::string, std::string>> mapDic;  // none until it is first needed

const AtStage ended(Stage::Stopped, [] {
    std::lock_guard hold(mapLock);
    mapDic.reset();
});

std::map<std::string, std::string> ReadMapDic() {
    LogInfo("InitMapDic!!");
    const auto text = ReadFile("builtin/" + MapFileInfo::mapFilePath + ".json");
    if (!text) return {};
    Json table;
    try {
        table = Json::Parse(*text);
    } catch (const Error&) {}  // told below, with the text
    if (!table.isObject()) {
        LogError(text->empty() ? "InitMapDic Error: bytes null!!" : "InitMapDic Error:" + *text);
        return {};
    }
    Json values = Json::list();
    for (const auto& [key, value] : table.members()) values.Add(value);
    LogInfo("InitMapDic:" + values.Write());
    return MapFileInfo::NamesOf(table);
}

void NeedMapDic() {
    {
        std::lock_guard hold(mapLock);
        if (mapDic) return;
    }
    auto read = ReadMapDic();  // which logs: a script that hears it may ask for a bundle
    std::lock_guard hold(mapLock);
    if (!mapDic) mapDic = std::move(read);
}

}

std::map<std::string, std::string> MapFileInfo::NamesOf(const Json& table) {
    std::map<std::string, std::string> names;
    for (const auto& [key, value] : table.members()) {
        std::u16string backwards = ToUtf16(key);
        std::ranges::reverse(backwards);
        names[FromUtf16(backwards)] = value.text();
    }
    return names;
}

void MapFileInfo::InitMapDic() {
    REPLACEABLE_STATIC(InitMapDic);
    NeedMapDic();
}

std::string MapFileInfo::GetFileKey(const std::string& origin, const hashCheck* list) {
    if (!list || !list->hasOwnNames) return origin;
    NeedMapDic();
    std::unique_lock hold(mapLock);
    auto mapped = mapDic->find(origin);
    if (mapped == mapDic->end()) return origin;
    const std::string name = mapped->second;
    hold.unlock();
    LogInfo(name);
    return name;
}

}

DESCRIBE(Dravo::Base::hashCheck::Entries) { METHODS(Written) }
DESCRIBE(Dravo::Base::hashCheck) {
    using Shared = std::shared_ptr<Self>;
    using Text = const std::string&;
    STATE(name, pathFunc, loadFunc)
    PROPERTIES(isDirty, list, key2mark, mark2list, acc)
    METHODS(GetVer, GetSize, GetCheckSum, GetCheckSumStr, GetEngineCrc, GetEntry, CheckSame, GetNames, Update, Remove, ToJson, ToBytes)
    engine::AddMethod(c, engine::MakeMethod<Self>("GetHash", &Self::operator[]));
    OVERLOAD(Parse, Shared(Text, Text, Text, Text))
    OVERLOAD(Parse, Shared(Text, int, int))
    OVERLOAD(ChooseMark, Shared(const Shared&, const engine::List<std::string>&))
    OVERLOAD(ChooseMark, Shared(const Shared&, Text))
}
DESCRIBE(Dravo::Base::MapFileInfo) {
    CONSTANTS(mapFilePath)
    METHODS(InitMapDic)
    METHOD(GetFileKey,
           [](const std::string& origin, const std::shared_ptr<Dravo::Base::hashCheck>& hc) { return Self::GetFileKey(origin, hc.get()); })
}
