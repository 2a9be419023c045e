#pragma once
#include "engine/data/json.h"
#include "engine/data/text.h"
#include "framework/platform/sdk/Proxies.h"

namespace Zenqa {

// The bridge to the maker's Java SDK. Operations run on the main thread, and so do their callbacks. Unless it says otherwise, an
// operation whose Java call fails logs that and answers none, false or 0.
class ZenqaSDK_Android final : public IZenqaSDK {
    using T = const Text&;

public:
    static std::shared_ptr<ZenqaSDK_Android> Current();  // what the facade hands out, if that is the bridge

    bool isSupportTwitter = true;
    bool isMajia = false;  // the app's channel is a distribution channel
    std::map<std::string, Text> userContextData;
    std::string userIDStr() const { return waiting->now().userIDStr; }

    // ---- start, the activity, calls by name ----------------------------------------------------------------------------------------

    void ReadConstants();  // both throw
    bool Init();
    void SetDebug(bool on);
    void CallSDKInit() { Call(__func__, "init", CurrrentActivity()); }
    void CallSDKonPauseonResume(const std::string& onPauseonResume) { Call(__func__, onPauseonResume); }

    JavaObject CurrrentActivity() const { return activity ? activity : activity = Java::Activity(); }
    void RunOnUIThread(JavaObject runnable) { CallActivity(__func__, "runOnUiThread", runnable); }
    void RunOnUIThread(Callback<void()> script) { CallActivity(__func__, "runOnUiThread", Runnable(waiting, script)); }
    void RegisterAndroidDeepLink() { CallActivity(__func__, "RegisterDeepLink", deepLinkProxy); }
    void RegisterAndroidCommonCallback() { CurrrentActivity().Call("RegisterCommonCallback", commonProxy); }  // throws
    void RegisterOnUserActivity(Callback<void()> callback) { onUserActivity = callback; }
    void RegisterOnConfigurationChanged(Callback<void()> callback) { onConfigurationChanged = callback; }
    void OnUserActivity(const std::string& msg);
    void OnConfigurationChanged() { onConfigurationChanged.Try(); }

    // A failure of these two is an analytics event, not a line in the log.
    void PluginInstCallStatic(const std::string& methodName, const List<Value>& args);
    void PluginLogInstCallStatic(const std::string& methodName, const List<Value>& args);
    std::shared_ptr<JavaClass> GetPluginClassInstance(const std::string& packagePath);
    // `argTypes` has Java's letter for each primitive: Z B C S I J F D; an empty one leaves its argument as it is.
    void CallStatic(const std::string& classPath, const std::string& methodName, const List<std::string>& argTypes, const List<Value>& arg);

    // ---- login and binding ---------------------------------------------------------------------------------------------------------

    void Login(LoginAction callback, const std::string& ways);  // `ways` names the SDK's entry point
    void AWLogin(LoginAction callback) { Login(callback, "awLogin"); }
    void ThirdLogin(LoginAction callback) { Login(callback, "thridLogin"); }
    void ChannelSwitchAccount(LoginAction callback) { Login(callback, "channelSwitchAccount"); }
    void ChannelInitCallback(Callback<void(Text)> _switchCallback);
    void getLatestSession(Callback<void(bool, int, Text)> callback);
    std::string GetCurrentUser();
    void Logout() { Call(__func__, "logout"); }
    void LogoutAccountAction() { Call("logoutAccountAction error", "logoutAccountAction"); }
    void ClearPlatformAccountCache() { Call(__func__, "clearCache"); }
    void UserBind(int platform, BindAction callback);
    void UserBindingCallback(BindAction callback);
    bool Visitor() { return Ask(__func__, false, "visitor"); }
    Text GetThirdUserInfo() { return Ask<Text>(__func__, "", "getThirdUserInfo"); }
    void SetIsChannel(bool value) { Call("isChannel", "isChannel", value); }

    // ---- analytics: `properties` are JSON texts, which pass unread -----------------------------------------------------------------

