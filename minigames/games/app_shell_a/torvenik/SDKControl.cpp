#include "minigames/games/app_shell_a/torvenik/SDKControl.h"
#include "engine/data/json.h"
#include "minigames/games/app_shell_a/torvenik/TorvenikEnter.h"
#include "minigames/kits/shell_a/SmallScreens.h"

DESCRIBE(TorvenikEnter::AdType) { VALUES(BANNER, VIDEO, SPLASH, INTERSTITIAL) }
DESCRIBE(TorvenikEnter::LevelStatus) { VALUES(Start, Finish, Fail) }
DESCRIBE(TorvenikEnter::SDKControl, engine::Component) {
    STATE(videoAdPlayingBool, showInieBool, showInieTime)
    VIEWS(Instance)
    METHODS(LoadAd, ShowAd, HideAd, DoVibration, DoShare, OnAdCallBack, OnNoAdTip, VideoAdPlaying, ShowInieTimeNum, ShowInieTimeInit)
    METHODS(HasNotchAt)
    OVERLOAD(DoStatisticsEvent, void(const std::string&, const std::string&, const std::string&))
    METHOD(DoStatisticsLevel, [](engine::Ref<Self> self, int, TorvenikEnter::LevelStatus status) { self->DoStatisticsLevel(status); })
}

namespace TorvenikEnter {

static Ref<SDKControl> sInstance;

Ref<SDKControl> SDKControl::Instance() {
    if (!sInstance) CreateObject("SDKControl", App::instance ? App::instance->transform : nullptr)->AddComponent<SDKControl>();
    return sInstance;
}

void SDKControl::Awake() {
    if (!sInstance || sInstance->dying()) sInstance = this;
    DoStatisticsEvent("6", "event_6", "event_6", "1");
}

// ---- adverts ---------------------------------------------------------------------------------------------------------------------

void SDKControl::TellKind(const std::string& done) {
    if (mType == AdType::INTERSTITIAL) DoStatisticsEvent("5", "Interstitial", "Interstitial", done + "Interstitial");
    if (mType == AdType::VIDEO) DoStatisticsEvent("5", "Video", "Video", done + "Video");
}

void SDKControl::ShowAd(AdType type, Callback<void(bool)> callback) {
    LoadAd();
    mType = type;
    adCallBack.Wait(callback);
    showInieBool = false;
    if (type == AdType::INTERSTITIAL) DoStatisticsEvent("6", "event_1", "event_1", "1");
    if (type == AdType::VIDEO) DoStatisticsEvent("6", "event_3", "event_3", "1");
    TellKind("load");
    if (baseSDK) OnAdCallBack("true");
}

void SDKControl::OnAdCallBack(const std::string& isSuccess) {
    videoAdPlayingBool = showInieBool = false;
    if (Upper(isSuccess) == "TRUE") {
        DoStatisticsEvent("6", "event_4", "event_4", "1");
        TellKind("show");
    }
    adCallBack.Answer(isSuccess);
}

void SDKControl::OnNoAdTip() {
    const std::string str = AppData::instance().English() ? "No Ad!" : "广告还没准备好!";
    UIManager::instance->ShowDlg<shella::TableTipDlg>(std::map<std::string, std::string>{{"_text", str}});
}

void SDKControl::ShowInieTimeNum(const std::string& time) {
    const auto number = ToInteger(time);
    if (!number || *number != int(*number)) throw Error(Format("\"{}\" is no time", time));
    showInieTime = int(*number);
    LogInfo(Format("时间...{}", showInieTime));
}

// Every twenty seconds, three times.
void SDKControl::Update() {
    constexpr int Frames = 1200, Attempts = 3;
    if (!loadAdBool || ++loadTime2 % Frames) return;
    loadTime2 = 0;
    if (baseSDK) baseSDK->LoadAd();
    if (++loadNum2 >= Attempts) {
        loadNum2 = 0;
        loadAdBool = false;
    }
}

// ---- the rest --------------------------------------------------------------------------------------------------------------------

void SDKControl::HideAd(AdType adType) {
    if (baseSDK) baseSDK->HideAd(adType);
}
void SDKControl::DoVibration(int time) {
    if (baseSDK) baseSDK->DoVibration(time);
}
void SDKControl::DoShare(const std::string& msgs) {
    if (baseSDK) baseSDK->DoShare(msgs);
}
void SDKControl::DoStatisticsEvent(const std::string& id, const std::string& name, const std::string& value) {
    if (baseSDK) baseSDK->DoStatisticsEvent(id, name, value);
}
void SDKControl::DoStatisticsEvent(const std::string& id, const std::string& name, const std::string& key, const std::string& value) {
    DoStatisticsEvent(id, name, Json::object().Set(key, value).Write());
}
void SDKControl::DoStatisticsLevel(LevelStatus status) {
    const auto& data = AppData::instance();
    if (baseSDK) baseSDK->DoStatisticsLevel(data.teachingBool ? data.lv_Id + 3 : data.teaching, status);
}
void SDKControl::TellWatched(const std::string& adUnit, bool complete) {
    DoStatisticsEvent("5", "adWatch", Json::object().Set("adUnit", adUnit).Set("adComplete", complete ? "complete" : "incomplete").Write());
}

}
