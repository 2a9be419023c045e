#pragma once
#include "engine/ui/input.h"
#include "minigames/host/GameEntry.h"

// What the player and the tests use in place of the host script.
namespace tq {

// A game goes by the namespace of its entry class.
std::map<std::string, Class*> Games();
Ref<GameEntry> EntryOf(const std::string& game);               // throws Error for an unknown name
std::vector<int> LevelsOf(GameEntry& entry);                   // that the content has

// One level, from its opening to its closing. Assets come at once from the content, the store forgets with it.
class NativeHost {
public:
    Ref<GameEntry> entry;
    List<std::string> messages;                                // "Finish [true, 51]"

    NativeHost(const std::string& game, int level);
    ~NativeHost() { Close(); }
    void Close() { if (entry) std::exchange(entry, nullptr)->Close(); }

    // A finger from a text, lines "time x y down", "move" or "up": seconds since the level plays, parts of the screen from its
    // lower left corner. Throws Error with the number of a bad line.
    void Touches(const std::string& text, const std::string& file = "touches");
    void Frame();                                              // moves the finger, then runs a frame
    void RunFor(double seconds) { for (double end = Time::unscaledTime() + seconds - 1e-3; Time::unscaledTime() < end;) Frame(); }

private:
    struct Touch { double time; Vector2 place; TouchPhase phase; };
    std::vector<Touch> touches_;
    size_t next_ = 0;
    double began_ = -1;                                        // when the level first played
};

}
