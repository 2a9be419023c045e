#include "minigames/games/aim_duel_arena/ophrinal/EnemyCtrl.h"
#include "engine/math/random.h"
#include "minigames/games/aim_duel_arena/ophrinal/AudioPlay.h"
#include "minigames/games/aim_duel_arena/ophrinal/Coins.h"
#include "minigames/games/aim_duel_arena/ophrinal/Hazards.h"
#include "minigames/games/aim_duel_arena/ophrinal/OphrinalEnter.h"
#include "minigames/games/aim_duel_arena/ophrinal/PlayerCtrl.h"

using namespace engine;

DESCRIBE(Ophrinal::EnemyState) { VALUES(Patrol, Question, Waring, Atk, TurnToAtking, BeAtk, Retreat) }
DESCRIBE(Ophrinal::EnemyCtrl, Ophrinal::Fighter) {
    FIELDS(mSpeed, mHp, mAtk, coinCount, mCneOfSight, mAk47, mQuestionMark, mWarnMark, mShield)
    STATE(mAgent, mPatrol1, mPatrol2, fx_GunEffect, mState, mAtkObj, mPosOfAtkObj, temp_TurnToAtking, lastBeAtkTime, deadIsBeFind, isBoss)
    STATE(ReSet_Hp, ReSet_mAk47Pos, ReSet_mShieldPos, ReSet_mAk47Rotate, ReSet_mShieldRotate)
    STATE(mCurFindRateRamdom, FindTimeRamdom, mCurFindEnemyRate, FindEnemyTooalTime, mCurFireRate, mPatrolRate)
    STATE(mBack, mTar, temp_Patrol, temp_Rot, isRotating)
    METHODS(setmStete, setSteteToWarn, setSteteToAtk, setDeadIsFind, checkFireRate, checkFindEnemyRate, checkFindRateRamdom, ReSet, intBoss,
            atk, checkPatrol, setSteteRetreat, BossMoveToPatrol)
}
DESCRIBE(Ophrinal::EnemyVisor, Ophrinal::EnemyCtrl) {}
DESCRIBE(Ophrinal::EnemyWithShield, Ophrinal::EnemyVisor) {}
DESCRIBE(Ophrinal::EnemySniper, Ophrinal::EnemyCtrl) {}
DESCRIBE(Ophrinal::EnemyBoss, Ophrinal::EnemyCtrl) { STATE(atkTime, Taopao1, Taopao2) }

