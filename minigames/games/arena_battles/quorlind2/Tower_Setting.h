#pragma once
#include "minigames/games/arena_battles/quorlind2/LevelStatic.h"
#include "minigames/games/arena_battles/quorlind2/Quorlind2Enter.h"
#include "minigames/kits/small/Instances.h"

namespace Quorlind2 {

// The player's purse and progress, the list of levels, and what a designer can tune.
class Tower_Setting : public kits::WithInstance<Tower_Setting> {
public:
    bool OpenBoosters = true, OpenUpgrades = true;  // their shops
    Vector2 WaveTime{0.1f, 0.1f};
    Vector2 CreateMonsterSpaceTime{3, 4};  // a monster's delay within its wave
    Vector2Int CreateMonsterCount{3, 9};   // in a wave, the upper end excluded
    int Gold = 100, Gem = 1000;
    int TowerLv = 1;  // of a bought tower
    int TowerMaxLv = 4;
    int BuyTowerGoldCost = 1;
    int BuyCount = 1;     // each tower makes the next one dearer
    int AutoSkillID = 0;  // the booster at work, 0: none
    List<int> HasAutoSkillList;
    List<OutSkillData> OutSkillList;
    int BuySkillGem = 200, BuySkillAddGem = 300;  // the first booster's price, and what each adds
    int LevelIndex = 0;
    bool UseCustomLevel = false;  // LevelList is the template's, not the table's
    List<SharedRef<Tower_LevelConfig>> LevelList;
    bool ClearData = false;  // begin anew whatever is stored
    SharedRef<Tower_SaveData> SaveData;
    Callback<void()> Close, Reset;

    void Awake() override;
    void LoadData(SharedRef<Tower_SaveData> data);  // none: a new player
    void Save();
    SharedRef<Tower_LevelConfig> GetLevelData(int index) const;
    OutSkillData* OutSkill(int id);
    int GetOutSkillLv(int id);
};

}
