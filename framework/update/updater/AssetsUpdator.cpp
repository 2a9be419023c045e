#include "framework/update/updater/AssetsUpdator.h"

#include "engine/core/begins-anew.h"
#include "engine/core/clock.h"
#include "engine/data/jobs.h"
#include "engine/data/preferences.h"
#include "engine/data/record.h"
#include "engine/draw/lighting.h"
#include "engine/net/socket.h"
#include "engine/ui/controls/layout.h"
#include "engine/ui/graphic.h"
#include "framework/assets/AssetLoader.h"
#include "framework/assets/package/ChannelCfg.h"
#include "framework/core/Config.h"
#include "framework/core/Routines.h"
#include "framework/main/utility/Utility.h"
#include "framework/net/servers/IP.h"
#include "framework/platform/GameConfig.h"
#include "framework/platform/LogcatManager.h"
#include "framework/platform/sdk/ZenqaSDK.h"
#include "framework/update/updater/AssetsSync.h"
#include "framework/util/StringEx.h"
#include "framework/util/log/LogDebug.h"
#include "framework/util/log/LogHelpBase.h"
#include "framework/util/log/ObjEx.h"

#include <unistd.h>

using namespace engine;
using namespace Dravo::GameUpdate;
using namespace Dravo::Base;

DESCRIBE(Dravo::GameUpdate::Status) {
    VALUES(None, LoadingLocalVersionInfo, RequestingRemoteVersionInfo, RequestingPatchInfo, DownloadingPatch, WaitingForExtraction,
           UpdateServerInfo)
}
DESCRIBE(Dravo::GameUpdate::ErrCode) {
    VALUES(ELoadStreamAssetsVersion, ERequestRemoteAssetVersion, ERequestPatchList, EDownloadPatch, EReinstall, EUpdateServerInfo,
           EShowAppStoreUI)
}

DESCRIBE(Dravo::GameUpdate::AssetsUpdator, Component) {
    FIELDS(ISOUrl)
    STATE(ChannelStr, startTime, loopTimes, assetsUpdateInfo, assetsVersion, hashRemote, hashStreamingAssets, hashPersistent,
          iReportFilesFinish, shouldInstallApk, downloadTryTimes, mConfirmUI, cachefullfileName)
    STATICS(OnProgress, OnDownload, OnError, OnCompleted, OnStatusChanged, StartDownloadApk, IsUpdateDll, onSetRwFinish,
            OnSetRwFinishCsharp, OnUpdateDriverNodeUrl, OnInitDynamicUrl)
    STATICS(ms_IsReady, isSetRw, Is_RWing, s_last_IsRWing, rw_versionStr, rw_files_urlStr, rw_server_info_urlStr, enableLuaApk, isAgreePri,
            first)
    STATICS(UpdateConfig, ApkUpdateConfig, UrlConfig, ExtParams, local_config, remoteUpJsonStr, ISOReqStr)
    STATICS(PACKAGE_JSON, files_key, isGarbleUpdateJson, isGarblePackageJson, isGarbleFiles)
    CONSTANTS(_6M, MaxTry, DOWNLOAD_RETRY_TIMES, DOWNLOAD_RETRY_INTERVAL)
    VIEWS(IsReady, CurrStatus, URL_LENGTH)
    METHODS(RegisterDriverNodeUpdateCb, RegisterInitDynamicUrlCb, RaiseError, SetHookResKey, isCn, CopyDic, StartEvent)
    METHOD(TrackEvent, [](const std::string& ev, const SharedRef<Dravo::Base::EventFields>& dic, Dravo::Base::JsonModule jsonModule) {
        Dravo::Base::AssetBundleManager::TrackEvent(ev, dic, jsonModule);  // a script may give no map
    })
    METHODS(GetUrlByPlatform, UrlStr, GetTimeout, PrintDns, Log, LogWarning, LogError)
    METHOD(LogFormat, [](const std::string& format, const List<Value>& items) { Self::LogWarning(StringEx::Format(format, items)); })
    METHOD(LogWarningFormat, [](const std::string& format, const List<Value>& items) { Self::LogWarning(StringEx::Format(format, items)); })
    METHOD(LogErrorFormat, [](const std::string& format, const List<Value>& items) { Self::LogError(StringEx::Format(format, items)); })
    METHOD(ReadLocalUpdateInfo, [](const std::string& folder) {
        auto info = Self::ReadLocalUpdateInfo(folder);
        return info ? std::make_shared<Dictionary>(std::move(*info)) : SharedRef<Dictionary>();
    })
    GETTER(CN_LANGS, [] { return List<Language>(std::begin(Self::CN_LANGS), std::end(Self::CN_LANGS)); })
    METHOD(InitLogCat, [] { Self::InitLogCat(GameConfig::Instance()); })
    METHODS(GetFileVer, ReadLocalFile, GetJsonOrTxt, Decryptor, IsGarble, CombineHashCheck)
    METHODS(DownloadApk_Async, DownloadApk_Md5_Async, ShowGoToInstall, SetCachedFullFileName, InstallApk, CallInstall,
            SkipUpdateJumpAppStore, ForceUpdateJumpAppStore, StartConnectTest)
    ROUTINES(HandlePatchsFromServer, WaitUpdateServerInfo, UpdateServerInfo)
}

