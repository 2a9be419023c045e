#pragma once
#include "engine/physics/navigation.h"
#include "minigames/games/aim_duel_arena/ophrinal/ConeOfSight.h"
#include "minigames/games/aim_duel_arena/ophrinal/Fighter.h"

namespace Ophrinal {

enum class EnemyState {
    Patrol,
    Question,  // has lost sight of the player: "?"
    Waring,    // on alert: "!"
    Atk,
    TurnToAtking,  // before the first shot
    BeAtk,         // staggers after a hit
    Retreat,       // the boss, to a point further back
};

// A guard. It walks between two points, shoots at the player in its cone, and raises the alarm over a dead guard.
class EnemyCtrl : public Fighter {
public:
    float mSpeed = 1, mHp = 9, mAtk = 50;
    int coinCount = 0;  // thrown at its death
    Ref<NavAgent> mAgent;
    Ref<ConeOfSight> mCneOfSight;
    Ref<SceneObject> mAk47;  // with "Laser", "GunEffect" and, for snipers, "AimTransform"
    Ref<SceneObject> mQuestionMark, mWarnMark, mShield;
    Vector3 mPatrol1, mPatrol2;
    Ref<ParticleSystem> fx_GunEffect;
    EnemyState mState = EnemyState::Patrol;
    Ref<SceneObject> mAtkObj;  // the player while in sight
    Vector3 mPosOfAtkObj;      // where it was seen last
    float temp_TurnToAtking = 0;
    float lastBeAtkTime = 0;
    bool deadIsBeFind = false;
    bool isBoss = false;
    float ReSet_Hp = 0;
    Vector3 ReSet_mAk47Pos, ReSet_mShieldPos;
    Quaternion ReSet_mAk47Rotate, ReSet_mShieldRotate;
    float mCurFindRateRamdom = 0, FindTimeRamdom = 0;     // on alert: until the next search, and so far
    float mCurFindEnemyRate = 0, FindEnemyTooalTime = 0;  // the same after losing sight
    float mCurFireRate = 0, mPatrolRate = 0;
    Vector3 mBack, mTar;  // the way that it turns to, and where it then walks
    float temp_Patrol = 0.1f;
    Quaternion temp_Rot;  // where the turn began
    bool isRotating = false;

    void Start() override;
    void Update() override;
    void setmStete(EnemyState s);
    void setSteteToWarn();
    void setSteteToAtk() { setmStete(EnemyState::Atk); }
    void setDeadIsFind() { deadIsBeFind = true; }
    bool checkFireRate() { return Due(mCurFireRate, 0.5f); }
    bool checkFindEnemyRate() { return Due(mCurFindEnemyRate, 2); }
    bool checkFindRateRamdom() { return Due(mCurFindRateRamdom, 2); }
    void ReSet();

    virtual void intBoss() {}
    void BeAtk(float atk, Vector3 from) override;
    virtual void atk();
    virtual void checkPatrol();
    virtual void setSteteRetreat() {}
    virtual void BossMoveToPatrol() {}

protected:
    void Die(Vector3 from, float away, float up);
    void Stagger(Vector3 from, float speed);  // after a hit that it survives
    void FaceTarget();
    void Flash();
    void TurnTo(Vector3 way, const char* clip);
    bool TurnOn(float step);  // true: it looks that way

private:
    void Look();
    void Act();
    void ShowMarks(bool question, bool warning);
    void WalkTo(Vector3 place);  // where a way leads there
    void StepOn(float near);
    Vector3 FartherPoint() const;
};

// A strike that it survives throws it back.
class EnemyVisor : public EnemyCtrl {
public:
    void BeAtk(float atk, Vector3 from) override;
};

// The same, and its shield stops strikes from the front.
class EnemyWithShield : public EnemyVisor {
public:
    void BeAtk(float atk, Vector3 from) override;
};

// Shoots bullets that can be dodged.
class EnemySniper : public EnemyCtrl {
public:
    void atk() override;
};

// Takes several strikes, and runs to another place after each.
class EnemyBoss : public EnemyCtrl {
public:
    int atkTime = 0;  // hits so far
    Vector3 Taopao1, Taopao2;

    void intBoss() override;
    void BeAtk(float atk, Vector3 from) override;
    void checkPatrol() override;
    void setSteteRetreat() override;
    void BossMoveToPatrol() override;
};

}
