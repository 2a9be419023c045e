#include "framework/assets/AssetBundleManager.h"

#include "engine/math/usable.h"
#include "framework/assets/AssetLoader.h"
#include "framework/assets/ResourceWorker.h"
#include "framework/assets/download/BgDownloadMgr.h"
#include "framework/assets/download/FSMgr.h"
#include "framework/assets/download/HttpDownload.h"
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

std::map<std::string, M::Entry> M::m_LoadedAssetBundles;
std::map<std::string, List<std::string>> M::m_Dependencies, M::m_DependencyToOwnerDic;
std::map<std::string, CountDictionary<std::string>> M::m_abDependenciesStateDic;
std::map<std::string, std::shared_ptr<BundleRequest>> M::abBundleDic;
std::list<M::Entry> M::m_BundleToLoading, M::m_BundleToUnLoad;
std::map<std::string, std::string> M::m_DownloadingErrors;
List<M::Entry> M::m_BundleToRemove;
List<std::shared_ptr<AssetBundleLoadLevelOperation>> M::m_InProgressOperations;
std::map<std::string, List<LoadConfig>> M::m_abCallbackDic;
List<std::string> M::m_BundleToCallback, M::secondUnloadSet, M::m_remoteList;
int M::m_checkIndex = 0;
std::list<M::CallBackConfig> M::m_ListToCallback;
std::map<std::string, Value> M::inMemAssetDic;
std::map<std::string, double> M::ExpireTimeDic, M::lastRetryDic;
std::map<std::string, int> M::cacheRetryTimesDic, M::m_AssetBundleName2Size;
std::map<std::string, bool> M::checkCachPathExistDic;
std::vector<Jobs::Handle> M::storing;
double M::nextListWrite = 0;
std::shared_ptr<EncryptResourceWorker> M::m_EncryptResourceWorker;

Event<> M::OnDestroyAction;

// ---- the component --------------------------------------------------------------------------------------------------

void AssetBundleManager::Awake() {
    REPLACEABLE(Awake);
    List<int> taps;  // "13213321": the thirds of the screen to be tapped for a dump
    if (auto keys = ResKey::Instance())
        for (char digit : keys->GetBytes("debugTaps")) taps.Add(digit - '0');
    debugSecret = std::make_shared<DebugSecret>(taps);
    CheckCallback = &instCheckCallback;
}

void AssetBundleManager::Update() {
    REPLACEABLE(Update);
    for (int i = 0; i < Bounded(UPDATE_NUM, 1000); ++i) _Update();
}

void AssetBundleManager::_Update() {
    REPLACEABLE(_Update);
    CheckBundleToLoad();
    CheckBundleToCallBack();
    CheckListToCallBack();
    CheckRemoveBundle();
    CheckFakeBundle();
    if (auto list = hashLocal(); list && list->isDirty() && Time::realTime() >= nextListWrite) {
        nextListWrite = std::numeric_limits<double>::max();
        Store(UpdateFileTxt, [list] { nextListWrite = Time::realTime() + (list->isDirty() ? 2 : 0); });  // storage may be full
    }
    if (debugSecret && debugSecret->Check()) {
        debugSecret->Reset();
        Dump();
    }
}

Jobs::Handle AssetBundleManager::Store(std::function<void()> work, std::function<void()> then) {
    std::erase_if(storing, [](const Jobs::Handle& job) { return job.finished(); });
    return storing.emplace_back(Jobs::Run(std::move(work), std::move(then)));
}

void AssetBundleManager::OnEvent(const Value& mark, const Value& args) {
    REPLACEABLE_STATIC(OnEvent, mark, args);
    on_event.Try(mark, args);
}

void AssetBundleManager::ClearMGRCollection() {
    REPLACEABLE_STATIC(ClearMGRCollection);
    inMemAssetDic.clear();
    m_abCallbackDic.clear();
    m_BundleToCallback.clear();
    m_ListToCallback.clear();
    m_Dependencies.clear();
    m_DependencyToOwnerDic.clear();
    m_abDependenciesStateDic.clear();
    m_LoadedAssetBundles.clear();
    for (const Entry& entry : std::exchange(m_BundleToLoading, {})) entry->loading = false;
    m_BundleToRemove.clear();
    m_BundleToUnLoad.clear();
    abBundleDic.clear();
    m_InProgressOperations.clear();
    ExpireTimeDic.clear();
    m_remoteList.clear();
    m_checkIndex = 0;
}

static void ForgetLists() {
    M::hashRemote(nullptr);
    M::hashPersistent(nullptr);
    M::hashStreamingAssets(nullptr);
    M::hashStreamingAssetsFiles2(nullptr);
    M::hashCaching(nullptr);
}

void AssetBundleManager::OnDestroy() {
    REPLACEABLE(OnDestroy);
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
    if (auto worker = std::exchange(m_EncryptResourceWorker, nullptr)) worker->Close();
    Jobs::Combine(std::exchange(storing, {})).Wait();

    if (auto list = hashLocal(); list && list->isDirty()) UpdateFileTxt();
    if (auto list = hashCaching(); list && list->isDirty()) UpdateCachingFileTxt();
    ForgetLists();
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
        for (const std::string& dependency : DependenciesOf(name)) {
            const Entry below = GetLoadState(dependency);
            if (!entry->IsResValid() || (below && below->IsResValid())) continue;
            const std::string missing = below ? Format("--{},rc:{},IsResValid:False", dependency, below->m_ReferencedCount)
                                              : Format("--{},rc:,IsResValid:", dependency);
            block += below && below->m_ReferencedCount >= 1 ? missing : "<color=#ff0000>" + missing + "</color>";
        }
        block += "\n";
    }
    LogInfo(block);
    LogInfo(Format("GetAvailMemory:{} -- {}", GetAvailMemory(), m_BundleToUnLoad.size()));
    LogInfo("***** dump done ******");
}

// ---- the end of a run -------------------------------------------------------------------------------------------------

const BeginsAnew M::defaults(UPDATE_NUM, MAJOR_UNLOAD_TYPE, MEM_UNLOAD_SIZE, MEM_UNLOAD_COUNT, DEFAULT_UNLOAD_PERCENT, TRIM_UNLOAD_COUNT,
                             TRIM_UNLOAD_COUNT_MIN, CHECK_FAKE_AB_SEC, CONST_MAX_TIME_OUT, s_IsEnableHttpsocket2Rewww, m_Variants,
                             OnTryLoad, CheckCallback, on_event, UPDATE_CONFIG, serverUpdateJson, DNS_LIST, DNS_IND, URL_LENGTH, time_list,
                             file_url, resource_url, resource_urls, res_key, ch_res_key, extend_res_key, isManifestDone,
                             m_DownloadingErrors, lastRetryDic, cacheRetryTimesDic, m_AssetBundleName2Size, checkCachPathExistDic,
                             nextListWrite, OnDestroyAction, isLocal, Is_RWing, s_IsLocalRWing, m_workparam, m_abBaseOffset, m_abNameMod,
                             m_AssetBundleManifest);
const AtStage M::ended(Stage::Stopped, [] {
    ClearMGRCollection();
    ForgetLists();
    BaseDownloadingURL("");
    BaseInternalPath("");
    SetEncryptSets();
});

}
