#include "engine/data/preferences.h"
#include "engine/core/engine.h"
#include "engine/data/archive.h"
#include "engine/data/codec.h"
#include "engine/data/jobs.h"
#include "engine/data/json.h"
#include "engine/data/text.h"
#include <cmath>
#include <fcntl.h>
#include <mutex>
#include <sys/file.h>
#include <unistd.h>
#include <utility>
#include <variant>

namespace engine::Preferences {

namespace {

using Entry = std::variant<int, float, std::string>;
using Entries = std::map<std::string, Entry, std::less<>>;
std::mutex mutex;  // of the next two lines
Entries entries;
bool changed = false, urgent = false;

Jobs::Handle writing;  // one at a time: no older state replaces a newer one
bool fails = false;    // the last one did

std::filesystem::path File() { return StartedWith().storage / "preferences.json"; }

template<class T> T Get(std::string_view key, T otherwise) {
    std::lock_guard lock(mutex);
    auto found = entries.find(key);
    auto* value = found == entries.end() ? nullptr : std::get_if<T>(&found->second);
    return value ? *value : otherwise;
}
void Set(std::string_view key, Entry value) {
    std::lock_guard lock(mutex);
    const auto found = entries.find(key);
    if (found != entries.end() && found->second == value) return;  // games save at every step, often the same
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
    if (!value.isNumber()) throw Error("another program has written them");
    return value.isWhole() ? Entry(int(value.integer())) : Entry(float(value.number()));
}

// Each player writes all that it knows, so of two with one storage the later would erase what the other has kept.
int storageLock = -1;
void LockStorage() {
    const auto& storage = StartedWith().storage;
    storageLock = ::open((storage / "lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0644);
    if (flock(storageLock, LOCK_EX | LOCK_NB) && errno == EWOULDBLOCK) throw Error(storage.string() + " is in use by another player");
}

void Read() {
    LockStorage();
    std::lock_guard lock(mutex);
    entries.clear();
    changed = urgent = fails = false;
    const std::string path = File().string();
    if (!FileSize(path)) return;
    try {
        Json all = Json::Parse(FileBytes(path), path);
        if (!all.isObject() && !all.isNull()) throw Error("they are no object");
        for (auto& [key, value] : all.members()) entries[key] = Restored(value);
    } catch (const std::exception&) {  // it may quote what a player keeps secret
        std::filesystem::rename(path, path + ".broken");
        LogError("the stored preferences are lost: " + path + ".broken");
    }
}

// Whole or not at all, also when the battery dies. What can't be written is tried again.
void Write(const Entries& all, const std::string& path) {
    Json json = Json::object();
    for (auto& [key, value] : all) json.Append(key, Stored(value));
    const std::string text = json.Write(1), fresh = path + ".tmp";
    const int file = ::open(fresh.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0644);
    bool written = write(file, text.data(), text.size()) == ssize_t(text.size()) && fsync(file) == 0;
    close(file);
    written = written && std::rename(fresh.c_str(), path.c_str()) == 0;
    const int folder = ::open(std::filesystem::path(path).parent_path().c_str(), O_RDONLY | O_CLOEXEC);
    fsync(folder);  // the new name, too, which else gets there seconds later
    close(folder);
    if (!written && !fails) LogError("The preferences can't be written");
    fails = !written;
    std::lock_guard lock(mutex);
    changed |= fails;
}
void StartWriting(bool now) {
    using Clock = std::chrono::steady_clock;
    static Clock::time_point next;
    std::lock_guard lock(mutex);
    if (!changed || !(now || urgent || Clock::now() >= next)) return;
    changed = urgent = false;
    next = Clock::now() + std::chrono::seconds(1);
    writing = Jobs::Run([all = entries, path = File().string()] { Write(all, path); });
}

// What is paid and what was bought change in one frame, so they reach the disk together.
void FollowChanges() {
    if (writing.finished()) StartWriting(false);
}
void Close() {
    Flush();
    close(std::exchange(storageLock, -1));
    std::lock_guard lock(mutex);
    entries.clear();
}
const AtStage read(Stage::Started, Read), follow(Stage::EndOfFrame, FollowChanges), stop(Stage::Stopped, Close);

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

void FlushSoon() {
    std::lock_guard lock(mutex);
    urgent = changed;
}
void Flush() {
    if (!Running()) return;
    writing.Wait();
    StartWriting(true);
    writing.Wait();
}

}
