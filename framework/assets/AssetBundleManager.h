#pragma once

#include "engine/core/begins-anew.h"
#include "engine/data/jobs.h"
#include "framework/assets/DebugSecret.h"
#include "framework/assets/FileList.h"
#include "framework/assets/LoadedAssetBundle.h"
#include "framework/assets/package/PackageKeys.h"
#include "framework/util/UtilityTool.h"
#include "framework/util/log/Analytics.h"

#include <atomic>
#include <list>
#include <map>
#include <memory>
#include <optional>
#include <string>

namespace Dravo::Base {
using namespace engine;
using namespace Dravo::Common;

class EncryptResourceWorker;
class AssetBundleLoadOperation;
class AssetBundleLoadLevelOperation;

using AssetCallback = Callback<void(Value)>;  // one asset, or a list of them

// Loads bundles, with all that they need, from wherever their present version lies: the package, persistent storage, the
// download cache or a content host. Each request takes a reference on the bundle and on each of its dependencies, and is
// given back by one UnloadAssetBundle; what nobody refers to stays loaded until memory runs short.
//
// Everything happens in `_Update`, once a frame, so a callback never comes during the call that asks for it. Only the main
// thread comes here, but for the lists, the paths and the upkeep of the list files, which the download threads use too.
//
// The folder "manager" holds its code:
//     BundleStart.cpp      what happens before the first bundle: update description, hosts, file lists, manifest
//     BundlePaths.cpp      where a bundle lies, under which name and address
//     BundleLoad.cpp       references, and the loads in flight
//     BundleRequests.cpp   who waits for which assets
//     BundleFetch.cpp      content hosts, downloads and retries
//     BundleUnload.cpp     what goes when memory is short
//     BundleLists.cpp      the list files in storage, and checked files
//     BundleScripts.cpp    what scripts see of all this
class AssetBundleManager : public Analytics {
public:
    // ---- settings, which scripts may change at any time -----------------------------------------------------------------

    static int UPDATE_NUM;              // passes of the whole work in a frame
    static bool MAJOR_UNLOAD_TYPE;      // dependencies are freed with their owners, not by themselves
    static int MEM_UNLOAD_SIZE;         // MiB of free memory below which memory is short
    static int MEM_UNLOAD_COUNT;        // fewer waiting bundles than these aren't worth freeing
    static int DEFAULT_UNLOAD_PERCENT;  // how much of the queue goes at once
    static int TRIM_UNLOAD_COUNT;       // a longer queue is freed of doubles
    static int TRIM_UNLOAD_COUNT_MIN;
    static constexpr double TRIM_UNLOAD_COUNT_SCALE = 1.5;
    static int CHECK_FAKE_AB_SEC;                   // seconds between searches for stalled loads
    static int CONST_MAX_TIME_OUT;                  // seconds that a web request for a bundle may go without a byte
    static constexpr double DELAY_RECALL_TIME = 3;  // seconds before a failed fetch is tried again
    static bool s_IsEnableHttpsocket2Rewww;         // a retry goes over the web instead of the background download
    static std::atomic<bool> isLocal;               // the package has everything
    static std::atomic<bool> Is_RWing;              // the version is under store review
    static std::atomic<bool> s_IsLocalRWing;        // the same, with the package's files alone
    static List<std::string> m_Variants;            // variant names in use, best first
    static Callback<void(std::string)> OnTryLoad;   // a bundle that isn't in the download cache is being fetched
    static Callback<void(std::string, Value)> CheckCallback;
    static Callback<void(Value, Value)> on_event;
    static float loadTimeThreshold;
    int m_batchSize = 100;  // names a frame in the thrifty search for stalled loads

    // ---- start (BundleStart.cpp) -----------------------------------------------------------------------------------------

    static std::string UPDATE_CONFIG;     // file name of the update description
    static std::string serverUpdateJson;  // the remote description, once there
    static List<Value> DNS_LIST;
    static int DNS_IND;          // the content host in use
    static int URL_LENGTH;       // how many hosts there are; each is tried six times
    static List<int> time_list;  // seconds for the first, second … attempt
    static std::string file_url, resource_url;
    static List<std::string> resource_urls;  // one for each host
    static std::string res_key, ch_res_key, extend_res_key;
    static Ref<BundleManifest> m_AssetBundleManifest;
    static bool isManifestDone;
    static std::shared_ptr<EncryptResourceWorker> m_EncryptResourceWorker;
    static std::atomic<int> m_workparam, m_abBaseOffset, m_abNameMod;  // how the package scrambles its bundles

