/*
 * Runs a soldier's life: its values and colour, being picked up from the water, falling back into
 * it, aiming at a foe, and strolling about the raft. The soldier and its walker share one object
 * and call each other. An order to shoot that comes during a walk is only remembered as a target,
 * and the walker's Update carries it out on arrival. The walker also holds a spot on a tile, which
 * has to be given back whenever the soldier leaves it, is recycled or changes sides. The flame of
 * a gun reports to the sound manager when it appears and disappears.
 */
#include "minigames/games/arena_battles/oskavel/SoliderEntity.h"
#include "engine/animation/tween.h"
#include "engine/core/clock.h"
#include "minigames/games/arena_battles/oskavel/PlayerManager.h"
#include "minigames/games/arena_battles/oskavel/SoundManager.h"
#include "minigames/games/arena_battles/oskavel/WorldManager.h"

DESCRIBE(Oskavel::SoliderEntity, engine::Component) {
    FIELDS(hitCollider, eSoliderType, bodyRenderer, headRenderer, hatRenderer, bagRenderer)
    ALIAS(AtkTargetSoliderEntity, mAtkTargetSoliderEntity)
    ALIAS(HpVal, mHpVal)
    ALIAS(AtkVal, mAtkVal)
    VIEWS(Move, Ani, SoliderColor)
    METHODS(InitSolider, SubHp, TriggerOnBoat, TriggerInWater, PlayFallToWater, StartAtk, ToAtk, UpdateAtkTarget, StopAtk, OnRecycleEvent)
}
DESCRIBE(Oskavel::SoliderMove, engine::Component) {
    FIELDS(mMoveSpeed)
    STATE(mTakeupTileEntity)
    VIEWS(IsMoving, Ani, Entity, TileMgr)
    METHODS(SetEnableMove, ClearTakeup, MoveTo, RandomTakeupPos, RandomChangeTile)
    METHOD(ChangeTakeupTile, [](Ref<Oskavel::SoliderMove> self, Ref<Oskavel::TileEntity> tile, Value spot) {
        Oskavel::EPosType type{};
        // A spot that is left out or can't be converted is passed on as no spot, so the soldier
        // belongs to the tile without holding a place on it.
        const bool given = spot && Assign(&type, typeOf<Oskavel::EPosType>, spot);
        self->ChangeTakeupTile(tile, given ? std::optional(type) : std::nullopt);
    })
}
DESCRIBE(Oskavel::FireGun, engine::Component) { STATE(mIsFire) }

