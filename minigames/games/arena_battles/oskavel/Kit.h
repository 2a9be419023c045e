#pragma once
#include "minigames/kits/starter/KitExtension.h"
#include "minigames/kits/starter/Pools.h"
#include "minigames/kits/starter/PrefabPool.h"
#include "minigames/kits/starter/StaticTable.h"

// What this game takes from the starter kit.
namespace Oskavel {
using namespace engine;
using starter::CsvUtil, starter::KitExtension;

struct Kit {};
CARRY_QUEUE_POOLS(Kit);

struct CanvasKitExtension {
    static constexpr auto SetGroupVisible = KitExtension::SetGroupVisible;
};
struct Utils {
    static constexpr auto StartDelay = KitExtension::StartDelayCall;
};

// Its pool has a place for each template instead of paths: PrefabPoolManager::ExplosionPrefab().Get()
class PrefabPoolManager : public Component {
public:
    struct PrefabItem : starter::PrefabItem {
        void Recycle(Ref<SceneObject> go) { starter::PrefabItem::Recycle(go, Instance->RootTrans); }
        void DelayRecycle(Ref<SceneObject> go, float delay);
    };
    static Ref<PrefabPoolManager> Instance;
    Ref<Transform> RootTrans;  // of the parked ones
    PrefabItem mPlayerPrefab, mTileEmptyPrefab, mTileWithSoliderPrefab, mTileWithMagnetPrefab;
    PrefabItem mSoliderNormalPrefab, mSoliderStrongPrefab, mSoliderFirePrefab, mExplosionPrefab;

    static PrefabItem& PlayerPrefab() { return Instance->mPlayerPrefab; }
    static PrefabItem& TileEmptyPrefab() { return Instance->mTileEmptyPrefab; }
    static PrefabItem& TileWithSoliderPrefab() { return Instance->mTileWithSoliderPrefab; }
    static PrefabItem& TileWithMagnetPrefab() { return Instance->mTileWithMagnetPrefab; }
    static PrefabItem& SoliderNormalPrefab() { return Instance->mSoliderNormalPrefab; }
    static PrefabItem& SoliderStrongPrefab() { return Instance->mSoliderStrongPrefab; }
    static PrefabItem& SoliderFirePrefab() { return Instance->mSoliderFirePrefab; }
    static PrefabItem& ExplosionPrefab() { return Instance->mExplosionPrefab; }

    void Awake() override { Instance = Ref(this); }
    void OnDestroy() override;
};

}
