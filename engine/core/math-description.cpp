#include "engine/core/describe.h"
#include "engine/core/math.h"
#include "engine/core/random.h"
#include "engine/core/clock.h"

using namespace engine;

// A record's fields also stand for the items of a short list in data: [1, 2, 3].
DESCRIBE(engine::Vector2) {
    FIELDS(x, y)
    VIEWS(length, lengthSquared, normalized)
    METHODS(Dot, Distance, Angle, SignedAngle, Lerp, MoveTowards, Reflect)
}
DESCRIBE(engine::Vector3) {
    FIELDS(x, y, z)
    VIEWS(length, lengthSquared, normalized)
    METHODS(Dot, Cross, Distance, Angle, SignedAngle, Lerp, Slerp, MoveTowards, Reflect, Project, ProjectOnPlane)
}
DESCRIBE(engine::Vector4) { FIELDS(x, y, z, w) }
DESCRIBE(engine::Quaternion) {
    FIELDS(x, y, z, w)
    VIEWS(eulerAngles, inverse)
    OVERLOAD(Euler, Quaternion(Vector3))
    METHODS(AngleAxis, LookRotation, FromToRotation, Slerp, Lerp, Angle)
}
DESCRIBE(engine::Rect) {
    FIELDS(x, y, width, height)
    METHODS(Contains, Overlaps)
}
DESCRIBE(engine::Color) {
    FIELDS(r, g, b, a)
    METHODS(Lerp, FromHSV)
}
DESCRIBE(engine::Bounds) {
    FIELDS(center, size)
    VIEWS(min, max, extents)
    METHODS(Contains, Intersects)
}
DESCRIBE(engine::Ray) {
    FIELDS(origin, direction)
    METHODS(GetPoint)
}
DESCRIBE(engine::Curve::Key) { FIELDS(time, value, inTangent, outTangent) }
DESCRIBE(engine::Curve) {
    FIELDS(keys)
    VIEWS(length)
    METHODS(Evaluate, AddKey)
}
