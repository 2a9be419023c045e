#include "minigames/games/app_shell_b/harvonet/PlayerMgr.h"
#include "minigames/games/app_shell_b/harvonet/LevelMgr.h"
#include "minigames/games/app_shell_b/harvonet/WeaponMgr.h"

DESCRIBE(HarvonetEnter::PressProxy, engine::Component) { METHODS(HideGuide) }
DESCRIBE(HarvonetEnter::TriggerProxy, engine::Component) {}
DESCRIBE(HarvonetEnter::PlayerState) { VALUES(None, Idle, Move, UseSkill, Dead, Complete) }
DESCRIBE(HarvonetEnter::PlayerItemView, engine::Component) { METHODS(Die) }
DESCRIBE(HarvonetEnter::PlayerMgr, tessaly::Manager) {}

namespace HarvonetEnter {

static bool Blasting() {
    const auto player = PlayerMgr::Instance()->ItemView();
    return player && player->State == PlayerState::UseSkill;
}

// ---- the finger ----------------------------------------------------------------------------------------------------------------

void PressProxy::Start() {
    Pressing = false;
    shell.RegisterMsg(SendType::TryPointDown, this, &PressProxy::OnTryPointDwon);
}

void PressProxy::Update() {
    constexpr float Tremble = 10;  // pixels that a resting finger may move
    if (!Pressing) return;
    if (const Vector3 way = Vector3(Input::pointerPosition()) - startPos; way.length() > Tremble) moveOffset = way.normalized();
    targetAngle = std::atan2(moveOffset.x, moveOffset.y) * RadToDeg;
    const auto player = PlayerMgr::Instance()->ItemView();
    if (player && WeaponMgr::Instance()->RingCount() > 0) player->SkillTimer();
}

void PressProxy::OnPointerDown(PointerEvent&) {
    held = true;
    startPos = Input::pointerPosition();
    moveOffset = {};
    if (!LevelMgr::Instance()->IsOver() && BattleMgr::Instance()->state == BattleState::Game && !Blasting()) Press();
}
// A press on a button begins the battle too, but its end would never be told here.
void PressProxy::OnTryPointDwon() {
    if (held) Press();
}
void PressProxy::Press() {
    Pressing = true;
    targetAngle = 0;  // not the last stroke's, until this one has a way
    shell.SendMsg(SendType::ChangePlayerState, PlayerState::Move);
    if (LevelMgr::Instance()->LogLevel() == 1) CallLater("HideGuide", 2);
}

void PressProxy::OnPointerUp(PointerEvent&) {
    held = false;
    if (LevelMgr::Instance()->IsOver() || shell.states.curState != GameState::Battle || Blasting()) return;
    Pressing = false;
    const auto player = PlayerMgr::Instance()->ItemView();
    const bool charged = player && player->IsCanUseSkill && WeaponMgr::Instance()->RingCount() > 0;
    shell.SendMsg(SendType::ChangePlayerState, charged ? PlayerState::UseSkill : PlayerState::Idle);
    shell.SendMsg(SendType::ClearSkillTimer);
}

// ---- the fighter ---------------------------------------------------------------------------------------------------------------

void PlayerItemView::SetData() {
    anim = transform->Find("jidongqixia_Q")->GetComponent<Animator>();
    cameraStartPos = transform->Find("CameraStartPos");
    CameraFinalPos = transform->Find("CameraFinalPos");
    fx_energy = transform->Find("FX_Energy storage");
    rb = GetComponent<RigidBody>();
    rb->isKinematic(true);
    const auto trigger = object->NeedComponent<TriggerProxy>();
    trigger->triggerEnter = {this, &PlayerItemView::OnContact};
    trigger->triggerStay = {this, &PlayerItemView::OnStay};
    ClearSkillTimer();
}

void PlayerItemView::PlayerMove() {
    constexpr float Speed = 4.5f;
    const Vector3 ahead = transform->forward();
    turn.Kill();
    turn = Tweens::RotateTo(transform, {0, PressProxy::targetAngle, 0}, 0.1f);
    if (!CheckWall()) transform->position(transform->position() + ahead * (Speed * Time::frameTime()));
    if (!CheckInBoard()) Fall();
}

// A wall is in the way of whoever goes up the road.
bool PlayerItemView::CheckWall() const {
    constexpr float Ahead = 0.01f;  // his turn to the side never quite ends
    const Vector3 at = transform->position();
    return transform->forward().z > Ahead && std::ranges::any_of(Physics::OverlapSphere(at, 1, LayerMask({"L12"})), [&](auto& wall) {
               return wall->object->tag == "Wall" && wall->transform->position().z - at.z <= 1;
           });
}
bool PlayerItemView::CheckInBoard() {
    if (!Physics::Raycast(transform->position() + Vector3::up, Vector3::down, 10, LayerMask({"Water"}))) return false;
    anim->transform->localPosition({anim->transform->localPosition().x, 0, 0});
    return true;
}
void PlayerItemView::Fall() {
    WeaponMgr::Instance()->DropRoot();
    fx_energy->localScale({});
    const auto level = LevelMgr::Instance()->CurLevelInfo();
    level->SetSucceed(false);
    rb->isKinematic(false);
    CallLater("Die", 0.9f);
    level->CallLater("TellOver", 1);
}

void PlayerItemView::PlayAnim(const std::string& trigger) {
    if (trigger == animName) return;
    anim->ResetTrigger(std::exchange(animName, trigger));
    anim->SetTrigger(trigger);
}

// ---- his blast -----------------------------------------------------------------------------------------------------------------

void PlayerItemView::SkillTimer() {
    shootWeaponTimer += Time::frameTime();
    fx_energy->localScale(Vector3::one * (2 * shootWeaponTimer));
    IsCanUseSkill = shootWeaponTimer >= SHOOT_WEAPON_CD;
    shootWeaponTimer = std::min(shootWeaponTimer, SHOOT_WEAPON_CD);
}
void PlayerItemView::ClearSkillTimer() {
    shootWeaponTimer = 0;
    fx_energy->localScale({});
}
void PlayerItemView::AddSkillValue(float v) {
    skillValue = std::min(skillValue + v, SKILL_VALUE_MAX);
    if (skillValue == SKILL_VALUE_MAX) IsCanUseSkill = true;
    fx_energy->localScale(Vector3::one * (skillValue / SKILL_VALUE_MAX));
}

void PlayerItemView::UseSkill() {
    shell.SendMsg(SendType::CameraShack);
    PlayFxProxy::PlayFx("FX_blast", transform->position() + Vector3(0, 0.5f, 0), 1)->transform->Rotate({-90, 0, 0});
    shell.SendMsg(SendType::Blast);
    shell.SendMsg(SendType::WeaponBlast);
    IsCanUseSkill = false;
    skillValue = 0;
    ClearSkillTimer();
}
void PlayerItemView::ShootEnemy(Ref<SceneObject> enemy) {
    shell.SendMsg(SendType::ShootWeapon, enemy);
    shootWeaponTimer = 0;
    CanShootWeapon = false;
}

// ---- what he meets -------------------------------------------------------------------------------------------------------------

void PlayerItemView::OnContact(Ref<Collider> other) {
    if (State != PlayerState::Complete && PressProxy::Pressing && other->object->tag == "Weapon")
        shell.SendMsg(SendType::AddToPlayer, other->object);
}
// He is through the goal when he has passed its middle, not when he touches it.
void PlayerItemView::OnStay(Ref<Collider> other) {
    if (other->object->tag == "Goal" && transform->position().z > other->bounds().center.z && !LevelMgr::Instance()->IsOver()) Complete();
}
void PlayerItemView::Complete() {
    const auto level = LevelMgr::Instance()->CurLevelInfo();
    level->SetSucceed(true);
    shell.SendMsg(SendType::ChangePlayerState, PlayerState::Complete);
    level->CallLater("TellOver", 1);
}
void PlayerItemView::Clear() {
    WeaponMgr::Instance()->DropRoot();
    DestroyNow(object);
}

// ---- his manager ---------------------------------------------------------------------------------------------------------------

void PlayerMgr::Init() {
    shell.RegisterMsg(SendType::CreatePlayer, this, &PlayerMgr::OnCreatePlayer);
    shell.RegisterMsg(SendType::DestroyPlayer, this, &PlayerMgr::OnDestroyPlayer);
    shell.RegisterMsg(SendType::EnemyAttack, this, &PlayerMgr::OnEnemyAttack);
    shell.RegisterMsg(SendType::ChangePlayerState, this, &PlayerMgr::SwitchState);
    shell.RegisterMsg(SendType::ShootEnemy, this, &PlayerMgr::OnShootEnemy);
    shell.RegisterMsg(SendType::ClearSkillTimer, this, &PlayerMgr::OnClearSkillTimer);
    shell.RegisterMsg(SendType::PlayerWin, this, &PlayerMgr::OnPlayerWin);
    shell.RegisterMsg(SendType::Replay, this, &PlayerMgr::OnDestroyPlayer);
}

void PlayerMgr::SwitchState(PlayerState state) {
    using enum PlayerState;
    if (!itemView || itemView->State == state || itemView->State == Complete) return;
    itemView->State = state;
    switch (state) {
    case Idle: return itemView->PlayAnim("Stand");
    case Move: return itemView->PlayAnim("Walk");
    case UseSkill: itemView->PlayAnim("Attack"); return itemView->UseSkill();
    case Complete:
        PressProxy::Pressing = false;
        itemView->ClearSkillTimer();
        return itemView->PlayAnim("Victory");
    case Dead:
        PressProxy::Pressing = false;
        PlayFxProxy::PlayFx("FX_Blood_red", itemView->transform->position(), 0.5f)->transform->localScale(Vector3::one * 2);
        itemView->Clear();
        return shell.SendMsg(SendType::EnemyWin);
    case None: return;
    }
}

void PlayerMgr::m_Update() {
    const auto root = WeaponMgr::Instance()->WeaponRoot;
    if (!itemView || !root) return;
    root->transform->position(itemView->transform->position() + Vector3(0, 0.5f, 0));
    if (itemView->State == PlayerState::Move && PressProxy::Pressing && !LevelMgr::Instance()->IsOver()) itemView->PlayerMove();
}

void PlayerMgr::OnCreatePlayer() {
    const auto start = LevelMgr::Instance()->CurLevelInfo()->PlayerBirthPos;
    itemView = CreateProxy::CreateObject("Player", start->position(), start->rotation())->AddComponent<PlayerItemView>();
    itemView->SetData();
    SwitchState(PlayerState::Idle);
}
void PlayerMgr::OnDestroyPlayer() {
    if (itemView) itemView->Clear();
}
void PlayerMgr::OnEnemyAttack() {
    const auto level = LevelMgr::Instance()->CurLevelInfo();
    if (level->IsOver) return;
    level->SetSucceed(false);
    SwitchState(PlayerState::Dead);
    shell.SendMsg(SendType::LevelOver);
}
void PlayerMgr::OnShootEnemy(Ref<SceneObject> enemy) {
    if (itemView && itemView->CanShootWeapon && WeaponMgr::Instance()->RingCount() > 0) itemView->ShootEnemy(enemy);
}
void PlayerMgr::OnClearSkillTimer() {
    if (itemView) itemView->ClearSkillTimer();
}
void PlayerMgr::OnPlayerWin() {
    if (itemView) itemView->Complete();
}

}
