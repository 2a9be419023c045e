#include "engine/core/engine.h"
#include "engine/data/archive.h"
#include "engine/data/codec.h"
#include "engine/data/jobs.h"
#include "engine/data/text.h"
#include "engine/device/app.h"
#include "framework/assets/AssetBundleManager.h"
#include "framework/assets/download/BgDownloadFileMgr.h"
#include "framework/assets/download/FSMgr.h"
#include "framework/core/utility/Utility.h"
#include "framework/util/pools/GameObjectPool.h"
#include <fnmatch.h>
#include <fstream>

namespace fs = std::filesystem;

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
    return ValidUtf8(ReadAllBytes(path).value_or(""));
}

bool Utility::WriteTextFile(const std::string& path, const std::string& szData) {
    REPLACEABLE_STATIC(WriteTextFile, path, szData);
    if (path.empty()) return false;
    const std::string fresh = path + ".tmp";                   // the old content stays until the new one is on the disk
    std::error_code failed;
    {
        std::ofstream out(fresh, std::ios::binary);
        if (!out.write(szData.data(), std::streamsize(szData.size())).flush()) failed = std::make_error_code(std::errc::io_error);
    }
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
    if (below) for (auto& e : fs::recursive_directory_iterator(folder)) take(e);
    else for (auto& e : fs::directory_iterator(folder)) take(e);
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
    const auto folder = fs::path(path).parent_path();          // "a/b" names the folder a, "a/b/" the folder a/b
    return fs::is_directory(folder) ? FilesIn(folder, searchPattern, searchOption == 1) : List<std::string>();
}

// ---- unpacking ---------------------------------------------------------------------------------------------------------------------

static std::atomic<int> codePage = 65001;                      // UTF-8

void Utility::SetZipDefaultCodePage(int page) {
    REPLACEABLE_STATIC(SetZipDefaultCodePage, page);
    codePage = page;
}

static std::string NameOf(const ZipEntry& entry) {
    const int page = codePage;
    auto name = entry.utf8Name || page == 65001 ? std::nullopt : FromEncoding(entry.name, "CP" + std::to_string(page));
    return name ? *name : ValidUtf8(entry.name);
}

