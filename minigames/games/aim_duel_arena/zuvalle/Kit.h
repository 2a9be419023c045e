#pragma once
#include "minigames/kits/starter/KitExtension.h"
#include "minigames/kits/starter/Pools.h"
#include "minigames/kits/starter/PrefabPool.h"
#include "minigames/kits/starter/Singletons.h"
#include "minigames/kits/starter/StaticTable.h"

// What this game takes from the starter kit.
namespace Zuvalle {
using namespace engine;
using starter::KitExtension, starter::Singleton, starter::IPoolItem;

struct Kit {};
CARRY_QUEUE_POOLS(Kit);
using PrefabPoolManager = starter::PrefabPoolManager<Kit>;

struct LevelStaticItem : starter::StaticItem {
    COLUMN(int, m_initPoint, InitPoint)
    COLUMN(int, m_simpleCounts, SimpleCounts)
    COLUMN(int, m_normalCounts, NormalCounts)
    COLUMN(int, m_hardCounts, HardCounts)
    COLUMN(int, m_colourlessCounts, ColourlessCounts)
    COLUMN(std::string, m_map, Map)
    COLUMN(int, m_time, Time)
};
using LevelStatic = starter::StaticTable<LevelStaticItem>;

struct GlobalConfigStaticItem : starter::StaticItem {
    COLUMN(int, m_param1, Param1)
    COLUMN(std::string, m_param2, Param2)
    COLUMN(std::string, m_desc, Desc)
};
using GlobalConfigStatic = starter::StaticTable<GlobalConfigStaticItem>;

struct RateStaticItem : starter::StaticItem {
    COLUMN(int, m_type, Type)                  // 1: size, 2: speed
    COLUMN(int, m_pointRankMin, PointrankMin)  // the scores that it holds for
    COLUMN(int, m_pointRankMax, PointrankMax)
    COLUMN(int, m_rate, Rate)  // in per cent
};
using RateStatic = starter::StaticTable<RateStaticItem>;

struct RobotStaticItem : starter::StaticItem {
    COLUMN(std::string, m_type, Type)
    COLUMN(std::string, m_param1, Param1)
    COLUMN(std::string, m_param2, Param2)
    COLUMN(std::string, m_param3, Param3)
    COLUMN(int, m_param4, Param4)
    COLUMN(std::string, m_param5, Param5)
    COLUMN(int, m_param6, Param6)
};
using RobotStatic = starter::StaticTable<RobotStaticItem>;

}
