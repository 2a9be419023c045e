#pragma once
#include "engine/animation/animator.h"
#include "engine/physics/navigation.h"
#include "minigames/games/app_shell_b/harvonet/HarvonetEnter.h"

namespace HarvonetEnter {

class BossItemView;

// Says whether an enemy has a weapon. Without it he has one.
class HoldWeaponProxy : public Component {
public:
    bool IsHodeWeapon = true;
};

enum class EnemyState { None, Idle, ChasePlayer, HitFly, Attack, Dead };

// Runs after the fighter when he comes near, and kills him by a touch. The first hit fells him, and his weapon is there to be taken.
class EnemyItemView : public Component {
public:
    static constexpr float MOVE_SPEED = 2, CHECK_RADIUS = 8;
    EnemyState State = EnemyState::None;

    void SetData();
    void m_Update();
    void GetBeat(const std::string& weaponType);
    void SetDoll(bool active);  // limp, and thrown away from the fighter
    void Hit();
    void Clear();

private:
    void SwitchState(EnemyState state);
    void SetAnim(const char* shown);
    void SetHitFly();
    void SetDead();
    void HitFlown();
    void OnBlast();
    void OnEnemyWin();

    Ref<Animator> anim;  // of the child "man"
    Ref<NavAgent> agent;
    Ref<SceneObject> enemyUseWeapon;  // none: he has none
};

class EnemyMgr : public Singleton<EnemyMgr> {
public:
    List<Ref<EnemyItemView>> ItemViewList;

    Ref<BossItemView> BossItem() const { return bossItem; }
    void Init() override;
    void Clear() override;
    void Refresh();
    void m_Update();

private:
    void OnGeatBeat(const std::string& weaponType, Ref<SceneObject> enemy);
    void OnShowBoss();

    Ref<BossItemView> bossItem;
};

}
