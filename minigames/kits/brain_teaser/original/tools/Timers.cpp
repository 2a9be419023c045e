#include "minigames/kits/brain_teaser/original/tools/Timers.h"

namespace tqHalcyra::Plugins::Vorsane::VuCore {

void GameTimers::Add(float interval, int repeat, const Callback<void()>& callback, bool ignoreTimeScale) {
    if (!callback) return LogWarning(Format("timer callback is null, {},{}", interval, repeat));
    Timers::Every(interval, repeat, callback, {.key = {}, .realTime = ignoreTimeScale, .owner = {}});
}

}
