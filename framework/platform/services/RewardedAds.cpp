#include "framework/platform/services/RewardedAds.h"

#include "engine/core/begins-anew.h"
#include "engine/data/text.h"
#include "framework/platform/KeptCallback.h"
#include "framework/platform/services/PushService.h"

DESCRIBE(AdLibrary::RewardedAd) {}
DESCRIBE(AdsEvent) {
    STATE(OnAdLoaded, OnAdFailedToLoad, OnAdOpening, OnAdFailedToShow, OnUserEarnedReward, OnAdClosed)
    METHODS(InvokeOnAdLoaded, InvokeOnAdFailedToLoad, InvokeOnAdOpening, InvokeOnAdFailedToShow, InvokeOnUserEarnedReward, InvokeOnAdClosed)
}
DESCRIBE(GoogleMobileAds::AdMob) {
    VIEWS(Instance)
    METHODS(Initialize, RequestAndLoadRewardedAd, GetAdsEventByUuid, RemoveAdsEventByUuid, ShowWithRewardAction, PAMRewardedAdValueTest,
            PrintStatus, ShowMediationTestSuite)
}
DESCRIBE(AdmobCutComponent, engine::Component) {}

namespace GoogleMobileAds {
using Zenqa::ToMainThread;
using Ad = AdLibrary::Ad;
using Failure = AdLibrary::Failure;

static std::shared_ptr<AdMob> ads;
static const BeginsAnew theAds(ads);

static void TrackStep(const char* parameter, int value) { CloudService::current->LogEvent("Rewarded_Ad_Load", parameter, value); }

std::shared_ptr<AdMob> AdMob::Instance() {
    if (!ads) ads = std::make_shared<AdMob>();
    return ads;
}

void AdMob::Initialize(Callback<void()> callback) {
    LogInfo("The ad library's initialisation starts");
    AdLibrary::current->Initialize(ToMainThread<AdLibrary::Adapters>([](AdLibrary::Adapters adapters) {
        for (auto& [name, ready] : adapters) LogInfo("Adapter: " + name + (ready ? " is initialized." : " not ready."));
        Instance()->initCallback.Try();
    }));
    initCallback = callback;
}

std::shared_ptr<AdsEvent> AdMob::GetAdsEventByUuid(int uuid) {
    const auto found = adsEventDic.find(uuid);
    return found == adsEventDic.end() ? nullptr : found->second;
}

void AdMob::RequestAndLoadRewardedAd(const std::string& adUnitId, int uuid, Callback<void(Ad)> registerEvent) {
    LogWarning(Fill("adUnitId={0}, uuid={1}", adUnitId, uuid));
    if (adsEventDic.contains(uuid)) return LogError(Fill("uuid:{0}已经存在,不能创建!!", uuid));

    // The ad must not keep its handlers, which may keep the ad. Once the request is removed, nobody listens.
    const std::weak_ptr request = adsEventDic[uuid] = std::make_shared<AdsEvent>();
    auto events = [request, uuid] {
        const auto known = Instance()->GetAdsEventByUuid(uuid);
        return known && known == request.lock() ? known : std::make_shared<AdsEvent>();
    };
    auto loaded = [=](Ad ad, Failure error) {
        const auto listeners = events();
        TrackStep("Rewarded_Ad_Load_Enter", 0);
        LogWarning("Register RewardedAd");
        registerEvent.Try(ad);
        Instance()->OnLoad(*listeners, ad, error);
    };
    auto later = [=](AdLibrary::Report report) { Instance()->OnReport(*events(), report); };
    Guarded("RequestAndLoadRewardedAd Error",
            [&] { AdLibrary::current->LoadRewarded(adUnitId, ToMainThread<Ad, Failure>(loaded), ToMainThread<AdLibrary::Report>(later)); });
}

void AdMob::OnLoad(AdsEvent& events, Ad ad, const Failure& error) {
    if (error) {
        PrintStatus("Rewarded ad failed to load with error: " + *error);
        events.InvokeOnAdFailedToLoad(ad, *error);
        TrackStep("Rewarded_Ad_Load_Fail", 1);
    } else if (!ad) {
        events.InvokeOnAdFailedToLoad(nullptr, "load fail!!");
        TrackStep("Rewarded_Ad_Load_Fail", 2);
    } else {
        events.InvokeOnAdLoaded(ad);
        PrintStatus("Rewarded ad loaded.");
    }
}

void AdMob::OnReport(AdsEvent& events, const AdLibrary::Report& report) {
    switch (report.what) {
    case AdLibrary::Report::Opened:
        PrintStatus("Rewarded ad opening.");
        events.InvokeOnAdOpening(report.ad);
        return TrackStep("Rewarded_Ad_Load_Opening", 3);
    case AdLibrary::Report::Closed:
        PrintStatus("Rewarded ad closed.");
        events.InvokeOnAdClosed(report.ad);
        return TrackStep("Rewarded_Ad_Load_Closed", 4);
    case AdLibrary::Report::FailedToShow:
        PrintStatus("Rewarded ad failed to show with error: " + report.text);
        events.InvokeOnAdFailedToShow(report.ad, report.text);
        return TrackStep("Rewarded_Ad_Load_FailedToShow", 5);
    case AdLibrary::Report::Paid:
        const double value = double(report.micros) / 1e6;
        PrintStatus(Fill("{0} (currency: {1}, value: {2}", "Rewarded ad received a paid event.", report.text, value));
        PAMRewardedAdValueTest(value);
        return TrackStep("Rewarded_Ad_Load_EarnedReward", 6);
    }
}

void AdMob::ShowWithRewardAction(SharedRef<AdLibrary::RewardedAd> ad, Callback<void()> rewardAction) {
    ad->Show(ToMainThread<>(rewardAction));
}

void AdMob::PAMRewardedAdValueTest(double value) {
    constexpr const char* name = "PAM_Rewarded_Ad_Impression_Value";
    CloudService::current->LogEvent(name, name, value);
}

void AdMob::ShowMediationTestSuite() {
    AdLibrary::current->OpenInspector([](Failure error) {
        if (error) LogInfo(*error);
    });
}

}