bool Utility::DecompressFile(ZipReader& zipInputStream, const std::string& saveDirectoryPath, const std::string& password) {
    for (auto& entry : zipInputStream.entries()) {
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
        try {
            fs::create_directories(target->parent_path());
            std::ofstream out(*target, std::ios::binary);
            zipInputStream.Read(entry, [&](std::string_view piece) { out.write(piece.data(), std::streamsize(piece.size())); }, password);
            out.close();
            if (!out) throw Error(target->string() + " can't be written");
        } catch (const std::exception& e) {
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
        ZipReader zip(archive);
        return Utility::DecompressFile(zip, folder, password);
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
static std::deque<Extraction> extractions;                     // of the main thread; the first one is at work
static const AtStage stopping(Stage::Stopping, [] { extractions.clear(); });

static void NextExtraction() {
    if (extractions.empty()) return;
    auto ok = std::make_shared<bool>(false);
    Jobs::Run([ok, unpack = extractions.front().unpack] { *ok = unpack(); }, [ok] {
        Guarded("DecompressFileAsync", [&] { extractions.front().tell(*ok); });
        auto done = [] { extractions.pop_front(), NextExtraction(); };
        if (*ok && extractions.front().cleanUp) Jobs::Run(extractions.front().cleanUp, done); else done();
    });
}
static void Extract(Extraction job) {
    extractions.push_back(std::move(job));
    if (extractions.size() == 1) NextExtraction();
}

void Utility::DecompressFileAsync(const std::string& zipedFilePath, const std::string& saveDirectoryPath, const Callback<void(std::string)>& callback,
                                  const std::string& password) {
    REPLACEABLE_STATIC(DecompressFileAsync, zipedFilePath, saveDirectoryPath, callback, password);
    Extract({[=] { return Unpack(zipedFilePath, saveDirectoryPath, password, "DecompressFile Exception:"); },
             [=](bool ok) { callback.Try(ok ? "true" : "false"); }, {}});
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
        const auto path = BgDownloadFileMgr::GetNewCachingDataPath(bundle);
        auto stream = FSMgr::Instance().Get(path);             // kept to the end, so that no download writes the same file
        if (!stream) {
            LogWarning("==DecompressFileAsync used by other module: " + path);
            continue;
        }
        bool stored = false;
        const auto source = fs::path(folder) / bundle;
        const auto mine = unpacked->GetCheckSumStr(bundle), theirs = remote->GetCheckSumStr(bundle);
        if (mine != theirs) LogWarning("==DecompressFileAsync CRC不一致:" + bundle + ", " + mine + " <=> " + theirs);
        else if (std::error_code unknown; !fs::exists(source, unknown)) LogWarning("==DecompressFileAsync 文件不存在:" + source.string());
        else stored = Guarded(path, [&] {
            const std::string fresh = path + ".tmp";
            struct Remover { const std::string& file; ~Remover() { std::error_code gone; fs::remove(file, gone); } } remover{fresh};
            fs::copy_file(source, fresh, fs::copy_options::overwrite_existing);
            const int64_t wanted = remote->GetCheckSum(bundle);
            const bool good = int64_t(fs::file_size(fresh)) == remote->GetSize(bundle) && (wanted == 0 || int64_t(Crc32Of(FileStream(fresh, FileStream::Read))) == wanted);
            if (!good) throw Error("the unpacked file is not what its list says");
            fs::rename(fresh, path);
            AssetBundleManager::SaveCachingHash(bundle);
        });
        // An empty file was only made by the borrowing. Once the stream is returned, a download may write it.
        if (std::error_code unknown; !stored && fs::file_size(path, unknown) == 0) fs::remove(path, unknown);
        FSMgr::Instance().Return(path, stream);
    }
} catch (const std::exception& e) {
    LogError(std::string("update NewCaching Error:") + e.what());
}

void Utility::DecompressFileAndUpdateNewCachingAsync(const std::string& zipedFilePath, const std::string& saveDirectoryPath,
                                                     const Callback<void(std::string, std::string)>& callback, const std::string& url, bool updateNewCaching,
                                                     bool deleteZipFile, bool deleteSaveDirPath, const std::string& password) {
    REPLACEABLE_STATIC(DecompressFileAndUpdateNewCachingAsync, zipedFilePath, saveDirectoryPath, callback, url, updateNewCaching, deleteZipFile, deleteSaveDirPath,
                       password);
    auto unpack = [=] {
        const bool ok = Unpack(zipedFilePath, saveDirectoryPath, password, "DecompressFile Error:");
        if (ok && updateNewCaching) UpdateNewCachingFiles(saveDirectoryPath);
        return ok;
    };
    auto cleanUp = [=] {
        if (deleteZipFile) try { fs::remove(zipedFilePath); } catch (const std::exception& e) { LogError(std::string("deleteZipFile Error:") + e.what()); }
        if (deleteSaveDirPath) try { fs::remove_all(saveDirectoryPath); } catch (const std::exception& e) { LogError(std::string("deleteSaveDirPath Error:") + e.what()); }
    };
    Extract({unpack, [=](bool ok) { callback.Try(ok ? "true" : "false", url); }, cleanUp});
}

// ---- packing -----------------------------------------------------------------------------------------------------------------------

static std::string CleanName(std::string name) {
    std::replace(name.begin(), name.end(), '\\', '/');
    if (name.size() > 1 && name[1] == ':') name.erase(0, 2);
    return name.erase(0, std::min(name.find_first_not_of('/'), name.size()));
}

void Utility::CompressFile(const std::string& rootDirPath, ZipWriter& zipStream, const std::string& filePath, const std::string& archive) {
    const auto file = fs::path(rootDirPath) / filePath;
    std::error_code unknown;
    if (fs::is_regular_file(file, unknown) && !fs::equivalent(file, archive, unknown)) zipStream.AddFile(CleanName(filePath), file);
}

void Utility::CompressFolder(const std::string& path, ZipWriter& zipStream, size_t folderOffset, const std::string& archive) {
    std::vector<fs::path> folders;
    std::error_code unknown;
    for (auto& e : fs::directory_iterator(path)) {
        if (e.is_directory()) folders.push_back(e.path());
        else if (e.is_regular_file() && !fs::equivalent(e.path(), archive, unknown)) zipStream.AddFile(CleanName(e.path().string().substr(folderOffset)), e.path());
    }
    for (auto& folder : folders) CompressFolder(folder.string(), zipStream, folderOffset, archive);
}

void Utility::CreateZip(const std::string& outPathName, const std::string& password, const std::string& rootDirPath, const List<std::string>& fileList, int zipLevel,
                        int access, int share) {
    REPLACEABLE_STATIC(CreateZip, outPathName, password, rootDirPath, fileList, zipLevel, access, share);
    ZipWriter zip(outPathName, zipLevel, password);
    for (auto& file : fileList) CompressFile(rootDirPath, zip, file, outPathName);
    zip.Close();
}

void Utility::CreateZip(const std::string& outPathName, const std::string& password, const std::string& folderName, int zipLevel, int access, int share) {
    REPLACEABLE_STATIC(CreateZip, outPathName, password, folderName, zipLevel, access, share);
    ZipWriter zip(outPathName, zipLevel, password);
    zip.utf8Names = false;
    CompressFolder(folderName, zip, folderName.size() + !folderName.ends_with('/'), outPathName);
    zip.Close();
}

}
