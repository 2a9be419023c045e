/*
 * Keeps the enemies of a level from their creation to the last death, and thereby decides when the
 * battle is won. Messages drive it: a finished level creates one enemy for each place, a finished
 * fighter becomes their target, and hits are passed to the enemy that owns the touched object.
 * Deaths are counted against CreateCount; the last one starts a slow motion, and GameWin is sent
 * at its end. Dead and cleared enemies stay in the list, so it is read through filters on State.
 */
#include "minigames/games/app_shell_b/vombril/EnemyMgr.h"
#include "minigames/games/app_shell_b/vombril/BattleMgr.h"
#include "minigames/games/app_shell_b/vombril/PlayerMgr.h"

DESCRIBE(VombrilEnter::EnemyMgr, tessaly::Manager) {}

namespace VombrilEnter {

void EnemyMgr::Init() {
    WeaponRoot = CreateObject("WeaponRoot", shell.pool.PoolTrans())->transform;
    spawnRoot = shell.pool.Get("Env", "SpawnRoot", false)->transform;
    // Creates enemies for the places LevelMgr already holds; later levels come through
    // LevelCreateComplete. Both roots must be set by now.
    InitEnmey();
    shell.RegisterMsg(SendType::PlayerATK, this, &EnemyMgr::OnPlayerATK);
    shell.RegisterMsg(SendType::PlayerTrapATK, this, &EnemyMgr::OnPlayerTrapATK);
    shell.RegisterMsg(SendType::EnemyDeath, this, &EnemyMgr::OnEnemyDeath);
    shell.RegisterMsg(SendType::RestartGame, this, &EnemyMgr::OnRestartGame);
    shell.RegisterMsg(SendType::LevelCreateComplete, this, &EnemyMgr::InitEnmey);
    shell.RegisterMsg(SendType::CreatePlayerComplete, this, &EnemyMgr::SetTarget);
}
void EnemyMgr::Clear() {
    // The time scale is global, so leaving during the slow motion would keep everything else slow.
    EndSlowMotion();
    CreateCount = DeathCount = 0;
    enemyItemViewList.clear();
    WeaponRoot = spawnRoot = nullptr;
}

// ---- who is there ----------------------------------------------------------------------------------------------------------------

void EnemyMgr::InitEnmey() {
    std::erase_if(enemyItemViewList, [](auto& enemy) { return enemy->State == RoleState::None; });  // of the run before
    const auto& places = LevelMgr::Instance()->EnemyPointList;
    CreateCount = places.count();
    if (spawnRoot->childCount() == 0) return;
    for (auto& place : places) CreateView(place->EnemyWeaponType, place->transform, place->IsCanMove);
}
void EnemyMgr::CreateView(EnemyWeaponType type, Ref<Transform> place, bool canMove) {
    Ref<EnemyItemView> enemy;
    const char* figure = "Enemy";
    switch (type) {
    case EnemyWeaponType::Shield: enemy = New<EnemyShieldItemView>(); break;
    case EnemyWeaponType::Cannon:
        enemy = New<EnemyCannonItemView>();
        figure = "EnemyCannon";
        break;
    case EnemyWeaponType::DoubleAxe:
        enemy = New<EnemyBossItemView>();
        figure = "EnemyBoss";
        break;
    default: enemy = New<EnemyItemView>();
    }
    enemyItemViewList.Add(enemy);
    // Init comes first because it finds the parts that the calls after it write to. IsCanMove and
    // the weapon belong to the place, not to the figure, so they are set each time.
    enemy->Init(shell.pool.Get("Role", figure, false));
    enemy->SetData(place);
    enemy->IsCanMove = canMove;
    enemy->SetBlood(DEFAULT_ENEMY_BLOOD);
    enemy->SetWeapon(type);
}

// Gives a new list that holds its own references, so a caller's loop stays valid if an enemy
// changes state or the main list is rebuilt meanwhile.
static List<Ref<EnemyItemView>> Without(const List<Ref<EnemyItemView>>& all, std::initializer_list<RoleState> states) {
    List<Ref<EnemyItemView>> left;
    for (auto& enemy : all)
        if (std::ranges::find(states, enemy->State) == states.end()) left.Add(enemy);
    return left;
}
List<Ref<EnemyItemView>> EnemyMgr::GetActiveEnemy() const { return Without(enemyItemViewList, {RoleState::None}); }
// With one enemy each in None, Die, Idle and ATK, GetActiveEnemy gives three, this two and
// Fighting one.
List<Ref<EnemyItemView>> EnemyMgr::Hittable() const { return Without(enemyItemViewList, {RoleState::None, RoleState::Die}); }
List<Ref<EnemyItemView>> EnemyMgr::Fighting() const {
    return Without(enemyItemViewList, {RoleState::None, RoleState::Die, RoleState::Idle});
}
// Gives nothing if there is no starting point or nobody fights. Of two at the same distance the
// earlier in the list wins, as the comparison is strict.
Ref<Transform> EnemyMgr::GetNearEnemy(Ref<Transform> to) const {
    Ref<Transform> nearest;
    if (!to) return nearest;
    auto distance = [&](auto& body) { return Vector3::Distance(body->position(), to->position()); };
    for (auto& enemy : Fighting())
        if (!nearest || distance(enemy->BodyTR) < distance(nearest)) nearest = enemy->BodyTR;
    return nearest;
}

void EnemyMgr::SetTarget() {
    const auto& fighter = PlayerMgr::Instance()->view;
    if (!fighter) return;
    for (auto& enemy : GetActiveEnemy()) enemy->SetTarget(fighter->BodyTR);
}

// ---- blows and deaths ------------------------------------------------------------------------------------------------------------

Ref<EnemyItemView> EnemyMgr::OwnerOf(const Ref<SceneObject>& touched) const {
    // The dying are left out, so a blow on a falling body does not count.
    for (auto& enemy : Hittable())
        if (enemy->IsContains(touched)) return enemy;
    return {};
}
Ref<EnemyItemView> EnemyMgr::GetEnemyItemView(Ref<SceneObject> touched, int damage) {
    // The result may be empty: the touched object need not belong to an enemy.
    const auto enemy = OwnerOf(touched);
    if (enemy) enemy->BeAtk(damage);
    return enemy;
}
void EnemyMgr::OnPlayerTrapATK(Ref<SceneObject> touched, Vector3 point, int damage, float force) {
    if (const auto enemy = OwnerOf(touched)) enemy->BeTrapAtk(point, damage, force);
}

void EnemyMgr::OnEnemyDeath() {
    // With three enemies created, the first two deaths return here and the third starts the slow
    // motion.
    if (++DeathCount < CreateCount) return;
    slow = Slow::Slowing;
    curTime = 0;
}
void EnemyMgr::EndSlowMotion() {
    slow = Slow::Off;
    Time::timeScale(1);
}
void EnemyMgr::SlowMotion() {
    constexpr float scaleAnimTime = 0.2f, SLOWEST = 0.1f;
    if (slow == Slow::Slowing) {
        // Unscaled time is needed, because scaled time would slow down along with the effect it
        // measures.
        curTime += Time::unscaledFrameTime();
        // Halfway, at 0.1 s, the scale is 0.55; it reaches 0.1 at 0.2 s, and the recovery begins
        // at 1.5 s.
        Time::timeScale(Lerp(1.f, SLOWEST, curTime / scaleAnimTime));
        if (curTime >= 1.5f) {
            slow = Slow::Recovering;
            curTime = 0;
        }
    }
    // Not an else: the frame that ends the slowing also begins the recovery.
    if (slow == Slow::Recovering) {
        curTime += Time::unscaledFrameTime();
        Time::timeScale(Lerp(SLOWEST, 1.f, curTime / scaleAnimTime));
        if (curTime < 0.5f) return;
        // Comes before the message, so that GameWin is handled at normal speed and is not sent
        // again in the next frame.
        EndSlowMotion();
        shell.SendMsg(SendType::GameWin);
    }
}

// ---- each frame ------------------------------------------------------------------------------------------------------------------

void EnemyMgr::Update() {
    for (auto& enemy : GetActiveEnemy()) enemy->Update();
    // Stands before the test of the battle state, so that time returns to normal even if the
    // battle is no longer running.
    SlowMotion();
    if (BattleMgr::Instance()->state != BattleState::Game) return;
    List<Vector3> positions;
    for (auto& enemy : Fighting()) positions.Add(enemy->BodyTR->position());
    if (positions.empty()) shell.SendMsg(SendType::HideNearEnemy);
    else shell.SendMsg(SendType::TryShowNearEnemy, positions);
}
void EnemyMgr::FixedUpdate() {
    for (auto& enemy : GetActiveEnemy()) enemy->FixedUpdate();
}

void EnemyMgr::OnRestartGame() {
    EndSlowMotion();
    for (auto& weapon : WeaponRoot->children()) Destroy(weapon->object);
    DeathCount = 0;
    // Also stops the Recycle of those just dying, so none of them finishes its death in the new
    // run.
    for (auto& enemy : GetActiveEnemy()) enemy->ClearData();
    // A second restart within the wait replaces the first, and ClearComplete is sent once.
    shell.StopCoroutineEx(coClear);
    coClear = shell.Coroutine(TellClear());
}
Routine EnemyMgr::TellClear() {
    co_await Seconds(0.1f);
    shell.SendMsg(SendType::ClearComplete);
}

}
