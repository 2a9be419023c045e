#include "minigames/games/races_and_runners/zelvorin/ui/Guides.h"
#include "engine/draw/screen.h"
#include "engine/ui/input.h"

DESCRIBE(ZelvorinEnter::GuideDriver, engine::Component) {
    FIELDS(curGuideState, isReviseSortingOrder)
    METHODS(OnGuideConductAction)
}
DESCRIBE(ZelvorinEnter::ForceGuideTip, engine::Component) {
    FIELDS(guideList, fingerRect, bgGo, levelUpHintGo, newFinger, stopTime)
    STATE(curStep)
    METHODS(Hide, SlowDown, WakeUp, SetIsPlaying)
}
DESCRIBE(ZelvorinEnter::ForceGuideTrigger, engine::Component) {
    FIELDS(guideStep)
    STATE(isTrigger)
}
DESCRIBE(ZelvorinEnter::TrainGuideHint, engine::Component) { FIELDS(inputMove) }
DESCRIBE(ZelvorinEnter::TrainGuideDlg, engine::Component) {
    FIELDS(parentTrans, hintTextPraent, plotHintTextParent, slowDownCurve, textList)
    STATE(curNeedMoveDir)
    STATICS(Instance)
    METHODS(ShowTrainMoveGuide, HandleInputMove, HideSelf)
}
DESCRIBE(ZelvorinEnter::TrainMoveCollider, engine::Component) {
    FIELDS(direction)
    STATE(isTrigger)
}
DESCRIBE(ZelvorinEnter::TrainInput, engine::Component) {
    FIELDS(fFingerMoveHorizThreshold)
    METHODS(BeginStroke, EndStroke)
}
DESCRIBE(ZelvorinEnter::TrainMove, engine::Component) {
    FIELDS(anim, animationClip, maxDistance, minDistance, moveSpeed, attackTotalTime, monster)
}

