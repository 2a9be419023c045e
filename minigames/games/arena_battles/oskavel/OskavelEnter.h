#pragma once
#include "minigames/games/arena_battles/oskavel/GameDefine.h"
#include "minigames/kits/small/Entries.h"

namespace Oskavel {

struct GameDataDemo {
    int64_t gold = 0, score = 0;
};

// The level's template builds itself: the world, the rafts, the screen, the tables and the pools.
class OskavelEnter : public kits::LoggingEntry, public tq::Singleton<OskavelEnter> {
public:
    SharedRef<GameDataDemo> originData;  // nothing sets it
    float BGMVolume = 1, FXVolume = 1;   // for each level's sounds

    OskavelEnter() {
        gameType = "129";
        tellsEach = true;
    }
    void Open(int level, tq::Loader load, tq::Messager report) override;
    void Reset() override;  // builds the level anew without loading
    void Success() { Report(true, "Success"); }
};

}
