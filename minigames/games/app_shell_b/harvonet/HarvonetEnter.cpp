#include "minigames/games/app_shell_b/harvonet/HarvonetEnter.h"
#include "engine/device/app.h"
#include "engine/draw/lighting.h"
#include "engine/ui/input.h"
#include "minigames/games/app_shell_b/harvonet/CameraMgr.h"
#include "minigames/games/app_shell_b/harvonet/EnemyMgr.h"
#include "minigames/games/app_shell_b/harvonet/LevelMgr.h"
#include "minigames/games/app_shell_b/harvonet/PlayerMgr.h"
#include "minigames/games/app_shell_b/harvonet/WeaponMgr.h"
#include "minigames/kits/shell_b/Tools.h"

DESCRIBE(HarvonetEnter::HarvonetEnter, tessaly::Entry) { VIEWS(Instance) }
DESCRIBE(HarvonetEnter::CurrencyMgr, tessaly::IntCurrency) {}
DESCRIBE(HarvonetEnter::AnimText, tessaly::AnimText) {}
DESCRIBE(HarvonetEnter::Launch, tessaly::Launch) {}

namespace HarvonetEnter {

Shell shell({.space = "HarvonetEnter",
             .managers = In<WeaponMgr, EnemyMgr, PlayerMgr, LevelMgr, CameraMgr, BattleMgr, CurrencyMgr>(),
             .clears = In<CameraMgr, WeaponMgr, EnemyMgr, PlayerMgr, LevelMgr, BattleMgr, CurrencyMgr>(),
             .greeting = " Tessaly Version:0.1.5",
             .sameState = SameState::TellsWhich,
             .oneWindow = true,
             .laterWindows = true,
             .refData = "dezororevo/harvonet/prefab/refdata/{0}.txt",
             .carries = {{classOf<FlickerProxy>, "FlickerProxy"}, {classOf<TimeDelayCtrl>, "TimeDelayCtrl"}}});

void HarvonetEnter::RestartGame() {
    shell.SendMsg(SendType::Replay);
    shell.states.SwitchState(GameState::Main);
}

void Launch::Awake() {
    tessaly::Launch::Awake();
    QualitySettings::vSyncCount = 0;
    App::neverSleep(true);
}

void Launch::Update() {
    if (!isInit) return;
    if (shell.states.curState == GameState::Main && Input::ButtonHeld()) {
        shell.states.SwitchState(GameState::Battle);
        shell.SendMsg(SendType::TryPointDown);
    }
    PlayerMgr::Instance()->m_Update();
    if (BattleMgr::Instance()->state != BattleState::Game) return;
    WeaponMgr::Instance()->m_Update();
    if (LevelMgr::Instance()->IsOver()) return;
    CameraMgr::Instance()->m_Update();
    EnemyMgr::Instance()->m_Update();
}
void Launch::StartBattle() { BattleMgr::Instance()->StartBattle(); }
void Launch::EndPlay() { LevelMgr::Instance()->EndPlay(); }

Ref<SceneObject> CreateProxy::CreateObject(const std::string& name, Vector3 position, Quaternion rotation) {
    auto made = shell.pool.Get(name, false);
    made->transform->SetPlace(position, rotation);
    return made;
}

static Routine TakeBack(Ref<SceneObject> fx, float duration) {
    co_await Seconds(duration);
    if (fx) shell.pool.Recycle(fx, false);
}
Ref<SceneObject> PlayFxProxy::PlayFx(const std::string& name, Vector3 position, float duration) {
    auto fx = CreateProxy::CreateObject(name, position);
    shell.launch->StartRoutine(TakeBack(fx, duration));  // the launcher's own survive a Reset
    return fx;
}

}
