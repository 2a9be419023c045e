#pragma once
#include "engine/core/math.h"
#include <cstdint>
#include <memory>

namespace Dravo::Common {
using namespace engine;

// Numbers that are the same on every machine, so that battles can be played again: xorshift128, whose four words can be read and
// put back.
class RandomCore {
public:
    struct State { uint32_t x = 0, y = 0, z = 0, w = 0; };
    uint32_t x, y, z, w;

    explicit RandomCore(uint32_t seed = 0) { SetSeed(seed); }
    void SetSeed(uint32_t seed) { x = seed, y = x * 1812433253u + 1, z = y * 1812433253u + 1, w = z * 1812433253u + 1; }
    uint32_t GetSeed() const { return x; }                     // the seed until the first number is drawn
    State state() const { return {x, y, z, w}; }
    void state(State s) { x = s.x, y = s.y, z = s.z, w = s.w; }

    uint32_t Get() {
        uint32_t t = x ^ (x << 11);
        x = y, y = z, z = w;
        return w = w ^ (w >> 19) ^ t ^ (t >> 8);
    }
    float GetFloat() { return GetFloatFromInt(Get()); }                        // 0 to 1, both possible
    float GetSignedFloat() { float f = GetFloat(); return f + f - 1; }
    static float GetFloatFromInt(uint32_t value) { return float(value & 0x7fffff) * 0x1.000002p-23f; }
    static uint8_t GetByteFromInt(uint32_t value) { return uint8_t(value >> 15); }
};

// What is drawn from a generator; always so many numbers and in the same order.
class Random {
public:
    using Core = std::shared_ptr<RandomCore>;
    static float RangedRandom(const Core& core, float min, float max);
    static int RangedRandom(const Core& core, int min, int max);              // never `max`, unless both are equal
    static float Random01(const Core& core);
    static Vector3 RandomUnitVector(const Core& core);
    static Vector3 RandomUnitVector2(const Core& core);                        // with z = 0
    static Quaternion RandomQuaternion(const Core& core);
    static Quaternion RandomQuaternionUniformDistribution(const Core& core);
    static Vector3 RandomPointInsideCube(const Core& core, Vector3 extents);
    static Vector3 RandomPointBetweenCubes(const Core& core, Vector3 min, Vector3 max);
    static Vector3 RandomPointInsideUnitSphere(const Core& core);
    static Vector3 RanomPointInsideEllipsoid(const Core& core, Vector3 extents);
    static Vector3 RandomPointBetweenSphere(const Core& core, float minRadius, float maxRadius);
    static Vector3 RandomPointBetweenEllipsoid(const Core& core, Vector3 maxExtents, float minRange);
    static Vector2 RandomPointInsideUnitCircle(const Core& core);
    static Vector3 RandomBarycentricCoord(const Core& core);
};

}
