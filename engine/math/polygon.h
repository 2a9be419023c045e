#pragma once
#include "engine/math/math.h"

namespace engine {

// Whether an outline, whose last point leads back to its first, goes round this point. Heights don't count.
bool Encloses(const auto& outline, Vector2 p) {
    bool inside = false;
    for (size_t i = 0, n = outline.size(); i < n; ++i) {
        const Vector2 a = outline.data()[i], b = outline.data()[(i + 1) % n];
        if ((p.y < a.y) != (p.y < b.y) && p.x < a.x + (b.x - a.x) * (p.y - a.y) / (b.y - a.y)) inside = !inside;
    }
    return inside;
}

}
