#pragma once
#include "engine/physics/physics.h"

namespace engine {

// What a character's move ran into.
struct ControllerHit {
    Ref<Collider> collider;
    Ref<SceneObject> object;
    Ref<RigidBody> body;
    Vector3 point, normal, moveDirection;
};

// An upright capsule that code moves: it slides along what it meets and is pushed by nothing. OnControllerHit tells the
// object's components what it met. Rays, overlaps and triggers see it like any collider.
class CharacterController : public CapsuleCollider {
public:
    CharacterController();

    float slopeLimit = 45;    // degrees
    float stepOffset = 0.3f;  // the height of a stair that it climbs
    float skinWidth = 0.08f;

    void Move(Vector3 delta);
    void SimpleMove(Vector3 speed);                // units per second along the ground, with gravity; once a frame
    bool isGrounded() const { return grounded_; }  // as of the last move
    Vector3 velocity() const { return velocity_; }

private:
    bool IsCharacter() const override { return true; }
    float Sweep(Vector3 at, Vector3 way, RaycastHit& hit) const;
    bool grounded_ = false;
    float fallSpeed_ = 0;
    Vector3 velocity_;
};

}
