#pragma once
#include "minigames/kits/starter/BundleLoader.h"
#include "minigames/kits/starter/KitExtension.h"
#include "minigames/kits/starter/LevelEnter.h"
#include "minigames/kits/starter/Pools.h"
#include "minigames/kits/starter/PrefabPool.h"
#include "minigames/kits/starter/Singletons.h"
#include "minigames/kits/starter/StaticPool.h"

// What this game takes from the starter kit.
namespace Pirrosk {
using namespace engine;
using starter::KitExtension, starter::StringU, starter::Singleton, starter::IPoolItem;

struct Kit {
    static constexpr const char* folder = "pirrosk";
};
CARRY_QUEUE_POOLS(Kit);
using BundleLoader = starter::BundleLoader<Kit>;
using PrefabPoolManager = starter::PrefabPoolManager<Kit>;
class LevelEnter : public starter::LevelEnter {};
class LvBehaviour : public starter::LvBehaviour {};

// A row of the level table.
struct LevelStaticItem : starter::StaticItem {
    COLUMN(int, m_levelIndex, LevelIndex)  // the place of its map in the list, from 1
};
using LevelStatic = starter::StaticTable<LevelStaticItem>;

// Holds the level table.
class StaticPool : public starter::LevelPool<StaticPool, LevelStatic> {};

}
