#pragma once
#include "engine/physics/physics.h"

namespace DezoroRevo::TalbriskHQ {
using namespace engine;

// A body that is pushed straight ahead until a door pulls it in, and again when that door is switched off or gone.
class SingleMove : public Component {
public:
    Ref<RigidBody> rigidbody;
    bool isMove = false;
    float speed = 1;
    Ref<Collider> door;  // that holds it

    void Awake() override;
    void OnEnable() override { Forget(); }
    void OnDisable() override { Forget(); }
    void FixedUpdate() override;
    void OnTriggerStay(Ref<Collider> other) override;

private:
    bool held() const { return door.object(); }  // also by a door that was destroyed
    void Forget();

    int s_triggerLayer = 0;
    bool ignoreTrigger = false;  // those tagged "Enemy" pass through doors
};

}
