#pragma once
#include "engine/animation/animator.h"
#include "engine/physics/physics.h"
#include "minigames/games/races_and_runners/zelvorin/monsters/Boss.h"
#include "minigames/games/races_and_runners/zelvorin/player/PlayerController.h"

namespace ZelvorinEnter {

// A monster that runs away along the lanes when the hero comes near. A hit makes it sprint; without hit points it is caught.
class AbstractMonsterAI : public Component {
public:
    enum class ForwardMode { Idle, Run, Spurt, TurnAround };
    enum class UpDownMode { None, JumpUp, Dropping };
    enum class State { normal, accelerate, slowDown, spurt };

    ForwardMode _forwardMode = ForwardMode::Idle;
    UpDownMode _updownMode = UpDownMode::None;
    State state = State::normal;
    int runSpeed = 15;
    float VerticalSpeedStart = 20;  // factor of a jump
    Ref<Animation> anim;
    Ref<SceneObject> toGroundEffectGo, addEffect;
    Ref<Transform> toGroundTrans;
    int ContinuousHorizInput = 3;  // how many changes of lane may wait
    float fixTurnTimer = 0.2f;     // seconds that one takes
    int igniteDistance = 50;       // it wakes up when the hero is so near
    Ref<Transform> WeaponAreaBaseTransform;
    Vector3 WeaponArea{4, 8, 80};
    Ref<Transform> hitEffectTransform, DieEffectTransform, textTransform;
    int hp = 3, totalHP = 0;
    bool isDie = false;
    Ref<SceneObject> DieEffect, hpGo, hpMode;
    float percenAcce = 1.3f, acceTime = 2;  // of a sprint

    void HitBehavior(int cutNum, Ref<SceneObject> hitEffect, Ref<SceneObject> dieEffect);
    virtual void CutHp(int cutNum, Ref<SceneObject> hitEffect, Ref<SceneObject> dieEffect);
    void Jump(float SpecifiedVerticalSpeed);
    void Downslide();
    void StartSpurt() { StartRoutine(StopSpurt(1.5f)); }
    void DealWithInput(InputMove direction);
    void AddNewHorizInput(int v);
    void SetState(State v) { state = v; }
    void SwitchForwardMode(ForwardMode v) { _forwardMode = v; }
    float GetCurrentSpeed() const;
    bool CheckAvatarInWeaponArea(Vector3 position) const;

    void OnEnable() override;
    void Start() override;
    void Update() override;

protected:
    static constexpr float Gravity = 70;

    AbstractMonsterAI() = default;
    float DistanceAhead() const;  // of the hero
    void StopRunning();           // and wait for the hero
    void CoinEffect();
    virtual void EndAccelerate() {}
    virtual void UpdateBehiv() {}
    virtual bool HasBar() const { return true; }

    int TargetPosIdx = 0, PrevPosIdx = 0;  // lanes
    bool isAccelerate = false;

private:
    void CrossFade(const std::string& animName, const std::string& next = "", float fade = 0.3f);
    void UpdateSteer();
    void UpdateSpeedAndPosition();
    void Die(Ref<SceneObject> dieEffect);
    Routine StopSpurt(float spurtTime);

    std::deque<int> HorizInputQueue;
    bool turning = false;
    float TurningTimer = 0, accelerateTime = 0, VerticalSpeed = 0;
    bool VerticalInited = false;
};

// On foot. It is tired after a sprint, until the hero is close again.
class MonsterRunAI : public AbstractMonsterAI {
public:
    int minChaseDistance = 20;
    void CutHp(int cutNum, Ref<SceneObject> hitEffect, Ref<SceneObject> dieEffect) override;

protected:
    void EndAccelerate() override {
        state = State::slowDown;
        isAccelerate = false;
    }
    void UpdateBehiv() override;
};

// In a car: stays on the hero's lane and throws things back.
class MonsterCarRunAI : public AbstractMonsterAI {
public:
    Ref<SceneObject> projectileObjec;
    float fireInterval = 3, turnInterval = 3;

protected:
    void EndAccelerate() override {
        state = State::slowDown;
        isAccelerate = false;
    }
    void UpdateBehiv() override;

private:
    float cdTime = 3, cdTurn = 3;
};

// Stops after each sprint, and loses gold.
class MonsterThiefAI : public AbstractMonsterAI {
public:
    int num = 3;  // at every so many-th hit
    void CutHp(int cutNum, Ref<SceneObject> hitEffect, Ref<SceneObject> dieEffect) override;

protected:
    void EndAccelerate() override { StopRunning(); }
    bool HasBar() const override { return false; }

private:
    int shotNum = 0;
};
class MonsterCarThiefAI : public AbstractMonsterAI {
protected:
    void EndAccelerate() override { StopRunning(); }
};

// An older kind, which can't be hurt: after a sprint it is tired, or waits.
class MonsterAI : public AbstractMonsterAI {
public:
    bool isSlowDown = false;
    Ref<SceneObject> projectileObjec;

    void OnEnable() override {}
    void CutHp(int, Ref<SceneObject>, Ref<SceneObject>) override {}

protected:
    void EndAccelerate() override {
        if (!isSlowDown) return StopRunning();
        state = State::slowDown;
        isAccelerate = false;
    }
    void UpdateBehiv() override;  // a key throws something
};

// The place before a monster in which the hero is told to be near. Nothing asks it.
class AttackTrigger : public Component {
public:
    Ref<Transform> areaBaseTransform;
    Vector3 weaponArea{4, 8, 1};
    bool Triggered = false;
    void OnEnable() override { Triggered = false; }
    void Update() override;
};

// Tells a lane monster that passes what to do: one of these.
class AICtrItem : public Component {
public:
    List<InputMove> inputs;
    void OnTriggerEnter(Ref<Collider> other) override;
};

// What a car throws. It does no harm.
class monsterBullet : public Component {
public:
    float force = 20, lifetime = 3;
    void OnEnable() override { StartRoutine(End()); }
    void Update() override { transform->Translate({0, 0, -force * Time::frameTime()}); }

private:
    Routine End();
};

}
