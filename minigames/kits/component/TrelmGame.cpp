#include "minigames/kits/component/TrelmGame.h"
#include "engine/draw/camera.h"
#include "minigames/kits/component/DelegateMgr.h"
#include "minigames/kits/component/shell/Managers.h"
#include "minigames/kits/component/shell/ProgressMgr.h"

DESCRIBE(trelm::TrelmMono, engine::Component) {
    STATE(isEventSuber)
    METHODS(GetSuberId, SyncName)
}
DESCRIBE(trelm::TrelmMonoAsync, trelm::TrelmMono) {
    STATE(isAsyncInited)
    METHODS(SetAysncInitBool, RegisterOnAsyncInited)
}
DESCRIBE(trelm::TrelmMonoSingleton, trelm::TrelmMonoAsync) {
    FIELDS(refers)
    VIEWS(needAysncInit)
    METHODS(SetGameObjectName)
    ORDER(trelm::EScriptsOrder::MonoSingleton)
}
DESCRIBE(trelm::TrelmGame, trelm::TrelmMono) {
    FIELDS(Language, levelIndex, TrelmGamePath, isHideInspector, debugMgr, _mainCam, uiCam)
    STATE(onClose, onFail, onPause, onReset, onResume, onWin, onPlay, onUpdate, onFixedUpdate)
    STATE(onLuaStateNone, onLuaStateLoading, onLuaStatePlaying, onLuaStatePause, onLuaStateFinish)
    STATE(running, _applicationIsQuitting, asyncInited)
    ALIAS(isHideExtras, isHideInspector)
    ALIAS(isHideVestrel, isHideInspector)
    VIEWS(mainCam, isAysncInit)
    METHODS(SetAsInstance, GetMgrByName2, ForceLose, DestroyTrelm)
    ORDER(-1049)
}

namespace trelm {

// ---- the bases -------------------------------------------------------------------------------------------------------------------

Ref<TrelmGame> TrelmMono::hub() const { return copy().hub; }

void TrelmMono::OnDestroy() {
    if (!isEventSuber || !hub()) return;
    if (auto bus = GetMgr<DelegateMgr>()) bus->UnSubAll(this);
}

void TrelmMono::WhenGameInited(Callback<void()> f) {
    copy().RegisterOnAsyncInited([self = Ref(this), f] {
        if (self) f();
    });
}

void TrelmMonoAsync::SetAysncInitBool(bool inited) {
    isAsyncInited = inited;
    if (inited) std::exchange(onAsyncInited, {})();
}

void TrelmMonoAsync::RegisterOnAsyncInited(const Callback<void()>& f) {
    onAsyncInited.Add(f);
    if (Ready()) std::exchange(onAsyncInited, {})();
}

void TrelmMonoSingleton::SetAysncInitBool(bool inited) {
    if (needAysncInit()) copy().SetInitBool(this, inited);
    TrelmMonoAsync::SetAysncInitBool(inited);
}

bool TrelmMonoSingleton::Replaced() const {
    const auto own = GetComponentInParent<TrelmGame>();
    return own && hub() && hub() != own;
}

void TrelmMonoSingleton::OnDestroy() {
    TrelmMono::OnDestroy();
    if (Replaced()) return;
    copy().singletons_.erase(&type());
    copy().quitting_.insert(&type());
}

void TrelmMonoSingleton::OnApplicationQuit() {
    copy().singletons_.erase(&type());
    copy().quitting_.erase(&type());
}

// ---- the hub ---------------------------------------------------------------------------------------------------------------------

void TrelmGame::SetAsInstance() {
    if (hub() == this) return;
    if (hub()) copy().Forget();  // the game before is still on its way out
    copy().quitting_.clear();
    copy().hub = this;
}

void TrelmGame::OnDestroy() {
    _applicationIsQuitting = true;
    if (!hub() || hub() == this) copy().Forget();  // a script may have taken it out already
    mgrDict.clear();
    delegateMgr = nullptr;
    LogInfo("Trelm Game Destroyed");
}

Ref<Camera> TrelmGame::mainCam() const {
    if (!_mainCam.object()) const_cast<TrelmGame*>(this)->_mainCam = Camera::main();
    return _mainCam;
}
void TrelmGame::mainCam(Ref<Camera> v) { _mainCam = std::move(v); }

Ref<TrelmGamePath> TrelmGame::Paths() const {
    if (!TrelmGamePath && copy().tellsOfMissingPaths) LogError("null Assets\\DezoroRevo\\" + copy().gameName());
    return TrelmGamePath;
}

const TrelmGame::Registration* TrelmGame::Registered(std::string_view name) const {
    auto found = std::ranges::find(mgrDict, name, &Registration::name);
    return found == mgrDict.end() ? nullptr : &*found;
}

Ref<Component> TrelmGame::GetMgrByName2(const std::string& name) const {
    if (auto found = Registered(name)) return found->manager;
    if (!copy().old) LogWarning("mgr not exist : " + name);
    return {};
}

void TrelmGame::ForceLose() {
    if (copy().old) return;
    if (auto progress = GetMgr<ProgressMgr>()) progress->FireForceFailRun();
}

}
