#pragma once
#include "engine/animation/tween.h"
#include "engine/draw/camera.h"
#include "minigames/games/app_shell_b/vombril/VombrilEnter.h"

namespace VombrilEnter {

// Shows the whole arena before a battle, and then goes after the fighter whenever that has gone far enough.
class CameraMgr : public Singleton<CameraMgr> {
public:
    Ref<Camera> camera;  // the game's; none before a level

    void Init() override;
    void Clear() override { moveTW.Kill(); }
    void Update();
    void FixedUpdate();

private:
    void OnRestartGame();

    Vector3 lastPos;  // where the camera is to be
    Tween moveTW;
    float curTime = 0;    // of the battle, until the camera follows
    bool isMove = false;  // it does
};

// Faces the camera: for bars above heads.
class LookCamera : public Component {
public:
    void LateUpdate() override;
};

}
