/*
 * Answers the questions of its base class about drops, leaders and prey by asking the game
 * manager, so that it keeps no list of its own. A new heading turns the archers at once, while
 * steps are scaled by the frame time and shots are tried with each fixed step. InitAI has to run
 * before all of this, since it fetches the RobotBehaviour that the other methods use.
 */
#include "minigames/games/arena_battles/mandrove/EnemyBehaviour.h"
#include "minigames/games/arena_battles/mandrove/GameMgr.h"

DESCRIBE(Mandrove::EAIType) { VALUES(Simple, Normal) }
DESCRIBE(Mandrove::EnemyBehaviour, kits::ArenaRival) {
    STATE(mAIType, mFindWhitePr, mRobotBehaviour)
    METHODS(InitAI, AddSpeed, GetRandomDir, UpdateAllyRotation, UpdateMove, CheckInRadius)
}

namespace Mandrove {

void EnemyBehaviour::InitAI(EAIType type) {
    mAIType = type;
    mCurState = EAIState::None;
    auto row = StaticPool::Get<RobotStatic>()->GetByKey(int(type));
    if (!row) throw Error(Format("the table of leaders has no row {}", int(type)));
    ReadPlans(row->m_param1, row->m_param2, row->m_param5);
    mWarningDistance = float(row->m_param4);
    mPursuitPlayerCD = float(row->m_param6);
    // The table holds a percentage: 30 becomes 0.3, the form that GetRandomAlly compares with a
    // random value.
    mFindWhitePr = float(row->m_param7) / 100;
    mCurMoveSpeed = float(row->m_speed);
    mRobotBehaviour = GetComponent<RobotBehaviour>();
    object->name(std::to_string(mRobotBehaviour.id()));
}

static Ref<SceneObject> ObjectOf(const Ref<RobotBehaviour>& robot) { return robot ? robot->object : nullptr; }

bool EnemyBehaviour::Plays() const { return GameMgr::Instance()->CurGameState == EGameState::Battle; }
Ref<SceneObject> EnemyBehaviour::RandomDrop() const { return GameMgr::Instance()->GetRandomAlly(mFindWhitePr); }
Ref<SceneObject> EnemyBehaviour::Drop(int id) const { return GameMgr::Instance()->GetAllyByID(id); }
Ref<SceneObject> EnemyBehaviour::NearestRole() const { return ObjectOf(GameMgr::Instance()->GetClosestTargetRole(mRobotBehaviour)); }
Ref<SceneObject> EnemyBehaviour::Role(int id) const { return ObjectOf(GameMgr::Instance()->GetRobotByID(id)); }
bool EnemyBehaviour::IsPlayer(const Ref<SceneObject>& role) const { return role == GameMgr::Instance()->mPlayerObj; }

// Measured from ring to ring, not from middle to middle: a warning distance of 10 with radii of
// 0.65 and 1.2 reaches 11.85.
float EnemyBehaviour::Reach(const Ref<SceneObject>& role) const {
    return mWarningDistance + mRobotBehaviour->GetRadius() + role->GetComponent<RobotBehaviour>()->GetRadius();
}

// The player before all others, unless it was the last one.
Ref<SceneObject> EnemyBehaviour::Prey() const {
    auto player = ObjectOf(GameMgr::Instance()->GetPlayerRobot());
    if (!player || mTargetRoleID == player.id() || !Near(player)) return ArenaRival::Prey();
    LogInfo(Format("{}追 player", mRobotBehaviour.id()));
    return player;
}

void EnemyBehaviour::Head(Vector3 direction) {
    ArenaRival::Head(direction);
    UpdateAllyRotation();
}

void EnemyBehaviour::UpdateMove() {
    const Vector3 place = transform->position();
    // Normalized, because a random direction can be up to 1.41 long and its length must not change
    // the speed.
    Vector3 step = mRandomMoveDir.normalized() * Time::frameTime() * mCurMoveSpeed;
    step.y = 0;  // crates lie higher than leaders walk
    transform->Translate(WithinWalls(place, step, mRobotBehaviour->GetRadius()));
}

void EnemyBehaviour::CheckInRadius() {
    auto role = GameMgr::Instance()->GetRobotByID(mTargetRoleID);
    if (!role || !role->mIsAlive || !mRobotBehaviour->mIsAlive) return;
    // The larger radius, not the sum: rings of 1.2 and 0.65 shoot once their middles are less than
    // 1.2 apart, so they overlap well by then.
    const float reach = std::max(role->GetRadius(), mRobotBehaviour->GetRadius());
    if (Vector3::Distance(role->transform->position(), transform->position()) < reach)
        GameMgr::Instance()->SendArrow(mRobotBehaviour, role);
}

}
