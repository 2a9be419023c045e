#include "minigames/games/aim_duel_arena/ophrinal/CameraFollow.h"
#include "engine/math/random.h"

using namespace engine;

DESCRIBE(Ophrinal::CameraFollow, Component) {
    FIELDS(distanceAway, distanceUp, smooth, isFollow)
    STATE(m_TargetPosition, follow, deltaPos, isShake, shakeTime, isStartAni, isAniGo, tarV3, initV3, aniTimer)
    METHODS(startShake, StartFollow, startAni, mineShake)
}
DESCRIBE(Ophrinal::SceneFadeInOut, Component) {
    FIELDS(ma, iris, ChangeSpeed, waitTime)
    STATE(count, act_CallBack)
    METHODS(StartFadeScene)
}
DESCRIBE(Ophrinal::FaceToCamera, Component) {}
DESCRIBE(Ophrinal::UIAni, Component) { FIELDS(sr, image) }

namespace Ophrinal {

// ---- following -----------------------------------------------------------------------------------------------------------------

void CameraFollow::Start() {
    follow = FindByTag("Player")->transform;
    Listen(EventDefine::Camera_Shake, &CameraFollow::startShake);
}

void CameraFollow::OnDestroy() {
    LogInfo("摄像机已经销毁了=========");
    Listening::OnDestroy();
}

void CameraFollow::LateUpdate() {
    if (isStartAni) Fly();
    if (isFollow && follow) Follow();
    if (isShake) mineShake();
}

void CameraFollow::Follow() {
    m_TargetPosition = Above(follow->position());
    transform->position(m_TargetPosition);
    transform->LookAt(follow->position());
}

void CameraFollow::Fly() {
    aniTimer += Time::frameTime();
    const float t = aniTimer / 3;
    transform->position(isAniGo ? Vector3::Lerp(initV3, tarV3, t) : Vector3::Lerp(tarV3, initV3, t));
    if (isAniGo && t > 1.5f) {
        isAniGo = false;
        aniTimer = 0;
    } else if (!isAniGo && t > 1) isStartAni = false;
}

void CameraFollow::startAni() {
    isFollow = false;
    tarV3 = Above(FindByTag("Born")->transform->child(0)->position());
    isAniGo = true;
    aniTimer = 0;
    Follow();
    isStartAni = true;
    initV3 = m_TargetPosition;
}

void CameraFollow::startShake() {
    isShake = true;
    shakeTime = 0.5f;
}

void CameraFollow::mineShake() {
    const Vector2 offset = Random::InsideUnitCircle() / 10;
    const Vector3 still = transform->localPosition() - deltaPos;
    deltaPos = {offset.x, offset.y, 0};
    transform->localPosition(still + deltaPos);
    shakeTime -= Time::frameTime();
    if (shakeTime < 0) isShake = false;
}

// ---- the fade ------------------------------------------------------------------------------------------------------------------

constexpr float Open = 1.5f;

void SceneFadeInOut::StartFadeScene(Callback<void()> action, bool isStart) {
    act_CallBack = action;
    StartRoutine(ChangeEffect(isStart));
}

void SceneFadeInOut::Radius(float v) {
    ma->SetFloat("_Radius", v);
    if (iris) iris->SetActive(v < Open);
}

Routine SceneFadeInOut::ChangeEffect(bool isStart) {
    if (!ma) co_await NextFrame();
    Radius(isStart ? 0 : Open);
    if (isStart) co_await Seconds(waitTime);
    for (float radius = ma->GetFloat("_Radius"); isStart ? radius <= Open : radius >= 0;) {
        radius += (isStart ? ChangeSpeed : -ChangeSpeed) * Time::frameTime();
        Radius(count = radius);
        if (isStart || radius >= 0) co_await NextFrame();
    }
    if (!isStart) act_CallBack.Try();
}

// ---- facing --------------------------------------------------------------------------------------------------------------------

void FaceToCamera::Face() {
    auto camera = Camera::main();
    if (!camera) return;
    const Vector3 away = transform->position() - camera->transform->position();
    transform->rotation(Quaternion::LookRotation({away.x, 0, away.z}));
}

}
