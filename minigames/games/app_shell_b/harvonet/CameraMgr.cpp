#include "minigames/games/app_shell_b/harvonet/CameraMgr.h"
#include "minigames/games/app_shell_b/harvonet/LevelMgr.h"
#include "minigames/games/app_shell_b/harvonet/PlayerMgr.h"

DESCRIBE(HarvonetEnter::CameraMgr, tessaly::Manager) {}
DESCRIBE(HarvonetEnter::CameraMovement, engine::Component) { FIELDS(player, smooth) }

namespace HarvonetEnter {

static constexpr float usualView = 60, narrowView = 40;  // degrees

Ref<Transform> CameraMgr::Eye() const { return LevelMgr::Instance()->mainCamera->transform; }

void CameraMgr::Init() {
    shell.RegisterMsg(SendType::CameraShack, this, &CameraMgr::OnCameraShack);
    shell.RegisterMsg(SendType::CameraFocus, this, &CameraMgr::OnCameraFocus);
}
void CameraMgr::Refresh() {
    LevelMgr::Instance()->mainCamera->fieldOfView = usualView;  // a replay may have cut a look at the giant short
    MoveToPos(PlayerMgr::Instance()->ItemView()->cameraStartPos, 0);
}

void CameraMgr::MoveToPos(Ref<Transform> target, float seconds) {
    if (seconds <= 0) {
        Tweens::KillTarget(Eye());  // a shake would leave it beside its place
        Eye()->SetPlace(target->position(), target->rotation());
        return Arrived();
    }
    Tweens::MoveTo(Eye(), target->position(), seconds);
    Tweens::RotateTo(Eye(), target->eulerAngles(), seconds).OnComplete({this, &CameraMgr::Arrived});
}
void CameraMgr::Arrived() {
    if (const auto player = PlayerMgr::Instance()->ItemView()) offset = Eye()->position() - player->transform->position();
}
void CameraMgr::ToFast(float value) {
    const auto player = PlayerMgr::Instance()->ItemView();
    Eye()->position(Vector3::Lerp(player->cameraStartPos->position(), player->CameraFinalPos->position(), value));
    Arrived();
}

void CameraMgr::m_Update() {
    const auto player = PlayerMgr::Instance()->ItemView();
    if (!player) return;
    const Vector3 at = player->transform->position() + offset;
    Eye()->position({at.x, Eye()->position().y, at.z});
}

void CameraMgr::OnCameraShack() { Tweens::ShakePosition(Eye(), 0.5f, {0, 0.2f, 0}); }

void CameraMgr::OnCameraFocus(Vector3 position, float seconds) { shell.Coroutine(Focus(position, seconds)); }
static void Turn(Ref<Transform> eye, Quaternion rotation, float view, float seconds) {  // in real time
    Tweens::RotateTo(eye, rotation, seconds).SetEase(Ease::Linear).SetUnscaled();
    Tweens::FieldOfViewTo(eye->GetComponent<Camera>(), view, seconds).SetEase(Ease::Linear).SetUnscaled();
}
Routine CameraMgr::Focus(Vector3 position, float seconds) {
    const Quaternion before = Eye()->rotation();
    Turn(Eye(), Quaternion::LookRotation(position - Eye()->position()), narrowView, 0.6f);
    co_await Seconds(seconds);
    Turn(Eye(), before, usualView, 0.4f);
}

// ---- a soft follower -----------------------------------------------------------------------------------------------------------

void CameraMovement::Start() {
    if (!player) player = FindByTag("Player");
    if (player) relCameraPos = transform->position() - player->transform->position();
}
void CameraMovement::FixedUpdate() {
    if (player)
        transform->position(Vector3::Lerp(transform->position(), player->transform->position() + relCameraPos, smooth * Time::fixedStep()));
}

}
