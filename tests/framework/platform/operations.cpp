// What each operation sends to Java, and what is left of it when Java throws.
#include "tests/framework/platform/phone.h"

namespace {

// Holds a table of script calls with the Java call each should cause and what should remain when
// that call throws, and runs it twice. The first pass lets Java succeed and records which class
// and method every row reached; the second makes exactly that method throw and compares the
// script's result, the log and the analytics events. The remaining tests cover what the table
// cannot: answers that are null or of the wrong type, requests that must stop before Java, and a
// script that replaces TrackEvent. The operations need a connected bridge, and the Firebase,
// Facebook and Tiktok ones also need their Init first.
struct Row {
    // Handed to Ask, so it has to be a list of Lua expressions. A comparison such as
    // GetCurrentUser() == '' tells an empty string from nothing in the result.
    const char* script;
    // Compared with the end of the full class path and call, so the package can be left out. A
    // suffix such as :I, :J or :D names the Java type of a number: 8589934592:J is a long, 2:D a
    // double.
    const char* sent;             // the class's last name, and the call
    // The test adds the closing ;, so the default stands for a script that returns nothing. What
    // hear receives comes first: for ImageSave, false; is the callback's value, and the script's
    // own empty result follows it. With nil,6 the first value is SetRegion's missing result, and
    // the 6 shows that the region is kept although Java threw.
    const char* neutral = "";     // the script's result after a failure; "raises": it gets the error
    // May run over two lines, as for LevelUp, where a warning with the arguments has to stand
    // directly before the error. A row marked with an event must leave the log empty, since its
    // failure goes to analytics instead.
    const char* told = "error ";  // how the failure's line begins, or else "event " and an analytics event's name
};

// clang-format off
const Row rows[] = {
    {"sdk:SetDebug(true)", "Wrapper.setLogcat(true)"},
    {"sdk:CallSDKInit()", "Wrapper.init(Activity)"},
    {"sdk:CallSDKonPauseonResume('onPause')", "Wrapper.onPause()"},
    {"sdk:RunOnUIThread(hear)", "Activity.runOnUiThread(Runnable)"},
    {"sdk:RegisterAndroidDeepLink()", "Activity.RegisterDeepLink(DeepLinkCallback)"},
    {"sdk:RegisterAndroidCommonCallback()", "Activity.RegisterCommonCallback(CommonCallback)", "raises"},
    {"sdk:PluginInstCallStatic('any', {1, 'a', 0.5})", "Wrapper.any(1:I,'a',0.5:D)", "", "event PluginInstCallStatic"},
    {"sdk:PluginLogInstCallStatic('any', {})", "Logger.any()", "", "event PluginLogInstCallStatic"},
    {"sdk:CallStatic(wrapper, 'any', {'Z', 'B', 'C', 'S', 'I', 'J', 'F', 'D', ''}, {'True', 200, 'A', 2.5, '7', 8, 1, '2', 'x', 3})",
     "Wrapper.any(true,-56:B,65:C,2:S,7:I,8:J,1:F,2:D,'x',3:I)", "", "error any exception:it"},
    {"sdk:PluginInstCallStatic('any', nil)", "Wrapper.any()", "", "event PluginInstCallStatic"},

    {"sdk:Login(hear, 'guestLogin')", "Wrapper.guestLogin(IZenqaSdkLoginCallback)", "", "event PluginInstCallStatic"},
    {"sdk:AWLogin(hear)", "Wrapper.awLogin(IZenqaSdkLoginCallback)", "", "event PluginInstCallStatic"},
    {"sdk:ThirdLogin(hear)", "Wrapper.thridLogin(IZenqaSdkLoginCallback)", "", "event PluginInstCallStatic"},
    {"sdk:ChannelSwitchAccount(hear)", "Wrapper.channelSwitchAccount(IZenqaSdkLoginCallback)", "", "event PluginInstCallStatic"},
    {"sdk:ChannelInitCallback(hear)", "Wrapper.initSDKCallback(IZenqaSdkLoginCallback)", "", "error ChannelInitCallback error: it"},
    {"sdk:getLatestSession(hear)", "Wrapper.getLatestSession(IZenqaSessionCallback)", "", "event getLatestSession"},
    {"sdk:GetCurrentUser() == ''", "Wrapper.currentUserOpenInfo()", "true", "warning currentUser:it"},
    {"sdk:Logout()", "Wrapper.logout()"},
    {"sdk:LogoutAccountAction()", "Wrapper.logoutAccountAction()", "", "error logoutAccountAction error: it"},
    {"sdk:ClearPlatformAccountCache()", "Wrapper.clearCache()"},
    {"sdk:UserBind(3, hear)", "Wrapper.userBind(2:I,IZenqaBindingCallback)"},
    {"sdk:UserBindingCallback(hear)", "Wrapper.userBindingCallback(IZenqaBindingCallback)"},
    {"sdk:Visitor()", "Wrapper.visitor()", "false"},
    {"sdk:GetThirdUserInfo() == ''", "Wrapper.getThirdUserInfo()", "true", "error GetThirdUserInfo: it"},
    {"sdk:SetIsChannel(true)", "Wrapper.isChannel(true)", "", "error isChannel: it"},

    {"sdk:StartEvent('a', nil)", "Wrapper.startEvent('a',null)", "", "warning startEvent: a msg is null\nerror StartEvent"},
    {"sdk:UserEvent(1, 2, 'a', 3, 'b', 'c', 'd')", "Wrapper.userEvent(1:I,2:I,'a',3:I,'b','c','d')"},
    {"sdk:RoleCreate(1, 2, 'a', 3, 'b')", "Wrapper.roleCreate(1:I,2:I,'a',3:I,'b')"},
    {"sdk:RoleLogin(1, 2, 'a', 3, 'b')", "Wrapper.roleLogin(1:I,2:I,'a',3:I,'b')"},
    {"sdk:ReportGameLogin('1', 'a', 2)", "Wrapper.reportGameLogin('1','a',2:I)"},
    {"sdk:ReportOldRoleOnlineTime()", "Wrapper.reportOldRoleOnlineTime()"},
    {"sdk:LevelUp(1, 2, 'a', 3, 'b')", "Wrapper.levelUp(1:I,2:I,'a',3:I,'b')", "", "warning LevelUp: 1  2  a  3  b\nerror "},
    {"sdk:InitThinkingDate('a', 'b')", "Wrapper.initThinkingDate('a','b')"},
    {"sdk:TrackCreateRole(1, 'a', 2^33 + 1, 'b', 3, 4, 5, 6, 'c')", "Wrapper.trackCreateRole(1:I,'a',8589934593:D,'b',3:I,4:I,5:I,6:I,'c','')"},
    {"sdk:TrackCreateRoleWithUniqueId(1, 'a', 2, 'b', 3, 4, 5, 6, 'c', 'd')", "Wrapper.trackCreateRole(1:I,'a',2:D,'b',3:I,4:I,5:I,6:I,'c','d')"},
    {"sdk:StartTrack(1, 2, 'a', 3, 4, 5)", "Wrapper.startTrack(1:I,2:D,'a',3:I,4:I,5:I,'')", "", "warning startTrack: 2 a 3 4 5 1\nerror "},
    {"sdk:StartTrackWithUniqueId(1, 2, 'a', 3, 4, 5, 'b')", "Wrapper.startTrack(1:I,2:D,'a',3:I,4:I,5:I,'b')"},
    {"sdk:EndTrack()", "Wrapper.endTrack()"},
    {"sdk:EndTrackWithoutEvent()", "Wrapper.endTrackWithoutEvent()"},
    {"sdk:TrackUpdateName('a')", "Wrapper.trackUpdateName('a')"},
    {"sdk:TrackLevelUp(1)", "Wrapper.trackLevelUp(1:I)"},
    {"sdk:TrackVipLevelUp(1)", "Wrapper.trackVipLevelUp(1:I)"},
    {"sdk:TrackEvent('a', '{}')", "Wrapper.trackEvent('a','{}')"},
    {"sdk:UserSetOnce('a')", "Wrapper.userSetOnce('a')"},
    {"sdk:UserSetOnceSingle('a', 'b')", "Wrapper.userSetOnce('a','b')"},
    {"sdk:SetSuperProperties('a')", "Wrapper.setSuperProperties('a')"},
    {"sdk:UserSet('a')", "Wrapper.userSet('a')"},
    {"sdk:UserSetSingle('a', 'b')", "Wrapper.userSet('a','b')"},
    {"sdk:UserAdd('a')", "Wrapper.userAdd('a')"},
    {"sdk:UserAddSingle('a', 2^33)", "Wrapper.userAdd('a',8589934592:J)"},
    {"sdk:ChannelSDKReport('a', 'b')", "Activity.channelSDKReport('a','b')", "", "error ChannelSDKReport error: it"},
    {"sdk:ChannelFirebaseReport('a', 'b')", "Activity.channelFirebaseReport('a','b')"},
    {"sdk:ChannelAppsflyerReport('a', 'b')", "Activity.channelAppsflyerReport('a','b')"},

    {"sdk:ShareFacebook('a')", "Wrapper.facebookShareUrL('a',IZenqaShareCallback)"},
    {"sdk:ShareFacebookImage('a')", "Wrapper.ShareFacebookImage('a',IZenqaShareCallback)"},
    {"sdk:FBShareWithURLAndQuote('a', 'b')", "Wrapper.facebookShareUrL('a','b',IZenqaShareCallback)"},
    {"sdk:ShareMessenger('a')", "Wrapper.ShareMessenger('a',IZenqaShareCallback)"},
    {"sdk:ShareMessengerImage('a')", "Wrapper.ShareMessengerImage('a',IZenqaShareCallback)"},
    {"sdk:MessengerShareWithURLAndQuote('a', 'b')", "Wrapper.messengerShareUrL('a','b',IZenqaShareCallback)"},
    {"sdk:OpenUrl('a')", "Wrapper.openUrl('a')", "", "error OpenUrl"},
    {"sdk:OpenWeb('a')", "Wrapper.openUrl('a')", "", "error OpenWeb"},
    {"sdk:OpenH5Url('a')", "Wrapper.openH5Url('a')", "", "error openH5Url exception:it"},
    {"sdk:OpenH5Url_IsFullScreen('a', true)", "Wrapper.openH5Url('a',false)", "", "error OpenH5Url_IsFullScreen exception:it"},
    {"sdk:OpenUrlLoading('a', true, false)", "Wrapper.openUrlAddLoading('a',true,false)"},
    {"sdk:OpenWebLoading('a', false, true)", "Wrapper.openUrlAddLoading('a',false,true)"},
    {"sdk:ShowPrivacyPolicy(1)", "Wrapper.showPrivacyPolicyView(1:I)", "raises"},
    {"sdk:ImageSave('a\\0c', 1, hear)", "ScreenShotUtil.imageSave(Activity,3 bytes,ScreenShotUtil$InnerCallback)", "false;"},

    {"sdk:AIHelpInit('a', 'b', 'c', hear, hear)",
     "Wrapper.aiHelpInit(Activity,'a','b','c',IZenqaSDKCallback,IZenqaSDKAIHelpOnMessageCountArrivedCallback)", "false"},
    {"sdk:AIHelpUnReadMsgListen('a')", "Wrapper.aiHelpInitializedCallback('a')"},
    {"sdk:AIHelpShowConversation(1, 'a', 'b', true)", "Wrapper.aiHelpShowConversation(1:I,'a','b',true)"},
    {"sdk:AIHelpConversation(1)", "Wrapper.aiHelpShowConversation(1:I)"},
    {"sdk:AIHelpShowWithApiConfig('a', 'b')", "Wrapper.aiHelpShowWithApiConfig('a','b')"},
    {"sdk:AIHelpUpdateUserInfo('a')", "Wrapper.aiHelpUpdateUserInfo('a')"},
    {"sdk:AIHelpUserInfo('a', 1, 'b', 2, 3, 'c', 'd', 'e', 'f')", "Wrapper.aiHelpUserInfo('a',1:I,'b',2:I,3:I,'c','d','e','f')"},
    {"sdk:AIHelpCreateRole('a', 1, 'b', 2, 'c', 'd', 'e', 'f')", "Wrapper.aiHelpCreateRole('a',1:I,'b',2:I,'c','d','e','f')"},
    {"sdk:AIHelpLogin('a', 1, 'b', 2, 3, 'c', 'd', 'e')", "Wrapper.aiHelpLogin('a',1:I,'b',2:I,3:I,'c','d','e')"},
    {"sdk:AIHelpHelpEnableDebug(true)", "Wrapper.aiHelpEnableDebug(true)"},
    {"sdk:AIHelpUpdateLanguage('a')", "Wrapper.aiHelpUpdateLanguage('a')"},

    {"sdk:GetUUID()", "Wrapper.uuid()", "nil"},
    {"sdk:GetImeiMD5()", "Wrapper.imeiMD5()", "nil"},
    {"sdk:GetRadid()", "Wrapper.radid()", "nil"},
    {"sdk:GetRsid()", "Wrapper.rsid()", "nil"},
    {"sdk:GetPackageName() == ''", "Activity.getPackageName()", "true", "error GetPackageName error: it"},
    {"sdk:GetAppDisplayName() == ''", "Wrapper.GetAppName()", "true", "error GetAppDisplayName error: it"},
    {"sdk:CheckDevicePermission('a')", "Activity.checkDevicePermission('a')", "false"},
    {"sdk:GetExtParams(hear)", "Wrapper.getSPStr('extKeys')", "not support;", "warning ZenqaSDK_Android_overseas GetExtParams Exception : it"},
    {"sdk:SetRegion(6), sdk:GetLocalRegionID()", "Wrapper.setRegion(6:I)", "nil,6"},
    {"sdk:GetLocalRegionID()", "Activity.getSaveRegionID()", "0", "error GetLocalRegionID: it"},
    {"sdk:SaveLocalRegionID(5)", "Activity.saveLocalRegionID(5:I)", "", "error saveLocalRegionID: it"},
    {"sdk:GetAppShopRegionCode(hear)", "Wrapper.GetAppShopRegionCode(IZenqaGetAppShopRegionCodeCallback)"},
    {"sdk:ShowUMPWindow()", "Wrapper.showPrivacyOptionsForm()"},
    {"sdk:ResetUMP()", "Wrapper.resetUmp()"},
    {"sdk:IsUMPOptionsRequired()", "Wrapper.isPrivacySettingsButtonEnabled()", "false"},
    {"sdk:SetSamsungDeviceHZ()", "Activity.setSamsungDeviceHZ()"},
    {"sdk:SetDeviceHZ(90)", "Activity.setDeviceHZ(90:I)"},
    {"sdk:SetSpecialDeviceHZ(2)", "Activity.setSpecialDeviceHZ(2:I)"},

    {"notch.GetScreenHeight()", "Activity.getScreenHeight()", "0"},
    {"notch.GetScreenWidth()", "Activity.getScreenWidth()", "0"},
    {"notch.GetDisplayHeight()", "Activity.getDisplayHeight()", "0"},
    {"notch.GetDisplayWidth()", "Activity.getDisplayWidth()", "0"},
    {"notch.GetStatusbarHeight()", "Activity.getStatusbarHeight()", "0"},
    {"notch.GetKeyboardHeight()", "Activity.GetKeyboardHeight()", "0"},
    {"notch.GetWindowVisibleBottom()", "Activity.GetWindowVisibleBottom()", "0"},
    {"CS.walle.WalleChannelReader.getChannel() == ''", "Activity.getApplicationContext()", "true", "warning "},

    {"push.LogEvent('a', 'b')", "FirebaseProxy.LogEvent('a','b')"},
    {"push.GetToken()", "FirebaseProxy.GetToken()"},
    {"social.OpenEventLog()", "Activity.OpenFbEventLog()"},
    {"social.LogCustomEvent('a', 'b')", "Logger.logCustomEvent('a','b')"},
    {"social.logCustomEventWithRechargeValue('a', 'USD', 1.5)", "Logger.logCustomEvent('a','fb_currency:USD,_valueToSum:1.5')"},
    {"social.LogAchieveLevelEvent('a')", "Logger.logAchieveLevelEvent('a')"},
    {"social.LogCompleteRegistrationEvent('a')", "Logger.logCompleteRegistrationEvent('a')"},
    {"social.LogCompleteTutorialEvent('a', 'b', true)", "Logger.logCompleteTutorialEvent('a','b',true)"},
    {"social.LogUnlockAchievementEvent('a')", "Logger.logUnlockAchievementEvent('a')"},
    {"video.TrackCustomEvent('a', 'b')", "TiktokProxy.trackCustomEvent('a','b')"},
    {"video.TrackAchieveLevelEvent('a')", "TiktokProxy.trackAchieveLevelEvent('a')"},
    {"video.TrackCheckoutEvent('a')", "TiktokProxy.trackCheckoutEvent('a')"},
    {"video.TrackCompleteTutorialEvent('a')", "TiktokProxy.trackCompleteTutorialEvent('a')"},
    {"video.TrackLoginEvent('a')", "TiktokProxy.trackLoginEvent('a')"},
    {"video.TrackPurchase('a')", "TiktokProxy.trackPurchase('a')"},
};
// clang-format on

}

