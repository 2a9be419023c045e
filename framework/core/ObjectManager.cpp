#include "framework/core/ObjectManager.h"

DESCRIBE(Dravo::Script::TRIGGER_TYPE) {
    VALUES(TRIGGER_TYPE_NON, TRIGGER_TYPE_UPDATE, TRIGGER_TYPE_FIXEDUPDATE, TRIGGER_TYPE_LATEDUPDATE, TRIGGER_TYPE_TYPE_MAX)
}
DESCRIBE(Dravo::Script::UPDATE_FLAG) {
    VALUES(UPDATE_FLAG_NON, UPDATE_FLAG_UPDATE, UPDATE_FLAG_FIXEDUPDATE, UPDATE_FLAG_LATEDUPDATE, UPDATE_FLAG_TYPE_MAX)
    OTHER_NUMBERS
}
DESCRIBE(Dravo::Script::BaseObject, engine::Object) {
    STATICS(maxTimerID)
    STATE(m_IsDestroyed, m_IsUpdating, m_IsNeedFrameUpdate, m_UpdateFlag, m_FixedUpdateTimer, m_UpdateTimer, m_LateUpdateTimer, m_LastTime)
    METHODS(SetUpdateTimer, SetFixedUpdateTimer, SetLateUpdateTimer, AddTimer, RemoveTimer, StartFrameUpdate, ClearAllUpdateTimers,
            RegisterUpdateEvent, UnregisterUpdateEvent, FixedUpdate, Update, LateUpdate, Dispose)
}
DESCRIBE(Dravo::Script::ObjectManager, engine::Object) {
    STATICS(Instance)
    METHODS(Update, FixedUpdate, LateUpdate, RegisterTrigger, UnregisterTrigger, Destroy, Count, RunCount, OnObjectCreate, OnObjectDestroy)
}

