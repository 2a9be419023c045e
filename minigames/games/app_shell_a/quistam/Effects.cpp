#include "minigames/games/app_shell_a/quistam/Effects.h"
#include "engine/ui/pointer.h"
#include "minigames/games/app_shell_a/quistam/Bullets.h"
#include "minigames/games/app_shell_a/quistam/Level.h"
#include "minigames/games/app_shell_a/quistam/Player.h"
#include "minigames/games/app_shell_a/quistam/RunLayer.h"

DESCRIBE(QuistamEnter::EffectItem, QuistamEnter::Unit) {
    STATE(_t, index)
    METHODS(Info)
}
DESCRIBE(QuistamEnter::EffectPool, engine::Component) {
    FIELDS(effectList)
    STATE(createEffectList)
    STATIC_ALIAS(_instance, instance)
    OVERLOAD(CreateOne, Ref<QuistamEnter::EffectItem>(Ref<Transform>, Vector3, int))
    OVERLOAD(CreateOne, Ref<QuistamEnter::EffectItem>(Vector3, int))
    METHODS(DesObjAll)
}
DESCRIBE(QuistamEnter::ButtonPressed, engine::Component) {
    STATE(isShoot, isShootLianfa, _t, shootNum)
    METHODS(Shoot, btnBack)
}
DESCRIBE(QuistamEnter::LevelShake, engine::Component) {
    FIELDS(shake, x1, x2, y1, y2)
    STATE(isRandom, isChange, X, Y, T)
}
DESCRIBE(QuistamEnter::DeathDes, engine::Component) { STATE(t) }
DESCRIBE(QuistamEnter::DestroyParticle, engine::Component) {}
DESCRIBE(QuistamEnter::RestoreAll, engine::Component) {
    STATICS(instance)
    METHODS(RestoreAllObj)
}
DESCRIBE(QuistamEnter::Aperture, engine::Component) {}

namespace QuistamEnter {

// ---- effects ---------------------------------------------------------------------------------------------------------------------

Ref<EffectItem> EffectPool::CreateOne(Vector3 position, int index) {
    auto effect = Make<EffectItem>(*this, effectList[index], position);
    effect->Info(index);
    createEffectList.Add(effect);
    return effect;
}

Ref<EffectItem> EffectPool::CreateOne(Ref<Transform> target, Vector3 direction, int index) {
    constexpr int Blood = 0, Fire = 2, Smoke = 4, Reload = 5;
    auto effect = CreateOne(target->position(), index);
    const auto t = effect->transform;
    if (direction == Vector3()) return effect;
    if (index == Blood) t->SetPlace(t->position() + direction.normalized(), Quaternion::LookRotation(direction));
    if (index == Fire || index == Smoke || index == Reload) t->rotation(Quaternion::FromToRotation(Vector3::right, direction));
    if (index == Fire) t->position(t->position() - target->right() * 0.1f);
    return effect;
}

void EffectPool::MuzzleFire(Ref<Transform> muzzle) {
    CreateOne(muzzle, muzzle->right(), 2);
    CreateOne(muzzle, muzzle->right(), 4);
    CreateOne(muzzle, {}, 3)->transform->SetParent(muzzle);
}

void EffectItem::restore() {
    EffectPool::instance->createEffectList.Remove(this);
    Unit::restore();
}

void EffectItem::Update() {
    constexpr float Life = 3;
    if (index && Time::timeScale() != 1) return;
    if ((_t += Time::frameTime()) >= Life) restore();
}

// ---- the shoot button ------------------------------------------------------------------------------------------------------------

void ButtonPressed::OnPointerDown(PointerEvent&) {
    auto& player = *Player::instance;
    auto& screen = *RunLayer::instance;
    auto& data = AppData::Instance();
    if (name() != "ShootBtn" || !isShoot || RunLayer::Paused()) return;
    if (player.isShoot && screen.TeachUI->active()) {
        screen.TeachUI->SetActive(false);
        if (data.isKillTeach) data.isDrumTeach = true;
        else {
            data.isKillTeach = data.teachNum > 2;
            LogInfo("教学完成1...");
        }
        Time::timeScale(player.timeScale);
        Shoot();
    } else if (player.isShoot && Time::timeScale() != 0 && player.bulletNum >= 1) Shoot();
}

void ButtonPressed::Fire(Vector3 euler) {
    auto bullet = BulletPool::instance->CreateOne(Player::instance->shootPos->position(), 0);
    bullet->bulletType = BulletType::My;
    bullet->transform->eulerAngles(euler);
}

void ButtonPressed::Shoot() {
    auto& player = *Player::instance;
    player.bulletNum = std::max(player.bulletNum - 1, 0);
    RunLayer::instance->ReduceBullet();
    const Vector3 rot = player.shootPos->eulerAngles();
    const auto pair = [&](float apart) {
        Fire(rot + Vector3(0, 0, apart));
        Fire(rot - Vector3(0, 0, apart));
    };
    _t = 0;
    shootNum = 0;
    isShoot = true;
    isShootLianfa = false;
    EffectPool::instance->MuzzleFire(player.shootPos);
    const int fan = player.fanwei;
    if (fan <= 1) {
        Fire(rot);
        if (player.danshu < 2) return;
        isShoot = false;
        isShootLianfa = true;
        shootNum = 1;
    } else if (fan % 2) {
        Fire(rot);
        for (int i = 1; i <= (fan - 1) / 2; ++i) pair(float(i * (i + 1)));
    } else
        for (int i = 1; i <= fan / 2; ++i) pair(float(i * (i + 1)) / 2);
}

void ButtonPressed::Update() {
    auto& player = *Player::instance;
    if (!isShootLianfa || RunLayer::Paused()) return;
    _t += Time::fixedStep();
    if (_t >= player.cd && shootNum < player.danshu) {
        ++shootNum;
        Fire(player.shootPos->eulerAngles());
        EffectPool::instance->MuzzleFire(player.shootPos);
        _t = 0;
    }
    if (shootNum < player.danshu) return;
    _t = 0;
    shootNum = 0;
    LogInfo("连发结束...");
    isShoot = true;
    isShootLianfa = false;
}

// ---- small things ----------------------------------------------------------------------------------------------------------------

void LevelShake::Show(float alpha, float scale) {
    shake->color({1, 1, 1, alpha});
    transform->localScale({scale, scale, 1});
}
void LevelShake::Move() {
    X = Random::Range(x1, x2);
    Y = Random::Range(y1, y2);
    transform->localPosition({X, Y, transform->localPosition().z});
}
void LevelShake::OnEnable() {
    isRandom = false;
    isChange = true;
    T = Random::Value();
    Move();
    Show(T, 0);
}
void LevelShake::Update() {
    if (std::exchange(isRandom, false)) Move();
    T += isChange ? 0.05f : -0.01f;
    if (isChange && T >= 1) {
        isChange = false;
        Show(1, 1);
    } else if (!isChange && T <= 0) {
        isRandom = isChange = true;
        Show(0, 0);
    } else Show(T, T);
}

void DeathDes::Update() {
    constexpr float Stays = 3;
    if (!Player::instance->gameStart || (t += Time::frameTime()) < Stays) return;
    GameInfo::instance->deathObjList.Remove(object);
    Destroy(object);
}

}
