/*
 * Fills the pool with the game's three tables and looks up the settings that hold for all levels,
 * which the getters of GlobalConfig ask for by row id.
 */
#include "minigames/games/arena_battles/mandrove/Tables.h"

DESCRIBE(Mandrove::GlobalConfigStaticItem, starter::StaticItem) { FIELDS(m_param1, m_param2, m_desc) }
DESCRIBE(Mandrove::LevelStaticItem, starter::StaticItem) {
    FIELDS(m_normalCounts, m_normalRange, m_hardCounts, m_hardRange, m_whiteCounts, m_map, m_time)
}
DESCRIBE(Mandrove::RobotStaticItem, starter::StaticItem) {
    FIELDS(m_type, m_speed, m_param1, m_param2, m_param4, m_param5, m_param6, m_param7)
}
DESCRIBE(Mandrove::StaticPool, starter::TableHolder) { FIELDS(globalConfigObj, levelObj, robotObj) }

namespace Mandrove {

void StaticPool::ReadTables() {
    Register<GlobalConfigStatic>(globalConfigObj);
    Register<LevelStatic>(levelObj);
    Register<RobotStatic>(robotObj);
}

float GlobalConfig::Param(int id) {
    auto row = StaticPool::Get<GlobalConfigStatic>()->GetByKey(id);
    // A missing row ends in an error that names its id, so no caller goes on with a speed or time
    // of 0.
    if (!row) throw Error(Format("the global table has no row {}", id));
    return float(row->m_param1);
}

}
