#pragma once
#include "engine/physics/physics.h"

namespace engine {

// The first collider that a box meets on its way. What it touches at the start isn't hit.
RaycastHit BoxCast(Vector3 centre, Vector3 halfExtents, Quaternion rotation, Vector3 direction, float distance,
                   int mask = Physics::DefaultMask, Triggers = Triggers::Default);

}
