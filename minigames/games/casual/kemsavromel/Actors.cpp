#include "minigames/games/casual/kemsavromel/Actors.h"
#include "engine/animation/tween.h"
#include "engine/draw/renderer.h"
#include "engine/math/random.h"
#include "minigames/games/casual/kemsavromel/Player.h"
#include "minigames/games/casual/kemsavromel/Screens.h"

using namespace engine;

DESCRIBE(KemSavromel::Script::Data::ActorType) { VALUES(PlayerActor, EnemyActor) }
DESCRIBE(KemSavromel::Script::Data::EnemyType) { VALUES(HongSeEnemy, JinJiaEnemy, RenZheEnemy, BuQiangEnemy, BossEnemy) }
DESCRIBE(KemSavromel::Script::Data::AttackState) { VALUES(Idle, MoveAttack, Attack) }
DESCRIBE(KemSavromel::Script::Data::AttackType) { VALUES(Darts, Missile, Gun) }
DESCRIBE(KemSavromel::Script::Data::AvatarStruct) { FIELDS(MaxLevel, AttackType, ActorAvatar, Bullet) }
DESCRIBE(KemSavromel::Script::Data::AvatarData, DataAsset) {
    FIELDS(Avatars)
    METHODS(GetAvatar)
}
DESCRIBE(KemSavromel::Script::Data::AnimationStruct) { FIELDS(AttackType, AnimationClips) }
DESCRIBE(KemSavromel::Script::Data::AnimationData, DataAsset) {
    FIELDS(Animations, DeadClip, IdleClip, IdleFire, HelpClip)
    METHODS(GetAnimationClip)
}
DESCRIBE(KemSavromel::Script::GameCore::Component::ComponentBase, Component) { STATE(Owner) }
DESCRIBE(KemSavromel::Script::GameCore::Component::AnimationComponent, KemSavromel::ComponentBase) { METHODS(PlayAnimation) }
DESCRIBE(KemSavromel::Script::GameCore::Component::AvatarComponent, KemSavromel::ComponentBase) {
    STATE(Avatar)
    METHODS(ChangeAvatar)
}
DESCRIBE(KemSavromel::Script::GameCore::Component::MovementComponent, KemSavromel::ComponentBase) { FIELDS(target, MoveSpeed) }
DESCRIBE(KemSavromel::Script::GameCore::Actor::ActorBase, Component) {
    FIELDS(ActorType, EnemyType, _AttackState, bloodNum, bLive, bUseMovement, CanFire, bUseCustomeIdle, bIdleFire, render, logic)
    STATE(animationComponent, movementComponent, avatarComponent, AvatarActor, Blood, DestroyEvent)
    METHODS(ChangeAvatar, ChangeState, Dead, Split)
}
DESCRIBE(KemSavromel::Script::GameCore::Actor::AvatarActor, Component) {
    FIELDS(Weapon, AvatarStruct)
    STATE(Owner)
    METHODS(ChangeColor, FireBullet)
}
DESCRIBE(KemSavromel::Script::GameCore::Bullet::BulletBase, Component) {
    FIELDS(speed, bCanDamage, Chuantou, SpawnAudio, DestroyAudio, BaoZha)
    STATE(Owner, ActorType)
}

