#include "minigames/games/aim_duel_arena/ophrinal/Kit.h"

DESCRIBE(Ophrinal::TestEditEnter, starter::LevelEnter) {}
