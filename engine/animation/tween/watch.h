#pragma once
#include "engine/animation/tween.h"

namespace engine::Tweens {

// What the moves of this folder must know of their own tween, beyond its numbers.
struct Watch {
    std::function<void(bool relative)> begins;            // before the start is read
    std::function<void(int loop, bool back)> loopBegins;  // each from the second on; 0 when it is rewound
    std::function<void()> cutShort;                       // killed on its way
};
Tween Watched(Tween tween, Watch watch);

}