    static Routine Initialize(std::string manifestAssetBundleName);
    static Routine PrepareHashCheck(std::string fileUrl);
    static Routine InitHashStreamingCheck();
    static Routine InitHashStreamingCheckFiles2();
    static std::shared_ptr<hashCheck> InitHashCachingCheck();
    static void InitHashCheck();
    static void InitResUrls(const std::string& res_url, const List<std::string>& args);
    static void NEXT_DNS();
    static int GetTimeout(int i);
    static Routine SetNewCachingPath();

    // The lists, by source. Threads take a copy of the pointer for each operation; none: there is no such list.
    static std::shared_ptr<hashCheck> hashRemote();
    static void hashRemote(std::shared_ptr<hashCheck> list);
    static std::shared_ptr<hashCheck> hashStreamingAssets();
    static void hashStreamingAssets(std::shared_ptr<hashCheck> list);
    static std::shared_ptr<hashCheck> hashStreamingAssetsFiles2();
    static void hashStreamingAssetsFiles2(std::shared_ptr<hashCheck> list);
    static std::shared_ptr<hashCheck> hashPersistent();
    static void hashPersistent(std::shared_ptr<hashCheck> list);
    static std::shared_ptr<hashCheck> hashLocal() { return hashPersistent(); }
    static std::shared_ptr<hashCheck> hashCaching();
    static void hashCaching(std::shared_ptr<hashCheck> list);
    static List<std::shared_ptr<hashCheck>> mCacheList();  // in the order in which sources are tried

    // ---- paths and names (BundlePaths.cpp) -------------------------------------------------------------------------------

    static std::string BaseDownloadingURL();  // persistent bundles
    static void BaseDownloadingURL(const std::string& url);
    static std::string BaseDownloadingPath();
    static std::string BaseInternalPath();  // the package's bundles
    static void BaseInternalPath(const std::string& path);
    static std::string HttpDownloadingPath();  // the download cache
    static std::string PersistentCachingPath();

    static std::string LocalPathNoVer(const std::string& name, bool isManifest);
    static std::string LocalPath(const std::string& name, bool isManifest);
    static std::optional<std::string> GetResUrl(const std::string& name);        // none for what the remote list lacks
    static std::optional<std::string> GetResUrlOffset(const std::string& name);  // moves on to the next host with each retry
    static void RetryTimes(const std::string& name);
    static std::shared_ptr<hashCheck> GetHashCheck(const std::string& assetBundleName);  // the bundle's source
    static bool IsRemote(const std::string& name);
    static bool IsInRemote(const std::string& name);
    static bool IsInCaching(const std::string& name);
    static bool IsNewCaching(const std::string& name);
    static bool IsLocalFile(const std::string& assetBundleName);

    static SharedRef<ListView<std::string>> sAssetEncrptSets();  // endings of the names of encrypted bundles
    static void sAssetEncrptSets(const SharedRef<ListView<std::string>>& endings);
    static void SetEncryptSets();
    static bool IsEncryptType(const std::string& fileName);
    static bool IsSingleEncrypt(const std::string& abName);
    static std::string GetEncryPath(const std::string& path, bool isManifest, const std::string& fileName);
    static std::string GetEncryAssetBundleName(const std::string& fileName);
    static int GetABOffset(int baseOffset, int nameMod, const std::string& abName);
    static int PackageOffset(const std::string& abName);  // with this package's keys; 0: it has none
    static bool GetMixedRealABPath(const std::string& assetBundlePath, std::string& mixedABPath);

    // ---- loading and references (BundleLoad.cpp) -------------------------------------------------------------------------

    using Entry = std::shared_ptr<LoadedAssetBundle>;
    static std::map<std::string, Entry> m_LoadedAssetBundles;
    static std::map<std::string, List<std::string>> m_Dependencies;
    static std::map<std::string, List<std::string>> m_DependencyToOwnerDic;
    static std::map<std::string, CountDictionary<std::string>> m_abDependenciesStateDic;  // which of its dependencies are there
    static std::map<std::string, std::shared_ptr<BundleRequest>> abBundleDic;             // a bundle is only ever created once at a time
    static std::list<Entry> m_BundleToLoading;
    static std::map<std::string, std::string> m_DownloadingErrors;  // by the path of the file
    static std::map<std::string, double> ExpireTimeDic;             // when a failed fetch is tried again

