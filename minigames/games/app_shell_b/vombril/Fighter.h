#pragma once
#include "engine/animation/tween.h"
#include "engine/ui/graphic.h"
#include "minigames/games/app_shell_b/vombril/APRController.h"
#include "minigames/games/app_shell_b/vombril/Skills.h"
#include "minigames/games/app_shell_b/vombril/Weapons.h"

namespace VombrilEnter {

// The player's fighter, and the base of all enemies. It owns a figure, strikes who comes near, and has a bar above its head.
class PlayerItemView : public Object {
public:
    RoleState State = RoleState::None;
    Ref<SceneObject> ItemGO;
    Ref<Transform> BodyTR;    // its hips: all distances are measured from there
    Ref<Transform> TargetTR;  // whom it walks or shoots at
    List<Ref<Collider>> colliderList;
    EnemyWeaponType weaponType{};
    int Damage = 10;

    virtual void Init(Ref<SceneObject> figure);
    virtual void SetData(Ref<Transform> spawn);
    virtual void ClearData();
    virtual void SetBlood(int v);
    virtual void Update();
    virtual void FixedUpdate();
    virtual void Move() {}
    virtual void AddListen();
    virtual void SetTarget(Ref<Transform> target);
    virtual void TryPunch();
    virtual void OnColliderStayEvent(const Collision& c);  // of a hand
    virtual void Death();
    virtual void DisActive();  // the figure gives way
    virtual void SetBloodHeigh() { bloodGO->transform->position(BodyTR->position() + Vector3(0, 3, 0)); }
    virtual void CreateBullet();
    virtual void PutWeaponNotDown() { controller->PunchNotDown(PunchType::Right, false); }
    virtual void PutWeaponDown() { controller->PunchDown(PunchType::Right); }

    void MoveToTarget(Vector2 dir) { Lunge(LungeOnce(dir)); }
    void MoveContinus(Vector2 dir) { Lunge(LungeOn(dir)); }
    void UseSkill(DrawType type);
    void SetBonusEffect(BonusType type);
    virtual void SetWeapon(EnemyWeaponType type);
    void BeAtk(int damage);
    void BeTrapAtk(Vector3 point, int damage, float force);

protected:
    BulletType Bullet() const;
    bool Shoots() const { return weaponType == EnemyWeaponType::Gun || weaponType == EnemyWeaponType::CrossBow; }
    bool Strikes(float interval);  // the next blow is due
    void TakeBar(const std::string& path);
    void Push(const Ref<RigidBody>& body, float force) const;  // away from itself
    void OnPunchStart() { isPunch = true; }
    void OnPunchComplete() { isPunch = false; }

    Ref<RigidBody> bodyRB;
    Ref<APRController> controller;
    Ref<SceneObject> bloodGO;  // the bar
    Ref<WeaponProxy> weaponProxy;
    Ref<ColliderProxy> colliderProxy;  // the weapon in its hand
    Skin skin;
    const char* Atk_Mask = ENEMY_LAYER;
    float radius = 1;                        // of its reach
    float totalAtkTime = 0.5f, atkTime = 0;  // between two blows; since the last
    float defaultForce = 15, defaultSpeed = 10;
    Ref<RigidBody> lastForce;  // struck last; doesn't count again for a while
    float resetForceTime = 0.25f, curResetForceTime = 0;
    bool isPunch = false;  // its hands hurt

private:
    void Lunge(Routine lunge);
    Routine LungeOnce(Vector2 dir);
    Routine LungeOn(Vector2 dir);
    void BoxForce(Vector2 dir);
    void PutDown();
    void EndStrike();
    void StopRoutines();
    Routine Shoot();
    void Cast(const char* anim, void (PlayerItemView::*atk)());
    void HideSkin(bool hidden);
    void ClearSkill();
    void OnSkill1() { StrikeRound(ParticleType::Fx_skill_1); }
    void OnSkill2();
    void OnSkill3() { StrikeRound(ParticleType::Fx_skill_3); }
    void StrikeRound(ParticleType effect);
    void OnSkillHit(Ref<SceneObject> touched);
    void OnPickUp(Ref<SceneObject> weapon);
    void OnBreakAction();
    void SetBoxSize(float size);
    void SetRightBoxSize(float size);
    void ScaleBar(float size, void (PlayerItemView::*then)());
    void OnBarShown();
    void OnBarHidden() { bloodGO->SetActive(false); }

    int m_blood = 0, originBlood = 1;
    Ref<Image> imgFill;
    Tween scaleTW;
    float curShowBloodTime = 0;  // until the bar goes
    BonusType curBonusType{};
    bool isBonusBox = false;
    float BoxSize = 1;
    List<Ref<Transform>> boxsList;  // its gloves, the left one first
    Ref<SkillProxy> skillProxy;
    Ref<PlayerAnimProxy> animProxy;
    RoutineHandle CoMove, CoDown;  // the lunge and the shot under way
};

}
