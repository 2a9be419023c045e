/*
 * Gives each form its own way of moving by replacing steps of PlayerControl. AddGravity decides
 * from the road what pulls or lifts the racer, RunForward drives it on, and GetMaxSpeed sets its
 * limit; DealRoadChanged acts once when the road type changes. The runner and the wing carry a
 * state between these steps: mIsClimbing turns gravity and running into climbing, and mIsFlying
 * changes both the lift and the top speed.
 */
#include "minigames/games/races_and_runners/ketholm/Forms.h"
#include "minigames/games/races_and_runners/ketholm/SoundManager.h"

DESCRIBE(Ketholm::RunControl, Ketholm::PlayerControl) {
    FIELDS(mClimbSpeed)
    STATE(mIsClimbing)
}
DESCRIBE(Ketholm::CarControl, Ketholm::PlayerControl) {}
DESCRIBE(Ketholm::BikeControl, Ketholm::PlayerControl) {}
DESCRIBE(Ketholm::ZuandijiControl, Ketholm::PlayerControl) {}
DESCRIBE(Ketholm::BoatControl, Ketholm::PlayerControl) {
    STATE(mCanoeingFx)
    METHODS(AddCanoeingFx, RemoveCanoeingFx)
}
DESCRIBE(Ketholm::PlaneControl, Ketholm::PlayerControl) { FIELDS(mUpSpeed, mUpHeight) }
DESCRIBE(Ketholm::WingControl, Ketholm::PlayerControl) {
    FIELDS(mWingSpeed)
    STATE(mIsFlying)
}

