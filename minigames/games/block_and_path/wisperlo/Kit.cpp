/*
 * Makes the pool manager, level entry and level table row known to the engine.
 */
#include "minigames/games/block_and_path/wisperlo/Kit.h"

REGISTER(Wisperlo::PoolManager, engine::Component);
DESCRIBE(Wisperlo::LevelEnter, starter::LevelEnter) {}
DESCRIBE(Wisperlo::LevelStaticItem, starter::StaticItem) { FIELDS(m_mapId, m_step1, m_step2, m_step3, m_step4, m_step5) }
