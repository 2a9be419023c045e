#include "framework/main/MainLoop.h"
#include "engine/core/begins-anew.h"
#include "engine/ui/input.h"
#include "framework/assets/IOSystem_Loader.h"
#include "framework/assets/ResourceWorker.h"
#include "framework/assets/package/BundleCipher.h"
#include "framework/assets/pools/GameObjectPool.h"
#include "framework/main/LuaManager.h"

DESCRIBE(Dravo::Script::MainLoop, engine::Component) {
    STATICS(Instance, OnApplicationPauseHandler, OnApplicationFocusHandler)
    STATE(m_ObjectManager, m_LastUpdateTime, lastEscape)
    METHODS(RegisterApplicationPauseHandler, UnRegisterApplicationPauseHandler, RegisterApplicationFocusHandler,
            UnRegisterApplicationFocusHandler)
    METHOD(Decryptor,
           [](const std::string& content, const std::string& assetBundleName) { return Self::Decryptor(content, assetBundleName); })
}

namespace Dravo::Script {

Ref<MainLoop> MainLoop::Instance;
Event<bool> MainLoop::OnApplicationPauseHandler, MainLoop::OnApplicationFocusHandler;
static const BeginsAnew theLoop(MainLoop::Instance, MainLoop::OnApplicationPauseHandler, MainLoop::OnApplicationFocusHandler);

const std::string& MainLoop::AssetBundleEncryptKey() { return Base::UpdateConfigEncryptKey(); }
std::string MainLoop::Decryptor(std::string_view content, const std::string& assetBundleName) {
    return Base::DecryptBundle(content, assetBundleName);
}

void MainLoop::RegisterApplicationPauseHandler(const ApplicationPauseHandler& handler) {
    REPLACEABLE(RegisterApplicationPauseHandler, handler);
    OnApplicationPauseHandler.Add(handler);
}
void MainLoop::UnRegisterApplicationPauseHandler(const ApplicationPauseHandler& handler) {
    REPLACEABLE(UnRegisterApplicationPauseHandler, handler);
    OnApplicationPauseHandler.Remove(handler);
}
void MainLoop::RegisterApplicationFocusHandler(const ApplicationFocusHandler& handler) {
    REPLACEABLE(RegisterApplicationFocusHandler, handler);
    OnApplicationFocusHandler.Add(handler);
}
void MainLoop::UnRegisterApplicationFocusHandler(const ApplicationFocusHandler& handler) {
    REPLACEABLE(UnRegisterApplicationFocusHandler, handler);
    OnApplicationFocusHandler.Remove(handler);
}

void MainLoop::Awake() {
    REPLACEABLE(Awake);
    Instance = Ref(this);
    m_ObjectManager = ObjectManager::Create();
    Base::EncryptResourceWorker::Decryptor(&MainLoop::Decryptor);
    Base::GameObjectPool::Initialize();
    m_LastUpdateTime = Time::realTime();
}

void MainLoop::Update() {
    REPLACEABLE(Update);
    // By the real clock and unclamped: the first frame back from the background carries the whole time away.
    const double now = Time::realTime();
    const float passed = float((now - m_LastUpdateTime) * Time::timeScale());
    auto scripts = LuaManager::Instance;
    if (scripts && scripts->UpdateFunc) scripts->UpdateFunc(passed);
    m_LastUpdateTime = now;  // before the native objects: what fails there must not give the scripts this time twice
    m_ObjectManager->Update(passed);
    if (Time::timeScale() == 0) Base::IOSystem_Loader::Instance().InitCheckLoader();  // there are no steps that would do it

    if (!Input::KeyDown(Key::Escape)) return;
    const bool doublePress = Time::realTime() - lastEscape < 0.5;
    if (scripts && scripts->ClickBackBtn) scripts->ClickBackBtn(doublePress);
    lastEscape = Time::realTime();
}

void MainLoop::FixedUpdate() {
    REPLACEABLE(FixedUpdate);
    auto scripts = LuaManager::Instance;
    if (scripts && scripts->FixedUpdateFunc) scripts->FixedUpdateFunc(Time::fixedStep());
    m_ObjectManager->FixedUpdate(Time::fixedStep());
    Base::IOSystem_Loader::Instance().InitCheckLoader();
}

void MainLoop::LateUpdate() {
    REPLACEABLE(LateUpdate);
    auto scripts = LuaManager::Instance;
    if (scripts && scripts->LateUpdateFunc) scripts->LateUpdateFunc();
    m_ObjectManager->LateUpdate();
}

void MainLoop::OnApplicationPause(bool paused) {
    REPLACEABLE(OnApplicationPause, paused);
    OnApplicationPauseHandler(paused);
}
void MainLoop::OnApplicationFocus(bool focused) {
    REPLACEABLE(OnApplicationFocus, focused);
    OnApplicationFocusHandler(focused);
}

void MainLoop::OnDestroy() {
    REPLACEABLE(OnDestroy);
    m_ObjectManager->Destroy();
    Base::GameObjectPool::Destroy();
}

}
