#include "minigames/games/aim_duel_arena/varrusk/Kit.h"

DESCRIBE(Varrusk::EventEnum) { VALUES(None, ClickFire, TriggerEnter, TriggerRagDoll, TriggerGun, Equip, AimOver) }
