/*
 * Keeps the camera at a stored distance from the racer: CalcuOffsetVec must measure it before
 * LateUpdatePos moves the camera the share t of the way there.
 */
#include "minigames/games/races_and_runners/ketholm/CameraManager.h"
#include "engine/animation/tween.h"
#include "engine/draw/screen.h"

DESCRIBE(Ketholm::CameraManager, engine::Component) {
    STATE(mCamera, mInitPos, mInitRot, mFocusOffsetVec)
    VIEWS(CameraObj)
    METHODS(ResetCamera, CalcuOffsetVec, LateUpdatePos)
}

namespace Ketholm {

constexpr float UsualWidth = 720, UsualHeight = 1280;  // the screen that the angle of view was made for

void CameraManager::Awake() {
    mInitPos = transform->position();
    mInitRot = transform->rotation();
    mCamera = GetComponent<Camera>();
    const float shape = float(Screen::height) / float(Screen::width);
    // On 1080 x 2400 the width of 720 gives a height of 1600, so the angle grows by 1600 / 1280:
    // 60 becomes 75.
    if (shape > UsualHeight / UsualWidth) mCamera->fieldOfView = mCamera->fieldOfView * std::round(UsualWidth * shape) / UsualHeight;
}

void CameraManager::OnDestroy() { Tweens::KillTarget(mCamera); }

void CameraManager::LateUpdatePos(Ref<PlayerControl> player, float t) {
    transform->position(Vector3::Lerp(transform->position(), player->transform->position() + mFocusOffsetVec, t));
}

}
