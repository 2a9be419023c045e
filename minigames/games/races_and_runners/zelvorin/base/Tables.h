#pragma once
#include "engine/draw/sprite.h"
#include "minigames/games/races_and_runners/zelvorin/base/Framework.h"

// The game's numbers: content/dezororevo/zelvorin/tables/.
namespace ZelvorinEnter {

// A table of rows, found by their number. The last one of a number holds.
class AbstractConfig : public DataAsset {};
template<class Info, auto Key> class ConfigOf : public AbstractConfig {
public:
    List<Info> _infos;

    const Info* GetInfo(int index) const {
        for (size_t i = _infos.size(); i-- > 0;)
            if (_infos[i].*Key == index) return &_infos[i];
        return nullptr;
    }
    const Info& Row(int index) const {  // an empty one where there is none
        static const Info none{};
        auto* info = GetInfo(index);
        return info ? *info : none;
    }
    int GetCount() const { return _infos.count(); }
};

// A table of templates, found by their names.
class AbstractListConfig : public DataAsset {
public:
    List<Ref<SceneObject>> modeList;

    Ref<SceneObject> Find(const std::string& name) const;       // the template; the last one of a name
    Ref<SceneObject> GetObject(const std::string& name) const;  // a copy without a parent; none, with an error, for an unknown name
    Ref<SceneObject> GetMode(const std::string& name) const { return GetObject(name); }
};

// And one of pictures.
class IconListConfig : public DataAsset {
public:
    std::map<std::string, Ref<Sprite>> modeList;

    Ref<Sprite> GetSprite(const std::string& name) const;
    Ref<Sprite> GetObject(const std::string& name) const { return GetSprite(name); }
};

// ---- the road --------------------------------------------------------------------------------------------------------------------------

enum class RoadType { normal = 1, Bonus = 5, Boss = 10, Guide = 200, EndLess = 1000 };

struct StageInfo {
    int stageId = 0;  // the level
    RoadType roadType = RoadType::normal;
    std::string roadName;  // of a whole road
    std::string desc;
    int monsterHp = 0;      // of those that run away
    int killEnemyGold = 0;  // what is earned on this road,
    int passLevelGold = 0;
    int eatGoldConst = 0;
    int shootEggGold = 0;
    int killBossGold = 0;
    int bossHp = 0;             // of the boss that runs ahead,
    List<int> bossAttactIds;    // and its waves
    List<int> bossAwardData;    // its suit: body, gun, trail
    int nineBoxGoldNumber = 0;  // about what a box of the box room holds
    List<int> levelItemId;      // the pieces of the road
    int heightRank = 0;         // the floors of its tower
    std::string towerName;
};
class StageConfig : public ConfigOf<StageInfo, &StageInfo::stageId> {
public:
    const StageInfo* GetSpecialRoadInfo(RoadType type, int index) const;  // the index-th of that kind, from 1
    int GetStageCount() const { return GetCount(); }
};

// ---- monsters --------------------------------------------------------------------------------------------------------------------------

struct MonsterInfo {
    int Index = 0, hp = 0, attack = 0;
    float intertval = 0;  // seconds between attacks
    std::string dec;
};
class MonsterConfig : public ConfigOf<MonsterInfo, &MonsterInfo::Index> {};

// A wave that the running boss throws onto the road.
struct AttackInfo {
    int iGroupIndex = 0, num = 0;
    List<int> enemyIds, pathIndexs, distances;  // of each minion; lanes count from 1, distances towards the hero
    float spacingTime = 0;                      // until the next wave
};
class BossAIConfig : public ConfigOf<AttackInfo, &AttackInfo::iGroupIndex> {
public:
    void OnLoad() override;
};

enum class EnemyType { monster, obstacle };
struct EnemyInfo {
    int index = 0;
    EnemyType enemyTyoe = EnemyType::monster;
    std::string name, desc;  // the first is its template's
};
class EnemyConfig : public ConfigOf<EnemyInfo, &EnemyInfo::index> {};
class EnemyListConfig : public AbstractListConfig {};

// ---- skins and guns --------------------------------------------------------------------------------------------------------------------

enum class SkinType { PlayBody = 1, Gun, Trailing };
enum class GetSkinType { GoldBuy = 1, PassLevel = 2, Boss = 3, Vedio = 10, Box = 20 };  // how one is had
enum class GunGradeType { White = 1, Blue, Violet, Orange };

struct PlayerModeInfo {
    int index = 0;
    GetSkinType getSkinType = GetSkinType::GoldBuy;
    std::string modeName, desc;
    int passLevel = 0, pay = 0;
};
class PlayerModeConfig : public ConfigOf<PlayerModeInfo, &PlayerModeInfo::index> {};

struct TrailInfo {
    int index = 0;
    GetSkinType getSkinType = GetSkinType::GoldBuy;
    std::string trailName, desc;
    int passLevel = 0, pay = 0;
};
class TrailConfig : public ConfigOf<TrailInfo, &TrailInfo::index> {};

struct HurtClass {
    int initial = 0, heighest = 0;
};
struct GunInfo {
    int index = 0;
    GunGradeType gradeType = GunGradeType::White;
    GetSkinType getSkinType = GetSkinType::GoldBuy;
    int shootSpeed = 0;
    HurtClass hurt;
    int pay = 0, levelUpPay = 0;
    float levelUpPercent = 1;  // dearer with each level
    int passLevel = 0;         // for sale once the highest level is above
    std::string gunName, bulletName, hitEffectName, dieEffectName, desc;
    float instanceShoot = 0.3f;  // seconds
};
class GunConfig : public ConfigOf<GunInfo, &GunInfo::index> {};

class PlayerModeListConfig : public AbstractListConfig {};
class TrailListConfig : public AbstractListConfig {};
class GunListConfig : public DataAsset {
public:
    List<Ref<SceneObject>> modeList_Gun, bulletList, hitEffectList, dieEffectList;

