#pragma once
#include "engine/animation/animator.h"
#include "engine/draw/text-mesh.h"
#include "minigames/games/arena_battles/quorlind2/Kit.h"

// What towers, monsters and bullets share: statistics, damage, buffs, animation, and the way back to the pool.
namespace Quorlind2 {

enum class Tower_AniType { None, Idle, Move, Hit, Attack, Skill, Dead };
enum class Tower_UnitType { Tower, Monster };
enum class Tower_TowerType { Type1, Type2 };
enum class Tower_MonsterType { Type1, Type2 };
enum class Tower_SkillUseFromType { Tower, Bullet, Monster };
enum class Tower_ActiveType { None, BulletHit, MonsterAttack, PlayerClickUse };
enum class Tower_BuffTargetType { Target, Self };
enum class Tower_BuffType {
    None,
    LastDamage,     // takes a share of the greatest HP each time
    AtkSpeedUp,     // scales the time between a tower's shots
    MoveSpeedDown,  // scales a monster's speed
};
enum class Tower_SkillType {
    None,
    UseSkill1,  // two that are paid for with gems at each use
    UseSkill2,
    AutoSkill1,  // the boosters: one of them goes off by itself
    AutoSkill2,
    AutoSkill3,
    AutoSkill4,
    AutoSkill5,
    AutoSkill6,
    OutSkill1,  // permanent upgrades: attack speed, damage of bullets, gold
    OutSkill2,
    OutSkill3,
};

struct Tower_UnitData {
    int ID = 0, UnitID = 0;
    int Type = 0, SubType = 0;  // only towers with the same are lit up as partners
    bool IsBoss = false;
    std::string Icon;
    int Level = 0;
    int HP = 500, MaxHP = 500;
    int Atk = 100;
    float Crit = 2500;  // in 10000 hits
    float DamageScale = 1;
    float AttackCD = 2;  // seconds between two shots
    float AttackRange = 10;

    void Copy(const Tower_UnitData& other) { *this = other; }
    void Init() {}
};

struct Tower_BuffConfig {
    int ID = 0;
    Tower_BuffType Type = Tower_BuffType::None;
    Tower_BuffTargetType TargetType = Tower_BuffTargetType::Target;
    Ref<SceneObject> ShowRes;  // stands on the unit
    float LastTime = 0;        // seconds
    float HandleTime = 0;      // between two applications; 0: also at once
    float Value = 0;
};

// A buff at work.
struct Tower_BuffData {
    int ID = 0;
    Tower_BuffType Type = Tower_BuffType::None;
    float CurrentTime = 0, TotalTime = 1;
    float CurrentDamageTime = 0, TotalDamageTime = 1;  // since it was applied, and between two times
    Tower_BuffConfig BuffConfig;
    Ref<SceneObject> EffectGO;
    float Value = 0;
};

struct Tower_SkillConfig {
    int ID = 0;
    Tower_SkillType Type = Tower_SkillType::None;
    Ref<SceneObject> ShowRes, HitRes;  // what it summons; the effect on whom it hits
    std::string Icon;
    float DamageScale = 1;  // of an upgrade: per cent for each level
    int GemCost = 0;
    float CD = 10;    // seconds between two casts
    int Number = 10;  // most summons at a time; a reach; how fast an upgrade grows dearer
    std::string Des;  // the number of its text
    List<Tower_BuffConfig> BuffList;
};

// A unit's model, which plays states by their names.
class Tower_DisplayObject : public Component {
public:
    Ref<engine::Animator> Animator;
    std::string m_lastAni;
    double m_lastTime = 0;  // on the real clock

    const std::string& LastAni() const { return m_lastAni; }
    void PlayAni(const std::string& aniName, float speed, bool canSame, bool loop);
    float GetAniLength(const std::string& aniName) const;
    void StopAni();
    void StartAni();
    void OnDisable() override { m_lastAni.clear(); }  // from the pool it comes with its first state
};

class Tower_BaseUnit : public Component {
public:
    Tower_UnitData TempData;  // of its template, at level 1
    Tower_UnitData Data;      // now
    Ref<Transform> hp_point, hit_point, fire_point;
    Ref<TextMesh> tmp_lv;
    Ref<SceneObject> DeadRes;
    bool IsDespawn = true;  // parked in the pool
    List<SharedRef<Tower_BuffData>> BuffList;
    std::map<std::string, int> EffectDic;  // effects on it that must not be doubled
    Ref<SceneObject> RotRootGO;            // what turns to a target; none: the whole unit
    Ref<Tower_DisplayObject> m_displayOjb;
    float AtkSpeed = 1, AtkDamage = 1;  // by the upgrades

    virtual void Init(Tower_UnitData data, Tower_AniType aniType, Callback<void()> callBack);
    virtual void UseSkill(Tower_SkillUseFromType fromType, Tower_ActiveType autoActiveType, SharedRef<Tower_SkillConfig> sd,
                          Ref<Tower_BaseUnit> target, List<Ref<Tower_BaseUnit>> targetList, Callback<void()> callBack);
    virtual void killHandle();
    virtual void atkSpeedUpHandle(SharedRef<Tower_BuffData>, bool /*add*/) {}
    virtual void updateHandle();  // the tick of its buffs
    virtual void Despawn();

    void Damage(int value, int crit, int colorIndex, bool isBossAtk);
    void LookAt(Vector3 pos, float time);
    void PlayAni(Tower_AniType ani, Callback<void()> callBack, bool canSame, Tower_AniType nextAni, float speed);
    float GetAniLength(Tower_AniType ani) const;
    void StopAni();
    void StartAni();

    void AddBuff(const Tower_BuffConfig& data);
    void AddBuffs(const SharedRef<Tower_SkillConfig>& sd);
    void RemoveBuff(int id);
    void RemoveAllBuff(bool destroy);
    SharedRef<Tower_BuffData> GetBuffType(Tower_BuffType type) const;
    void buffHandle(SharedRef<Tower_BuffData> bd, bool add);
    void addBuffEffect(SharedRef<Tower_BuffData> bd, bool add, bool destroy);

protected:
    // This unit's damage before its level's luck, and whether luck doubles it.
    int HitDamage(const SharedRef<Tower_SkillConfig>& sd) const;
    bool DrawCrit() const;

    Timers::Handle m_timer = 0;  // a tower's next shot, the end of a bullet's flight
    float m_buffTime = 0;
    float m_atkCDScale = 1, m_moveSpeedScale = 1;  // by buffs
    Tower_AniType m_lastAni = Tower_AniType::None;

private:
    int m_lives = 0;  // a delay of an earlier one does nothing
};

}
