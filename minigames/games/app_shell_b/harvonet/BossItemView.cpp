#include "minigames/games/app_shell_b/harvonet/BossItemView.h"
#include "minigames/games/app_shell_b/harvonet/LevelMgr.h"
#include "minigames/games/app_shell_b/harvonet/PlayerMgr.h"
#include "minigames/games/app_shell_b/harvonet/Windows.h"

DESCRIBE(HarvonetEnter::BossItemView, engine::Component) { METHODS(SetChasePlayer, ShowHP, Hit, Beaten) }

namespace HarvonetEnter {

static void ChangeTimeScale(float target, float duration) {
    Tweens::Value([] { return Time::timeScale(); }, [](float v) { Time::timeScale(v); }, target, duration).SetUnscaled();
}

void BossItemView::SetData() {
    object->SetActive(false);
    agent = object->NeedComponent<NavAgent>();
    agent->enabled(false);
    animator = transform->Find("karrowen")->GetComponent<Animator>();
    HPRootTF = transform->Find("HPPos");
    const auto own = GetComponent<Collider>();
    for (auto& other : GetComponentsInChildren<Collider>(true))
        if (other != own) Physics::IgnoreCollision(own, other);
    shell.RegisterMsg(SendType::BossAttacked, this, &BossItemView::OnBossAttacked);
    shell.RegisterMsg(SendType::EnemyWin, this, &BossItemView::OnEnemyWin);
}

// ---- the chase -----------------------------------------------------------------------------------------------------------------

void BossItemView::ShowBoss() {
    object->SetActive(true);
    CallLater("SetChasePlayer", 2.9f);
    CallLater("ShowHP", 3);
}
void BossItemView::SetChasePlayer() {
    if (isDead || !PlayerMgr::Instance()->ItemView()) return;
    agent->enabled(true);
    agent->speed = MOVE_SPEED;
    SetAnim("Walk");
}
void BossItemView::m_Update() {
    if (isDead || !object->active()) return;
    BattleWindow::Instance()->PlaceHP(LevelMgr::Instance()->mainCamera->WorldToScreenPoint(HPRootTF->position()));
    waitTimer += Time::frameTime();
    if (waitTimer >= WAIT_TIME) ChasePlayer();
}
void BossItemView::ChasePlayer() {
    const auto player = PlayerMgr::Instance()->ItemView();
    if (!player) return;
    agent->SetDestination(player->transform->position());
    if (Vector3::Distance(player->transform->position(), transform->position()) >= 0.5f || CallPending("Hit")) return;
    SetAnim("Attack");
    CallLater("Hit", 0.2f);
}
void BossItemView::Hit() {
    if (isDead || !PlayerMgr::Instance()->ItemView()) return;
    SetAnim("Walk");
    shell.SendMsg(SendType::EnemyAttack);
}

void BossItemView::SetAnim(const std::string& trigger) {
    if (trigger == lastAnimName || lastAnimName == "Victory") return;
    if (!lastAnimName.empty()) animator->ResetTrigger(lastAnimName);
    animator->SetTrigger(lastAnimName = trigger);
}

// ---- the end -------------------------------------------------------------------------------------------------------------------

void BossItemView::OnBossAttacked() {
    if (isDead) return;
    --curHP;
    PlayFxProxy::PlayFx("FX_Blood_violet", transform->position(), 0.5f)->transform->localScale(Vector3::one * 2);
    shell.SendMsg(SendType::BossHPChange, GetBossBlood());
    if (curHP <= 0 && !LevelMgr::Instance()->IsOver()) Fell();
}
void BossItemView::Fell() {
    isDead = true;
    for (auto& collider : GetComponentsInChildren<Collider>()) collider->enabled(false);  // else he would go on using weapons up
    LevelMgr::Instance()->CurLevelInfo()->SetSucceed(true);
    shell.SendMsg(SendType::CameraFocus, transform->position(), 0.8f);
    ChangeTimeScale(0.3f, 0.1f);
    shell.SendMsg(SendType::ChangePlayerState, PlayerState::Idle);
    agent->enabled(false);
    SetAnim("Death");
    shell.SendMsg(SendType::ShowBossHP, false);
    CallLater("Beaten", 1.2f);
}
void BossItemView::Beaten() {
    ChangeTimeScale(1, 0.03f);
    shell.SendMsg(SendType::PlayerWin);
    shell.SendMsg(SendType::AddDefeatEnemy);
}
void BossItemView::OnEnemyWin() {
    CancelCalls();
    agent->enabled(false);
    shell.SendMsg(SendType::ShowBossHP, false);
    SetAnim("Victory");
}

}
