/*
 * Makes the game's prefab pool and its debug screen known to the engine.
 */
#include "minigames/games/arena_battles/mandrove/Kit.h"

REGISTER(Mandrove::PrefabPoolManager, starter::PrefabPool);
DESCRIBE(Mandrove::LevelEnter, starter::LevelEnter) {}
