#include "minigames/games/aim_duel_arena/zuvalle/ZuvalleEnter.h"

DESCRIBE(Zuvalle::ZuvalleEnter, kits::WorldEntry) {
    STATE(prompt1, prompt2, prompt3, prompt4)
    VIEWS(Instance, promptStr1, promptStr2, promptStr3, promptStr4)
}

namespace Zuvalle {

// Nor while the fireworks of a win go on.
bool ZuvalleEnter::RefusesReset() const {
    auto world = World();
    return WorldEntry::RefusesReset() || (!finished() && world && world->IsOver());
}

}
