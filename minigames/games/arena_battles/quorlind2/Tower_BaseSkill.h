#pragma once
#include "minigames/games/arena_battles/quorlind2/Tower_BaseBullet.h"

// Skills. A cast is a copy of the skill's template: it acts as soon as it stands, and is gone.
namespace Quorlind2 {

class Tower_BaseSkill : public Component {
public:
    SharedRef<Tower_SkillConfig> SkillConfig;
};

// Every tower gets its buffs.
class Tower_Skill1 : public Tower_BaseSkill {
public:
    void Start() override;
};

// Bombs fall one after the other.
class Tower_Skill2 : public Tower_BaseSkill {
public:
    List<Ref<SceneObject>> BoomGOList, HitGOList;  // each bomb, and its blast

    void Start() override;
    void Land(int i);
};

// Every monster that has come near enough gets its buffs and takes its damage.
class Tower_Skill3 : public Tower_BaseSkill {
public:
    void Start() override;
};
class Tower_Skill4 : public Tower_Skill3 {};

// Puts a summon on a free one of its places: a striker, a mine, a burning field.
class Tower_SummonSkill : public Tower_BaseSkill {
public:
    void Start() override;
};
class Tower_Skill5 : public Tower_SummonSkill {};
class Tower_Skill6 : public Tower_SummonSkill {};
class Tower_Skill8 : public Tower_SummonSkill {};

// Sends a shuttle to and fro.
class Tower_Skill7 : public Tower_BaseSkill {
public:
    List<Ref<Transform>> PosList;  // left and right, far and near

    void Start() override;
};

// ---- what they leave on the field ------------------------------------------------------------------------------------------------

class Tower_Summon : public Component {
public:
    SharedRef<Tower_SkillConfig> SkillConfig;

    virtual void Init(SharedRef<Tower_SkillConfig> config) { SkillConfig = config; }

protected:
    bool Hurt(Ref<Tower_BaseUnit> monster);    // false: it is too weak for that
    bool Strike(Ref<Tower_BaseUnit> monster);  // with the skill's buffs as well
    void StrikeAround(Vector3 middle, float range, bool showHits);
};

// Strikes all around it whenever its animation says so.
class Tower_Skill5Script : public Tower_Summon {
public:
    float DamgeRange = 2;

    void UseSkill() { StrikeAround(transform->position(), DamgeRange, true); }
};

// Goes off under the first monster.
class Tower_Skill6Script : public Tower_Summon {
public:
    float Distance = 0.5f;
    float DamgeRange = 2;

    void OnEnable() override;
    void Update() override;
    void UseSkill();

private:
    bool m_dispose = false;  // it has gone off
    float m_time = 0;
};

class Tower_Skill7Script : public Tower_Summon {
public:
    float DamgeRange = 1;
    List<Vector3> PosList;

    void Fire();
    void moveTo(Vector3 pos, bool isLeftPos);
    Vector3 getLeftRandomPos() const;
    Vector3 getRightRandomPos() const;
    void Update() override;

private:
    PassedMonsters m_passed;
};

// A part of the field that burns whoever steps on it.
class Tower_Skill8_1Script : public Tower_Summon {
public:
    void OnTriggerEnter(Ref<Collider> other) override;

private:
    FirstTouch m_touch;
};

class Tower_Skill8Script : public Tower_Summon {
public:
    List<Ref<Tower_Skill8_1Script>> Skill8_1List;

    void Init(SharedRef<Tower_SkillConfig> config) override;
};

}
