#include "minigames/games/races_and_runners/midrevanto/CameraBox.h"
#include "minigames/games/races_and_runners/midrevanto/Hero.h"

using namespace engine;

DESCRIBE(MiDrevanto::CameraPointCfg) {
    CONSTANTS(duration, DefaultPos, LeftWallPos, RightWallPos, EndingPos, BossPos, ResultPos, CameraEndPos, CameraBattleBossPos,
              CameraResultBossPos)
}
DESCRIBE(MiDrevanto::CameraBox, Component) {
    FIELDS(mainCameraDefaultPos, camera)
    STATE(target, cameraPoint, targetPos, cameraTargetPos, m_timer, ratio, isCameraChange, isPlaying, followHero, offsetX, lerp_t)
    METHODS(Init, Reset, BackToRoad, HeroJumpToLeft, HeroJumpToRight, HeroReachEnd, HeroFightBoss, EndingBack, SetOffset)
}

namespace MiDrevanto {

void CameraBox::Init(Ref<Transform> point) {
    target = cameraPoint = point;
    point->localPosition(CameraPointCfg::DefaultPos);
}

void CameraBox::Reset() {
    transform->position(cameraPoint->parent()->position());
    camera->localPosition(mainCameraDefaultPos);
    camera->localEulerAngles({20, 0, 0});
    m_timer = CameraPointCfg::duration;
    cameraPoint->localPosition(CameraPointCfg::DefaultPos);
    isCameraChange = false;
    camera->LookAt(cameraPoint->position());
}

void CameraBox::Change(Vector3 point, float scale, std::optional<Vector3> cameraPlace) {
    if (!cameraPoint) return;
    m_timer = 0;
    ratio = scale;
    targetPos = point;
    if (!cameraPlace) return;
    isCameraChange = true;
    cameraTargetPos = *cameraPlace;
}

void CameraBox::LateUpdate() {
    if (!isPlaying) return;
    const float dt = Time::frameTime();
    if (!App::hero->flying) {
        const Vector3 hero = App::hero->transform->position();
        transform->position({hero.x * 0.6f, Lerp(transform->position().y, hero.y * 0.5f, 16 * dt), hero.z});
    }
    if (m_timer < CameraPointCfg::duration) {
        m_timer += dt * ratio;
        const float k = Clamp01(m_timer / CameraPointCfg::duration);
        cameraPoint->localPosition(Vector3::Lerp(cameraPoint->localPosition(), targetPos, k));
        if (isCameraChange) camera->localPosition(Vector3::Lerp(camera->localPosition(), cameraTargetPos, k));
        if (m_timer >= CameraPointCfg::duration) isCameraChange = false;
    }
    if (camera && cameraPoint) camera->LookAt(cameraPoint->position());
}

}
