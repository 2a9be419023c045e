#include "framework/assets/download/BgDownloadMgr.h"

#include "engine/data/archive.h"
#include "framework/assets/AssetBundleManager.h"
#include "framework/assets/download/BgDownloadFileMgr.h"
#include "framework/assets/download/HttpDownload.h"
#include "framework/assets/pools/GameObjectPool.h"
#include "framework/net/http/raw/WebReqCode.h"

#include <filesystem>

namespace Dravo::Base {

Event<int, int> BgDownloadMgr::OnDownloadProgressChanged;
Event<std::string, std::string, int, std::string> BgDownloadMgr::OnDownloadTaskError;
Event<std::string> BgDownloadMgr::OnDownloadTaskFinish;
Event<std::string> BgDownloadMgr::OnDownloadTaskCancle;

const AtStage BgDownloadMgr::deliver(Stage::Updated, [] { Instance().TellReports(); });
// Handlers of scripts that have ended would keep the others from hearing anything.
const AtStage BgDownloadMgr::ended(Stage::Stopped, [] {
    OnDownloadProgressChanged.Clear();
    OnDownloadTaskError.Clear();
    OnDownloadTaskFinish.Clear();
    OnDownloadTaskCancle.Clear();
    std::lock_guard hold(Instance().lock);
    Instance().reports.clear();
});

bool DownloadData::isValid() const {
    REPLACEABLE(isValid);
    return Crc == 0 || Crc == CrcCalculator;
}

void DownloadData::Start() {
    REPLACEABLE(Start);
    if (mTask && !std::exchange(started, true)) DownloadMgr::Instance()->Request(mTask);
}

const std::shared_ptr<FileStream>& DownloadData::File() {
    if (!DataFs) DataFs = std::make_shared<FileStream>(FullPath);
    return DataFs;
}

BgDownloadMgr& BgDownloadMgr::Instance() {
    static const auto instance = std::make_shared<BgDownloadMgr>();  // download threads may still report to it after a Dispose
    return *instance;
}

void BgDownloadMgr::Start() {
    REPLACEABLE(Start);
    BgDownloadFileMgr::InitCachingFileMgr();
}

// ---- requests -------------------------------------------------------------------------------------------------------

void BgDownloadMgr::Request(const std::string& name) {
    REPLACEABLE(Request, name);
    if (!AssetBundleManager::hashRemote()) return;
    if (uint32_t id = GetTask(name)) {
        GameObjectPool::PrintLog(Format("Double Request Download ttid:{}, {}", id, name));
        return OnDownloadTaskCancle(name);
    }
    if (auto data = RequestObj(name, false)) data->Start();
}

std::shared_ptr<DownloadData> BgDownloadMgr::RequestObj(const std::string& name, bool forceRemote) {
    REPLACEABLE(RequestObj, name, forceRemote);
    auto remote = AssetBundleManager::hashRemote();
    if (!remote) return nullptr;
    auto refuse = [&](LogLevel level, const std::string& why) {
        Log(level, why);
        OnDownloadTaskCancle(name);
        return nullptr;
    };
    if (name.empty()) return refuse(LogLevel::Info, "Request assetbundleName is Null");
    if (!forceRemote && AssetBundleManager::IsLocalFile(name)) return refuse(LogLevel::Info, "Request file is Exit:" + name);
    if (!AssetBundleManager::IsInRemote(name)) return refuse(LogLevel::Warning, "Request BackgroundDownload IsNotInHashRemote" + name);

    auto data = std::make_shared<DownloadData>();
    data->AbName = name;
    data->FullPath = BgDownloadFileMgr::GetNewCachingDataPath(name);
    data->Url = AssetBundleManager::GetResUrlOffset(name).value_or("");
    data->holdsPath = FSMgr::Instance().Reserve(data->FullPath);
    if (!data->holdsPath) return refuse(LogLevel::Warning, "Request BackgroundDownload fs == null" + name);

    // The last byte on disk is fetched again, so that a complete file gets an answer too.
    data->Offset = int64_t(FileSize(data->FullPath).value_or(0));
    data->mTask = DownloadMgr::Instance()->ReqTask(data->Url, "", *this, std::max<int64_t>(data->Offset - 1, 0), -1);
    data->Taskid = data->mTask->ID;
    data->Crc = remote->GetCheckSum(name);
    data->recLength = remote->GetSize(name);

    std::unique_lock hold(lock);
    const bool known = std::exchange(downloadList[name], true);
    taskList[data->Taskid] = data;
    taskIDList[name] = data->Taskid;
    hold.unlock();
    if (known) LogWarning("downloadList ContainsKey:" + name);
    return data;
}

uint32_t BgDownloadMgr::GetTask(const std::string& abName) {
    REPLACEABLE(GetTask, abName);
    std::lock_guard hold(lock);
    auto id = taskIDList.find(abName);
    return id == taskIDList.end() ? 0 : id->second;
}

void BgDownloadMgr::CancleTask(const std::string& abName) {
    REPLACEABLE(CancleTask, abName);
    auto data = Find(GetTask(abName));
    if (!data || !Forget(*data)) return;
    Abandon(data);
    Failed(abName);
    OnDownloadTaskError(abName, data->Url, CanceledByCaller, "检测超时，主动取消任务");
}

// What has arrived stays on disk.
void BgDownloadMgr::Abandon(const std::shared_ptr<DownloadData>& data) {
    data->mTask->State = TASK_STATE::Canceling;  // a thread that is at it stops with its next piece
    DownloadMgr::Instance()->RemoveTask(data->Taskid);
    CloseFileStream(data);
}

void BgDownloadMgr::CloseFileStream(const std::shared_ptr<DownloadData>& data) {
    REPLACEABLE(CloseFileStream, data);
    if (!data) return;
    std::unique_lock hold(data->lock);
    const bool held = std::exchange(data->holdsPath, false);
    const auto file = std::exchange(data->DataFs, nullptr);
    hold.unlock();
    if (held) FSMgr::Instance().Return(data->FullPath, file);
}

void BgDownloadMgr::DeleteFile(const DownloadData& data) {
    Guarded(data.FullPath, [&] { std::filesystem::remove(data.FullPath); });
    BgDownloadFileMgr::MarkUnfinished(data.FullPath, false);
}

void BgDownloadMgr::Dispose() {
    REPLACEABLE(Dispose);
    std::map<uint32_t, std::shared_ptr<DownloadData>> tasks;
    {
        std::lock_guard hold(lock);
        tasks.swap(taskList);
        taskIDList.clear();
        downloadList.clear();
    }
    for (auto& [id, data] : tasks) {
        Abandon(data);
        if (auto entry = AssetBundleManager::GetLoadState(data->AbName)) entry->m_bgId = 0;  // it is fetched anew
    }
}

std::shared_ptr<DownloadData> BgDownloadMgr::Find(uint32_t id) {
    std::lock_guard hold(lock);
    auto data = taskList.find(id);
    return data == taskList.end() ? nullptr : data->second;
}

bool BgDownloadMgr::Forget(const DownloadData& data) {
    std::lock_guard hold(lock);
    auto known = taskList.find(data.Taskid);
    if (known == taskList.end() || known->second.get() != &data) return false;  // a new queue counts from 1 again
    taskList.erase(known);
    taskIDList.erase(data.AbName);
    return true;
}

void BgDownloadMgr::Failed(const std::string& name) {
    std::lock_guard hold(lock);
    if (auto wanted = downloadList.find(name); wanted != downloadList.end()) wanted->second = false;
}

// ---- what the download threads report -------------------------------------------------------------------------------

void BgDownloadMgr::Report(std::function<void()> report) {
    std::lock_guard hold(lock);
    reports.push_back(std::move(report));
}

void BgDownloadMgr::TellReports() {
    std::unique_lock hold(lock);
    const auto now = std::exchange(reports, {});
    hold.unlock();
    for (const auto& report : now) Guarded("a download", report);
}

void BgDownloadMgr::OnDataStream(Task& task, const char* piece, int length) {
    auto data = Find(task.ID);
    if (!data) return;
    std::unique_lock hold(data->lock);
    if (length <= 0 || !data->holdsPath) return;
    // A hotspot may answer with a page, which costs nothing of what is on disk.
    if (const int64_t end = task.StartPos + task.Size; end != data->recLength) {
        task.State = TASK_STATE::Canceling;
        return Reject(data, std::move(hold), end, "not as long as the list says");
    }
    try {
        const auto file = data->File();
        if (data->Length == 0) {
            data->Length = task.Size + task.StartPos;
            BgDownloadFileMgr::MarkUnfinished(data->FullPath, true);
            if (task.StartPos == 0 && data->Offset > 0) {  // the whole file comes anew
                file->Length(0);
                data->Offset = 0;
            }
            CheckRoomFor(data->recLength - data->Offset);
        }
        file->WriteAt(task.StartPos + task.Length - length, piece, length);
        data->Offset += length;
    } catch (const std::exception& error) {
        // The rest would only cost the player's data. What is there may be what has filled the storage.
        task.State = TASK_STATE::Canceling;
        const std::string text = Format("BackgroundHttpError OnDataStream:taskid:{},url:{},mOffset:{},length:{},e:{}", data->Taskid,
                                        data->Url, FileSize(data->FullPath).value_or(0), length, error.what());
        Report([text] { LogError(text); });
        DeleteFile(*data);
        hold.unlock();
        Fail(data, FetchFailure::NoStorage, WEB_REQ_CODE::Exception, error.what());
    }
}

void BgDownloadMgr::OnFinished(Task& task) {
    auto data = Find(task.ID);
    if (!data) return;
    std::unique_lock hold(data->lock);
    constexpr const char* closed = "its file was closed";
    if (!data->holdsPath) return Reject(data, std::move(hold), 0, closed);
    int64_t length = 0;
    std::string failure;
    bool good = false;
    try {
        const auto file = data->File();
        hold.unlock();  // since a cancel must not wait for a long file
        length = file->Length();
        if (length == data->recLength) {
            data->CrcCalculator = Crc32Of(*file, [&] { return task.State != TASK_STATE::Canceling; });
            good = data->isValid() && std::filesystem::exists(data->FullPath);
        }
    } catch (const std::exception& error) {
        failure = error.what();
    }

    if (!hold) hold.lock();
    if (!data->holdsPath) return Reject(data, std::move(hold), length, closed);  // or it was canceled, which is told already
    if (good) {
        AssetBundleManager::SaveCachingHash(data->AbName);
        BgDownloadFileMgr::MarkUnfinished(data->FullPath, false);
        BgDownloadFileMgr::DeleteOldVersions(data->AbName);
        Report([this, data, length] {
            if (!Forget(*data)) return;
            if (data->Offset != length && data->Offset != length + 1) {
                LogError(Format("BackgroundHttpFinish:id:{},url:{},Length:{},Offset:{},fsLength:{}", data->Taskid, data->Url, data->Length,
                                data->Offset, length));
            }
            CloseFileStream(data);
            OnDownloadTaskFinish(data->AbName);
        });
        return;
    }
    Reject(data, std::move(hold), length, failure);
}

// The event has no room for the reason.
static void TellFailure(const DownloadData& data, FetchFailure why, int code, const std::string& text) {
    if (auto entry = AssetBundleManager::GetLoadState(data.AbName)) entry->failure = why;
    BgDownloadMgr::OnDownloadTaskError(data.AbName, data.Url, code, text);
}

// It isn't the listed file, or somebody has closed it. `hold`: the download's lock.
void BgDownloadMgr::Reject(const std::shared_ptr<DownloadData>& data, std::unique_lock<std::mutex> hold, int64_t length,
                           const std::string& why) {
    if (data->holdsPath && data->Length > 0) DeleteFile(*data);  // of length 0: nothing of the answer was taken
    hold.unlock();
    Fail(data, FetchFailure::WrongBytes, CheckFailed,
         Format("crc校验不通过{}|{}|{} recLength:{} flen:{} {}", data->FullPath, data->Crc, data->CrcCalculator, data->recLength, length,
                why));
}

void BgDownloadMgr::Fail(const std::shared_ptr<DownloadData>& data, FetchFailure why, int code, const std::string& text) {
    CloseFileStream(data);
    if (Forget(*data)) Report([data, why, code, text] { TellFailure(*data, why, code, text); });
}

void BgDownloadMgr::OnError(Task& task, int errorcode, const std::string& errordesc) {
    auto data = Find(task.ID);
    if (!data) return;
    Failed(data->AbName);
    Report([this, data, errorcode, errordesc] {
        if (!Forget(*data)) return;
        LogWarning(Format("{}-BackgroundHttpError:id:{},url:{},errorcode:{},errordesc:{}", Time::realTime(), data->Taskid, data->Url,
                          errorcode, errordesc));
        if (errordesc.ends_with("416")) DeleteFile(*data);  // more is on disk than the server has
        CloseFileStream(data);
        const auto why = errordesc.ends_with("404") ? FetchFailure::NotFound : FetchFailure::NoConnection;
        TellFailure(*data, why, errorcode, errordesc);  // last: its handlers may start it again
    });
}

}

