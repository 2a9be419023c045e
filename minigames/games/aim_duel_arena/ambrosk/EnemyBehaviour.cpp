/*
 * Plays the computer's side as a chain of states, run by Update during Battle. None picks target
 * and power in CalTarget, BACK waits for the tween that turns the body to its first angle, Aim
 * steps the angle frame by frame against a computed flight, WaitAttack lets the thinking time run
 * out, Attack throws, and WaitNext holds until StartNext leads back to None. Start must follow
 * GameMgr::Init, which clears the mEnemy set here.
 */
#include "minigames/games/aim_duel_arena/ambrosk/EnemyBehaviour.h"
#include "engine/animation/tween.h"
#include "engine/data/text.h"

DESCRIBE(Ambrosk::EAIState) { VALUES(None, Aim, WaitAttack, Attack, WaitNext, BACK) }
DESCRIBE(Ambrosk::EnemyBehaviour, engine::Component) {
    FIELDS(mId)
    STATE(mCurState, mRandomHitPr, mHitHeadPr, mThrower, mTargetPosition, mAngle, mPower, mMinRandomMoveTime, mMaxRandomMoveTime)
    STATE(mDoingTime, mStuckTime, mCanMove, mIsAdd, mAngleValue, mLastErr)
    METHODS(StartNext, ResetAction, InitAI, CalTarget, AimAction, CheakHitOnTrajectoryByY, CheakHitOnTrajectory)
}

