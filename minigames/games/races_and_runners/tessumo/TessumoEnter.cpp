#include "minigames/games/races_and_runners/tessumo/TessumoEnter.h"
#include "engine/physics/physics.h"
#include "minigames/games/races_and_runners/tessumo/GameManager.h"

using namespace engine;

DESCRIBE(Tessumo::CSVDataLoader::CSVABData) { FIELDS(Level, PlayerSpeed, EnemySpeed, BreakForce, CarCount) }
DESCRIBE(Tessumo::CSVDataLoader, Object) {
    STATE(CSVDataList)
    VIEWS(Instance)
    METHODS(LoadCSVData)
}
DESCRIBE(Tessumo::TessumoEnter, kits::LoggingEntry) {
    STATE(levelNum, oriColor, oriAmbientMode, oriDefaultSolverIterations, layerCollisons)
    VIEWS(Instance)
    METHODS(NextLevel)
}

namespace Tessumo {

static const bool kit = (race::Carry("Tessumo"), true);

void TessumoEnter::Open(int level, tq::Loader load, tq::Messager report) {
    LoggingEntry::Open(level, std::move(load), std::move(report));
    levelNum = level;
    oriColor = RenderSettings::ambientLight;
    oriAmbientMode = RenderSettings::ambientMode;
    oriDefaultSolverIterations = Physics::defaultSolverIterations();
    layerCollisons.clear();
    constexpr std::pair<const char*, const char*> apart[] = {
        {"L12", "L12"}, {"L12", "L14"}, {"L12", "L15"}, {"L14", "L14"}, {"L15", "L16"}};
    for (auto& [a, b] : apart) {
        layerCollisons.Add(Physics::GetIgnoreLayerCollision(LayerByName(a), LayerByName(b)));
        Physics::IgnoreLayerCollision(LayerByName(a), LayerByName(b));
    }
    std::string table = "dezororevo/tessumo/data/tessumoleveldatatable.csv",
                scene = Format("dezororevo/tessumo/prefab/levelcomponents/level_{}.prefab", int64_t(level) - 1);
    LoadAssets(
        [=, this](const Assets& assets) {
            if (auto text = As<TextAsset>(assets.at(table))) CSVDataLoader::Instance()->LoadCSVData(text);
            BuildLevel(As<Template>(assets.at(scene)));
        },
        {table, scene});
}

void TessumoEnter::Reset() {
    auto race = GameManager::instance;
    if (race && race->isVictory && race->isVictory1) return;
    if (race) race->isVictory = true;
    LoggingEntry::Reset();
}
void TessumoEnter::Resume() {
    if (GameManager::instance && GameManager::instance->isVictory) LogInfo("Resume");
    else LoggingEntry::Resume();
}
void TessumoEnter::NextLevel() {
    LogInfo("NextLevel");
    ShowState(tq::GAME_STATE::PLAYING);
}
void TessumoEnter::Fail() {
    std::weak_ptr mine = session();
    auto race = GameManager::instance;
    if (race) race->GameFailed();
    LogInfo("Fail");
    if (!race || mine.expired() || !gameObj || !gameObj->transform->childCount()) return;
    if (auto first = gameObj->transform->child(0); first->childCount()) first->child(0)->object->SetActive(false);
}

}
