#pragma once
#include "engine/core/begins-anew.h"
#include "engine/data/text.h"
#include "engine/device/app.h"
#include "engine/net/web.h"
#include "framework/assets/AssetBundleManager.h"
#include "framework/update/updater/Dictionary.h"

class GameConfig;
namespace engine {
class Texture;
}
namespace Dravo::Base {
class RockHttp;
}

namespace Dravo::GameUpdate {
using namespace engine;
using Base::hashCheck, Base::JsonModule;

enum class Status {
    None,
    LoadingLocalVersionInfo,
    RequestingRemoteVersionInfo,
    RequestingPatchInfo,
    DownloadingPatch,
    WaitingForExtraction,
    UpdateServerInfo
};
enum class ErrCode {
    ELoadStreamAssetsVersion,
    ERequestRemoteAssetVersion,
    ERequestPatchList,
    EDownloadPatch,
    EReinstall,
    EUpdateServerInfo,
    EShowAppStoreUI
};

// Brings the app up to date before any script runs: the component of the start-up scene. It waits for the player's consent, reads
// the package's own descriptions, fetches the remote one, decides whether this version is just being reviewed by a store, prepares
// the file lists, replaces an outdated package, and says when all is done; the progress screen then loads the main scene.
//
//     AssetsUpdator.cpp       the sequence
//     UpdatorFiles.cpp        update descriptions and file lists
//     UpdatorPackage.cpp      the app's own package
//     UpdatorPatches.cpp      zip patches, a road that scripts may take
//     UpdatorServers.cpp      the list of game servers, another one
//
// What it finds out is static: the screen and, later, the scripts read it without the component. Requests may outlive the
// component, so their answers go through a reference to it.
class AssetsUpdator : public Component {
public:
    static constexpr int _6M = 6 << 20;  // a part of a package
    static constexpr int MaxTry = 20;
    static constexpr int DOWNLOAD_RETRY_TIMES = 3;
    static constexpr double DOWNLOAD_RETRY_INTERVAL = 3;  // seconds
    static constexpr Language CN_LANGS[] = {Language::Chinese, Language::ChineseSimplified, Language::ChineseTraditional};

    // ---- who listens -----------------------------------------------------------------------------------------------------

    using UpdateProgress = Callback<void(int current, int total)>;
    using ErrorCallback = Event<ErrCode, std::string>;
    using UpdateCompleteCallback = Event<>;
    using StatusChangedCallback = Event<Status>;

    static inline Event<int, int> OnProgress, OnDownload;  // of patches, of the package
    static inline ErrorCallback OnError;
    static inline UpdateCompleteCallback OnCompleted;
    static inline StatusChangedCallback OnStatusChanged;
    static inline Event<std::string> StartDownloadApk;         // the version that is being downloaded
    static inline Event<bool> IsUpdateDll;                     // the app will start anew
    static inline Event<> onSetRwFinish, OnSetRwFinishCsharp;  // it is known whether a store reviews this version
    static inline Event<std::string> OnUpdateDriverNodeUrl;    // each answer with extension parameters
    static inline Event<> OnInitDynamicUrl;
    static void RegisterDriverNodeUpdateCb(Callback<void(std::string)> callback) { OnUpdateDriverNodeUrl.Add(std::move(callback)); }
    static void RegisterInitDynamicUrlCb(Callback<void()> callback) { OnInitDynamicUrl.Add(std::move(callback)); }

    // ---- what is known ---------------------------------------------------------------------------------------------------

    static inline bool ms_IsReady = false;  // all is up to date
    static bool IsReady() { return ms_IsReady; }
    static Status CurrStatus() { return currStatus; }
    static void CurrStatus(Status value);

    // "Rw": this version is under a store's review.
    static inline bool isSetRw = false, Is_RWing = false, s_last_IsRWing = false;
    static inline std::string rw_versionStr, rw_files_urlStr, rw_server_info_urlStr;

