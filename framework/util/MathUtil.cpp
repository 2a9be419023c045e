/*
 * Answers questions of plane geometry: turning, crossing segments and points in polygons, with a
 * hash for integer lists besides. The geometric tests rest on Cross, whose sign tells to which
 * side one vector turns from another. With y pointing up, a positive result means that the second
 * lies counterclockwise of the first.
 */
#include "framework/util/MathUtil.h"
#include "engine/core/describe.h"
#include <limits>

using namespace engine;

DESCRIBE(Vector2Extension) { METHODS(Rotate, Cross, SameLine, SameDirection, GetVector3, __GetCross, Intersects) }
DESCRIBE(Common::MathUtil) { METHODS(IsConvexCCW, IsInConvex) }
DESCRIBE(Dravo::Common::IntArrayComparer) {
    METHODS(GetHashCode)
    METHOD(Equals, [](const Self& self, const List<int>& x, const List<int>& y) { return self.Equals(x, y); })
    METHOD(Equals, [](const Self&, const Value& x, const Value& y) { return !x && !y; })  // one of them is nil
}

Vector2 Vector2Extension::Rotate(Vector2 self, float degrees) {
    REPLACEABLE_STATIC(Rotate, self, degrees);
    // The factor is pi / 180. Turning (1, 0) by 90 degrees gives about (0, 1), so positive angles
    // go counterclockwise.
    float angle = degrees * 0.017453292f, c = std::cos(angle), s = std::sin(angle);
    return {self.x * c - self.y * s, self.x * s + self.y * c};
}

float Vector2Extension::Cross(Vector2 self, Vector2 other) {
    REPLACEABLE_STATIC(Cross, self, other);
    return self.x * other.y - self.y * other.x;
}

Vector3 Vector2Extension::GetVector3(Vector2 self) {
    REPLACEABLE_STATIC(GetVector3, self);
    return {self.x, 0, self.y};
}

bool Vector2Extension::SameLine(Vector2 self, Vector2 other) {
    REPLACEABLE_STATIC(SameLine, self, other);
    // A zero vector passes here, but SameDirection refuses it because its dot product is 0.
    return std::abs(Cross(self, other)) < 1e-5f;
}

bool Vector2Extension::SameDirection(Vector2 self, Vector2 other) {
    REPLACEABLE_STATIC(SameDirection, self, other);
    return SameLine(self, other) && Vector2::Dot(self, other) > 0;
}

int Vector2Extension::__GetCross(Vector2 p, Vector2 p1, Vector2 p2) {
    REPLACEABLE_STATIC(__GetCross, p, p1, p2);
    // The cast cuts toward zero, so 0.9 and -0.9 both become 0 and lose their side.
    return int(Cross(p1 - p, p2 - p));
}

bool Vector2Extension::Intersects(Vector2 a1, Vector2 a2, Vector2 b1, Vector2 b2, Vector2& intersection) {
    REPLACEABLE_STATIC(Intersects, a1, a2, b1, b2, intersection);
    // The early exits leave a zero point; the false results after the point is computed leave that
    // point in place.
    intersection = {};
    if (b1 == a1 || b1 == a2 || b2 == a1 || b2 == a2) return false;  // nearly equal, that is
    Vector2 da = a2 - a1, db = b2 - b1;
    float den = Cross(da, db);
    if (std::abs(den) <= std::numeric_limits<float>::denorm_min()) return false;
    // A point exactly on the line gives 0 and belongs to neither side, so segments that merely
    // touch stay in the running.
    auto sameSide = [](Vector2 from, Vector2 to, Vector2 p, Vector2 q) {
        float first = Cross(to - from, p - from), second = Cross(to - from, q - from);
        return (first > 0 && second > 0) || (first < 0 && second < 0);
    };
    if (sameSide(a1, a2, b1, b2) || sameSide(b1, b2, a1, a2)) return false;
    // Solves a1 + t * da on the line of b. For (0,0)-(2,0) and (1,-1)-(1,1), den is 4 and the
    // numerator 2, so t is 0.5 and the point (1, 0).
    double t = double(Cross(b1 - a1, db)) / double(den);
    intersection = {a1.x + float(t * double(da.x)), a1.y + float(t * double(da.y))};
    if (t > 1 || t < -1) return false;
    return Vector2::Distance(intersection, b1) <= db.length() && Vector2::Distance(intersection, b2) <= db.length();
}

bool Common::MathUtil::IsConvexCCW(const List<Vector2>& convex) {
    REPLACEABLE_STATIC(IsConvexCCW, convex);
    size_t n = convex.size();
    if (n <= 2) return false;
    // Adding n before subtracting 1 keeps the unsigned index from wrapping below zero at the first
    // corner.
    for (size_t i = 0; i < n; ++i)
        if (Vector2Extension::Cross(convex[(i + 1) % n] - convex[i], convex[(i + n - 1) % n] - convex[i]) > 0) return true;
    return false;
}

bool Common::MathUtil::IsInConvex(Vector2 point, const List<Vector2>& convex) {
    REPLACEABLE_STATIC(IsInConvex, point, convex);
    int n = convex.count();
    if (n < 3) throw Error("Convex length must be equal or greater than 3!");
    auto cross = Vector2Extension::Cross;
    Vector2 p = point - convex[0], first = convex[1] - convex[0], last = convex.Last() - convex[0];
    bool ccw = cross(first, last) > 0;
    if (ccw == (cross(p, first) > 0) || ccw == (cross(p, last) < 0)) return false;  // outside the angle at the first corner
    int found = -1;                                                                 // which triangle of the fan
    // Binary search over the rays from corner 0 for the first one past the point. In the square
    // (0,0), (2,0), (2,2), (0,2), the point (1, 1.5) lies beyond the ray to corner 2 but before
    // that to corner 3, so found is 3 and just the side from corner 2 to 3 remains to be tested.
    for (int low = 2, high = n - 1; low <= high;) {
        int middle = (low + high) / 2;
        if (ccw != (cross(p, convex[size_t(middle)] - convex[0]) > 0)) {
            low = middle + 1;
        } else {
            found = middle;
            high = middle - 1;
        }
    }
    if (found < 2 && p.lengthSquared() > last.lengthSquared()) return false;  // on the last side's line, but past its end
    // With no ray past the point, k becomes 1 and the first side decides.
    size_t k = size_t(std::max(found, 1));
    return ccw == (cross(point - convex[k - 1], convex[k] - convex[k - 1]) < 0);
}

int Dravo::Common::IntArrayComparer::GetHashCode(const List<int>& obj) const {
    uint32_t h = 17;
    // Unsigned arithmetic lets overflow wrap. Order counts: {1, 2} gives 9018 and {2, 1} gives
    // 9040; an empty list gives 17.
    for (int item : obj) h = h * 23 + uint32_t(item);
    return int(h);
}
