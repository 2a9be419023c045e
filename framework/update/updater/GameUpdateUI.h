#pragma once
#include "engine/ui/controls/controls.h"
#include "framework/update/updater/AssetsUpdator.h"

namespace Dravo::GameUpdate {

// Shows what the updater does, and loads the main scene when it has ended.
class GameUpdateUI : public Component {
public:
    Ref<Slider> progressBar;
    Ref<RectTransform> progressBg, TipsProgressBg, startUpCanvas;
    Ref<Text> info, tips;
    Ref<SceneObject> reinstallMsgBox, forceUpdateAppStore, content, dynamicPic;
    Ref<Button> btnDownload;
    Ref<RawImage> rawImage;
    std::string storePage;          // where the app can be had when there is no better address
    std::string updateFailedToken;  // what the install-attribution service calls a failed update

    void Awake() override;
    void Start() override;
    void OnDestroy() override;
    void RegisterEvent();
    void UnregisterEvent();
    void InitProgressUI(bool isInitTipsUI);
    void ModifyTabletBg();
    void downloadNewVersion();
    void ReportUpdateEvent(const std::string& eventName);
    void AdjustLoginFailed(ErrCode code, const std::string& msg);
    bool IsIOS() const;  // with the way that its stores want it
    static bool IsAdaptiveTablet();
    static bool IsIOSTablet();
    static bool IsAndroidTablet();

private:
    void OnUpdateComplete();
    void OnUpdateError(ErrCode code, std::string message);
    void OnUpdateProgress(int current, int total);
    void OnDownloadApkProgress(int current, int total);
    void OnUpdatorStatusChanged(Status status);
    void OnSetRwFinishCsharp();
    void SetNeedReboot(bool value) { needRebootApp = value; }
    void SetNewestVersion(std::string value) { newestVersion = std::move(value); }

    bool startUpdate = false, needRebootApp = false, isDomestic = false;
    std::string newestVersion = "1.0.1";
    double lastTime = 0;
    int lastBytes = 0, channelID = 0;
};

}
