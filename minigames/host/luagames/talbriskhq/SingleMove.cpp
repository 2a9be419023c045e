#include "minigames/host/luagames/talbriskhq/SingleMove.h"

DESCRIBE(DezoroRevo::TalbriskHQ::SingleMove, engine::Component) {
    FIELDS(rigidbody, isMove, speed)
    STATE(door)
}

namespace DezoroRevo::TalbriskHQ {

void SingleMove::Awake() {
    s_triggerLayer = LayerByName("L15");
    ignoreTrigger = object->tag == "Enemy";
}

void SingleMove::Forget() {
    if (!ignoreTrigger) door = nullptr;
}

void SingleMove::FixedUpdate() {
    if (isMove) rigidbody->AddForce(transform->forward() * speed * 10);
    if (ignoreTrigger || !held() || (door && door->object->active())) return;
    Forget();
    isMove = true;
}

void SingleMove::OnTriggerStay(Ref<Collider> other) {
    if (ignoreTrigger) return;
    if (!held() && other->object->layer == s_triggerLayer) door = other;
    if (!held()) return;
    isMove = false;
    rigidbody->velocity(other->transform->position() - transform->position());
}

}
