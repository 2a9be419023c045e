#include "minigames/host/scripted/Movers.h"

DESCRIBE(DezoroRevo::TalbriskHQ::SingleMove, engine::Component) { FIELDS(rigidbody, isMove, speed) STATE(door) }
DESCRIBE(DezoroRevo::lib_tqvastrel::SingleMove2Target, engine::Component) { FIELDS(rigidbody, isMove, speed, triggerLayer, ignoreTrigger) STATE(target) }
DESCRIBE(DezoroRevo::ModeControlCommon::SingleMove, engine::Component) { FIELDS(rigidbody, speed, dir) }
DESCRIBE(DezoroRevo::ModeControlCommon::LuaCallNativeUtil) { METHODS(SetVelocity) }

namespace DezoroRevo {

void TalbriskHQ::SingleMove::Awake() {
    s_triggerLayer = LayerByName("L15");
    ignoreTrigger = object->tag == "Enemy";
}
void TalbriskHQ::SingleMove::FixedUpdate() {
    if (isMove) rigidbody->AddForce(transform->forward() * speed * 10);
    if (ignoreTrigger || !door.object() || (door && door->object->active())) return;
    Forget();
    isMove = true;
}
void TalbriskHQ::SingleMove::OnTriggerStay(Ref<Collider> other) {
    if (ignoreTrigger) return;
    if (!door.object() && other->object->layer == s_triggerLayer) door = other;
    if (!door.object()) return;
    isMove = false;
    rigidbody->velocity(other->transform->position() - transform->position());
}

void lib_tqvastrel::SingleMove2Target::PullTo(const Ref<Collider2D>& other) { rigidbody->velocity(Vector2(other->transform->position() - transform->position())); }
void lib_tqvastrel::SingleMove2Target::FixedUpdate() {
    if (isMove && !target.object()) rigidbody->velocity(Vector2(transform->forward()) * speed);
    if (ignoreTrigger || !target.object()) return;
    if (target && target->object->active()) return PullTo(target);
    Forget();
    isMove = true;
}
void lib_tqvastrel::SingleMove2Target::Hold(const Ref<Collider2D>& other) {
    if (ignoreTrigger) return;
    if (!target.object() && other->object->layer == s_triggerLayer) target = other;
    if (target.object()) PullTo(other);
}

}
