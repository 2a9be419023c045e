// What happens when the player's raft touches another one, and what the fight costs their crews.
#include "engine/animation/tween.h"
#include "minigames/games/arena_battles/oskavel/PlayerManager.h"
#include "minigames/games/arena_battles/oskavel/SoliderEntity.h"
#include "minigames/games/arena_battles/oskavel/SoundManager.h"
#include "minigames/games/arena_battles/oskavel/WorldManager.h"

namespace Oskavel {

// The list must not be empty, and both callers check that first. The upper bound is left out of
// the draw, so a crew of 3 gives index 0, 1 or 2.
static Ref<SoliderEntity> AnyOf(const List<Ref<SoliderEntity>>& soliders) { return soliders[Random::Range(0, soliders.count())]; }

// ---- the touch -------------------------------------------------------------------------------------------------------------------

void PlayerManager::OnCollisionEnter(const Collision& collision) {
    constexpr int Directions = 13;  // the last is the first again
    constexpr float Between = 30 * DegToRad;
    auto world = WorldManager::Instance;
    auto other = collision.object->GetComponent<PlayerManager>();
    if (!world || world->CurGameState != EGameState::Freedom || !other || collision.contacts.empty()) return;
    // Only the player's raft goes on from here, as the enemy's own call for the same touch fails
    // this test. One touch therefore starts one battle, not two.
    if (mECampType != ECampType::Self || other->mECampType != ECampType::Enemy || IsDead() || other->IsDead()) return;
    auto& contact = collision.contacts[0];
    auto own = contact.thisCollider->GetComponent<TileEntity>(), its = contact.otherCollider->GetComponent<TileEntity>();
    if (!own || !its || !mTileManager->ContainTile(own) || !other->mTileManager->ContainTile(its)) return;

    const Vector3 d = PushDirection(other, contact.normal);
    // Turns the preferred direction in steps of 30 degrees until the rafts fit. From (1, 0, 0),
    // step 3 tries (0, 0, 1) and step 6 tries (-1, 0, 0). The first that fits wins, so directions
    // near the preferred one on the side of the turn come first.
    for (int i = 0; i < Directions; ++i) {
        const float c = std::cos(float(i) * Between), s = std::sin(float(i) * Between);
        if (CheckMoveDir({d.x * c - d.z * s, 0, d.x * s + d.z * c}, own, its, other)) break;
    }
    LogInfo("开始攻击");
    world->StartBattle(this, other);
}

// Back where one of the two came from. That besideZ's limits aren't mirrored, as besideX's are, is meant.
Vector3 PlayerManager::PushDirection(Ref<PlayerManager> other, Vector3 normal) const {
    const Vector3 own = mLastChangeDir, its = other->mLastChangeDir;
    // The result is the way this raft goes, while the other goes the opposite way. If this one
    // stood, the other's own direction therefore sends the other back along its course.
    if (own == Vector3::zero) {
        LogInfo("敌人移动" + Written(its));
        return its;
    }
    if (its == Vector3::zero) {
        LogInfo("自已移动" + Written(own));
        return -own;
    }
    LogInfo(Written(own) + "  " + Written(normal));
    const bool aslant = own.x != 0 && own.z != 0;
    const bool besideX = own.x > 0 ? normal.x < -0.5f : normal.x > 0.5f;
    const bool besideZ = own.x > 0 ? (own.z > 0 ? normal.z < 0.5f : normal.z > 0.5f) : (own.z > 0 ? normal.z < -0.5f : normal.z > -0.5f);
    // Only a slanting course is compared with the normal; a straight one goes on to the enemy's
    // direction. With own (0.7, 0, 0.7) and normal (-1, 0, 0), besideX holds and the result is
    // (-0.7, 0, -0.7). With normal (0, 0, 1) neither holds, and the enemy's direction is used.
    if (aslant && (besideX || besideZ)) {
        LogInfo("自己的方向和碰撞的方向不一致，使用自己" + Written(own));
        return -own;
    }
    LogInfo("自己的方向和碰撞的方向一致，使用敌人" + Written(its));
    return its;
}

// Pushes both rafts apart along this direction, so that the two tiles that met have room between them. False: others would overlap.
bool PlayerManager::CheckMoveDir(Vector3 selfAdjustDir, Ref<TileEntity> selfHitTile, Ref<TileEntity> targetHitTile,
                                 Ref<PlayerManager> targetPlayerMgr) {
    constexpr float Diagonal = 0.70710677f;
    const float a = selfAdjustDir.x;
    // Stretches a direction of length 1 until its larger part is 1: (0.6, 0, 0.8) is divided by
    // 0.8 and becomes (0.75, 0, 1). A slanting push thus clears as much along its main axis as a
    // straight one.
    const Vector3 away = selfAdjustDir / (std::abs(a) > Diagonal ? std::abs(a) : std::sqrt(std::abs(1 - a * a)));

    auto cell = [](const Ref<TileEntity>& tile) { return TileManager::ConvertPos(tile->mGridX, tile->mGridY); };
    const Vector3 own = transform->localPosition() + cell(selfHitTile);
    const Vector3 its = targetPlayerMgr->transform->localPosition() + cell(targetHitTile);
    const Vector3 apart = (own - its).normalized() * GameDefine::TILE_HALF + away, middle = (own + its) / 2;
    // Goals are worked out for the two tiles, an equal way to either side of their middle. Taking
    // off the tile's cell turns each into a place for its whole raft.
    Vector3 ownGoal = middle + apart - cell(selfHitTile), itsGoal = middle - apart - cell(targetHitTile);
    ownGoal.y = transform->localPosition().y;
    itsGoal.y = targetPlayerMgr->transform->localPosition().y;

    auto squares = [&](const Ref<TileManager>& raft, Vector3 place) {
        List<Rect> all;
        for (auto& tile : raft->mTileList) {
            const Vector3 p = place + cell(tile);
            all.Add({p.x - GameDefine::TILE_HALF, p.z - GameDefine::TILE_HALF, GameDefine::TILE_TOTAL_SIZE, GameDefine::TILE_TOTAL_SIZE});
        }
        return all;
    };
    // All tiles are compared at the goals, before anything moves, so a refused direction leaves
    // both rafts where they are for the next try.
    if (Utils::IsIntersection(squares(mTileManager, ownGoal), squares(targetPlayerMgr->mTileManager, itsGoal))) return false;
    constexpr float Seconds = 0.2f;
    Tweens::LocalMoveTo(transform, ownGoal, Seconds);
    Tweens::LocalMoveTo(targetPlayerMgr->transform, itsGoal, Seconds);
    return true;
}

// ---- the fight -------------------------------------------------------------------------------------------------------------------

void PlayerManager::SetAtkTarget(Ref<PlayerManager> target) {
    mAtkTargetPlayer = target;
    mFocusBattleStep = 1;
    if (mECampType == ECampType::Self) SetFocusPosDirty();
}

void PlayerManager::StartAtkTarget() {
    if (!mAtkTargetPlayer || mAtkTargetPlayer->mSoliderList.empty()) return;
    for (auto& solider : mSoliderList) solider->StartAtk(AnyOf(mAtkTargetPlayer->mSoliderList));
    // Damage goes to the first in the list, so the shuffle decides by chance who falls first in
    // this fight.
    Utils::Shuffle(mSoliderList);
}

void PlayerManager::DealAtkDamage(float val) {
    // One blow costs at most one soldier. What exceeds the first one's health is lost: 15 against
    // 10 leaves the second unhurt.
    if (!mSoliderList.empty() && !mSoliderList[0]->SubHp(val)) LoseFirstSolider();
}

// It falls into the water, by chance, or is gone.
void PlayerManager::LoseFirstSolider() {
    // Taken out of the list before foes choose again, so that none can be given the lost soldier
    // as its new target.
    auto solider = mSoliderList.Take(0);
    solider->StopAtk();
    if (mAtkTargetPlayer && !mSoliderList.empty())
        for (auto& foe : mAtkTargetPlayer->mSoliderList)
            if (foe->mAtkTargetSoliderEntity == solider) foe->UpdateAtkTarget(AnyOf(mSoliderList));

    auto sea = transform->parent();
    // Read while the soldier still stands on the raft. Both the fall and the explosion need this
    // place in the space of the raft's parent, and the soldier may be destroyed by then.
    const Vector3 place = sea->InverseTransformPoint(solider->transform->position());
    const int chance =
        mECampType == ECampType::Self ? StaticDataUtils::GetFallSoliderPercentForMe() : StaticDataUtils::GetFallSoliderPercent();
    if (mAtkTargetPlayer && Random::Range(0, 100) < chance) {
        solider->transform->SetParent(sea);
        // Restores full health, makes the soldier free to pick up and gives back its spot on the
        // tile. It must come before PlayFallToWater, because it clears mIsFalling, which the jump
        // sets.
        solider->InitSolider(ECampType::None);
        solider->SoliderColor(StaticDataUtils::GetFreeColor());
        solider->PlayFallToWater(FallPlace(place));
    } else {
        solider->Move()->ClearTakeup();  // others may stand there now
        Destroy(solider->object);
    }
    SoundManager::Instance->PlayExplosion();
    Explode(sea, place);
}

// Beyond the raft's edge, on the side that is turned away from the enemy.
Vector3 PlayerManager::FallPlace(Vector3 from) const {
    constexpr float FarAway = 1000, BeyondTheEdge = 6;
    const Vector3 away = transform->localPosition() - mAtkTargetPlayer->transform->localPosition();
    // Up to 90 degrees to either side of straight away, so the soldier never heads towards the
    // enemy. Needs mAtkTargetPlayer, which the caller has checked.
    const float angle = std::atan2(away.z, away.x) + Random::Range(-90.f, 90.f) * DegToRad;
    const Vector2 way(std::cos(angle), std::sin(angle)), start(from.x, from.z);
    Vector2 edge = start;
    Utils::IntersectionPoint(start, start + way * FarAway, mTileManager->CalcuTakeupRect(), edge);
    // With the edge 4 away, the soldier lands 10 from where it stood.
    const Vector2 end = start + way * (Vector2::Distance(start, edge) + BeyondTheEdge);
    return {end.x, GameDefine::WORLD_POS_Y, end.y};
}

void PlayerManager::ClearAtkTarget() {
    mAtkTargetPlayer = nullptr;
    for (auto& solider : mSoliderList) solider->StopAtk();
    SetFocusPosDirty();
}

}
