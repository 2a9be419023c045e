#pragma once
#include "minigames/host/GameEntry.h"

namespace FaHemborel {
using namespace engine;

// On the game's root: the levels, the first one for id 1.
class LevelAssets : public Component {
public:
    List<Ref<Template>> levels;
};

}

namespace FaHemborelEnter {
using namespace engine;

// The entry of the parking puzzle: paths are drawn for the cars, which then drive all at once.
class FaHemborelEnter : public tq::GameEntry, public tq::Singleton<FaHemborelEnter> {
public:
    Ref<Template> goAsset;  // the game's root, kept until Close
    Ref<SceneObject> gameLevel;

    FaHemborelEnter();
    void Open(int levelId, tq::Loader loader, tq::Messager messager) override;
    void Reset() override;
    void Pause() override;
    void Resume() override;
    void Close() override;
    void Suspend() override;
    void Finish();

protected:
    void EndPlay() override;
    void TearDown() override;
    List<Value> FinishValues(bool won) const override { return {won, won, won ? 100 : 0}; }

private:
    void StartGame();
    void OnMessage(List<Value> args);  // the level's result: its second value is 100 for a win
    void OnReplayer(List<Value>) { Again(); }
};

}
