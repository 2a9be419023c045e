#include "minigames/games/races_and_runners/tessumo/UIGame.h"
#include "engine/ui/input.h"
#include "minigames/games/races_and_runners/tessumo/CameraManager.h"
#include "minigames/games/races_and_runners/tessumo/DrawLine.h"

using namespace engine;

DESCRIBE(Tessumo::UIPage, Component) {
    FIELDS(triggerInOnStart, activeWhenIn, disactiveWhenOut, delayDisactive, delayIn, delayOut, onIn, onOut)
    STATE(state)
    VIEWS(State)
    METHODS(In, Out)
}
DESCRIBE(Tessumo::UIGame, Component) {
    STATICS(instance)
    FIELDS(pageGame, areaDrawLine, areaFingerGuide, areaInk, runTimer, enmeyIMG, btnHome, btnRace, btnsRestart)
    METHODS(WorldToCanvas)
}
DESCRIBE(Tessumo::UICounter, Component) {
    FIELDS(icon, text)
    STATE(tweenScale_up, tweenScale_Down, count)
    VIEWS(Count)
}
DESCRIBE(Tessumo::UIClickCircle, Component) {
    FIELDS(tweenScale)
    METHODS(Show)
}
DESCRIBE(Tessumo::UIClickCircleArea, Component) {
    FIELDS(clickCircle)
    STATE(rectTransform)
}
DESCRIBE(Tessumo::UISceneAnchor, Component) {
    FIELDS(target, sceneOffset, uiOffset)
    STATE(uiPos, rectTransform)
}
DESCRIBE(Tessumo::FingerGuide, Component) {
    ORDER(10)  // it hides itself after the race manager has started it
    FIELDS(text, text1)
    STATE(finger, leftPoint, rightPoint, guiding, step)
    METHODS(Step_1, Step_2, Step_3, FinishGuiding)
}
DESCRIBE(Tessumo::AudioManager, Component) {
    STATICS(instance, audioSource)
    STATE(acDict, audioSources)
    METHODS(PlayEffectAC, StopEffectAC)
}

namespace Tessumo {

// ---- pages and counters ---------------------------------------------------------------------------------------------------------

void UIPage::State(bool v) {
    state = v;
    v ? In() : Out();
}
void UIPage::In() {
    if (activeWhenIn) object->SetActive(true);
    StopAllRoutines();
    StartRoutine(Come());
}
void UIPage::Out() {
    StopAllRoutines();
    StartRoutine(Go());
}
Routine UIPage::Come() {
    co_await Seconds(delayIn);
    state = true;
    onIn();
}
Routine UIPage::Go() {
    co_await Seconds(delayOut);
    state = false;
    if (disactiveWhenOut) StartRoutine(Hide());
    onOut();
}
Routine UIPage::Hide() {
    co_await Seconds(delayDisactive);
    object->SetActive(false);
}

Vector2 UIGame::WorldToCanvas(Vector3 worldPos) const {
    Vector3 v = CameraManager::instance->main->WorldToViewportPoint(worldPos);
    Vector2 size = As<RectTransform>(transform)->rect().size();
    return {(v.x - 0.5f) * size.x, (v.y - 0.5f) * size.y};
}

void UICounter::Awake() {
    auto tweens = text->GetComponents<race::TweenScale>();
    if (tweens.count() > 0) tweenScale_up = tweens[0];
    if (tweens.count() > 1) tweenScale_Down = tweens[1];
}
void UICounter::Count(int v) {
    if (auto jump = v > count ? tweenScale_up : v < count ? tweenScale_Down : nullptr) jump->ForceIn();
    count = v;
    text->text(race::TextUtils::Comma(v));
}

void UIClickCircleArea::OnPointerDown(PointerEvent& e) {
    Vector2 at;
    UiGeometry::ScreenToLocalPoint(rectTransform, e.position, nullptr, at);
    clickCircle->transform->localPosition(at);
    clickCircle->Show();
}

void UISceneAnchor::LateUpdate() {
    if (!target) return;
    if (!rectTransform) rectTransform = As<RectTransform>(transform);
    uiPos = UIGame::instance->WorldToCanvas(target->position() + sceneOffset) + uiOffset;
    rectTransform->anchoredPosition(uiPos);
}

// ---- the guide ------------------------------------------------------------------------------------------------------------------

void FingerGuide::Awake() {
    finger = transform->Find("ICON Finger");
    leftPoint = transform->Find("Left Point");
    rightPoint = transform->Find("Right Point");
}
void FingerGuide::Start() {
    text1->object->SetActive(false);
    if (TessumoEnter::Instance()->levelNum == 1) return;
    tween.Kill();  // its end would show the guide again
    object->SetActive(false);
}
void FingerGuide::Step_1() {
    if (step != 1) return;
    guiding = true;
    UIGame::instance->areaFingerGuide->SetActive(true);
    text1->object->SetActive(false);
    finger->position(leftPoint->position());
    tween.Kill();
    List<Vector3> way{rightPoint->position()};
    if (auto seat = transform->Find("Seat Point")) way.Insert(0, seat->position());
    tween = Tweens::PathTo(finger, way, 2).OnComplete({Ref(this), &FingerGuide::Step_1});
}
void FingerGuide::Pulse(float from, float seconds, void (FingerGuide::*then)()) {
    tween.Kill();
    finger->position(UIGame::instance->btnRace->transform->position());
    finger->localScale(Vector3::one * from);
    tween = Tweens::ScaleTo(finger, 1, seconds).OnComplete({Ref(this), then});
}
void FingerGuide::Step_2() {
    step = 2;
    Pulse(1.1f, 0.5f, &FingerGuide::Step_2);
}
void FingerGuide::Step_3() {
    if (step != 2 && step != 3) return;
    step = 3;
    text->object->SetActive(false);
    text1->object->SetActive(true);
    Vector3 at = text->transform->position();
    text->transform->position({at.x, UIGame::instance->btnRace->transform->position().y + 150, at.z});
    Pulse(1.4f, 2, &FingerGuide::Step_3);
}
void FingerGuide::FinishGuiding() {
    guiding = false;
    object->SetActive(false);
}
void FingerGuide::Update() {
    if (step == 1 && guiding && Input::ButtonUp() && UIGame::instance->areaDrawLine->GetComponent<DrawLine>()->Done()) Step_2();
    if (step == 3 && Input::ButtonDown()) CallLater("FinishGuiding", 2);
}

// ---- sounds ---------------------------------------------------------------------------------------------------------------------

void AudioManager::Awake() {
    instance = Ref(this);
    audioSource = GetComponent<AudioSource>();
    audioSources = transform->Find("AudioSources");
    for (auto& child : audioSources->children()) acDict[child->name()] = child->GetComponent<AudioSource>();
}
void AudioManager::PlayEffectAC(const std::string& clip) {
    auto sound = acDict.find(clip);
    if (sound == acDict.end() || !sound->second) return LogError("no such sound: " + clip);
    if (!GameManager::instance->gameOver && !sound->second->isPlaying()) sound->second->Play();
}
void AudioManager::StopEffectAC(const std::string& clip) {
    if (auto sound = acDict.find(clip); sound != acDict.end() && sound->second) sound->second->Stop();
}

}
