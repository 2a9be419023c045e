#include "minigames/games/action/yorbinth/WeaponCtrl.h"
#include "minigames/games/action/yorbinth/EnemyBase.h"
#include "minigames/games/action/yorbinth/EnemyBossBase.h"
#include "minigames/games/action/yorbinth/PlayerController.h"
#include "minigames/games/action/yorbinth/Props.h"

using namespace engine;

DESCRIBE(Yorbinth::WeaponCtrl, Component) {
    FIELDS(canRotate, rotateForY, hitEffectTemplate, hitGEffectTemplate)
    STATE(_collider, rig, playerController, isGround, hitEffectIns, hitGEffectIns)
    METHODS(Init, Shoot)
}

namespace Yorbinth {

void WeaponCtrl::Awake() {
    _collider = GetComponent<Collider>();
    rig = GetComponent<RigidBody>();
    Hear(MyEventType::ShootWeapon, &WeaponCtrl::Shoot);
}

void WeaponCtrl::Init(Ref<PlayerController> hero) {
    playerController = hero;
    for (auto& part : hero->GetComponentsInChildren<Collider>()) Physics::IgnoreCollision(part, _collider);
}

void WeaponCtrl::FixedUpdate() { isGround = bool(Physics::Raycast(transform->position(), Vector3::down, 1, LayerMask({"L16"}))); }

void WeaponCtrl::Shoot(Vector2 v) {
    rig->isKinematic(true);  // stops it
    rig->isKinematic(false);
    transform->rotation(Quaternion::LookRotation(Vector3::back, v));
    rig->AddForce(v, ForceMode::VelocityChange);
    if (canRotate && rotateForY) {
        auto model = transform->child(0);
        Tweens::KillTarget(model);
        Tweens::LocalRotateTo(model, {0, 720, 0}, 2, TurnMode::FullTurns).SetRelative();
    } else if (canRotate) rig->AddTorque({0, 0, 100}, ForceMode::VelocityChange);
    AudioManager::Instance->PlaySound("01attack");
}

void WeaponCtrl::OnCollisionEnter(const Collision& c) {
    if (c.object->layer == LayerByName("L15")) HitEnemy(c);
    else if (c.object->layer == LayerByName("L16")) HitSceneProp(c);
}

void WeaponCtrl::HitEnemy(const Collision& c) {
    if (c.object->tag == "tag15") {  // a shield, or a boss's blade
        AudioManager::Instance->PlaySound("03block");
        return;
    }
    const Vector3 point = c.contacts[0].point, direction = point - transform->position();
    if (auto enemy = c.object->GetComponentInParent<EnemyBase>(); enemy && !enemy->isDead) {
        GameManager::Instance->TimeScaleChangeSlowAndCountDown(true);
        enemy->EnemyDead(direction, point, 0);
        Show(hitEffectIns, hitEffectTemplate, point);
    }
    if (auto boss = c.object->GetComponentInParent<EnemyBossStateMachine>(); boss && !boss->isDead && boss->canHurt) {
        GameManager::Instance->TimeScaleChangeSlowAndCountDown(true);
        boss->GetHurt(direction, point, 2000);
        Show(hitEffectIns, hitEffectTemplate, point);
    }
}

void WeaponCtrl::HitSceneProp(const Collision& c) {
    if (timer.seconds() >= 0.3f) {
        timer.Restart();
        Show(hitGEffectIns, hitGEffectTemplate, c.contacts[0].point);
        AudioManager::Instance->PlaySound("11hitwall");
    }
    if (auto prop = c.object->GetComponent<PropBase>()) prop->TakeEffect();
}

// One copy of each effect moves about, and stays behind when the weapon flies on.
void WeaponCtrl::Show(Ref<ParticleSystem>& effect, const Ref<ParticleSystem>& original, Vector3 place) const {
    if (!original) return;
    if (!effect) effect = Instantiate(original, transform->parent());
    effect->transform->position(place);
    effect->Stop();  // or the last one goes on
    effect->Play();
}

}
