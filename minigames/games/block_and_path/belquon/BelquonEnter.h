#pragma once
#include "engine/animation/tween.h"
#include "minigames/host/components/ScrollRectItem.h"
#include "minigames/kits/small/Entries.h"

// Belquon: draw a fighting cart around its rider, then drive it at the enemy's.
namespace Belquon {
using namespace engine;

// Loads a level and the wheels that end a long battle.
class BelquonEnter : public kits::LoggingEntry, public tq::Singleton<BelquonEnter> {
public:
    static inline float bgmVolume = 1;  // of every sound
    Event<> EndGameAction;              // the level is over, or a rider is between the end wheels

    void Open(int levelId, tq::Loader loader, tq::Messager messager) override;
    void Win();

protected:
    void EndPlay() override;
    void TearDown() override;
};

// Stands on the level's root. After 40 seconds of battle two spiked wheels close in from the ends of the track.
class LevelEnter : public Component {
public:
    Ref<UI::UGUIExtendMini::ScrollRectItem> itemList;  // "levelName"
    Ref<Template> wheelP;
    Ref<SceneObject> wheel1, wheel2;
    RoutineHandle timeC;                 // until they come
    bool isTimeIn = true;                // that still runs
    bool isStop = false, isend = false;  // no longer listens for the end, for the start

    void Awake() override;
    void Init(int levelId, Ref<Template> endWheel);
    void StartTimer();
    void CreateWheel();
    void StopWheel();
    void OnDestroy() override;

private:
    Ref<SceneObject> MakeWheel(float z, float turn);
    void StopListening(bool& stopped, Event<>& event, void (LevelEnter::*method)());
};

}
