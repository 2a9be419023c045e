#pragma once
#include "engine/draw/lines.h"
#include "engine/physics/physics.h"
#include "minigames/games/arena_battles/quorlind2/Tower_BaseUnit.h"

namespace Quorlind2 {

class Tower_BaseMonster;

// Of the monsters that something touches in one frame only the first counts.
class FirstTouch {
public:
    Ref<Tower_BaseMonster> MonsterOf(const Ref<Collider>& other);

private:
    int m_frame = -1;
};

// Flies straight on with its tower's statistics, and hits the first monster that it touches.
class Tower_BaseBullet : public Tower_BaseUnit {
public:
    Ref<SceneObject> BulletHitRes;
    float FlyTime = 2;
    Ref<RigidBody> Rigidbody;

    virtual void Fire();  // its tower gives it speed afterwards
    void Despawn() override;
    void OnTriggerEnter(Ref<Collider> other) override;
    void OnCollisionEnter(const Collision& other) override { OnTriggerEnter(other.collider); }  // a solid one

protected:
    void Hit(Ref<Tower_BaseUnit> monster);
    bool m_hasFire = false;

private:
    FirstTouch m_touch;
};

// Hits all monsters around the one that it touches.
class Tower_BoomBullets : public Tower_BaseBullet {
public:
    float DamgeRange = 2;

    void UseSkill(Tower_SkillUseFromType fromType, Tower_ActiveType autoActiveType, SharedRef<Tower_SkillConfig> sd,
                  Ref<Tower_BaseUnit> target, List<Ref<Tower_BaseUnit>> targetList, Callback<void()> callBack) override;
};

// The monsters that something passes through: each is hit once until it is left behind.
class PassedMonsters {
public:
    Ref<Tower_BaseUnit> Next(Vector3 at);  // one that has just come within reach; one a frame
    void Clear() { m_hasHitMonster.clear(); }

private:
    List<Ref<Tower_BaseUnit>> m_hasHitMonster;
};

// Passes through the monsters, and hits each that it comes near.
class Tower_LaserBullets : public Tower_BaseBullet {
public:
    void Fire() override;
    void Update() override;

private:
    PassedMonsters m_passed;
};

// The lightning between a tower and its target.
class Tower_RayBullets : public Tower_BaseBullet {
public:
    float detail = 1;         // bends smaller than this are not divided further
    float displacement = 15;  // of the first bend
    Vector3 startPos, endPos;
    float yOffset = 0;

    void Awake() override { _lineRender = object->GetComponent<LineRenderer>(); }
    void Update() override;
    void Play(Vector3 start, Vector3 end);
    void Play(Ref<Transform> startTF, Ref<Transform> endTF);  // and follows them
    void CollectLinPos(Vector3 startPos, Vector3 destPos, float displace);

private:
    void Bend(Vector3 from, Vector3 to, float displace, int depth);

    Ref<LineRenderer> _lineRender;
    List<Vector3> _linePosList;
    Ref<Transform> m_startTF, m_endTF;
};

}
