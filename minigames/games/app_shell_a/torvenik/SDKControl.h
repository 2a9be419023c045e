#pragma once
#include "minigames/kits/shell_a/AdRequest.h"

namespace TorvenikEnter {
using namespace engine;

enum class AdType { BANNER, VIDEO, SPLASH, INTERSTITIAL };
enum class LevelStatus { Start, Finish, Fail };

// A service for adverts and statistics. None is installed.
class IBaseSDK {
public:
    virtual ~IBaseSDK() = default;
    virtual void LoadAd() = 0;
    virtual void HideAd(AdType adType) = 0;
    virtual void DoStatisticsEvent(const std::string& id, const std::string& name, const std::string& value) = 0;
    virtual void DoStatisticsLevel(int level, LevelStatus status) = 0;
    virtual void DoVibration(int time) = 0;
    virtual void DoShare(const std::string& msgs) = 0;
};

// Asks that service. Its object is named "SDKControl", as the platform sends the answers there; without a service none comes.
class SDKControl : public Component {
public:
    static Ref<SDKControl> Instance();
    std::shared_ptr<IBaseSDK> baseSDK;
    bool videoAdPlayingBool = false;
    bool showInieBool = false;  // an interstitial is due
    int showInieTime = 60;

    void ShowAd(AdType type, Callback<void(bool)> callback = {});
    void LoadAd() {
        loadAdBool = true;
        loadNum2 = 0;
    }
    void HideAd(AdType adType);
    void DoVibration(int time);
    void DoShare(const std::string& msgs);
    void DoStatisticsEvent(const std::string& id, const std::string& name, const std::string& value);
    void DoStatisticsEvent(const std::string& id, const std::string& name, const std::string& key,
                           const std::string& value);  // {key: value}
    void DoStatisticsLevel(LevelStatus status);
    void TellWatched(const std::string& adUnit, bool complete);

    // From the platform:
    void OnAdCallBack(const std::string& isSuccess);
    void OnNoAdTip();
    void VideoAdPlaying() { videoAdPlayingBool = true; }
    void ShowInieTimeNum(const std::string& time);
    void ShowInieTimeInit() { showInieBool = false; }
    void HasNotchAt(const std::string&) {}

    void Awake() override;
    void Update() override;

private:
    void TellKind(const std::string& done);

    shella::AdRequest adCallBack;
    AdType mType = AdType::BANNER;  // asked for last
    bool loadAdBool = false;        // tries to load one, a few times
    int loadTime2 = 0, loadNum2 = 0;
};

}
