#pragma once
#include "framework/platform/FPSUtility.h"

// The app-wide services of the main scene: the log's files, a slow pace in the background, the frame rate, low memory, and groups
// of components that scripts switch together.
class UtilityManager : public engine::Component {
public:
    struct ComponentSetInfo {
        engine::List<engine::Ref<engine::Component>> componentSet;
        bool bEnabled = true;  // whether they may be switched on
    };
    static engine::Ref<UtilityManager> instance;
    engine::Event<> updateFPSChanged;
    std::map<const engine::Class*, ComponentSetInfo> componentSet;  // by exact class
    engine::SharedRef<Utility::FPSUtility> fpsUtility = std::make_shared<Utility::FPSUtility>();
    uint32_t preFPSCount = 0;
    int lastTargetFrameRate = 60;  // before the last pause

    static engine::Ref<UtilityManager> GetInstance();
    uint32_t CurrentFps();
    static void RegisterLowMemory(const engine::Callback<void()>& action);  // once, however often it is asked
    static void UnregisterLowMemory(const engine::Callback<void()>& action);
    void RegisterFPSListener(const engine::Callback<void()>& handler);
    void UnRegisterFPSListener(const engine::Callback<void()>& handler);
    void AddComponent(const engine::Ref<engine::Component>& component);
    void RemoveComponent(const engine::Ref<engine::Component>& component);
    void EnableComponentType(const engine::Class* type, bool bEnabled);   // forbids the class and switches all of it off
    void DisableComponentType(const engine::Class* type, bool bEnabled);  // allows it again and switches all to `bEnabled`
    bool OnEnabledComponent(const engine::Ref<engine::Component>& component, bool bEnabled);  // whether it may be on

    void Awake() override;
    void Start() override;
    void Update() override;
    void OnApplicationPause(bool paused) override;
    void OnApplicationFocus(bool focused) override;
    void OnDestroy() override;

private:
    void Switch(ComponentSetInfo& group, bool on);
};
