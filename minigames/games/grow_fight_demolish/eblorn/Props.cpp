#include "minigames/games/grow_fight_demolish/eblorn/Props.h"
#include "minigames/games/grow_fight_demolish/eblorn/PlayerCtrl.h"
#include "minigames/games/grow_fight_demolish/eblorn/Presentation.h"
#include "engine/animation/animator.h"

DESCRIBE(Eblorn::Prop, engine::Component) {
    STATE(inHand, rig, oriParent, followParent, followOffset, limb)
    METHODS(HoldProp, PutDown)
}
DESCRIBE(Eblorn::Boom, Eblorn::Prop) {}
DESCRIBE(Eblorn::Bullet, Eblorn::Prop) {
    FIELDS(speed, waitTime)
    STATE(shoot, dir)
    METHODS(Shoot)
}
DESCRIBE(Eblorn::Weapon, Eblorn::Prop) {}
DESCRIBE(Eblorn::Gun, engine::Component) {}
DESCRIBE(Eblorn::PropLoop, engine::Component) {
    FIELDS(loop, loopTime)
    STATE(loopTimer, oriPos, propParent, props)
    METHODS(CreateProp)
}

namespace Eblorn {

constexpr float BombRadius = 1.5f, SplinterForce = 400, SplinterRadius = 5;
constexpr float LoadingTime = 1.5f;  // from the loading until the bullet has left the gun

void Prop::Awake() {
    rig = GetComponent<RigidBody>();
    oriParent = transform->parent();
}

void Prop::LateUpdate() {
    rig->WakeUp();
    if (followParent) transform->position(followParent->position() + followOffset);
    if (!inHand) return;
    transform->position(limb->position());
    transform->up(limb->position() - PlayerCtrl::Instance->head->transform->position());
}

void Prop::OnCollisionEnter(const Collision& c) {
    if (c.object->tag != TagManager::MoveWood) return;
    followParent = c.transform;
    followOffset = transform->position() - followParent->position();
}
void Prop::OnCollisionExit(const Collision& c) {
    if (c.object->tag == TagManager::MoveWood) {
        followParent = nullptr;
        followOffset = {};
    }
}

void Prop::HoldProp(Ref<Transform> trans) {
    inHand = true;
    limb = trans;
    followParent = nullptr;  // a trigger hears of no end of its contact
    rig->isKinematic(false);
    rig->useGravity(false);
    rig->constraints(Freeze::All);
    GetComponent<Collider>()->isTrigger(true);
}

void Prop::PutDown() {
    transform->SetParent(oriParent);
    inHand = false;
    rig->isKinematic(false);
    rig->useGravity(true);
    rig->constraints(Freeze::PositionZ | Freeze::RotationX | Freeze::RotationY);
    GetComponent<Collider>()->isTrigger(false);
}

static void Splinter(Ref<Collider> wood, Vector3 from) {
    wood->enabled(false);
    AudioManager::Instance->PlayEffectAC("Boom", false);
    for (auto& piece : wood->transform->children()) {
        auto body = piece->GetComponent<RigidBody>();
        body->useGravity(true);
        body->isKinematic(false);
        body->AddExplosionForce(SplinterForce, from, SplinterRadius);
        piece->GetComponent<Collider>()->enabled(false);
    }
    Destroy(wood->object, 2);
}

void Boom::OnCollisionEnter(const Collision& c) {
    Prop::OnCollisionEnter(c);
    if (c.object->tag != TagManager::Zhuanzi) return;
    Vector3 blast = c.collider->ClosestPoint(transform->position());
    FXManager::Instance->PlayFX("Boom", blast, 1);
    AudioManager::Instance->PlayEffectAC("Boom", false);
    for (auto& near : Physics::OverlapSphere(transform->position(), BombRadius)) {
        auto& tag = near->object->tag;
        if (tag == TagManager::BreakWood) Splinter(near, blast);
        else if (tag == TagManager::Enemy || tag == TagManager::Zhuanzi) Destroy(near->object);
    }
    Destroy(object);
}

void Bullet::OnTriggerEnter(Ref<Collider> gun) {
    if (gun->object->tag != TagManager::Gun) return;
    if (inHand) {
        StartRoutine(IgnoreCollision(GetComponent<Collider>(), limb->GetComponent<Collider>(), LoadingTime));  // or it is picked up again
        limb->GetComponentInParent<LimbsCtrl>()->PutDown();
    }
    PutDown();
    rig->useGravity(false);
    rig->isKinematic(true);
    transform->position(gun->transform->position());
    dir = gun->transform->up();
    gun->GetComponent<Animator>()->SetTrigger("Shoot");
    StartRoutine(IgnoreCollision(GetComponent<Collider>(), gun, LoadingTime));
    CallLater("Shoot", 1);
}

void Bullet::Shoot() {
    if (inHand) return;  // taken out of the gun again
    shoot = true;
    AudioManager::Instance->PlayEffectAC("Shoot", false);
    rig->useGravity(true);
    rig->isKinematic(false);
    rig->AddForce(dir * speed, ForceMode::Impulse);
}

void Bullet::OnCollisionEnter(const Collision& c) {
    Prop::OnCollisionEnter(c);
    if (shoot && c.object->tag == TagManager::BreakWood) Splinter(c.collider, c.collider->ClosestPoint(transform->position()));
    else if (c.object->tag == TagManager::Enemy) Destroy(c.object);
    else return;
    Destroy(object);
}

void DestroyEnemyOrBubble(Ref<SceneObject> touched) {
    if (touched->tag == TagManager::Enemy || touched->tag == TagManager::Bubble) Destroy(touched);
}
void Weapon::OnTriggerEnter(Ref<Collider> other) { DestroyEnemyOrBubble(other->object); }
void Weapon::OnCollisionEnter(const Collision& c) {
    Prop::OnCollisionEnter(c);
    DestroyEnemyOrBubble(c.object);
}

void PropLoop::Awake() {
    oriPos = transform->Find("oriPoint");
    propParent = transform->Find("props");
    for (auto& model : propParent->children()) {
        props.Add(model->GetComponent<Prop>());
        model->object->SetActive(false);
    }
    CreateProp();
}

void PropLoop::CreateProp() {
    auto model = props[Random::Range(0, props.count())];
    Instantiate(model->object, oriPos->position(), model->transform->rotation(), transform)->SetActive(true);
}

void PropLoop::Update() {
    if (!loop || (loopTimer += Time::frameTime()) <= loopTime) return;
    loopTimer = 0;
    CreateProp();
}

void PropLoop::OnTriggerEnter(Ref<Collider> other) {
    LogInfo(other->name());
    if (!OnLayer(other, LayerManager::Prop)) return;
    if (auto prop = other->GetComponent<Prop>(); prop && prop->oriParent != transform) return;  // another spawner's
    Destroy(other->object);
    if (!loop) CreateProp();
}

}
