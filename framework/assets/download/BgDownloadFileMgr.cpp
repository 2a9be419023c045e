#include "framework/assets/download/BgDownloadFileMgr.h"

#include "engine/core/log.h"
#include "engine/data/bundle.h"
#include "engine/data/jobs.h"
#include "framework/assets/AssetBundleManager.h"
#include "framework/assets/AssetLoader.h"
#include "framework/assets/download/FSMgr.h"
#include "framework/util/log/LogHelpBase.h"

#include <chrono>
#include <condition_variable>
#include <filesystem>
#include <fstream>
#include <map>
#include <mutex>
#include <thread>

#include <sys/resource.h>

namespace Dravo::Base {

namespace {

using Clock = std::chrono::steady_clock;
constexpr auto SaveInterval = std::chrono::milliseconds(2000);

std::mutex lock;                               // around both; paths are asked for on every thread
std::string rootPath;
std::map<std::string, std::string> cachDataPathDic;

// The checksum thread. Stopping wakes it.
std::thread checker;
std::mutex stopLock;
std::condition_variable stopWake;
bool stopped = false;
Clock::time_point lastT;

bool Stopped() {
    std::lock_guard hold(stopLock);
    return stopped;
}

}

void BgDownloadFileMgr::InitCachingFileMgr() {
    std::lock_guard hold(lock);
    if (!rootPath.empty()) return;
    const std::string root = AssetBundleManager::HttpDownloadingPath();
    std::filesystem::create_directories(root);
    rootPath = root;
}

std::string BgDownloadFileMgr::PathOf(const std::string& abName, const std::string& hash) {
    if (!IsSafeFileName(abName)) return "";
    InitCachingFileMgr();
    std::lock_guard hold(lock);
    return rootPath + abName + "/" + hash + "/__data";
}

std::string BgDownloadFileMgr::GetNewCachingDataPath(const std::string& abName) {
    {
        std::lock_guard hold(lock);
        if (auto path = cachDataPathDic.find(abName); path != cachDataPathDic.end()) return path->second;
    }
    auto remote = AssetBundleManager::hashRemote();
    const std::string hash = remote ? (*remote)[abName] : "";
    const std::string path = PathOf(abName, BundleCache::HashText(hash));
    if (!hash.empty()) {
        std::lock_guard hold(lock);
        cachDataPathDic[abName] = path;
    }
    return path;
}

std::string BgDownloadFileMgr::GetCurNewCachingDataPath(const std::string& abName) {
    auto caching = AssetBundleManager::hashCaching();
    return PathOf(abName, BundleCache::HashText(caching ? (*caching)[abName] : ""));
}

void BgDownloadFileMgr::Forget() {
    std::lock_guard hold(lock);
    rootPath.clear();
    cachDataPathDic.clear();
}

void BgDownloadFileMgr::CheckSum() {
    if (checker.joinable()) return;
    stopped = false;
    checker = std::thread([] {
        setpriority(PRIO_PROCESS, 0, 5);       // of this thread alone
        ThreadCheckSum();
        if (auto list = AssetBundleManager::hashCaching(); list && list->isDirty()) AssetBundleManager::UpdateCachingFileTxt();
    });
    AssetBundleManager::OnDestroyAction.Add([] {
        {
            std::lock_guard hold(stopLock);
            stopped = true;
        }
        stopWake.notify_all();
        checker.join();
    });
}

void BgDownloadFileMgr::CheckSaveCacheFileTxt(hashCheck& hc) {
    if (Clock::now() - lastT <= SaveInterval) return;
    lastT = Clock::now();
    if (hc.isDirty()) AssetBundleManager::UpdateCachingFileTxt();
}

void BgDownloadFileMgr::ThreadCheckSum() {
    auto remote = AssetBundleManager::hashRemote();
    auto caching = AssetBundleManager::hashCaching();
    if (!remote || !caching) return;
    const auto start = Clock::now();
    int deleted = 0, skipped = 0, confirmed = 0;

    for (const std::string& name : remote->GetNames()) {
        if (Stopped()) return;
        CheckSaveCacheFileTxt(*caching);
        const std::string path = GetNewCachingDataPath(name);
        const int64_t wanted = remote->GetCheckSum(name);
        if (wanted == 0 || wanted == caching->GetCheckSum(name)) {
            ++skipped;
            continue;
        }
        bool good = false;
        try {
            // A download that is at work checks its file itself.
            if (!std::filesystem::exists(path) || FSMgr::Instance().IsLent(path)) continue;
            const FileStream file(path, FileStream::Read);
            good = file.Length() == remote->GetSize(name) && Crc32Of(file, [] { return !Stopped(); }) == wanted;
        } catch (const std::exception& error) {
            LogWarning(std::string("ThreadCheckSum FS: ") + error.what());
            continue;
        }
        if (good) {
            caching->Update(name, remote->GetEntry(name));
            if (++confirmed % CHECK_SUM_NUM == 0 && caching->isDirty()) AssetBundleManager::UpdateCachingFileTxt();
        } else {
            Guarded("ThreadCheckSum bDiff", [&] { deleted += FSMgr::Instance().Delete(path); });
        }
    }
    if (caching->isDirty()) AssetBundleManager::UpdateCachingFileTxt();
    const auto duration = std::chrono::duration_cast<std::chrono::milliseconds>(Clock::now() - start).count();
    MainThread::Post([=] {
        LogHelpBase::Instance().Log("ThreadCheckSum End");
        LogHelpBase::Instance().PrintAll();
        LogInfo(Format("ThreadCheckSum Del:{} duration:{} breakCount:{}", deleted, duration, skipped));
    });

    for (std::unique_lock hold(stopLock); !stopped;) {
        hold.unlock();
        if (caching->isDirty()) AssetBundleManager::UpdateCachingFileTxt();
        hold.lock();
        stopWake.wait_for(hold, SaveInterval, [] { return stopped; });
    }
}

void BgDownloadFileMgr::SaveInfo(const std::string& path, const std::string& txtText) {
    std::filesystem::remove(path);
    std::ofstream(path) << txtText << "\n";
}

}

DESCRIBE(Dravo::Base::BgDownloadFileMgr) {
    STATICS(HashEmpty)
    METHODS(GetNewCachingDataPath, GetCurNewCachingDataPath, SaveInfo)
}