    // True when the bundle and all that it needs are there.
    static bool LoadAssetBundle(const std::string& assetBundleName, bool isLoadingAssetBundleManifest);
    static bool LoadAssetBundleInternal(const std::string& assetBundleName, bool isLoadingAssetBundleManifest = false);
    static bool LoadDependencies(const std::string& assetBundleName);
    static std::string RemapVariantName(const std::string& assetBundleName);
    static Entry GetLoadState(const std::string& assetBundleName);
    static Entry GetLoadedAssetBundle(const std::string& assetBundleName, std::string& error, bool checkAB);
    static std::shared_ptr<BundleRequest> LoadFromFileAsync(const Entry& entry, const std::string& path, uint32_t crc, size_t offset);
    static std::shared_ptr<BundleRequest> LoadFromMemoryAsync(const Entry& entry, std::string bytes, uint32_t crc);
    static bool IsIdle();
    static int Count();
    static void CheckBundleToLoad();
    // Whether these are the bytes that the remote list names. If so, they are stored under the path; any thread.
    static bool CheckSaveFile(const std::string& path, const std::string& bytes, const std::string& assetbundleName);
    static void UnloadAssetBundle(const std::string& assetBundleName, bool unloadAllLoadedObjects);
    static void UnloadAssetBundleInternal(const std::string& assetBundleName, bool unloadAllLoadedObjects, bool isMajor);
    static void UnloadDependencies(const List<std::string>& dependencies, bool unloadAllLoadedObjects);

    // ---- requests (BundleRequests.cpp) -----------------------------------------------------------------------------------

    static std::map<std::string, List<LoadConfig>> m_abCallbackDic;

    static void LoadAssetAsync(const std::string& assetBundleName, const std::string& assetName, const Class* type,
                               const AssetCallback& callback, bool isManifest = false);  // the type makes no difference
    static void LoadAssetBundleLoadAllAssetsAsync(const std::string& assetBundleName, const AssetCallback& callback);
    static std::shared_ptr<AssetBundleLoadLevelOperation> LoadLevelAsync(const std::string& assetBundleName, const std::string& levelName,
                                                                         bool isAdditive);
    static Value GetAssets(const std::string& assetBundleName, const Value& asset = {}, const std::string& assetName = "");
    static void TriggerCheckLoaded(const std::string& assetBundleName);
    static void TriggerUnLoaded(const std::string& abname);
    static void CheckBundleToCallBack();
    static void CheckListToCallBack();
    static List<std::string> CheckLoadDependencies(const std::string& assetBundleName);
    static void instCheckCallback(std::string assetBundleName, Value go);  // until scripts have a check of their own
    static void SimulateLoadBundle(const std::string& assetBundleName);
    static void SimulateUnloadBundle(const std::string& assetBundleName);

    // ---- content hosts (BundleFetch.cpp) ---------------------------------------------------------------------------------

    static std::shared_ptr<WWW> makeWWW(const std::string& url, int timeout);
    static std::shared_ptr<WWW> makeWWWPure(const std::string& url, int timeout);
    static void ReWWW(const Entry& entry, const std::string& error, const Value& param = {});
    // The download takes its address and checksum from the lists, whatever is passed.
    static uint32_t LoadBackground(const Entry& entry, const std::string& url, const CachedAssetBundle& key, uint32_t crc,
                                   bool forceRemote);
    static std::shared_ptr<WWW> LoadFromCacheOrDownload(const Entry& entry, const std::string& url, const CachedAssetBundle& key,
                                                        uint32_t crc);
    static void RegisterDownLoadFunc();
    static void OnFinishDownLoadFunc(std::string assetBundleName);
    static void OnCancelDownLoadFunc(std::string assetBundleName);
    static void OnErrorEventHandler(std::string abname, std::string url, int errcode, std::string errorDes);
    static void ShowConfirm(bool show);
    void CheckFakeBundle();                    // restarts what is wanted but on nobody's way
    void CheckFakeBundleBatch(int batchSize);  // a slice of the remote list's names each time