namespace Ambrosk {

constexpr float TurnSeconds = 0.5f, FineStep = 0.4f, Near = 0.1f;

void EnemyBehaviour::Start() {
    // A figure that isn't the opponent goes altogether; an image keeps its object and loses only
    // this behaviour.
    if (mId != LevelMgr::Instance()->GetLevelInfo()->m_opponent) return object->SetActive(false);
    mThrower = GetComponent<Thrower>();
    if (mThrower->isImage) return enabled(false);
    GameMgr::Instance()->mEnemy = mThrower;
    InitAI();
}

void EnemyBehaviour::InitAI() {
    mCurState = EAIState::None;
    auto row = LevelMgr::Instance()->GetAiInfo();
    // Milliseconds, one number or a range: "800#1500" gives 0.8 to 1.5 seconds, "800" gives 0.8
    // for both ends, and what isn't a number counts as 0.
    auto times = Split(row->m_frequency, "#");
    mMinRandomMoveTime = float(ToInteger(times[0]).value_or(0)) / 1000;
    mMaxRandomMoveTime = float(ToInteger(times.Last()).value_or(0)) / 1000;
    mRandomHitPr = float(row->m_hitPro) / 100;
    mHitHeadPr = float(row->m_headshotPro) / 100;
    ResetAction();
}

void EnemyBehaviour::ResetAction() {
    mDoingTime = Random::Range(mMinRandomMoveTime, mMaxRandomMoveTime);
    mStuckTime = 0;
}
void EnemyBehaviour::StartNext() {
    mCurState = EAIState::None;
    mLastErr = 0;
    ResetAction();
}

void EnemyBehaviour::Update() {
    if (GameMgr::Instance()->CurGameState != EGameState::Battle) return;
    mStuckTime += Time::frameTime();
    // The clock also runs during Aim, so an aim that took longer than mDoingTime is followed by
    // the throw without further waiting.
    if (mStuckTime >= mDoingTime && mCurState == EAIState::WaitAttack) {
        mCurState = EAIState::Attack;
        return;
    }
    switch (mCurState) {
    case EAIState::None:
        // Without a javelin CalTarget leaves the state at None, so it is tried again in the next
        // frame.
        CalTarget();
        ResetAction();
        break;
    case EAIState::Aim: AimAction(); break;
    case EAIState::Attack:
        mThrower->Throw();
        mCurState = EAIState::WaitNext;
        break;
    case EAIState::WaitNext: mStuckTime = 0; break;
    default: break;
    }
}

void EnemyBehaviour::CalTarget() {
    if (!mThrower->JavelinToThrow()) return;
    mPower = Random::Range(Const::MIN_POWER_AI_VAL, Const::MAX_POWER_VAL);
    mAngle = Random::Range(85.f, 95.f);
    const Vector3 turn = mThrower->hip2->localEulerAngles();
    Tweens::LocalRotateTo(mThrower->hip2, {turn.x, turn.y, mAngle}, TurnSeconds).OnComplete({this, &EnemyBehaviour::TurnedBack});

    auto player = GameMgr::Instance()->mPlayer;
    auto between = [](Ref<Transform> a, Ref<Transform> b) {
        const Vector3 p = a->position();
        return Vector3(p.x, Random::Range(std::min(p.y, b->position().y), std::max(p.y, b->position().y)), p.z);
    };
    const auto now = Time::gameTime();
    const float r = Random::Value();
    LogInfo(Format("1. 当前概率:{}------------射中概率{}-----{}", r, mRandomHitPr, now));
    // With mRandomHitPr 0.6 and mHitHeadPr 0.25 the aim is 15% at the head, 45% at the body, and
    // 20% each above and below the player.
    if (r <= mRandomHitPr) {
        LogInfo(Format("要射到人, 行动时间为:{}------------剩下时间{}-----{}", mDoingTime, mDoingTime - mStuckTime, now));
        const float r2 = Random::Value();
        mTargetPosition = between(player->bodyTopPoint, player->bodyBottomPoint);
        LogInfo(Format("1-2 打中身体了 当前概率:{}------------打中头概率：{}------------{}", r2, mHitHeadPr, now));
        if (r2 <= mHitHeadPr) mTargetPosition = between(player->headTopPoint, player->headBottomPoint);
    } else if (Random::Value() >= 0.5f) {
        mPower = Random::Range(Const::POWER_HEAD_VAL, Const::MAX_POWER_VAL);
        mTargetPosition = player->topPoint->position();
        LogInfo(Format("1-2 从头飞过 y1:{}------------{}", mTargetPosition.y, now));
        mTargetPosition.y += Random::Value();
    } else {
        mTargetPosition = player->bottomPoint->position();
        LogInfo(Format("1-2从下面飞过 y1:{}------------{}", mTargetPosition.y, now));
        mTargetPosition.y -= Random::Value() * 2;
    }
    mCurState = EAIState::BACK;
    mCanMove = true;
    mAngleValue = Random::Range(1.f, 1.4f);
}

void EnemyBehaviour::TurnedBack() {
    mThrower->SetViewAngle2(mAngle, mPower, false);
    // Starts the clock afresh, so the half second of turning doesn't count as thinking.
    ResetAction();
    mCurState = EAIState::Aim;
    mCanMove = true;
}

// The aim goes on as long as the miss shrinks, then back in finer steps, and rests when it grows again.
void EnemyBehaviour::AimAction() {
    if (!mThrower->JavelinToThrow() || !mCanMove || Time::frameTime() == 0) return;
    if (!mThrower->ChangeViewAngle(mPower, mIsAdd, mAngleValue)) mIsAdd = !mIsAdd;
    auto javelin = mThrower->AimedJavelin()->transform;
    const float err = CheakHitOnTrajectoryByY(javelin, mTargetPosition, mPower);
    // Misses of 0.9, 0.5, 0.2 and then 0.4 mean the best angle was passed: the turn reverses at
    // 0.4 degrees a frame. The next growth at that step ends the aim even without a hit. A
    // mLastErr of 0, set by StartNext, means there is nothing to compare with yet.
    if (mLastErr != 0 && err > mLastErr) {
        mIsAdd = !mIsAdd;
        // The first step is drawn from 1 to 1.4, so it can't be taken for FineStep.
        if (std::abs(mAngleValue - FineStep) < 0.01f) {
            mCanMove = false;
            mCurState = EAIState::WaitAttack;
        }
        mAngleValue = FineStep;
    }
    mLastErr = err;
    if (!CheakHitOnTrajectory(javelin, mTargetPosition, mPower)) return;
    LogInfo(Format("锁定目标了EAIState.WaitAttack:{}", Time::gameTime()));
    mCanMove = false;
    mCurState = EAIState::WaitAttack;
}

// Where a javelin thrown now is when it reaches the target's x.
static Vector2 FlightAt(Ref<Transform> javelin, Vector3 target, float power) {
    // Starts as Bow::Throw does, right axis times power. From (0, 0) at (10, 5) under gravity (0,
    // -10), a target at x = 10 gives t = 1 and y = 5 - 5 = 0.
    const Vector2 start(javelin->position()), v = Vector2(javelin->right()) * power, g = Physics2D::gravity();
    const float t = (target.x - start.x) / v.x;
    return start + v * t + g * (t * t / 2);
}
float EnemyBehaviour::CheakHitOnTrajectoryByY(Ref<Transform> javelin, Vector3 target, float power) {
    return std::abs(FlightAt(javelin, target, power).y - target.y);
}
bool EnemyBehaviour::CheakHitOnTrajectory(Ref<Transform> javelin, Vector3 target, float power) {
    const Vector2 miss = FlightAt(javelin, target, power) - Vector2(target);
    return std::abs(miss.x) < Near && std::abs(miss.y) < Near;
}

}
