#pragma once
#include "engine/core/engine.h"
#include "engine/data/preferences.h"
#include "minigames/games/action/fanuw/Damage.h"
#include "minigames/kits/small/Instances.h"

namespace tqFaNuwEnter {

enum class GameState { Menu, Playing, GameOver, Success, Pause };

// Hears how the level goes.
class IListener {
public:
    virtual ~IListener() = default;
    virtual void IPlay() {}
    virtual void ISuccess() {}
    virtual void IPause() {}
    virtual void IUnPause() {}
    virtual void IGameOver() {}
    virtual void IOnRespawn() {}
    virtual void IOnStopMovingOn() {}
    virtual void IOnStopMovingOff() {}
};

// The state of a level. Everybody shoots, and enemies can be hurt, only while it is Playing.
class GameManager : public kits::WithInstance<GameManager> {
public:
    bool isWatchingAd = false;
    GameState State = GameState::Menu;
    bool IsOver() const { return State == GameState::GameOver || State == GameState::Success; }
    int levelStarGot = 0;
    List<Ref<IListener>> listeners;
    List<Ref<SceneObject>> enemyAlives;

    void AddListener(Ref<IListener> _listener);
    void RemoveListener(Ref<IListener> _listener) { listeners.Remove(_listener); }
    void StartGame();
    void Gamepause();
    void UnPause();
    void Victory();
    void GameOver();
    void RigisterEnemy(Ref<SceneObject> obj) { enemyAlives.Add(obj); }
    void RemoveEnemy(Ref<SceneObject> obj) { enemyAlives.Remove(obj); }
    int EnemyAlive() const { return enemyAlives.count(); }
    void UnlockNextLevel() {}

private:
    void Enter(GameState state, void (IListener::*news)());
};

// A copy that goes with the level.
Ref<SceneObject> PlaceInLevel(Ref<Template> thing, Vector3 at);

// Settings of the app and the prices of the shop.
class GameMode : public kits::WithInstance<GameMode> {
public:
    int upgradeFortressPrice = 1000, lightningArrowPrice = 1000, poisonArrowPrice = 1000, freezeArrowPrice = 1000;
    Vector2 resolution{1280, 720};  // whose shape FixedCamera keeps
    int setFPS = 60;

    void Awake() override;
    void Start() override;
    void ResetDATA();
};

// The level being played, the sound switches, and what the game keeps in the stored preferences.
class GlobalValue {
public:
    static bool isFirstOpenMainMenu, isSound, isMusic;
    static int worldPlaying, levelPlaying, defaultCoin;
    static std::string WorldReached;

    static bool isNewGame() { return Preferences::GetInt("isNewGame") == 0; }
    static void isNewGame(bool v) { Preferences::SetInt("isNewGame", v ? 0 : 1); }
    static int SavedCoins() { return Preferences::GetInt("Coins", 200); }
    static void SavedCoins(int v) { Preferences::SetInt("Coins", v); }
    static int LevelPass() { return Preferences::GetInt("LevelReached"); }  // the highest level won
    static void LevelPass(int v) { Preferences::SetInt("LevelReached", v); }
    static int LevelStar(int level) { return Preferences::GetInt(Format("LevelStars{}", level)); }
    static void LevelStar(int level, int stars) { Preferences::SetInt(Format("LevelStars{}", level), stars); }
    static int ItemPoison() { return Preferences::GetInt("ItemPoison", 3); }
    static void ItemPoison(int v) { Preferences::SetInt("ItemPoison", v); }
    static int ItemFreeze() { return Preferences::GetInt("ItemFreeze", 3); }
    static void ItemFreeze(int v) { Preferences::SetInt("ItemFreeze", v); }
    static int ItemLightning() { return Preferences::GetInt("ItemLightning", 3); }
    static void ItemLightning(int v) { Preferences::SetInt("ItemLightning", v); }
    static int UpgradeStrongWall() { return Preferences::GetInt("UpgradeStrongWall"); }
    static void UpgradeStrongWall(int v) { Preferences::SetInt("UpgradeStrongWall", v); }
    static float StrongWallExtra() { return Preferences::GetFloat("StrongWallExtra"); }  // part of the wall's health that is added
    static void StrongWallExtra(float v) { Preferences::SetFloat("StrongWallExtra", v); }

    static void EraseAll();  // this game's entries, and no other's
};

// Takes part in everything and does nothing.
class Character : public Component, public IListener, public ICanTakeDamage {
public:
    void TakeDamage(float, Vector2, Vector2, Ref<SceneObject>, BODYPART, SharedRef<WeaponEffect>, WEAPON_EFFECT) override {}
    void Hit() {}
    void Dead() {}
    void GetFrezze() {}
    void GetPosion() {}
};

}
