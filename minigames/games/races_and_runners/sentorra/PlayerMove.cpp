#include "minigames/games/races_and_runners/sentorra/PlayerMove.h"
#include "engine/ui/input.h"
#include "engine/ui/pointer.h"
#include "minigames/games/races_and_runners/sentorra/PlayerCollider.h"
#include "minigames/games/races_and_runners/sentorra/PlayerInteraction.h"
#include "minigames/games/races_and_runners/sentorra/SentorraGameManager.h"

using namespace engine;

DESCRIBE(SentorraMiniGame::PlayerMove, Component) {
    FIELDS(speed, mouseSpeed, springTime, noJumpTime, noJumpSpeed, animationCurve, circleSpeed, moveSpeed, circleStartMoveTime)
    STATE(orinSpeed, curve, PlayerAnim, playerInteraction, playerCollider, mousePos, mouseDistance, preHeadLocPos, isStart, isfinish,
          isJump, isDesitionAddSpeed, circleStartMoveTimer, circleMove_Index, isMax, isStartMove)
    METHODS(SetAnimator, PlayAnim, StartSpringJump, NoJump, DesitionAddSpeed, ResetPlayerMove, ResetPlayerMoveSpeed, GetPlayerOrinSpeed,
            GetAnimator, GetCurve, SetCurve, SetQ, StartMove, StopMoveIE, StartResumeAtRopeway)
}
DESCRIBE(SentorraMiniGame::PlayerAnimationName, Component) { FIELDS(walkAnim, idolAnim, flyAniml) }

namespace SentorraMiniGame {

void PlayerMove::Awake() {
    curve = animationCurve;
    orinSpeed = speed;
    PlayerAnim = GetComponentInChildren<Animator>();
    playerInteraction = GetComponent<PlayerInteraction>();
    playerCollider = GetComponent<PlayerCollider>();
    Input::multiTouch(false);
}

// ---- running and steering ------------------------------------------------------------------------------------------------------

void PlayerMove::Press() {
    mousePos = Input::pointerPosition();
    if (isStart || IsPointerOverUI() || Game()->playerState() != PlayerState::Idle) return;
    isStart = true;
    SetAnimator("isWalk", true);
    Game()->playerState(PlayerState::Walk);
    Game()->SetTipUIActive(false);
}

void PlayerMove::Steer(float least) {
    mouseDistance = Input::pointerPosition().x - mousePos.x;
    if (!Input::ButtonHeld() || UIHasPress() || mouseDistance == 0 || std::fabs(mouseDistance) < least) return;
    mousePos.x = Input::pointerPosition().x;
    preHeadLocPos = transform->localPosition().x;
    transform->Translate({mouseDistance * mouseSpeed * Time::frameTime(), 0, 0});
    constexpr float Edge = 11.5f;
    const Vector3 at = transform->position();
    transform->position({Clamp(at.x, -Edge, Edge), at.y, at.z});
}

void PlayerMove::Update() {
    if (Input::ButtonDown()) Press();
    auto game = Game();
    if (game->playerState() == PlayerState::Walk) {
        if (!game->isArriveLast) Steer(0);
        if (isStart && !isfinish) transform->Translate({0, 0, speed * Time::frameTime()});
    } else if (game->playerState() == PlayerState::Jump) Steer(3);
    game->UpdateScrollbar();
}

void PlayerMove::FixedUpdate() {
    if (Game()->playerState() != PlayerState::Walk || playerInteraction->isRopeway) return;
    const float distance = transform->localPosition().x - preHeadLocPos;
    SetQ(distance);
    if (std::fabs(distance) >= 0.01f || (circleStartMoveTimer += Time::fixedStep()) <= circleStartMoveTime) return;
    circleStartMoveTimer = 0;
    StartMove();
}

void PlayerMove::PlayAnim(const std::string&) {
    for (auto name : {"isWalk", "isJump", "isFlying", "isDrowing"}) SetAnimator(name, false);
}

// ---- speed ---------------------------------------------------------------------------------------------------------------------

void PlayerMove::DesitionAddSpeed() {
    if (!std::exchange(isDesitionAddSpeed, true)) speed *= 1.5f;
}
void PlayerMove::ResetPlayerMoveSpeed() {
    if (Game()->playerState() != PlayerState::Pause) speed = orinSpeed;
}
void PlayerMove::ResetPlayerMove() {
    StopAllRoutines();
    landing_.Kill();
    isStart = isJump = isStartMove = isMax = isDesitionAddSpeed = false;
    preHeadLocPos = transform->localPosition().x;
    ResetPlayerMoveSpeed();
}

// ---- jumping and falling -------------------------------------------------------------------------------------------------------

void PlayerMove::StartSpringJump(float width, float vh) {
    if (!Running(jumpCoroutine)) speedBeforeJump_ = speed;  // a jump out of a jump has none of its own
    StopRoutine(jumpCoroutine);
    landing_.Kill();
    jumpCoroutine = StartRoutine(SpringJump(width, vh));
}

Routine PlayerMove::SpringJump(float width, float vh) {
    auto game = Game();
    isJump = true;
    StopMoveIE();
    playerInteraction->ResetCirclePos();
    transform->Translate({0, 2.5f, 0});
    game->playerState(PlayerState::Jump);
    SetAnimator("isJump", true);
    PlayAudio(BGMNameEnum::SpringJump);

    const float start = (width + speedBeforeJump_) / springTime, slower = (start - speedBeforeJump_) / springTime;
    const float fall = vh / springTime, rise = vh * std::sin(30 * DegToRad);
    speed = 0;
    for (float t = 0; t < springTime && isJump;) {
        const float step = Time::fixedStep();
        transform->Translate({0, step * (rise - fall * t), step * (start - slower * t)});
        t += step;
        if (t > springTime - 0.3f) isJump = false;
        co_await NextStep();
    }

    isJump = false;
    SetAnimator("isJump", false);
    if (game->playerState() == PlayerState::Jump) game->playerState(PlayerState::Walk);  // else the run has ended in the air
    if (game->playerState() != PlayerState::Pause) speed = playerInteraction->isAddSpeed ? speedBeforeJump_ : orinSpeed;
    landing_ = Tweens::LocalMoveY(transform, playerCollider->currentPrePosY, 0.2f);
    co_await Seconds(0.2f);
    playerInteraction->ResetCirclePos();
}

void PlayerMove::NoJump() {
    auto game = Game();
    game->playerState(PlayerState::Idle);
    game->GameOver();
    if (dying() || !game->isGameOver) return;  // the host has closed the level or begun anew
    game->StopFollow();
    SetAnimator("isDrowing", true);
    StartRoutine(Fall());
}
Routine PlayerMove::Fall() {
    for (float left = noJumpTime; left > 0; left -= Time::frameTime()) {
        transform->Translate(Vector3(0, -noJumpSpeed, speed) * Time::frameTime());
        co_await NextFrame();
    }
    isJump = false;
}

}
