#pragma once
#include "minigames/games/races_and_runners/corventa/Kit.h"
#include "minigames/kits/small/Instances.h"
#include "minigames/kits/starter/StaticPool.h"

// Corventa: a runner picks up the parts of a vehicle, which carries him ever faster to the finish. On most levels a rival does the same.
namespace Corventa {

struct LayerDefine : kits::CourseLayers {
    static const int LAYER_PLAYER, LAYER_COLLECTABLE;
};

struct TagsDefine {
    static inline const std::string TagSlope = "tag1", TagWater = "tag2", TagSnow = "tag3", TagNos = "tag4", TagPushBox = "tag5",
                                    TagWall = "tag6";
};

class CorventaEnter : public kits::CourseEntry, public tq::Singleton<CorventaEnter> {
public:
    int64_t time = 0;  // when Open began

    void Open(int levelId, tq::Loader loader, tq::Messager messager) override;
    void Success();
    void AllResourceLoadComplete();
    void CheckLoadComplete(int count) const;

private:
    std::string Elapsed() const;
};

// The game's tables, for as long as its root stands.
class StaticPool : public starter::StaticPool<StaticPool> {
public:
    List<Ref<TextAsset>> mConfigObjs;  // "level", "part"

protected:
    void ReadTables() override;
};

class Level;
class LevelView;

// The root of the game: loads both runners and the level, starts the race at the first tap, and ends it.
class GameManager : public kits::WithInstance<GameManager, kits::CourseManager> {
public:
    Ref<Level> curLevel;
    Ref<LevelView> levelView;
    LevelStatic::Row _levelStaticItem;
    Ref<SceneObject> runner, aiRunner;
    int _loadCount = 0;  // of three

    Ref<Level> CurLevel() const { return curLevel; }
    LevelStatic::Row LevelStaticItem() const { return _levelStaticItem; }
    Ref<SceneObject> Runner() const { return runner; }
    void Runner(Ref<SceneObject> v) { runner = v; }
    Ref<SceneObject> AiRunner() const { return aiRunner; }
    void AiRunner(Ref<SceneObject> v) { aiRunner = v; }
    Ref<kits::CourseEntry> Entry() const override { return CorventaEnter::Instance(); }
    starter::TypedEvents& Events() const override { return EventManager::Instance(); }

    void Awake() override;
    void Update() override;
    void OnInit();
    void LoadLevel();
    void OnLoadLevelEnd(Ref<Template> level);
    void CheckLoadComplete();
    void StartGame();
    void OnReset() override;
    void CheckProgress(Ref<Transform> runner);
    float GetCurDistance(Ref<Transform> runner) const;
    void OnUpdateSpeed(float oldSpeed, float speed, bool isUp);
    bool CheckIsAiLevel() const;

private:
    void Load(const std::string& path, Callback<void(Ref<Template>)> take);
    void LoadRunner(const std::string& path, Ref<SceneObject> GameManager::*who);
};

// The root of a level: its road pieces in the order of the track, and how far a runner has come on them.
class Level : public BaseEntity {
public:
    Ref<Transform> startTran, rootTran;  // the start of the track; its pieces' parent
    bool isAiLevel = true;               // has a rival
    Vector3 playPos, aiPos;              // where the runners start
    List<Ref<Transform>> sortTerrainList;
    float totalDistance = 0;

    bool IsAiLevel() const { return isAiLevel; }
    float TotalDistance() const { return totalDistance; }

    void Awake() override;
    void OnDestroy() override;
    void InitPlayer();
    void OnStartGame();
    Ref<Transform> GetNearestTerrain(Ref<Transform> runner) const;
    float CalculateCurDistance(Ref<Transform> runner) const;
};

}
