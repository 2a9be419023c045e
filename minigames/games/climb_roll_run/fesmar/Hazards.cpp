#include "minigames/games/climb_roll_run/fesmar/Hazards.h"

using namespace engine;

DESCRIBE(Fesmar::Iron, Fesmar::Piece) { STATE(rightFlag) }
DESCRIBE(Fesmar::Thorn, Fesmar::Piece) {
    STATE(enterFlag)
    METHODS(DelayTest)
}
DESCRIBE(Fesmar::Torus, Fesmar::Piece) {}
DESCRIBE(Fesmar::Wood, Fesmar::Piece) {}
DESCRIBE(Fesmar::ParallelBars, Fesmar::Piece) {
    FIELDS(endTrans)
    STATE(startFlag, moveFlag, enterFlag)
}
DESCRIBE(Fesmar::Move, Component) { FIELDS(speed, area, upFlag) }
DESCRIBE(Fesmar::End, Component) {}
DESCRIBE(Fesmar::EndScore, Fesmar::Piece) {}

namespace Fesmar {

void Iron::OnTriggerEnter(Ref<Collider> other) {
    if (Feels(other)) Report({transform, "Enter"});
}
void Iron::OnTriggerStay(Ref<Collider> other) {
    if (Feels(other)) Report({transform, "Stay"});
}
void Iron::OnTriggerExit(Ref<Collider> other) {
    if (!Feels(other)) return;
    SoundManager::Ins()->StopSound(transform);
    Report({transform, "Exit", true});
}

void Thorn::OnTriggerEnter(Ref<Collider> other) {
    if (enterFlag || other->object->tag != CatcherTag) return;
    LogInfo("碰撞刺收回腿");
    other->enabled(false);
    Prick(other);
}
void Thorn::OnTriggerStay(Ref<Collider> other) {
    if (enterFlag || other->object->tag != AnkleTag) return;
    LogInfo("脚踝碰撞刺收回腿");
    Prick(other);
}
void Thorn::Prick(Ref<Collider> other) {
    enterFlag = true;
    CallLater("DelayTest", 0.1f);
    Report({other->ClosestPoint(transform->position()), transform});
}

void Torus::OnTriggerEnter(Ref<Collider> other) {
    if (other->object->tag != AnkleTag) return;
    Report();
    Tweens::ScaleTo(transform, 0, 0.4f).SetDelay(0.25f).SetEase(Ease::OutQuint).OnComplete([] { Root()->GameFail(); });
}

void Wood::OnTriggerEnter(Ref<Collider> other) {
    if (other->object->tag != BodyTag) return;
    Break();
    Report();
}
void Wood::Break() {
    Root()->WoodBreak(transform->position());
    Destroy(object);
}

bool ParallelBars::FromAbove(Ref<Collider> other) {
    players = Root()->player;
    return other->object->tag == BodyTag && players->position().y >= transform->position().y + 1;
}
void ParallelBars::OnTriggerEnter(Ref<Collider> other) {
    if (!FromAbove(other)) return;
    enterFlag = true;
    if (!std::exchange(startFlag, true)) {
        FixedFollowCamera::Ins()->RotateCamera();
        LogInfo("开始向后平移");
    }
    Report({moveFlag, transform});
}
void ParallelBars::OnTriggerStay(Ref<Collider> other) {
    if (!enterFlag || !FromAbove(other)) return;
    auto body = players->GetComponent<RigidBody>();
    if (body->useGravity() && body->velocity().y < 0) Report({moveFlag, transform});  // a low hop comes down without having left them
}
void ParallelBars::OnTriggerExit(Ref<Collider> other) {
    if (!enterFlag && FromAbove(other)) EventMgr::ExecuteEvent("FootTrigger", {TriggerType::ParallelBarsExit});
}
void ParallelBars::Update() {
    if (!moveFlag || !startFlag) return;
    Report();
    const float endZ = endTrans->position().z;
    if (players->position().z < endZ) return;
    FixedFollowCamera::Ins()->RecoverCamera();
    moveFlag = false;
    LogInfo("平移结束");
    EventMgr::ExecuteEvent("FootTrigger", {TriggerType::ParallelBarsEnd, transform, endZ});
}

void Move::Update() {
    Vector3 place = transform->localPosition() + Vector3::up * ((upFlag ? speed : -speed) * Time::frameTime());
    transform->localPosition(place);
    upFlag = upFlag ? place.y < area.y : place.y <= area.x;
}

void End::Start() {
    for (auto& side : transform->children())
        for (auto& step : side->children()) {
            step->child(0)->object->AddComponent<BoxCollider>()->isTrigger(true);
            step->child(0)->object->AddComponent<EndScore>();
        }
}

void EndScore::OnTriggerEnter(Ref<Collider> other) {
    if (other->object->tag != CatcherTag) return;
    other->enabled(false);
    auto paint = GetComponent<Renderer>()->material();
    Tweens::Sequence()
        .Append(Tweens::ColorTo(paint, Color(0.82f, 0.72f, 0.86f), 0.12f))
        .Append(Tweens::ColorTo(paint, paint->color(), 0.12f))
        .SetLoops(2)
        .SetTarget(transform);
    Report();
}

}
