#pragma once
#include "engine/physics/physics.h"
#include "engine/physics/physics2d.h"

// Bodies that run straight ahead until a door or target pulls them in, and on when it is switched off or gone.
namespace DezoroRevo {
using namespace engine;

namespace TalbriskHQ {
class SingleMove : public Component {
public:
    Ref<RigidBody> rigidbody;
    bool isMove = false;
    float speed = 1;
    Ref<Collider> door;                            // that holds it
    int s_triggerLayer = 0;
    bool ignoreTrigger = false;                    // those tagged "Enemy" pass through doors

    void Awake() override;
    void OnEnable() override { Forget(); }
    void OnDisable() override { Forget(); }
    void FixedUpdate() override;
    void OnTriggerStay(Ref<Collider> other) override;

private:
    void Forget() { if (!ignoreTrigger) door = nullptr; }
};
}

namespace lib_tqvastrel {
class SingleMove2Target : public Component {
public:
    Ref<RigidBody2D> rigidbody;
    bool isMove = false;
    float speed = 1;
    Ref<Collider2D> target;
    std::string triggerLayer = "L15";
    int s_triggerLayer = 0;
    bool ignoreTrigger = false;

    void Awake() override { s_triggerLayer = LayerByName(triggerLayer); }
    void OnEnable() override { Forget(); }
    void OnDisable() override { Forget(); }
    void FixedUpdate() override;
    void OnTriggerEnter2D(Ref<Collider2D> other) override { Hold(other); }
    void OnTriggerStay2D(Ref<Collider2D> other) override { Hold(other); }
    void OnTriggerExit2D(Ref<Collider2D> other) override { if (target.object() && other == target) target = nullptr; }

private:
    void Hold(const Ref<Collider2D>& other);
    void Forget() { if (!ignoreTrigger) target = nullptr; }
    void PullTo(const Ref<Collider2D>& other);
};
}

namespace ModeControlCommon {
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

}
