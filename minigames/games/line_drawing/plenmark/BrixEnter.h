#pragma once
#include "minigames/kits/small/Entries.h"
#include "minigames/kits/small/NamedActions.h"

// Plenmark: one line cuts a hanging rock; what falls off fills the pits on a sheep's way home.
namespace Plenmark {
using namespace engine;

class BrixScene;

struct GameDataDemo {
    int64_t gold = 0, score = 0;
};

// What the host opens.
class BrixEnter : public kits::LoggingEntry, public tq::Singleton<BrixEnter> {
public:
    static inline float bgmVolume = 1;
    GameDataDemo originData;  // the game stores nothing

    BrixEnter() { suspendTells = true; }
    void Open(int levelId, tq::Loader loader, tq::Messager messager) override;
    void Reset() override;  // the same level goes on, uncut
    void Finish() { Report(true, "Finish"); }

    bool playing() { return State() == tq::GAME_STATE::PLAYING; }

private:
    Ref<BrixScene> Scene() const;
};

}
