#pragma once
#include "engine/draw/camera.h"

using namespace engine;

// What it takes to keep an item in the scene at one size on the screen: the camera of one frame, and whether it has moved.
struct HudView {
    static constexpr float UsualOrthSize = 6.4f, UsualCanvasHeight = 1440;

    Vector3 cameraPosition;
    Quaternion cameraRotation;
    bool cameraDirty = false;
    float halfTanFov = 0, aspect = 1;
    Vector2 pixelSize;

    void Follow(const Camera& camera) {
        const Vector3 position = camera.transform->position();
        const Quaternion q = camera.transform->rotation(), &last = cameraRotation;
        // By its parts: a rotation's product with itself may round to below 1.
        cameraDirty = (position - cameraPosition).lengthSquared() > 0 || q.x != last.x || q.y != last.y || q.z != last.z || q.w != last.w;
        cameraPosition = position;
        cameraRotation = q;
        halfTanFov = std::tan(camera.fieldOfView * 0.5f * DegToRad);
        aspect = camera.aspect();
        pixelSize = {1 / float(camera.pixelWidth()), 1 / float(camera.pixelHeight())};
    }
    float HeightSeenAt(Vector3 point) const { return 2 * (point - cameraPosition).length() * halfTanFov; }
    Vector2 InUnits(Vector2 pixels, float heightSeen) const {
        return {pixels.x * pixelSize.x * heightSeen * aspect, pixels.y * pixelSize.y * heightSeen};
    }
    void Place(Transform& item, Vector3 position, Vector3 scale) const {
        item.localScale(scale);
        item.localPosition(position);
        item.localRotation(cameraRotation);
    }
};
