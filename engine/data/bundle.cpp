#include "engine/data/bundle.h"

#include "engine/data/archive.h"
#include "engine/data/codec.h"
#include "engine/data/jobs.h"
#include "engine/data/json.h"
#include "engine/data/text.h"

#include <atomic>
#include <filesystem>
#include <fstream>
#include <mutex>
#include <unordered_map>

namespace engine {

namespace {

constexpr std::string_view Magic = "BNDL";
constexpr uint32_t Version = 1;

void Put(std::string& to, auto number) {
    for (size_t i = 0; i < sizeof number; ++i) to += char(uint64_t(number) >> 8 * i);
}

void PutText(std::string& to, const std::string& text) {
    Put(to, uint32_t(text.size()));
    to += text;
}

// Takes values off the front of a bundle. Nothing is trusted: each length is held against what is left.
struct Reader {
    std::string_view rest;

    std::string_view Bytes(size_t count) {
        if (count > rest.size()) throw Error("a cut bundle");
        std::string_view bytes = rest.substr(0, count);
        rest.remove_prefix(count);
        return bytes;
    }
    template<class T> T Number() {
        T number = 0;
        std::string_view bytes = Bytes(sizeof number);
        for (size_t i = 0; i < sizeof number; ++i) number |= T(uint8_t(bytes[i])) << 8 * i;
        return number;
    }
    std::string Text() { return std::string(Bytes(Number<uint32_t>())); }
};

}

std::string WriteBundle(const BundleContent& content) {
    size_t size = Magic.size() + 4 + 8 + 4 + 4;
    for (const auto& file : content.files) size += 4 + file.path.size() + 8 + 8;
    for (const auto& name : content.needs) size += 4 + name.size();
    const size_t data = size;
    for (const auto& file : content.files) size += file.bytes.size();

    std::string bytes;
    bytes.reserve(size);
    bytes += Magic;
    Put(bytes, Version);
    Put(bytes, uint64_t(size));
    Put(bytes, uint32_t(content.files.size()));
    size_t at = data;
    for (const auto& file : content.files) {
        PutText(bytes, file.path);
        Put(bytes, uint64_t(at));
        Put(bytes, uint64_t(file.bytes.size()));
        at += file.bytes.size();
    }
    Put(bytes, uint32_t(content.needs.size()));
    for (const auto& name : content.needs) PutText(bytes, name);
    for (const auto& file : content.files) bytes += file.bytes;
    return bytes;
}

BundleFile::BundleFile(std::string bytes, uint32_t crc) : bytes_(std::move(bytes)) {
    Reader reader{bytes_};
    if (reader.Bytes(Magic.size()) != Magic) throw Error("no bundle");
    if (uint32_t version = reader.Number<uint32_t>(); version != Version) throw Error(Format("a bundle of version {}", version));
    const auto size = reader.Number<uint64_t>();
    if (size < Magic.size() + 4 + 8 || size > bytes_.size()) throw Error("a cut bundle");
    bytes_.resize(size);
    reader.rest = std::string_view(bytes_).substr(Magic.size() + 4 + 8);
    if (crc && Crc32(bytes_) != crc) throw Error("a damaged bundle");

    for (auto count = reader.Number<uint32_t>(); count > 0; --count) {
        Entry entry{reader.Text(), reader.Number<uint64_t>(), reader.Number<uint64_t>()};
        if (entry.at > size || entry.size > size - entry.at) throw Error("a damaged bundle");
        entries_.Add(std::move(entry));
    }
    for (auto count = reader.Number<uint32_t>(); count > 0; --count) needs_.Add(reader.Text());
}

std::shared_ptr<const BundleFile> BundleFile::Open(const std::string& path, uint32_t crc, size_t offset) {
    return std::make_shared<BundleFile>(FileBytes(path, offset), crc);
}

// ---- open bundles ---------------------------------------------------------------------------------------------------

namespace {

// All of them are one source of files: thousands can be open.
struct OpenFiles final : AssetSource {
    struct File {
        std::shared_ptr<const BundleFile> bundle;
        const BundleFile::Entry* entry;
        std::string_view bytes() const { return bundle->Bytes(*entry); }
    };
    std::mutex lock;
    std::unordered_map<std::string, List<File>> files;  // of several under one path the newest counts

