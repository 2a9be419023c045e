#include "engine/data/archive.h"
#include "engine/core/engine.h"
#include "engine/data/codec.h"
#include "engine/data/text.h"
#include <fstream>
#include <minizip/unzip.h>
#include <minizip/zip.h>
#include <minizip/crypt.h>
#include <mutex>
#include <unordered_map>

namespace engine {

static constexpr unsigned encryptedFlag = 1, laterSizeFlag = 1 << 3, utf8Flag = 1 << 11, madeOnUnix = 3 << 8 | 20;

// The library takes an archive without entries, which begins with its end record, for a damaged one.
static bool IsEmptyArchive(std::string_view bytes) {
    using namespace std::string_view_literals;
    return bytes.size() >= 22 && bytes.starts_with("PK\5\6\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0"sv);
}

struct ZipReader::Table {
    std::vector<ZipEntry> entries;
    std::unordered_map<std::string_view, const ZipEntry*> byName;
};

struct ZipReader::Data {
    unzFile file = nullptr;
    std::string bytes;
    std::shared_ptr<const Table> table = std::make_shared<const Table>();

    ~Data() {
        if (file) unzClose(file);
    }

    void Index(const std::string& place) {
        if (!file) throw Error(Format("{}: not a zip archive", place));
        auto made = std::make_shared<Table>();
        for (int code = unzGoToFirstFile(file); code != UNZ_END_OF_LIST_OF_FILE; code = unzGoToNextFile(file)) {
            unz_file_info64 info;
            unz64_file_pos at;
            if (code == UNZ_OK) code = unzGetCurrentFileInfo64(file, &info, nullptr, 0, nullptr, 0, nullptr, 0);
            ZipEntry entry;
            if (code == UNZ_OK) {
                entry.name.resize(info.size_filename);
                code = unzGetCurrentFileInfo64(file, &info, entry.name.data(), info.size_filename, nullptr, 0, nullptr, 0);
            }
            if (code != UNZ_OK || unzGetFilePos64(file, &at) != UNZ_OK) throw Error(Format("{}: a damaged zip archive", place));
            entry.utf8Name = info.flag & utf8Flag;
            entry.size = info.uncompressed_size;
            entry.crc = uint32_t(info.crc);
            const auto& t = info.tmu_date;
            const Date date{int(t.tm_year), int(t.tm_mon) + 1, int(t.tm_mday), int(t.tm_hour), int(t.tm_min), int(t.tm_sec)};
            entry.time = date.localMilliseconds() / 1000;
            entry.at[0] = at.pos_in_zip_directory;
            entry.at[1] = at.num_of_file;
            made->entries.push_back(std::move(entry));
        }
        for (auto& entry : made->entries) made->byName.emplace(entry.name, &entry);
        table = made;
    }
};

ZipReader::ZipReader(std::unique_ptr<Data> data) : data(std::move(data)) {}
ZipReader::ZipReader(ZipReader&&) = default;
ZipReader::~ZipReader() = default;

ZipReader::ZipReader(const std::string& path) : data(std::make_unique<Data>()) {
    char head[22] = {};
    std::ifstream in(path, std::ios::binary);
    if (in.read(head, sizeof head) && IsEmptyArchive({head, sizeof head})) return;
    data->file = unzOpen64(path.c_str());
    data->Index(path);
}
ZipReader::ZipReader(const std::string& path, const ZipReader& other) : data(std::make_unique<Data>()) {
    data->file = unzOpen64(path.c_str());
    data->table = other.data->table;
}

ZipReader ZipReader::Of(std::string bytes) {
    auto data = std::make_unique<Data>();
    data->bytes = std::move(bytes);
    if (IsEmptyArchive(data->bytes)) return ZipReader(std::move(data));
    zlib_filefunc64_def functions;
    fill_fopen64_filefunc(&functions);
    functions.opaque = &data->bytes;
    functions.zopen64_file = [](void* bytes, const void*, int) -> void* {
        auto& all = *static_cast<std::string*>(bytes);
        return all.empty() ? nullptr : fmemopen(all.data(), all.size(), "rb");
    };
    data->file = unzOpen2_64("", &functions);
    data->Index("the bytes given");
    return ZipReader(std::move(data));
}

const std::vector<ZipEntry>& ZipReader::entries() const { return data->table->entries; }

const ZipEntry* ZipReader::Find(std::string_view name) const {
    auto found = data->table->byName.find(name);
    return found == data->table->byName.end() ? nullptr : found->second;
}

// The library as packaged can't encrypt; its header can.
class ZipCipher {
public:
    explicit ZipCipher(const std::string& password) { init_keys(password.c_str(), keys, table); }
    void Decrypt(char* bytes, size_t count) {
        for (size_t i = 0; i < count; ++i) {
            int c = static_cast<unsigned char>(bytes[i]);
            zdecode(keys, table, c);
            bytes[i] = char(c);
        }
    }
    void Encrypt(char* bytes, size_t count) {
        for (size_t i = 0; i < count; ++i) {
            int key, c = static_cast<unsigned char>(bytes[i]);
            bytes[i] = char(zencode(keys, table, c, key));
        }
    }

private:
    unsigned long keys[3];
    struct {  // that header wants longs or z_crc_t, depending on its version
        const z_crc_t* const crcs = get_crc_table();
        const std::vector<unsigned long> wide{crcs, crcs + 256};
        operator const unsigned long*() const { return wide.data(); }
        operator const z_crc_t*() const { return crcs; }
    } const table;
};

void ZipReader::Read(const ZipEntry& entry, const std::function<void(std::string_view)>& sink, const std::string& password) {
    auto damaged = [&] { return Error(entry.name + ": damaged in its archive" + (password.empty() ? "" : ", or the password is wrong")); };
    unzFile file = data->file;
    unz64_file_pos at{entry.at[0], entry.at[1]};
    unz_file_info64 info;
    if (unzGoToFilePos64(file, &at) != UNZ_OK) throw damaged();
    if (unzGetCurrentFileInfo64(file, &info, nullptr, 0, nullptr, 0, nullptr, 0) != UNZ_OK) throw damaged();
    bool locked = info.flag & encryptedFlag;
    if (locked && password.empty()) throw Error(Format("{}: has a password in its archive", entry.name));
    int method, level;
    if (unzOpenCurrentFile2(file, &method, &level, locked) != UNZ_OK) throw damaged();
    struct Closer {
        unzFile file;
        ~Closer() { unzCloseCurrentFile(file); }
    } closer{file};

    std::string piece(65536, '\0'), unpacked(piece.size(), '\0');
    uint32_t crc = 0;
    uint64_t size = 0;
    auto take = [&](std::string_view bytes) {
        if ((size += bytes.size()) > entry.size) throw damaged();
        crc = Crc32(bytes, crc);
        if (!bytes.empty()) sink(bytes);
    };
    auto read = [&] {
        int count = unzReadCurrentFile(file, piece.data(), unsigned(piece.size()));
        if (count < 0) throw damaged();
        return size_t(count);
    };
    if (!locked) {
        while (size_t count = read()) take({piece.data(), count});
    } else {
        ZipCipher cipher(password);
        z_stream stream{};
        if (inflateInit2(&stream, -MAX_WBITS) != Z_OK) throw damaged();
        struct Ender {
            z_stream* stream;
            ~Ender() { inflateEnd(stream); }
        } ender{&stream};
        size_t head = 12;  // random bytes; the last is a check that errs once in 256
        for (int code = Z_OK; size_t count = read();) {
            cipher.Decrypt(piece.data(), count);
            size_t from = std::min(head, count);
            const int check = int(info.flag & laterSizeFlag ? info.dosDate >> 8 & 255 : info.crc >> 24);
            if (head && head <= count && (piece[head - 1] & 255) != check) throw damaged();
            head -= from;
            if (!method) {
                take({piece.data() + from, count - from});
                continue;
            }
            stream.next_in = reinterpret_cast<Bytef*>(piece.data() + from);
            stream.avail_in = unsigned(count - from);
            do {
                stream.next_out = reinterpret_cast<Bytef*>(unpacked.data());
                stream.avail_out = unsigned(unpacked.size());
                if (code == Z_OK) code = inflate(&stream, Z_NO_FLUSH);
                if (code != Z_OK && code != Z_STREAM_END && code != Z_BUF_ERROR) throw damaged();
                if (code == Z_BUF_ERROR) code = Z_OK;
                take({unpacked.data(), unpacked.size() - stream.avail_out});
            } while (!stream.avail_out);
        }
    }
    if (crc != entry.crc || size != entry.size) throw damaged();
}

std::string ZipReader::Read(const ZipEntry& entry, size_t largest, const std::string& password) {
    if (entry.size > largest) throw Error(Format("{}: {} bytes in its archive are too many", entry.name, entry.size));
    std::string all;
    Read(
        entry, [&](std::string_view piece) { all += piece; }, password);
    return all;
}

// ---- writing -------------------------------------------------------------------------------------------------------------------

ZipWriter::ZipWriter(const std::string& path, int level, std::string password)
    : file(zipOpen64(path.c_str(), APPEND_STATUS_CREATE)), path(path), level(level), password(std::move(password)) {
    if (!file) throw Error(Format("{}: can't be written", path));
}
ZipWriter::~ZipWriter() {
    if (file) zipClose(file, nullptr);
}

// `each` hands all pieces to the function that it is given, whenever it is called.
void ZipWriter::Put(const std::string& name, int64_t time, uint64_t size, const std::function<void(const Sink&)>& each) {
    Date date = std::max(Date::Local(time * 1000), Date{1980});  // the format knows nothing earlier
    zip_fileinfo info{};
    using Number = decltype(info.tmz_date.tm_sec);  // that, too, depends on the version
    info.tmz_date = {Number(date.second), Number(date.minute),    Number(date.hour),
                     Number(date.day),    Number(date.month - 1), Number(date.year)};
    info.external_fa = (name.ends_with('/') ? 040755u : 0100644u) << 16;
    bool locked = !password.empty();
    const unsigned flags = (utf8Names ? utf8Flag : 0) | (locked ? encryptedFlag : 0);
    if (zipOpenNewFileInZip4_64(file, name.c_str(), &info, nullptr, 0, nullptr, 0, nullptr, level ? Z_DEFLATED : 0, level, true, -MAX_WBITS,
                                DEF_MEM_LEVEL, Z_DEFAULT_STRATEGY, nullptr, 0, madeOnUnix, flags, size > 0xf0000000) != ZIP_OK)
        throw Error(Format("{}: can't be added to the archive", name));

    ZipCipher cipher(password);
    auto write = [&](char* bytes, size_t count) {
        if (locked) cipher.Encrypt(bytes, count);
        if (count && zipWriteInFileInZip(file, bytes, unsigned(count)) != ZIP_OK)
            throw Error(Format("{}: the archive can't be written", path.string()));
    };
    uint32_t crc = 0;
    if (locked) {
        each([&](std::string_view bytes) { crc = Crc32(bytes, crc); });
        std::string head = Sha1(Guid()).substr(0, 11) + char(crc >> 24);
        write(head.data(), head.size());
    }
    crc = 0;
    z_stream stream{};
    if (deflateInit2(&stream, level, Z_DEFLATED, -MAX_WBITS, DEF_MEM_LEVEL, Z_DEFAULT_STRATEGY) != Z_OK)
        throw Error("no memory to pack in");
    struct Ender {
        z_stream* stream;
        ~Ender() { deflateEnd(stream); }
    } ender{&stream};
    std::string packed(65536, '\0');
    auto pack = [&](std::string_view bytes, int flush) {
        stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(bytes.data()));
        stream.avail_in = unsigned(bytes.size());
        do {
            stream.next_out = reinterpret_cast<Bytef*>(packed.data());
            stream.avail_out = unsigned(packed.size());
            deflate(&stream, flush);
            write(packed.data(), packed.size() - stream.avail_out);
        } while (!stream.avail_out);
    };
    each([&](std::string_view bytes) {
        crc = Crc32(bytes, crc);
        if (level) pack(bytes, Z_NO_FLUSH);
        else write(packed.assign(bytes).data(), bytes.size());
    });
    if (level) pack({}, Z_FINISH);
    if (zipCloseFileInZipRaw64(file, size, crc) != ZIP_OK) throw Error(Format("{}: the archive can't be written", path.string()));
}

