/*
 * Moves the camera after its target and works out what a raft wants seen. Each LateUpdate asks the
 * target for a point and a distance. For a raft, PlanFocus sets the goals of two glides, one for
 * the offset from the raft and one for the distance, and GetFocusTargetPos moves both on and adds
 * the idle drift. mIsFocusDirty asks for a new plan on the next call.
 */
#include "minigames/games/arena_battles/oskavel/CameraController.h"
#include "engine/core/clock.h"
#include "minigames/games/arena_battles/oskavel/PlayerManager.h"
#include "minigames/games/arena_battles/oskavel/WorldManager.h"

DESCRIBE(Oskavel::CameraController::IFocusTarget, engine::Component) { METHODS(GetFocusTargetPos, GetFocusTargetDis) }
DESCRIBE(Oskavel::CameraController, engine::Component) {
    ORDER(-1)  // the rafts' labels need its place
    FIELDS(FollowSmoothTime)
    STATE(mFocusTarget)
    VIEWS(CameraObj)
    METHODS(BindTarget, GetScreenPoint)
}

namespace Oskavel {

void CameraController::LateUpdate() {
    if (!mFocusTarget) return;
    // Must come before the distance is asked for, as this call also moves mFocusDis on.
    const Vector3 seen = mFocusTarget->GetFocusTargetPos();
    // Stepping back along the view direction keeps the seen point in the middle of the picture at
    // any distance.
    const Vector3 goal = seen - transform->forward() * mFocusTarget->GetFocusTargetDis();
    transform->position(
        Vector3::SmoothDamp(transform->position(), goal, mMovementVelocity, std::max(FollowSmoothTime, 0.0001f), Time::frameTime()));
}

// ---- what it sees of a raft: all its tiles, or in a fight both rafts ---------------------------------------------------------------

constexpr float TallView = 6;  // as many more rows than columns are in view

Vector3 PlayerManager::Centre() const {
    auto& t = *mTileManager;
    // The sum of both ends is twice their mean, which is the local middle when tiles lie 2 apart:
    // columns -1 to 3 have their middle at column 1, at 2.
    return transform->TransformPoint({float(t.mMinGridX + t.mMaxGridX), 0, float(t.mMinGridY + t.mMaxGridY)});
}

void PlayerManager::PlanFocus() {
    using S = StaticDataUtils;
    const auto normal = float(S::GetCameraFollowNormalDis()), more = float(S::GetCameraFollowAddDis()),
               pull = float(S::GetPullDisInBattling());
    const Vector3 here = transform->position();
    auto& tiles = *mTileManager;

    if (!mAtkTargetPlayer) {
        const bool single = tiles.mTileList.count() < 2;
        // The larger need decides, with 6 rows free of charge. A raft of 5 columns and 9 rows
        // counts as max(5, 3) = 5 and is seen from normal + 4 * more.
        const float size = std::max(float(tiles.Columns()), float(tiles.Rows()) - TallView);
        mOffsetGlide.Begin(mFocusOffset, single ? Vector3() : Centre() - here);
        mDisGlide.Begin(mFocusDis, single ? normal : normal + more * (size - 1));
        return;
    }
    auto approach = [this](float goal, float speed) {
        const float gap = std::abs(goal - mFocusDis);
        // Progress runs from 0 to 1, so dividing by the gap makes the speed one of distance per
        // second: a gap of 19 at 38 takes half a second. Without a gap, 1 avoids a division by
        // zero.
        mDisGlide.Begin(mFocusDis, goal, gap > 0 ? speed / gap : 1);
    };
    const Vector3 own = Centre(), its = mAtkTargetPlayer->Centre(), middle = (own + its) / 2;
    if (mFocusBattleStep == 1) {
        LogInfo(
            Format("计算偏移位置.自己{} 目标{} 中心点{} 偏移值{}", Written(own), Written(its), Written(middle), Written(middle - here)));
        mOffsetGlide.Begin(mFocusOffset, middle - here, 0);  // waits for the distance
        approach(mFocusDis - pull, 38);
    } else if (mFocusBattleStep == 2) {
        const Vector3 m = transform->InverseTransformPoint(middle) / GameDefine::TILE_TOTAL_SIZE;
        const float column = std::ceil(m.x), row = std::ceil(m.z);
        const float across = std::max(std::abs(float(tiles.mMaxGridX) - column), std::abs(float(tiles.mMinGridX) - column));
        const float along = std::max(std::abs(float(tiles.mMaxGridY) - row), std::abs(float(tiles.mMinGridY) - row));
        // The view is centred between the rafts, so it must reach twice as far as the tile
        // farthest from there. Columns 0 to 4 with the middle at 6 need 12; rows 0 to 4 with it at
        // 2 need 4 - 6 = -2. So 12 counts, and more is added 11 times.
        approach(normal - pull + more * (std::max(2 * across, 2 * along - TallView) - 1), 76);
    }
}

Vector3 PlayerManager::GetFocusTargetPos() {
    constexpr float NearlyThere = 0.85f, OffsetSpeed = 1.5f;
    auto world = WorldManager::Instance;
    const bool fighting = bool(mAtkTargetPlayer);
    auto advance = [&](auto& glide, const Curve& curve) {
        glide.progress += Time::frameTime() * glide.speed;
        return glide.start + (glide.target - glide.start) * Clamp01(fighting ? curve.Evaluate(glide.progress) : glide.progress);
    };
    // The flag is cleared before the glides move, so that one set further down lasts until the
    // next call.
    if (std::exchange(mIsFocusDirty, false)) PlanFocus();
    if (mOffsetGlide.running()) {
        mFocusOffset = advance(mOffsetGlide, world->cameraOffsetCurveForBattle);
        if (mOffsetGlide.progress > 0) mIsFocusDirty = true;
    }
    if (mDisGlide.running()) {
        mFocusDis = advance(mDisGlide, world->cameraDisCurveForBattle);
        if (fighting) {
            // Sets off the offset that step 1 began with speed 0, once the distance has passed 85
            // per cent of its glide.
            if (mDisGlide.progress > NearlyThere) mOffsetGlide.speed = OffsetSpeed;
            if (mFocusBattleStep == 1) {
                mFocusBattleStep = 2;
                mIsFocusDirty = true;
            }
        }
    }
    return transform->position() + mFocusOffset + IdleDrift();
}

// The view wanders a little while the raft stands.
Vector3 PlayerManager::IdleDrift() {
    constexpr float Reach = 0.4f, SpeedMoving = 3, SpeedStanding = 0.3f;
    const bool moving = mLastChangeDir != Vector3::zero;
    auto drift = [this] { return Vector3::Lerp(mCurFreeOffset, mTargetFreeOffset, mFreeElpased); };
    if (mFreeElpased >= 0) {
        // Setting off sends the drift back to zero from where it is, ten times as fast as it
        // wanders. The check of the target keeps this from starting over in each frame of the
        // move.
        if (moving && mTargetFreeOffset != Vector3::zero) {
            mCurFreeOffset = drift();
            mTargetFreeOffset = {};
            mFreeElpased = 0;
        }
        mFreeElpased += Time::frameTime() * (moving ? SpeedMoving : SpeedStanding);
        const Vector3 now = drift();
        if (mFreeElpased >= 1) {
            // -1 marks that no drift is under way; a raft that stands then picks a new one on the
            // next call.
            mFreeElpased = -1;
            mCurFreeOffset = mTargetFreeOffset;
        }
        return now;
    }
    if (moving) return {};
    const Vector3 q = Random::InsideUnitSphere();
    // The height is left out, so the view wanders level with the water plane, at most 0.4 from the
    // raft's own focus.
    mTargetFreeOffset = Vector3(q.x, 0, q.z) * Reach;
    mFreeElpased = 0;
    return mCurFreeOffset;
}

}
