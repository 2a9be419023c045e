// The bridge's start, and the results that Java reports on its own threads.
#include "tests/framework/platform/phone.h"

#include <random>

// Starts the SDK bridge from Lua against a scripted Java and checks how Java's answers get back to
// the script. A script call hands Java a proxy, ProxyOf returns it, and Report or Invoke answers
// on it. The answer waits for a later frame, whose drain runs the Lua callback on the main thread;
// some answers need a second drain. What Java says or throws during the start has to be arranged
// before the first use of SDK.Instance, because that use runs the start.
TEST_F(Phone, TheFirstUseInitialisesOnce) {
    package->files["builtin/game_config.json"] = R"({"CHANNEL_ID": 8, "ENABLE_Zenqa_DEBUG_MODE": true})";
    Java::Describe(wrapper, "radid", JavaValue("a\"b"));
    Java::Describe(wrapper, "rsid", JavaValue());
    Run("SDK = CS.Zenqa.ZenqaSDK sdk = SDK.Instance");
    EXPECT_EQ(Calls(),
              "setLogcat(false) RegisterDeepLink(DeepLinkCallback) RegisterCommonCallback(CommonCallback) radid() rsid() "
              R"(userSetOnce('{"first_pid":8,"first_pid_name":"","first_radid":"a\"b","first_rsid":""}'))");
    // SetRegion(5) stands last and returns no value, so five expressions give four results. The
    // empty Calls() below shows that neither it nor the second Instance sent anything to Java.
    EXPECT_EQ(Ask("SDK.Instance == sdk, SDK.init, SDK.debug, sdk.isMajia, sdk:SetRegion(5)"), "true,true,true,true;");
    EXPECT_EQ(Calls(), "");
}

struct BrokenPhone : Phone, WithParamInterface<int> {};
// The parameter indexes faults in the test below, so the range has to change together with that
// array; 0 to 3 covers its four entries.
INSTANTIATE_TEST_SUITE_P(, BrokenPhone, Range(0, 4));

TEST_P(BrokenPhone, AFailedStartLeavesABridgeThatDeliversNothing) {
    const std::function<void()> faults[] = {[&] { package->files["builtin/game_config.json"] = "{}"; },
                                            [&] { package->files.erase("builtin/distrib_channels.json"); },
                                            [&] { Throws(activity, "RegisterCommonCallback"); }, Java::Forget};
    // Only the chosen fault is applied, and before the first Instance, so each run has a single
    // cause for the failed start.
    faults[GetParam()]();
    Run("sdk = CS.Zenqa.ZenqaSDK.Instance");
    EXPECT_THAT(TakeLog(), HasSubstr("info Zenqa Init Exception: "));
    // A failed start still yields an object, and the same one next time, with init false. The
    // empty log afterwards shows that asking again does not repeat the start.
    EXPECT_EQ(Ask("CS.Zenqa.ZenqaSDK.Instance == sdk, CS.Zenqa.ZenqaSDK.init"), "true,false;");
    EXPECT_EQ(TakeLog(), "");
    Report(ProxyOf("sdk:UserBindingCallback(hear)", "userBindingCallback"), "hasBound");
    EXPECT_EQ(NextFrame() + NextFrame(), "");
}

