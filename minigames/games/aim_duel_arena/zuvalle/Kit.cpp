/*
 * Reads the game's four tables and answers the questions that play asks of them. Rates come back
 * as lists, one for size and one for speed, while settings come from the global table as a single
 * number or a pair. A global row that is absent ends in an exception rather than a default value.
 */
#include "minigames/games/aim_duel_arena/zuvalle/Kit.h"
#include "minigames/kits/small/ArenaRival.h"

REGISTER(Zuvalle::PrefabPoolManager, starter::PrefabPool);
DESCRIBE(Zuvalle::LevelStaticItem, starter::StaticItem) {
    FIELDS(m_initPoint, m_simpleCounts, m_normalCounts, m_hardCounts, m_colourlessCounts, m_map, m_time)
}
DESCRIBE(Zuvalle::GlobalConfigStaticItem, starter::StaticItem) { FIELDS(m_param1, m_param2, m_desc) }
DESCRIBE(Zuvalle::RateStaticItem, starter::StaticItem) { FIELDS(m_type, m_pointRankMin, m_pointRankMax, m_rate) }
DESCRIBE(Zuvalle::RobotStaticItem, starter::StaticItem) { FIELDS(m_type, m_param1, m_param2, m_param3, m_param4, m_param5, m_param6) }
DESCRIBE(Zuvalle::ERateType) { VALUES(Size, Speed) }
DESCRIBE(Zuvalle::StaticPool, starter::TableHolder) {
    FIELDS(mLevelObj, mGlobalConfigObj, mRateObj, mRobotObj)
    STATE(mRateDict)
    STATICS(s_instance)
    METHODS(GetRateListByType)
}
DESCRIBE(Zuvalle::GameDefine::EGameState) { VALUES(Ready, Battle, Over) }
DESCRIBE(Zuvalle::GameDefine::EAIType) { VALUES(Simple, Normal, Hard) }
DESCRIBE(Zuvalle::GameDefine) {
    CONSTANTS(PREFAB_GAME, PREFAB_KEY_MAP, PREFAB_KEY_DROP, PREFAB_KEY_CELL, PREFAB_KEY_PLAYER, PREFAB_KEY_ENEMY, PREFAB_KEY_FXATTRACT)
    CONSTANTS(PLAYER_COLOR, ENEMY_COLOR_ARR)
    VIEWS(LAYER_DROP, LAYER_CELL, LAYER_HEAD)
}

namespace Zuvalle {

void StaticPool::ReadTables() {
    Register<LevelStatic>(mLevelObj);
    Register<GlobalConfigStatic>(mGlobalConfigObj);
    Register<RateStatic>(mRateObj);
    Register<RobotStatic>(mRobotObj);
}

// The lists are built on the first call and kept after that. The table numbers its types from 1
// and the enum from 0, so a row of type 2 lands under Speed. Rows keep the order of the table,
// which RateOf relies on. A type without rows gives an empty list.
const List<RateStatic::Row>& StaticPool::GetRateListByType(ERateType type) {
    if (mRateDict.empty()) {
        auto table = Get<RateStatic>();
        for (int i = 0; i < table->Count(); ++i) mRateDict[ERateType(table->Get(i)->m_type - 1)].Add(table->Get(i));
    }
    return mRateDict[type];
}

static GlobalConfigStatic::Row GlobalRow(Global id) {
    auto row = StaticPool::Get<GlobalConfigStatic>()->GetByKey(int(id));
    return row ? row : throw Error(Format("the global table has no row {}", int(id)));
}

int GlobalNumber(Global row) { return GlobalRow(row)->m_param1; }

// The two numbers share one text column of the row, so that text has to hold both.
std::pair<int, int> GlobalPair(Global row) {
    const auto pair = kits::ArenaMind::Numbers(GlobalRow(row)->m_param2, 2);
    return {pair[0], pair[1]};
}

}
