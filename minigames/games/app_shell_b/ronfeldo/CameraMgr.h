#pragma once
#include "engine/draw/camera.h"
#include "minigames/games/app_shell_b/ronfeldo/RonfeldoEnter.h"

namespace RonfeldoEnter {

// Flies behind a ball that will hit, draws back to show the fall, and returns for the next shot.
class CameraMgr : public Singleton<CameraMgr> {
public:
    void Init() override;
    void Clear() override { ballTR = nullptr; }
    void ResetCamera();
    void Update();  // while a battle runs

private:
    static constexpr float lerp = 0.2f;                     // the share of the way to the ball that a frame goes
    static constexpr float defaultView = 60, addView = 70;  // degrees
    static constexpr Vector3 startPos{0, 17.79f, -411.05f}, startAngle{-8.5f, 0, 0};

    void OnMoveBallToTarget(Ref<Transform> ball);
    void OnMoveBallStopFollow();
    void OnRestartShot(bool followed);
    void OnRestartGame();
    void GoHome();
    void OnBack();
    void MoveTo(Vector3 position, float view);
    Routine FollowSoon(Ref<Transform> ball);

    Ref<Camera> mainCamera;
    Ref<Transform> cameraTR, ballTR;  // the second while it is followed
    RoutineHandle soon;               // will follow one
    Tween moveTW, viewTW;
};

}
