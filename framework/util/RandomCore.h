#pragma once
#include "engine/math/math.h"
#include <cstdint>
#include <memory>

namespace Dravo::Common {
using namespace engine;

// Numbers that are the same on every machine, so that battles can be played again: xorshift128, whose four words can be read and
// put back.
class RandomCore : public std::enable_shared_from_this<RandomCore> {
public:
    struct State {
        uint32_t x = 0, y = 0, z = 0, w = 0;
    };
    uint32_t x, y, z, w;

    explicit RandomCore(uint32_t seed = 0);
    void SetSeed(uint32_t seed);
    uint32_t GetSeed() const;  // the seed until the first number is drawn
    State state() const { return {x, y, z, w}; }
    void state(State words);

    uint32_t Get();
    float GetFloat();  // 0 to 1, both possible
    float GetSignedFloat();
    static float GetFloatFromInt(uint32_t value);
    static uint8_t GetByteFromInt(uint32_t value);
};

// What is drawn from a generator; always so many numbers and in the same order.
class Random {
public:
    using Core = std::shared_ptr<RandomCore>;
    static float RangedRandom(const Core& core, float min, float max);
    static int RangedRandom(const Core& core, int min, int max);  // never `max`, unless both are equal
    static float Random01(const Core& core);
    static Vector3 RandomUnitVector(const Core& core);
    static Vector3 RandomUnitVector2(const Core& core);  // with z = 0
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
