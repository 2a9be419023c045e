#pragma once
#include "engine/animation/animator.h"
#include "minigames/games/races_and_runners/zelvorin/base/Tables.h"

namespace ZelvorinEnter {

// The region before a monster in which the hero has it in sight.
struct WeaponRegion {
    Vector3 least, most;
    static WeaponRegion Before(Vector3 base, Vector3 size) {
        return {{base.x - size.x / 2, base.y - 3, base.z - size.z}, {base.x + size.x / 2, base.y + size.y, base.z}};
    }
    bool Holds(Vector3 p) const {
        return p.x >= least.x && p.x <= most.x && p.y >= least.y && p.y <= most.y && p.z >= least.z && p.z <= most.z;
    }
};

// The boss that runs ahead: its life, and the waves that it throws onto the road.
class Boss : public WithInstance<Boss> {
public:
    int hp = 100, totalHp = 1;
    bool isDie = false;
    Ref<Transform> hitEffectTransform, DieEffectTransform;
    Ref<SceneObject> DieEffect, attackEf, BossBodyMesh;
    Ref<Animation> anim;
    float bodyMeshFadeTime = 1, everyThingFadeTime = 5;  // seconds from its death
    Ref<Transform> WeaponAreaBaseTransform;
    Vector3 WeaponArea{4, 8, 80};
    bool isFire = false;  // it can be shot at
    float attackAnimationSpeed = 2, vibrateTime = 1;
    Ref<Transform> textTransform;

    void CutHp(int cutNum, Ref<SceneObject> hitEffect);
    void Die();
    float ReturnHpAmount() const { return float(hp) / float(std::max(totalHp, 1)); }
    bool CheckAvatarInWeaponArea(Vector3 position) const;
    List<Vector3> GetRandomMinionPos(Vector3 basePosition, const AttackInfo& wave) const;

    void OnEnable() override;
    void Start() override { StartRoutine(Waves()); }
    void Update() override;

private:
    Routine Waves();
    Routine Daly(float seconds, Callback<void()> callback);
};

// Its entrance, its pace, its minions and its escape.
class BossBehaviour : public WithInstance<BossBehaviour> {
public:
    Ref<SceneObject> showEffect, minionEffect, bossExitEffect;
    Ref<Transform> showEffectPos;
    float EmergeDistanceMax = 200;  // kept ahead of the hero
    Ref<Animation> anim;
    float showEffectTime = 0.2f;
    Vector3 SummonMinionPosDiff;

    void Emerge();
    Routine Summon(Ref<SceneObject> minion, Vector3 position, float effectTime);
    void PlayBossRunAwaryAni();

    void Start() override { Emerge(); }
    void FixedUpdate() override;

private:
    Routine Appear();
};

// Brings the boss in when the hero passes.
class BossTrigger : public Component {
public:
    bool isTrigger = false;
    void Update() override;

private:
    Routine Arrive();
};

// The end of its road: here it has got away.
class BossEnd : public Component {
public:
    bool isTrigger = false;
    void Update() override;
};

// Lets a minion rise, or fall, into its place. Only on the road of a boss.
class ObstacleShow : public Component {
public:
    Vector3 offsetVec;  // where it starts
    float showTimer = 0.5f;
    Curve _curve;

    void OpenAnimationMove();

private:
    Routine Rise();
};

}
