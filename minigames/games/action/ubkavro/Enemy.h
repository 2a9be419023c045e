#pragma once
#include "minigames/games/action/ubkavro/KeyRoles.h"
#include "minigames/games/action/ubkavro/Tables.h"

namespace DezoroRevo::UbKavro {

// An enemy or a boss. Walks, fires a burst, rests, and steers the bullets that it has fired.
class Enemy : public Role {
public:
    int m_enemyId = 1;    // its row, of the enemies or of the bosses
    int m_ennemyNub = 1;  // its kind: 1 to 26, bosses 27 to 29
    Vector3 isMoveDir;    // where it wanders: x and y stand for east and north
    float m_bulletFequency = 0;
    float m_meleeFrequency = 2;  // seconds between its blows
    bool m_isMelee = true;       // the next one is ready
    List<Ref<Bullet>> m_selfBulletsList;
    float m_growSeepd = 0;    // of a dash, which slows down
    Vector3 curveStartPos;    // of its lobbed shot
    Vector3 m_EnemyRotation;  // from the hero to it, when it last fired
    Vector3 controllerUp;
    Ref<Transform> cursor;  // the marker under it

    void InitData(int index, const List<SharedRef<TBEnemyConfig>>& rows);
    void InitHp(int hp) { m_roleHP = m_curRoleHP = float(hp); }
    void InitBossData(int bossId, int levelId);

    void InitPos(Ref<SceneObject> obj, Vector3 pos) override;
    void HurtController(int damage) override;
    void Move(Vector3 dir) override;
    void SwitchEffect() override {}
    void SwitchActionAnim() override;
    bool Shoot() override;  // ends a volley
    void Destory() override;

    void BulletMovement(Ref<Bullet> bullet);
    void RotateBullet(Vector3 dir, Ref<Bullet> bullet);
    void RotateShadow(Vector3 point);  // shows the marker, away from there
    static Vector3 RangeEnemy();

    bool IsBoss() const { return m_ennemyNub > 26; }
    SharedRef<TBEnemyConfig> Row() const { return TBMEnemyConfig::I()->GetDataById(m_enemyId); }

private:
    template<class Record> void Take(const Record& row);
    void Act(RolesAction action);
    void Walk(Vector3 dir);
    void Strike();
    bool BulletRay(Ref<Bullet> bullet, Vector3 dir);
    bool SpinBulletRay(Ref<Bullet> bullet, Vector3 dir, float angle);
    bool RunEnemyBulletRay(Ref<Bullet> bullet, Vector3 dir, float speed);
    bool HitHero(Ref<Bullet> bullet);
    bool Resolve(Ref<Bullet> bullet, const RaycastHit& hit);
    void QuardaticBezier(Ref<Bullet> bullet);
    static Routine InvokIdle(Ref<Enemy> enemy);
    static Routine InvokMove(Ref<Enemy> enemy);
    static Routine InvokShoot(Ref<Enemy> enemy);
    static Routine InvokMelee(Ref<Enemy> enemy);
};

}
