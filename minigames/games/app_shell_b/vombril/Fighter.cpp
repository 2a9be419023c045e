#include "minigames/games/app_shell_b/vombril/Fighter.h"
#include "minigames/games/app_shell_b/vombril/BattleMgr.h"
#include "minigames/games/app_shell_b/vombril/EnemyMgr.h"
#include "minigames/kits/shell_b/Tools.h"

DESCRIBE(VombrilEnter::PlayerItemView, engine::Object) {}

namespace VombrilEnter {

constexpr float HIDE_HEIGH = -1;  // whoever falls so low is out

// ---- the figure ------------------------------------------------------------------------------------------------------------------

void PlayerItemView::Init(Ref<SceneObject> figure) {
    ItemGO = figure;
    controller = figure->GetComponent<APRController>();
    TakeBar("Root/Blood");
    BodyTR = controller->Parts()[APRController::ROOT]->transform;
    bodyRB = BodyTR->GetComponent<RigidBody>();
    skin = Skin(figure->transform, "Root/body01");
    controller->punchStartCallBack = {this, &PlayerItemView::OnPunchStart};
    controller->punchCompleteCallBack = {this, &PlayerItemView::OnPunchComplete};
    AddListen();
    controller->moveSpeed = 2;
    for (auto& joint : figure->GetComponentsInChildren<ConfigurableJoint>(true))
        joint->projectionMode = JointProjection::PositionAndRotation;
}
void PlayerItemView::TakeBar(const std::string& path) {
    bloodGO = ItemGO->transform->Find(path)->object;
    imgFill = bloodGO->transform->Find("imgFill")->GetComponent<Image>();
}

void PlayerItemView::AddListen() {
    const auto root = ItemGO->transform;
    weaponProxy = root->GetComponent<WeaponProxy>();
    skillProxy = root->GetComponent<SkillProxy>();
    if (!animProxy) animProxy = shell.pool.Get("Role", "PlayerAnim", false)->GetComponent<PlayerAnimProxy>();
    animProxy->animTR = root->Find("Root/Bip001/APR_Root/AnimRoot");
    animProxy->contact = {this, &PlayerItemView::OnSkillHit};
    animProxy->ClearData();
    skillProxy->skillList = animProxy->skillList;
    skillProxy->EffectStrong->SetActive(false);
    for (auto& hand : {controller->GrabRight, controller->GrabLeft}) hand->ColliderStay = {this, &PlayerItemView::OnColliderStayEvent};
    boxsList = {controller->GrabLeft->transform->Find("Bip001 L Hand/boxing"),
                controller->GrabRight->transform->Find("Bip001 R Hand/boxing")};
    root->Find("Root/Bip001/APR_Root/Bip001 Pelvis/APR_Body/WeaponPick")->GetComponent<TriggerWeapon>()->TriggerEnter = {
        this, &PlayerItemView::OnPickUp};
}

void PlayerItemView::SetData(Ref<Transform> spawn) {
    State = RoleState::Idle;
    ItemGO->transform->SetPlace(spawn->position(), spawn->rotation());
    if (boxsList.count()) {
        SetBoxSize(1);
        skin.Paint(shell.assets.Load_Material("char"));
    }
    colliderList = ItemGO->GetComponentsInChildren<Collider>(true);
    ItemGO->SetActive(true);
    bloodGO->SetActive(false);
}

void PlayerItemView::ClearData() {
    if (animProxy) animProxy->ClearData();
    StopRoutines();
    scaleTW.Kill();
    State = RoleState::None;
    weaponType = {};
    colliderProxy = nullptr;
    curBonusType = {};
    isBonusBox = isPunch = false;
    Damage = 10;
    curShowBloodTime = curResetForceTime = atkTime = 0;
    lastForce = nullptr;
    TargetTR = nullptr;
    boxsList.clear();
    colliderList.clear();
    if (!ItemGO) return;
    if (controller) controller->Lock();
    ItemGO->SetActive(false);
    DestroyNow(ItemGO);
}

void PlayerItemView::SetTarget(Ref<Transform> target) {
    TargetTR = target;
    State = RoleState::Move;
}

// ---- each frame ------------------------------------------------------------------------------------------------------------------

void PlayerItemView::Update() {
    if (State == RoleState::None || State == RoleState::Idle) return;
    if (BodyTR->position().y <= HIDE_HEIGH) {
        Death();
        ItemGO->SetActive(false);
    }
    if (bloodGO->activeSelf() && curShowBloodTime > 0 && (curShowBloodTime -= Time::frameTime()) <= 0)
        ScaleBar(0, &PlayerItemView::OnBarHidden);
    if (State == RoleState::Die) return;
    if (lastForce && (curResetForceTime += Time::frameTime()) >= resetForceTime) {
        curResetForceTime = 0;
        lastForce = nullptr;
    }
    TryPunch();
}

void PlayerItemView::FixedUpdate() {
    if (State == RoleState::None || State == RoleState::Die) return;
    if (Physics::CheckSphere(BodyTR->position() + Vector3::up, radius, LayerMask({Atk_Mask}))) {
        State = RoleState::ATK;
        if (controller) controller->Move(0, {}, defaultSpeed);
        return;
    }
    if (State == RoleState::ATK) State = RoleState::Move;
    if (State == RoleState::Move && TargetTR) Move();
}

// ---- blows and shots ---------------------------------------------------------------------------------------------------------------

bool PlayerItemView::Strikes(float interval) {
    if ((atkTime += Time::frameTime()) < interval) return false;
    atkTime = 0;
    return true;
}

void PlayerItemView::TryPunch() {
    if (State != RoleState::ATK && !(Shoots() && State == RoleState::Move)) return;
    if (!Strikes(Shoots() ? 2.5f * totalAtkTime : totalAtkTime)) return;
    if (!Shoots()) return controller->Punch(ToolMgr::RangeTrueOrFalse() ? PunchType::Left : PunchType::Right);
    PutWeaponNotDown();
    CoDown = shell.Coroutine(Shoot());
}
Routine PlayerItemView::Shoot() {
    if (TargetTR) controller->Rotate(Way(BodyTR, TargetTR));
    co_await Seconds(0.35f);
    CreateBullet();
    co_await Seconds(0.5f);
    PutWeaponDown();
}
BulletType PlayerItemView::Bullet() const {
    switch (weaponType) {
    case EnemyWeaponType::Gun: return BulletType::Gun;
    case EnemyWeaponType::CrossBow: return BulletType::Arrow;
    case EnemyWeaponType::Cannon: return BulletType::Cannon;
    default: return BulletType::None;
    }
}
void PlayerItemView::CreateBullet() {
    if (!colliderProxy) return;
    for (auto& muzzle : colliderProxy->GetCurWeaponTR())
        shell.SendMsg(SendType::TryCreatePlayerBullet, Bullet(), Way(BodyTR, muzzle), muzzle, Ref(this));
}

void PlayerItemView::Push(const Ref<RigidBody>& body, float force) const {
    body->AddForce(Way(BodyTR, body->transform) * force, ForceMode::Impulse);
}
void PlayerItemView::OnColliderStayEvent(const Collision& c) {
    if (!isPunch || !c.body || c.body == lastForce) return;
    lastForce = c.body;
    if (IsOn(c.body->object, PLAYER_LAYER)) return;
    const auto enemy = EnemyMgr::Instance()->GetEnemyItemView(c.object, Damage);
    if (!enemy) return;
    const bool boss = enemy->weaponType == EnemyWeaponType::DoubleAxe;
    Push(c.body, defaultForce * (bodyRB->velocity().length() / 0.7f) * (boss ? 0.1f : 1));
    if (!c.contacts.empty()) shell.particles.CreateParticle(ParticleType::Fx_hit, c.contacts[0].point);
}

// ---- lunges ----------------------------------------------------------------------------------------------------------------------

void PlayerItemView::Lunge(Routine lunge) {
    if (State == RoleState::None || State == RoleState::Die) return;
    shell.StopCoroutineEx(CoMove);
    CoMove = shell.Coroutine(std::move(lunge));
}
Routine PlayerItemView::LungeOnce(Vector2 dir) {
    BoxForce(dir);
    co_await Seconds(0.1f);
    shell.SendMsg(SendType::PlayerMoveComplete);
    co_await Seconds(0.15f);
    PutDown();
}
Routine PlayerItemView::LungeOn(Vector2 dir) {
    BoxForce(dir);
    for (float time = 0; time <= 0.15f;) {
        time += Time::frameTime();
        BoxForce(dir);
        co_await NextFrame();
    }
    co_await Seconds(0.25f);
    PutDown();
}
void PlayerItemView::BoxForce(Vector2 dir) {
    skillProxy->ShowBoxEffect();
    State = RoleState::DrawMove;
    controller->PunchNotDown(PunchType::Right, true);
    controller->RightHand->velocity(Vector3(dir.x, 0, dir.y) * 100);
    controller->Rotate({dir.x, 0, dir.y});
}
void PlayerItemView::PutDown() {
    controller->PunchDown(PunchType::Right);
    EndStrike();
}
void PlayerItemView::EndStrike() {
    skillProxy->HideBoxEffect();
    skillProxy->HideSkill();
    if (State != RoleState::Die) State = RoleState::Move;
}

// ---- skills ----------------------------------------------------------------------------------------------------------------------

void PlayerItemView::UseSkill(DrawType type) {
    switch (type) {
    case DrawType::Circle: return Cast("Skill3", &PlayerItemView::OnSkill3);
    case DrawType::Triangle: return Cast("Skill1", &PlayerItemView::OnSkill1);
    case DrawType::TriangleDown: return Cast("Skill2", &PlayerItemView::OnSkill2);
    default: return;
    }
}
void PlayerItemView::Cast(const char* anim, void (PlayerItemView::*atk)()) {
    if (State == RoleState::None || State == RoleState::Die) return;
    State = RoleState::DrawMove;
    HideSkin(true);
    animProxy->SetData(BoxSize, skin.material(), anim, {this, atk}, {this, &PlayerItemView::ClearSkill});
}
// The camera leaves out the layer that it goes to.
void PlayerItemView::HideSkin(bool hidden) {
    const char* layer = hidden ? "Ignore Raycast" : "Default";
    for (auto& part : skillProxy->skinList) part->layer = LayerByName(layer);
    if (colliderProxy) PutOn(layer, *colliderProxy);
}
void PlayerItemView::ClearSkill() {
    HideSkin(false);
    animProxy->ClearData();
    controller->Move(0, {}, defaultSpeed);
    EndStrike();
}

void PlayerItemView::StrikeRound(ParticleType effect) {
    skillProxy->ShowSkill(0);
    shell.particles.CreateParticle(effect, BodyTR->position());
}
void PlayerItemView::OnSkill2() {
    const auto root = animProxy->rootRT;
    const auto effect = shell.particles.CreateParticle(ParticleType::Fx_skill_2, root->position() + root->forward() * 1.7f);
    if (effect) effect->transform->rotation(root->rotation());
    skillProxy->ShowSkill(2);
}
void PlayerItemView::OnSkillHit(Ref<SceneObject> touched) {
    const auto body = touched->GetComponentInParent<RigidBody>();
    if (!body || IsOn(body->object, PLAYER_LAYER)) return;
    body->AddForce(Way(animProxy->transform, body->transform) * defaultForce * 1.25f, ForceMode::Impulse);
    shell.SendMsg(SendType::PlayerATK, touched, RoundToInt(float(Damage) * 1.25f));
}

// ---- weapons and gloves ------------------------------------------------------------------------------------------------------------

void PlayerItemView::OnPickUp(Ref<SceneObject> weapon) {
    const auto model = weapon->GetComponent<ColliderSize>();
    if (!model->isBreak) return;
    if (colliderProxy) return colliderProxy->Break();
    SetWeapon(model->EnemyWeaponType);
    weapon->SetActive(false);
}
void PlayerItemView::SetWeapon(EnemyWeaponType type) {
    SetRightBoxSize(1);
    const auto holder = Instantiate(weaponProxy->weaponGO, weaponProxy->weaponGO->transform->parent());
    holder->SetActive(true);
    colliderProxy = holder->GetComponent<ColliderProxy>();
    colliderProxy->BreackAction = {this, &PlayerItemView::OnBreakAction};
    colliderProxy->ColliderStay = {this, &PlayerItemView::OnColliderStayEvent};
    colliderProxy->SetWeapon(type);
    weaponType = type;
}
void PlayerItemView::OnBreakAction() {
    shell.StopCoroutineEx(std::exchange(CoDown, nullptr));
    colliderProxy = nullptr;
    weaponType = {};
    SetRightBoxSize(isBonusBox ? 2 : 1);
    PutWeaponDown();
}
void PlayerItemView::SetBoxSize(float size) {
    BoxSize = size;
    for (auto& glove : boxsList) glove->localScale(Vector3::one * size);
}
void PlayerItemView::SetRightBoxSize(float size) {
    if (boxsList.count() != 2) return LogError("Box List Count is Error!");
    boxsList[1]->localScale(Vector3::one * size);
}

void PlayerItemView::SetBonusEffect(BonusType type) {
    switch (type) {
    case BonusType::Invulnerability:
        curBonusType = type;
        skillProxy->EffectStrong->SetActive(true);
        skin.Paint(shell.assets.Load_Material("charStrong"));
        return;
    case BonusType::IncreasingGloves:
        isBonusBox = true;
        Damage = 20;
        return SetBoxSize(2);
    case BonusType::RandomWeapon: {
        using enum EnemyWeaponType;
        static const List<EnemyWeaponType> weaponTypesList{BaseBall, Plunger, Gun, CrossBow, Shield, Cannon};
        return SetWeapon(weaponTypesList[Random::Range(0, weaponTypesList.count())]);
    }
    default: return;
    }
}

// ---- damage ----------------------------------------------------------------------------------------------------------------------

void PlayerItemView::SetBlood(int v) {
    m_blood = originBlood = v;
    imgFill->fillAmount(1);
}
void PlayerItemView::BeAtk(int damage) {
    if (State == RoleState::Die || curBonusType == BonusType::Invulnerability) return;
    m_blood -= damage;
    Tweens::FillTo(imgFill, float(m_blood) / float(originBlood), 0.15f);
    if (m_blood < 1) {
        DisActive();
        Death();
    }
    if (!bloodGO->activeSelf()) {
        SetBloodHeigh();
        bloodGO->transform->localScale({});
        bloodGO->SetActive(true);
    }
    ScaleBar(0.01f, &PlayerItemView::OnBarShown);
}
void PlayerItemView::ScaleBar(float size, void (PlayerItemView::*then)()) {
    curShowBloodTime = 0;
    scaleTW.Kill();
    scaleTW = Tweens::ScaleTo(bloodGO->transform, size, 0.2f).OnComplete({this, then});
}
void PlayerItemView::OnBarShown() { curShowBloodTime = 1.5f; }

void PlayerItemView::BeTrapAtk(Vector3 point, int damage, float force) {
    const Vector3 way = point == Vector3() ? BodyTR->up() : (point - BodyTR->position()).normalized();
    if (force > 0 && bodyRB) bodyRB->AddForce(way * defaultForce * force, ForceMode::Impulse);
    BeAtk(damage);
}
void PlayerItemView::DisActive() {
    controller->balanced = controller->autoGetUpWhenPossible = false;
    controller->ActivateRagdoll();
}
void PlayerItemView::StopRoutines() {
    shell.StopCoroutineEx(std::exchange(CoMove, nullptr));
    shell.StopCoroutineEx(std::exchange(CoDown, nullptr));
}
void PlayerItemView::Death() {
    StopRoutines();
    State = RoleState::Die;
    shell.SendMsg(SendType::PlayerDeath);
}

}
