#include "minigames/games/board_and_chase/tiskera/Pedestal.h"
#include "minigames/games/board_and_chase/tiskera/RingBehaviourLogic.h"
#include "engine/animation/tween.h"
#include "engine/math/random.h"
#include "engine/ui/input.h"

DESCRIBE(Tiskera::Pedestal, engine::Component) {
    FIELDS(targetPotion)
    STATE(ring, isHead, isCollider, isComplete, headPillar, colliders, disCollider)
}
DESCRIBE(Tiskera::DragBox, engine::Component) { STATE(isHead, isDrag, ring, dragFinger) }

namespace Tiskera {

constexpr float SharedPlace = 0.05f, PillarDip = -0.326f, PillarSeconds = 0.1f;
constexpr float DragSlack = 0.05f, DragStep = 0.008f;

void Pedestal::Start() {
    headPillar = transform->child(0);
    oldPotion = headPillar->localPosition();
    AnimationLoop();
}

void Pedestal::OnMouseDown() {
    ring->ClickGuideAnimationHide();
    OcclusionDetectionEnable();
}

void Pedestal::OcclusionDetectionEnable() {
    LogInfo(isHead ? "点击了头底座" : "点击了尾底座");
    auto probe = ring->ProbeFrom(isHead);
    if (!probe.ring) return;
    bool clear = probe.ring == ring;
    ring->RingDeformEnble(Side(isHead), clear ? probe.middle : probe.hit.distance);
    if (isCollider) return;  // it stays on its peg, so it must lock nothing

    auto& tip = ring->TipAt(isHead);
    tip.dragBox->isDrag = true;
    if (clear) {
        isComplete = true;
        Partner()->TakeTaps(false);
        ShowPedestal();
        ShowOtherPedestal();
    } else {
        tip.detectionRing = probe.ring;
        probe.ring->isLockDic[ring.id()] = true;
        if (!ring->raycastHits.Contains(probe.hit)) ring->raycastHits.Add(probe.hit);
    }
    AnimationDown();
}

bool Pedestal::IsOcclusionDetection() {
    auto met = ring->ProbeFrom(isHead).ring;
    return met && met != ring;
}

void Pedestal::LayerDetectionEnable() {
    if (!object->active()) return;  // hidden in this same step
    auto height = [&](Ref<Ring> of) { return of->TipAt(isHead).dragBox->transform->position().y; };
    for (auto& near : Physics::OverlapSphere(transform->position(), SharedPlace, 1 << PegLayer, Triggers::Hit)) {
        auto lower = near->GetComponent<Pedestal>();
        if (!lower || height(lower->ring) >= height(ring)) continue;
        if (!colliders.Contains(lower->object)) colliders.Add(lower->object);
        disCollider.Add(lower->Partner()->GetComponent<CapsuleCollider>());
        lower->Partner()->isCollider = true;
        lower->object->SetActive(false);
    }
}

void Pedestal::ShowPedestal() {
    for (auto& hidden : std::exchange(colliders, {})) hidden->SetActive(true);
    for (auto& pinned : std::exchange(disCollider, {})) pinned->GetComponent<Pedestal>()->isCollider = false;
}

void Pedestal::AnimationLoop() {
    Tweens::LocalMoveY(headPillar, oldPotion.y + targetPotion, Random::Range(0.3f, 0.5f)).SetLoops(-1, LoopKind::Yoyo);
}

void Pedestal::AnimationDown() {
    Tweens::KillTarget(headPillar);
    Tweens::LocalMoveY(headPillar, PillarDip, PillarSeconds).SetEase(Ease::OutExpo).OnComplete({this, &Pedestal::AnimationLock});
}

void Pedestal::AnimationLock() {
    Tweens::KillTarget(headPillar);
    Tweens::LocalMoveY(headPillar, oldPotion.y, PillarSeconds);
}

// ---- the handle ----------------------------------------------------------------------------------------------------------------------

Vector3 DragBox::UnderFinger() const {
    auto camera = RingBehaviourLogic::Instance()->m_camera;
    Vector2 finger = Input::pointerPosition();
    return camera->ScreenToWorldPoint({finger.x, finger.y, camera->WorldToScreenPoint(transform->position()).z});
}

void DragBox::OnMouseDown() {
    if (!Free()) return;
    oldPosition = Input::pointerPosition();
    oldDragPos = UnderFinger();
}

// One step for each move along the ring, however long the move is.
void DragBox::OnMouseDrag() {
    if (!Free()) return;
    Vector3 finger = UnderFinger(), moved = finger - std::exchange(oldDragPos, finger);
    Vector3 toOtherEnd = ring->TipAt(!isHead).dragBox->transform->position() - transform->position();
    float inwards = Vector3::Dot(moved.normalized(), toOtherEnd.normalized());
    if (Vector3::Distance(finger, transform->position()) > DragSlack && std::abs(inwards) > 0.5f)
        ring->RingDragDeformUpdate(isHead, Sign(inwards) * DragStep);
}

void DragBox::OnMouseUp() {
    if (Free()) ring->DragMouseUpUpdate(isHead);
}

}
