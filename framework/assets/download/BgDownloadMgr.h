#pragma once

#include "engine/core/callback.h"
#include "engine/core/engine.h"
#include "framework/assets/LoadedAssetBundle.h"
#include "framework/assets/download/FSMgr.h"
#include "framework/net/http/raw/DownloadTask.h"

#include <map>
#include <memory>
#include <mutex>
#include <string>

namespace Dravo::Base {
using namespace engine;

// One bundle on its way from a content host into the download cache. Its lock is held by each call of the download thread
// and by a cancel.
class DownloadData : public std::enable_shared_from_this<DownloadData> {
public:
    uint32_t Taskid = 0;
    int64_t Crc = 0;            // as the remote list wants it; 0: any
    int64_t CrcCalculator = 0;  // that of the finished file
    std::string Url;
    std::string FullPath;
    int64_t Length = 0;     // of the whole file, as the server says
    int64_t recLength = 0;  // as the remote list says
    int64_t Offset = 0;     // what was there before, and each piece since
    std::string AbName;
    std::shared_ptr<Task> mTask;

    bool isValid() const;
    void Start();  // queues the download that RequestObj prepared

private:
    friend class BgDownloadMgr;
    const std::shared_ptr<FileStream>& File();

    std::mutex lock;
    bool started = false;
    bool holdsPath = false;              // reserved for it, until it has ended
    std::shared_ptr<FileStream> DataFs;  // opened when it is first needed: thousands may be waiting
};

// Fetches bundles while the game runs. What has arrived of a file is kept, and the next request goes on there. A finished file
// is checked against the remote list before it counts.
class BgDownloadMgr : public DownloadHandler, public std::enable_shared_from_this<BgDownloadMgr> {
public:
    static BgDownloadMgr& Instance();

    // All on the main thread. A refused request is answered at once by the cancel event.
    static Event<int, int> OnDownloadProgressChanged;                              // never raised
    static Event<std::string, std::string, int, std::string> OnDownloadTaskError;  // bundle, address, code, text
    static Event<std::string> OnDownloadTaskFinish;
    static Event<std::string> OnDownloadTaskCancle;

    static constexpr int CheckFailed = -11, CanceledByCaller = -121;  // codes beside those of the HTTP client

    void Start();
    void Request(const std::string& assetbundleName);
    std::shared_ptr<DownloadData> RequestObj(const std::string& assetbundleName, bool forceRemote);
    uint32_t GetTask(const std::string& abName);  // 0: none in progress
    void CancleTask(const std::string& abName);
    void CloseFileStream(const std::shared_ptr<DownloadData>& data);
    void Dispose();  // forgets all downloads

    void OnDataStream(Task& task, const char* data, int length) override;
    void OnFinished(Task& task) override;
    void OnError(Task& task, int errorcode, const std::string& errordesc) override;

private:
    void Abandon(const std::shared_ptr<DownloadData>& data);
    std::shared_ptr<DownloadData> Find(uint32_t id);
    bool Forget(const DownloadData& data);  // false when somebody else did
    void Reject(const std::shared_ptr<DownloadData>& data, std::unique_lock<std::mutex> hold, int64_t length, const std::string& why);
    void Fail(const std::shared_ptr<DownloadData>& data, FetchFailure why, int code, const std::string& text);
    void Failed(const std::string& name);
    void Report(std::function<void()> report);
    void TellReports();
    static void DeleteFile(const DownloadData& data);  // while it is still borrowed

    std::mutex lock;  // around all below
    std::map<uint32_t, std::shared_ptr<DownloadData>> taskList;
    std::map<std::string, bool> downloadList;  // asked for, and not failed since
    std::map<std::string, uint32_t> taskIDList;
    // What the download threads tell the main one, all of it in its next frame. The queue that everybody shares runs one action a
    // frame: it would hold up a burst of small files, and all others behind it.
    std::vector<std::function<void()>> reports;

    static const AtStage deliver, ended;
};

}
