#pragma once
#include "engine/physics/physics.h"

namespace Dravo::Game {
using namespace engine;

// Queries for scripts.
struct PhysicsUtility {
    static constexpr int TerrainLayer = -1;  // stands for the layer of that name

    static bool Raycast(Vector3 origin, Vector3 direction, float maxDistance, int layerMask, RaycastHit& hitInfo);
    static float RaycastDist(Vector3 origin, Vector3 direction, float maxDistance, int layerMask);  // −1 without a hit
    static bool Linecast(Vector3 start, Vector3 end, int layerMask);
    static Vector3 ScreenPosToWorldPos(float screenPosX, float screenPosY, int layer = TerrainLayer);  // zero without a hit
};

}