namespace Dravo::Script {

int BaseObject::maxTimerID = 1;
Ref<ObjectManager> ObjectManager::Instance;

// ---- the objects -----------------------------------------------------------------------------------------------------------------

void BaseObject::RegisterUpdateEvent(int flag, int type) {
    REPLACEABLE(RegisterUpdateEvent, flag, type);
    if (m_UpdateFlag & flag) return;
    ObjectManager::Instance->RegisterTrigger(type, this);
    m_UpdateFlag |= flag;
}

void BaseObject::UnregisterUpdateEvent(int flag, int type) {
    REPLACEABLE(UnregisterUpdateEvent, flag, type);
    if (!(m_UpdateFlag & flag)) return;
    ObjectManager::Instance->UnregisterTrigger(type, this);
    m_UpdateFlag &= ~flag;
}

void BaseObject::SetUpdateTimer(const Callback<void(float)>& func) {
    REPLACEABLE(SetUpdateTimer, func);
    // Timers and StartFrameUpdate still need the frames, or the object's clock would stop under them.
    if (m_UpdateTimer && !NeedsFrames()) UnregisterUpdateEvent(UPDATE_FLAG_UPDATE, TRIGGER_TYPE_UPDATE);
    m_UpdateTimer = func;
    if (m_UpdateTimer) RegisterUpdateEvent(UPDATE_FLAG_UPDATE, TRIGGER_TYPE_UPDATE);
}

void BaseObject::SetFixedUpdateTimer(const Callback<void(float)>& func) {
    REPLACEABLE(SetFixedUpdateTimer, func);
    if (m_FixedUpdateTimer) UnregisterUpdateEvent(UPDATE_FLAG_FIXEDUPDATE, TRIGGER_TYPE_FIXEDUPDATE);
    m_FixedUpdateTimer = func;
    if (m_FixedUpdateTimer) RegisterUpdateEvent(UPDATE_FLAG_FIXEDUPDATE, TRIGGER_TYPE_FIXEDUPDATE);
}

void BaseObject::SetLateUpdateTimer(const Callback<void()>& func) {
    REPLACEABLE(SetLateUpdateTimer, func);
    if (m_LateUpdateTimer) UnregisterUpdateEvent(UPDATE_FLAG_LATEDUPDATE, TRIGGER_TYPE_LATEDUPDATE);
    m_LateUpdateTimer = func;
    if (m_LateUpdateTimer) RegisterUpdateEvent(UPDATE_FLAG_LATEDUPDATE, TRIGGER_TYPE_LATEDUPDATE);
}

std::vector<BaseObject::Timer>& BaseObject::Timers() {
    if (!m_TimerQueue) throw Error("the timers of this object have been cleared");
    return *m_TimerQueue;
}

int BaseObject::AddTimer(float cycle, const TimerCallback& func) {
    REPLACEABLE(AddTimer, cycle, func);
    if (!func) return 0;
    Timers().push_back({m_LastTime + cycle, m_LastTime, ++maxTimerID, func});
    const int id = maxTimerID;
    RegisterUpdateEvent(UPDATE_FLAG_UPDATE, TRIGGER_TYPE_UPDATE);
    return id;
}

void BaseObject::RemoveTimer(int nTimerID) {
    REPLACEABLE(RemoveTimer, nTimerID);
    if (nTimerID == 0) return;
    for (auto& t : Timers())
        if (t.timerID == nTimerID) {
            t.timerID = 0;
            return;
        }
}

void BaseObject::StartFrameUpdate() {
    REPLACEABLE(StartFrameUpdate);
    m_IsNeedFrameUpdate = true;
    RegisterUpdateEvent(UPDATE_FLAG_UPDATE, TRIGGER_TYPE_UPDATE);
}

// Nothing but the walk moves timers, so it keeps its place unless the callback drops the whole list.
void BaseObject::Fire(size_t index, double now) {
    const Timer timer = (*m_TimerQueue)[index];
    auto rearm = [&](float next) {
        if (!m_TimerQueue || index >= m_TimerQueue->size()) return;
        Timer& same = (*m_TimerQueue)[index];
        if (same.timerID != timer.timerID) return;
        if (next >= 0) same = {now + next, now, timer.timerID, timer.func};
        else same.timerID = 0;
    };
    try {
        rearm(timer.func(float(now - timer.lastUpdateTime)));
    } catch (...) {
        rearm(-1);  // or it would fail in every frame from now on
        throw;
    }
}

void BaseObject::Update(float deltaTime) {
    REPLACEABLE(Update, deltaTime);
    if (m_IsDestroyed) return ClearAllUpdateTimers();
    m_IsUpdating = true;
    const double now = m_LastTime += deltaTime;
    m_UpdateTimer.Try(deltaTime);

    // The callbacks may add timers, cancel them or drop the whole list.
    for (size_t i = 0, n = m_TimerQueue ? m_TimerQueue->size() : 0; m_TimerQueue && i < (n = std::min(n, m_TimerQueue->size()));) {
        auto& queue = *m_TimerQueue;
        if (queue[i].timerID == 0 || !queue[i].func) {
            std::swap(queue[i], queue[--n]);
            queue.erase(queue.begin() + n);  // those behind it are new: their turn comes with the next frame
            continue;
        }
        if (now >= queue[i].triggerTime) Fire(i, now);
        ++i;
    }
    if (!m_UpdateTimer && !NeedsFrames()) UnregisterUpdateEvent(UPDATE_FLAG_UPDATE, TRIGGER_TYPE_UPDATE);
    m_IsUpdating = false;
}

void BaseObject::FixedUpdate(float fixedDeltaTime) {
    REPLACEABLE(FixedUpdate, fixedDeltaTime);
    if (m_IsDestroyed) return ClearAllUpdateTimers();
    m_IsUpdating = true;
    if (m_FixedUpdateTimer) m_FixedUpdateTimer(fixedDeltaTime);
    else UnregisterUpdateEvent(UPDATE_FLAG_FIXEDUPDATE, TRIGGER_TYPE_FIXEDUPDATE);
    m_IsUpdating = false;
}

void BaseObject::LateUpdate() {
    REPLACEABLE(LateUpdate);
    if (m_IsDestroyed) return ClearAllUpdateTimers();
    m_IsUpdating = true;
    if (m_LateUpdateTimer) m_LateUpdateTimer();
    else UnregisterUpdateEvent(UPDATE_FLAG_LATEDUPDATE, TRIGGER_TYPE_LATEDUPDATE);
    m_IsUpdating = false;
}

void BaseObject::ClearAllUpdateTimers() {
    REPLACEABLE(ClearAllUpdateTimers);
    if (m_LateUpdateTimer) {
        UnregisterUpdateEvent(UPDATE_FLAG_LATEDUPDATE, TRIGGER_TYPE_LATEDUPDATE);
        m_LateUpdateTimer = nullptr;
    }
    if (m_UpdateTimer) {
        UnregisterUpdateEvent(UPDATE_FLAG_UPDATE, TRIGGER_TYPE_UPDATE);
        m_UpdateTimer = nullptr;
    }
    if (m_FixedUpdateTimer) {
        UnregisterUpdateEvent(UPDATE_FLAG_FIXEDUPDATE, TRIGGER_TYPE_FIXEDUPDATE);
        m_FixedUpdateTimer = nullptr;
    }
    if (m_TimerQueue) {
        UnregisterUpdateEvent(UPDATE_FLAG_UPDATE, TRIGGER_TYPE_UPDATE);
        m_TimerQueue.reset();
    }
    if (m_IsNeedFrameUpdate) UnregisterUpdateEvent(UPDATE_FLAG_UPDATE, TRIGGER_TYPE_UPDATE);
    m_UpdateFlag = 0;
}

// From inside one of its own callbacks the object first finishes what it does; it is cleared at its next turn.
void BaseObject::Dispose() {
    REPLACEABLE(Dispose);
    if (!m_IsUpdating) ClearAllUpdateTimers();
    m_IsDestroyed = true;
}

// ---- the passes ------------------------------------------------------------------------------------------------------------------

Ref<ObjectManager> ObjectManager::Create() { return Instance = New<ObjectManager>(); }

template<class F> void ObjectManager::Run(int type, F step) {
    auto& list = m_triggerObjects[type];
    OnRemoveObjects(list, m_triggerObjectsRemove[type]);
    // Newcomers are appended behind where the walk began; a callback may even end the manager.
    for (size_t i = list.size(); i-- > 0 && i < list.size();) {
        auto object = list[i];
        step(*object);
    }
}

void ObjectManager::Update(float deltaTime) {
    REPLACEABLE(Update, deltaTime);
    Run(TRIGGER_TYPE_UPDATE, [&](BaseObject& o) { o.Update(deltaTime); });
}

void ObjectManager::FixedUpdate(float fixedDeltaTime) {
    REPLACEABLE(FixedUpdate, fixedDeltaTime);
    Run(TRIGGER_TYPE_FIXEDUPDATE, [&](BaseObject& o) { o.FixedUpdate(fixedDeltaTime); });
}

void ObjectManager::LateUpdate() {
    REPLACEABLE(LateUpdate);
    Run(TRIGGER_TYPE_LATEDUPDATE, [](BaseObject& o) { o.LateUpdate(); });
}

void ObjectManager::RegisterTrigger(int type, const Ref<BaseObject>& obj) {
    REPLACEABLE(RegisterTrigger, type, obj);
    if (type < 0 || type >= TRIGGER_TYPE_TYPE_MAX) throw Error(Format("there is no pass {}", type));
    if (obj) m_triggerObjects[type].Add(obj);
}

void ObjectManager::UnregisterTrigger(int type, const Ref<BaseObject>& obj) {
    REPLACEABLE(UnregisterTrigger, type, obj);
    if (type < 0 || type >= TRIGGER_TYPE_TYPE_MAX) throw Error(Format("there is no pass {}", type));
    m_triggerObjectsRemove[type].Add(obj);
}

void ObjectManager::OnRemoveObjects(Objects& list, Objects& requests) {
    for (auto& gone : requests)
        for (size_t i = gone ? list.size() : 0; i-- > 0;)
            if (list[i] == gone) {  // who left and joined again keeps the old place
                list.RemoveAt(int(i));
                break;
            }
    requests.clear();
}

void ObjectManager::Destroy() {
    REPLACEABLE(Destroy);
    for (int type = 0; type < TRIGGER_TYPE_TYPE_MAX; ++type) {
        OnRemoveObjects(m_triggerObjects[type], m_triggerObjectsRemove[type]);
        const auto all = m_triggerObjects[type];
        for (size_t i = all.size(); i-- > 0;) all[i]->Dispose();
        m_triggerObjects[type].clear();
    }
    for (auto& requests : m_triggerObjectsRemove) requests.clear();
    Instance = nullptr;
}

int ObjectManager::Count() {
    REPLACEABLE(Count);
    return m_Objects.count();
}

int ObjectManager::RunCount() {
    REPLACEABLE(RunCount);
    return m_triggerObjects[0].count() + m_triggerObjects[1].count() + m_triggerObjects[2].count();
}

void ObjectManager::OnObjectCreate(const Ref<BaseObject>& obj) { REPLACEABLE(OnObjectCreate, obj); }
void ObjectManager::OnObjectDestroy(const Ref<BaseObject>& obj) { REPLACEABLE(OnObjectDestroy, obj); }

}
