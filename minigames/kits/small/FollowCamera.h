#pragma once
#include "minigames/kits/small/Instances.h"

namespace kits {

// Trails a target softly, each axis by itself.
class FollowCamera : public Component {
public:
    Ref<Transform> target;  // none: it stays
    bool freazeX = false, freazeY = false, freazeZ = false;
    float smoothTime = 0.3f;
    float xVelocity = 0, yVelocity = 0, zVelocity = 0;
    Vector3 offset;         // from the target
    Vector3 oldPosition;    // of the last step
    Vector3 startPosition;  // at Start
    Vector3 originePos;     // the middle of a shake

    void Start() override { startPosition = transform->position(); }
    void LateUpdate() override;

    void SetTarget(Ref<Transform> trans);  // keeps the offset at which it stands now
    void SetFreezeX(bool flag) { freazeX = flag; }
    void ResetPosition() { transform->position(startPosition); }
    void ShakeCam(bool normalShake);

protected:
    virtual Vector3 Aim() const { return target->position() + offset; }
    Routine CameraShake(float duration, float magnitude, int times);

private:
    RoutineHandle shake_;
};

}
