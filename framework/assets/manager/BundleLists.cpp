// The list files in storage, and the files that they name.
#include "framework/assets/AssetBundleManager.h"

#include "engine/data/archive.h"
#include "engine/data/codec.h"
#include "framework/assets/download/BgDownloadFileMgr.h"
#include "framework/assets/download/FSMgr.h"
#include "framework/util/log/LogHelpBase.h"

#include <filesystem>
#include <mutex>

namespace fs = std::filesystem;

namespace Dravo::Base {

// ---- files ----------------------------------------------------------------------------------------------------------

std::optional<std::string> AssetBundleManager::ReadLocalFile(const std::string& path) {
    REPLACEABLE_STATIC(ReadLocalFile, path);
    std::error_code missing;
    if (!fs::exists(path, missing)) return std::nullopt;
    try {
        return FileBytes(path);
    } catch (const std::exception& error) {
        LogError("Read [" + path + "] failed! error: " + error.what());
        return path.ends_with("backup") ? std::nullopt : ReadLocalFile(path + "backup");
    }
}

void AssetBundleManager::CheckDir(const std::string& path) {
    REPLACEABLE_STATIC(CheckDir, path);
    fs::create_directories(fs::path(path).parent_path());
}

// The new content appears under its name only once it is on disk. Until then the old one lies beside it as well, for readers
// that find the file broken.
void AssetBundleManager::SaveFile(const std::string& path, const std::string& bytes, const std::string& assetbundleName) {
    REPLACEABLE_STATIC(SaveFile, path, bytes, assetbundleName);
    LogHelpBase::LogMessage("SaveFile:" + path);
    CheckDir(path);
    static std::mutex saving;  // a bundle that is fetched twice must not be mixed
    std::lock_guard hold(saving);
    const std::string backup = path + "backup", fresh = path + "tmp";
    const bool copied = Guarded(path, [&] {
        if (!fs::exists(path)) return;
        CheckRoomFor(int64_t(fs::file_size(path) + bytes.size()));  // it must not take that of the new content, and stays if that fails
        fs::copy_file(path, backup, fs::copy_options::overwrite_existing);
    });
    std::error_code ignored;
    if (!copied) fs::remove(backup, ignored);  // half of it may be what has filled the storage
    try {
        FileStream file(fresh);
        file.Length(0);
        file.WriteAt(0, bytes.data(), bytes.size());
        file.Flush();
        fs::rename(fresh, path);
    } catch (const std::exception&) {
        if (fs::is_regular_file(fresh, ignored)) fs::remove(fresh, ignored);  // so may this
        throw;
    }
    fs::remove(backup);
}

// ---- the lists ------------------------------------------------------------------------------------------------------

static void CopyEntry(const std::shared_ptr<hashCheck>& to, const std::string& file) {
    auto remote = AssetBundleManager::hashRemote();
    if (remote && to) to->Update(file, remote->GetEntry(file));
}

void AssetBundleManager::SaveLocalHash(const std::string& name) {
    REPLACEABLE_STATIC(SaveLocalHash, name);
    CopyEntry(hashPersistent(), GetEncryPath(name, false, name));
}
void AssetBundleManager::SaveCachingHash(const std::string& name) {
    REPLACEABLE_STATIC(SaveCachingHash, name);
    CopyEntry(hashCaching(), GetEncryPath(name, false, name));
}

// One writer at a time. A list that changes meanwhile, or can't be written, stays marked.
static void Write(const std::shared_ptr<hashCheck>& list, const std::string& path, int indent) {
    static std::mutex writing;
    std::lock_guard hold(writing);
    const std::string json = list->TakeJson(indent);
    if (!Guarded(path, [&] { AssetBundleManager::SaveFile(path, json, fs::path(path).filename()); })) list->isDirty(true);
}

void AssetBundleManager::UpdateFileTxt() {
    REPLACEABLE_STATIC(UpdateFileTxt);
    auto list = hashPersistent();
    if (!list) return;
    LogInfo("UpdateFileTxt");
    Write(list, BaseDownloadingPath() + "files.txt", 2);
}

void AssetBundleManager::UpdateCachingFileTxt() {
    REPLACEABLE_STATIC(UpdateCachingFileTxt);
    if (auto list = hashCaching()) Write(list, HttpDownloadingPath() + "ncfiles.txt", 0);
}

// ---- checking -------------------------------------------------------------------------------------------------------

static bool IsListedFile(const FileStream& file, const std::string& abName, const hashCheck& remote) {
    if (const int64_t length = file.Length(), size = remote.GetSize(abName); length != size) {
        LogError(Format("CheckHash:{} check len error- {} | {}", abName, length, size));
        return false;
    }
    const int64_t crc = Crc32Of(file), wanted = remote.GetCheckSum(abName);
    if (crc != wanted) LogError(Format("CheckHash:{} check crc error- {} | {}", abName, wanted, crc));
    return crc == wanted;
}

// A file that a download is at, or will go on with, is checked by that download.
bool AssetBundleManager::CheckLocalHash(const std::string& abName) {
    REPLACEABLE_STATIC(CheckLocalHash, abName);
    auto remote = hashRemote(), cached = hashCaching();
    if (!remote || !cached || cached->GetEntry(abName).empty()) return false;
    const std::string path = BgDownloadFileMgr::GetNewCachingDataPath(abName);
    FSMgr& files = FSMgr::Instance();
    if (files.IsLent(path)) return false;

    if (FileSize(path) && !BgDownloadFileMgr::CanBeResumed(path, remote->GetSize(abName))) {
        auto file = files.Get(path);
        std::optional<bool> good;  // none: it can't be read
        try {
            if (!file) throw Error(path + " can't be opened");
            good = IsListedFile(*file, abName, *remote);
        } catch (const std::exception& error) {
            LogWarning(Format("CheckHash FS: {}", error.what()));
        }
        if (file) files.Return(path, file);
        if (good == true) return cached->Update(abName, remote->GetEntry(abName));
        try {
            if (good == false) files.Delete(path);
        } catch (const std::exception& error) {
            LogError(Format("CheckHash bDiff:{}", error.what()));
        }
    }
    cached->Remove(abName);
    return false;
}

bool AssetBundleManager::CheckSaveFile(const std::string& path, const std::string& bytes, const std::string& assetbundleName) {
    REPLACEABLE_STATIC(CheckSaveFile, path, bytes, assetbundleName);
    const std::string file = GetEncryAssetBundleName(assetbundleName);
    if (auto remote = hashRemote()) {
        const int64_t wanted = remote->GetCheckSum(file);
        if (int64_t(bytes.size()) != remote->GetSize(file) || (wanted != 0 && Crc32(bytes) != wanted)) return false;
    }
    if (path.empty()) return true;
    // Without a place to keep it, the load goes on from memory.
    const bool saved = Guarded(path, [&] {
        CheckRoomFor(int64_t(bytes.size()));
        SaveFile(path, bytes, assetbundleName);
    });
    if (saved && GetHashCheck(assetbundleName) != hashPersistent()) SaveLocalHash(assetbundleName);
    return true;
}

// ---- for scripts ----------------------------------------------------------------------------------------------------

List<std::string> AssetBundleManager::GetDiffList() {
    REPLACEABLE_STATIC(GetDiffList);
    List<std::string> names;
    if (auto remote = hashRemote()) names = remote->GetNames();
    std::erase_if(names, IsLocalFile);
    std::ranges::reverse(names);
    return names;
}

int AssetBundleManager::GetResSize(const std::string& assetBundleName) {
    REPLACEABLE_STATIC(GetResSize, assetBundleName);
    auto remote = hashRemote();
    if (!remote) return 0;
    if (auto known = m_AssetBundleName2Size.find(assetBundleName); known != m_AssetBundleName2Size.end()) return known->second;
    int size = remote->GetSize(GetEncryAssetBundleName(assetBundleName));
    if (!m_AssetBundleManifest) return size;
    for (const std::string& name : m_AssetBundleManifest->Dependencies(assetBundleName))
        size += remote->GetSize(GetEncryAssetBundleName(name));
    return m_AssetBundleName2Size[assetBundleName] = size;
}

}
