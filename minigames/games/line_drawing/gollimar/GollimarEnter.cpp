#include "minigames/games/line_drawing/gollimar/GollimarEnter.h"
#include "minigames/games/line_drawing/gollimar/GameController.h"

DESCRIBE(GollimarGame::SceneAssItem) { FIELDS(Floor, Other) }
DESCRIBE(GollimarGame::SceneAss, engine::DataAsset) { FIELDS(item) }
DESCRIBE(GollimarGame::GollimarEnter, kits::LoggingEntry) {
    STATICS(bgmVolume)
    VIEWS(Instance)
    METHODS(Finish)
}

namespace GollimarGame {

void GollimarEnter::Open(int level, tq::Loader load, tq::Messager report) {
    LoggingEntry::Open(level, std::move(load), std::move(report));
    AtSessionEnd([] {
        GameController::sceneAssets = nullptr;
        GameController::gameCamera = nullptr;
    });
    LoadTemplate("dezororevo/gollimar/prefabs/gameprefabs.prefab", [this](auto root) {
        LoadTemplate(Format("dezororevo/gollimar/prefabs/stage/stage{}.prefab", levelId), [this, root](auto stage) { Build(root, stage); });
    });
}

void GollimarEnter::Build(Ref<Template> root, Ref<Template> stage) {
    BuildLevel(root);
    if (!gameObj) return;
    auto game = gameObj->GetComponentInChildren<GameController>();
    if (levelId > game->sceneAss->item.count()) {
        TearDown();
        return NoSuchLevel();
    }
    KeepAcrossScenes(gameObj);
    game->Init(levelId, kits::NamedActions(this, [this] { Finish(); }), stage);
}

void GollimarEnter::EndPlay() {
    if (auto game = gameObj ? gameObj->GetComponentInChildren<GameController>() : nullptr) game->OnFail();
}

void GollimarEnter::Reset() {
    LoggingEntry::Reset();
    if (State() == tq::GAME_STATE::LOADING) ShowState(tq::GAME_STATE::PAUSE);
}

}
