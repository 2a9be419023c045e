#pragma once
#include "engine/physics/physics2d.h"

namespace DezoroRevo::lib_tqvastrel {
using namespace engine;

// A flat body that runs straight ahead until a target pulls it in, and again when it has left that one, or that one is gone.
class SingleMove2Target : public Component {
public:
    Ref<RigidBody2D> rigidbody;
    bool isMove = false;
    float speed = 1;
    Ref<Collider2D> target;  // that holds it
    std::string triggerLayer = "L15";
    bool ignoreTrigger = false;

    void Awake() override { s_triggerLayer = LayerByName(triggerLayer); }
    void OnEnable() override { Forget(); }
    void OnDisable() override { Forget(); }
    void FixedUpdate() override;
    void OnTriggerEnter2D(Ref<Collider2D> other) override { Touch(other); }
    void OnTriggerStay2D(Ref<Collider2D> other) override { Touch(other); }
    void OnTriggerExit2D(Ref<Collider2D> other) override;

private:
    bool held() const { return target.object(); }  // also by a target that was destroyed
    void Forget();
    void Touch(const Ref<Collider2D>& other);
    void PullTo(const Ref<Collider2D>& other);

    int s_triggerLayer = 0;
};

}
