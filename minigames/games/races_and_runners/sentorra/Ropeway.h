#pragma once
#include "engine/draw/particles.h"

namespace SentorraMiniGame {
using namespace engine;

// Carries the runner in its cable car along its parent's up axis. Dragging swings the car.
class Ropeway : public Component {
public:
    Ref<SceneObject> ropeway;  // the car; its child "Parent" holds the runner
    Ref<ParticleSystem> particle;
    float moveSpeed = 0, rotateSpeed = 0, rotateAngle = 45;
    float height = 0;  // of the way up
    bool startMove = false;
    bool isPlayerUp = false;  // it has carried someone
    Ref<Transform> targetParent;
    Vector3 mousePos;
    float mouseDistance = 0, moveDistance = 0;

    void Awake() override { targetParent = ropeway->transform->Find("Parent"); }
    Ref<Transform> GetTargetParent() const { return targetParent; }
    void StartMove();
    void StopMove();
    void StopMoveA() { startMove = false; }
    void PlayParticle() { particle->Play(); }
    void StopParticle() { particle->Stop(); }
    void SetHeight(float val) { height = val; }

private:
    Routine Ride();
    void Climb();
    void SetQ(float distance);
};

// Before a ropeway the neck stops swaying, for good.
class EnterRopeway : public Component {
public:
    void OnTriggerEnter(Ref<Collider> other) override;
};

}
