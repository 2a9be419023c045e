/*
 * Lets the things on the course act on the runner: they take his colliders' contacts and pass the
 * effect on to his PlayerController or to the RoadManager. A collider that leads to no runner has
 * no effect on him. A rocket or a springboard going up latches a flag, so that a second collider
 * can't set it off again. Props also watch the tile under them, which RoadManager::ResetAllProp
 * looks up, and fall once it is hidden.
 */
#include "minigames/games/races_and_runners/glenthor/Props.h"
#include "minigames/games/races_and_runners/glenthor/GamePanel.h"
#include "minigames/games/races_and_runners/glenthor/GlenthorManager.h"
#include "minigames/games/races_and_runners/glenthor/PlayerController.h"

using namespace engine;

DESCRIBE(Glenthor::Prop, Component) {
    STATE(underGround, trigger)
    METHODS(AddRig)
}
DESCRIBE(Glenthor::PropStick, Glenthor::Prop) {
    FIELDS(num)
    STATE(orgLocalScale)
}
DESCRIBE(Glenthor::Stone, Glenthor::Prop) { STATE(_collider, enterTrigger, colList) }
DESCRIBE(Glenthor::Magma, Glenthor::Prop) { STATE(playerController) }
DESCRIBE(Glenthor::ChiLun, Glenthor::Prop) {
    FIELDS(movetime, relativePos)
    METHODS(StopTween)
}
DESCRIBE(Glenthor::JumpPos, Glenthor::Prop) {
    FIELDS(nextRoad, isOut)
    STATE(isTrigger)
}
DESCRIBE(Glenthor::SpeedRocket, Glenthor::Prop) { STATE(isTrigger) }
DESCRIBE(Glenthor::DeadPos, Component) {}
DESCRIBE(Glenthor::TipsTrigger, Component) {
    FIELDS(strType)
    STATE(triggered)
}

