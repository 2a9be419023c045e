#include "minigames/games/arena_battles/quorlind2/Tower_BaseUnit.h"
#include "engine/animation/tween.h"
#include "engine/math/random.h"
#include "minigames/games/arena_battles/quorlind2/Tower_BattleManager.h"
#include "minigames/games/arena_battles/quorlind2/Tower_EffectManager.h"
#include "minigames/games/arena_battles/quorlind2/Tower_Hud.h"

using namespace engine;

DESCRIBE(Quorlind2::Tower_AniType) { VALUES(None, Idle, Move, Hit, Attack, Skill, Dead) }
DESCRIBE(Quorlind2::Tower_UnitType) { VALUES(Tower, Monster) }
DESCRIBE(Quorlind2::Tower_TowerType) { VALUES(Type1, Type2) }
DESCRIBE(Quorlind2::Tower_MonsterType) { VALUES(Type1, Type2) }
DESCRIBE(Quorlind2::Tower_SkillUseFromType) { VALUES(Tower, Bullet, Monster) }
DESCRIBE(Quorlind2::Tower_ActiveType) { VALUES(None, BulletHit, MonsterAttack, PlayerClickUse) }
DESCRIBE(Quorlind2::Tower_BuffTargetType) { VALUES(Target, Self) }
DESCRIBE(Quorlind2::Tower_BuffType) { VALUES(None, LastDamage, AtkSpeedUp, MoveSpeedDown) }
DESCRIBE(Quorlind2::Tower_SkillType) {
    VALUES(None, UseSkill1, UseSkill2, AutoSkill1, AutoSkill2, AutoSkill3, AutoSkill4, AutoSkill5, AutoSkill6, OutSkill1, OutSkill2,
           OutSkill3)
}
DESCRIBE(Quorlind2::Tower_UnitData) {
    FIELDS(ID, UnitID, Type, SubType, IsBoss, Icon, Level, HP, MaxHP, Atk, Crit, DamageScale, AttackCD, AttackRange)
    METHODS(Copy, Init)
}
DESCRIBE(Quorlind2::Tower_BuffConfig) { FIELDS(ID, Type, TargetType, ShowRes, LastTime, HandleTime, Value) }
DESCRIBE(Quorlind2::Tower_BuffData) {
    FIELDS(ID, Type, CurrentTime, TotalTime, CurrentDamageTime, TotalDamageTime, BuffConfig, EffectGO, Value)
}
DESCRIBE(Quorlind2::Tower_SkillConfig) { FIELDS(ID, Type, ShowRes, HitRes, Icon, DamageScale, GemCost, CD, Number, Des, BuffList) }
DESCRIBE(Quorlind2::Tower_DisplayObject, Component) {
    FIELDS(Animator)
    STATE(m_lastAni, m_lastTime)
    VIEWS(LastAni)
    METHODS(PlayAni, GetAniLength, StopAni, StartAni)
}
DESCRIBE(Quorlind2::Tower_BaseUnit, Component) {
    FIELDS(TempData, hp_point, hit_point, fire_point, tmp_lv, DeadRes, RotRootGO, m_displayOjb)
    STATE(Data, IsDespawn, BuffList, EffectDic, AtkSpeed, AtkDamage)
    METHODS(Init, UseSkill, killHandle, atkSpeedUpHandle, updateHandle, Despawn, Damage, LookAt, PlayAni, GetAniLength, StopAni, StartAni)
    METHODS(AddBuff, RemoveBuff, RemoveAllBuff, GetBuffType, buffHandle, addBuffEffect)
}

