/*
 * Describes the game's tables and enums and reads values out of the tables. StaticPool registers
 * each table under its type, and StaticDataUtils finds the global settings there by id and keeps
 * the rows it has found. Columns that hold several numbers stay text, joined by "#", and are split
 * whenever one of them is asked for.
 */
#include "minigames/games/arena_battles/oskavel/GameDefine.h"
#include "engine/core/begins-anew.h"
#include "engine/data/text.h"

DESCRIBE(Oskavel::EGameState) { VALUES(Ready, Freedom, Battle, Over) }
DESCRIBE(Oskavel::EDirType) { VALUES(Left, Right, Top, Bottom) }
DESCRIBE(Oskavel::EPosType) { VALUES(LeftTop, LeftBottom, RightTop, RightBottom) }
DESCRIBE(Oskavel::ECampType) { VALUES(None, Self, Enemy) }
DESCRIBE(Oskavel::ESoliderType) { VALUES(Normal, Strong, Fire) }
DESCRIBE(Oskavel::GameDefine) {
    CONSTANTS(PREFAB_GAME, PREFAB_PLAYER, PREFAB_TILE, PREFAB_TILE_WITH_SOLIDER, PREFAB_TILE_WITH_MAGNET, PREFAB_SOLIDER_NORMAL,
              PREFAB_SOLIDER_STRONG, PREFAB_SOLIDER_FIRE)
    CONSTANTS(STATIC_ENEMY, STATIC_GLOBAL_CONFIG, STATIC_LEVEL, STATIC_PROP_REFRESH, STATIC_PROP, STATIC_SOLIDER)
    CONSTANTS(TILE_TOTAL_SIZE, TILE_FREE_SIZE, WORLD_POS_Y, PROP_ID_TILE_WITH_SOLIDER, PROP_ID_TILE_WITH_MAGNET, SOLIDER_ID_NORMAL,
              SOLIDER_ID_STRONG, SOLIDER_ID_FIRE)
}
// m_soldiresTypeText has no view of its own; its numbers are reached by index through the two
// methods.
DESCRIBE(Oskavel::EnemyStaticItem, starter::StaticItem) {
    FIELDS(m_reftsCounts, m_soldiresTypeText, m_soldiresCounts, m_magent, m_attackModulus, m_speedModulus, m_meterils)
    VIEWS(ReftsCounts, SoldiresCounts, Magent, AttackModulus, SpeedModulus, Meterils)
    METHODS(GetSoldiresType, GetSoldiresTypeCount)
}
DESCRIBE(Oskavel::GlobalConfigStaticItem, starter::StaticItem) {
    FIELDS(m_value, m_value2, m_desc)
    VIEWS(Value, Value2, Desc)
}
// The enemy list and the map area work the same way: the raw text is a field, and the methods give
// single numbers and their count.
DESCRIBE(Oskavel::LevelStaticItem, starter::StaticItem) {
    FIELDS(m_initSoldiers, m_initRafts, m_attackModulus, m_enemyCount, m_enemyListText, m_propId, m_refresh, m_mapAreaText)
    VIEWS(InitSoldiers, InitRafts, AttackModulus, EnemyCount, PropId, Refresh)
    METHODS(GetEnemyList, GetEnemyListCount, GetMapArea, GetMapAreaCount)
}
DESCRIBE(Oskavel::PropRefreshStaticItem, starter::StaticItem) {
    FIELDS(m_swimringNomal, m_swimringBig, m_raft, m_turret, m_magnet)
    VIEWS(SwimringNomal, SwimringBig, Raft, Turret, Magnet)
}
DESCRIBE(Oskavel::PropStaticItem, starter::StaticItem) {
    FIELDS(m_name, m_model, m_effect, m_param1, m_param2)
    VIEWS(Name, Model, Effect, Param1, Param2)
}
DESCRIBE(Oskavel::SoldiresStaticItem, starter::StaticItem) {
    FIELDS(m_name, m_model, m_hp, m_attack)
    VIEWS(Name, Model, Hp, Attack)
}
// One asset for each table. A new table needs its field here and a Register call in ReadTables, or
// Get won't find it by its type.
DESCRIBE(Oskavel::StaticPool, starter::TableHolder) {
    FIELDS(mEnemyObj, mGlobalConfigObj, mLevelObj, mPropRefreshObj, mPropObj, mSoldiresObj)
}
DESCRIBE(Oskavel::StaticDataUtils) {
    METHODS(GetMaxPlayerMoveSpeed, GetCheckPropSpaceTime, GetMaxTileNum, GetMaxSoliderNumPerTile, GetCameraFollowNormalDis,
            GetAtkRatioForShow, GetMinPropSpaceVal, GetCameraFollowAddDis, GetPullDisInBattling, GetFallSoliderPercent,
            GetTileDecompositionPercent, GetBornPosFarWithEdge, GetMagnetEffectSpeed, GetSelfWithEnemyMinDisForBorn,
            GetEnemyWithEnemyMinDisForBorn, GetSelfColor, GetFreeColor, GetRandomEnemyMoveTime, GetFallSoliderPercentForMe,
            GetMaxToolForEnemy)
}

