#include "minigames/games/action/fanuw/screen/SceneUtilities.h"
#include "engine/data/text.h"
#include "engine/draw/camera.h"
#include "engine/draw/particles.h"
#include "engine/draw/screen.h"
#include "engine/math/usable.h"
#include "engine/physics/physics2d.h"
#include "engine/ui/controls/controls.h"
#include "engine/ui/input.h"
#include "minigames/games/action/fanuw/CrossbowController.h"
#include "minigames/games/action/fanuw/Grenade.h"
#include "minigames/games/action/fanuw/TheFortrest.h"
#include "minigames/games/action/fanuw/screen/MenuManager.h"

using namespace engine;

DESCRIBE(tqFaNuwEnter::CameraController, Component) {
    FIELDS(limitLeft, limitRight, moveSpeed, distanceScale)
    STATE(beginX, beginCamreaPosX, isDragging, allowWorking, target)
    VIEWS(CameraHalfWidth)
}
DESCRIBE(tqFaNuwEnter::FixedCamera, Component) { FIELDS(fixedWidth, orthographicSize) }
DESCRIBE(tqFaNuwEnter::GetTouchListener, Component) {}
DESCRIBE_NAMESPACE(tqFaNuwEnter::AnimationHelper) { FUNCTIONS(getAnimationLength, getCurrentStateTime) }
DESCRIBE(tqFaNuwEnter::UPDATE_TYPE) { VALUES(Once, Always, OnEnable) }
DESCRIBE(tqFaNuwEnter::SortingOrderLayer, Component) {
    FIELDS(updateType, offsetOrder, step, yOffset, spriteRenderer)
    METHODS(Sort)
}
DESCRIBE(tqFaNuwEnter::AutoDestroy, Component) {
    FIELDS(onlyDisactive, destroyAfterTime)
    METHODS(Init)
}
DESCRIBE(tqFaNuwEnter::SmokeFollowParent, Component) { STATE(parent) }
DESCRIBE(tqFaNuwEnter::FlashScene, Component) { FIELDS(sceneLoad, delay, LoadingObj, slider, progressText) }
DESCRIBE(tqFaNuwEnter::RotateAround::Type) { VALUES(Clk, CClk) }
DESCRIBE(tqFaNuwEnter::RotateAround, Component) {
    FIELDS(rotateType, speed, isStop)
    METHODS(IOnStopMovingOn, IOnStopMovingOff)
}
DESCRIBE(tqFaNuwEnter::AnimDisableAuto, Component) {
    FIELDS(anim, clipName, minScale, maxScale, RandomSprite, SpriteRandom)
    STATE(oriSize)
    METHODS(Disable)
}
DESCRIBE(tqFaNuwEnter::AutoDisableParticleSystemHelper, Component) {
    FIELDS(OnlyDeactivate)
    METHODS(Check)
}
DESCRIBE(tqFaNuwEnter::BezierCollider2D, Component) {
    FIELDS(firstPoint, secondPoint, handlerFirstPoint, handlerSecondPoint, pointsQuantity)
    METHODS(calculate2DPoints, CalculateBezierPoint)
}
DESCRIBE(tqFaNuwEnter::FPSDisplay, Component) {
    FIELDS(showInfor, resolution, setFPS)
    STATE(deltaTime)
}

