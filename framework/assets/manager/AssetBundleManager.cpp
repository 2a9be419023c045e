#include "framework/assets/AssetBundleManager.h"

#include "engine/data/jobs.h"
#include "framework/assets/AssetLoader.h"
#include "framework/assets/ResourceWorker.h"
#include "framework/assets/download/BgDownloadFileMgr.h"
#include "framework/assets/download/BgDownloadMgr.h"
#include "framework/assets/download/FSMgr.h"
#include "framework/assets/download/HttpDownload.h"
#include "framework/net/http/WWW.h"
#include "framework/util/StringEx.h"

namespace Dravo::Base {

using M = AssetBundleManager;

int M::UPDATE_NUM = 1;
bool M::MAJOR_UNLOAD_TYPE = true;
int M::MEM_UNLOAD_SIZE = 500;
int M::MEM_UNLOAD_COUNT = 10;
int M::DEFAULT_UNLOAD_PERCENT = 50;
int M::TRIM_UNLOAD_COUNT = 200;
int M::TRIM_UNLOAD_COUNT_MIN = 50;
int M::CHECK_FAKE_AB_SEC = 3;
int M::CONST_MAX_TIME_OUT = 40;
bool M::s_IsEnableHttpsocket2Rewww = true;
std::atomic<bool> M::isLocal = false, M::Is_RWing = false, M::s_IsLocalRWing = false;
List<std::string> M::m_Variants;
Callback<void(std::string)> M::OnTryLoad;
Callback<void(std::string, Value)> M::CheckCallback;
Callback<void(Value, Value)> M::on_event;
float M::loadTimeThreshold = 0.01f;

std::string M::UPDATE_CONFIG = "update.json", M::serverUpdateJson;
List<Value> M::DNS_LIST;
int M::DNS_IND = 0, M::URL_LENGTH = 2;
List<int> M::time_list = {5, 10, 15, 20};
std::string M::file_url, M::resource_url, M::res_key, M::ch_res_key, M::extend_res_key;
List<std::string> M::resource_urls;
Ref<BundleManifest> M::m_AssetBundleManifest;
bool M::isManifestDone = false;
std::atomic<int> M::m_workparam = 0, M::m_abBaseOffset = 0, M::m_abNameMod = 0;
List<std::string> M::sAssetEncrptSets = {"luascript"};

std::map<std::string, M::Entry> M::m_LoadedAssetBundles;
std::map<std::string, List<std::string>> M::m_Dependencies, M::m_DependencyToOwnerDic;
std::map<std::string, CountDictionary<std::string>> M::m_abDependenciesStateDic;
std::map<std::string, std::shared_ptr<BundleRequest>> M::abBundleDic;
std::list<M::Entry> M::m_BundleToLoading, M::m_BundleToUnLoad;
std::map<std::string, std::string> M::m_DownloadingErrors;
List<M::Entry> M::m_BundleToRemove;
List<std::shared_ptr<AssetBundleLoadOperation>> M::m_InProgressOperations;
std::map<std::string, List<LoadConfig>> M::m_abCallbackDic;
List<std::string> M::m_BundleToCallback;
std::list<M::CallBackConfig> M::m_ListToCallback;
std::map<std::string, Value> M::inMemAssetDic;
std::map<std::string, double> M::ExpireTimeDic, M::lastRetryDic;
std::map<std::string, int> M::cacheRetryTimesDic, M::m_AssetBundleName2Size;
std::map<std::string, bool> M::checkCachPathExistDic;
double M::nextListWrite = 0;
std::unique_ptr<EncryptResourceWorker> M::m_EncryptResourceWorker;

Event<std::string, std::string> M::trackEvent;
EventFields M::userUniformProperties;
Event<> M::OnDestroyAction;

// ---- the component --------------------------------------------------------------------------------------------------

void AssetBundleManager::Awake() {
    List<int> taps;                            // "13213321": the thirds of the screen to be tapped for a dump
    if (auto keys = ResKey::Instance()) for (char digit : keys->GetBytes("debugTaps")) taps.Add(digit - '0');
    debugSecret = DebugSecret(taps);
}

void AssetBundleManager::Update() {
    for (int i = 0; i < UPDATE_NUM; ++i) _Update();
}

void AssetBundleManager::_Update() {
    CheckBundleToLoad();
    CheckBundleToCallBack();
    CheckListToCallBack();
    CheckRemoveBundle();
    CheckFakeBundle();
    if (auto list = hashLocal(); list && list->isDirty() && Time::realTime() >= nextListWrite) {
        nextListWrite = std::numeric_limits<double>::max();
        // Not here, as storage can be slow, or full: then it waits a while.
        Jobs::Run(UpdateFileTxt, [list] { nextListWrite = Time::realTime() + (list->isDirty() ? 2 : 0); });
    }
    if (debugSecret.Check()) {
        debugSecret.Reset();
        Dump();
    }
}

void AssetBundleManager::OnEvent(const Value& mark, const Value& args) { on_event.Try(mark, args); }

void AssetBundleManager::ClearMGRCollection() {
    inMemAssetDic.clear();
    m_abCallbackDic.clear();
    m_BundleToCallback.clear();
    m_ListToCallback.clear();
    m_Dependencies.clear();
    m_DependencyToOwnerDic.clear();
    m_abDependenciesStateDic.clear();
    m_LoadedAssetBundles.clear();
    m_BundleToLoading.clear();
    m_BundleToRemove.clear();
    m_BundleToUnLoad.clear();
    abBundleDic.clear();
    m_InProgressOperations.clear();
    m_remoteList.clear();
    m_checkIndex = 0;
}

void AssetBundleManager::OnDestroy() {
    // First the threads, since they use everything else.
    BgDownloadMgr::Instance().Dispose();
    DownloadMgr::Dispose();
    for (const auto& handler : std::exchange(OnDestroyAction, {}).handlers) {
        try {
            static_cast<const Event<>::Handler&>(handler)();
        } catch (const std::exception& error) {
            StringEx::PrintError(error.what());
        }
    }
    m_EncryptResourceWorker = nullptr;
    if (auto list = hashLocal(); list && list->isDirty()) UpdateFileTxt();
    hashRemote(nullptr), hashPersistent(nullptr), hashStreamingAssets(nullptr), hashStreamingAssetsFiles2(nullptr), hashCaching(nullptr);
    ClearMGRCollection();
    FSMgr::Instance().Dispose();
    m_AssetBundleManifest = nullptr;
    Bundle::UnloadEverything(true);
    UnloadUnusedAssets();
    StringEx::print("AssetBundleManager Destroy finish..");
}

// ---- what a tester sees after tapping the code ------------------------------------------------------------------------

void AssetBundleManager::Dump() {
    auto text = [](bool flag) { return flag ? "True" : "False"; };
    auto line = [&](const char* what, const std::string& name, const Entry& entry) {
        LogInfo(Format("{}-{},IsResValid:{},:rc:{},IsIdle:{}", what, name, entry ? text(entry->IsResValid()) : "",
                       entry ? std::to_string(entry->m_ReferencedCount) : "", entry ? text(entry->IsIdle()) : ""));
    };
    LogInfo(Format("******************m_BundleToLoading{}", m_BundleToLoading.size()));
    for (const Entry& entry : m_BundleToLoading) line("Loading", entry->name(), entry);
    LogInfo(Format("******************m_BundleToCallback{}", m_BundleToCallback.size()));
    for (const std::string& name : m_BundleToCallback) line("Callback", name, GetLoadState(name));
    for (const auto& [name, callbacks] : m_abCallbackDic)
        if (!callbacks.empty()) LogInfo(Format("m_abCallbackDic:{} cbs:{}", name, callbacks.size()));
    FSMgr::Instance().Print();

    std::string block;
    for (const auto& [name, entry] : m_LoadedAssetBundles) {
        if (entry->m_ReferencedCount == 0) continue;
        block += Format("la:-{},rc:{},IsResValid:{}", name, entry->m_ReferencedCount, text(entry->IsResValid()));
        auto needed = m_Dependencies.find(name);
        if (entry->IsResValid() && needed != m_Dependencies.end()) {
            for (const std::string& dependency : needed->second) {
                const Entry below = GetLoadState(dependency);
                if (below && below->IsResValid()) continue;
                const std::string missing = Format("--{},rc:{},IsResValid:{}", dependency, below ? std::to_string(below->m_ReferencedCount) : "",
                                                   below ? text(below->IsResValid()) : "");
                block += below && below->m_ReferencedCount >= 1 ? missing : "<color=#ff0000>" + missing + "</color>";
            }
        }
        block += "\n";
    }
    LogInfo(block);
    LogInfo(Format("GetAvailMemory:{} -- {}", GetAvailMemory(), m_BundleToUnLoad.size()));
    LogInfo("***** dump done ******");
}

// ---- the end of a run -------------------------------------------------------------------------------------------------

void AssetBundleManager::Forget() {
    serverUpdateJson.clear(), file_url.clear(), resource_url.clear(), resource_urls.clear();
    UPDATE_CONFIG = "update.json";
    DNS_LIST.clear();
    DNS_IND = 0, URL_LENGTH = 2;
    isLocal = false, Is_RWing = false, s_IsLocalRWing = false;
    ExpireTimeDic.clear(), lastRetryDic.clear(), cacheRetryTimesDic.clear(), m_AssetBundleName2Size.clear(), checkCachPathExistDic.clear();
    m_DownloadingErrors.clear();
    nextListWrite = 0;
    userUniformProperties.clear();
    OnTryLoad = nullptr, CheckCallback = nullptr, on_event = nullptr;
    trackEvent.Clear();
    BgDownloadFileMgr::Forget();
}
const AtStage AssetBundleManager::ended(Stage::Stopped, Forget);

template<auto* Flag> static auto Get() { return Flag->load(); }
template<auto* Flag> static void Set(decltype(Flag->load()) value) { *Flag = value; }

}

