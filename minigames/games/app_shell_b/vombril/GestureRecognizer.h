#pragma once
#include "engine/core/scene.h"

namespace VombrilEnter {
using namespace engine;

// Knows drawn shapes, whatever their size, their start and the way round. A shape that stands on its head is another one.
class GestureRecognizer : public Component {
public:
    using Line = List<Vector2>;
    struct Pattern {
        std::string id;
        Line points;  // corners of a closed line
    };
    struct Result {
        std::string id;   // of the most similar pattern; none: what was drawn is no line
        float score = 0;  // up to 1
    };
    List<Pattern> patterns;

    static Result Recognize(const List<Pattern>& patterns, const Line& drawn);  // for any thread
};

}
