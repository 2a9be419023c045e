#include "engine/core/engine.h"
#include "engine/data/archive.h"
#include "engine/data/codec.h"
#include "engine/data/jobs.h"
#include "engine/data/text.h"
#include "engine/device/app.h"
#include "framework/assets/AssetBundleManager.h"
#include "framework/assets/download/BgDownloadFileMgr.h"
#include "framework/assets/download/FSMgr.h"
#include "framework/assets/pools/GameObjectPool.h"
#include "framework/core/FileEd.h"
#include "framework/main/utility/Utility.h"
#include <cerrno>
#include <fnmatch.h>
#include <fstream>

namespace fs = std::filesystem;

// Open archives, for scripts that work on them entry by entry.
DESCRIBE(engine::ZipReader) {
    METHOD(New, [](const std::string& path) { return std::make_shared<ZipReader>(path); })
}
DESCRIBE(engine::ZipWriter) {
    METHODS(Close)
    METHOD(New, [](const std::string& path, int level = 6, const std::string& password = {}) {
        return std::make_shared<ZipWriter>(path, level, password);
    })
}

namespace Dravo::Script {
using namespace Base;

// ---- files -------------------------------------------------------------------------------------------------------------------------

bool Utility::FileIsExist(const std::string& path) {
    REPLACEABLE_STATIC(FileIsExist, path);
    std::error_code unknown;
    return !path.empty() && fs::is_regular_file(path, unknown);
}

Utility::MaybeBytes Utility::ReadAllBytes(const std::string& path) {
    REPLACEABLE_STATIC(ReadAllBytes, path);
    if (!FileIsExist(path)) return {};
    std::ifstream in(path, std::ios::binary);
    std::string bytes((std::istreambuf_iterator<char>(in)), {});
    if (!in) throw Error(path + " can't be read");
    return bytes;
}

std::string Utility::ReadTextFile(const std::string& path) {
    REPLACEABLE_STATIC(ReadTextFile, path);
    return FileIsExist(path) ? Common::FileEd::ReadAllText(path).value_or("") : "";
}

bool Utility::WriteTextFile(const std::string& path, const std::string& szData) {
    REPLACEABLE_STATIC(WriteTextFile, path, szData);
    if (path.empty()) return false;
    const std::string fresh = path + ".tmp";  // the old content stays until the new one is on the disk
    std::ofstream out(fresh, std::ios::binary);
    out << szData;
    out.close();
    std::error_code failed(out ? 0 : errno ? errno : EIO, std::generic_category());
    if (out && !Guarded("saving", [&] { FileStream(fresh, FileStream::Read).Flush(); })) failed = std::make_error_code(std::errc::io_error);
    if (!failed) fs::rename(fresh, path, failed);
    if (!failed) return true;
    std::error_code alreadyGone;
    fs::remove(fresh, alreadyGone);
    GameObjectPool::PrintError(path + ": " + failed.message());
    return false;
}

// The names in a folder that match a pattern with * and ?, in order.
static List<std::string> FilesIn(const fs::path& folder, const std::string& pattern, bool below) {
    List<std::string> files;
    const std::string plain = Replace(pattern, "[", "[[]");
    auto take = [&](const fs::directory_entry& e) {
        if (e.is_regular_file() && fnmatch(plain.c_str(), e.path().filename().c_str(), FNM_NOESCAPE) == 0) files.Add(e.path().string());
    };
    if (below)
        for (auto& e : fs::recursive_directory_iterator(folder)) take(e);
    else
        for (auto& e : fs::directory_iterator(folder)) take(e);
    std::sort(files.begin(), files.end());
    return files;
}

void Utility::SearchFiles(const std::string& path, const std::string& pattern, List<std::string>& files) {
    REPLACEABLE_STATIC(SearchFiles, path, pattern, files);
    files = FilesIn(App::dataPath() + path, pattern, true);
}
List<std::string> Utility::GetFiles(const std::string& path) {
    REPLACEABLE_STATIC(GetFiles, path);
    return FilesIn(path, "*", false);
}
List<std::string> Utility::GetFiles(const std::string& path, const std::string& searchPattern, int searchOption) {
    REPLACEABLE_STATIC(GetFiles, path, searchPattern, searchOption);
    const auto folder = fs::path(path).parent_path();  // "a/b" names the folder a, "a/b/" the folder a/b
    return fs::is_directory(folder) ? FilesIn(folder, searchPattern, searchOption == 1) : List<std::string>();
}

// ---- unpacking ---------------------------------------------------------------------------------------------------------------------

static std::atomic<int> codePage = 65001;  // UTF-8

void Utility::SetZipDefaultCodePage(int page) {
    REPLACEABLE_STATIC(SetZipDefaultCodePage, page);
    codePage = page;
}

static std::string NameOf(const ZipEntry& entry) {
    const int page = codePage;
    auto name = entry.utf8Name || page == 65001 ? std::nullopt : FromEncoding(entry.name, "CP" + std::to_string(page));
    return name ? *name : ValidUtf8(entry.name);
}

template<class Zip> static Zip& Given(const std::shared_ptr<Zip>& zip) {
    if (!zip) throw Error("an open archive expected, not nil");
    return *zip;
}

bool Utility::DecompressFile(const std::shared_ptr<ZipReader>& zipInputStream, const std::string& zipedFilePath,
                             const std::string& saveDirectoryPath, const std::string& password) {
    REPLACEABLE_STATIC(DecompressFile, zipInputStream, zipedFilePath, saveDirectoryPath, password);
    for (auto& entry : Given(zipInputStream).entries()) {
        const auto name = Replace(NameOf(entry), "\\", "/");
        if (name.ends_with('/') || name.empty()) {
            LogWarning("decompressPath fileName is empty:" + name);
            continue;
        }
        const auto target = PathBelow(saveDirectoryPath, name);
        if (!target) {
            LogWarning("DecompressFile: " + name + " would leave its folder");
            continue;
        }
        if (std::error_code failed; !fs::create_directories(target->parent_path(), failed) && failed) {
            LogError("DecompressFile Exception:" + target->parent_path().string() + ": " + failed.message());
            return false;
        }
        const std::string fresh = target->string() + ".unpacking";  // the old file stays when the archive is damaged
        try {
            std::ofstream out(fresh, std::ios::binary);
            zipInputStream->Read(
                entry, [&](std::string_view piece) { out << piece; }, password);
            out.close();
            if (!out) throw Error(target->string() + " can't be written");
            fs::rename(fresh, *target);
        } catch (const std::exception& e) {
            std::error_code gone;
            fs::remove(fresh, gone);
            LogError(std::string("DecompressFile read Exception:") + e.what());
            return false;
        }
    }
    return true;
}

static bool Unpack(const std::string& archive, const std::string& folder, const std::string& password, const char* failure) {
    if (folder.empty() || !Utility::FileIsExist(archive)) return false;
    try {
        Utility::SetZipDefaultCodePage(65001);
        return Utility::DecompressFile(std::make_shared<ZipReader>(archive), archive, folder, password);
    } catch (const std::exception& e) {
        LogError(failure + std::string(e.what()));
        return false;
    }
}

// One archive after the other: each ends with its deletions, so that the next one may use the same folder.
struct Extraction {
    std::function<bool()> unpack;
    std::function<void(bool)> tell;
    std::function<void()> cleanUp;
};
static std::deque<Extraction> extractions;  // of the main thread; the first one is at work
static const AtStage filesStopping(Stage::Stopping, [] { extractions.clear(); });

static void NextExtraction() {
    if (extractions.empty()) return;
    auto ok = std::make_shared<bool>(false);
    Jobs::Run([ok, unpack = extractions.front().unpack] { *ok = unpack(); },
              [ok] {
                  Guarded("DecompressFileAsync", [&] { extractions.front().tell(*ok); });
                  auto done = [] {
                      extractions.pop_front();
                      NextExtraction();
                  };
                  if (*ok && extractions.front().cleanUp) Jobs::Run(extractions.front().cleanUp, done);
                  else done();
              });
}
static void Extract(Extraction job) {
    extractions.push_back(std::move(job));
    if (extractions.size() == 1) NextExtraction();
}

void Utility::DecompressFileAsync(const std::string& zipedFilePath, const std::string& saveDirectoryPath,
                                  const Callback<void(std::string)>& callback, const std::string& password) {
    REPLACEABLE_STATIC(DecompressFileAsync, zipedFilePath, saveDirectoryPath, callback, password);
    Extract({[=] { return Unpack(zipedFilePath, saveDirectoryPath, password, "DecompressFile Exception:"); },
             [=](bool ok) { callback.Try(ok ? "true" : "false"); },
             {}});
}

// A bundle's file in the download cache, borrowed so that no download writes it meanwhile.
struct CacheFile {
    const std::string path, fresh = path + ".tmp";
    const std::shared_ptr<FileStream> stream = FSMgr::Instance().Get(path);

