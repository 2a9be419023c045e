#pragma once
#include "minigames/games/arena_battles/mandrove/Kit.h"

namespace Mandrove {

struct Const {
    static constexpr float MapRadiusWalk = 99;  // half the arena's width

    // Templates.
    static constexpr const char *O_Ally = "Ally", *O_Ally_1 = "Ally_1", *O_Ally_2 = "Ally_2", *O_Ally_3 = "Ally_3";
    static constexpr const char *O_Crate = "Crate", *O_Robot = "Robot", *O_Buff_Speech = "SpeedBuff", *O_Arrow = "Arrow";

    static constexpr int Arrow_Path_Num = 5;
    static constexpr const char* PlayerName = "Player";
    static constexpr int LEVEL_0 = 0, LEVEL_1 = 1, LEVEL_2 = 2;                      // the player, normal and hard leaders
    static constexpr float LEVEL_COMMON_MOVE_TIME = 3, LEVEL_COMMON_MOVE_TIME1 = 6;  // how long a free archer keeps its way
};

struct GlobalConfigStaticItem : starter::StaticItem {
    COLUMN(int, m_param1, Param1)
    COLUMN(std::string, m_param2, Param2)
    COLUMN(std::string, m_desc, Desc)
};
using GlobalConfigStatic = starter::StaticTable<GlobalConfigStaticItem>;

struct LevelStaticItem : starter::StaticItem {
    COLUMN(int, m_normalCounts, NormalCounts)        // leaders,
    COLUMN(std::string, m_normalRange, NormalRange)  // and how many archers each begins with: "4#6"
    COLUMN(int, m_hardCounts, HardCounts)
    COLUMN(std::string, m_hardRange, HardRange)
    COLUMN(int, m_whiteCounts, WhiteCounts)  // free archers
    COLUMN(int, m_map, Map)                  // its look, from 1
    COLUMN(int, m_time, Time)                // seconds
};
using LevelStatic = starter::StaticTable<LevelStaticItem>;

// How a kind of computer's leaders thinks; by EAIType.
struct RobotStaticItem : starter::StaticItem {
    COLUMN(std::string, m_type, Type)
    COLUMN(int, m_speed, Speed)
    COLUMN(std::string, m_param1, Param1)  // wander, fetch, approach: per cent
    COLUMN(std::string, m_param2, Param2)  // seconds of a wander
    COLUMN(int, m_param4, Param4)          // how near a ring may come unchased
    COLUMN(std::string, m_param5, Param5)  // seconds of a chase
    COLUMN(int, m_param6, Param6)          // seconds of rest after the player was chased
    COLUMN(int, m_param7, Param7)          // per cent that fetch an archer, not a crate
};
using RobotStatic = starter::StaticTable<RobotStaticItem>;

// Holds the tables.
class StaticPool : public starter::StaticPool<StaticPool> {
public:
    Ref<TextAsset> globalConfigObj, levelObj, robotObj;

private:
    void ReadTables() override;
};

// The values that hold for all levels.
struct GlobalConfig {
    static float GetPlayerSpeed() { return Param(1); }
    static float GetBuffTime() { return Param(2); }
    static float GetBuffAppearTime() { return Param(3); }
    static float GetAiSpeed() { return Param(4); }  // of free archers
    static float GetBuffSpeed() { return Param(5); }

private:
    static float Param(int id);
};

}
