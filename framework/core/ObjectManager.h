#pragma once
#include "engine/core/describe.h"

namespace Dravo::Script {
using namespace engine;

enum TRIGGER_TYPE {
    TRIGGER_TYPE_NON = 0,
    TRIGGER_TYPE_UPDATE = 0,
    TRIGGER_TYPE_FIXEDUPDATE,
    TRIGGER_TYPE_LATEDUPDATE,
    TRIGGER_TYPE_TYPE_MAX
};
enum UPDATE_FLAG {
    UPDATE_FLAG_NON = 0,
    UPDATE_FLAG_UPDATE = 1,
    UPDATE_FLAG_FIXEDUPDATE = 2,
    UPDATE_FLAG_LATEDUPDATE = 4,
    UPDATE_FLAG_TYPE_MAX = 5
};

// Gives a script time without a component: functions for each frame, step and late pass, and interval timers. It has a clock
// of its own, which only runs while the object takes part in the frames.
class BaseObject : public Object {
public:
    using TimerCallback = Callback<float(float elapsed)>;  // gives the next interval; below 0 it was the last time
    struct Timer {
        double triggerTime, lastUpdateTime;
        int timerID;  // 0: cancelled
        TimerCallback func;
    };
    static int maxTimerID;

    bool m_IsDestroyed = false, m_IsUpdating = false, m_IsNeedFrameUpdate = false;
    int m_UpdateFlag = 0;
    Callback<void(float)> m_FixedUpdateTimer, m_UpdateTimer;
    Callback<void()> m_LateUpdateTimer;
    double m_LastTime = 0;                                          // in a float the timers would soon go wrong, and stop after a week
    std::optional<std::vector<Timer>> m_TimerQueue{std::in_place};  // none once the timers were cleared

    void SetUpdateTimer(const Callback<void(float)>& func);
    void SetFixedUpdateTimer(const Callback<void(float)>& func);
    void SetLateUpdateTimer(const Callback<void()>& func);
    int AddTimer(float cycle, const TimerCallback& func);  // its id, 0 without a function
    void RemoveTimer(int nTimerID);
    void StartFrameUpdate();  // the clock runs even without a function or timers
    void ClearAllUpdateTimers();
    void RegisterUpdateEvent(int flag, int type);
    void UnregisterUpdateEvent(int flag, int type);

    virtual void FixedUpdate(float fixedDeltaTime);
    virtual void Update(float deltaTime);
    virtual void LateUpdate();
    virtual void Dispose();

private:
    std::vector<Timer>& Timers();
    void Fire(size_t index, double now);
    bool NeedsFrames() const { return m_IsNeedFrameUpdate || (m_TimerQueue && !m_TimerQueue->empty()); }
};

// Runs those objects in the three passes of a frame. Who leaves a pass is taken out before its next run.
class ObjectManager : public Object {
public:
    static Ref<ObjectManager> Instance;

    using Objects = List<Ref<BaseObject>>;
    Objects m_Objects;                                // never filled
    Objects m_triggerObjects[TRIGGER_TYPE_TYPE_MAX];  // by pass; who came last runs first
    Objects m_triggerObjectsRemove[TRIGGER_TYPE_TYPE_MAX];

    static Ref<ObjectManager> Create();

    void Update(float deltaTime);
    void FixedUpdate(float fixedDeltaTime);
    void LateUpdate();
    void RegisterTrigger(int type, const Ref<BaseObject>& obj);
    void UnregisterTrigger(int type, const Ref<BaseObject>& obj);
    void OnRemoveObjects(Objects& list, Objects& requests);
    void Destroy();
    int Count();
    int RunCount();
    void OnObjectCreate(const Ref<BaseObject>& obj);  // these two are for scripts to replace
    void OnObjectDestroy(const Ref<BaseObject>& obj);

private:
    template<class F> void Run(int type, F step);
};

}