namespace ZelvorinEnter {

InputMove WayOf(Vector2 stroke, float across, float up) {
    const float h = stroke.x, v = stroke.y;
    if (v < 0 && std::abs(h) < std::abs(v)) return v < -across ? InputMove::Down : InputMove::none;
    if (std::abs(h) * float(Screen::height) >= std::abs(v) * float(Screen::width))
        return h < -across ? InputMove::Left : h > across ? InputMove::Right : InputMove::none;
    return v > up ? InputMove::Up : InputMove::none;
}
static Vector2 Pointer() { return {Input::pointerPosition().x, Input::pointerPosition().y}; }

// ---- the forced guide ------------------------------------------------------------------------------------------------------------------

void GuideDriver::OnGuideConductAction(GuideStep step) {
    if (!isReviseSortingOrder) return;
    if (step == curGuideState) {
        auto canvas = object->NeedComponent<Canvas>();
        canvas->overrideSorting = true;
        canvas->sortingOrder = 10;
        object->NeedComponent<UiRaycaster>();
        return;
    }
    if (auto raycaster = GetComponent<UiRaycaster>()) Destroy(raycaster);
    if (auto canvas = GetComponent<Canvas>()) Destroy(canvas);
}

void ForceGuideTip::OnEnable() {
    isStopInput = true;
    if (auto tips = GetComponent<NewUITip>()) tips->onParamChange.Add({this, &ForceGuideTip::OnSetTipParam});
    GuideMgr::Instance().OnCloseGuideDlgAction.Add({this, &ForceGuideTip::Hide});
}
void ForceGuideTip::OnDisable() {
    if (auto tips = GetComponent<NewUITip>()) tips->onParamChange.Remove({this, &ForceGuideTip::OnSetTipParam});
    GuideMgr::Instance().OnCloseGuideDlgAction.Remove({this, &ForceGuideTip::Hide});
}

void ForceGuideTip::OnSetTipParam(Param params) {
    if (!params) return;
    curStep = GuideStep(params->GetInt());
    for (auto& driver : guideList) {
        driver->OnGuideConductAction(curStep);
        if (!driver->isReviseSortingOrder) driver->object->SetActive(driver->curGuideState == curStep);
    }
    Refresh();
    GuideMgr::Instance().AddGuideStep(int(curStep));
    StartRoutine(TakeInput());
}
Routine ForceGuideTip::TakeInput() {
    co_await RealSeconds(stopTime);
    isStopInput = false;
}

void ForceGuideTip::Refresh() {
    PlayerController::Instance->RevertStandForGuide();
    for (auto& part : {levelUpHintGo, newFinger})
        if (part) part->SetActive(false);
    if (fingerRect) fingerRect->object->SetActive(false);
    switch (curStep) {
    case GuideStep::NonMandatory:
        if (levelUpHintGo) levelUpHintGo->SetActive(true);
        [[fallthrough]];
    case GuideStep::SkinDlgGuide:
    case GuideStep::ResultDlgGuide:
        StopRoutine(fingerCorotinue);
        fingerCorotinue = StartRoutine(RevealFinger(curStep == GuideStep::ResultDlgGuide ? 3.4f : 0.5f));
        break;
    case GuideStep::Attack: SetIsPlaying(false); break;
    case GuideStep::MoveBack_01:
    case GuideStep::MoveBack_02:
    case GuideStep::SoliderLeft:
    case GuideStep::SoliderRight:
        SlowDown(0);
        SetIsPlaying(false);
        break;
    case GuideStep::SoliderPerfect:
    case GuideStep::SoliderOver: StartRoutine(HideSoon()); break;
    case GuideStep::Normal: break;
    }
}
Routine ForceGuideTip::HideSoon() {
    co_await RealSeconds(1.5);
    Hide();
}
Routine ForceGuideTip::RevealFinger(float seconds) {
    if (bgGo) bgGo->alpha(0.05f);
    co_await Seconds(seconds);
    if (bgGo) {
        bgGo->alpha(0.7f);
        bgGo->object->SetActive(true);
    }
    for (auto& driver : guideList)
        if (driver->curGuideState == curStep && fingerRect) fingerRect->position(driver->transform->position());
    if (fingerRect) fingerRect->object->SetActive(true);
}

void ForceGuideTip::Update() {
    if (!isStopInput) Gesture();
    if (curCountTime <= 0) return;
    curCountTime = std::max(curCountTime - Time::unscaledFrameTime(), 0.f);
    Time::timeScale(Clamp01(curCountTime / totalCountTime));
}

// Each step is ended by its own gesture.
void ForceGuideTip::Gesture() {
    if (Input::ButtonDown()) {
        if (handledFingerMoveInput) fTouchBeganPos = Pointer();
        handledFingerMoveInput = false;
    }
    if (handledFingerMoveInput) return;
    auto& hero = *PlayerController::Instance;
    const InputMove way = WayOf(Pointer() - fTouchBeganPos, 12, 16);
    if (!Input::ButtonHeld()) {
        handledFingerMoveInput = true;
        if (curStep != GuideStep::Attack) return;
        hero.AttackSelf();
        return Hide();
    }
    if (way == InputMove::none) return;
    handledFingerMoveInput = true;
    if (way == InputMove::Down && (curStep == GuideStep::MoveBack_01 || curStep == GuideStep::MoveBack_02)) hero.InputMoveSelf();
    else if (way == InputMove::Left && curStep == GuideStep::SoliderLeft) hero.AddNewHorizInput_Guide(-1);
    else if (way == InputMove::Right && curStep == GuideStep::SoliderRight) hero.AddNewHorizInput_Guide(1);
    else return;
    Hide();
}

void ForceGuideTip::Hide() {
    for (auto& driver : guideList)
        if (driver->object->active()) driver->OnGuideConductAction(GuideStep::Normal);
    object->SetActive(false);
    SetIsPlaying(true);
    GuideMgr::Instance().FinishCurGuide(int(curStep));
    WakeUp();
}
void ForceGuideTip::SlowDown(float slowDownTime) {
    curCountTime = totalCountTime = slowDownTime;
    if (slowDownTime <= 0) Time::timeScale(0);
}
void ForceGuideTip::WakeUp() {
    Time::timeScale(1);
    curCountTime = 0;
}

void ForceGuideTrigger::OnTriggerEnter(Ref<Collider> other) {
    if (isTrigger || !IsHero(other)) return;
    isTrigger = true;
    ShowGuide(guideStep);
}

// ---- the training ----------------------------------------------------------------------------------------------------------------------

void TrainGuideDlg::ShowTrainMoveGuide(InputMove dir) {
    curNeedMoveDir = dir;
    for (auto& hint : textList) hint->object->SetActive(hint->inputMove == dir);
    if (dir == InputMove::none) return;
    auto& scene = *SceneControl::Instance;
    const bool turns = dir <= InputMove::Right, tells = dir >= InputMove::Plot_FindMonster && dir <= InputMove::Plot_AfterRevive;
    if (parentTrans) {
        constexpr float Turns[] = {0, 180, 90, -90};
        parentTrans->object->SetActive(turns);
        if (turns) parentTrans->localEulerAngles({0, 0, Turns[int(dir) - 1]});
    }
    if (hintTextPraent) hintTextPraent->SetActive(!tells);
    if (plotHintTextParent) plotHintTextParent->SetActive(tells);
    const Callback<void()> hide(this, &TrainGuideDlg::HideSelf);
    if (turns) scene.SlowDown(0.5f, slowDownCurve, 0, {});
    else if (tells) scene.StopTimeScale(3, hide);
    else scene.SlowDown(1.2f, slowDownCurve, 0.1f, hide);
    if (dir == InputMove::Plot_AfterRevive || dir == InputMove::RunSelf) PlayerController::Instance->bControllable = true;
}

void TrainGuideDlg::HandleInputMove(InputMove direction) {
    if (direction != curNeedMoveDir) return;
    auto& scene = *SceneControl::Instance;
    HideSelf();
    if (direction <= InputMove::ShootShow) {
        scene.WakeUp();
        PlayerController::Instance->DealWithInput(direction);
    } else if (direction != InputMove::RunSelf) scene.ReplyTimeScale();
    if (direction == InputMove::Plot_RunSelf) scene.RunSelfStatue();
}

void TrainMoveCollider::OnTriggerEnter(Ref<Collider> other) {
    if (isTrigger || !IsHero(other)) return;
    isTrigger = true;
    UIMgr::Instance->ShowDlg(UIDlgId::GuideDlg);
    TrainGuideDlg::Instance->ShowTrainMoveGuide(direction);
}

void TrainInput::OnPointerDown(PointerEvent&) {
    const auto& guide = TrainGuideDlg::Instance;
    if (guide && guide->curNeedMoveDir >= InputMove::Plot_FindMonster && guide->curNeedMoveDir <= InputMove::Plot_AfterRevive)
        guide->HandleInputMove(guide->curNeedMoveDir);
}
void TrainInput::BeginStroke() { fTouchBeganPos = Pointer(); }
void TrainInput::EndStroke() {
    if (!SceneControl::Instance->isScaleTimeStop) return;
    const InputMove way = WayOf(Pointer() - fTouchBeganPos, fFingerMoveHorizThreshold, 0);
    TrainGuideDlg::Instance->HandleInputMove(way == InputMove::none ? InputMove::Up : way);
}

void TrainMove::Update() {
    if ((monster && monster->isDie) || !PlayerController::Instance) return;
    const float ahead = transform->position().z - PlayerController::Instance->transform->position().z;
    auto play = [&](const std::string& clip) {
        if (anim && !anim->IsPlaying(clip)) anim->CrossFade(clip, 0.2f);
    };
    if (isMove && ahead > minDistance) {
        transform->Translate({0, 0, -moveSpeed * Time::frameTime()}, true);
        if (animationClip) play(animationClip->name());
        isChangeStatue = true;
    } else if (isMove) {
        if (std::exchange(isChangeStatue, false)) play("Short_Idel");
        if ((curTimer += Time::frameTime()) >= attackTotalTime) {
            curTimer -= attackTotalTime;
            play("Short_Attack");
            if (anim) anim->CrossFadeQueued("Short_Idel", 0.2f);
        }
    }
    isMove = ahead <= maxDistance;
    if (!isMove) play("Short_Idel");
}

}
