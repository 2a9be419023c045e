/*
 * Turns pointer movement into the runner's sideways offset and rotation, and keeps the weight that
 * food and gates change. PlayerManager's events set goals such as targetVec and targetRot, and
 * Update eases the follower and the model towards them while the game state is Gaming. Triggers go
 * to Take or Meet, and weight changes reach the tips, the body shape and the running clip. An
 * ending is reported once through CallGameEnd.
 */
#include "minigames/games/climb_roll_run/quobbel/PlayerController.h"
#include "engine/ui/input.h"

using namespace engine;

DESCRIBE(Quobbel::PlayerAnimator::AnimationType) {
    VALUES(Walk, Kualan, KualanFall, Run, Stop, Dance, RightTurn, Jump, JumpFall, Clamber, ClamberFall, SwingStart, Swing, SwingEnd,
           DanceFat, RunFat, SwingFail, CarefulWalk, CarefulFall, LogBridge)
}
DESCRIBE(Quobbel::PlayerAnimator, Component) {
    FIELDS(animator)
    STATE(normalType)
    METHODS(ActionEnd, ActionEndWithEnd, JumpStart, JumpOnFloor)
}
DESCRIBE(Quobbel::PlayerController, Component) {
    FIELDS(_playerAnimator, puppet, follower, cameraController, cameraTarget, HitNode, LimitPosX, LimitRotY, skinnedMeshRenderer,
           particleSystems)
    STATE(playerWeith, targetRot, isRunning, isBrige, isIce, isHorizontalBar, isEndGame)
}

