#include "minigames/games/aim_duel_arena/zuvalle/EnemyBehaviour.h"
#include "minigames/games/aim_duel_arena/zuvalle/WorldManager.h"

DESCRIBE(Zuvalle::EnemyBehaviour, Zuvalle::RoleBehaviour) {
    STATE(mAIType, mRandomMovePr, mFindEmptyPr, mCloseToEnemyPr, mMinRandomMoveTime, mMaxRandomMoveTime, mMinCloseToEnemyMoveTime)
    STATE(mMaxCloseToEnemyMoveTime, mWarningDistance, mMinPursuitTime, mMaxPursuitTime, mPursuitPlayerCD, mCurState, mDoingTime)
    STATE(mRandomMoveDir, mTargetDropID, mTargetRoleID, mPursuitSpaceTime, mCurMoveSpeed, mStuckTime, mLastPos)
    METHODS(InitAI)
}

namespace Zuvalle {

void EnemyBehaviour::InitAI(GameDefine::EAIType type) {
    auto row = StaticPool::Get<RobotStatic>()->GetByKey(int(type));
    if (!row) throw Error(Format("the robot table has no row {}", int(type)));
    mAIType = type;
    mCurState = EAIState::None;
    mPursuitSpaceTime = 0;
    ReadPlans(row->m_param1, row->m_param2, row->m_param5);
    const auto approach = Numbers(row->m_param3, 2);
    mMinCloseToEnemyMoveTime = float(approach[0]);
    mMaxCloseToEnemyMoveTime = float(approach[1]);
    mWarningDistance = float(row->m_param4);
    mPursuitPlayerCD = float(row->m_param6);
}

void EnemyBehaviour::Update() {
    const auto before = mCurState;
    planning_ = before == EAIState::None;
    Think();
    if (mCurState == EAIState::Pursuit && before != EAIState::Pursuit) mCurMoveSpeed = mNormalMoveSpeed;
}

void EnemyBehaviour::Move() {
    if (!planning_) mRigidbody->velocity(Vector2(mRandomMoveDir) * mCurMoveSpeed);
}

void EnemyBehaviour::OnPlan() {
    auto& rates = StaticPool::s_instance->GetRateListByType(ERateType::Speed);
    const float slowest = rates.empty() ? 100 : float(rates.Last()->m_rate);
    mCurMoveSpeed = Random::Range(mBaseSpeed * slowest / 100, mNormalMoveSpeed);
}

Vector3 EnemyBehaviour::WayOut() const { return Quaternion::Euler({0, 0, float(Random::Range(90, 270))}) * HeadDir(); }

template<class T> static Ref<SceneObject> ObjectOf(const Ref<T>& component) { return component ? component->object : nullptr; }

Ref<SceneObject> EnemyBehaviour::RandomDrop() const { return ObjectOf(WorldManager::Instance->GetRandomDrop()); }
Ref<SceneObject> EnemyBehaviour::Drop(int id) const { return ObjectOf(WorldManager::Instance->GetDropByID(id)); }
Ref<SceneObject> EnemyBehaviour::NearestRole() const {
    return ObjectOf(WorldManager::Instance->GetClosestTargetRole(const_cast<EnemyBehaviour*>(this)));
}
Ref<SceneObject> EnemyBehaviour::Role(int id) const { return ObjectOf(WorldManager::Instance->GetRoleByID(id)); }
bool EnemyBehaviour::IsPlayer(const Ref<SceneObject>& role) const { return role == ObjectOf(WorldManager::Instance->mPlayer); }

}
