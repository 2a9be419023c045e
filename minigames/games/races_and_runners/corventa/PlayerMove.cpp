#include "engine/ui/input.h"
#include "minigames/games/races_and_runners/corventa/Player.h"
#include "minigames/games/races_and_runners/corventa/RaceCamera.h"

using namespace engine;

DESCRIBE(Corventa::PlayerMove, Component) {
    FIELDS(turnSpeed, turnTime, cameraTurnZoom, cameraTurnZoomTime)
    STATE(_character, isDrag, startMousePos, eulerAngles, forwardAngle, isUpSlope, isTurnAround, _isColliderWall, velocity)
    VIEWS(ForwardAngle, IsTurnAround, IsColliderWall)
    METHODS(OnUpdate, OnFixedUpdate, OnLateUpdate, OnMouseIn, InitStartMousePos, OnMouseMove, OnTurnForward, IsGrounded, OnTurnAround,
            OnTriggerSlope, OnEndSlopeTween)
}

namespace Corventa {

constexpr float NarrowScreensDistance = 230;  // of a full steer, in pixels
constexpr float TiltTime = 0.5f, TiltAngle = 15, LeastSlope = 10;

void PlayerMove::Awake() {
    _character = GetComponent<CharacterController>();
    eulerAngles = transform->eulerAngles();
}

// ---- the finger ----------------------------------------------------------------------------------------------------------------

void PlayerMove::InitStartMousePos() { startMousePos = Input::pointerPosition(); }
void PlayerMove::OnMouseIn(bool canDrag) {
    isDrag = canDrag;
    InitStartMousePos();
}

void PlayerMove::OnUpdate(Ref<Player> runner) {
    if (!runner->IsReal()) return;
    if (Input::HearPress()) {
        OnMouseIn(true);
        LogInfo(Format("startMousePos{} {}", startMousePos.x, startMousePos.y));
    }
    if (Input::ButtonUp()) {
        isDrag = false;
        if (!isTurnAround) OnTurnForward(runner, false);
    }
}

void PlayerMove::OnMouseMove(Ref<Player> runner) {
    turnForwardTweener.Complete();
    float dx = Input::pointerPosition().x - startMousePos.x;
    if (auto wall = runner->WallTran(); _isColliderWall && wall) {
        auto is = [side = Lower(wall->name())](const char* which) { return side.find(which) != side.npos; };
        if ((dx < 0 && is("left wall")) || (dx > 0 && is("right wall"))) return;
        _isColliderWall = false;
    }
    float full = runner->MAXMouseDistance();
    if (full == 0) full = NarrowScreensDistance;
    slopTween.Complete();
    eulerAngles.y = forwardAngle.y + Clamp(dx / full, -1.f, 1.f) * runner->MAXRotate();
    transform->eulerAngles(eulerAngles);
}

void PlayerMove::OnTurnForward(Ref<Player> runner, bool isImmediately) {
    if (!runner->CanMove()) return;
    turnForwardTweener.Kill();
    slopTween.Complete();  // it would put the old direction back
    eulerAngles.y = forwardAngle.y;
    if (isImmediately) return transform->eulerAngles(eulerAngles);
    float turned = std::fabs(DeltaAngle(transform->eulerAngles().y, forwardAngle.y));
    turnForwardTweener = Tweens::RotateTo(transform, eulerAngles, runner->RotateBackTime() * turned / runner->MAXRotate());
}

// ---- one step ------------------------------------------------------------------------------------------------------------------

void PlayerMove::OnFixedUpdate(Ref<Player> runner) {
    const float step = Time::fixedStep();
    if (isTurnAround) return _character->Move(transform->forward() * turnSpeed * step);
    if (isDrag) OnMouseMove(runner);
    const Vector3 ahead = transform->forward() * runner->MoveSpeed() * step;
    velocity = {ahead.x, velocity.y, ahead.z};
    if (runner->IsUpWater() || runner->IsUpSnow()) {
        if (IsGrounded()) velocity.y = 0;
        else velocity += Physics::gravity() * step;
    } else if (_character->isGrounded()) velocity.y = -0.1f;
    else velocity += Physics::gravity() * step / 40;
    _character->Move(velocity);
}
void PlayerMove::OnLateUpdate() { FollowCamera::Instance->OnLateUpdate(); }

bool PlayerMove::IsGrounded() const {
    auto hit = Physics::Raycast(transform->position(), Vector3::down, 3, LayerDefine::LAYERMASK_TERRAIN);
    auto runner = GetComponent<Player>();
    if (hit && hit.collider->object->tag == TagsDefine::TagWater && runner->IsReal()) runner->OnWaterEffect();
    return bool(hit);
}

// ---- slopes and walls ----------------------------------------------------------------------------------------------------------

void PlayerMove::OnControllerHit(const ControllerHit& hit) {
    auto ground = hit.collider->object;
    if (ground->layer != LayerDefine::LAYER_TERRAIN) return;
    if (ground->tag == TagsDefine::TagSlope) return OnSlope(Vector3::Angle(hit.normal, transform->forward()) - 90);
    if (eulerAngles.x != 0) Tilt(0);
    if (ground->tag != TagsDefine::TagWall) return;
    OnTurnForward(GetComponent<Player>(), false);
    InitStartMousePos();
}

void PlayerMove::OnSlope(float steepness) {
    if (eulerAngles.x != 0 || std::fabs(steepness) <= LeastSlope) return;
    if (steepness < 0) {
        LogInfo("下坡中...");
        return Tilt(forwardAngle.x + TiltAngle);
    }
    LogInfo("上坡中...");
    isUpSlope = true;
    Tilt(forwardAngle.x - TiltAngle);
    if (GetComponent<Player>()->IsInNos()) slopTween.Complete();
}
void PlayerMove::Tilt(float angle) {
    eulerAngles.x = angle;
    slopTween.Complete();
    slopTween = Tweens::RotateTo(transform, eulerAngles, TiltTime);
}
void PlayerMove::OnTriggerSlope() {
    if (std::exchange(isUpSlope, false)) Tilt(0);
}
void PlayerMove::OnEndSlopeTween() {
    slopTween.Complete();
    if (std::exchange(isUpSlope, false)) eulerAngles.x = 0;
    transform->eulerAngles(eulerAngles);
}

// ---- corners -------------------------------------------------------------------------------------------------------------------

void PlayerMove::OnTurnAround(Ref<Player> runner, TurnAroundType type, Callback<void()> stop) {
    if (isTurnAround) return;
    _isColliderWall = false;
    OnTurnForward(runner, true);
    OnLateUpdate();
    forwardAngle.y += type == TurnAroundType::Left ? -90 : 90;
    eulerAngles.y = forwardAngle.y;
    isTurnAround = true;
    isDrag = false;
    InitStartMousePos();  // who holds on through the corner steers on behind it
    if (runner->IsReal()) {
        FollowCamera::Instance->SetParent(transform, false);
        FollowCamera::Instance->OnStartTurn(cameraTurnZoom, cameraTurnZoomTime);
    }
    Tweens::RotateTo(transform, forwardAngle, turnTime).OnComplete([self = Ref(this), runner, stop] {
        self->_isColliderWall = false;
        self->isTurnAround = false;
        stop.Try();
        if (!runner->IsReal()) return;
        self->isDrag = Input::ButtonHeld();
        FollowCamera::Instance->SetParent(GameManager::Instance->transform, true);
        FollowCamera::Instance->OnEndTurn(self->cameraTurnZoom, self->cameraTurnZoomTime);
    });
}

}
