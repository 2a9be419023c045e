#pragma once
// Brings the app up to date before any script runs.
#include "engine/data/json.h"
#include "framework/assets/AssetBundleManager.h"
#include "framework/net/http/WWW.h"

#include <condition_variable>
#include <deque>
#include <thread>

namespace Dravo::GameUpdate {
using namespace engine;
using Base::hashCheck, Base::JsonModule;

using Dictionary = std::map<std::string, Value>;

enum class Status { None, LoadingLocalVersionInfo, RequestingRemoteVersionInfo, RequestingPatchInfo, DownloadingPatch, WaitingForExtraction, UpdateServerInfo };
enum class ErrCode { ELoadStreamAssetsVersion, ERequestRemoteAssetVersion, ERequestPatchList, EDownloadPatch, EReinstall, EUpdateServerInfo, EShowAppStoreUI };

// The component of the start-up scene. It waits for the player's consent, reads the package's own descriptions, fetches the
// remote one, decides whether this version is just being reviewed by a store, prepares the file lists, replaces an outdated
// package, and says when all is done; the progress screen then loads the main scene.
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
    static constexpr int _6M = 6 << 20;                      // a part of a package
    static constexpr int TRUNK_SIZE = 2048;
    static constexpr int MaxTry = 20;
    static constexpr int DOWNLOAD_RETRY_TIMES = 3;
    static constexpr double DOWNLOAD_RETRY_INTERVAL = 3;     // seconds

    // ---- who listens -----------------------------------------------------------------------------------------------------

    static inline Event<int, int> OnProgress, OnDownload;           // now, in all: of patches, of the package
    static inline Event<ErrCode, std::string> OnError;
    static inline Event<> OnCompleted;
    static inline Event<Status> OnStatusChanged;
    static inline Event<std::string> StartDownloadApk;              // the version that is being downloaded
    static inline Event<bool> IsUpdateDll;                          // the app will start anew
    static inline Event<> onSetRwFinish, OnSetRwFinishCsharp;       // it is known whether a store reviews this version
    static inline Event<std::string> OnUpdateDriverNodeUrl;         // each answer with extension parameters
    static inline Event<> OnInitDynamicUrl;
    static void RegisterDriverNodeUpdateCb(Callback<void(std::string)> callback) { OnUpdateDriverNodeUrl.Add(std::move(callback)); }
    static void RegisterInitDynamicUrlCb(Callback<void()> callback) { OnInitDynamicUrl.Add(std::move(callback)); }

    // ---- what is known ---------------------------------------------------------------------------------------------------

    static inline bool ms_IsReady = false;                                  // all is up to date
    static bool IsReady() { return ms_IsReady; }
    static Status CurrStatus() { return currStatus; }
    static void CurrStatus(Status value);
    static inline bool isSetRw = false, Is_RWing = false, s_last_IsRWing = false;           // Rw: while a version is under store review
    static inline std::string rw_versionStr, rw_files_urlStr, rw_server_info_urlStr;
    static inline bool enableLuaApk = false;                                // scripts see to the package
    static inline bool isAgreePri = false;
    static inline Dictionary UpdateConfig;                          // the remote description; empty until it is there
    static inline Dictionary ApkUpdateConfig;                       // the package's, with what the SDK changed
    static inline Dictionary UrlConfig, ExtParams, local_config;
    static inline bool hasExtParams = false;                                // the SDK has answered
    static inline std::string remoteUpJsonStr, ISOReqStr;
    static inline std::string PACKAGE_JSON = "package.json", files_key = "files.txt";              // file names in the package
    static inline bool isGarbleUpdateJson = false, isGarblePackageJson = false, isGarbleFiles = false;          // those under other names are enciphered
    static inline bool first = true;                          // no sequence has run yet

    std::string ChannelStr = "0";
    std::string ISOUrl;                                      // tells the device's country; "": nobody is asked
    Dictionary assetsUpdateInfo;
    int64_t assetsVersion = 0;
    std::shared_ptr<hashCheck> hashRemote, hashStreamingAssets, hashPersistent;
    int iReportFilesFinish = 0;                              // the remote list: 1 downloaded, 2 kept from before, 3 the package's
    bool shouldInstallApk = false;                           // an outdated app must not enter
    int downloadTryTimes = 0;
    Ref<SceneObject> mConfirmUI;
    std::string cachefullfileName;                           // a package that waits to be installed

