#include "minigames/games/app_shell_b/stavimo/StavimoEnter.h"
#include "minigames/games/app_shell_b/stavimo/CameraMgr.h"
#include "minigames/games/app_shell_b/stavimo/LevelMgr.h"
#include "minigames/games/app_shell_b/stavimo/PlayerMgr.h"
#include "minigames/games/app_shell_b/stavimo/StepMgr.h"
#include "minigames/kits/shell_b/Tools.h"

DESCRIBE(StavimoEnter::ParticleType) { VALUES(None, Tile, Hit, Chest) }
DESCRIBE(StavimoEnter::StavimoEnter, tessaly::Entry) { VIEWS(Instance) }
DESCRIBE(StavimoEnter::GameObjectPool, tessaly::KeyedPool) {}
DESCRIBE(StavimoEnter::CurrencyMgr, tessaly::IntCurrency) {}
DESCRIBE(StavimoEnter::Launch, tessaly::Launch) {}

namespace StavimoEnter {

Shell shell({.space = "StavimoEnter",
             .managers = In<GameObjectPool, BattleMgr, PlayerMgr, LevelInfo, GameMgr, GradeMgr, CurrencyMgr, LevelMgr>(),
             .savePrefix = "StavimoEnter",
             .greeting = " Tessaly Version:0.1.0",
             .sameState = SameState::Ignored,
             .laterWindows = true,
             .refData = "dezororevo/quintavel/prefab/refdata/{0}.txt",
             .carries = {{classOf<FlickerProxy>, "FlickerProxy"}, {classOf<TimeDelayCtrl>, "TimeDelayCtrl"}}});

void StavimoEnter::RestartGame() {
    shell.SendMsg(SendType::Replay);
    shell.states.SwitchState(GameState::Main);
}

void Launch::StartBattle() { PlayerMgr::Instance()->StartBattle(); }
void Launch::EndPlay() {
    if (shell.states.curState == GameState::GameOver) return;
    shell.StopAllCoroutine();
    shell.states.SwitchState(GameState::GameOver);
}
void Launch::Update() {
    if (!isInit || shell.states.curState == GameState::GameOver) return;
    PlayerMgr::Instance()->m_Update();
    StepMgr::Instance()->m_Update();
}
void Launch::LateUpdate() {
    if (isInit) CameraMgr::Instance()->m_LateUpdate();
}

}
