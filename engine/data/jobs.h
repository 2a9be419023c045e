#pragma once
#include <functional>

// Work beside the main thread, and the way back to it. Only the main thread touches objects and scripts.
namespace engine {

namespace MainThread {

// From any thread. The actions run in the order of posting, one a frame.
void Post(std::function<void()> action);

}

namespace Jobs {

// Runs `work` on another thread and, when that has ended or failed, `then` on the main one, in its next frame. An item that
// runs on and on holds up no other. What the run of the engine leaves behind unfinished never comes back to the next run.
void Run(std::function<void()> work, std::function<void()> then = {});

}

}
