#pragma once
#include "engine/core/component.h"
#include "engine/data/jobs.h"

// The client library of the advertising service. It may report on any thread.
class AdLibrary {
public:
    // A loaded one, as scripts pass it about.
    struct RewardedAd {
        virtual ~RewardedAd() = default;
        virtual void Show(std::function<void()> rewarded) = 0;
    };
    using Ad = std::shared_ptr<RewardedAd>;
    using Failure = std::optional<std::string>;    // its message
    using Adapters = std::map<std::string, bool>;  // whether each class is ready
    struct Report {
        enum { Opened, Closed, FailedToShow, Paid } what;
        Ad ad;
        std::string text;    // why it failed, or the currency
        int64_t micros = 0;  // what was paid, in millionths
    };
    static inline std::shared_ptr<AdLibrary> current;

    virtual ~AdLibrary() = default;
    virtual void Initialize(std::function<void(Adapters)> done) = 0;
    virtual void LoadRewarded(const std::string& unitId, std::function<void(Ad, Failure)> loaded, std::function<void(Report)> later) = 0;
    virtual void OpenInspector(std::function<void(Failure)> closed) = 0;
};

// What happens to the ad of one request.
class AdsEvent : public std::enable_shared_from_this<AdsEvent> {
public:
    using Ad = AdLibrary::Ad;
    engine::Event<Ad> OnAdLoaded, OnAdOpening, OnUserEarnedReward, OnAdClosed;
    engine::Event<Ad, std::string> OnAdFailedToLoad, OnAdFailedToShow;

    void InvokeOnAdLoaded(Ad ad) { OnAdLoaded(ad); }
    void InvokeOnAdFailedToLoad(Ad ad, std::string message) { OnAdFailedToLoad(ad, message); }
    void InvokeOnAdOpening(Ad ad) { OnAdOpening(ad); }
    void InvokeOnAdFailedToShow(Ad ad, std::string message) { OnAdFailedToShow(ad, message); }
    void InvokeOnUserEarnedReward(Ad ad) { OnUserEarnedReward(ad); }
    void InvokeOnAdClosed(Ad ad) { OnAdClosed(ad); }

    // The lists belong to the main thread, where scripts reach them. Another one changes them by way of this.
    void Change(std::function<void(AdsEvent&)> change) {
        engine::MainThread::Post([self = weak_from_this(), change] {
            if (auto events = self.lock()) change(*events);
        });
    }
};

namespace GoogleMobileAds {
using namespace engine;

// Loads and shows rewarded ads, and reports each step to the cloud service's analytics. All callbacks come on the main thread.
class AdMob {
public:
    static std::shared_ptr<AdMob> Instance();

    void Initialize(Callback<void()> callback);
    // `uuid` is the caller's name for the request, and is taken until it is removed. `registerEvent` gets the ad, or none.
    void RequestAndLoadRewardedAd(const std::string& adUnitId, int uuid, Callback<void(AdLibrary::Ad)> registerEvent);
    std::shared_ptr<AdsEvent> GetAdsEventByUuid(int uuid);
    void RemoveAdsEventByUuid(int uuid) { adsEventDic.erase(uuid); }
    void ShowWithRewardAction(SharedRef<AdLibrary::RewardedAd> ad, Callback<void()> rewardAction);
    void PAMRewardedAdValueTest(double value);
    void PrintStatus(const std::string& message) { LogInfo("message:" + message); }
    void ShowMediationTestSuite();

private:
    void OnLoad(AdsEvent& events, AdLibrary::Ad ad, const AdLibrary::Failure& error);
    void OnReport(AdsEvent& events, const AdLibrary::Report& report);

    Callback<void()> initCallback;
    std::map<int, std::shared_ptr<AdsEvent>> adsEventDic;
};

}

// Requests one ad when it starts.
class AdmobCutComponent : public engine::Component {
public:
    void Start() override { GoogleMobileAds::AdMob::Instance()->RequestAndLoadRewardedAd("", 0, {}); }
};
