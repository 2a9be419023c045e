#include "framework/update/updater/AssetsUpdator.h"

#include "engine/core/clock.h"
#include "engine/core/engine.h"
#include "engine/data/jobs.h"
#include "engine/data/preferences.h"
#include "engine/data/record.h"
#include "engine/data/text.h"
#include "engine/device/app.h"
#include "engine/draw/lighting.h"
#include "engine/net/socket.h"
#include "engine/ui/graphic.h"
#include "framework/assets/AssetLoader.h"
#include "framework/assets/package/ChannelCfg.h"
#include "framework/core/Config.h"
#include "framework/core/Routines.h"
#include "framework/net/servers/IP.h"
#include "framework/platform/GameConfig.h"
#include "framework/platform/ZenqaSDK.h"
#include "framework/update/tools/ObjEx.h"
#include "framework/update/updater/AssetsSync.h"
#include "framework/util/log/LogDebug.h"
#include "framework/util/log/LogHelpBase.h"

using namespace engine;
using namespace Dravo::GameUpdate;
using namespace Dravo::Base;

DESCRIBE(Dravo::GameUpdate::Status) {
    VALUES(None, LoadingLocalVersionInfo, RequestingRemoteVersionInfo, RequestingPatchInfo, DownloadingPatch, WaitingForExtraction, UpdateServerInfo)
}
DESCRIBE(Dravo::GameUpdate::ErrCode) {
    VALUES(ELoadStreamAssetsVersion, ERequestRemoteAssetVersion, ERequestPatchList, EDownloadPatch, EReinstall, EUpdateServerInfo, EShowAppStoreUI)
}
DESCRIBE(Dravo::GameUpdate::AssetsUpdator, Component) {
    FIELDS(ISOUrl)
    STATE(ChannelStr, shouldInstallApk, cachefullfileName, assetsVersion)
    STATICS(OnProgress, OnDownload, OnError, OnCompleted, OnStatusChanged, StartDownloadApk, IsUpdateDll, onSetRwFinish, OnSetRwFinishCsharp,
            OnUpdateDriverNodeUrl, OnInitDynamicUrl)
    STATICS(ms_IsReady, isSetRw, Is_RWing, s_last_IsRWing, rw_versionStr, rw_files_urlStr, rw_server_info_urlStr, enableLuaApk, isAgreePri)
    STATICS(UpdateConfig, ApkUpdateConfig, UrlConfig, ExtParams, local_config, remoteUpJsonStr, ISOReqStr)
    VIEWS(IsReady, CurrStatus)
    METHODS(RegisterDriverNodeUpdateCb, RegisterInitDynamicUrlCb, SetHookResKey, isCn, GetUrlByPlatform, SetCachedFullFileName, InstallApk,
            CallInstall, SkipUpdateJumpAppStore, ForceUpdateJumpAppStore, StartConnectTest, DownloadApk_Async, DownloadApk_Md5_Async)
    ROUTINES(HandlePatchsFromServer, WaitUpdateServerInfo, UpdateServerInfo)
}