DESCRIBE(Dravo::Base::JsonModule) { VALUES(Compact, Indented) }
DESCRIBE(Dravo::Base::AssetBundleManager, engine::Component) {
    using M = Dravo::Base::AssetBundleManager;
    STATE(m_batchSize)
    STATICS(UPDATE_NUM, MAJOR_UNLOAD_TYPE, MEM_UNLOAD_SIZE, MEM_UNLOAD_COUNT, DEFAULT_UNLOAD_PERCENT, TRIM_UNLOAD_COUNT, TRIM_UNLOAD_COUNT_MIN,
            CHECK_FAKE_AB_SEC, CONST_MAX_TIME_OUT, s_IsEnableHttpsocket2Rewww, m_Variants, OnTryLoad, CheckCallback, on_event, loadTimeThreshold,
            UPDATE_CONFIG, serverUpdateJson, DNS_LIST, DNS_IND, URL_LENGTH, time_list, file_url, resource_url, resource_urls, res_key, ch_res_key,
            extend_res_key, m_AssetBundleManifest, isManifestDone, m_LoadedAssetBundles, m_Dependencies, m_DependencyToOwnerDic, trackEvent,
            userUniformProperties, OnDestroyAction)
#define PLAIN(name) engine::MakeProperty<Self>(c, #name, 0, &Dravo::Base::Get<&M::name>, &Dravo::Base::Set<&M::name>, 0);
    PLAIN(isLocal) PLAIN(Is_RWing) PLAIN(s_IsLocalRWing) PLAIN(m_workparam) PLAIN(m_abBaseOffset) PLAIN(m_abNameMod)
#undef PLAIN
#define LIST(name) engine::MakeProperty<Self>(c, #name, 0, static_cast<std::shared_ptr<Dravo::Base::hashCheck> (*)()>(&M::name), \
                                              static_cast<void (*)(std::shared_ptr<Dravo::Base::hashCheck>)>(&M::name), 0);
    LIST(hashRemote) LIST(hashStreamingAssets) LIST(hashStreamingAssetsFiles2) LIST(hashPersistent) LIST(hashCaching)
