/*
 * Holds a leader together with its ring of archers, and steers the player's. The archers are
 * children of the leader, so moving it moves them all, while turning is done on each archer. A
 * change that leaves archers in the ring lays the circle out anew and checks the crown; the loss
 * of the last one takes the leader out of the match. The speed pickup runs in a circle of timed
 * calls, from AddBuff to RemoveBuff to BuildBuff.
 */
#include "minigames/games/arena_battles/mandrove/RobotBehaviour.h"
#include "engine/animation/tween.h"
#include "engine/ui/pointer.h"
#include "minigames/games/arena_battles/mandrove/CameraBehaviour.h"
#include "minigames/games/arena_battles/mandrove/GameMgr.h"
#include "minigames/games/arena_battles/mandrove/UIPanel.h"

DESCRIBE(Mandrove::RobotBehaviour, engine::Component) {
    FIELDS(mCrown)
    STATE(isFirst, mColorIndex, mTeamId, mIsPlayer, mIsAtk, mAtkTime, mName, mPrefabName, mlevel, mIsAlive, mAllyList, mAddBuff)
    ALIAS(ColorIndex, mColorIndex)
    ALIAS(TeamId, mTeamId)
    ALIAS(IsPlayer, mIsPlayer)
    ALIAS(IsAtk, mIsAtk)
    ALIAS(Name, mName)
    ALIAS(PrefabName, mPrefabName)
    ALIAS(Level, mlevel)
    ALIAS(IsAlive, mIsAlive)
    METHODS(AddAlly, RemoveAlly, GetAllyIndex, GetRadius, DrawCircleShape, SetTrail, SetCrownActive, ShootArrow, AddBuff, RemoveBuff,
            BuildBuff)
}
DESCRIBE(Mandrove::RoleBehaviour, engine::Component) {
    STATE(mMoveSpeed, mRobotBehaviour, mLastDir)
    METHODS(InitRole, AddSpeed, UpdateMoveDir, MoveWithOldDir)
}
DESCRIBE(Mandrove::MoveBehaviour, Mandrove::RoleBehaviour) {
    STATE(mTouchPos, mIsTouching)
    METHODS(IsOverGUI)
}
DESCRIBE(Mandrove::TeamBehaviour, engine::Component) {
    FIELDS(mArrowMat, mDefaultMat, mPlayerMat, mMats, mArmMats, mHatMats)
    STATICS(Instance)
    METHODS(GetSkinIndex, GetColorByIndex, GetArrorColorByIndex, GetArmMatByIndex, GetHatColorByIndex)
}
DESCRIBE(Mandrove::BuffBehaviour, engine::Component) { STATE(mPicked) }

