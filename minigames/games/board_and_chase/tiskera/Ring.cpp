#include "minigames/games/board_and_chase/tiskera/Ring.h"
#include "minigames/games/board_and_chase/tiskera/Panels.h"
#include "minigames/games/board_and_chase/tiskera/Pedestal.h"
#include "minigames/games/board_and_chase/tiskera/RingBehaviourLogic.h"
#include "minigames/games/board_and_chase/tiskera/Services.h"
#include "engine/animation/tween.h"
#include "engine/device/haptics.h"
#include "engine/draw/particles.h"
#include "engine/math/random.h"

DESCRIBE(Tiskera::E_HeadOrEnd) { VALUES(Head, End) }
DESCRIBE(Tiskera::Ring::Tip) {
    FIELDS(dragBox, pedestal, restPos, oldMinblendShapeValue, oldMaxblendShapeValue, newBlendShapeValue, dragMoveValue, detectionRing)
}
DESCRIBE(Tiskera::Ring, engine::Component) {
    STATE(head, end, skinnedMeshRenderer, mesh, meshCollider, isEnble, e_HeadOrEnd, distance, shapeWeight, isStartSpring)
    VIEWS(HeadPos, EndPos)
    METHODS(ClickFingerUpdate)
}

namespace Tiskera {

constexpr float ProbeReach = 100, ProbeSpread = 0.04f;
constexpr float ReleaseStep = 5, WobbleStep = 50, SnapWeight = 6;  // in points of weight
constexpr int HalfSwings = 8, LastGuidedLevel = 8;
constexpr float DragGain = 6;

static void Play(Sound sound) { PlayAudios::Instance()->PlaySound(sound, false); }
static void Buzz(HapticPreset preset) {
    Haptics::PlayPreset(preset);
    Haptics::PlayPreset(preset);
}

RaycastHit Cast(Vector3 from, Vector3 direction, int layer) {
    return Physics::Raycast(from, direction, ProbeReach, 1 << layer, Triggers::Ignore);
}

void Ring::Awake() {
    skinnedMeshRenderer = GetComponent<SkinnedMeshRenderer>();
    meshCollider = GetComponent<MeshCollider>();
    mesh = New<Mesh>();
    for (Tip* tip : {&head, &end}) tip->oldMinblendShapeValue = Weight(*tip);
    oldColor = skinnedMeshRenderer->material()->color();
}

void Ring::FixedUpdate() {
    if (isStartSpring) RingDeformSpringing();
    if (isEnble) RingDeformUpdate(ReleaseStep);
}

void Ring::OnDestroy() { ClickGuideAnimationHide(); }

// ---- shape and handles ---------------------------------------------------------------------------------------------------------------

Ring::Probe Ring::ProbeFrom(bool isHead) {
    Tip& tip = TipAt(isHead);
    auto cast = [&](float aside) {
        return Cast(tip.dragBox->transform->position() + transform->forward() * aside, transform->right() * tip.inwards, RingLayer);
    };
    RaycastHit middle = cast(0), nearest = middle;
    for (auto& hit : {cast(-ProbeSpread), cast(ProbeSpread)})  // of equals, the last
        if (hit && (!nearest || hit.distance <= nearest.distance)) nearest = hit;
    return {nearest, nearest ? nearest.collider->GetComponent<Ring>() : nullptr, (middle ? middle : nearest).distance};
}

float Ring::GetShapeWeight(E_HeadOrEnd side, float length) {
    Tip& tip = TipAt(side);
    return Weight(tip) + std::min(length / GameData::GetRatio, 100 - Weight(Other(tip)));
}

void Ring::MeshCoverUpdate() {
    skinnedMeshRenderer->BakeMesh(mesh);
    meshCollider->sharedMesh(mesh);
}

void Ring::DragBoxPostionUpdate(E_HeadOrEnd side, float moveDistance) {
    auto handle = TipAt(side).dragBox->transform;
    handle->localPosition(handle->localPosition() + Vector3::right * moveDistance);
}

Vector3 Ring::HeadPos() const { return head.dragBox->transform->localPosition(); }
Vector3 Ring::EndPos() const { return end.dragBox->transform->localPosition(); }

void Ring::Rest(Tip& tip) {
    Weight(tip, tip.oldMinblendShapeValue);
    MeshCoverUpdate();
    tip.dragBox->transform->localPosition(tip.restPos);
    tip.dragBox->isDrag = false;
    if (HoldsAnEnd()) return;
    tip.pedestal->TakeTaps(true);
    tip.pedestal->AnimationLoop();
}

// ---- letting go ----------------------------------------------------------------------------------------------------------------------

void Ring::Halt(Tip& tip) {
    auto peg = tip.pedestal;
    if (peg->isCollider) return;
    tip.oldMaxblendShapeValue = Weight(tip);
    float run = (Weight(tip) - tip.oldMinblendShapeValue) * GameData::GetRatio;
    tip.dragBox->transform->localPosition(tip.restPos + Vector3::right * (tip.inwards * run));
    DragGuideAnimationShow(peg->isHead, tip.dragBox->transform, peg->transform);
}

void Ring::RingDeformEnble(E_HeadOrEnd side, float length) {
    if (isEnble && side != e_HeadOrEnd) Halt(TipAt(e_HeadOrEnd));
    distance = length;
    e_HeadOrEnd = side;
    shapeWeight = GetShapeWeight(side, length);
    if (Tip& tip = TipAt(side); !tip.pedestal->isCollider) {
        tip.oldMaxblendShapeValue = shapeWeight;
        tip.newBlendShapeValue = tip.oldMinblendShapeValue;
        tip.pedestal->TakeTaps(false);
    }
    isEnble = true;
    MeshCoverUpdate();
    meshCollider->enabled(false);
}

void Ring::RingDeformUpdate(float step) {
    Tip& tip = TipAt(e_HeadOrEnd);
    auto peg = tip.pedestal;
    float goal = Clamp(shapeWeight, 0.f, 100.f);
    if (!peg->isCollider) {
        Weight(tip, std::min(tip.newBlendShapeValue += step, 100 - Weight(Other(tip))));  // never inside out
        if (tip.newBlendShapeValue < goal) return;
    }
    isEnble = false;
    if (peg->isCollider) {
        isStartSpring = true;
        meshCollider->enabled(true);
        MeshCoverUpdate();
    } else if (peg->isComplete) {
        Complete(peg->isHead);
    } else {
        Weight(tip, tip.newBlendShapeValue = goal);
        meshCollider->enabled(true);
        MeshCoverUpdate();
        DragBoxPostionUpdate(e_HeadOrEnd, tip.inwards * distance);
        if (!peg->IsOcclusionDetection()) return peg->OcclusionDetectionEnable();  // what was in the way has left meanwhile
        isStartSpring = true;
        for (auto& hit : raycastHits) hit.collider->GetComponent<Ring>()->LockRing();
        DragGuideAnimationShow(peg->isHead, tip.dragBox->transform, peg->transform);
    }
    Play(Twang);
    Buzz(HapticPreset::LightImpact);
}

void Ring::Complete(bool isHead) {
    auto logic = RingBehaviourLogic::Instance();
    logic->ShowGuidAnimation(--logic->clickFingerNum);
    Play(Freed);
    meshCollider->enabled(false);
    ReleaseAllBlockers();  // one that caught it may have moved off meanwhile
    Tweens::LocalRotateTo(transform, Vector3(float(Random::Range(480, 720)), 0, 0), 3, TurnMode::FullTurns);
    for (auto& peg : {head.pedestal, end.pedestal}) {
        GuideAnimationHide(peg->isHead);
        for (auto& part : peg->GetComponentsInChildren<MeshRenderer>()) part->enabled(false);
        peg->enabled(false);
        auto stars = Instantiate(logic->starVFX, peg->transform);
        stars->transform->localScale(Vector3::one * 0.5f);
        stars->GetComponent<ParticleSystem>()->Play();
    }
    auto slide = Tweens::LocalMoveX(transform, TipAt(isHead).inwards * 0.5f, 0.5f);
    slide.SetRelative().OnComplete([group = transform->parent()->object] { group->SetActive(false); });
    logic->CountFreed();
}

void Ring::RingDeformSpringing() {
    if (springNum % 2 == 0 && (springVaule += WobbleStep) >= 100) ++springNum;
    if (springNum % 2 == 1 && (springVaule -= WobbleStep) <= -100) ++springNum;
    if (springNum >= HalfSwings) {
        isStartSpring = false;
        springNum = 0;
    }
    skinnedMeshRenderer->SetBlendShapeWeight(WobbleShape, isStartSpring ? springVaule : 0);
}

bool Ring::HoldsAnEnd() const {
    return std::ranges::any_of(isLockDic, [](auto& entry) { return entry.second; });
}

void Ring::LockRing() {
    if (!HoldsAnEnd()) return;
    skinnedMeshRenderer->material()->color({0.5f, 0.5f, 0.5f});
    for (auto& peg : {head.pedestal, end.pedestal}) {
        peg->TakeTaps(false);
        peg->AnimationLock();
    }
}

void Ring::UnLockRing() {
    if (HoldsAnEnd() || head.pedestal->isComplete || end.pedestal->isComplete) return;  // one that leaves takes no taps
    skinnedMeshRenderer->material()->color(oldColor);
    for (auto& peg : {head.pedestal, end.pedestal}) {
        peg->TakeTaps(true);
        peg->AnimationLoop();
    }
}

// ---- dragging back -------------------------------------------------------------------------------------------------------------------

void Ring::RingDragDeformUpdate(bool isHead, float moveNum) {
    Tip& tip = TipAt(isHead);
    moveNum *= DragGain;
    float weight = tip.newBlendShapeValue = GetShapeWeight(Side(isHead), moveNum);
    float stretch = tip.oldMaxblendShapeValue - weight;
    Weight(tip, Clamp(weight, tip.oldMinblendShapeValue, tip.oldMaxblendShapeValue));
    if (stretch >= 0) DragBoxPostionUpdate(Side(isHead), tip.inwards * moveNum);
    if (stretch > 0 && stretch < 10 && !isShowAudio) {
        int headBeyond = int(head.newBlendShapeValue - head.oldMaxblendShapeValue);
        isShowAudio = isHead || headBeyond < 25 || headBeyond > 49;
        Play(Stretch);
    }
    if (weight - SnapWeight <= tip.oldMinblendShapeValue) {
        auto logic = RingBehaviourLogic::Instance();
        logic->ShowGuidAnimation(logic->clickFingerNum);
        isHead ? ResetHeadPos() : ResetEndPos();
        isShowAudio = false;
        GuideAnimationHide(isHead);
        ReleaseBlockers(isHead);
    }
    MeshCoverUpdate();
}

void Ring::Release(Ref<Ring> blocker) {
    if (blocker) {
        blocker->isLockDic[Ref(this).id()] = false;
        blocker->UnLockRing();
    }
}
void Ring::ReleaseAllBlockers() {
    for (auto& hit : raycastHits)
        if (auto blocker = hit.collider->GetComponent<Ring>(); blocker->isLockDic[Ref(this).id()]) Release(blocker);
}

void Ring::ReleaseBlockers(bool isHead) {
    Tip &tip = TipAt(isHead), &other = Other(tip);
    Ref<Ring> ahead = ProbeFrom(isHead).ring;
    bool bothAtRest = HeadPos() == head.restPos && EndPos() == end.restPos;
    if (bothAtRest) {
        ReleaseAllBlockers();  // it rests against none, however the others have moved meanwhile
    } else if (ahead != ProbeFrom(!isHead).ring) {
        Release(ahead);
        if (ahead != tip.detectionRing && tip.detectionRing != other.detectionRing) Release(std::exchange(tip.detectionRing, nullptr));
    }
}

void Ring::DragMouseUpUpdate(bool isHead) {
    Tip& tip = TipAt(isHead);
    tip.dragMoveValue = (tip.oldMaxblendShapeValue - Weight(tip)) * GameData::GetRatio;
    Weight(tip, GetShapeWeight(Side(isHead), tip.dragMoveValue));
    DragBoxPostionUpdate(Side(isHead), tip.inwards * tip.dragMoveValue);
    MeshCoverUpdate();
    if (tip.newBlendShapeValue < tip.oldMaxblendShapeValue) {
        isShowAudio = false;
        isStartSpring = true;
        Play(Twang);
    }
    Buzz(HapticPreset::HeavyImpact);
}

// ---- the guiding fingers -------------------------------------------------------------------------------------------------------------

void Ring::ClickGuideAnimationShow(Ref<Transform> clickPos) {
    auto logic = RingBehaviourLogic::Instance();
    auto& finger = logic->clickFingerClone;
    if (logic->GetLevelNum() > 1) return;
    if (!finger) logic->ClickFinger = finger = Instantiate(logic->ClickFinger, logic->transform->parent());
    finger->SetActive(true);
    finger->transform->position({clickPos->position().x, 0.3f, clickPos->position().z});
    if (!CallPending("ClickFingerUpdate")) CallEvery("ClickFingerUpdate", 0, 0.5f);
}

void Ring::ClickFingerUpdate() {
    auto finger = RingBehaviourLogic::Instance()->clickFingerClone;
    if (!finger) return;
    finger->transform->child(0)->object->SetActive(!isChange);
    finger->transform->child(1)->object->SetActive(isChange);
    isChange = !isChange;
}

void Ring::ClickGuideAnimationHide() {
    if (auto panel = TiskeraEnter::Instance()->guidePanel) panel->HideGuidePanel();
    CancelCalls();
    if (RingBehaviourLogic::IsNull()) return;  // the level is closing
    if (auto finger = RingBehaviourLogic::Instance()->clickFingerClone) finger->SetActive(false);
}

void Ring::DragGuideAnimationShow(bool isHead, Ref<Transform> firstPos, Ref<Transform> endPos) {
    auto logic = RingBehaviourLogic::Instance();
    if (logic->GetLevelNum() > LastGuidedLevel) return;
    GuideAnimationHide(isHead);
    auto finger = TipAt(isHead).dragBox->dragFinger = Instantiate(logic->dragFinger, logic->transform->parent());
    Vector3 from = firstPos->position(), to = endPos->position();
    finger->transform->position(from);
    Tweens::MoveTo(finger->transform, {to.x, from.y + 0.2f, to.z}, 1).SetLoops(-1);
}

void Ring::GuideAnimationHide(bool isHead) { Destroy(std::exchange(TipAt(isHead).dragBox->dragFinger, nullptr)); }

}
