#include "engine/ui/input.h"
#include "engine/ui/pointer.h"
#include "minigames/games/races_and_runners/zelvorin/base/Stores.h"
#include "minigames/games/races_and_runners/zelvorin/player/PlayerController.h"

namespace ZelvorinEnter {

// A spurt and the run after a revive go on to their end: half ended, the hero would look safe and not be it.
void PlayerController::AttackSelf() {
    if (bControllable && !IsSuperManOrSpurt() && (!isAttackBossMode || GuideMgr::Instance().IsFinishGuide(GuideStep::SoliderOver)))
        UpdateAttackQueue();
}
void PlayerController::InputMoveSelf() {
    if (bControllable && !IsSuperManOrSpurt()) BackOff();
}
void PlayerController::AddNewHorizInput(int iHorizInput) {
    if (isAttackBossMode && int(HorizInputQueue.size()) < ContinuousHorizInput) HorizInputQueue.push_back(iHorizInput);
}

void PlayerController::DealWithInput(InputMove direction) {
    switch (direction) {
    case InputMove::Up: return Jump(0, false);
    case InputMove::Down: return Downslide();
    case InputMove::Left: return AddNewHorizInput(-1);
    case InputMove::Right: return AddNewHorizInput(1);
    default: return;
    }
}

void PlayerController::UpdateInput() {
    VertInput = 0;
    if (bControllable) {
        if (Input::KeyDown(Key::Z)) InputMoveSelf();
        else if (Input::KeyDown(Key::C)) AttackSelf();
        if (Input::KeyDown(Key::A)) AddNewHorizInput(-1);
        else if (Input::KeyDown(Key::D)) AddNewHorizInput(1);
        else if (Input::KeyDown(Key::W)) VertInput = 1;
        else if (Input::KeyDown(Key::S)) VertInput = -1;
        else if (Input::KeyDown(Key::L)) Jump(30, false);
        UpdateGesture();
        if (VertInput == 1) AttackSelf();
        if (VertInput == -1) InputMoveSelf();
    }
    UpdateSteer_New();
}

// A gesture acts once, when it is long enough; one that never gets so long is a tap.
void PlayerController::UpdateGesture() {
    const Vector2 at(Input::pointerPosition().x, Input::pointerPosition().y);
    if (Input::ButtonDown()) {
        if (IsPointerOverUI()) return;  // a button has it
        fTouchBeganPos = at;
        handledFingerMoveInput = false;
    }
    if (handledFingerMoveInput) return;
    const InputMove way = WayOf(at - fTouchBeganPos, fFingerMoveHorizThreshold, fFingerMoveVertThreshold);
    const bool held = Input::ButtonHeld();
    if (held && way == InputMove::none) return;
    handledFingerMoveInput = true;
    if (!held && !Input::ButtonUp()) return;          // it was lifted while the hero didn't listen
    if (way == InputMove::none) return AttackSelf();  // a flick goes most of its way as it lifts
    if (way == InputMove::Up || way == InputMove::Down) VertInput = way == InputMove::Up ? 1 : -1;
    else if (GuideMgr::Instance().IsFinishGuide(way == InputMove::Left ? GuideStep::SoliderLeft : GuideStep::SoliderRight))
        AddNewHorizInput(way == InputMove::Left ? -1 : 1);
}

// The arena turns under the hero.
void PlayerController::UpdateSteer_New() {
    if (!isAttackBossMode) return;
    if (_turningMode == TurningMode::None && !HorizInputQueue.empty()) {
        Play(SoundType::SliderLiftOrRight);
        const int d = HorizInputQueue.front();
        HorizInputQueue.pop_front();
        if (std::abs(curSteerNumber + d) > steerClamp) return;
        curSteerNumber += d;
        _turningMode = d < 0 ? TurningMode::Left : TurningMode::Right;
        const bool climbs = _forwardMode == ForwardMode::Climbing,
                   flies = _updownMode == UpDownMode::JumpUp || _updownMode == UpDownMode::Dropping;
        const std::string clip = flies    ? d < 0 ? "Jump_TurnLeft" : "Jump_TurnRight"
                                 : climbs ? "Ladder"
                                 : d < 0  ? "ChangeRoad_Left"
                                          : "ChangeRoad_Rihgt";
        fixTurnTimer = LengthOf(clip);
        TurningTimer = 0;
        OnSteerRotateAction(roadRotateAngle * float(d), fixTurnTimer);
        CrossFadeAnimation(clip, true, true);
        Queue(climbs ? "Ladder" : "Stand", 0.2f);
    }
    if (_turningMode != TurningMode::None && (TurningTimer += Time::frameTime()) >= fixTurnTimer) _turningMode = TurningMode::None;
}

// Thrown back from the side of a block.
void PlayerController::HitBlockSide() {
    if (TargetPosIdx == PrevPosIdx && _turningMode == TurningMode::None) return;
    if (TargetPosIdx != PrevPosIdx) {
        _turningMode = TargetPosIdx < PrevPosIdx ? TurningMode::Right : TurningMode::Left;
        std::swap(TargetPosIdx, PrevPosIdx);
    }
    const std::string clip = _turningMode == TurningMode::Right ? "TurnRight" : "TurnLeft";
    TurningTimer = LengthOf(clip) / 2;
    CrossFadeAnimation(clip);
    Queue("Run", 0.1f);
}

void PlayerController::RevertStandForGuide() {
    StopAllRoutines();
    _forwardMode = ForwardMode::Idle;
    CrossFadeAnimation("Stand", false, true);
    isBackOff = false;
}

}
