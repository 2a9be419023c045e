#include "framework/platform/services/CrashReporter.h"

#include "engine/device/app.h"
#include "framework/platform/GameConfig.h"
#include "framework/platform/sdk/ZenqaSDK.h"

using namespace engine;
using com::bugly::sdk::BuglyCfg;

DESCRIBE(com::bugly::sdk::BuglyCfg::BuglyChannelCfg) { FIELDS(channelTag, appID, appKey, debugAppID, debugAppKey, platform) }
DESCRIBE(com::bugly::sdk::BuglyCfg) {
    FIELDS(channels)
    METHODS(GetBuglyChannelCfg)
}
DESCRIBE(com::bugly::sdk::BuglyChannelAsset, DataAsset) {
    FIELDS(buglyCfg)
    METHODS(GetBuglyChannelCfg)
}
DESCRIBE(BuglyInitializerEx, Component) {
    FIELDS(BuglyAppIDForiOS, BuglyAppIDForAndroid, buglyChannelAsset)
    STATE(currentChannelTag, defaultAndroidChannelTag, defaultiOSChannelTag, currentBuglyCfg)
    METHODS(Init, InitBuglyCfg, InitBuglySDK, SetAppID)
}

std::shared_ptr<BuglyCfg::BuglyChannelCfg> BuglyCfg::GetBuglyChannelCfg(const std::string& channelTag) const {
    for (auto& channel : channels)
        if (channel && channel->channelTag == channelTag) return channel;
    LogError(channels.empty() ? "No channel data is configured for crash reports" : "The channel tag is misconfigured: " + channelTag);
    return nullptr;
}

Routine BuglyInitializerEx::CheckAgreePri() {
    co_await Until([] {
        const auto sdk = Zenqa::ZenqaSDK::Instance();
        return !sdk || sdk->GetIsAgreePri();
    });
    Init();
}

void BuglyInitializerEx::Init() {
    constexpr int sceneTag = 3450;
    CrashAgent::current->Log(LogLevel::Info, "The initialiser starts");
    InitBuglyCfg();
    InitBuglySDK();
    CrashAgent::current->Log(LogLevel::Warning, "The set-up is done");
    CrashAgent::current->SetScene(sceneTag);
}

void BuglyInitializerEx::InitBuglyCfg() {
    const auto config = GameConfig::Instance();
    currentChannelTag = config->TryGetString("CHANNEL_TAG", defaultAndroidChannelTag);
    if (!config->values.Has("CHANNEL_TAG")) LogError("未配置 CHANNEL_TAG，使用:" + currentChannelTag);
    LogInfo("channel tag:" + currentChannelTag);
    if (buglyChannelAsset) currentBuglyCfg = buglyChannelAsset->GetBuglyChannelCfg(currentChannelTag);
    if (!currentBuglyCfg) return;

    const auto running = App::platform();
    const bool fits = (running == Platform::Android && currentBuglyCfg->platform == ChannelCfg::Android) ||
                      (running == Platform::IPhone && currentBuglyCfg->platform == ChannelCfg::iOS);
    if (!fits) return LogError("选择的渠道:" + currentChannelTag + "与当前平台不一致:" + EnumName(running));
    SetAppID(currentBuglyCfg->appID);
    if (config->TryGetBool("ENABLE_Zenqa_DEBUG_MODE", false)) SetAppID(currentBuglyCfg->debugAppID);
}

void BuglyInitializerEx::SetAppID(const std::string& appID) {
    if (!currentBuglyCfg) return;
    if (currentBuglyCfg->platform == ChannelCfg::iOS) BuglyAppIDForiOS = appID;
    if (currentBuglyCfg->platform == ChannelCfg::Android) BuglyAppIDForAndroid = appID;
    LogInfo(Format("App id for crash reports: Android {}, iOS {}", BuglyAppIDForAndroid, BuglyAppIDForiOS));
}

void BuglyInitializerEx::InitBuglySDK() {
    auto& agent = *CrashAgent::current;
    agent.Init(BuglyAppIDForAndroid);
    agent.CaptureUnhandledExceptions();
    agent.Log(LogLevel::Info, "The agent is initialised");
    if (auto sdk = Zenqa::ZenqaSDK::Instance()) sdk->StartEvent("openSDK", "ver=" + agent.serviceName());
}
