#include "engine/math/random.h"
#include "engine/math/random-aside.h"
#include "engine/core/describe.h"

DESCRIBE_NAMESPACE(engine::Random) {
    FUNCTIONS(Value, InsideUnitSphere, OnUnitSphere, InsideUnitCircle, Rotation, Seed)
    // Scripts have one kind of number, so the two ranges have two names.
    METHOD(Range, [](float from, float to) { return Random::Range(from, to); })
    METHOD(RangeInt, [](int from, int to) { return Random::Range(from, to); })
}

namespace engine::Random {

static State state;
static struct {
    uint32_t aside;
    int seed;
} extras, savedExtras;  // a seed between Save and Restore is only for the moment

static uint32_t Next() {  // xorshift128
    uint32_t t = state[0] ^ (state[0] << 11);
    state = {state[1], state[2], state[3], state[3] ^ (state[3] >> 19) ^ t ^ (t >> 8)};
    return state[3];
}
void Seed(int seed) {
    uint32_t s = uint32_t(seed);
    for (auto& v : state) v = s = s * 1812433253u + 1;
    if (state == State{}) state[0] = 1;
    extras = {0, seed};
}
uint32_t Aside() { return ++extras.aside; }
int SeededWith() { return extras.seed; }
State Save() {
    savedExtras = extras;
    return state;
}
void Restore(const State& s) {
    state = s;
    extras = savedExtras;
}
static const bool seeded = (Seed(1), true);

int Range(int from, int to) { return to <= from ? from : int(from + int64_t(Next()) % (int64_t(to) - from)); }
float Value() { return float(Next() & 0x7fffff) / 0x7fffff; }
float Range(float from, float to) { return from + (to - from) * Value(); }

Vector2 InsideUnitCircle() {
    for (;;) {
        float y = Range(-1.f, 1.f), x = Range(-1.f, 1.f);
        if (Vector2 v(x, y); v.lengthSquared() <= 1) return v;
    }
}
Vector3 InsideUnitSphere() {
    for (;;) {
        float x = Range(-1.f, 1.f), y = Range(-1.f, 1.f), z = Range(-1.f, 1.f);
        if (Vector3 v(x, y, z); v.lengthSquared() <= 1) return v;
    }
}
Vector3 OnUnitSphere() {
    for (;;)
        if (Vector3 v = InsideUnitSphere().normalized(); v.lengthSquared() > 0) return v;
}
Quaternion Rotation() {
    float turn = Range(0.f, 360.f);
    return Quaternion::FromToRotation(Vector3::up, OnUnitSphere()) * Quaternion::AngleAxis(turn, Vector3::up);
}

}
