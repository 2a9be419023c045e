#pragma once
#include "minigames/kits/starter/KitExtension.h"
#include "minigames/kits/starter/Pools.h"
#include "minigames/kits/starter/PrefabPool.h"
#include "minigames/kits/starter/StaticTable.h"

// What this game takes from the starter kit. Its pool has a place for each template instead of paths.
namespace Oskavel {
using namespace engine;
using starter::CsvUtil, starter::KitExtension;

struct Kit {
    static constexpr const char* folder = "oskavel";
};
template<class T> using ListPoolStatic = starter::ListPoolStatic<Kit, T>;

struct CanvasKitExtension {
    static void SetGroupVisible(Ref<CanvasGroup> needgroup, bool isShow) { KitExtension::SetGroupVisible(needgroup, isShow); }
};

class PrefabPoolManager : public Component {
public:
    struct PrefabItem : starter::PrefabItem {
        void Recycle(Ref<SceneObject> go) { starter::PrefabItem::Recycle(go, Instance->RootTrans); }
        void DelayRecycle(Ref<SceneObject> go, float delay) { starter::PrefabItem::DelayRecycle(go, delay, Instance, Instance->RootTrans); }
    };
    static Ref<PrefabPoolManager> Instance;
    Ref<Transform> RootTrans;
    PrefabItem mPlayerPrefab, mTileEmptyPrefab, mTileWithSoliderPrefab, mTileWithMagnetPrefab, mSoliderNormalPrefab, mSoliderStrongPrefab, mSoliderFirePrefab,
        mExplosionPrefab;

    static PrefabItem& PlayerPrefab() { return Instance->mPlayerPrefab; }
    static PrefabItem& TileEmptyPrefab() { return Instance->mTileEmptyPrefab; }
    static PrefabItem& TileWithSoliderPrefab() { return Instance->mTileWithSoliderPrefab; }
    static PrefabItem& TileWithMagnetPrefab() { return Instance->mTileWithMagnetPrefab; }
    static PrefabItem& SoliderNormalPrefab() { return Instance->mSoliderNormalPrefab; }
    static PrefabItem& SoliderStrongPrefab() { return Instance->mSoliderStrongPrefab; }
    static PrefabItem& SoliderFirePrefab() { return Instance->mSoliderFirePrefab; }
    static PrefabItem& ExplosionPrefab() { return Instance->mExplosionPrefab; }

    void Awake() override { Instance = Ref(this); }
    void OnDestroy() override { if (Instance == this) Instance = nullptr; }
};

}
