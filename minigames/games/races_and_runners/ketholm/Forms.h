#pragma once
#include "minigames/games/races_and_runners/ketholm/PlayerControl.h"

// The seven forms.
namespace Ketholm {

// Slow, but takes stairs and climbs walls.
class RunControl : public PlayerControl {
public:
    float mClimbSpeed = 0;
    bool mIsClimbing = false;

    EPlayerType CurPlayerType() const override { return EPlayerType::Run; }
    void AddGravity(Ref<RoadItem> roadItem) override;
    void RunForward(Ref<RoadItem> roadItem) override;
    float GetMaxSpeed(Ref<RoadItem> roadItem) override;

private:
    void Climb(bool on);
};

// What drives on wheels may end on its back, and then only comes to rest.
class WheelControl : public PlayerControl {
public:
    void RunForward(Ref<RoadItem> roadItem) override;
};

// The fastest on flat ground.
class CarControl : public WheelControl {
public:
    EPlayerType CurPlayerType() const override { return EPlayerType::Car; }
    void DealRoadChanged(ERoadType oldType, ERoadType newType) override;
    void AddGravity(Ref<RoadItem> roadItem) override;
};

// Nearly as fast, and stays so on planks.
class BikeControl : public WheelControl {
public:
    EPlayerType CurPlayerType() const override { return EPlayerType::Bike; }
    void AddGravity(Ref<RoadItem> roadItem) override;
};

// Breaks rocks and boxes.
class ZuandijiControl : public PlayerControl {
public:
    EPlayerType CurPlayerType() const override { return EPlayerType::Zuandiji; }
    void AddGravity(Ref<RoadItem> roadItem) override;
    void OnTriggerEnter(Ref<Collider> other) override;
};

// Floats, and is good for nothing else.
class BoatControl : public PlayerControl {
public:
    Ref<SceneObject> mCanoeingFx;  // the spray, while it is in water

    EPlayerType CurPlayerType() const override { return EPlayerType::Boat; }
    void DealRoadChanged(ERoadType oldType, ERoadType newType) override;
    void AddGravity(Ref<RoadItem> roadItem) override;
    void AddCanoeingFx();
    void RemoveCanoeingFx();
};

// Flies at a fixed height above the road, over gaps and whatever stands in the way.
class PlaneControl : public PlayerControl {
public:
    float mUpSpeed = 0, mUpHeight = 0;

    EPlayerType CurPlayerType() const override { return EPlayerType::Plane; }
    void AddGravity(Ref<RoadItem> roadItem) override;
};

// Glides, faster than anything, where the ground falls away.
class WingControl : public PlayerControl {
public:
    float mWingSpeed = 0;
    bool mIsFlying = false;  // has been high above the ground

    EPlayerType CurPlayerType() const override { return EPlayerType::Wing; }
    void AddGravity(Ref<RoadItem> roadItem) override;
    float GetMaxSpeed(Ref<RoadItem> roadItem) override;
};

}
