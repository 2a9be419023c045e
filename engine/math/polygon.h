#pragma once
#include "engine/math/math.h"

namespace engine {

// How often an outline, whose last point leads back to its first, goes round this point: against the clock, or with it below 0.
// Heights don't count.
int RoundsAbout(const auto& outline, Vector2 p) {
    int rounds = 0;
    for (size_t i = 0, n = outline.size(); i < n; ++i) {
        const Vector2 a = outline.data()[i], b = outline.data()[(i + 1) % n];
        if ((p.y < a.y) != (p.y < b.y) && p.x < a.x + (b.x - a.x) * (p.y - a.y) / (b.y - a.y)) rounds += a.y < b.y ? 1 : -1;
    }
    return rounds;
}

// Whether this point lies inside. Each line of the outline parts inside from outside, also where it crosses itself.
bool Encloses(const auto& outline, Vector2 p) { return RoundsAbout(outline, p) % 2 != 0; }

}
