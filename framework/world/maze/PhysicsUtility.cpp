#include "framework/world/maze/PhysicsUtility.h"
#include "engine/draw/camera.h"

DESCRIBE(Dravo::Game::PhysicsUtility) { METHODS(Raycast, RaycastDist, Linecast, ScreenPosToWorldPos) }

namespace Dravo::Game {

bool PhysicsUtility::Raycast(Vector3 origin, Vector3 direction, float maxDistance, int layerMask, RaycastHit& hitInfo) {
    REPLACEABLE_STATIC(Raycast, origin, direction, maxDistance, layerMask, hitInfo);
    return bool(hitInfo = Physics::Raycast(origin, direction, maxDistance, layerMask));
}

float PhysicsUtility::RaycastDist(Vector3 origin, Vector3 direction, float maxDistance, int layerMask) {
    REPLACEABLE_STATIC(RaycastDist, origin, direction, maxDistance, layerMask);
    const auto hit = Physics::Raycast(origin, direction, maxDistance, layerMask);
    return hit ? hit.distance : -1;
}

bool PhysicsUtility::Linecast(Vector3 start, Vector3 end, int layerMask) {
    REPLACEABLE_STATIC(Linecast, start, end, layerMask);
    return bool(Physics::Linecast(start, end, layerMask));
}

Vector3 PhysicsUtility::ScreenPosToWorldPos(float screenPosX, float screenPosY, int layer) {
    REPLACEABLE_STATIC(ScreenPosToWorldPos, screenPosX, screenPosY, layer);
    constexpr float Reach = 100000;
    auto camera = Camera::main();
    if (!camera) return {};
    if (layer == TerrainLayer) layer = LayerByName("Terrain");
    return Physics::Raycast(camera->ScreenPointToRay({screenPosX, screenPosY, 0}), Reach, 1 << (layer & 31)).point;
}

}
