/*
 * Binds the shared starter kit to this game. Kit is the argument of the kit's templates, which
 * makes the loader and the prefab pool types of this game's own. Three row types give the columns
 * for levels, opponents and general values, and a StaticTable wraps each of them.
 */
#pragma once
#include "minigames/kits/starter/BundleLoader.h"
#include "minigames/kits/starter/KitExtension.h"
#include "minigames/kits/starter/LevelEnter.h"
#include "minigames/kits/starter/Pools.h"
#include "minigames/kits/starter/PrefabPool.h"
#include "minigames/kits/starter/StaticPool.h"

// What this game takes from the starter kit.
namespace Ambrosk {
using namespace engine;
using starter::KitExtension, starter::StringU, starter::IPoolItem;

struct Kit {
    static constexpr const char* folder = "ambrosk";
};
CARRY_QUEUE_POOLS(Kit);
using BundleLoader = starter::BundleLoader<Kit>;
using PrefabPoolManager = starter::PrefabPoolManager<Kit>;
class LevelEnter : public starter::LevelEnter {};
class LvBehaviour : public starter::LvBehaviour {};

// Columns ending in 1 belong to the player's tower, those in 2 to the opponent's; m_aiLevel is the
// id of a row in AiStatic.
struct LevelStaticItem : starter::StaticItem {
    COLUMN(int, m_levelIndex, LevelIndex)
    COLUMN(int, m_aiLevel, AiLevel)
    COLUMN(int, m_hp1, Hp1)
    COLUMN(int, m_hp2, Hp2)
    COLUMN(int, m_time, Time)
    COLUMN(int, m_opponent, Opponent)
    COLUMN(float, m_height1, Height1)
    COLUMN(float, m_height2, Height2)
};
using LevelStatic = starter::StaticTable<LevelStaticItem>;

struct AiStaticItem : starter::StaticItem {
    COLUMN(std::string, m_frequency, Frequency)
    COLUMN(int, m_hitPro, HitPro)
    COLUMN(int, m_headshotPro, HeadshotPro)
};
using AiStatic = starter::StaticTable<AiStaticItem>;

struct GlobalStaticItem : starter::StaticItem {
    COLUMN(int, m_param1, Param1)
    COLUMN(std::string, m_param2, Param2)
    COLUMN(std::string, m_des, Des)
};
using GlobalStatic = starter::StaticTable<GlobalStaticItem>;

}
