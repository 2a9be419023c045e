#pragma once
#include "minigames/kits/small/Entries.h"

// FaTormelix: chains of coloured balls roll towards their holes; a cannon shoots more balls in, and three of a colour burst.
namespace tqFaTormelixEnter {
using namespace engine;

// The game's entry object. It loads the game's root and the level's data, which MainController then plays.
class FaTormelixEnter : public kits::LoggingEntry, public tq::Singleton<FaTormelixEnter> {
public:
    void Open(int levelId, tq::Loader loader, tq::Messager messager) override;
    bool windowOpen() const override;
    bool hasPauseScreen() const override { return true; }
    void Pause() override;  // shows the pause dialog
    void Resume() override;
    void Suspend() override;
    void Finish() { Report(true, "Finish"); }

protected:
    void EndPlay() override;
    List<Value> FinishValues(bool won) const override { return {won, won ? 100 : 0}; }
};

struct LevelController {
    static inline int levelId = 1;  // the level to play
};

}
