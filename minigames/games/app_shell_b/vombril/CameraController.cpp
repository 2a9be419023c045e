/*
 * Steers the camera in two steps: Update gathers pointer movement into two angles, and FixedUpdate
 * moves the camera part of the way towards the place they give, or towards a fixed offset from the
 * body.
 */
#include "minigames/games/app_shell_b/vombril/CameraController.h"
#include "engine/device/cursor.h"
#include "engine/ui/input.h"

using namespace engine;

DESCRIBE(CameraController, Component) { FIELDS(APRRoot, distance, smoothness, rotateCamera, rotateSpeed, minAngle, maxAngle) }

void CameraController::Start() {
    Cursor::lockState = CursorLockMode::Locked;
    Cursor::visible = false;
    cam = VombrilEnter::CameraMgr::Instance()->camera;
    offset = cam->transform->position();
}

void CameraController::Update() {
    currentX += Input::Axis("Mouse X") * rotateSpeed;
    currentY = Clamp(currentY + Input::Axis("Mouse Y") * rotateSpeed, minAngle, maxAngle);
}

void CameraController::FixedUpdate() {
    auto eye = cam->transform;
    Vector3 body = APRRoot->position();
    if (rotateCamera) {
        // With distance 10, currentX 0 and currentY -45 this point lies about 7.07 above the body
        // and 7.07 behind it.
        Vector3 onOrbit = body + Quaternion::Euler({-currentY, currentX, 0}) * Vector3(0, 0, -distance);
        // Each step covers a share of what is left: at 0.15, a gap of 10 becomes 8.5 and then
        // 7.225.
        eye->position(Vector3::Lerp(eye->position(), onOrbit, smoothness));
        eye->LookAt(body);
    } else {
        Quaternion towardsBody = Quaternion::LookRotation(body - eye->position());
        eye->position(Vector3::Lerp(eye->position(), body + offset, smoothness));
        eye->rotation(Quaternion::Slerp(eye->rotation(), towardsBody, smoothness));
    }
}
