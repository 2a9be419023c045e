#include "minigames/games/arena_battles/quorlind2/Tower_Setting.h"
#include "minigames/games/arena_battles/quorlind2/Tower_BattleManager.h"

using namespace engine;

DESCRIBE(Quorlind2::Tower_Setting, Component) {
    FIELDS(OpenBoosters, OpenUpgrades, WaveTime, CreateMonsterSpaceTime, CreateMonsterCount, Gold, Gem, TowerLv, TowerMaxLv,
           BuyTowerGoldCost)
    FIELDS(BuyCount, AutoSkillID, HasAutoSkillList, OutSkillList, BuySkillGem, BuySkillAddGem, LevelIndex, UseCustomLevel, LevelList,
           ClearData)
    STATE(SaveData, Close, Reset)
    STATICS(Instance)
    METHODS(LoadData, Save, GetLevelData, GetOutSkillLv)
}

namespace Quorlind2 {

void Tower_Setting::Awake() {
    WithInstance::Awake();
    if (!UseCustomLevel) LevelList = LevelsOf(*StaticPool::GetInstance()->Get<LevelStatic>());
}

void Tower_Setting::LoadData(SharedRef<Tower_SaveData> data) {
    if (ClearData || !data) {
        SaveData = std::make_shared<Tower_SaveData>();
        return;
    }
    SaveData = data;
    Gold = data->Gold;
    Gem = data->Gem;
    BuyCount = data->BuyCount;
    AutoSkillID = data->AutoSkillID;
    HasAutoSkillList = data->HasAutoSkillList;
    OutSkillList = data->OutSkillList;
}

void Tower_Setting::Save() {
    if (!SaveData) return;
    SaveData->Gold = Gold;
    SaveData->Gem = Gem;
    SaveData->BuyCount = BuyCount;
    SaveData->AutoSkillID = AutoSkillID;
    SaveData->HasAutoSkillList = HasAutoSkillList;
    SaveData->OutSkillList = OutSkillList;
    SaveData->TowerData.clear();
    for (auto& tower : Tower_BattleManager::Instance->TowerList) SaveData->TowerData.Add({tower->PosIndex, tower->Data.Level});
    Quorlind2Enter::Instance()->Save(SaveData);
}

SharedRef<Tower_LevelConfig> Tower_Setting::GetLevelData(int index) const {
    return index >= 0 && index < LevelList.count() ? LevelList[index] : nullptr;
}

OutSkillData* Tower_Setting::OutSkill(int id) {
    const auto found = std::ranges::find(OutSkillList, id, &OutSkillData::SkillID);
    return found == OutSkillList.end() ? nullptr : &*found;
}
int Tower_Setting::GetOutSkillLv(int id) {
    auto* skill = OutSkill(id);
    return skill ? skill->Lv : 0;
}

}
