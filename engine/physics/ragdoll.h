#pragma once
#include "engine/physics/joint.h"

namespace engine {

// One body of a ragdoll and the animated bone that it follows.
struct Muscle {
    Ref<Transform> transform;
    Ref<RigidBody> body;
    Ref<Transform> target;

    Ref<ConfigurableJoint> joint;  // from here on: the controller's own notes
    Vector3 ownPosition;
    Quaternion ownRotation;
    bool mapped = false;
};

// A second skeleton of bodies that follows an animated one by muscles. The first body below it is the root, muscle 0.
// Without a target root the bodies simply fall when active.
class RagdollController : public Component {
public:
    enum class State { Alive, Dead };                 // dead: muscles and pins let go
    enum class Mode { Active, Kinematic, Disabled };  // disabled: the animation alone shows

    State state = State::Alive;
    float pinWeight = 1;      // how hard the bodies are pulled to their bones' places
    float muscleWeight = 1;   // how hard the joints turn to the animated pose
    float mappingWeight = 1;  // how far the visible skeleton takes the simulated pose
    float muscleSpring = 100, muscleDamper = 1;
    Ref<Transform> targetRoot;
    List<Muscle> muscles;  // filled when created, unless the template does

    Mode mode() const { return mode_; }
    void mode(Mode v);

    void Awake() override;
    void FixedUpdate() override;
    void Update() override { Unmap(); }
    void LateUpdate() override;

private:
    void Apply();
    void Follow();
    void Unmap();
    Mode mode_ = Mode::Disabled;
};

}
