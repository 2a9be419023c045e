#pragma once
#include "minigames/host/Finger.h"
#include "minigames/host/Games.h"

// What the player and the tests use in place of the host script.
namespace tq {

// What a level expects of the main game: an event system and texts. Once, after the engine's start.
void StandInForMainGame();

// How a test's host differs from a kind one.
struct HostManners {
    Loader loader;                               // none: at once from the content
    std::map<std::string, std::string> store;    // what it holds at first; it forgets with the host
    Callback<void(std::string name)> onMessage;  // acts inside the game's message
};

// One level, from its opening to its closing.
class NativeHost {
public:
    Ref<GameEntry> entry;
    List<std::string> messages;  // "Opened [true]", "Finish [true, 51]", "Close"
    List<std::string> results;   // only each "Finish"
    bool won = false;            // by the first of them,
    double resultTime = 0;       // which came so long after the level began to play
    Finger finger;               // its time begins when the level plays
    std::shared_ptr<std::map<std::string, std::string>> store;

    NativeHost(const std::string& game, int level, HostManners manners = {});
    NativeHost(const NativeHost&) = delete;
    ~NativeHost() { Close(); }
    void Close() {
        if (entry) std::exchange(entry, nullptr)->Close();
    }
    static void LoadAtOnce(std::string path, Callback<void(Ref<Object>)> reply);

    void Touches(const std::string& text, const std::string& file = "touches") { finger = Finger(text, file); }
    void Frame();  // moves the finger, then runs a frame
    void RunFor(double seconds) {
        for (double end = Time::unscaledTime() + seconds - 1e-3; Time::unscaledTime() < end;) Frame();
    }
    double time() const { return time_; }  // since the level plays; before that since Open
    bool over() const;  // the finger is done and the level's end has been watched, or no result is to be expected any more

private:
    void Hear(const std::string& name, const Value& values);

    double time_ = 0;
    bool plays_ = false;
    std::optional<double> endTime_;  // of the first "Finish" or "Close"
};

}
