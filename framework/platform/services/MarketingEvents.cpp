#include "framework/platform/services/MarketingEvents.h"

#include "engine/core/engine.h"
#include "engine/data/text.h"

DESCRIBE(com::zenqa::sdk::FacebookAndroid) {
    METHODS(Init, OpenEventLog, LogCustomEvent, logCustomEventWithRechargeValue, LogAchieveLevelEvent, LogCompleteRegistrationEvent,
            LogCompleteTutorialEvent, LogUnlockAchievementEvent, LogRechargeEvent, LogPurchaseWithUSD, LogAddPaymentInfoEventWithValue)
}
DESCRIBE(com::zenqa::sdk::TiktokAndroid) {
    METHODS(Init, TrackCustomEvent, TrackAchieveLevelEvent, TrackCheckoutEvent, TrackCompleteTutorialEvent, TrackLoginEvent, TrackPurchase)
}
DESCRIBE(com::zenqa::sdk::Facebook, com::zenqa::sdk::FacebookAndroid) {}
DESCRIBE(com::zenqa::sdk::Tiktok, com::zenqa::sdk::TiktokAndroid) {}

namespace com::zenqa::sdk {
using namespace engine;

static const AtStage marketingEnds(Stage::Stopped, [] {
    FacebookAndroid::java.Forget();
    TiktokAndroid::java.Forget();
});

void FacebookAndroid::OpenEventLog() {
    LogInfo("---- OpenEventLog ----");
    if (java) Guarded("FacebookAndroid OpenEventLog", [] { Java::Activity().Call("OpenFbEventLog"); });
}

void FacebookAndroid::logCustomEventWithRechargeValue(T eventName, const std::string& currency, double rechargeValue) {
    LogCustomEvent(eventName, Fill("fb_currency:{0},_valueToSum:{1}", currency, rechargeValue));
}

}
