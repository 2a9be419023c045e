#include "minigames/games/casual/fahemborel/IngameUi.h"
#include "engine/animation/tween.h"
#include "engine/data/preferences.h"
#include "engine/device/app.h"
#include "engine/math/random.h"
#include "minigames/games/casual/fahemborel/Cars.h"
#include "minigames/games/casual/fahemborel/FaHemborelEnter.h"
#include "minigames/games/casual/fahemborel/Panels.h"

DESCRIBE(FaHemborel::IngameUi, engine::Component) {
    FIELDS(peff, peff2, Levelcompletepanel, PrivacyPolicy, coinspos, coinscount, LevelText, environment, privacyPage)
    STATE(messager, replayer, coins, cam, envInstance)
    STATICS(levelId)
    METHODS(SetMessageAction, SetReplayAction, Levelcomplete, peffect, onRetryButtonPress, onHomeButtonPress, onNextButtonPress, NextButton)
    METHODS(menuNext, levelfail_ads, PrivacyPolicyy)
}
DESCRIBE(FaHemborel::GameManager, engine::Component) {
    STATE(coins, count, totalcars, UI, plat, ggg, obs1, cam, stop)
    METHODS(AdsComplete)
}

namespace FaHemborel {

constexpr float WinSeconds = 0.5f;
constexpr int LevelsWithALowRoad[] = {17, 21, 31, 32, 41, 62, 77};

// ---- the level's screen ----------------------------------------------------------------------------------------------------------

static void SetHeight(Ref<Transform> t, float y) {
    Vector3 place = t->localPosition();
    t->localPosition({place.x, y, place.z});
}

void IngameUi::Start() {
    cam = Camera::main();
    if (cam) cam->backgroundColor = {Random::Value(), 0.9f, Random::Value(), 1};
    coins = Preferences::GetInt("Coins - ");
    if (LevelText) LevelText->text(Format("LEVEL - {}", levelId));
    if (environment) envInstance = Instantiate(environment);
    if (std::ranges::count(LevelsWithALowRoad, levelId))
        if (auto road = Find("road_square_mesh")) SetHeight(road->transform, -0.3f);
    for (int k = 1; k <= 4; ++k) {
        auto start = FindByTag(Format("Car{}Pos", k));
        if (!start) continue;
        SetHeight(start->transform, 0);
        auto glow = start->GetComponentInChildren<ParticleSystem>();
        if (!glow) continue;
        glow->transform->localScale(Vector3::one);
        SetHeight(glow->transform, 0.5f);
        glow->startColor = Color::white;
    }
}

void IngameUi::OnDestroy() { DestroyNow(envInstance); }

void IngameUi::peffect() {
    peff->Play();
    peff2->Play();
}

void IngameUi::Levelcomplete() {
    peffect();
    if (auto audio = AudioManager::Instance()) audio->PlayLevelComplete();
    StartRoutine(TellOfTheWin());
}
Routine IngameUi::TellOfTheWin() {
    co_await Seconds(WinSeconds);
    messager({true, 100});
}

void IngameUi::AddCoin() {
    coinscount->text(std::to_string(++coins));
    if (auto audio = AudioManager::Instance()) audio->CoinSOUND();
}

void IngameUi::onNextButtonPress() {
    Preferences::SetInt("LEVEL - ", Preferences::GetInt("LEVEL - ", 1) + 1);
    LoadNextScene();
}
void IngameUi::menuNext() {
    LoadScene(std::to_string(Preferences::GetInt("LEVEL - ", 2)));
    PrivacyPolicy->SetActive(false);
}
void IngameUi::levelfail_ads() { CountToThree("Levelfailads"); }
void IngameUi::PrivacyPolicyy() {
    if (!privacyPage.empty()) App::OpenAddress(privacyPage);
}

// ---- the rules -------------------------------------------------------------------------------------------------------------------

void GameManager::Awake() {
    plat = FindAllByTag("Ground");
    for (auto& ground : plat)
        if (ground->name().find("Shadow") != std::string::npos) ground->transform->localScale({1.4f, 1, 1.4f});
    if (!Camera::main()) return;
    cam = Camera::main()->transform;
    cam->SetPlace({0, 13.25f, -1.8f}, Quaternion::Euler({80, 0, 0}));
}

void GameManager::Start() {
    UI = FindComponent<IngameUi>();
    totalcars = FindAllComponents<FinishPoint>().count();
    ggg = FindAllByTag("Coin");
    for (auto& coin : ggg)
        Tweens::RotateTo(coin->transform, {0, -90, 0}, 1, TurnMode::FullTurns).SetEase(Ease::Linear).SetLoops(-1, LoopKind::Incremental);
    obs1 = FindAllByTag("Obs1");
}

void GameManager::LateUpdate() {
    if (stop || count == 0 || count != totalcars) return;
    stop = true;
    FaHemborelEnter::FaHemborelEnter::Instance()->WinIsSure();
    LogInfo("Levelcomplete");
    UI->Levelcomplete();
}

void GameManager::AdsComplete() { CountToThree("LevelCompleteads"); }

}
