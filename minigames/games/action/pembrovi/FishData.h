#pragma once
#include "engine/device/sound.h"
#include "engine/draw/sprite.h"
#include "engine/ui/controls/controls.h"
#include "minigames/host/GameEntry.h"

// What the game reads from its content: the kinds of fish, the levels, and the holders of templates, pictures and sounds.
namespace DezoroRevo::Pembrovi {
using namespace engine;

// The names of animations, sounds and templates.
struct AnimationNameConst {
    static inline const std::string stand = "stand", attack = "attack", attack1 = "attack_1", attack2 = "attack_2";
};
struct AudioNameConst {
    static inline const std::string backgroundMusic = "backgroundMusic", startMusic = "startMusic", eatMusic = "eat", dieMusic = "die",
                                    ding = "ding", click = "click", sucessMusic = "sucessMusic", loseMusic = "loseMusic";
};
struct GamePrefabNameConst {
    static inline const std::string FishTextView = "fishtextview", FishAmature = "fishamature", MainFish = "mainfish";
};
struct GameMaterialNameConst {
    static inline const std::string waterwave = "waterwave";
};

enum class FishType { Null, UpFish, MiddleFish, DownFish, BossFish };
enum class DifficultyType {};

// ---- rows of csv.json ------------------------------------------------------------------------------------------------------------

// A kind of fish.
struct CsvFish {
    std::string fishID;
    int fishType = 0;        // up to 1: a form of the player's fish
    std::string name;        // of its template
    int initValue = 0;       // how big it counts; a form holds from this value on
    int speed = 0;           // tenths of a unit a second
    int scall = 0;           // size in per cent
    List<int> textPosition;  // of its number
    int lifeTime = 0;        // how often it comes back after being eaten
};

// A level.
struct CsvFishScene {
    std::string id;
    int lockId = 0;
    std::string bgSound, bgImage;
    int targetType = 0;  // 1: grow by targetValue, 2: eat so many fish, else: eat them all
    int targetValue = 0;
    int initValue = 0;  // chooses the player's first form
    List<int> startPoint;
    List<int> upFish, middleFish, downFish;  // for each lane: a fish's id, a count, a fish's id, …
};

struct CsvCoef {
    std::string coefId;
    int param1 = 0, param2 = 0, param3 = 0, param4 = 0;
    List<int> param5;
};

// The tables. What has been read first stays.
class DataManager : public Object, public tq::Singleton<DataManager> {
public:
    List<SharedRef<CsvFish>> fishList;
    List<SharedRef<CsvFishScene>> fishsceneList;
    bool isInit = false;

    void Init(const std::string& jsonString);
    SharedRef<CsvFishScene> GetFishSceneById(const std::string& id) const;
    SharedRef<CsvFish> GetFishById(const std::string& value) const;
    SharedRef<CsvFish> GetFishByGrade(int grade) const;  // the biggest form that a value has reached, as the table rises
};

// ---- records in play -------------------------------------------------------------------------------------------------------------

struct Entity {
    int EntityId = 0, EntityType = 0;

    virtual ~Entity() = default;
    void InitFromJSON(const std::string& jsonString);
    std::string ToString() const;  // JSON

protected:
    virtual const Type& Kind() const { return typeOf<Entity>; }
};

// One fish of the sea. Where a fish comes back, its copy has a record of its own.
struct FishEntity : Entity {
    std::string fishID;
    int fishType = 0;
    std::string name;
    int initValue = 0, speed = 0, scall = 0;
    List<int> textPosition;
    int lifeTime = 0;
    SharedRef<CsvFish> csvFish;
    bool isMain = false;  // the player's
    int sordLayer = 0;
    int currentValue = 0;  // how big the player is
    Vector3 createPosition;
    bool isAuto = false;  // flees from the player
    bool timid = false;   // the same, also while it does
    int fishStorey = 0;   // lane: 1 up, 2 middle, 3 down
    bool isEat = false;

    void InitFromCsv(SharedRef<CsvFish> tWizard);
    SharedRef<FishEntity> copyEntity() const;  // not eaten

protected:
    const Type& Kind() const override { return typeOf<FishEntity>; }
};

struct SceneEntity : Entity {
    std::string id;
    int lockId = 0;
    std::string bgSound, bgImage;
    int targetType = 0, targetValue = 0, initValue = 0;
    List<int> startPoint, upFish, middleFish, downFish;
    Ref<Button> clickBtn;

    void InitFromCsv(SharedRef<CsvFishScene> scene);

protected:
    const Type& Kind() const override { return typeOf<SceneEntity>; }
};

struct BasicAttribute {
    void Dispose() {}
};

struct SysTipsData {
    std::string tipsKey, tipsPos, tipsValue;
    explicit SysTipsData(std::string key = "", std::string pos = "", std::string value = "")
        : tipsKey(std::move(key)), tipsPos(std::move(pos)), tipsValue(std::move(value)) {}
};

// ---- holders, which stay templates -----------------------------------------------------------------------------------------------

class FishFactory : public Component {
public:
    List<Ref<SceneObject>> fishLists;
    List<SharedRef<FishEntity>> _fishEntitys;  // made by Init, for whoever takes fish from here
    int fishCount = 0;

    void Init(List<int> fishs);  // a fish's id, a count, …
    SharedRef<FishEntity> GetFishEntity();
};
class FishBgImage : public Component {
public:
    List<Ref<Sprite>> fishBg;
};
class FishAudio : public Component {
public:
    List<Ref<AudioClip>> fishAuido;
};

}
