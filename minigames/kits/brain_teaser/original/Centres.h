/*
 * Declares the centres through which the game talks to outside services, and the base classes such
 * services derive from. A call goes from a centre to its SDK objects, found by their class; the
 * answers come back through the centre's CallDid methods. Two text maps in each centre carry what
 * the calls don't pass as arguments: one from the game to the service, the other from the service
 * to the game. Each centre is a singleton with its own services and maps.
 */
#pragma once
#include "minigames/kits/brain_teaser/original/Manager.h"

// The game's side of advertising, analytics, accounts, pushes and sharing. What serves them is added by AddSDK; without it ads count as
// watched and nobody hears the rest.
namespace tqHalcyra::Plugins::Vorsane::VuCore::Sdk {
using namespace engine;

// Handed on as a plain pointer in Outcome, so whoever wants to keep it after the callback should
// copy it.
struct Error {
    // Filled in this order by brace initialisation: Domain, Code, NativeCode.
    int Domain = 0, Code = 0, NativeCode = 0;
    std::string Description;

    std::string ToString() const;
};
using Outcome = const Error*;  // none: it went well

namespace ErrorDomain {
constexpr int Http = -1000, Unzip = -2000, Update = -3000, RPC = -4000, SDK = -5000, File = -6000, APK = -7000;
}
namespace ErrorHttpCode {
// Some of these equal a domain number, such as HttpBadUrl and ErrorDomain::Http, both -1000. A
// code can be told from a domain only by the field it stands in.
constexpr int HttpBadUrl = -1000, HttpTimeout = -1001, HttpUnsupportURL = -1002, HttpCannotFindHost = -1003,
              HttpCannotConnectToHost = -1004, HttpNetworkConnectionLost = -1005, HttpDNSLookupFailed = -1006,
              HttpCannotParseResponse = -1017, HttpSecureConnectionFailed = -1200, HttpServerCertificateUntrusted = -1202,
              HttpOtherError = -1999, SDKAccountLoignFailed = -5000, SDKAccountBindingFailed = -5001, SDKGameAdFailed = -5003;
}

// One service. It finds what a call is about in its centre's GetOtherInfo.
class ISDK {
public:
    // Kept by AddSDK and SetDefault. If it were set by hand on two services, GetDefault would
    // return the one added first.
    bool IsDefault = false;

    virtual ~ISDK() = default;
    // This and the following do nothing, so a service overrides only what it needs.
    virtual void Clear() {}
    virtual void OnEnter() {}
    virtual void OnApplicationPause(bool /*paused*/) {}
    virtual void OnApplicationFocus(bool /*focused*/) {}
    virtual void OnApplicationQuit() {}
};

// What all centres do.
class Center {
public:
    virtual ~Center() = default;
    void AddSDK(const std::shared_ptr<ISDK>& sdk);  // the first is the default one
    // T is the service's own class, not a base such as ADSDK.
    template<class T> void SetDefault() { SetDefault(typeid(T)); }
    std::shared_ptr<ISDK> GetDefault() const;

    // The next call may overwrite these, so a service that works on after returning should copy
    // what it needs first.
    std::string GetOtherInfo(const std::string& key) const { return Of(otherInfo_, key); }  // of the present call
    void SetOtherInfo(const std::string& key, const std::string& value) { otherInfo_[key] = value; }
    // Filled by MergeDiffInfo and kept through Clear.
    std::string GetSDKInfo(const std::string& key) const { return Of(sdkInfo_, key); }
    void MergeDiffInfo(const std::map<std::string, std::string>& changes);  // "null" takes a known key away

