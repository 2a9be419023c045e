/*
 * Binds the starter kit's templates to this game.
 */
#pragma once
#include "minigames/kits/starter/KitExtension.h"
#include "minigames/kits/starter/Pools.h"
#include "minigames/kits/starter/PrefabPool.h"
#include "minigames/kits/starter/Singletons.h"
#include "minigames/kits/starter/StaticTable.h"

// What this game takes from the starter kit.
namespace Ketholm {
using namespace engine;
using starter::KitExtension, starter::Singleton, starter::IPoolItem;

// An empty tag: it only makes the pool manager below a type of its own.
struct Kit {};
CARRY_QUEUE_POOLS(Kit);
using PrefabPoolManager = starter::PrefabPoolManager<Kit>;

// All three columns are plain text; form numbers and road entries are parsed from it when a level
// is set up.
struct LevelStaticItem : starter::StaticItem {
    COLUMN(std::string, m_toolInfo, ToolInfo)
    COLUMN(std::string, m_roadInfo, RoadInfo)
    COLUMN(std::string, m_aiInfo, AiInfo)
};
using LevelStatic = starter::StaticTable<LevelStaticItem>;

}
