#pragma once
#include "engine/core/engine.h"

// Actions for later. Each belongs to its owner, and never runs once that one's object is switched off or gone.
namespace kits {
using namespace engine;

struct LTimer {
    static RoutineHandle CreateTimer(Ref<Component> owner, float seconds, Callback<void()> action);
    static RoutineHandle CreateEndoFFrame(Ref<Component> owner, Callback<void()> action);
    static void StopTimer(Ref<Component> owner, float seconds, const Callback<void()>& action);  // those with an equal action
};

// One countdown on an object: a new one takes the place of the last.
class DelayEventHandler : public Component {
public:
    Callback<void()> onTimerOver;
    Callback<bool()> skip;                  // asked when the time is over
    bool dontTriggerAfterGameOver = false;  // without it skip isn't asked
    float timer = 0;
    bool start = false;

    void Delay(float seconds, Callback<void()> action, Callback<bool()> unless = {});  // 0 seconds or less: never
    void Update() override;
};

// `unless` is the game's question whether it is over, for actions that must not come after that.
struct DelayExtend {
    static void NewDelay(Ref<Component> owner, float seconds, Callback<void()> action, Callback<bool()> unless = {});
    static void NewDelayReal(Ref<Component> owner, float seconds, Callback<void()> action);
    static Ref<DelayEventHandler> GetDelayEventHandler(Ref<SceneObject> object) { return object->NeedComponent<DelayEventHandler>(); }
    static Ref<SceneObject> Delay(Ref<SceneObject> object, float seconds, Callback<void()> action, Callback<bool()> unless = {});
};

}