    ~CacheFile() {
        if (!stream) return;
        std::error_code gone;
        fs::remove(fresh, gone);
        if (fs::file_size(path, gone) == 0) fs::remove(path, gone);  // only the borrowing made it
        FSMgr::Instance().Return(path, stream);
    }
};

// Whole or not at all, and only if it is what the content host's list says.
static bool CopyChecked(const fs::path& source, const CacheFile& target, int64_t size, int64_t crc) {
    fs::copy_file(source, target.fresh, fs::copy_options::overwrite_existing);
    const FileStream copy(target.fresh, FileStream::Read);
    if (copy.Length() != size || (crc != 0 && Crc32Of(copy) != crc)) return false;
    fs::rename(target.fresh, target.path);
    return true;
}

// Puts the bundles that an archive held into the download cache, where they are the version that the content host names.
static void UpdateNewCachingFiles(const std::string& folder) try {
    const auto list = fs::path(folder) / "files.txt";
    const auto text = Utility::ReadAllBytes(list.string());
    if (!text) return LogError("==DecompressFileAsync await UpdateNewCachingFiles files.txt not exist: " + list.string());
    auto unpacked = hashCheck::Parse(*text);
    if (!unpacked) throw Error("files.txt is no file list");
    for (auto& bundle : unpacked->GetNames()) {
        auto remote = AssetBundleManager::hashRemote();
        if (!remote) return;
        if (!IsSafeFileName(bundle) || remote->GetEntry(bundle).empty()) {
            LogWarning("==DecompressFileAsync not in the remote list:" + bundle);
            continue;
        }
        const auto source = fs::path(folder) / bundle;
        const auto mine = unpacked->GetCheckSumStr(bundle), theirs = remote->GetCheckSumStr(bundle);
        if (mine != theirs) {
            LogWarning("==DecompressFileAsync CRC不一致:" + bundle + ", " + mine + " <=> " + theirs);
            continue;
        }
        if (!fs::exists(source)) {
            LogWarning("==DecompressFileAsync 文件不存在:" + source.string());
            continue;
        }
        const CacheFile target{BgDownloadFileMgr::GetNewCachingDataPath(bundle)};
        if (!target.stream) LogWarning("==DecompressFileAsync used by other module: " + target.path);
        else if (CopyChecked(source, target, remote->GetSize(bundle), remote->GetCheckSum(bundle))) {
            AssetBundleManager::SaveCachingHash(bundle);
            BgDownloadFileMgr::DeleteOldVersions(bundle);
        } else LogWarning("==DecompressFileAsync not what its list says:" + source.string());
    }
} catch (const std::exception& e) {
    LogError(std::string("update NewCaching Error:") + e.what());
}

void Utility::DecompressFileAndUpdateNewCachingAsync(const std::string& zipedFilePath, const std::string& saveDirectoryPath,
                                                     const Callback<void(std::string, std::string)>& callback, const std::string& url,
                                                     bool updateNewCaching, bool deleteZipFile, bool deleteSaveDirPath,
                                                     const std::string& password) {
    REPLACEABLE_STATIC(DecompressFileAndUpdateNewCachingAsync, zipedFilePath, saveDirectoryPath, callback, url, updateNewCaching,
                       deleteZipFile, deleteSaveDirPath, password);
    auto unpack = [=] {
        const bool ok = Unpack(zipedFilePath, saveDirectoryPath, password, "DecompressFile Error:");
        if (ok && updateNewCaching) UpdateNewCachingFiles(saveDirectoryPath);
        return ok;
    };
    auto cleanUp = [=] {
        std::error_code failed;
        if (deleteZipFile && !fs::remove(zipedFilePath, failed) && failed) LogError("deleteZipFile Error:" + failed.message());
        if (!deleteSaveDirPath) return;
        fs::remove_all(saveDirectoryPath, failed);
        if (failed) LogError("deleteSaveDirPath Error:" + failed.message());
    };
    Extract({unpack, [=](bool ok) { callback.Try(ok ? "true" : "false", url); }, cleanUp});
}

// ---- packing -----------------------------------------------------------------------------------------------------------------------

static std::string CleanName(std::string name) {
    std::replace(name.begin(), name.end(), '\\', '/');
    if (name.size() > 1 && name[1] == ':') name.erase(0, 2);
    return name.erase(0, std::min(name.find_first_not_of('/'), name.size()));
}

static void Add(ZipWriter& zip, const fs::path& file, const std::string& name, bool utf8Name) {
    std::error_code unknown;
    if (!fs::is_regular_file(file, unknown) || zip.Is(file)) return;
    zip.utf8Names = utf8Name;
    zip.AddFile(CleanName(name), file);
}

void Utility::CompressFile(const std::string& rootDirPath, const std::shared_ptr<ZipWriter>& zipStream, const Bytes& buffer,
                           const std::string& filePath, int access, int share) {
    REPLACEABLE_STATIC(CompressFile, rootDirPath, zipStream, buffer, filePath, access, share);
    Add(Given(zipStream), fs::path(rootDirPath) / filePath, filePath, true);
}

void Utility::CompressFolder(const std::string& path, const std::shared_ptr<ZipWriter>& zipStream, int folderOffset, int access,
                             int share) {
    REPLACEABLE_STATIC(CompressFolder, path, zipStream, folderOffset, access, share);
    std::vector<fs::path> folders;
    for (auto& e : fs::directory_iterator(path)) {
        if (e.is_directory()) folders.push_back(e.path());
        else Add(Given(zipStream), e.path(), e.path().string().substr(size_t(folderOffset)), false);
    }
    for (auto& folder : folders) CompressFolder(folder.string(), zipStream, folderOffset, 1, 3);
}

void Utility::CreateZip(const std::string& outPathName, const std::string& password, const std::string& rootDirPath,
                        const List<std::string>& fileList, int zipLevel, int access, int share) {
    REPLACEABLE_STATIC(CreateZip, outPathName, password, rootDirPath, fileList, zipLevel, access, share);
    auto zip = std::make_shared<ZipWriter>(outPathName, zipLevel, password);
    for (auto& file : fileList) CompressFile(rootDirPath, zip, {}, file, access, share);
    zip->Close();
}

void Utility::CreateZip(const std::string& outPathName, const std::string& password, const std::string& folderName, int zipLevel,
                        int access, int share) {
    REPLACEABLE_STATIC(CreateZip, outPathName, password, folderName, zipLevel, access, share);
    auto zip = std::make_shared<ZipWriter>(outPathName, zipLevel, password);
    CompressFolder(folderName, zip, int(folderName.size()) + !folderName.ends_with('/'), access, share);
    zip->Close();
}

}
