#pragma once
#include "engine/core/scene.h"

namespace engine {

// A wheel of the body on its object or above it: a ray down the object's y, a spring and a tyre that rolls along z.
// It is no collider itself: nothing hits it. The defaults suit a quarter of a car of 1,000 kg.
class WheelCollider : public Component {
public:
    float radius = 0.5f;
    float suspensionDistance = 0.3f;  // unloaded, the hub hangs so far below the object
    float spring = 20000, damper = 2000;
    float forwardFriction = 1, sideFriction = 1;
    float motorTorque = 0, brakeTorque = 0;
    float steerAngle = 0;  // degrees to the right

    bool isGrounded() const { return grounded_; }
    void GetWorldPose(Vector3& position, Quaternion& rotation) const;  // for its model: sprung, steered and rolling

    void FixedUpdate() override;

private:
    Quaternion Steered() const;
    bool grounded_ = false;
    float lift_ = 0;             // of the hub, from its lowest place
    float roll_ = 0, spin_ = 0;  // degrees, and degrees a second
};

}
