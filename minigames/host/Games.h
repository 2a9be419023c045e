#pragma once
#include "minigames/host/GameEntry.h"

// Which mini-games there are, and what both hosts do for them.
namespace tq {

// What the content's file games/NAME.json tells of a game.
struct GameInfo {
    std::string name;
    std::string entry;          // its class
    std::string group, source;  // its code lies in minigames/games/GROUP/SOURCE/
    std::string about;          // one line for the menu
    std::string cover;          // the path of its picture
    List<int> levels;

    bool present() const;  // a program may be built with some games only
};

// Each function that takes a name throws Error for an unknown one, or a broken file.
struct MiniGames {
    static List<GameInfo> All();       // present or not, by name; a broken file is logged and left out
    static List<std::string> Names();  // of those present
    static GameInfo Info(const std::string& game);
    static List<int> Levels(const std::string& game) { return Info(game).levels; }
    static Ref<GameEntry> Entry(const std::string& game);

    // Before each Open: hands the entry its store, and sets the fields that games expect their host to set. Some read a field for what is
    // stored as they open: `open` comes when the store has answered, for the others at once.
    static void Prepare(const std::string& game, int level, Setter setter, Getter getter, Callback<void()> open);
    // While its own pause is shown, a host holds the game: nothing of it goes on, whatever its Pause stops.
    static void Hold(bool on);
    // Until then the level loads or builds itself, and the last picture stays.
    static bool LevelIsSeen();
    static std::optional<std::string> Text(int id);  // a text of the main game, from the file of the game prepared last
};

}
