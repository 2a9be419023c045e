/*
 * Lists the pool, the two level types and the three row types for the engine. Each FIELDS list
 * names members that the COLUMN lines of Kit.h declare.
 */
#include "minigames/games/aim_duel_arena/ambrosk/Kit.h"

REGISTER(Ambrosk::PrefabPoolManager, starter::PrefabPool);
DESCRIBE(Ambrosk::LevelEnter, starter::LevelEnter) {}
DESCRIBE(Ambrosk::LvBehaviour, starter::LvBehaviour) {}
DESCRIBE(Ambrosk::LevelStaticItem, starter::StaticItem) {
    FIELDS(m_levelIndex, m_aiLevel, m_hp1, m_hp2, m_time, m_opponent, m_height1, m_height2)
}
DESCRIBE(Ambrosk::AiStaticItem, starter::StaticItem) { FIELDS(m_frequency, m_hitPro, m_headshotPro) }
DESCRIBE(Ambrosk::GlobalStaticItem, starter::StaticItem) { FIELDS(m_param1, m_param2, m_des) }