namespace Quorlind2 {

// ---- the model -------------------------------------------------------------------------------------------------------------------

struct Tower_AniNameInfo {
    std::string aniName;
    bool loop;
};
static const Tower_AniNameInfo& Named(Tower_AniType ani) {
    static const Tower_AniNameInfo names[] = {{"", false},           {"Ani_Idle", true},   {"Ani_Move", true}, {"Ani_Hit", false},
                                              {"Ani_Attack", false}, {"Ani_Skill", false}, {"Ani_Dead", false}};
    return names[int(ani)];
}

void Tower_DisplayObject::PlayAni(const std::string& aniName, float speed, bool canSame, bool) {
    if (!canSame && aniName == m_lastAni) return;
    m_lastAni = aniName;
    if (!Animator) return;
    const double now = Time::playTime();
    const bool again = canSame || now - std::exchange(m_lastTime, now) <= 0.15f;
    Animator->Play(aniName, -1, again ? 0 : NAN);
    Animator->speed = speed;
}
float Tower_DisplayObject::GetAniLength(const std::string& aniName) const { return Animator ? Animator->ClipLength(aniName) : 0; }
void Tower_DisplayObject::StopAni() {
    if (Animator) Animator->speed = 0;
}
void Tower_DisplayObject::StartAni() {
    if (Animator) Animator->speed = 1;
}

void Tower_BaseUnit::PlayAni(Tower_AniType ani, Callback<void()> callBack, bool canSame, Tower_AniType nextAni, float speed) {
    if (!m_displayOjb) return;
    const auto& [name, loop] = Named(ani);
    if (name.empty() || (loop && name == m_displayOjb->LastAni())) return callBack.Try();
    m_displayOjb->PlayAni(name, speed, canSame, false);
    if (loop) return callBack.Try();
    After(GetAniLength(ani), Ref(this), [=, this, life = m_lives] {
        if (life != m_lives) return;
        if (nextAni != Tower_AniType::None) PlayAni(m_lastAni = nextAni, {}, true, Tower_AniType::Idle, 1);
        callBack.Try();
    });
}
float Tower_BaseUnit::GetAniLength(Tower_AniType ani) const { return m_displayOjb ? m_displayOjb->GetAniLength(Named(ani).aniName) : 0; }
void Tower_BaseUnit::StopAni() {
    if (m_displayOjb) m_displayOjb->StopAni();
}
void Tower_BaseUnit::StartAni() {
    if (m_displayOjb) m_displayOjb->StartAni();
}

// The models stand upright on a part that lies on its back.
void Tower_BaseUnit::LookAt(Vector3 pos, float time) {
    const auto part = RotRootGO ? RotRootGO->transform : transform;
    const Vector3 way = pos - part->position();
    if (way.lengthSquared() < 1e-6f) return;
    const Vector3 ahead = Quaternion::LookRotation(way).eulerAngles();
    const auto turned = Quaternion::Euler({-90, ahead.y, ahead.z});
    if (time != 0) Tweens::RotateTo(part, turned, time);
    else part->rotation(turned);
}

// ---- life and death --------------------------------------------------------------------------------------------------------------

void Tower_BaseUnit::Init(Tower_UnitData data, Tower_AniType, Callback<void()>) {
    if (!m_displayOjb) m_displayOjb = object->GetComponent<Tower_DisplayObject>();
    Data.Copy(data);
    const double level = Data.Level;
    Data.Atk = Whole(TempData.Atk * ((level - 1) * (level - 1) + 1));
    Data.MaxHP = Data.HP = Whole(TempData.MaxHP * (level + std::trunc(std::pow(std::max(0, Data.Level / 4 + 1), 1.2)) - 1));
    if (!tmp_lv)
        if (auto label = transform->Find("tm_lv")) tmp_lv = label->GetComponent<TextMesh>();
    if (tmp_lv) tmp_lv->text = std::to_string(data.Level);
    IsDespawn = false;
    auto battle = Tower_BattleManager::Instance;
    AtkSpeed = battle->UpgradeFactor(Tower_SkillType::OutSkill1);
    AtkDamage = battle->UpgradeFactor(Tower_SkillType::OutSkill2);
}

int Tower_BaseUnit::HitDamage(const SharedRef<Tower_SkillConfig>& sd) const {
    const int damage = Share(Data.DamageScale, Data.Atk);
    return sd ? Share(sd->DamageScale, damage) : damage;
}
bool Tower_BaseUnit::DrawCrit() const { return Data.Crit >= float(Random::Range(0, 10000)); }

void Tower_BaseUnit::UseSkill(Tower_SkillUseFromType, Tower_ActiveType, SharedRef<Tower_SkillConfig> sd, Ref<Tower_BaseUnit> target,
                              List<Ref<Tower_BaseUnit>>, Callback<void()>) {
    if (!target) return;
    target->AddBuffs(sd);
    const int damage = HitDamage(sd);
    if (damage == 0) return;
    const bool crit = DrawCrit();
    const float factor = object->GetComponent<Tower_BaseBullet>() ? AtkDamage : 1;
    target->Damage(Share(factor, Whole(damage * (crit ? 2. : 1.))), crit ? 3 : 0, 1, false);
}

void Tower_BaseUnit::Damage(int value, int crit, int colorIndex, bool) {
    if (IsDespawn) return;  // a slain boss stays in the list of monsters
    Data.HP = std::min(Whole(double(Data.HP) - value), Data.MaxHP);
    if (auto hud = Tower_Hud::Instance) hud->FlyHp(hp_point, Data.HP, Data.MaxHP, value, crit, 1, 0, colorIndex, 0);
    if (Data.HP > 0) return;
    Data.HP = 0;
    killHandle();
}

void Tower_BaseUnit::killHandle() {
    const auto gone = [this] {
        if (DeadRes) Tower_EffectManager::PlayEffect(Ref(this), DeadRes->name(), {}, 1, true, 1, false);
        Despawn();
    };
    PlayAni(Tower_AniType::Dead, gone, false, Tower_AniType::None, 1);
}

void Tower_BaseUnit::Despawn() {
    if (IsDespawn) return;
    Timers::Cancel(m_timer);
    RemoveAllBuff(false);
    IsDespawn = true;
    ++m_lives;
    if (auto hud = Tower_Hud::Instance) hud->Despawn(hp_point);
    if (PoolMgr::Instance) PoolMgr::Instance->Despawn(transform);
    else Destroy(object);
}

// ---- buffs -----------------------------------------------------------------------------------------------------------------------

void Tower_BaseUnit::AddBuffs(const SharedRef<Tower_SkillConfig>& sd) {
    if (sd)
        for (auto& buff : sd->BuffList) AddBuff(buff);
}

// One of each type: neither a stronger nor a longer one takes its place.
void Tower_BaseUnit::AddBuff(const Tower_BuffConfig& data) {
    if (IsDespawn || GetBuffType(data.Type)) return;
    auto buff = std::make_shared<Tower_BuffData>(Tower_BuffData{.ID = data.ID,
                                                                .Type = data.Type,
                                                                .TotalTime = data.LastTime,
                                                                .TotalDamageTime = data.HandleTime,
                                                                .BuffConfig = data,
                                                                .EffectGO = {},
                                                                .Value = data.Value});
    BuffList.Add(buff);
    if (data.HandleTime == 0) buffHandle(buff, true);
    addBuffEffect(buff, true, false);
}

SharedRef<Tower_BuffData> Tower_BaseUnit::GetBuffType(Tower_BuffType type) const {
    for (auto& buff : BuffList)
        if (buff && buff->Type == type) return buff;
    return {};
}

void Tower_BaseUnit::updateHandle() {
    constexpr float Tick = 1;
    if ((m_buffTime += Time::frameTime()) < Tick) return;
    m_buffTime = 0;
    for (int i = BuffList.count() - 1; i >= 0; --i) {
        if (i >= BuffList.count()) continue;  // its damage was the end of the unit, and of all buffs
        auto buff = BuffList[i];
        if ((buff->CurrentDamageTime += Tick) >= buff->TotalDamageTime) {
            buff->CurrentDamageTime = 0;
            buffHandle(buff, true);
        }
        if ((buff->CurrentTime += Tick) >= buff->TotalTime) RemoveBuff(buff->ID);
    }
}

void Tower_BaseUnit::buffHandle(SharedRef<Tower_BuffData> bd, bool add) {
    if (bd->Type == Tower_BuffType::MoveSpeedDown) m_moveSpeedScale = add ? bd->Value : 1;
    if (bd->Type == Tower_BuffType::AtkSpeedUp) atkSpeedUpHandle(bd, add);
    if (bd->Type != Tower_BuffType::LastDamage || !add) return;
    if (const int damage = Share(bd->Value, Data.MaxHP); damage > 0) Damage(damage, 0, 1, false);
}

void Tower_BaseUnit::addBuffEffect(SharedRef<Tower_BuffData> bd, bool add, bool destroy) {
    if (!add) {
        const auto effect = std::exchange(bd->EffectGO, nullptr);
        return destroy ? DestroyNow(effect) : ToPool(effect);
    }
    if (!bd->BuffConfig.ShowRes) return;
    auto effect = bd->EffectGO = Spawn(bd->BuffConfig.ShowRes->name());
    if (!effect) return;
    effect->transform->SetParent(transform);
    effect->transform->localPosition({});
    effect->transform->rotation({});
    effect->transform->localScale(Vector3::one);
}

void Tower_BaseUnit::RemoveBuff(int id) {
    for (int i = 0; i < BuffList.count(); ++i)
        if (BuffList[i]->ID == id) {
            auto buff = BuffList.Take(i);
            buffHandle(buff, false);
            return addBuffEffect(buff, false, false);
        }
}
void Tower_BaseUnit::RemoveAllBuff(bool destroy) {
    while (!BuffList.empty()) {
        auto buff = BuffList.Take(BuffList.count() - 1);
        if (!destroy) buffHandle(buff, false);
        addBuffEffect(buff, false, destroy);
    }
}

}
