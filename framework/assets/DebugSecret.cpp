#include "framework/assets/DebugSecret.h"

#include "engine/core/clock.h"
#include "engine/draw/screen.h"
#include "engine/ui/input.h"

namespace Dravo::Base {

bool DebugSecret::Check() {
    REPLACEABLE(Check);
    if (keys.empty()) return false;
    if (rate == keys.count()) return matched = true;
    if (!Input::AnyKeyDown()) return matched;
    const double now = Time::realTime();
    if (rate > 0 && now - lastTime >= 1) {
        if (now - lastTime > 1) rate = 0;
        return matched;
    }
    const int third = int(Input::pointerPosition().x * 3 / Screen::width) + 1;
    if (third != keys[rate]) return matched;
    ++rate;
    lastTime = now;
    return matched;
}

void DebugSecret::Reset() {
    REPLACEABLE(Reset);
    matched = false;
    rate = 0;
}

bool DebugSecret::IsChecked() const {
    REPLACEABLE(IsChecked);
    return matched;
}

}

DESCRIBE(Dravo::Base::DebugSecret) {
    METHOD(New, [](const engine::List<int>& code) { return std::make_shared<Self>(code); })
    METHODS(Check, Reset, IsChecked)
}
