#pragma once
#include "engine/draw/renderer.h"
#include "minigames/kits/starter/KitExtension.h"
#include "minigames/kits/starter/LevelEnter.h"
#include "minigames/kits/starter/Pools.h"
#include "minigames/kits/starter/PrefabPool.h"
#include "minigames/kits/starter/StaticTable.h"

// What this game takes from the starter kit.
namespace Oskavel {
using namespace engine;
using starter::CsvUtil, starter::KitExtension;

struct Kit {};
CARRY_QUEUE_POOLS(Kit);
class LevelEnter : public starter::LevelEnter {};

struct CanvasKitExtension {
    static constexpr auto SetGroupVisible = KitExtension::SetGroupVisible;
};

class Utils : public Component {
public:
    static constexpr auto StartDelay = KitExtension::StartDelayCall;

    template<class T> static void Shuffle(List<T>& list) { KitExtension::Shuffle(list); }
    // Where the way from a to b crosses the other one, or the first edge of the rectangle. Touching is no crossing.
    static bool IntersectionPoint(Vector2 a, Vector2 b, Rect rect, Vector2& point);
    static bool IntersectionPoint(Vector2 a, Vector2 b, Vector2 c, Vector2 d, Vector2& point);
    static bool IsIntersection(const List<Rect>& aList, const List<Rect>& bList);  // some of the one overlap some of the other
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

// One of the pool's explosions for a second, at a place in the parent's space.
void Explode(Ref<Transform> parent, Vector3 place);
void Tint(Ref<Renderer> renderer, Color color);  // this one alone, without a material of its own

}