namespace Ketholm {

static bool IsWater(ERoadType type) { return type == ERoadType::Pool || type == ERoadType::PoolSteep; }

// ---- runner ----------------------------------------------------------------------------------------------------------------------

constexpr float NearlyUp = 0.2f;  // below the top of a wall nobody begins to climb
constexpr float ClimbPush = 10;   // towards the wall, and over its edge

// The velocity is cleared both ways, so that no running speed is carried into the climb and no
// climbing speed off the wall.
void RunControl::Climb(bool on) {
    mIsClimbing = on;
    if (on) mAniHelper->PlayClimbAni();
    else mAniHelper->StopClimbAni();
    mRigidbody->velocity({});
}

void RunControl::AddGravity(Ref<RoadItem> roadItem) {
    switch (roadItem->mRoadType) {
    case ERoadType::Elevator:
    case ERoadType::PoolSteep:
    case ERoadType::Slope: return Fall(0.15f);
    default: break;
    }
    // No gravity on the wall, or it would work against the push of RunForward. Elsewhere any
    // upward speed is taken away first, which keeps the runner down on the road.
    if (mIsClimbing) return;
    if (mRigidbody->velocity().y > 0) StopRising();
    Fall(1);
}

void RunControl::RunForward(Ref<RoadItem> roadItem) {
    const bool wall = roadItem->mRoadType == ERoadType::RockClimb;
    if (mIsClimbing) {
        // The height is tested only at the start: with the top at 5 a climb must begin below 4.8,
        // but once begun it goes on through the last 0.2 until the road type changes. The step
        // that ends it doesn't run yet.
        if (wall) Push({0, mClimbSpeed, ClimbPush});
        else Climb(false);
    } else if (wall && transform->position().y < roadItem->NextPoint().y - NearlyUp) Climb(true);
    else PlayerControl::RunForward(roadItem);
}

float RunControl::GetMaxSpeed(Ref<RoadItem> roadItem) { return mIsClimbing ? mClimbSpeed : PlayerControl::GetMaxSpeed(roadItem); }

// ---- on wheels -------------------------------------------------------------------------------------------------------------------

void WheelControl::RunForward(Ref<RoadItem> roadItem) {
    if (!IsRollOver()) PlayerControl::RunForward(roadItem);
    else if (NearGround(0.2f)) Brake();
}

void CarControl::DealRoadChanged(ERoadType oldType, ERoadType newType) {
    PlayerControl::DealRoadChanged(oldType, newType);
    // Cuts the speed to 30%, from 10 to 3, at the moment of entering these roads.
    if (newType == ERoadType::SinglePlank || newType == ERoadType::Elevator) mRigidbody->velocity(mRigidbody->velocity() * 0.3f);
    // Set at every change of road, so leaving the water brings back the smaller radius.
    mCollider->radius(IsWater(newType) ? 0.55f : 0.4f);
}

void CarControl::AddGravity(Ref<RoadItem> roadItem) {
    switch (roadItem->mRoadType) {
    case ERoadType::PoolSteep: return Fall(0.5f);
    case ERoadType::Slope: return Fall(0.7f);
    // Off the ground the pull is half as strong again, which brings the car down sooner.
    default: return Fall(NearGround(0.3f) ? 1 : 1.5f);
    }
}

void BikeControl::AddGravity(Ref<RoadItem> roadItem) {
    switch (roadItem->mRoadType) {
    case ERoadType::PoolSteep: return Fall(0.2f);
    case ERoadType::Slope: return Fall(0.7f);
    default: return Fall(1.5f);
    }
}

// ---- drill -----------------------------------------------------------------------------------------------------------------------

void ZuandijiControl::AddGravity(Ref<RoadItem> roadItem) {
    switch (roadItem->mRoadType) {
    case ERoadType::PoolSteep: return Fall(0.1f);
    case ERoadType::Slope: return Fall(0.7f);
    default: return Fall(NearGround(0.3f) ? 1 : 1.5f);
    }
}

void ZuandijiControl::OnTriggerEnter(Ref<Collider> other) {
    auto block = other->GetComponent<BlockItem>();
    if (!block) return;
    // Blocks break for every racer that drills, but only the player's own are heard.
    if (mControlType == EControlType::Player) {
        if (block->mBlockType == EBlockType::WoodBox) SoundManager::Instance->PlayWoodDestroy();
        else SoundManager::Instance->PlayRockDestroy();
    }
    block->PlayBrokenEffect();
}

// ---- boat ------------------------------------------------------------------------------------------------------------------------

constexpr float DraughtMost = -0.4f, DraughtLeast = -0.36f;  // between these it floats; from the pool's edge
constexpr float Buoyancy = 4;

void BoatControl::DealRoadChanged(ERoadType oldType, ERoadType newType) {
    PlayerControl::DealRoadChanged(oldType, newType);
    // Pool and PoolSteep both count as water, so passing from one to the other leaves the spray
    // alone. The stop below is different: it applies whenever the boat leaves a Pool, even for a
    // PoolSteep.
    if (!IsWater(oldType) && IsWater(newType)) AddCanoeingFx();
    if (IsWater(oldType) && !IsWater(newType)) RemoveCanoeingFx();
    if (oldType == ERoadType::Pool) mRigidbody->velocity({});
}

void BoatControl::AddCanoeingFx() {
    // Gives back an earlier spray first, so a second call doesn't leave one behind on the boat.
    RemoveCanoeingFx();
    mCanoeingFx = PrefabPoolManager::Instance->Get(GameDefine::PREFAB_KEY_FX_BOAT_IN_WATER);
    mCanoeingFx->transform->SetParent(transform);
    mCanoeingFx->transform->localPosition({0, -0.5f, 0});
}
// The field is emptied as the spray goes back, so the boat doesn't hold on to an object that the
// pool may hand out again.
void BoatControl::RemoveCanoeingFx() { PrefabPoolManager::Instance->Recycle(std::exchange(mCanoeingFx, nullptr)); }

void BoatControl::AddGravity(Ref<RoadItem> roadItem) {
    if (!IsWater(roadItem->mRoadType)) return Fall(1);
    // A PoolSteep hangs under its pool, and the depth is measured from the pool itself, so the
    // water level is the same for both.
    auto pool = roadItem->mRoadType == ERoadType::PoolSteep ? roadItem->transform->parent() : roadItem->transform;
    const float height = transform->position().y;
    // With the pool's origin at height 0 and no scaling, a boat at -0.5 is pushed up, at -0.38
    // only stops rising, and at -0.3 falls. The narrow band between keeps it from bobbing without
    // end.
    if (height <= pool->TransformPoint({0, DraughtMost, 0}).y) Push({0, Buoyancy, 0});
    else if (height <= pool->TransformPoint({0, DraughtLeast, 0}).y) StopRising();
    else Fall(1);
}

// ---- in the air ------------------------------------------------------------------------------------------------------------------

void PlaneControl::AddGravity(Ref<RoadItem> roadItem) {
    // The highest of the three counts, so the plane climbs before a higher road begins, and a
    // lower one doesn't reduce its height. With 2, 1 and 0, a road at height 0 and a mUpHeight of
    // 3, it rises up to 5.
    const float top = std::max({roadItem->NextOffsetHeight, roadItem->mTopY, 0.f});
    if (transform->position().y < roadItem->transform->TransformPoint({0, top, 0}).y + mUpHeight) Push({0, mUpSpeed, 0});
    else StopRising();
}

constexpr float HighUp = 2;              // above the ground it begins to fly
constexpr float Lift = 4, Glide = 0.2f;  // up from the ground; the share of gravity that is left
constexpr float HoverBand = 0.05f;

void WingControl::AddGravity(Ref<RoadItem> roadItem) {
    if (!mIsFlying) {
        const Bounds body = BodyBounds();
        const float lowest = body.min().y, hover = IsWater(roadItem->mRoadType) ? 0.3f : 0;
        // The ray starts at the front edge, 0.1 above the lowest point, so that ground the body
        // touches or has sunk into is still found; the gap is then 0 or negative. Over water a gap
        // of 0.2 lifts, 0.32 holds the height, and 0.5 glides down.
        if (auto ground = Below({body.center.x, lowest + 0.1f, body.max().z})) {
            const float gap = lowest - ground.point.y;
            if (gap < hover) return Push({0, Lift, 0});
            if (gap < hover + HoverBand) return StopRising();
        }
    }
    Fall(Glide);
}

float WingControl::GetMaxSpeed(Ref<RoadItem> roadItem) {
    const float base = PlayerControl::GetMaxSpeed(roadItem);
    auto ground = Below(BodyBounds().center + Vector3(0, 0.1f, 0));
    if (!ground) return base;
    if (!mIsFlying) {
        // Once set, this stays set in both methods: from then on AddGravity no longer hovers but
        // only glides, even close to the ground.
        mIsFlying = ground.distance > HighUp;
        return mIsFlying ? mWingSpeed : base;
    }
    // The distance is measured from just above the body's centre, not from its feet. At 0.9 a
    // flying wing has its full speed over a Slope, but only the usual one over a Pool, where 1.1
    // is needed.
    float low = 0.3f;  // so near the ground it only slides
    if (roadItem->mRoadType == ERoadType::Elevator || roadItem->mRoadType == ERoadType::Pool) low = 1.1f;
    if (roadItem->mRoadType == ERoadType::PoolSteep) low = 0.8f;
    return ground.distance > low ? mWingSpeed : base;
}

}
