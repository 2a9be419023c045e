#include "minigames/games/app_shell_b/harvonet/WeaponMgr.h"
#include "minigames/games/app_shell_b/harvonet/LevelMgr.h"
#include "minigames/games/app_shell_b/harvonet/PlayerMgr.h"
#include "minigames/kits/shell_b/Tools.h"

DESCRIBE(HarvonetEnter::WeaponItemView, engine::Component) { METHODS(Blasted) }
DESCRIBE(HarvonetEnter::WeaponMgr, tessaly::Manager) {}

namespace HarvonetEnter {

static bool OverRoad(Vector3 at) { return bool(Physics::Raycast(at, Vector3::down, 100, LayerMask({"Water"}))); }

// ---- a weapon ------------------------------------------------------------------------------------------------------------------

void WeaponItemView::SetData() {
    constexpr float Heigh = 0.2f;  // at which it stands on the road
    weaponType = transform->child(0)->name();
    weaponCollider = transform->Find("sword-1")->GetComponent<Collider>();
    weaponCollider->isTrigger(true);
    weaponCollider->object->tag = "Weapon";
    weaponCollider->transform->localPosition({0, 0.4f, 0});
    weaponCollider->object->NeedComponent<TriggerProxy>()->triggerEnter = {this, &WeaponItemView::OnContact};
    const Vector3 at = transform->localPosition();
    transform->localPosition({at.x, Heigh, at.z});
    transform->localRotation(Quaternion::identity);
    State = WeaponState::WaitPick;
}

void WeaponItemView::m_Update() {
    if (State == WeaponState::Return) ReturnToPlayer();
    else if (State == WeaponState::FollowPlayer) SetRotate();
}

void WeaponItemView::ReturnToPlayer() {
    const auto player = PlayerMgr::Instance()->ItemView();
    const auto root = WeaponMgr::Instance()->WeaponRoot;
    if (!player || !root) return;
    const Vector3 goal = player->transform->position();
    transform->position(Vector3::MoveTowards(transform->position(), goal, RETURN_SPEED * Time::frameTime()));
    if (const Vector3 way = root->transform->position() - transform->position(); way.lengthSquared() > 0) {
        const Vector3 ahead = Quaternion::LookRotation(way).eulerAngles();
        transform->rotation(Quaternion::Lerp(transform->rotation(), Quaternion::Euler(ahead - Vector3(90, 0, 0)), 0.2f));
    }
    if (Vector3::Distance(transform->position(), goal) >= 0.5f) return;
    State = WeaponState::FollowPlayer;
    WeaponMgr::Instance()->Join(Ref(this));
}

void WeaponItemView::SetPos(Vector3 target) {
    setPosTweener.Kill();
    setPosTweener = Tweens::LocalMoveTo(transform, target, 0.05f);
}
void WeaponItemView::SetRotate() {
    const auto root = WeaponMgr::Instance()->WeaponRoot;
    if (!root) return;
    transform->LookAt(root->transform->position());
    transform->Rotate({-90, 180, 0});
}

void WeaponItemView::OnContact(Ref<Collider> other) {
    using enum WeaponState;
    const bool enemy = other->object->tag == "Enemy";
    if ((State != FollowPlayer && State != Shoot && State != Blast) || (!enemy && other->object->tag != "Boss")) return;
    if (enemy) shell.SendMsg(SendType::EnemyGetBeat, weaponType, other->object);
    else shell.SendMsg(SendType::BossAttacked);
    CreateFX();
    if (State != Blast) UsedUp();
}
void WeaponItemView::CreateFX() {
    const Vector3 up = transform->up();
    PlayFxProxy::PlayFx("FX_" + weaponType, transform->position() + up, 0.5f)
        ->transform->rotation(Quaternion::FromToRotation(Vector3::up, up) * Quaternion::Euler(0, 90, 0));
}
void WeaponItemView::Clear() {
    State = WeaponState::None;
    Destroy(object);
}

// ---- thrown --------------------------------------------------------------------------------------------------------------------

void WeaponItemView::Blast() {
    setPosTweener.Kill();
    transform->SetParent(LevelMgr::Instance()->EnvTF);
    State = WeaponState::Blast;
    Tweens::MoveTo(transform, transform->position() - transform->up() * BLAST_DIS, BLAST_TIME)
        .SetEase(Ease::OutCubic)
        .OnComplete({this, &WeaponItemView::UsedUp});
    CallLater("Blasted", 0.4f);
}
void WeaponItemView::Blasted() {
    shell.SendMsg(SendType::ChangePlayerState, PlayerState::Idle);
    if (!LevelMgr::Instance()->IsOver()) shell.SendMsg(SendType::TryPointDown);
}

void WeaponItemView::SetFly() {
    constexpr float Far = 3, Ground = 0.2f;
    State = WeaponState::Fly;
    const float z = Random::Range(-Far, Far), x = Random::Range(-Far, Far);
    const Vector3 from = transform->position(), to(from.x + x, Ground, from.z + z);
    Tweens::RotateTo(transform, Vector3(), 1);
    Tweens::PathTo(transform, {(from + to) / 2 + Vector3::up, to}, 1, {.kind = PathKind::CatmullRom})
        .OnComplete({this, &WeaponItemView::Landed});
}
void WeaponItemView::Landed() {
    if (!OverRoad(transform->position())) {
        Tweens::ScaleTo(transform, 0, 1).OnComplete({this, &WeaponItemView::Drop});
        return;
    }
    State = WeaponState::WaitPick;
    weaponCollider->enabled(true);
}

// ---- shot at one enemy ---------------------------------------------------------------------------------------------------------

void WeaponItemView::ShootToEnemy(Ref<SceneObject> enemy) {
    curTarget = enemy;
    State = WeaponState::Shoot;
    setPosTweener.Kill();
    transform->SetParent(LevelMgr::Instance()->EnvTF);
    const Vector3 target = enemy->transform->position();
    const Vector3 turn = GetTurnPoint(WeaponMgr::Instance()->WeaponRoot->transform->position(), target);
    pathList = ToolMgr::Bezier(transform->position(), turn, target + Vector3(0, 0.5f, 0), 8);
    aim = 0;
    Tweens::PathTo(transform, pathList, 0.5f)
        .SetEase(Ease::InCubic)
        .OnUpdate({this, &WeaponItemView::Aim})
        .OnComplete({this, &WeaponItemView::Strike});
}
// It swings out behind the fighter first.
Vector3 WeaponItemView::GetTurnPoint(Vector3 start, Vector3 target) const {
    const Vector3 away = Vector3(start.x - target.x, 0, start.z - target.z).normalized() * Random::Range(4.f, 6.f);
    return start + Quaternion::AngleAxis(Random::Range(-90.f, 90.f), Vector3::up) * away;
}
void WeaponItemView::Aim() {
    transform->LookAt(pathList[aim]);
    transform->Rotate({90, 0, 0});
    if (Vector3::Distance(transform->position(), pathList[aim]) < 0.7f && aim + 1 < pathList.count()) ++aim;
}
void WeaponItemView::Strike() {
    if (!curTarget) return UsedUp();
    Tweens::MoveTo(transform, curTarget->transform->position(), 0.05f).OnComplete({this, &WeaponItemView::UsedUp});
}

// ---- all of them ---------------------------------------------------------------------------------------------------------------

void WeaponMgr::Init() {
    shell.RegisterMsg(SendType::Replay, this, &WeaponMgr::OnReplay);
    shell.RegisterMsg(SendType::AddToPlayer, this, &WeaponMgr::OnAddToPlayer);
    shell.RegisterMsg(SendType::WeaponBlast, this, &WeaponMgr::OnWeaponBlast);
    shell.RegisterMsg(SendType::ShootWeapon, this, &WeaponMgr::OnShootWeapon);
    shell.RegisterMsg(SendType::LeavePlayer, this, &WeaponMgr::OnLeavePlayer);
    shell.RegisterMsg(SendType::ClearOneWeapon, this, &WeaponMgr::OnClearOneWeapon);
    shell.RegisterMsg(SendType::AddToWeaponList, this, &WeaponMgr::OnAddToWeaponList);
    shell.RegisterMsg(SendType::WeaponRemoveFromPlayer, this, &WeaponMgr::OnWeaponRemoveFromPlayer);
}
void WeaponMgr::Clear() {
    OnReplay();
    WeaponRoot = nullptr;
}
void WeaponMgr::OnReplay() {
    for (auto& weapon : itemViewList)
        if (weapon) weapon->Clear();
    itemViewList.clear();
    followPlayerItemList.clear();
}

void WeaponMgr::Refresh() {
    DropRoot();
    OnReplay();
    for (auto& part : LevelMgr::Instance()->CurLevelInfo()->parts)
        for (auto& weapon : part.armsRoot ? part.armsRoot->children() : List<Ref<Transform>>())
            if (weapon->object->activeSelf()) Add(weapon->object);
    WeaponRoot = CreateObject("WeaponRoot", LevelMgr::Instance()->EnvTF);
}
void WeaponMgr::Add(Ref<SceneObject> weapon) {
    itemViewList.Add(weapon->AddComponent<WeaponItemView>());
    itemViewList.Last()->SetData();
}
void WeaponMgr::Remove(Ref<WeaponItemView> weapon) {
    itemViewList.Remove(weapon);
    followPlayerItemList.Remove(weapon);
    weapon->Clear();
}
void WeaponMgr::DropRoot() {
    DestroyNow(std::exchange(WeaponRoot, nullptr));
    followPlayerItemList.clear();
    std::erase(itemViewList, nullptr);
}

void WeaponMgr::m_Update() {
    if (WeaponRoot) WeaponRoot->transform->Rotate({0, ROTATE_SPEED * Time::frameTime(), 0});
    for (int i = 0; i < itemViewList.count(); ++i) itemViewList[i]->m_Update();
}

// ---- the ring ------------------------------------------------------------------------------------------------------------------

void WeaponMgr::ResetWeaponPos() {
    constexpr float Largest = 2.8f;
    const float n = float(RingCount()), radius = std::min(1 + PER_RADIUS_VALUE * n, Largest), step = std::min(360 / n, MIN_ANGLE);
    for (int i = 0; i < RingCount(); ++i)
        followPlayerItemList[i]->SetPos(Quaternion::AngleAxis(step * float(i + 1), Vector3::up) * Vector3(0, 0, radius));
}
void WeaponMgr::RingChanged() {
    constexpr float MAX_WEAPON_COUNT = 180;
    ResetWeaponPos();
    shell.SendMsg(SendType::WeaponCountChange, RingCount());
    shell.SendMsg(SendType::CameraMove, float(RingCount()) / MAX_WEAPON_COUNT);
}

void WeaponMgr::OnAddToPlayer(Ref<SceneObject> touched) {
    const auto weapon = touched->transform->parent()->GetComponent<WeaponItemView>();
    if (weapon && weapon->State == WeaponState::WaitPick) weapon->State = WeaponState::Return;
}
void WeaponMgr::Join(Ref<WeaponItemView> weapon) {
    weapon->transform->SetParent(WeaponRoot->transform);
    followPlayerItemList.Add(weapon);
    shell.launch->GetComponent<SoundMgr>()->PlaySound("Pick");
    RingChanged();
}
void WeaponMgr::OnWeaponRemoveFromPlayer(Ref<SceneObject> weapon) {
    const auto view = weapon->GetComponent<WeaponItemView>();
    if (!itemViewList.Contains(view)) return;
    Remove(view);
    RingChanged();
    if (RingCount() == 0) shell.SendMsg(SendType::ClearSkillTimer);
}
void WeaponMgr::OnClearOneWeapon(Ref<SceneObject> weapon) {
    if (const auto view = weapon->GetComponent<WeaponItemView>(); itemViewList.Contains(view)) Remove(view);
}

void WeaponMgr::OnWeaponBlast() {
    for (auto& weapon : std::exchange(followPlayerItemList, {})) weapon->Blast();
}
void WeaponMgr::OnShootWeapon(Ref<SceneObject> enemy) { followPlayerItemList.Take(Random::Range(0, RingCount()))->ShootToEnemy(enemy); }
void WeaponMgr::OnAddToWeaponList(Ref<SceneObject> weapon) {
    Add(weapon);
    itemViewList.Last()->SetFly();
}

}
