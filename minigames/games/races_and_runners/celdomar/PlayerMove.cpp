#include "minigames/games/races_and_runners/celdomar/PlayerMove.h"
#include "engine/ui/input.h"
#include "minigames/games/races_and_runners/celdomar/Player.h"
#include "minigames/games/races_and_runners/celdomar/Views.h"

using namespace engine;

DESCRIBE(Celdomar::TurnAroundType) { VALUES(Left, Right) }
DESCRIBE(Celdomar::PlayerMove, Component) {
    FIELDS(JumpForce, JumpSpeed_X)
    STATE(isDrag, startMousePos, lastMousePos, eulerAngles, forwardAngle, isTurnAround, TurnAround_Wandao, endForward, mTurnType, velocity,
          mRig, mModel)
    ALIAS(IsTurnAround, isTurnAround)
    METHODS(ReSet, OnUpdate, OnFixedUpdate, OnLateUpdate, OnTurnAround, OnTurnForward, Jump, TiziFly, dead, IsGrounded)
}

namespace Celdomar {

void PlayerMove::ReSet() {
    mModel = transform->Find("model");
    mRig = GetComponent<RigidBody>();
    isDrag = isTurnAround = false;
    eulerAngles = transform->eulerAngles();
    forwardAngle = velocity = {};
    turnForwardTweener.Complete();
    mModel->eulerAngles({});
}

// ---- the finger ----------------------------------------------------------------------------------------------------------------

void PlayerMove::OnUpdate(Ref<Player> player) {
    if (player->isDead) return;
    if (Input::ButtonDown()) {
        isDrag = true;
        startMousePos = lastMousePos = Input::pointerPosition();
    }
    if (Input::ButtonUp()) {
        isDrag = false;
        OnTurnForward(player);
    }
}

// Straight ahead again: along the track, or in a curve along her own way.
void PlayerMove::OnTurnForward(Ref<Player> player) {
    turnForwardTweener.Complete();
    const float yaw = isTurnAround ? mModel->localEulerAngles().y : mModel->eulerAngles().y;
    const float seconds = (yaw > 180 ? 360 - yaw : yaw) / player->MAXRotate() * player->RotateBackTime();
    eulerAngles.y = isTurnAround ? 0 : forwardAngle.y;
    turnForwardTweener =
        isTurnAround ? Tweens::LocalRotateTo(mModel, eulerAngles, seconds) : Tweens::RotateTo(mModel, eulerAngles, seconds);
}

float PlayerMove::Yaw(const Player& player) const {
    const float most = player.MAXMouseDistance();
    return Clamp(Input::pointerPosition().x - startMousePos.x, -most, most) / most * player.MAXRotate();
}

void PlayerMove::playMoveX() {
    constexpr float UnitsAPixel = 3 / 500.f, NearestShare = 0.7f;
    const Vector2 finger = Input::pointerPosition();
    const Vector3 from = transform->position();
    Vector3 to = from + transform->right() * ((finger.x - lastMousePos.x) * UnitsAPixel);
    float nearest = 10000;
    Vector3 stop;
    for (auto& block : Physics::OverlapCapsule(from, to, 0.1f, 1 << LayerDefine::LAYER_COLLECTABLE)) {
        const Vector3 point = block->ClosestPointOnBounds(from);
        const float distance = Vector3::Distance(point, from);
        if (distance >= nearest || Vector3::Dot(point - from, to - from) < 0) continue;  // what lies behind her holds nobody back
        nearest = distance;
        stop = point;
    }
    if (nearest < 10000) to = {Lerp(from.x, stop.x, NearestShare), from.y, Lerp(from.z, stop.z, NearestShare)};
    mRig->MovePosition(to);
    lastMousePos = finger;
}

// ---- each physics step -----------------------------------------------------------------------------------------------------------

void PlayerMove::OnFixedUpdate(Ref<Player> player) {
    if (player->isDead) return dead();
    if (player->IsHeld()) {
        lastMousePos = Input::pointerPosition();  // what the finger does meanwhile moves her nowhere
        return mRig->velocity({});
    }
    if (!isTurnAround) RunStraight(*player);
    else if (Vector3::Distance(transform->forward(), endForward) > 0.05f) RunCurve(*player);
    else {
        isTurnAround = false;
        transform->forward(endForward);
        return;
    }
    mRig->velocity(velocity);
}

void PlayerMove::RunCurve(const Player& player) {
    const float speed = player.MoveSpeedZ() * Time::fixedStep();
    Vector3 out = transform->position() - TurnAround_Wandao->position();
    out.y = 0;
    transform->forward(mTurnType == TurnAroundType::Left ? Vector3::Cross(out, Vector3::up) : Vector3::Cross(Vector3::up, out));
    velocity = transform->forward() * speed;
    if (!isDrag) return;
    turnForwardTweener.Complete();
    eulerAngles.y = Yaw(player);
    mModel->localEulerAngles(eulerAngles);
    const Vector3 ahead = mModel->forward() * speed;
    velocity = {ahead.x, mRig->velocity().y, ahead.z};
    playMoveX();
}

void PlayerMove::RunStraight(Player& player) {
    const float step = Time::fixedStep();
    if (isDrag) {
        turnForwardTweener.Complete();
        eulerAngles.y = forwardAngle.y + Yaw(player);
        mModel->eulerAngles(eulerAngles);
        playMoveX();
    }
    const Vector3 track = transform->forward(), ahead = mModel->forward();
    const float fall = mRig->velocity().y, speed = player.MoveSpeedZ() * step;
    const bool alongZ = std::abs(track.z) > std::abs(track.x);
    velocity = {alongZ ? 0 : ahead.x * speed, fall, alongZ ? ahead.z * speed : 0};
    if (player.isTizi) {
        velocity.y = 1;
    } else if (player.isSpring) {
        velocity = {ahead.x * JumpSpeed_X * step, fall, ahead.z * JumpSpeed_X * step};
        if (fall < 0 && IsGrounded()) player.OnSpring_Over();
    } else if (player.isTiziFly) {
        velocity = Vector3(ahead.x * JumpSpeed_X * step, fall, ahead.z * JumpSpeed_X * step) + Physics::gravity() * step;
        if (velocity.y < 0 && IsGrounded()) player.OnTiziFlyOver();
    }
}

void PlayerMove::OnLateUpdate() {
    if (FollowCamera::Instance) FollowCamera::Instance->OnLateUpdate();
}

bool PlayerMove::IsGrounded() const {
    auto ground = Physics::Raycast(transform->position(), Vector3::down, 0.2f, 1 << LayerDefine::LAYER_Default);
    if (!ground) return false;
    LogInfo(ground.collider->name());
    return ground.collider->name().find("Variant") != std::string::npos;
}

// ---- what props do ---------------------------------------------------------------------------------------------------------------

void PlayerMove::OnTurnAround(TurnAroundType turnType, Ref<Transform> pivot) {
    if (isTurnAround) return;
    const float angle = turnType == TurnAroundType::Left ? -90 : 90;
    isTurnAround = true;
    turnForwardTweener.Complete();  // it would turn her back to the old heading
    eulerAngles.y = forwardAngle.y += angle;
    endForward = Quaternion::Euler(0, angle, 0) * transform->forward();
    LogInfo("endForward===" + Value(endForward).text());
    TurnAround_Wandao = pivot;
    mTurnType = turnType;
}
void PlayerMove::Jump(Ref<Player> player) {
    if (player->isSpring) return;
    player->isSpring = true;
    mRig->AddForce({0, JumpForce, 0}, ForceMode::Impulse);
}
void PlayerMove::TiziFly(Ref<Player> player) {
    player->isTiziFly = true;
    mRig->AddForce({0, 1, 0}, ForceMode::Impulse);
}
void PlayerMove::dead() {
    mRig->velocity({});
    mRig->isKinematic(true);
}

}
