#pragma once
#include "minigames/host/GameEntry.h"

// The figures that the game is tuned by, in the main game's form for tables.
namespace DezoroRevo::UbKavro {
using namespace engine;

// A weapon of the hero at one of its ten strengths.
struct TBArmsConfig {
    int Id = 0;
    std::string Name;  // "手枪" a pistol, "加特林" a gatling gun, "手里剑" shurikens
    int Attack = 0, BulletNub = 0, Level = 0, EnnemyNub = 0;
    int Speed = 0;  // the hero's, with this weapon
    int BulletSpeed = 0, BulletReflexNub = 0;
    float Frequency = 0;  // seconds between shots
};

struct TBBossConfig {
    int Id = 0;
    std::string Level;
    int Hp1 = 0, Hp2 = 0, Hp3 = 0, Attack = 0;
    int EnnemyPreNub = 0;  // how it fires
    int MoveType = 0;
    float Fequency = 0, Speed = 0;  // Fequency: seconds of each phase of its cycle
    int BulletPre = 0;
    float BulletSpeed = 0, BulletFequency = 0;  // seconds between the volleys of a burst
    int BulletsNub = 0;                         // volleys in a burst
};

// One of 26 kinds of enemy, in one of three tiers.
struct TBEnemyConfig {
    int Id = 0;
    std::string Level;
    int Attack = 0;        // its blow's; bullets have their own
    int AttackType = 0;    // its kind: how it fires, and how its bullets fly
    int EnnemyPreNub = 0;  // its look, from 1
    int MoveType = 0;      // a MoveKind
    float Fequency = 0, Speed = 0;
    int BulletPre = 0;
    float BulletSpeed = 0, BulletFequency = 0;
    int BulletsNub = 0, BulletReflexNub = 0;
};
enum MoveKind { Wander = 1, Chase, Dash };  // Chase: hits by hand

struct TBLevelConfig {
    int Id = 0;
    int Difficulty = 0;      // the tier of its enemies; BossLevel
    int Hp = 0, RoleHp = 0;  // of each enemy, of the hero
    int EnemyWave = 0;       // each in a room of its own
    int EnemyNub1 = 0, EnemyNub2 = 0, EnemyNub3 = 0;
};
constexpr int BossLevel = 4;

struct TBMonsterConfig {
    int Id = 0;
    std::string Name;
    int Hp = 0, Exp = 0, BaseHarm = 0;
};

// A table by id, filled when first asked for.
template<class Self, class Row> class ConfigTable : public Object, public tq::Singleton<Self> {
public:
    std::map<int, SharedRef<Row>> _datas;
    mutable List<SharedRef<Row>> valueArray;  // the same, once somebody wanted a list

    static Ref<Self> I() { return tq::Singleton<Self>::Instance(); }
    SharedRef<Row> GetDataById(int id) const {
        auto row = _datas.find(id);
        return row == _datas.end() ? SharedRef<Row>() : row->second;
    }
    bool HaveDate(int id) const { return _datas.contains(id); }
    const List<SharedRef<Row>>& Datas() const {
        if (valueArray.empty())
            for (auto& [id, row] : _datas) valueArray.Add(row);
        return valueArray;
    }
    const std::map<int, SharedRef<Row>>& datas() const { return _datas; }

protected:
    void Add(Row row) {
        const int id = row.Id;
        _datas[id] = std::make_shared<Row>(std::move(row));
    }
};

struct TBMArmsConfig : ConfigTable<TBMArmsConfig, TBArmsConfig> {
    TBMArmsConfig();
};
struct TBMBossConfig : ConfigTable<TBMBossConfig, TBBossConfig> {
    TBMBossConfig();
};
struct TBMEnemyConfig : ConfigTable<TBMEnemyConfig, TBEnemyConfig> {
    TBMEnemyConfig();
};
struct TBMLevelConfig : ConfigTable<TBMLevelConfig, TBLevelConfig> {
    TBMLevelConfig();
};
struct TBMMonsterConfig : ConfigTable<TBMMonsterConfig, TBMonsterConfig> {
    TBMMonsterConfig();
};

}
