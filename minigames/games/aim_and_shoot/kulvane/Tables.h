#pragma once
#include "engine/data/record.h"
#include "minigames/kits/brain_teaser/fork/Host.h"

// What the game reads of its files: tables, the places of a level's objects, and the weapon that follows from them.
namespace Kulvane::ZrGame {
using namespace engine;
using ZrCore::BundleLoader;

// ---- tables ------------------------------------------------------------------------------------------------------------------------

struct ConfigStaticItem {
    int id = 0, param1 = 0;
    std::string param2;  // row 1: the random share of a critical hit lies between the two, in ten-thousandths
    std::string desc;
};
struct LevelStaticItem {
    int id = 0;
    int index = 0;                                                                       // its waves, shown as dots
    int group = 0;                                                                       // the number in the caption
    int addExp = 0, addCoin = 0, bulletNum = 0, offlineReward = 0, earningInterval = 0;  // for scripts alone
    int limitTime = 0;
    std::string targetText;
    List<int> listTarget;  // enemies in the order of the level's places
};
struct EnemyStaticItem {
    int id = 0, hp = 0, moveType = 0, isbroken = 0, alpha = 0, addExp = 0, addCoin = 0;
    std::string name, desc, icon, moveAi, model;
    int isTarget = 0;   // 1: has to be destroyed
    int showScale = 0;  // in ten-thousandths
};
struct WeaponStaticItem {
    int id = 0, quality = 0, speedRatio = 0;
    std::string name, desc, icon, showScale;
    std::string weaponPath, shootPath, bulletPath, audioPath, atkPath;
};
struct WeapongrowStaticItem {
    int id = 0, wid = 0, level = 0, type = 0, price = 0, speed = 0, damage = 0, combo = 0, critical = 0;  // wid: its weapon
};

// A table, read once and kept.
template<class Row> class Table {
public:
    static inline SharedRef<Table> sInstance;

    engine::List<SharedRef<Row>> List;  // as in its file
    std::map<int, SharedRef<Row>> Map;  // by id

    static SharedRef<Table> I();
    SharedRef<Row> GetById(int id) const {  // or none
        auto row = Map.find(id);
        return row == Map.end() ? SharedRef<Row>() : row->second;
    }
};
using ConfigStatic = Table<ConfigStaticItem>;
using LevelStatic = Table<LevelStaticItem>;
using EnemyStatic = Table<EnemyStaticItem>;
using WeaponStatic = Table<WeaponStaticItem>;
using WeapongrowStatic = Table<WeapongrowStaticItem>;

// ---- a level's objects ---------------------------------------------------------------------------------------------------------------

enum class ShowType { Show, ShowWithEffect, LeftJump, RightJump };
enum class TargetType { Role, Barrel, Rock, Dec };

// One object of a level: where it stands, from its battle file, and what it is, from the tables.
struct TargetItem {
    std::string name;
    int targetIndex = 0;
    Vector3 position, angles;  // from the battle's fixed point
    ShowType showType = ShowType::Show;
    float delayTime = -1;  // until it shows; negative: at once
    int staticId = 0;      // its row in the table of enemies
    std::string modelPath, aiFile;
    int hp = 0;
    bool isTarget = false;
    int addCoin = 0, addExp = 0;
    float modelScale = 0;
};
struct WaveItem {
    int battleId = 0, wave = 0;
    Vector3 fixedPoint, cameraPoint;
    List<TargetItem> targetList;
};

// The record of an object, on it.
class BattleTargetConfig : public Component {
public:
    TargetItem targetItem;
};

List<TargetItem> TargetsOf(const LevelStaticItem& level);  // without their places
void ReadPlaces(int levelId, List<TargetItem>& targets);   // what has none stands at the fixed point

// ---- the weapon ----------------------------------------------------------------------------------------------------------------------

struct BattleWeaponItem {
    bool isNewer = false;  // nobody has taken it yet
    float damage = 0, speedRatio = 0;
    std::string weaponPath, trailPath, shootPath, bulletPath, audioPath, atkEffect;
    float critVal = 0;  // 0: no critical hits
    int minCritPer = 0, maxCritPer = 0;
};
SharedRef<BattleWeaponItem> ReadWeapon();

// What outlives a battle.
class BattleDataManager {
public:
    static const SharedRef<BattleDataManager>& GetInstance();

    int BattleId() const { return battleId_; }
    void BattleId(int v) { battleId_ = v; }
    int BulletCount() const { return bulletCount_; }
    void BulletCount(int v) { bulletCount_ = v; }
    bool SubOneBullet() { return bulletCount_ > 0 && --bulletCount_ > 0; }  // whether there is another
    int HeadShotCount() const { return headShotCount_; }
    void HeadShotCount(int v) { headShotCount_ = v; }
    bool IsInGuide() const { return isInGuide_; }
    void IsInGuide(bool v) { isInGuide_ = v; }
    const SharedRef<BattleWeaponItem>& WeaponData() const { return weaponItem_; }
    void SetWeaponData(const SharedRef<BattleWeaponItem>& weapon);

private:
    int battleId_ = 1, bulletCount_ = 5, headShotCount_ = 0;
    bool isInGuide_ = false;
    SharedRef<BattleWeaponItem> weaponItem_ = std::make_shared<BattleWeaponItem>();
};

// ---- sounds and haptics ----------------------------------------------------------------------------------------------------------------

// The switches before the framework's sounds. They are on at 1.
class SoundUtil {
public:
    static void SetBGMOff(int on);
    static int GetBGMOff() { return musicOn_; }
    static void SetBGMPath(const std::string& name) { music_ = name; }
    static const std::string& GetBGMPath() { return music_; }
    static void SetBgVolume(float volume) { volume_ = volume; }
    static void PlayBackground();
    static void StopBackground();
    static void SetSoundOff(int on) { soundsOn_ = on; }
    static int GetSoundOff() { return soundsOn_; }
    static void Play2DEffect(const std::string& name);

private:
    static inline int musicOn_ = 1, soundsOn_ = 1;
    static inline std::string music_ = "Audio/rain";
    static inline float volume_ = 1;
};

struct VibratetUtil {
    static void Vibratet() {}  // the game has no motor pattern in use
    static void SetVibrateOff(int off) { vibrateOff = off; }
    static int GetVibrateOff() { return vibrateOff; }
    static inline int vibrateOff = 1;
    static inline List<int64_t> ls{0, 20};  // a pause and a pulse, in milliseconds
};

// An effect that stays for a while, at a place below `parent`.
Ref<SceneObject> PlaceEffect(const std::string& name, const Ref<Transform>& parent, Vector3 localPosition, float seconds);
Ref<SceneObject> PlaceEffectInWorld(const std::string& name, const Ref<Transform>& parent, Vector3 position, float seconds);

// Destroys its object after a while.
class DelayedDestroyController : public Component {
public:
    bool bWhenStart = false;  // by itself
    float destroyDelay = 2.5f;

    void DelayDestroy(float seconds);
    void Start() override {
        if (bWhenStart) DelayDestroy(destroyDelay);
    }

private:
    bool doing_ = false;
};

}
