#ifndef ENGINE_CORE_GUEST_H
#define ENGINE_CORE_GUEST_H

namespace engine {

// Whom the app lets in for a while, such as a mini-game: what is made meanwhile is the guest's, and so is what an earlier guest has left
// behind. The app can hold it. Then the frames pass it over, game time stands for all, no finger reaches it, and what is made is the
// app's. Held and let go in the same part of a frame, as by two taps, it goes on as if no time had passed.
class Guest {
public:
    static void Enter();
    static void BeginTime();  // with the next frame, however many its parts have taken to load
    static void Leave();      // ends a hold too
    static void Hold(bool on);
    static bool present() { return present_; }
    static bool held() { return held_; }

    class Mark {  // on each thing that a guest can make
    public:
        bool guests() const { return ofGuest_ && present_; }
        bool rests() const { return ofGuest_ && held_; }

    private:
        bool ofGuest_ = makes_;
    };

    // While it lives, what is made is the app's: for services that go on in a hold, whoever was the first to ask for them.
    class Aside {
    public:
        Aside() { makes_ = false; }
        ~Aside() { makes_ = before_; }
        Aside(const Aside&) = delete;

    private:
        const bool before_ = makes_;
    };

private:
    static inline bool present_ = false, held_ = false, makes_ = false;
};

}

#endif
