#ifndef ENGINE_MATH_MATH_H
#define ENGINE_MATH_MATH_H
#include <cmath>
#include <compare>
#include <concepts>
#include <cstdint>
#include <type_traits>
#include <vector>

// Vectors, rotations and shapes. x points right, y up, z forward; angles are degrees.
// A positive turn about x takes forward to down, about y forward to right.
namespace engine {

constexpr float Pi = 3.14159265f, DegToRad = Pi / 180, RadToDeg = 180 / Pi, Infinity = INFINITY;

inline float Clamp(float v, float low, float high) { return v < low ? low : v > high ? high : v; }
inline int Clamp(int v, int low, int high) { return v < low ? low : v > high ? high : v; }
template<class V, class L, class H, class T = std::common_type_t<V, L, H>>  // one fraction among them is enough: Clamp(0.5 * t, 0, 1)
requires std::is_floating_point_v<T> T Clamp(V v, L low, H high) { return T(v) < T(low) ? T(low) : T(v) > T(high) ? T(high) : T(v); }
inline float Clamp01(float v) { return Clamp(v, 0.f, 1.f); }
inline float Lerp(float a, float b, float t) { return a + (b - a) * Clamp01(t); }
inline float LerpUnclamped(float a, float b, float t) { return a + (b - a) * t; }
float InverseLerp(float a, float b, float v);  // clamped; 0 when a equals b
float MoveTowards(float v, float target, float step);
float DeltaAngle(float from, float to);  // -180 to 180
float Repeat(float t, float length);     // [0, length)
float PingPong(float t, float length);   // 0 → length → 0
float SmoothStep(float a, float b, float t);
float SmoothDamp(float v, float target, float& velocity, float time, float step);
bool Approximately(float a, float b);
int RoundToInt(float v);  // halves to the even neighbour
inline int FloorToInt(float v) { return int(std::floor(v)); }
inline int CeilToInt(float v) { return int(std::ceil(v)); }
inline float Sign(float v) { return v < 0 ? -1.f : 1.f; }

struct Vector3;
struct Vector2 {
    float x = 0, y = 0;

    constexpr Vector2() = default;
    constexpr Vector2& operator=(const Vector2&) & = default;  // not to a temporary: `t->position() = v` would do nothing
    constexpr Vector2(float x, float y) : x(x), y(y) {}
    constexpr Vector2(const Vector3& v);

    float length() const { return std::sqrt(x * x + y * y); }
    float lengthSquared() const { return x * x + y * y; }
    Vector2 normalized() const;  // zero when shorter than 0.00001
    float operator[](int i) const { return i ? y : x; }
    float& operator[](int i) { return i ? y : x; }

    static const Vector2 zero, one, up, down, left, right;
    static float Dot(Vector2 a, Vector2 b) { return a.x * b.x + a.y * b.y; }
    static float Distance(Vector2 a, Vector2 b);
    static float Angle(Vector2 a, Vector2 b);            // 0 to 180
    static float SignedAngle(Vector2 from, Vector2 to);  // counter-clockwise is positive
    static Vector2 Lerp(Vector2 a, Vector2 b, float t);
    static Vector2 LerpUnclamped(Vector2 a, Vector2 b, float t);
    static Vector2 ClampLength(Vector2 v, float most);
    static Vector2 MoveTowards(Vector2 v, Vector2 target, float step);
    static Vector2 Reflect(Vector2 v, Vector2 normal);
    static Vector2 Perpendicular(Vector2 v) { return {-v.y, v.x}; }
    static Vector2 SmoothDamp(Vector2 v, Vector2 target, Vector2& velocity, float time, float step);
};

struct Vector3 {
    float x = 0, y = 0, z = 0;

    constexpr Vector3() = default;
    constexpr Vector3& operator=(const Vector3&) & = default;
    constexpr Vector3(float x, float y, float z = 0) : x(x), y(y), z(z) {}
    constexpr Vector3(Vector2 v, float z = 0) : x(v.x), y(v.y), z(z) {}

