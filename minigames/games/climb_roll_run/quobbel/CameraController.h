/*
 * Holds the settings and running state of an orbiting camera. The angles and distanceTarget are
 * goals that other code may set, while distance is also changed by the camera itself as it zooms
 * or is blocked. The private fields carry smoothing and step time from one move to the next.
 */
#pragma once
#include "engine/draw/camera.h"

namespace Quobbel {
using namespace engine;

// Orbits its target from behind, turns with a frame of reference, and can keep in front of what blocks the view.
class CameraController : public Component {
public:
    enum class UpdateMode { EachFrame, EachStep, AfterUpdates, AfterSteps };

    Ref<Transform> target, rotationSpace;
    UpdateMode updateMode = UpdateMode::AfterUpdates;
    bool lockCursor = true, smoothFollow = false;
    Vector3 offset{0, 1.5f, 0.5f};  // in the camera's own axes
    float followSpeed = 10, rotationSensitivity = 3.5f, yMinLimit = -20, yMaxLimit = 80;
    bool rotateAlways = true, rotateOnLeftButton = false, rotateOnRightButton = false, rotateOnMiddleButton = false;
    float distance = 10, minDistance = 4, maxDistance = 10, zoomSpeed = 10, zoomSensitivity = 1;
    int blockingLayers = 0;  // −1: no test
    float blockingRadius = 1, blockingSmoothTime = 0.1f, blockingOriginOffset = 0, blockedOffset = 0.5f;
    float x = 0, y = 0, z = 0;  // pitch, heading, roll
    float distanceTarget = 0;

    void Awake() override;
    void Update() override;
    void FixedUpdate() override;
    void LateUpdate() override;
    Vector3 GetAngles() const { return {x, y, z}; }
    void SetAngles(float pitch, float heading, float roll) {
        x = pitch;
        y = heading;
        z = roll;
    }
    // Keeps the present roll and takes just pitch and heading from the turn.
    void SetAngles(Quaternion turn) { SetAngles(turn.eulerAngles().x, turn.eulerAngles().y, z); }

private:
    void ReadPointer();
    void Move(float seconds);
    Quaternion TurnOfSpace() const;
    void AvoidBlocking(Vector3 point, Vector3 back, float seconds);

    Ref<Camera> cam;
    // Both directions are taken once in Awake, so the turn of rotationSpace is measured from the
    // start and not from the previous frame.
    Vector3 smoothPosition, lastUp = Vector3::up, lastForward = Vector3::forward;
    bool fixedFrame = false;
    float fixedDeltaTime = 0, blockedDistance = 10, blockedDistanceV = 0;
};

}
