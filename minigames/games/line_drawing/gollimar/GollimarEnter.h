#pragma once
#include "minigames/kits/small/Entries.h"
#include "minigames/kits/small/NamedActions.h"

// Gollimar: a drawn loop becomes a lasso that tightens round the figures in it.
namespace GollimarGame {
using namespace engine;

struct SceneAssItem {
    int Floor = 0;  // which of its materials the scenery wears
    int Other = 0;  // which skin the figures to be caught wear
};

// The level table: a row a level.
class SceneAss : public DataAsset {
public:
    List<SceneAssItem> item;
};

// What the host opens.
class GollimarEnter : public kits::LoggingEntry, public tq::Singleton<GollimarEnter> {
public:
    static inline float bgmVolume = 0;  // only kept

    GollimarEnter() { tellsEach = losesOnce = true; }
    void Open(int levelId, tq::Loader loader, tq::Messager messager) override;
    void Reset() override;
    void Finish() {
        if (State() != tq::GAME_STATE::FINISH) Report(true, "Finish");
    }

protected:
    void EndPlay() override;

private:
    void Build(Ref<Template> root, Ref<Template> stage);
};

}
