#include "engine/ui/fades-at-touch.h"
#include "engine/core/clock.h"
#include "engine/ui/input.h"

namespace engine {

DESCRIBE(FadesAtTouch, Component) { FIELDS(after) }

void FadesAtTouch::Update() {
    constexpr float FadeSeconds = 0.4f;
    if (sinceTouch_ >= 0) sinceTouch_ += Time::frameTime();
    else if (Input::ButtonDown()) sinceTouch_ = 0;
    group_->alpha = sinceTouch_ < after ? 1 : Clamp01(1 - (sinceTouch_ - after) / FadeSeconds);
}

}
