#ifndef ENGINE_CORE_ROUTINE_H
#define ENGINE_CORE_ROUTINE_H
#include "engine/core/object.h"
#include <coroutine>
#include <functional>
#include <memory>

// Code that goes on over several frames:
//
//     Routine Door::Open() {
//         for (int i = 0; i < 10; ++i) { Lift(); co_await NextFrame(); }
//         co_await Seconds(0.5f);
//         co_await Chime();                       another routine; goes on when that one has ended
//     }
//     StartRoutine(Open());                       on any component
namespace engine {

struct RoutineState;
using RoutineHandle = std::shared_ptr<RoutineState>;

// What a routine waits for.
struct Wait {
    enum class For : uint8_t { Frame, Seconds, RealSeconds, Step, EndOfFrame, Condition, Routine } what = For::Frame;
    double seconds = 0;
    std::function<bool()> condition;
    RoutineHandle routine;
};
inline Wait NextFrame() { return {}; }
inline Wait Seconds(double s) { return {Wait::For::Seconds, s, {}, {}}; }  // game time; 0 means the next frame
inline Wait RealSeconds(double s) { return {Wait::For::RealSeconds, s, {}, {}}; }
inline Wait NextStep() { return {Wait::For::Step, 0, {}, {}}; }  // after the next physics step
inline Wait EndOfFrame() { return {Wait::For::EndOfFrame, 0, {}, {}}; }
inline Wait Until(std::function<bool()> c) { return {Wait::For::Condition, 0, std::move(c), {}}; }  // asked at once, then once a frame
inline Wait While(std::function<bool()> c) {
    return Until([c = std::move(c)] { return !c(); });
}

class Routine {
public:
    struct promise_type {
        RoutineState* state = nullptr;
        std::exception_ptr error;
        const int number = ++made;
        Routine get_return_object() { return Routine(std::coroutine_handle<promise_type>::from_promise(*this)); }
        std::suspend_always initial_suspend() noexcept { return {}; }
        std::suspend_always final_suspend() noexcept { return {}; }
        void return_void() {}
        void unhandled_exception() { error = std::current_exception(); }

        struct Awaiter {
            bool ready;
            bool await_ready() const { return ready; }
            void await_suspend(std::coroutine_handle<>) {}
            void await_resume() {}
        };
        Awaiter await_transform(Wait wait);
        Awaiter await_transform(Routine inner);
        Awaiter await_transform(RoutineHandle other);
    };

    Routine() = default;
    explicit Routine(std::coroutine_handle<promise_type> h) : frame(h) {}
    Routine(Routine&& o) noexcept : frame(std::exchange(o.frame, {})) {}
    Routine& operator=(Routine&& o) noexcept {
        std::swap(frame, o.frame);
        return *this;
    }
    ~Routine() {
        if (frame) frame.destroy();
    }

    std::coroutine_handle<promise_type> frame;
    static inline int made = 0, running = 0;  // the numbers of the last one made, and of the last one moved on
};

bool Running(const RoutineHandle& routine);  // false for none

// Without a component it runs until it ends or is stopped.
RoutineHandle StartRoutine(Routine routine);
void StopRoutine(const RoutineHandle& routine);

// One that its owner moves on by hand. What it waits for isn't looked at: each step ends at the next wait.
class SteppedRoutine {
public:
    explicit SteppedRoutine(Routine routine);
    bool Step();  // false once it has ended; an error passes to the caller
private:
    RoutineHandle state;
};

}

#endif
