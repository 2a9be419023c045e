#include "minigames/games/app_shell_b/harvonet/LevelMgr.h"
#include "minigames/games/app_shell_b/harvonet/CameraMgr.h"
#include "minigames/games/app_shell_b/harvonet/EnemyMgr.h"
#include "minigames/games/app_shell_b/harvonet/PlayerMgr.h"
#include "minigames/games/app_shell_b/harvonet/WeaponMgr.h"

DESCRIBE(HarvonetEnter::LevelInfo, engine::Component) { METHODS(TellOver) }
DESCRIBE(HarvonetEnter::LevelMgr, tessaly::Manager) {}
DESCRIBE(HarvonetEnter::BattleMgr, tessaly::Manager) {}
DESCRIBE(HarvonetEnter::RoleType) { VALUES(Enemy, Weapon, Boss) }
DESCRIBE(HarvonetEnter::RoleProxy, engine::Component) { FIELDS(RoleType, posList) }
DESCRIBE(HarvonetEnter::WallProxy, engine::Component) { STATE(WallIndex) }

namespace HarvonetEnter {

// ---- a part --------------------------------------------------------------------------------------------------------------------

LevelPartView::LevelPartView(Ref<Transform> part) : Root(part->child(1)->object) {
    for (auto& child : Root->transform->children()) {
        auto named = [&](const char* text) { return child->name().find(text) != std::string::npos; };
        if (named("enemy")) enemyRoot = child;
        else if (named("Boss")) bossRoot = child;
        else if (named("sword")) armsRoot = child;
    }
    if (enemyRoot) totalEnemyCount += int(std::ranges::count_if(enemyRoot->children(), [](auto& t) { return t->object->activeSelf(); }));
    if (bossRoot) totalEnemyCount += bossRoot->childCount();
    Root->SetActive(false);
}

// ---- the level -----------------------------------------------------------------------------------------------------------------

void LevelInfo::SetData() {
    PlayerBirthPos = transform->Find("RoadRoot/Spawn/PlayerBirthPos");
    const auto road = transform->Find("RoadRoot"), walls = transform->Find("WallRoot");
    for (int i = 1; i < road->childCount(); ++i) {
        parts.emplace_back(road->child(i));
        totalDefeatCount += parts.Last().totalEnemyCount;
    }
    totalCount = totalDefeatCount;
    parts[0].Root->SetActive(true);
    for (int i = 0; i < walls->childCount(); ++i)
        if (const auto wall = walls->child(i)->GetComponent<WallProxy>()) wall->WallIndex = i + 1;
}

void LevelInfo::SetSucceed(bool succeed) {
    if (std::exchange(IsOver, true)) return;
    IsSucceed = succeed;
    if (succeed) shell.entry->WinIsSure();
    PressProxy::Pressing = false;
}

void LevelInfo::AddDefeatEnemy() {
    ++totalCount;
    ++defeatCount;
    shell.SendMsg(SendType::EnemyCountChange, float(totalCount) / float(totalDefeatCount));
    const int part = BattleMgr::Instance()->Part;
    if (IsOver || part > parts.count() || defeatCount < parts[part - 1].totalEnemyCount) return;
    defeatCount = 0;
    StartRoutine(ToNextPart());
}

Routine LevelInfo::ToNextPart() {
    int& part = BattleMgr::Instance()->Part;
    co_await Seconds(0.5f);
    if (part != parts.count()) shell.SendMsg(SendType::WallDown, part);
    co_await Seconds(WallProxy::WALL_MOVE_TIME);  // by now the sunken wall has raised the number: tweens end before waits
    if (part > parts.count()) co_return;
    parts[part - 1].Root->SetActive(true);
    if (part != parts.count() || !parts.Last().bossRoot || parts.Last().totalEnemyCount != 1) co_return;
    shell.SendMsg(SendType::WallDown, part);  // the last one is the boss's
    co_await Seconds(WallProxy::WALL_MOVE_TIME);
    part = parts.count();
    shell.SendMsg(SendType::ShowBoss);
}

// ---- from its start to its end -------------------------------------------------------------------------------------------------

void LevelMgr::LogLevel(int v) {
    m_log_level = v;
    shell.save.SetInt("LogLevel", v);
}

void LevelMgr::Init() {
    light = Find("Directional Light");
    if (light) light->SetActive(false);
    shell.RegisterMsg(SendType::LevelUp, this, &LevelMgr::OnLevelUp);
    shell.RegisterMsg(SendType::Replay, this, &LevelMgr::LoadLevel);
    shell.RegisterMsg(SendType::LevelOver, this, &LevelMgr::OnLevelOver);
    shell.RegisterMsg(SendType::AddDefeatEnemy, this, &LevelMgr::OnAddDefeatEnemy);
    EnvTF = shell.pool.Get("Env", false)->transform;
    mainCamera = EnvTF->Find("Camera")->GetComponent<Camera>();
    Level(shell.entry->levelId);
    LogLevel(shell.entry->levelId);
    LoadLevel();
}
void LevelMgr::Clear() {
    if (light) light->SetActive(true);
    light = nullptr;
    curLevelInfo = nullptr;  // it went with the pool
}

void LevelMgr::LoadLevel() {
    Time::timeScale(1);
    if (curLevelInfo) DestroyNow(curLevelInfo->object);
    const auto level = Instantiate(shell.entry->levelGO, EnvTF);
    InitRole(level);
    curLevelInfo = level->AddComponent<LevelInfo>();
    curLevelInfo->SetData();
    level->SetActive(true);
    shell.SendMsg(SendType::DestroyPlayer);
    WeaponMgr::Instance()->Refresh();
    EnemyMgr::Instance()->Refresh();
    shell.SendMsg(SendType::CreatePlayer);
    CameraMgr::Instance()->Refresh();
}
void LevelMgr::InitRole(Ref<SceneObject> level) {
    for (auto& role : level->GetComponentsInChildren<RoleProxy>(true)) {
        const auto original = shell.assets.Load_Prefab(std::array{"enemy", "sword", "Boss"}[size_t(role->RoleType)]);
        for (const Vector3 place : role->posList) Instantiate(original, role->transform)->transform->position(place);
    }
}

void LevelMgr::OnLevelUp() {
    Level(m_level + 1);
    LogLevel(m_log_level + 1);
    LoadLevel();
}
void LevelMgr::OnLevelOver() {
    if (shell.states.curState != GameState::Battle) return;  // told before a replay, or twice
    const bool won = curLevelInfo->IsSucceed;
    shell.states.SwitchState(GameState::GameOver);
    if (won) shell.entry->Finish();
    else shell.entry->Fail();
}
void LevelMgr::EndPlay() {
    if (!curLevelInfo || shell.states.curState == GameState::GameOver) return;
    curLevelInfo->SetSucceed(false);
    shell.SendMsg(SendType::ChangePlayerState, PlayerState::Idle);
    shell.states.SwitchState(GameState::GameOver);
}

void BattleMgr::StartBattle() {
    Part = 1;
    PlayerMgr::Instance()->StartBattle();
    state = BattleState::Game;
}

// ---- a wall --------------------------------------------------------------------------------------------------------------------

void WallProxy::Start() {
    object->tag = "Wall";
    object->layer = LayerByName("L12");
}
void WallProxy::OnWallDown(int index) {
    constexpr float Below = -2;
    if (index == WallIndex) Tweens::MoveY(transform, Below, WALL_MOVE_TIME).SetEase(Ease::Linear).OnComplete({this, &WallProxy::Sunk});
}
void WallProxy::Sunk() {
    shell.SendMsg(SendType::ToNextPart);
    object->SetActive(false);
}

}
