/*
 * Grows rafts out of square tiles and lets a tile afloat in the water join one on contact. The
 * side of the free tile that touches a raft decides the new cell; the world then drops the tile
 * from its lists, the raft's TileManager takes it on, and a soldier aboard changes over.
 * TileManager keeps its tiles in a list, in a map by cell and within a bounding range, and tells
 * neighbours of each other so that shared edges vanish. FindPathActual searches the same map and
 * keeps its costs in the tiles themselves.
 */
#include "minigames/games/arena_battles/oskavel/Tiles.h"
#include "engine/animation/tween.h"
#include "engine/core/clock.h"
#include "engine/math/usable.h"
#include "minigames/games/arena_battles/oskavel/PlayerManager.h"
#include "minigames/games/arena_battles/oskavel/SoliderEntity.h"
#include "minigames/games/arena_battles/oskavel/SoundManager.h"
#include "minigames/games/arena_battles/oskavel/WorldManager.h"

DESCRIBE(Oskavel::TileEntity, engine::Component) {
    FIELDS(LTWaveFx, RTWaveFx, LBWaveFx, RBWaveFx, LTWaterFx, RTWaterFx, LBWaterFx, RBWaterFx)
    FIELDS(LeftSide, TopSide, RightSide, BottomSide)
    STATE(hCost, gCost, parentNode, isWalkable)
    ALIAS(GridX, mGridX)
    ALIAS(GridY, mGridY)
    ALIAS(ECampType, mECampType)
    ALIAS(TakeupPosDict, mTakeupPosDict)
    VIEWS(fCost, IsFullTakeup)
    METHODS(InitTile, AddTakeupDir, GetRandomPosType, ToTakeupPos, DisTakeup, OnRecycleEvent)
}
DESCRIBE(Oskavel::TileSide, engine::Component) {
    FIELDS(MeshRenderer, HitCollider)
    FIELDS(mEDirType)
    ALIAS(EDirType, mEDirType)
    VIEWS(TileColor, EnableTrigger)
}
DESCRIBE(Oskavel::TileWithMagnet, engine::Component) {
    FIELDS(rangeTrans)
    STATE(mEffectRange)
    VIEWS(Tile)
    METHODS(InitMagnet)
}
DESCRIBE(Oskavel::TileWithSolider, engine::Component) { METHODS(ResetSelf) }
DESCRIBE(Oskavel::TileManager, engine::Component) {
    STATE(mTileList, mTileDict)
    ALIAS(ECampType, mECampType)
    OVERLOAD(AddOneTile, void(int, int, Ref<Oskavel::TileEntity>))
    OVERLOAD(AddOneTile, void(Ref<Oskavel::TileEntity>))
    METHODS(InitMgr, AddSomeTiles, CanAddTile, ContainTile, GetTileByXY, ConvertIndex, ConvertPos, GetLimitGridVal, CalcuTakeupRect,
            GetAllTiles, FindPathActual, OnRecycleEvent)
}

