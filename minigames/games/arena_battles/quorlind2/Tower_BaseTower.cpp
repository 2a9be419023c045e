#include "minigames/games/arena_battles/quorlind2/Tower_BaseTower.h"
#include "engine/animation/tween.h"
#include "engine/math/random.h"
#include "minigames/games/arena_battles/quorlind2/Tower_BattleManager.h"
#include "minigames/games/arena_battles/quorlind2/Tower_EffectManager.h"
#include "minigames/games/arena_battles/quorlind2/Tower_GridManager.h"

using namespace engine;

DESCRIBE(Quorlind2::Tower_BaseMonster, Quorlind2::Tower_BaseUnit) { METHODS(Move, DespawnNotRemove) }
DESCRIBE(Quorlind2::Tower_BaseTower, Quorlind2::Tower_BaseUnit) {
    FIELDS(BulletRes, BulletSpeed)
    STATE(PosIndex, m_target)
    METHODS(Fire, findTarget, checkFire)
}
DESCRIBE(Quorlind2::Tower_RayTower, Quorlind2::Tower_BaseTower) {}

namespace Quorlind2 {

// ---- monsters --------------------------------------------------------------------------------------------------------------------

void Tower_BaseMonster::Init(Tower_UnitData data, Tower_AniType aniType, Callback<void()> callBack) {
    Tower_BaseUnit::Init(data, aniType, callBack);
    Vector3 at = transform->position();
    if (Data.IsBoss) {
        at.y = 2.5f;
        transform->localScale({0.1f, 0.1f, 0.1f});
        Tweens::ScaleTo(transform, 1, 0.5f).SetEase(Ease::InOutBack);
    } else {
        const float size = Random::Range(0.5f, 0.8f);
        at.y = size + 1;
        transform->localScale({size, size, size});
    }
    transform->position(at);
}

void Tower_BaseMonster::Move() {
    m_isMoving = true;
    m_endZ = Tower_GridManager::Instance->GridList[0]->Pos.z + 1;
}

void Tower_BaseMonster::Update() {
    if (!m_isMoving) return;
    updateHandle();
    if (!m_isMoving) return;
    auto battle = Tower_BattleManager::Instance;
    transform->Translate({0, 0, -battle->LevelData()->MoveSpeed * Time::frameTime() * m_moveSpeedScale}, true);
    if (transform->position().z > m_endZ) return;
    m_isMoving = false;
    battle->BattleOver();
}

void Tower_BaseMonster::Stop() {
    m_isMoving = false;
    Tweens::KillTarget(transform);
}
void Tower_BaseMonster::DespawnNotRemove() {
    Stop();
    Damage(Data.MaxHP, 0, 0, false);
    Tower_BaseUnit::Despawn();
}
void Tower_BaseMonster::Despawn() {
    if (IsDespawn) return;
    Stop();
    Tower_BattleManager::Instance->RemoveMonster(this);
    Tower_BaseUnit::Despawn();
}

// ---- towers ----------------------------------------------------------------------------------------------------------------------

void Tower_BaseTower::Init(Tower_UnitData data, Tower_AniType aniType, Callback<void()> callBack) {
    Tower_BaseUnit::Init(data, aniType, callBack);
    if (!RotRootGO)
        if (auto mesh = transform->Find("mesh")) RotRootGO = mesh->object;
    findTarget();
    checkFire(0.1f);
}

void Tower_BaseTower::findTarget() {
    float nearest = std::min(Data.AttackRange, 10000.f);
    for (auto& monster : Tower_BattleManager::Instance->MonsterList) {
        if (!monster || monster->Data.HP <= 0) continue;
        const float distance = Vector3::Distance(monster->transform->position(), transform->position());
        if (distance >= nearest) continue;
        nearest = distance;
        m_target = monster;
    }
    if (m_target && m_target->Data.HP > 0) LookAt(m_target->transform->position(), 0.2f);
    else m_target = nullptr;
}

void Tower_BaseTower::checkFire(float time) {
    Timers::Cancel(m_timer);
    m_timer = After(time > 0 ? time : Data.AttackCD * m_atkCDScale / AtkSpeed, Ref(this), [this] {
        if (m_target) Fire();
        checkFire(0);
    });
}

void Tower_BaseTower::Fire() {
    auto shot = Spawn(BulletRes->name());
    if (!shot) return;
    auto bullet = shot->GetComponent<Tower_BaseBullet>();
    bullet->AtkDamage = AtkDamage;
    bullet->transform->SetPlace(fire_point->position(), fire_point->rotation());
    bullet->TempData.Copy(Data);
    bullet->Fire();
    bullet->Rigidbody->velocity((m_target->hit_point->position() - fire_point->position()).normalized() * BulletSpeed);
    PlayAni(Tower_AniType::Attack, {}, true, Tower_AniType::Idle, 1);
}

void Tower_BaseTower::Update() {
    constexpr float SearchEach = 0.2f, TurnEach = 0.1f;
    if (IsDespawn) return;
    if (!m_target || m_target->Data.HP < 1) {
        if ((m_time += Time::frameTime()) >= SearchEach) {
            m_time = 0;
            findTarget();
        }
    } else if ((m_rotTime += Time::frameTime()) >= TurnEach) {
        m_rotTime = 0;
        LookAt(m_target->transform->position(), 0);
    }
    updateHandle();
}

void Tower_BaseTower::Despawn() {
    m_target = nullptr;
    Tower_BaseUnit::Despawn();
}

// ---- towers with lightning -------------------------------------------------------------------------------------------------------

void Tower_RayTower::Fire() {
    if (!m_rayBullets)
        if (auto ray = Spawn(BulletRes->name())) m_rayBullets = ray->GetComponent<Tower_RayBullets>();
    if (m_target) {
        UseSkill(Tower_SkillUseFromType::Bullet, Tower_ActiveType::BulletHit, {}, m_target, {}, {});
        if (m_rayBullets) Tower_EffectManager::PlayHit(m_target, m_rayBullets->BulletHitRes);
    }
    updateHandle();
}

void Tower_RayTower::updateHandle() {
    if (m_rayBullets) {
        const bool shown = bool(m_target);
        if (m_rayBullets->object->activeSelf() != shown) m_rayBullets->object->SetActive(shown);
        if (shown) m_rayBullets->Play(fire_point->position(), m_target->transform->position());
    }
    Tower_BaseTower::updateHandle();
}

// Its lightning goes to whoever needs one next, so it takes another when it comes back.
void Tower_RayTower::Despawn() {
    Tower_BaseTower::Despawn();
    if (auto ray = std::exchange(m_rayBullets, nullptr)) ToPool(ray->object);
}

}
