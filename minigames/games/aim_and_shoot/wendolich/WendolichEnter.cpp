/*
 * Starts a level of the sling game and reports its success to the host. Open loads the root
 * template; Build, called back with it, instantiates it, has LevelController add the wanted level,
 * and only then gives the relay its success action. Success pauses the play before it reports, and
 * finished() turns away calls that come after the end.
 */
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
    LoadTemplate("dezororevo/wendolich/prefab/levelcomponents/alllevelroot.prefab", [this](auto root) { Build(root); });
}

void WendolichEnter::Build(Ref<Template> root) {
    gameObj = Instantiate(root);
    KeepAcrossScenes(gameObj);
    // Leaves before Init and Plays, so a level that isn't there gets no success action.
    if (!LevelController::Instance->JumpTargetLevelUnUseRes(levelId)) return NoSuchLevel();
    gameObj->GetComponent<WendolichLevelEnter>()->Init(levelId, kits::NamedActions(
                                                                    this, [this] { Success(); }, "Success"));
    Plays();
    TinyStaticData::TinyLang::Load(loader, "wendolich");
}

void WendolichEnter::EndPlay() {
    if (auto level = WendolichBehaviour::Instance) level->pause();
}
void WendolichEnter::Success() {
    if (finished()) return;
    EndPlay();
    Report(true, "Success");
}

Ref<SceneObject> LevelController::JumpTargetLevelUnUseRes(int levelNum) {
    // Levels count from 1 and the list from 0: with 5 templates, level 5 takes index 4, while 0, 6
    // or an empty slot give nullptr.
    if (levelNum < 1 || levelNum > levelPrefabs.count() || !levelPrefabs[levelNum - 1]) return nullptr;
    auto level = Instantiate(levelPrefabs[levelNum - 1]);
    level->transform->SetParent(transform);
    level->transform->position(Vector3::zero);
    return level;
}

}