namespace Mandrove {

static bool InBattleNow() { return GameMgr::Instance()->CurGameState == EGameState::Battle; }

// ---- the ring --------------------------------------------------------------------------------------------------------------------

void RobotBehaviour::AddAlly(Ref<AllyBehaviour> ally, int index) {
    // An archer that is null or already in the ring is not added again, but the crown and the
    // circle are still brought up to date.
    if (ally && !mAllyList.Contains(ally)) {
        ally->mRobot = Ref(this);
        ally->GetComponent<Collider>()->isTrigger(true);
        ally->UpdateAllyData(mColorIndex, mlevel);
        ally->mAllyState = AllyState::Organize;
        // Physics must not push the archer any more, for from now on it follows its parent.
        ally->Rigidbody()->isKinematic(true);
        ally->transform->SetParent(transform);
        // The newcomer takes its heading from the first archer, because Face turns the archers and
        // never the leader itself.
        ally->transform->localRotation(mAllyList.empty() ? Quaternion::identity : mAllyList[0]->transform->localRotation());
        mAllyList.Insert(index < 0 ? mAllyList.count() : index, ally);
        // The first archer comes with the set-up, so only later ones are heard and shown.
        if (mIsPlayer && mAllyList.count() > 1) {
            SoundMgr::Instance()->PlayAdd();
            UIPanel::Instance->PlayAddAnim(CameraBehaviour::Instance->GetScreenPoint(transform->position()));
        }
        SetTrail();
    }
    GameMgr::Instance()->CheckCrown();
    DrawCircleShape();
}

void RobotBehaviour::RemoveAlly(Ref<AllyBehaviour> ally) {
    // Remove fails for an archer that is not in the ring, so a second call for the same one ends
    // here.
    if (!ally || !mAllyList.Remove(ally)) return;
    // A slide still under way would go on pulling the archer to its old slot, now measured from
    // another parent.
    Tweens::KillTarget(ally->transform);
    // Moved up beside the leader, or it would be destroyed along with it below.
    ally->transform->SetParent(transform->parent());
    if (!mAllyList.empty()) {
        GameMgr::Instance()->CheckCrown();
        return DrawCircleShape();
    }
    // Set before the leader is taken out, so that others who still hold it pass it over.
    mIsAlive = false;
    UIPanel::Instance->RemovePlayerInfoItem(object.id());
    GameMgr::Instance()->RemoveRobot(Ref(this));
    Destroy(object);
}

// Also the size that counts for walls and fights. From 6 archers on it grows by half a unit with
// every second one: 6 give (2 + 1.2) * 0.5 = 1.6, 7 and 8 give 2.1, 9 and 10 give 2.6.
float RobotBehaviour::GetRadius() const {
    const int n = mAllyList.count();
    if (n < 4) return 0.65f;
    return n < 6 ? 1.2f : (std::ceil(float(n - 2) * 0.5f) + 1.2f) * 0.5f;
}

void RobotBehaviour::DrawCircleShape() {
    constexpr float seconds = 0.5f;
    const int n = mAllyList.count();
    const float radius = GetRadius();
    for (int i = 0; i < n; ++i) {
        // Shares the full circle out evenly: 4 archers stand at 0, 90, 180 and 270 degrees.
        const float angle = 2 * Pi * float(i) / float(n);
        const Vector3 offset{radius * std::cos(angle), 0, radius * std::sin(angle)};
        auto archer = mAllyList[i]->transform;
        // Rings can change again within the half second, and two slides would fight over the same
        // archer.
        Tweens::KillTarget(archer);
        // A lone archer stands in the middle. Larger rings slide into place during the battle and
        // are set there at once before it.
        if (n == 1) archer->localPosition({});
        else if (InBattleNow()) Tweens::LocalMoveTo(archer, offset, seconds);
        else archer->position(transform->position() + offset);
    }
}

void RobotBehaviour::Face(Vector3 direction) {
    const Quaternion turn = Facing(direction);
    for (auto& archer : mAllyList) archer->transform->rotation(turn);
}

void RobotBehaviour::SetTrail() {
    if (!mIsAlive) return;
    // Goes over the whole ring, so that an archer who joins during a speed-up gets the same trail
    // as the others.
    for (auto& archer : mAllyList) archer->DowithTrail(mAddBuff);
}

// The walls push a ring back that has grown into them.
void RobotBehaviour::FixedUpdate() {
    if (!InBattleNow()) return;
    constexpr float wall = Const::MapRadiusWalk, fixSpeed = 11;
    const float radius = GetRadius(), back = fixSpeed * Time::fixedStep();
    const Vector3 before = transform->position();
    Vector3 place = before;
    // Each axis is handled by itself, so a ring in a corner is pushed back along both. At a step
    // of 0.02 seconds that is 0.22 units, so the ring glides back instead of jumping.
    for (float* axis : {&place.z, &place.x}) {
        if (*axis + radius > wall) *axis -= back;
        if (*axis - radius < -wall) *axis += back;
    }
    if (place != before) transform->position(place);
    if ((mAtkTime -= Time::fixedStep()) <= 0) mIsAtk = false;
}

void RobotBehaviour::LateUpdate() {
    UIPanel::Instance->UpdatePlayerInfo(object.id(), CameraBehaviour::Instance->PointTowards(transform->position()), mAllyList.count(),
                                        isFirst);
}

void RobotBehaviour::ShootArrow(Ref<AllyBehaviour> target) {
    if (!InBattleNow() || mAllyList.empty()) return;
    mAtkTime = 1;
    if (mIsPlayer) SoundMgr::Instance()->PlayShot();
    const Vector3 start = mAllyList[Random::Range(0, mAllyList.count())]->transform->position() + Vector3::up;
    ArrowBehaviour::Instance->ShootArrow(target->object.id(), start, target->transform->position(),
                                         TeamBehaviour::Instance->GetArrorColorByIndex(mColorIndex, mlevel));
}

// ---- the speed pickup --------------------------------------------------------------------------------------------------------------

void RobotBehaviour::AddSpeed(float amount) {
    // The player's leader steers by a MoveBehaviour, found here by its base class, and the
    // computer's by an EnemyBehaviour; whichever is there gets the change.
    if (auto role = GetComponent<RoleBehaviour>()) role->AddSpeed(amount);
    if (auto enemy = GetComponent<EnemyBehaviour>()) enemy->AddSpeed(amount);
}

void RobotBehaviour::AddBuff() {
    if (!mIsAlive) return;
    AddSpeed(GlobalConfig::GetBuffSpeed());
    mAddBuff = true;
    SetTrail();
    CallLater("RemoveBuff", GlobalConfig::GetBuffTime());
}

void RobotBehaviour::RemoveBuff() {
    if (!mIsAlive) return;
    // Takes off just what AddBuff put on, so it must run once for each AddBuff or the speed
    // drifts.
    AddSpeed(-GlobalConfig::GetBuffSpeed());
    mAddBuff = false;
    SetTrail();
    // The wait for the next pickup starts only now: with 5 seconds of speed and a wait of 10, it
    // comes 15 seconds after the last was taken.
    CallLater("BuildBuff", GlobalConfig::GetBuffAppearTime());
}

void RobotBehaviour::BuildBuff() { GameMgr::Instance()->BuildBuff(); }

void BuffBehaviour::Update() {
    constexpr float degreesAFrame = 3;
    // Turns by the frame, not by time: 60 frames a second make half a turn.
    if (InBattleNow() && !mPicked) transform->Rotate({0, degreesAFrame, 0});
}

void BuffBehaviour::LateUpdate() {
    auto player = GameMgr::Instance()->GetPlayerRobot();
    if (!InBattleNow() || mPicked || !player) return;
    UIPanel::Instance->UpdateBuffInfo(transform->position(), Vector3::Distance(transform->position(), player->transform->position()));
}

void BuffBehaviour::Touch(Ref<Collider> other) {
    auto archer = other->GetComponent<AllyBehaviour>();
    if (mPicked || !archer || !archer->mRobot || !archer->mRobot->mIsAlive) return;
    // Several archers of a ring can touch it before it is gone; the flag keeps the speed from
    // being added more than once.
    mPicked = true;
    UIPanel::Instance->HideBuffInfo();
    archer->mRobot->AddBuff();
    Destroy(object);
}

// ---- steering --------------------------------------------------------------------------------------------------------------------

void RoleBehaviour::UpdateMoveDir(float x, float y, float z) {
    mLastDir = {x, y, z};
    // Up on the screen is forward on the ground, so the given y becomes z: (0, 1) leads to (0, 0,
    // 1).
    const Vector3 direction{x, 0, y}, place = transform->position();
    mRobotBehaviour->Face(direction);
    const Vector3 step = direction.normalized() * Time::frameTime() * mMoveSpeed;
    transform->position(place + WithinWalls(place, step, mRobotBehaviour->GetRadius()));
}

bool MoveBehaviour::IsOverGUI() const { return IsPointerOverUI(); }

void MoveBehaviour::Update() {
    constexpr float leastDrag = 5;
    if (!InBattleNow()) return;
    if (auto press = Input::HearPress(); press && !IsOverGUI()) {
        // A further press during a drag does not move the point from which the drag is measured.
        if (mIsTouching) return;
        mIsTouching = true;
        mTouchPos = *press;
    } else if (Input::ButtonHeld() && mIsTouching) {
        // Measured from where the press began, like a stick. Only the direction counts: a drag of
        // (30, 40) gives (0.6, 0.8), and a longer one is no faster.
        const Vector2 drag = Vector2(Input::pointerPosition()) - mTouchPos, way = drag.normalized();
        if (drag.length() > leastDrag) return UpdateMoveDir(way.x, way.y, 0);
    } else if (Input::ButtonUp()) mIsTouching = false;
    // Reached in each battle frame without a long enough drag, also after the release.
    MoveWithOldDir();
}

}
