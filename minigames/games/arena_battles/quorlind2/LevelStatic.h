#pragma once
#include "minigames/kits/starter/StaticPool.h"

// The level table, and a level as the battle sees it.
namespace Quorlind2 {
using namespace engine;

struct LevelStaticItem : starter::StaticItem {
    COLUMN(int, m_gold, Gold)
    COLUMN(int, m_gem, Gem)
    COLUMN(int, m_monsterCount, MonsterCount)
    COLUMN(float, m_moveSpeed, MoveSpeed)
    COLUMN(std::string, m_monsterList, MonsterList)
    COLUMN(std::string, m_boss, Boss)
    COLUMN(int, m_skill1usecount, Skill1usecount)
    COLUMN(int, m_skill2usecount, Skill2usecount)
};
using LevelStatic = starter::StaticTable<LevelStaticItem>;

// A second kind of table, for settings. No content fills one yet.
struct GlobalConfigStaticItem : starter::StaticItem {
    COLUMN(int, m_value, Value)
    COLUMN(std::string, m_value2, Value2)
    COLUMN(std::string, m_desc, Desc)
    COLUMN(std::string, m_desc2, Desc2)
};
using GlobalConfigStatic = starter::StaticTable<GlobalConfigStaticItem>;

// The tables by their classes, from one opening of the game to the next.
class StaticPool {
public:
    static std::shared_ptr<StaticPool> GetInstance();
    static void destory() { m_s_instance = nullptr; }
    template<class T> void Register(std::shared_ptr<T> instance) { m_mapInstance.Add(typeid(T), std::move(instance)); }
    template<class T> std::shared_ptr<T> Get() { return std::static_pointer_cast<T>(m_mapInstance.Get(typeid(T))); }

private:
    static std::shared_ptr<StaticPool> m_s_instance;
    starter::Tables m_mapInstance;
};

struct Tower_LevelConfig {
    int ID = 0;     // the number that the player sees
    int Lv = 1;     // of its monsters
    int Gold = 10;  // for each of them
    int Gem = 100;  // for the victory
    int MonsterCount = 250;
    float MoveSpeed = 0.5f;
    List<std::string> MonsterList;   // names of templates; each spawn takes any of them
    std::string Boss;                // comes after the last monster; "": none
    int Skill1ID = 1, Skill2ID = 2;  // 0: the level doesn't offer this skill
    int Skill1IDUseCount = 1, Skill2IDUseCount = 1;
};

// One row a line after the header, its cells told by their places. Throws Error for a bad one.
std::shared_ptr<LevelStatic> ReadLevels(const std::string& csv);
List<SharedRef<Tower_LevelConfig>> LevelsOf(LevelStatic& table);

}