TEST_F(Phone, EachOperationReachesJavaAndBearsItsFailure) {
    Connect();
    // The CallStatic rows name the class by this global, so it has to exist before the first row
    // runs.
    lua.globals().Set("wrapper", wrapper);
    // The first line of calls comes before any Init and must send nothing. That is why InitSdk()
    // is the only call found afterwards, although four operations were tried.
    Run(R"lua(
        push, social, video, notch = CS.com.firebase.sdk.Firebase, CS.com.zenqa.sdk.Facebook, CS.com.zenqa.sdk.Tiktok, CS.com.notch.NotchHelper
        push.LogEvent("too", "early") social.OpenEventLog() social.LogCustomEvent("too", "early") video.TrackPurchase("too early")
        push.Init() social.Init() video.Init() notch.Init())lua");
    EXPECT_EQ(Calls(), "InitSdk()");

    // Keeps one call for each row in the table's order, since the second pass finds a row's call
    // by counting along.
    List<Java::Call> sent;
    for (auto& row : rows) {
        Ask(row.script);
        const auto calls = Java::Calls();
        // Ends the test when a row sent nothing: there would be no first call to read, and the
        // calls after it would be paired with the wrong rows.
        ASSERT_FALSE(calls.empty()) << row.script;
        // Only the first call counts. GetExtParams and others may ask Java for more, but the
        // failure is later planted in this one.
        sent.Add(calls[0]);
        EXPECT_THAT(calls[0].path + "." + Spelled(calls[0]), EndsWith(row.sent));
        // Warnings are let through here, because some operations announce their arguments with
        // one; only an error line fails the row.
        EXPECT_THAT(TakeLog(), Not(HasSubstr("error "))) << row.script;
    }
    // A second loop is needed because nothing here takes a Throws back. OpenUrl and OpenWeb both
    // reach Wrapper.openUrl, so in a single loop the failure planted for the first would spoil the
    // normal run of the second.
    for (int i = 0; auto& row : rows) {
        SCOPED_TRACE(row.script);
        const auto call = sent[i++];
        // Uses the recorded path because the row holds only the end of it. The TrackEvent row
        // makes trackEvent itself throw from its turn on, so rows that expect an event have to
        // stand above it in the table.
        Throws(call.path, call.method);
        if (row.neutral == std::string("raises")) {
            // For these rows the Java exception travels on into the script.
            // RegisterAndroidCommonCallback is one of them, which fits the start of the bridge
            // being given up when that registration throws.
            EXPECT_THROW(Ask(row.script), LuaError);
            continue;
        }
        EXPECT_EQ(Ask(row.script), row.neutral + std::string(";"));
        const std::string told = row.told, calls = Calls(), log = TakeLog();
        // The event's name is what follows the six characters of the prefix: "event
        // getLatestSession" expects trackEvent('getLatestSession', ...). It has to be the last
        // call, after the one that threw.
        if (told.starts_with("event ")) {
            // The exception's text is it "broke"; its quotes must arrive escaped, or the event's
            // JSON would be broken by any message that contains one.
            EXPECT_THAT(calls, EndsWith("trackEvent('" + told.substr(6) + R"(','{"message":"it \"broke\""}'))"));
            EXPECT_EQ(log, "");
        } else {
            // The line must carry the exception's own text besides the operation's prefix, so that
            // the log tells what went wrong and not only where.
            EXPECT_THAT(log, AllOf(HasSubstr(told), HasSubstr("it \"broke\"")));
        }
    }
}

TEST_F(Phone, NullAndWrongTypesGiveNeutralValues) {
    Connect();
    // The number is a Java long, which fits none of the four: it must not turn into a text, into
    // true or into the int of the region. An empty string is a proper answer for the UUID and
    // stays empty instead of becoming nil, while the flag and the region still fall back to false
    // and 0.
    const std::pair<JavaValue, const char*> cases[] = {{{}, "nil,false,0,;"}, {int64_t(1), "nil,false,0,;"}, {"", ",false,0,;"}};
    for (auto& [answer, result] : cases) {
        for (auto* method : {"uuid", "visitor", "currentUserOpenInfo"}) Java::Describe(wrapper, method, answer);
        // The saved region is asked of the activity, not of the wrapper, so it is described apart
        // from the other three.
        Java::Describe(activity, "getSaveRegionID", answer);
        EXPECT_EQ(Ask("sdk:GetUUID(), sdk:Visitor(), sdk:GetLocalRegionID(), sdk:GetCurrentUser()"), result);
    }
}

TEST_F(Phone, WhatIsNotServedOrCannotBeConvertedNeverReachesJava) {
    Connect();
    lua.globals().Set("wrapper", wrapper);
    // The conversions fail at their limits. For B the table above accepts 200 and sends it as -56,
    // which is 200 - 256, but 256 no longer fits a byte; 1e300 is beyond a long, and 'seven' is no
    // number. Two types with one value are refused, whereas the table passes one value more than
    // it has types and lets the last choose its own type.
    const std::pair<const char*, const char*> cases[] = {
        {"sdk:OneKeyLogin('a', 'b', hear)", "warning overseas 不支持 OneKeyLogin\n"},
        {"sdk:IdAuth('a', 'b', hear)", "warning overseas 不支持 IdAuth\n"},
        {"sdk:IdAuth(true, hear)", "warning nothing to do\n"},
        {"sdk:TrackSelectServer(1, 'a')", "warning overseas 不支持\n"},
        {"assert(sdk:GetPluginClassInstance(wrapper) and not sdk:GetPluginClassInstance(nil))", "error pachagePath 不能为空\n"},
        {"sdk:CallStatic('', 'f', {}, {})", "error CallStatic classPath is null, name:\n"},
        {"sdk:CallStatic('no.Such', 'f', {}, {})", "error CallStatic javaClass is null, name:no.Such\n"},
        {"sdk:CallStatic(wrapper, 'f', {'B'}, {256})", "error f exception:"},
        {"sdk:CallStatic(wrapper, 'f', {'J'}, {1e300})", "error f exception:"},
        {"sdk:CallStatic(wrapper, 'f', {'D'}, {'seven'})", "error f exception:"},
        {"sdk:CallStatic(wrapper, 'f', {'I', 'I'}, {1})", "error f exception:"},
    };
    for (auto& [script, line] : cases) {
        Run(script);
        EXPECT_THAT(TakeLog(), HasSubstr(line)) << script;
        // Neither a call to Java nor a callback in the next frame: a refused request with hear as
        // its callback gets no answer there, so the log line is its only trace.
        EXPECT_EQ(Calls() + NextFrame(), "") << script;
    }
}

TEST_F(Phone, AReplacedTrackEventGetsAllArgumentsWithoutAMapToo) {
    // The first call runs with nothing replaced. Then only the Manager's function is replaced, yet
    // all three classes are called, which shows that the other two go through it. It is put back
    // before Behaviour gets its own replacement, so that the last event can come from nowhere
    // else. The guard in heard keeps a missing map from raising an error.
    Run(R"lua(
        local Manager, Behaviour = CS.Dravo.Base.AssetBundleManager, CS.GameLuaBehaviour_3
        local function heard(ev, dic, jsonModule) hear(ev, dic and dic.a, jsonModule) end
        Behaviour.TrackEvent("plain", nil, 0)
        native.replace(Manager, "TrackEvent", heard)
        for _, class in ipairs{Manager, Behaviour, CS.Dravo.GameUpdate.AssetsUpdator} do class.TrackEvent("e", nil, 1) class.TrackEvent("e", {a = 2}, 0) end
        native.replace(Manager, "TrackEvent", nil) native.replace(Behaviour, "TrackEvent", heard)
        Behaviour.TrackEvent("own", nil, 1))lua");
    // Each class gives the same pair: e,nil,1 without a map and e,2,0 with one. The nil keeps its
    // place between the others, so the third argument does not slip forward when the map is
    // missing.
    EXPECT_EQ(Heard(), "e,nil,1;e,2,0;e,nil,1;e,2,0;e,nil,1;e,2,0;own,nil,1;");
    // Just the one event sent before any replacement reaches the built-in function, with its
    // missing map written as null directly after the name. The replaced calls leave no line, so a
    // replacement runs instead of the original and not in addition to it.
    EXPECT_EQ(TakeLog(), "warning ABTrackEvent:plainnull\n");
}
