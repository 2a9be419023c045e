#include "minigames/kits/brain_teaser/original/assets/Files.h"
#include "engine/data/text.h"
#include "engine/device/app.h"
#include "minigames/kits/brain_teaser/original/Manager.h"

namespace tqHalcyra::Plugins::Vorsane::VuCore {
namespace fs = std::filesystem;

std::string PathUtil::DataPath() {
    if (App::platform() <= Platform::IPhone) return App::persistentPath() + "/" + GameManager::GameName + "/DezoroRevo/Halcyra";
    return App::dataPath().substr(0, App::dataPath().rfind('/')) + "/Local/";
}

// The package's root, for the names in it.
static std::string PackageRoot() {
    return fs::is_directory(App::dataPath()) ? App::dataPath() + "/" : "jar:file://" + App::dataPath() + "!/";
}
std::string PathUtil::AppContentPath() {
    switch (App::platform()) {
    case Platform::Android: return PackageRoot() + "assets/";
    case Platform::IPhone: return App::dataPath() + "/Raw/";
    case Platform::Mac: return App::dataPath() + "/Resources/Data/StreamingAssets/";
    default: return App::dataPath() + "/StreamingAssets/";
    }
}

// ---- the package -------------------------------------------------------------------------------------------------------------------

std::string ApkReader::PathTransform(const std::string& pathOrName) {
    const std::string path = Replace(pathOrName, "\\", "/"), content = PathUtil::AppContentPath();
    const size_t at = path.find(content);
    return "assets/" + (at == path.npos ? path : path.substr(at + content.size()));
}
// Only Android has a folder of that name.
static std::string Place(const std::string& entry) { return PathUtil::AppContentPath() + entry.substr(std::strlen("assets/")); }
bool ApkReader::Contains(const std::string& name) { return FileSize(Place(PathTransform(name))).has_value(); }
std::optional<std::string> ApkReader::ReadAll(const std::string& name) {
    if (!Contains(name)) return {};
    return FileBytes(Place(PathTransform(name)));
}

static std::string InOwnFolder(const std::string& path) {
    const std::string home = App::persistentPath();
    return path.find(home) == path.npos ? home + "/" + path : path;
}
bool ApkReader::CopyFile(const std::string& name, const std::string& to) {
    const auto bytes = ReadAll(name);
    if (bytes) brainteaser::ResourceLoad::SaveFile(*bytes, InOwnFolder(to));
    return bytes.has_value();
}

static List<std::string> FilesOfPackage() {
    List<std::string> all;
    const fs::path package = App::dataPath();
    if (fs::is_directory(package)) {
        const fs::path content = PathUtil::AppContentPath();
        std::error_code missing;
        for (auto& entry : fs::recursive_directory_iterator(content, missing))
            if (entry.is_regular_file()) all.Add("assets/" + entry.path().lexically_relative(content).string());
    } else if (fs::exists(package)) {
        const ZipReader archive(package);
        for (auto& entry : archive.entries())
            if (!entry.isFolder()) all.Add(entry.name);
    }
    return all;
}
bool ApkReader::CopyDirectory(const std::string& name, const std::string& to) {
    if (name.empty()) return false;
    std::string folder = PathTransform(name);
    if (!folder.ends_with('/')) folder += '/';
    bool found = false;
    for (auto& file : FilesOfPackage())
        if (auto target = file.starts_with(folder) ? PathBelow(InOwnFolder(to), file) : std::nullopt) {
            brainteaser::ResourceLoad::SaveFile(FileBytes(Place(file)), target->string());
            found = true;
        }
    return found;
}

// ---- packing -----------------------------------------------------------------------------------------------------------------------

namespace {

struct Packing {
    ZipWriter archive;
    ZipHelper::ZipCallback* callback;
    int64_t time;

    bool Put(const std::string& name, const std::function<std::string()>& bytes) {
        ZipEntry entry{.name = name, .time = time};
        if (callback && !callback->OnPreZip(entry)) return false;
        const std::string all = bytes();
        archive.Add(name, all, time);
        entry.size = all.size();
        if (callback) callback->OnPostZip(entry);
        return true;
    }
    void Add(const fs::path& path, const std::string& parent) {
        const fs::path plain = path.has_filename() ? path : path.parent_path();
        if (archive.Is(plain)) return;
        const std::string name = parent + plain.filename().string();
        if (!fs::is_directory(plain)) {
            Put(name, [&] { return FileBytes(plain.string()); });
        } else if (Put(name + "/", [] { return ""; })) {
            for (auto& entry : fs::directory_iterator(plain)) Add(entry.path(), name + "/");
        }
    }
};

}

bool ZipHelper::Zip(const List<std::string>& all, const std::string& archive, const std::string& password, ZipCallback* callback, int level,
                    bool recordTime) {
    const std::string fresh = archive + ".new";
    const bool done = !archive.empty() && Guarded("[ZipDirectory]", [&] {
        Packing packing{ZipWriter(fresh, level, password), callback, recordTime ? Time::wallMilliseconds() / 1000 : 0};
        for (auto& each : all) packing.Add(each, "");
        packing.archive.Close();
        fs::rename(fresh, archive);
    });
    std::error_code none;
    if (!done) fs::remove(fresh, none);
    if (callback) callback->OnFinished(done);
    return done;
}

// ---- unpacking ---------------------------------------------------------------------------------------------------------------------

static bool Unzip(ZipReader archive, const std::string& folder, const std::string& password, ZipHelper::UnzipCallback* callback) {
    fs::create_directories(folder);
    for (auto& entry : archive.entries()) {
        if (entry.name.empty() || (callback && !callback->OnPreUnzip(entry))) continue;
        std::string bytes;
        if (!entry.isFolder())
            archive.Read(
                entry, [&](std::string_view piece) { bytes += piece; }, password);
        const bool written = Guarded("[UnzipFile]", [&] {
            const auto target = PathBelow(folder, entry.name);
            if (!target) throw Error(entry.name + " leaves its folder");
            if (entry.isFolder()) fs::create_directories(*target);
            else brainteaser::ResourceLoad::SaveFile(bytes, target->string());
        });
        if (!written) return false;
        if (callback && !entry.isFolder()) callback->OnPostUnzip(entry);
    }
    return true;
}

static bool Told(bool done, ZipHelper::UnzipCallback* callback) {
    if (callback) callback->OnFinished(done);
    return done;
}
bool ZipHelper::UnzipFile(const std::string& archive, const std::string& folder, const std::string& password, UnzipCallback* callback) {
    return Told(!archive.empty() && !folder.empty() && Unzip(ZipReader(archive), folder, password, callback), callback);
}
bool ZipHelper::UnzipBytes(std::string archive, const std::string& folder, const std::string& password, UnzipCallback* callback) {
    return Told(!archive.empty() && !folder.empty() && Unzip(ZipReader::Of(std::move(archive)), folder, password, callback), callback);
}

}
