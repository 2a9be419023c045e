#include "framework/ui/widgets/LogMessageReceiver.h"

#include "framework/util/log/LogDebug.h"

using namespace engine;

DESCRIBE(Dravo::UI::BackGroundCameraChecker, Component) {
    FIELDS(m_SolidCamera)
    STATE(m_SolidCameraAcitve, m_MainCamera, m_bStart)
}
DESCRIBE(Dravo::UI::ChildCountChecker, Component) {
    FIELDS(m_OnHasExtraChild, m_ChildCheckCount)
    STATE(m_PreChildCount)
    METHODS(GetActiveChildCount)
}
DESCRIBE(Dravo::UI::CanvasWithMeshChecker, Component) {
    FIELDS(m_UICameraGameObject)
    METHODS(OnHasExtraChild)
}
DESCRIBE(Dravo::UI::LogMessageReceiver, Component) {
    FIELDS(onRecive)
    METHODS(OnLogCallback)
}

namespace Dravo::UI {

// ---- the camera ----------------------------------------------------------------------------------------------------------------

void BackGroundCameraChecker::Start() {
    REPLACEABLE(Start);
    m_SolidCameraAcitve = true;
    if (m_activeChanged) return;
    m_activeChanged = {this, &BackGroundCameraChecker::OnActiveSceneChanged};
    Scene::onActiveChanged.Add(m_activeChanged);
}
void BackGroundCameraChecker::OnActiveSceneChanged(Ref<Scene>, Ref<Scene>) {
    m_bStart = true;
    Scene::onActiveChanged.Remove(std::exchange(m_activeChanged, {}));
}
void BackGroundCameraChecker::OnDestroy() {
    REPLACEABLE(OnDestroy);
    Scene::onActiveChanged.Remove(std::exchange(m_activeChanged, {}));
}
void BackGroundCameraChecker::Update() {
    REPLACEABLE(Update);
    if (!m_bStart || !m_SolidCamera) return;
    if (!m_MainCamera) m_MainCamera = Camera::main();
    bool wanted = !m_MainCamera || !m_MainCamera->object->active();
    if (wanted != m_SolidCameraAcitve) m_SolidCamera->object->SetActive(wanted);
    m_SolidCameraAcitve = wanted;
}

// ---- the children --------------------------------------------------------------------------------------------------------------

int ChildCountChecker::GetActiveChildCount() {
    REPLACEABLE(GetActiveChildCount);
    int count = 0;
    for (auto& child : transform->children())
        if (child->object->activeSelf() && ++count > m_ChildCheckCount) break;
    return count;
}
void ChildCountChecker::Start() {
    REPLACEABLE(Start);
    m_PreChildCount = transform->childCount();
}
void ChildCountChecker::LateUpdate() {
    REPLACEABLE(LateUpdate);
    int count = GetActiveChildCount();
    bool extra = count > m_ChildCheckCount;
    if (extra == (m_PreChildCount > m_ChildCheckCount)) return;
    m_PreChildCount = count;
    m_OnHasExtraChild.Invoke(extra);
}
void CanvasWithMeshChecker::OnHasExtraChild(bool hasChild) {
    REPLACEABLE(OnHasExtraChild, hasChild);
    if (m_UICameraGameObject) m_UICameraGameObject->SetActive(hasChild);
}

// ---- the log -------------------------------------------------------------------------------------------------------------------

void LogMessageReceiver::Start() {
    REPLACEABLE(Start);
    if (listener_) return;
    auto hear = [self = this](LogLevel type, std::string_view text) {
        if (OnMainThread() && Ref(self)) self->OnLogCallback(std::string(text), "", Base::TypeOf(type));
    };
    listener_ = AddLogListener(hear, true);
}
void LogMessageReceiver::OnDestroy() {
    REPLACEABLE(OnDestroy);
    StopListening();
}
void LogMessageReceiver::StopListening() {
    if (listener_) RemoveLogListener(std::exchange(listener_, 0));
}
void LogMessageReceiver::OnLogCallback(const std::string& condition, const std::string& stackTrace, Base::LogType type) {
    REPLACEABLE(OnLogCallback, condition, stackTrace, type);
    if (telling_ || !onRecive) return;  // what the callback itself logs would call it again, without end
    telling_ = true;
    Guarded("onRecive", [&] { onRecive(condition, stackTrace, type); });
    telling_ = false;
}

}