namespace Oskavel {

// ---- one tile --------------------------------------------------------------------------------------------------------------------

static constexpr float SpotDistance = 0.375f * GameDefine::TILE_FREE_SIZE;  // from the middle of a tile, along both axes

bool TileEntity::HasMagnet() const { return bool(GetComponent<TileWithMagnet>()); }

// Serves a tile set afloat as well as one joining a raft. It forgets neighbours and held spots, so
// it must run before AddTakeupDir; a camp of None means afloat.
void TileEntity::InitTile(int x, int y, Color color, ECampType eCampType) {
    mGridX = x;
    mGridY = y;
    mECampType = eCampType;
    mTakeupPosDict.clear();
    mTakeupDirDict.clear();
    ShowEdges();
    const bool free = eCampType == ECampType::None;
    for (auto& side : {LeftSide, TopSide, RightSide, BottomSide}) {
        // Afloat, the four edge triggers are on and the tile's own collider is off; on a raft it
        // is the other way round. So the edges of a free tile meet the colliders of raft tiles.
        side->EnableTrigger(free);
        side->TileColor(color);
    }
    GetComponent<Collider>()->enabled(!free);  // a raft that can't take it sails over it
}

void TileEntity::AddTakeupDir(EDirType eDirType) {
    // A side can be taken once. A second report is logged and leaves the edges as they are.
    if (!mTakeupDirDict.emplace(eDirType, true).second) return LogError("repeat dir " + std::string(EnumName(eDirType)));
    ShowEdges();
}

void TileEntity::ShowEdges() {
    const bool left = mTakeupDirDict.contains(EDirType::Left), right = mTakeupDirDict.contains(EDirType::Right);
    const bool top = mTakeupDirDict.contains(EDirType::Top), bottom = mTakeupDirDict.contains(EDirType::Bottom);
    // The wave needs both sides of the corner open, the water only one. With just the left side
    // joined, the left top corner loses its wave but keeps its water; once the top is joined too,
    // both are gone.
    auto corner = [](auto& wave, auto& water, bool a, bool b) {
        wave->SetActive(!a && !b);
        water->SetActive(!a || !b);
    };
    corner(LTWaveFx, LTWaterFx, left, top);
    corner(RTWaveFx, RTWaterFx, right, top);
    corner(LBWaveFx, LBWaterFx, left, bottom);
    corner(RBWaveFx, RBWaterFx, right, bottom);
    LeftSide->object->SetActive(!left);
    RightSide->object->SetActive(!right);
    TopSide->object->SetActive(!top);
    BottomSide->object->SetActive(!bottom);
}

// Only picks a spot and doesn't hold it: ToTakeupPos must follow, or the next call may pick the
// same one. On a full tile it returns false and still sets LeftBottom.
bool TileEntity::GetRandomPosType(EPosType& ePosType) const {
    List<EPosType> free;
    for (auto spot : {EPosType::LeftTop, EPosType::LeftBottom, EPosType::RightTop, EPosType::RightBottom})
        if (!mTakeupPosDict.contains(spot)) free.Add(spot);
    ePosType = free.empty() ? EPosType::LeftBottom : free[Random::Range(0, free.count())];
    return !free.empty();
}

// Marks the spot as held, then scatters the point by up to a quarter of SpotDistance. At most that
// is 0.375 * 1.25 = 0.469 of TILE_FREE_SIZE from the middle along an axis, just under half.
Vector3 TileEntity::ToTakeupPos(EPosType ePosType) {
    mTakeupPosDict[ePosType] = true;
    const Vector2 off = Random::InsideUnitCircle() * (SpotDistance / 4);
    const float x = ePosType == EPosType::LeftTop || ePosType == EPosType::LeftBottom ? -SpotDistance : SpotDistance;
    const float z = ePosType == EPosType::LeftTop || ePosType == EPosType::RightTop ? SpotDistance : -SpotDistance;
    return transform->TransformPoint({x + off.x, 0, z + off.y});
}

// The components present now decide the pool. A tile that has lost its TileWithSolider, by joining
// a raft or by Abandon, therefore goes back as an empty one.
void TileEntity::OnRecycleEvent() {
    auto& pool = HasMagnet()                       ? PrefabPoolManager::TileWithMagnetPrefab()
                 : GetComponent<TileWithSolider>() ? PrefabPoolManager::TileWithSoliderPrefab()
                                                   : PrefabPoolManager::TileEmptyPrefab();
    pool.Recycle(object);
}

Color TileSide::TileColor() const { return MeshRenderer->propertyBlock().GetColor("_Color"); }
void TileSide::TileColor(Color v) { Tint(MeshRenderer, v); }

void TileSide::OnTriggerEnter(Ref<Collider> other) {
    auto touched = other->GetComponent<TileEntity>(), tile = GetComponentInParent<TileEntity>();
    // Only a tile that already belongs to a raft can take this one on; two free tiles that drift
    // together ignore each other.
    if (!touched || touched->mECampType == ECampType::None || !tile) return;
    if (tile->mECampType != ECampType::None) return;  // another of its sides was touched in the same step
    // The new cell lies opposite the side that was hit: if the left side touches the tile at (2,
    // 0), this one is to the right of it and gets (3, 0). A hit at the bottom gives y + 1.
    const int x = touched->mGridX + (mEDirType == EDirType::Left) - (mEDirType == EDirType::Right);
    const int y = touched->mGridY + (mEDirType == EDirType::Bottom) - (mEDirType == EDirType::Top);
    auto raft = touched->GetComponentInParent<PlayerManager>();
    // On refusal nothing has changed yet, so the tile stays afloat and can be tried again at a
    // later touch.
    if (!raft || !raft->CanAddTile() || !raft->TileMgr()->CanAddTile(x, y)) return;

    ++raft->mAddToolNum;
    if (raft->mECampType == ECampType::Self) SoundManager::Instance->PlayCollectTile();
    // Must come before the two steps below: it reads the position in the sea's frame, which
    // AddOneTile changes, and finds the right list by the TileWithSolider that is destroyed after
    // it.
    WorldManager::Instance->RemoveEmptyTile(tile);
    raft->TileMgr()->AddOneTile(x, y, tile);
    if (auto cargo = tile->GetComponent<TileWithSolider>()) {
        // Only the marker goes; the soldier is a child of the tile's object and is looked up there
        // afterwards.
        DestroyNow(cargo);
        if (auto solider = tile->object->GetComponentInChildren<SoliderEntity>()) raft->AddOneSoliderFromWater(solider, tile);
    }
}

void TileWithMagnet::InitMagnet() {
    // The table's value is a diameter: Update searches within half of it. A value of 12 gives the
    // range a scale of 2 and a search radius of 6.
    mEffectRange = float(StaticPool::Get<PropStatic>()->GetByKey(GameDefine::PROP_ID_TILE_WITH_MAGNET)->Param1());
    rangeTrans->localScale(Vector3::one * (mEffectRange / 6));
}

void TileWithMagnet::Update() {
    auto world = WorldManager::Instance;
    // Pulls only while on a raft and outside fights, and below only while that raft has room for
    // another soldier.
    if (!world || world->CurGameState == EGameState::Battle || Tile()->mECampType == ECampType::None) return;
    auto raft = GetComponentInParent<PlayerManager>();
    if (!raft || !raft->CanAddSolider()) return;
    List<Ref<SoliderEntity>> near;
    world->GetAllSolidersInRange(transform->position(), mEffectRange / 2, near);
    for (auto& solider : near) {
        auto t = solider->transform;
        // Both points are brought into the frame of the soldier's parent, and y is left out, so
        // that he slides level over the water at a speed independent of the frame rate.
        const Vector3 here = t->parent()->InverseTransformPoint(transform->position()), there = t->localPosition();
        const Vector3 way = Vector3(here.x - there.x, 0, here.z - there.z).normalized();
        t->localPosition(there + way * (float(StaticDataUtils::GetMagnetEffectSpeed()) * Time::frameTime()));
    }
}

void TileWithSolider::ResetSelf() {
    auto solider = object->GetComponentInChildren<SoliderEntity>();
    if (!solider) return;
    solider->InitSolider(ECampType::None);
    solider->SoliderColor(StaticDataUtils::GetFreeColor());
}

// Changes lists before the marker goes. WorldManager::ListOf judges by that marker, so a tile left
// in the old list would later be looked for in the wrong one.
void TileWithSolider::Abandon() {
    auto world = WorldManager::Instance;
    auto tile = GetComponent<TileEntity>();
    world->mEmptyTileWithSoliderList.Remove(tile);
    world->mEmptyTileList.Add(tile);
    DestroyNow(Ref(this));
}

// ---- the tiles of a raft ---------------------------------------------------------------------------------------------------------

static constexpr float JoiningScale = 1.1f, JoiningSeconds = 0.1f;
static constexpr int MostTilesAtOnce = 1000;

// Expects the lists to be empty, as OnRecycleEvent leaves them. The tile at (0, 0) is the seed
// that AddSomeTiles grows from, and it fits the bounds just set to zero.
void TileManager::InitMgr(Color teamColor, ECampType eCampType) {
    mTileColor = teamColor;
    mECampType = eCampType;
    mMinGridX = mMaxGridX = mMinGridY = mMaxGridY = 0;
    AddOneTile(0, 0, PrefabPoolManager::TileEmptyPrefab().Get()->GetComponent<TileEntity>());
}

void TileManager::AddOneTile(int x, int y, Ref<TileEntity> tile) {
    tile->InitTile(x, y, mTileColor, mECampType);
    AddOneTile(tile);
}

// Expects the tile's cell and camp to be set by InitTile, and the cell to be free: the map holds
// one tile per cell. The bounds only widen.
void TileManager::AddOneTile(Ref<TileEntity> tile) {
    const int x = tile->mGridX, y = tile->mGridY;
    mMinGridX = std::min(mMinGridX, x);
    mMaxGridX = std::max(mMaxGridX, x);
    mMinGridY = std::min(mMinGridY, y);
    mMaxGridY = std::max(mMaxGridY, y);
    tile->transform->SetParent(transform);
    tile->transform->localPosition(ConvertPos(x, y));
    // Asked before the tile is added, so that the first tile of a raft appears at once and only
    // later ones shrink into place.
    if (!mTileList.empty()) {
        tile->transform->localScale(Vector3::one * JoiningScale);
        Tweens::ScaleTo(tile->transform, 1, JoiningSeconds);
    }
    mTileList.Add(tile);
    mTileDict[ConvertIndex(x, y)] = tile;

    // Tells both tiles, so that two neighbours agree on the edge between them.
    auto join = [&](int dx, int dy, EDirType side, EDirType opposite) {
        auto neighbour = GetTileByXY(x + dx, y + dy);
        if (!neighbour) return;
        tile->AddTakeupDir(side);
        neighbour->AddTakeupDir(opposite);
    };
    join(-1, 0, EDirType::Left, EDirType::Right);
    join(1, 0, EDirType::Right, EDirType::Left);
    join(0, 1, EDirType::Top, EDirType::Bottom);
    join(0, -1, EDirType::Bottom, EDirType::Top);
    if (auto raft = GetComponent<PlayerManager>()) raft->SetFocusPosDirty();
}

// Needs at least one tile to start from. The candidates are gathered anew for each tile, since the
// last one filled a cell and opened others.
void TileManager::AddSomeTiles(int num, CreateFunc createFunc) {
    for (num = Bounded(num, MostTilesAtOnce); num > 0; --num) {
        List<Vector2Int> cells;  // one beside several tiles stands there several times
        for (auto& t : mTileList)
            for (Vector2Int way : {Vector2Int(1, 0), Vector2Int(-1, 0), Vector2Int(0, 1), Vector2Int(0, -1)})
                if (Vector2Int cell(t->mGridX + way.x, t->mGridY + way.y); !GetTileByXY(cell.x, cell.y)) cells.Add(cell);
        // Repeated cells are likelier, which favours compact rafts. With tiles at (0, 0), (1, 0)
        // and (0, 1) there are 8 entries, and (1, 1) holds 2 of them.
        const Vector2Int cell = cells[Random::Range(0, cells.count())];
        AddOneTile(cell.x, cell.y, createFunc ? createFunc() : PrefabPoolManager::TileEmptyPrefab().Get()->GetComponent<TileEntity>());
    }
}

bool TileManager::CanAddTile(int x, int y) const { return mTileList.count() < StaticDataUtils::GetMaxTileNum() && !GetTileByXY(x, y); }

// Null for an empty cell. The key x * 1000 + y is unique while y stays within -499 and 499: (1,
// -1) gives 999, which only (0, 999) would share.
Ref<TileEntity> TileManager::GetTileByXY(int x, int y) const {
    auto tile = mTileDict.find(ConvertIndex(x, y));
    return tile == mTileDict.end() ? nullptr : tile->second;
}

bool TileManager::GetLimitGridVal(int& minGridX, int& maxGridX, int& minGridY, int& maxGridY) const {
    minGridX = mMinGridX;
    maxGridX = mMaxGridX;
    minGridY = mMinGridY;
    maxGridY = mMaxGridY;
    return true;
}

// Covers the whole bounding range, gaps included. The rectangle's y stands for z. Columns from -1
// to 1 make it three tiles wide, starting half a tile left of the middle of column -1.
Rect TileManager::CalcuTakeupRect() const {
    const Vector3 p = transform->localPosition() + ConvertPos(mMinGridX, mMinGridY);
    return {p.x - GameDefine::TILE_HALF, p.z - GameDefine::TILE_HALF, float(Columns()) * GameDefine::TILE_TOTAL_SIZE,
            float(Rows()) * GameDefine::TILE_TOTAL_SIZE};
}

void TileManager::OnRecycleEvent() {
    for (auto& tile : mTileList) tile->OnRecycleEvent();
    mTileList.clear();
    mTileDict.clear();
}

// A search by estimated costs. Soldiers walk to all eight sides, but cut no corners.
List<Ref<TileEntity>> TileManager::FindPathActual(Ref<TileEntity> start, Ref<TileEntity> target) const {
    // A straight step costs 10 and a diagonal one 14, about 10 times the root of 2. For 3 across
    // and 1 up that is 14 + 20 = 34.
    auto distance = [](const Ref<TileEntity>& a, const Ref<TileEntity>& b) {
        const int dx = std::abs(a->mGridX - b->mGridX), dy = std::abs(a->mGridY - b->mGridY);
        return float(14 * std::min(dx, dy) + 10 * std::abs(dx - dy));
    };
    auto walkable = [&](int x, int y) {
        auto tile = GetTileByXY(x, y);
        return tile && tile->isWalkable ? tile : nullptr;
    };
    List<Ref<TileEntity>> open{start}, closed;
    while (!open.empty()) {
        // The lowest total goes first; among equals, the one estimated nearer to the target.
        int best = 0;
        for (int i = 1; i < open.count(); ++i)
            if (std::pair(open[i]->fCost(), open[i]->hCost) < std::pair(open[best]->fCost(), open[best]->hCost)) best = i;
        auto tile = open.Take(best);
        closed.Add(tile);
        if (tile == target) {
            List<Ref<TileEntity>> path{tile};
            while (path.back() != start) path.Add(path.back()->parentNode);
            std::ranges::reverse(path);
            return path;
        }
        for (int i = -1; i <= 1; ++i)
            for (int j = -1; j <= 1; ++j) {
                const int x = tile->mGridX, y = tile->mGridY;
                auto next = walkable(x + i, y + j);
                // The tile itself drops out here too, being closed already. A diagonal from (0, 0)
                // to (1, 1) needs both (1, 0) and (0, 1) to be walkable.
                if (!next || closed.Contains(next) || (i && j && !(walkable(x + i, y) && walkable(x, y + j)))) continue;
                const float cost = tile->gCost + distance(tile, next);
                const bool seen = open.Contains(next);
                // A tile reached before is changed only by a cheaper way. One not yet seen gets
                // its old costs overwritten, so they needn't be reset between searches.
                if (seen && cost >= next->gCost) continue;
                next->gCost = cost;
                next->hCost = distance(next, target);
                next->parentNode = tile;
                if (!seen) open.Add(next);
            }
    }
    return {};
}

}
