/*
 * Works out where downloaded bundles are kept and checks them in the background. The paths come
 * from the hashes in two lists, the remote one and the caching one, which holds what has been
 * confirmed. The checking thread goes through the remote names, compares length and checksum,
 * enters good files in the caching list, deletes bad ones and clears out old versions. Then it
 * stays to save that list every two seconds if it has changed, until it is told to stop. The root
 * and the table of paths are shared by all threads under one lock.
 */
#include "framework/assets/download/BgDownloadFileMgr.h"

#include "engine/core/log.h"
#include "engine/data/archive.h"
#include "engine/data/bundle.h"
#include "framework/assets/AssetBundleManager.h"
#include "framework/assets/AssetLoader.h"
#include "framework/assets/download/FSMgr.h"
#include "framework/util/log/LogHelpBase.h"

#include <chrono>
#include <filesystem>
#include <fstream>
#include <map>
#include <mutex>
#include <optional>
#include <thread>

#include <sys/resource.h>

namespace Dravo::Base {

namespace {

using Clock = std::chrono::steady_clock;
constexpr auto SaveInterval = std::chrono::milliseconds(2000);

std::mutex lock;  // around both; paths are asked for on every thread
std::string rootPath;
// Holds paths with a known hash. An entry isn't renewed, so a bundle keeps its first path until
// the app's stop clears the table.
std::map<std::string, std::string> cachDataPathDic;

struct Checker {
    // Declared before the thread, which is started with a copy of it; the copies must share one
    // signal.
    StopSignal stop;
    std::thread thread;
    explicit Checker(void (*work)(const StopSignal&)) : thread(work, stop) {}
    ~Checker() {
        stop.Give();
        // Destroying a thread that hasn't been joined would end the program.
        thread.join();
    }
};
std::optional<Checker> checker;
std::atomic<Clock::time_point> lastT;

const AtStage ended(Stage::Stopped, [] {
    // Must come before the lock: the thread asks for paths, and waiting for its end with the lock
    // held would never finish.
    checker.reset();
    std::lock_guard hold(lock);
    rootPath.clear();
    cachDataPathDic.clear();
});

std::string MarkOf(const std::string& path) { return path + ".unfinished"; }

// Nothing also stands for a file that is lent to a download, can't be read or was spared from
// deletion.
enum class Found { Nothing, Good, Deleted };

// A file that a download is at, or will go on with, is checked by that download.
Found Examine(const std::string& name, const hashCheck& remote, const hashCheck& caching, const StopSignal& stop) {
    const std::string path = BgDownloadFileMgr::GetNewCachingDataPath(name);
    const int64_t size = remote.GetSize(name), wanted = remote.GetCheckSum(name);
    try {
        if (!std::filesystem::exists(path) || FSMgr::Instance().IsLent(path)) return Found::Nothing;
        const FileStream file(path, FileStream::Read);
        // The length is compared first, as it costs no reading. The file is looked for again at
        // the end, because an open file can be read on after its deletion.
        if (file.Length() == size && Crc32Of(file, [&] { return !stop.given(); }) == wanted && std::filesystem::exists(path)) {
            BgDownloadFileMgr::MarkUnfinished(path, false);
            return Found::Good;
        }
    } catch (const std::exception& error) {
        if (!stop.given()) LogWarning(Format("ThreadCheckSum FS: {}", error.what()));
        return Found::Nothing;
    }
    try {
        // A whole download may have come and gone since it was looked at.
        auto spare = [&] { return BgDownloadFileMgr::CanBeResumed(path, size) || caching.GetCheckSum(name) == wanted; };
        return FSMgr::Instance().Delete(path, spare) ? Found::Deleted : Found::Nothing;
    } catch (const std::exception& error) {
        LogError(Format("ThreadCheckSum bDiff:{}", error.what()));
        return Found::Nothing;
    }
}

}

// ---- paths ----------------------------------------------------------------------------------------------------------

void BgDownloadFileMgr::InitCachingFileMgr() {
    REPLACEABLE_STATIC(InitCachingFileMgr);
    std::unique_lock hold(lock);
    if (!rootPath.empty()) return;
    // The lock is released while the folder is made. Two threads may both get here, which does no
    // harm, as they set the same root. If making the folder throws, the root stays empty and the
    // next call tries again.
    hold.unlock();
    const std::string root = AssetBundleManager::HttpDownloadingPath();
    std::filesystem::create_directories(root);
    hold.lock();
    rootPath = root;
}

std::string BgDownloadFileMgr::PathOf(const std::string& abName, const std::string& hash) {
    if (!IsSafeFileName(abName)) return "";
    InitCachingFileMgr();
    std::lock_guard hold(lock);
    // The root has to end with a slash, since none is added here.
    return rootPath + abName + "/" + hash + "/__data";
}

std::string BgDownloadFileMgr::GetNewCachingDataPath(const std::string& abName) {
    REPLACEABLE_STATIC(GetNewCachingDataPath, abName);
    {
        std::lock_guard hold(lock);
        if (auto path = cachDataPathDic.find(abName); path != cachDataPathDic.end()) return path->second;
    }
    auto remote = AssetBundleManager::hashRemote();
    const std::string hash = remote ? (*remote)[abName] : "";
    const std::string path = PathOf(abName, BundleCache::HashText(hash));
    // Without the list or the hash, the path is only provisional. It isn't kept, so a later call
    // can find the real one.
    if (!hash.empty()) {
        // Locked a second time, rather than throughout, because PathOf takes the same lock, which
        // isn't recursive.
        std::lock_guard hold(lock);
        cachDataPathDic[abName] = path;
    }
    return path;
}

std::string BgDownloadFileMgr::GetCurNewCachingDataPath(const std::string& abName) {
    REPLACEABLE_STATIC(GetCurNewCachingDataPath, abName);
    auto caching = AssetBundleManager::hashCaching();
    // Worked out anew at each call, since the confirmed hash changes when a file has been checked.
    return PathOf(abName, BundleCache::HashText(caching ? (*caching)[abName] : ""));
}

void BgDownloadFileMgr::SetNewCachingPath(const std::string& abName) {
    REPLACEABLE_STATIC(SetNewCachingPath, abName);
    GetNewCachingDataPath(abName);
}

void BgDownloadFileMgr::MarkUnfinished(const std::string& path, bool unfinished) {
    std::error_code ignored;  // without its mark a file is only fetched anew
    if (unfinished) std::ofstream{MarkOf(path)};
    else std::filesystem::remove(MarkOf(path), ignored);
}

bool BgDownloadFileMgr::CanBeResumed(const std::string& path, int64_t wholeSize) {
    // With a whole size of 1000, a marked file of 400 bytes can be resumed. One of 1000 can't,
    // even if marked: its length is complete, so a wrong checksum means it has to be fetched anew.
    // A mark without a file counts as 0 bytes.
    return FileSize(MarkOf(path)) && int64_t(FileSize(path).value_or(0)) < wholeSize;
}

void BgDownloadFileMgr::DeleteOldVersions(const std::string& abName) {
    const std::filesystem::path newest = GetNewCachingDataPath(abName), confirmed = GetCurNewCachingDataPath(abName);
    std::error_code ignored;
    // Two steps up from __data is the bundle's folder. If it doesn't exist, the error code makes
    // the loop empty instead of throwing.
    for (const auto& version : std::filesystem::directory_iterator(newest.parent_path().parent_path(), ignored)) {
        const std::filesystem::path path = version.path() / "__data";  // the folder of another bundle, whose name begins alike, has none
        // With B on the content host, A confirmed and A, B and C on disk, only C is deleted. A
        // stays usable until B has been confirmed.
        if (path == newest || path == confirmed || !FileSize(path)) continue;
        Guarded(path.string(), [&] {
            // The folder goes only if the file could be deleted.
            if (FSMgr::Instance().Delete(path)) std::filesystem::remove_all(version.path());
        });
    }
}

// ---- the checksum thread --------------------------------------------------------------------------------------------

void BgDownloadFileMgr::CheckSum() {
    REPLACEABLE_STATIC(CheckSum);
    // A checker that has run to its end still counts, so the check isn't repeated until it is
    // reset.
    if (checker) return;
    checker.emplace(ThreadCheckSum);
    AssetBundleManager::OnDestroyAction.Add([] { checker.reset(); });  // which stops it, and waits
}

void BgDownloadFileMgr::CheckSaveCacheFileTxt(const std::shared_ptr<hashCheck>& hc) {
    REPLACEABLE_STATIC(CheckSaveCacheFileTxt, hc);
    if (Clock::now() - lastT.load() <= SaveInterval) return;
    // Set even if there is nothing to save, so calls within the next two seconds return at once.
    // Scripts and the checking thread both come here, hence the atomic.
    lastT = Clock::now();
    if (hc && hc->isDirty()) AssetBundleManager::UpdateCachingFileTxt();
}

void BgDownloadFileMgr::ThreadCheckSum(const StopSignal& stop) {
    setpriority(PRIO_PROCESS, 0, 5);  // of this thread alone
    auto remote = AssetBundleManager::hashRemote(), caching = AssetBundleManager::hashCaching();
    // Both lists must be there before CheckSum is called. Otherwise the thread ends here, and a
    // further call doesn't start another.
    if (!remote || !caching) return;
    auto save = [&] {
        if (caching->isDirty()) AssetBundleManager::UpdateCachingFileTxt();
    };
    const auto start = Clock::now();
    int deleted = 0, skipped = 0, confirmed = 0;

    for (const std::string& name : remote->GetNames()) {
        if (stop.given()) return;
        CheckSaveCacheFileTxt(caching);
        // 0 means that the list has no checksum. Such a file, like one already confirmed, isn't
        // read, but its old versions are still deleted below.
        if (const int64_t wanted = remote->GetCheckSum(name); wanted == 0 || wanted == caching->GetCheckSum(name)) ++skipped;
        else if (const Found found = Examine(name, *remote, *caching, stop); found == Found::Good) {
            caching->Update(name, remote->GetEntry(name));
            if (++confirmed % CHECK_SUM_NUM == 0) save();
        } else deleted += found == Found::Deleted;
        DeleteOldVersions(name);
    }
    // Saves the rest: of 650 confirmed files, the last 50 come after the saves at 300 and 600.
    save();
    const auto duration = std::chrono::duration_cast<std::chrono::milliseconds>(Clock::now() - start).count();
    // Captured by value, as this thread may have moved on or ended before the main thread logs.
    MainThread::Post([=] {
        LogHelpBase::Instance().Log("ThreadCheckSum End");
        LogHelpBase::Instance().PrintAll();
        LogInfo(Format("ThreadCheckSum Del:{} duration:{} breakCount:{}", deleted, duration, skipped));
    });

    while (!stop.GivenWithin(SaveInterval)) save();
}

void BgDownloadFileMgr::SaveInfo(const std::string& path, const std::string& txtText) {
    REPLACEABLE_STATIC(SaveInfo, path, txtText);
    std::filesystem::remove(path);
    // std::endl flushes, so a failed write shows in the stream before it is tested.
    if (!(std::ofstream(path) << txtText << std::endl)) throw Error(path + " can't be written");
}

}

DESCRIBE(Dravo::Base::BgDownloadFileMgr) {
    CONSTANTS(CHECK_SUM_NUM, HashEmpty)
    METHODS(InitCachingFileMgr, GetNewCachingDataPath, GetCurNewCachingDataPath, SetNewCachingPath, CheckSum, CheckSaveCacheFileTxt,
            SaveInfo)
}
