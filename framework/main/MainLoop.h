#pragma once
#include "engine/core/component.h"
#include "framework/core/ObjectManager.h"

namespace Dravo::Script {

// The entry component of the main scene: in each pass of a frame it calls the scripts' function, then the native objects. Others
// run their routines on it.
class MainLoop : public Component {
public:
    using ApplicationPauseHandler = Callback<void(bool)>;
    using ApplicationFocusHandler = Callback<void(bool)>;
    static Ref<MainLoop> Instance;
    static Event<bool> OnApplicationPauseHandler, OnApplicationFocusHandler;  // filled by scripts; they outlive the component

    Ref<ObjectManager> m_ObjectManager;
    double m_LastUpdateTime = 0, lastEscape = -1;  // real time

    static const std::string& AssetBundleEncryptKey();                                           // never to be logged
    static std::string Decryptor(std::string_view content, const std::string& assetBundleName);  // any thread

    void RegisterApplicationPauseHandler(const ApplicationPauseHandler& handler);
    void UnRegisterApplicationPauseHandler(const ApplicationPauseHandler& handler);
    void RegisterApplicationFocusHandler(const ApplicationFocusHandler& handler);
    void UnRegisterApplicationFocusHandler(const ApplicationFocusHandler& handler);

    void Awake() override;
    void FixedUpdate() override;
    void Update() override;
    void LateUpdate() override;
    void OnApplicationPause(bool paused) override;
    void OnApplicationFocus(bool focused) override;
    void OnDestroy() override;
};

}
