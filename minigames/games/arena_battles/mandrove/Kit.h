#pragma once
#include "minigames/kits/starter/BundleLoader.h"
#include "minigames/kits/starter/KitExtension.h"
#include "minigames/kits/starter/LevelEnter.h"
#include "minigames/kits/starter/Pools.h"
#include "minigames/kits/starter/PrefabPool.h"
#include "minigames/kits/starter/StaticPool.h"

// What this game takes from the starter kit.
namespace Mandrove {
using namespace engine;
using starter::CsvUtil, starter::KitExtension, starter::StringU, starter::IPoolItem;

struct Kit {
    static constexpr const char* folder = "mandrove";
};
CARRY_QUEUE_POOLS(Kit);
using BundleLoader = starter::BundleLoader<Kit>;
using PrefabPoolManager = starter::PrefabPoolManager<Kit>;

// The screen of debug buttons; nothing opens it.
class LevelEnter : public starter::LevelEnter {};

// The upper end first, also when the ends are swapped.
struct MathUtil {
    static int Clamp(int value, int min, int max) { return value > max ? max : std::max(value, min); }
    static float Clamp(float value, int min, int max) { return value > float(max) ? float(max) : std::max(value, float(min)); }
};

}