    // ---- the sequence ----------------------------------------------------------------------------------------------------

    void Awake() override;
    void OnDestroy() override;
    void Init();
    static void RaiseError(ErrCode code, const std::string& message) { OnError(code, message); }
    static void SetHookResKey();
    static bool isCn();
    static std::string GetUrlByPlatform(std::string url, int64_t version);
    static void StartEvent(const std::string& action, const std::string& msg);
    static void TrackEvent(const std::string& ev, Dictionary dic = {}, JsonModule jsonModule = JsonModule::Indented);
    static void TrackEventHandler(std::string eventName, std::string properties);
    static void PrintDns(const std::string& url);
    static void SetLoginBg(const std::string& bgPath, Ref<Texture> texture);

    static void Log(const std::string& content);             // silent while a store reviews the version
    static void LogWarning(const std::string& content);
    static void LogError(const std::string& content);

    // ---- descriptions and file lists -------------------------------------------------------------------------------------

    bool FetchJson(const std::string& serverConfigUrl, const List<std::string>& serverConfigUrls);       // false: there is nobody to ask
    static void InitAfterGetConfig(Dictionary serverUpdateInfo, const std::string& url, const std::string& json);
    static int GetFileVer(const std::string& files_url);
    static std::optional<Dictionary> ReadLocalUpdateInfo(const std::string& basePersistentPath);
    static std::string ReadLocalFile(const std::string& path);
    static std::string GetJsonOrTxt(const std::string& key, std::string bytes);
    Routine PrepareHashCheck(std::string fileUrl);
    void DownloadFiles2Txt(const std::string& currentPatchUrl, const std::string& filesVer);
    static void CombineHashCheck(hashCheck* remote, hashCheck& persistent, hashCheck* stream);

    // ---- the package -----------------------------------------------------------------------------------------------------

    using UpdateProgress = Callback<void(int current, int total)>;
    using Downloaded = Callback<void(int result, int partIndex)>;                // 0: this call saved the file
    Routine UpdateApk();
    Routine DownloadApk(std::string url, UpdateProgress downloadProgress);
    static void DownloadApk_Async(Ref<Component> owner, const std::string& url, UpdateProgress downloadProgress, const std::string& saveName,
                                  Downloaded callback);
    static void DownloadApk_Md5_Async(Ref<Component> owner, const std::string& url, UpdateProgress downloadProgress, const std::string& saveName,
                                      const std::string& suffix, const std::string& md5Value, int partIndex, bool isTail, Downloaded callback);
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
    Routine CollectExtParams();
    void TakeExtParams(const std::string& text);
    Routine UpdateRes();
    Routine OnUpdateCompleted();
    Routine CheckUpdateFileTxt();
    Routine loadStreamingAssetsBg();
    Routine LoadDescription(std::string name, bool garbled, std::string& error);

    Routine DownloadSplit(std::string url, std::string folder, bool& saved);

    struct Unpacker;                                         // unpacks patches on a thread of its own
    std::shared_ptr<Unpacker> m_ThreadUnpack;

    static inline Status currStatus = Status::None;
    double startTime = 0;
    int loopTimes = 0;
    bool received = false;                                   // the extension parameters are complete
    bool endedForInstall = false;                            // the sequence stopped at an outdated package
};

// Values of a description, which may be of any kind.
std::string TextOf(const Dictionary& dic, const std::string& key, const std::string& otherwise = "");
bool SaysTrue(const Dictionary& dic, const std::string& key);                    // the text "true", and no other
int64_t NumberOf(const Dictionary& dic, const std::string& key, int64_t otherwise = 0);
List<std::string> TextsOf(const Dictionary& dic, const std::string& key);
std::optional<Dictionary> ParseDictionary(const std::string& json);              // throws Error; none: not an object

// A request that the address hook has seen, waited for frame by frame.
WebRequest Ask(const std::string& url, float timeout = 0);

std::string PersistentPath();                                // of the bundles, with a "/" at its end
std::string Unscramble(std::string bytes);                   // what servers scramble when "p_encryptUpdateAndServerInfo" says so

}
