/*
 * Hooks the runner's pole onto a pair of rails, keeps him told which rails it touches, and lets
 * him go at the end. Hitting the solid part of a rail stops the sway and reports the left or right
 * side to the runner. The triggers around the rails keep his triggerList in step with the pole.
 * The end zone then releases both sides and switches itself off. The solid part sets
 * startTriggerDetection and the end zone clears it.
 */
#include "minigames/games/races_and_runners/glenthor/Rails.h"
#include "minigames/games/races_and_runners/glenthor/PlayerController.h"

using namespace engine;

DESCRIBE(Glenthor::SliderMove, Component) {
    FIELDS(moveLength, movetime, move, lastRoad)
    METHODS(StopTween, ConnectRoad)
}
DESCRIBE(Glenthor::SlideInPos, Component) {
    FIELDS(particle)
    STATE(p, slideInTrigger, istriggered, col, sliderMove)
}
DESCRIBE(Glenthor::SlideInTrigger, Component) { STATE(p, startTriggerDetection, objList) }
DESCRIBE(Glenthor::SlideOutPos, Component) { STATE(slideInTriggerList, orgParent) }

namespace Glenthor {

// ---- the pair ------------------------------------------------------------------------------------------------------------------

void SliderMove::Start() {
    if (!move) return;
    moveTween = Tweens::MoveX(transform, moveLength, movetime).SetRelative().SetEase(Ease::Linear).SetLoops(-1, LoopKind::Yoyo);
}

void SliderMove::ConnectRoad() {
    const char* nothing = "没有可连接对象";
    if (!lastRoad) {
        LogInfo(nothing);
        // Falls back on the sibling just before this pair, so the order of the children matters.
        // For a first child the index is held at 0, which is the pair itself.
        lastRoad = transform->parent()->child(std::max(transform->siblingIndex() - 1, 0))->GetComponent<BrokenRoad>();
    }
    if (!lastRoad) return LogError(nothing);
    const auto road = lastRoad->transform, end = lastRoad->EndPoint();
    // Child 0 is not counted as a tile: 5 children make 4 tiles and a length of 10.
    const float length = float(road->childCount() - 1) * 2.5f;
    // A Half road gets its end from that length, the others from their EndPoint. The direction
    // comes from EndPoint in both cases, so both need one.
    transform->SetPlace(road->name().starts_with("Half") ? road->position() + road->forward() * length : end->position(), end->rotation());
}

// ---- its rails -----------------------------------------------------------------------------------------------------------------

void SlideInPos::Awake() {
    col = GetComponent<Collider>();
    sliderMove = GetComponentInParent<SliderMove>();
    slideInTrigger = GetComponentInChildren<SlideInTrigger>();
}

void SlideInPos::Start() {
    if (!particle) return;
    // Hung on the pair, so that the scale below isn't multiplied by the rail's own.
    particle->SetParent(transform->parent()->parent());
    particle->localScale({2, 2, 2});
}

// Both places are taken in the pair's own space, as it may have swayed aside.
void SlideInPos::OnCollisionEnter(const Collision& collision) {
    const auto runner = collision.collider->GetComponentInParent<PlayerController>();
    // The runner is tested first, so that only his touch uses up the latch.
    if (!runner || std::exchange(istriggered, true)) return;
    p = runner;
    const auto pair = transform->parent()->parent();
    const float touched = pair->InverseTransformPoint(collision.contacts[0].point).x;
    // With the runner at x 0.1, a touch at 1.2 means the right rail and one at -1.1 the left. A
    // tie counts as right.
    const bool right = touched >= pair->InverseTransformPoint(runner->transform->position()).x;
    // The runner's answer becomes the rail's flag, so a hold that he refuses leaves it off.
    slideInTrigger->startTriggerDetection = right ? runner->OnSliderR(col, true) : runner->OnSliderL(col, true);
    PlaySound("slide", true);
    sliderMove->StopTween();
}

void SlideInPos::OnCollisionStay(const Collision& collision) {
    if (particle) particle->position(collision.contacts[0].point - transform->forward() * 0.4f);
}

static Ref<PlayerController> RunnerOfPole(Ref<Collider> part) {
    return part->object->tag == "tag2" ? part->GetComponentInParent<PlayerController>() : nullptr;
}

void SlideInTrigger::OnTriggerEnter(Ref<Collider> other) {
    const auto runner = RunnerOfPole(other);
    if (!runner) return;
    p = runner;
    // The rail is listed once by its object, however many parts of the pole are inside; objList
    // keeps count of those.
    if (runner->triggerList.IndexOf(object) < 0) runner->triggerList.Add(object);
    if (objList.IndexOf(other) < 0) objList.Add(other);
}

void SlideInTrigger::OnTriggerExit(Ref<Collider> other) {
    const auto runner = RunnerOfPole(other);
    if (!runner) return;
    // With two parts of the pole inside, the first to leave keeps the rail in triggerList, and
    // only the second takes it out.
    objList.Remove(other);
    if (objList.empty()) runner->triggerList.Remove(object);
}

// ---- their end -----------------------------------------------------------------------------------------------------------------

void SlideOutPos::Start() {
    orgParent = transform->parent();
    slideInTriggerList = orgParent->object->GetComponentsInChildren<SlideInTrigger>();
    // Taken out of the pair for a moment, so that the scale is counted in the units of the pair's
    // parent and not multiplied by the pair's own.
    transform->SetParent(orgParent->parent());
    transform->localScale({10, 2, 1});
    transform->SetParent(orgParent);
}

void SlideOutPos::OnTriggerEnter(Ref<Collider> other) {
    const auto runner = other->GetComponentInParent<PlayerController>();
    // The enabled state serves as the latch: it is cleared at the bottom, so his other colliders
    // are ignored afterwards.
    if (!runner || !enabled()) return;
    LogInfo("正常滑出滑杆");
    for (auto& rail : slideInTriggerList) rail->startTriggerDetection = false;
    // No rail and no slide means letting go. Both sides are told, whichever of them he held.
    runner->OnSliderL(nullptr, false);
    runner->OnSliderR(nullptr, false);
    StopSound("slide");
    enabled(false);
}

}