    static inline bool first = true;          // no sequence has run yet
    static inline bool enableLuaApk = false;  // scripts see to the package
    static inline bool isAgreePri = false;
    static inline bool hasUpdateConfig = false;
    static inline Dictionary UpdateConfig;                     // the remote description
    static inline Dictionary ApkUpdateConfig;                  // the package's, with what the SDK changed
    static inline SharedRef<Dictionary> UrlConfig, ExtParams;  // none until there are some
    static inline Dictionary local_config;
    static inline std::string remoteUpJsonStr, ISOReqStr;

    // Files of the package. Those that lie under other names are enciphered, too.
    static inline std::string PACKAGE_JSON = "package.json", files_key = "files.txt";
    static inline bool isGarbleUpdateJson = false, isGarblePackageJson = false, isGarbleFiles = false;

    std::string ChannelStr = "0";
    std::string ISOUrl;  // "https://…/ip/api/ips/selfcountry"; "": nobody is asked
    double startTime = 0;
    int loopTimes = 0;
    Dictionary assetsUpdateInfo;
    int64_t assetsVersion = 0;
    SharedRef<hashCheck> hashRemote, hashStreamingAssets, hashPersistent;
    int iReportFilesFinish = 0;     // the remote list: 1 downloaded, 2 kept from before, 3 the package's
    bool shouldInstallApk = false;  // an outdated app must not enter
    int downloadTryTimes = 0;
    Ref<SceneObject> mConfirmUI;
    std::string cachefullfileName;  // a package that waits to be installed

    // ---- the sequence ----------------------------------------------------------------------------------------------------

    void Awake() override;
    void OnDestroy() override;
    void Init();
    static void RaiseError(ErrCode code, const std::string& message) { OnError(code, message); }
    static void SetHookResKey();
    static bool isCn();
    static Dictionary CopyDic(const Dictionary& dic) { return dic; }
    static void SetLoginBg(const std::string& bgPath, Ref<Texture> texture);

    static void StartEvent(const std::string& action, const std::string& msg);
    static void TrackEvent(const std::string& ev, Dictionary dic = {}, JsonModule jsonModule = JsonModule::Indented);
    static void TrackEventHandler(std::string eventName, std::string properties);

    // ---- requests --------------------------------------------------------------------------------------------------------

    static std::string GetUrlByPlatform(const std::string& url, int64_t version);
    static std::string UrlStr(const std::string& path);  // as the address hook wants it
    static WebRequest WWWFromServer(const std::string& path) { return UWRFromServerPure(path, 0); }
    static WebRequest UWRFromServerPure(const std::string& path, int tiemout);
    static int GetTimeout(int i) { return Base::AssetBundleManager::GetTimeout(i); }
    static int URL_LENGTH() { return Base::AssetBundleManager::URL_LENGTH; }
    static void URL_LENGTH(int count) { Base::AssetBundleManager::URL_LENGTH = count; }
    static void PrintDns(const std::string& url);

    // ---- the log ---------------------------------------------------------------------------------------------------------

    static void Log(const std::string& content);  // only this one is silent while a store reviews the version
    static void LogWarning(const std::string& content);
    static void LogError(const std::string& content);
    static void LogFormat(std::string_view format, const auto&... args) { LogWarning(Fill(format, args...)); }
    static void LogWarningFormat(std::string_view format, const auto&... args) { LogWarning(Fill(format, args...)); }
    static void LogErrorFormat(std::string_view format, const auto&... args) { LogError(Fill(format, args...)); }
    static void InitLogCat(std::shared_ptr<const GameConfig> gameConfig);  // the log file gets the phone's log instead of the engine's

    // ---- descriptions and file lists -------------------------------------------------------------------------------------

