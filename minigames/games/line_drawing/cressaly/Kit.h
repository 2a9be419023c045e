#pragma once
#include "minigames/kits/starter/KitExtension.h"
#include "minigames/kits/starter/PrefabPool.h"

// What this game, its copy and its variant take from the starter kit.
namespace Cressaly {
using namespace engine;
using starter::KitExtension, starter::IPoolItem;

struct Kit {};
using PrefabPoolManager = starter::PrefabPoolManager<Kit>;

}

namespace PexCressaly {
using namespace engine;
using starter::KitExtension, starter::IPoolItem;

struct Kit {};
using PrefabPoolManager = starter::PrefabPoolManager<Kit>;

}

namespace VuVantorius {
using namespace engine;
using starter::KitExtension, starter::IPoolItem;

struct Kit {};
using PrefabPoolManager = starter::PrefabPoolManager<Kit>;

}
