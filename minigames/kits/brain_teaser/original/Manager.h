#pragma once
#include "minigames/kits/brain_teaser/Managers.h"

// What all of the framework stands on: how its managers are reached, and what its game sets once.
namespace tqHalcyra::Plugins::Vorsane::VuCore {
using namespace engine;

Ref<SceneObject> ManagerObject();  // "GameManager", which all managers share and which outlives the scenes

// A manager is a component of that object, made when it is first asked for.
template<class Self, class Base = brainteaser::BaseManager> class BaseManager : public Base {
public:
    static Ref<Self> Instance() {
        static Ref<Self> one;
        if (!one) one = ManagerObject()->template NeedComponent<Self>();
        return one;
    }
};

// One plain object of its class, made when it is first asked for.
template<class Self> class SingletonBase {
public:
    static Self& Instance() {
        static const AtStage stopped(Stage::Stopped, ClearInstance);
        if (!one_) one_ = std::make_unique<Self>();
        return *one_;
    }
    static void ClearInstance() { one_.reset(); }

private:
    static inline std::unique_ptr<Self> one_;
};

namespace EventConst {  // of the EventManager
constexpr int UI_UPDATEVIEW_UPDATE_PROGRESS = 100, APPLICATION_PAUSE = 101;
}
namespace FrameworkConst {
constexpr auto FrameworkVersion = "210826", YES = "1", NO = "0", null = "null";
}

// Starts the framework, and passes on what happens to the app.
class GameManager : public BaseManager<GameManager> {
public:
    static inline std::string GameName = "INIT";
    static inline int GameFrameRate = 60, designWidth = 1080, designHeight = 1920;

    // The app's log is silent from here until this manager goes; errors still count. Nothing depends on `checkQuality`.
    void Init(const std::string& gameName, int frameRate, int width, int height, const Callback<void()>& initCall,
              bool checkQuality = true);
    void InitLuaCall() {}  // the update calls it when the game starts
    void OnGameQualityChanged() {}

    void LateUpdate() override;
    void OnApplicationPause(bool paused) override;
    void OnApplicationFocus(bool focused) override;
    void OnApplicationQuit() override;
    void OnDestroy() override;

private:
    std::optional<bool> logged_;  // whether the log was on before
};

}
