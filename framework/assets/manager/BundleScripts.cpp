// What scripts see of the bundle manager.
#include "framework/assets/AssetBundleManager.h"

#include "framework/assets/AssetLoader.h"
#include "framework/assets/ResourceWorker.h"
#include "framework/net/http/WWW.h"

using namespace Dravo::Base;

namespace {

using M = AssetBundleManager;
using Text = const std::string&;

// Other threads read these.
template<auto* Atomic> auto Get() { return Atomic->load(); }
template<auto* Atomic> void Set(decltype(Atomic->load()) value) { *Atomic = value; }
#define ATOMIC(name) MakeProperty<Self>(c, #name, 0, &Get<&M::name>, &Set<&M::name>, 0);

}

DESCRIBE(Dravo::Base::AssetBundleManager, Dravo::Base::Analytics) {
    // Settings, and the component
    STATE(m_batchSize)
    STATICS(UPDATE_NUM, MAJOR_UNLOAD_TYPE, MEM_UNLOAD_SIZE, MEM_UNLOAD_COUNT, DEFAULT_UNLOAD_PERCENT, TRIM_UNLOAD_COUNT,
            TRIM_UNLOAD_COUNT_MIN, CHECK_FAKE_AB_SEC, CONST_MAX_TIME_OUT, s_IsEnableHttpsocket2Rewww, m_Variants, OnTryLoad, CheckCallback,
            on_event, loadTimeThreshold, OnDestroyAction)
    STATIC_ALIAS(Variants, m_Variants)
    CONSTANTS(TRIM_UNLOAD_COUNT_SCALE, DELAY_RECALL_TIME)
    ATOMIC(isLocal) ATOMIC(Is_RWing) ATOMIC(s_IsLocalRWing) METHODS(OnEvent, ClearMGRCollection, _Update)

    // Start
    STATICS(UPDATE_CONFIG, serverUpdateJson, DNS_LIST, DNS_IND, URL_LENGTH, time_list, file_url, resource_url, resource_urls, res_key,
            ch_res_key, extend_res_key, m_AssetBundleManifest, isManifestDone)
    STATIC_ALIAS(AssetBundleManifestObject, m_AssetBundleManifest)
    CONSTANTS(m_EncryptResourceWorker)
    ATOMIC(m_workparam)
    ATOMIC(m_abBaseOffset)
    ATOMIC(m_abNameMod)
    PROPERTIES(hashRemote, hashStreamingAssets, hashStreamingAssetsFiles2, hashPersistent, hashLocal, hashCaching, mCacheList)
    GETTER(abpathInstance, [] { return std::const_pointer_cast<ABPathKey>(ABPathKey::Instance()); })
    METHODS(InitHashCachingCheck, InitHashCheck, InitResUrls, NEXT_DNS, GetTimeout)
    METHODS(Initialize, PrepareHashCheck, InitHashStreamingCheck, InitHashStreamingCheckFiles2, SetNewCachingPath)

    // Paths and names
    PROPERTIES(BaseDownloadingURL, BaseDownloadingPath, BaseInternalPath, HttpDownloadingPath, PersistentCachingPath, sAssetEncrptSets)
    GETTER(basePersistentPath, [] { return M::BaseDownloadingPath(); })
    METHODS(LocalPathNoVer, LocalPath, GetResUrl, GetResUrlOffset, RetryTimes, GetHashCheck, IsRemote, IsInRemote, IsInCaching,
            IsNewCaching, IsLocalFile, SetEncryptSets, IsEncryptType, IsSingleEncrypt, GetEncryPath, GetEncryAssetBundleName, GetABOffset,
            GetMixedRealABPath)

    // Loading and references
    STATICS(m_LoadedAssetBundles, m_Dependencies, m_DependencyToOwnerDic, m_DownloadingErrors, abBundleDic)
    METHODS(LoadAssetBundle, LoadAssetBundleInternal, LoadDependencies, RemapVariantName, GetLoadState, LoadFromFileAsync,
            LoadFromMemoryAsync, IsIdle, Count, CheckBundleToLoad, CheckSaveFile, UnloadAssetBundle, UnloadAssetBundleInternal,
            UnloadDependencies)
    METHOD(GetLoadedAssetBundle, [](const std::string& name, std::optional<std::string>& error, bool checkAB) {
        std::string text;
        auto entry = M::GetLoadedAssetBundle(name, text, checkAB);
        error = text.empty() ? std::nullopt : std::optional(text);
        return entry;
    })

    // Requests
    STATICS(m_abCallbackDic)
    METHODS(LoadAssetAsync)
    METHODS(LoadAssetBundleLoadAllAssetsAsync, LoadLevelAsync, GetAssets, TriggerCheckLoaded, TriggerUnLoaded, CheckBundleToCallBack,
            CheckListToCallBack, CheckLoadDependencies, instCheckCallback, SimulateLoadBundle, SimulateUnloadBundle)

    // Content hosts
    METHODS(LoadBackground)
    METHODS(makeWWW, makeWWWPure, ReWWW, LoadFromCacheOrDownload, RegisterDownLoadFunc, OnFinishDownLoadFunc, OnCancelDownLoadFunc,
            OnErrorEventHandler, ShowConfirm, CheckFakeBundle, CheckFakeBundleBatch)

    // Unloading
    METHODS(IsLowMem, GetAvailMemory, UnloadAllUnusedBundle, TrimBundleToUnLoad, UnloadOneBundle, UnloadMainBundle, AddNextUnloadOp,
            CheckRemoveBundle)

    // Files in storage
    METHOD(SaveFile, [](Text path, const Value& bytes, Text assetbundleName) {
        if (!bytes.If<std::string>()) throw Error("there are no bytes to save as " + path);
        M::SaveFile(path, *bytes.If<std::string>(), assetbundleName);
    })
    METHODS(ReadLocalFile, CheckDir, SaveLocalHash, SaveCachingHash, UpdateFileTxt, UpdateCachingFileTxt, CheckLocalHash, GetDiffList,
            GetResSize)
}
