#pragma once
#include "minigames/games/arena_battles/oskavel/Kit.h"
#include "minigames/kits/starter/StaticPool.h"

// Oskavel: rafts grow by what floats in a lagoon, and fight where they touch. The player sails one of them, and wins when it is the last.
namespace Oskavel {

enum class EGameState { Ready, Freedom, Battle, Over };  // not built yet; rafts roam; two of them fight; between two builds
enum class EDirType { Left, Right, Top, Bottom };
enum class EPosType { LeftTop, LeftBottom, RightTop, RightBottom };  // where soldiers stand on a tile
enum class ECampType { None, Self, Enemy };                          // None: it floats freely
enum class ESoliderType { Normal, Strong, Fire };

struct GameDefine {
#define OSKAVEL(file) "dezororevo/oskavel/" file
    static inline const std::string PREFAB_GAME = OSKAVEL("prefab/worgame.prefab");
    static inline const std::string PREFAB_PLAYER = OSKAVEL("prefab/player.prefab");
    static inline const std::string PREFAB_TILE = OSKAVEL("prefab/tile.prefab");
    static inline const std::string PREFAB_TILE_WITH_SOLIDER = OSKAVEL("prefab/tilewithsolider.prefab");
    static inline const std::string PREFAB_TILE_WITH_MAGNET = OSKAVEL("prefab/tilewithmagnet.prefab");
    static inline const std::string PREFAB_SOLIDER_NORMAL = OSKAVEL("prefab/solidernormal.prefab");
    static inline const std::string PREFAB_SOLIDER_STRONG = OSKAVEL("prefab/soliderstrong.prefab");
    static inline const std::string PREFAB_SOLIDER_FIRE = OSKAVEL("prefab/soliderfire.prefab");
    static inline const std::string STATIC_ENEMY = OSKAVEL("tables/enemy.csv");
    static inline const std::string STATIC_GLOBAL_CONFIG = OSKAVEL("tables/globalconfig.csv");
    static inline const std::string STATIC_LEVEL = OSKAVEL("tables/level.csv");
    static inline const std::string STATIC_PROP_REFRESH = OSKAVEL("tables/proprefresh.csv");
    static inline const std::string STATIC_PROP = OSKAVEL("tables/prop.csv");
    static inline const std::string STATIC_SOLIDER = OSKAVEL("tables/soldires.csv");
#undef OSKAVEL
    static constexpr float TILE_TOTAL_SIZE = 2;  // from one tile of a raft to the next
    static constexpr float TILE_FREE_SIZE = 1.8f;
    static constexpr float WORLD_POS_Y = -2.3f;  // where rafts float, in the world's frame
    static constexpr int PROP_ID_TILE_WITH_SOLIDER = 4;
    static constexpr int PROP_ID_TILE_WITH_MAGNET = 5;
    static constexpr int SOLIDER_ID_NORMAL = 1;  // rows of the soldier table
    static constexpr int SOLIDER_ID_STRONG = 2;
    static constexpr int SOLIDER_ID_FIRE = 3;
    static constexpr float TILE_HALF = TILE_TOTAL_SIZE / 2;
    static constexpr float DECK_HEIGHT = 0.5f;  // where soldiers stand, above the raft
};

// ---- tables; a list is a text with # between its items ---------------------------------------------------------------------------

struct EnemyStaticItem : starter::StaticItem {
    COLUMN(int, m_reftsCounts, ReftsCounts)                    // tiles at the start
    COLUMN(std::string, m_soldiresTypeText, SoldiresTypeText)  // the crew is drawn from these kinds
    COLUMN(int, m_soldiresCounts, SoldiresCounts)
    COLUMN(int, m_magent, Magent)                // magnet tiles
    COLUMN(int, m_attackModulus, AttackModulus)  // of 10,000, as the speed
    COLUMN(int, m_speedModulus, SpeedModulus)
    COLUMN(std::string, m_meterils, Meterils)  // its colour

