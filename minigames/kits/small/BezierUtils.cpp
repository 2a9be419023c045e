/*
 * Computes points on a quadratic Bezier curve, one at a time or as a list in even steps of t.
 */
#include "minigames/kits/small/BezierUtils.h"
#include "engine/core/describe.h"
#include "engine/math/usable.h"

DESCRIBE(kits::BezierUtils) { METHODS(CalculateCubicBezierPoint, GetBeizerList) }

namespace kits {

Vector3 BezierUtils::CalculateCubicBezierPoint(float t, Vector3 p0, Vector3 p1, Vector3 p2) {
    // The three weights add up to 1: at t = 0.5 they are 0.25, 0.5 and 0.25.
    return p0 * ((1 - t) * (1 - t)) + p1 * (2 * t * (1 - t)) + p2 * (t * t);
}

List<Vector3> BezierUtils::GetBeizerList(Vector3 startPoint, Vector3 controlPoint, Vector3 endPoint, int segmentNum) {
    List<Vector3> points;
    for (int k = 1, last = Bounded(segmentNum); k <= last; ++k)
        points.Add(CalculateCubicBezierPoint(float(k) / float(segmentNum), startPoint, controlPoint, endPoint));
    return points;
}

}
