/*
 * Moves the blobs, lets them grow and shrink, and reports what they touch. A head gets its
 * velocity from outside, and its cells trail after it at the same speed. Contacts with drops start
 * a pull right here, while contacts between blobs go to WorldManager, which calls back into
 * DropCell, AddEaten and BeEaten. Points arrive through AddCell, are shared out by ShareScore, and
 * Grow turns the total into size, height and speed. While a blob lives, its total equals the
 * head's score plus those of its cells. InitRole has to come before cells are added, since it sets
 * the score back to one.
 */
#include "minigames/games/aim_duel_arena/zuvalle/RoleBehaviour.h"
#include "engine/math/usable.h"
#include "engine/ui/input.h"
#include "engine/ui/pointer.h"
#include "minigames/games/aim_duel_arena/zuvalle/CameraFollow.h"
#include "minigames/games/aim_duel_arena/zuvalle/InGameUI.h"
#include "minigames/games/aim_duel_arena/zuvalle/WorldManager.h"

DESCRIBE(Zuvalle::Cell, engine::Component) {
    FIELDS(mHeightSprite, mColorSprite, mCircleCollider, mCircleTrigger)
    STATE(mRole, mBody, mFollower, mScore)
    VIEWS(Owner, Score, BodySize, Follower, IsAlive)
    METHODS(FollowTarget, UpdateHeight, UpdateSize, UpdateColor, UpdateEatRange)
}
DESCRIBE(Zuvalle::RoleBehaviour, engine::Component) {
    FIELDS(mHeadTrans, mHeightSprite, mColorSprite, mCircleTrigger, mCircleCollider, mEyeBackRendererArr)
    STATE(mRigidbody, mCanBattle, mBaseSpeed, mNormalMoveSpeed, mBodyHeight, mColor, mPlayerName, mIsAlive, mEatNum, mTotalScore)
    STATE(mHeadScore, mMaxCellNum, mCellList, mDropList)
    VIEWS(CellList, HeadDir, HeadScore, RoleColor, PlayerName, TotalScore, IsAlive, BodySize, MoveSpeed)
    METHODS(InitRole, StartBattle, StopBattle, AddCell, AddSomeCell, DropCell, AddEaten, BeEaten, ClearRole, AddDrop, RemoveDrop)
}
DESCRIBE(Zuvalle::PlayerBehaviour, Zuvalle::RoleBehaviour) { METHODS(DealTouchControl, IsOverGUI) }

