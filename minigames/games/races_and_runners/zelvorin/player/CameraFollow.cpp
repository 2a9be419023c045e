#include "minigames/games/races_and_runners/zelvorin/player/CameraFollow.h"
#include "engine/animation/animator.h"
#include "engine/math/random.h"
#include "minigames/games/races_and_runners/zelvorin/base/SavedData.h"

DESCRIBE(ZelvorinEnter::CameraParameter) { FIELDS(distance, height, smoothness, rotateX) }
DESCRIBE(ZelvorinEnter::CameraFollow::State) {
    VALUES(normal, springUp, specialSpringUp, revive, spurt, downslide, attack, backOff, attackBoss)
}
DESCRIBE(ZelvorinEnter::CameraFollow, engine::Component) {
    FIELDS(normalParameter, jumpParameter, jumpDowmParameter, reviveParameter, spurtParameter, downslideParamater, attackParamater)
    FIELDS(backOffParamater, attackBossParamater, camTarget, orgPos, cameraPos, endTransform, isCrossLine)
    STATE(isFollow)
    STATICS(Instance)
    METHODS(SetCameraState, SetFollowState, ControlAttackBossStatue, SetCameraEnabled, GoBackHome, SetCameraOffsetPos, GetOffset)
    METHODS(CleanSmoothDamp, CameraInitTransform, GoGunPanel, GoMainPanel)
}
DESCRIBE(ZelvorinEnter::CameraBehavior, engine::Component) {
    FIELDS(camera, BaseVibrateAmplitude)
    STATICS(Instance)
    METHODS(VibrateCamera)
}
DESCRIBE(ZelvorinEnter::CameraAnim, engine::Component) {
    FIELDS(anim)
    STATICS(Instance)
    METHODS(PlayAnim)
}
DESCRIBE(ZelvorinEnter::CameraControl::CameraShowType) { VALUES(Main, Map) }
DESCRIBE(ZelvorinEnter::CameraControl, engine::Component) {
    FIELDS(mainCamera, mapCamera)
    STATICS(Instance)
    METHODS(ChangeCamera)
}

namespace ZelvorinEnter {

void CameraFollow::Awake() {
    WithInstance::Awake();
    SetCameraState(State::normal);
    if (camTarget) offset = transform->position() - camTarget->position();
}

void CameraFollow::SetCameraState(State state) {
    const CameraParameter* sets[] = {&normalParameter,    &jumpParameter,   &jumpDowmParameter, &reviveParameter,    &spurtParameter,
                                     &downslideParamater, &attackParamater, &backOffParamater,  &attackBossParamater};
    if (!isBossStatue && size_t(state) < std::size(sets)) now = *sets[int(state)];
}

void CameraFollow::SetFollowState(bool flag) {
    isFollow = flag;
    if (flag) velocity = {};
}

void CameraFollow::ControlAttackBossStatue(bool isAttackBoss) {
    if (!isAttackBoss) isBossStatue = false;
    SetCameraState(isAttackBoss ? State::attackBoss : State::normal);
    isBossStatue = isAttackBoss;
}

void CameraFollow::SetCameraEnabled(bool flag) {
    if (auto camera = GetComponent<Camera>()) camera->enabled(flag);
}

void CameraFollow::GoBackHome() {
    isFollow = false;
    if (orgPos) transform->SetPlace(orgPos->position(), orgPos->rotation());
}

void CameraFollow::CameraInitTransform() {
    const Vector3 target = camTarget->position();
    transform->SetPlace({target.x, target.y + now.height, target.z - now.distance}, Quaternion::Euler({now.rotateX, 0, 0}));
}

void CameraFollow::Turn() {
    const float x = SmoothDamp(DeltaAngle(0, transform->localEulerAngles().x), now.rotateX, velocityF, now.smoothness, Time::frameTime());
    transform->rotation(Quaternion::Euler({x, 0, 0}));
}

void CameraFollow::LateUpdate() {
    if (!camTarget) return;
    if (isCrossLine && endTransform) {
        transform->LookAt(camTarget->position());
        transform->position(endTransform->position());
    }
    if (!isFollow || !GameMgr::Instance().isPlaying || Time::frameTime() <= 0) return;
    const Vector3 target = camTarget->position(), goal(0, target.y + now.height, target.z - now.distance);
    transform->position(Vector3::SmoothDamp(transform->position(), goal, velocity, now.smoothness, Time::frameTime()));
    Turn();
}

void CameraFollow::GoTo(Ref<Transform> place) {
    StopRoutine(_cameraCorotinue);
    _cameraCorotinue = StartRoutine(MovePose(place));
}
Routine CameraFollow::MovePose(Ref<Transform> place) {
    for (float moveTimer = 0; moveTimer < 1;) {
        moveTimer += Time::frameTime();
        transform->position(Vector3::SmoothDamp(transform->position(), place->position(), velocity, now.smoothness, Time::frameTime()));
        Turn();
        co_await NextFrame();
    }
}

void ShakeCamera(float coefficient, float seconds) {
    if (CameraBehavior::Instance) CameraBehavior::Instance->VibrateCamera(coefficient, seconds);
}

void CameraBehavior::VibrateCamera(float VibrateCoeff, float VibrateSeconds) {
    IsVibrating = true;
    CurrentVibrateCoeff = VibrateCoeff;
    VibrationTimer = VibrateSeconds;
}

void CameraBehavior::Update() {
    if (!IsVibrating || Time::timeScale() == 0 || !camera) return;
    const float a = BaseVibrateAmplitude * CurrentVibrateCoeff, x = Random::Value(), y = Random::Value();
    camera->rect = {a * (x - 1), a * (y - 1), 1 + a, 1 + a};  // it stands over on all sides, so that no edge shows
    VibrationTimer -= Time::frameTime();
    if (VibrationTimer > 0) return;
    IsVibrating = false;
    camera->rect = {0, 0, 1, 1};
}

void CameraAnim::PlayAnim(const std::string& animName, Callback<void()> cb) {
    anim->Play(animName);
    cb.Try();
}

void CameraControl::ChangeCamera(CameraShowType type) {
    mainCamera->SetActive(type == CameraShowType::Main);
    mapCamera->SetActive(type == CameraShowType::Map);
}

}
