#pragma once
#include "minigames/kits/small/Entries.h"

namespace Quorlind2 {
using namespace engine;

struct Tower_SaveTowerData {
    int PosIndex = 0;  // of its cell
    int Lv = 0;
};
struct OutSkillData {
    int SkillID = 0;  // 9, 10 or 11: the permanent upgrades
    int Lv = 0;
};

// The player's progress, which the host keeps from level to level.
struct Tower_SaveData {
    int Gold = 0, Gem = 0;
    List<Tower_SaveTowerData> TowerData;
    int BuyCount = 1;  // each tower makes the next one dearer
    int AutoSkillID = 0;
    List<int> HasAutoSkillList;
    List<OutSkillData> OutSkillList;
};

// The game's entry: loads the table, the texts and the one map, and hands the stored progress to the map's settings.
class Quorlind2Enter : public kits::LoggingEntry, public tq::Singleton<Quorlind2Enter> {
public:
    Callback<void(std::string)> SendDataCallBack;  // these three are the host's store
    Callback<void()> GetDataCallBack;              // opens the level again
    std::string GetServerDataStr;
    SharedRef<Tower_SaveData> originData;  // none: a new player

    Quorlind2Enter() { gameType = "128"; }

    void Open(int levelId, tq::Loader loader, tq::Messager messager) override;
    void Reset() override;
    void Finish();
    void TryAgain() { BeginRun(); }  // the same level goes on in place
    void SetupNetAPI(tq::Setter setter, tq::Getter getter) override;
    void Save(SharedRef<Tower_SaveData> saveData);

    static float StringConvertFloat(const std::string& str);

protected:
    void EndPlay() override;
    List<Value> FinishValues(bool won) const override { return {won, won ? 100 : 0}; }

private:
    void BuildMap(Ref<Template> map);
};

}
