#include "minigames/games/races_and_runners/corventa/RaceCamera.h"
#include "engine/draw/particles.h"

using namespace engine;

DESCRIBE(Corventa::FollowCamera, Component) {
    STATICS(Instance)
    STATE(_target, distance, _camera, canFollow, isInNosZoom, isInTurningZoom)
    VIEWS(Target)
    METHODS(OnReset, SetParent, OnLateUpdate, OnStartTurn, OnEndTurn, OnZoomOut, OnZoomIn)
}
DESCRIBE(Corventa::CameraAnimatorController, Component) {
    STATE(_animator, curAnimatorName)
    METHODS(OnStartGame, OnAnimatorComplete, OnReset, OnGameEnd)
}

namespace Corventa {

// ---- behind the player ---------------------------------------------------------------------------------------------------------

void FollowCamera::Awake() {
    WithInstance::Awake();
    _camera = GetComponent<Camera>();
    view_ = _camera->fieldOfView;
}
void FollowCamera::Target(Ref<Transform> v) {
    _target = v;
    Keep();
}
void FollowCamera::SetParent(Ref<Transform> parent, bool follow) {
    transform->SetParent(parent);
    canFollow = follow;
    if (follow && _target) Keep();
}
void FollowCamera::OnLateUpdate() {
    if (GameManager::Instance->State() == GameState::Playing && canFollow) transform->position(_target->position() - distance);
}
void FollowCamera::OnReset() {
    SetParent(GameManager::Instance->transform, true);
    turnZoomTweener.Kill();
    nosZoomTweener.Kill();
    isInNosZoom = isInTurningZoom = false;
    _camera->fieldOfView = view_;
}

constexpr float NitroZoom = 12;

void FollowCamera::Zoom(Tween& tween, float degrees, float time) {
    tween.Complete();
    tween = Tweens::FieldOfViewTo(_camera, _camera->fieldOfView + degrees, time);
}
void FollowCamera::OnStartTurn(float zoom, float time) {
    if (isInNosZoom) return;
    Zoom(turnZoomTweener, -zoom, time);  // ends the last corner's first
    isInTurningZoom = true;
}
void FollowCamera::OnEndTurn(float zoom, float time) {
    if (!isInTurningZoom) return;
    Zoom(turnZoomTweener, zoom, time);
    turnZoomTweener.OnComplete([self = Ref(this)] { self->isInTurningZoom = false; });
}
void FollowCamera::OnZoomOut(float time) {
    if (isInTurningZoom || isInNosZoom) return;
    isInNosZoom = true;
    Zoom(nosZoomTweener, NitroZoom, time);
}
void FollowCamera::OnZoomIn(float time) {
    if (!isInNosZoom) return;
    Zoom(nosZoomTweener, -NitroZoom, time);
    nosZoomTweener.OnComplete([self = Ref(this)] { self->isInNosZoom = false; });
}

// ---- before the race -----------------------------------------------------------------------------------------------------------

void CameraAnimatorController::Awake() {
    _animator = GetComponent<Animator>();
    _animator->enabled(true);
    EventManager::Instance().AddListener(EventDefine::Defeat, Callback<void()>(this, &CameraAnimatorController::OnGameEnd));
    curAnimatorName = "Idle";
}
void CameraAnimatorController::OnDestroy() {
    EventManager::Instance().RemoveListener(EventDefine::Defeat, Callback<void()>(this, &CameraAnimatorController::OnGameEnd));
}

void CameraAnimatorController::OnStartGame() {
    const std::string name = GameManager::Instance->CheckIsAiLevel() ? "Start" : "Single";
    if (std::exchange(curAnimatorName, name) != name) _animator->SetTrigger(name);
}
void CameraAnimatorController::OnAnimatorComplete() {
    auto game = GameManager::Instance;
    if (game->State() == GameState::End) return;
    EventManager::Instance().Broadcast(EventDefine::Start);
    game->State(GameState::Playing);
    _animator->enabled(false);
    for (auto& effect : GetComponentsInChildren<ParticleSystem>()) effect->Play();
    curAnimatorName = "";
}
void CameraAnimatorController::OnReset() {
    if (std::exchange(curAnimatorName, "Idle") == "Idle") return;
    _animator->enabled(true);
    _animator->SetTrigger("Idle");
    for (auto& effect : GetComponentsInChildren<ParticleSystem>()) effect->Stop();
}

}
