// Crash reports, push and remote configuration, rewarded ads: each against a library that notes what it is told.
#include "framework/platform/services/CrashReporter.h"
#include "framework/platform/services/PushService.h"
#include "framework/platform/services/RewardedAds.h"
#include "tests/framework/platform/phone.h"

namespace {

struct NotingAgent : CrashAgent {
    std::string notes;
    std::string serviceName() override { return "agent"; }
    void Init(const std::string& appId) override { notes += appId; }
    void CaptureUnhandledExceptions() override { notes += " captures"; }
    void Log(LogLevel, const std::string&) override {}
    void SetScene(int tag) override { notes += Format(" {}", tag); }
};

struct NotingCloud : CloudService {
    std::string notes;
    Dependencies dependencies = Dependencies::Available;
    FetchInfo last;
    void CheckDependencies(std::function<void(Dependencies)> done) override { std::thread(done, dependencies).join(); }
    void LogInDetail() override {}
    void CollectCrashReports() override { notes += "collects;"; }
    void LogEvent(const std::string&, const std::string& parameter, std::variant<int, double> value) override {
        notes += std::visit([&](auto v) { return Format("{}={};", Replace(parameter, "Rewarded_Ad_Load_", ""), v); }, value);
    }
    void Fetch(double, std::function<void(Ending)> done) override { std::thread(done, Ending::Completed).join(); }
    void Activate() override { notes += "activates;"; }
    std::map<std::string, std::string> values() override { return {{"key", "value"}}; }
    double defaultCacheSeconds() override { return 0; }
    FetchInfo info() override { return last; }
    Settings settings() override { return {}; }
};

struct WaitingAds : AdLibrary {
    std::function<void(Ad, Failure)> loaded;
    std::function<void(Report)> later;
    void Initialize(std::function<void(Adapters)> done) override { done({{"A", true}, {"B", false}}); }
    void LoadRewarded(const std::string&, std::function<void(Ad, Failure)> l, std::function<void(Report)> r) override {
        loaded = l;
        later = r;
    }
    void OpenInspector(std::function<void(Failure)>) override {}
};

template<class T> std::shared_ptr<T> Install() {
    const auto made = std::make_shared<T>();
    T::current = made;
    return made;
}

struct Channel {
    const char *config, *appId, *error;
};
struct CrashReports : Phone, WithParamInterface<Channel> {};
INSTANTIATE_TEST_SUITE_P(, CrashReports,
                         Values(Channel{R"("CHANNEL_TAG": "a")", "of a", ""},
                                Channel{R"("CHANNEL_TAG": "a", "ENABLE_Zenqa_DEBUG_MODE": true)", "debug", ""},
                                Channel{R"("other": 0)", "usual", "error 未配置 CHANNEL_TAG，使用:com.tq.tolvesk"},
                                Channel{R"("CHANNEL_TAG": "i")", "7c1d5b0a94", "error 选择的渠道:i与当前平台不一致:Android"},
                                Channel{R"("CHANNEL_TAG": "unknown")", "7c1d5b0a94", "misconfigured: unknown"}));

}

TEST_P(CrashReports, StartWithTheChannelsAppId) {
    const auto agent = Install<NotingAgent>();
    package->files["builtin/game_config.json"] = std::string(R"({"CHANNEL_ID": 7, )") + GetParam().config + "}";
    Instantiate(ParseTemplate(R"({"BuglyInitializerEx": {"buglyChannelAsset": {
        "com.bugly.sdk.BuglyChannelAsset": {"buglyCfg": {"channels": [
        {"channelTag": "a", "appID": "of a", "debugAppID": "debug"}, {"channelTag": "i", "appID": "of i", "platform": 8},
        {"channelTag": "com.tq.tolvesk", "appID": "usual"}]}}}}})",
                              "test"));
    Frame();
    EXPECT_EQ(agent->notes, GetParam().appId + std::string(" captures 3450"));
    EXPECT_THAT(TakeLog(), HasSubstr(GetParam().error));
    EXPECT_THAT(Calls(), EndsWith("startEvent('openSDK','ver=agent')"));
}

