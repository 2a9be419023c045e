#pragma once
#include "minigames/games/app_shell_b/vombril/Fighter.h"

namespace VombrilEnter {

// An enemy with a bat, a plunger, a gun or a crossbow. It waits until the finger has moved the fighter.
class EnemyItemView : public PlayerItemView {
public:
    bool IsCanMove = true;  // false: keeps its place until the fighter is near, but shoots at any distance
    float MoveSpeed = 1;

    void Init(Ref<SceneObject> figure) override;
    void SetData(Ref<Transform> place) override;
    void ClearData() override;
    void Move() override;
    void AddListen() override;
    void SetTarget(Ref<Transform> target) override;
    void TryPunch() override;
    void OnColliderStayEvent(const Collision& c) override;
    void Death() override;
    void CreateBullet() override;

    void SetWeapon(EnemyWeaponType type) override;
    virtual void OnBreakWeapon();
    virtual void ColliderEvent(Ref<SceneObject> touched);  // by its weapon or hand
    virtual void DeathEffect() {}
    virtual bool IsContains(Ref<SceneObject> o) const { return controller->Parts().Contains(o); }

protected:
    virtual const char* AliveColor() const { return "FF5900FF"; }
    virtual void LetGo();  // of its weapon, as it dies
    static bool MayAct();
    bool isWeaponBreak = false;  // its weapon has been knocked away

private:
    Routine Recycle();
    RoutineHandle CoDelayRecycle;
};

// Holds its shield with both hands, and boxes once that is gone.
class EnemyShieldItemView : public EnemyItemView {
public:
    void TryPunch() override;
    void SetWeapon(EnemyWeaponType type) override;
    void OnBreakWeapon() override;
    void ColliderEvent(Ref<SceneObject> touched) override;
    void PutWeaponDown() override;
};

// Twice the size, with an axe in each hand.
class EnemyBossItemView : public EnemyItemView {
public:
    void Init(Ref<SceneObject> figure) override;
    void SetData(Ref<Transform> place) override;
    void ClearData() override;
    void SetBlood(int v) override { EnemyItemView::SetBlood(v * 8); }
    void AddListen() override {}
    void TryPunch() override;
    void SetWeapon(EnemyWeaponType type) override { weaponType = type; }
    void SetBloodHeigh() override { bloodGO->transform->position(BodyTR->position() + Vector3(0, 4.2f, 0)); }
    void PutWeaponDown() override;

protected:
    const char* AliveColor() const override { return "8D45F8FF"; }
    void LetGo() override {}

private:
    Ref<BossWeaponProxy> bossWeaponProxy;
};

// A turret. It falls apart when it is destroyed.
class EnemyCannonItemView : public EnemyItemView {
public:
    void Init(Ref<SceneObject> figure) override;
    void ClearData() override;
    void SetBlood(int v) override { EnemyItemView::SetBlood(int(float(v) * 0.7f)); }
    void Move() override {}
    void TryPunch() override;
    void SetWeapon(EnemyWeaponType type) override { weaponType = type; }
    void SetBloodHeigh() override {}
    void CreateBullet() override;
    bool IsContains(Ref<SceneObject> o) const override { return o->transform == BodyTR; }
    void DisActive() override;
    void DeathEffect() override;

protected:
    void LetGo() override {}

private:
    void RotateWeapon(Vector3 target);
    Ref<Transform> bulletTR;
    List<Ref<Transform>> breakList;  // its pieces
};

}
