#include "minigames/games/app_shell_b/ronfeldo/CameraMgr.h"
#include "minigames/games/app_shell_b/ronfeldo/BattleMgr.h"

DESCRIBE(RonfeldoEnter::CameraMgr, tessaly::Manager) {}

namespace RonfeldoEnter {

void CameraMgr::Init() {
    cameraTR = shell.pool.Get("Env", "MainCamera", false)->transform;
    mainCamera = cameraTR->GetComponent<Camera>();
    ResetCamera();
    shell.RegisterMsg(SendType::RestartGame, this, &CameraMgr::OnRestartGame);
    shell.RegisterMsg(SendType::RestartShot, this, &CameraMgr::OnRestartShot);
    shell.RegisterMsg(SendType::ChanceOver, this, &CameraMgr::GoHome);
    shell.RegisterMsg(SendType::MoveBallToTarget, this, &CameraMgr::OnMoveBallToTarget);
    shell.RegisterMsg(SendType::MoveBallStopFollow, this, &CameraMgr::OnMoveBallStopFollow);
}

void CameraMgr::ResetCamera() {
    moveTW.Kill();
    viewTW.Kill();
    cameraTR->localPosition(startPos);
    cameraTR->localEulerAngles(startAngle);
    mainCamera->fieldOfView = defaultView;
}
void CameraMgr::OnRestartGame() {
    ballTR = nullptr;
    ResetCamera();
}

void CameraMgr::OnMoveBallToTarget(Ref<Transform> ball) {
    moveTW.Kill();  // a return that goes on would free the gun
    viewTW.Kill();
    soon = shell.Coroutine(FollowSoon(ball));
}
Routine CameraMgr::FollowSoon(Ref<Transform> ball) {
    co_await Seconds(0.2f);
    ballTR = ball;
}
void CameraMgr::Update() {
    if (ballTR) cameraTR->position(Vector3::Lerp(cameraTR->position(), ballTR->position() + Vector3(0, 0.5f, 0), lerp));
}

void CameraMgr::MoveTo(Vector3 position, float view) {
    moveTW.Kill();
    viewTW.Kill();
    moveTW = Tweens::MoveTo(cameraTR, position, 1).SetUnscaled();
    viewTW = Tweens::FieldOfViewTo(mainCamera, view, 1).SetUnscaled();
}
void CameraMgr::OnMoveBallStopFollow() {
    constexpr float Back = 200, limitZ = -375.9f;
    shell.StopCoroutineEx(soon);  // a short flight is over before that
    ballTR = nullptr;
    const Vector3 p = cameraTR->position();
    MoveTo({startPos.x, std::max(p.y, startPos.y), std::max(p.z - Back, limitZ)}, addView);  // over the gun, not into it
}
void CameraMgr::GoHome() {
    MoveTo(startPos, defaultView);
    cameraTR->localEulerAngles(startAngle);
}
void CameraMgr::OnRestartShot(bool followed) {
    if (!followed) {
        moveTW.Kill();
        viewTW.Kill();
        return shell.SendMsg(SendType::ResetCtrl);
    }
    if (BattleMgr::Instance()->state != BattleState::Game) return;
    GoHome();
    moveTW.OnComplete({this, &CameraMgr::OnBack});
}
void CameraMgr::OnBack() { shell.SendMsg(SendType::ResetCtrl); }

}
