#include "minigames/games/app_shell_b/ronfeldo/BattleMgr.h"
#include "engine/physics/physics.h"
#include "minigames/games/app_shell_b/ronfeldo/PlayerMgr.h"
#include "minigames/kits/shell_b/Tables.h"

DESCRIBE(RonfeldoEnter::LevelMgr, tessaly::Manager) {}
DESCRIBE(RonfeldoEnter::BattleMgr, tessaly::Manager) {}

namespace RonfeldoEnter {

// ---- the shots -----------------------------------------------------------------------------------------------------------------

void LevelMgr::FirstLevel(bool v) {
    m_firstLevel = v;
    shell.save.SetBool("FIRSET_LEVEL", v);
}

void LevelMgr::Init() {
    m_firstLevel = shell.save.GetBool("FIRSET_LEVEL", true);
    m_curLevel = shell.save.GetInt("LEVEL", 1);
    m_changeInfo.reset();
    CreateLevel();
    shell.RegisterMsg(SendType::UseChance, this, &LevelMgr::OnUseChance);
    shell.RegisterMsg(SendType::RestartGame, this, &LevelMgr::OnRestartGame);
    shell.RegisterMsg(SendType::TryChanceOver, this, &LevelMgr::OnTryChangeOver);
    shell.RegisterMsg(SendType::OverCheckTime, this, &LevelMgr::OnOverCheckTime);
    shell.RegisterMsg(SendType::ClearDataComplete, this, &LevelMgr::CreateLevel);
}

void LevelMgr::CreateLevel() {
    const auto& rows = RefTable<RefChance>::cacheMap;
    const auto row = std::ranges::find_if(rows, [&](auto& r) { return r->Level == CurLevel(); });
    if (row != rows.end()) m_changeInfo = {*row, (*row)->Change};
    shell.SendMsg(SendType::LevelCreateComplete, CurLevel());
}
void LevelMgr::StartBattle() {
    if (m_firstLevel) FirstLevel(false);
}

bool LevelMgr::Known() const {
    if (!m_changeInfo) LogError("CurChangeInfo is null!");
    return m_changeInfo.has_value();
}
void LevelMgr::OnUseChance(int n) {
    ++turn;
    if (Known()) shell.SendMsg(SendType::ChangeCountChange, m_changeInfo->changeCount -= n);
}
void LevelMgr::OnTryChangeOver(bool followed) {
    ++turn;
    if (!Known()) return;
    if (ChangeCount() < 1) return shell.SendMsg(SendType::ChanceOver);
    Time::timeScale(1);
    shell.SendMsg(SendType::RestartShot, followed);
}
Routine LevelMgr::EndShot(float delay, bool followed) {
    const int own = turn;
    co_await Seconds(delay);
    if (turn == own) shell.SendMsg(SendType::TryChanceOver, followed);
}
void LevelMgr::OnOverCheckTime() {
    if (Known() && ChangeCount() <= 0) shell.SendMsg(SendType::GameOver, false);
}

// ---- the battle ----------------------------------------------------------------------------------------------------------------

void BattleMgr::Init() {
    Physics::gravity({0, -30, 0});
    shell.HideHostsView();
    shell.RegisterMsg(SendType::RestartGame, this, &BattleMgr::OnRestartGame);
    shell.RegisterMsg(SendType::NextGame, this, &BattleMgr::OnNextGame);
    shell.RegisterMsg(SendType::GameOver, this, &BattleMgr::OnGameOver);
}

void BattleMgr::StartBattle() {
    PlayerMgr::Instance()->StartBattle();
    LevelMgr::Instance()->StartBattle();
    state = BattleState::Game;
}

void BattleMgr::OnRestartGame() {
    state = BattleState::Wait;
    shell.states.SwitchState(GameState::Main);
}
void BattleMgr::OnNextGame() {
    state = BattleState::Wait;
    shell.SendMsg(SendType::RestartGame);
}

void BattleMgr::EndPlay() {
    if (std::exchange(state, BattleState::GameOver) == BattleState::GameOver) return;
    shell.StopAllCoroutine();
    shell.states.SwitchState(GameState::GameOver);
}
void BattleMgr::OnGameOver(bool won) {
    state = BattleState::GameOver;
    if (won) {
        shell.entry->WinIsSure();
        shell.SendMsg(SendType::AddLevel, 1);
        CurrencyMgr::Instance()->AddGold(PASS_GOLD);
        shell.Coroutine(Won());
    } else {
        shell.states.SwitchState(GameState::GameOver);
        shell.entry->Fail();
    }
}
Routine BattleMgr::Won() {
    co_await Seconds(1);
    shell.states.SwitchState(GameState::GameOver);
    shell.entry->Finish();
}

}
