#pragma once
#include "minigames/games/app_shell_b/vombril/CameraMgr.h"

// Moves the game's camera round a body as the pointer moves, or after it.
class CameraController : public engine::Component {
public:
    engine::Ref<engine::Transform> APRRoot;  // the body
    float distance = 10;
    float smoothness = 0.15f;  // the part of the way that a step goes
    bool rotateCamera = true;  // false: it only follows
    float rotateSpeed = 5, minAngle = -45, maxAngle = -10;

    void Start() override;
    void Update() override;
    void FixedUpdate() override;

private:
    engine::Ref<engine::Camera> cam;
    float currentX = 0, currentY = 0;  // degrees round the body, and below it
    engine::Vector3 offset;            // from the body, when it follows
};