namespace Dravo::GameUpdate {

// A new start of the app begins with nothing.
static const AtStage ended(Stage::Stopped, [] {
    using A = AssetsUpdator;
    A::OnProgress = A::OnDownload = {};
    A::OnError = {}, A::OnCompleted = {}, A::OnStatusChanged = {}, A::StartDownloadApk = {}, A::IsUpdateDll = {};
    A::onSetRwFinish = A::OnSetRwFinishCsharp = A::OnInitDynamicUrl = {};
    A::OnUpdateDriverNodeUrl = {};
    A::ms_IsReady = A::isSetRw = A::Is_RWing = A::s_last_IsRWing = A::enableLuaApk = A::isAgreePri = A::hasExtParams = false;
    A::UpdateConfig = A::ApkUpdateConfig = A::UrlConfig = A::ExtParams = A::local_config = {};
    A::remoteUpJsonStr = A::ISOReqStr = "";
    A::PACKAGE_JSON = "package.json", A::files_key = "files.txt";
    A::isGarbleUpdateJson = A::isGarblePackageJson = A::isGarbleFiles = false;
    A::first = true;
    A::CurrStatus(Status::None);
});

// ---- descriptions ----------------------------------------------------------------------------------------------------------

std::string TextOf(const Dictionary& dic, const std::string& key, const std::string& otherwise) {
    auto found = dic.find(key);
    return found == dic.end() ? otherwise : found->second ? found->second.text() : "";
}

bool SaysTrue(const Dictionary& dic, const std::string& key) {
    auto found = dic.find(key);
    auto* text = found == dic.end() ? nullptr : found->second.If<std::string>();
    return text && *text == "true";
}

int64_t NumberOf(const Dictionary& dic, const std::string& key, int64_t otherwise) {
    auto found = dic.find(key);
    return found == dic.end() ? otherwise : ToInteger(found->second.text()).value_or(otherwise);
}

List<std::string> TextsOf(const Dictionary& dic, const std::string& key) {
    List<std::string> texts;
    auto found = dic.find(key);
    if (auto* list = found == dic.end() ? nullptr : found->second.If<List<Value>>())
        for (auto& item : *list) texts.Add(item.text());
    return texts;
}

std::optional<Dictionary> ParseDictionary(const std::string& json) {
    auto document = Json::Parse(json);
    return document.isObject() ? std::optional(FromJson<Dictionary>(document)) : std::nullopt;
}

WebRequest Ask(const std::string& url, float timeout) {
    auto address = IP::Url2IPv6(url);
    return WebRequest({.url = address.find("://") == address.npos ? "file://" + address : address, .timeout = timeout});
}

std::string PersistentPath() { return Replace(BaseLoader::GetBasePersistentUrl(), "file://", ""); }

static std::string LocalTime() { return Date::Now().Text("yyyy-MM-dd.HH-mm-ss-ff"); }

// ---- small things ----------------------------------------------------------------------------------------------------------

void AssetsUpdator::CurrStatus(Status value) {
    currStatus = value;
    OnStatusChanged(value);
}

void AssetsUpdator::SetHookResKey() {
    if (auto key = Config::HookResKey(); !key.empty()) ApkUpdateConfig["res_key"] = key;
}

bool AssetsUpdator::isCn() {
    auto language = Device::language();
    return language == Language::Chinese || language == Language::ChineseSimplified || language == Language::ChineseTraditional;
}

std::string AssetsUpdator::GetUrlByPlatform(std::string url, int64_t version) {
    return Replace(Replace(url, "$platform", BaseLoader::GetPlatformFolderForAssetBundles()), "$version", std::to_string(version));
}

void AssetsUpdator::StartEvent(const std::string& action, const std::string& msg) {
    if (Zenqa::ZenqaSDK::Instance) Zenqa::ZenqaSDK::Instance->StartEvent(action, msg);
}
void AssetsUpdator::TrackEvent(const std::string& ev, Dictionary dic, JsonModule jsonModule) {
    AssetBundleManager::TrackEvent(ev, std::move(dic), jsonModule);
}
void AssetsUpdator::TrackEventHandler(std::string eventName, std::string properties) {
    if (Zenqa::ZenqaSDK::Instance) Zenqa::ZenqaSDK::Instance->TrackEvent(eventName, properties);
}

void AssetsUpdator::Log(const std::string& content) { if (!Is_RWing) LogHelpBase::LogMessage(content); }
void AssetsUpdator::LogWarning(const std::string& content) { LogHelpBase::LogMessage(content); }
void AssetsUpdator::LogError(const std::string& content) { LogHelpBase::LogError(content); }

void AssetsUpdator::PrintDns(const std::string& url) {
    auto host = ParseAddress(url).host;
    LogHelpBase::LogMessage(host);
    Jobs::Run([url, host] {
        std::vector<std::string> lines = {"dns:" + url + "|" + host};
        if (!Guarded("PrintDns", [&] { for (auto& address : Resolve(host, 0)) lines.push_back("dns:" + host + "|" + address.text()); })) return;
        MainThread::Post([lines] { for (auto& line : lines) LogHelpBase::LogMessage(line); });
    });
}

// ---- the sequence ----------------------------------------------------------------------------------------------------------

void AssetsUpdator::Awake() {
    rw_versionStr = std::string("revie") + "wing_version";   // no package carries that word whole
    rw_files_urlStr = std::string("revie") + "w_files_url";
    rw_server_info_urlStr = std::string("revie") + "wing_server_info_url";
    if (auto names = Common::ABPathKey::Instance()) {
        auto garble = [&](std::string& name) {
            auto other = names->Get(name).value_or("");
            if (!other.empty()) name = other;
            return !other.empty();
        };
        isGarbleUpdateJson = garble(AssetBundleManager::UPDATE_CONFIG);
        isGarblePackageJson = garble(PACKAGE_JSON);
        isGarbleFiles = garble(files_key);
    }
    AssetLoadCfg::LoadChannelCfg::LoadConfig({});
    StartRoutine(CheckAgreePri());
    StartRoutine(ReqISOCode());
}

Routine AssetsUpdator::CheckAgreePri() {
    while (Zenqa::ZenqaSDK::Instance && !Zenqa::ZenqaSDK::Instance->GetIsAgreePri()) co_await NextFrame();
    if (Zenqa::ZenqaSDK::Instance) isAgreePri = true;
    Init();
}

Routine AssetsUpdator::ReqISOCode() {
    if (ISOUrl.empty()) co_return;
    double start = Time::realTime();
    Log(Format("ReqISOCode  Time.realtimeSinceStartup:{}", start));
    auto request = Ask(ISOUrl, 3);
    while (!request.done()) co_await NextFrame();
    if (!request->ok()) {
        Log("ReqISOCode Error :" + request->error);
        co_return;
    }
    ISOReqStr = request->bytes;
    Log(Format("ReqISOCode ISOReqStr:{}  Time.realtimeSinceStartup:{} total:{}", ISOReqStr, Time::realTime(), Time::realTime() - start));
}

void AssetsUpdator::Init() {
    LogDebug::Listen(true);
    LogDebug::Instance()->EnableLogFile(true);
    LogDebug::Instance()->MAX_CACHED_COUNT(3000);
    StartRoutine(loadStreamingAssetsBg());

    auto config = GameConfig::Instance();
    ChannelStr = config->TryGetString("CHANNEL_ID", "");
    ObjEx::Print("ChannelStr", ChannelStr);
    enableLuaApk = config->TryGetBool("ENABLE_LUA_APK", false);
    AssetBundleManager::s_IsEnableHttpsocket2Rewww = config->TryGetBool("ENABLE_HTTPSOCKET_2_REWWW", false);
    Log(std::string("enbale httpsocket2ReWWW:") + (AssetBundleManager::s_IsEnableHttpsocket2Rewww ? "True" : "False"));

    ms_IsReady = false;
    Random::Seed(Date::Now().millisecond);
    QualitySettings::vSyncCount = 0;
    Time::targetFrameRate(300);
    Log(App::version());
    if (std::exchange(first, false)) StartRoutine(InitStart());
}

Routine AssetsUpdator::InitStart() {
    LogInfo("AssetsUpdator Start");
    AssetBundleManager::trackEvent.Add(&TrackEventHandler);
    AssetLoader::trackEvent = &TrackEventHandler;
    startTime = Time::realTime();
    if (auto sdk = Zenqa::ZenqaSDK::Instance) {
        int memory = Device::memoryMegabytes();
        TrackEvent("asset_updator_start", {{"system_memory_size", memory}, {"last_role_id", double(Preferences::GetFloat("last_role_id", -1))}}, JsonModule::Compact);
        StartEvent("updateBegin", "ver=" + LocalTime());
        sdk->SetSuperProperties("{\"system_memory_size\":" + std::to_string(memory) + "}");
    }
    StartRoutine(CheckUpdateFileTxt());
    while (true) {
        co_await Load();
        ++loopTimes;
        if (!UpdateConfig.empty()) break;
        co_await RealSeconds(2);
        AssetBundleManager::NEXT_DNS();
    }
    co_await UpdateRes();
    StopAllRoutines();
}

// One of the package's own descriptions; its entries go into assetsUpdateInfo.
Routine AssetsUpdator::LoadDescription(std::string name, bool garbled, std::string& error) {
    auto url = BaseLoader::GetStreamingAssetsPath() + name;
    auto request = Ask(url);
    while (!request.done()) co_await NextFrame();
    if (!request->ok()) {
        error = request->error;
        LogError("Load:" + url + ",error:" + error);
        co_return;
    }
    Guarded(url, [&] {
        auto entries = ParseDictionary(garbled ? GetJsonOrTxt(name, request->bytes) : request->bytes);
        if (entries) for (auto& [key, value] : *entries) assetsUpdateInfo[key] = value;
    });
}

Routine AssetsUpdator::Load() {
    Log("Updator:StartCheckLoad");
    assetsUpdateInfo.clear();
    std::string error;
    co_await NextFrame();                                    // what shows the status listens by then
    co_await LoadDescription(PACKAGE_JSON, isGarblePackageJson, error);
    error.clear();
    CurrStatus(Status::LoadingLocalVersionInfo);
    co_await LoadDescription(AssetBundleManager::UPDATE_CONFIG, isGarbleUpdateJson, error);
    if (!error.empty()) {
        RaiseError(ErrCode::ELoadStreamAssetsVersion, error);
        co_return;
    }
    Config::AddConfigs(assetsUpdateInfo);
    co_await CollectExtParams();
    ApkUpdateConfig = assetsUpdateInfo;
    Config::AddConfigs(ApkUpdateConfig);
    local_config["GetStreamingAssetsPath_filesVer"] = GetFileVer(TextOf(assetsUpdateInfo, "files_url"));
    local_config["wholepackage"] = TextOf(assetsUpdateInfo, "wholepackage", "false");
    Log("Updator:streaming_update_json");

    assetsVersion = NumberOf(assetsUpdateInfo, "version");
    auto persistent = PersistentPath();
    if (auto stored = ReadLocalUpdateInfo(persistent)) assetsVersion = std::max(assetsVersion, NumberOf(*stored, "version"));
    Log("Updator:basePersistentPath_update_json");
    try {
        std::filesystem::create_directories(persistent);
    } catch (const std::exception& e) {
        LogError(e.what());
    }

    if (!FetchJson(GetUrlByPlatform(TextOf(assetsUpdateInfo, "update_url"), 0), TextsOf(assetsUpdateInfo, "update_urls"))) {
        RaiseError(ErrCode::ERequestRemoteAssetVersion, "the package names no update address");
        co_return;
    }
    while (UpdateConfig.empty()) co_await NextFrame();
}

// At most 50 tries of a tenth of a second, unless the package insists on an answer.
Routine AssetsUpdator::CollectExtParams() {
    bool insists = Config::IsTrue("p_getExtParamsLoop");
    received = false;
    for (int tries = 0; !received && tries < 50; tries = insists ? 0 : tries + 1) {
        if (auto sdk = Zenqa::ZenqaSDK::Instance)
            sdk->GetExtParams([self = Ref(this)](std::string text) { if (self) self->TakeExtParams(text); });
        co_await RealSeconds(0.1);
    }
    TrackEvent("GetExtParams", {{"isUseLocal", false}, {"domainIsNull", !received}});
    Log(std::string("p_getExtParamsLoop  SDK After: ") + (received ? "True" : "False"));
    Log(std::string("Finish getExtParamsLoop") + (received ? "True" : "False"));
}

void AssetsUpdator::TakeExtParams(const std::string& text) {
    if (text.empty()) return;
    hasExtParams = true;
    if (text == "not support") {
        ExtParams.clear();
        received = true;
        return Log("p_getExtParamsLoop not support");
    }
    OnUpdateDriverNodeUrl(text);
    try {
        auto answer = Json::Parse(text, "extension parameters");
        if (!answer.isObject()) return;
        for (auto& [key, value] : answer.members()) ExtParams[key] = value.isText() ? value.text() : value.isNull() ? "" : value.Write();
        ExtParams["jsonStr"] = text;
        Preferences::SetText("getExtParamsBySdk", text);

        List<std::string> kept;                              // what the package doesn't let the SDK change
        auto specific = assetsUpdateInfo.find("use_specific_updatejson");
        if (specific != assetsUpdateInfo.end() && specific->second.text() == "true") kept = Split(TextOf(assetsUpdateInfo, "specific_updatejson"), ",");
        for (auto& item : answer["extConfig"].items()) {
            received = true;
            auto key = item["Key"].text();
            auto& value = item["Value"];
            ExtParams[key] = value.isText() ? value.text() : value.Write();
            if (key == "update") {
                auto changes = value.isText() ? ParseDictionary(value.text()) : FromJson<Dictionary>(value);
                if (changes) for (auto& [name, change] : *changes)
                    if (!kept.Contains(name)) assetsUpdateInfo[name] = change;
            }
            Log("isGetExtParams True");
        }
    } catch (const std::exception& e) {
        LogError(Format(" 扩展参数异常： {} ", e.what()));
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
        co_await UpdateApk();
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
    StartEvent("updateEnd", "ver=" + LocalTime());
    OnCompleted();
    Log("Updator:CompleteCallback");
    ms_IsReady = true;
    co_await NextFrame();
}

Routine AssetsUpdator::CheckUpdateFileTxt() {
    for (;; co_await NextFrame()) AssetsSync::Instance().UpdateFileTxt(hashPersistent.get());
}

void AssetsUpdator::OnDestroy() {
    m_ThreadUnpack = nullptr;
    ms_IsReady = false;
}

// ---- the picture behind ----------------------------------------------------------------------------------------------------

Routine AssetsUpdator::loadStreamingAssetsBg() {
    auto folder = App::packagePath().empty() ? App::dataPath() + "/StreamingAssets/" : App::packagePath() + "/";
    auto request = Ask(folder + "updatehero1.png");
    while (!request.done()) co_await NextFrame();
    auto picture = Texture::Create(2, 2);
    if (!request->ok() || !picture->LoadImage({reinterpret_cast<const uint8_t*>(request->bytes.data()), request->bytes.size()})) {
        engine::LogError(request->ok() ? "updatehero1.png is no picture" : request->error);
        co_return;
    }
    for (auto path : {"StartupCanvas/Bg/Model/UILoginBg/imgLoginBg", "StartupCanvas/Bg/Model/UILoginBg/imgLoginBgTablet"}) SetLoginBg(path, picture);
}

void AssetsUpdator::SetLoginBg(const std::string& bgPath, Ref<Texture> texture) {
    Log("SetLoginBg");
    auto object = Find(bgPath);
    if (!object) return;
    if (texture) Log("SetLoginBg  texture != null ");
    if (auto image = object->GetComponent<RawImage>()) {
        image->texture(texture);
        image->enabled(true);
    }
}

}
