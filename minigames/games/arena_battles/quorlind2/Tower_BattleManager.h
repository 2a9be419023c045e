#pragma once
#include "engine/draw/camera.h"
#include "minigames/games/arena_battles/quorlind2/LevelStatic.h"
#include "minigames/games/arena_battles/quorlind2/Tower_BaseTower.h"

namespace Quorlind2 {

enum class Tower_BattleState { None, Battling, GameOver };

// Runs a battle: puts towers on the grid, sends monsters in waves and then the boss, pays for the slain, and finds the end.
class Tower_BattleManager : public WithInstance<Tower_BattleManager> {
public:
    Tower_BattleState State = Tower_BattleState::None;
    List<Ref<Tower_BaseTower>> TowerList;
    List<Ref<Tower_BaseMonster>> MonsterList;
    List<Ref<SceneObject>> TowerResList, MonsterResList, BossResList, SkillResList;  // templates; towers: one for each level in turn
    int HasCreateMonsterCount = 0;                                                   // those that still wait for their moment too
    List<Ref<SceneObject>> SummonObjectList;                                         // what skills have put on the field
    Ref<Camera> WorldCamera;

    void Awake() override;
    void Start() override;
    void OnDestroy() override;

    void StartLevel();
    bool AddTower(int index, int lv, int posIndex, bool needSave);
    void RemoveTower(Ref<Tower_BaseTower> tower);
    void AddMonster(std::string res, int lv, Vector3 pos, bool isBoss);
    void RemoveMonster(Ref<Tower_BaseMonster> monster);  // it has died
    void RemoveAllMonster();
    void BattleOver();  // a monster has come through
    void EndPlay();     // whatever happens from now on decides nothing
    void UpdateTowerAttr();

    SharedRef<Tower_LevelConfig> LevelData() const { return m_levelData; }
    Ref<SceneObject> GetSkill(int id) const;
    SharedRef<Tower_SkillConfig> GetSkillData(int id) const;
    float UpgradeFactor(Tower_SkillType upgrade) const;  // 1 before the first one

    bool HasRoomForSummon(const Tower_SkillConfig& skill) const { return SummonObjectList.count() < skill.Number; }
    void RemoveSummonObject(Ref<SceneObject> go);
    void clearSummonObject();

    void AddNum(float value) { m_valueFloat += value; }
    void AddNum(int) {}

private:
    void Preload(const Ref<SceneObject>& res, int preload, int most);
    void AfterInLevel(float seconds, std::function<void()> f);  // silent once the level has been started again
    void SendWave(float delay);
    void PayGold(Vector3 place);
    void BringGold(int most);
    void PayGemsAndWin(Vector3 place);

    std::unique_ptr<PoolMgr> m_poolMgr;
    SharedRef<Tower_LevelConfig> m_levelData;
    float m_lastBornTime = 0;  // the delay of the monster before
    int m_removeMonsterCount = 0;
    int m_starts = 0;        // of levels
    int m_goldUnderWay = 0;  // to the counter
    float m_valueFloat = 0;
};

}
