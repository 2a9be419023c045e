// What happens before the first bundle: update description, content hosts, file lists, manifest.
#include "framework/assets/AssetBundleManager.h"

#include "engine/data/text.h"
#include "engine/device/app.h"
#include "framework/assets/AssetLoader.h"
#include "framework/assets/package/BundleCipher.h"
#include "framework/assets/package/ChannelCfg.h"
#include "framework/assets/ResourceWorker.h"
#include "framework/assets/UpdateInfo.h"
#include "framework/assets/download/BgDownloadFileMgr.h"
#include "framework/net/http/WWW.h"
#include "framework/util/log/LogHelpBase.h"

namespace Dravo::Base {

constexpr int TriesForEachHost = 6;
constexpr int LocalTimeOut = 5;  // seconds
constexpr double ManifestTimeOut = 10;
constexpr int64_t CacheBytes = 600 << 20;

static void LogStep(const std::string& title) { LogHelpBase::Instance().Log(title); }

// The description in storage or, when that one is broken, the package's.
static Routine ReadLocalDescription(std::shared_ptr<UpdateInfo>& info, std::string& logStep) {
    const std::string& name = AssetBundleManager::UPDATE_CONFIG;
    const std::string stored = AssetBundleManager::LocalPathNoVer(name, false), packaged = AssetBundleManager::BaseInternalPath() + name;
    List<std::string> paths = {stored};
    if (packaged != stored) paths.Add(packaged);
    for (const std::string& path : paths) {
        std::string text;
        if (path.find("jar:") != path.npos) {
            const auto request = std::make_shared<WWW>(path, LocalTimeOut);
            while (!request->isDone()) co_await NextFrame();
            LogHelpBase::LogMessage("local UpdateJsonUrl:" + path);
            if (!request->error().empty()) {
                LogError("local UpdateJsonUrl error:" + path + request->error());
                LogStep("ABM:local_update_json");
                logStep += ">>3";
                co_return;
            }
            text = request->TakeBytes();
            LogStep("ABM:www_LocalFile_update_json");
            logStep += ">>4";
        } else {
            text = AssetBundleManager::ReadLocalFile(path).value_or("");
            LogStep("ABM:ReadLocalFile_update_json");
            logStep += ">>2";
        }
        if (text.empty()) continue;
        if (name != "update.json") {
            if (!Guarded(path, [&] { text = DecryptDescription(text, name); })) continue;
            LogInfo(Format("AssetBundleManager Initialize update.json decryptor done. json:{} bytes", text.size()));
        }
        if ((info = UpdateInfo::FromJson(text))) co_return;
        LogError(path + " is no update description");
    }
}

// A log-in page or an error text may come with status 200, too.
static bool IsDescription(const std::string& text) {
    auto info = UpdateInfo::FromJson(text);
    return info && !info->FilesUrl.value_or("").empty();
}

static Routine FetchDescription(std::string url, std::shared_ptr<UpdateInfo> info, std::string& logStep) {
    using M = AssetBundleManager;
    const int tries = M::URL_LENGTH * TriesForEachHost;
    for (int i = 0; i < tries; ++i) {
        M::TrackEvent("update_config_start", {{"url", url}, {"times", i}});
        const SharedRef<WWW> request = M::makeWWW(url, M::GetTimeout(i));
        while (!request->isDone()) co_await NextFrame();
        std::string error = request->error(), text = request->bytes();
        if (error.empty() && !IsDescription(text)) error = "no update description";
        if (error.empty()) {
            M::serverUpdateJson = text;
            M::TrackEvent("update_config_finish", {{"url", url}, {"times", i}});
            co_return;
        }
        LogError(Format("Remote UpdateJson times-{}: {}{}", i, url, error));
        M::TrackEvent("update_config_error", {{"url", url}, {"times", i}, {"error", error}});
        if (i == tries - 1 && !M::s_IsLocalRWing) co_return;
        LogStep(Format("ABM:remote_update_jsonFail-{}", i));
        logStep += ">>5";
        if (info && !info->Update_Urls.empty()) {
            M::DNS_IND = (M::DNS_IND + 1) % info->Update_Urls.count();
            url = info->Update_Urls[M::DNS_IND];
            LogInfo(Format("ChangeDnsInd:{}", M::DNS_IND));
        }
    }
}

Routine AssetBundleManager::Initialize(std::string manifestAssetBundleName) {
    const float startTime = Time::appTime();
    std::string logStep;
    auto step = [&](const char* title, const char* tag) {
        LogStep(title);
        logStep += tag;
    };
    if (!Find("/AssetBundleManager")) CreateObject("AssetBundleManager")->AddComponent<AssetBundleManager>();
    KeepAcrossScenes(Find("/AssetBundleManager"));
    if (s_IsLocalRWing) LogHelpBase::bPrintT = false;
    MEM_UNLOAD_SIZE = std::max(300, Device::memoryMegabytes() / 4);
    step("Initialize2", ">>1");
    ClearMGRCollection();
    Bundle::UnloadEverything(false);

    // Which hosts, and what they have.
    if (serverUpdateJson.empty()) {
        std::shared_ptr<UpdateInfo> info;
        co_await ReadLocalDescription(info, logStep);
        if (info) {
            res_key = info->Res_Key.value_or("");
            ch_res_key = info->Ch_Res_Key.value_or("");
            extend_res_key = info->Extend_res_key.value_or("");
            file_url = info->FilesUrl.value_or("");
            std::string url = info->UpdateUrl.value_or("");
            if (DNS_IND < 0) LogError(Format("AM:serverConfigUrls error:there is no host {}", DNS_IND));
            else if (DNS_IND < info->Update_Urls.count()) url = info->Update_Urls[DNS_IND];
            LogInfo(url);
            co_await FetchDescription(url, info, logStep);
        }
    }
    auto remote = UpdateInfo::FromJson(serverUpdateJson);
    if (!remote || (remote->FilesUrl.value_or("").empty() && !hashRemote())) {
        serverUpdateJson.clear();  // the next attempt asks for it again
        LogStep("ABM:serverUpdateJson == null");
        co_return;
    }
    file_url = (Is_RWing && remote->RwFilesUrl ? remote->RwFilesUrl : remote->FilesUrl).value_or("");
    InitResUrls(Replace(remote->ResourceUrl.value_or(""), "$platform", BaseLoader::GetPlatformFolderForAssetBundles()),
                remote->Update_Urls);
    step("ABM:remote_update_json", ">>6");
    step("Initialize6", ">>7");
    Guarded("bundle cache", [] { BundleCache::Use(PersistentCachingPath(), CacheBytes); });

    // How the package stores its files.
    SetEncryptSets();
    MapFileInfo::InitMapDic();
    m_workparam = AssetLoadCfg::LoadChannelCfg::TryGetResKeyInt("worker");
    m_abBaseOffset = AssetLoadCfg::LoadChannelCfg::TryGetResKeyInt("abBaseOffset");
    m_abNameMod = AssetLoadCfg::LoadChannelCfg::TryGetResKeyInt("abNameMod");
    LogInfo(Format("worker:{}, baseoffset:{}, namemod:{}", m_workparam.load(), m_abBaseOffset.load(), m_abNameMod.load()));
    if (!m_EncryptResourceWorker || m_EncryptResourceWorker->step() != m_workparam) {
        if (m_EncryptResourceWorker) m_EncryptResourceWorker->Close();
        m_EncryptResourceWorker = std::make_shared<EncryptResourceWorker>(m_workparam, ABPathKey::Instance());
    }

    co_await PrepareHashCheck(file_url);
    if (!s_IsLocalRWing && !hashRemote()) co_return;

    // The first bundle tells what the others need.
    RegisterDownLoadFunc();
    isManifestDone = false;
    TrackEvent("manifest_load", {{"log_begin", 1}});
    LoadAssetAsync(
        manifestAssetBundleName, "", &classOf<BundleManifest>,
        [manifestAssetBundleName](Value asset) {
            auto* object = asset.If<Ref<Object>>();
            LogInfo("LoadAssetAsync:" + manifestAssetBundleName + (object && *object ? "True" : "False"));
            isManifestDone = true;
            m_AssetBundleManifest = object ? As<BundleManifest>(*object) : Ref<BundleManifest>();
            TrackEvent("manifest_load", {{"log_begin", 0}});
        },
        true);
    for (const double start = Time::realTime(); !isManifestDone; co_await NextFrame()) {
        if (Time::realTime() - start <= ManifestTimeOut) continue;
        LogInfo("TimeOut:" + manifestAssetBundleName);
        UnloadAssetBundle(manifestAssetBundleName, false);
        break;
    }
    step("ABM:AssetBundleManifest", ">>8");
    ShowConfirm(!m_AssetBundleManifest);
    TrackEvent("abm_each_initialize", {{"consume", float(Time::appTime()) - startTime}, {"log_step", logStep}});
    if (m_AssetBundleManifest) engine::StartRoutine(SetNewCachingPath());
    LogHelpBase::Instance().PrintAll();
}

// ---- file lists -----------------------------------------------------------------------------------------------------

// A list that was cut short when it was written has a backup.
static std::shared_ptr<hashCheck> ReadList(const std::string& path) {
    auto list = hashCheck::Parse(AssetBundleManager::ReadLocalFile(path).value_or(""));
    return list ? list : hashCheck::Parse(AssetBundleManager::ReadLocalFile(path + "backup").value_or(""));
}

Routine AssetBundleManager::PrepareHashCheck(std::string fileUrl) {
    const auto known = [](const std::shared_ptr<hashCheck>& list) { return list ? "True" : "False"; };
    LogInfo(Format("hashRemote:{},hashPersistent:{},hashStreamingAssets:{}", known(hashRemote()), known(hashPersistent()),
                   known(hashStreamingAssets())));
    LogInfo("remote file.txt url:" + fileUrl);
    if (!fileUrl.empty() && !s_IsLocalRWing && !hashRemote()) {
        const std::string url = Replace(fileUrl, "files.txt", "files2.txt");
        const int tries = URL_LENGTH * TriesForEachHost;
        for (int i = 0; i < tries && !hashRemote(); ++i) {
            const auto request = std::make_shared<WWW>(url, GetTimeout(i));
            TrackEvent("update_file_start", {{"url", url}, {"times", i}});
            while (!request->isDone()) co_await NextFrame();
            std::string error = request->error();
            if (error.empty()) hashRemote(hashCheck::Parse(request->bytes(), res_key, "", extend_res_key));
            if (error.empty() && !hashRemote()) error = "no file list";
            if (error.empty()) TrackEvent("update_file_finish", {{"url", url}, {"times", i}});
            else {
                TrackEvent("update_file_error", {{"url", url}, {"times", i}, {"error", error}});
                LogError(Format("Download fileUrl list {} failed!", url));
            }
        }
        if (!hashRemote()) co_return;
    }
    LogStep("ABM:hashRemote");

    const std::string path = BaseDownloadingPath() + "files.txt";
    LogInfo("basePersistentPath:" + path);
    if (!hashPersistent()) hashPersistent(ReadList(path));
    if (!hashPersistent()) {
        LogInfo(Format("Download basePersistentPath filetxt {} failed!", path));
        hashPersistent(std::make_shared<hashCheck>());
    }
    hashPersistent()->isDirty(false);
    LogStep("ABM:hashPersistent");
    isLocal = hashRemote() == hashStreamingAssets() && (hashRemote() || s_IsLocalRWing);

    co_await InitHashStreamingCheck();
    InitHashCachingCheck();
    InitHashCheck();
}

static Routine FetchPackageList(std::string name, std::shared_ptr<hashCheck>& list) {
    std::string path = BaseLoader::GetStreamingAssetsPath() + name;
    LogInfo("GetStreamingAssetsPath:" + path);
    if (list) co_return;
    const auto request = std::make_shared<WWW>(FileAddress(path), LocalTimeOut);
    while (!request->isDone()) co_await NextFrame();
    if (request->error().empty()) list = hashCheck::Parse(request->bytes());
    else LogError(Format("Download fileUrl list {} failed!", path));
}

Routine AssetBundleManager::InitHashStreamingCheck() {
    auto list = hashStreamingAssets();
    co_await FetchPackageList("files.txt", list);
    hashStreamingAssets(list);
    LogStep("ABM:hashStreamingAssets");
    if (!list) co_return;
    list->name = "hashStreamingAssets";
    list->loadFunc = &loadFuncLocalSteaming;
    list->pathFunc = [](const std::string& name) -> std::string {
        if (!IsSafeFileName(name)) return "";
        const std::string key = MapFileInfo::GetFileKey(GetEncryAssetBundleName(name), hashStreamingAssets().get());
        return GetEncryPath(BaseInternalPath() + key, false, key);
    };
}

Routine AssetBundleManager::InitHashStreamingCheckFiles2() {
    auto list = hashStreamingAssetsFiles2();
    co_await FetchPackageList("files2.txt", list);
    hashStreamingAssetsFiles2(list);
    LogStep("ABM:hashStreamingAssetsFiles2");
}

std::shared_ptr<hashCheck> AssetBundleManager::InitHashCachingCheck() {
    REPLACEABLE_STATIC(InitHashCachingCheck);
    auto list = hashCaching();
    if (!list) {
        const std::string path = HttpDownloadingPath() + "ncfiles.txt";
        list = ReadList(path);
        if (!list) {
            LogInfo("hashCaching is null, cachingPath is not exist");
            list = std::make_shared<hashCheck>();
        }
        hashCaching(list);
    }
    list->isDirty(false);
    LogStep("ABM:hashCaching");
    list->name = "hashCaching";
    list->loadFunc = &loadFuncLocal;
    list->pathFunc = [](const std::string& name) { return BgDownloadFileMgr::GetNewCachingDataPath(GetEncryAssetBundleName(name)); };
    return list;
}

void AssetBundleManager::InitHashCheck() {
    REPLACEABLE_STATIC(InitHashCheck);
    if (auto remote = hashRemote(); remote && !isLocal) {
        remote->name = "hashRemote";
        remote->loadFunc = &loadFuncRemote;
        remote->pathFunc = [](const std::string& name) { return GetResUrlOffset(GetEncryPath(name, false, name)).value_or(""); };
    }
    auto persistent = hashPersistent();
    if (!persistent) return;
    persistent->name = "hashPersistent";
    persistent->loadFunc = &loadFuncLocal;
    persistent->pathFunc = [](const std::string& name) {
        return IsSafeFileName(name) ? GetEncryPath(BaseDownloadingPath() + name, false, name) : "";
    };
}

Routine AssetBundleManager::SetNewCachingPath() {
    auto remote = hashRemote();
    if (!remote) co_return;
    LogStep("SetNewCachingPath");
    for (const std::string& name : remote->GetNames()) BgDownloadFileMgr::SetNewCachingPath(name);
    LogStep("SetNewCachingPath End");
    co_await NextFrame();
    BgDownloadFileMgr::CheckSum();
    LogInfo("SetNewCachingPath finish");
}

}
