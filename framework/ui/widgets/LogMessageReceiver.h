#pragma once
#include "engine/draw/camera.h"
#include "engine/ui/controls/controls.h"

// Small components that each watch one thing.
namespace Dravo::Base {
enum class LogType;
}

namespace Dravo::UI {
using namespace engine;

// From the first change of scene on, a plain camera stands in while no main camera is there.
class BackGroundCameraChecker : public Component {
public:
    Ref<Camera> m_SolidCamera, m_MainCamera;
    bool m_SolidCameraAcitve = true, m_bStart = false;
    void Start() override;
    void Update() override;
    void OnDestroy() override;

private:
    void OnActiveSceneChanged(Ref<Scene> from, Ref<Scene> to);
    Callback<void(Ref<Scene>, Ref<Scene>)> m_activeChanged;  // until the first change
};

// Tells when more children than the threshold are active, and when no longer.
class ChildCountChecker : public Component {
public:
    using HasExtraChild = UiEvent<bool>;
    HasExtraChild m_OnHasExtraChild;
    int m_PreChildCount = 0, m_ChildCheckCount = 1;
    int GetActiveChildCount();  // stops beyond the threshold
    void Start() override;
    void LateUpdate() override;
};

class CanvasWithMeshChecker : public Component {
public:
    Ref<SceneObject> m_UICameraGameObject;
    void OnHasExtraChild(bool hasChild);
};

// Hands the main thread's log to a script.
class LogMessageReceiver : public Component {
public:
    using OnLogMessageReceive = Callback<void(std::string condition, std::string stackTrace, Base::LogType type)>;
    OnLogMessageReceive onRecive;
    void OnLogCallback(const std::string& condition, const std::string& stackTrace, Base::LogType type);
    void Start() override;
    void OnDestroy() override;
    ~LogMessageReceiver() override { StopListening(); }  // a script may have replaced OnDestroy

private:
    void StopListening();
    int listener_ = 0;
    bool telling_ = false;
};

}
