#include "minigames/games/line_drawing/plenmark/BrixEnter.h"
#include "minigames/games/line_drawing/plenmark/BrixScene.h"

using namespace engine;

DESCRIBE(Plenmark::GameDataDemo) { FIELDS(gold, score) }
DESCRIBE(Plenmark::BrixEnter, kits::LoggingEntry) {
    STATE(originData)
    STATICS(bgmVolume)
    VIEWS(Instance)
    METHODS(Finish)
}

namespace Plenmark {

void BrixEnter::Open(int level, tq::Loader load, tq::Messager report) {
    LoggingEntry::Open(level, std::move(load), std::move(report));
    LoadTemplate(Format("dezororevo/plenmark/prefab/levelcomponents/{}.prefab", levelId), [this](auto t) {
        BuildLevel(t);
        auto scene = Scene();
        if (!scene) return;
        scene->Init(levelId, kits::NamedActions(this, [this] { Finish(); }));
        LoadTemplate("dezororevo/plenmark/prefab/bgm.prefab", [this](auto music) {
            if (gameObj) Instantiate(music)->transform->SetParent(gameObj->transform);
        });
    });
}

Ref<BrixScene> BrixEnter::Scene() const { return gameObj ? gameObj->GetComponent<BrixScene>() : nullptr; }

void BrixEnter::Reset() {
    if (Renew()) Scene()->Restart();
}

}
