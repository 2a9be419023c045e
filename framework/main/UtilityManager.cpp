#include "framework/main/UtilityManager.h"
#include "engine/core/begins-anew.h"
#include "engine/device/app.h"
#include "framework/util/log/LogDebug.h"

using namespace engine;
using Dravo::Base::LogDebug;

DESCRIBE(UtilityManager::ComponentSetInfo) { FIELDS(componentSet, bEnabled) }
DESCRIBE(UtilityManager, Component) {
    STATICS(instance)
    STATE(updateFPSChanged, componentSet, fpsUtility, preFPSCount, lastTargetFrameRate)
    METHODS(GetInstance, CurrentFps, RegisterLowMemory, UnregisterLowMemory, RegisterFPSListener, UnRegisterFPSListener, AddComponent,
            RemoveComponent, EnableComponentType, DisableComponentType, OnEnabledComponent)
}

Ref<UtilityManager> UtilityManager::instance;
static const BeginsAnew theManager(UtilityManager::instance);

void UtilityManager::Awake() {
    REPLACEABLE(Awake);
    if (instance) {
        LogError("已经存在UtilityManager组件，节点名:" + instance->name());
        Destroy(Ref(this));
    } else {
        instance = Ref(this);
    }
    LogDebug::Instance()->DeleteOldLogFiles();
    LogDebug::Listen(true);
}

void UtilityManager::Start() {
    REPLACEABLE(Start);
    fpsUtility->Start();
}

void UtilityManager::Update() {
    REPLACEABLE(Update);
    fpsUtility->Update();
    if (fpsUtility->GetFpsCount() == preFPSCount) return;
    preFPSCount = fpsUtility->GetFpsCount();
    updateFPSChanged();
}

void UtilityManager::OnApplicationPause(bool paused) {
    REPLACEABLE(OnApplicationPause, paused);
    if (paused) {
        lastTargetFrameRate = Time::targetFrameRate();
        Time::targetFrameRate(2);
    } else {
        Time::targetFrameRate(lastTargetFrameRate < 11 ? 30 : lastTargetFrameRate);
    }
    LogDebug::Instance()->OnApplicationPause(paused);
}
void UtilityManager::OnApplicationFocus(bool focused) {
    REPLACEABLE(OnApplicationFocus, focused);
    LogDebug::Instance()->OnApplicationPause(!focused);
}

void UtilityManager::OnDestroy() {
    REPLACEABLE(OnDestroy);
    if (instance != this) return;  // a refused second one leaves the log alone
    LogDebug::Listen(false);
    instance = nullptr;
    LogDebug::Instance()->Destroy();
}

Ref<UtilityManager> UtilityManager::GetInstance() {
    REPLACEABLE_STATIC(GetInstance);
    return instance;
}
uint32_t UtilityManager::CurrentFps() {
    REPLACEABLE(CurrentFps);
    return fpsUtility->currentFps;
}
void UtilityManager::RegisterLowMemory(const Callback<void()>& action) {
    REPLACEABLE_STATIC(RegisterLowMemory, action);
    App::onLowMemory.Remove(action);
    App::onLowMemory.Add(action);
}
void UtilityManager::UnregisterLowMemory(const Callback<void()>& action) {
    REPLACEABLE_STATIC(UnregisterLowMemory, action);
    App::onLowMemory.Remove(action);
}
void UtilityManager::RegisterFPSListener(const Callback<void()>& handler) {
    REPLACEABLE(RegisterFPSListener, handler);
    updateFPSChanged.Add(handler);
}
void UtilityManager::UnRegisterFPSListener(const Callback<void()>& handler) {
    REPLACEABLE(UnRegisterFPSListener, handler);
    updateFPSChanged.Remove(handler);
}

// ---- components that are switched together ---------------------------------------------------------------------------------------------

void UtilityManager::AddComponent(const Ref<Component>& component) {
    REPLACEABLE(AddComponent, component);
    auto& group = componentSet[&component->type()].componentSet;
    if (!group.Contains(component)) group.Add(component);
}
void UtilityManager::RemoveComponent(const Ref<Component>& component) {
    REPLACEABLE(RemoveComponent, component);
    auto group = componentSet.find(&component->type());
    if (group != componentSet.end()) group->second.componentSet.Remove(component);
}

void UtilityManager::Switch(ComponentSetInfo& group, bool on) {
    std::erase_if(group.componentSet, [](auto& c) { return !c; });
    for (auto& c : List<Ref<Component>>(group.componentSet))
        if (c && c->enabled() != on) c->enabled(on);
}
void UtilityManager::EnableComponentType(const Class* type, bool bEnabled) {
    REPLACEABLE(EnableComponentType, type, bEnabled);
    auto group = componentSet.find(type);
    if (group == componentSet.end()) return;
    group->second.bEnabled = false;
    Switch(group->second, false);
}
void UtilityManager::DisableComponentType(const Class* type, bool bEnabled) {
    REPLACEABLE(DisableComponentType, type, bEnabled);
    auto group = componentSet.find(type);
    if (group == componentSet.end()) return;
    group->second.bEnabled = true;
    Switch(group->second, bEnabled);
}
bool UtilityManager::OnEnabledComponent(const Ref<Component>& component, bool bEnabled) {
    REPLACEABLE(OnEnabledComponent, component, bEnabled);
    auto group = componentSet.find(&component->type());
    return bEnabled && (group == componentSet.end() || group->second.bEnabled);
}