    void Clear();
    void OnEnter();
    void OnApplicationPause(bool paused);
    void OnApplicationFocus(bool focused);
    // Virtual because AnalysisCenter adds its Exit event, and AllCenters hands out plain Center
    // pointers.
    virtual void OnApplicationQuit();

protected:
    using Info = std::map<std::string, std::string>;
    static std::string Of(const Info& info, const std::string& key);
    // Null when there is no service, and also when the default one isn't a T; callers have to test
    // it.
    template<class T> std::shared_ptr<T> Default() const { return std::dynamic_pointer_cast<T>(GetDefault()); }
    template<class T, class F> void Each(F f) const {
        // Goes over a copy of the list, so a service may add another while being called. The
        // copied pointers also keep the services alive until the loop ends.
        for (auto& sdk : List(all_))
            if (auto one = dynamic_cast<T*>(sdk.get())) f(*one);
    }

private:
    void SetDefault(const std::type_info& type);
    // In the order of adding, which is also the order in which they are called.
    List<std::shared_ptr<ISDK>> all_;
    // otherInfo_ holds what the game tells the services, sdkInfo_ what they tell the game.
    Info otherInfo_, sdkInfo_;
};
// Self is the derived class, so each centre gets an instance of its own.
template<class Self> class BaseCenter : public Center, public SingletonBase<Self> {
public:
    void Destroy() {
        // The services are cleared while the centre still exists; nothing of it may be used after
        // ClearInstance.
        Clear();
        SingletonBase<Self>::ClearInstance();
    }
};

// ---- advertising -------------------------------------------------------------------------------------------------------------------

class ADSDK : public ISDK {
public:
    // A service that doesn't override this counts as not loaded, whereas a centre without any
    // service answers that the ad is loaded.
    virtual bool IsRewardADLoaded(const std::string&) { return false; }
    // Also called for preloading. The service must look at ParamVideoInit in ADCenter's details:
    // "true" means only load, "false" means show.
    virtual void PlayRewardAD() {}
    virtual bool IsInterstitialADLoaded(const std::string&) { return false; }
    virtual void PlayInterstitialAD() {}
    virtual bool IsBannerADLoaded(const std::string&) { return false; }
    virtual void PlayBannerAD() {}
    virtual void RemoveBannerAD() {}
};

namespace ADConst {
// Rewarded ads, interstitials and banners share ParamVideoName and ParamVideoInit, so these tell
// of the latest call of any kind.
constexpr auto ParamVideoOrientation = "ParamVideoOrientation", ParamUserID = "ParamUserID", ParamVideoName = "ParamVideoName",
               ParamVideoInit = "ParamVideoInit", ParamCustomData = "ParamCustomData", ParamBannerDir = "ParamBannerDir",
               ParamBannerDestroy = "ParamBannerDestroy", NativeParamBannerHeightDP = "NativeParamBannerHeightDP";
}

class ADCenter : public BaseCenter<ADCenter> {
public:
    // Only CallFinish releases the waiting callbacks. A service has to send it after a failed ad
    // too, with the error, or they go on waiting.
    enum class ADEvent { LoadedSuccess, LoadedFail, PlayStart, PlayFail, PlayEnd, Click, Reward, CallFinish };
    class Done : public Callback<void(Outcome)> {
    public:
        // Set only when made from an object and its method. A Done made in another way has none,
        // and ClearByTarget can't find it.
        Ref<Object> owner;  // whose method it is
        using Callback::Callback;
        template<class T> Done(T* object, void (T::*method)(Outcome)) : Callback(object, method), owner(object) {}
    };

    void PreloadRewardAD(const std::string& name);
    // `done` hears once of the next end, unless ClearByTarget silences it: PlayRewardAD("gold", true, id, {this, &Shop::OnReward}).
    void PlayRewardAD(const std::string& name, bool horizontal, const std::string& userId, const Done& done);
    void PreloadInterstitialAD(const std::string& name);
    void PlayInterstitialAD(const std::string& name, const Done& done);
    // Takes no callback: the game isn't told how a banner went.
    void PlayBannerAD(const std::string& name);
    void RemoveBannerAD(const std::string& name, bool destroy);
    // Also true without an ad service, so a button that depends on it stays usable.
    bool IsRewardADLoaded(const std::string& name) const;
    bool IsInterstitialADLoaded(const std::string& name) const;
    bool IsBannerADLoaded(const std::string& name) const;
    // Takes the owner's callbacks out of both lists; the ad itself goes on. An empty owner removes
    // nothing.
    void ClearByTarget(const Ref<Object>& owner);