    float length() const { return std::sqrt(lengthSquared()); }
    float lengthSquared() const { return x * x + y * y + z * z; }
    Vector3 normalized() const;  // zero when shorter than 0.00001
    float operator[](int i) const { return (&x)[i]; }
    float& operator[](int i) { return (&x)[i]; }

    static const Vector3 zero, one, up, down, left, right, forward, back;
    static float Dot(Vector3 a, Vector3 b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
    static Vector3 Cross(Vector3 a, Vector3 b) { return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x}; }
    static float Distance(Vector3 a, Vector3 b);
    static float Angle(Vector3 a, Vector3 b);  // 0 to 180
    static float SignedAngle(Vector3 from, Vector3 to, Vector3 axis);
    static Vector3 Lerp(Vector3 a, Vector3 b, float t);
    static Vector3 LerpUnclamped(Vector3 a, Vector3 b, float t);
    static Vector3 Slerp(Vector3 a, Vector3 b, float t);  // turns the direction, blends the length
    static Vector3 MoveTowards(Vector3 v, Vector3 target, float step);
    static Vector3 RotateTowards(Vector3 v, Vector3 target, float degrees, float step);
    static Vector3 Reflect(Vector3 v, Vector3 normal);
    static Vector3 Project(Vector3 v, Vector3 on);
    static Vector3 ProjectOnPlane(Vector3 v, Vector3 normal);
    static Vector3 ClampLength(Vector3 v, float most);
    // Both get length 1, the tangent at a right angle to the normal; one without a direction of its own gets any such.
    static void OrthoNormalize(Vector3& normal, Vector3& tangent);
    static Vector3 SmoothDamp(Vector3 v, Vector3 target, Vector3& velocity, float time, float step);
    static Vector3 Min(Vector3 a, Vector3 b) { return {std::fmin(a.x, b.x), std::fmin(a.y, b.y), std::fmin(a.z, b.z)}; }
    static Vector3 Max(Vector3 a, Vector3 b) { return {std::fmax(a.x, b.x), std::fmax(a.y, b.y), std::fmax(a.z, b.z)}; }
};
constexpr Vector2::Vector2(const Vector3& v) : x(v.x), y(v.y) {}

struct Vector4 {
    float x = 0, y = 0, z = 0, w = 0;
    constexpr Vector4() = default;
    constexpr Vector4(float x, float y, float z, float w) : x(x), y(y), z(z), w(w) {}
    constexpr Vector4(Vector3 v, float w = 0) : x(v.x), y(v.y), z(v.z), w(w) {}
    float operator[](int i) const { return (&x)[i]; }
    float& operator[](int i) { return (&x)[i]; }
};

// Cells of grids.
struct Vector2Int {
    int x = 0, y = 0;
    constexpr operator Vector2() const { return {float(x), float(y)}; }
    constexpr Vector2Int operator+(Vector2Int b) const { return {x + b.x, y + b.y}; }
    constexpr Vector2Int operator-(Vector2Int b) const { return {x - b.x, y - b.y}; }
    constexpr Vector2Int operator*(int f) const { return {x * f, y * f}; }
    constexpr Vector2 operator*(std::floating_point auto f) const { return {x * float(f), y * float(f)}; }
    constexpr Vector2Int& operator+=(Vector2Int b) { return *this = *this + b; }
    auto operator<=>(const Vector2Int&) const = default;
};
struct Vector3Int {
    int x = 0, y = 0, z = 0;
    constexpr operator Vector3() const { return {float(x), float(y), float(z)}; }
    constexpr Vector3Int operator+(Vector3Int b) const { return {x + b.x, y + b.y, z + b.z}; }
    constexpr Vector3Int operator-(Vector3Int b) const { return {x - b.x, y - b.y, z - b.z}; }
    constexpr Vector3Int operator*(int f) const { return {x * f, y * f, z * f}; }
    constexpr Vector3 operator*(std::floating_point auto f) const { return {x * float(f), y * float(f), z * float(f)}; }
    constexpr Vector3Int& operator+=(Vector3Int b) { return *this = *this + b; }
    auto operator<=>(const Vector3Int&) const = default;
};

// Sums and products go by component; == means nearly equal: closer than 0.00001.
constexpr Vector2 operator+(Vector2 a, Vector2 b) { return {a.x + b.x, a.y + b.y}; }
constexpr Vector2 operator-(Vector2 a, Vector2 b) { return {a.x - b.x, a.y - b.y}; }
constexpr Vector2 operator*(Vector2 a, Vector2 b) { return {a.x * b.x, a.y * b.y}; }
constexpr Vector2 operator*(Vector2 a, float f) { return {a.x * f, a.y * f}; }
constexpr Vector2 operator*(float f, Vector2 a) { return a * f; }
constexpr Vector2 operator/(Vector2 a, float f) { return {a.x / f, a.y / f}; }
constexpr Vector2 operator-(Vector2 a) { return {-a.x, -a.y}; }
constexpr Vector2& operator+=(Vector2& a, Vector2 b) { return a = a + b; }
constexpr Vector2& operator-=(Vector2& a, Vector2 b) { return a = a - b; }
constexpr Vector2& operator*=(Vector2& a, float f) { return a = a * f; }
constexpr Vector2& operator/=(Vector2& a, float f) { return a = a / f; }
constexpr bool operator==(Vector2 a, Vector2 b) {
    a -= b;
    return a.x * a.x + a.y * a.y < 9.9999994e-11f;
}

constexpr Vector3 operator+(Vector3 a, Vector3 b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
constexpr Vector3 operator-(Vector3 a, Vector3 b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
constexpr Vector3 operator*(Vector3 a, Vector3 b) { return {a.x * b.x, a.y * b.y, a.z * b.z}; }
constexpr Vector3 operator*(Vector3 a, float f) { return {a.x * f, a.y * f, a.z * f}; }
constexpr Vector3 operator*(float f, Vector3 a) { return a * f; }
constexpr Vector3 operator/(Vector3 a, float f) { return {a.x / f, a.y / f, a.z / f}; }
constexpr Vector3 operator-(Vector3 a) { return {-a.x, -a.y, -a.z}; }
constexpr Vector3& operator+=(Vector3& a, Vector3 b) { return a = a + b; }
constexpr Vector3& operator-=(Vector3& a, Vector3 b) { return a = a - b; }
constexpr Vector3& operator*=(Vector3& a, float f) { return a = a * f; }
constexpr Vector3& operator/=(Vector3& a, float f) { return a = a / f; }
constexpr bool operator==(Vector3 a, Vector3 b) {
    a -= b;
    return a.x * a.x + a.y * a.y + a.z * a.z < 9.9999994e-11f;
}

constexpr Vector4 operator+(Vector4 a, Vector4 b) { return {a.x + b.x, a.y + b.y, a.z + b.z, a.w + b.w}; }
constexpr Vector4 operator-(Vector4 a, Vector4 b) { return {a.x - b.x, a.y - b.y, a.z - b.z, a.w - b.w}; }
constexpr Vector4 operator*(Vector4 a, Vector4 b) { return {a.x * b.x, a.y * b.y, a.z * b.z, a.w * b.w}; }
constexpr Vector4 operator*(Vector4 a, float f) { return {a.x * f, a.y * f, a.z * f, a.w * f}; }
constexpr Vector4 operator*(float f, Vector4 a) { return a * f; }
constexpr Vector4 operator/(Vector4 a, float f) { return {a.x / f, a.y / f, a.z / f, a.w / f}; }
constexpr Vector4 operator-(Vector4 a) { return {-a.x, -a.y, -a.z, -a.w}; }
constexpr Vector4& operator+=(Vector4& a, Vector4 b) { return a = a + b; }
constexpr Vector4& operator-=(Vector4& a, Vector4 b) { return a = a - b; }
constexpr Vector4& operator*=(Vector4& a, float f) { return a = a * f; }
constexpr Vector4& operator/=(Vector4& a, float f) { return a = a / f; }
constexpr bool operator==(Vector4 a, Vector4 b) {
    a -= b;
    return a.x * a.x + a.y * a.y + a.z * a.z + a.w * a.w < 9.9999994e-11f;
}

inline constexpr Vector2 Vector2::zero{0, 0}, Vector2::one{1, 1}, Vector2::up{0, 1}, Vector2::down{0, -1}, Vector2::left{-1, 0},
    Vector2::right{1, 0};
inline constexpr Vector3 Vector3::zero{0, 0, 0}, Vector3::one{1, 1, 1}, Vector3::up{0, 1, 0}, Vector3::down{0, -1, 0},
    Vector3::left{-1, 0, 0}, Vector3::right{1, 0, 0}, Vector3::forward{0, 0, 1}, Vector3::back{0, 0, -1};

struct Quaternion {
    float x = 0, y = 0, z = 0, w = 1;

    constexpr Quaternion() = default;
    constexpr Quaternion& operator=(const Quaternion&) & = default;
    constexpr Quaternion(float x, float y, float z, float w) : x(x), y(y), z(z), w(w) {}

    Vector3 eulerAngles() const;  // each in [0, 360)
    Quaternion normalized() const;
    constexpr Quaternion inverse() const { return {-x, -y, -z, w}; }

    static const Quaternion identity;
    static Quaternion Euler(Vector3 degrees);  // about z first, then x, then y
    static Quaternion Euler(float x, float y, float z) { return Euler({x, y, z}); }
    static Quaternion AngleAxis(float degrees, Vector3 axis);
    static Quaternion LookRotation(Vector3 forward, Vector3 up = Vector3::up);  // none when forward is zero
    static Quaternion FromToRotation(Vector3 from, Vector3 to);
    static Quaternion Slerp(Quaternion a, Quaternion b, float t);
    static Quaternion Lerp(Quaternion a, Quaternion b, float t);
    static Quaternion RotateTowards(Quaternion q, Quaternion target, float degrees);
    static float Angle(Quaternion a, Quaternion b);
    static constexpr float Dot(Quaternion a, Quaternion b) { return a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w; }
    void ToAngleAxis(float& degrees, Vector3& axis) const;
};
inline constexpr Quaternion Quaternion::identity{0, 0, 0, 1};
Quaternion operator*(Quaternion a, Quaternion b);  // b first, then a
Vector3 operator*(Quaternion q, Vector3 v);
inline bool operator==(Quaternion a, Quaternion b) { return Quaternion::Dot(a, b) > 0.999999f; }

// Four columns; the last one holds the place.
struct Matrix4 {
    float m[16] = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};

    float operator()(int row, int column) const { return m[column * 4 + row]; }
    float& operator()(int row, int column) { return m[column * 4 + row]; }
    Vector3 MultiplyPoint(Vector3 p) const;  // with the division by w
    Vector3 MultiplyPoint3x4(Vector3 p) const;
    Vector3 MultiplyVector(Vector3 v) const;
    Matrix4 inverse() const;
    Matrix4 transpose() const;
    Vector3 column(int i) const { return {m[i * 4], m[i * 4 + 1], m[i * 4 + 2]}; }
    Vector3 position() const { return column(3); }
    Quaternion rotation() const;
    Vector3 scale() const;

    static Matrix4 TRS(Vector3 position, Quaternion rotation, Vector3 scale);
    static Matrix4 Perspective(float fieldOfView, float aspect, float near, float far);  // looks along +z
    static Matrix4 Orthographic(float halfHeight, float aspect, float near, float far);
};
Matrix4 operator*(const Matrix4& a, const Matrix4& b);
Vector4 operator*(const Matrix4& a, Vector4 v);

struct Rect {
    float x = 0, y = 0, width = 0, height = 0;
    float xMax() const { return x + width; }
    float yMax() const { return y + height; }
    Vector2 min() const { return {x, y}; }
    Vector2 max() const { return {x + width, y + height}; }
    Vector2 size() const { return {width, height}; }
    Vector2 center() const { return {x + width / 2, y + height / 2}; }
    bool Contains(Vector2 p) const { return p.x >= x && p.x < x + width && p.y >= y && p.y < y + height; }
    bool Overlaps(Rect o) const { return o.x < xMax() && o.xMax() > x && o.y < yMax() && o.yMax() > y; }
    bool operator==(const Rect&) const = default;
};

struct Color {
    float r = 1, g = 1, b = 1, a = 1;

    constexpr Color() = default;
    constexpr Color& operator=(const Color&) & = default;
    constexpr Color(float r, float g, float b, float a = 1) : r(r), g(g), b(b), a(a) {}

    static const Color white, black, clear, red, green, blue, yellow, gray, cyan, magenta;
    static Color Lerp(Color a, Color b, float t);
    static Color LerpUnclamped(Color a, Color b, float t);
    Color linear() const;                             // from sRGB to amounts of light; alpha stays
    Color gamma() const;                              // and back
    static Color FromHSV(float h, float s, float v);  // all from 0 to 1
    void ToHSV(float& h, float& s, float& v) const;
    bool operator==(const Color&) const = default;
};
inline constexpr Color operator*(Color a, Color b) { return {a.r * b.r, a.g * b.g, a.b * b.b, a.a * b.a}; }
inline constexpr Color operator*(Color a, float f) { return {a.r * f, a.g * f, a.b * f, a.a * f}; }
inline constexpr Color Color::white{1, 1, 1}, Color::black{0, 0, 0}, Color::clear{0, 0, 0, 0}, Color::red{1, 0, 0}, Color::green{0, 1, 0},
    Color::blue{0, 0, 1}, Color::yellow{1, 0.92156863f, 0.015686275f}, Color::gray{0.5f, 0.5f, 0.5f}, Color::cyan{0, 1, 1},
    Color::magenta{1, 0, 1};

struct Color32 {
    uint8_t r = 255, g = 255, b = 255, a = 255;
    constexpr Color32() = default;
    constexpr Color32(uint8_t r, uint8_t g, uint8_t b, uint8_t a = 255) : r(r), g(g), b(b), a(a) {}
    Color32(Color c);  // rounded
    operator Color() const { return {r / 255.f, g / 255.f, b / 255.f, a / 255.f}; }
    bool operator==(const Color32&) const = default;
    static Color32 Lerp(Color32 a, Color32 b, float t);
};

struct Ray {
    Vector3 origin, direction;
    Vector3 GetPoint(float distance) const { return origin + direction * distance; }
};

struct Plane {
    Vector3 normal;
    float distance = 0;
    Plane() = default;
    Plane(Vector3 normal, Vector3 point) : normal(normal.normalized()), distance(-Vector3::Dot(this->normal, point)) {}
    bool Raycast(Ray ray, float& enter) const;  // false when the ray runs along it or away from it
    float GetDistanceToPoint(Vector3 p) const { return Vector3::Dot(normal, p) + distance; }
};

struct Bounds {
    Vector3 center, size;
    Vector3 extents() const { return size / 2; }
    Vector3 min() const { return center - size / 2; }
    Vector3 max() const { return center + size / 2; }
    void SetMinMax(Vector3 min, Vector3 max) {
        center = (min + max) / 2;
        size = max - min;
    }
    void Encapsulate(Vector3 p) { SetMinMax(Vector3::Min(min(), p), Vector3::Max(max(), p)); }
    void Encapsulate(const Bounds& b) {
        Encapsulate(b.min());
        Encapsulate(b.max());
    }
    bool Contains(Vector3 p) const;
    bool Intersects(const Bounds& b) const;
    Vector3 ClosestPoint(Vector3 p) const { return Vector3::Min(Vector3::Max(p, min()), max()); }
};

// A smooth curve through keys, each with the slopes before and after it.
struct Curve {
    struct Key {
        float time = 0, value = 0, inTangent = 0, outTangent = 0;
    };
    std::vector<Key> keys;  // by time

    float Evaluate(float time) const;      // the first and last values hold beyond the ends
    void AddKey(float time, float value);  // with smooth slopes
    void SmoothTangents(int key);
    float length() const { return keys.empty() ? 0 : keys.back().time; }
    static Curve Linear(float time0, float value0, float time1, float value1);
    static Curve EaseInOut(float time0, float value0, float time1, float value1);
};

}

#endif
