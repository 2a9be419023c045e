#pragma once
#include "engine/data/json.h"
#include "minigames/kits/brain_teaser/original/Centres.h"

// The framework's own analytics service: each event becomes a small report to the operator's server.
namespace tqHalcyra::Plugins::Vorsane::VuCore {
using namespace engine;

enum class EVuGAType {
    Init = 100,
    OpenLoading,
    OpenMain,
    LoginSuccess,
    LevelStart = 200,
    LevelEnd,
    LevelTip,
    EndlessLevelStart,
    EndlessLevelEnd,
    LevelSkip,
    LevelGetReward,
    OnlineTime = 300,
    RewardADLoaded = 500,
    RewardADPlayStart,
    RewardADClick,
    RewardADPlayEnd,
    InterstitialADLoaded = 510,
    InterstitialADPlayStart,
    InterstitialADClick,
    InterstitialADPlayEnd,
    BannerADLoaded = 520,
    BannerADPlayStart,
    BannerADClick,
    ActionEvent = 600,
    EXIT = 9000
};

struct VuDataGAApi {
    static std::string URL;  // the server; none: nothing is sent
};

// Builds and sends the reports. With them goes how long the app has run; what hasn't been told yet is kept over a restart.
class VuDataGA : public SingletonBase<VuDataGA> {
public:
    void Init(const std::string& gameKey);
    void AddData(const std::string& key, const std::string& value) { report_.Set(key, value); }
    void Commit(EVuGAType type);
    void AddOnlineTime(float seconds);

private:
    std::string gameKey_;
    Json report_ = Json::object();
    float online_ = 0;
};

class VuTimerBehaviour : public Component {
public:
    void Update() override;

private:
    float elapsed_ = 0;
};

class VuAnalysis : public Sdk::AnalysisSDK {
public:
    std::string appKey;

    void OnEnter() override { VuDataGA::Instance().Init(appKey); }
    void OnCustomEvent(Sdk::AnalysisType type) override;
};

}
