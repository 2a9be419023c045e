#pragma once
#include "engine/ui/input.h"
#include "minigames/host/GameEntry.h"

// What the player and the tests use in place of the host script.
namespace tq {

// A game goes by the namespace of its entry class; an entry without one is nobody's.
std::map<std::string, Class*> Games();
Ref<GameEntry> EntryOf(const std::string& game);  // throws Error for an unknown name
std::vector<int> LevelsOf(GameEntry& entry);      // that the content has

// The same for scripts.
struct MiniGames {
    static List<std::string> Names();
    static Ref<GameEntry> Entry(const std::string& game) { return EntryOf(game); }
    static List<int> Levels(const std::string& game);
};

// A finger from a text: lines "time x y down", "move" or "up", with seconds and parts of the screen from its lower left corner.
class Finger {
public:
    Finger() = default;
    Finger(const std::string& text, const std::string& file);  // throws Error with the number of a bad line
    void Move(double time);                                    // does what is due by then
    double end() const { return touches_.empty() ? 0 : touches_.back().time; }

private:
    struct Touch {
        double time;
        Vector2 place;
        TouchPhase phase;
    };
    std::vector<Touch> touches_;
    size_t next_ = 0;
};

// One level, from its opening to its closing. Assets come at once from the content, the store forgets with it.
class NativeHost {
public:
    Ref<GameEntry> entry;
    List<std::string> messages;  // "Finish [true, 51]"
    Finger finger;               // its time begins when the level plays

    NativeHost(const std::string& game, int level);
    ~NativeHost() { Close(); }
    void Close() {
        if (entry) std::exchange(entry, nullptr)->Close();
    }

    void Touches(const std::string& text, const std::string& file = "touches") { finger = Finger(text, file); }
    void Frame();  // moves the finger, then runs a frame
    void RunFor(double seconds) {
        for (double end = Time::unscaledTime() + seconds - 1e-3; Time::unscaledTime() < end;) Frame();
    }

private:
    double began_ = -1;  // when the level first played
};

}
