#include "minigames/kits/shell_b/Shell.h"
#include "engine/data/preferences.h"
#include "minigames/kits/shell_b/Launch.h"

DESCRIBE(tessaly::Manager, engine::Object) {}
DESCRIBE(tessaly::GameState) { VALUES(None, Loading, Main, Battle, GameOver, Clear) }

namespace tessaly {

// ---- the copies ----------------------------------------------------------------------------------------------------------------

Shell::Shell(Differences differences) : Differences(std::move(differences)), save(savePrefix) {
    static const AtStage stopped(Stage::Stopped, [] {
        for (Shell* shell : All()) {
            shell->Forget();
            shell->broadcastTable.clear();
        }
    });
    const std::vector<kits::Carried> usual = {
        {classOf<WindowInfo>, "WindowInfo"}, {classOf<WindowType>, "WindowType"},       {classOf<OpenAnimType>, "OpenAnimType"},
        {classOf<UIRootTwoD>, "UIRootTwoD"}, {classOf<LoadingWindow>, "LoadingWindow"}, {classOf<SoundMgr>, "SoundMgr"},
        {classOf<DataProxy>, "DataProxy"},   {classOf<CoDelegator>, "CoDelegator"},
    };
    for (auto& list : {usual, carries})
        for (auto& carried : list) Carry(carried);
}

static Ref<Object> OneOf(Class& manager) { return tq::SingletonOf(manager); }
static const AtStage described(Stage::Started, [] {
    static bool done = false;
    if (std::exchange(done, true)) return;
    for (Class* c : AllClasses())
        if (c->Is(classOf<Manager>) && Shell::FindCopy(*c)) kits::AddInstance<OneOf>(*c, "Instance");
});

void Shell::Forget() {
    entry = nullptr;
    launch = nullptr;
    uiRoot = nullptr;
    windows.Clear();
    pool.Clear();
    states.Clear();
}

void Shell::HideHostsView() {
    for (const char* name : {"Directional Light", "Main Camera"})
        if (auto ofHost = Find(name)) hiddenOfHost.Add(ofHost);
    for (auto& ofHost : hiddenOfHost) ofHost->SetActive(false);
}
void Shell::ShowHostsView() {
    for (auto& ofHost : std::exchange(hiddenOfHost, {}))
        if (ofHost) ofHost->SetActive(true);
}

// ---- routines ------------------------------------------------------------------------------------------------------------------

RoutineHandle Shell::Coroutine(Routine routine) {
    return launch ? launch->GetComponent<CoDelegator>()->StartRoutine(std::move(routine)) : nullptr;  // none: the level has closed
}
void Shell::StopCoroutineEx(const RoutineHandle& routine) { StopRoutine(routine); }
void Shell::StopAllCoroutine() {
    if (launch) launch->GetComponent<CoDelegator>()->StopAllRoutines();
}

// ---- stored values -------------------------------------------------------------------------------------------------------------

int LocalSave::GetInt(const std::string& key, int defaultValue) const { return Preferences::GetInt(ADD_KEY + key, defaultValue); }
float LocalSave::GetFloat(const std::string& key, float defaultValue) const { return Preferences::GetFloat(ADD_KEY + key, defaultValue); }
std::string LocalSave::GetString(const std::string& key, const std::string& defaultValue) const {
    return Preferences::GetText(ADD_KEY + key, defaultValue);
}
bool LocalSave::HasKey(const std::string& key) const { return Preferences::Has(ADD_KEY + key); }
void LocalSave::SetInt(const std::string& key, int value) const { Preferences::SetInt(ADD_KEY + key, value); }
void LocalSave::SetFloat(const std::string& key, float value) const { Preferences::SetFloat(ADD_KEY + key, value); }
void LocalSave::SetString(const std::string& key, const std::string& value) const { Preferences::SetText(ADD_KEY + key, value); }

// ---- phases --------------------------------------------------------------------------------------------------------------------

void GameStateMgr::SwitchState(GameState state) {
    const char* name = EnumName(state);
    if (state == curState && shell_.sameState != SameState::Repeats) {
        if (shell_.sameState == SameState::Ignored) return;
        const std::string which = shell_.sameState == SameState::TellsWhich && name ? std::string(" ") + name : "";
        LogOrdinaryError("The Same State, Please Check Code" + which);
    }
    preState = std::exchange(curState, state);
    auto& windows = shell_.windows;
    const int phases = shell_.laterWindows ? 6 : 5;  // the phase Clear came with them
    if (!shell_.oneWindow)
        for (int group = 0; group < phases; ++group) windows.CloseGroupWindow(group);
    switch (state) {
    case GameState::None: break;
    case GameState::Loading: windows.OpenWindow("LoadingWindow"); break;
    case GameState::Main: windows.OpenWindow(shell_.oneWindow ? "BattleWindow" : "MainWindow"); break;
    case GameState::Battle:
        if (!shell_.oneWindow) windows.OpenWindow("BattleWindow");
        shell_.launch->StartBattle();
        break;
    case GameState::GameOver:
    case GameState::Clear:
        if (!shell_.oneWindow) windows.CloseWindow("BattleWindow");
        break;
    default: LogError(Format("Undefined:{}", int(state)));
    }
}

}
