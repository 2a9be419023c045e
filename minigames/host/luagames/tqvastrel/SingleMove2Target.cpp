#include "minigames/host/luagames/tqvastrel/SingleMove2Target.h"

DESCRIBE(DezoroRevo::lib_tqvastrel::SingleMove2Target, engine::Component) {
    FIELDS(rigidbody, isMove, speed, triggerLayer, ignoreTrigger)
    STATE(target)
}

namespace DezoroRevo::lib_tqvastrel {

void SingleMove2Target::Forget() {
    if (!ignoreTrigger) target = nullptr;
}

void SingleMove2Target::PullTo(const Ref<Collider2D>& other) {
    rigidbody->velocity(Vector2(other->transform->position() - transform->position()));
}

void SingleMove2Target::FixedUpdate() {
    if (isMove && !held()) rigidbody->velocity(Vector2(transform->forward()) * speed);
    if (ignoreTrigger || !held()) return;
    if (target && target->object->active()) return PullTo(target);
    Forget();
    isMove = true;
}

void SingleMove2Target::Touch(const Ref<Collider2D>& other) {
    if (ignoreTrigger) return;
    if (!held() && other->object->layer == s_triggerLayer) target = other;
    if (held()) PullTo(other);
}

void SingleMove2Target::OnTriggerExit2D(Ref<Collider2D> other) {
    if (other.object() == target.object()) target = nullptr;
}

}
