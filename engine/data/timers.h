#pragma once
#include "engine/core/callback.h"
#include <cstdint>
#include <string>

// Delays for code that has no component to run a routine on. Timers move on once a frame, in the order in which they were made;
// none fires inside the call that makes it, and one that fails disturbs no other. Main thread only.
namespace engine::Timers {

using Handle = uint64_t;  // 0: none

struct Options {
    std::string key;        // for CancelKey
    bool realTime = false;  // else game time, which stands still with the time scale
    Ref<Object> owner;      // the timer ends when this is destroyed
};

Handle After(double seconds, Callback<void()> action, Options options = {});
// At most once a frame, `count` times or, for 0, without end. A callback has one such timer: given again, it starts anew.
Handle Every(double seconds, int count, Callback<void()> action, Options options = {});

bool Running(Handle timer);
bool Running(const Callback<void()>& action);
void Cancel(Handle timer);  // none of these minds a timer that has ended
void Cancel(const Callback<void()>& action);
void CancelKey(const std::string& key);

}
