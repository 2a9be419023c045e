#include "minigames/games/app_shell_b/harvonet/EnemyMgr.h"
#include "minigames/games/app_shell_b/harvonet/BossItemView.h"
#include "minigames/games/app_shell_b/harvonet/LevelMgr.h"
#include "minigames/games/app_shell_b/harvonet/PlayerMgr.h"
#include "minigames/kits/shell_b/Tools.h"

DESCRIBE(HarvonetEnter::HoldWeaponProxy, engine::Component) { FIELDS(IsHodeWeapon) }
DESCRIBE(HarvonetEnter::EnemyItemView, engine::Component) { METHODS(Hit) }
DESCRIBE(HarvonetEnter::EnemyMgr, tessaly::Manager) {}

namespace HarvonetEnter {

// From the fighter to there; endless without him.
static Vector3 FromPlayer(const Ref<Transform>& to) {
    const auto player = PlayerMgr::Instance()->ItemView();
    return player ? to->position() - player->transform->position() : Vector3::one * Infinity;
}

// ---- an enemy ------------------------------------------------------------------------------------------------------------------

void EnemyItemView::SetData() {
    object->tag = "Enemy";
    object->layer = LayerByName("Default");
    anim = transform->Find("man")->GetComponent<Animator>();
    agent = GetComponent<NavAgent>();
    transform->localEulerAngles({0, 135, 0});
    if (const auto holds = GetComponent<HoldWeaponProxy>(); !holds || holds->IsHodeWeapon) {
        enemyUseWeapon = ToolMgr::FindChildByRecursion(transform, "EnemyWeaponRoot")->child(0)->object;
        enemyUseWeapon->SetActive(true);
        enemyUseWeapon->transform->Find("sword-1")->GetComponent<Collider>()->enabled(false);
    }
    SetDoll(false);
    SwitchState(EnemyState::Idle);
    shell.RegisterMsg(SendType::Blast, this, &EnemyItemView::OnBlast);
    shell.RegisterMsg(SendType::EnemyWin, this, &EnemyItemView::OnEnemyWin);
}

void EnemyItemView::SetDoll(bool active) {
    constexpr float Force = 15000;
    const Vector3 away = FromPlayer(transform);
    ToolMgr::SetDoll(object, anim, active, "mixamorig_Hips", Vector3(away.x, 2, away.z).normalized() * Force);
}

void EnemyItemView::SetAnim(const char* shown) {
    for (const char* name : {"SearchPlayer", "Attack", "HitFly"}) anim->SetBool(name, name == std::string_view(shown));
}
void EnemyItemView::SwitchState(EnemyState state) {
    using enum EnemyState;
    if (std::exchange(State, state) == state) return;
    agent->enabled(state == ChasePlayer);
    switch (state) {
    case ChasePlayer: agent->speed = MOVE_SPEED; return SetAnim("SearchPlayer");
    case HitFly: SetAnim("HitFly"); return SetHitFly();
    case Attack: SetAnim("Attack"); return CallLater("Hit", 0.2f);
    case Dead: return SetDead();
    default: SetAnim("");
    }
}

void EnemyItemView::m_Update() {
    if (!object->active()) return;
    const auto player = PlayerMgr::Instance()->ItemView();
    const float distance = FromPlayer(transform).length();
    if (State == EnemyState::Idle && distance < CHECK_RADIUS) SwitchState(EnemyState::ChasePlayer);
    else if (State == EnemyState::ChasePlayer && player) {
        agent->SetDestination(player->transform->position());
        if (distance < 0.5f) SwitchState(EnemyState::Attack);
    }
}
void EnemyItemView::Hit() {
    if (State != EnemyState::Attack || !PlayerMgr::Instance()->ItemView()) return;  // a blast may have come in between
    if (FromPlayer(transform).length() > 0.8f) return SwitchState(EnemyState::ChasePlayer);
    SwitchState(EnemyState::Idle);
    shell.SendMsg(SendType::EnemyAttack);
}

void EnemyItemView::OnBlast() {
    if (object->active() && FromPlayer(transform).length() <= 3 && State != EnemyState::Dead) SwitchState(EnemyState::HitFly);
}
// Not through a wall nor off the road: no weapon would reach him there, and the way on would stay closed.
void EnemyItemView::SetHitFly() {
    const Vector3 from = transform->position(), away = FromPlayer(transform).normalized();
    const auto wall = Physics::Raycast(from + Vector3::up, away, 2, LayerMask({"L12"}));
    Vector3 to = from + away * (wall ? wall.distance - Navigation::radius : 2);
    Navigation::SamplePosition(to, 2, to);
    Tweens::MoveTo(transform, to, 1.5f).OnComplete({this, &EnemyItemView::HitFlown});
}
void EnemyItemView::HitFlown() { SwitchState(EnemyState::ChasePlayer); }

void EnemyItemView::GetBeat(const std::string& weaponType) {
    object->tag = "EnemyDown";
    if (weaponType == "Sword") anim->object->SetActive(false);
    else if (weaponType == "Hammer" || weaponType == "IronRuler") SetDoll(true);
    else return;
    SwitchState(EnemyState::Dead);
}
void EnemyItemView::SetDead() {
    if (enemyUseWeapon) {
        enemyUseWeapon->transform->SetParent(LevelMgr::Instance()->EnvTF);
        shell.SendMsg(SendType::AddToWeaponList, enemyUseWeapon);
    }
    PlayFxProxy::PlayFx("FX_Blood_red", transform->position(), 0.5f)->transform->localScale(Vector3::one * 2);
    EnemyMgr::Instance()->ItemViewList.Remove(Ref(this));
    Clear();
    shell.SendMsg(SendType::AddDefeatEnemy);
}
void EnemyItemView::Clear() {
    shell.UnregisterAll(this);
    Destroy(object);
}

void EnemyItemView::OnEnemyWin() {
    agent->enabled(false);
    SetAnim("");
}

// ---- all of them ---------------------------------------------------------------------------------------------------------------

void EnemyMgr::Init() {
    shell.RegisterMsg(SendType::EnemyGetBeat, this, &EnemyMgr::OnGeatBeat);
    shell.RegisterMsg(SendType::ShowBoss, this, &EnemyMgr::OnShowBoss);
    shell.RegisterMsg(SendType::Replay, this, &EnemyMgr::Clear);
}
void EnemyMgr::Clear() {
    for (auto& enemy : ItemViewList)
        if (enemy) enemy->Clear();
    ItemViewList.clear();
    bossItem = nullptr;  // it goes with the level
}

void EnemyMgr::Refresh() {
    Clear();
    for (auto& part : LevelMgr::Instance()->CurLevelInfo()->parts) {
        for (auto& enemy : part.enemyRoot ? part.enemyRoot->children() : List<Ref<Transform>>()) {
            if (!enemy->object->activeSelf()) continue;
            ItemViewList.Add(enemy->object->AddComponent<EnemyItemView>());
            ItemViewList.Last()->SetData();
        }
        for (auto& boss : part.bossRoot ? part.bossRoot->children() : List<Ref<Transform>>()) {
            bossItem = boss->object->AddComponent<BossItemView>();
            bossItem->SetData();
        }
    }
}

void EnemyMgr::m_Update() {
    if (shell.states.curState != GameState::Battle) return;
    for (int i = 0; i < ItemViewList.count(); ++i) ItemViewList[i]->m_Update();
    if (bossItem) bossItem->m_Update();
}

void EnemyMgr::OnGeatBeat(const std::string& weaponType, Ref<SceneObject> enemy) {
    const auto view = enemy->GetComponent<EnemyItemView>();
    if (PlayerMgr::Instance()->ItemView() && view && view->State != EnemyState::Dead) view->GetBeat(weaponType);
}
void EnemyMgr::OnShowBoss() {
    if (bossItem) bossItem->ShowBoss();
}

}
