#pragma once
#include "engine/draw/camera.h"
#include "engine/draw/particles.h"
#include "engine/ui/graphic.h"

namespace FaHemborel {
using namespace engine;

// The level's screen. It hands result and restart to the entry, and furnishes the level.
class IngameUi : public Component {
public:
    using Action = Callback<void(List<Value>)>;
    Action messager, replayer;
    static inline int levelId = 0;    // set before the level starts
    Ref<ParticleSystem> peff, peff2;  // at a win
    Ref<SceneObject> Levelcompletepanel, PrivacyPolicy;
    Ref<Transform> coinspos;  // where collected coins fly to
    Ref<Text> coinscount, LevelText;
    int coins = 0;
    Ref<Camera> cam;
    Ref<Template> environment;
    Ref<SceneObject> envInstance;
    std::string privacyPage;  // its address; none: no page opens

    void Start() override;
    void OnDestroy() override;
    void SetMessageAction(Action action) { messager = std::move(action); }
    void SetReplayAction(Action action) { replayer = std::move(action); }
    void Levelcomplete();
    void AddCoin();
    void peffect();

    void onRetryButtonPress() { replayer({Value()}); }
    void onHomeButtonPress() { messager({false, 0}); }
    void onNextButtonPress();
    void NextButton() { onNextButtonPress(); }
    void menuNext();
    void levelfail_ads();
    void PrivacyPolicyy();

private:
    Routine TellOfTheWin();
};

// Counts the parked cars, and tells once when all spots are taken.
class GameManager : public Component {
public:
    int coins = 0, count = 0, totalcars = 0;  // coins that reached the counter, cars on their spots, spots
    Ref<IngameUi> UI;
    List<Ref<SceneObject>> plat, ggg, obs1;  // the ground, the coins, and obstacles of a kind of their own
    Ref<Transform> cam;
    bool stop = false;

    void Awake() override;
    void Start() override;
    void LateUpdate() override;
    void AdsComplete();
};

}