namespace Dravo::GameUpdate {

const BeginsAnew AssetsUpdator::anew(OnProgress, OnDownload, OnError, OnCompleted, OnStatusChanged, StartDownloadApk, IsUpdateDll,
                                     onSetRwFinish, OnSetRwFinishCsharp, OnUpdateDriverNodeUrl, OnInitDynamicUrl, ms_IsReady, isSetRw,
                                     Is_RWing, s_last_IsRWing, rw_versionStr, rw_files_urlStr, rw_server_info_urlStr, first, enableLuaApk,
                                     isAgreePri, hasUpdateConfig, UpdateConfig, ApkUpdateConfig, UrlConfig, ExtParams, local_config,
                                     remoteUpJsonStr, ISOReqStr, PACKAGE_JSON, files_key, isGarbleUpdateJson, isGarblePackageJson,
                                     isGarbleFiles, currStatus);

// ---- small things ----------------------------------------------------------------------------------------------------------

std::string PersistentPath() { return Replace(BaseLoader::GetBasePersistentUrl(), "file://", ""); }
std::string VersionStamp() { return "ver=" + Date::Now().Text("yyyy-MM-dd.HH-mm-ss-ff"); }
std::string WhyNot(const WebReply& failed) { return failed.networkError ? failed.error : Format("status {}", failed.status); }

void AssetsUpdator::CurrStatus(Status value) {
    currStatus = value;
    OnStatusChanged(value);
}

void AssetsUpdator::SetHookResKey() {
    if (auto key = Config::HookResKey(); !key.empty()) ApkUpdateConfig["res_key"] = key;
}

bool AssetsUpdator::isCn() { return std::ranges::count(CN_LANGS, Device::language()) > 0; }

void AssetsUpdator::StartEvent(const std::string& action, const std::string& msg) {
    if (auto sdk = Zenqa::ZenqaSDK::Instance()) sdk->StartEvent(action, msg);
}
void AssetsUpdator::TrackEvent(const std::string& ev, Dictionary dic, JsonModule jsonModule) {
    AssetBundleManager::TrackEvent(ev, std::move(dic), jsonModule);
}
void AssetsUpdator::TrackEventHandler(std::string eventName, std::string properties) {
    if (auto sdk = Zenqa::ZenqaSDK::Instance()) sdk->TrackEvent(eventName, properties);
}

// ---- requests --------------------------------------------------------------------------------------------------------------

std::string AssetsUpdator::GetUrlByPlatform(const std::string& url, int64_t version) {
    return Replace(Replace(url, "$platform", BaseLoader::GetPlatformFolderForAssetBundles()), "$version", std::to_string(version));
}

std::string AssetsUpdator::UrlStr(const std::string& path) { return IP::Url2IPv6(path); }

WebRequest AssetsUpdator::UWRFromServerPure(const std::string& path, int tiemout) {
    return WebRequest({.url = FileAddress(UrlStr(path)), .timeout = float(tiemout)});
}

void AssetsUpdator::PrintDns(const std::string& url) {
    auto host = ParseAddress(url).host;
    Log(host);
    Jobs::Run([url, host] {
        Guarded("PrintDns", [&] {
            std::vector<std::string> lines = {"dns:" + url + "|" + host};
            for (auto& address : Resolve(host, 0)) lines.push_back("dns:" + host + "|" + address.text());
            MainThread::Post([lines] { std::ranges::for_each(lines, &Log); });
        });
    });
}

// ---- the log ---------------------------------------------------------------------------------------------------------------

void AssetsUpdator::Log(const std::string& content) {
    if (!Is_RWing) LogHelpBase::LogMessage(content);
}
void AssetsUpdator::LogWarning(const std::string& content) { LogHelpBase::LogMessage(content); }
void AssetsUpdator::LogError(const std::string& content) { LogHelpBase::LogError(content); }

void AssetsUpdator::InitLogCat(std::shared_ptr<const GameConfig>) {
    using com::an::logcat::LogcatManager;
    if (!LogcatManager::isEnable()) return;
    engine::LogError("isEnable:True");
    LogDebug::Listen(false);  // the engine's lines come back through the phone's log
    static LogcatManager::Listener listener;
    auto capture = LogcatManager::Instance();
    capture->RemoveListener(listener);
    // Called on the capture's thread, also once the log file has ended: it must ask for no new one.
    listener = [log = LogDebug::Instance()](std::string info) { log->HandleLog(std::move(info), "", LogType::Log); };
    capture->AddListener(listener);
    capture->Start();
    int process = getpid();
    ObjEx::Print("ProcessID", process);
    capture->AddPattern(std::to_string(process));
}

// ---- the sequence ----------------------------------------------------------------------------------------------------------

void AssetsUpdator::Awake() {
    rw_versionStr = std::string("revie") + "wing_version";  // no package carries that word whole
    rw_files_urlStr = std::string("revie") + "w_files_url";
    rw_server_info_urlStr = std::string("revie") + "wing_server_info_url";
    if (auto names = Common::ABPathKey::Instance()) {
        auto garble = [&](const std::string& plain, std::string& name) {
            auto other = names->Get(plain).value_or("");
            if (!other.empty()) name = other;
            return !other.empty();
        };
        isGarbleUpdateJson = garble("update.json", AssetBundleManager::UPDATE_CONFIG);
        isGarblePackageJson = garble("package.json", PACKAGE_JSON);
        isGarbleFiles = garble("files.txt", files_key);
    }
    AssetLoadCfg::LoadChannelCfg::LoadConfig({});
    AssetLoadSubPackageCfg::LoadSubPackageCfg::LoadConfig({});
    StartRoutine(CheckAgreePri());
    StartRoutine(ReqISOCode());
}

Routine AssetsUpdator::CheckAgreePri() {
    while (Zenqa::ZenqaSDK::Instance() && !Zenqa::ZenqaSDK::Instance()->GetIsAgreePri()) co_await NextFrame();
    if (Zenqa::ZenqaSDK::Instance()) isAgreePri = true;
    Init();
}

Routine AssetsUpdator::ReqISOCode() {
    if (ISOUrl.empty()) co_return;
    double start = Time::realTime();
    Log(Format("ReqISOCode  Time.realtimeSinceStartup:{}", start));
    auto request = UWRFromServerPure(ISOUrl, 3);
    while (!request.done()) co_await NextFrame();
    if (!request->ok()) {
        Log("ReqISOCode Error :" + WhyNot(*request));
        co_return;
    }
    ISOReqStr = request->bytes;
    Log(Format("ReqISOCode ISOReqStr:{}  Time.realtimeSinceStartup:{} total:{}", ISOReqStr, Time::realTime(), Time::realTime() - start));
}

void AssetsUpdator::Init() {
    LogDebug::Listen(true);
    LogDebug::Instance()->EnableLogFile(true);
    LogDebug::Instance()->MAX_CACHED_COUNT(3000);
    // Said when they were read, before this log began.
    if (std::filesystem::exists(StartedWith().storage / "preferences.json.broken")) LogWarning("stored preferences have been lost");
    StartRoutine(loadStreamingAssetsBg());

    auto config = GameConfig::Instance();
    ChannelStr = config->TryGetString("CHANNEL_ID", "");
    ObjEx::Print("ChannelStr", ChannelStr);
    enableLuaApk = config->TryGetBool("ENABLE_LUA_APK", false);
    AssetBundleManager::s_IsEnableHttpsocket2Rewww = config->TryGetBool("ENABLE_HTTPSOCKET_2_REWWW", false);
    Log(Fill("enbale httpsocket2ReWWW:{0}", bool(AssetBundleManager::s_IsEnableHttpsocket2Rewww)));

    ms_IsReady = false;
    Random::Seed(Date::Now().millisecond);
    QualitySettings::vSyncCount = 0;
    Time::targetFrameRate(300);
    Log(App::version());
    if (!std::exchange(first, false)) return;
    if (!Script::Utility::OnBeginSample) Script::Utility::OnBeginSample = [](std::string) {};  // so that anybody may call them
    if (!Script::Utility::OnEndSample) Script::Utility::OnEndSample = [] {};
    StartRoutine(InitStart());
}

Routine AssetsUpdator::InitStart() {
    LogInfo("AssetsUpdator Start");
    AssetBundleManager::trackEvent.Remove(&TrackEventHandler);
    AssetBundleManager::trackEvent.Add(&TrackEventHandler);
    AssetLoader::trackEvent = &TrackEventHandler;
    startTime = Time::realTime();
    loopTimes = downloadTryTimes = 0;
    hasUpdateConfig = false;  // scripts may have all this run again
    if (auto sdk = Zenqa::ZenqaSDK::Instance()) {
        int memory = Device::memoryMegabytes();
        double role = Preferences::GetFloat("last_role_id", -1);
        TrackEvent("asset_updator_start", {{"system_memory_size", memory}, {"last_role_id", role}}, JsonModule::Compact);
        StartEvent("updateBegin", VersionStamp());
        sdk->SetSuperProperties("{\"system_memory_size\":" + std::to_string(memory) + "}");
    }
    StartRoutine(CheckUpdateFileTxt());
    while (true) {
        co_await Load();
        ++loopTimes;
        if (hasUpdateConfig) break;
        co_await RealSeconds(2);
        AssetBundleManager::NEXT_DNS();
    }
    co_await UpdateRes();
    StopAllRoutines();
}

// One of the package's own descriptions: its entries go into assetsUpdateInfo.
void AssetsUpdator::TakeDescription(const WebReply& reply, const std::string& name, bool garbled) {
    auto url = BaseLoader::GetStreamingAssetsPath() + name;
    if (!reply.ok()) return LogError("Load:" + url + ",error:" + WhyNot(reply));
    Guarded(url, [&] {
        auto entries = ParseDictionary(garbled ? GetJsonOrTxt(name, reply.bytes) : reply.bytes);
        for (auto& [key, value] : entries.value_or(Dictionary())) assetsUpdateInfo[key] = value;
    });
}

Routine AssetsUpdator::Load() {
    Log("Updator:StartCheckLoad");
    assetsUpdateInfo.clear();
    co_await NextFrame();  // what shows the status listens by then
    auto request = WWWFromServer(BaseLoader::GetStreamingAssetsPath() + PACKAGE_JSON);
    while (!request.done()) co_await NextFrame();
    TakeDescription(*request, PACKAGE_JSON, isGarblePackageJson);

    request = WWWFromServer(BaseLoader::GetStreamingAssetsPath() + AssetBundleManager::UPDATE_CONFIG);
    CurrStatus(Status::LoadingLocalVersionInfo);
    while (!request.done()) co_await NextFrame();
    TakeDescription(*request, AssetBundleManager::UPDATE_CONFIG, isGarbleUpdateJson);
    if (!request->ok()) {
        RaiseError(ErrCode::ELoadStreamAssetsVersion, WhyNot(*request));
        co_return;
    }

    Config::AddConfigs(assetsUpdateInfo);
    co_await CollectExtParams();
    ApkUpdateConfig = assetsUpdateInfo;
    Config::AddConfigs(ApkUpdateConfig);
    local_config["GetStreamingAssetsPath_filesVer"] = GetFileVer(TextOf(assetsUpdateInfo, "files_url"));
    local_config["wholepackage"] = ValueOf(assetsUpdateInfo, "wholepackage", "false");
    Log("Updator:streaming_update_json");

    assetsVersion = NumberOf(assetsUpdateInfo, "version");
    auto persistent = PersistentPath();
    if (auto stored = ReadLocalUpdateInfo(persistent)) assetsVersion = std::max(assetsVersion, NumberOf(*stored, "version"));
    Log("Updator:basePersistentPath_update_json");
    std::error_code error;
    std::filesystem::create_directories(persistent, error);
    if (error) LogError(persistent + ": " + error.message());

    if (!FetchJson(GetUrlByPlatform(TextOf(assetsUpdateInfo, "update_url"), 0), TextsOf(assetsUpdateInfo, "update_urls"))) {
        RaiseError(ErrCode::ERequestRemoteAssetVersion, "the package names no update address");
        co_return;
    }
    co_await WaitForHosts("the update description", [] { return hasUpdateConfig; });
}

// At most 50 tries of a tenth of a second, unless the package insists on an answer.
Routine AssetsUpdator::CollectExtParams() {
    bool insists = Config::IsTrue("p_getExtParamsLoop");
    received = false;
    for (int tries = 0; !received && tries < 50; tries = insists ? 0 : tries + 1) {
        if (auto sdk = Zenqa::ZenqaSDK::Instance()) sdk->GetExtParams([self = Ref(this)](std::string text) { TakeExtParams(self, text); });
        co_await RealSeconds(0.1);
    }
    TrackEvent("GetExtParams", {{"isUseLocal", false}, {"domainIsNull", !received}});
    Log(Fill("p_getExtParamsLoop  SDK After: {0}", received));
    Log(Fill("Finish getExtParamsLoop{0}", received));
}

// An answer may come after the wait, or when the component has gone: the scripts still get it.
void AssetsUpdator::TakeExtParams(Ref<AssetsUpdator> self, const std::string& text) {
    if (text.empty()) return;
    if (text == "not support") {
        ExtParams = std::make_shared<Dictionary>();
        if (self) self->received = true;
        return Log("p_getExtParamsLoop not support");
    }
    auto asText = [](const Json& value) { return value.isText() ? value.text() : value.isNull() ? "" : value.Write(); };
    try {
        OnUpdateDriverNodeUrl(text);
        auto answer = Json::Parse(text, "extension parameters");
        if (!answer.isObject()) return;
        if (!ExtParams) ExtParams = std::make_shared<Dictionary>();
        auto& parameters = *ExtParams;
        for (auto& [key, value] : answer.members()) parameters[key] = asText(value);
        parameters["jsonStr"] = text;
        Preferences::SetText("getExtParamsBySdk", text);

        auto& description = self ? self->assetsUpdateInfo : ApkUpdateConfig;
        List<std::string> kept;  // what the package doesn't let the SDK change
        if (Lower(TextOf(description, "use_specific_updatejson")) == "true") kept = Split(TextOf(description, "specific_updatejson"), ",");
        for (auto& item : answer["extConfig"].items()) {
            if (self) self->received = true;
            auto key = asText(item["Key"]), value = asText(item["Value"]);
            parameters[key] = value;
            Dictionary changes;
            if (key == "update") Guarded("the SDK's update", [&] { changes = ParseDictionary(value).value_or(Dictionary()); });
            for (auto& [name, change] : changes) {
                if (kept.Contains(name)) continue;
                description[name] = change;
                if (!ApkUpdateConfig.empty()) ApkUpdateConfig[name] = change;  // published already
            }
            Log("isGetExtParams True");
        }
    } catch (const std::exception& e) {
        LogErrorFormat(" 扩展参数异常： {0} ", e.what());
    }
}

Routine AssetsUpdator::UpdateRes() {
    Log("UpdateRes");
    int64_t remote = NumberOf(UpdateConfig, rw_versionStr, -1), local = NumberOf(assetsUpdateInfo, rw_versionStr, -1);
    Is_RWing = remote != -1 && remote == local;
    AssetBundleManager::Is_RWing = Is_RWing;
    isSetRw = true;
    onSetRwFinish();
    OnSetRwFinishCsharp();
    co_await PrepareHashCheck(TextOf(UpdateConfig, "files_url"));
    if (!Is_RWing) {
        Log("Updator:PrepareHashCheck");
        co_await UpdateApk(UpdateConfig, PersistentPath());
        if (shouldInstallApk) {
            endedForInstall = true;
            co_return;
        }
    }
    co_await OnUpdateCompleted();
}

Routine AssetsUpdator::OnUpdateCompleted() {
    Log("OnUpCompleted:");
    TrackEvent("asset_updator_end", {{"consume", Format("{}", Time::realTime() - startTime)}, {"loop_times", std::to_string(loopTimes)}});
    StartEvent("updateEnd", VersionStamp());
    OnCompleted();
    Log("Updator:CompleteCallback");
    ms_IsReady = true;
    co_await NextFrame();
}

Routine AssetsUpdator::CheckUpdateFileTxt() {
    for (;; co_await NextFrame()) AssetsSync::Instance()->UpdateFileTxt(hashPersistent);
}

void AssetsUpdator::OnDestroy() {
    m_ThreadUnpack = nullptr;
    fetch = nullptr;
    ms_IsReady = false;
}

// ---- the picture behind ----------------------------------------------------------------------------------------------------

Routine AssetsUpdator::loadStreamingAssetsBg() {
    auto folder = App::packagePath().empty() ? App::dataPath() + "/StreamingAssets/" : App::packagePath() + "/";
    auto request = WWWFromServer(folder + "updatehero1.png");
    do co_await NextFrame();  // a tablet's image can be found only after the screen's first frame
    while (!request.done());
    auto picture = Texture::Create(2, 2);
    if (!request->ok() || !picture->LoadImage({reinterpret_cast<const uint8_t*>(request->bytes.data()), request->bytes.size()})) {
        engine::LogError(request->ok() ? "updatehero1.png is no picture" : WhyNot(*request));
        co_return;
    }
    SetLoginBg("StartupCanvas/Bg/Model/UILoginBg/imgLoginBg", picture);
    SetLoginBg("StartupCanvas/Bg/Model/UILoginBg/imgLoginBgTablet", picture);
}

void AssetsUpdator::SetLoginBg(const std::string& bgPath, Ref<Texture> texture) {
    Log("SetLoginBg");
    auto object = Find(bgPath);
    if (!object) return;
    if (texture) {
        Log("SetLoginBg  texture != null ");
        if (auto fitter = object->GetComponent<AspectRatioFitter>()) {
            fitter->ratio = float(texture->height()) / float(texture->width());
            Log(Format("SetLoginBg  fitter != null {}", fitter->ratio));
        }
    }
    if (auto image = object->GetComponent<RawImage>()) {
        image->texture(texture);
        image->enabled(true);
    }
}

}
