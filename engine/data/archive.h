#pragma once
#include <cstdint>
#include <filesystem>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// Zip archives, with the traditional encryption where there is a password. What is damaged, or can't be read or written, throws
// Error. An archive belongs to one thread at a time.
namespace engine {

struct ZipEntry {
    std::string name;       // as stored; a folder's ends with "/", or with "\" by some packers
    bool utf8Name = false;  // whether the archive says that the name is UTF-8
    uint64_t size = 0;
    uint32_t crc = 0;
    int64_t time = 0;  // seconds since 1970
    uint64_t at[2] = {};

    bool isFolder() const { return name.ends_with('/') || name.ends_with('\\'); }
};

class ZipReader {
public:
    explicit ZipReader(const std::string& path);
    ZipReader(const std::string& path, const ZipReader& other);  // the same file for another thread: its table isn't read again
    static ZipReader Of(std::string bytes);
    ZipReader(ZipReader&&);
    ~ZipReader();

    const std::vector<ZipEntry>& entries() const;  // in the archive's order
    const ZipEntry* Find(std::string_view name) const;
    // In pieces; throws also when the whole doesn't match its checksum, as with most wrong passwords.
    void Read(const ZipEntry& entry, const std::function<void(std::string_view piece)>& sink, const std::string& password = {});
    std::string Read(const ZipEntry& entry, size_t largest, const std::string& password = {});

private:
    struct Table;
    struct Data;
    explicit ZipReader(std::unique_ptr<Data> data);
    std::unique_ptr<Data> data;
};

class ZipWriter {
public:
    explicit ZipWriter(const std::string& path, int level = 6, std::string password = {});  // level: 0 stores, 9 is the smallest
    ~ZipWriter();                                                                           // closes, without saying whether it could

    void Add(const std::string& name, std::string_view bytes, int64_t time);
    void AddFile(const std::string& name, const std::filesystem::path& file);  // what is appended to it meanwhile stays out
    bool Is(const std::filesystem::path& other) const;                         // that very file, which it can't hold
    void Close();

    bool utf8Names = true;  // what the entries say of their names

private:
    using Sink = std::function<void(std::string_view piece)>;
    void Put(const std::string& name, int64_t time, uint64_t size, const std::function<void(const Sink&)>& each);

    void* file = nullptr;
    std::filesystem::path path;
    int level;
    std::string password;
};

// Where a name from outside belongs below a folder; none when it would leave it.
std::optional<std::filesystem::path> PathBelow(const std::filesystem::path& folder, std::string_view name);

// A file by its path, by a "file://" address, or inside a package: "jar:file:///game.apk!/assets/name". Any thread.
std::optional<uint64_t> FileSize(const std::string& address);          // none: there is no such file
std::string FileBytes(const std::string& address, size_t offset = 0);  // throws Error, as does the next one
void ReadPieces(const std::string& address, const std::function<void(std::string_view piece)>& sink);

}
