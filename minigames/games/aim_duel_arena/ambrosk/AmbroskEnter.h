#pragma once
#include "minigames/games/aim_duel_arena/ambrosk/Tables.h"
#include "minigames/kits/small/Entries.h"

// Ambrosk: a duel with javelins, thrown from tower to tower, against the computer and the clock.
namespace Ambrosk {

class AmbroskEnter : public kits::StagedEntry, public tq::Singleton<AmbroskEnter> {
public:
    static inline float bgmVolume = 0, effectVolume = 0;  // the host's

    AmbroskEnter() : StagedEntry(kits::cacheOf<BundleLoader>) {}
    void Finish() { Report(true, "Finish"); }

private:
    void LoadTexts() override;
    List<std::string> InitDynamicResource() override;
    bool EnterGame() override;
    void EndPlay() override;
    void CleanGameObj() override;
};

}
