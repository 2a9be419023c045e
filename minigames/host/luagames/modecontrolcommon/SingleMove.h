#pragma once
#include "engine/physics/physics.h"

namespace DezoroRevo::ModeControlCommon {
using namespace engine;

// A body that runs level along z, and keeps what it has sideways.
class SingleMove : public Component {
public:
    Ref<RigidBody> rigidbody;
    uint32_t speed = 1;
    float dir = 3;

    void Awake() override { _z = dir * float(speed); }
    void FixedUpdate() override { rigidbody->velocity({rigidbody->velocity().x, 0, _z}); }

private:
    float _z = 0;
};

struct LuaCallNativeUtil {
    static void SetVelocity(Ref<RigidBody> body, float x, float y, float z) { body->velocity({x, y, z}); }
};

}
