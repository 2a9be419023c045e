#pragma once
#include "engine/data/timers.h"

namespace tqHalcyra::Plugins::Vorsane::VuCore {
using namespace engine;

// The framework's timers. A callback has one at most: added again it starts anew. Each fires once a frame at most.
struct GameTimers {
    static void Add(float interval, int repeat, const Callback<void()>& callback, bool ignoreTimeScale = true);  // 0: until removed
    static void AddIgnoreTimeScale(float interval, int repeat, const Callback<void()>& callback) {  // in spite of its name: in game time
        Add(interval, repeat, callback, false);
    }
    static void AddUpdate(const Callback<void()>& callback) { Add(0.001f, 0, callback); }  // every frame
    static bool Exists(const Callback<void()>& callback) { return Timers::Running(callback); }
    static void Remove(const Callback<void()>& callback) { Timers::Cancel(callback); }
};

}
