#ifndef ENGINE_MATH_RANDOM_H
#define ENGINE_MATH_RANDOM_H
#include "engine/math/math.h"
#include <array>
#include <cstdint>

// One generator for the whole process: the same seed gives the same run.
namespace engine::Random {

using State = std::array<uint32_t, 4>;

int Range(int from, int to);        // from ≤ result < to; `from` when there is nothing between
float Range(float from, float to);  // both ends possible
template<class A, class B>          // so it is for Range(0, 1.5)
requires std::is_floating_point_v<std::common_type_t<A, B>>
float Range(A from, B to) { return Range(float(from), float(to)); }
float Value();  // 0 to 1
Vector3 InsideUnitSphere();
Vector3 OnUnitSphere();
Vector2 InsideUnitCircle();
Quaternion Rotation();

void Seed(int seed);
State Save();
void Restore(const State& state);

}

#endif
