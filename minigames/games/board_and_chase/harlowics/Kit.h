#pragma once
#include "minigames/kits/starter/BundleLoader.h"
#include "minigames/kits/starter/LevelEnter.h"
#include "minigames/kits/starter/StaticPool.h"

// What this game takes from the starter kit.
namespace HarlowicsMG {
using namespace engine;

struct Kit {
    static constexpr const char* folder = "harlowicsmg";
};
using BundleLoader = starter::BundleLoader<Kit>;

// The screen of debug buttons; nothing opens it.
class LevelEnter : public starter::LevelEnter {};

// A row of the level table.
struct LevelStaticItem : starter::StaticItem {
    COLUMN(std::string, m_preferbName, PreferbName)  // of the level's template
    COLUMN(int, m_obstacle, Obstacle)                // how many stakes it gives
};
using LevelStatic = starter::StaticTable<LevelStaticItem>;

// Holds the level table.
class StaticPool : public starter::LevelPool<StaticPool, LevelStatic> {};

}
