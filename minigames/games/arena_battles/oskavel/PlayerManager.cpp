/*
 * Runs one raft, the player's or an enemy's: it takes soldiers aboard, adds up their health and
 * attack, moves the body and keeps it inside the world, and feeds the raft's label each frame.
 * InitPlayer has to come before the crew, since soldiers take on the raft's camp and colour as
 * they join. A raft ends by sinking or by breaking into floating tiles, and OnRecycleEvent then
 * empties it and returns it to the pool.
 */
#include "minigames/games/arena_battles/oskavel/PlayerManager.h"
#include "engine/animation/tween.h"
#include "engine/core/engine.h"
#include "engine/data/text.h"
#include "engine/math/usable.h"
#include "minigames/games/arena_battles/oskavel/InGameUI.h"
#include "minigames/games/arena_battles/oskavel/SoliderEntity.h"
#include "minigames/games/arena_battles/oskavel/SoundManager.h"
#include "minigames/games/arena_battles/oskavel/WorldManager.h"

DESCRIBE(Oskavel::PlayerManager, Oskavel::CameraController::IFocusTarget) {
    STATE(mAtkTargetPlayer, mSoliderList)
    ALIAS(ECampType, mECampType)
    ALIAS(AddToolNum, mAddToolNum)
    VIEWS(PlayerID, TileMgr, Rigid, AtkVal, HpVal, IsDead, MoveEnable)
    ALIAS(SoliderList, mSoliderList)
    METHODS(InitPlayer, InitSolider, AddOneSoliderFromRandom, AddOneSoliderFromWater, GetTileWithFreePos, CanAddTile, CanAddSolider, Move,
            PlaySinkAni, PlayDecomposition, OnRecycleEvent, GetPlayerID)
    METHODS(CheckMoveDir, SetAtkTarget, StartAtkTarget, DealAtkDamage, ClearAtkTarget, SetFocusPosDirty)
}