void ZipWriter::Add(const std::string& name, std::string_view bytes, int64_t time) {
    Put(name, time, bytes.size(), [&](auto& sink) {
        for (size_t at = 0; at < bytes.size(); at += 1 << 20) sink(bytes.substr(at, 1 << 20));
    });
}

bool ZipWriter::Is(const std::filesystem::path& other) const {
    std::error_code missing;
    return std::filesystem::equivalent(other, path, missing);
}

void ZipWriter::AddFile(const std::string& name, const std::filesystem::path& source) {
    if (Is(source)) throw Error(Format("{}: an archive can't hold itself", name));
    std::ifstream in(source, std::ios::binary);
    if (!in) throw Error(Format("{}: can't be read", source.string()));
    uint64_t size = std::filesystem::file_size(source);
    auto time = std::chrono::file_clock::to_sys(std::filesystem::last_write_time(source));
    Put(name, std::chrono::duration_cast<std::chrono::seconds>(time.time_since_epoch()).count(), size, [&](auto& sink) {
        std::string piece(65536, '\0');
        in.seekg(0);
        for (uint64_t left = size; left; left -= piece.size()) {  // as many bytes as there were
            piece.resize(size_t(std::min<uint64_t>(piece.size(), left)));
            if (!in.read(piece.data(), std::streamsize(piece.size()))) throw Error(Format("{}: can't be read", source.string()));
            sink(piece);
        }
    });
}

