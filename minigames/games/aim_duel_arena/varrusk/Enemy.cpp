#include "minigames/games/aim_duel_arena/varrusk/Enemy.h"
#include "engine/animation/tween.h"
#include "minigames/games/aim_duel_arena/varrusk/Effects.h"
#include "minigames/games/aim_duel_arena/varrusk/GameData.h"

using namespace engine;

DESCRIBE(Varrusk::Enemy, Component) {
    FIELDS(warningTrans, moveSpeed, moveSlowSpeed, moveNormalSpeed, hitMat, hitMat2, deadMat, deadMat2)
    STATE(destroyBlock, hpValue, maxHpValue, lv, enemyType, MoveArea, moveRightFlag, moveFlag, originAngle, Anim, HP, HpValueText, deadFlag,
          defaultMat, RagdollRigidbodys, RagdollColliders)
    METHODS(Init, TriggerRagDoll, ReduceHp, Dead, OnExplosion, InitRagdoll, EnableRagdoll, DisableRagdoll, IsAttack, Attack, DelayAttack,
            DelayBackAnimator, DelayOpen)
}
DESCRIBE(Varrusk::EnemyCollider, Component) {
    STATE(targetRagDoll)
    METHODS(Init, GetRagDoll)
}
DESCRIBE(Varrusk::EnemyPut, Component) { FIELDS(destroyBlock, hpValue, lv, MoveArea, enemyType) }
DESCRIBE(Varrusk::EnemyBullet, Component) {
    FIELDS(speed)
    STATE(flag, moveDir)
    METHODS(Launch)
}

