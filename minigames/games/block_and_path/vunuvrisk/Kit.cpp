#include "minigames/games/block_and_path/vunuvrisk/Kit.h"

REGISTER(VuNuvrisk::PoolManager, engine::Component);
DESCRIBE(VuNuvrisk::LevelEnter, starter::LevelEnter) {}
DESCRIBE(VuNuvrisk::LevelStaticItem, starter::StaticItem) { FIELDS(m_initBall, m_requiredBall, m_levelPrefab) }