    bool FetchJson(const std::string& serverConfigUrl, const List<std::string>& serverConfigUrls);  // false: there is nobody to ask
    static void InitAfterGetConfig(Dictionary serverUpdateInfo, const std::string& url, const std::string& json);
    static int GetFileVer(const std::string& files_url);
    static std::optional<Dictionary> ReadLocalUpdateInfo(const std::string& basePersistentPath);
    static std::optional<std::string> ReadLocalFile(const std::string& path);
    static std::string GetJsonOrTxt(const std::string& key, std::string bytes);
    static std::string Decryptor(const std::string& bytes, const std::string& fileName);
    static std::string IsGarble(const std::string& fileName);  // the name that the package has it under
    Routine PrepareHashCheck(std::string fileUrl);
    void DownloadFiles2Txt(const std::string& currentPatchUrl, const std::string& filesVer);
    static void CombineHashCheck(std::shared_ptr<hashCheck> remote, std::shared_ptr<hashCheck> persistent,
                                 std::shared_ptr<hashCheck> stream);

    // ---- the package -----------------------------------------------------------------------------------------------------

    using Downloaded = Callback<void(int result, int partIndex)>;  // 0: this call saved the file

    Routine UpdateApk(Dictionary serverUpdateInfo, std::string basePersistentPath);
    Routine DownloadApk(std::string url, UpdateProgress downloadProgress);  // keeps it for installing
    static Routine DownloadApk(std::string url, UpdateProgress downloadProgress, std::string saveName, Downloaded callback);
    static Routine DownloadApk_md5(std::string url, UpdateProgress downloadProgress, std::string saveName, std::string suffix,
                                   std::string md5Value, int partIndex, bool isTail, Downloaded callback);
    static void DownloadApk_Async(Ref<Component> owner, const std::string& url, UpdateProgress downloadProgress,
                                  const std::string& saveName, Downloaded callback);
    static void DownloadApk_Md5_Async(Ref<Component> owner, const std::string& url, UpdateProgress downloadProgress,
                                      const std::string& saveName, const std::string& suffix, const std::string& md5Value, int partIndex,
                                      bool isTail, Downloaded callback);
    static void AppendFile(std::ostream& streamWriter, const std::string& appendFilePath);  // throws Error
    void ShowGoToInstall(bool show);
    void SetCachedFullFileName(const std::string& fullFileName) { cachefullfileName = fullFileName; }
    static bool InstallApk(const std::string& apkPath);
    void CallInstall();
    void SkipUpdateJumpAppStore();
    void ForceUpdateJumpAppStore();

    // ---- other roads -----------------------------------------------------------------------------------------------------

    Routine HandlePatchsFromServer(std::string patchUrl, int64_t minVersion, int64_t maxVersion);
    Routine WaitUpdateServerInfo(std::string url);
    Routine UpdateServerInfo(std::string url);
    static void StartConnectTest(const std::string& url1, const std::string& url2);

private:
    Routine CheckAgreePri();
    Routine ReqISOCode();
    Routine InitStart();
    Routine Load();
    void TakeDescription(const WebReply& reply, const std::string& name, bool garbled);
    Routine CollectExtParams();
    static void TakeExtParams(Ref<AssetsUpdator> self, const std::string& text);
    Routine UpdateRes();
    Routine OnUpdateCompleted();
    Routine CheckUpdateFileTxt();
    Routine loadStreamingAssetsBg();

    Routine WaitForHosts(std::string what, std::function<bool()> answered);
    void ReadPersistentList();
    Routine DownloadSplit(std::string url, std::string folder, Dictionary parts);
    static Routine DownloadPatch(std::string url, int size, std::string path, bool& saved);

    struct Unpacker;  // unpacks patches on a thread of its own
    std::shared_ptr<Unpacker> m_ThreadUnpack;

    static inline Status currStatus = Status::None;
    static const BeginsAnew anew;
    std::shared_ptr<Base::RockHttp> fetch;  // the last thing that all content hosts were asked for
    bool received = false;                  // the extension parameters are complete
    bool endedForInstall = false;           // the sequence stopped at an outdated package
};

std::string PersistentPath();  // of the bundles, with a "/" at its end
std::string VersionStamp();    // what the SDK is told when an update begins and ends
std::string WhyNot(const WebReply& failed);
std::string PublishedText(const std::string& bytes);  // of a description or server list, which servers may scramble

}