namespace Varrusk {

constexpr float Sight = 8, WarningTime = 1, LimpTime = 0.3f, CorpseTime = 7;

void EnemyPut::Awake() {
    Root()->InitEnemy(enemyType, transform->position(), hpValue, lv, MoveArea, destroyBlock ? destroyBlock->object : nullptr);
}

void Enemy::Init(int kind, int health, Vector2 area, Ref<SceneObject> block, int type) {
    lv = kind;
    hpValue = maxHpValue = health;
    MoveArea = area;
    destroyBlock = block;
    enemyType = type;
    EventMgr::RegisterEvent("TriggerRagDoll", {this, &Enemy::TriggerRagDoll});
    Anim = Model()->GetComponent<Animator>();
    HP = transform->Find("HP");
    HpValueText = transform->Find("HpValue")->GetComponent<TextMesh>();
    HpValueText->text = std::to_string(hpValue);
    for (auto& skin : Model()->GetComponentsInChildren<Renderer>()) clothes_.Add({skin, skin->sharedMaterials});
    defaultMat = clothes_[0].first->sharedMaterial();
    InitRagdoll();
    if (IsAttack()) CallEvery("Attack", GameData::EnemyAtkInterval, GameData::EnemyAtkInterval);
    originAngle = Model()->localEulerAngles();
    if (Runs()) {
        Face(90);
        Run();
    } else {
        Anim->Play("standby");
    }
    ShowHp(lv == 2 || lv == 4);
    warningTrans->SetActive(lv == 2 || lv == 4);
}

void Enemy::ShowHp(bool shown) {
    HP->object->SetActive(shown);
    HpValueText->object->SetActive(shown);
}

// ---- running and shooting ------------------------------------------------------------------------------------------------------

void Enemy::Run() {
    moveFlag = true;
    Anim->Play("run");
}

void Enemy::Update() {
    if (!moveFlag || deadFlag) return;
    Vector3 place = transform->position();
    place.x += (moveRightFlag ? moveSpeed : -moveSpeed) * Time::frameTime();
    transform->position(place);
    if (moveRightFlag ? place.x < MoveArea.y : place.x > MoveArea.x) return;
    moveRightFlag = !moveRightFlag;
    Face(moveRightFlag ? 90 : -90);
}

void Enemy::Attack() {
    auto gun = Root()->Gun;
    if (!Root()->startFlag || !gun || Vector3::Distance(gun->transform->position(), transform->position()) > Sight) return;
    PlaySound(SoundType::Warning, transform);
    Tweens::PunchScale(warningTrans->transform, Vector3::one * 0.5f, WarningTime, 4, 0);  // so that it is seen, too
    CallLater("DelayAttack", WarningTime);
}

void Enemy::DelayAttack() {
    PlaySound(SoundType::EnemyAttack, transform);
    Anim->Play("attack", -1, 0);
    moveFlag = false;
    CallLater("DelayBackAnimator", Anim->ClipLength("attack"));
    if (!Root()->Gun) return;
    Vector3 from = transform->position() + Vector3(0, 0.5f, 0);
    Root()->EnemyLaunchBullet(from, (Root()->Gun->transform->position() - from).normalized());
}

void Enemy::DelayBackAnimator() {
    if (lv == 4) Run();
    else Anim->Play("standby");
}

// ---- hits ----------------------------------------------------------------------------------------------------------------------

Value Enemy::TriggerRagDoll(List<Value> values) {
    auto part = Given<Ref<SceneObject>>(values, 1);
    if (deadFlag || Given<int>(values, 0) != transform->instanceId() || !part) return {};
    auto limb = part->GetComponent<RigidBody>();
    if (!limb) return {};
    Wear(hitMat, hitMat2);
    ReduceHp(part->tag);
    EnableRagdoll();
    limb->AddForce(Given<Vector3>(values, 2).normalized() * -100 * Force(), ForceMode::Impulse);
    if (hpValue > 0) CallLater("DelayOpen", LimpTime);
    return {};
}

void Enemy::ReduceHp(const std::string& hitTag) {
    ShowHp(true);
    Vector3 place = transform->position();
    bool head = hitTag == Head, rage = GameData::IsRage();
    if (head) Root()->TextTip(place, "", false, true);
    int damage = GameData::GetGunAtk(Root()->GunId, int(head ? AttackPlace::Head : AttackPlace::Body), rage, ++Root()->hitCount);
    Root()->TextTip(place, Format("-{}", damage), rage, false);
    hpValue -= damage;
    if (hpValue < 1) {
        Dead();
        EventMgr::ExecuteEvent("AimOver");
        return;
    }
    float share = float(hpValue) / float(maxHpValue);
    Tweens::ScaleX(HP->child(0), share, 0.2f);
    Vector3 size = HP->child(1)->localScale();
    HP->child(1)->localScale({share, size.y, size.z});
    HpValueText->text = std::to_string(hpValue);
}

void Enemy::DelayOpen() {
    for (auto& [skin, own] : clothes_)
        if (skin) skin->sharedMaterials = own;
    Anim->speed = 1;
    moveSpeed = moveSpeed < 0 ? -moveNormalSpeed : moveNormalSpeed;
    DisableRagdoll();
}

void Enemy::Wear(Ref<Material> first, Ref<Material> others) {
    for (auto& [skin, own] : clothes_)
        if (skin) std::ranges::fill(skin->sharedMaterials, skin == clothes_[0].first || !others ? first : others);
}

// ---- limp ----------------------------------------------------------------------------------------------------------------------

void Enemy::InitRagdoll() {
    for (auto& limb : GetComponentsInChildren<RigidBody>()) {
        auto skin = limb->GetComponent<Collider>();
        if (limb->object == object || !skin) continue;
        limb->isKinematic(true);
        limb->object->NeedComponent<EnemyCollider>()->Init(object);
        skin->isTrigger(true);
        RagdollRigidbodys.Add(limb);
        RagdollColliders.Add(skin);
    }
}

void Enemy::SetLimp(bool limp) {
    for (auto& limb : RagdollRigidbodys) limb->isKinematic(!limp);
    for (auto& skin : RagdollColliders) skin->isTrigger(!limp);
    if (auto own = GetComponent<Collider>()) own->enabled(!limp);
    StartRoutine(SwitchAnimator(!limp));
}
Routine Enemy::SwitchAnimator(bool on) {
    co_await EndOfFrame();
    Anim->enabled(on);
}

// ---- death ---------------------------------------------------------------------------------------------------------------------

// A clock from above.
void Enemy::OnCollisionEnter(const Collision& other) {
    if (other.object->tag == FallingClock && !other.contacts.empty() && other.contacts[0].normal.y < -0.5f) OnExplosion();
}

void Enemy::OnExplosion() {
    EnableRagdoll();
    Dead();
}

void Enemy::Dead() {
    if (std::exchange(deadFlag, true)) return;
    Root()->RemoveEnemy(Ref(this));
    PlaySound(enemyType == 1   ? SoundType::ManDie
              : enemyType == 2 ? SoundType::EnemyDieHit
              : enemyType == 3 ? SoundType::WomenDie
                               : SoundType::BossDie,
              transform);
    Wear(deadMat, deadMat2);
    for (int i = 0; i < RagdollRigidbodys.count(); ++i) {
        RagdollRigidbodys[i]->object->tag = DeadLimb;
        auto skin = RagdollColliders[i];
        if (auto capsule = As<CapsuleCollider>(skin)) capsule->height(capsule->height() / 2);
        else if (auto box = As<BoxCollider>(skin)) box->size(box->size() * 0.35f);
        else RagdollRigidbodys[i]->AddForce({0, 0, -50 * Force()}, ForceMode::Impulse);
    }
    CancelCalls();
    hpValue = 0;
    ShowHp(false);
    warningTrans->SetActive(false);
    Destroy(GetComponent<Collider>());
    Destroy(GetComponent<RigidBody>());
    if (destroyBlock) Destroy(destroyBlock);
    if (auto hips = Model()->child(0)->GetComponent<RigidBody>()) hips->constraints(Freeze::None);
    Destroy(object, CorpseTime);
}

// ---- bullets -------------------------------------------------------------------------------------------------------------------

void EnemyBullet::Launch(Vector3 dir) {
    moveDir = dir;
    transform->rotation(Quaternion::FromToRotation(Vector3::right, -dir));
    flag = true;
}

void EnemyBullet::Update() {
    if (flag && Time::timeScale() > 0) transform->position(transform->position() + moveDir * speed);
}

void EnemyBullet::OnTriggerEnter(Ref<Collider> other) {
    auto& tag = other->object->tag;
    if (!flag || Shootable(tag) || tag == DeadLimb) return;
    if (tag == Fragile) ObjectPool::Instance().RecycleObj(other->object);
    if (tag == GunCore) EventMgr::ExecuteEvent("TriggerGun", {-1, moveDir});
    flag = false;
    moveDir = {};
    ObjectPool::Instance().RecycleObj(object);
}

}
