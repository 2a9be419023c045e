#pragma once
#include "engine/physics/graphs.h"
#include "minigames/games/app_shell_a/torvenik/AIEnemy.h"

namespace TorvenikEnter {

struct LevelInfo {
    std::string id;
    int allTime = 0, steps = 0;
};
class LevelInfoConfig : public shella::BaseConfig {
public:
    List<LevelInfo> infos;
    const LevelInfo* GetInfo(const std::string& id) const;

protected:
    void ReSet(const List<std::string>& headContents, const List<List<std::string>>& data) override;
};

// Builds a level from its placeholders, counts its targets, and tells how it ended. All worlds and levels stand in the template:
// below `levelsInfo` a group for each world, with its levels; in a level the obstacles, the targets, the nodes of the ways, the traps.
class ScenesInfo : public MonoSingleton<ScenesInfo> {
public:
    enum class GameType { time, steps };  // what runs out

    GameType gameType = GameType::time;
    Ref<EnemyPropConfig> enemyData;
    Ref<Transform> levelsInfo;
    std::string lv_id_Name = "Lv_";
    int lv_Id = 1;                                                  // the host's
    int allKillEnemyNum = 0, killEnemyNum = 0, killContinuity = 0;  // targets; destroyed; those of this slide
    Ref<PointGraph> pathGraph;
    Ref<Transform> endPoint;                       // the exit
    List<Ref<Transform>> endPointList;             // nodes on the way to it, which each level takes to its own
    int scenesId = 0, themeIndex = 0, allLv = 30;  // the world, and how many levels it has
    int killNum = 0, totaldamage = 0;
    int allTime = 0, steps = 0;
    bool unLockScenes = false;  // the world is complete: this win ends the game
    List<AiEnemyId> aIEnemyIdList;

    bool Has(int levelId) const;
    Routine OutTime();
    void Init();
    void AddKillEnemy();
    bool TestGameOver();
    Vector3 JumpPointV(Vector3 from);
    Routine OutTime2();  // lost
    void LoadIngAnimBack1();
    void StartGame();
    void ChangeGameType() { gameType = GameType::steps; }

private:
    static std::string NameOf(int level);
    void BuildTargets(Ref<Transform> placeholders, const EnemyPropInfo* props);
    Routine OutTime5();
    void CountWin();

    Ref<Transform> jumpPoint;  // the nodes
    bool scenesMax = false;    // the world was complete already
};

}
