#pragma once

#include "engine/data/jobs.h"

#include <memory>
#include <string>

namespace Dravo::Base {

class hashCheck;

// Where fetched bundles lie: root/bundle/hash/__data, so each version has a folder of its own. A thread checks once a run
// what is there, deletes old versions, and from then on saves the list of good files whenever it has changed.
class BgDownloadFileMgr {
public:
    static constexpr int CHECK_SUM_NUM = 300;  // the list is saved after so many confirmed files
    static inline const std::string HashEmpty = std::string(32, '0');

    static void InitCachingFileMgr();
    static std::string GetNewCachingDataPath(const std::string& abName);     // of the version on the content host
    static std::string GetCurNewCachingDataPath(const std::string& abName);  // of the one that was last confirmed
    static void SetNewCachingPath(const std::string& abName);
    static void DeleteOldVersions(const std::string& abName);  // those that neither list names any more
    static void CheckSum();                                    // starts the thread; the bundle manager's end stops it
    static void CheckSaveCacheFileTxt(const std::shared_ptr<hashCheck>& hc);
    static void SaveInfo(const std::string& path, const std::string& txtText);

    // A file that is too short is broken, unless a download has left it to be resumed. An empty file beside it says so, also to the
    // next run after the app has been killed.
    static void MarkUnfinished(const std::string& path, bool unfinished);
    static bool CanBeResumed(const std::string& path, int64_t wholeSize);

private:
    static std::string PathOf(const std::string& abName, const std::string& hash);
    static void ThreadCheckSum(const engine::StopSignal& stop);
};

}
