/*
 * Carries the calls of scripts and native code over to the SDK's Java classes. Where the answer
 * comes later, a method first stores its callback in `waiting` and then hands Java a proxy that
 * looks it up there; a binding gets a new proxy with its own callback. Java classes are looked up
 * at first use and kept. Several calls catch their exceptions on the spot and log or track them,
 * so a script goes on when Java fails. CallStatic and its relatives let scripts name the Java
 * method themselves and convert their values for it.
 */
#include "framework/platform/sdk/ZenqaSDK_Android.h"

#include "engine/core/asset.h"
#include "engine/device/app.h"
#include "framework/platform/DeepLink.h"
#include "framework/platform/sdk/ZenqaHelper.h"

DESCRIBE(Zenqa::ZenqaSDK_Android) {
    using Zenqa::Text;
    FIELDS(isSupportTwitter, isMajia, userContextData)
    VIEWS(userIDStr, CurrrentActivity)
    METHODS(Init, SetDebug, CallSDKInit, CallSDKonPauseonResume, RegisterAndroidDeepLink, RegisterAndroidCommonCallback,
            RegisterOnUserActivity, RegisterOnConfigurationChanged, OnUserActivity, OnConfigurationChanged, PluginInstCallStatic,
            PluginLogInstCallStatic, GetPluginClassInstance, CallStatic)
    OVERLOAD(RunOnUIThread, void(engine::JavaObject))
    OVERLOAD(RunOnUIThread, void(engine::Callback<void()>))

    METHODS(Login, AWLogin, ThirdLogin, ChannelSwitchAccount, ChannelInitCallback, getLatestSession, GetCurrentUser, Logout,
            LogoutAccountAction, ClearPlatformAccountCache, UserBind, UserBindingCallback, Visitor, GetThirdUserInfo, SetIsChannel)

    METHODS(StartEvent, UserEvent, RoleCreate, RoleLogin, ReportGameLogin, ReportOldRoleOnlineTime, LevelUp, InitThinkingDate,
            TrackCreateRole, TrackCreateRoleWithUniqueId, StartTrack, StartTrackWithUniqueId, EndTrack, EndTrackWithoutEvent,
            TrackUpdateName, TrackLevelUp, TrackVipLevelUp, TrackEvent, UserSetOnce, UserSetOnceSingle, SetSuperProperties, UserSet,
            UserSetSingle, UserAdd, UserAddSingle, SetContext, ChannelSDKReport, ChannelFirebaseReport, ChannelAppsflyerReport)

    METHODS(ShareFacebook, ShareFacebookImage, FBShareWithURLAndQuote, ShareMessenger, ShareMessengerImage, MessengerShareWithURLAndQuote,
            OpenUrl, OpenWeb, OpenH5Url, OpenH5Url_IsFullScreen, OpenUrlLoading, OpenWebLoading, OpenURLWithBrowser, ShowPrivacyPolicy,
            ImageSave)

    METHODS(AIHelpInit, AIHelpUnReadMsgListen, AIHelpShowConversation, AIHelpConversation, AIHelpShowWithApiConfig, AIHelpUpdateUserInfo,
            AIHelpUserInfo, AIHelpCreateRole, AIHelpLogin, AIHelpHelpEnableDebug, AIHelpUpdateLanguage)

    METHODS(GetUUID, GetImeiMD5, GetRadid, GetRsid, GetIsAgreePri, IsV3, GetPackageName, GetAppDisplayName, CheckDevicePermission,
            GetExtParams, GetLocalRegionID, SaveLocalRegionID, SetRegion, GetAppShopRegionCode, ShowUMPWindow, ResetUMP,
            IsUMPOptionsRequired, SetSamsungDeviceHZ, SetDeviceHZ, SetSpecialDeviceHZ)

    METHODS(OneKeyLogin, CheckRetrieveAccount, CheckRetrieveCaptcha, RetrievePwd, RequestRegisterCaptcha, CheckRegisterCaptcha,
            RegisterByPhone, CheckUsernameExists, RegisterByUsername, SessionLogin, LoginWithBind, BindPhone, BindPhoneConfirm, PrepareBind,
            BindCheck, BindConfirm, SessionValid, GetIdAuth, TrackUserLoginSession, TrackUserLoginSessionError, TrackUpdateBegin,
            TrackUpdateEnd, TrackUpdateError, TrackSelectServer)
    OVERLOAD(IdAuth, void(const Text&, const Text&, Self::Reply))
    OVERLOAD(IdAuth, void(bool, Self::Reply))
    METHODS(logAchieveLevelEvent, logAdClickEvent, logAdImpressionEvent, logCompleteRegistrationEvent, logCompleteTutorialEvent,
            logContactEvent, logCustomizeProductEvent, logFindLocationEvent, logRateEvent, logScheduleEvent, logSearchEvent,
            logSubmitApplicationEvent, logUnlockAchievementEvent, logViewContentEvent, logCustomEvent)
}

