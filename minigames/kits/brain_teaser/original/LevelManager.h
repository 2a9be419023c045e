#pragma once
#include "minigames/host/GameEntry.h"
#include "minigames/kits/brain_teaser/original/Manager.h"

namespace tqHalcyra {

// The entry that the test host opens when it isn't given another game. It only carries the levels.
class HalcyraEnter : public tq::GameEntry, public tq::Singleton<HalcyraEnter> {
public:
    bool manyFingers() const override { return true; }
    engine::List<engine::Ref<engine::SceneObject>> _list;
};

}

namespace tqHalcyra::Plugins::Vorsane::VuCore {
using namespace engine;

// A host for trying a game: a button for each level. The list hides while one is played, and comes back when it closes.
class LevelManager : public Component {
public:
    int levelNum = 40;
    Ref<SceneObject> levelItem;   // a button, whose second child is its text
    Ref<Transform> levelRoot;     // the buttons that are there already
    List<Ref<SceneObject>> list;  // the game's levels
    Ref<tq::IFGame> miniGameCtr;  // the game

    void Start() override { Init(); }
    void OnDestroy() override { miniGameCtr = nullptr; }  // it may keep our answers to it, and with them this object
    void Init();
    void DelayCallClose();

private:
    void Play(int level);
    void OnMessage(const std::string& event, const List<Value>& values);
};

}
