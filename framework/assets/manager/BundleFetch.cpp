// Content hosts, downloads and retries.
#include "framework/assets/AssetBundleManager.h"

#include "engine/data/preferences.h"
#include "engine/device/app.h"
#include "framework/assets/ResourceWorker.h"
#include "framework/assets/download/BgDownloadFileMgr.h"
#include "framework/assets/download/BgDownloadMgr.h"
#include "framework/core/Config.h"
#include "framework/net/http/WWW.h"
#include "framework/util/log/LogDebug.h"
#include "framework/util/log/LogHelpBase.h"

namespace Dravo::Base {

std::shared_ptr<WWW> AssetBundleManager::makeWWW(const std::string& url, int timeout) {
    REPLACEABLE_STATIC(makeWWW, url, timeout);
    LogHelpBase::LogMessage("makeWWW:" + url);
    return std::make_shared<WWW>(url, timeout);
}
std::shared_ptr<WWW> AssetBundleManager::makeWWWPure(const std::string& url, int timeout) {
    REPLACEABLE_STATIC(makeWWWPure, url, timeout);
    LogHelpBase::LogMessage("makeWWWPure" + url);
    return std::make_shared<WWW>(WebCall{.url = url, .idle = float(timeout)});  // a large bundle takes its time on a slow line
}

std::shared_ptr<WWW> AssetBundleManager::LoadFromCacheOrDownload(const Entry& entry, const std::string& url, const CachedAssetBundle& key,
                                                                 uint32_t crc) {
    REPLACEABLE_STATIC(LoadFromCacheOrDownload, entry, url, key, crc);
    return WWW::LoadFromCacheOrDownload(url, key, crc);
}

// ---- trying again ---------------------------------------------------------------------------------------------------

void AssetBundleManager::RetryLater(const Entry& entry, FetchFailure why, const std::string& error) {
    const double now = Time::realTime();
    const auto request = entry->m_cWWW;
    auto [when, isNew] = ExpireTimeDic.try_emplace(entry->name(), now + DELAY_RECALL_TIME);
    if (isNew) {
        entry->failure = why;
        if (entry->m_WWW && request->progress() != 1) LogError("cWWW is done,but progress below 1 :" + request->url());
        else if (entry->m_WWW)
            LogHelpBase::LogError("CheckSaveFile fail url:" + request->url() + ",assetBundleName:" + entry->name() + " error:" + error);
        LogError("Downloading " + request->url() + error);
    }
    if (when->second >= now) return;
    ExpireTimeDic.erase(when);  // not left to ReWWW, which scripts may have replaced
    entry->m_Fetched = nullptr;
    if (entry->m_ReferencedCount > 0) return ReWWW(entry, Format("{}{}", error, request->progress()));
    entry->ClearLoadState();  // nobody waits for it any more
}

// Else a phone without a network would do nothing but fail. What is left now is found by the search for stalled loads.
void AssetBundleManager::RetrySoon(const Entry& entry, const std::string& error) {
    auto last = lastRetryDic.find(entry->name());
    if (last != lastRetryDic.end() && Time::realTime() - last->second < DELAY_RECALL_TIME) {
        entry->m_bgId = 0;
        return;
    }
    lastRetryDic[entry->name()] = Time::realTime();
    StartLoading(entry);  // not left to ReWWW either
    ReWWW(entry, error);
}

// The stored list may be the one that is wrong. Without its address the next start fetches it anew.
void AssetBundleManager::DoubtRemoteList() {
    constexpr const char* Address = "filesVer_new";
    if (!Preferences::Has(Address)) return;
    Preferences::Delete(Address);
    Preferences::FlushSoon();
}

void AssetBundleManager::ReWWW(const Entry& entry, const std::string& error, const Value& param) {
    REPLACEABLE_STATIC(ReWWW, entry, error, param);
    if (!entry) return;
    const std::string name = entry->name(), file = GetEncryAssetBundleName(name);
    lastRetryDic[name] = Time::realTime();
    RetryTimes(file);
    const FetchFailure why = std::exchange(entry->failure, FetchFailure::NoConnection);
    if (cacheRetryTimesDic[file] > 1 && (why == FetchFailure::NotFound || why == FetchFailure::WrongBytes)) DoubtRemoteList();
    if (!CheckLocalHash(file)) abBundleDic.erase(name);
    if (!hashRemote() || !hashPersistent()) return;

    const std::string url = GetResUrlOffset(file).value_or("");  // the next host
    if (entry->m_cWWW && entry->m_cWWW->isDone()) entry->m_cWWW = nullptr;
    entry->m_Fetched = nullptr;
    const bool hadDownload = std::exchange(entry->m_bgId, 0) != 0;
    BgDownloadMgr::Instance().CancleTask(name);
    StartLoading(entry);

    if (IsEncryptType(name)) {
        const std::string path = hashPersistent()->pathFunc(name);
        m_DownloadingErrors.erase(path);
        entry->m_cWWW = makeWWWPure(url, CONST_MAX_TIME_OUT);
        entry->m_WWW = std::make_shared<EncryptResourceLoader>(name, path, true, false);
    } else if (s_IsEnableHttpsocket2Rewww || why == FetchFailure::NoStorage) {  // which loads from memory when it must
        if (hadDownload) LogWarning("the HTTPS download has failed, a web request is used instead:" + url);
        if (url.empty()) LogError("download url is null");
        else entry->m_cWWW = makeWWWPure(url, CONST_MAX_TIME_OUT);
    } else LoadBackground(entry, url, entry->m_cachedAssetBundle, uint32_t(hashRemote()->GetEngineCrc(file)), true);

    ExpireTimeDic.erase(name);
    LogError(Format("{} ReWWW:{},{},{},{}", Time::realTime(), error, name, entry->m_cachedAssetBundle.hash, entry->m_bgId));
    TrackEvent("repeat_load", {{"asset_name", name}, {"error", error}, {"system_memory_size", Device::memoryMegabytes()}});
}

// ---- background downloads -------------------------------------------------------------------------------------------

uint32_t AssetBundleManager::LoadBackground(const Entry& entry, const std::string& url, const CachedAssetBundle& key, uint32_t crc,
                                            bool forceRemote) {
    REPLACEABLE_STATIC(LoadBackground, entry, url, key, crc, forceRemote);
    if (!entry) return 0;
    const std::string name = entry->name();
    if (!forceRemote && !IsRemote(name)) {
        OnFinishDownLoadFunc(name);
        return 0;
    }
    BgDownloadMgr& downloads = BgDownloadMgr::Instance();
    if (const uint32_t running = downloads.GetTask(name)) return entry->m_bgId = running;  // a script's
    auto data = downloads.RequestObj(name, forceRemote);
    if (!data) return 0;
    entry->m_bgId = data->Taskid;
    data->Start();
    return entry->m_bgId;
}

void AssetBundleManager::RegisterDownLoadFunc() {
    REPLACEABLE_STATIC(RegisterDownLoadFunc);
    static const Callback<void(std::string)> finish = &OnFinishDownLoadFunc, cancel = &OnCancelDownLoadFunc;
    static const Callback<void(std::string, std::string, int, std::string)> error = &OnErrorEventHandler;
    auto once = [](auto& event, const auto& handler) {
        event.Remove(handler);
        event.Add(handler);
    };
    once(BgDownloadMgr::OnDownloadTaskFinish, finish);
    once(BgDownloadMgr::OnDownloadTaskError, error);
    once(BgDownloadMgr::OnDownloadTaskCancle, cancel);
    BgDownloadFileMgr::InitCachingFileMgr();
}

void AssetBundleManager::OnFinishDownLoadFunc(std::string name) {
    REPLACEABLE_STATIC(OnFinishDownLoadFunc, name);
    const Entry entry = GetLoadState(name);
    if (!entry) return;
    entry->m_bgId = 0;
    if (entry->m_ReferencedCount == 0 || entry->IsResValid()) return;
    auto list = GetHashCheck(name);
    if (list && list != hashRemote()) list->loadFunc(list, name, entry, false, false);
    else LogError(name + " can not load-OnFinishDownLoadFunc");
}

void AssetBundleManager::OnCancelDownLoadFunc(std::string name) {
    REPLACEABLE_STATIC(OnCancelDownLoadFunc, name);
    if (IsNewCaching(name)) OnFinishDownLoadFunc(name);
}

void AssetBundleManager::OnErrorEventHandler(std::string abname, std::string url, int errcode, std::string errorDes) {
    REPLACEABLE_STATIC(OnErrorEventHandler, abname, url, errcode, errorDes);
    const Entry entry = GetLoadState(abname);
    if (!entry) return;
    const bool wanted = errcode != BgDownloadMgr::CanceledByCaller && entry->m_ReferencedCount >= 1 && !entry->IsResValid();
    if (wanted) RetrySoon(entry, Format("{}{}{}", url, errcode, errorDes));
    else entry->m_bgId = 0;
}

// ---- stalled loads --------------------------------------------------------------------------------------------------

void AssetBundleManager::CheckFakeBundle() {
    REPLACEABLE(CheckFakeBundle);
    if (Config::IsTrue("p_CheckFakeBundle")) {
        try {
            CheckFakeBundleBatch(m_batchSize);
        } catch (const std::exception& error) {
            LogDebug::LogError(Format("CheckFakeBundleNew Error:{}", error.what()), "AssetBundleManager");
        }
        return;
    }
    if (Time::realTime() - lastCheckFakeTime < CHECK_FAKE_AB_SEC) return;
    lastCheckFakeTime = Time::realTime();
    List<std::string> idle;  // first all of them: a restart reaches scripts, which may change the table
    for (const auto& [name, entry] : m_LoadedAssetBundles) {
        if (entry->MissOperate()) idle.Add(name);
    }
    RestartStalled(idle);
}

void AssetBundleManager::CheckFakeBundleBatch(int batchSize) {
    REPLACEABLE(CheckFakeBundleBatch, batchSize);
    if (auto remote = hashRemote(); remote && m_remoteList.empty()) {
        m_remoteList = remote->GetNames();
        std::ranges::sort(m_remoteList);
        m_checkIndex = 0;
    }
    const int end = m_checkIndex + std::clamp(batchSize, 0, m_remoteList.count());
    List<std::string> slice(m_remoteList.begin() + m_checkIndex, m_remoteList.begin() + std::min(end, m_remoteList.count()));
    m_checkIndex = end > m_remoteList.count() ? 0 : end;
    for (std::string& name : slice) {
        if (name.ends_with(".zip") && IsEncryptType(name.substr(0, name.size() - 4))) name.resize(name.size() - 4);
    }
    RestartStalled(slice);
}

void AssetBundleManager::RestartStalled(const List<std::string>& names) {
    for (const std::string& name : names) {
        const Entry entry = GetLoadState(name);
        if (name.empty() || !entry || !entry->MissOperate() || entry->loading) continue;
        abBundleDic.erase(name);
        RetrySoon(entry, "MissOperate");
    }
}

// ---- the dialog of a failed start -----------------------------------------------------------------------------------

static Ref<SceneObject> mConfirmUI;
static const BeginsAnew theDialog(mConfirmUI);

void AssetBundleManager::ShowConfirm(bool show) {
    REPLACEABLE_STATIC(ShowConfirm, show);
    if (!mConfirmUI) mConfirmUI = Find("ConfirmRoot");
    if (mConfirmUI && mConfirmUI->transform->childCount() > 0) mConfirmUI->transform->child(0)->object->SetActive(show);
}

}
