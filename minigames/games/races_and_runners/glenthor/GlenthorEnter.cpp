#include "minigames/games/races_and_runners/glenthor/GlenthorEnter.h"
#include "engine/physics/physics.h"
#include "minigames/games/races_and_runners/glenthor/GlenthorManager.h"

using namespace engine;

DESCRIBE(Glenthor::GlenthorData) { FIELDS(gold, score) }
DESCRIBE(Glenthor::GlenthorEnter, kits::LoggingEntry) {
    STATE(originData, isDone, isEnd)
    STATICS(bgmVolume, effectVolume)
    VIEWS(Instance)
    METHODS(Success)
}
DESCRIBE(Glenthor::LevelSelect, Component) { FIELDS(levelList, langText) }

namespace Glenthor {

static std::string LevelPath(const std::string& part) { return "dezororevo/glenthor/prefab/levelcomponents/" + part + ".prefab"; }

void GlenthorEnter::Open(int level, tq::Loader load, tq::Messager report) {
    LoggingEntry::Open(level, std::move(load), std::move(report));
    isDone = false;
    LoadTemplate(LevelPath("level"), [this](Ref<Template> root) {
        gameObj = Instantiate(root);
        KeepAcrossScenes(gameObj);
        gameObj->SetActive(false);  // the runner would fall, as long as there is no road
        LoadTemplate(LevelPath(Format("test/{}", levelId)), [this](Ref<Template> course) { Build(course); });
    });
}

void GlenthorEnter::Build(Ref<Template> level) {
    // The pole hangs on rails, the runner's body passes them.
    Physics::IgnoreLayerCollision(LayerByName("L13"), LayerByName("L15"));
    gameObj->SetActive(true);
    Instantiate(level, gameObj->transform);
    isEnd = false;
    GlenthorManager::Instance()->InitGameManager(levelId, gameObj->GetComponent<LevelSelect>()->langText);
    Plays();
}

void GlenthorEnter::Reset() {
    if (isDone) return;
    isEnd = true;
    LogInfo("Reset---------------");
    GameEntry::Reset();
}

void GlenthorEnter::EndPlay() {
    isEnd = true;
    if (const auto game = GlenthorManager::Instance()) game->OutBtnQuit();
}
void GlenthorEnter::Success() {
    isEnd = true;
    if (!finished()) isDone = true;
    Report(true, "Success");
}

}
