#include "minigames/games/board_and_chase/tiskera/Panels.h"
#include "engine/animation/tween.h"

DESCRIBE(Tiskera::GuidePanel, engine::Component) {
    FIELDS(Panel, Finger, Ring, HeadPoint, EndPoint, scaleDown, delayTime, downDuration, upDuration, ringDuration)
    METHODS(StartAnimationSequence, ScaleDown, StartRingAnimation, HideHeadPoint, DelayHideEndPoint)
}
DESCRIBE(Tiskera::MainPanel, engine::Component) {
    FIELDS(returnBtn, replayBtn, levelTitle)
    VIEWS(Instance)
    METHODS(RefreshLevelTitle, RefreshLevelTitleNum)
}

namespace Tiskera {

static void SetShown(bool shown, std::initializer_list<Ref<SceneObject>> pieces) {
    for (auto& piece : pieces)
        if (piece) piece->SetActive(shown);
}

void GuidePanel::Awake() {
    if (Ring) _resetHeight = RingRect()->rect().height;
}

void GuidePanel::OnDestroy() {
    isBeingDestroyed = true;
    StopFilm();
}

void GuidePanel::StopFilm() {
    Tweens::KillTarget(Ref(this));
    CancelCalls();
}

void GuidePanel::ShowGuidePanel() {
    object->SetActive(true);
    CallEvery("StartAnimationSequence", 0.5f, 4);
}

void GuidePanel::HideGuidePanel() {
    object->SetActive(false);
    StopFilm();
    ResetGuidePanel();
}

void GuidePanel::ResetGuidePanel() {
    if (isBeingDestroyed) return;
    SetShown(true, {Panel, Finger, Ring, HeadPoint, EndPoint});
    if (Finger) Finger->transform->localScale(Vector3::one);
    UpdateHeight(_resetHeight);
}

void GuidePanel::StartAnimationSequence() {
    float released = 2 * delayTime + downDuration + upDuration;
    ResetGuidePanel();
    CallLater("ScaleDown", delayTime);
    CallLater("StartRingAnimation", released);
    CallLater("HideHeadPoint", released);
    CallLater("DelayHideEndPoint", released + ringDuration);
}

void GuidePanel::ScaleDown() {
    if (!Finger) return;
    auto press = Tweens::ScaleTo(Finger->transform, scaleDown, downDuration);
    press.SetEase(Ease::InOutExpo).SetTarget(Ref(this)).OnComplete({this, &GuidePanel::ScaleUp});
}

void GuidePanel::ScaleUp() {
    if (Finger) Tweens::ScaleTo(Finger->transform, Vector3::one, upDuration).SetEase(Ease::InOutExpo).SetTarget(Ref(this));
}

void GuidePanel::StartRingAnimation() {
    if (!Ring) return;
    Rect now = RingRect()->rect();
    Tweens::Value([=] { return now.height; }, [this](float height) { UpdateHeight(height); }, now.width, ringDuration, Ref(this));
}

void GuidePanel::UpdateHeight(float newHeight) {
    if (Ring) RingRect()->sizeDelta({RingRect()->sizeDelta().x, newHeight});
}

void GuidePanel::HideHeadPoint() { SetShown(false, {Finger, HeadPoint}); }
void GuidePanel::DelayHideEndPoint() { SetShown(false, {Ring, EndPoint}); }

void MainPanel::Start() {
    tiskeraLevelEnter = GetComponentInParent<TiskeraLevelEnter>();
    SetShown(false, {returnBtn->object, replayBtn->object});
}

}
