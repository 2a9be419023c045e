#include "minigames/games/arena_battles/oskavel/Kit.h"

DESCRIBE(Oskavel::PrefabPoolManager::PrefabItem, starter::PrefabItem) {}
DESCRIBE(Oskavel::PrefabPoolManager, engine::Component) {
    FIELDS(RootTrans, mPlayerPrefab, mTileEmptyPrefab, mTileWithSoliderPrefab, mTileWithMagnetPrefab, mSoliderNormalPrefab, mSoliderStrongPrefab,
           mSoliderFirePrefab, mExplosionPrefab)
    STATICS(Instance)
}

namespace Oskavel {

Ref<PrefabPoolManager> PrefabPoolManager::Instance;

}
