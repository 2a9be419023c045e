#pragma once
#include "minigames/kits/starter/Singletons.h"
#include "minigames/kits/starter/StaticTable.h"

// What this game takes from the starter kit.
namespace Dunmerel {
using namespace engine;
using starter::Singleton;

struct LevelStaticItem : starter::StaticItem {
    COLUMN(int, m_winPoint, WinPoint)
    COLUMN(int, m_rainbowPro, RainbowPro)
};
using LevelStatic = starter::StaticTable<LevelStaticItem>;

}
