#pragma once
#include "engine/core/list.h"
#include "engine/math/math.h"

namespace kits {
using namespace engine;

// Curves with one control point.
struct BezierUtils {
    static Vector3 CalculateCubicBezierPoint(float t, Vector3 p0, Vector3 p1, Vector3 p2);
    static List<Vector3> GetBeizerList(Vector3 startPoint, Vector3 controlPoint, Vector3 endPoint, int segmentNum);  // without the start
};

}
