/*
 * Counts how long the app has run and turns game events into reports posted to the server.
 * VuAnalysis translates each analytics event, copies its details from AnalysisCenter into the
 * pending report of VuDataGA, and Commit adds the common members and sends it. Beside that,
 * VuTimerBehaviour feeds running time into VuDataGA every few seconds. Init has to come first, as
 * it sets the game key, loads the saved time and starts the clock.
 */
#include "minigames/kits/brain_teaser/original/Analytics.h"
#include "engine/data/preferences.h"
#include "engine/device/app.h"
#include "generated/brain-teaser.h"
#include "minigames/kits/brain_teaser/original/tools/Requests.h"

DESCRIBE(tqHalcyra::Plugins::Vorsane::VuCore::VuTimerBehaviour, engine::Component) {}

namespace tqHalcyra::Plugins::Vorsane::VuCore {

std::string VuDataGAApi::URL = BRAIN_TEASER_ANALYTICS_HOST;

// Time not yet reported is stored under this name, so renaming it would lose what earlier runs
// left there.
constexpr auto OLTSaveKey = "vudata_online_time";
// With steps of 5.02 s, the sixth brings the total to 30.12, which passes 30 and sends a report.
constexpr float SaveOLTEveryTime = 5, ReportOLTEveryTime = 30;  // seconds

void VuDataGA::Init(const std::string& gameKey) {
    gameKey_ = gameKey;
    report_ = Json::object();
    // Has to be loaded before the Commit below, which reports what the last run left: 12.6 saved
    // gives a duration of 12 and keeps 0.6.
    online_ = Preferences::GetFloat(OLTSaveKey);
    // Looked up by name first, so that a second Init doesn't add another clock and count the time
    // twice.
    auto clock = Find("VuData_Timer");
    if (!clock) KeepAcrossScenes(clock = CreateObject("VuData_Timer"));
    clock->NeedComponent<VuTimerBehaviour>();
    Commit(EVuGAType::Init);
}

void VuDataGA::Commit(EVuGAType type) {
    // Whole seconds only; the fraction stays in online_ for a later report.
    const int seconds = int(online_);
    AddData("type", std::to_string(int(type)));
    AddData("gamekey", gameKey_);
    AddData("appVersion", App::version());
    AddData("timestamp", std::to_string(Time::wallMilliseconds() / 1000));
    AddData("duration", std::to_string(seconds));
    // Taken off as soon as it is written into the report, so that the next one doesn't count it
    // again. 33.3 reports 33 and saves 0.3.
    if (seconds > 0) Preferences::SetFloat(OLTSaveKey, online_ -= float(seconds));
    // Without a connection the member is left out altogether.
    if (Device::reachability() != Reachability::None) AddData("net", Device::reachability() == Reachability::LocalArea ? "1" : "2");

    HttpData data(VuDataGAApi::URL + "/api/report/log");
    data.method = EHttpMethod::Post;
    data.isEncrypt = false;
    data.AddPostData("version", 1);
    // The exchange leaves an empty report behind, so members of this event don't turn up in the
    // next one.
    data.AddPostData("message", std::exchange(report_, Json::object()).Write());
    std::make_shared<HTTPRequest>(data, [](const HTTPResponse& response) {
        if (!response.data.empty()) LogInfo("VuReport:" + response.GetResponseText());
    })->Start();
}

void VuDataGA::AddOnlineTime(float seconds) {
    online_ += seconds;
    // Commit saves the remainder itself, so only the other branch has to store the total.
    if (online_ > ReportOLTEveryTime) Commit(EVuGAType::OnlineTime);
    else Preferences::SetFloat(OLTSaveKey, online_);
}

void VuTimerBehaviour::Update() {
    elapsed_ += Time::unscaledFrameTime();
    // Hands over all that has gathered, not just 5 s, so the overshoot of the last frame isn't
    // lost.
    if (elapsed_ > SaveOLTEveryTime) VuDataGA::Instance().AddOnlineTime(std::exchange(elapsed_, 0));
}

void VuAnalysis::OnCustomEvent(Sdk::AnalysisType type) {
    using namespace Sdk::AnalysisConst;
    using Sdk::AnalysisType;
    // For example {"res", nullptr, NO} sends "0" as "res" without asking the centre.
    struct Member {
        const char *name, *key;       // in the report, and in the centre's details
        const char* value = nullptr;  // in place of those
    };
    const Member level{"level", ParamLevel}, time{"levelDuration", ParamLevelTime};
    auto report = [](EVuGAType as, std::initializer_list<Member> members = {}, bool named = true) {
        auto& data = VuDataGA::Instance();
        // A fixed value must be tested first, as its key may be null and can't be looked up. A
        // detail that was never set is sent as an empty text.
        auto add = [&](const Member& m) { data.AddData(m.name, m.value ? m.value : Sdk::AnalysisCenter::Instance().GetOtherInfo(m.key)); };
        if (named) add({"openid", ParamOpenID});
        for (auto& member : members) add(member);
        data.Commit(as);
    };
    switch (type) {
    // The only report without "openid".
    case AnalysisType::OpenLoading: return report(EVuGAType::OpenLoading, {}, false);
    case AnalysisType::OpenMain: return report(EVuGAType::OpenMain);
    case AnalysisType::LoginSuccess: return report(EVuGAType::LoginSuccess, {level, {"gold", ParamGold}});
    // A restart makes two reports: the end of the level as not won, with its duration, then a
    // start of the same level.
    case AnalysisType::LevelRestart: report(EVuGAType::LevelEnd, {level, {"res", nullptr, NO}, time}); [[fallthrough]];
    case AnalysisType::LevelStart: return report(EVuGAType::LevelStart, {level});
    case AnalysisType::LevelEnd: return report(EVuGAType::LevelEnd, {level, {"res", ParamRes}, time});
    case AnalysisType::LevelTip: return report(EVuGAType::LevelTip, {level, time});
    case AnalysisType::LevelSkip: return report(EVuGAType::LevelSkip, {level, time});
    case AnalysisType::LevelGetReward: return report(EVuGAType::LevelGetReward, {level, {"isMultiple", ParamIsMultiple}});
    case AnalysisType::RewardADLoaded: return report(EVuGAType::RewardADLoaded);
    case AnalysisType::RewardADPlayStart: return report(EVuGAType::RewardADPlayStart);
    case AnalysisType::RewardADClick: return report(EVuGAType::RewardADClick);
    case AnalysisType::RewardADPlayEnd: return report(EVuGAType::RewardADPlayEnd);
    case AnalysisType::InterstitialLoaded: return report(EVuGAType::InterstitialADLoaded);
    case AnalysisType::InterstitialPlayStart: return report(EVuGAType::InterstitialADPlayStart);
    case AnalysisType::InterstitialClick: return report(EVuGAType::InterstitialADClick);
    case AnalysisType::InterstitialPlayEnd: return report(EVuGAType::InterstitialADPlayEnd);
    case AnalysisType::BannerLoaded: return report(EVuGAType::BannerADLoaded);
    case AnalysisType::BannerPlayStart: return report(EVuGAType::BannerADPlayStart);
    case AnalysisType::BannerClick: return report(EVuGAType::BannerADClick);
    case AnalysisType::ActionEvent:
        return report(EVuGAType::ActionEvent, {{"actionId", ActionId}, {"param1", Param1}, {"param2", Param2}, {"param3", Param3}});
    case AnalysisType::Exit: return report(EVuGAType::EXIT);
    // These send nothing and leave the pending report as it is.
    case AnalysisType::CompletedRegistration:
    case AnalysisType::EndlessLevelStart:
    case AnalysisType::EndlessLevelEnd:
    case AnalysisType::CompletedTutorial:
    case AnalysisType::Custom: return;
    }
}

}
