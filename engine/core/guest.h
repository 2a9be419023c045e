#ifndef ENGINE_CORE_GUEST_H
#define ENGINE_CORE_GUEST_H
#include <cstdint>

namespace engine {

// Whom the app lets in for a while, such as a mini-game: what is made meanwhile is the guest's. The app can hold it. Then the frames
// pass it over, game time stands for all, no finger reaches it, and what is made is the app's. Held and let go in the same part of a
// frame, as by two taps, it goes on as if no time had passed.
class Guest {
public:
    static void Enter(bool again = false);  // again: what the last one has made is its own
    static void BeginTime();                // with the next frame, however many its parts have taken to load
    static void Leave();                    // ends a hold too
    static void Hold(bool on);
    static bool present() { return visit_ != App; }
    static bool held() { return held_ != Nobody; }

    class Mark {  // on each thing that a guest can make
    public:
        bool guests() const { return by_ != App && by_ == visit_; }
        bool rests() const { return by_ == held_; }

    private:
        uint16_t by_ = maker_;
    };

private:
    static constexpr uint16_t App = 0, Nobody = 0xffff;
    static inline uint16_t lastVisit_ = App, visit_ = App, maker_ = App, held_ = Nobody;
};

}

#endif
