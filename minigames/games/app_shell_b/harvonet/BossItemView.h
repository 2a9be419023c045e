#pragma once
#include "engine/animation/animator.h"
#include "engine/physics/navigation.h"
#include "minigames/games/app_shell_b/harvonet/HarvonetEnter.h"

namespace HarvonetEnter {

// The giant at the end of a road: slow, deadly, and worth a hundred weapons.
class BossItemView : public Component {
public:
    static constexpr float WAIT_TIME = 3, MAX_HP = 100, MOVE_SPEED = 2;

    void SetData();
    void m_Update();
    void ShowBoss();
    float GetBossBlood() const { return curHP / MAX_HP; }
    void SetChasePlayer();
    void ShowHP() { shell.SendMsg(SendType::ShowBossHP, true); }
    void Hit();
    void Beaten();

private:
    void ChasePlayer();
    void SetAnim(const std::string& trigger);
    void OnBossAttacked();
    void OnEnemyWin();
    void Fell();

    Ref<NavAgent> agent;
    Ref<Animator> animator;   // of the child "karrowen"
    Ref<Transform> HPRootTF;  // above his head
    std::string lastAnimName;
    float waitTimer = 0;  // since he came
    float curHP = MAX_HP;
    bool isDead = false;
};

}
