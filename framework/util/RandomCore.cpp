#include "framework/util/RandomCore.h"
#include "engine/core/describe.h"

using namespace engine;

DESCRIBE(Dravo::Common::RandomCore::State) { FIELDS(x, y, z, w) }
DESCRIBE(Dravo::Common::RandomCore) {
    using Core = Dravo::Common::RandomCore;
    FIELDS(x, y, z, w)
    VIEWS(state)
    METHODS(SetSeed, GetSeed, Get, GetFloat, GetSignedFloat, GetFloatFromInt, GetByteFromInt)
    METHOD(New, [](uint32_t seed) { return std::make_shared<Core>(seed); })
    METHOD(New, []() { return std::make_shared<Core>(); })
}
DESCRIBE(Dravo::Common::Random) {
    OVERLOAD(RangedRandom, int(const Self::Core&, int, int))
    OVERLOAD(RangedRandom, float(const Self::Core&, float, float))
    METHODS(Random01, RandomUnitVector, RandomUnitVector2, RandomQuaternion, RandomQuaternionUniformDistribution, RandomPointInsideCube,
        RandomPointBetweenCubes, RandomPointInsideUnitSphere, RanomPointInsideEllipsoid, RandomPointBetweenSphere, RandomPointBetweenEllipsoid,
        RandomPointInsideUnitCircle, RandomBarycentricCoord)
}

namespace Dravo::Common {

static constexpr float turn = 6.2831855f, third = 0.33333334f;

float Random::RangedRandom(const Core& core, float min, float max) {
    float f = core->GetFloat();
    return f * min + (1 - f) * max;
}
int Random::RangedRandom(const Core& core, int min, int max) {
    if (min < max) return int(uint32_t(min) + core->Get() % (uint32_t(max) - uint32_t(min)));
    if (min > max) return int(uint32_t(min) - core->Get() % (uint32_t(min) - uint32_t(max)));
    return min;
}
float Random::Random01(const Core& core) { return core->GetFloat(); }

Vector3 Random::RandomUnitVector(const Core& core) {
    float h = core->GetSignedFloat(), angle = RangedRandom(core, 0.f, turn), r = std::sqrt(1 - h * h);
    return {r * std::cos(angle), r * std::sin(angle), h};
}
Vector3 Random::RandomUnitVector2(const Core& core) {
    float angle = RangedRandom(core, 0.f, turn);
    return {std::cos(angle), std::sin(angle), 0};
}

static Quaternion WithPositiveW(float x, float y, float z, float w) { return w < 0 ? Quaternion(-x, -y, -z, -w) : Quaternion(x, y, z, w); }
Quaternion Random::RandomQuaternion(const Core& core) {
    float v[4];
    for (float& f : v) f = RangedRandom(core, -1.f, 1.f);
    float scale = 1 / std::sqrt(v[0] * v[0] + v[1] * v[1] + v[2] * v[2] + v[3] * v[3]);
    return WithPositiveW(v[0] * scale, v[1] * scale, v[2] * scale, v[3] * scale);
}
Quaternion Random::RandomQuaternionUniformDistribution(const Core& core) {
    float u = RangedRandom(core, 0.f, 1.f), first = RangedRandom(core, 0.f, turn), second = RangedRandom(core, 0.f, turn);
    float a = std::sqrt(1 - u), b = std::sqrt(u);
    return WithPositiveW(a * std::sin(first), a * std::cos(first), b * std::sin(second), b * std::cos(second));
}

Vector3 Random::RandomPointInsideCube(const Core& core, Vector3 extents) {
    Vector3 p;
    for (int i = 0; i < 3; ++i) p[i] = RangedRandom(core, -extents[i], extents[i]);
    return p;
}
Vector3 Random::RandomPointBetweenCubes(const Core& core, Vector3 min, Vector3 max) {
    Vector3 p;
    for (int i = 0; i < 3; ++i) {
        float s = core->GetSignedFloat(), d = s * (max[i] - min[i]);
        p[i] = s > 0 ? min[i] + d : d - min[i];
    }
    return p;
}
Vector3 Random::RandomPointInsideUnitSphere(const Core& core) {
    Vector3 v = RandomUnitVector(core);
    return v * std::pow(Random01(core), third);
}
Vector3 Random::RanomPointInsideEllipsoid(const Core& core, Vector3 extents) {
    Vector3 p = RandomPointInsideUnitSphere(core);
    return {extents.x * p.x, extents.y * p.y, extents.z * p.z};
}
Vector3 Random::RandomPointBetweenSphere(const Core& core, float minRadius, float maxRadius) {
    Vector3 v = RandomUnitVector(core);
    return v * ((maxRadius - minRadius) * std::pow(core->GetFloat(), third) + minRadius);
}
Vector3 Random::RandomPointBetweenEllipsoid(const Core& core, Vector3 maxExtents, float minRange) {
    Vector3 v = RandomUnitVector(core);
    float a = std::pow(RangedRandom(core, minRange, 1.f), third);
    return {maxExtents.x * v.x * a, maxExtents.y * v.y * a, maxExtents.z * v.z * a};
}
Vector2 Random::RandomPointInsideUnitCircle(const Core& core) {
    Vector3 v = RandomUnitVector2(core);
    float a = std::sqrt(core->GetFloat());
    return {v.x * a, v.y * a};
}
Vector3 Random::RandomBarycentricCoord(const Core& core) {
    float a = core->GetFloat(), b = core->GetFloat();
    if (a + b > 1) a = 1 - a, b = 1 - b;
    return {a, b, 1 - a - b};
}

}
