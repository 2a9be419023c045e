#include "engine/math/gradient.h"

namespace engine {

DESCRIBE(Gradient::ColorKey) { FIELDS(color, time) }
DESCRIBE(Gradient::AlphaKey) { FIELDS(alpha, time) }
DESCRIBE(Gradient) {
    FIELDS(colorKeys, alphaKeys)
    METHODS(Evaluate, SetKeys)
}

Gradient::Gradient(Color start, Color end) : colorKeys{{start, 0}, {end, 1}}, alphaKeys{{start.a, 0}, {end.a, 1}} {}

// The two keys around a time and the way between them; the ends hold beyond the first and the last.
template<class K> static float Between(const List<K>& keys, float time, const K*& a, const K*& b) {
    a = b = &keys[0];
    for (auto& k : keys) {
        a = b;
        b = &k;
        if (k.time >= time) break;
    }
    return b->time > a->time ? Clamp01((time - a->time) / (b->time - a->time)) : 1;
}

Color Gradient::Evaluate(float time) const {
    Color c;
    if (!colorKeys.empty()) {
        const ColorKey *a, *b;
        float t = Between(colorKeys, time, a, b);
        c = Color::Lerp(a->color, b->color, t);
    }
    c.a = 1;
    if (!alphaKeys.empty()) {
        const AlphaKey *a, *b;
        float t = Between(alphaKeys, time, a, b);
        c.a = Lerp(a->alpha, b->alpha, t);
    }
    return c;
}

}
