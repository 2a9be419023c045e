#include "minigames/games/line_drawing/cressaly/PlayerController.h"
#include "engine/animation/tween.h"
#include "minigames/games/line_drawing/cressaly/SoundManager.h"

using namespace engine;

DESCRIBE(Cressaly::HandleBehaviour, Component) {
    VIEWS(Body, IsBroken, Ani)
    METHODS(AddConnectBody, ClearConnectBody, BreakJoint, ConnectJoint)
}
DESCRIBE(Cressaly::RoleBehaviour, Component) {
    FIELDS(mRoleType, mLeftArmRigidbody, mRightArmRigidbody, mCharringMat, mMassRatio)
    VIEWS(IsDead)
    METHODS(StartReady, ResetTrans, ChangeCharring, TriggerDead)
}
DESCRIBE(Cressaly::PlayerController, Component) {
    FIELDS(mHandle, mRole, mMoveSpeed)
    METHODS(InitStartPos, StartMove, OnTriggerBreak, OnTriggerDead, OnTriggerDestination)
}

namespace Cressaly {

constexpr float LongestFall = 5;  // seconds without a hold, after which the attempt is lost
constexpr float OutOfSight = -8;  // the height below which a dead figure stops
constexpr Vector3 HangsAt = {-0.04f, -2.144f, 0};

// ---- the handle ------------------------------------------------------------------------------------------------------------------

void HandleBehaviour::Awake() { Body()->detectCollisions(false); }

void HandleBehaviour::AddConnectBody(Ref<RigidBody> rigidbody) { holds_.Add({object->AddComponent<FixedJoint>(), rigidbody}); }
void HandleBehaviour::ClearConnectBody() {
    for (auto& hold : holds_) DestroyNow(hold.joint);
    holds_.clear();
}

void HandleBehaviour::ConnectJoint() {
    mIsJointBroken = false;
    for (auto& hold : holds_) hold.joint->connectedBody(hold.body);
}
void HandleBehaviour::BreakJoint() {
    mIsJointBroken = true;
    for (auto& hold : holds_) hold.joint->connectedBody(nullptr);
}

// ---- the figure ------------------------------------------------------------------------------------------------------------------

void RoleBehaviour::Awake() {
    for (auto& body : GetComponentsInChildren<RigidBody>()) {
        mBodyList.Add({body, body->transform->localPosition(), body->transform->localRotation()});
        body->isKinematic(true);
        body->mass(body->mass() * mMassRatio);
    }
    for (auto& part : GetComponentsInChildren<MeshRenderer>())
        if (part->transform->parent()->name() != "Eyes") parts_.Add({part, part->sharedMaterial()});
}

void RoleBehaviour::StartReady() {
    for (auto& bone : mBodyList) {
        bone.body->isKinematic(false);
        bone.body->detectCollisions(true);
    }
    for (auto& part : parts_) part.renderer->sharedMaterial(part.normal);
}

void RoleBehaviour::ResetTrans(float t) {
    mIsDead = false;
    for (auto& bone : mBodyList) {
        bone.body->isKinematic(true);
        bone.body->detectCollisions(false);
        Tweens::LocalMoveTo(bone.body->transform, bone.position, t);
        Tweens::LocalRotateTo(bone.body->transform, bone.rotation, t);
    }
}

void RoleBehaviour::ChangeCharring() {
    for (auto& part : parts_) part.renderer->sharedMaterial(mCharringMat);
}

void RoleBehaviour::TriggerDead() { mIsDead = mIsCheckY = true; }

void RoleBehaviour::LateUpdate() {
    if (!mIsCheckY || mBodyList[0].body->transform->position().y >= OutOfSight) return;
    mIsCheckY = false;
    for (auto& bone : mBodyList) bone.body->isKinematic(true);
}

// ---- the ride --------------------------------------------------------------------------------------------------------------------

void PlayerController::InitStartPos(Vector3 startPos, EFaceType faceType) {
    mHandle->ClearConnectBody();
    mHandle->AddConnectBody(mRole->mLeftArmRigidbody);
    mHandle->AddConnectBody(mRole->mRightArmRigidbody);
    mIsMoving = false;
    transform->position(startPos);
    transform->localEulerAngles({0, faceType == EFaceType::Left ? 180.f : 0, 0});
}

void PlayerController::TakeFigure(const std::string& path) {
    auto pool = PrefabPoolManager::Instance;
    if (mRole) pool->Recycle(mRole->object);
    mRole = pool->Get(path)->GetComponent<RoleBehaviour>();
    mRole->transform->SetParent(transform, false);
    mRole->transform->localPosition(HangsAt);
}

void PlayerController::OnResetBattle(float t) {
    Tweens::LocalMoveTo(mHandle->transform, Vector3::zero, t);
    mRole->ResetTrans(t);
    mMovePosArr.clear();
    mIsMoving = false;
    mHandle->Ani()->Stop();
}
void PlayerController::OnStartDraw() {
    mHandle->ConnectJoint();
    mRole->StartReady();
    mHandle->Ani()->Stop();
}
void PlayerController::OnStartRun() {
    mCurPosIndex = 0;
    mIsMoving = true;
    mElpaseTimeWhenBroken = 0;
    mHandle->Ani()->Play();
    SoundManager::Instance->PlayRide();
}

void PlayerController::FixedUpdate() {
    if (mIsMoving) mHandle->Body()->MovePosition(Advance(mMoveSpeed * Time::fixedStep()));
    auto world = WorldManager::Instance;
    if (!mHandle->IsBroken() || world->CurGameState != EGameState::Running) return;
    if ((mElpaseTimeWhenBroken += Time::fixedStep()) > LongestFall) world->OnFail();
}

// Where the handle comes to. At the end of the way the figure drops.
Vector3 PlayerController::Advance(float distance) {
    Vector3 at = mHandle->Body()->position();
    for (; mCurPosIndex + 1 < mMovePosArr.count(); ++mCurPosIndex) {
        const Vector3 next = mMovePosArr[mCurPosIndex + 1];
        const float d = Vector3::Distance(at, next);
        if (distance < d) return Vector3::Lerp(at, next, distance / d);
        distance -= d;
        at = next;
    }
    mIsMoving = false;
    mHandle->BreakJoint();
    return at;
}

// ---- hits ------------------------------------------------------------------------------------------------------------------------

void PlayerController::OnTriggerBreak() {
    mHandle->BreakJoint();
    if (WorldManager::Instance->CurGameState == EGameState::Running) SoundManager::Instance->PlayDamage(mRole->mRoleType);
}

void PlayerController::OnTriggerDead(EFxHitType eFxHitType) {
    mHandle->BreakJoint();
    if (mRole->IsDead()) return;
    if (eFxHitType == EFxHitType::Fire || eFxHitType == EFxHitType::DropMagma) mRole->ChangeCharring();
    mRole->TriggerDead();
    SoundManager::Instance->PlayDead(mRole->mRoleType);
    WorldManager::Instance->OnFail();
}

bool PlayerController::OnTriggerDestination() {
    mHandle->BreakJoint();
    if (mRole->IsDead()) return false;
    WorldManager::Instance->OnSuccess();
    return true;
}

}
