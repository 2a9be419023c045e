#include "minigames/games/aim_and_shoot/wendolich/WendolichBehaviour.h"
#include "engine/draw/screen.h"
#include "engine/ui/input.h"

using namespace engine;

DESCRIBE(Wendolich::WendolichBehaviour::BulletType) { VALUES(bullet1, bullet2, bullet3) }
DESCRIBE(Wendolich::WendolichBehaviour, Component) {
    FIELDS(isGlobal, bulletType, bulletCount, startPos, dogs, bird, beginWaitTime, camLimitX, camCancelFollowX, isCamFollowLevel,
           dragFinger, trailObj, stick, tipPos, isOpenTip, bulletTransform, toolTransform, uiBanRight)
    STATE(currentBird, lastBird, camSize, isShowGuildFinger, isUsingTip, isUsingClickTip)
    STATICS(Instance)
    METHODS(ClearTips)
}
DESCRIBE(Wendolich::CamDragger, Component) {
    FIELDS(isActive)
    STATE(isClickDown)
    METHODS(MoveCam, Active)
}

namespace Wendolich {

constexpr int LastDragGuideLevel = 2, SliderGuideLevel = 5;

void WendolichBehaviour::OnAwake() {
    Input::multiTouch(false);
    m_camera = transform->parent()->child(0)->GetComponent<Camera>();
}

void WendolichBehaviour::Start() {
    float aspect = float(Screen::width) / float(Screen::height);
    m_camera->orthographicSize = camSize = aspect < 0.46f ? 12 : aspect < 0.48f ? 11 : 10;
    levelEnter_ = GetComponentInParent<WendolichLevelEnter>();
    LoadSling(isSingleScreen());
    trailObj = Instantiate(trailObj, toolTransform);
    dragFinger = Instantiate(dragFinger, toolTransform);
    trailObj->object->SetActive(false);
    dragFinger->object->SetActive(false);
    ClearTips();
    MainPanel::Instance->Init();
    MainPanel::Instance->RefreshHealthImg(bulletCount, int(bulletType));
    camDragger = m_camera->GetComponent<CamDragger>();
    if (GetLevelNum() <= LastDragGuideLevel)
        dragFinger->ShowGuidAnimation(startPos->position(), startPos->position() + Vector3(-1.2f, -0.25f, 0));
    StartRoutine(Opening());
}

Routine WendolichBehaviour::Opening() {
    co_await Seconds(beginWaitTime);
    MoveCamera(0, camLimitX > 0 ? Clamp(camLimitX * 0.25f, 0.5f, 1.5f) : 0).OnComplete({this, &WendolichBehaviour::EndOpening});
}

void WendolichBehaviour::EndOpening() {
    if (!isSingleScreen()) currentBird->CanMove = true;  // else it could move all along, and may be in the air by now
    camDragger->isActive = true;
    MainPanel::Instance->SetCamStartLepEndUI();
    if (GetLevelNum() != SliderGuideLevel) return;
    Vector2 handle = MainPanel::Instance->slider->handleRect->position();
    dragFinger->ShowGuidAnimation(handle, handle + Vector2(5, 0));
}

void WendolichBehaviour::Update() {
    if (isShowGuildFinger) dragFinger->transform->position(PointerSeenBy(MainPanel::Instance->uiCam()));
}

Vector3 WendolichBehaviour::PointerSeenBy(Ref<Camera> camera) const {
    return camera->ScreenToWorldPoint({Input::pointerPosition(), -m_camera->transform->position().z});
}

// ---- turns and the result ------------------------------------------------------------------------------------------------------

void WendolichBehaviour::LoadSling(bool canMove) {
    currentBird = Instantiate(bird[int(bulletType)], bulletTransform);
    currentBird->transform->position(stick->connectPos->position() - Vector3::right * 0.35f);  // it is seen before its Start
    currentBird->CanMove = canMove;
}

void WendolichBehaviour::BirdFly() {
    lastBird = currentBird;
    if (As<Bomb>(lastBird)) camDragger->isActive = false;
    MainPanel::Instance->RefreshHealthImg(--bulletCount, int(bulletType));
    ClearTips();
}

void WendolichBehaviour::NextBird() {
    if (bulletCount <= 0) return;
    LoadSling(true);
    camDragger->isActive = true;
}

bool WendolichBehaviour::CheckFinish(bool isDogDie) {
    if (!dogs.empty()) StartRoutine(bulletCount ? ReturnCamera() : CheckLoss());
    else if (isDogDie) StartRoutine(Win());
    return dogs.empty() || !bulletCount;
}

bool WendolichBehaviour::CheckDogMove() const {
    return std::ranges::any_of(dogs, [](auto& dog) { return dog->rb->velocity().length() > Dog::RestSpeed; });
}

Routine WendolichBehaviour::Settle() {
    co_await Seconds(1);
    while (CheckDogMove() || lastBird) co_await Seconds(0.5f);
}

Routine WendolichBehaviour::Win() {
    WendolichEnter::Instance()->WinIsSure();
    co_await Seconds(1);
    GameFinish();
    levelEnter_->OnWin();
}

Routine WendolichBehaviour::CheckLoss() {
    co_await Settle();
    if (dogs.empty()) co_return;
    GameFinish();
    levelEnter_->OnFail();
}

Routine WendolichBehaviour::ReturnCamera() {
    co_await Settle();
    co_await NextFrame();
    if (isOpenTip) ShowTips();
    if (!camDragger->isClickDown) MoveCamera(0, 1.5f);
}

void WendolichBehaviour::GameFinish() {
    camDragger->isActive = false;
    MainPanel::Instance->slider->interactable(false);
    StopCamera();
}

// ---- guides --------------------------------------------------------------------------------------------------------------------

void WendolichBehaviour::BeginCamDrag() {
    cancelCamFollow();
    MainPanel::Instance->dragTip->object->SetActive(false);
    if (GetLevelNum() == SliderGuideLevel) HideGuideAnimation();
}

void WendolichBehaviour::SetLastTrail(Vector3 pos) {
    trailObj->object->SetActive(true);
    trailObj->transform->position(pos);
    trailObj->color = Color(1, 1, 1, 0.6f);
    trailObj->sprite = currentBird->sr->sprite;
}

void WendolichBehaviour::ShowGuildFinger() {
    isShowGuildFinger = true;
    dragFinger->ShowGuildFinger();
}
void WendolichBehaviour::HideGuildFinger() {
    isShowGuildFinger = false;
    HideBanLeftShoot();
    if (levelEnter_) dragFinger->HideGuildFinger();  // before Start it is still the template
}

void WendolichBehaviour::ShowBan(bool shown) {
    if (GetLevelNum() == 1) uiBanRight->SetActive(shown);
}

void WendolichBehaviour::ShowGuildClickAnimation() {
    if (std::exchange(isUsingClickTip, true)) return;
    auto panel = MainPanel::Instance;
    dragFinger->ShowGuildClickAnimation(
        Vector2(panel->uiCam()->ScreenToWorldPoint(m_camera->WorldToScreenPoint(lastBird->transform->position()))));
    panel->bombClickTip->object->SetActive(true);
}
void WendolichBehaviour::HideGuildClickAnimation() {
    isUsingClickTip = false;
    dragFinger->HideGuildClickAnimation();
    MainPanel::Instance->bombClickTip->object->SetActive(false);
}

void WendolichBehaviour::ShowTips() {
    int spent = MostBirds - bulletCount;
    if (isUsingTip || spent >= tipPos.count() || !currentBird) return;
    isUsingTip = true;
    auto tipShadow = stick->tipObj;
    tipShadow->transform->parent()->object->SetActive(true);
    tipShadow->sprite = currentBird->sr->sprite;
    tipShadow->transform->position(tipPos[spent]);
    stick->TipLine(tipPos[spent]);
    CancelCalls("ClearTips");  // of the tip before
    CallLater("ClearTips", 5);
}
void WendolichBehaviour::ClearTips() {
    isUsingTip = false;
    stick->tipObj->transform->parent()->object->SetActive(false);
}

// ---- the slider ----------------------------------------------------------------------------------------------------------------

void CamDragger::OnEnable() {
    if (MainPanel::Instance) MainPanel::Instance->OnSliderValueChange = {this, &CamDragger::MoveCam};
}
void CamDragger::OnDisable() {
    if (MainPanel::Instance) MainPanel::Instance->OnSliderValueChange = {};
}

void CamDragger::Update() {
    if (!Level()->isSingleScreen()) MainPanel::Instance->SetSliderValue(transform->position().x / Level()->camLimitX);
    if (Input::ButtonUp() && std::exchange(isClickDown, false) && isActive) StartRoutine(CamBack());
}

void CamDragger::MoveCam(float v) {
    isClickDown = true;
    Level()->StopCamera();
    Level()->BeginCamDrag();
    transform->position({Level()->camLimitX * v, 0, transform->position().z});
}

Routine CamDragger::CamBack() {
    do co_await Seconds(0.5f);
    while (Level()->CheckDogMove());
    co_await NextFrame();
    if (isClickDown) co_return;  // held again: the next release brings it back
    Level()->StopCamera();
    Level()->MoveCamera(0, 1);
}

}
