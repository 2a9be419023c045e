/*
 * Opens the race from a single world prefab, keeps its object across scenes, and replaces the
 * reset with one that can refuse.
 */
#pragma once
#include "minigames/games/races_and_runners/ketholm/GameDefine.h"
#include "minigames/kits/small/Entries.h"

namespace Ketholm {

class KetholmEnter : public kits::WorldEntry, public tq::Singleton<KetholmEnter> {
public:
    void Reset() override;

protected:
    List<std::string> Paths() const override { return {GameDefine::PREFAB_GAME}; }
    void Furnish(const Assets&) override { KeepAcrossScenes(gameObj); }
};

}
