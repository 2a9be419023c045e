#include "minigames/games/aim_duel_arena/zuvalle/Kit.h"

REGISTER(Zuvalle::PrefabPoolManager, starter::PrefabPool);
DESCRIBE(Zuvalle::LevelStaticItem, starter::StaticItem) {
    FIELDS(m_initPoint, m_simpleCounts, m_normalCounts, m_hardCounts, m_colourlessCounts, m_map, m_time)
}
DESCRIBE(Zuvalle::GlobalConfigStaticItem, starter::StaticItem) { FIELDS(m_param1, m_param2, m_desc) }
DESCRIBE(Zuvalle::RateStaticItem, starter::StaticItem) { FIELDS(m_type, m_pointRankMin, m_pointRankMax, m_rate) }
DESCRIBE(Zuvalle::RobotStaticItem, starter::StaticItem) { FIELDS(m_type, m_param1, m_param2, m_param3, m_param4, m_param5, m_param6) }
