#pragma once
#include "framework/platform/services/JavaFacade.h"

// Marketing events, each passed on as it is. Scripts call the facades, which have all that their Android sides have.
namespace com::zenqa::sdk {

// To the social network's app-event logging.
struct FacebookAndroid {
    using T = const std::optional<std::string>&;
    static inline Zenqa::JavaFacade java{"com.zenqa.Facebook.FacebookLogger"};

    static void Init() { java.Init(); }
    static void OpenEventLog();
    static void LogCustomEvent(T key, T value) { java.Call("FacebookAndroid LogCustomEvent: ", "logCustomEvent", key, value); }
    static void logCustomEventWithRechargeValue(T eventName, const std::string& currency, double rechargeValue);
    static void LogAchieveLevelEvent(T level) { java.Call("", "logAchieveLevelEvent", level); }
    static void LogCompleteRegistrationEvent(T registrationMethod) { java.Call("", "logCompleteRegistrationEvent", registrationMethod); }
    static void LogCompleteTutorialEvent(T data, T id, bool success) { java.Call("", "logCompleteTutorialEvent", data, id, success); }
    static void LogUnlockAchievementEvent(T description) { java.Call("", "logUnlockAchievementEvent", description); }

    // Accepted, and passed on to nobody.
    using Any = const engine::Value&;
    static void LogRechargeEvent(Any /*goodsId*/, Any /*price*/) {}
    static void LogPurchaseWithUSD(Any /*amount*/, Any /*goodsId*/, Any /*currency*/) {}
    static void LogAddPaymentInfoEventWithValue(Any /*success*/, Any /*addValue*/) {}
};
struct Facebook : FacebookAndroid {};

// To the video-ad platform's event tracking.
struct TiktokAndroid {
    using T = const std::optional<std::string>&;
    static inline Zenqa::JavaFacade java{"com.zenqa.Tiktok.TiktokProxy"};

    static void Init() { java.Init(); }
    static void TrackCustomEvent(T name, T jsonData) { java.Call("TiktokAndroid TrackCustomEvent: ", "trackCustomEvent", name, jsonData); }
    static void TrackAchieveLevelEvent(T jsonData) { java.Call("", "trackAchieveLevelEvent", jsonData); }
    static void TrackCheckoutEvent(T jsonData) { java.Call("", "trackCheckoutEvent", jsonData); }
    static void TrackCompleteTutorialEvent(T jsonData) { java.Call("", "trackCompleteTutorialEvent", jsonData); }
    static void TrackLoginEvent(T jsonData) { java.Call("", "trackLoginEvent", jsonData); }
    static void TrackPurchase(T jsonData) { java.Call("", "trackPurchase", jsonData); }
};
struct Tiktok : TiktokAndroid {};

}
