#include "minigames/games/component_games/vosarnovel/CameraMgr.h"
#include "engine/draw/screen.h"

DESCRIBE(DezoroRevo::VoSarnovel::UI::CameraMgr, trelm::TrelmMonoSingleton) {
    FIELDS(camMain, defaultFov, defaultXEuler)
    STATE(curFov, camRatio, target, isRunning, defaultQua)
    METHODS(FollowTran, DoFov, BackFov, Sync2DSize, TranFrom2DTo3D, TranFrom3DTo2D, TranFrom3DTo2DFast)
    ORDER(trelm::EScriptsOrder::Init - 1)
}

namespace DezoroRevo::VoSarnovel {

void CameraMgr::Awake() {
    defaultQua = Quaternion::Euler({defaultXEuler, 0, 0});
    camRatio = std::max(1.f, 1 + 0.75f * (1 - Screen::aspect() / 0.5625f));
    camMain->fieldOfView = curFov = camRatio * defaultFov;
    firstPlace = camMain->transform->position();
}

void CameraMgr::ToFirstPlace() {
    camMain->transform->position(firstPlace);
    camMain->fieldOfView = curFov;
}

void CameraMgr::DoFov(float v, float d) {
    fovTween.Kill();
    fovTween = Tweens::FieldOfViewTo(camMain, v, d);
}

void CameraMgr::TranFrom3DTo2D() {
    isRunning = false;
    target = nullptr;
    Tweens::RotateTo(camMain->transform, defaultQua, 0.5f);
}

void CameraMgr::TranFrom3DTo2DFast() {
    isRunning = false;
    target = nullptr;
    camMain->transform->rotation(defaultQua);
}

void CameraMgr::LateUpdate() {
    if (!target || !isRunning) return;
    const Vector3 place = target->position();
    const float pitch = defaultXEuler + Lerp(5, -5, (place.y / 15 + 1) * 0.5f), yaw = Lerp(-8, 8, (place.x / 15 + 1) * 0.5f);
    const auto camera = camMain->transform;
    camera->rotation(Quaternion::Lerp(camera->rotation(), Quaternion::Euler({pitch, yaw, 0}), Time::frameTime() * 5));
}

}
