#include "engine/animation/tween.h"

DESCRIBE(engine::Ease) {
    VALUES(Linear, InSine, OutSine, InOutSine, InQuad, OutQuad, InOutQuad, InCubic, OutCubic, InOutCubic, InQuart, OutQuart, InOutQuart,
           InQuint, OutQuint, InOutQuint, InExpo, OutExpo, InOutExpo, InCirc, OutCirc, InOutCirc, InElastic, OutElastic, InOutElastic,
           InBack, OutBack, InOutBack, InBounce, OutBounce, InOutBounce, InFlash)
}
DESCRIBE(engine::LoopKind) { VALUES(Restart, Yoyo, Incremental) }
DESCRIBE(engine::PathKind) { VALUES(Linear, CatmullRom) }

namespace engine {
namespace {

float Bounce(float t) {
    constexpr float n = 7.5625f, d = 2.75f;
    if (t < 1 / d) return n * t * t;
    if (t < 2 / d) {
        t -= 1.5f / d;
        return n * t * t + 0.75f;
    }
    if (t < 2.5f / d) {
        t -= 2.25f / d;
        return n * t * t + 0.9375f;
    }
    t -= 2.625f / d;
    return n * t * t + 0.984375f;
}

// The "in" form of each family; "out" is its mirror, "in and out" one after the other at half size.
float In(int family, float t, float overshoot) {
    switch (family) {
    case 0: return 1 - std::cos(t * Pi / 2);
    case 1: return t * t;
    case 2: return t * t * t;
    case 3: return t * t * t * t;
    case 4: return t * t * t * t * t;
    case 5: return t <= 0 ? 0 : std::exp2(10 * (t - 1));
    case 6: return 1 - std::sqrt(std::fmax(0.f, 1 - t * t));
    case 7: return t <= 0 ? 0 : t >= 1 ? 1 : -std::exp2(10 * (t - 1)) * std::sin((t - 1 - 0.075f) * 2 * Pi / 0.3f);
    case 8: return t * t * ((overshoot + 1) * t - overshoot);
    default: return 1 - Bounce(1 - t);
    }
}

}

float Eased(Ease kind, float t, float overshoot) {
    if (kind == Ease::Linear) return t;
    if (kind == Ease::InFlash) {  // there and back `overshoot` times, ever further, and once more to stay
        int turns = std::max(1, int(overshoot));
        float leg = t * turns, share = leg - std::floor(leg);
        if (t >= 1) return 1;
        return int(leg) % 2 ? (1 - share) * t : share * t;
    }
    int family = (int(kind) - 1) / 3;
    switch ((int(kind) - 1) % 3) {
    case 0: return In(family, t, overshoot);
    case 1: return 1 - In(family, 1 - t, overshoot);
    default:
        if (family == 8) overshoot *= 1.525f;
        return t < 0.5f ? In(family, 2 * t, overshoot) / 2 : 1 - In(family, 2 - 2 * t, overshoot) / 2;
    }
}

}
