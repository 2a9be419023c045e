#pragma once
#include "minigames/games/app_shell_b/vombril/Enemies.h"

namespace VombrilEnter {

// An enemy's bullet. It hurts the fighter once, and flies on until its time is over.
class BulletItemView : public Object {
public:
    ItemState State = ItemState::None;
    BulletType Type{};

    void Take(Ref<SceneObject> item, BulletType type);
    void SetData(Ref<Transform> muzzle, Vector3 direction, Ref<EnemyItemView> shooter);
    void ClearData();
    void Update();

protected:
    void Launch(const Ref<Transform>& muzzle);
    bool Hits(const Collision& c);  // a body, for the first time
    void Push(Vector3 force) { rb->AddForce(force); }
    virtual void OnCollision(const Collision& c);

    Ref<Transform> Trans;
    Ref<RigidBody> rb;
    Vector3 dir;
    float moveTime = 2;
    int Damage = 0;

private:
    Ref<TrailRenderer> trailRenderer;  // may be absent
    Tween aimed;
    float curTime = 0;
    bool isHit = false;
};

// The fighter's own.
class BulletPlayerItemView : public BulletItemView {
public:
    void SetData(Ref<Transform> muzzle, Vector3 direction, Ref<PlayerItemView> fighter);

protected:
    void OnCollision(const Collision& c) override;
};

// The ball of a trap.
class BulletTrapItemView : public BulletItemView {
public:
    void SetData(Ref<Transform> muzzle, int damage);

protected:
    void OnCollision(const Collision& c) override;
};

class BulletMgr : public Singleton<BulletMgr> {
public:
    void Init() override;
    void Clear() override { bulletList.clear(); }
    void Update();

private:
    template<class T> Ref<T> Idle(BulletType type, const std::string& name);
    void CreateBullet(BulletType type, Vector3 direction, Ref<Transform> muzzle, Ref<EnemyItemView> shooter);
    void CreatePlayerBullet(BulletType type, Vector3 direction, Ref<Transform> muzzle, Ref<PlayerItemView> fighter);
    void CreateTrapBullet(BulletType type, Ref<Transform> muzzle, int damage);
    void OnRestartGame();

    List<Ref<BulletItemView>> bulletList;  // of all kinds, idle ones too
};

}
