#pragma once
#include "engine/core/list.h"
#include "engine/math/math.h"

class Vector2Extension {
public:
    static engine::Vector2 Rotate(engine::Vector2 self, float degrees);
    static float Cross(engine::Vector2 self, engine::Vector2 other);
    static bool SameLine(engine::Vector2 self, engine::Vector2 other);
    static bool SameDirection(engine::Vector2 self, engine::Vector2 other);
    static engine::Vector3 GetVector3(engine::Vector2 self);                           // on the ground
    static int __GetCross(engine::Vector2 p, engine::Vector2 p1, engine::Vector2 p2);  // without its fraction
    // Whether two segments cross; common ends don't count.
    static bool Intersects(engine::Vector2 a1, engine::Vector2 a2, engine::Vector2 b1, engine::Vector2 b2, engine::Vector2& intersection);
};

namespace Common {

class MathUtil {
public:
    static bool IsConvexCCW(const engine::List<engine::Vector2>& convex);
    static bool IsInConvex(engine::Vector2 point, const engine::List<engine::Vector2>& convex);  // in either direction of turning
};

}

namespace Dravo::Common {

// For maps whose keys are lists of integers.
class IntArrayComparer {
public:
    bool Equals(const engine::List<int>& x, const engine::List<int>& y) const { return x == y; }
    int GetHashCode(const engine::List<int>& obj) const;
};

}
