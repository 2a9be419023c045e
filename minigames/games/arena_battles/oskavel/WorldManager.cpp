/*
 * Runs a level from its layout to the result: it sets the bounds of the sea, builds the player's
 * raft and the enemies, keeps tiles and soldiers afloat in the water, and lets two rafts fight
 * until one is dead. CurGameState steers this: Over halts the restocking while a level is torn
 * down, and Battle pauses the magnets. The points in mPropPosList are lent out: FreePoint takes
 * one for each thing set afloat, and the Remove methods give one back. What floats stands in a
 * list chosen by its kind, which must still be the same when it is removed.
 */
#include "minigames/games/arena_battles/oskavel/WorldManager.h"
#include "engine/core/clock.h"
#include "minigames/games/arena_battles/oskavel/InGameUI.h"
#include "minigames/games/arena_battles/oskavel/OskavelEnter.h"
#include "minigames/games/arena_battles/oskavel/SoliderEntity.h"
#include "minigames/games/arena_battles/oskavel/SoundManager.h"

DESCRIBE(Oskavel::WorldManager, engine::Component) {
    STATICS(Instance, LevelID)
    FIELDS(cameraCtrl, maskTrans, cameraDisCurveForBattle, cameraOffsetCurveForBattle)
    STATE(CurGameState, mSelfMgr, mEnemyList)
    STATE(mEmptyTileList, mEmptyTileWithSoliderList, mEmptyTileWithMagnetList, mEmptySoliderStrongList, mEmptySoliderFireList)
    VIEWS(SelfPos, WorldZone)
    METHODS(InitBattle, GetLevelID, RestartBattle, ClearBattle, GetPropBornPos, DropEmptyTile, RemoveEmptyTile, DropEmptySolider,
            RemoveEmptySolider, GetAllSolidersInRange, IsOutOfWorld)
    METHODS(StartBattle, PlayDeadEffect, OverBattle, ToPutNext, RandomPutEnemy)
}

