/*
 * Produces repeatable random numbers and shapes them into ranges, directions, rotations and
 * points. Every draw goes through Get, which advances the four words; GetFloat and GetSignedFloat
 * rescale its result, and the samplers build on these. Callers that share a Core share its
 * sequence, so an additional draw by one shifts what the others receive. For the same reason,
 * changing the number or order of draws in a sampler changes every replay that uses it.
 */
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
    METHOD(New, [] { return std::make_shared<Core>(); })
}
DESCRIBE(Dravo::Common::Random) {
    OVERLOAD(RangedRandom, int(const Self::Core&, int, int))
    OVERLOAD(RangedRandom, float(const Self::Core&, float, float))
    METHODS(Random01, RandomUnitVector, RandomUnitVector2, RandomQuaternion, RandomQuaternionUniformDistribution, RandomPointInsideCube,
            RandomPointBetweenCubes, RandomPointInsideUnitSphere, RanomPointInsideEllipsoid, RandomPointBetweenSphere,
            RandomPointBetweenEllipsoid, RandomPointInsideUnitCircle, RandomBarycentricCoord)
}

namespace Dravo::Common {

// Each word is derived from the one before. Seed 0 still gives 1 as the second word, so the state
// is never all zero, from which xorshift could not escape.
static RandomCore::State Seeded(uint32_t seed) {
    auto next = [](uint32_t word) { return word * 1812433253u + 1; };
    return {seed, next(seed), next(next(seed)), next(next(next(seed)))};
}

RandomCore::RandomCore(uint32_t seed) { state(Seeded(seed)); }

void RandomCore::state(State words) {
    x = words.x;
    y = words.y;
    z = words.z;
    w = words.w;
}

void RandomCore::SetSeed(uint32_t seed) {
    REPLACEABLE(SetSeed, seed);
    state(Seeded(seed));
}

uint32_t RandomCore::GetSeed() const {
    REPLACEABLE(GetSeed);
    // Get moves the words down by one, so after a draw this is the former y.
    return x;
}

uint32_t RandomCore::Get() {
    REPLACEABLE(Get);
    uint32_t t = x ^ (x << 11);
    // The new words are worked out in full before state() stores them, so w on the right is still
    // the old one. From (1, 0, 0, 0), t is 2049 and the new w is 2049 ^ 8 = 2057.
    state({y, z, w, w ^ (w >> 19) ^ t ^ (t >> 8)});
    return w;
}

float RandomCore::GetFloat() {
    REPLACEABLE(GetFloat);
    return GetFloatFromInt(Get());
}

float RandomCore::GetSignedFloat() {
    REPLACEABLE(GetSignedFloat);
    float f = GetFloat();
    // Stretches 0..1 to -1..1: 0.25 becomes -0.5.
    return f + f - 1;
}

float RandomCore::GetFloatFromInt(uint32_t value) {
    REPLACEABLE_STATIC(GetFloatFromInt, value);
    // Uses the low 23 bits. The factor is a touch above 2^-23, so that the largest value,
    // 0x7fffff, rounds to exactly 1; with 2^-23 itself it would stay below.
    return float(value & 0x7fffff) * 0x1.000002p-23f;
}

uint8_t RandomCore::GetByteFromInt(uint32_t value) {
    REPLACEABLE_STATIC(GetByteFromInt, value);
    // Takes the top eight of the 23 bits that GetFloatFromInt uses: 0x7fffff gives 255.
    return uint8_t(value >> 15);
}

// ---- samplers ------------------------------------------------------------------------------------------------------------------

static RandomCore& Need(const Random::Core& core) {
    if (!core) throw Error("There is no generator to draw from");
    return *core;
}

static constexpr float turn = 6.2831855f, third = 0.33333334f;

float Random::RangedRandom(const Core& core, float min, float max) {
    REPLACEABLE_STATIC(RangedRandom, core, min, max);
    float f = Need(core).GetFloat();
    // The draw weighs min, not max: between 0 and 10, a draw of 0.25 gives 7.5. Swapping the
    // weights would mirror every replayed result.
    return f * min + (1 - f) * max;
}

int Random::RangedRandom(const Core& core, int min, int max) {
    REPLACEABLE_STATIC(RangedRandom, core, min, max);
    // The unsigned difference holds even a span too wide for int. From -5 to 5 the span is 10, so
    // a draw of 13 leaves 3 and gives -2.
    if (min < max) return int(uint32_t(min) + Need(core).Get() % (uint32_t(max) - uint32_t(min)));
    // Reversed bounds count down from min: with 5 and 0, a draw of 7 leaves 2 and gives 3.
    if (min > max) return int(uint32_t(min) - Need(core).Get() % (uint32_t(min) - uint32_t(max)));
    // Equal bounds draw nothing, so the generator stays where it was and isn't even checked for
    // null.
    return min;
}

float Random::Random01(const Core& core) {
    REPLACEABLE_STATIC(Random01, core);
    return Need(core).GetFloat();
}

Vector3 Random::RandomUnitVector(const Core& core) {
    REPLACEABLE_STATIC(RandomUnitVector, core);
    // An even spread of heights gives an even spread over the sphere's surface. The height is
    // drawn before the angle.
    float h = Need(core).GetSignedFloat();
    float angle = RangedRandom(core, 0.f, turn);
    // Radius of the circle at that height: 0.6 gives 0.8.
    float r = std::sqrt(1 - h * h);
    return {r * std::cos(angle), r * std::sin(angle), h};
}

Vector3 Random::RandomUnitVector2(const Core& core) {
    REPLACEABLE_STATIC(RandomUnitVector2, core);
    float angle = RangedRandom(core, 0.f, turn);
    return {std::cos(angle), std::sin(angle), 0};
}

// A quaternion and its negative are the same rotation; this settles on the one whose w isn't
// negative.
static Quaternion WithPositiveW(float x, float y, float z, float w) { return w < 0 ? Quaternion(-x, -y, -z, -w) : Quaternion(x, y, z, w); }

Quaternion Random::RandomQuaternion(const Core& core) {
    REPLACEABLE_STATIC(RandomQuaternion, core);
    float v[4];
    // The four draws fill a cube, so after scaling to length 1 the rotations crowd toward its
    // corners; RandomQuaternionUniformDistribution spreads them evenly.
    for (float& f : v) f = RangedRandom(core, -1.f, 1.f);
    float scale = 1 / std::sqrt(v[0] * v[0] + v[1] * v[1] + v[2] * v[2] + v[3] * v[3]);
    return WithPositiveW(v[0] * scale, v[1] * scale, v[2] * scale, v[3] * scale);
}

Quaternion Random::RandomQuaternionUniformDistribution(const Core& core) {
    REPLACEABLE_STATIC(RandomQuaternionUniformDistribution, core);
    // Declarators are initialised from left to right, which fixes the order of the draws. As
    // arguments of one call they would have no fixed order.
    float u = RangedRandom(core, 0.f, 1.f), first = RangedRandom(core, 0.f, turn), second = RangedRandom(core, 0.f, turn);
    // The squares of a and b add up to 1, so the result has unit length without being normalised.
    float a = std::sqrt(1 - u), b = std::sqrt(u);
    return WithPositiveW(a * std::sin(first), a * std::cos(first), b * std::sin(second), b * std::cos(second));
}

Vector3 Random::RandomPointInsideCube(const Core& core, Vector3 extents) {
    REPLACEABLE_STATIC(RandomPointInsideCube, core, extents);
    Vector3 p;
    for (int i = 0; i < 3; ++i) p[i] = RangedRandom(core, -extents[i], extents[i]);
    return p;
}

Vector3 Random::RandomPointBetweenCubes(const Core& core, Vector3 min, Vector3 max) {
    REPLACEABLE_STATIC(RandomPointBetweenCubes, core, min, max);
    Vector3 p;
    for (int i = 0; i < 3; ++i) {
        float s = Need(core).GetSignedFloat(), d = s * (max[i] - min[i]);
        // The sign of s picks the side, so no axis lands strictly between -min and min. With 1 and
        // 3, s = 0.5 gives 2 and s = -0.5 gives -2.
        p[i] = s > 0 ? min[i] + d : d - min[i];
    }
    return p;
}

Vector3 Random::RandomPointInsideUnitSphere(const Core& core) {
    REPLACEABLE_STATIC(RandomPointInsideUnitSphere, core);
    Vector3 v = RandomUnitVector(core);
    // Volume grows with the cube of the radius, so the cube root keeps points from crowding at the
    // centre: 0.125 gives radius 0.5.
    return v * std::pow(Random01(core), third);
}

Vector3 Random::RanomPointInsideEllipsoid(const Core& core, Vector3 extents) {
    REPLACEABLE_STATIC(RanomPointInsideEllipsoid, core, extents);
    Vector3 p = RandomPointInsideUnitSphere(core);
    return {extents.x * p.x, extents.y * p.y, extents.z * p.z};
}

Vector3 Random::RandomPointBetweenSphere(const Core& core, float minRadius, float maxRadius) {
    REPLACEABLE_STATIC(RandomPointBetweenSphere, core, minRadius, maxRadius);
    Vector3 v = RandomUnitVector(core);
    // With radii 2 and 4, a draw of 0.125 has the root 0.5 and gives radius 3.
    return v * ((maxRadius - minRadius) * std::pow(Need(core).GetFloat(), third) + minRadius);
}

Vector3 Random::RandomPointBetweenEllipsoid(const Core& core, Vector3 maxExtents, float minRange) {
    REPLACEABLE_STATIC(RandomPointBetweenEllipsoid, core, maxExtents, minRange);
    Vector3 v = RandomUnitVector(core);
    // minRange is applied before the cube root, so it is a share of the volume: 0.125 leaves out
    // the inner half of each extent.
    float a = std::pow(RangedRandom(core, minRange, 1.f), third);
    return {maxExtents.x * v.x * a, maxExtents.y * v.y * a, maxExtents.z * v.z * a};
}

Vector2 Random::RandomPointInsideUnitCircle(const Core& core) {
    REPLACEABLE_STATIC(RandomPointInsideUnitCircle, core);
    Vector3 v = RandomUnitVector2(core);
    // Area grows with the square of the radius, hence the square root: 0.25 gives 0.5.
    float a = std::sqrt(Need(core).GetFloat());
    return {v.x * a, v.y * a};
}

Vector3 Random::RandomBarycentricCoord(const Core& core) {
    REPLACEABLE_STATIC(RandomBarycentricCoord, core);
    float a = Need(core).GetFloat(), b = Need(core).GetFloat();
    // Pairs beyond the diagonal of the unit square are mirrored back into the triangle, so no
    // third weight is negative. 0.75 and 0.5 become 0.25 and 0.5, leaving 0.25.
    if (a + b > 1) {
        a = 1 - a;
        b = 1 - b;
    }
    return {a, b, 1 - a - b};
}

}
