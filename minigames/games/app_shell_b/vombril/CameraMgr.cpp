/*
 * Puts the camera over the arena at each restart and later sends it after the fighter in short
 * tweens. Update counts the delay, FixedUpdate starts the moves, and both rely on OnRestartGame to
 * reset them. The level must be set before Init, which already chooses the view by it.
 */
#include "minigames/games/app_shell_b/vombril/CameraMgr.h"
#include "minigames/games/app_shell_b/vombril/BattleMgr.h"
#include "minigames/games/app_shell_b/vombril/PlayerMgr.h"

DESCRIBE(VombrilEnter::CameraMgr, tessaly::Manager) {}
DESCRIBE(VombrilEnter::LookCamera, engine::Component) {}

namespace VombrilEnter {

constexpr Vector3 PosDefault{0, 22.37f, -24.48f};                       // from the fighter
constexpr Vector3 Pos16{0, 46.84f, -53.83f}, Pos17{0, 35.73f, -43.3f};  // over the arena: of level 16, and of all others
constexpr float MoveStartTime = 0.85f, MoveTime = 0.2f, LEAST_WAY = 2.5f;

void CameraMgr::Init() {
    camera = shell.entry->gameObj->transform->Find("Main Camera")->GetComponent<Camera>();
    OnRestartGame();
    shell.RegisterMsg(SendType::RestartGame, this, &CameraMgr::OnRestartGame);
}
void CameraMgr::OnRestartGame() {
    isMove = false;
    curTime = 0;
    moveTW.Kill();
    lastPos = LevelMgr::Instance()->Level() == 16 ? Pos16 : Pos17;
    camera->transform->position(lastPos);
}

void CameraMgr::Update() {
    if (!isMove && (curTime += Time::frameTime()) >= MoveStartTime) isMove = true;
}
void CameraMgr::FixedUpdate() {
    const auto& fighter = PlayerMgr::Instance()->view;
    if (BattleMgr::Instance()->state != BattleState::Game || !isMove || !fighter || !fighter->BodyTR) return;
    // The height is fixed, so the camera does not rise or sink with the fighter's body.
    const Vector3 body = fighter->BodyTR->position(), wanted{body.x + PosDefault.x, PosDefault.y, body.z + PosDefault.z};
    // Measured from the last goal, not from the camera, so a move under way is not restarted for
    // small steps: 2 units are ignored, 3 start a new tween.
    if (Vector3::Distance(wanted, lastPos) <= LEAST_WAY) return;
    lastPos = wanted;
    moveTW.Kill();
    moveTW = Tweens::MoveTo(camera->transform, lastPos, MoveTime).SetEase(Ease::Linear);
}

void LookCamera::LateUpdate() {
    if (const auto& camera = CameraMgr::Instance()->camera) transform->rotation(camera->transform->rotation());
}

}
