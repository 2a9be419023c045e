#include "minigames/games/action/ubkavro/KeyRoles.h"
#include "minigames/games/action/ubkavro/Effects.h"
#include "minigames/games/action/ubkavro/Enemy.h"
#include "minigames/games/action/ubkavro/Tables.h"
#include "minigames/games/action/ubkavro/TalCharacterManager.h"
#include "minigames/games/action/ubkavro/TalScenesManager.h"
#include "minigames/games/action/ubkavro/TalUIManager.h"

using namespace engine;

DESCRIBE(DezoroRevo::UbKavro::RolesAction) { VALUES(IDLE, MOVE, ROLL, SHOOTING) }
DESCRIBE(DezoroRevo::UbKavro::GunType) { VALUES(SHOT_GUN, JUST_IN_GATLIN, SWORD_IN_HAND, ENEMYGUN_1) }
DESCRIBE(DezoroRevo::UbKavro::Bullet, Object) {
    FIELDS(m_speed, m_growSeepd, m_hurt, m_bulletSequence, m_bulletReflexNub, m_bulletCurReflexNub, m_bulletId, sleepTime, m_bulletType,
           isUsBullet, isBulletLife, BulletDir, noumenon, m_sender)
    METHODS(InitBullet)
    OVERLOAD(Destory, void())
    OVERLOAD(Destory, void(bool))
}
DESCRIBE(DezoroRevo::UbKavro::Role, Object) {
    FIELDS(controller, hpSlider, m_roleHP, m_attack, m_curRoleHP, m_speed, m_frequency, m_bulletsNub, m_curbBulletsNub, isActivity,
           m_action)
    METHODS(InitPos, HurtController, Move, SwitchEffect, SwitchActionAnim, Shoot, Destory, SetHp, SwitchLeftOrRight)
}
DESCRIBE(DezoroRevo::UbKavro::KeyRoles, DezoroRevo::UbKavro::Role) {
    FIELDS(obj_gun, m_guntype, m_gunId, gunDis, m_reloadBullest, justInGatlinFrequency, LeftOrRight, isMove, endCushion, curEndCushion,
           snapDir)
    METHODS(ModifyGunValue, ModifyHpValue, SetGunDir, BulletMovement, AddHp, RestRolesState, NextLever, KetRolesRay)
}