namespace tqFaNuwEnter {

// ---- the camera ------------------------------------------------------------------------------------------------------------------

static bool Paused() {
    auto menu = MenuManager::Instance;
    return menu && menu->PauseUI->active();
}

float CameraController::CameraHalfWidth() const { return Camera::main()->orthographicSize * Screen::aspect(); }

Routine CameraController::Begin() {
    co_await NextFrame();
    const Vector3 here = transform->position();
    beginCamreaPosX = here.x;
    target = {Limited(here.x), here.y, here.z};
    allowWorking = true;
}

void CameraController::Update() {
    if (!allowWorking) return;
    const Vector3 here = transform->position();
    transform->position(Vector3::Lerp(here, target, moveSpeed * Time::fixedStep()));
    if (GameManager::Instance->State != GameState::Playing || Paused()) return;
    const float finger = Input::pointerPosition().x;
    if (isDragging) {
        if (Input::ButtonUp()) isDragging = false;
        else target = {Limited(beginCamreaPosX + distanceScale * (beginX - finger) * 0.01f), here.y, here.z};
    } else if (Input::ButtonDown()) {
        isDragging = true;
        beginX = finger;
        beginCamreaPosX = here.x;
    }
}

void FixedCamera::Start() {
    auto mode = GameMode::Instance;
    if (!mode) return;
    fixedWidth = orthographicSize * mode->resolution.x / mode->resolution.y;
    auto camera = Camera::main();
    camera->orthographicSize = fixedWidth / camera->aspect();

    // Wide screens see less of the height, but the panel of the weapons keeps its share: the prices on the wall stay above it.
    constexpr float Panel = 0.15f, Prices = -7.1f;
    Vector3 place = camera->transform->position();
    place.y = std::min(place.y, Prices + camera->orthographicSize * (1 - 2 * Panel));
    camera->transform->position(place);
}

// The sheets of the lessons and of the crossbow let a tap through, the buttons and the panel of the weapons don't.
static bool IsOnControls(Vector2 point) {
    const auto front = InFrontAt(point);
    return front && (front->GetComponentInParent<Button>() || front->GetComponentInParent<FuelBarController>());
}

void GetTouchListener::Update() {
    if (Paused()) return;
    for (auto& finger : List<Touch>(Input::touches()))
        if (finger.phase == TouchPhase::Began && !IsOnControls(finger.position)) Tap(finger.position);
}
void GetTouchListener::Tap(Vector2 finger) {
    const Vector2 touched = Camera::main()->ScreenToWorldPoint(finger);
    const auto under = Physics2D::OverlapCircleAll(touched, 0.01f);
    LogInfo(">>>>>update Mouse:");
    if (!under.empty()) LogInfo(">>>>>update 111111111111:");
    for (auto& collider : under)
        if (auto listener = collider->GetComponent<IGetTouchEvent>()) listener->TouchEvent();
    if (auto field = CrossbowShootPointBtn::Instance) field->Tapped(finger);
}

// ---- animations ------------------------------------------------------------------------------------------------------------------

float AnimationHelper::getAnimationLength(Ref<Animator> animator, const std::string& animName) { return animator->ClipLength(animName); }
float AnimationHelper::getCurrentStateTime(Ref<Animator> animator, int layer) {
    return animator->CurrentClips(layer)[size_t(layer)]->length * animator->CurrentState(layer).normalizedTime;
}

void AnimDisableAuto::OnEnable() {
    if (!anim) anim = GetComponent<Animator>();
    CancelCalls();
    CallLater("Disable", AnimationHelper::getAnimationLength(anim, clipName));
    transform->localScale({Random::Range(minScale.x, maxScale.x), Random::Range(minScale.y, maxScale.y), oriSize.z});
    if (SpriteRandom && !RandomSprite.empty()) SpriteRandom->sprite = RandomSprite[size_t(Random::Range(0, RandomSprite.count()))];
}

// ---- order, ends and turns ---------------------------------------------------------------------------------------------------------

void SortingOrderLayer::OnEnable() {
    if (!spriteRenderer) spriteRenderer = GetComponent<SpriteRenderer>();
    Sort();
    if (updateType == UPDATE_TYPE::Always) CallEvery("Sort", 0.2f, 0.2f);
    else if (updateType == UPDATE_TYPE::Once) Destroy(Ref(this));
}
void SortingOrderLayer::Sort() {
    if (spriteRenderer) spriteRenderer->sortingOrder = RoundToInt(-(transform->position().y + yOffset) / step) + offsetOrder;
}

Routine AutoDestroy::End() {
    co_await NextFrame();
    co_await Seconds(destroyAfterTime);
    if (onlyDisactive) object->SetActive(false);
    else Destroy(object);
}

void SmokeFollowParent::Start() {
    parent = transform->parent();
    if (parent) transform->SetParent(parent->parent());  // still in the level, and gone with it
}
void SmokeFollowParent::Update() {
    if (parent) transform->position(parent->position());
}

void RotateAround::Update() {
    if (!isStop) transform->Rotate({0, 0, std::fabs(speed) * (rotateType == Type::CClk ? 1 : -1)});
}
void RotateAround::IOnStopMovingOn() {
    LogInfo("IOnStopMovingOn");
    isStop = true;
}

void AutoDisableParticleSystemHelper::Check() {
    if (GetComponent<ParticleSystem>()->IsAlive()) return;
    if (OnlyDeactivate) object->SetActive(false);
    else Destroy(object);
}

// ---- the rest --------------------------------------------------------------------------------------------------------------------

List<Vector2> BezierCollider2D::calculate2DPoints() const {
    List<Vector2> points{firstPoint};
    for (int i = 1; i < Bounded(pointsQuantity); ++i)
        points.Add(CalculateBezierPoint(float(i) / float(pointsQuantity), firstPoint, handlerFirstPoint, handlerSecondPoint, secondPoint));
    points.Add(secondPoint);
    return points;
}
Vector3 BezierCollider2D::CalculateBezierPoint(float t, Vector3 p0, Vector3 handlerP0, Vector3 handlerP1, Vector3 p1) {
    const float u = 1 - t;
    return u * u * u * p0 + 3 * u * u * t * handlerP0 + 3 * u * t * t * handlerP1 + t * t * t * p1;
}

void FPSDisplay::Start() {
    KeepAcrossScenes(object);
    Screen::SetResolution(int(resolution.x), int(resolution.y));
    Time::targetFrameRate(setFPS);
    object->NeedComponent<Canvas>();
    text_ = CreateObject("Text", transform)->AddComponent<Text>();
    text_->color({0, 0, 0.5f, 1});
    text_->horizontalOverflow(HorizontalWrap::Overflow);
    text_->verticalOverflow(VerticalWrap::Overflow);
}
void FPSDisplay::Update() {
    deltaTime += (Time::unscaledFrameTime() - deltaTime) * 0.1f;
    text_->enabled(showInfor);
    text_->fontSize(float(Screen::height * 2 / 100));
    text_->transform->position({60, float(Screen::height) - 60, 0});
    text_->text(Fill("{0:0.0} ms ({1:0.} fps)   {2}x{3}", deltaTime * 1000, 1 / deltaTime, Screen::width, Screen::height));
}

}