    // Both tell which file the path stood for, when it now stands for other bytes.
    const BundleFile::Entry* Add(const std::string& path, File file) {
        std::lock_guard hold(lock);
        auto& same = files[path];
        const auto* hidden = same.empty() || same.Last().bytes() == file.bytes() ? nullptr : same.Last().entry;
        same.Add(std::move(file));
        return hidden;
    }
    const BundleFile::Entry* Remove(const std::string& path, const BundleFile::Entry& entry) {
        std::lock_guard hold(lock);
        auto& same = files[path];
        const File newest = same.Last();
        std::erase_if(same, [&](const File& file) { return file.entry == &entry; });
        const bool changed = newest.entry == &entry && (same.empty() || same.Last().bytes() != newest.bytes());
        if (same.empty()) files.erase(path);
        return changed ? &entry : nullptr;
    }
    // Another file with the same bytes under the same path: what was made of the one serves both.
    const BundleFile::Entry* Twin(const std::string& path, const BundleFile::Entry& entry) {
        std::lock_guard hold(lock);
        const auto& same = files[path];
        const auto own = std::ranges::find(same, &entry, &File::entry);
        const auto twin = std::ranges::find_if(same, [&](auto& f) { return f.entry != &entry && f.bytes() == own->bytes(); });
        return twin == same.end() ? nullptr : twin->entry;
    }
    std::optional<std::string> Read(const std::string& path) override {
        std::unique_lock hold(lock);
        auto same = files.find(path);
        if (same == files.end()) return {};
        const File file = same->second.Last();
        hold.unlock();
        return std::string(file.bytes());
    }
    std::string Place(const std::string& path) override {  // as it is written: assets are found by the names that this gives them
        std::lock_guard hold(lock);
        auto same = files.find(path);
        return same == files.end() ? path : same->second.Last().entry->path;
    }
    std::vector<std::string> Files(const std::string& prefix) override {
        std::lock_guard hold(lock);
        std::vector<std::string> paths;
        for (const auto& [path, file] : files)
            if (path.starts_with(prefix)) paths.push_back(path);
        std::sort(paths.begin(), paths.end());
        return paths;
    }

    static OpenFiles& the() {
        static const auto source = [] {
            auto made = std::make_shared<OpenFiles>();
            AddAssetSource(made);
            return made;
        }();
        return *source;
    }
};

List<Ref<Bundle>> open;
std::unordered_map<const BundleFile::Entry*, List<Ref<Object>>> hiddenAssets;  // made of a file before a newer one took its path

std::string FileName(const std::string& path) { return path.substr(path.rfind('/') + 1); }
std::string Stem(const std::string& path) { return path.substr(0, path.rfind('.')); }

// Scenes are looked for by their name alone, wherever they were packed.
std::string PathInSource(const BundleFile::Entry& entry) {
    return Lower(entry.path.ends_with(".scene") ? "scenes/" + FileName(entry.path) : entry.path);
}

// Hundreds of bundles may be asked for in one frame, and storage gains nothing from as many threads.
class Readers {
public:
    void Add(std::function<void()> read) {
        std::lock_guard hold(lock);
        waiting.push_back(std::move(read));
        if (working == Most) return;
        ++working;
        Jobs::Run([this] {
            while (auto next = Next()) next();
        });
    }

private:
    std::function<void()> Next() {
        std::lock_guard hold(lock);
        if (waiting.empty()) {
            --working;
            return nullptr;
        }
        auto next = std::move(waiting.front());
        waiting.pop_front();
        return next;
    }