namespace DezoroRevo::UbKavro {

Ref<Slider> HealthBarOf(Ref<Transform> owner) { return owner->Find("Canvas/slid_hp")->GetComponent<Slider>(); }

// ---- bullets ---------------------------------------------------------------------------------------------------------------------

void Bullet::InitBullet(Ref<SceneObject> obj, int bulletId, GunType bulletType) {
    noumenon = obj;
    m_bulletId = bulletId;
    m_bulletType = bulletType;
    isBulletLife = 0;
    isUsBullet = true;
}

void Bullet::Destory() {
    if (!noumenon) return;
    TalEffectManager::Instance->CrestEffect(m_bulletType == GunType::ENEMYGUN_1 ? "enmey_hit" : "effe_hit",
                                            noumenon->transform->position());
    Destory(true);
}

void Bullet::Destory(bool) {
    isUsBullet = false;
    Destroy(std::exchange(noumenon, nullptr));
}

bool Bullet::Bounce(Vector3 normal) {
    if (m_bulletCurReflexNub > 0 && Vector3::Dot(BulletDir, normal) >= 0) return true;  // it is leaving that wall
    if (m_bulletCurReflexNub >= m_bulletReflexNub) return isUsBullet = false;
    ++m_bulletCurReflexNub;
    const Vector3 back = Vector3::Reflect(BulletDir, normal);
    BulletDir = {back.x, BulletDir.y, back.z};
    return true;
}

void Bullet::Break(Ref<SceneObject> crate) {
    constexpr float Share = 0.05f, Rest = 0.001f;  // twenty shares don't quite add up to one
    isUsBullet = false;
    auto whole = HealthBarOf(crate->transform);
    whole->value(whole->value() - Share);
    if (whole->value() < Rest) crate->SetActive(false);
}

Ref<SpriteRenderer> Role::Picture() {
    if (!picture_) picture_ = controller->GetComponentInChildren<SpriteRenderer>(true);
    return picture_;
}
Ref<Animator> Role::Figure() {
    if (!figure_) figure_ = controller->GetComponent<Animator>();
    return figure_;
}
void Role::SwitchLeftOrRight(Vector3 dir) {
    if (controller) Picture()->flipX = dir.x >= 0;
}

// ---- the hero's state ------------------------------------------------------------------------------------------------------------

void KeyRoles::InitPos(Ref<SceneObject> obj, Vector3 pos) {
    constexpr int FirstGun = 1;
    TakeGun(FirstGun);
    m_roleHP = m_curRoleHP = 100;
    m_action = RolesAction::IDLE;
    isActivity = true;
    controller = obj->GetComponent<CharacterController>();
    obj->transform->position(pos);
    obj_gun = obj->transform->Find("obj_gun")->object;
    gunPicture_ = obj_gun->transform->Find("GunSprite")->GetComponent<SpriteRenderer>();
    hpSlider = HealthBarOf(obj->transform);
}

void KeyRoles::TakeGun(int gunId) {
    auto gun = TBMArmsConfig::I()->GetDataById(gunId);
    m_frequency = gun->Frequency;
    m_bulletsNub = m_curbBulletsNub = gun->BulletNub;
    m_attack = gun->Attack;
    m_speed = float(gun->Speed);
}

void KeyRoles::ModifyGunValue(int gunId) {
    TakeGun(gunId);
    const std::string& name = TBMArmsConfig::I()->GetDataById(gunId)->Name;
    m_guntype = name == "手枪" ? GunType::SHOT_GUN : name == "加特林" ? GunType::JUST_IN_GATLIN : GunType::SWORD_IN_HAND;
    if (m_guntype == GunType::JUST_IN_GATLIN) justInGatlinFrequency = m_frequency;
    m_gunId = gunId;
    TalUIManager::Instance->SetGunInfo(gunId);
    TalUIManager::Instance->GunBulletsNub(m_curbBulletsNub, m_bulletsNub);
}

void KeyRoles::ModifyHpValue(int levelId) {
    m_roleHP = m_curRoleHP = float(TBMLevelConfig::I()->GetDataById(levelId)->RoleHp);
    ShowHp();
}

void KeyRoles::ShowHp() {
    hpSlider->value(m_curRoleHP / m_roleHP);
    hpSlider->transform->Find("text_hpNub")->GetComponent<Text>()->text(Format("{}", m_curRoleHP));
}

void KeyRoles::AddHp(int n) {
    m_curRoleHP = std::min(m_roleHP, m_curRoleHP + float(n));
    ShowHp();
}

void KeyRoles::RestRolesState(int levelId) {
    Brake();
    TakeGun(m_gunId);
    if (m_guntype == GunType::JUST_IN_GATLIN) justInGatlinFrequency = m_frequency;
    m_action = RolesAction::IDLE;
    SwitchActionAnim();  // it may have died on the run
    isActivity = true;
    ModifyHpValue(levelId);
}

void KeyRoles::NextLever(Ref<SceneObject> obj, Vector3 pos) {
    isMove = false;
    controller->enabled(false);
    obj->transform->position(pos);
    controller->enabled(true);
    isMove = true;
}

// Nothing hurts once the level is decided. The last bullet may have been the host's moment to close it: end here.
void KeyRoles::HurtController(int n) {
    if (!isActivity || !TalScenesManager::Instance->isPause) return;
    auto fight = TalCharacterManager::Instance;
    if (m_curRoleHP - float(n) <= 0) {
        isActivity = false;
        fight->ClearAllText();
        fight->DieRestRoles();
        LogInfo("死了");
        return TalUIManager::Instance->DieUI();
    }
    m_curRoleHP -= float(n);
    ShowHp();
    fight->CreatHurRoletNub(controller->object, n);
    TalAnimManager::Instance->AddListenStartAnim({}, position());
}

void KeyRoles::SwitchActionAnim() {
    if (m_action != RolesAction::ROLL) Figure()->SetBool("IsMove", m_action == RolesAction::MOVE);
}

bool KeyRoles::KetRolesRay(Ref<SceneObject> target) {
    const Vector3 way = target->transform->position() - position();
    auto hit = Physics::Raycast(position(), way, 0.5f);
    return !hit || hit.object->tag != Tag::Door;
}

// ---- walking ---------------------------------------------------------------------------------------------------------------------

// A routine of the hero's that the next walk cuts short.
void KeyRoles::Later(Routine routine) {
    std::erase_if(routineList, [](auto& r) { return !Running(r); });
    routineList.Add(RoutineManager::DoRoutine(std::move(routine)));
}

void KeyRoles::Brake() {
    if (m_curbBulletsNub <= 0) return;
    for (auto& routine : std::exchange(routineList, {})) RoutineManager::DoStopRoutine(routine);
}

void KeyRoles::Move(Vector3 dir) {
    if (!isMove || !isActivity || !controller) return;
    if (dir == Vector3::zero) return Later(Slide(this));
    Brake();
    if (m_guntype == GunType::JUST_IN_GATLIN) justInGatlinFrequency = m_frequency;
    m_action = RolesAction::MOVE;
    SwitchActionAnim();
    Steer(dir);

    constexpr float Reach = 0.6f;
    const Vector3 ahead(dir.x, 0, dir.y);
    auto hit = Physics::Raycast(position(), ahead, Reach);
    if (!hit || hit.object->tag != Tag::Enemy) controller->SimpleMove(Vector3(snapDir.x, 0, snapDir.y) * m_speed);
    SwitchLeftOrRight(dir);
    SetGunDir(ahead);
}

constexpr float Slowing = 5;  // a share of its speed, each second

// Who turns back across the screen slows down first.
void KeyRoles::Steer(Vector3 dir) {
    constexpr float SlowEnough = 0.7f;
    const bool back = LeftOrRight != 2 && (dir.x <= 0 ? LeftOrRight > 0 : LeftOrRight < 0);
    if (!back) {
        if (LeftOrRight == 2) LeftOrRight = dir.x;
        snapDir = dir;
    } else if (snapDir.length() > SlowEnough) snapDir *= std::max(0.f, 1 - Slowing * Time::frameTime());
    else LeftOrRight = dir.x;
}

Routine KeyRoles::Slide(Ref<KeyRoles> hero) {
    constexpr float AtRest = 0.1f;
    while (hero->curEndCushion > 0 && hero->snapDir != Vector3::zero) {
        hero->curEndCushion -= Time::frameTime();
        if (hero->snapDir.length() > AtRest) hero->snapDir *= std::max(0.f, 1 - Slowing * Time::frameTime());
        else hero->LeftOrRight = 0;
        hero->controller->SimpleMove(Vector3(hero->snapDir.x, 0, hero->snapDir.y) * hero->m_speed);
        co_await NextFrame();
    }
    hero->LeftOrRight = 2;
    hero->curEndCushion = hero->endCushion;
    hero->snapDir = {};
    hero->m_action = RolesAction::SHOOTING;
    hero->SwitchActionAnim();
}

// ---- shooting --------------------------------------------------------------------------------------------------------------------

void KeyRoles::SetGunDir(Vector3 dir) {
    dir.y = 0;
    obj_gun->transform->SetPlace(position() + dir * gunDis, Quaternion::LookRotation(dir));
    gunPicture_->flipY = dir.x <= 0;
}

bool KeyRoles::Shoot() {
    if (m_guntype == GunType::ENEMYGUN_1) return false;
    if (m_curbBulletsNub <= 0) {
        if (!Running(reload_)) {
            m_action = RolesAction::IDLE;
            reload_ = RoutineManager::DoRoutine(Reload(this));
        }
        return false;
    }
    --m_curbBulletsNub;
    m_action = RolesAction::IDLE;
    Later(FireAgain(this, m_guntype == GunType::JUST_IN_GATLIN ? justInGatlinFrequency : m_frequency));
    auto recoil = obj_gun->GetComponent<Animator>();
    recoil->Play("GunAnim");
    TalAnimManager::Instance->AddListenAnim(
        recoil, [recoil] { recoil->Play("End"); }, "GunAnim");
    return true;
}

Routine KeyRoles::FireAgain(Ref<KeyRoles> hero, float pause) {
    constexpr float SpinUp = 0.8f, Fastest = 0.05f;
    co_await Seconds(pause);
    hero->m_action = RolesAction::SHOOTING;
    if (hero->m_guntype == GunType::JUST_IN_GATLIN) hero->justInGatlinFrequency = std::max(Fastest, hero->justInGatlinFrequency - SpinUp);
}

Routine KeyRoles::Reload(Ref<KeyRoles> hero) {
    TalMusicManager::Instance->SetShotMusic("gun_reload");
    co_await Seconds(hero->m_reloadBullest);
    hero->m_curbBulletsNub = hero->m_bulletsNub;
    hero->justInGatlinFrequency = hero->m_frequency;
    if (hero->m_action != RolesAction::MOVE) hero->m_action = RolesAction::SHOOTING;
    if (hero->controller) TalUIManager::Instance->GunBulletsNub(hero->m_curbBulletsNub, hero->m_bulletsNub);
}

void KeyRoles::BulletMovement(Ref<Bullet> bullet) {
    constexpr float LongestFlight = 20;
    bullet->isBulletLife += Time::frameTime();
    if (bullet->isBulletLife >= LongestFlight) return bullet->Destory();
    BulletRay(bullet);
    SwitchLeftOrRight(bullet->BulletDir);
}

void KeyRoles::BulletRay(Ref<Bullet> bullet) {
    constexpr float Reach = 0.5f;
    auto flight = bullet->noumenon->transform;
    const Vector3 dir = bullet->BulletDir;
    flight->position(flight->position() + Vector3(dir.x, 0, dir.z) * bullet->m_speed * Time::frameTime());
    auto hit = Physics::Raycast(flight->position(), dir, Reach);
    if (!hit) hit = Physics::Raycast(flight->position(), -dir, Reach);
    if (!hit) return;

    const std::string& what = hit.object->tag;
    if (what == Tag::Enemy) {
        bullet->isUsBullet = false;
        TalCharacterManager::Instance->HurtEnemy(hit.object, m_attack);
    } else if (what == Tag::HighBlock || what == Tag::Wall) {
        if (bullet->Bounce(hit.normal)) LieAlong(flight, bullet->BulletDir);
    } else if (what == Tag::Crate) bullet->Break(hit.object);
}

}
