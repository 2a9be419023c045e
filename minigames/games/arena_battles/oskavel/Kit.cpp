/*
 * Geometry for crossing paths and overlapping areas, and the game's side of the prefab pool:
 * delayed returns, one-second explosions and tinting of single renderers.
 */
#include "minigames/games/arena_battles/oskavel/Kit.h"

DESCRIBE(Oskavel::LevelEnter, starter::LevelEnter) {}
DESCRIBE(Oskavel::Utils, engine::Component) {
    METHOD(StartDelay, starter::KitExtension::StartDelayCall)
    METHODS(IsIntersection)
    METHOD(IntersectionPoint, static_cast<bool (*)(Vector2, Vector2, Rect, Vector2&)>(Self::IntersectionPoint))
    METHOD(IntersectionPoint, static_cast<bool (*)(Vector2, Vector2, Vector2, Vector2, Vector2&)>(Self::IntersectionPoint))
}
DESCRIBE(Oskavel::PrefabPoolManager::PrefabItem, starter::PrefabItem) {}
DESCRIBE(Oskavel::PrefabPoolManager, engine::Component) {
    FIELDS(RootTrans, mPlayerPrefab, mTileEmptyPrefab, mTileWithSoliderPrefab, mTileWithMagnetPrefab)
    FIELDS(mSoliderNormalPrefab, mSoliderStrongPrefab, mSoliderFirePrefab, mExplosionPrefab)
    STATICS(Instance)
}

namespace Oskavel {

// The sign of each area tells on which side of a line a point lies, and the ways cross only if
// each has its ends on both sides of the other. From (0,0) to (4,0) against (1,-1) to (1,3), abc
// is -4, abd 12 and cda 4, so the crossing is 4/16 along the first way, at (1,0).
bool Utils::IntersectionPoint(Vector2 a, Vector2 b, Vector2 c, Vector2 d, Vector2& point) {
    auto area = [](Vector2 p, Vector2 q, Vector2 r) { return (p.x - r.x) * (q.y - r.y) - (p.y - r.y) * (q.x - r.x); };
    const float abc = area(a, b, c), abd = area(a, b, d);
    if (abc * abd >= 0) return false;
    const float cda = area(c, d, a), cdb = cda + abc - abd;
    if (cda * cdb >= 0) return false;
    point = a + (b - a) * (cda / (abd - abc));
    return true;
}

bool Utils::IntersectionPoint(Vector2 a, Vector2 b, Rect rect, Vector2& point) {
    const Vector2 leftBottom = rect.min(), rightTop = rect.max(), leftTop(leftBottom.x, rightTop.y), rightBottom(rightTop.x, leftBottom.y);
    // The edges are tried as left, bottom, right, top, so a way that crosses two of them yields
    // the earlier in this order, not the one nearer to a.
    return IntersectionPoint(a, b, leftBottom, leftTop, point) || IntersectionPoint(a, b, leftBottom, rightBottom, point) ||
           IntersectionPoint(a, b, rightBottom, rightTop, point) || IntersectionPoint(a, b, rightTop, leftTop, point);
}

bool Utils::IsIntersection(const List<Rect>& aList, const List<Rect>& bList) {
    for (auto& a : aList)
        for (auto& b : bList)
            if (a.Overlaps(b)) return true;
    return false;
}

Ref<PrefabPoolManager> PrefabPoolManager::Instance;

void PrefabPoolManager::PrefabItem::DelayRecycle(Ref<SceneObject> go, float delay) {
    Utils::StartDelay(Instance, delay, starter::WhileSameOwner(go, [this, go] { Recycle(go); }));
}

void PrefabPoolManager::OnDestroy() {
    // A newer manager may have taken over Instance already, and must not be cleared by the old
    // one.
    if (Instance.object() == this) Instance = nullptr;
}

void Explode(Ref<Transform> parent, Vector3 place) {
    auto explosion = PrefabPoolManager::ExplosionPrefab().Get();
    explosion->transform->SetParent(parent);
    explosion->transform->localPosition(place);
    PrefabPoolManager::ExplosionPrefab().DelayRecycle(explosion, 1);
}

void Tint(Ref<Renderer> renderer, Color color) {
    PropertyBlock block;
    // The block is read first so that its other properties survive when it is set again.
    renderer->GetPropertyBlock(block);
    block.SetColor("_Color", color);
    renderer->SetPropertyBlock(block);
}

}
