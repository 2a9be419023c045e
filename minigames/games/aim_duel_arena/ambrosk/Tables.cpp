/*
 * Registers the three tables with their text assets and looks rows up by id. LevelMgr::Init
 * chooses the level first; GetAiInfo then follows that level's m_aiLevel to the opponent's row.
 */
#include "minigames/games/aim_duel_arena/ambrosk/Tables.h"

DESCRIBE(Ambrosk::StaticPool, starter::TableHolder) { FIELDS(aiObj, globalObj, levelObj) }
DESCRIBE(Ambrosk::GlobalMgr, engine::Object) {
    VIEWS(Instance)
    METHODS(GetJavelinTime, GetHitByBody, GetHitByHead)
}
DESCRIBE(Ambrosk::LevelMgr, engine::Object) {
    STATE(levelId, levelItem, aiItem)
    VIEWS(Instance)
    METHODS(Init, GetLevelInfo, GetAiInfo)
}

namespace Ambrosk {

void StaticPool::ReadTables() {
    Register<AiStatic>(aiObj);
    Register<GlobalStatic>(globalObj);
    Register<LevelStatic>(levelObj);
}

int GlobalMgr::Param(int id) const {
    auto row = StaticPool::RowOf<GlobalStatic>(id);
    return row ? row->m_param1 : 0;
}

void LevelMgr::Init(int id) {
    levelId = id;
    levelItem = StaticPool::RowOf<LevelStatic>(id);
    // The old row belongs to the level before; GetAiInfo fetches the new one.
    aiItem = nullptr;
}
AiStatic::Row LevelMgr::GetAiInfo() { return aiItem = levelItem ? StaticPool::RowOf<AiStatic>(levelItem->m_aiLevel) : nullptr; }

}
