#pragma once
#include "minigames/kits/small/Entries.h"

// Glenthor: a runner with a long pole crosses the gaps between roofs on pairs of rails, while the road breaks behind him.
namespace Glenthor {
using namespace engine;

struct GlenthorData {
    int64_t gold = 0, score = 0;
};

// What the host opens. Its Pause doesn't stop the run.
class GlenthorEnter : public kits::LoggingEntry, public tq::Singleton<GlenthorEnter> {
public:
    static inline float bgmVolume = 1, effectVolume = 1;
    std::shared_ptr<GlenthorData> originData;  // the game stores nothing
    bool isDone = false;                       // won
    bool isEnd = false;                        // over: effects are silent, and no result follows

    GlenthorEnter() { gameType = "283"; }
    void Open(int levelId, tq::Loader loader, tq::Messager messager) override;
    void Reset() override;
    void Fail() override {
        if (stands()) LoggingEntry::Fail();
    }
    void Success();

private:
    void Build(Ref<Template> level);
    void EndPlay() override;
};

// The root of the game.
class LevelSelect : public Component {
public:
    List<Ref<SceneObject>> levelList;
    Ref<TextAsset> langText;
};

}
