#pragma once

#include "engine/core/asset.h"

#include <cstdint>
#include <future>

// A bundle is one file with a few assets, each under the path that games ask for. An open bundle is a source of assets:
// what its templates refer to is found in the other open bundles, so these have to be opened first.
//
//     "BNDL", u32 version = 1, u64 length of the bundle (the file may go on after it)
//     u32 number of files, for each: u32 length of its path, path, u64 place from the start, u64 size
//     u32 number of needed bundles, for each: u32 length of its name, name
//     the files' bytes
//
// Numbers lie lowest byte first.
namespace engine {

struct BundleContent {
    struct File {
        std::string path, bytes;
    };
    List<File> files;
    List<std::string> needs;  // bundles that these assets refer to
};
std::string WriteBundle(const BundleContent& content);

// The bytes of a bundle and what lies where in them. Any thread.
class BundleFile {
public:
    struct Entry {
        std::string path;
        size_t at, size;
    };

    // Throws Error for bytes that are no bundle, or not the one with this CRC-32 (0: any).
    explicit BundleFile(std::string bytes, uint32_t crc = 0);
    static std::shared_ptr<const BundleFile> Open(const std::string& path, uint32_t crc = 0, size_t offset = 0);

    const List<Entry>& entries() const { return entries_; }
    const List<std::string>& needs() const { return needs_; }
    std::string_view Bytes(const Entry& entry) const { return std::string_view(bytes_).substr(entry.at, entry.size); }

private:
    std::string bytes_;
    List<Entry> entries_;
    List<std::string> needs_;
};

class Bundle;

// An asset of a bundle, or all of them, on its way.
struct AssetRequest {
    bool done = false;
    List<Ref<Object>> assets;  // without those that are missing or broken
};

// A bundle on its way. It is polled and calls nobody back.
class BundleRequest {
public:
    BundleRequest(std::future<std::shared_ptr<const BundleFile>> file, std::string place);
    bool done() const;
    float progress() const { return done(); }
    Ref<Bundle> bundle();  // none when it can't be opened; waits when it isn't done

private:
    std::future<std::shared_ptr<const BundleFile>> file;
    std::string place;
    Ref<Bundle> opened;
};

class Bundle : public Object {
public:
    // Reading and checking happens on another thread. The file may begin with `offset` bytes that aren't read.
    static std::shared_ptr<BundleRequest> LoadFileAsync(const std::string& path, uint32_t crc = 0, size_t offset = 0);
    static std::shared_ptr<BundleRequest> LoadMemoryAsync(std::string bytes, uint32_t crc = 0);
    static Ref<Bundle> LoadFile(const std::string& path, uint32_t crc = 0, size_t offset = 0);
    static Ref<Bundle> LoadMemory(std::string bytes, uint32_t crc = 0);
    static const List<Ref<Bundle>>& all();  // the open ones

    const List<std::string>& assetNames() const { return assetNames_; }  // in the order in which they were packed
    const List<std::string>& scenePaths() const { return scenePaths_; }
    // By path or by file name, in any case of letters, with or without its ending: the first of this class, or the component of a template.
    Ref<Object> Load(const std::string& name, const Class& as = classOf<Object>);
    List<Ref<Object>> LoadAll();
    std::shared_ptr<AssetRequest> LoadAsync(const std::string& name);
    std::shared_ptr<AssetRequest> LoadAllAsync();

    // Assets that go with their bundle are destroyed objects from then on, also where something still uses them. Those of a file
    // that is open twice, with the same bytes, go with the last one.
    void Unload(bool destroyAssets);
    static void UnloadEverything(bool destroyAssets);

private:
    friend class BundleRequest;
    static Ref<Bundle> Open(std::shared_ptr<const BundleFile> content);
    static Ref<Object> LoadPath(const std::string& path, const Class& as);

    std::shared_ptr<const BundleFile> file;
    List<std::string> assetNames_, scenePaths_;
};

// Which bundle needs which: the asset of the bundle that is named after the platform.
class BundleManifest : public Asset {
public:
    std::map<std::string, List<std::string>> bundles;  // each with all that it needs, also through others
    List<std::string> variants;                        // "ui.hd", a variant of "ui"

    List<std::string> All() const;
    List<std::string> Dependencies(const std::string& bundle) const;
    const List<std::string>& WithVariant() const { return variants; }
};

// Fetched bundles that stay on disk, the least recently used of them only as long as there is room.
namespace BundleCache {

void Use(const std::string& folder, int64_t mostBytes);              // makes the folder
std::string Find(const std::string& name, const std::string& hash);  // the file's path, or ""
void Store(const std::string& name, const std::string& hash, std::string_view bytes);
std::string HashText(std::string hash);  // that of a 128-bit hash in lower case, else zeros: folders are named by it

}

}