    // By the service. With `report` analytics hear of it too.
    void CallDidGameRewardADEvent(ADEvent event, Outcome error, bool report);
    void CallDidGameInterstitialADEvent(ADEvent event, Outcome error, bool report);
    void CallDidGameBannerADEvent(ADEvent event, Outcome error, bool report);

private:
    // Static and given the list, so that rewarded ads and interstitials share the same code.
    static void Add(List<Done>& all, const Done& done);
    static void Finish(List<Done>& all, Outcome error);
    // An entry doesn't say which ad it waits for: the next end of that kind calls all in the list.
    List<Done> rewards_, interstitials_;
};

// ---- analytics ---------------------------------------------------------------------------------------------------------------------

enum class AnalysisType {
    // VuAnalysis doesn't send these numbers but maps each name to its own: LevelStart is 4 here
    // and 200 there. A new member needs a case in its switch.
    OpenLoading,
    OpenMain,
    CompletedRegistration,
    LoginSuccess,
    LevelStart,
    LevelRestart,
    LevelEnd,
    LevelTip,
    EndlessLevelStart,
    EndlessLevelEnd,
    LevelSkip,
    LevelGetReward,
    RewardADLoaded,
    RewardADPlayStart,
    RewardADClick,
    RewardADPlayEnd,
    InterstitialLoaded,
    InterstitialPlayStart,
    InterstitialClick,
    InterstitialPlayEnd,
    BannerLoaded,
    BannerPlayStart,
    BannerClick,
    CompletedTutorial,
    ActionEvent,
    Exit,
    Custom
};
namespace AnalysisConst {
// The centre writes details under these keys and the services read them back, so both sides should
// use the constants. The text of ParamCustom is "ParamType", unlike its name.
constexpr auto ParamCustom = "ParamType", ParamGUID = "ParamGUID", ParamOpenID = "ParamOpenID", ParamLevel = "ParamLevel",
               ParamIsMultiple = "ParamIsMultiple", ParamLevelTime = "ParamLevelTime", ParamRes = "ParamRes", ParamSex = "ParamSex",
               ParamScore = "ParamScore", ParamGold = "ParamGold", ParamCity = "ParamCity", ParamPhoneNum = "ParamPhoneNum",
               ParamADSDK = "ParamADSDK", ParamADPlacement = "ParamADPlacement", ParamRegisterMethod = "ParamRegisterMethod",
               ParamTutorialID = "ParamTutorialID", ParamTutorialRes = "ParamTutorialRes", SexUnknown = "0", SexMale = "1", SexFemale = "2",
               YES = "1", NO = "0", ActionId = "ActionId", Param1 = "Param1", Param2 = "Param2", Param3 = "Param3";
}
namespace GAOtherInfo {  // names for a game's own events
constexpr auto AnalysisEventName = "name", AnalysisParamCommitType = "AnalysisParamCommitType",
               AnalysisViewLoading = "analysis_view_loading", AnalysisViewIndex = "analysis_view_index", AnalysisLv = "analysis_lv",
               AnalysisLvBegin = "analysis_lv_begin", AnalysisLvEnd = "analysis_lv_end", AnalysisLvCancel = "analysis_lv_cancel",
               AnalysisLvTime = "analysis_lv_time", AnalysisLvTip = "analysis_lv_tip", AnalysisLvSkip = "analysis_lv_skip",
               AnalysisSign = "analysis_sign", AnalysisSignDay = "analysis_sign_day", AnalysisShop = "analysis_shop",
               AnalysisShopThing = "analysis_shop_thing", AnalysisResult = "analysis_result",
               AnalysisResultReward = "analysis_result_reward", AnalysisAdReward = "analysis_ad_reward",
               AnalysisAdRewardShow = "analysis_ad_reward_show", AnalysisAdInterstitial = "analysis_ad_interstitial",
               AnalysisExit = "analysis_exit";
}

class AnalysisSDK : public ISDK {
public:
    // Gets only the type. The details are in AnalysisCenter's GetOtherInfo and should be read
    // before returning, as the next event may change them.
    virtual void OnCustomEvent(AnalysisType) {}
};

class AnalysisCenter : public BaseCenter<AnalysisCenter> {
public:
    using Details = std::initializer_list<std::pair<const char*, std::string>>;
    // Stores nothing, so the services see whatever details earlier calls left.
    void OnCustomEvent(AnalysisType type);
    void Tell(AnalysisType type, Details details = {});  // the same, with what it is about
    void TellCustom(const std::string& type, Details details = {});

