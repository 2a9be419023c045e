#include "minigames/games/line_drawing/cressaly/Obstacles.h"
#include "engine/data/text.h"
#include "minigames/games/line_drawing/cressaly/PlayerController.h"

using namespace engine;

REGISTER(Cressaly::PrefabPoolManager, starter::PrefabPool);
DESCRIBE(Cressaly::EFxHitType) { VALUES(Blood, Smoke, Fire, DropWater, DropVenom, DropMagma, None) }
DESCRIBE(Cressaly::DamageObstacle, Component) { FIELDS(mIsTriggerDead, mFxHitType) }
DESCRIBE(Cressaly::Mover, Component) { FIELDS(mSpeedRatio, mEase) }
DESCRIBE(Cressaly::Carrier, Cressaly::Mover) { FIELDS(mStartPos, mTargetPos, mIsLocalPos) }
DESCRIBE(Cressaly::MoveTo, Cressaly::Carrier) {}
DESCRIBE(Cressaly::MoveYoyo, Cressaly::Carrier) { FIELDS(mIsLookTarget) }
DESCRIBE(Cressaly::RotateForever, Cressaly::Mover) {}
DESCRIBE(Cressaly::RotateYoyo, Cressaly::Mover) { FIELDS(mStartAngle, mTargetAngle, mIsLocalRot) }

namespace Cressaly {

// ---- damage ----------------------------------------------------------------------------------------------------------------------

void DamageObstacle::OnCollisionEnter(const Collision& c) {
    if (c.body) Hit(c.body, c.contacts.empty() ? std::nullopt : std::optional(c.contacts[0].point));
}
void DamageObstacle::OnTriggerEnter(Ref<Collider> other) { Hit(other, other->ClosestPoint(transform->position())); }

void DamageObstacle::Hit(Ref<Component> part, std::optional<Vector3> place) {
    auto player = part->GetComponentInParent<PlayerController>();
    if (!player) return;
    if (place) AddHitFx(*place, player->transform->parent());
    if (mIsTriggerDead) player->OnTriggerDead(mFxHitType);
    else player->OnTriggerBreak();
}

void DamageObstacle::AddHitFx(Vector3 pos, Ref<Transform> parentTrans) {
    if (mFxHitType == EFxHitType::None) return;
    auto pool = PrefabPoolManager::Instance;
    auto fx = pool->Get(WorldManager::Instance->mEntry->PathOf("art/fx/fx" + Lower(EnumName(mFxHitType))));
    if (!fx) return;
    fx->transform->SetParent(parentTrans);
    fx->transform->SetPlace(pos, Quaternion::identity);
    pool->Recycle(fx, 1);
}

// ---- movers ----------------------------------------------------------------------------------------------------------------------

void MoveTo::OnStartRun() {
    mIsDoing = true;
    mElpase = 0;
}
void MoveTo::OnResetBattle(float t) {
    mIsDoing = false;
    Tweens::MoveTo(transform, Placed(mStartPos), t);
}
void MoveTo::FixedUpdate() {
    if (!mIsDoing) return;
    mIsDoing = Advance() < 1;
    mRigidbody->MovePosition(Vector3::Lerp(Placed(mStartPos), Placed(mTargetPos), Eased(mEase, Clamp01(mElpase))));
}

void MoveYoyo::FixedUpdate() {
    const float a = Repeat(Advance(), 2);
    Vector3 from = Placed(mStartPos), to = Placed(mTargetPos);
    if (a >= 1) std::swap(from, to);
    mRigidbody->MovePosition(Vector3::Lerp(from, to, Eased(mEase, Repeat(a, 1))));
    if (!mIsLookTarget) return;
    const auto ahead = Quaternion::LookRotation((to - from).normalized()) * Quaternion::Euler(0, 90, 0);
    mRigidbody->MoveRotation(Quaternion::Lerp(mRigidbody->rotation(), ahead, 0.2f));
}

void RotateForever::FixedUpdate() {
    mRigidbody->MoveRotation(mRigidbody->rotation() * Quaternion::Euler(0, 0, 10 * mSpeedRatio * Time::fixedStep()));
}

void RotateYoyo::FixedUpdate() {
    const float a = Repeat(Advance(), 2);
    auto from = Quaternion::Euler(mStartAngle), to = Quaternion::Euler(mTargetAngle);
    if (a >= 1) std::swap(from, to);
    const auto turn = Quaternion::Lerp(from, to, Eased(mEase, Repeat(a, 1)));
    mRigidbody->MoveRotation(mIsLocalRot ? transform->parent()->rotation() * turn : turn);
}

}
