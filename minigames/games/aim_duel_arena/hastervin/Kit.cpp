#include "minigames/games/aim_duel_arena/hastervin/Kit.h"

DESCRIBE(Hastervin::EventEnum) { VALUES(None, ColliderEnemy, ColliderPlayer, Init, Blood, InitRole) }