namespace Zuvalle {

constexpr float CellDistance = 1;

// The height travels in the red channel of the sprite's colour, so it has to fit between 0 and 1.
static void SetHeight(const Ref<SpriteRenderer>& sprite, float height) { sprite->color.r = Clamp01(height); }

// ---- a cell ------------------------------------------------------------------------------------------------------------------------

bool Cell::IsAlive() const { return mRole && mRole->IsAlive(); }

// Drops are looked for before triggers are turned away, so a drop counts whatever kind of collider
// it has. Past that point another blob's eating range is ignored, and it takes a solid body to
// make a meeting.
void Cell::OnTriggerEnter2D(Ref<Collider2D> other) {
    if (!IsAlive()) return;
    if (auto drop = other->GetComponent<Drop>()) {
        if (!drop->IsAttracting()) drop->StartAttract(mRole, transform);
    } else if (other->isTrigger()) return;
    else if (auto cell = other->GetComponent<Cell>()) {
        // Both cells may report the same contact. The first report leaves the losing cell without
        // a role, so the second fails the IsAlive test.
        if (cell->IsAlive() && cell->mRole != mRole) WorldManager::Instance->TriggerCellAndCell(this, cell);
    } else if (auto role = other->GetComponent<RoleBehaviour>(); role && role->IsAlive() && role != mRole)
        WorldManager::Instance->TriggerRoleAndCell(role, this);
}

// Steers for a point on the line to the target, short of it by the distance. With the target 3 to
// the right and a distance of 1, the goal lies 2 to the right. With the target only 0.5 away, the
// goal lies 0.5 behind, so the cell backs off. The speed is the head's present one, and cells stop
// when it does.
void Cell::FollowTarget(Ref<Transform> target, float distance) {
    const Vector3 to = target->position(), here = transform->position();
    const Vector3 goal = to - (to - here).normalized() * distance;
    mBody->velocity(Vector2((goal - here).normalized()) * mRole->MoveSpeed());
}

void Cell::UpdateHeight(float height) { SetHeight(mHeightSprite, height); }

// ---- a match -----------------------------------------------------------------------------------------------------------------------

bool RoleBehaviour::IsPlayer() const { return WorldManager::Instance->mPlayer.object() == this; }

// Gives a fresh or reused object its starting values: a lone head worth one point. It doesn't
// touch the cell and drop lists, which ClearRole must have emptied when the object was last in
// use.
void RoleBehaviour::InitRole(const std::string& playerName, Color color, float initAngle) {
    mBaseSpeed = mNormalMoveSpeed = float(GlobalNumber(Global::MoveSpeed));
    mMaxCellNum = GlobalNumber(Global::MostCells);
    mPlayerName = playerName;
    mColor = color;
    mCanBattle = false;
    mBodyHeight = NORMAL_HEIGHT;
    mIsAlive = true;
    mHeadScore = mTotalScore = 1;
    mEatNum = 0;
    Stand();
    mColorSprite->color = color;
    transform->localScale(Vector3::one);
    mCircleTrigger->radius(float(GlobalNumber(Global::EatRange)));
    mHeadTrans->eulerAngles({0, 0, initAngle});
    PropertyBlock tint;
    tint.SetColor("_Color", color);
    for (auto& part : mEyeBackRendererArr) part->SetPropertyBlock(tint);
    ShowHeight();
}

void RoleBehaviour::StartBattle() {
    mCanBattle = true;
    InGameUI::Instance->RegisterPlayerInfoItem(object.id(), mPlayerName, mColor, IsPlayer());
}

void RoleBehaviour::StopBattle() {
    mCanBattle = false;
    Stand();
}

void RoleBehaviour::Stand() {
    mRigidbody->velocity({});
    mRigidbody->angularVelocity(0);
}

void RoleBehaviour::FixedUpdate() {
    constexpr float leastSpeedSquared = 0.1f, turnSpeed = 10;
    if (!mCanBattle) Stand();  // whatever its cells push
    const Vector2 velocity = mRigidbody->velocity();
    // Below this speed the direction says little, so the face stays as it is.
    if (velocity.lengthSquared() > leastSpeedSquared) {
        // The face looks along its negative up axis, hence the 90 degrees. Moving right gives an
        // angle of 0 and a turn of 90, which points up to the left and the face to the right.
        const auto goal = Quaternion::Euler({0, 0, Vector2::SignedAngle(Vector2::right, velocity) + 90});
        mHeadTrans->rotation(Quaternion::Lerp(mHeadTrans->rotation(), goal, turnSpeed * Time::fixedStep()));
    }
    // A blob with points to spare grows lost cells back. With a limit of 30, a total of 50 and 28
    // cells, it gets two more. The total stays the same and is merely shared out anew.
    if (mTotalScore > mMaxCellNum && mCellList.count() < mMaxCellNum) AddSomeCell(mMaxCellNum - mCellList.count());

    const Vector3 head = transform->position();
    // Sorting by distance lets the nearest cells take the inner places, whichever they were a step
    // ago.
    std::ranges::stable_sort(mCellList, {}, [head](auto& cell) { return (cell->transform->position() - head).lengthSquared(); });
    const int count = mCellList.count(), inner = count < 5 ? 1 : count < 10 ? 5 : 10;  // these follow the head, the others them
    // With 7 cells, the first 5 follow the head, cell 5 follows cell 0 and cell 6 follows cell 1.
    // With 3 cells, the first follows the head and the other two follow it.
    for (int i = 0; i < count; ++i) {
        mCellList[i]->mFollower = i < inner ? transform : mCellList[i % inner]->transform;
        mCellList[i]->FollowTarget(mCellList[i]->mFollower, CellDistance);
    }
}

void RoleBehaviour::LateUpdate() {
    if (mIsAlive && InGameUI::Instance)
        InGameUI::Instance->UpdatePlayerInfo(object.id(), WorldManager::Instance->CameraMgr()->GetScreenPoint(transform->position()),
                                             mTotalScore);
}

void RoleBehaviour::OnTriggerEnter2D(Ref<Collider2D> other) {
    if (!mIsAlive) return;
    if (auto drop = other->GetComponent<Drop>()) {
        if (!drop->IsAttracting()) drop->StartAttract(this, transform);
    } else if (other->isTrigger()) return;
    else if (auto cell = other->GetComponent<Cell>()) {
        if (cell->IsAlive() && cell->mRole.object() != this) WorldManager::Instance->TriggerRoleAndCell(this, cell);
    } else if (auto role = other->GetComponent<RoleBehaviour>(); role && role->IsAlive() && role.object() != this)
        WorldManager::Instance->TriggerRoleAndRole(this, role);
}

// ---- growing and shrinking ---------------------------------------------------------------------------------------------------------

void RoleBehaviour::AddCell(Vector3 position, int num) {
    // The points count even when the limit allows no further cell. A drop worth 4 adds 4 points
    // but one cell at most.
    mTotalScore += num;
    if (mCellList.count() < mMaxCellNum) MakeCell(position);
    ShareScore();
}

// Adds cells without adding points. Each appears within one unit of the head or of a random cell,
// which may be one made just before.
void RoleBehaviour::AddSomeCell(int num) {
    for (Bounded(num, mMaxCellNum); num > 0; --num) {
        auto from = mCellList.empty() ? transform : mCellList[Random::Range(0, mCellList.count())]->transform;
        MakeCell(from->position() + KitExtension::ToVector3(Random::InsideUnitCircle()));
    }
    ShareScore();
}

// The new cell copies the blob's present look and range. Its score is left to ShareScore, which
// both callers run afterwards.
void RoleBehaviour::MakeCell(Vector3 position) {
    auto cell = WorldManager::Instance->Put<Cell>(GameDefine::PREFAB_KEY_CELL, position);
    cell->mRole = this;
    cell->UpdateSize(transform->localScale());
    cell->UpdateHeight(mBodyHeight);
    cell->UpdateEatRange(mCircleTrigger->radius());
    cell->UpdateColor(mColor);
    mCellList.Add(cell);
}

// The head is the first to get one of what doesn't divide.
void RoleBehaviour::ShareScore() {
    // A total of 11 with 3 cells makes 4 parts with a share of 2 and a rest of 3. The head gets 3
    // and the cells 3, 3 and 2.
    const int parts = mCellList.count() + 1, share = mTotalScore / parts, rest = mTotalScore % parts;
    mHeadScore = share + (rest > 0 ? 1 : 0);
    for (int i = 0; i < mCellList.count(); ++i) mCellList[i]->mScore = share + (i < rest - 1 ? 1 : 0);
    Grow();
}

// The per cent that the table gives for a score: it moves evenly from the row before to the end of this one.
static std::optional<float> RateOf(ERateType type, int score) {
    float before = 100;
    for (auto& row : StaticPool::s_instance->GetRateListByType(type)) {
        const int first = row->m_pointRankMin, last = row->m_pointRankMax;
        // If the first row covers 1 to 10 at 120, a score of 5 gives 110. If the next covers 11 to
        // 20 at 140, a score of 15 gives 130. This needs the rows in rising order.
        if (score >= first && score <= last) return Lerp(before, float(row->m_rate), float(score - first + 1) / float(last - first + 1));
        before = float(row->m_rate);
    }
    // A score outside the rows gives nothing, and Grow then keeps the size or speed as it was.
    return {};
}

void RoleBehaviour::Grow() {
    if (auto rate = RateOf(ERateType::Size, mTotalScore)) {
        const float size = *rate / 100;
        transform->localScale(Vector3::one * size);
        for (auto& cell : mCellList) cell->UpdateSize(Vector3::one * size);
        mBodyHeight = size * NORMAL_HEIGHT;
        ShowHeight();
    }
    // Reckoned from the base speed, so that rates don't pile up over several calls.
    if (auto rate = RateOf(ERateType::Speed, mTotalScore)) mNormalMoveSpeed = mBaseSpeed * *rate / 100;
}

void RoleBehaviour::ShowHeight() {
    SetHeight(mHeightSprite, mBodyHeight);
    for (auto& cell : mCellList) cell->UpdateHeight(mBodyHeight);
}

// The caller has to copy the cell's place and score first, because the cell goes back to the pool
// here. Drops on their way to this cell are let go, or they would chase an object that may be
// reused. The loop runs backwards because it removes entries. The other parts keep their scores,
// so the total falls by exactly this cell's share.
void RoleBehaviour::DropCell(Ref<Cell> cell) {
    cell->mRole = nullptr;
    mCellList.Remove(cell);
    for (int i = mDropList.count() - 1; i >= 0; --i)
        if (mDropList[i]->AttractTrans() == cell->transform) mDropList.Take(i)->SetEmptyDrop(mColor);
    mTotalScore -= cell->mScore;
    Grow();
    PrefabPoolManager::Instance->Recycle(cell->object);
}

void RoleBehaviour::AddEaten() {
    ++mEatNum;
    if (IsPlayer()) InGameUI::Instance->UpdateEatTxt(mEatNum);
}

// The flag falls first, so contacts and the tag update pass over the blob from then on. Its name
// and colour stay, and TriggerEaten still reads them.
void RoleBehaviour::BeEaten() {
    mIsAlive = false;
    ClearRole();
    PrefabPoolManager::Instance->Recycle(object);
}

void RoleBehaviour::ClearRole() {
    // Both loops run over lists already taken out of the blob, so a call that changes the members
    // can't upset them.
    for (auto& cell : std::exchange(mCellList, {})) {
        cell->mRole = nullptr;
        PrefabPoolManager::Instance->Recycle(cell->object);
    }
    for (auto& drop : std::exchange(mDropList, {})) drop->SetEmptyDrop(mColor);
    mTotalScore = 0;
    InGameUI::Instance->RemovePlayerInfoItem(object.id());
}

// ---- steering ----------------------------------------------------------------------------------------------------------------------

bool PlayerBehaviour::IsOverGUI() const { return IsPointerOverUI(); }

// The drag sets the direction and not the speed. From an anchor at (100, 100) to a pointer at
// (100, 160) the blob goes straight up at its normal speed. A press on the UI sets no anchor, so
// holding it does nothing. Letting go forgets the anchor but leaves the velocity alone.
void PlayerBehaviour::DealTouchControl() {
    constexpr float leastDrag = 5;
    if (Input::ButtonDown() && !IsOverGUI()) {
        if (!anchor_) anchor_ = Vector2(Input::pointerPosition());
    } else if (Input::ButtonHeld() && anchor_) {  // who already draws before the start runs at once
        if (!mCanBattle) return;
        const Vector2 drag = Vector2(Input::pointerPosition()) - *anchor_;
        if (drag.length() > leastDrag) mRigidbody->velocity(drag.normalized() * mNormalMoveSpeed);
    } else if (Input::ButtonUp()) anchor_.reset();
}

}
