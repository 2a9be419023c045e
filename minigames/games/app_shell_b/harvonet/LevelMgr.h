#pragma once
#include "engine/draw/camera.h"
#include "minigames/games/app_shell_b/harvonet/HarvonetEnter.h"

namespace HarvonetEnter {

// A stretch of the road. What stands on it comes to light with it.
struct LevelPartView {
    Ref<SceneObject> Root;
    Ref<Transform> enemyRoot, armsRoot, bossRoot;  // its children with "enemy", "sword" and "Boss" in their names; each may be absent
    int totalEnemyCount = 0;                       // to beat, the boss too

    explicit LevelPartView(Ref<Transform> part);
};

// The level that is being played, on its root. Below "RoadRoot" are the start and the parts, below "WallRoot" the wall behind each part.
class LevelInfo : public Component {
public:
    bool IsSucceed = true, IsOver = false;
    Ref<Transform> PlayerBirthPos;
    List<LevelPartView> parts;

    void SetData();
    void AddDefeatEnemy();
    void SetSucceed(bool succeed);  // the level is over; the first result counts
    void TellOver() { shell.SendMsg(SendType::LevelOver); }

private:
    Routine ToNextPart();

    int totalDefeatCount = 0, totalCount = 0;  // all enemies; the same and those beaten
    int defeatCount = 0;                       // in this part
};

// Builds the level, and reports its end.
class LevelMgr : public Singleton<LevelMgr> {
public:
    static constexpr int MAX_LEVEL = 64;
    Ref<Transform> EnvTF;    // all that is in play is below it
    Ref<Camera> mainCamera;  // its child "Camera"

    Ref<LevelInfo> CurLevelInfo() const { return curLevelInfo; }
    bool IsOver() const { return !curLevelInfo || curLevelInfo->IsOver; }
    int Level() const { return m_level; }
    void Level(int v) { m_level = v <= MAX_LEVEL ? v : 1; }
    int LogLevel() const { return m_log_level; }
    void LogLevel(int v);

    void Init() override;
    void Clear() override;
    void EndPlay();  // the host has failed the level

private:
    void LoadLevel();
    void InitRole(Ref<SceneObject> level);
    void OnLevelUp();
    void OnLevelOver();
    void OnAddDefeatEnemy() { curLevelInfo->AddDefeatEnemy(); }

    Ref<SceneObject> light;  // the host's
    Ref<LevelInfo> curLevelInfo;
    int m_level = 1;
    int m_log_level = 1;  // as the host names it
};

enum class BattleState { Wait, Game, Pause, WaitRevive, GameOver };

class BattleMgr : public Singleton<BattleMgr> {
public:
    BattleState state = BattleState::Wait;
    int Part = 1;  // where the fighter is, from 1

    void Init() override { shell.RegisterMsg(SendType::ToNextPart, this, &BattleMgr::OnToNextPart); }
    void Clear() override { state = BattleState::Wait; }
    void StartBattle();

private:
    void OnToNextPart() { ++Part; }
};

enum class RoleType { Enemy, Weapon, Boss };

// Places enemies, weapons or the boss below its object.
class RoleProxy : public Component {
public:
    enum RoleType RoleType {};
    List<Vector3> posList;  // in the world
};

// Closes a part of the road until it sinks.
class WallProxy : public Component {
public:
    static constexpr float WALL_MOVE_TIME = 1;
    int WallIndex = 0;  // the part's number

    void Start() override;
    void OnEnable() override { shell.RegisterMsg(SendType::WallDown, this, &WallProxy::OnWallDown); }
    void OnDisable() override { shell.UnregisterAll(this); }

private:
    void OnWallDown(int index);
    void Sunk();
};

}