    // ---- unloading (BundleUnload.cpp) ------------------------------------------------------------------------------------

    static std::list<Entry> m_BundleToUnLoad;  // released last: in front
    static bool IsLowMem();
    static int64_t GetAvailMemory();  // MiB
    static void UnloadAllUnusedBundle(int percent);
    static void TrimBundleToUnLoad();
    static void UnloadOneBundle(const Entry& entry);
    static void UnloadMainBundle(const Entry& entry);        // unless something stands on it; with its unused dependencies
    static void AddNextUnloadOp(const std::string& abname);  // its owners are to go as well
    void CheckRemoveBundle();

    // ---- files in storage (BundleLists.cpp); any thread ------------------------------------------------------------------

    static std::optional<std::string> ReadLocalFile(const std::string& path);  // or, when it can't be read, its backup
    // Whole or not at all; throws Error.
    static void SaveFile(const std::string& path, const std::string& bytes, const std::string& assetbundleName);
    static void CheckDir(const std::string& path);
    static void SaveLocalHash(const std::string& assetbundleName);
    static void SaveCachingHash(const std::string& assetbundleName);
    static void UpdateFileTxt();
    static void UpdateCachingFileTxt();
    static bool CheckLocalHash(const std::string& abName);
    static List<std::string> GetDiffList();                     // what isn't here yet
    static int GetResSize(const std::string& assetBundleName);  // with all that it needs

    // ---- the component ---------------------------------------------------------------------------------------------------

    static Event<> OnDestroyAction;
    static void OnEvent(const Value& mark, const Value& args);
    static void ClearMGRCollection();
    void _Update();
    void Awake() override;
    void Update() override;
    void OnDestroy() override;

private:
    struct CallBackConfig {
        AssetCallback callback;
        Value obj;
    };

    using Source = const std::shared_ptr<hashCheck>&;

    static void loadFuncRemote(Source list, const std::string& name, const Entry& entry, bool isManifest, bool encrypted);
    static void loadFuncLocal(Source list, const std::string& name, const Entry& entry, bool isManifest, bool encrypted);
    static void loadFuncLocalSteaming(Source list, const std::string& name, const Entry& entry, bool isManifest, bool encrypted);
    static const List<std::string>& DependenciesOf(const std::string& name);  // as far as they are known
    static const List<std::string>& OwnersOf(const std::string& name);
    static void LearnDependencies(const std::string& name);
    static void StartLoading(const Entry& entry);
    static bool Step(const Entry& entry);  // false: it leaves the loads in flight
    static void TakeFetched(const Entry& entry);
    static void Finished(const Entry& entry);
    static void RetryLater(const Entry& entry, FetchFailure why, const std::string& error);  // a while after its fetch has failed
    static void RetrySoon(const Entry& entry, const std::string& error);                     // at once, unless that has just been tried
    static void DoubtRemoteList();
    static void RestartStalled(const List<std::string>& names);
    static bool IsUnused(const Entry& entry);  // loaded, but neither wanted nor below one that is
    static bool HasLoadedOwner(const std::string& name);
    static Jobs::Handle Store(std::function<void()> work, std::function<void()> then = {});  // storage is too slow for a frame
    static void Dump();

    static List<Entry> m_BundleToRemove;
    static List<std::shared_ptr<AssetBundleLoadLevelOperation>> m_InProgressOperations;
    static List<std::string> m_BundleToCallback;
    static std::list<CallBackConfig> m_ListToCallback;
    static std::map<std::string, Value> inMemAssetDic;
    static List<std::string> secondUnloadSet;
    static std::map<std::string, double> lastRetryDic;
    static std::map<std::string, int> cacheRetryTimesDic;
    static std::map<std::string, int> m_AssetBundleName2Size;
    static std::map<std::string, bool> checkCachPathExistDic;
    static List<std::string> m_remoteList;  // sorted
    static int m_checkIndex;
    static std::vector<Jobs::Handle> storing;
    static double nextListWrite;  // of the persistent list

    std::shared_ptr<DebugSecret> debugSecret;
    double lastTime = 0;  // of the memory check
    double lastCheckFakeTime = 0;

    static const BeginsAnew defaults;
    static const AtStage ended;
};

}
