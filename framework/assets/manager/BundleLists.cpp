// The list files in storage, and the files that they name.
#include "framework/assets/AssetBundleManager.h"

#include "engine/data/codec.h"
#include "framework/assets/download/BgDownloadFileMgr.h"
#include "framework/assets/download/FSMgr.h"
#include "framework/util/log/LogHelpBase.h"

#include <filesystem>
#include <fstream>
#include <mutex>

#include <fcntl.h>
#include <unistd.h>

namespace fs = std::filesystem;

namespace Dravo::Base {

// ---- files ----------------------------------------------------------------------------------------------------------

std::string AssetBundleManager::ReadLocalFile(const std::string& path) {
    std::error_code missing;
    if (!fs::exists(path, missing)) return "";
    std::string text;
    if (Guarded("Read [" + path + "] failed! error", [&] {
            const FileStream file(path, FileStream::Read);
            text.resize(size_t(file.Length()));
            text.resize(file.ReadAt(0, text.data(), text.size()));
        })) return text;
    return path.ends_with("backup") ? "" : ReadLocalFile(path + "backup");
}

void AssetBundleManager::CheckDir(const std::string& path) { fs::create_directories(fs::path(path).parent_path()); }

// The new content appears under its name only once it is on disk. Until then the old one lies beside it as well, for readers
// that find the file broken.
void AssetBundleManager::SaveFile(const std::string& path, const std::string& bytes) {
    LogHelpBase::LogMessage("SaveFile:" + path);
    static std::mutex saving;                  // a bundle that is fetched twice must not be mixed
    std::lock_guard hold(saving);
    const std::string backup = path + "backup", fresh = path + "tmp";
    Guarded(path, [&] { if (fs::exists(path)) fs::copy_file(path, backup, fs::copy_options::overwrite_existing); });
    CheckDir(path);
    {
        FileStream file(fresh);
        file.Length(0);
        file.WriteAt(0, bytes.data(), bytes.size());
        file.Flush();
    }
    fs::rename(fresh, path);
    fs::remove(backup);
}

// ---- the lists ------------------------------------------------------------------------------------------------------

static void CopyEntry(const std::shared_ptr<hashCheck>& to, const std::string& file) {
    auto remote = AssetBundleManager::hashRemote();
    if (remote && to) to->Update(file, remote->GetEntry(file));
}

void AssetBundleManager::SaveLocalHash(const std::string& name) { CopyEntry(hashPersistent(), GetEncryPath(name, false, name)); }
void AssetBundleManager::SaveCachingHash(const std::string& name) { CopyEntry(hashCaching(), GetEncryPath(name, false, name)); }

// One writer at a time. A list that changes meanwhile, or can't be written, stays marked.
static void Write(const std::shared_ptr<hashCheck>& list, const std::string& path, int indent) {
    static std::mutex writing;
    std::lock_guard hold(writing);
    const std::string json = list->TakeJson(indent);
    if (!Guarded(path, [&] { AssetBundleManager::SaveFile(path, json); })) list->isDirty(true);
}

void AssetBundleManager::UpdateFileTxt() {
    auto list = hashPersistent();
    if (!list) return;
    LogInfo("UpdateFileTxt");
    Write(list, BaseDownloadingPath() + "files.txt", 2);
}

void AssetBundleManager::UpdateCachingFileTxt() {
    if (auto list = hashCaching()) Write(list, HttpDownloadingPath() + "ncfiles.txt", 0);
}

// ---- checking -------------------------------------------------------------------------------------------------------

// Files that somebody is writing are left alone: their download checks them in the end.
bool AssetBundleManager::CheckLocalHash(const std::string& abName) {
    auto remote = hashRemote(), cached = hashCaching();
    if (!remote || !cached || cached->GetEntry(abName).empty()) return false;
    const std::string path = BgDownloadFileMgr::GetNewCachingDataPath(abName);
    FSMgr& files = FSMgr::Instance();
    if (files.IsLent(path)) return false;

    std::error_code missing;
    if (fs::exists(path, missing)) {
        auto file = files.Get(path);
        if (!file) {
            cached->Remove(abName);
            return false;
        }
        bool good = false;
        Guarded("CheckHash:" + abName, [&] {
            const int64_t length = file->Length(), size = remote->GetSize(abName);
            if (length != size) return LogError(Format("CheckHash:{} check len error- {} | {}", abName, length, size));
            const int64_t crc = Crc32Of(*file), wanted = remote->GetCheckSum(abName);
            good = crc == wanted;
            if (!good) LogError(Format("CheckHash:{} check crc error- {} | {}", abName, wanted, crc));
        });
        files.Return(path, file);
        if (good) return cached->Update(abName, remote->GetEntry(abName));
        Guarded("CheckHash bDiff", [&] { files.Delete(path); });
    }
    cached->Remove(abName);
    return false;
}

bool AssetBundleManager::CheckSaveFile(const std::string& path, const std::string& bytes, const std::string& assetbundleName) {
    const std::string file = GetEncryAssetBundleName(assetbundleName);
    if (auto remote = hashRemote()) {
        const int64_t wanted = remote->GetCheckSum(file);
        if (int64_t(bytes.size()) != remote->GetSize(file) || (wanted != 0 && Crc32(bytes) != wanted)) return false;
    }
    if (path.empty()) return true;
    // Without a place to keep it, the load goes on from memory.
    if (Guarded(path, [&] { SaveFile(path, bytes); }) && GetHashCheck(assetbundleName) != hashPersistent()) SaveLocalHash(assetbundleName);
    return true;
}

// ---- for scripts ----------------------------------------------------------------------------------------------------

List<std::string> AssetBundleManager::GetDiffList() {
    List<std::string> names;
    if (auto remote = hashRemote()) for (const std::string& name : remote->GetNames()) if (!IsLocalFile(name)) names.Add(name);
    std::reverse(names.begin(), names.end());
    return names;
}

int AssetBundleManager::GetResSize(const std::string& assetBundleName) {
    auto remote = hashRemote();
    if (!remote) return 0;
    auto [size, isNew] = m_AssetBundleName2Size.try_emplace(assetBundleName, 0);
    if (isNew) {
        size->second = remote->GetSize(assetBundleName);
        if (auto known = m_Dependencies.find(assetBundleName); known != m_Dependencies.end())
            for (const std::string& name : known->second) size->second += remote->GetSize(name);
    }
    return size->second;
}

}
