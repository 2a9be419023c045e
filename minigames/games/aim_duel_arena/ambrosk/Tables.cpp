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

template<class Table> static typename Table::Row RowOf(int id) {
    auto table = StaticPool::s_instance ? StaticPool::Find<Table>() : nullptr;
    return table ? table->GetByKey(id) : nullptr;
}

int GlobalMgr::Param(int id) const {
    auto row = RowOf<GlobalStatic>(id);
    return row ? row->m_param1 : 0;
}

void LevelMgr::Init(int id) {
    levelId = id;
    levelItem = RowOf<LevelStatic>(id);
    aiItem = nullptr;
}
AiStatic::Row LevelMgr::GetAiInfo() { return aiItem = levelItem ? RowOf<AiStatic>(levelItem->m_aiLevel) : nullptr; }

}
