#include "minigames/games/aim_and_shoot/wendolich/WendolichEnter.h"
#include "minigames/games/aim_and_shoot/wendolich/WendolichBehaviour.h"
#include "minigames/host/language/TinyLang.h"

using namespace engine;

DESCRIBE(Wendolich::WendolichEnter, kits::LoggingEntry) {
    VIEWS(Instance, currentLevelId)
    METHODS(Success)
}
DESCRIBE(Wendolich::WendolichLevelEnter, kits::LevelRelay) {}
DESCRIBE(Wendolich::LevelController, Component) {
    FIELDS(levelPrefabs, CurrentLevelNum)
    STATICS(Instance)
    METHODS(JumpTargetLevelUnUseRes)
}

namespace Wendolich {

void WendolichEnter::Open(int level, tq::Loader load, tq::Messager report) {
    LoggingEntry::Open(level, std::move(load), std::move(report));
    LoadPart("dezororevo/wendolich/prefab/levelcomponents/alllevelroot.prefab", [this](auto root) { Build(root); });
}

void WendolichEnter::Build(Ref<Template> root) {
    gameObj = Instantiate(root);
    KeepAcrossScenes(gameObj);
    if (!LevelController::Instance->JumpTargetLevelUnUseRes(levelId)) return NoSuchLevel();
    gameObj->GetComponent<WendolichLevelEnter>()->Init(levelId, kits::NamedActions(
                                                                    this, [this] { Success(); }, "Success"));
    state = tq::GAME_STATE::PLAYING;
    TinyStaticData::TinyLang::Load(loader, "wendolich");
}

void WendolichEnter::End(bool won, const char* logLine) {
    if (reported()) return;
    auto level = WendolichBehaviour::Instance;  // the host may open the next one when it hears of this
    Report(won, logLine);
    if (level) level->pause();
}

Ref<SceneObject> LevelController::JumpTargetLevelUnUseRes(int levelNum) {
    if (levelNum < 1 || levelNum > levelPrefabs.count() || !levelPrefabs[levelNum - 1]) return nullptr;
    auto level = Instantiate(levelPrefabs[levelNum - 1]);
    level->transform->SetParent(transform);
    level->transform->position(Vector3::zero);
    return level;
}

}