namespace Oskavel {

// The limit holds for each kind of soldier by itself, so one InitSolider call can ask for three
// times as many.
static constexpr int MostSoldiersAtOnce = 1000;

void PlayerManager::Awake() {
    mTileManager = GetComponent<TileManager>();
    mRigidbody = GetComponent<RigidBody>();
}

std::set<int> PlayerManager::mPlayerIDDict;
// The used numbers are static and outlive every raft, so they are dropped when the engine stops.
static const AtStage raftsStopped(Stage::Stopped, [] { PlayerManager::ForgetNumbers(); });

// The number is drawn when first asked for and then kept, so the raft's name and later callers
// agree on it.
int PlayerManager::PlayerID() const {
    if (!mPlayerID) mPlayerID = GetPlayerID();
    return *mPlayerID;
}

// Twenty random tries come first, then a search upwards from 1000 for a number that is still
// unused. Once all 9000 are taken the record is emptied, and from then on numbers can repeat.
int PlayerManager::GetPlayerID() {
    constexpr int First = 1000, Last = 9999, Tries = 20, WhenAllAreUsed = 1111;
    for (int i = 0; i < Tries; ++i)
        if (const int id = Random::Range(First, Last + 1); mPlayerIDDict.insert(id).second) return id;
    for (int id = First; id <= Last; ++id)
        if (mPlayerIDDict.insert(id).second) return id;
    mPlayerIDDict.clear();
    return WhenAllAreUsed;
}

void PlayerManager::InitPlayer(float speed, float atkRatio, Color teamColor, ECampType eCampType) {
    mAtkRatio = atkRatio;
    mMoveSpeed = speed;
    mTeamColor = teamColor;
    mECampType = eCampType;
    mAddToolNum = 0;
    mFocusDis = 0;
    mTileManager->InitMgr(teamColor, eCampType);
    // The label goes by the object's instance id, not by PlayerID, and the updates and removals
    // below have to use the same one.
    InGameUI::Instance->RegisterPlayerInfoItem(object->instanceId(), eCampType, Fill("Player{0}", PlayerID()), teamColor);
}

// ---- the crew --------------------------------------------------------------------------------------------------------------------

PlayerManager::Sum PlayerManager::Strength() const {
    // The sum is taken afresh from the crew on each call, so hits and newcomers count at once. The
    // raft's ratio scales attack but not health.
    Sum sum;
    for (auto& solider : mSoliderList) {
        sum.health += solider->mHpVal;
        sum.attack += solider->mAtkVal * mAtkRatio;
    }
    return sum;
}

void PlayerManager::InitSolider(int normalSoliderCount, int strongSoliderCount, int fireSoliderCount) {
    auto add = [this](int count, PrefabPoolManager::PrefabItem& pool) {
        for (count = Bounded(count, MostSoldiersAtOnce); count > 0; --count)
            AddOneSoliderFromRandom(pool.Get()->GetComponent<SoliderEntity>());
    };
    add(normalSoliderCount, PrefabPoolManager::SoliderNormalPrefab());
    add(strongSoliderCount, PrefabPoolManager::SoliderStrongPrefab());
    add(fireSoliderCount, PrefabPoolManager::SoliderFirePrefab());
}

// Picks evenly among the tiles that still have room. If there are none, the soldier is destroyed
// and doesn't join the crew.
void PlayerManager::AddOneSoliderFromRandom(Ref<SoliderEntity> soliderEntity) {
    List<Ref<TileEntity>> roomy;
    for (auto& tile : mTileManager->mTileList)
        if (!tile->IsFullTakeup()) roomy.Add(tile);
    if (roomy.empty()) return Destroy(soliderEntity->object);
    auto tile = roomy[Random::Range(0, roomy.count())];
    auto t = soliderEntity->transform;
    t->SetParent(transform);
    soliderEntity->InitSolider(mECampType);
    soliderEntity->SoliderColor(mTeamColor);
    soliderEntity->TriggerOnBoat();
    t->localEulerAngles({0, Random::Range(0.f, 360.f), 0});
    if (EPosType spot; tile->GetRandomPosType(spot)) {
        soliderEntity->Move()->ChangeTakeupTile(tile, spot);
        // The spot is turned into the raft's space because the soldier is now its child; only x
        // and z are used, as the height on deck is fixed.
        const Vector3 place = transform->InverseTransformPoint(tile->ToTakeupPos(spot));
        t->localPosition({place.x, GameDefine::DECK_HEIGHT, place.z});
    }
    mSoliderList.Add(soliderEntity);
}

// The soldier stays with the tile it came on, unless that is full or carries a magnet; then it
// moves to the middle of the first tile with room. Check CanAddSolider beforehand, since
// GetTileWithFreePos gives null on a full raft and its result is used right away.
void PlayerManager::AddOneSoliderFromWater(Ref<SoliderEntity> soliderEntity, Ref<TileEntity> fromTile) {
    auto t = soliderEntity->transform;
    t->SetParent(transform);
    t->localScale(Vector3::one);  // a tile that joins is larger for a moment
    if (fromTile->IsFullTakeup() || fromTile->HasMagnet()) {
        fromTile = GetTileWithFreePos();
        const Vector3 middle = fromTile->transform->localPosition();
        t->localPosition({middle.x, GameDefine::DECK_HEIGHT, middle.z});
    }
    soliderEntity->InitSolider(mECampType);
    soliderEntity->SoliderColor(mTeamColor);
    soliderEntity->TriggerOnBoat();
    soliderEntity->Move()->ChangeTakeupTile(fromTile);
    soliderEntity->Move()->RandomTakeupPos();
    mSoliderList.Add(soliderEntity);
}

Ref<TileEntity> PlayerManager::GetTileWithFreePos() const {
    for (auto& tile : mTileManager->mTileList)
        if (!tile->IsFullTakeup()) return tile;
    return nullptr;
}

// The player's raft may grow without this limit, while an enemy stops once mAddToolNum reaches the
// setting.
bool PlayerManager::CanAddTile() const { return mECampType == ECampType::Self || mAddToolNum < StaticDataUtils::GetMaxToolForEnemy(); }
bool PlayerManager::CanAddSolider() const { return CanAddTile() && GetTileWithFreePos(); }

// ---- on its way ------------------------------------------------------------------------------------------------------------------

void PlayerManager::MoveEnable(bool v) {
    mMoveEnable = v;
    // The raft is stopped on release as well as on halt, so it never sails on at the speed it had
    // before.
    mRigidbody->velocity({});
}

// The stick's y becomes the world's z: (0, 1) at ratio 0.5 and speed 6 gives (0, 0, 3).
void PlayerManager::Move(Vector2 dir, float speedRatio) { mRigidbody->velocity(Vector3(dir.x, 0, dir.y) * (speedRatio * mMoveSpeed)); }

void PlayerManager::FixedUpdate() {
    constexpr float LeastStep = 0.00001f;
    const Vector3 step = transform->localPosition() - mLastLocalPosition;
    mLastChangeDir = step.length() < LeastStep ? Vector3() : step.normalized();
    // The last place moves on only with a step that counts, so very slow drift adds up until it
    // shows as a direction.
    if (step.length() >= LeastStep) mLastLocalPosition = transform->localPosition();

    EDirType side;
    if (!WorldManager::Instance->IsOutOfWorld(transform->localPosition(), 0, side)) return;
    // Past an edge this replaces whatever Move has set with a slow push back inside, one unit a
    // second to the right at the left edge, whatever the raft's own speed.
    mRigidbody->velocity(side == EDirType::Left     ? Vector3(1, 0, 0)
                         : side == EDirType::Right  ? Vector3(-1, 0, 0)
                         : side == EDirType::Bottom ? Vector3(0, 0, 1)
                                                    : Vector3(1, 0, -1));
}

void PlayerManager::LateUpdate() {
    auto ui = InGameUI::Instance;
    auto world = WorldManager::Instance;
    // The names bind by the order of Sum's fields, not by their own, so reordering those fields
    // would swap the two values here.
    const auto [attack, health] = Strength();
    if (!ui || !world || health <= 0) return;
    ui->UpdatePlayerInfo(object->instanceId(), world->cameraCtrl->GetScreenPoint(transform->position()), mECampType, health,
                         attack * float(StaticDataUtils::GetAtkRatioForShow()),
                         Vector3::Distance(transform->localPosition(), world->SelfPos()));
}

// ---- its end ---------------------------------------------------------------------------------------------------------------------

List<Vector3> PlayerManager::ExplosionPlaces() const {
    List<Vector3> places;
    List<Ref<TileEntity>> tiles;
    for (int i = 0; i < 3 && !mTileManager->mTileList.empty(); ++i) {
        // Tiles are drawn without repeats until all have been used, then the list is filled again.
        // A raft of two tiles thus still gets three explosions, and one without tiles gets none.
        if (tiles.empty()) tiles = mTileManager->mTileList;
        constexpr float Scatter = GameDefine::TILE_FREE_SIZE;
        const float z = Random::Range(-Scatter, Scatter), x = Random::Range(-Scatter, Scatter);
        places.Add(tiles.Take(Random::Range(0, tiles.count()))->transform->TransformPoint({x, 0, z}));
    }
    return places;
}

void PlayerManager::PlayExplosions(Ref<Component> by, Ref<Transform> around) const {
    constexpr float Gap = 0.15f;
    float delay = 0;
    for (auto& place : ExplosionPlaces()) {
        // The place is turned into the parent's space now, not when the delay ends, so later
        // explosions follow a raft that is sinking meanwhile. Without a parent it stays in the
        // world's space. The delays are 0, 0.15 and 0.3 seconds.
        Utils::StartDelay(by, delay, [around, at = around ? around->InverseTransformPoint(place) : place] {
            SoundManager::Instance->PlayExplosion();
            Explode(around, at);
        });
        delay += Gap;
    }
}

// The raft isn't recycled here; whoever calls this has to do that once it has sunk.
void PlayerManager::PlaySinkAni() {
    constexpr float Depth = 2, Seconds = 3;
    InGameUI::Instance->RemovePlayerInfoItem(object->instanceId());
    Tweens::LocalMoveY(transform, transform->localPosition().y - Depth, Seconds);
    PlayExplosions(Ref(this), transform);
}

// Part of its tiles float on, spread around its place.
void PlayerManager::PlayDecomposition() {
    constexpr float Gap = 1.1f;
    InGameUI::Instance->RemovePlayerInfoItem(object->instanceId());
    auto& tiles = mTileManager->mTileList;
    // The division rounds down: 7 tiles at 50 percent leave 3. The square grid is then 2 by 2, the
    // smallest with room for them.
    const int count = tiles.count() * StaticDataUtils::GetTileDecompositionPercent() / 100;
    const int side = CeilToInt(std::sqrt(float(count)));
    List<Vector3> offsets;
    for (int i = 0; i < side; ++i)
        for (int j = 0; j < side; ++j) {
            // For a side of 2 this gives -2 and 1.1, so neighbours lie 3.1 apart: a tile's size
            // and the gap.
            auto along = [&](int n) { return float(n) * Gap + (float(n) - float(side) / 2) * GameDefine::TILE_TOTAL_SIZE; };
            offsets.Add({along(i), 0, along(j)});
        }
    // The nearest places are filled first, so those left over are the farthest out, here the one
    // at (-2, -2).
    std::ranges::stable_sort(offsets, {}, &Vector3::length);
    const Vector3 here = transform->localPosition();
    // Taking a tile off the list ends the raft's hold on it, so the tile manager no longer finds
    // it there when the raft is recycled.
    for (int i = 0; i < count && !tiles.empty(); ++i)
        WorldManager::Instance->DropEmptyTile(tiles.Take(0), {here.x + offsets[i].x, GameDefine::WORLD_POS_Y, here.z + offsets[i].z});
}

void PlayerManager::OnRecycleEvent() {
    ClearAtkTarget();
    // A sinking raft may still be moving, and the tween would otherwise go on pulling at it after
    // it returns to the pool.
    Tweens::KillTarget(transform);
    for (auto& solider : mSoliderList) solider->OnRecycleEvent();
    mSoliderList.clear();
    mTileManager->OnRecycleEvent();
    mFocusBattleStep = 0;
    InGameUI::Instance->RemovePlayerInfoItem(object->instanceId());
    // This comes last, because from here on the pool may hand the object out as another raft.
    PrefabPoolManager::PlayerPrefab().Recycle(object);
}

}
