/*
 * Turns sideways drags into a step value, runs the guide, and lets the camera trail its target.
 * Drag events reach InputCheck, which leaves each step in offset for Force() to hand out, until
 * Update finds that the finger rests. While the guide shows, UIMgr polls InputMgr for a press,
 * then hides the guide and starts the run through the level manager.
 */
#include "minigames/games/component_games/tromvikel/Screen.h"
#include "engine/draw/camera.h"
#include "engine/ui/canvas.h"
#include "engine/ui/graphic.h"
#include "engine/ui/input.h"
#include "engine/ui/pointer.h"
#include "framework/core/GameSchemeProxy.h"
#include "minigames/games/component_games/tromvikel/BallLevel.h"

DESCRIBE(DezoroRevo::Tromvikel::InputMgr, trelm::TrelmMonoSingleton) {
    FIELDS(_Canvas)
    STATE(beginPos, lastFramePos, offset, isTouching)
    VIEWS(Force)
    METHODS(InputCheck, Clear)
}
DESCRIBE(DezoroRevo::Tromvikel::UIMgr, trelm::TrelmMonoSingleton) {
    FIELDS(level, compele_tex, uiCanvas, guide, finger, startPos, endPos, time)
    STATE(isShowGuide, timer, TimeValue)
    METHODS(Init, ShowGuide, HideGuide, ShowWinTex, ChangePosition)
}
DESCRIBE(DezoroRevo::Tromvikel::UI::CameraMgr, trelm::TrelmMonoSingleton) {
    FIELDS(camMain, startCam, tran2D, lookupCurve, offset, winOffset, winOffsetComplete)
    STATE(target, isRunning, isWinning, dis_Player)
}

namespace DezoroRevo::Tromvikel {

void InputMgr::OnBeginDrag(PointerEvent& e) {
    isTouching = true;
    finger_ = e.pointerId;
    beginPos = lastFramePos = e.position;
}

void InputMgr::OnDrag(PointerEvent& e) {
    if (!isTouching) OnBeginDrag(e);  // a finger may lie here since before the run began
    if (e.pointerId == finger_) InputCheck(e.position);
}

void InputMgr::OnEndDrag(PointerEvent& e) {
    if (e.pointerId == finger_) Clear();
}

void InputMgr::InputCheck(Vector2 point) {
    // A move of 0.3 pixels or less leaves lastFramePos as it was, so slow drags add up: two moves
    // of 0.2 to the same side count as one step of 0.4.
    if (std::abs(point.x - lastFramePos.x) <= 0.3f) return;
    offset = point.x - lastFramePos.x;
    lastFramePos = point;
    still_ = 0;
}

void InputMgr::Update() {
    constexpr int Rests = 5;
    // InputCheck sets still_ back to 0 at a step, so offset outlives five of these calls and the
    // sixth clears it.
    if (++still_ > Rests) offset = 0;
}

void InputMgr::Clear() {
    offset = 0;
    isTouching = false;
    beginPos = {};
}

void InputMgr::Forget() {
    Clear();
    if (!Input::ButtonHeld()) pressed_ = false;  // a finger may rest here through a restart
    lastFramePos = {};
}

void UIMgr::Init() {
    uiCanvas->worldCamera(hub()->mainCam());
    level->text(Format("{} {}", Dravo::Common::GameSchemeProxy::Lang::Get(3014).value_or(""), hub()->levelIndex));
    level->object->SetActive(true);
}

void UIMgr::ShowWinTex() { level->object->SetActive(false); }

void UIMgr::SetGuide(bool on) {
    guide->SetActive(on);
    isShowGuide = on;
}

void UIMgr::Update() {
    if (!isShowGuide) return;
    timer += Time::frameTime();
    // With a time of 2, a timer of 3 is halfway back and gives 0.5. A time of 0 would divide by
    // zero, so the finger then stays at its start.
    TimeValue = time > 0 ? PingPong(timer, time) / time : 0;
    ChangePosition(finger, startPos->position(), endPos->position(), TimeValue);
    if (!GetMgr<InputMgr>()->isPressed()) return;
    HideGuide();
    GetMgr<TromvikelLevelMgr>()->StartRun();
}

void UI::CameraMgr::LateUpdate() {
    if (!target || !isRunning) return;
    const auto eye = camMain->transform;
    // Each frame covers a share of the way that is left, 3% at 0.02 seconds, so the camera slows
    // down as it gets near.
    eye->position(Vector3::Lerp(eye->position(), target->position() - dis_Player + offset, Time::frameTime() * 1.5f));
}

}
