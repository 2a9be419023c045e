/*
 * Steers an orbiting camera in two halves: LateUpdate takes pointer input into the stored angles,
 * and Move turns those angles, the target's place and the distance into a pose. The chosen
 * UpdateMode decides which callback runs Move. In the two modes that move before LateUpdate, a
 * pose therefore uses the angles read in an earlier frame. A disabled camera stops both halves.
 */
#include "minigames/games/climb_roll_run/quobbel/CameraController.h"
#include "engine/device/cursor.h"
#include "engine/physics/physics.h"
#include "engine/ui/input.h"

using namespace engine;

DESCRIBE(Quobbel::CameraController::UpdateMode) { VALUES(EachFrame, EachStep, AfterUpdates, AfterSteps) }
DESCRIBE(Quobbel::CameraController, Component) {
    FIELDS(target, rotationSpace, updateMode, lockCursor, smoothFollow, offset, followSpeed, rotationSensitivity, yMinLimit, yMaxLimit,
           rotateAlways, rotateOnLeftButton, rotateOnRightButton, rotateOnMiddleButton, distance, minDistance, maxDistance, zoomSpeed,
           zoomSensitivity, blockingLayers, blockingRadius, blockingSmoothTime, blockingOriginOffset, blockedOffset)
    STATE(x, y, z, distanceTarget)
}

namespace Quobbel {

void CameraController::Awake() {
    const Vector3 angles = transform->eulerAngles();
    SetAngles(angles.x, angles.y, angles.z);
    distanceTarget = distance;
    // Smoothed following starts from where the camera stands, so it glides to the target instead
    // of jumping there.
    smoothPosition = transform->position();
    cam = GetComponent<Camera>();
    if (rotationSpace) {
        lastUp = rotationSpace->up();
        lastForward = rotationSpace->forward();
    }
}

void CameraController::Update() {
    if (updateMode == UpdateMode::EachFrame) Move(Time::frameTime());
}
void CameraController::FixedUpdate() {
    fixedFrame = true;
    fixedDeltaTime += Time::frameTime();
    if (updateMode == UpdateMode::EachStep) Move(Time::frameTime());
}
void CameraController::LateUpdate() {
    ReadPointer();
    if (updateMode == UpdateMode::AfterUpdates) Move(Time::frameTime());
    // Steps since the last move are made up for in one go: two steps of 0.02 give Move(0.04). A
    // frame without a step leaves the camera where it is.
    if (updateMode == UpdateMode::AfterSteps && std::exchange(fixedFrame, false)) Move(std::exchange(fixedDeltaTime, 0));
}

void CameraController::ReadPointer() {
    if (!cam->enabled()) return;
    Cursor::lockState = lockCursor ? CursorLockMode::Locked : CursorLockMode::None;
    Cursor::visible = !lockCursor;
    if (rotateAlways || (rotateOnLeftButton && Input::ButtonHeld(0)) || (rotateOnRightButton && Input::ButtonHeld(1)) ||
        (rotateOnMiddleButton && Input::ButtonHeld(2))) {
        x += Input::Axis("Mouse X") * rotationSensitivity;
        y -= Input::Axis("Mouse Y") * rotationSensitivity;
        // One full turn is taken off before clamping, so 370 becomes 10 rather than being cut to
        // yMaxLimit.
        y = Clamp(std::abs(y) > 360 ? y - 360 * Sign(y) : y, yMinLimit, yMaxLimit);
    }
    distanceTarget = Clamp(distanceTarget, minDistance, maxDistance);
}

// Its heading, and its roll as long as it heads as it did at first.
Quaternion CameraController::TurnOfSpace() const {
    if (!rotationSpace) return Quaternion::identity;
    const Vector3 ahead = rotationSpace->forward();
    const auto r = Quaternion::FromToRotation(lastUp, rotationSpace->up()),
               g = Quaternion::FromToRotation(lastForward, {ahead.x, 0, ahead.z});
    // Dropping components leaves factors that are not of unit length, hence the normalizing. After
    // a 90 degree change of heading g.w is about 0.71, so the roll is left out and the heading
    // alone remains.
    return (Quaternion(0, 0, Approximately(g.w, 1) ? r.z : 0, r.w) * Quaternion(0, g.y, 0, g.w)).normalized();
}

void CameraController::Move(float seconds) {
    if (!cam->enabled()) return;
    const Quaternion rotation = TurnOfSpace() * Quaternion::Euler(x, y, z);
    transform->rotation(rotation);
    if (!target) return;
    // Closes a share of the gap: at zoomSpeed 10 and 0.02 seconds that is a fifth, so 4 on the way
    // to 10 becomes 5.2.
    distance += (distanceTarget - distance) * zoomSpeed * seconds;
    smoothPosition = Vector3::Lerp(smoothPosition, target->position(), smoothFollow ? followSpeed * seconds : 1);
    const Vector3 point = smoothPosition + rotation * offset, back = rotation * Vector3::back;
    // Has to follow the zoom step, since it cuts down the distance just computed.
    if (blockingLayers != -1) AvoidBlocking(point, back, seconds);
    transform->position(point + back * distance);
}

void CameraController::AvoidBlocking(Vector3 point, Vector3 back, float seconds) {
    if (auto hit = Physics::SphereCast(point - back * blockingOriginOffset, blockingRadius, back,
                                       blockingOriginOffset + distanceTarget - blockingRadius, blockingLayers)) {
        // With the defaults a hit at 5 gives 5 + 1 * 0.5 - 0 = 5.5.
        const float clear = hit.distance + blockingRadius * (1 - blockedOffset) - blockingOriginOffset;
        blockedDistance = SmoothDamp(blockedDistance, clear, blockedDistanceV, blockingSmoothTime, seconds);
    } else blockedDistance = distanceTarget;
    // Without a hit the limit is distanceTarget itself, so zooming in takes effect at once while
    // moving out stays gradual.
    distance = std::min(distance, blockedDistance);
}

}
