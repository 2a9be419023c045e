/*
 * Describes this game's versions of the starter kit's types to the engine, including the columns
 * of its level table.
 */
#include "minigames/games/block_and_path/pirrosk/Kit.h"

REGISTER(Pirrosk::PrefabPoolManager, starter::PrefabPool);
DESCRIBE(Pirrosk::LevelEnter, starter::LevelEnter) {}
DESCRIBE(Pirrosk::LvBehaviour, starter::LvBehaviour) {}
DESCRIBE(Pirrosk::LevelStaticItem, starter::StaticItem) { FIELDS(m_levelIndex) }
DESCRIBE(Pirrosk::StaticPool, starter::TableHolder) {
    FIELDS(mLevelObj)
    ALIAS(levelObj, mLevelObj)
}
