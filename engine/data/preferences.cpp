#include "engine/data/preferences.h"
#include "engine/core/engine.h"
#include "engine/data/codec.h"
#include "engine/data/json.h"
#include "engine/data/text.h"
#include <cmath>
#include <fstream>
#include <mutex>
#include <variant>

namespace engine::Preferences {

namespace {

using Entry = std::variant<int, float, std::string>;
std::map<std::string, Entry, std::less<>> entries;
bool changed = false;
std::mutex mutex;

std::filesystem::path File() { return StartedWith().storage / "preferences.json"; }

template<class T> T Get(std::string_view key, T otherwise) {
    std::lock_guard lock(mutex);
    auto found = entries.find(key);
    auto* value = found == entries.end() ? nullptr : std::get_if<T>(&found->second);
    return value ? *value : otherwise;
}
void Set(std::string_view key, Entry value) {
    std::lock_guard lock(mutex);
    entries.insert_or_assign(std::string(key), std::move(value));
    changed = true;
}

// JSON has no place for bytes that are no text, nor for a float that is no number: these stand in an object.
Json Stored(const Entry& entry) {
    if (auto* text = std::get_if<std::string>(&entry)) return ValidUtf8(*text) == *text ? Json(*text) : Json().Set("bytes", Hex(*text));
    if (auto* real = std::get_if<float>(&entry))
        return std::isfinite(*real) ? Json(*real) : Json().Set("float", std::bit_cast<uint32_t>(*real));
    return std::get<int>(entry);
}
Entry Restored(const Json& value) {
    if (value.Has("bytes")) return FromHex(value["bytes"].text());
    if (value.Has("float")) return std::bit_cast<float>(uint32_t(value["float"].integer()));
    if (value.isText()) return value.text();
    return value.isWhole() ? Entry(int(value.integer())) : Entry(float(value.number()));
}

void Read() {
    std::lock_guard lock(mutex);
    entries.clear();
    changed = false;
    std::ifstream in(File(), std::ios::binary);
    if (!in) return;
    std::string text(std::istreambuf_iterator<char>(in), {});
    if (!Guarded("the stored preferences are lost", [&] {
            Json all = Json::Parse(text, File().string());
            for (auto& [key, value] : all.members()) entries[key] = Restored(value);
        }))
        std::filesystem::rename(File(), File().string() + ".broken");
}
void Close() {
    Flush();
    std::lock_guard lock(mutex);
    entries.clear();
}
const AtStage read(Stage::Started, Read), close(Stage::Stopped, Close);

}

int GetInt(std::string_view key, int otherwise) { return Get(key, otherwise); }
float GetFloat(std::string_view key, float otherwise) { return Get(key, otherwise); }
std::string GetText(std::string_view key, std::string_view otherwise) { return Get(key, std::string(otherwise)); }
void SetInt(std::string_view key, int value) { Set(key, value); }
void SetFloat(std::string_view key, float value) { Set(key, value); }
void SetText(std::string_view key, std::string_view value) { Set(key, std::string(value)); }

bool Has(std::string_view key) {
    std::lock_guard lock(mutex);
    return entries.contains(key);
}
void Delete(std::string_view key) {
    std::lock_guard lock(mutex);
    if (auto found = entries.find(key); found != entries.end()) {
        entries.erase(found);
        changed = true;
    }
}
void DeleteAll() {
    std::lock_guard lock(mutex);
    entries.clear();
    changed = true;
}

void Flush() {
    std::lock_guard lock(mutex);
    if (!changed || !Running()) return;
    Json all = Json::object();
    for (auto& [key, value] : entries) all.Append(key, Stored(value));
    // A crash half-way must not cost the player everything.
    std::string fresh = File().string() + ".new";
    std::ofstream out(fresh, std::ios::binary);
    out << all.Write(1);
    out.close();
    std::error_code error;
    if (out) std::filesystem::rename(fresh, File(), error);
    if (out && !error) changed = false;
    else LogError("The preferences can't be written");
}

}