    void StartEvent(T action, T msg) override;
    void UserEvent(int serverId, int roleId, T roleName, int roleLevel, T user, T action, T msg);
    void RoleCreate(int serverId, int roleId, T roleName, int level, T user);
    void RoleLogin(int serverId, int roleId, T roleName, int level, T user);
    void ReportGameLogin(T roleId, T roleName, int roleLevel);
    void ReportOldRoleOnlineTime() { Call(__func__, "reportOldRoleOnlineTime"); }
    void LevelUp(int serverId, int roleId, T roleName, int roleLevel, T user);
    void InitThinkingDate(T appId, T server) { Tell("initThinkingDate: {0} {1}", __func__, "initThinkingDate", appId, server); }
    void TrackCreateRole(int serverId, T serverName, double roleId, T roleName, int level, int vipLevel, int num, int gameUserId, T user);
    void TrackCreateRoleWithUniqueId(int serverId, T serverName, double roleId, T roleName, int level, int vipLevel, int num,
                                     int gameUserId, T user, T uniqueId);
    void StartTrack(int gameUserId, double roleId, T roleName, int level, int vipLevel, int serverID);
    void StartTrackWithUniqueId(int gameUserId, double roleId, T roleName, int level, int vipLevel, int serverID, T uniqueId);
    void EndTrack() { Tell("endTrack", __func__, "endTrack"); }
    void EndTrackWithoutEvent() { Tell("endTrackWithoutEvent", __func__, "endTrackWithoutEvent"); }
    void TrackUpdateName(T newName) { Tell("trackUpdateName: {0}", __func__, "trackUpdateName", newName); }
    void TrackLevelUp(int level) { Tell("trackLevelUp: {0}", __func__, "trackLevelUp", level); }
    void TrackVipLevelUp(int vipLevel) { Tell("trackVipLevelUp: {0}", __func__, "trackVipLevelUp", vipLevel); }
    void TrackEvent(T eventName, T properties) override { Call(__func__, "trackEvent", eventName, properties); }
    void UserSetOnce(T properties) { Tell("UserSetOnce: {0}", __func__, "userSetOnce", properties); }
    void UserSetOnceSingle(T name, T value) { Tell("UserSetOnceSingle: {0} {1}", __func__, "userSetOnce", name, value); }
    void SetSuperProperties(T properties) override { Tell("setSuperProperties: {0}", __func__, "setSuperProperties", properties); }
    void UserSet(T properties) { Tell("userSet: {0}", __func__, "userSet", properties); }
    void UserSetSingle(T name, T value) { Tell("userSet: {0} {1}", __func__, "userSet", name, value); }
    void UserAdd(T properties) { Tell("userAdd: {0}", __func__, "userAdd", properties); }
    void UserAddSingle(T name, int64_t value) { Tell("userAdd: {0} {1}", __func__, "userAdd", name, value); }
    void SetContext(const std::string& key, T value) { userContextData[key] = value; }
    void ChannelSDKReport(T event, T properties) { CallActivity("ChannelSDKReport error", "channelSDKReport", event, properties); }
    void ChannelFirebaseReport(T event, T properties) {
        CallActivity("ChannelFirebaseReport error", "channelFirebaseReport", event, properties);
    }
    void ChannelAppsflyerReport(T event, T properties) {
        CallActivity("ChannelAppsflyerReport error", "channelAppsflyerReport", event, properties);
    }

    // ---- sharing, web pages, images ------------------------------------------------------------------------------------------------

    void ShareFacebook(T url) { Tell("ShareFacebook: {0}", __func__, "facebookShareUrL", url, shareProxy); }
    void ShareFacebookImage(T filePath) { Tell("ShareFacebookImage: {0}", __func__, "ShareFacebookImage", filePath, shareProxy); }
    void FBShareWithURLAndQuote(T url, T quote);
    void ShareMessenger(T url) { Tell("ShareMessenger: {0}", __func__, "ShareMessenger", url, shareProxy); }
    void ShareMessengerImage(T filePath) { Tell("ShareMessengerImage: {0}", __func__, "ShareMessengerImage", filePath, shareProxy); }
    void MessengerShareWithURLAndQuote(T url, T quote);

    void OpenUrl(T url) { Call(__func__, "openUrl", url); }
    void OpenWeb(T url) { Call(__func__, "openUrl", url); }
    void OpenH5Url(T url);
    void OpenH5Url_IsFullScreen(T url, bool showTitle);
    void OpenUrlLoading(T url, bool closable, bool loadable) { Call(__func__, "openUrlAddLoading", url, closable, loadable); }
    void OpenWebLoading(T url, bool closable, bool loadable) { Call(__func__, "openUrlAddLoading", url, closable, loadable); }
    void OpenURLWithBrowser(const std::string& url) override;
    void ShowPrivacyPolicy(int type) { Wrapper().CallStatic("showPrivacyPolicyView", type); }  // throws
    void ImageSave(const JavaBytes& bytes, int length, Callback<void(bool)> callback);         // all bytes, whatever the length

    // ---- the support chat ----------------------------------------------------------------------------------------------------------

