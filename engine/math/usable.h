#pragma once
#include "engine/core/log.h"
#include "engine/math/math.h"

// Numbers that the solvers can work with: finite, and small enough for their products to stay so.
namespace engine {

constexpr float LargestUsable = 1e9f;

inline bool Within(float most, float v) { return std::fabs(v) <= most; }  // false for what is no number
inline bool Within(float most, Vector3 v) { return Within(most, v.x) && Within(most, v.y) && Within(most, v.z); }
inline bool Within(float most, Quaternion q) { return Within(most, Vector3(q.x, q.y, q.z)) && Within(most, q.w); }

// Logs an error when one is not; the caller then leaves things as they are.
bool Usable(std::string_view what, const auto&... values) {
    if ((Within(LargestUsable, values) && ...)) return true;
    LogError(Format("{} is not finite, or too large", what));
    return false;
}

// A count of things to make, where a script or content chooses it. One that would exhaust memory or time is an Error.
inline int Bounded(int count, int most = 1'000'000) {
    if (count > most) throw Error(Format("a count of {} is more than {}", count, most));
    return count;
}

}
