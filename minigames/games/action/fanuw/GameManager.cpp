#include "minigames/games/action/fanuw/GameManager.h"
#include "engine/device/app.h"
#include "minigames/games/action/fanuw/FaNuwEnter.h"
#include "minigames/games/action/fanuw/TheFortrest.h"
#include "minigames/games/action/fanuw/screen/SoundManager.h"

using namespace engine;

DESCRIBE(ENEMYSTATE) { VALUES(IDLE, ATTACK, WALK, HIT, DEATH) }
DESCRIBE(ENEMYEFFECT) { VALUES(NONE, FREEZE, POISON, EXPLOSION) }
DESCRIBE(DIEBEHAVIOR) { VALUES(NORMAL, DESTROY, BLOWUP) }
DESCRIBE(WEAPON_EFFECT) { VALUES(NORMAL, POISON, FREEZE, LIGHTING) }
DESCRIBE(tqFaNuwEnter::BODYPART) { VALUES(NONE, HEAD, BODY, LEG_LEFT, LEG_RIGHT, KNEE_LEFT, KNEE_RIGHT) }
DESCRIBE(tqFaNuwEnter::WeaponEffect) { FIELDS(effectType, poisonTime, poisonDamagePerSec, freezeTime, lightningTime) }
DESCRIBE(tqFaNuwEnter::GameState) { VALUES(Menu, Playing, GameOver, Success, Pause) }
DESCRIBE(tqFaNuwEnter::GameManager, Component) {
    STATICS(Instance)
    STATE(isWatchingAd, State, levelStarGot, listeners, enemyAlives)
    METHODS(AddListener, RemoveListener, StartGame, Gamepause, UnPause, Victory, GameOver, RigisterEnemy, RemoveEnemy, EnemyAlive,
            UnlockNextLevel)
}
DESCRIBE(tqFaNuwEnter::GameMode, Component) {
    STATICS(Instance)
    FIELDS(upgradeFortressPrice, lightningArrowPrice, poisonArrowPrice, freezeArrowPrice, resolution, setFPS)
    METHODS(ResetDATA)
}
DESCRIBE(tqFaNuwEnter::GlobalValue) {
    STATICS(isFirstOpenMainMenu, isSound, isMusic, worldPlaying, levelPlaying, defaultCoin, WorldReached)
    VIEWS(isNewGame, SavedCoins, LevelPass, ItemPoison, ItemFreeze, ItemLightning, UpgradeStrongWall, StrongWallExtra)
    OVERLOAD(LevelStar, int(int))
    OVERLOAD(LevelStar, void(int, int))
}
DESCRIBE(tqFaNuwEnter::Character, Component) { METHODS(TakeDamage, Hit, Dead, GetFrezze, GetPosion) }

namespace tqFaNuwEnter {

// ---- the level's state -----------------------------------------------------------------------------------------------------------

void GameManager::AddListener(Ref<IListener> _listener) {
    if (!listeners.Contains(_listener)) listeners.Add(_listener);
}

void GameManager::Enter(GameState state, void (IListener::*news)()) {
    State = state;
    const auto all = listeners;
    for (auto& listener : all)
        if (As<IListener>(listener)) (listener.get()->*news)();
}

void GameManager::StartGame() {
    listeners.AddRange(FindAllComponents<IListener>());
    Enter(GameState::Playing, &IListener::IPlay);
}
void GameManager::Gamepause() { Enter(GameState::Pause, &IListener::IPause); }
void GameManager::UnPause() { Enter(GameState::Playing, &IListener::IUnPause); }

void GameManager::Victory() {
    if (State == GameState::Success) return;
    FaNuwEnter::Instance()->WinIsSure();
    Time::timeScale(1);
    SoundManager::PauseMusic(true);
    Enter(GameState::Success, &IListener::ISuccess);
    const int level = GlobalValue::levelPlaying;
    if (level > GlobalValue::LevelPass()) GlobalValue::LevelPass(level);
    GlobalValue::LevelStar(level, levelStarGot);
}

void GameManager::GameOver() {
    Time::timeScale(1);
    SoundManager::PauseMusic(true);
    if (State != GameState::GameOver) Enter(GameState::GameOver, &IListener::IGameOver);
}

Ref<SceneObject> PlaceInLevel(Ref<Template> thing, Vector3 at) {
    return Instantiate(thing, at, Quaternion::identity, GameManager::Instance->transform);
}

// ---- settings --------------------------------------------------------------------------------------------------------------------

void GameMode::Awake() {
    WithInstance::Awake();
    KeepAcrossScenes(object);
}
void GameMode::Start() {
    Time::targetFrameRate(setFPS);
    App::neverSleep(true);
}
void GameMode::ResetDATA() { GlobalValue::EraseAll(); }

// ---- stored values ---------------------------------------------------------------------------------------------------------------

bool GlobalValue::isFirstOpenMainMenu, GlobalValue::isSound, GlobalValue::isMusic;
int GlobalValue::worldPlaying, GlobalValue::levelPlaying, GlobalValue::defaultCoin;
std::string GlobalValue::WorldReached;

static const AtStage fresh(Stage::Started, [] {  // they live as long as the app runs
    GlobalValue::isFirstOpenMainMenu = GlobalValue::isSound = GlobalValue::isMusic = true;
    GlobalValue::worldPlaying = GlobalValue::levelPlaying = 1;
    GlobalValue::defaultCoin = 666;
    GlobalValue::WorldReached = "WorldReached";
});

void GlobalValue::EraseAll() {
    constexpr int MoreThanAllLevels = 1000;
    for (auto key : {"isNewGame", "Coins", "LevelReached", "ItemPoison", "ItemFreeze", "ItemLightning", "UpgradeStrongWall",
                     "StrongWallExtra", "DontShowAgain"})
        Preferences::Delete(key);
    for (int level = 1; level <= MoreThanAllLevels; ++level) Preferences::Delete(Format("LevelStars{}", level));
    for (auto& kind : FindAllComponents<UpgradedCharacterParameter>(true)) kind->Erase();
}

}