    bool AIHelpInit(T appKey, T domain, T appId, Callback<void()> callback, Callback<void(int)> msgCallback);
    void AIHelpUnReadMsgListen(T userId) { Call(__func__, "aiHelpInitializedCallback", userId); }
    void AIHelpShowConversation(int type, T storyNodeUserSay, T welcomeHelp, bool alwaysShowHumanSupportButtonInBotPage);
    void AIHelpConversation(int type) { Call(__func__, "aiHelpShowConversation", type); }
    void AIHelpShowWithApiConfig(T entranceId, T welcomeMessage) { Call(__func__, "aiHelpShowWithApiConfig", entranceId, welcomeMessage); }
    void AIHelpUpdateUserInfo(T userId) { Call(__func__, "aiHelpUpdateUserInfo", userId); }
    void AIHelpUserInfo(T gameUserId, int roleId, T roleName, int vipLevel, int serverId, T ip, T device, T totalRecharge, T tag);
    void AIHelpCreateRole(T gameUserId, int roleId, T roleName, int serverId, T ip, T device, T createRoleTime, T tag);
    void AIHelpLogin(T gameUserId, int roleId, T roleName, int vipLevel, int serverId, T ip, T device, T tag);
    void AIHelpHelpEnableDebug(bool isDebug) { Call(__func__, "aiHelpEnableDebug", isDebug); }
    void AIHelpUpdateLanguage(T lan) { Call(__func__, "aiHelpUpdateLanguage", lan); }

    // ---- device, region, consent ---------------------------------------------------------------------------------------------------

    Text GetUUID() override { return Ask(__func__, Text(), "uuid"); }
    Text GetImeiMD5() override { return Ask(__func__, Text(), "imeiMD5"); }
    Text GetRadid() override { return Ask(__func__, Text(), "radid"); }
    Text GetRsid() override { return Ask(__func__, Text(), "rsid"); }
    bool GetIsAgreePri() override { return true; }
    bool IsV3() { return true; }
    Text GetPackageName() { return AskActivity<Text>("GetPackageName error", "", "getPackageName"); }
    Text GetAppDisplayName() { return Ask<Text>("GetAppDisplayName error", "", "GetAppName"); }
    bool CheckDevicePermission(T permissionStr) { return activity && AskActivity(__func__, false, "checkDevicePermission", permissionStr); }
    void GetExtParams(Callback<void(std::string)> callback) override;  // answers before it returns
    int GetLocalRegionID() { return AskActivity(__func__, 0, "getSaveRegionID"); }
    void SaveLocalRegionID(int regionCode) { CallActivity("saveLocalRegionID", "saveLocalRegionID", regionCode); }
    void SetRegion(int regionCode);  // throws when the activity can't save it
    void GetAppShopRegionCode(Callback<void(std::string)> callback);
    void ShowUMPWindow() { Call(__func__, "showPrivacyOptionsForm"); }
    void ResetUMP() { Call(__func__, "resetUmp"); }
    bool IsUMPOptionsRequired() { return Ask(__func__, false, "isPrivacySettingsButtonEnabled"); }
    void SetSamsungDeviceHZ() { CallActivity("setSamsungDeviceHZ", "setSamsungDeviceHZ"); }
    void SetDeviceHZ(int setHz) { CallActivity("setDeviceHZ", "setDeviceHZ", setHz); }
    void SetSpecialDeviceHZ(int setModeID) { CallActivity("setSpecialDeviceHZ", "setSpecialDeviceHZ", setModeID); }

    // ---- what the overseas edition doesn't serve: no callback is ever called -------------------------------------------------------

    using Reply = Callback<void(bool, Text)>;
    void OneKeyLogin(T, T, LoginAction) { NotServed(__func__); }
    void CheckRetrieveAccount(T, Callback<void(int)>) { NotServed(__func__); }
    void CheckRetrieveCaptcha(T, T, Reply) { NotServed(__func__); }
    void RetrievePwd(T, T, T, Reply) { NotServed(__func__); }
    void RequestRegisterCaptcha(T, Reply) { NotServed(__func__); }
    void CheckRegisterCaptcha(T, T, bool, Reply) { NotServed(__func__); }
    void RegisterByPhone(T, T, T, bool, Reply) { NotServed(__func__); }
    void CheckUsernameExists(T, Reply) { NotServed(__func__); }
    void RegisterByUsername(T, T, bool, Reply) { NotServed(__func__); }
    void IdAuth(T, T, Reply) { NotServed(__func__); }
    void SessionLogin(LoginAction) { NotServed(__func__); }
    void LoginWithBind(T, T, bool, LoginAction) { NotServed(__func__); }
    void BindPhone(T, Reply) { NotServed(__func__); }
    void BindPhoneConfirm(T, T, Reply) { NotServed(__func__); }
    void PrepareBind(T, Callback<void(bool, int, int, Text)>) { NotServed(__func__); }
    void BindCheck(T, T, Reply) { NotServed(__func__); }
    void BindConfirm(T, T, T, Reply) { NotServed(__func__); }
    bool SessionValid() {
        LogError("overseas 不支持 SessionValid");
        return false;
    }
    int GetIdAuth() {
        LogWarning("nothing to do");
        return 0;
    }
    void IdAuth(bool, Reply) { GetIdAuth(); }

