#pragma once
#include "minigames/kits/starter/BundleLoader.h"
#include "minigames/kits/starter/KitExtension.h"
#include "minigames/kits/starter/LevelEnter.h"
#include "minigames/kits/starter/Pools.h"
#include "minigames/kits/starter/PrefabPool.h"
#include "minigames/kits/starter/StaticTable.h"

// What this game takes from the starter kit.
namespace Ambrosk {
using namespace engine;
using starter::CsvUtil, starter::IPoolItem, starter::KitExtension, starter::StringU;

struct Kit {
    static constexpr const char* folder = "ambrosk";
};
template<class T> using ListPoolStatic = starter::ListPoolStatic<Kit, T>;
using BundleLoader = starter::BundleLoader<Kit>;
using PrefabPoolManager = starter::PrefabPoolManager<Kit>;
class LevelEnter : public starter::LevelEnter {};

// ---- tables ------------------------------------------------------------------------------------------------------------------

struct LevelStaticItem : starter::StaticItem {
    int m_levelIndex = 0, m_aiLevel = 0, m_hp1 = 0, m_hp2 = 0, m_time = 0, m_opponent = 0;
    float m_height1 = 0, m_height2 = 0;
};
struct AiStaticItem : starter::StaticItem {
    std::string m_frequency;
    int m_hitPro = 0, m_headshotPro = 0;
};
struct GlobalStaticItem : starter::StaticItem {
    int m_param1 = 0;
    std::string m_param2, m_des;
};
using LevelStatic = starter::StaticTable<LevelStaticItem>;
using AiStatic = starter::StaticTable<AiStaticItem>;
using GlobalStatic = starter::StaticTable<GlobalStaticItem>;

// Two values that a designer left on a level.
class LvBehaviour : public Component {
public:
    Vector3 camVector3;
    float size = 0;
};

}