    static constexpr int Most = 4;
    std::mutex lock;
    std::deque<std::function<void()>> waiting;
    int working = 0;
};
Readers& readers = *new Readers;  // never destroyed: a worker may outlive the end of main

template<class F> std::shared_ptr<BundleRequest> Start(const std::string& place, F read) {
    auto result = std::make_shared<std::promise<std::shared_ptr<const BundleFile>>>();
    auto request = std::make_shared<BundleRequest>(result->get_future(), place);
    readers.Add([result, read = std::move(read)]() mutable {
        try {
            result->set_value(read());
        } catch (...) {
            result->set_exception(std::current_exception());
        }
    });
    return request;
}

}

BundleRequest::BundleRequest(std::future<std::shared_ptr<const BundleFile>> file, std::string place)
    : file(std::move(file)), place(std::move(place)) {}

bool BundleRequest::done() const { return !file.valid() || file.wait_for(std::chrono::seconds(0)) == std::future_status::ready; }

Ref<Bundle> BundleRequest::bundle() {
    if (file.valid()) Guarded(place, [&] { opened = Bundle::Open(file.get()); });
    return opened;
}

std::shared_ptr<BundleRequest> Bundle::LoadFileAsync(const std::string& path, uint32_t crc, size_t offset) {
    return Start(path, [=] { return BundleFile::Open(path, crc, offset); });
}
std::shared_ptr<BundleRequest> Bundle::LoadMemoryAsync(std::string bytes, uint32_t crc) {
    return Start("bundle in memory", [bytes = std::make_shared<std::string>(std::move(bytes)), crc] {
        return std::make_shared<const BundleFile>(std::move(*bytes), crc);
    });
}
Ref<Bundle> Bundle::LoadFile(const std::string& path, uint32_t crc, size_t offset) {
    Ref<Bundle> bundle;
    Guarded(path, [&] { bundle = Open(BundleFile::Open(path, crc, offset)); });
    return bundle;
}
Ref<Bundle> Bundle::LoadMemory(std::string bytes, uint32_t crc) {
    Ref<Bundle> bundle;
    Guarded("bundle in memory", [&] { bundle = Open(std::make_shared<const BundleFile>(std::move(bytes), crc)); });
    return bundle;
}

Ref<Bundle> Bundle::Open(std::shared_ptr<const BundleFile> content) {
    auto bundle = New<Bundle>();
    bundle->file = content;
    for (const auto& entry : content->entries()) {
        (entry.path.ends_with(".scene") ? bundle->scenePaths_ : bundle->assetNames_).Add(entry.path);
        const std::string path = PathInSource(entry);
        if (auto* hidden = OpenFiles::the().Add(path, {content, &entry})) hiddenAssets[hidden].AddRange(ForgetAsset(path));
    }
    open.Add(bundle);
    return bundle;
}

const List<Ref<Bundle>>& Bundle::all() { return open; }

Ref<Object> Bundle::LoadPath(const std::string& path, const Class& as) { return CanBeMade(path, as) ? LoadAsset(path, as) : Ref<Object>(); }

Ref<Object> Bundle::Load(const std::string& name, const Class& as) {
    using Form = std::string (*)(const std::string& path);
    static constexpr Form forms[] = {[](const std::string& path) { return path; }, FileName, Stem,
                                     [](const std::string& path) { return Stem(FileName(path)); }};
    const std::string wanted = Lower(name);
    for (Form form : forms) {
        for (const std::string& path : assetNames_) {
            if (Lower(form(path)) != wanted) continue;
            if (auto asset = LoadPath(path, as)) return asset;
        }
    }
    return {};
}

List<Ref<Object>> Bundle::LoadAll() {
    List<Ref<Object>> assets;
    for (const std::string& path : assetNames_) {
        if (auto asset = LoadPath(path, classOf<Object>)) assets.Add(asset);
    }
    return assets;
}

// Objects are made on the main thread alone, so nothing is gained by making them later.
std::shared_ptr<AssetRequest> Bundle::LoadAsync(const std::string& name) {
    auto asset = Load(name);
    return std::make_shared<AssetRequest>(AssetRequest{true, asset ? List<Ref<Object>>{asset} : List<Ref<Object>>()});
}
std::shared_ptr<AssetRequest> Bundle::LoadAllAsync() { return std::make_shared<AssetRequest>(AssetRequest{true, LoadAll()}); }

void Bundle::Unload(bool destroyAssets) {
    if (!file) return;
    Ref<Bundle> keep(this);
    for (const auto& entry : file->entries()) {
        const std::string path = PathInSource(entry);
        auto assets = hiddenAssets.extract(&entry);
        auto made = assets ? std::move(assets.mapped()) : List<Ref<Object>>();
        if (auto* twin = assets ? OpenFiles::the().Twin(path, entry) : nullptr) hiddenAssets[twin].AddRange(std::exchange(made, {}));
        if (OpenFiles::the().Remove(path, entry)) made.AddRange(ForgetAsset(path));
        for (const auto& asset : made)
            if (destroyAssets) DestroyNow(asset);
    }
    open.Remove(keep);
    file = nullptr;
    DestroyNow(keep);
}

void Bundle::UnloadEverything(bool destroyAssets) {
    while (!open.empty()) open.Last()->Unload(destroyAssets);
}

static const AtStage closing(Stage::Stopping, [] { Bundle::UnloadEverything(false); });

// ---- the manifest ---------------------------------------------------------------------------------------------------

// {"bundles": {"ui/panel.prefab": ["ui/button.png"]}, "variants": ["ui.hd"]}
static const Importer manifests({".manifest"}, classOf<BundleManifest>,
                                [](const std::string& bytes, const std::string& path) -> Ref<Object> {
                                    auto manifest = New<BundleManifest>();
                                    const Json json = Json::Parse(bytes, path);
                                    for (const auto& [bundle, needs] : json["bundles"].members()) {
                                        auto& list = manifest->bundles[bundle];
                                        for (const Json& name : needs.items()) list.Add(name.text());
                                    }
                                    for (const Json& name : json["variants"].items()) manifest->variants.Add(name.text());
                                    return manifest;
                                });

List<std::string> BundleManifest::All() const {
    List<std::string> names;
    for (const auto& [name, needs] : bundles) names.Add(name);
    return names;
}
List<std::string> BundleManifest::Dependencies(const std::string& bundle) const {
    auto needs = bundles.find(bundle);
    return needs == bundles.end() ? List<std::string>() : needs->second;
}

// ---- the cache on disk ----------------------------------------------------------------------------------------------

namespace BundleCache {

namespace fs = std::filesystem;

static fs::path folder;
static int64_t mostBytes = 0;

// None without a cache, and for a name that would lead out of it.
static std::optional<fs::path> PathOf(const std::string& name, const std::string& hash) {
    return folder.empty() ? std::nullopt : PathBelow(folder, name.substr(0, name.find('.')) + "/" + HashText(hash) + "/__data");
}

std::string HashText(std::string hash) {
    const std::string none(32, '0');
    if (hash.size() != none.size()) return none;
    for (char& digit : hash) {
        digit = char(std::tolower(static_cast<unsigned char>(digit)));
        if (!std::isxdigit(static_cast<unsigned char>(digit))) return none;
    }
    return hash;
}

void Use(const std::string& path, int64_t most) {
    fs::create_directories(path);
    folder = path;
    mostBytes = most;
}

std::string Find(const std::string& name, const std::string& hash) {
    std::error_code none;
    const auto path = PathOf(name, hash);
    if (!path || !fs::is_regular_file(*path, none)) return "";
    fs::last_write_time(*path, fs::file_time_type::clock::now(), none);  // when it was last used
    return path->string();
}

// Looking through thousands of files takes a while: not for the main thread.
static void Trim(const fs::path& folder, int64_t most) {
    try {
        std::multimap<fs::file_time_type, fs::path> byAge;
        int64_t total = 0;
        for (const auto& each : fs::recursive_directory_iterator(folder)) {
            if (!each.is_regular_file() || each.path().filename() != "__data") continue;  // not what is being written
            total += int64_t(each.file_size());
            byAge.emplace(each.last_write_time(), each.path());
        }
        for (auto& [time, path] : byAge) {
            if (total <= most) break;
            if (fs::last_write_time(path) != time) continue;  // used since then
            total -= int64_t(fs::file_size(path));
            fs::remove(path);
        }
    } catch (const fs::filesystem_error&) {}  // files come and go meanwhile; the next one looks again
}

void Store(const std::string& name, const std::string& hash, std::string_view bytes) {
    const auto path = PathOf(name, hash);
    if (!path) return;
    Guarded("bundle cache", [&] {
        const std::string fresh = path->string() + "tmp";
        fs::create_directories(path->parent_path());
        std::ofstream file(fresh, std::ios::binary);
        file << bytes;
        file.close();
        if (!file) {
            fs::remove(fresh);  // it may be what has filled the storage
            throw Error("can't write " + path->string());
        }
        fs::rename(fresh, *path);

        static std::atomic<bool> trimming = false;
        if (trimming.exchange(true)) return;
        Jobs::Run([folder = folder, most = mostBytes] {
            Trim(folder, most);
            trimming = false;
        });
    });
}

}

}

DESCRIBE(engine::Bundle, engine::Object) {
    VIEWS(assetNames, scenePaths)
    METHOD(Load, [](Ref<Self> self, const std::string& name, const engine::Class* as) {
        return self->Load(name, as ? *as : engine::classOf<engine::Object>);
    })
    METHODS(LoadAll, Unload)
}
DESCRIBE(engine::BundleRequest) {
    VIEWS(done, progress)
    METHODS(bundle)
}
DESCRIBE(engine::AssetRequest) { FIELDS(done, assets) }
DESCRIBE(engine::BundleManifest, engine::Asset) {
    STATE(bundles, variants)
    METHODS(All, Dependencies, WithVariant)
}
