/*
 * Registers this game's own variants of the kit types with the engine.
 */
#include "minigames/games/block_and_path/vunuvrisk/Kit.h"

REGISTER(VuNuvrisk::PoolManager, engine::Component);
DESCRIBE(VuNuvrisk::LevelEnter, starter::LevelEnter) {}
DESCRIBE(VuNuvrisk::LevelStaticItem, kits::BallLevelItem) {}