namespace Zenqa {

using Bridge = ZenqaSDK_Android;
using State = Waiting::State;

// Ends the exception here and sends its text as an analytics event. It belongs on the main thread,
// since TrackFailure does.
static void TrackingFailure(const char* eventName, const std::function<void()>& call) {
    try {
        call();
    } catch (const std::exception& e) {
        TrackFailure(eventName, e.what());
    }
}

// The counterpart of TrackingFailure for calls whose failure goes to the log and not to analytics.
static void LoggingFailure(const std::string& name, const std::function<void()>& call) {
    try {
        call();
    } catch (const std::exception& e) {
        LogError(name + " exception:" + e.what());
    }
}

// ---- start -----------------------------------------------------------------------------------------------------------------------

Json ReadBuiltInObject(const std::string& name) {
    Json json = Json::Parse(ReadFile("builtin/" + name + ".json").value_or(""), name);
    // Callers may look up keys in the result without checking its kind first, as anything but an
    // object ends in this exception.
    if (!json.isObject()) throw Error(name + " is missing, or no JSON object");
    return json;
}

std::string ChannelId(const Json& gameConfig) {
    auto& id = gameConfig["CHANNEL_ID"];
    if (id.isNull()) throw Error("game_config has no CHANNEL_ID");
    // The id may be configured as a text or as a number: "12" and 12 both give 12.
    return id.isText() ? id.text() : id.Write();
}

// Asking for it may make and initialise the bridge. The result is null when there is no instance.
std::shared_ptr<Bridge> Bridge::Current() { return std::dynamic_pointer_cast<Bridge>(ZenqaSDK::Instance()); }

void Bridge::ReadConstants() {
    // Has to run before a login can fail: OnLoginError recognises a cancelled login by this value,
    // which is 0 until then.
    waiting->Set(&State::Zenqa_LOGIN_CANCEL, JavaClass("com.zenqa.sdk.callback.ZenqaCallBackCode").Static<int32_t>("Zenqa_LOGIN_CANCEL"));
}

bool Bridge::Init() {
    const Json config = ReadBuiltInObject("game_config");
    // A channel listed in distrib_channels sets isMajia, which turns SetRegion into a no-op.
    if (ReadBuiltInObject("distrib_channels").Has(ChannelId(config))) isMajia = true;
    RegisterAndroidDeepLink();
    RegisterAndroidCommonCallback();
    // Never false: a missing file or channel id leaves Init as an exception, which
    // ZenqaSDK::Instance catches during the setup.
    return true;
}

void Bridge::SetDebug(bool on) {
    Call(__func__, "setLogcat", on);
    Warn("Zenqa SDK set Logcat: {0}", on);
}

// Looks the class up once and returns the kept one from then on. If the lookup throws, `cached`
// stays empty and the next call tries again. The activity is fetched anew with each class that is
// found, so CurrrentActivity depends on no separate step.
const JavaClass& Bridge::Find(std::optional<JavaClass>& cached, const char* path) {
    if (!cached) {
        cached.emplace(path);
        activity = Java::Activity();
    }
    return *cached;
}

void Bridge::OnUserActivity(const std::string& msg) {
    // The link is stored first, so that a listener called by the next line already finds it.
    DeepLink::AddDeepLink(msg);
    onUserActivity.Try();
}

// ---- calls by name ---------------------------------------------------------------------------------------------------------------

void Bridge::PluginInstCallStatic(const std::string& methodName, const List<Value>& args) {
    // Finding the class and converting the arguments are part of the guarded call, so what they
    // throw is tracked as well.
    TrackingFailure("PluginInstCallStatic", [&] { Wrapper().Invoke(methodName, ToJavaArguments(args)); });
}

void Bridge::PluginLogInstCallStatic(const std::string& methodName, const List<Value>& args) {
    TrackingFailure("PluginLogInstCallStatic",
                    [&] { Find(pluginClass2, "com.zenqa.Facebook.FacebookLogger").Invoke(methodName, ToJavaArguments(args)); });
}

std::shared_ptr<JavaClass> Bridge::GetPluginClassInstance(const std::string& packagePath) {
    if (packagePath.empty()) {
        LogError("pachagePath 不能为空");
        return nullptr;
    }
    // Makes an empty entry for a new path. A failed lookup leaves it empty, so the caller gets
    // null and the next call tries again.
    auto& found = pluginClassSet[packagePath];
    if (!found) Guarded(__func__, [&] { found = std::make_shared<JavaClass>(packagePath); });
    return found;
}

// A number, a boolean, a text that spells a number, or nil for 0.
static double RealOf(const Value& value) {
    // NaN marks whatever can't be read as a number, so a value that is NaN itself is refused too.
    // The text "2.5" gives 2.5, "abc" throws.
    auto* text = value.If<std::string>();
    const double real = text ? ToNumber(*text).value_or(NAN) : value ? value.number(NAN) : 0;
    if (std::isnan(real)) throw Error(value.text() + " is no number");
    return real;
}

// A 64-bit integer is taken as it is, since a detour through double would lose digits above 2^53.
// Other numbers are rounded to the nearest whole one, with halves going to the even neighbour in
// the default rounding mode: 2.5 gives 2, 3.5 gives 4. The bound of 2^63 keeps llrint within its
// range.
template<class T> static T WholeOf(const Value& value) {
    std::optional<int64_t> whole;
    if (auto* text = value.If<std::string>()) whole = ToInteger(*text);
    else if (auto* wide = value.If<int64_t>()) whole = *wide;
    else if (const double real = RealOf(value); std::abs(real) < 0x1p63) whole = std::llrint(real);
    // Refuses what doesn't fit instead of cutting it off: 70000 is an error for a short.
    if (!whole || !std::in_range<T>(*whole)) throw Error(value.text() + " is no whole number of that width");
    return T(*whole);
}

static JavaValue ByLetter(const std::string& letter, const Value& value) {
    auto* text = value.If<std::string>();
    if (letter == "Z" && text) {
        // Case and outer blanks don't matter, but the word does: the text "1" is refused, while
        // the number 1 passes further down as true.
        const auto word = Lower(Trim(*text));
        if (word != "true" && word != "false") throw Error(*text + " is neither true nor false");
        return word == "true";
    }
    if (letter == "C" && text) {
        // A Java char is one UTF-16 unit. An emoji outside the basic plane takes two and is
        // refused, as is an empty text.
        const auto units = ToUtf16(*text);
        if (units.size() != 1) throw Error(*text + " is not one character");
        return units[0];
    }
    if (letter == "Z") return RealOf(value) != 0;
    // Bytes are given as 0 to 255 and keep their bits in Java's signed byte: 200 arrives as -56,
    // and -1 is refused.
    if (letter == "B") return int8_t(WholeOf<uint8_t>(value));
    // A number stands for the UTF-16 unit itself: 65 is the letter A.
    if (letter == "C") return char16_t(WholeOf<uint16_t>(value));
    if (letter == "S") return WholeOf<int16_t>(value);
    if (letter == "I") return WholeOf<int32_t>(value);
    if (letter == "J") return WholeOf<int64_t>(value);
    if (letter == "F") return float(RealOf(value));
    if (letter == "D") return RealOf(value);
    // An unknown letter is logged, yet the value still goes over by its own type, just as with an
    // empty letter.
    if (!letter.empty()) LogError("不支持的格式");
    return ToJava(value);
}

void Bridge::CallStatic(const std::string& classPath, const std::string& methodName, const List<std::string>& argTypes,
                        const List<Value>& arg) {
    if (classPath.empty()) return LogError("CallStatic classPath is null, name:");
    const auto javaClass = GetPluginClassInstance(classPath);
    if (!javaClass) return LogError("CallStatic javaClass is null, name:" + classPath);
    // The arguments are converted before Invoke, so one bad value keeps the Java method from being
    // called at all.
    LoggingFailure(methodName, [&] {
        JavaArguments arguments;
        // Goes by the longer of the two lists. With the values 5 and 6 and the single letter J, 5
        // is passed as a long and 6 by its own type.
        for (int i = 0; i < std::max(arg.count(), argTypes.count()); ++i) {
            const auto letter = i < argTypes.count() ? argTypes[i] : "";
            if (i < arg.count() || !letter.empty()) arguments.Add(ByLetter(letter, arg[i]));
        }
        javaClass->Invoke(methodName, arguments);
    });
}

// ---- login and binding -----------------------------------------------------------------------------------------------------------

void Bridge::Login(LoginAction callback, const std::string& ways) {
    // Stored before the call, since the answer may arrive on another thread before CallStatic
    // returns. Callback and way go in with one Set, so OnLogin can't see a mixture of two
    // requests.
    waiting->Set(&State::login, {Keep(callback), ways});
    // `ways` is itself the name of the Java method, such as guestLogin.
    TrackingFailure("PluginInstCallStatic", [&] { Wrapper().CallStatic(ways, loginProxy); });
}

void Bridge::ChannelInitCallback(Callback<void(Text)> _switchCallback) {
    waiting->Set(&State::switchCallback, Keep(_switchCallback));
    // The same proxy as for a login: its onSwitch answers the callback stored here, its onLogin
    // and onError the one stored by Login.
    Call("ChannelInitCallback error", "initSDKCallback", loginProxy);
}

void Bridge::getLatestSession(Callback<void(bool, int, Text)> callback) {
    // Both methods of sessionProxy end in this callback: with true and the session, or with false,
    // a code and a message.
    waiting->Set(&State::session, Keep(callback));
    TrackingFailure("getLatestSession", [&] { Wrapper().CallStatic("getLatestSession", sessionProxy); });
}

std::string Bridge::GetCurrentUser() {
    // Answers at once, and with an empty text on failure, so the scripts get a text in either
    // case.
    try {
        return Wrapper().CallStatic<std::string>("currentUserOpenInfo");
    } catch (const std::exception& e) {
        Warn("currentUser:{0}", e.what());
        return "";
    }
}

void Bridge::UserBind(int platform, BindAction callback) {
    // Java's number is one lower: platform 3 is sent as 2, while the proxy keeps 3 for the user
    // info. Subtracting in 64 bits avoids an overflow at the lowest int.
    Call(__func__, "userBind", int32_t(int64_t(platform) - 1), ZenqaBindingCallback(waiting, callback, platform));
}
void Bridge::UserBindingCallback(BindAction callback) {
    // With no platform the proxy reports a success with empty user info.
    Call(__func__, "userBindingCallback", ZenqaBindingCallback(waiting, callback, std::nullopt));
}

// ---- analytics -------------------------------------------------------------------------------------------------------------------

static std::string Spoken(const Text& msg) { return msg && !msg->empty() ? *msg : "msg is null"; }

void Bridge::StartEvent(T action, T msg) {
    // Spoken serves the log alone; Java gets `msg` unchanged, be it empty or none.
    Warn("startEvent: {0} {1}", action, Spoken(msg));
    Call(__func__, "startEvent", action, msg);
}
void Bridge::UserEvent(int serverId, int roleId, T roleName, int roleLevel, T user, T action, T msg) {
    Warn("userEvent: {0} {1} {2} {3} {4} {5} {6}", serverId, roleId, roleName, roleLevel, user, action, Spoken(msg));
    Call(__func__, "userEvent", serverId, roleId, roleName, roleLevel, user, action, msg);
}
void Bridge::RoleCreate(int serverId, int roleId, T roleName, int level, T user) {
    Call(__func__, "roleCreate", serverId, roleId, roleName, level, user);
}
void Bridge::RoleLogin(int serverId, int roleId, T roleName, int level, T user) {
    Call(__func__, "roleLogin", serverId, roleId, roleName, level, user);
}
void Bridge::ReportGameLogin(T roleId, T roleName, int roleLevel) {
    Tell("reportGameLogin: {0} {1} {2}", __func__, "reportGameLogin", roleId, roleName, roleLevel);
}
void Bridge::LevelUp(int serverId, int roleId, T roleName, int roleLevel, T user) {
    Tell("LevelUp: {0}  {1}  {2}  {3}  {4}", __func__, "levelUp", serverId, roleId, roleName, roleLevel, user);
}
void Bridge::TrackCreateRole(int serverId, T serverName, double roleId, T roleName, int level, int vipLevel, int num, int gameUserId,
                             T user) {
    // The pattern shows nine values. The tenth, an empty unique id, fills the last parameter of
    // the Java method shared with TrackCreateRoleWithUniqueId. `roleId` travels as a double, which
    // holds whole numbers exactly up to 2^53.
    Tell("trackCreateRole: {0} {1} {2} {3} {4} {5} {6} {7} {8}", __func__, "trackCreateRole", serverId, serverName, roleId, roleName, level,
         vipLevel, num, gameUserId, user, Text(""));
}
void Bridge::TrackCreateRoleWithUniqueId(int serverId, T serverName, double roleId, T roleName, int level, int vipLevel, int num,
                                         int gameUserId, T user, T uniqueId) {
    Tell("TrackCreateRoleWithUniqueId: {0} {1} {2} {3} {4} {5} {6} {7} {8} {9}", __func__, "trackCreateRole", serverId, serverName, roleId,
         roleName, level, vipLevel, num, gameUserId, user, uniqueId);
}
void Bridge::StartTrack(int gameUserId, double roleId, T roleName, int level, int vipLevel, int serverID) {
    // The log puts gameUserId last, while Java takes it first, so the two lists must be kept apart
    // when one is changed.
    Warn("startTrack: {0} {1} {2} {3} {4} {5}", roleId, roleName, level, vipLevel, serverID, gameUserId);
    Call(__func__, "startTrack", gameUserId, roleId, roleName, level, vipLevel, serverID, Text(""));
}
void Bridge::StartTrackWithUniqueId(int gameUserId, double roleId, T roleName, int level, int vipLevel, int serverID, T uniqueId) {
    Warn("StartTrackWithUniqueId: {0} {1} {2} {3} {4} {5} {6}", roleId, roleName, level, vipLevel, serverID, gameUserId, uniqueId);
    // The same Java method as in StartTrack, with the caller's id in place of the empty text.
    Call(__func__, "startTrack", gameUserId, roleId, roleName, level, vipLevel, serverID, uniqueId);
}

// ---- sharing, web pages, images --------------------------------------------------------------------------------------------------

void Bridge::FBShareWithURLAndQuote(T url, T quote) {
    // The proxy comes after the two values that the pattern shows. It logs the outcome, and the
    // caller hears nothing of it.
    Tell("FBShareWithURLAndQuote url: {0}  quote: {1}", __func__, "facebookShareUrL", url, quote, shareProxy);
}
void Bridge::MessengerShareWithURLAndQuote(T url, T quote) {
    Tell("MessengerShareWithURLAndQuote url: {0}  quote: {1}", __func__, "messengerShareUrL", url, quote, shareProxy);
}

void Bridge::OpenH5Url(T url) {
    LoggingFailure("openH5Url", [&] { Wrapper().CallStatic("openH5Url", url); });
}
void Bridge::OpenH5Url_IsFullScreen(T url, bool showTitle) {
    // Java takes the opposite flag: a visible title is sent as false.
    LoggingFailure(__func__, [&] { Wrapper().CallStatic("openH5Url", url, !showTitle); });
}
void Bridge::OpenURLWithBrowser(const std::string& url) {
    // Goes through the engine's App and not the SDK's wrapper class.
    Guarded("OpenURLWithBrowser error", [&] { App::OpenAddress(url); });
}

void Bridge::ImageSave(const JavaBytes& bytes, int, Callback<void(bool)> callback) {
    LogInfo("Zenqa ImageSave");
    // Set before the call, as the report may come in from another thread while imageSave is still
    // running.
    waiting->Set(&State::_imageSaveCallback, Keep(callback));
    auto save = [&] {
        Find(screenShotUtilClass, "com.zenqa.support.ScreenShotUtil").CallStatic("imageSave", CurrrentActivity(), bytes, imageProxy);
    };
    // After a failed call no report can be expected, so the callback gets its false here, before
    // ImageSave returns.
    if (!Guarded(__func__, save)) callback.Try(false);
}

// ---- the support chat ------------------------------------------------------------------------------------------------------------

bool Bridge::AIHelpInit(T appKey, T domain, T appId, Callback<void()> callback, Callback<void(int)> msgCallback) {
    // Both callbacks are in place before Java gets the proxies, whichever of them reports first.
    waiting->Set(&State::chatReady, Keep(callback));
    waiting->Set(&State::chatUnread, Keep(msgCallback));
    // Tells whether the call went through, not whether the chat is ready; that is what `callback`
    // is for.
    return Call(__func__, "aiHelpInit", CurrrentActivity(), appKey, domain, appId, aihelpInitCallback, aihelpUnReadMsgCallback);
}
void Bridge::AIHelpShowConversation(int type, T storyNodeUserSay, T welcomeHelp, bool alwaysShowHumanSupportButtonInBotPage) {
    Call(__func__, "aiHelpShowConversation", type, storyNodeUserSay, welcomeHelp, alwaysShowHumanSupportButtonInBotPage);
}
void Bridge::AIHelpUserInfo(T gameUserId, int roleId, T roleName, int vipLevel, int serverId, T ip, T device, T totalRecharge, T tag) {
    Call(__func__, "aiHelpUserInfo", gameUserId, roleId, roleName, vipLevel, serverId, ip, device, totalRecharge, tag);
}
void Bridge::AIHelpCreateRole(T gameUserId, int roleId, T roleName, int serverId, T ip, T device, T createRoleTime, T tag) {
    // Java takes these by position. Unlike AIHelpLogin, this has no vipLevel, and createRoleTime
    // stands before the tag.
    Call(__func__, "aiHelpCreateRole", gameUserId, roleId, roleName, serverId, ip, device, createRoleTime, tag);
}
void Bridge::AIHelpLogin(T gameUserId, int roleId, T roleName, int vipLevel, int serverId, T ip, T device, T tag) {
    Call(__func__, "aiHelpLogin", gameUserId, roleId, roleName, vipLevel, serverId, ip, device, tag);
}

// ---- device and region -----------------------------------------------------------------------------------------------------------

void Bridge::GetExtParams(Callback<void(std::string)> callback) {
    std::string text;
    try {
        text = Wrapper().CallStatic<std::string>("getSPStr", "extKeys");
    } catch (const std::exception& e) {
        Warn("ZenqaSDK_Android_overseas GetExtParams Exception : {0}", e.what());
    }
    // Runs before GetExtParams returns. An exception leaves `text` empty, so it ends in "not
    // support" just like an empty answer.
    callback.Try(text.empty() ? "not support" : text);
}

void Bridge::SetRegion(int regionCode) {
    // isMajia comes from Init, so a call before that isn't held back by the channel list.
    if (isMajia) return;
    Tell("setRegion: {0}", __func__, "setRegion", regionCode);
    // The region goes to the activity as well as to setRegion, so a change of its form concerns
    // both.
    CurrrentActivity().Call("saveLocalRegionID", regionCode);
}

void Bridge::GetAppShopRegionCode(Callback<void(std::string)> callback) {
    LogInfo("GetAppShopRegionCode ");
    waiting->Set(&State::region, Keep(callback));
    // If the call fails, regionProxy won't report, so the empty answer is queued here. It arrives
    // at a later drain, as a real one does, and not in the middle of this call.
    if (!Call(__func__, "GetAppShopRegionCode", regionProxy)) ZenqaHelper::RunOnGameThread([callback] { callback.Try(""); });
}

}
