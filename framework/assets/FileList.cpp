#include "framework/assets/FileList.h"

#include "engine/core/asset.h"
#include "engine/data/json.h"
#include "engine/data/preferences.h"
#include "framework/assets/AssetBundleManager.h"
#include "framework/core/utility/BinaryFormat.h"
#include "framework/core/Config.h"
#include "framework/util/StringEx.h"

#include <charconv>
#include <set>

namespace Dravo::Base {

namespace {

int64_t Number(const std::string& text) {
    int64_t number = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    return error == std::errc() && end == text.data() + text.size() ? number : 0;
}

List<std::string> Texts(const Json& json) {
    List<std::string> texts;
    for (const Json& item : json.items()) texts.Add(item.isText() ? item.text() : item.Write());
    return texts;
}

Json ToList(const List<std::string>& texts) {
    Json list = Json::list();
    for (const std::string& text : texts) list.Add(text);
    return list;
}

Json ToObject(const std::map<std::string, List<std::string>>& map) {
    Json object = Json::object();
    for (const auto& [name, texts] : map) object.Append(name, ToList(texts));
    return object;
}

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
    auto list = Read(text);
    if (list) ChooseMark(*list, {res_key, ch_res_key, extend_res_key});
    return list;
}

std::shared_ptr<hashCheck> hashCheck::Parse(const std::string& bs, int index, int size) {
    Value list;
    try {
        list = BinaryFormat::Deserialize(bs, index, size);
    } catch (const std::exception& error) {                    // a range outside the bytes
        LogWarning(error.what());
    }
    auto* read = list.If<std::shared_ptr<hashCheck>>();
    return read ? *read : nullptr;
}

std::string hashCheck::ToBytes() { return BinaryFormat::Serialize(std::shared_ptr<hashCheck>(std::shared_ptr<void>(), this)); }

std::shared_ptr<hashCheck> hashCheck::Read(const std::string& text) {
    if (text.empty()) return nullptr;
    Json json;
    try {
        json = Json::Parse(text, "file list");
    } catch (const std::exception& error) {
        LogWarning(error.what());
        return nullptr;
    }
    if (!json["list"].isObject()) {
        LogWarning("a file list without \"list\"");
        return nullptr;
    }
    auto result = std::make_shared<hashCheck>();
    result->dirty = json["isDirty"].boolean();
    for (const auto& [file, entry] : json["list"].members()) {
        if (!IsSafeFileName(file)) LogWarning("file list: \"" + file + "\" is no file name");
        else if (entry.isList()) result->entries[file] = Texts(entry);
    }
    result->acc = Texts(json["acc"]);
    result->marked = json["key2mark"].isObject();
    for (const auto& [mark, files] : json["mark2list"].members()) result->mark2list[mark] = Texts(files);
    for (const auto& [key, marks] : json["key2mark"].members()) {
        result->key2mark[key] = Texts(marks);
        if (marks.isList()) continue;
        LogWarning("file list: the marks of \"" + key + "\" are no list, so every file stays");
        result->marked = false;
    }
    return result;
}

// A resource key that names no marks is a mark itself. Files of marks that no key chooses leave the list, also those that
// bear a chosen mark as well.
void hashCheck::ChooseMark(hashCheck& n, const List<std::string>& keys) {
    std::lock_guard hold(n.lock);
    if (!n.marked) return;

    std::string first = keys.empty() || keys[0].empty() ? "allmarks" : keys[0];
    for (const auto& [key, marks] : n.key2mark) {
        if (Preferences::GetInt("mgame_" + key) != 1) continue;
        StringEx::print("hook res_key", first, "to", key);
        Config::HookResKey(key);
        first = key;
        break;
    }

    std::set<std::string> keep;
    auto choose = [&](const std::string& key) {
        auto marks = n.key2mark.find(key);
        if (marks == n.key2mark.end() || marks->second.empty()) keep.insert(key);
        else keep.insert(marks->second.begin(), marks->second.end());
    };
    choose(first);
    if (keys.size() > 1) {
        for (const std::string& key : keys) if (!key.empty()) choose(key);
    }

    for (const auto& [key, marks] : n.key2mark) {
        for (const std::string& mark : marks) {
            if (keep.contains(mark)) continue;
            auto files = n.mark2list.find(mark);
            if (files == n.mark2list.end()) continue;
            for (const std::string& file : files->second) n.entries.erase(file);
        }
    }
}

void hashCheck::ChooseMark(hashCheck& n, const std::string& key) { ChooseMark(n, List<std::string>{key}); }

// ---- looking up -----------------------------------------------------------------------------------------------------

std::string hashCheck::Field(const std::string& key, size_t position, std::string otherwise) const {
    std::string mapped = MapFileInfo::GetFileKey(key, this);
    std::lock_guard hold(lock);
    auto entry = entries.find(mapped);
    return entry == entries.end() || entry->second.size() <= position ? otherwise : entry->second[position];
}

std::string hashCheck::operator[](const std::string& key) const { return Field(key, 1, ""); }
std::string hashCheck::GetVer(const std::string& key) const { return Field(key, 0, "current"); }
int hashCheck::GetSize(const std::string& key) const { return StringEx::ToInt(Field(key, 2, "0")); }
std::string hashCheck::GetCheckSumStr(const std::string& key) const { return Field(key, 3, "0"); }
int64_t hashCheck::GetCheckSum(const std::string& key) const { return Number(GetCheckSumStr(key)); }
int64_t hashCheck::GetEngineCrc(const std::string& key) const { return Number(Field(key, 4, "0")); }

hashCheck::Entry hashCheck::GetEntry(const std::string& key) const {
    std::string mapped = MapFileInfo::GetFileKey(key, this);
    std::lock_guard hold(lock);
    auto entry = entries.find(mapped);
    return entry == entries.end() ? Entry() : entry->second;
}

bool hashCheck::CheckSame(const std::string& key, const Entry& hashR) const {
    std::lock_guard hold(lock);
    auto entry = entries.find(key);
    return entry != entries.end() && entry->second == hashR;
}

List<std::string> hashCheck::GetNames() const {
    std::lock_guard hold(lock);
    List<std::string> names;
    for (const auto& [file, entry] : entries) names.Add(file);
    return names;
}

hashCheck::Entries hashCheck::list() const {
    std::lock_guard hold(lock);
    return entries;
}

bool hashCheck::isDirty() const {
    std::lock_guard hold(lock);
    return dirty;
}

// ---- writing --------------------------------------------------------------------------------------------------------

void hashCheck::list(Entries all) {
    std::lock_guard hold(lock);
    entries = std::move(all);
    dirty = true;
}

void hashCheck::isDirty(bool changed) {
    std::lock_guard hold(lock);
    dirty = changed;
}

bool hashCheck::Update(const std::string& key, const Entry& hashR) {
    std::string mapped = MapFileInfo::GetFileKey(key, this);
    if (mapped.empty() || hashR.empty()) return false;
    std::lock_guard hold(lock);
    entries[mapped] = hashR;
    return dirty = true;
}

bool hashCheck::Remove(const std::string& abname) {
    std::string mapped = MapFileInfo::GetFileKey(abname, this);
    if (mapped.empty()) return false;
    std::lock_guard hold(lock);
    entries.erase(mapped);
    return dirty = true;
}

std::string hashCheck::ToJson(int indent) const {
    std::lock_guard hold(lock);
    return Text(indent);
}

std::string hashCheck::TakeJson(int indent) {
    std::lock_guard hold(lock);
    dirty = false;
    return Text(indent);
}

std::string hashCheck::Text(int indent) const {
    return Json::object()
        .Set("isDirty", dirty)
        .Set("list", ToObject(entries))
        .Set("key2mark", marked ? ToObject(key2mark) : Json())
        .Set("mark2list", mark2list.empty() ? Json() : ToObject(mark2list))
        .Set("acc", acc.empty() ? Json() : ToList(acc))
        .Write(indent);
}

// ---- the package's own names ----------------------------------------------------------------------------------------

std::map<std::string, std::string> MapFileInfo::mapDic;
static bool asked = false;                     // whether there is a table
const AtStage MapFileInfo::ended(Stage::Stopped, [] { mapDic.clear(), asked = false; });

std::string MapFileInfo::GetFileKey(const std::string& origin, const hashCheck* list) {
    if (mapDic.empty() || list != AssetBundleManager::hashStreamingAssets().get()) return origin;
    auto mapped = mapDic.find(origin);
    if (mapped == mapDic.end()) return origin;
    LogInfo(mapped->second);
    return mapped->second;
}

// Its keys are written backwards.
void MapFileInfo::InitMapDic() {
    if (!mapDic.empty() || std::exchange(asked, true)) return;
    LogInfo("InitMapDic!!");
    auto text = ReadFile("builtin/" + mapFilePath + ".json");
    if (!text) return;
    Json table;
    Guarded("InitMapDic", [&] { table = Json::Parse(*text, mapFilePath); });
    if (!table.isObject()) return LogError("InitMapDic Error:" + *text);
    Json values = Json::list();
    for (const auto& [key, value] : table.members()) {
        mapDic[std::string(key.rbegin(), key.rend())] = value.text();
        values.Add(value);
    }
    LogInfo("InitMapDic:" + values.Write());
}

}

DESCRIBE(Dravo::Base::hashCheck) {
    STATE(name)
    PROPERTIES(list, isDirty)
    METHODS(GetVer, GetSize, GetCheckSum, GetCheckSumStr, GetEngineCrc, GetEntry, CheckSame, GetNames, Update, Remove, ToJson, ToBytes)
    OVERLOAD(Parse, std::shared_ptr<Self>(const std::string&, const std::string&, const std::string&, const std::string&))
    OVERLOAD(Parse, std::shared_ptr<Self>(const std::string&, int, int))
}
