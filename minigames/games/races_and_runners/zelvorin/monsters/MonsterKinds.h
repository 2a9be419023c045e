#pragma once
#include "minigames/games/races_and_runners/zelvorin/monsters/Monster.h"

// The monsters of the road. Each shows where it will strike, waits, and hurts the hero if it is still there.
namespace ZelvorinEnter {

// What an archer shoots: flies in an arc to its mark, and only looks dangerous.
class MonsterArcherShell : public Component {
public:
    Ref<SceneObject> downEffect;

    void Move(const Curve& curve, float heightest, Vector3 targetPos, float time) { StartRoutine(Fly(curve, heightest, targetPos, time)); }
    void CreateEffect() { PlaceEffect(downEffect, transform->position()); }

private:
    Routine Fly(Curve curve, float heightest, Vector3 target, float seconds);
};

// What both archers share: their marks follow the hero, stand still, and are hit.
class Bowman : public Monster {
public:
    float attackLength = 50;   // the hero is in reach
    float hintLength = 5;      // it is hit so near to the mark
    float handsUpTimer = 2;    // the marks follow for so long,
    float handsDownTimer = 1;  // and the arrow flies for so long
    Ref<SceneObject> shellGo;
    Ref<Transform> createPos;
    Curve parabolaCurve;
    float heighest = 6;

    void InitData() override;
    void CutHp(int cutNum, Ref<SceneObject> hitEffect = {}, Ref<SceneObject> dieEffect = {}) override;
    void Die(Ref<SceneObject> dieEffect, Callback<void()> cb = {}) override;
    void Update() override;

protected:
    Bowman() = default;
    virtual void ShowMarks(bool on) = 0;
    virtual Ref<Transform> Followed() const = 0;
    virtual Routine Shoot() = 0;
    void ShootShell(Vector3 target);

    bool isAttack = false;  // the marks follow

private:
    Routine Attack();
    float attackCd = 0;  // the next one not before
};

class MonsterArcher : public Bowman {
public:
    Ref<SceneObject> warningCircle;

private:
    void ShowMarks(bool on) override { warningCircle->SetActive(on); }
    Ref<Transform> Followed() const override { return warningCircle->transform; }
    Routine Shoot() override;
};

// Shoots a volley at several marks, one after the other.
class MonsterArcherAugment : public Bowman {
public:
    List<Ref<SceneObject>> warningCircle;
    Ref<Transform> circleParent;
    float hitInterval = 0.2f;

private:
    void ShowMarks(bool on) override;
    Ref<Transform> Followed() const override { return circleParent; }
    Routine Shoot() override;
    Routine Blows();
};

// Strikes all lanes but one of the outer ones.
class MonsterElite : public Monster {
public:
    float handsUpTimer = 2, attackLength = 5;
    Ref<SceneObject> warningCircles, attackEffect;
    Ref<AnimationClip> attackClips;
    Ref<Transform> attackPoss;
    Ref<AudioClip> attackClips_elite;

    void InitData() override;
    void CutHp(int cutNum, Ref<SceneObject> hitEffect = {}, Ref<SceneObject> dieEffect = {}) override;
    void Die(Ref<SceneObject> dieEffect, Callback<void()> cb = {}) override;
    void Update() override;

private:
    Routine Attack();
    bool isAttacking = false;
    float attackCd = 0;
};

// Walks up to the hero, and waits behind its kind.
class MonsterRun : public Monster {
public:
    Ref<AnimationClip> animationClip;  // of its walk
    float maxDistance = 50, minDistance = 5, moveSpeed = 5, rayLength = 10;

    void CutHp(int cutNum, Ref<SceneObject> hitEffect = {}, Ref<SceneObject> dieEffect = {}) override;
    void Update() override;

private:
    bool Blocked() const;
    void Stand();
    Routine Blow();
    bool isMove = false, isChangeStatue = false;  // walks; has walked
    float curTimer = 1.5f;
};

class MonsterSoldier : public Monster {
public:
    float attackLength = 5;

    void CutHp(int cutNum, Ref<SceneObject> hitEffect = {}, Ref<SceneObject> dieEffect = {}) override;
    void Update() override;

private:
    Routine Blow();
    float curAttackTimer = 1.5f;
};

// A chest.
class MonsterBox : public Monster {
public:
    Ref<SceneObject> boxOpenEffect;

    void CutHp(int cutNum, Ref<SceneObject> hitEffect = {}, Ref<SceneObject> dieEffect = {}) override;
    void Die(Ref<SceneObject> dieEffect, Callback<void()> cb = {}) override;
};

// Holds dice: the run waits until one is thrown.
class MonsterBoxDice : public MonsterBox {
public:
    void InitData() override;
    void Die(Ref<SceneObject> dieEffect, Callback<void()> cb = {}) override;
};

}
