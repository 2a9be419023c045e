#pragma once
#include "minigames/games/action/fanuw/GameManager.h"

namespace tqFaNuwEnter {

// So many releases of enemies, each of a random kind and at a random point.
struct EnemySpawn {
    float delayOnBegin = 1;
    List<Ref<Template>> enemy;
    int numberWaves = 5;               // releases
    int spawmAmountEnemyTogether = 1;  // enemies a release; no more than there are points
    float waveRate = 1;                // seconds between releases
};

struct EnemyWave {
    float wait = 3;
    List<EnemySpawn> enemySpawns;
};

class LevelWave : public Component {
public:
    int level = 1;
    int defaultCoin = 666;  // what the player begins it with
    List<EnemyWave> Waves;
};

// All levels of the game.
class GameLevelSetup : public kits::WithInstance<GameLevelSetup> {
public:
    List<Ref<LevelWave>> levelWaves;

    Ref<LevelWave> LevelOf(int level) const;  // none: there is no such level
    List<EnemyWave> GetLevelWave() const;
    int getTotalLevels() const { return levelWaves.count(); }
    int getDefaultCoin() const;
    bool isFinalLevel() const { return GlobalValue::levelPlaying == levelWaves.count(); }
};

// Releases the level's enemies wave by wave, and declares the victory when none is left.
class LevelEnemyManager : public kits::WithInstance<LevelEnemyManager>, public IListener {
public:
    List<Ref<Transform>> spawnPositions;
    List<EnemyWave> EnemyWaves;
    List<Ref<SceneObject>> listEnemySpawned;
    int totalEnemy = 0, currentSpawn = 0;

    void Start() override;
    void IPlay() override;
    void ISuccess() override { StopAllRoutines(); }
    void IGameOver() override { StopAllRoutines(); }
    bool isEnemyAlive() const;
    Vector2 getAliveEnemyPos() const { return {-2, -8}; }

private:
    Routine SpawnEnemies();
    Ref<SceneObject> Create(const EnemySpawn& group, Ref<Transform> at);
    void Release(Ref<SceneObject> enemy);
};

// Copies of templates, made beforehand and handed out in turn, whether or not one is still in use.
class SpawnSystemHelper : public Component {
public:
    static Ref<SpawnSystemHelper> instance;
    List<Ref<Template>> objectsToPreload;
    List<int> objectsToPreloadTimes;
    bool allObjectsLoaded = false;
    std::map<int, List<Ref<SceneObject>>> instantiatedObjects;  // by the template's id
    std::map<int, int> poolCursors;

    void Awake() override;
    void Start() override;
    void OnDestroy() override;
    static Ref<SceneObject> GetNextObject(Ref<Template> sourceObj, bool activateObject = true);
    static Ref<SceneObject> GetNextObject(Ref<Template> sourceObj, Vector3 position, bool activateObject = true);
    static void PreloadObject(Ref<Template> sourceObj, int poolSize = 1);
    static void UnloadObjects(Ref<Template> sourceObj);
    static bool AllObjectsLoaded() { return instance->allObjectsLoaded; }

private:
    static Ref<SceneObject> Next(const Ref<Template>& sourceObj);
};

// Shows a pooled effect; none is none.
void ShowEffect(const Ref<Template>& effect, Vector3 at);

}
