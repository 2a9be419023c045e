/*
 * Passes calls from the game to the added services and brings their answers back. A call first
 * stores its details as text in the centre, then calls the service, which reads them from there;
 * that order matters throughout. Advertising and accounts use only the default service, while
 * analytics and the app's own events go to every suitable one. Ad results return through the
 * CallDid methods, which release the waiting callbacks or pass the event on to AnalysisCenter.
 */
#include "minigames/kits/brain_teaser/original/Centres.h"
#include "engine/data/codec.h"
#include "engine/data/preferences.h"
#include "engine/data/text.h"

namespace tqHalcyra::Plugins::Vorsane::VuCore::Sdk {

// NativeCode is printed before Code, though the struct holds them the other way round: {-5000, 7,
// 12, "x"} gives "[Domain: -5000 NativeCode: 12 Code: 7 Description: x]".
std::string Error::ToString() const {
    return Fill("[Domain: {0} NativeCode: {1} Code: {2} Description: {3}]", Domain, NativeCode, Code, Description);
}

std::array<std::pair<const char*, Center*>, 5> AllCenters() {
    return {{{"AccountCenter", &AccountCenter::Instance()},
             {"ADCenter", &ADCenter::Instance()},
             {"AnalysisCenter", &AnalysisCenter::Instance()},
             {"PushCenter", &PushCenter::Instance()},
             {"ShareCenter", &ShareCenter::Instance()}}};
}

// ---- all centres -------------------------------------------------------------------------------------------------------------------

void Center::AddSDK(const std::shared_ptr<ISDK>& sdk) {
    // Has to be asked before the Add below. The flag is overwritten whatever the caller had set,
    // and sdk must not be null.
    sdk->IsDefault = !GetDefault();
    all_.Add(sdk);
}
void Center::SetDefault(const std::type_info& type) {
    // Compares the exact class: naming a base class doesn't find a service derived from it.
    auto one = std::ranges::find_if(all_, [&](auto& sdk) { return typeid(*sdk) == type; });
    // An unknown type leaves the present default in place.
    if (one == all_.end()) return;
    for (auto& sdk : all_) sdk->IsDefault = sdk == *one;
}
std::shared_ptr<ISDK> Center::GetDefault() const {
    auto one = std::ranges::find_if(all_, [](auto& sdk) { return sdk->IsDefault; });
    return one == all_.end() ? nullptr : *one;
}

std::string Center::Of(const Info& info, const std::string& key) {
    const auto found = info.find(key);
    // A missing key and one stored as empty look the same to the caller.
    return found == info.end() ? "" : found->second;
}
void Center::MergeDiffInfo(const Info& changes) {
    // {a: 1, b: 2} merged with {a: "null", b: "3"} leaves {b: "3"}. A "null" for a key that isn't
    // held is stored as that text.
    for (auto& [key, value] : changes)
        if (value == "null" && sdkInfo_.contains(key)) sdkInfo_.erase(key);
        else sdkInfo_[key] = value;
}

void Center::Clear() {
    // Emptied before the services are told, so they can't read old details in their Clear. The
    // services themselves and sdkInfo_ stay.
    otherInfo_.clear();
    Each<ISDK>([](ISDK& sdk) { sdk.Clear(); });
}
void Center::OnEnter() {
    Each<ISDK>([](ISDK& sdk) { sdk.OnEnter(); });
}
void Center::OnApplicationPause(bool paused) {
    Each<ISDK>([&](ISDK& sdk) { sdk.OnApplicationPause(paused); });
}
void Center::OnApplicationFocus(bool focused) {
    Each<ISDK>([&](ISDK& sdk) { sdk.OnApplicationFocus(focused); });
}
void Center::OnApplicationQuit() {
    Each<ISDK>([](ISDK& sdk) { sdk.OnApplicationQuit(); });
}

// ---- advertising -------------------------------------------------------------------------------------------------------------------

void ADCenter::Add(List<Done>& all, const Done& done) {
    // Empty callbacks are dropped here, which lets Finish call each one untested. An equal one
    // already waiting isn't added again, so asking twice before the end gives one call.
    if (done && std::ranges::none_of(all, [&](auto& each) { return each == done; })) all.Add(done);
}
void ADCenter::Finish(List<Done>& all, Outcome error) {
    // The list is emptied before the first call. A callback may thus start another ad and wait for
    // its end, without disturbing this loop or being called in it.
    for (auto& each : std::exchange(all, {})) each(error);
}
void ADCenter::ClearByTarget(const Ref<Object>& owner) {
    // Callbacks made without an object have an empty owner; without the first test an empty
    // argument would match and remove them all.
    for (auto* all : {&rewards_, &interstitials_}) std::erase_if(*all, [&](auto& each) { return owner && each.owner == owner; });
}

void ADCenter::PreloadRewardAD(const std::string& name) {
    SetOtherInfo(ADConst::ParamVideoName, name);
    // Preloading and playing call the same method of the service; only this detail tells them
    // apart.
    SetOtherInfo(ADConst::ParamVideoInit, "true");
    if (auto sdk = Default<ADSDK>()) sdk->PlayRewardAD();
}
void ADCenter::PlayRewardAD(const std::string& name, bool horizontal, const std::string& userId, const Done& done) {
    // Added before the service is called, as the end may come within that call, and does come at
    // once when there is no service.
    Add(rewards_, done);
    SetOtherInfo(ADConst::ParamVideoName, name);
    SetOtherInfo(ADConst::ParamVideoOrientation, horizontal ? "true" : "false");
    SetOtherInfo(ADConst::ParamUserID, userId);
    SetOtherInfo(ADConst::ParamVideoInit, "false");
    if (auto sdk = Default<ADSDK>()) sdk->PlayRewardAD();
    else CallDidGameRewardADEvent(ADEvent::CallFinish, nullptr, true);
}
void ADCenter::PreloadInterstitialAD(const std::string& name) {
    SetOtherInfo(ADConst::ParamVideoName, name);
    SetOtherInfo(ADConst::ParamVideoInit, "true");
    if (auto sdk = Default<ADSDK>()) sdk->PlayInterstitialAD();
}
void ADCenter::PlayInterstitialAD(const std::string& name, const Done& done) {
    // Orientation and user id aren't set here, so those details still hold what the last rewarded
    // ad left.
    Add(interstitials_, done);
    SetOtherInfo(ADConst::ParamVideoName, name);
    SetOtherInfo(ADConst::ParamVideoInit, "false");
    if (auto sdk = Default<ADSDK>()) sdk->PlayInterstitialAD();
    else CallDidGameInterstitialADEvent(ADEvent::CallFinish, nullptr, true);
}
void ADCenter::PlayBannerAD(const std::string& name) {
    SetOtherInfo(ADConst::ParamVideoName, name);
    SetOtherInfo(ADConst::ParamVideoInit, "false");
    if (auto sdk = Default<ADSDK>()) sdk->PlayBannerAD();
}
void ADCenter::RemoveBannerAD(const std::string& name, bool destroy) {
    SetOtherInfo(ADConst::ParamVideoName, name);
    // Capitalised, unlike the "true" and "false" of the other details, so a service has to compare
    // with these exact texts.
    SetOtherInfo(ADConst::ParamBannerDestroy, destroy ? "True" : "False");
    if (auto sdk = Default<ADSDK>()) sdk->RemoveBannerAD();
}
bool ADCenter::IsRewardADLoaded(const std::string& name) const {
    auto sdk = Default<ADSDK>();
    // Without a service the answer is yes, because PlayRewardAD then ends at once with success.
    return !sdk || sdk->IsRewardADLoaded(name);
}
bool ADCenter::IsInterstitialADLoaded(const std::string& name) const {
    auto sdk = Default<ADSDK>();
    return !sdk || sdk->IsInterstitialADLoaded(name);
}
bool ADCenter::IsBannerADLoaded(const std::string& name) const {
    auto sdk = Default<ADSDK>();
    return !sdk || sdk->IsBannerADLoaded(name);
}

void ADCenter::CallDidGameRewardADEvent(ADEvent event, Outcome error, bool report) {
    auto& analysis = AnalysisCenter::Instance();
    // Comes before the test of `report`, so callbacks are released even when analytics isn't to
    // hear. A null error tells them the ad went well.
    if (event == ADEvent::CallFinish) return Finish(rewards_, error);
    if (!report) return;
    // Failed loads, failed plays and Reward match none of these tests and pass without effect.
    if (event == ADEvent::LoadedSuccess) analysis.OnRewardADLoaded();
    if (event == ADEvent::PlayStart) analysis.OnRewardADPlayStart();
    if (event == ADEvent::PlayEnd) analysis.OnRewardADPlayEnd();
    if (event == ADEvent::Click) analysis.OnRewardADClick();
}
void ADCenter::CallDidGameInterstitialADEvent(ADEvent event, Outcome error, bool report) {
    auto& analysis = AnalysisCenter::Instance();
    // Releases only those waiting for interstitials; callbacks of rewarded ads stay.
    if (event == ADEvent::CallFinish) return Finish(interstitials_, error);
    if (!report) return;
    if (event == ADEvent::LoadedSuccess) analysis.OnInterstitialADLoaded();
    if (event == ADEvent::PlayStart) analysis.OnInterstitialADPlayStart();
    if (event == ADEvent::PlayEnd) analysis.OnInterstitialADPlayEnd();
    if (event == ADEvent::Click) analysis.OnInterstitialADClick();
}
// Banners have no waiting callbacks, so the outcome isn't used and CallFinish does nothing.
void ADCenter::CallDidGameBannerADEvent(ADEvent event, Outcome, bool report) {
    auto& analysis = AnalysisCenter::Instance();
    if (!report) return;
    if (event == ADEvent::LoadedSuccess) analysis.OnBannerLoaded();
    if (event == ADEvent::PlayStart) analysis.OnBannerPlayStart();
    if (event == ADEvent::Click) analysis.OnBannerClick();
}

// ---- analytics ---------------------------------------------------------------------------------------------------------------------

using namespace AnalysisConst;

static std::string YesOrNo(bool yes) { return yes ? YES : NO; }

void AnalysisCenter::OnCustomEvent(AnalysisType type) {
    // Every analytics service hears it, not only the default one.
    Each<AnalysisSDK>([&](AnalysisSDK& sdk) { sdk.OnCustomEvent(type); });
}
void AnalysisCenter::Tell(AnalysisType type, Details details) {
    // Details of earlier calls stay unless overwritten. The open id stored by OnLoginSuccess is
    // thus still there when a later OnLevelEnd is reported.
    for (auto& [key, value] : details) SetOtherInfo(key, value);
    OnCustomEvent(type);
}
void AnalysisCenter::TellCustom(const std::string& type, Details details) {
    // The event type is the same for all custom events; this detail names the particular one.
    SetOtherInfo(ParamCustom, type);
    Tell(AnalysisType::Custom, details);
}
void AnalysisCenter::TellOfLevel(AnalysisType type, int level, int seconds) {
    Tell(type, {{ParamLevel, std::to_string(level)}, {ParamLevelTime, std::to_string(seconds)}});
}

void AnalysisCenter::OnRegisterSuccess(const std::string& guid, const std::string& openId, const std::string& method) {
    Tell(AnalysisType::CompletedRegistration, {{ParamGUID, guid}, {ParamOpenID, openId}, {ParamRegisterMethod, method}});
}
void AnalysisCenter::OnLoginSuccess(const std::string& guid, const std::string& openId, int level, int gold) {
    Tell(AnalysisType::LoginSuccess,
         {{ParamGUID, guid}, {ParamOpenID, openId}, {ParamLevel, std::to_string(level)}, {ParamGold, std::to_string(gold)}});
}
void AnalysisCenter::OnLevelStart(const std::string& level) { Tell(AnalysisType::LevelStart, {{ParamLevel, level}}); }
void AnalysisCenter::OnLevelEnd(int level, bool won, int seconds) {
    // Must be stored before TellOfLevel, which sends the event. OnLevelEnd(12, true, 95) gives
    // ParamRes "1", ParamLevel "12" and ParamLevelTime "95".
    SetOtherInfo(ParamRes, YesOrNo(won));
    TellOfLevel(AnalysisType::LevelEnd, level, seconds);
}
void AnalysisCenter::OnLevelGetReward(int level, bool forAd) {
    Tell(AnalysisType::LevelGetReward, {{ParamLevel, std::to_string(level)}, {ParamIsMultiple, YesOrNo(forAd)}});
}
void AnalysisCenter::OnCompletedTutorial(const std::string& id, bool success) {
    Tell(AnalysisType::CompletedTutorial, {{ParamTutorialID, id}, {ParamTutorialRes, YesOrNo(success)}});
}
void AnalysisCenter::OnActionEvent(int action, const std::string& p1, const std::string& p2, const std::string& p3) {
    Tell(AnalysisType::ActionEvent, {{ActionId, std::to_string(action)}, {Param1, p1}, {Param2, p2}, {Param3, p3}});
}
void AnalysisCenter::OnActionEvent(int action, int p1, int p2, int p3) {
    OnActionEvent(action, std::to_string(p1), std::to_string(p2), std::to_string(p3));
}
void AnalysisCenter::OnApplicationQuit() {
    // The services hear of the quit first and get the Exit event after it, so they must still take
    // events then.
    Center::OnApplicationQuit();
    Tell(AnalysisType::Exit);
}

// ---- accounts ----------------------------------------------------------------------------------------------------------------------

void AccountCenter::BindCallBack(const Callbacks& given) {
    // Taking them off first keeps one entry for each callback when the same set is bound again.
    UnBindCallBack(given);
    loginFinished_.Add(given.loginFinished);
    loginCancel_.Add(given.loginCancel);
    logoutFinished_.Add(given.logoutFinished);
    otherFinished_.Add(given.otherFinished);
}
void AccountCenter::UnBindCallBack(const Callbacks& given) {
    loginFinished_.Remove(given.loginFinished);
    loginCancel_.Remove(given.loginCancel);
    logoutFinished_.Remove(given.logoutFinished);
    otherFinished_.Remove(given.otherFinished);
}
void AccountCenter::ClearCallBack() {
    loginFinished_.Clear();
    loginCancel_.Clear();
    logoutFinished_.Clear();
    otherFinished_.Clear();
}

void AccountCenter::Login() {
    // Without an account service nothing happens, and no callback is called either.
    if (auto sdk = Default<AccountSDK>()) sdk->Login();
}
void AccountCenter::Logout() {
    if (auto sdk = Default<AccountSDK>()) sdk->Logout();
}
void AccountCenter::ShowExitWindow() {
    if (auto sdk = Default<AccountSDK>()) sdk->OnCustomEvent(ECustomEvent::ShowSDKExitWindow);
}

std::string AccountCenter::GetAccountUDID() {
    constexpr auto key = "account_udid";
    std::string id = Preferences::GetText(key);
    if (!id.empty()) return id;
    id = Guid();
    // Stored before the registration is told, so a listener that asks for the id meanwhile gets
    // this one instead of making another.
    Preferences::SetText(key, id);
    Preferences::FlushSoon();
    // The new id serves as both guid and open id.
    AnalysisCenter::Instance().OnRegisterSuccess(id, id, "auto");
    return id;
}

}