TEST_F(Phone, OnlySuccessOfThePushServiceCallsBack) {
    const auto cloud = Install<NotingCloud>();
    Run("push = CS.com.firebase.sdk.Firebase");
    EXPECT_EQ(Ask("push.RemoteKeys[1], push.GetRemoteValue('key')"), "key,value;");
    Run("push.CheckDependenciesAsync(hear)");
    EXPECT_EQ(NextFrame(), ";");
    cloud->dependencies = CloudService::Dependencies::Missing;
    Run("push.CheckDependenciesAsync(hear)");
    EXPECT_EQ(NextFrame(), "");
    EXPECT_EQ(cloud->notes, "collects;");

    using enum CloudService::FetchStatus;
    const std::pair<CloudService::FetchInfo, const char*> fetches[] = {
        {{Success}, "Success"}, {{Pending}, "still pending"}, {{Failure, CloudService::FailureReason::Throttled}, "throttled until"}};
    for (auto& [info, line] : fetches) {
        cloud->last = info;
        Run("task = push.FetchDataAsync(hear) assert(not task.IsCompleted)");
        EXPECT_EQ(NextFrame(), info.LastFetchStatus == Success ? ";" : "");
        EXPECT_EQ(Ask("task.IsCompleted"), "true;");
        EXPECT_THAT(TakeLog(), HasSubstr(line));
    }

    Run(R"lua(local relay = CS.Dravo.Script.FirebaseLuaBridge
              relay.RegisterTokenHandler(hear) relay.RegisterTokenHandler(function() hear "second" end) relay.OnTokenReceived("t")
              relay.HandleTokenReceived = nil relay.OnTokenReceived("unheard") relay.Start())lua");
    EXPECT_EQ(Heard(), "t;second;");
}

TEST_F(Phone, TheDeskAnswersForThePushAndAdServices) {
    Run(R"lua(push, ads = CS.com.firebase.sdk.Firebase, CS.GoogleMobileAds.AdMob.Instance
              push.CheckDependenciesAsync(hear) push.FetchDataAsync(hear) ads:Initialize(hear) ads:ShowMediationTestSuite())lua");
    CreateObject("Ad")->AddComponent<AdmobCutComponent>();
    Frame();
    int loads = 0;
    const auto events = GoogleMobileAds::AdMob::Instance()->GetAdsEventByUuid(0);
    std::thread([&] { events->Change([&](AdsEvent& e) { e.OnAdLoaded.Add([&](AdLibrary::Ad) { ++loads; }); }); }).join();
    RunFor(1);
    EXPECT_EQ(Heard(), ";;;");
    EXPECT_EQ(loads, 1);
    EXPECT_THAT(TakeLog(), HasSubstr("no ad inspector"));
}

TEST_F(Phone, EachStepOfAnAdIsRaisedAndReported) {
    const auto cloud = Install<NotingCloud>();
    const auto library = Install<WaitingAds>();
    struct Rewarding : AdLibrary::RewardedAd {
        void Show(std::function<void()> rewarded) override { std::thread(rewarded).join(); }
    };
    const auto ad = std::make_shared<Rewarding>();
    Run(R"lua(
        ads = CS.GoogleMobileAds.AdMob.Instance
        ads:Initialize(hear)
        function request()
            ads:RemoveAdsEventByUuid(1)
            ads:RequestAndLoadRewardedAd("unit", 1, function(loaded) ad = loaded hear(ad ~= nil) end)
            for _, name in ipairs{"Loaded", "FailedToLoad", "Opening", "FailedToShow", "Closed"} do
                ads:GetAdsEventByUuid(1)["OnAd" .. name]:Add(function(_, message) hear(name, message) end)
            end
        end)lua");
    EXPECT_EQ(NextFrame(), ";");
    EXPECT_THAT(TakeLog(), HasSubstr("Adapter: A is initialized.\ninfo Adapter: B not ready."));

    using Step = AdLibrary::Report;
    const std::pair<std::function<void()>, const char*> steps[] = {
        {[&] {
             Run("request()");
             library->loaded(nullptr, "why");
         },
         "false;FailedToLoad,why; Enter=0;Fail=1;"},
        {[&] {
             Run("request()");
             library->loaded(nullptr, {});
         },
         "false;FailedToLoad,load fail!!; Enter=0;Fail=2;"},
        {[&] {
             Run("request() ads:RequestAndLoadRewardedAd('taken', 1, error)");
             library->loaded(ad, {});
         },
         "true;Loaded,nil; Enter=0;"},
        {[&] {
             library->later({Step::Opened, ad});
         },
         "Opening,nil; Opening=3;"},
        {[&] {
             library->later({Step::FailedToShow, ad, "why"});
         },
         "FailedToShow,why; FailedToShow=5;"},
        {[&] {
             library->later({Step::Paid, ad, "USD", 1'500'000});
         },
         " PAM_Rewarded_Ad_Impression_Value=1.5;EarnedReward=6;"},
        {[&] { Run("ads:ShowWithRewardAction(ad, hear)"); }, "; "},
        {[&] {
             library->later({Step::Closed, ad});
         },
         "Closed,nil; Closed=4;"},
        {[&] {
             Run("kept = ads:GetAdsEventByUuid(1) ads:RemoveAdsEventByUuid(1)");
             library->later({Step::Closed, ad});
         },
         " Closed=4;"},
    };
    for (auto& [step, result] : steps) {
        step();
        const auto heard = NextFrame();
        EXPECT_EQ(heard + " " + std::exchange(cloud->notes, ""), result);
    }
    EXPECT_THROW(Run("ads:ShowWithRewardAction(nil, hear)"), LuaError);
}
