#pragma once
#include "minigames/kits/small/Entries.h"
#include "minigames/kits/small/Instances.h"
#include "minigames/kits/small/LevelRelays.h"

// Tiskera: rubber rings are let off their pegs, each when no other lies in its way.
namespace Tiskera {
using namespace engine;

class AddRingC;
class GuidePanel;

template<class T> using BaseManager = kits::StrictInstance<T>;

struct TiskeraGameData {
    int64_t gold = 0, score = 0;
};

// The game's entry object.
class TiskeraEnter : public kits::LoggingEntry, public tq::Singleton<TiskeraEnter> {
public:
    static inline float effectVolume = 1, bgmVolume = 1;
    TiskeraGameData originData;
    Ref<GuidePanel> guidePanel;

    TiskeraEnter() { playsAtReset = tellsEach = true; }
    void Open(int level, tq::Loader load, tq::Messager report) override;
    void Pause() override;
    void Resume() override;
    void Suspend() override;
    void Success();

private:
    void EndPlay() override;
    void KeepRecord(const std::string& stored);
    void BuildRoot(Ref<Template> root);
};

// The root of the game, through which the level and its buttons reach the entry.
class TiskeraLevelEnter : public kits::LevelRelay {
public:
    Ref<AddRingC> autoAddRing;
};

// Has the templates of all levels; the one that is played is its child.
class LevelController : public BaseManager<LevelController> {
public:
    int CurrentLevelNum = 0, TotleLevelNum = 0, EditorLevelNum = 0;
    List<Ref<SceneObject>> levelPrefabs;

    Ref<SceneObject> JumpTargetLevelUnUseRes(int levelNum);  // none: no such level
};

}