namespace Oskavel {

// An empty column must count as no items, so it never reaches Split, which could give back one
// empty piece.
static List<std::string> ItemsOf(const std::string& list) { return list.empty() ? List<std::string>() : Split(list, "#"); }
static int CountOf(const std::string& list) { return ItemsOf(list).count(); }
// For "3#7#12", index 1 gives 7. An index outside the list and an item that is no number both give
// 0, so a caller that must tell these from a real 0 has to compare with the count first.
static int NumberIn(const std::string& list, int index) {
    auto items = ItemsOf(list);
    return index >= 0 && index < items.count() ? int(ToInteger(items[index]).value_or(0)) : 0;
}

int EnemyStaticItem::GetSoldiresType(int index) const { return NumberIn(m_soldiresTypeText, index); }
int EnemyStaticItem::GetSoldiresTypeCount() const { return CountOf(m_soldiresTypeText); }
// Every call splits the whole text again, so a loop over a long list does better to ask for the
// count once.
int LevelStaticItem::GetEnemyList(int index) const { return NumberIn(m_enemyListText, index); }
int LevelStaticItem::GetEnemyListCount() const { return CountOf(m_enemyListText); }
int LevelStaticItem::GetMapArea(int index) const { return NumberIn(m_mapAreaText, index); }
int LevelStaticItem::GetMapAreaCount() const { return CountOf(m_mapAreaText); }

void StaticPool::ReadTables() {
    Register<EnemyStatic>(mEnemyObj);
    Register<GlobalConfigStatic>(mGlobalConfigObj);
    Register<LevelStatic>(mLevelObj);
    Register<PropRefreshStatic>(mPropRefreshObj);
    Register<PropStatic>(mPropObj);
    Register<SoldiresStatic>(mSoldiresObj);
}

// Rows by id, filled by Setting as they are first needed. It holds the table's own rows, not
// copies of their values.
static std::map<int, GlobalConfigStatic::Row> settingsRead;
static const BeginsAnew settings(settingsRead);

const GlobalConfigStaticItem& StaticDataUtils::Setting(int id) {
    if (auto read = settingsRead.find(id); read != settingsRead.end()) return *read->second;
    auto row = StaticPool::Get<GlobalConfigStatic>()->GetByKey(id);
    // Thrown before anything is stored, so a missing id leaves no empty entry behind that the next
    // call would take for a row.
    if (!row) throw Error(Format("the global table has no row {}", id));
    // The assignment both keeps the row and hands it on, so the first call and later ones return
    // the same item.
    return *(settingsRead[id] = row);
}

// Draws a new time on each call. Value2 of row 19 must hold two numbers, the lower bound first:
// "2#5" gives something from 2 to 5. The casts make both bounds floats, so that fractions are
// drawn too.
float StaticDataUtils::GetRandomEnemyMoveTime() {
    auto bounds = ItemsOf(Setting(19).Value2());
    return Random::Range(float(ToNumber(bounds[0]).value_or(0)), float(ToNumber(bounds[1]).value_or(0)));
}

}
