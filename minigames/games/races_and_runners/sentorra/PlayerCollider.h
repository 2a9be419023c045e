#pragma once
#include "engine/draw/particles.h"

namespace SentorraMiniGame {
using namespace engine;

class AddSpeed;
class PlayerInteraction;
class PlayerMove;
class RingPicUp;
class Ropeway;
class Water;

// What the runner does when it touches rings, ropeways, water, springs, gaps and speed pads. Their tags tell them apart.
class PlayerCollider : public Component {
public:
    float toRopewayHeight = 0;  // how high the runner is without its neck
    float toRopewayTime = 1, toRopewayTimer = 1;
    float drowingTime = 0.2f;
    float downWaterAcceleratedSpeed = -100;
    Ref<ParticleSystem> addSpeedParticleSystem;
    Ref<PlayerInteraction> playerInteraction;
    Ref<PlayerMove> playerMove;
    Ref<Ropeway> ropeway;
    bool isToRopeway = false;
    Ref<Water> water;
    bool isEnterWater = false;
    float playerPreHeight = 0, enterWaterPlayerHeight = 0;  // before and in the water
    float prePosY = 0, currentPrePosY = 0;                  // the ground's height, at the start and here
    float currentAddSpeedPropSpeed = 0;
    RoutineHandle addSpeedCoroutine;

    void Awake() override;
    void OnTriggerEnter(Ref<Collider> other) override;
    void ResetPlayerCollider();
    Ref<Ropeway> GetRopeway() const { return ropeway; }

private:
    void TakeRing(Ref<RingPicUp> ring);
    Routine MoveToTarget(Ref<Ropeway> way);
    void LeaveRopeway();
    Routine WadeIn();
    Routine WadeOut();
    void SpeedUp(Ref<SceneObject> pad);
    Routine Boost(float addSpeed);
    void StopAddSpeed(float addSpeed);
};

}
