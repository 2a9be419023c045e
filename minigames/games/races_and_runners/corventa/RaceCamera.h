#pragma once
#include "engine/animation/animator.h"
#include "engine/animation/tween.h"
#include "minigames/games/races_and_runners/corventa/GameManager.h"

namespace Corventa {

// Follows the player at a fixed distance, turns with him in corners, and widens its view for speed.
class FollowCamera : public kits::WithInstance<FollowCamera> {
public:
    Ref<Transform> _target;
    Vector3 distance;  // from here to the target
    Ref<Camera> _camera;
    bool canFollow = true;
    bool isInNosZoom = false, isInTurningZoom = false;
    Tween turnZoomTweener, nosZoomTweener;

    Ref<Transform> Target() const { return _target; }
    void Target(Ref<Transform> v);

    void Awake() override;
    void OnReset();
    void SetParent(Ref<Transform> parent, bool follow);
    void OnLateUpdate();
    void OnStartTurn(float zoom, float zoomTime);
    void OnEndTurn(float zoom, float zoomTime);
    void OnZoomOut(float time);
    void OnZoomIn(float time);

private:
    void Keep() { distance = _target->position() - transform->position(); }
    void Zoom(Tween& tween, float degrees, float time);
    float view_ = 0;  // as the template has it
};

// Flies the camera to its place behind the player; the race begins when it is there.
class CameraAnimatorController : public Component {
public:
    Ref<Animator> _animator;
    std::string curAnimatorName;  // the trigger sent last

    void Awake() override;
    void OnDestroy() override;
    void OnStartGame();
    void OnAnimatorComplete();
    void OnReset();
    void OnGameEnd() {}
};

}
