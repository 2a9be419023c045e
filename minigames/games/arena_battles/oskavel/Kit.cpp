#include "minigames/games/arena_battles/oskavel/Kit.h"

DESCRIBE(Oskavel::PrefabPoolManager::PrefabItem, starter::PrefabItem) {}
DESCRIBE(Oskavel::PrefabPoolManager, engine::Component) {
    FIELDS(RootTrans, mPlayerPrefab, mTileEmptyPrefab, mTileWithSoliderPrefab, mTileWithMagnetPrefab)
    FIELDS(mSoliderNormalPrefab, mSoliderStrongPrefab, mSoliderFirePrefab, mExplosionPrefab)
    STATICS(Instance)
}

namespace Oskavel {

Ref<PrefabPoolManager> PrefabPoolManager::Instance;

void PrefabPoolManager::PrefabItem::DelayRecycle(Ref<SceneObject> go, float delay) {
    Utils::StartDelay(Instance, delay, starter::WhileSameOwner(go, [this, go] { Recycle(go); }));
}

void PrefabPoolManager::OnDestroy() {
    if (Instance.object() == this) Instance = nullptr;
}

}
