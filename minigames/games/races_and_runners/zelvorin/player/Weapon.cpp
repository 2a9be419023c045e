#include "minigames/games/races_and_runners/zelvorin/player/Weapon.h"
#include "minigames/games/races_and_runners/zelvorin/level/SceneGen.h"
#include "minigames/games/races_and_runners/zelvorin/monsters/LaneMonsters.h"
#include "minigames/games/races_and_runners/zelvorin/monsters/Monster.h"

DESCRIBE(ZelvorinEnter::Weapon, engine::Component) {
    FIELDS(bulletPrefab, fireEffect, gunFront)
    METHODS(InitData, Fire, CreateButtle)
}
DESCRIBE(ZelvorinEnter::WeaponSys, engine::Component) {
    FIELDS(leftTf, rightTf, gunConfig)
    METHODS(SetWeapon)
}
DESCRIBE(ZelvorinEnter::Bullet, engine::Component) {
    FIELDS(force, lifetime, hitEffect, dieEffect)
    STATE(bulletPower)
    METHODS(SetVelocity, DestorySelf)
}
DESCRIBE(ZelvorinEnter::BuffType) { VALUES(FireHurt, FireBall, ShockWave, ThreeBullet, AddShootSpeed) }
DESCRIBE(ZelvorinEnter::BuffTrigger, engine::Component) {
    FIELDS(buffType)
    STATE(isTrigger)
}
DESCRIBE(ZelvorinEnter::BuffFireBall, engine::Component) { FIELDS(effectTrans, aniCurve, totalTime, moveLength) }
DESCRIBE(ZelvorinEnter::BuffShockWave, engine::Component) {}

namespace ZelvorinEnter {

void WeaponSys::Awake() {
    if (auto tables = Tables()) gunConfig = tables->gunConfig;
}

void Weapon::Fire() {
    auto& hero = PlayerController::Instance;
    if (!hero || !GameMgr::Instance().isPlaying) return;
    CreateButtle(bulletPrefab, 0);
    PlaceEffect(fireEffect, (gunFront ? gunFront : transform)->position());
    if (!hero->IsAddBulletBuff()) return;
    CreateButtle(bulletPrefab, hero->intervalAngle);
    CreateButtle(bulletPrefab, -hero->intervalAngle);
}

void Weapon::CreateButtle(Ref<SceneObject> prefab, float angle) {
    auto bullet = PlaceEffect(prefab, (gunFront ? gunFront : transform)->position());
    if (!bullet) return;
    bullet->transform->rotation(Quaternion::Euler({0, angle, 0}));
    bullet->GetComponent<Bullet>()->SetVelocity(angle);
}

void Bullet::SetVelocity(float angle) {
    GetComponent<RigidBody>()->velocity(Vector3(std::sin(angle * DegToRad), 0, std::cos(angle * DegToRad)) * force);
}
void Bullet::OnEnable() {
    PlayerController::Instance->KillMonsterEvent.Add({this, &Bullet::DestorySelf});
    StartRoutine(End());
}
void Bullet::OnDisable() {
    if (PlayerController::Instance) PlayerController::Instance->KillMonsterEvent.Remove({this, &Bullet::DestorySelf});
}
Routine Bullet::End() {
    co_await Seconds(lifetime);
    DestorySelf();
}

// Whatever stands on the monsters' layer stops it; what can be hurt is told by its kind, as all have one layer.
void Bullet::OnTriggerEnter(Ref<Collider> other) {
    if (other->object->layer != Layer::Enemy || object->dying()) return;
    const auto& hero = *PlayerController::Instance;
    bulletPower = PlayerDataMgr::Instance().GetCurDamage() * (hero.IsFireHurtUp() ? hero.fireHurtUpRange : 1) *
                  (SceneControl::Instance->isStartFireUp ? 2 : 1);
    DestorySelf();
    if (auto monster = other->object->GetComponent<Monster>()) monster->CutHp(bulletPower, hitEffect, dieEffect);
    else if (auto boss = other->object->GetComponent<Boss>()) boss->CutHp(bulletPower, hitEffect);
    else if (auto lane = other->object->GetComponent<AbstractMonsterAI>()) lane->HitBehavior(bulletPower, hitEffect, dieEffect);
}

void BuffTrigger::OnTriggerEnter(Ref<Collider> other) {
    if (isTrigger || !IsHero(other)) return;
    isTrigger = true;
    auto& hero = *PlayerController::Instance;
    switch (buffType) {
    case BuffType::FireHurt: hero.OpenFireHurtBuff(); break;
    case BuffType::FireBall: PlaceEffect(SceneGen::Instance->fireBallPrefab, transform->position()); break;
    case BuffType::ShockWave: PlaceEffect(SceneGen::Instance->shockWavePrefab, transform->position()); break;
    case BuffType::ThreeBullet: hero.OpenAddBulletBuff(); break;
    case BuffType::AddShootSpeed: hero.OpenShootSpeedUpBuff(); break;
    }
    LogInfo(Format("buffType == {}", EnumName(buffType)));
    Destroy(object);
}

void BuffFireBall::Update() {
    if (effectTrans && curTime <= totalTime) {
        effectTrans->localScale(Vector3::one * (curTime ? aniCurve.Evaluate(curTime / totalTime) : 1));
        curTime += Time::frameTime();
    }
    transform->Translate({0, 0, float(moveLength) * Time::frameTime()}, true);
}

}