TEST_F(Phone, ReportsReachTheScriptAtTheirDrain) {
    Connect();
    const int32_t cancel = JavaClass("com.zenqa.sdk.callback.ZenqaCallBackCode").Static<int32_t>("Zenqa_LOGIN_CANCEL");
    // Lua's error serves as the first Login's callback, so an answer that went there instead of to
    // the later hear would show up in the log.
    const auto login = ProxyOf("sdk:ChannelInitCallback(hear) sdk:Login(error, 'first') sdk:Login(hear, 'guestLogin')", "guestLogin");
    const auto session = ProxyOf("sdk:getLatestSession(hear)", "getLatestSession");
    const auto bind = ProxyOf("sdk:UserBind(3, hear)", "userBind"), bound = ProxyOf("sdk:UserBindingCallback(hear)", "userBindingCallback");
    const auto image = ProxyOf("sdk:ImageSave('', 0, hear)", "imageSave", "com.zenqa.support.ScreenShotUtil");
    const auto region = ProxyOf("sdk:GetAppShopRegionCode(hear)", "GetAppShopRegionCode");
    const auto unread = ProxyOf("sdk:AIHelpInit('', '', '', error, error)", "aiHelpInit");
    // The proxy kept in unread comes from the earlier call, whose callbacks were error. Its count
    // is expected at this call's hear, so an old proxy delivers to the callback that was given
    // last.
    Run("sdk:AIHelpInit('', '', '', hear, hear)");
    const auto chat = Java::Calls().Last().arguments[4].As<Proxy>();
    const auto share = ProxyOf("sdk:ShareMessenger('')", "ShareMessenger");
    const auto link = ProxyOf("sdk:RegisterAndroidDeepLink()", "RegisterDeepLink", activity);
    const auto common = ProxyOf("sdk:RegisterAndroidCommonCallback()", "RegisterCommonCallback", activity);
    Run(R"lua(local links = CS.DeepLink.GetDeepLink()
              sdk:RegisterOnUserActivity(function() hear(#links, links[1]) end) sdk:RegisterOnConfigurationChanged(hear))lua");

    const JavaValue null;
    // In heard, bars part the frames, and what is heard at once counts to the first: |NZ;| came at
    // the second drain, || means nothing came. The rows share the bridge's state, so their order
    // matters: the login with 5821 turns the user in the later bind result from 0 into 5821.
    const struct {
        Proxy proxy;
        const char* method;
        JavaArguments values;
        const char* heard;  // in three frames
        const char* error = nullptr;
    } cases[] = {
        {bind, "onSuccess", {null}, R"(|true,0,,{"user":0,"partner_id":3};|)"},
        {login, "onLogin", {User(null, 1)}, "2,Failed to get token,nil,nil,nil;||"},
        {login, "onLogin", {User("", 5821)}, "0,nil,,5821,open;||"},
        {login, "onError", {cancel, "back"}, "1,back,nil,nil,nil;||"},
        {login, "onError", {7, null}, "2,nil,nil,nil,nil;||"},
        {login, "onSwitch", {"other"}, "other;||"},
        {bind, "onSuccess", {null}, R"(|true,0,,{"user":5821,"partner_id":3};|)"},
        {bind, "onError", {"why"}, "|false,2,nil,nil;|"},
        {bound, "onSuccess", {null}, "|true,0,,;|"},
        {bound, "hasBound", {}, "false,1,nil,nil;||"},
        {session, "success", {"s"}, "true,0,s;||"},
        {session, "failure", {4, null}, "false,4,;||"},
        {image, "onResult", {false}, "|false;|"},
        {region, "onSuccess", {"NZ"}, "|NZ;|"},
        {region, "onError", {1, "why"}, "|;|"},
        {unread, "onMessageCountArrived", {3}, "3;||"},
        {chat, "onInitialized", {}, ";||"},
        {share, "onCancel", {}, "||"},
        {share, "onError", {null}, "||"},
        {link, "OnUserActivity", {"game://a"}, "1,game://a;||"},
        {common, "OnConfigurationChanged", {}, ";||"},

        {login, "onLogin", {null}, "||", "ZenqaCallback onLogin: "},
        {login, "onLogin", {User("t", "no number")}, "||", "ZenqaCallback onLogin: "},
        {login, "onError", {}, "||", "ZenqaCallback onError: "},
        {region, "onSuccess", {5}, "|;|", "ZenqaCallback ZenqaSdkGetAppShopRegionCodeCallback: "},
        {region, "onError", {}, "|;|", "ZenqaCallback ZenqaSdkGetAppShopRegionCodeCallback Error: "},
        {image, "onResult", {null}, "||", "ZenqaCallback onResult: "},
    };
    for (auto& c : cases) {
        SCOPED_TRACE(c.proxy->interface + "." + c.method);
        Report(c.proxy, c.method, c.values);
        std::string heard = Heard();
        for (auto* end : {"|", "|", ""}) heard += NextFrame() + end;
        EXPECT_EQ(heard, c.heard);
        if (c.error) EXPECT_THAT(TakeLog(), HasSubstr(std::string("error ") + c.error));
        else EXPECT_THAT(TakeLog(), Not(ContainsRegex("(^|\n)error |Failed to invoke")));
    }
}

TEST_F(Phone, AFailingCallbackStopsNoOther) {
    Connect();
    Report(ProxyOf("sdk:Login(function() error 'mine' end, 'way')", "way"), "onError", {1, "a"});
    Report(ProxyOf("sdk:getLatestSession(function() error 'mine' end)", "getLatestSession"), "success", {"a"});
    // Both are asked for after the two failing reports, so the lone ; shows that the drain carried
    // on past the failures and the nil.
    Run("CS.Zenqa.ZenqaHelper.RunOnGameThread(nil) CS.Zenqa.ZenqaHelper.RunOnGameThread(hear)");
    EXPECT_EQ(NextFrame(), ";");
    EXPECT_THAT(TakeLog(), AllOf(HasSubstr("warning Failed to invoke callback: "), HasSubstr("error ZenqaCallback getLatestSession: ")));
    EXPECT_THAT(Calls(), StartsWith("trackEvent('last_session_valid','{\"message\":"));
}

struct PhoneThreads : Phone {};

// Java keeps its proxy and never answers, or only after the end.
TEST_F(PhoneThreads, CallbacksEndOnTheMainThreadAndLateReportsAreDropped) {
    Connect();
    int ended = 0;
    auto watched = [&] {
        // A shared_ptr made from nullptr with a deleter still runs that deleter. So ended grows
        // when the last copy of the callback dies, and only if that happens on the main thread.
        lua.globals().Set("watched",
                          Callback<void(bool, int, std::optional<std::string>, std::optional<std::string>)>(
                              [end = std::shared_ptr<void>(nullptr, [&](void*) { ended += OnMainThread(); })](auto...) { FAIL(); }));
        auto proxy = ProxyOf("sdk:UserBind(1, watched) watched = nil", "userBind");
        lua.Collect();
        return proxy;
    };
    // The proxy is dropped on a foreign thread, but its Lua callback must be released on the main
    // one, at the latest in the Frame below.
    std::thread([proxy = watched()]() mutable { proxy = nullptr; }).join();
    Frame();
    EXPECT_EQ(ended, 1);

    // Declared before java, so that thread is stopped and joined before the proxy goes away.
    const auto late = watched();
    std::jthread java([&](std::stop_token stop) {
        while (!stop.stop_requested()) {
            late->Invoke("hasBound", {});
            std::this_thread::yield();
        }
    });
    Stop();
    EXPECT_EQ(ended, 2);
    Start({.headless = true, .frameSeconds = 0.02});
    AddAssetSource(package);
    Connect();
    Report(late, "hasBound");
    // At 0.02 seconds a frame this is about five frames in which a late report that got through
    // would hit FAIL.
    RunFor(0.1);
}

TEST_F(PhoneThreads, EveryResultComesOnceAndInTime) {
    constexpr int threads = 8, each = 150;
    Connect();
    struct Result {
        int drains = 0, earliest = 0, latest = 0;  // how many it needs; the frames that had begun before and after its report
        List<int> came;
    };
    // Thread t writes only the ids from t * 150 to t * 150 + 149, so no entry has two writers;
    // came is filled on the main thread.
    std::vector<Result> results(threads * each);
    std::atomic<int> frame = 0, finished = 0;
    lua.globals().Set("came", Callback<void(int)>([&](int id) {
                          EXPECT_TRUE(OnMainThread());
                          results[id].came.Add(frame);
                      }));
    // The id travels where each answer has room for it: as the session's code, the region's text
    // or the login's user id.
    const char* askAgain = R"lua(sdk:getLatestSession(function(_, id) came(id) end) sdk:GetAppShopRegionCode(function(id) came(id) end)
                                 sdk:Login(function(_, _, _, id) came(id) end, "guestLogin"))lua";
    const auto session = ProxyOf("sdk:getLatestSession(nil)", "getLatestSession");
    const auto region = ProxyOf("sdk:GetAppShopRegionCode(nil)", "GetAppShopRegionCode");
    const auto login = ProxyOf(askAgain, "guestLogin");
    std::vector<Proxy> bindings;
    for (size_t id = 0; id < results.size(); ++id)
        bindings.push_back(ProxyOf(Format("sdk:UserBind(1, function() came({}) end)", id), "userBind"));

    std::vector<std::jthread> java;
    for (int t = 0; t < threads; ++t)
        java.emplace_back([&, t] {
            std::mt19937 random(t);
            for (int id = t * each; id < (t + 1) * each; ++id) {
                std::this_thread::sleep_for(std::chrono::microseconds(random() % 500));
                auto& result = results[id];
                const int kind = random() % 5;
                result.drains = kind < 3 ? 1 : 2;
                result.earliest = frame;
                if (kind == 0) login->Invoke("onLogin", {User("token", id)});
                if (kind == 1) session->Invoke("failure", {id, "none"});
                if (kind == 2) bindings[id]->Invoke("hasBound", {});
                if (kind == 3) bindings[id]->Invoke("onSuccess", {JavaValue()});
                if (kind == 4) region->Invoke("onSuccess", {std::to_string(id)});
                result.latest = frame;
                // The proxy is let go while its report may still be waiting; the result must come
                // all the same.
                bindings[id] = nullptr;
            }
            ++finished;
        });
    // Four frames follow once all threads have finished, more than the two drains a result can
    // need.
    for (int after = 0; after < 4; after += finished == threads) {
        ++frame;
        Frame();
        Run(askAgain);
    }
    java.clear();
    // With drains 2 and frame 10 before and after the report, either frame 10 still picks it up
    // and it arrives in 11, or frame 11 does and it arrives in 12. The bounds give 10 + 2 - 1 and
    // 10 + 2.
    for (auto& r : results)  // the frame that runs during a report may or may not have drained yet
        EXPECT_THAT(r.came, ElementsAre(AllOf(Ge(r.earliest + r.drains - 1), Le(r.latest + r.drains))));
}
