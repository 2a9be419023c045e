#pragma once
#include "engine/core/asset.h"

// The library of the crash-reporting service.
class CrashAgent {
public:
    static inline std::shared_ptr<CrashAgent> current;

    virtual ~CrashAgent() = default;
    virtual std::string serviceName() = 0;
    virtual void Init(const std::string& appId) = 0;
    virtual void CaptureUnhandledExceptions() = 0;
    virtual void Log(engine::LogLevel level, const std::string& line) = 0;
    virtual void SetScene(int tag) = 0;
};

// For those who listen to the agent's log.
struct BuglyCallback {
    virtual ~BuglyCallback() = default;
    virtual void OnApplicationLogCallbackHandler(const std::string& condition, const std::string& stackTrace, engine::LogLevel type) = 0;
};

namespace com::bugly::sdk {

// The app id under which each distribution channel reports.
struct BuglyCfg {
    struct BuglyChannelCfg : std::enable_shared_from_this<BuglyChannelCfg> {
        static constexpr int iOS = 8, Android = 11;
        std::string channelTag, appID, appKey, debugAppID, debugAppKey;
        int platform = Android;
    };
    engine::List<engine::SharedRef<BuglyChannelCfg>> channels;

    std::shared_ptr<BuglyChannelCfg> GetBuglyChannelCfg(const std::string& channelTag) const;  // none is logged
};

// The same as content.
class BuglyChannelAsset : public engine::DataAsset {
public:
    BuglyCfg buglyCfg;
    std::shared_ptr<BuglyCfg::BuglyChannelCfg> GetBuglyChannelCfg(const std::string& tag) const { return buglyCfg.GetBuglyChannelCfg(tag); }
};

}

// Starts the agent with the channel's app id, once the privacy agreement is accepted.
class BuglyInitializerEx : public engine::Component {
public:
    using ChannelCfg = com::bugly::sdk::BuglyCfg::BuglyChannelCfg;
    std::string BuglyAppIDForiOS = "b62e08f3d1", BuglyAppIDForAndroid = "7c1d5b0a94";
    engine::Ref<com::bugly::sdk::BuglyChannelAsset> buglyChannelAsset;
    std::string currentChannelTag = "com.tq.tolvesk";
    std::string defaultAndroidChannelTag = "com.tq.tolvesk", defaultiOSChannelTag = "com.zenqa.quillon";
    engine::SharedRef<ChannelCfg> currentBuglyCfg;

    void Start() override { StartRoutine(CheckAgreePri()); }
    void Init();
    void InitBuglyCfg();
    void InitBuglySDK();
    void SetAppID(const std::string& appID);

private:
    engine::Routine CheckAgreePri();
};