    void OnFirstEnterLoading() { Tell(AnalysisType::OpenLoading); }
    void OnFirstEnterMain() { Tell(AnalysisType::OpenMain); }
    void OnRegisterSuccess(const std::string& guid, const std::string& openId, const std::string& method);
    void OnLoginSuccess(const std::string& guid, const std::string& openId, int level, int gold);
    void OnLevelStart(const std::string& level);
    // Both forms end up as text: 7 and "7" are told alike.
    void OnLevelStart(int level) { OnLevelStart(std::to_string(level)); }
    // The seconds are those spent on the attempt given up, as VuAnalysis reports them with the end
    // of the level.
    void OnLevelRestart(int level, int seconds) { TellOfLevel(AnalysisType::LevelRestart, level, seconds); }
    void OnLevelEnd(int level, bool won, int seconds);
    void OnLevelTip(int level, int seconds) { TellOfLevel(AnalysisType::LevelTip, level, seconds); }
    void OnLevelSkip(int level, int seconds) { TellOfLevel(AnalysisType::LevelSkip, level, seconds); }
    // forAd is stored as "1" or "0" under ParamIsMultiple.
    void OnLevelGetReward(int level, bool forAd);
    void OnCompletedTutorial(const std::string& id, bool success);
    // ADCenter calls this and the other ad events when its `report` is true. They carry no details
    // of their own, not even the ad's name.
    void OnRewardADLoaded() { Tell(AnalysisType::RewardADLoaded); }
    void OnRewardADPlayStart() { Tell(AnalysisType::RewardADPlayStart); }
    void OnRewardADClick() { Tell(AnalysisType::RewardADClick); }
    void OnRewardADPlayEnd() { Tell(AnalysisType::RewardADPlayEnd); }
    void OnInterstitialADLoaded() { Tell(AnalysisType::InterstitialLoaded); }
    void OnInterstitialADPlayStart() { Tell(AnalysisType::InterstitialPlayStart); }
    void OnInterstitialADClick() { Tell(AnalysisType::InterstitialClick); }
    void OnInterstitialADPlayEnd() { Tell(AnalysisType::InterstitialPlayEnd); }
    void OnBannerLoaded() { Tell(AnalysisType::BannerLoaded); }
    void OnBannerPlayStart() { Tell(AnalysisType::BannerPlayStart); }
    void OnBannerClick() { Tell(AnalysisType::BannerClick); }
    void OnActionEvent(int action, const std::string& p1, const std::string& p2, const std::string& p3);
    // Turns the numbers into text and calls the form above.
    void OnActionEvent(int action, int p1, int p2, int p3);
    void OnApplicationQuit() override;

private:
    void TellOfLevel(AnalysisType type, int level, int seconds);
};

// ---- accounts ----------------------------------------------------------------------------------------------------------------------

class AccountCenter : public BaseCenter<AccountCenter> {
public:
    // Used in both directions: ShowExitWindow sends one to the service as a request, and
    // CallDidOtherFinished passes one to the listeners.
    enum class ECustomEvent {
        SwitchAccount,
        GotoUserCenter,
        GotoBBS,
        GotoAPPCenter,
        ShowToolbar,
        ShowSDKExitWindow,
        BindingAccount,
        ShowDealView,
        GotoServiceCenter,
        GotoComment,
        Other
    };
    // Give UnBindCallBack the same set that was bound, to take each of them off again.
    struct Callbacks {
        Callback<void(Outcome)> loginFinished;
        Callback<void()> loginCancel;
        Callback<void(int from)> logoutFinished;
        Callback<void(ECustomEvent)> otherFinished;
    };

