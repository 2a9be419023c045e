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
    LoadPart(LevelPath("level"), [this](Ref<Template> root) {
        gameObj = Instantiate(root);
        KeepAcrossScenes(gameObj);
        gameObj->SetActive(false);  // the runner would fall, as long as there is no road
        LoadPart(LevelPath(Format("test/{}", levelId)), [this](Ref<Template> course) { Build(course); });
    });
}

void GlenthorEnter::Build(Ref<Template> level) {
    // The pole hangs on rails, the runner's body passes them.
    Physics::IgnoreLayerCollision(LayerByName("L13"), LayerByName("L15"));
    gameObj->SetActive(true);
    Instantiate(level, gameObj->transform);
    isEnd = false;
    GlenthorManager::Instance()->InitGameManager(levelId, gameObj->GetComponent<LevelSelect>()->langText);
    state = tq::GAME_STATE::PLAYING;
}

void GlenthorEnter::Reset() {
    if (isDone) return;
    isEnd = true;
    LogInfo("Reset---------------");
    GameEntry::Reset();
}

// A result that falls into a pause counts too.
void GlenthorEnter::End(bool won) {
    isEnd = true;
    if (finished() || (state != tq::GAME_STATE::PLAYING && state != tq::GAME_STATE::PAUSE)) return;
    isDone = won;
    if (const auto game = GlenthorManager::Instance(); game && !won) game->OutBtnQuit();
    Report(won, won ? "Success" : "Fail");
}

}
