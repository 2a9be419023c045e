#include "engine/core/describe.h"
#include "engine/math/color.h"
#include "engine/math/random.h"
#include "engine/core/clock.h"

using namespace engine;

// A record's fields also stand for the items of a short list in data: [1, 2, 3].
DESCRIBE(engine::Vector2) {
    FIELDS(x, y)
    CONSTANTS(zero, one, up, down, left, right)
    VIEWS(length, lengthSquared, normalized)
    METHODS(Dot, Distance, Angle, SignedAngle, Lerp, LerpUnclamped, ClampLength, MoveTowards, SmoothDamp, Reflect)
    METHOD(__add, [](Vector2 a, Vector2 b) { return a + b; })
    METHOD(__sub, [](Vector2 a, Vector2 b) { return a - b; })
    METHOD(__mul, [](Vector2 a, float f) { return a * f; })
    METHOD(__mul, [](float f, Vector2 a) { return a * f; })
    METHOD(__div, [](Vector2 a, float f) { return a / f; })
    METHOD(__unm, [](Vector2 a) { return -a; })
    METHOD(__eq, [](Vector2 a, Vector2 b) { return a == b; })
}
DESCRIBE(engine::Vector3) {
    FIELDS(x, y, z)
    CONSTANTS(zero, one, up, down, left, right, forward, back)
    VIEWS(length, lengthSquared, normalized)
    METHODS(Dot, Cross, Distance, Angle, SignedAngle, Lerp, Slerp, MoveTowards, SmoothDamp, Reflect, Project, ProjectOnPlane, ClampLength)
    METHOD(__add, [](Vector3 a, Vector3 b) { return a + b; })
    METHOD(__sub, [](Vector3 a, Vector3 b) { return a - b; })
    METHOD(__mul, [](Vector3 a, float f) { return a * f; })
    METHOD(__mul, [](float f, Vector3 a) { return a * f; })
    METHOD(__div, [](Vector3 a, float f) { return a / f; })
    METHOD(__unm, [](Vector3 a) { return -a; })
    METHOD(__eq, [](Vector3 a, Vector3 b) { return a == b; })
}
DESCRIBE(engine::Vector4) {
    FIELDS(x, y, z, w)
    METHOD(__eq, [](Vector4 a, Vector4 b) { return a == b; })
}
DESCRIBE(engine::Vector2Int) {
    FIELDS(x, y)
    METHOD(__eq, [](Vector2Int a, Vector2Int b) { return a == b; })
}
DESCRIBE(engine::Vector3Int) {
    FIELDS(x, y, z)
    METHOD(__eq, [](Vector3Int a, Vector3Int b) { return a == b; })
}
DESCRIBE(engine::Quaternion) {
    FIELDS(x, y, z, w)
    CONSTANTS(identity)
    VIEWS(eulerAngles, inverse)
    OVERLOAD(Euler, Quaternion(Vector3))
    OVERLOAD(Euler, Quaternion(float, float, float))
    METHODS(AngleAxis, LookRotation, FromToRotation, Slerp, Lerp, RotateTowards, Angle)
    METHOD(__mul, [](Quaternion a, Quaternion b) { return a * b; })
    METHOD(__mul, [](Quaternion q, Vector3 v) { return q * v; })
    METHOD(__eq, [](Quaternion a, Quaternion b) { return a == b; })
}
// In data, its four columns.
#define COLUMN(i) {"column" #i, &typeOf<Vector4>, i * sizeof(Vector4), 0},
DESCRIBE(engine::Matrix4) {
    ENGINE_TABLE(COLUMN(0) COLUMN(1) COLUMN(2) COLUMN(3))
    VIEWS(inverse, transpose, position, rotation, scale)
    METHODS(MultiplyPoint, MultiplyPoint3x4, MultiplyVector, TRS)
    METHOD(__mul, [](const Matrix4& a, const Matrix4& b) { return a * b; })
}
DESCRIBE(engine::Plane) {
    FIELDS(normal, distance)
    METHODS(Raycast, GetDistanceToPoint)
    METHOD(New, [](const Plane& p = {}) { return p; })
    METHOD(New, [](Vector3 normal, Vector3 point) { return Plane(normal, point); })
    METHOD(New, [](Vector3 normal, float distance = 0) {
        Plane p;
        p.normal = normal;
        p.distance = distance;
        return p;
    })
}
DESCRIBE(engine::Rect) {
    FIELDS(x, y, width, height)
    VIEWS(xMax, yMax, min, max, size, center)
    METHODS(Contains, Overlaps)
    METHOD(__eq, [](engine::Rect a, engine::Rect b) { return a == b; })
}
DESCRIBE(engine::Color) {
    FIELDS(r, g, b, a)
    CONSTANTS(white, black, clear, red, green, blue, yellow, gray, cyan, magenta)
    VIEWS(linear, gamma)
    METHODS(Lerp, LerpUnclamped, FromHSV, ToHSV)
    METHOD(ToHtml, ColorText)
    METHOD(FromHtml, [](const std::string& text, engine::Color& color) { return engine::ParseColor(text, color); })
    METHOD(__eq, [](engine::Color a, engine::Color b) { return a == b; })
}
DESCRIBE(engine::Color32) { FIELDS(r, g, b, a) }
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