void ZipWriter::Close() {
    if (zipClose(std::exchange(file, nullptr), nullptr) != ZIP_OK) throw Error(Format("{}: the archive can't be written", path.string()));
}

std::optional<std::filesystem::path> PathBelow(const std::filesystem::path& folder, std::string_view name) {
    std::string plain(name);
    std::replace(plain.begin(), plain.end(), '\\', '/');
    if (plain.find('\0') != plain.npos || (plain.size() > 1 && plain[1] == ':')) return {};
    auto path = std::filesystem::path(plain).lexically_normal();
    if (path.empty() || path.is_absolute() || *path.begin() == "..") return {};
    return folder / path;
}

// ---- files by address ----------------------------------------------------------------------------------------------------------

namespace {

constexpr std::string_view PackageScheme = "jar:file://", FileScheme = "file://";

// The package's table is kept, as reading it takes longer than reading most of its files. Those who read have a handle each.
struct Package {
    std::mutex mutex;
    std::string path;
    std::filesystem::file_time_type written;
    std::shared_ptr<const ZipReader> reader;

    std::shared_ptr<const ZipReader> Open(const std::string& wanted) {
        std::lock_guard lock(mutex);
        std::error_code missing;
        const auto time = std::filesystem::last_write_time(wanted, missing);
        if (!reader || path != wanted || written != time) {
            reader = std::make_shared<ZipReader>(wanted);
            path = wanted;
            written = time;
        }
        return reader;
    }
};
Package& package = *new Package;  // never destroyed: a worker may outlive the end of main

const AtStage stopped(Stage::Stopped, [] {
    std::lock_guard lock(package.mutex);
    package.reader.reset();
});

// An address taken apart: a file, or one in a package.
struct Place {
    std::string path;
    std::shared_ptr<const ZipReader> package;
    const ZipEntry* entry = nullptr;
    uint64_t size;

