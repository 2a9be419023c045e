#pragma once
#include "minigames/games/app_shell_b/stavimo/StavimoEnter.h"

namespace StavimoEnter {

// Builds the level from the entry's template, again for each attempt.
class LevelMgr : public Singleton<LevelMgr> {
public:
    static constexpr int MAX_LEVEL = 48;
    Ref<SceneObject> curLevel;

    void Init() override;
    void Clear() override;
    void LoadLevel();
    int Level() const { return m_level; }
    void Level(int v);  // stored; the host chooses what is played
    Ref<Transform> Part(const char* name) const { return curLevel->transform->Find(name); }

private:
    void OnLevelUp();
    int m_level = 1;
};

// Counts who is down.
class LevelInfo : public Singleton<LevelInfo> {
public:
    bool IsClear = false;  // all are

    void Init() override;
    void Refresh();  // a level has been built
    Vector3 PlayerBirthPos() const { return birthPos; }

private:
    void OnAddEnemyDown();
    void OnLevelClear();

    int enemyNum = 0, enemyDownNum = 0;
    Vector3 birthPos;  // the grid's first point
};

// The scenery around all levels.
class GameMgr : public Singleton<GameMgr> {
public:
    Ref<SceneObject> envGO;

    void Init() override { envGO = Instantiate(shell.assets.Load_Prefab("Env")); }
    void Clear() override { DestroyNow(std::exchange(envGO, nullptr)); }
};

// Fog, and no light or camera but the game's own.
class BattleMgr : public Singleton<BattleMgr> {
public:
    void Init() override;
};

// The player's grade and the way to the next one. No level gives experience.
class GradeMgr : public Singleton<GradeMgr> {
public:
    static constexpr int DefaultMaxExp = 100, GradeMaxExp = 100;

    void Init() override;
    int CurGrade() const { return m_curGrade; }
    void CurGrade(int v);
    int CurExp() const { return m_curExp; }
    void CurExp(int v);

private:
    int MaxExp() const { return m_curGrade * GradeMaxExp + DefaultMaxExp; }
    int m_curGrade = 1, m_curExp = 0;
};

}