namespace Oskavel {

// A table entry of 12500 thus means a factor of 1.25.
constexpr float Whole = 10000;  // of the tables' ratios
constexpr float ResultAfter = 2, RestartAfter = 0.1f;

// ---- a level ---------------------------------------------------------------------------------------------------------------------

void WorldManager::Start() {
    // The UI gets the plain LevelID, while the battle uses the row from GetLevelID, which may have
    // wrapped round.
    InGameUI::Instance->InitUI(LevelID);
    InitBattle();
}

// Past the last row the levels start over: with 10 rows, 11 gives 1, 20 gives 10 and 21 gives 1
// again. With an empty table the number stays as it is.
int WorldManager::GetLevelID() const {
    const int count = StaticPool::Get<LevelStatic>()->Count();
    return LevelID > count && count > 0 ? (LevelID - 1) % count + 1 : LevelID;
}

// The order matters: the zone must be set before the points and the player's raft are laid out in
// it, and the rafts need their tiles before they are sorted by size.
void WorldManager::InitBattle() {
    constexpr float MaskSize = 10, Ahead = 2;  // the area lies before the mask
    mLevel = StaticPool::Get<LevelStatic>()->GetByKey(GetLevelID());
    const int enemies = mLevel->GetEnemyListCount();
    InGameUI::Instance->UpdateEnemyNum(enemies, enemies);

    const auto width = float(mLevel->GetMapArea(0)), depth = float(mLevel->GetMapArea(1));
    maskTrans->localScale({width / MaskSize, 1, depth / MaskSize});
    maskTrans->localPosition({});
    // The mask is centred, the zone is shifted by 2 along z: a depth of 40 runs from -18 to 22.
    mWorldZone = {-width / 2, -depth / 2 + Ahead, width, depth};
    LayOutPropPoints();
    // A timer at zero makes Update stock the water as soon as time passes, and the flag lets it do
    // so even in a level that isn't restocked later.
    mCheckPropTime = 0;
    mIsFirstCheckProp = true;
    CurGameState = EGameState::Freedom;

    AddSelf();
    for (int i = 0; i < enemies; ++i)
        if (auto row = StaticPool::Get<EnemyStatic>()->GetByKey(mLevel->GetEnemyList(i))) AddEnemy(*row);
    auto cells = [](const Ref<EnemyManager>& enemy) {
        return enemy->PlayerMgr()->TileMgr()->Columns() * enemy->PlayerMgr()->TileMgr()->Rows();
    };
    // The largest raft goes first, measured by its bounding range: 5 by 4 comes before 6 by 3.
    // Equal ones keep the order of the table.
    std::ranges::stable_sort(mEnemyList, std::greater(), cells);
    List<Rect> free;
    ToPutNext(0, free, mWorldZone, mSelfMgr->PlayerMgr()->TileMgr()->CalcuTakeupRect(),
              float(StaticDataUtils::GetSelfWithEnemyMinDisForBorn()));
}

static Ref<PlayerManager> NewRaft(Ref<Transform> sea, Vector3 place) {
    auto raft = PrefabPoolManager::PlayerPrefab().Get();
    raft->transform->SetParent(sea);
    raft->transform->localPosition(place);
    return raft->GetComponent<PlayerManager>();
}

void WorldManager::AddSelf() {
    const auto edge = float(StaticDataUtils::GetBornPosFarWithEdge());
    // Keeps the given distance from both edges, then shifts by half a tile. For a zone from -30 to
    // 30 and an edge of 10, that is -20 to 20 plus TILE_HALF.
    auto within = [&](float from, float to) { return Random::Range(from + edge, to - edge) + GameDefine::TILE_HALF; };
    const float x = within(mWorldZone.x, mWorldZone.xMax()), z = within(mWorldZone.y, mWorldZone.yMax());
    auto raft = NewRaft(transform, {x, GameDefine::WORLD_POS_Y, z});
    mSelfMgr = raft->object->NeedComponent<SelfManager>();
    raft->InitPlayer(float(StaticDataUtils::GetMaxPlayerMoveSpeed()), float(mLevel->AttackModulus()) / Whole,
                     StaticDataUtils::GetSelfColor(), ECampType::Self);
    // One fewer, because the raft already has its tile at (0, 0), which AddSomeTiles also needs to
    // grow from. That is why InitPlayer goes first.
    raft->TileMgr()->AddSomeTiles(mLevel->InitRafts() - 1);
    raft->InitSolider(mLevel->InitSoldiers(), 0, 0);
    raft->MoveEnable(true);
    cameraCtrl->BindTarget(raft);
}

void WorldManager::AddEnemy(const EnemyStaticItem& row) {
    // The middle is only a provisional place: InitBattle calls ToPutNext once the enemies have
    // been built.
    auto raft = NewRaft(transform, {0, GameDefine::WORLD_POS_Y, 0});
    auto enemy = raft->object->NeedComponent<EnemyManager>();
    raft->InitPlayer(float(StaticDataUtils::GetMaxPlayerMoveSpeed() * row.SpeedModulus()) / Whole, float(row.AttackModulus()) / Whole,
                     KitExtension::ToColor(row.Meterils()), ECampType::Enemy);
    raft->TileMgr()->AddSomeTiles(row.ReftsCounts() - 1);
    // Magnets come on top of the plain tiles: counts of 8 and 2 make a raft of 10.
    raft->TileMgr()->AddSomeTiles(row.Magent(), [] { return PrefabPoolManager::TileWithMagnetPrefab().Get()->GetComponent<TileEntity>(); });
    std::map<int, int> crew;
    // Draws a type for each soldier, so a type listed twice in the row is twice as likely. A type
    // that was never drawn reads as 0 below.
    for (int i = 0; i < row.SoldiresCounts(); ++i) ++crew[row.GetSoldiresType(Random::Range(0, row.GetSoldiresTypeCount()))];
    raft->InitSolider(crew[GameDefine::SOLIDER_ID_NORMAL], crew[GameDefine::SOLIDER_ID_STRONG], crew[GameDefine::SOLIDER_ID_FIRE]);
    raft->MoveEnable(true);
    mEnemyList.Add(enemy);
}

// Takes the middle of a tile, in the frame of the zone. The checks run in order, so in a corner
// only Left or Right is reported; inside, eDirType isn't touched.
bool WorldManager::IsOutOfWorld(Vector3 pos, float padding, EDirType& eDirType) const {
    const float reach = GameDefine::TILE_HALF;
    if (pos.x - reach < mWorldZone.x + padding) eDirType = EDirType::Left;
    else if (pos.x + reach > mWorldZone.xMax() - padding) eDirType = EDirType::Right;
    else if (pos.z - reach < mWorldZone.y + padding) eDirType = EDirType::Bottom;
    else if (pos.z + reach > mWorldZone.yMax() - padding) eDirType = EDirType::Top;
    else return false;
    return true;
}

void WorldManager::RestartBattle() {
    if (CurGameState == EGameState::Ready) return;  // it is about to be built for the first time
    // Must precede the clearing: DoingBattle holds two rafts and would go on damaging them after
    // they were recycled. As it no longer reaches its own end, the sound of the fight is stopped
    // here.
    StopAllRoutines();
    SoundManager::Instance->StopFight();
    // Keeps Update from setting things afloat between the clearing and the new InitBattle.
    CurGameState = EGameState::Over;
    ClearBattle();
    Utils::StartDelay(this, RestartAfter, {this, &WorldManager::InitBattle});
}

void WorldManager::ClearBattle() {
    // Each list is emptied before its members are recycled, so the loops run over a detached copy
    // and nothing can find a recycled object in the members.
    for (auto& enemy : std::exchange(mEnemyList, {})) enemy->OnRecycleEvent();
    for (auto* tiles : {&mEmptyTileList, &mEmptyTileWithSoliderList, &mEmptyTileWithMagnetList})
        for (auto& tile : std::exchange(*tiles, {})) tile->OnRecycleEvent();
    for (auto* soliders : {&mEmptySoliderStrongList, &mEmptySoliderFireList})
        for (auto& solider : std::exchange(*soliders, {})) solider->OnRecycleEvent();
    if (auto self = std::exchange(mSelfMgr, nullptr)) self->OnRecycleEvent();
    cameraCtrl->BindTarget(nullptr);
}

// ---- fights ----------------------------------------------------------------------------------------------------------------------

void WorldManager::StartBattle(Ref<PlayerManager> battleA, Ref<PlayerManager> battleB) {
    CurGameState = EGameState::Battle;
    // The whole sea stands still, not just the two that fight; OverBattle sets the survivors
    // moving again.
    mSelfMgr->PlayerMgr()->MoveEnable(false);
    for (auto& enemy : mEnemyList)
        if (!enemy->PlayerMgr()->IsDead()) enemy->PlayerMgr()->MoveEnable(false);
    battleA->SetAtkTarget(battleB);
    battleB->SetAtkTarget(battleA);
    StartRoutine(DoingBattle(battleA, battleB));
}

// The second raft starts 0.3 seconds after the first, but damage counts only once both have
// started.
Routine WorldManager::DoingBattle(Ref<PlayerManager> battleA, Ref<PlayerManager> battleB) {
    co_await Seconds(0.5f);
    SoundManager::Instance->PlayFight();
    battleA->StartAtkTarget();
    co_await Seconds(0.3f);
    battleB->StartAtkTarget();
    while (true) {
        // Values are per second: 20 at 50 frames a second takes 0.4 a frame. Both sides are hit
        // before either is checked, so they can die in the same frame.
        battleB->DealAtkDamage(battleA->AtkVal() * Time::frameTime());
        battleA->DealAtkDamage(battleB->AtkVal() * Time::frameTime());
        if (battleA->IsDead() || battleB->IsDead()) break;
        co_await EndOfFrame();
    }
    SoundManager::Instance->StopFight();
    co_await Seconds(0.1f);
    OverBattle(battleA, battleB);
}

void WorldManager::PlayDeadEffect(Ref<PlayerManager> playerMgr) { playerMgr->PlayExplosions(Ref(this), transform->parent()); }

void WorldManager::OverBattle(Ref<PlayerManager> battleA, Ref<PlayerManager> battleB) {
    CurGameState = EGameState::Freedom;
    battleA->ClearAtkTarget();
    battleB->ClearAtkTarget();
    // Runs over a copy, as dead rafts are taken out of mEnemyList on the way.
    for (auto& enemy : List<Ref<EnemyManager>>(mEnemyList)) {
        auto raft = enemy->PlayerMgr();
        if (!raft->IsDead()) {
            raft->MoveEnable(true);
            continue;
        }
        SoundManager::Instance->PlayDead();
        // The explosions are handed this component and the parent of the sea, not the raft as
        // their host, since it is recycled a few lines on.
        PlayDeadEffect(raft);
        raft->PlayDecomposition();
        enemy->OnRecycleEvent();
        mEnemyList.Remove(enemy);
    }
    InGameUI::Instance->UpdateEnemyNum(mEnemyList.count(), -1);

    auto self = mSelfMgr->PlayerMgr();
    // Asked before the enemies are counted: if the last enemy and the player die together, the
    // level is lost. The player's raft isn't recycled here; that is left to ClearBattle.
    if (self->IsDead()) {
        SoundManager::Instance->PlayDead();
        self->PlaySinkAni();
        Utils::StartDelay(this, ResultAfter, [] { OskavelEnter::Instance()->Fail(); });
    } else if (mEnemyList.empty()) {
        OskavelEnter::Instance()->WinIsSure();
        Utils::StartDelay(this, ResultAfter, [] { OskavelEnter::Instance()->Success(); });
    } else self->MoveEnable(true);
}

// ---- what floats -----------------------------------------------------------------------------------------------------------------

void WorldManager::LayOutPropPoints() {
    constexpr float Shift = 4;
    // A spacing below 1 is raised to 1, since the loops below would never end with a step of zero.
    const float half = float(StaticDataUtils::GetBornPosFarWithEdge()) / 2,
                space = float(std::max(StaticDataUtils::GetMinPropSpaceVal(), 1));
    auto first = [&](float from) { return from + Random::Range(half, half + Shift); };
    mPropPosList.clear();
    // Each row draws its own start, so the columns don't line up. For x from -30 to 30, an edge of
    // 10 and a spacing of 10, a start at -23 gives -23, -13, -3, 7 and 17; 27 would be past the
    // limit of 25.
    for (float z = first(mWorldZone.y); z < mWorldZone.yMax() - half; z += space)
        for (float x = first(mWorldZone.x); x <= mWorldZone.xMax() - half; x += space) mPropPosList.Add({x, GameDefine::WORLD_POS_Y, z});
    Utils::Shuffle(mPropPosList);
}

void WorldManager::Update() {
    if (!mLevel || CurGameState == EGameState::Over) return;
    mCheckPropTime -= Time::frameTime();
    if (mCheckPropTime >= 0) return;
    mCheckPropTime = float(StaticDataUtils::GetCheckPropSpaceTime());
    // With Refresh at 0 the water is stocked once per level and what is collected doesn't come
    // back.
    if (mIsFirstCheckProp || mLevel->Refresh() != 0) CheckProps();
}

void WorldManager::CheckProps() {
    mIsFirstCheckProp = false;
    auto wanted = StaticPool::Get<PropRefreshStatic>()->GetByKey(mLevel->PropId());
    auto tiles = [this](int count, const List<Ref<TileEntity>>& there, PrefabPoolManager::PrefabItem& pool) {
        // Only the shortfall is made up: 8 wanted and 5 afloat give 3 new ones. It is worked out
        // once, because dropping a tile lengthens the list. Without a free point the rest waits
        // for a later check.
        for (count -= there.count(); count > 0; --count) {
            const auto place = FreePoint();
            if (!place) return;
            auto tile = pool.Get()->GetComponent<TileEntity>();
            DropEmptyTile(tile, *place);
            // InitTile resets only the tile, so the soldier aboard is made free separately.
            if (auto cargo = tile->GetComponent<TileWithSolider>()) cargo->ResetSelf();
        }
    };
    auto soliders = [this](int count, const List<Ref<SoliderEntity>>& there, PrefabPoolManager::PrefabItem& pool) {
        for (count -= there.count(); count > 0; --count) {
            const auto place = FreePoint();
            if (!place) return;
            auto solider = pool.Get()->GetComponent<SoliderEntity>();
            DropEmptySolider(solider);
            // Unlike DropEmptyTile, DropEmptySolider sets no position. It has to go first, though,
            // because it changes the parent that these local values refer to.
            solider->transform->localPosition(*place);
            solider->transform->localRotation({});
            solider->InitSolider(ECampType::None);
            solider->SoliderColor(StaticDataUtils::GetFreeColor());
        }
    };
    tiles(wanted->Raft(), mEmptyTileList, PrefabPoolManager::TileEmptyPrefab());
    soliders(wanted->SwimringNomal(), mEmptySoliderStrongList, PrefabPoolManager::SoliderStrongPrefab());
    soliders(wanted->SwimringBig(), mEmptySoliderFireList, PrefabPoolManager::SoliderFirePrefab());
    tiles(wanted->Turret(), mEmptyTileWithSoliderList, PrefabPoolManager::TileWithSoliderPrefab());
    tiles(wanted->Magnet(), mEmptyTileWithMagnetList, PrefabPoolManager::TileWithMagnetPrefab());
}

// Uses up the point it returns. Without a free one the result is the origin, which can't be told
// from a real point there.
Vector3 WorldManager::GetPropBornPos() { return FreePoint().value_or(Vector3()); }

// None while rafts are near all of them: the next check looks again.
std::optional<Vector3> WorldManager::FreePoint() {
    constexpr float Around = 4;
    if (!mSelfMgr || mPropPosList.empty()) return {};
    List<Rect> taken;
    auto keepAway = [&](const Ref<PlayerManager>& raft) {
        const Rect r = raft->TileMgr()->CalcuTakeupRect();
        // Widened by 4 on each side, hence 8 in width and height, so that nothing appears right
        // beside a raft.
        taken.Add({r.x - Around, r.y - Around, r.width + 2 * Around, r.height + 2 * Around});
    };
    keepAway(mSelfMgr->PlayerMgr());
    for (auto& enemy : mEnemyList) keepAway(enemy->PlayerMgr());

    const int count = mPropPosList.count(), start = Random::Range(0, count);
    for (int i = 0; i < count; ++i) {
        // Tries each point once from a random start: with 5 points and a start of 3 the order is
        // 3, 4, 0, 1, 2. The point found leaves the list, so it isn't handed out twice.
        const int k = (start + i) % count;
        const Vector2 p(mPropPosList[k].x, mPropPosList[k].z);
        if (std::ranges::none_of(taken, [&](const Rect& r) { return r.Contains(p); })) return mPropPosList.Take(k);
    }
    return {};
}

// Goes by the components at the time of the call, so a tile must keep its kind while it floats, or
// change lists along with it as TileWithSolider::Abandon does.
List<Ref<TileEntity>>& WorldManager::ListOf(const Ref<TileEntity>& tile) {
    return tile->HasMagnet()                       ? mEmptyTileWithMagnetList
           : tile->GetComponent<TileWithSolider>() ? mEmptyTileWithSoliderList
                                                   : mEmptyTileList;
}

void WorldManager::DropEmptyTile(Ref<TileEntity> tile, Vector3 pos) {
    tile->transform->SetParent(transform);
    tile->transform->localPosition(pos);
    // The cell has no meaning afloat. It is the camp of None that turns on the edge triggers by
    // which a raft picks the tile up.
    tile->InitTile(0, 0, StaticDataUtils::GetFreeColor(), ECampType::None);
    ListOf(tile).Add(tile);
}

void WorldManager::RemoveEmptyTile(Ref<TileEntity> tile) {
    // Call it while the tile is still a child of the sea, since the local position goes back as a
    // free point. FreePoint passes over it as long as a raft is near.
    mPropPosList.Add(tile->transform->localPosition());
    ListOf(tile).Remove(tile);
}

void WorldManager::DropEmptySolider(Ref<SoliderEntity> solider) {
    solider->transform->SetParent(transform);
    if (solider->eSoliderType == ESoliderType::Fire) mEmptySoliderFireList.Add(solider);
    if (solider->eSoliderType == ESoliderType::Strong) mEmptySoliderStrongList.Add(solider);
}

void WorldManager::RemoveEmptySolider(Ref<SoliderEntity> solider) {
    // Converted from the world's frame, so it holds under a different parent too. A magnet may
    // have drawn the soldier away, so the point given back can differ from the one he was put on.
    mPropPosList.Add(transform->InverseTransformPoint(solider->transform->position()));
    if (solider->eSoliderType == ESoliderType::Fire) mEmptySoliderFireList.Remove(solider);
    if (solider->eSoliderType == ESoliderType::Strong) mEmptySoliderStrongList.Remove(solider);
}

// Adds to the list without clearing it. It finds only soldiers that swim on their own, not those
// on floating tiles, and measures level distance in the sea's frame, the limit included.
void WorldManager::GetAllSolidersInRange(Vector3 pos, float range, List<Ref<SoliderEntity>>& soliderList) const {
    const Vector3 middle = transform->InverseTransformPoint(pos);
    for (auto* soliders : {&mEmptySoliderStrongList, &mEmptySoliderFireList})
        for (auto& solider : *soliders) {
            const Vector3 way = solider->transform->localPosition() - middle;
            if (Vector2(way.x, way.z).length() <= range) soliderList.Add(solider);
        }
}

}
