#include "minigames/games/app_shell_b/vombril/BattleMgr.h"
#include "minigames/games/app_shell_b/vombril/EnemyMgr.h"
#include "minigames/games/app_shell_b/vombril/PlayerMgr.h"
#include "minigames/games/app_shell_b/vombril/Windows.h"

DESCRIBE(VombrilEnter::EnemyCreate, engine::Component) {
    FIELDS(EnemyWeaponType, IsCanMove)
    METHODS(GetEnemyType)
}
DESCRIBE(VombrilEnter::EnemyTool, engine::Component) {}
DESCRIBE(VombrilEnter::LevelMgr, tessaly::Manager) {}
DESCRIBE(VombrilEnter::BattleMgr, tessaly::Manager) {}

namespace VombrilEnter {

// ---- levels ------------------------------------------------------------------------------------------------------------------------

void LevelMgr::Level(int v) {
    constexpr int Max = VombrilEnter::maxLevel;
    while (v > Max) v = v % Max + 8;
    m_level = v == 0 ? Max : v;
    shell.save.SetInt("LEVEL", m_level);
}
void LevelMgr::LogLevel(int v) {
    m_logLevel = v;
    shell.save.SetInt("LogLevel", v);
}

void LevelMgr::Init() {
    shell.RegisterMsg(SendType::AddLevel, this, &LevelMgr::OnAddLevel);
    shell.RegisterMsg(SendType::ClearComplete, this, &LevelMgr::OnClearComplete);
    Level(m_logLevel = shell.entry->levelId);
    CreateLevel();
}
void LevelMgr::Clear() {
    LevelGO = nullptr;
    PlayerPointTR = nullptr;
    EnemyPointList.clear();
}

void LevelMgr::CreateLevel() {
    CreateLevelGO();
    shell.SendMsg(SendType::LevelCreateComplete, m_level, m_logLevel);
}
void LevelMgr::CreateLevelGO() {
    if (LevelGO) DestroyNow(LevelGO);
    Clear();
    const auto original = shell.assets.Load_Prefab(Format("Level/Level_{}", m_level));
    if (!original) return;
    LevelGO = Instantiate(original, shell.pool.PoolTrans());
    const auto enemies = LevelGO->transform->Find("EnemyRoot");
    if (!enemies) return LogError("EnemyRoot is null!");
    EnemyPointList = enemies->GetComponentsInChildren<EnemyCreate>(true);
    PlayerPointTR = LevelGO->transform->Find("PlayerRoot");
    if (!PlayerPointTR) LogError("PlayerRoot is null!");
}

void LevelMgr::OnAddLevel() {
    Level(m_level + 1);
    LogLevel(m_logLevel + 1);
}
void LevelMgr::OnClearComplete() {
    CreateLevel();
    shell.states.SwitchState(GameState::Main);
}

// ---- the battle ----------------------------------------------------------------------------------------------------------------------

void BattleMgr::Init() {
    shell.RegisterMsg(SendType::GameWin, this, &BattleMgr::OnGameWin);
    shell.RegisterMsg(SendType::GameLoss, this, &BattleMgr::OnGameLoss);
    shell.RegisterMsg(SendType::RestartGame, this, &BattleMgr::OnRestartGame);
}
void BattleMgr::EnterState(BattleState next) {
    state = next;
    shell.StopCoroutineEx(std::exchange(coWait, nullptr));
}

void BattleMgr::OnRestartGame() {
    EnterState(BattleState::Wait);
    shell.states.SwitchState(GameState::None);  // no finger may start a battle before the level stands again
}

void BattleMgr::StartBattle() {
    PlayerMgr::Instance()->StartBattle();
    EnemyMgr::Instance()->SetTarget();
    state = BattleState::Game;
    shell.SendMsg(SendType::GameBattleStart);
}

void BattleMgr::EndPlay() {
    EnemyMgr::Instance()->EndSlowMotion();  // also where the fighter has died in it
    if (state == BattleState::GameOver) return;
    EnterState(BattleState::GameOver);
    shell.states.SwitchState(GameState::GameOver);
}

void BattleMgr::OnGameWin() {
    if (state == BattleState::GameOver) return;
    state = BattleState::GameOver;
    shell.entry->WinIsSure();
    shell.SendMsg(SendType::AddLevel);
    coWait = shell.Coroutine(End(true, 2));
}
void BattleMgr::OnGameLoss() {
    if (state == BattleState::GameOver) return;
    state = BattleState::GameOver;
    BattleWindow::Instance()->ShowLost();
    coWait = shell.Coroutine(End(false, 1));
}
Routine BattleMgr::End(bool won, float delay) {
    co_await Seconds(delay);
    shell.states.SwitchState(GameState::GameOver);
    GameOverWindow::Instance()->SetData(won);  // it stays hidden: the host shows the result
    if (won) shell.entry->Finish();
    else shell.entry->Fail();
}

}