    explicit Place(const std::string& address) : path(address.substr(address.starts_with(FileScheme) ? FileScheme.size() : 0)) {
        std::error_code missing;
        if (!address.starts_with(PackageScheme)) {
            size = std::filesystem::file_size(path, missing);
        } else if (const size_t mark = address.find("!/"); mark != address.npos) {
            path = address.substr(PackageScheme.size(), mark - PackageScheme.size());
            package = engine::package.Open(path);
            entry = package->Find(std::string_view(address).substr(mark + 2));
            size = entry ? entry->size : 0;
        }
        if (missing || (!entry && address.starts_with(PackageScheme))) throw Error("no such file");
    }
    ZipReader Reader() const { return ZipReader(path, *package); }
};

}

std::optional<uint64_t> FileSize(const std::string& address) {
    try {
        return Place(address).size;
    } catch (const Error&) {
        return std::nullopt;
    }
}

std::string FileBytes(const std::string& address, size_t offset) {
    const Place place(address);
    if (place.size < offset) throw Error("the file ends too soon");
    if (place.entry) return place.Reader().Read(*place.entry, place.size).erase(0, offset);
    std::ifstream file(place.path, std::ios::binary);
    std::string bytes(place.size - offset, '\0');
    if (!file.seekg(std::streamoff(offset)).read(bytes.data(), std::streamsize(bytes.size()))) throw Error("the file can't be read");
    return bytes;
}

void ReadPieces(const std::string& address, const std::function<void(std::string_view piece)>& sink) {
    const Place place(address);
    if (place.entry) return place.Reader().Read(*place.entry, sink);
    std::ifstream file(place.path, std::ios::binary);
    std::string piece(256 << 10, '\0');
    do {
        file.read(piece.data(), std::streamsize(piece.size()));
        if (file.gcount() > 0) sink({piece.data(), size_t(file.gcount())});
    } while (file);
    if (!file.eof()) throw Error("the file can't be read");
}

}
