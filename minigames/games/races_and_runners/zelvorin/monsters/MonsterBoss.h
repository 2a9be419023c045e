#pragma once
#include "minigames/games/races_and_runners/zelvorin/monsters/Monster.h"

namespace ZelvorinEnter {

// A fan on the ground that fills up until the blow lands.
class AttackSector : public Component {
public:
    float rayCastAngle = 30, sectorUnit = 15;  // of the fan, and of a slice
    Ref<SceneObject> rayCastSectorGo;          // a slice; its first child grows

    void StartScaleChange(float fillTime, float scale);
    void OnEnable() override;
    void Update() override;

private:
    void Fill(float share);

    List<Ref<Transform>> fillList;
    bool built = false, isStart = false;
    float curTime = 0, totalTime = 0;
};

struct BossAttackInfo {
    float handsUpTimer = 1.5f;  // of the warning
    float rayCastAngle = 60, rayCastRadius = 15;
    int rayCastStep = 6;
    Ref<SceneObject> warningCircles;  // with the fan
    Ref<AnimationClip> attackClips;
    Ref<SceneObject> attackEffect;
    Ref<Transform> attackPos;
    Ref<Animation> otherAni;  // another part that moves along
    Ref<AnimationClip> otherAniClips;
};
struct AttackCompose {
    int attackID = 0;
    float intervalTime = 3;  // until the next one
};

// The lord of the arena. It strikes in a fixed order; now and then it breaks out. Each turn of the ground takes its face off the hero.
class MonsterBoss : public Monster {
public:
    List<BossAttackInfo> attaclInfos;
    List<AttackCompose> attackCompose;
    Ref<Transform> areaTrans;  // where its fan begins
    float maxDistance = 40;
    float totalRotateTime = 4;
    float hpWarningPercent = 0.25f, intervalPercent = 0.75f;  // badly hurt, it strikes more often
    Ref<Transform> attackEffectParent;
    Ref<SceneObject> diceBoxGo, showTimeEffect;
    Ref<AnimationClip> readlyClip;
    float waitReadyTime = 3;
    float outBreakCd = 30;
    int outBreakAttackId = 0;
    Ref<Material> bossMat;
    Color normalColor, beAttackColor;
    Ref<AudioClip> attackClips_boss;

    bool IsWarningHp() const { return float(hp) / float(std::max(totalHP, 1)) <= hpWarningPercent; }
    void ReSetRotateTime(float angle, float totalTime);

    void InitData() override;
    void CutHp(int cutNum, Ref<SceneObject> hitEffect = {}, Ref<SceneObject> dieEffect = {}) override;
    void Die(Ref<SceneObject> dieEffect, Callback<void()> cb = {}) override;
    void OnDisable() override;
    void Update() override;

private:
    const BossAttackInfo& Present() const { return attaclInfos[attackId]; }
    void HideMarks();
    void Attack();
    Routine Strike();
    bool MonsterRayCast() const;
    void Rotate();
    Routine Wake();
    void TwinkleColor();
    void Gone();
    void ClampAttack() { attackId = std::clamp(attackId, 0, std::max(attaclInfos.count() - 1, 0)); }

    bool isAttacking = false, isFirstEnter = false, isStartAttack = false;  // winds up; is awake; fights
    float attackCd = 0, curOutBreakCd = 0, curRotateTime = 0;
    int attackId = 0, attackNumber = 0;  // which attack; the place in their order
    Quaternion targetQuaternion, lastQuaternion;
};

// Turns the arena under the hero. Turns add up.
class DiskControl : public Component {
public:
    Ref<Transform> roadCenter;

    void RoadRotate(float angle, float rotateTime);
    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;
    void Update() override;

private:
    float curRotateTime = 0, totalRotateTime = 0;
    Quaternion targetQuaternion, startQuaternion;
};

}