    void BindCallBack(const Callbacks& given);  // once each
    void UnBindCallBack(const Callbacks& given);
    void ClearCallBack();
    void Login();
    void Logout();
    void ShowExitWindow();
    // False until the service has merged the value "1" under this key, since a missing key reads
    // as empty. The text has to match AccountConst::NativeParamHasExitWindow.
    bool HasExitWindow() const { return GetSDKInfo("NativeParamHasExitWindow") == "1"; }
    std::string GetAccountUDID();  // made and registered when it is first asked for

    // By the service.
    void CallDidLoginFinished(Outcome error) { loginFinished_(error); }
    void CallDidLoginCancel() { loginCancel_(); }
    void CallDidLogoutFinished(int from) { logoutFinished_(from); }
    void CallDidOtherFinished(ECustomEvent event) { otherFinished_(event); }

private:
    // Nothing here takes a listener off after a call, unlike the callbacks of ads. Center::Clear
    // leaves them too; UnBindCallBack or ClearCallBack has to do it.
    Event<Outcome> loginFinished_;
    Event<> loginCancel_;
    Event<int> logoutFinished_;
    Event<ECustomEvent> otherFinished_;
};
namespace AccountConst {
constexpr auto NativeParamUserName = "NativeParamUserName", NativeParamOpenId = "NativeParamOpenId",
               NativeParamAuthToken = "NativeParamAuthToken", NativeParamHasUserCenter = "NativeParamHasUserCenter",
               NativeParamHasServiceCenter = "NativeParamHasServiceCenter", NativeParamHasExitWindow = "NativeParamHasExitWindow";
}

class AccountSDK : public ISDK {
public:
    // Returns no result: the service tells the outcome through CallDidLoginFinished or
    // CallDidLoginCancel.
    virtual void Login() {}
    virtual void Logout() {}
    virtual void OnCustomEvent(AccountCenter::ECustomEvent) {}
};

// ---- notices on the device ---------------------------------------------------------------------------------------------------------

class PushSDK : public ISDK {
public:
    virtual void CancelPush(const std::string& /*key*/) {}
    // Everything comes as arguments here, not through GetOtherInfo. The time is passed on as text,
    // unchecked, so caller and service must agree on its form.
    virtual void LocalPush(const std::string& /*key*/, const std::string& /*content*/, const std::string& /*time*/, int /*pushType*/,
                           int /*repeatUnit*/) {}
};
class ShareSDK : public ISDK {};

// The base class depends on Self, which is why Each has to be called as this->template Each.
template<class Self> class NoticeCenter : public BaseCenter<Self> {
public:
    void CancelPush(const std::string& key) {
        // Goes to every PushSDK of this centre, not just the default one; without any, nothing
        // happens.
        this->template Each<PushSDK>([&](PushSDK& sdk) { sdk.CancelPush(key); });
    }
    void LocalPush(const std::string& key, const std::string& content, const std::string& time, int pushType, int repeatUnit) {
        this->template Each<PushSDK>([&](PushSDK& sdk) { sdk.LocalPush(key, content, time, pushType, repeatUnit); });
    }
};
class PushCenter : public NoticeCenter<PushCenter> {};
// Has its own list of services, apart from PushCenter's: a PushSDK added to one isn't reached
// through the other.
class ShareCenter : public NoticeCenter<ShareCenter> {};

// The five centres, in the order in which they hear of the app.
std::array<std::pair<const char*, Center*>, 5> AllCenters();

}
