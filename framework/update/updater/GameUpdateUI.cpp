#include "framework/update/updater/GameUpdateUI.h"

#include "engine/core/clock.h"
#include "engine/draw/screen.h"
#include "framework/main/utility/Utility.h"
#include "framework/platform/GameConfig.h"
#include "framework/platform/sdk/ZenqaSDK.h"
#include "framework/util/local/I18N.h"

#include <cmath>

using namespace engine;
using namespace Dravo::GameUpdate;

DESCRIBE(Dravo::GameUpdate::GameUpdateUI, Component) {
    FIELDS(progressBar, progressBg, TipsProgressBg, startUpCanvas, info, tips, reinstallMsgBox, forceUpdateAppStore, content, dynamicPic,
           btnDownload, rawImage, storePage, updateFailedToken)
    METHODS(RegisterEvent, UnregisterEvent, downloadNewVersion, InitProgressUI, ModifyTabletBg, ReportUpdateEvent, AdjustLoginFailed, IsIOS,
            IsAdaptiveTablet, IsIOSTablet, IsAndroidTablet)
}

namespace Dravo::GameUpdate {

// A slip in a language's table, such as "{O}", is seen, and doesn't end the update.
static std::string T(const std::string& key, const auto&... values) {
    std::string text = I18NManager::GetText(key);
    if constexpr (sizeof...(values) > 0) Guarded(key, [&] { text = Fill(text, values...); });
    return text;
}

void GameUpdateUI::Awake() {
    LogWarning(Format("cost time,app start:{}", Time::realTime()));
    auto config = GameConfig::Instance();
    channelID = int(ToInteger(config->TryGetString("CHANNEL_ID", "0")).value_or(0));
    isDomestic = config->TryGetBool("ZenqaSDK_DOMESTIC", false);
    InitProgressUI(false);
    RegisterEvent();
    for (auto& hidden : {reinstallMsgBox, tips->object, forceUpdateAppStore, progressBg->object}) hidden->SetActive(false);
    if (IsIOS()) info->object->SetActive(false);
    btnDownload->onClick.Add({this, &GameUpdateUI::downloadNewVersion});
    if (uint32_t(channelID) >> 1 == 1'059'001 && rawImage) rawImage->enabled(true);
}

void GameUpdateUI::Start() {
    ModifyTabletBg();
    InitProgressUI(false);
}

void GameUpdateUI::OnDestroy() { UnregisterEvent(); }

void GameUpdateUI::RegisterEvent() {
    using A = AssetsUpdator;
    A::OnCompleted.Add({this, &GameUpdateUI::OnUpdateComplete});
    A::OnError.Add({this, &GameUpdateUI::OnUpdateError});
    A::OnProgress.Add({this, &GameUpdateUI::OnUpdateProgress});
    A::OnStatusChanged.Add({this, &GameUpdateUI::OnUpdatorStatusChanged});
    A::IsUpdateDll.Add({this, &GameUpdateUI::SetNeedReboot});
    A::OnSetRwFinishCsharp.Add({this, &GameUpdateUI::OnSetRwFinishCsharp});
    A::StartDownloadApk.Add({this, &GameUpdateUI::SetNewestVersion});
    A::OnDownload.Add({this, &GameUpdateUI::OnDownloadApkProgress});
}

void GameUpdateUI::UnregisterEvent() {
    using A = AssetsUpdator;
    A::OnCompleted.Remove({this, &GameUpdateUI::OnUpdateComplete});
    A::OnError.Remove({this, &GameUpdateUI::OnUpdateError});
    A::OnProgress.Remove({this, &GameUpdateUI::OnUpdateProgress});
    A::OnStatusChanged.Remove({this, &GameUpdateUI::OnUpdatorStatusChanged});
    A::IsUpdateDll.Remove({this, &GameUpdateUI::SetNeedReboot});
    A::OnSetRwFinishCsharp.Remove({this, &GameUpdateUI::OnSetRwFinishCsharp});
    A::StartDownloadApk.Remove({this, &GameUpdateUI::SetNewestVersion});
    A::OnDownload.Remove({this, &GameUpdateUI::OnDownloadApkProgress});
}

void GameUpdateUI::InitProgressUI(bool isInitTipsUI) {
    float width = startUpCanvas->rect().width;
    progressBg->SetSizeKeepingAnchors(0, width * 704 / 720);
    As<RectTransform>(progressBar->transform)->SetSizeKeepingAnchors(0, width * 685 / 720);
    TipsProgressBg->SetSizeKeepingAnchors(0, width * 704 / 720);
    TipsProgressBg->SetSizeKeepingAnchors(1, progressBg->rect().height);
    if (IsIOS() && (!AssetsUpdator::isSetRw || AssetsUpdator::Is_RWing)) return;
    (isInitTipsUI ? TipsProgressBg : progressBg)->object->SetActive(true);
}

void GameUpdateUI::OnSetRwFinishCsharp() {
    if (!IsIOS()) return;
    progressBg->object->SetActive(!AssetsUpdator::Is_RWing);
    if (!AssetsUpdator::Is_RWing) info->object->SetActive(true);
}

void GameUpdateUI::OnUpdatorStatusChanged(Status status) {
    auto reboot = needRebootApp ? T("will_reboot") : "";
    switch (status) {
    case Status::LoadingLocalVersionInfo: info->text(T("load_local_version")); break;
    case Status::RequestingRemoteVersionInfo: info->text(T("req_remote_ver")); break;
    case Status::RequestingPatchInfo: info->text(T("req_patch_info") + reboot); break;
    case Status::WaitingForExtraction: info->text(T("wait_extraction") + reboot); break;
    case Status::UpdateServerInfo: info->text(T("update_server_info")); break;
    default: break;
    }
}

void GameUpdateUI::OnUpdateProgress(int current, int total) {
    float part = total ? float(current) / float(total) : 0;
    progressBar->value(part);
    auto version = newestVersion;
    if (total != 100) {
        double now = Time::realTime(), passed = now - lastTime;
        double speed = passed > 0 ? std::max(current - lastBytes, 0) / passed / 1024 : 0;
        lastTime = now;
        lastBytes = current;
        version += Fill("({0:F2}M {1:F1}KB/s)", double(total / (1 << 20)), speed);
    }
    info->text(T("download_patch", version, part * 100) + (needRebootApp ? "\n" + T("will_reboot") : ""));

    auto sdk = Zenqa::ZenqaSDK::Instance();
    if (!std::exchange(startUpdate, true) && sdk) {
        sdk->StartEvent("updateBegin", VersionStamp());
        if (isDomestic) sdk->TrackUpdateBegin();
        ReportUpdateEvent("update_begin");
    }
    if (current == total && sdk) {
        sdk->StartEvent("updateEnd", VersionStamp() + "update = 100%");
        ReportUpdateEvent("update_end");
        if (isDomestic) sdk->TrackUpdateEnd();
    }
}

void GameUpdateUI::OnDownloadApkProgress(int current, int total) {
    float part = total ? float(current) / float(total) : 0;
    progressBar->value(part);
    info->text(T("download_apk", newestVersion, part * 100));
}

void GameUpdateUI::OnUpdateError(ErrCode code, std::string message) {
    std::string name = EnumName(code);
    if (code == ErrCode::EShowAppStoreUI) {
        forceUpdateAppStore->SetActive(true);
        auto least = TextOf(AssetsUpdator::UpdateConfig, "skip_install_version");
        auto skip = forceUpdateAppStore->transform->Find("btns/skip");
        if (!least.empty() && skip) {
            bool maySkip = false;  // not where the versions can't be compared
            Guarded("skip_install_version", [&] { maySkip = Script::Utility::VersionIsHigher(App::version(), least); });
            skip->object->SetActive(maySkip);
        }
        LogWarning(Format("The force version has expired : {} - {}", name, message));
    } else if (code == ErrCode::EReinstall) {
        reinstallMsgBox->SetActive(true);
        LogWarning(Format("The version has expired : {} - {}", name, message));
    } else {
        info->text(T("update_error", name));
        LogError(Format("OnUpdateError {} - {}", name, message));
        AdjustLoginFailed(code, info->text());
    }
    if (auto sdk = Zenqa::ZenqaSDK::Instance()) {
        sdk->StartEvent("updateError", "error=" + name);
        ReportUpdateEvent("update_error");
        if (isDomestic) sdk->TrackUpdateError(Format("OnUpdateError {} - {}", name, message));
    }
}

// The service's peers know this text as it is, without quotes around the value.
void GameUpdateUI::AdjustLoginFailed(ErrCode code, const std::string& msg) {
    std::string name = EnumName(code);
    bool known = code != ErrCode::EReinstall && code != ErrCode::EShowAppStoreUI;
    Zenqa::Attribution::trackEvent.Try(updateFailedToken, -1, "", "", known ? "{\"" + name.substr(1) + "\":" + msg + "}" : "{}");
}

void GameUpdateUI::ReportUpdateEvent(const std::string& eventName) {
    auto config = GameConfig::Instance();
    if (config->values.isNull()) return LogWarning("ReportUpdateEvent gameConfig is NULL, eventName:" + eventName);
    auto sdk = Zenqa::ZenqaSDK::Instance();
    if (!sdk) return;
    try {
        sdk->TrackEvent(eventName, Fill(R"({{"pid":{0},"uuid":"{1}","imei_idfa":"{2}","radid":"{3}","rsid":"{4}"}})",
                                        config->TryGetString("CHANNEL_ID", ""), sdk->GetUUID().value_or(""), sdk->GetImeiMD5().value_or(""),
                                        sdk->GetRadid().value_or(""), sdk->GetRsid().value_or("")));
    } catch (const std::exception& e) {
        LogError(Format("ReportUpdateEvent Exception:{}", e.what()));
    }
}

void GameUpdateUI::OnUpdateComplete() {
    InitProgressUI(true);
    bool hidden = AssetsUpdator::Is_RWing || (!AssetsUpdator::isSetRw && IsIOS());
    tips->object->SetActive(!hidden);
    if (!AssetsUpdator::Is_RWing) tips->text(T("load_configuration"));
    LoadScene("1");
}

void GameUpdateUI::downloadNewVersion() {
    auto config = GameConfig::Instance();
    std::string url;
    if (!AssetsUpdator::hasUpdateConfig) {
        LogError("解析update.json失败");
    } else if (config->values.isNull()) {
        LogError("解析game_config.json失败");
    } else {
        bool china = ToInteger(config->TryGetString("VERSION_TYPE", "")) == 0;
        url = TextOf(AssetsUpdator::UpdateConfig, china ? "downdload_url_china" : "downdload_url");
    }
    if (url.empty()) return App::OpenAddress(storePage);
    url = Replace(url, "$CHANNEL_ID", config->TryGetString("CHANNEL_ID", ""));
    if (auto sdk = Zenqa::ZenqaSDK::Instance(); sdk && App::platform() == Platform::IPhone) sdk->OpenURLWithBrowser(url);
    else App::OpenAddress(url);
}

// ---- tablets ---------------------------------------------------------------------------------------------------------------

void GameUpdateUI::ModifyTabletBg() {
    auto background = Find("StartupCanvas/Bg/Model/UILoginBg");
    if (!background) return LogInfo("Tablet, can not find UILoginBg");
    auto tablet = background->transform->Find("imgLoginBgTablet"), phone = background->transform->Find("imgLoginBg");
    if (!tablet) return LogInfo("Tablet, can not find imgLoginBgTablet");
    if (!IsAdaptiveTablet()) return;
    tablet->object->SetActive(true);
    if (!phone) return LogInfo("Tablet, can not find imgLoginBg for tablet");
    phone->object->SetActive(false);
}

bool GameUpdateUI::IsIOS() const {
    return App::platform() == Platform::IPhone && channelID != 20090 && channelID != 20093 && channelID != 21247702;
}

bool GameUpdateUI::IsAdaptiveTablet() {
    if (IsIOSTablet()) {
        LogWarning("iOS Tablet");
        return true;
    }
    if (App::platform() == Platform::Android && IsAndroidTablet()) LogWarning("Android Tablet");  // whose picture fits as it is
    return false;
}

bool GameUpdateUI::IsIOSTablet() {
    if (App::platform() != Platform::IPhone) return false;
    auto model = Lower(Trim(Device::model()));
    LogInfo("Tablet, deviceModel:" + model);
    return model.find("ipad") != model.npos;
}

bool GameUpdateUI::IsAndroidTablet() {
    float inches = std::hypot(float(Screen::width), float(Screen::height)) / Screen::dpi;
    LogInfo(Format("Tablet, physicScreen:{}", inches));
    return inches >= 7;
}

}
