#pragma once
#include "engine/core/component.h"

namespace tqHalcyra::Plugins::Vorsane::VuCore {
using namespace engine;

// The framework's timers. A callback has one at most: added again it starts anew. Each fires once a frame at most.
class GameTimers {
public:
    using TimerCallback = Callback<void(const Value& param)>;

    static inline int repeat = 0;  // how often the callback that is running will run again; 0 also for one without end

    // So many times; 0: until removed.
    static void Add(float interval, int times, const TimerCallback& callback) { Add(interval, times, true, callback, {}); }
    static void Add(float interval, int times, bool ignoreTimeScale, const TimerCallback& callback, const Value& param);
    static void AddIgnoreTimeScale(float interval, int times, const TimerCallback& callback) {  // in spite of its name: in game time
        Add(interval, times, false, callback, {});
    }
    static void AddUpdate(const TimerCallback& callback, const Value& param = {}) { Add(0.001f, 0, true, callback, param); }  // every frame
    static bool Exists(const TimerCallback& callback);
    static void Remove(const TimerCallback& callback);
    static RoutineHandle StartRoutine(Routine routine);  // for code that is no component
};

}