namespace Ophrinal {

static std::string Written(Vector3 v) { return Format("({:.1f}, {:.1f}, {:.1f})", v.x, v.y, v.z); }

void EnemyCtrl::Start() {
    Fighter::Start();
    mAgent = GetComponent<NavAgent>();
    mPatrol1 = transform->Find("PatrolEnemy/1")->position();
    mPatrol2 = transform->Find("PatrolEnemy/2")->position();
    setmStete(EnemyState::Patrol);
    isBoss = false;
    intBoss();
    ReSet_Hp = mHp;
    ReSet_mAk47Pos = mAk47->transform->localPosition();
    ReSet_mAk47Rotate = mAk47->transform->localRotation();
    if (mShield) {
        ReSet_mShieldPos = mShield->transform->localPosition();
        ReSet_mShieldRotate = mShield->transform->localRotation();
    }
    Listen(EventDefine::EenemyWarn_Start, &EnemyCtrl::setSteteToWarn);
    Listen(EventDefine::Battle_Reset, &EnemyCtrl::ReSet);
}

void EnemyCtrl::Update() {
    if (isDead || Time::frameTime() == 0 || Level()->isChooseing) return;  // it turns and looks by frames
    Look();
    if (isRotating && TurnOn(0.007f) && !isBoss) {
        mAgent->SetDestination(mTar);
        mAtor->Play("Walk");
    }
    BossMoveToPatrol();
    Act();
}

// ---- states --------------------------------------------------------------------------------------------------------------------

void EnemyCtrl::ShowMarks(bool question, bool warning) {
    mQuestionMark->SetActive(question);
    mWarnMark->SetActive(warning);
}

void EnemyCtrl::setmStete(EnemyState s) {
    mState = s;
    if (s == EnemyState::Patrol || s == EnemyState::Atk) ShowMarks(false, false);
    else if (s == EnemyState::Question) ShowMarks(true, false);
    else if (s == EnemyState::BeAtk) lastBeAtkTime = 1;
    else if (s == EnemyState::Waring) {
        isRotating = false;
        CancelCalls();
        FindTimeRamdom = 0;
        ShowMarks(false, true);
    }
}

void EnemyCtrl::setSteteToWarn() {
    if (!isDead) setmStete(EnemyState::Waring);
}

void EnemyCtrl::Look() {
    auto seen = mCneOfSight->UpdateViewDepthBuffer();
    const bool player = seen && seen->name() == "Character";
    if (!seen || (mState == EnemyState::Atk && !player)) mAtkObj = nullptr;
    if (!seen || mState > EnemyState::Waring) return;
    if (player) {
        isRotating = false;
        CancelCalls();
        mAtkObj = seen;
        mAgent->isStopped(true);
        mPosOfAtkObj = seen->transform->position();
        temp_TurnToAtking = 0;
        mState = EnemyState::TurnToAtking;
        mAtor->Play("Aiming", -1, 0);
        CallLater("setSteteToAtk", 0.25f);
    } else if (mState != EnemyState::Waring) {
        auto body = seen->transform->parent() ? seen->transform->parent()->GetComponent<EnemyCtrl>() : nullptr;
        if (!body || !body->isDead || body->deadIsBeFind) return;
        body->setDeadIsFind();
        EventManager::Instance().Broadcast(EventDefine::EenemyWarn_Start);
    }
}

void EnemyCtrl::Act() {
    switch (mState) {
    case EnemyState::Patrol: checkPatrol(); break;
    case EnemyState::Question:
        FindEnemyTooalTime += Time::frameTime();
        if (FindEnemyTooalTime > 2) {
            LogInfo("从问号状态恢复巡逻");
            return setmStete(EnemyState::Patrol);
        }
        if (checkFindEnemyRate() && !isBoss && mAgent->HasPathTo(mPosOfAtkObj)) {
            WalkTo(mPosOfAtkObj);
            mPosOfAtkObj = LevelPart("Character")->transform->position();
        }
        StepOn(0.1f);
        break;
    case EnemyState::Waring:
        FindTimeRamdom += Time::frameTime();
        if (FindTimeRamdom > 5) {
            EventManager::Instance().Broadcast(EventDefine::EenemyWarn_Over);
            LogInfo("从警戒状态恢复巡逻");
            return setmStete(EnemyState::Patrol);
        }
        if (checkFindRateRamdom() && !isBoss) {
            LogInfo("警告巡逻");
            const int r1 = Random::Range(-1, 1), r2 = Random::Range(-1, 1);
            const Vector3 place = FartherPoint() + Vector3(float(r1), 0, float(r2));
            if (mAgent->HasPathTo(place)) WalkTo(place);
        }
        StepOn(0.3f);
        break;
    case EnemyState::Atk:
    case EnemyState::TurnToAtking:
        if (!mAtkObj) {
            setmStete(EnemyState::Question);
            FindEnemyTooalTime = 0;
        } else if (mState == EnemyState::Atk) {
            if (checkFireRate()) atk();
        } else {
            temp_TurnToAtking += 0.005f;
            const Quaternion there = Quaternion::LookRotation(mAtkObj->transform->position() - transform->position());
            transform->localRotation(Quaternion::Slerp(transform->localRotation(), there, temp_TurnToAtking));
        }
        break;
    case EnemyState::BeAtk:
        lastBeAtkTime -= Time::frameTime();
        if (lastBeAtkTime >= 0) break;
        if (isBoss) setSteteRetreat();
        else setmStete(EnemyState::Patrol);
        break;
    case EnemyState::Retreat:
        StepOn(0.5f);
        if (Vector3::Distance(mAgent->destination(), transform->position()) < 0.5f) setmStete(EnemyState::Patrol);
    }
}

// ---- walking -------------------------------------------------------------------------------------------------------------------

void EnemyCtrl::WalkTo(Vector3 place) {
    mAgent->isStopped(false);
    mAtor->Play("Walk");
    mAgent->SetDestination(place);
}

void EnemyCtrl::StepOn(float near) {
    if (Vector3::Distance(mAgent->destination(), transform->position()) > near) mAtor->Play("Walk");
}

Vector3 EnemyCtrl::FartherPoint() const {
    const Vector3 here = transform->position();
    return Vector3::Distance(mPatrol1, here) > Vector3::Distance(mPatrol2, here) ? mPatrol1 : mPatrol2;
}

void EnemyCtrl::TurnTo(Vector3 way, const char* clip) {
    mBack = way;
    temp_Patrol = 0;
    temp_Rot = transform->localRotation();
    mAtor->Play(clip, -1, 0);
    isRotating = true;
}

bool EnemyCtrl::TurnOn(float step) {
    if (Vector3::Angle(mBack, transform->forward()) < 5) {
        isRotating = false;
        return true;
    }
    temp_Patrol += step;
    transform->localRotation(Quaternion::Slerp(temp_Rot, Quaternion::LookRotation(mBack), temp_Patrol));
    return false;
}

void EnemyCtrl::checkPatrol() {
    mAgent->enabled(true);
    if (!Due(mPatrolRate, 4)) {
        if (!isRotating) StepOn(0.1f);
        return;
    }
    mTar = FartherPoint();
    TurnTo(FlatWayTo(mTar), mTar == mPatrol1 ? "Rotate R" : "Rotate L");
}

// ---- fighting ------------------------------------------------------------------------------------------------------------------

void EnemyCtrl::FaceTarget() { transform->rotation(Quaternion::LookRotation(FlatWayTo(mAtkObj->transform->position()))); }

void EnemyCtrl::Flash() {
    if (!fx_GunEffect) fx_GunEffect = mAk47->transform->Find("GunEffect")->GetComponent<ParticleSystem>();
    fx_GunEffect->Play();
}

void EnemyCtrl::atk() {
    FaceTarget();
    mAtor->Play("Shoot", -1, 0);
    AudioManager::audioPlay()->AS_HitBullet->Play();
    auto laser = mAk47->transform->Find("Laser");
    Vector3 scale = laser->localScale();
    scale.y = Vector3::Distance(mAtkObj->transform->position(), transform->position()) * 4 - 0.5f;
    laser->localScale(scale);
    mAk47->GetComponent<Animator>()->Play("Ak47Fire", -1, 0);
    mAtkObj->GetComponent<PlayerCtrl>()->BeAtk(mAtk, transform->position());
    Flash();
}

void EnemyCtrl::BeAtk(float atk, Vector3 from) {
    if (isDead) return;
    mHp -= atk;
    if (mHp < 0) Die(from, 25, 10);
}

void EnemyCtrl::Die(Vector3 from, float away, float up) {
    deadIsBeFind = isRotating = false;
    CancelCalls();
    ShowMarks(false, false);
    mAgent->enabled(false);
    FallLimp((transform->position() - from).normalized() * away + Vector3::up * up);
    mCneOfSight->object->SetActive(false);
    EventManager::Instance().Broadcast(EventDefine::FlyDollar, transform->position(), coinCount);
}

void EnemyCtrl::Stagger(Vector3 from, float speed) {
    mRigidbody->AddForce(FlatWayTo(from).normalized() * -speed, ForceMode::VelocityChange);
    mAtor->Play("Dodging Back");
    setmStete(EnemyState::BeAtk);
}

void EnemyCtrl::ReSet() {
    mAk47->transform->localPosition(ReSet_mAk47Pos);
    mAk47->transform->localRotation(ReSet_mAk47Rotate);
    if (mShield) {
        mShield->transform->localPosition(ReSet_mShieldPos);
        mShield->transform->localRotation(ReSet_mShieldRotate);
    }
    mHp = ReSet_Hp;
    setmStete(EnemyState::Patrol);
    deadIsBeFind = isRotating = false;
    CancelCalls();
    StandUp();
    mCneOfSight->object->SetActive(true);
    mAgent->enabled(true);
    mAgent->isStopped(false);
}

// ---- the other kinds -----------------------------------------------------------------------------------------------------------

void EnemyVisor::BeAtk(float atk, Vector3 from) {
    if (isDead) return;
    EnemyCtrl::BeAtk(atk, from);
    if (!isDead) Stagger(from, 15);
}

void EnemyWithShield::BeAtk(float atk, Vector3 from) {
    if (Vector3::Dot(transform->position() - from, transform->forward()) >= 0) EnemyVisor::BeAtk(atk, from);
}

void EnemySniper::atk() {
    LogInfo("攻击=--=-=-=");
    FaceTarget();
    mAtor->Play("Shoot", -1, 0);
    AudioManager::audioPlay()->AS_HitBullet->Play();
    auto bullet = PoolManager::getI()->createBullet(mAk47->transform->Find("AimTransform")->position());
    bullet->transform->LookAt(mAtkObj->transform->position());
    const Vector3 angles = bullet->transform->eulerAngles();
    bullet->transform->eulerAngles({0, angles.y, angles.z});
    LogInfo(" Debug.Log(bullet.transform.forward);" + Written(bullet->transform->forward()));
    bullet->GetComponent<Bullet>()->setFly(mAtk);
    Flash();
}

void EnemyBoss::intBoss() {
    Taopao1 = LevelPart("BossTaopao1")->transform->position();
    Taopao2 = LevelPart("BossTaopao2")->transform->position();
    LogInfo(Written(Taopao1));
    LogInfo(Written(Taopao2));
    isBoss = true;
}

void EnemyBoss::BeAtk(float atk, Vector3 from) {
    if (isDead) return;
    ++atkTime;
    mHp -= atk;
    if (mHp >= 0) return Stagger(from, 20);
    Die(from, 35, 35);
    transform->Find("EnemyArrow")->object->SetActive(false);
}

void EnemyBoss::setSteteRetreat() {
    setmStete(EnemyState::Retreat);
    mAgent->isStopped(false);
    mAgent->SetDestination(atkTime == 1 ? Taopao1 : Taopao2);
}

void EnemyBoss::checkPatrol() {
    mAgent->enabled(true);
    if (!Due(mPatrolRate, 4)) return;
    const Vector3 a(0.9f, 0, -0.3f), b(-0.9f, 0, -0.3f);
    if (Vector3::Angle(transform->forward(), a) > Vector3::Angle(transform->forward(), b)) TurnTo(a, "Rotate L");
    else TurnTo(b, "Rotate R");
}

void EnemyBoss::BossMoveToPatrol() {
    if (isRotating) TurnOn(0.005f);
}

}
