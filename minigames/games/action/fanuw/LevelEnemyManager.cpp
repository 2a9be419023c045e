#include "minigames/games/action/fanuw/LevelEnemyManager.h"
#include "engine/math/usable.h"
#include "minigames/games/action/fanuw/screen/MenuManager.h"

using namespace engine;

DESCRIBE(tqFaNuwEnter::EnemySpawn) { FIELDS(delayOnBegin, enemy, numberWaves, spawmAmountEnemyTogether, waveRate) }
DESCRIBE(tqFaNuwEnter::EnemyWave) { FIELDS(wait, enemySpawns) }
DESCRIBE(tqFaNuwEnter::LevelWave, Component) { FIELDS(level, defaultCoin, Waves) }
DESCRIBE(tqFaNuwEnter::GameLevelSetup, Component) {
    STATICS(Instance)
    FIELDS(levelWaves)
    METHODS(GetLevelWave, getTotalLevels, getDefaultCoin, isFinalLevel)
}
DESCRIBE(tqFaNuwEnter::LevelEnemyManager, Component) {
    STATICS(Instance)
    FIELDS(spawnPositions, EnemyWaves)
    STATE(listEnemySpawned, totalEnemy, currentSpawn)
    METHODS(IPlay, ISuccess, IGameOver, isEnemyAlive, getAliveEnemyPos)
}
DESCRIBE(tqFaNuwEnter::SpawnSystemHelper, Component) {
    STATICS(instance)
    FIELDS(objectsToPreload, objectsToPreloadTimes)
    STATE(allObjectsLoaded, instantiatedObjects, poolCursors)
    VIEWS(AllObjectsLoaded)
    METHODS(PreloadObject, UnloadObjects)
    OVERLOAD(GetNextObject, Ref<SceneObject>(Ref<Template>, bool))
    OVERLOAD(GetNextObject, Ref<SceneObject>(Ref<Template>, Vector3, bool))
}

