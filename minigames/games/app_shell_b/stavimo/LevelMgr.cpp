#include "minigames/games/app_shell_b/stavimo/LevelMgr.h"
#include "engine/draw/lighting.h"
#include "engine/math/color.h"
#include "minigames/games/app_shell_b/stavimo/EnemyMgr.h"
#include "minigames/games/app_shell_b/stavimo/PointInfo.h"
#include "minigames/games/app_shell_b/stavimo/StepMgr.h"

DESCRIBE(StavimoEnter::LevelMgr, tessaly::Manager) {}
DESCRIBE(StavimoEnter::LevelInfo, tessaly::Manager) {}
DESCRIBE(StavimoEnter::GameMgr, tessaly::Manager) {}
DESCRIBE(StavimoEnter::BattleMgr, tessaly::Manager) {}
DESCRIBE(StavimoEnter::GradeMgr, tessaly::Manager) {}

namespace StavimoEnter {

// ---- the level -----------------------------------------------------------------------------------------------------------------

void LevelMgr::Init() {
    shell.RegisterMsg(SendType::LevelUp, this, &LevelMgr::OnLevelUp);
    shell.RegisterMsg(SendType::Replay, this, &LevelMgr::LoadLevel);
    Level(shell.entry->levelId);
    LoadLevel();
}
void LevelMgr::Clear() { DestroyNow(std::exchange(curLevel, nullptr)); }

void LevelMgr::Level(int v) {
    m_level = v <= MAX_LEVEL ? v : 1;
    shell.save.SetInt("LEVEL", m_level);
}
void LevelMgr::OnLevelUp() {
    Level(m_level + 1);
    LoadLevel();
}

void LevelMgr::LoadLevel() {
    DestroyNow(std::exchange(curLevel, nullptr));
    curLevel = Instantiate(shell.entry->levelGO, GameMgr::Instance()->envGO->transform);
    curLevel->SetActive(true);
    LevelInfo::Instance()->Refresh();
    shell.SendMsg(SendType::DestroyPlayer);
    shell.SendMsg(SendType::CreatePlayer);
    StepMgr::Instance()->InitStep();
}

// ---- its enemies ---------------------------------------------------------------------------------------------------------------

void LevelInfo::Init() {
    shell.RegisterMsg(SendType::AddEnemyDown, this, &LevelInfo::OnAddEnemyDown);
    shell.RegisterMsg(SendType::LevelClear, this, &LevelInfo::OnLevelClear);
}
void LevelInfo::Refresh() {
    IsClear = false;
    enemyNum = FindAllComponents<EnemyMgr>().count();
    enemyDownNum = 0;
    for (auto& point : LevelMgr::Instance()->Part("PointRoot")->children())
        if (point->GetComponent<PointInfo>()->IsPlayerBirthPoint) birthPos = point->position();
}
void LevelInfo::OnAddEnemyDown() {
    if (++enemyDownNum == enemyNum) IsClear = true;
}
void LevelInfo::OnLevelClear() {
    shell.states.SwitchState(GameState::Clear);
    shell.entry->Finish();
}

// ---- around it -----------------------------------------------------------------------------------------------------------------

void BattleMgr::Init() {
    RenderSettings::fog = true;
    RenderSettings::fogMode = FogMode::Linear;
    RenderSettings::fogStartDistance = 32.62f;
    RenderSettings::fogEndDistance = 49.4f;
    ParseColor("#1A85F4FF", RenderSettings::fogColor);
    shell.HideHostsView();
}

void GradeMgr::Init() {
    m_curGrade = shell.save.GetInt("Grade", 1);
    m_curExp = 0;
}
void GradeMgr::CurGrade(int v) {
    const int change = v - std::exchange(m_curGrade, v);
    shell.save.SetInt("Grade", v);
    shell.SendMsg(SendType::GradeChange, change, v);
}
void GradeMgr::CurExp(int v) {
    const int change = v - std::exchange(m_curExp, v);
    if (m_curExp >= MaxExp()) {
        m_curExp -= MaxExp();
        CurGrade(m_curGrade + 1);
    }
    shell.SendMsg(SendType::ExpChange, change, m_curExp, MaxExp());
}

}
