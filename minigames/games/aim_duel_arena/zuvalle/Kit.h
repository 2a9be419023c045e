#pragma once
#include "minigames/kits/starter/KitExtension.h"
#include "minigames/kits/starter/Pools.h"
#include "minigames/kits/starter/PrefabPool.h"
#include "minigames/kits/starter/StaticPool.h"

// What this game takes from the starter kit, its tables and its constants.
namespace Zuvalle {
using namespace engine;
using starter::KitExtension;

struct Kit {};
using PrefabPoolManager = starter::PrefabPoolManager<Kit>;

struct LevelStaticItem : starter::StaticItem {
    COLUMN(int, m_initPoint, InitPoint)        // the player's score at the start
    COLUMN(int, m_simpleCounts, SimpleCounts)  // the computer's blobs, by skill
    COLUMN(int, m_normalCounts, NormalCounts)
    COLUMN(int, m_hardCounts, HardCounts)
    COLUMN(int, m_colourlessCounts, ColourlessCounts)  // groups of loose drops
    COLUMN(std::string, m_map, Map)
    COLUMN(int, m_time, Time)  // seconds
};
using LevelStatic = starter::StaticTable<LevelStaticItem>;

struct GlobalConfigStaticItem : starter::StaticItem {
    COLUMN(int, m_param1, Param1)
    COLUMN(std::string, m_param2, Param2)
    COLUMN(std::string, m_desc, Desc)
};
using GlobalConfigStatic = starter::StaticTable<GlobalConfigStaticItem>;

struct RateStaticItem : starter::StaticItem {
    COLUMN(int, m_type, Type)                  // 1: size, 2: speed
    COLUMN(int, m_pointRankMin, PointrankMin)  // the scores that it holds for
    COLUMN(int, m_pointRankMax, PointrankMax)
    COLUMN(int, m_rate, Rate)  // in per cent
};
using RateStatic = starter::StaticTable<RateStaticItem>;

// How the computer's blobs of a skill think; by EAIType.
struct RobotStaticItem : starter::StaticItem {
    COLUMN(std::string, m_type, Type)
    COLUMN(std::string, m_param1, Param1)  // wander, fetch, approach: per cent
    COLUMN(std::string, m_param2, Param2)  // seconds of a wander,
    COLUMN(std::string, m_param3, Param3)  // and of an approach
    COLUMN(int, m_param4, Param4)          // how near another blob may come unchased
    COLUMN(std::string, m_param5, Param5)  // seconds of a chase
    COLUMN(int, m_param6, Param6)          // seconds of rest after the player was chased
};
using RobotStatic = starter::StaticTable<RobotStaticItem>;

enum class ERateType { Size, Speed };

// Holds the tables.
class StaticPool : public starter::StaticPool<StaticPool> {
public:
    Ref<TextAsset> mLevelObj, mGlobalConfigObj, mRateObj, mRobotObj;
    std::map<ERateType, List<RateStatic::Row>> mRateDict;

    const List<RateStatic::Row>& GetRateListByType(ERateType type);

private:
    void ReadTables() override;
};

// The rows of the global table.
enum class Global { MoveSpeed = 1, Refill = 3, Spacing, GroupSize, ExtraCells, StartDistance, EatRange, MostCells };
int GlobalNumber(Global row);
std::pair<int, int> GlobalPair(Global row);

struct GameDefine {
    enum class EGameState { Ready, Battle, Over };
    enum class EAIType { Simple = 1, Normal, Hard };

    static constexpr const char* PREFAB_GAME = "dezororevo/zuvalle/prefab/game.prefab";
    static constexpr const char* PREFAB_KEY_MAP = "dezororevo/zuvalle/art/prefab/{0}.prefab";
    static constexpr const char* PREFAB_KEY_DROP = "dezororevo/zuvalle/art/prefab/drop.prefab";
    static constexpr const char* PREFAB_KEY_CELL = "dezororevo/zuvalle/art/prefab/cell.prefab";
    static constexpr const char* PREFAB_KEY_PLAYER = "dezororevo/zuvalle/art/prefab/player.prefab";
    static constexpr const char* PREFAB_KEY_ENEMY = "dezororevo/zuvalle/art/prefab/enemy.prefab";
    static constexpr const char* PREFAB_KEY_FXATTRACT = "dezororevo/zuvalle/art/prefab/fxattract.prefab";
    static constexpr const char* PLAYER_COLOR = "#009bff";
    static inline const List<std::string> ENEMY_COLOR_ARR{"#a800ff", "#fe2a00", "#ffe600", "#29d66b", "#0eebff", "#ff20c6", "#ff0072",
                                                          "#ff8a02", "#44ff25", "#680d87", "#001eff", "#878787", "#d8ff24", "#ff76f7"};
    static int LAYER_DROP() { return LayerByName("L12"); }
    static int LAYER_CELL() { return LayerByName("L13"); }
    static int LAYER_HEAD() { return LayerByName("L14"); }
};

}