    Ref<SceneObject> GetGunMode(const std::string& name) const;  // a copy; the others give the template itself
    Ref<SceneObject> GetBulletMode(const std::string& name) const;
    Ref<SceneObject> GetHitEffect(const std::string& name) const;
    Ref<SceneObject> GetDieEffect(const std::string& name) const;
};
class TrailIconListConfig : public IconListConfig {};
class GunIconListConfig : public IconListConfig {};

// ---- growth: what a level gives, how it is told, and what the next one costs ---------------------------------------------------------

struct DamageGrowthInfo {
    int index = 0, damage = 0;
    std::string message;
    int spend = 0, gunId = 0;  // the gun that comes with it
};
class DamageGrowthConfig : public ConfigOf<DamageGrowthInfo, &DamageGrowthInfo::index> {};
struct HealthValueInfo {
    int index = 0;
    float hp = 0;
    std::string message;
    int spend = 0;
};
class HealthValueConfig : public ConfigOf<HealthValueInfo, &HealthValueInfo::index> {};
struct CoinIncomeGrowthInfo {
    int index = 0, coinIncome = 0;  // gold an hour
    std::string message;
    int spend = 0;
};
class CoinIncomeGrowthConfig : public ConfigOf<CoinIncomeGrowthInfo, &CoinIncomeGrowthInfo::index> {};
struct ShootSpeedGrowthInfo {
    int index = 0;
    float shootSpeed = 0;
    std::string message;
    int spend = 0;
};
class ShootSpeedGrowthConfig : public ConfigOf<ShootSpeedGrowthInfo, &ShootSpeedGrowthInfo::index> {};

// ---- rewards ---------------------------------------------------------------------------------------------------------------------------

enum class AwardType { Gold = 1, Power = 5, Trailing = 10, Gun = 50, PlayMode = 100 };
enum class TaskType { Normal = 1 };

struct TaskInfo {
    int index = 0;
    TaskType taskType = TaskType::Normal;
    int taskNumber = 0;  // how much of it
    AwardType awardType = AwardType::Gold;
    int awardNumber = 0;  // per cent of the gold unit, stamina, or which skin
    std::string mes;
};
class TaskConfig : public ConfigOf<TaskInfo, &TaskInfo::index> {};
struct SignInInfo {
    int index = 0;  // the day
    AwardType awardType = AwardType::Gold;
    int number = 0;
};
class SignInConfig : public ConfigOf<SignInInfo, &SignInInfo::index> {};
struct TipsInfo {
    int index = 0;
    std::string mes;
};
class TipsConfig : public ConfigOf<TipsInfo, &TipsInfo::index> {};

// Holds all of them; Launch makes it first.
class ScriptableObjectAssetsCtr : public WithInstance<ScriptableObjectAssetsCtr> {
public:
    Ref<CoinIncomeGrowthConfig> coinInComeGrowthConfig;
    Ref<DamageGrowthConfig> damageGrowthConfig;
    Ref<ShootSpeedGrowthConfig> shootSpeedGrowthConfig;
    Ref<HealthValueConfig> healthValueConfig;
    Ref<StageConfig> stageConfig;
    Ref<GunConfig> gunConfig;
    Ref<PlayerModeConfig> playerModeConfig;
    Ref<TrailConfig> trailConfig;
    Ref<PlayerModeListConfig> _playerModeListConfig;
    Ref<GunListConfig> _gunListConfig;
    Ref<TrailListConfig> _trailListConfig;
    Ref<TrailIconListConfig> _trailIconListConfig;
    Ref<GunIconListConfig> _gunIconListConfig;
    Ref<MonsterConfig> monsterConfig;
    Ref<BossAIConfig> _bossAIConfig;
    Ref<EnemyConfig> _enemyConfig;
    Ref<EnemyListConfig> _enemyListConfig;
    Ref<SignInConfig> _signInConfig;
    Ref<TaskConfig> _taskConfig;
    Ref<TipsConfig> _tipsConfig;
};
inline Ref<ScriptableObjectAssetsCtr> Tables() { return ScriptableObjectAssetsCtr::Instance; }

}