namespace tqFaNuwEnter {

// ---- levels ----------------------------------------------------------------------------------------------------------------------

Ref<LevelWave> GameLevelSetup::LevelOf(int level) const {
    for (auto& wave : levelWaves)
        if (wave->level == level) return wave;
    return {};
}
List<EnemyWave> GameLevelSetup::GetLevelWave() const {
    LogInfo(Format("关卡总数:{}", levelWaves.count()));
    LogInfo(Format("获取关卡:{}", GlobalValue::levelPlaying));
    auto level = LevelOf(GlobalValue::levelPlaying);
    return level ? level->Waves : List<EnemyWave>();
}
int GameLevelSetup::getDefaultCoin() const {
    auto level = LevelOf(GlobalValue::levelPlaying);
    return level ? level->defaultCoin : 0;
}

// ---- waves -----------------------------------------------------------------------------------------------------------------------

void LevelEnemyManager::Start() {
    if (auto levels = GameLevelSetup::Instance) EnemyWaves = levels->GetLevelWave();
    totalEnemy = currentSpawn = 0;
    for (auto& wave : EnemyWaves)
        for (auto& group : wave.enemySpawns) totalEnemy += group.numberWaves * group.spawmAmountEnemyTogether;
}
void LevelEnemyManager::IPlay() { StartRoutine(SpawnEnemies()); }

Routine LevelEnemyManager::SpawnEnemies() {
    const auto waves = EnemyWaves;
    for (auto& wave : waves) {
        co_await Seconds(wave.wait);
        for (auto& group : wave.enemySpawns) {
            co_await Seconds(group.delayOnBegin);
            for (int i = 0; i < group.numberWaves; ++i) {
                auto free = spawnPositions;  // those of one release stand apart
                for (int k = 0; k < group.spawmAmountEnemyTogether && !free.empty(); ++k) {
                    auto enemy = Create(group, free.Take(Random::Range(0, free.count())));
                    if (group.spawmAmountEnemyTogether == 1) {
                        enemy->SetActive(false);
                        co_await Seconds(0.1f);
                        Release(enemy);
                    } else {
                        Release(enemy);
                        co_await Seconds(Random::Range(0.1f, 0.2f));
                    }
                }
                co_await Seconds(group.waveRate * Random::Range(0.9f, 1.1f));
            }
        }
    }
    while (isEnemyAlive()) co_await Seconds(0.1f);
    co_await Seconds(0.5f);
    GameManager::Instance->Victory();
}

Ref<SceneObject> LevelEnemyManager::Create(const EnemySpawn& group, Ref<Transform> at) {
    const Vector3 p = at->position();
    return Instantiate(group.enemy[size_t(Random::Range(0, group.enemy.count()))], {p.x, p.y, 0}, Quaternion::identity, transform);
}
void LevelEnemyManager::Release(Ref<SceneObject> enemy) {
    enemy->SetActive(true);
    listEnemySpawned.Add(enemy);
    MenuManager::Instance->UpdateEnemyWavePercent(++currentSpawn, totalEnemy);
}

bool LevelEnemyManager::isEnemyAlive() const {
    return std::ranges::any_of(listEnemySpawned, [](auto& enemy) { return enemy && enemy->active(); });
}

// ---- the pool --------------------------------------------------------------------------------------------------------------------

Ref<SpawnSystemHelper> SpawnSystemHelper::instance;

void SpawnSystemHelper::Awake() {
    if (instance) LogWarning("There should be only one SpawnSystemHelper");
    instance = this;
}
void SpawnSystemHelper::OnDestroy() {
    if (instance == this) instance = nullptr;
}
void SpawnSystemHelper::Start() {
    for (int i = 0; i < objectsToPreload.count(); ++i) PreloadObject(objectsToPreload[i], objectsToPreloadTimes[i]);
    allObjectsLoaded = true;
}

void SpawnSystemHelper::PreloadObject(Ref<Template> sourceObj, int poolSize) {
    auto& copies = instance->instantiatedObjects[sourceObj->instanceId()];
    instance->poolCursors.try_emplace(sourceObj->instanceId(), 0);
    for (int i = 0; i < Bounded(poolSize, 10'000); ++i) {
        auto copy = Instantiate(sourceObj, {0, 100, 0}, sourceObj->transform->rotation(), instance->transform);
        copy->SetActive(false);
        copies.Add(copy);
    }
}

Ref<SceneObject> SpawnSystemHelper::Next(const Ref<Template>& sourceObj) {
    const int id = sourceObj->instanceId();
    auto copies = instance->instantiatedObjects.find(id);
    if (copies == instance->instantiatedObjects.end() || copies->second.empty()) {
        LogError(Format("{} ({}) has not been preloaded", sourceObj->name(), id));
        return {};
    }
    int& cursor = instance->poolCursors[id];
    auto copy = copies->second[size_t(cursor)];
    cursor = (cursor + 1) % copies->second.count();
    return copy;
}
Ref<SceneObject> SpawnSystemHelper::GetNextObject(Ref<Template> sourceObj, bool activateObject) {
    auto copy = Next(sourceObj);
    if (copy && activateObject) copy->SetActive(true);
    return copy;
}
Ref<SceneObject> SpawnSystemHelper::GetNextObject(Ref<Template> sourceObj, Vector3 position, bool activateObject) {
    auto copy = Next(sourceObj);
    if (copy) copy->transform->position({position.x, position.y, 0});
    if (copy && activateObject) copy->SetActive(true);
    return copy;
}

void SpawnSystemHelper::UnloadObjects(Ref<Template> sourceObj) {
    const int id = sourceObj->instanceId();
    auto copies = instance->instantiatedObjects.extract(id);
    if (!copies) return LogWarning(Format("No preloaded object exists for {} ({})", sourceObj->name(), id));
    for (int i = copies.mapped().count(); i-- > 0;) Destroy(copies.mapped()[size_t(i)]);
    instance->poolCursors.erase(id);
}

void ShowEffect(const Ref<Template>& effect, Vector3 at) {
    if (effect) SpawnSystemHelper::GetNextObject(effect, at);
}

}