namespace KemSavromel {

bool IsMember(const Ref<ActorBase>& a) { return a && a->ActorType == ActorType::PlayerActor; }
bool IsEnemy(const Ref<ActorBase>& a) { return a && a->ActorType == ActorType::EnemyActor; }

// ---- tables --------------------------------------------------------------------------------------------------------------------

const AvatarStruct& AvatarData::GetAvatar(int level) const {
    for (auto& tier : Avatars)
        if (tier.MaxLevel >= level) return tier;
    return Avatars[0];
}

Ref<AnimationClip> AnimationData::GetAnimationClip(AttackType type, AttackState state) const {
    auto set = std::ranges::find(Animations, type, &AnimationStruct::AttackType);
    return set == Animations.end() || int(state) >= set->AnimationClips.count() ? nullptr : set->AnimationClips[int(state)];
}

// ---- parts of an actor ---------------------------------------------------------------------------------------------------------

void ComponentBase::Awake() { Owner = GetComponentInParent<ActorBase>(); }

void AnimationComponent::PlayAnimation(Ref<AnimationClip> clip) {
    if (!clip || !Owner->AvatarActor) return;
    auto animator = Owner->AvatarActor->GetComponent<Animator>();
    if (IsMember(Owner) && Crowd()) animator->SetFloat("Speed", Crowd()->AttackSpeed);
    animator->ReplaceClip("Active", clip);
    animator->Play("Active", 0, 0);
}

void AvatarComponent::Awake() {
    ComponentBase::Awake();
    if (Owner->render->childCount() > 0) Link(Owner->render->child(0)->object);
}
void AvatarComponent::ChangeAvatar(Ref<Template> avatar) {
    for (auto& old : List<Ref<Transform>>(Owner->render->children())) DestroyNow(old->object);
    Link(Instantiate(avatar, Owner->render));
}
void AvatarComponent::Link(Ref<SceneObject> avatar) {
    Avatar = avatar;
    Owner->AvatarActor = avatar->GetComponent<AvatarActor>();
    if (Owner->AvatarActor) Owner->AvatarActor->Owner = Owner;
}

void MovementComponent::Update() {
    if (!Run()) return;
    auto crowd = Crowd();
    auto body = Owner->body;
    const bool member = IsMember(Owner);
    if (crowd && Owner->AvatarActor) {
        auto way = crowd->transform;
        if (member) Owner->transform->rotation(way->rotation());
        else if (Owner->bUseMovement) Owner->transform->rotation(Quaternion::Euler(0, way->eulerAngles().y + 180, 0));
    }
    const Vector3 v = body->velocity();
    if (!crowd || !Owner->bLive || Owner->_AttackState != AttackState::MoveAttack) return body->velocity({0, v.y, 0});
    const float push = MoveSpeed * Time::frameTime();
    if (target) return body->AddForce((target->position() - Owner->transform->position()).normalized() * push - v);
    if (member) target = crowd->transform;
    else body->AddForce(crowd->transform->forward() * (push * -0.5f) - v);
}

// ---- actors --------------------------------------------------------------------------------------------------------------------

void ActorBase::Awake() {
    body = GetComponent<RigidBody>();
    capsule = GetComponent<CapsuleCollider>();
    animationComponent = logic->object->NeedComponent<AnimationComponent>();
    movementComponent = logic->object->NeedComponent<MovementComponent>();
    avatarComponent = logic->object->NeedComponent<AvatarComponent>();
    if (!IsEnemy(Ref(this))) return;
    ChangeAvatar(Run()->AvatarData->GetAvatar(int(EnemyType)));
    ChangeState(_AttackState);
    if (EnemyType != EnemyType::JinJiaEnemy && EnemyType != EnemyType::BossEnemy) return;
    if (auto bars = UIManager::Instance()->GetUI(kem::UIType::UIBlood)) Blood = bars->GetComponent<UIBlood>()->AddBlood();
    bloodNum = 3;
}

void ActorBase::LateUpdate() {
    if (!Blood || !AvatarActor) return;
    auto crowd = Crowd();
    const bool near = crowd && Vector3::Distance(crowd->transform->position(), transform->position()) < 50;
    Blood->SetActive(near);
    if (!near) return;
    Blood->transform->localScale(AvatarActor->transform->localScale());
    Vector3 p = Run()->mainCamera->WorldToScreenPoint(transform->position());
    Blood->transform->position({p.x, p.y + 150, 0});
    Blood->transform->Find("Alpha")->GetComponent<Image>()->fillAmount(float(bloodNum) / 3);
}

void ActorBase::OnDestroy() {
    if (Blood) Destroy(Blood);
    DestroyEvent(Ref(this));
    DestroyEvent.Clear();
    Tweens::KillTarget(transform);
}

void ActorBase::ChangeAvatar(const AvatarStruct& tier) {
    if (AvatarActor && AvatarActor->AvatarStruct == tier) return;  // a new model would look the same
    avatarComponent->ChangeAvatar(tier.ActorAvatar);
    if (AvatarActor) AvatarActor->AvatarStruct = tier;
}

void ActorBase::ChangeState(AttackState state) {
    if (!bLive || !Run() || !AvatarActor) return;
    _AttackState = state;
    animationComponent->PlayAnimation(Run()->AnimationData->GetAnimationClip(AvatarActor->AvatarStruct.AttackType, state));
}

void ActorBase::Touch(const Ref<ActorBase>& other) {
    if (!other || other->ActorType == ActorType || !other->bLive) return;
    other->Dead();
    Dead();
}

void ActorBase::Dead() {
    if (!std::exchange(bLive, false)) return;
    AvatarActor->ChangeColor();
    Tweens::KillTarget(transform);
    capsule->isTrigger(true);
    body->useGravity(false);  // else it would fall through the track
    bloodNum = 0;
    animationComponent->PlayAnimation(Run()->AnimationData->DeadClip);
    Destroy(object, 3);
    if (!IsMember(Ref(this))) return;
    transform->SetParent(Run()->transform);
    if (Crowd()) Crowd()->RemoveActor(Ref(this));
}

void ActorBase::Split(int count, List<Ref<ActorBase>>& list) {
    const float r = capsule->radius();
    for (count = Bounded(count, MostAtOnce); count > 0; --count) {
        const float z = Random::Range(0.f, r), x = Random::Range(-r, r);
        list.Add(Instantiate(object, transform->position() + Vector3(x, 0, z), Quaternion::identity, Run()->transform)
                     ->GetComponent<ActorBase>());
    }
}

void AvatarActor::Start() {
    if (!Owner) return;
    Owner->ChangeState(Crowd() ? Crowd()->AttackState() : AttackState::Idle);
    auto clips = Run() ? Run()->AnimationData : nullptr;
    if (!clips) return;
    if (Owner->bUseCustomeIdle) Owner->animationComponent->PlayAnimation(clips->IdleClip);
    if (Owner->bIdleFire) {
        Owner->animationComponent->PlayAnimation(clips->IdleFire);
        Owner->CanFire = true;
    }
}

void AvatarActor::ChangeColor() {
    PropertyBlock dead;
    dead.SetFloat("_IsTrue", 1);
    dead.SetFloat("_Grayness", 1);
    for (auto& r : GetComponentsInChildren<Renderer>()) r->SetPropertyBlock(dead);
}

static Routine ShowAgain(Ref<SceneObject> weapon) {
    co_await Seconds(0.5f);
    weapon->SetActive(true);
}

void AvatarActor::FireBullet() {
    if (!Run() || !AvatarStruct.Bullet || !Owner || !Owner->CanFire) return;
    if (Weapon) {
        Weapon->SetActive(false);
        StartRoutine(ShowAgain(Weapon));
    }
    auto t = transform;
    auto bullet = Instantiate(AvatarStruct.Bullet, t->position() + t->up() + t->forward(), t->rotation(), Run()->transform);
    bullet->GetComponent<BulletBase>()->Owner = Owner;
    Destroy(bullet, 2);
}

// ---- bullets -------------------------------------------------------------------------------------------------------------------

void BulletBase::Start() {
    if (!Owner) return;
    ActorType = Owner->ActorType;
    GetComponent<RigidBody>()->velocity(Owner->transform->forward() * speed);
    if (!SpawnAudio || !Owner->AvatarActor || !Crowd()) return;
    float length = Owner->AvatarActor->GetComponent<Animator>()->CurrentState().length;
    PlaySound(SpawnAudio, length / (Crowd()->AttackSpeed * 1.5f));
}

void BulletBase::OnTriggerEnter(Ref<Collider> c) {
    auto hit = ActorOf(c);
    if (!bCanDamage || !hit || hit->ActorType == ActorType || !hit->bLive) return;
    EventManager::DispatchEvent("SpawnDamageText", hit->transform);
    hit->Hurt();
    if (DestroyAudio) PlaySound(DestroyAudio, DestroyAudio->length() / 3);
    if (!Chuantou) {
        bCanDamage = false;
        object->SetActive(false);
    }
    if (BaoZha) Explode();
}

void BulletBase::Explode() {
    Destroy(Instantiate(BaoZha, transform->position() - Vector3::up, transform->rotation(), Run()->transform), 0.5f);
    for (auto& near : Physics::OverlapSphere(transform->position(), 2))
        if (auto a = ActorOf(near); a && a->ActorType != ActorType && a->bLive) a->Hurt();
}

}