namespace Glenthor {

static Ref<PlayerController> RunnerOf(Ref<Collider> part) { return part->GetComponentInParent<PlayerController>(); }
// Looks one level up only, so the collider must sit on a direct child of the runner, while
// RunnerOf climbs as far as it needs.
static Ref<PlayerController> RunnerWithBody(Ref<Collider> body) {  // the poles don't count
    const auto parent = body->transform->parent();
    return parent ? parent->GetComponent<PlayerController>() : nullptr;
}

void Prop::LateUpdate() {
    // A prop without a tile never falls from here. Once the tile is hidden this calls AddRig in
    // every frame, and the flag there lets only the first call through.
    if (underGround && !underGround->active()) AddRig();
}
void Prop::AddRig() {
    // RoadManager::RemoveAllPropbehindRoad calls this too; the flag keeps a falling prop from
    // starting a second countdown.
    if (std::exchange(trigger, true)) return;
    Tweens::KillTarget(transform);  // its own motion would hold it in the air
    object->NeedComponent<RigidBody>()->isKinematic(false);
    M_Kit::NewDelay(this, 4, [self = object] { self->SetActive(false); });
}

void PropStick::Start() {
    orgLocalScale = transform->localScale();
    // The pickup that counts double is drawn half as long again: a y scale of 2 becomes 3.
    if (num == 2) transform->localScale(orgLocalScale * Vector3(1, 1.5f, 1));
}
void PropStick::OnTriggerEnter(Ref<Collider> other) {
    const auto runner = RunnerOf(other);
    if (!runner) return;
    runner->StickLong(num);
    object->SetActive(false);
    EventCenter::GetStick(float(num));
    PlaySound("get");
}

void Stone::OnTriggerEnter(Ref<Collider> other) {
    if (!RunnerOf(other)) return;
    enterTrigger = true;
    // Each collider is listed once, so an empty list means that all of him is out.
    if (colList.IndexOf(other) < 0) colList.Add(other);
}
void Stone::OnTriggerExit(Ref<Collider> other) {
    // Removed before the test below, so that the last collider to leave finds the list empty. With
    // two of them inside, the first exit still leaves one entry and he stays held.
    colList.Remove(other);
    LogInfo("OnTriggerExit" + other->name());
    const auto runner = RunnerOf(other);
    if (!runner || !enterTrigger || !colList.empty()) return;
    enterTrigger = false;
    if (runner->hitStone) runner->HitStone(false);  // who has only brushed the zone keeps his speed
}
void Stone::OnCollisionEnter(const Collision& collision) {
    // The wall counts only while the zone has him, since the release in OnTriggerExit depends on
    // the same flag.
    if (const auto runner = RunnerOf(collision.collider); runner && enterTrigger) runner->HitStone(true);
}

void Magma::OnTriggerEnter(Ref<Collider> other) {
    if (other->object->tag != "tag1") return;
    if (const auto runner = RunnerWithBody(other)) {
        playerController = runner;
        runner->isCutting = true;
    }
    PlaySound("yanjiang", true);
}
void Magma::OnTriggerStay(Ref<Collider> other) {
    // Set again for as long as he stays: if he leaves one patch while still on another, the exit
    // clears the flag and the other patch sets it back.
    if (other->object->tag == "tag1" && playerController) playerController->isCutting = true;
}
void Magma::OnTriggerExit(Ref<Collider> other) {
    if (other->object->tag != "tag1") return;
    if (const auto runner = RunnerWithBody(other)) {
        playerController = nullptr;
        runner->isCutting = false;
    }
}

void ChiLun::Start() {
    rotateTween = Tweens::LocalRotateTo(transform->child(0), {0, 90, -360}, 5, TurnMode::FullTurns).SetEase(Ease::Linear).SetLoops(-1);
    // Without a time or a distance the saw stays in place, but its blade already turns.
    if (movetime == 0 || relativePos == Vector3::zero) return;
    // A saw that also moves up or down goes without its rail and starts 1.5 higher.
    if (relativePos.y != 0) {
        transform->child(1)->object->SetActive(false);
        transform->Translate(Vector3::up * 1.5f, true);
    }
    // The offset is turned with the saw: one of {2, 0, 0} on a saw turned 90 degrees about y
    // travels along the world's z axis.
    moveTween = Tweens::MoveTo(transform, transform->rotation() * relativePos, movetime)
                    .SetRelative()
                    .SetEase(Ease::Linear)
                    .SetLoops(-1, LoopKind::Yoyo);
}
void ChiLun::OnCollisionEnter(const Collision& collision) {
    // Only the travel ends here; the blade turns on until OnDestroy.
    if (RunnerOf(collision.collider)) StopTween();
}
void ChiLun::OnDestroy() {
    StopTween();
    rotateTween.Kill();
}

void JumpPos::OnTriggerEnter(Ref<Collider> other) {
    const auto runner = RunnerWithBody(other);
    if (!runner) return;
    const Vector3 raised = nextRoad->transform->position();
    // Both uses need nextRoad. At the far end the props up there are hidden together with the road
    // instead of being left to fall.
    if (isOut) {
        LogInfo("isOut");
        RoadManager::Instance()->RemoveAllPropUpperThanRoad(raised);
        nextRoad->object->SetActive(false);
    } else if (!std::exchange(isTrigger, true)) {
        runner->DoJumpToUpperRoad(raised);
        LogInfo("isIn");
        PlaySound("tan");
    }
}

void SpeedRocket::Start() { Tweens::MoveY(transform, 0.5f, 1).SetRelative().SetEase(Ease::Linear).SetLoops(-1, LoopKind::Yoyo); }
void SpeedRocket::OnTriggerEnter(Ref<Collider> other) {
    const auto runner = RunnerWithBody(other);
    // The runner is tested first, so that no other collider can use up the rocket.
    if (!runner || std::exchange(isTrigger, true)) return;
    runner->SpeedUp(true);
    object->SetActive(false);
    PlaySound("jiasu");
}

void DeadPos::OnTriggerEnter(Ref<Collider> other) {
    const auto runner = RunnerOf(other);
    if (!runner) return;
    LogInfo("触发器死");
    runner->PlayerDead();
}

void TipsTrigger::OnTriggerEnter(Ref<Collider> other) {
    // Rails.cpp takes tag2 for the pole as well, so the tip waits for the pole, and his other
    // parts don't use it up.
    if (triggered || other->object->tag != "tag2" || !RunnerOf(other)) return;
    triggered = true;
    GlenthorManager::Instance()->gamePanel->ShowTipsText(strType);
}

}
