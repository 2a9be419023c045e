#include "minigames/games/races_and_runners/ketholm/KetholmEnter.h"

DESCRIBE(Ketholm::KetholmEnter, kits::WorldEntry) { VIEWS(Instance) }

// A race that was won stays as it is, and its result too.
void Ketholm::KetholmEnter::Reset() {
    if (!open() || !RefusesReset()) return WorldEntry::Reset();
    LogInfo("Reset");
    ShowState(tq::GAME_STATE::PLAYING);
}
