#pragma once
#include "minigames/games/app_shell_b/vombril/VombrilEnter.h"

namespace VombrilEnter {

// On a place of a level where an enemy stands at first.
class EnemyCreate : public Component {
public:
    Weapon EnemyWeaponType{};  // which kind it is
    bool IsCanMove = true;     // false: it keeps its place until the fighter is near
    Weapon GetEnemyType() const { return EnemyWeaponType; }
};

class EnemyTool : public Component {};  // a mark in levels; it does nothing

// Builds the levels and counts them.
class LevelMgr : public Singleton<LevelMgr> {
public:
    List<Ref<EnemyCreate>> EnemyPointList;
    Ref<Transform> PlayerPointTR;

    void Init() override;
    void Clear() override;
    int Level() const { return m_level; }  // of the template
    void Level(int v);
    int LogLevel() const { return m_logLevel; }  // as the player counts
    void LogLevel(int v);

private:
    void CreateLevel();
    void CreateLevelGO();
    void OnAddLevel();
    void OnClearComplete();

    Ref<SceneObject> LevelGO;
    int m_level = 1, m_logLevel = 1;
};

enum class BattleState { Wait, Game, Pause, GameOver };

// Says whether a battle runs, and ends it.
class BattleMgr : public Singleton<BattleMgr> {
public:
    BattleState state = BattleState::Wait;

    void Init() override;
    void Clear() override { EnterState(BattleState::Wait); }
    void StartBattle();
    void EndPlay();  // the host has failed the level

private:
    void EnterState(BattleState next);
    void OnRestartGame();
    void OnGameWin();
    void OnGameLoss();
    Routine End(bool won, float delay);
    RoutineHandle coWait;  // to the report
};

}
