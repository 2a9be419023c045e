#pragma once
#include <chrono>
#include <condition_variable>
#include <functional>
#include <memory>
#include <mutex>
#include <vector>

// Work beside the main thread, and the way back to it. Only the main thread touches objects and scripts.
namespace engine {

namespace MainThread {

// From any thread. The actions run in the order of posting, one a frame.
void Post(std::function<void()> action);

}

namespace Jobs {

// Work that has been started. What it reads and writes is left alone until it has finished.
class Handle {
public:
    bool finished() const;  // also for none
    void Wait() const;      // helps until it has
    struct State;
    std::shared_ptr<State> state;
};

// Runs `work` on another thread and, when that has ended or failed, `then` on the main one, in its next frame. An item that
// runs on and on holds up no other. What the run of the engine leaves behind unfinished never comes back to the next run.
Handle Run(std::function<void()> work, std::function<void()> then = {});

// A loop in pieces of `batch` on so many cores, or on all for 0. It begins when `after` has finished.
Handle ParallelFor(int count, int batch, std::function<void(int begin, int end)> piece, int workers = 0, Handle after = {});

Handle Combine(std::vector<Handle> all);  // finished when each of them is

}

// Asks work on other threads to end; copies are one. It stands for std::stop_source, which phones lack.
class StopSignal {
public:
    void Give() const;
    bool given() const { return GivenWithin({}); }
    bool GivenWithin(std::chrono::milliseconds time) const;  // sleeps so long, or until it is given

private:
    struct State {
        std::mutex mutex;
        std::condition_variable wake;
        bool given = false;
    };
    std::shared_ptr<State> state_ = std::make_shared<State>();
};

}