namespace Quobbel {

void PlayerAnimator::PlayerAnimationOnce(AnimationType type, float time, float speed) {
    animator->speed = speed;
    // The enumerator's name is the name of the animator state, so renaming one without the other
    // breaks playback.
    const std::string state(EnumName(type));
    if (time != 0) animator->CrossFadeSeconds(state, time);
    else animator->Play(state);
}

void PlayerAnimator::ActionEnd() {
    // The normal state starts before the listeners run, so a clip that a listener starts replaces
    // it and not the reverse.
    PlayerAnimation(normalType);
    ActionEndWithEnd();
}

// The manager and the follower go with the runner, so it leaves only the entry's event.
void PlayerController::Awake() {
    auto manager = PlayerManager::instance;
    manager->OnInit.Add({this, &PlayerController::Init});
    manager->OnPlayerMoveStart.Add({this, &PlayerController::OnPlayerMoveStart});
    manager->OnPlayerMove.Add({this, &PlayerController::OnPlayerMove});
    manager->OnPlayerMoveEnd.Add({this, &PlayerController::OnPlayerMoveEnd});
    Input::multiTouch(false);
}

// Waits for the manager's OnInit, because the spline is not known before that.
void PlayerController::Init() {
    follower->spline = PlayerManager::instance->spline;
    follower->onEndReached.Add({this, &PlayerController::OnEndReached});
    QuobbelEnter::Instance()->action.Add({this, &PlayerController::ExitGame});
}

void PlayerController::OnDestroy() {
    failTween.Kill();
    QuobbelEnter::Instance()->action.Remove({this, &PlayerController::ExitGame});
}

void PlayerController::ExitGame() {
    Halt();
    _playerAnimator->animator->enabled(false);
    // Marks the game as reported, so a CallGameEnd that comes after the exit has no effect.
    isEndGame = true;
    failTween.Kill();
}

void PlayerController::CallGameEnd(bool won) {
    if (std::exchange(isEndGame, true)) return;
    if (won) QuobbelEnter::Instance()->Win();
    else QuobbelEnter::Instance()->Fail();
}

// ---- steering ------------------------------------------------------------------------------------------------------------------

void PlayerController::OnPlayerMoveStart(Vector2 pointer) {
    // Starting from the pressed point makes the first difference zero, so a new touch does not
    // jerk the runner.
    LastMousePostion = pointer;
    isMove = true;
    if (run() == GameState::Start) OnStart();
}

void PlayerController::OnStart() {
    run() = GameState::Gaming;
    Play(Walk);
    follower->enabled(true);
    Speed(WalkSpeed);
    UIManager::instance->HideGuildImage();
    Play(Sound::Click);
    auto camera = cameraController;
    Tweens::Value([=] { return camera->offset; }, [=](Vector3 v) { camera->offset = v; }, Vector3(0, 1, 6), 0.5f, camera)
        .SetEase(Ease::Linear);
}

void PlayerController::OnPlayerMove(Vector2 pointer) {
    constexpr float Still = 0.05f, LeanByPixel = 0.02f;
    // The stored point trails the finger, so a swipe works on for some frames. At 0.02 seconds a
    // frame 15 * 0.02 = 0.3 of the gap closes, and 100 pixels become 70, then 49.
    const float dx = pointer.x - LastMousePostion.x;
    // Counts from the present offset, not from the old goal: 100 pixels ask for 0.2 more, within
    // LimitPosX.
    if (canMove) targetVec = {Clamp(follower->motion.offset.x + dx * ratioPos, LimitPosX.x, LimitPosX.y), 0};
    if (!isBrige) {
        const bool still = std::abs(dx) < Still;
        targetRot = still || !isRotate ? Neutral() : Vector3(0, Clamp(follower->motion.rotationOffset.y + dx, LimitRotY.x, LimitRotY.y), 0);
        if (still) _playerAnimator->SetAnimatorSpeed(1);
        else if (isRotate && !isIce) _playerAnimator->SetAnimatorSpeed(1.5f);
    } else if (isBrigecan) targetRot = {0, 0, targetRot.z - LeanByPixel * dx};
    // Not beyond the finger: in long frames the trailing point would swing ever wider.
    LastMousePostion = Vector2::Lerp(LastMousePostion, pointer, speedPos * Time::frameTime());
}

void PlayerController::OnPlayerMoveEnd(Vector2) {
    isMove = false;
    // On the log the lean outlasts the release, so lifting the finger does not restore balance.
    if (!isBrige) targetRot = Neutral();
    _playerAnimator->SetAnimatorSpeed(1);
}

void PlayerController::rotateForward() {
    if (isBrige) return;
    targetRot = Neutral();
    // Sets the model straight at once, where Update would need several frames.
    _playerAnimator->transform->localEulerAngles(targetRot);
}

void PlayerController::Update() {
    if (run() != GameState::Gaming) return;
    auto path = follower->spline;
    // The length runs to the last but one point of the spline, so the bar is full there and not at
    // the very end.
    UIManager::instance->SetProgressPos(follower->distance() / path->Length(0, path->PointPercent(path->points().count() - 2)));
    // Off the log, releasing the finger stops the sideways movement where it is, even short of
    // targetVec.
    if (isMove || isBrige) follower->motion.offset = Vector2::Lerp(follower->motion.offset, targetVec, speedPos * Time::frameTime());
    // On the log the whole runner tilts, elsewhere only the model turns.
    auto turned = isBrige ? transform : _playerAnimator->transform;
    if (isBrige) Balance();
    // Asked again because Balance may have changed the state, and an ended run must not be turned
    // by steering.
    if (run() == GameState::Gaming)
        turned->localRotation(Quaternion::Lerp(turned->localRotation(), Quaternion::Euler(targetRot), speedRot * Time::frameTime()));
}

// ---- weight --------------------------------------------------------------------------------------------------------------------

void PlayerController::OnTriggerEnter(Ref<Collider> other) {
    // Nothing may replace the clip that an ending waits for. Between two gates both are touched in one step.
    if (run() == GameState::End || !other->enabled()) return;
    // Weight comes first, so an obstacle on the same collider meets the runner with the new
    // weight.
    if (auto item = other->GetComponent<ItemController>()) Take(item);
    if (auto obstacle = other->GetComponent<ObstacleController>()) Meet(obstacle);
}

void PlayerController::Take(Ref<ItemController> item) {
    // Indexed by ItemType, so the order must match that enum.
    constexpr Sound sounds[] = {Sound::Hamburger, Sound::Cucumber, Sound::RedDoor, Sound::GreenDoor};
    AddWeith(item->weith);
    Play(sounds[int(item->itemType)]);
    Vibrate(Haptic::Selection);
    if (!item->IsFood()) return item->EnteringTheDoor();
    item->DestroyItem();
    particleSystems[item->itemType == ItemController::ItemType::Hamburger]->Play();
}

void PlayerController::AddWeith(float delta) {
    playerWeith += delta;
    // Listeners hear the sum before clamping: 95 + 10 is announced as 105 and stored as 100. The
    // tips' limits of 20 and 80 lie inside the range, so their answer is the same.
    OnWeithChange(playerWeith);
    playerWeith = Clamp(playerWeith, 0.f, Heaviest);
    // The old tween writes the same blend shape and would fight the new one.
    tweener1.Kill();
    auto body = skinnedMeshRenderer;
    tweener1 = Tweens::Value([=] { return body->GetBlendShapeWeight(0); }, [=](float v) { body->SetBlendShapeWeight(0, v); }, playerWeith,
                             0.2f, body);
    if (isRunning) PlayRun();
    if (isHorizontalBar && playerWeith >= Heavy) {
        // Cleared before slipping, so more weight gained during the fall cannot start it again.
        isHorizontalBar = false;
        Speed(1);
        SlipOffBar();
    }
}

}