    void TrackUserLoginSession(T) { NotServed(); }
    void TrackUserLoginSessionError(T, T) { NotServed(); }
    void TrackUpdateBegin() override { NotServed(); }
    void TrackUpdateEnd() override { NotServed(); }
    void TrackUpdateError(T) override { NotServed(); }
    void TrackSelectServer(T, T) { NotServed(); }

    // The standard events go by way of services/MarketingEvents.h.
    void logAchieveLevelEvent(T) {}
    void logAdClickEvent(T) {}
    void logAdImpressionEvent(T) {}
    void logCompleteRegistrationEvent(T) {}
    void logCompleteTutorialEvent(T, T, bool) {}
    void logContactEvent() {}
    void logCustomizeProductEvent() {}
    void logFindLocationEvent() {}
    void logRateEvent(T, T, T, int, double) {}
    void logScheduleEvent() {}
    void logSearchEvent(T, T, T, T, bool) {}
    void logSubmitApplicationEvent() {}
    void logUnlockAchievementEvent(T) {}
    void logViewContentEvent(T, T, T, T, double) {}
    void logCustomEvent(T, const Value&) {}

private:
    const JavaClass& Find(std::optional<JavaClass>& cached, const char* path);
    const JavaClass& Wrapper() { return Find(pluginClass, "com.zenqa.support.ZenqaSDKWrapper"); }

    // Calls of the wrapper class and of the activity. `failure` stands before the error's text in the log.
    template<class... A> bool Call(const char* failure, const std::string& method, const A&... a) {
        return Guarded(failure, [&] { Wrapper().CallStatic(method, a...); });
    }
    template<class... A> void CallActivity(const char* failure, const char* method, const A&... a) {
        Guarded(failure, [&] { CurrrentActivity().Call(method, a...); });
    }
    template<class R> R Ask(const char* failure, R answer, const char* method) {
        Guarded(failure, [&] { answer = Wrapper().CallStatic<R>(method); });
        return answer;
    }
    template<class R, class... A> R AskActivity(const char* failure, R answer, const char* method, const A&... a) {
        Guarded(failure, [&] { answer = CurrrentActivity().Call<R>(method, a...); });
        return answer;
    }
    // A call whose arguments are logged first.
    template<class... A> void Tell(const char* warning, const char* failure, const char* method, const A&... a) {
        Warn(warning, a...);
        Call(failure, method, a...);
    }
    template<class... A> static void Warn(const char* format, const A&... a) { LogWarning(Fill(format, Shown(a)...)); }
    template<class A> static FormatValue Shown(const A& a) {
        if constexpr (std::is_same_v<A, Text>) return a ? std::string_view(*a) : "";
        else if constexpr (std::is_same_v<A, Proxy>) return "";
        else return a;
    }
    static void NotServed(const std::string& name = "") { LogWarning(name.empty() ? "overseas 不支持" : "overseas 不支持 " + name); }

    std::optional<JavaClass> pluginClass, pluginClass2, screenShotUtilClass;  // the wrapper, the social logger, the image saver
    std::map<std::string, std::shared_ptr<JavaClass>> pluginClassSet;
    mutable JavaObject activity;
    Callback<void()> onUserActivity, onConfigurationChanged;

    const std::shared_ptr<Waiting> waiting = std::make_shared<Waiting>();
    const Proxy loginProxy = ZenqaSDKLoginCallback(waiting);
    const Proxy sessionProxy = ZenqaSdkLastSessionCallback(waiting);
    const Proxy shareProxy = ZenqaSDKShareCallback(waiting);
    const Proxy imageProxy = SaveImageCallback(waiting);
    const Proxy regionProxy = ZenqaSdkGetAppShopRegionCodeCallback(waiting);
    const Proxy aihelpInitCallback = ZenqaSdkAIHelpInitCallBack(waiting);
    const Proxy aihelpUnReadMsgCallback = ZenqaSdkAIHelpUnReadMsgCallBack(waiting);
    const Proxy deepLinkProxy = DeepLinkCallback(waiting, [](std::string msg) {
        if (auto sdk = Current()) sdk->OnUserActivity(msg);
    });
    const Proxy commonProxy = CommonCallback(waiting, [] {
        if (auto sdk = Current()) sdk->OnConfigurationChanged();
    });
};

Json ReadBuiltInObject(const std::string& name);  // throws Error when it is missing or something else
std::string ChannelId(const Json& gameConfig);    // in decimal; throws Error when it has none

}