DESCRIBE(Dravo::Base::DownloadData) {
    FIELDS(Taskid, Crc, CrcCalculator, Url, FullPath, Length, recLength, Offset, AbName)
    METHODS(isValid, Start)
}
DESCRIBE(Dravo::Base::BgDownloadMgr) {
    GETTER(Instance, [] { return Self::Instance().shared_from_this(); })
    STATICS(OnDownloadProgressChanged, OnDownloadTaskError, OnDownloadTaskFinish, OnDownloadTaskCancle)
    METHODS(Start, Request, RequestObj, GetTask, CancleTask, CloseFileStream, Dispose)
#define HANDLER(name, event, change) /* of the class, and of its instance */                         \
    METHOD(name, [](const decltype(Self::event)::Handler& handler) { Self::event.change(handler); }) \
    METHOD(name, [](const std::shared_ptr<Self>&, const decltype(Self::event)::Handler& handler) { Self::event.change(handler); })
#define HANDLERS(what, event) HANDLER(Register##what##Handler, event, Add) HANDLER(UnRegister##what##Handler, event, Remove)
    HANDLERS(LoadingProgressChanged, OnDownloadProgressChanged)
    HANDLERS(DownloadError, OnDownloadTaskError)
    HANDLERS(DownloadFinish, OnDownloadTaskFinish)
    HANDLERS(DownloadCancle, OnDownloadTaskCancle)
#undef HANDLERS
#undef HANDLER
}
