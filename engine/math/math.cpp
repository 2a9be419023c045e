#include "engine/math/math.h"
#include <algorithm>

namespace engine {

// ---- numbers -----------------------------------------------------------------------------------------------------------------

float Repeat(float t, float length) { return Clamp(t - std::floor(t / length) * length, 0.f, length); }
float PingPong(float t, float length) { return length - std::fabs(Repeat(t, length * 2) - length); }
float DeltaAngle(float from, float to) {
    float d = Repeat(to - from, 360);
    return d > 180 ? d - 360 : d;
}
float InverseLerp(float a, float b, float v) { return a == b ? 0 : Clamp01((v - a) / (b - a)); }
float MoveTowards(float v, float target, float step) { return std::fabs(target - v) <= step ? target : v + Sign(target - v) * step; }
float SmoothStep(float a, float b, float t) {
    t = Clamp01(t);
    return a + (b - a) * t * t * (3 - 2 * t);
}
bool Approximately(float a, float b) {
    return std::fabs(b - a) < std::max(1e-6f * std::max(std::fabs(a), std::fabs(b)), 1.1754944e-38f * 8);
}
int RoundToInt(float v) { return int(std::nearbyint(v)); }

// A critically damped spring. V is a float or a vector; `past` tells an overshoot.
template<class V, class F> static V Damp(V v, V target, V& velocity, float time, float step, F past) {
    if (step <= 0) return v;
    float omega = 2 / std::max(0.0001f, time), x = omega * step;
    float e = 1 / (1 + x + 0.48f * x * x + 0.235f * x * x * x);
    V change = v - target, t = (velocity + change * omega) * step;
    velocity = (velocity - t * omega) * e;
    V out = target + (change + t) * e;
    if (past(target - v, out - target)) {
        out = target;
        velocity = V{};
    }
    return out;
}
float SmoothDamp(float v, float target, float& velocity, float time, float step) {
    return Damp(v, target, velocity, time, step, [](float way, float over) { return way * over > 0; });
}

// ---- vectors -----------------------------------------------------------------------------------------------------------------

static float AngleOf(float dot, float lengths) { return lengths < 1e-15f ? 0 : std::acos(Clamp(dot / lengths, -1.f, 1.f)) * RadToDeg; }
template<class V> static V Towards(V v, V target, float step) {
    V way = target - v;
    float length = way.length();
    return length <= step || length == 0 ? target : v + way / length * step;
}

Vector2 Vector2::normalized() const {
    float l = length();
    return l > 0.00001f ? *this / l : Vector2();
}
float Vector2::Distance(Vector2 a, Vector2 b) { return (a - b).length(); }
float Vector2::Angle(Vector2 a, Vector2 b) { return AngleOf(Dot(a, b), std::sqrt(a.lengthSquared() * b.lengthSquared())); }
float Vector2::SignedAngle(Vector2 a, Vector2 b) { return Angle(a, b) * Sign(a.x * b.y - a.y * b.x); }
Vector2 Vector2::Lerp(Vector2 a, Vector2 b, float t) { return a + (b - a) * Clamp01(t); }
Vector2 Vector2::LerpUnclamped(Vector2 a, Vector2 b, float t) { return a + (b - a) * t; }
Vector2 Vector2::ClampLength(Vector2 v, float most) { return Vector3::ClampLength(v, most); }
Vector2 Vector2::MoveTowards(Vector2 v, Vector2 target, float step) { return Towards(v, target, step); }
Vector2 Vector2::Reflect(Vector2 v, Vector2 n) { return v - 2 * Dot(v, n) * n; }
Vector2 Vector2::SmoothDamp(Vector2 v, Vector2 target, Vector2& velocity, float time, float step) {
    return Damp(v, target, velocity, time, step, [](Vector2 way, Vector2 over) { return Dot(way, over) > 0; });
}

Vector3 Vector3::normalized() const {
    float l = length();
    return l > 0.00001f ? *this / l : Vector3();
}
float Vector3::Distance(Vector3 a, Vector3 b) { return (a - b).length(); }
float Vector3::Angle(Vector3 a, Vector3 b) { return AngleOf(Dot(a, b), std::sqrt(a.lengthSquared() * b.lengthSquared())); }
float Vector3::SignedAngle(Vector3 a, Vector3 b, Vector3 axis) { return Angle(a, b) * Sign(Dot(axis, Cross(a, b))); }
Vector3 Vector3::Lerp(Vector3 a, Vector3 b, float t) { return a + (b - a) * Clamp01(t); }
Vector3 Vector3::LerpUnclamped(Vector3 a, Vector3 b, float t) { return a + (b - a) * t; }
Vector3 Vector3::MoveTowards(Vector3 v, Vector3 target, float step) { return Towards(v, target, step); }
Vector3 Vector3::Reflect(Vector3 v, Vector3 n) { return v - 2 * Dot(v, n) * n; }
Vector3 Vector3::Project(Vector3 v, Vector3 on) {
    float d = Dot(on, on);
    return d < 1e-15f ? Vector3() : on * (Dot(v, on) / d);
}
Vector3 Vector3::ProjectOnPlane(Vector3 v, Vector3 n) { return v - Project(v, n); }
Vector3 Vector3::ClampLength(Vector3 v, float most) { return v.length() > most ? v.normalized() * most : v; }
void Vector3::OrthoNormalize(Vector3& normal, Vector3& tangent) {
    normal = normal.normalized();
    if (normal == zero) normal = right;
    tangent = ProjectOnPlane(tangent.normalized(), normal).normalized();
    if (tangent == zero) tangent = Cross(std::abs(normal.z) < 0.7f ? forward : right, normal).normalized();
}
Vector3 Vector3::SmoothDamp(Vector3 v, Vector3 target, Vector3& velocity, float time, float step) {
    return Damp(v, target, velocity, time, step, [](Vector3 way, Vector3 over) { return Dot(way, over) > 0; });
}
Vector3 Vector3::Slerp(Vector3 a, Vector3 b, float t) {
    t = Clamp01(t);
    float la = a.length(), lb = b.length();
    if (la < 0.00001f || lb < 0.00001f) return LerpUnclamped(a, b, t);
    Quaternion turn = Quaternion::Slerp(Quaternion::identity, Quaternion::FromToRotation(a, b), t);
    return turn * (a / la) * engine::LerpUnclamped(la, lb, t);
}
Vector3 Vector3::RotateTowards(Vector3 v, Vector3 target, float degrees, float step) {
    float angle = Angle(v, target), lv = v.length(), lt = target.length();
    if (lv < 0.00001f || lt < 0.00001f) return MoveTowards(v, target, step);
    Quaternion turn = angle < 0.00001f ? Quaternion() : Quaternion::Slerp({}, Quaternion::FromToRotation(v, target), degrees / angle);
    return turn * (v / lv) * engine::MoveTowards(lv, lt, step);
}

// ---- rotations ---------------------------------------------------------------------------------------------------------------

Quaternion operator*(Quaternion a, Quaternion b) {
    return {a.w * b.x + a.x * b.w + a.y * b.z - a.z * b.y, a.w * b.y + a.y * b.w + a.z * b.x - a.x * b.z,
            a.w * b.z + a.z * b.w + a.x * b.y - a.y * b.x, a.w * b.w - a.x * b.x - a.y * b.y - a.z * b.z};
}
Vector3 operator*(Quaternion q, Vector3 v) {
    Vector3 axis(q.x, q.y, q.z), t = 2 * Vector3::Cross(axis, v);
    return v + q.w * t + Vector3::Cross(axis, t);
}
Quaternion Quaternion::normalized() const {
    float l = std::sqrt(Dot(*this, *this));
    return l < 1e-12f ? Quaternion() : Quaternion(x / l, y / l, z / l, w / l);
}
Quaternion Quaternion::AngleAxis(float degrees, Vector3 axis) {
    axis = axis.normalized() * std::sin(degrees * DegToRad / 2);
    return axis.lengthSquared() == 0 ? Quaternion() : Quaternion(axis.x, axis.y, axis.z, std::cos(degrees * DegToRad / 2));
}
Quaternion Quaternion::Euler(Vector3 v) {
    v *= DegToRad / 2;
    return Quaternion(0, std::sin(v.y), 0, std::cos(v.y)) * Quaternion(std::sin(v.x), 0, 0, std::cos(v.x)) *
           Quaternion(0, 0, std::sin(v.z), std::cos(v.z));
}
Vector3 Quaternion::eulerAngles() const {
    // the rows of the rotation's matrix that Euler's order leaves readable
    float sinX = 2 * (w * x - y * z);
    Vector3 e;
    if (std::fabs(sinX) > 0.999999f)
        e = {std::copysign(90.f, sinX), std::atan2(2 * (w * y - x * z), 1 - 2 * (y * y + z * z)) * RadToDeg, 0};
    else
        e = {std::asin(sinX) * RadToDeg, std::atan2(2 * (w * y + x * z), 1 - 2 * (x * x + y * y)) * RadToDeg,
             std::atan2(2 * (w * z + x * y), 1 - 2 * (x * x + z * z)) * RadToDeg};
    for (int i = 0; i < 3; ++i) {
        if (e[i] < 0) e[i] += 360;
        if (e[i] >= 360) e[i] = 0;
    }
    return e;
}
static Quaternion FromAxes(Vector3 x, Vector3 y, Vector3 z) {
    float trace = x.x + y.y + z.z;
    if (trace > 0) {
        float s = std::sqrt(trace + 1) * 2;
        return {(y.z - z.y) / s, (z.x - x.z) / s, (x.y - y.x) / s, s / 4};
    }
    if (x.x > y.y && x.x > z.z) {
        float s = std::sqrt(1 + x.x - y.y - z.z) * 2;
        return {s / 4, (y.x + x.y) / s, (z.x + x.z) / s, (y.z - z.y) / s};
    }
    if (y.y > z.z) {
        float s = std::sqrt(1 + y.y - x.x - z.z) * 2;
        return {(y.x + x.y) / s, s / 4, (z.y + y.z) / s, (z.x - x.z) / s};
    }
    float s = std::sqrt(1 + z.z - x.x - y.y) * 2;
    return {(z.x + x.z) / s, (z.y + y.z) / s, s / 4, (x.y - y.x) / s};
}
Quaternion Quaternion::LookRotation(Vector3 forward, Vector3 up) {
    Vector3 z = forward.normalized(), x = Vector3::Cross(up, z).normalized();
    if (z.lengthSquared() == 0) return {};
    if (x.lengthSquared() == 0) return FromToRotation(Vector3::forward, z);
    return FromAxes(x, Vector3::Cross(z, x), z).normalized();
}
Quaternion Quaternion::FromToRotation(Vector3 from, Vector3 to) {
    from = from.normalized();
    to = to.normalized();
    float dot = Vector3::Dot(from, to);
    if (from.lengthSquared() == 0 || to.lengthSquared() == 0) return {};
    if (dot < -0.999999f) {  // half a turn about any axis across
        Vector3 axis = Vector3::Cross(Vector3::right, from);
        if (axis.lengthSquared() < 1e-6f) axis = Vector3::Cross(Vector3::up, from);
        return AngleAxis(180, axis);
    }
    Vector3 c = Vector3::Cross(from, to);
    return Quaternion(c.x, c.y, c.z, 1 + dot).normalized();
}
Quaternion Quaternion::Slerp(Quaternion a, Quaternion b, float t) {
    t = Clamp01(t);
    float dot = Dot(a, b);
    if (dot < 0) {
        b = {-b.x, -b.y, -b.z, -b.w};
        dot = -dot;
    }
    if (dot > 0.9995f) return Lerp(a, b, t);
    float angle = std::acos(dot), s = std::sin(angle), wa = std::sin((1 - t) * angle) / s, wb = std::sin(t * angle) / s;
    return {a.x * wa + b.x * wb, a.y * wa + b.y * wb, a.z * wa + b.z * wb, a.w * wa + b.w * wb};
}
Quaternion Quaternion::Lerp(Quaternion a, Quaternion b, float t) {
    t = Clamp01(t);
    float s = Dot(a, b) < 0 ? -t : t;
    return Quaternion(a.x * (1 - t) + b.x * s, a.y * (1 - t) + b.y * s, a.z * (1 - t) + b.z * s, a.w * (1 - t) + b.w * s).normalized();
}
float Quaternion::Angle(Quaternion a, Quaternion b) {
    float dot = std::min(std::fabs(Dot(a, b)), 1.f);
    return dot > 0.999999f ? 0 : std::acos(dot) * 2 * RadToDeg;
}
Quaternion Quaternion::RotateTowards(Quaternion q, Quaternion target, float degrees) {
    float angle = Angle(q, target);
    return angle == 0 ? target : Slerp(q, target, degrees / angle);
}
void Quaternion::ToAngleAxis(float& degrees, Vector3& axis) const {
    Quaternion q = w < 0 ? Quaternion(-x, -y, -z, -w) : *this;
    degrees = 2 * std::acos(std::min(q.w, 1.f)) * RadToDeg;
    axis = Vector3(q.x, q.y, q.z).normalized();
    if (axis.lengthSquared() == 0) axis = Vector3::right;
}

// ---- matrices ----------------------------------------------------------------------------------------------------------------

Matrix4 operator*(const Matrix4& a, const Matrix4& b) {
    Matrix4 r;
    for (int c = 0; c < 4; ++c)
        for (int i = 0; i < 4; ++i)
            r.m[c * 4 + i] = a.m[i] * b.m[c * 4] + a.m[4 + i] * b.m[c * 4 + 1] + a.m[8 + i] * b.m[c * 4 + 2] + a.m[12 + i] * b.m[c * 4 + 3];
    return r;
}
Vector4 operator*(const Matrix4& a, Vector4 v) {
    Vector4 r;
    for (int i = 0; i < 4; ++i) r[i] = a.m[i] * v.x + a.m[4 + i] * v.y + a.m[8 + i] * v.z + a.m[12 + i] * v.w;
    return r;
}
Vector3 Matrix4::MultiplyPoint3x4(Vector3 p) const { return column(0) * p.x + column(1) * p.y + column(2) * p.z + column(3); }
Vector3 Matrix4::MultiplyVector(Vector3 v) const { return column(0) * v.x + column(1) * v.y + column(2) * v.z; }
Vector3 Matrix4::MultiplyPoint(Vector3 p) const {
    Vector4 r = *this * Vector4(p, 1);
    return Vector3(r.x, r.y, r.z) / r.w;
}
Matrix4 Matrix4::transpose() const {
    Matrix4 r;
    for (int i = 0; i < 16; ++i) r.m[i] = m[i % 4 * 4 + i / 4];
    return r;
}
Matrix4 Matrix4::inverse() const {
    double a[4][8] = {};
    for (int i = 0; i < 4; ++i) {
        for (int c = 0; c < 4; ++c) a[i][c] = m[c * 4 + i];
        a[i][4 + i] = 1;
    }
    for (int c = 0; c < 4; ++c) {
        int best = c;
        for (int i = c + 1; i < 4; ++i)
            if (std::fabs(a[i][c]) > std::fabs(a[best][c])) best = i;
        if (a[best][c] == 0) return Matrix4{{0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0}};  // something is flat
        std::swap(a[c], a[best]);
        for (int k = 7; k >= c; --k) a[c][k] /= a[c][c];
        for (int i = 0; i < 4; ++i)
            if (i != c)
                for (int k = 7; k >= c; --k) a[i][k] -= a[i][c] * a[c][k];
    }
    Matrix4 r;
    for (int i = 0; i < 4; ++i)
        for (int c = 0; c < 4; ++c) r.m[c * 4 + i] = float(a[i][4 + c]);
    return r;
}
Vector3 Matrix4::scale() const {
    bool mirrored = Vector3::Dot(Vector3::Cross(column(0), column(1)), column(2)) < 0;
    return {mirrored ? -column(0).length() : column(0).length(), column(1).length(), column(2).length()};
}
Quaternion Matrix4::rotation() const { return Quaternion::LookRotation(column(2), column(1)); }
Matrix4 Matrix4::TRS(Vector3 p, Quaternion q, Vector3 s) {
    Vector3 x = q * Vector3(s.x, 0), y = q * Vector3(0, s.y), z = q * Vector3(0, 0, s.z);
    return {{x.x, x.y, x.z, 0, y.x, y.y, y.z, 0, z.x, z.y, z.z, 0, p.x, p.y, p.z, 1}};
}
Matrix4 Matrix4::Perspective(float fieldOfView, float aspect, float near, float far) {
    float f = 1 / std::tan(fieldOfView * DegToRad / 2), d = far - near;
    return {{f / aspect, 0, 0, 0, 0, f, 0, 0, 0, 0, (far + near) / d, 1, 0, 0, -2 * far * near / d, 0}};
}
Matrix4 Matrix4::Orthographic(float h, float aspect, float near, float far) {
    float d = far - near;
    return {{1 / (h * aspect), 0, 0, 0, 0, 1 / h, 0, 0, 0, 0, 2 / d, 0, 0, 0, -(far + near) / d, 1}};
}

// ---- shapes ------------------------------------------------------------------------------------------------------------------

bool Plane::Raycast(Ray ray, float& enter) const {
    float along = Vector3::Dot(ray.direction, normal);
    enter = std::fabs(along) < 1e-6f ? 0 : -GetDistanceToPoint(ray.origin) / along;
    return enter > 0;
}
bool Bounds::Contains(Vector3 p) const { return Intersects({p, {}}); }
bool Bounds::Intersects(const Bounds& b) const {
    for (int i = 0; i < 3; ++i)
        if (std::fabs(center[i] - b.center[i]) * 2 > size[i] + b.size[i]) return false;
    return true;
}

static uint8_t Byte(float v) { return uint8_t(Clamp01(v) * 255 + 0.5f); }
Color32::Color32(Color c) : r(Byte(c.r)), g(Byte(c.g)), b(Byte(c.b)), a(Byte(c.a)) {}
Color32 Color32::Lerp(Color32 a, Color32 b, float t) {
    t = Clamp01(t);
    auto mix = [t](uint8_t from, uint8_t to) { return uint8_t(from + (to - from) * t); };
    return {mix(a.r, b.r), mix(a.g, b.g), mix(a.b, b.b), mix(a.a, b.a)};
}

static float ToLinear(float v) { return v <= 0.04045f ? v / 12.92f : std::pow((v + 0.055f) / 1.055f, 2.4f); }
static float ToGamma(float v) { return v <= 0.0031308f ? v * 12.92f : 1.055f * std::pow(v, 1 / 2.4f) - 0.055f; }
Color Color::linear() const { return {ToLinear(r), ToLinear(g), ToLinear(b), a}; }
Color Color::gamma() const { return {ToGamma(r), ToGamma(g), ToGamma(b), a}; }
Color Color::Lerp(Color a, Color b, float t) { return LerpUnclamped(a, b, Clamp01(t)); }
Color Color::LerpUnclamped(Color a, Color b, float t) {
    return {a.r + (b.r - a.r) * t, a.g + (b.g - a.g) * t, a.b + (b.b - a.b) * t, a.a + (b.a - a.a) * t};
}
Color Color::FromHSV(float h, float s, float v) {
    auto part = [&](float n) {
        float k = std::fmod(n + h * 6, 6.f);
        return v - v * s * Clamp01(std::min(k, 4 - k));
    };
    return {part(5), part(3), part(1)};
}
void Color::ToHSV(float& h, float& s, float& v) const {
    v = std::max({r, g, b});
    float d = v - std::min({r, g, b});
    s = v == 0 ? 0 : d / v;
    h = d == 0 ? 0 : (v == r ? (g - b) / d : v == g ? 2 + (b - r) / d : 4 + (r - g) / d) / 6;
    if (h < 0) h += 1;
}

float Curve::Evaluate(float time) const {
    if (keys.empty()) return 0;
    if (!(time > keys.front().time)) return keys.front().value;
    if (!(time < keys.back().time)) return keys.back().value;  // also where one is no number
    auto b = std::upper_bound(keys.begin(), keys.end(), time, [](float t, const Key&k) { return t < k.time; }), a = b - 1;
    if (std::isinf(a->outTangent) || std::isinf(b->inTangent)) return a->value;  // a step
    float d = b->time - a->time, t = (time - a->time) / d, t2 = t * t, t3 = t2 * t;
    return (2 * t3 - 3 * t2 + 1) * a->value + (t3 - 2 * t2 + t) * d * a->outTangent + (t3 - t2) * d * b->inTangent +
           (3 * t2 - 2 * t3) * b->value;
}
void Curve::AddKey(float time, float value) {
    const int i = int(std::ranges::lower_bound(keys, time, {}, &Key::time) - keys.begin());
    keys.insert(keys.begin() + i, {time, value});
    for (int k = std::max(i - 1, 0); k <= std::min(i + 1, int(keys.size()) - 1); ++k) SmoothTangents(k);
}
void Curve::SmoothTangents(int i) {
    if (i < 0 || i >= int(keys.size())) return;
    auto slope = [&](int a, int b) {
        return keys[b].time > keys[a].time ? (keys[b].value - keys[a].value) / (keys[b].time - keys[a].time) : 0;
    };
    int last = int(keys.size()) - 1;
    float s = last == 0 ? 0 : i == 0 ? slope(0, 1) : i == last ? slope(i - 1, i) : (slope(i - 1, i) + slope(i, i + 1)) / 2;
    keys[i].inTangent = keys[i].outTangent = s;
}
Curve Curve::Linear(float t0, float v0, float t1, float v1) {
    float s = t1 > t0 ? (v1 - v0) / (t1 - t0) : 0;
    return {{{t0, v0, s, s}, {t1, v1, s, s}}};
}
Curve Curve::EaseInOut(float t0, float v0, float t1, float v1) { return {{{t0, v0}, {t1, v1}}}; }

}
