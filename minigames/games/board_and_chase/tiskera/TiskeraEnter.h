#pragma once
#include "minigames/kits/small/Entries.h"
#include "minigames/kits/small/NamedActions.h"

// Tiskera: rubber rings are let off their pegs, each when no other lies in its way.
namespace Tiskera {
using namespace engine;

class AddRingC;
class GuidePanel;

// A component of which the newest is the one.
template<class T> class BaseManager : public Component {
public:
    static Ref<T> Instance() {
        if (IsNull()) {
            LogError("空引用, 请检查你的场景中是否存在该单例;或者在你调用的时候该单例尚且没有Awake()");
            LogError(Format("{}is null!!!", classOf<T>.name));
        }
        return instance;
    }
    static void Instance(Ref<T> one) { instance = one; }
    static bool IsNull() { return !instance; }
    void Awake() override { instance = static_cast<T*>(this); }

private:
    static inline Ref<T> instance;
};

struct TiskeraGameData {
    int64_t gold = 0, score = 0;
};

// The game's entry object. It reports a result each time that it is asked to.
class TiskeraEnter : public kits::LoggingEntry, public tq::Singleton<TiskeraEnter> {
public:
    static inline float effectVolume = 1, bgmVolume = 1;
    TiskeraGameData originData;
    Ref<GuidePanel> guidePanel;

    void Open(int level, tq::Loader load, tq::Messager report) override;
    void Reset() override;  // PLAYING at once, while it loads
    void Pause() override;
    void Resume() override;
    void Suspend() override;
    void Fail() override;
    void Success();

private:
    void KeepRecord(const std::string& stored);
    void BuildRoot(Ref<Template> root);
};

// The root of the game, through which the level and its buttons reach the entry.
class TiskeraLevelEnter : public Component {
public:
    Ref<AddRingC> autoAddRing;
    kits::ActionTable events;

    void Init(int levelId, kits::ActionTable table);
    void OnWin() { kits::RunAction(events, "Success"); }
    void OnFail() { kits::RunAction(events, "Fail"); }
    void OnReset() { kits::RunAction(events, "Reset"); }
    void OnClickRestBtn() { OnReset(); }
    void OnClose() { kits::RunAction(events, "Close"); }
};

// Has the templates of all levels; the one that is played is its child.
class LevelController : public BaseManager<LevelController> {
public:
    int CurrentLevelNum = 0, TotleLevelNum = 0, EditorLevelNum = 0;
    List<Ref<SceneObject>> levelPrefabs;

    Ref<SceneObject> JumpTargetLevelUnUseRes(int levelNum);  // none: no such level
};

}
