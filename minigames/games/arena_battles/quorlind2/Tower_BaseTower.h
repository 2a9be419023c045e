#pragma once
#include "minigames/games/arena_battles/quorlind2/Tower_BaseBullet.h"

// The two sides: towers that stand on cells and shoot, and monsters that walk at them.
namespace Quorlind2 {

// Walks straight on; the battle is lost as soon as one reaches the line before the cells.
class Tower_BaseMonster : public Tower_BaseUnit {
public:
    void Init(Tower_UnitData data, Tower_AniType aniType, Callback<void()> callBack) override;
    void Move();
    void DespawnNotRemove();  // neither counted nor paid for
    void Despawn() override;
    void Update() override;

private:
    void Stop();
    bool m_isMoving = false;
    float m_endZ = 0;
};

// Shoots at the nearest monster, and stays with it.
class Tower_BaseTower : public Tower_BaseUnit {
public:
    Ref<SceneObject> BulletRes;
    float BulletSpeed = 8;
    int PosIndex = 0;  // of its cell
    Ref<Tower_BaseMonster> m_target;

    void Init(Tower_UnitData data, Tower_AniType aniType, Callback<void()> callBack) override;
    void atkSpeedUpHandle(SharedRef<Tower_BuffData> bd, bool add) override { m_atkCDScale = add ? bd->Value : 1; }
    void Despawn() override;
    void Update() override;
    virtual void Fire();
    void findTarget();
    void checkFire(float time);  // the next shot after so long; 0: after its usual time

private:
    float m_time = 0, m_rotTime = 0;  // since the last search, and since it turned last
};

// Holds lightning on its target in place of bullets.
class Tower_RayTower : public Tower_BaseTower {
public:
    void Fire() override;
    void updateHandle() override;
    void Despawn() override;

private:
    Ref<Tower_RayBullets> m_rayBullets;
};

}
