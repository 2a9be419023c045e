#pragma once
#include "minigames/games/aim_duel_arena/hastervin/Kit.h"

// What a duel is made of: the balance of each level, the names of the figures' animations, and who stands where.
namespace Hastervin {

enum class WeaponType { Javelin, Bow, Bomb };
enum class RoleType { Player, Enemy };
enum class RoadType { Orange, Cyan, Purple };  // the colour of the ground

struct Level {
    int levelId = 0;
    float playerHp = 0, playerAtk = 0, enemyHp = 0, enemyAtk = 0;
    int exactPro = 0;  // per cent of the enemy's shots that can't miss
};

// Of a figure's armature. Where there are several, one is drawn.
struct AnimationType {
    List<std::string> Idle{"wanjia_00", "wanjia_01", "wanjia_02", "wanjia_03"};
    std::string BowPrepare = "wanjia_09", BombPrepare = "wanjia_06";
    List<std::string> Laugh{"wanjia_11", "wanjia_12", "wanjia_13", "wanjia_14"};
    std::string ArrowAim = "wanjia_08", BombAim = "wanjia_07";  // a frame for each angle
    std::string ArrowAttack = "wanjia_16", BombAttack = "wanjia_15";
    std::string FallHead = "wanjia_17";
    List<std::string> FallBody{"wanjia_30", "wanjia_18"};
    std::string Rage = "wanjia_10", Bounce = "wanjia_19";  // Bounce: gets up
    List<std::string> Miss{"wanjia_20", "wanjia_21"};
    std::string LastAttack = "wanjia_22";  // beaten, and waiting for the final blow
    List<std::string> FallLeg{"wanjia_23", "wanjia_28", "wanjia_29"};
    std::string FallLegBomb = "wanjia_25", FailCry = "wanjia_27";
};

struct GameData {
    static inline float headMul = 1.5f, otherMul = 1, javelinMul = 1, bowMul = 0.75f, bombMul = 1.25f;  // of the damage
    static List<Level> levelData;
    static inline AnimationType animtionType;
    int64_t gold = 0, score = 0;  // the game stores nothing yet
};

inline const std::string& AnyOf(const List<std::string>& names) { return names[Random::Range(0, names.count())]; }

// On each level's template.
class SceneType : public Component {
public:
    RoadType type = RoadType::Orange;
};

// Stands in a level where one of the two fighters will stand.
class InitRole : public Component {
public:
    int RoleIndex = 0;  // in the root's rolePrefabList
    Hastervin::RoleType RoleType = Hastervin::RoleType::Player;
    WeaponType weaponType = WeaponType::Javelin;

    void Awake() override;
    Value Init(List<Value>);  // puts the fighter there
};

}