    int GetSoldiresType(int index) const;  // 0 past the end
    int GetSoldiresTypeCount() const;
};
struct GlobalConfigStaticItem : starter::StaticItem {
    COLUMN(int, m_value, Value)
    COLUMN(std::string, m_value2, Value2)
    COLUMN(std::string, m_desc, Desc)
};
struct LevelStaticItem : starter::StaticItem {
    COLUMN(int, m_initSoldiers, InitSoldiers)  // of the player's raft, as the next two
    COLUMN(int, m_initRafts, InitRafts)
    COLUMN(int, m_attackModulus, AttackModulus)
    COLUMN(int, m_enemyCount, EnemyCount)
    COLUMN(std::string, m_enemyListText, EnemyListText)
    COLUMN(int, m_propId, PropId)    // what floats in the water
    COLUMN(int, m_refresh, Refresh)  // 0: it isn't topped up
    COLUMN(std::string, m_mapAreaText, MapAreaText)

    int GetEnemyList(int index) const;
    int GetEnemyListCount() const;
    int GetMapArea(int index) const;  // width and depth
    int GetMapAreaCount() const;
};
struct PropRefreshStaticItem : starter::StaticItem {
    COLUMN(int, m_swimringNomal, SwimringNomal)  // strong soldiers
    COLUMN(int, m_swimringBig, SwimringBig)      // fire soldiers
    COLUMN(int, m_raft, Raft)
    COLUMN(int, m_turret, Turret)  // tiles with a soldier
    COLUMN(int, m_magnet, Magnet)
};
struct PropStaticItem : starter::StaticItem {
    COLUMN(std::string, m_name, Name)
    COLUMN(std::string, m_model, Model)
    COLUMN(int, m_effect, Effect)
    COLUMN(int, m_param1, Param1)  // the magnet's range
    COLUMN(int, m_param2, Param2)
};
struct SoldiresStaticItem : starter::StaticItem {
    COLUMN(std::string, m_name, Name)
    COLUMN(std::string, m_model, Model)
    COLUMN(int, m_hp, Hp)
    COLUMN(int, m_attack, Attack)
};
using EnemyStatic = starter::StaticTable<EnemyStaticItem>;
using GlobalConfigStatic = starter::StaticTable<GlobalConfigStaticItem>;
using LevelStatic = starter::StaticTable<LevelStaticItem>;
using PropRefreshStatic = starter::StaticTable<PropRefreshStaticItem>;
using PropStatic = starter::StaticTable<PropStaticItem>;
using SoldiresStatic = starter::StaticTable<SoldiresStaticItem>;

class StaticPool : public starter::StaticPool<StaticPool> {
public:
    Ref<TextAsset> mEnemyObj, mGlobalConfigObj, mLevelObj, mPropRefreshObj, mPropObj, mSoldiresObj;

private:
    void ReadTables() override;
};

// The settings of the global table by their meaning. Once read, a row holds until the engine stops, whatever later tables say.
class StaticDataUtils {
public:
    static int GetMaxPlayerMoveSpeed() { return Setting(1).Value(); }
    static int GetCheckPropSpaceTime() { return Setting(2).Value(); }
    static int GetMaxTileNum() { return Setting(3).Value(); }
    static int GetMaxSoliderNumPerTile() { return Setting(4).Value(); }
    static int GetCameraFollowNormalDis() { return Setting(5).Value(); }
    static int GetAtkRatioForShow() { return Setting(6).Value(); }
    static int GetMinPropSpaceVal() { return Setting(8).Value(); }
    static int GetCameraFollowAddDis() { return Setting(9).Value(); }
    static int GetPullDisInBattling() { return Setting(10).Value(); }
    static int GetFallSoliderPercent() { return Setting(11).Value(); }
    static int GetTileDecompositionPercent() { return Setting(12).Value(); }
    static int GetBornPosFarWithEdge() { return Setting(13).Value(); }
    static int GetMagnetEffectSpeed() { return Setting(14).Value(); }
    static int GetSelfWithEnemyMinDisForBorn() { return Setting(15).Value(); }
    static int GetEnemyWithEnemyMinDisForBorn() { return Setting(16).Value(); }
    static Color GetSelfColor() { return KitExtension::ToColor(Setting(17).Value2()); }
    static Color GetFreeColor() { return KitExtension::ToColor(Setting(18).Value2()); }
    static float GetRandomEnemyMoveTime();
    static int GetFallSoliderPercentForMe() { return Setting(20).Value(); }
    static int GetMaxToolForEnemy() { return Setting(21).Value(); }

private:
    static const GlobalConfigStaticItem& Setting(int id);
};

}
