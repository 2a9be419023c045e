#pragma once
#include "minigames/games/rope_and_water/pellivar/MyGameManager.h"
#include "minigames/kits/small/Entries.h"
#include "minigames/kits/small/LevelRelays.h"

// Pellivar: the player's crow and a computer's take turns to drop stones, screws and sponges into bottles. A bottle that is full
// of clean water wins for its side, one that is full with poison in it loses.
namespace Pellivar {

// The game's entry object. It loads a level in five steps; the templates' components find each other through MyGameManager.
class PellivarEnter : public kits::LoggingEntry, public tq::Singleton<PellivarEnter> {
public:
    static inline float bgmVolume = 0;  // the host sets it
    kits::ActionTable btnLables;        // for the level's root, new with every level

    PellivarEnter() { tellsEach = true; }
    bool winOutlivesFail() const override { return true; }
    void Open(int levelId, tq::Loader loader, tq::Messager messager) override;
    void Reset() override;
    void Close() override;
    void Finish() { Report(true, "Finish", tq::GAME_STATE::SUSPEND); }  // the level is won

private:
    void EndPlay() override;
    void LoadLevel();
    void LoadScene();
};

// The root of a level: through it the game reports its end.
class PellivarLevelEnter : public kits::ResultRelay {
public:
    void Init(int levelId, const kits::ActionTable& actions);
    void Chongzhi();
};

}
