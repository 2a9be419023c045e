#pragma once
#include "engine/core/describe.h"
#include "engine/math/math.h"

namespace engine {

// Colours along [0, 1], with the alpha on keys of its own.
struct Gradient {
    struct ColorKey {
        Color color;
        float time = 0;
    };
    struct AlphaKey {
        float alpha = 1, time = 0;
    };
    List<ColorKey> colorKeys;  // by time; empty: white
    List<AlphaKey> alphaKeys;  // by time; empty: opaque

    Gradient() = default;
    Gradient(Color start, Color end);
    Color Evaluate(float time) const;
    void SetKeys(List<ColorKey> colors, List<AlphaKey> alphas) {
        colorKeys = std::move(colors);
        alphaKeys = std::move(alphas);
    }
};

}