namespace Oskavel {

// ---- what it is ------------------------------------------------------------------------------------------------------------------

Ref<SoliderMove> SoliderEntity::Move() const { return GetComponent<SoliderMove>(); }
// The body speaks for all parts, since the setter gives them the same colour.
Color SoliderEntity::SoliderColor() const { return bodyRenderer->propertyBlock().GetColor("_Color"); }
void SoliderEntity::SoliderColor(Color v) {
    for (auto& part : {bodyRenderer, headRenderer, hatRenderer, bagRenderer})
        if (part) Tint(part, v);
}

void SoliderEntity::InitSolider(ECampType eCampType) {
    static constexpr int ids[] = {GameDefine::SOLIDER_ID_NORMAL, GameDefine::SOLIDER_ID_STRONG, GameDefine::SOLIDER_ID_FIRE};
    // The type is used as an index, so the order of ids must follow the order of ESoliderType.
    auto row = StaticPool::Get<SoldiresStatic>()->GetByKey(ids[int(eSoliderType)]);
    mECampType = eCampType;
    mIsFalling = false;
    mHpVal = float(row->Hp());
    mAtkVal = float(row->Attack());
    const bool free = eCampType == ECampType::None;
    // Only a free soldier can be touched for pick-up, and only one of a crew strolls.
    hitCollider->enabled(free);
    Move()->SetEnableMove(!free);
    Move()->ClearTakeup();
    Ani()->SetBool("Shoot", false);
    Ani()->SetBool("Swim", false);
}

bool SoliderEntity::SubHp(float val) {
    // Health stops at zero, and exactly zero counts as dead: 3 less 3 returns false.
    mHpVal = std::max(mHpVal - val, 0.f);
    return mHpVal > 0;
}

void SoliderEntity::OnRecycleEvent() {
    // The spot is given back before the object goes to its pool, or the tile would keep it taken
    // for a soldier that is gone.
    Move()->ClearTakeup();
    auto& pool = eSoliderType == ESoliderType::Fire     ? PrefabPoolManager::SoliderFirePrefab()
                 : eSoliderType == ESoliderType::Strong ? PrefabPoolManager::SoliderStrongPrefab()
                                                        : PrefabPoolManager::SoliderNormalPrefab();
    pool.Recycle(object);
}

// ---- in the water ----------------------------------------------------------------------------------------------------------------

void SoliderEntity::OnTriggerEnter(Ref<Collider> other) {
    auto tile = other->GetComponent<TileEntity>();
    // A soldier in mid-jump can't be picked up, so one that has just been thrown off doesn't land
    // back on a raft it brushes. Tiles without a camp don't pick up either.
    if (mIsFalling || mECampType != ECampType::None || !tile || tile->mECampType == ECampType::None) return;
    auto raft = tile->GetComponentInParent<PlayerManager>();
    if (!raft || !raft->CanAddSolider()) return;
    ++raft->mAddToolNum;
    if (raft->mECampType == ECampType::Self) SoundManager::Instance->PlayCollectSolider();
    WorldManager::Instance->RemoveEmptySolider(this);
    if (auto left = GetComponentInParent<TileWithSolider>()) left->Abandon();  // the raft has no room for it
    raft->AddOneSoliderFromWater(this, tile);
}

// A jump of a second, in the parent's space, after which it is free.
void SoliderEntity::PlayFallToWater(Vector3 endPos) {
    constexpr float Seconds = 1, Height = 2;
    Ani()->SetTrigger("Fall");
    mIsFalling = true;
    auto t = transform;
    // Looks from the landing place towards the start, so it falls backwards.
    t->localRotation(Quaternion::LookRotation(t->localPosition() - endPos));
    Tweens::LocalMoveX(t, endPos.x, Seconds).SetEase(Ease::Linear);
    Tweens::LocalMoveZ(t, endPos.z, Seconds).SetEase(Ease::Linear);
    // Height counts from the landing place, not from the start. With endPos.y at 0 it rises to 2
    // in the first half second and is back at 0 after the next. The delay keeps the two height
    // tweens from running at once.
    Tweens::LocalMoveY(t, endPos.y + Height, Seconds / 2).SetEase(Ease::OutQuart);
    Tweens::LocalMoveY(t, endPos.y, Seconds / 2).SetDelay(Seconds / 2).SetEase(Ease::InQuart).OnComplete([self = Ref(this)] {
        self->mIsFalling = false;
        self->transform->localRotation({});
        self->TriggerInWater();
        WorldManager::Instance->DropEmptySolider(self);
    });
}

// ---- in a fight ------------------------------------------------------------------------------------------------------------------

void SoliderEntity::StartAtk(Ref<SoliderEntity> soliderEntity) {
    mAtkTargetSoliderEntity = soliderEntity;
    // One that is walking shoots later: Update finds the target when the walk ends and calls ToAtk
    // itself.
    if (!Move()->IsMoving()) ToAtk();
}

void SoliderEntity::ToAtk() {
    FaceTarget();
    Move()->SetEnableMove(false);
    Ani()->SetBool("Shoot", true);
}

void SoliderEntity::UpdateAtkTarget(Ref<SoliderEntity> soliderEntity) {
    mAtkTargetSoliderEntity = soliderEntity;
    // A walker keeps looking along its path and turns to the new target on arrival.
    if (!Move()->IsMoving()) FaceTarget();
}

void SoliderEntity::StopAtk() {
    // Cleared so that a soldier still walking doesn't start to shoot when it arrives.
    mAtkTargetSoliderEntity = nullptr;
    Move()->SetEnableMove(true);
    Ani()->SetBool("Shoot", false);
}

void SoliderEntity::FaceTarget() {
    if (!mAtkTargetSoliderEntity) return;
    const Vector3 there = mAtkTargetSoliderEntity->transform->position();
    // Aims at its own height, so it turns about the upright axis and doesn't tilt towards a higher
    // or lower foe.
    transform->LookAt({there.x, transform->position().y, there.z});
}

// ---- on its way --------------------------------------------------------------------------------------------------------------------

void SoliderMove::SetEnableMove(bool isEnable) {
    mIsSaunter = isEnable;
    // A fresh wait, so that the crew doesn't set off all at once when strolling is allowed again.
    if (isEnable) mSaunterWaitTime = NewWait();
    else Ani()->SetBool("Run", false);
}

float SoliderMove::NewWait() const {
    // With three or more spots taken the wait averages 6.5 seconds instead of 2.25, which keeps a
    // full tile calmer.
    const bool crowded = mTakeupTileEntity && mTakeupTileEntity->mTakeupPosDict.size() >= 3;
    return crowded ? Random::Range(1.f, 12.f) : Random::Range(0.5f, 4.f);
}

void SoliderMove::ReleaseSpot() {
    // Uses the present tile, so it must run before mTakeupTileEntity changes. The reset makes a
    // second call harmless; otherwise it could free a spot that somebody else has taken since.
    if (mTakeupTileEntity && mTakeupPosType) mTakeupTileEntity->DisTakeup(*mTakeupPosType);
    mTakeupPosType.reset();
}

void SoliderMove::ClearTakeup() {
    mIsMoving = mIsRoting = false;
    ReleaseSpot();
    mTakeupTileEntity = nullptr;
    mTargetPosList.clear();
}

void SoliderMove::ChangeTakeupTile(Ref<TileEntity> fromTile, std::optional<EPosType> ePosType) {
    ReleaseSpot();
    // Only noted here: nothing is called on the new tile, so a spot passed in isn't claimed by
    // this method.
    mTakeupTileEntity = fromTile;
    mTakeupPosType = ePosType;
}

void SoliderMove::MoveTo(Vector3 pos, bool isReset) {
    if (isReset) mMoveElpase = mRotElpase = 0;
    mStartPos = transform->localPosition();
    // The start is lifted or lowered to the goal's height, so the walk and the turn stay level.
    mStartPos.y = pos.y;
    mTargetPos = pos;
    // Progress per second, not distance: at speed 1.5 a stretch of 3 gives 0.5, that is two
    // seconds.
    mMoveElpaseSpeed = mMoveSpeed / Vector3::Distance(mStartPos, pos);
    mStartRot = transform->localRotation();
    mTargetRot = Quaternion::LookRotation(pos - mStartPos);
    mIsMoving = mIsRoting = true;
    Ani()->SetBool("Run", true);
}

// A point of the world, at the height of the deck in the parent's space.
Vector3 SoliderMove::OnDeck(Vector3 world) const {
    const Vector3 p = transform->parent()->InverseTransformPoint(world);
    return {p.x, GameDefine::DECK_HEIGHT, p.z};
}

void SoliderMove::RandomTakeupPos() {
    EPosType spot;
    // The new spot is asked for before the old one is released, so a soldier that gets none keeps
    // its place and stays there.
    if (!mTakeupTileEntity || !mTakeupTileEntity->GetRandomPosType(spot)) return;
    ReleaseSpot();
    mTakeupPosType = spot;
    MoveTo(OnDeck(mTakeupTileEntity->ToTakeupPos(spot)), true);
}

void SoliderMove::RandomChangeTile() {
    auto tiles = TileMgr();
    List<Ref<TileEntity>> others;
    for (auto& tile : tiles->GetAllTiles())
        if (tile != mTakeupTileEntity && !tile->HasMagnet() && !tile->IsFullTakeup()) others.Add(tile);
    if (others.empty()) return RandomTakeupPos();
    mTargetPosList.clear();
    auto goal = others[Random::Range(0, others.count())];
    auto path = tiles->FindPathActual(mTakeupTileEntity, goal);
    // The path begins with the tile it stands on, so fewer than two entries mean there is nowhere
    // to go.
    if (path.count() < 2) return RandomTakeupPos();

    ReleaseSpot();
    // The goal becomes its tile on setting out, not on arrival.
    mTakeupTileEntity = goal;
    // Skips the starting tile. A path A, B, C gives a random point on B, one on C, and then the
    // spot on C if there is one. The random offsets keep walkers from treading the same line.
    for (int i = 1; i < path.count(); ++i) {
        const Vector2 off = Random::InsideUnitCircle() * (GameDefine::TILE_FREE_SIZE / 3);
        mTargetPosList.Add(OnDeck(path[i]->transform->TransformPoint({off.x, 0, off.y})));
    }
    if (EPosType spot; goal->GetRandomPosType(spot)) {
        mTakeupPosType = spot;
        mTargetPosList.Add(OnDeck(goal->ToTakeupPos(spot)));
    }
    MoveTo(mTargetPosList.Take(0), true);
}

void SoliderMove::Update() {
    constexpr float TurnsASecond = 5, ChanceOfAnotherTile = 0.2f;
    if (mIsRoting) {
        mRotElpase += TurnsASecond * Time::frameTime();
        transform->localRotation(Quaternion::Slerp(mStartRot, mTargetRot, Clamp01(mRotElpase)));
        if (mRotElpase > 1) {
            mRotElpase = 0;
            mIsRoting = false;
        }
    }
    if (mIsMoving) {
        mMoveElpase += Time::frameTime() * mMoveElpaseSpeed;
        transform->localPosition(Vector3::Lerp(mStartPos, mTargetPos, mMoveElpase));
        if (mMoveElpase <= 1) return;
        if (!mTargetPosList.empty()) {
            // What exceeds 1 carries over, so the walk doesn't halt at corners: 1.1 starts the
            // next stretch at 0.1.
            mMoveElpase -= 1;
            return MoveTo(mTargetPosList.Take(0), false);
        }
        mMoveElpase = 0;
        mIsMoving = false;
        Ani()->SetBool("Run", false);
        // Carries out an attack that was ordered during the walk.
        if (Entity()->mAtkTargetSoliderEntity) Entity()->ToAtk();
    } else if (mIsSaunter && (mSaunterWaitTime -= Time::frameTime()) < 0) {
        Random::Value() < ChanceOfAnotherTile ? RandomChangeTile() : RandomTakeupPos();
        // Drawn even if no walk came of it, so a soldier without a free spot doesn't try again
        // every frame.
        mSaunterWaitTime = NewWait();
    }
}

void FireGun::OnEnable() {
    // Without a sound manager the flag stays false, so Quench won't take off a gun that was never
    // counted.
    if (mIsFire || !SoundManager::Instance) return;
    mIsFire = true;
    SoundManager::Instance->PlayFire();
}

void FireGun::Quench() {
    // The flag is cleared as it is read, so being disabled and then destroyed counts down once.
    if (std::exchange(mIsFire, false) && SoundManager::Instance) SoundManager::Instance->StopFire();
}

}