#undef LIST
    METHODS(InitResUrls, NEXT_DNS, GetTimeout, LocalPathNoVer, LocalPath, GetResUrl, GetResUrlOffset, RetryTimes, GetHashCheck, IsRemote, IsInRemote,
            IsInCaching, IsNewCaching, IsLocalFile, SetEncryptSets, IsEncryptType, IsSingleEncrypt, GetEncryPath, GetEncryAssetBundleName, GetABOffset)
    METHODS(LoadAssetBundle, LoadAssetBundleInternal, LoadDependencies, RemapVariantName, GetLoadState, IsIdle, Count, UnloadAssetBundle, CheckSaveFile,
            LoadAssetBundleLoadAllAssetsAsync, GetAssets, TriggerCheckLoaded, CheckLoadDependencies, SimulateLoadBundle, SimulateUnloadBundle)
    METHODS(makeWWW, makeWWWPure, ShowConfirm, IsLowMem, GetAvailMemory, UnloadAllUnusedBundle, TrimBundleToUnLoad, ReadLocalFile, CheckDir, SaveLocalHash,
            SaveCachingHash, UpdateFileTxt, UpdateCachingFileTxt, CheckLocalHash, GetDiffList, GetResSize, GetTimeStamp, GetFirstTimeStamp,
            GetUserRandomClassify, SetUserUniformProperty, OnEvent, ClearMGRCollection)
    METHOD(LoadFromCacheOrDownload, [](const M::Entry&, const std::string& url, const Dravo::Base::CachedAssetBundle& key, uint32_t crc) {
        return Dravo::Base::WWW::LoadFromCacheOrDownload(url, key, crc);
    })
    METHOD(BaseDownloadingPath, [] { return M::BaseDownloadingPath(); })
    METHOD(HttpDownloadingPath, [] { return M::HttpDownloadingPath(); })
    METHOD(SaveFile, [](const std::string& path, const std::string& bytes, const std::string&) { M::SaveFile(path, bytes); })
    METHOD(TrackEvent, [](const std::string& ev, const Dravo::Base::EventFields& fields, Dravo::Base::JsonModule json) { M::TrackEvent(ev, fields, json); })
    METHOD(TrackEvent, [](const std::string& ev, const engine::Value& none, Dravo::Base::JsonModule) {
        if (none) throw engine::Error("the fields of an event are a map");
        M::TrackEvent(ev);
    })
    METHOD(InitHashStreamingCheckFiles2, [] { return std::make_shared<engine::Routine>(M::InitHashStreamingCheckFiles2()); })
    METHOD(ToJson, [](const engine::Value& value, Dravo::Base::JsonModule json) { return M::ToJson(value, json); })
}
