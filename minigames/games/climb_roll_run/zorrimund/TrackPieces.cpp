#include "minigames/games/climb_roll_run/zorrimund/TrackPieces.h"
#include "engine/animation/tween.h"
#include "engine/physics/physics.h"
#include "minigames/games/climb_roll_run/zorrimund/Player.h"
#include "minigames/games/climb_roll_run/zorrimund/ZorrimundEnter.h"

using namespace engine;

DESCRIBE(Zorrimund::ColliderType) { VALUES(NONE, CUBE, GUN, DISTANCE, PEOPLE, FIRERATE, TRIPLE, END, WHEEL) }
DESCRIBE(Zorrimund::ColliderObject, Component) { FIELDS(colliderType, num, bindObject, hasCollider) }
DESCRIBE(Zorrimund::NumerCube, Component) {
    FIELDS(number, numText, showGun, posYArr)
    METHODS(Attacked)
}
DESCRIBE(Zorrimund::Move, Component) { FIELDS(moveSpeed, flag, rightFlag, borderX) }
DESCRIBE(Zorrimund::Wheel, Component) { FIELDS(moveSpeed, flag, rightFlag, moveObject, borderX) }

namespace Zorrimund {

constexpr int BulletLayer = 13, MemberLayer = 14;

// ---- gates ---------------------------------------------------------------------------------------------------------------------

void ColliderObject::Start() {
    using enum ColliderType;
    if (colliderType == DISTANCE || colliderType == FIRERATE)
        GetComponentInChildren<TextMesh>()->text = Format("{}{}", num > 0 ? "+" : "", num);
}

void ColliderObject::OnTriggerEnter(Ref<Collider> other) {
    using enum ColliderType;
    if (hasCollider || other->object->layer != MemberLayer || colliderType == END) return;
    hasCollider = true;
    const bool harms = colliderType == CUBE || colliderType == WHEEL;
    if (!harms && colliderType != GUN) ZorrimundLevelEnter::Ins()->InitPass(transform->position(), num > 0);
    EventMgr::ExecuteEvent("ColliderOver", {colliderType, harms ? Value(other->object) : Value(num)});
    if (bindObject) Destroy(bindObject->object);
    if (!harms) Destroy(object);
}

void ColliderObject::OnTriggerExit(Ref<Collider> other) {
    if (colliderType != ColliderType::END || hasCollider || other->object->layer != MemberLayer) return;
    hasCollider = true;
    EventMgr::ExecuteEvent("ColliderOver", {colliderType, object});
}

// ---- cubes ---------------------------------------------------------------------------------------------------------------------

void NumerCube::Start() {
    numText->text = std::to_string(number);
    if (showGun) showGun->object->SetActive(true);
}

void NumerCube::OnTriggerEnter(Ref<Collider> other) {
    if (other->object->layer == BulletLayer) {
        Attacked(other->GetComponent<Bullet>()->atk);
        Destroy(other->object);
        ZorrimundLevelEnter::Ins()->InitCubeAttack(other->ClosestPoint(transform->position()));
    } else if (other->object->layer == MemberLayer) EventMgr::ExecuteEvent("ColliderOver", {ColliderType::CUBE, other->object});
}

void NumerCube::Attacked(int atk) {
    if (object->dying()) return;  // a volley's other bullets, in the same step
    if (number - atk >= 1) {
        Tweens::Sequence()
            .Append(Tweens::ScaleTo(transform, 1, 0))
            .Append(Tweens::ScaleTo(transform, {1.05f, 1.1f, 1.05f}, 0.15f))
            .Append(Tweens::ScaleTo(transform, 1, 0.05f))
            .SetTarget(transform);
        number -= atk;
        numText->text = std::to_string(number);
        return;
    }
    ZorrimundLevelEnter::Ins()->InitCubeBreak(transform->position());
    if (showGun) {
        std::string digits = showGun->name();
        std::erase_if(digits, [](char c) { return c < '0' || c > '9'; });
        showGun->SetParent(transform->parent());
        Tweens::LocalMoveY(showGun, posYArr[std::atoi(digits.c_str()) - 1], 0.3f);
    }
    Destroy(object);
}

// ---- movers --------------------------------------------------------------------------------------------------------------------

static void Shuttle(Ref<Transform> what, float speed, float border, bool& right) {
    Vector3 place = what->localPosition();
    place.x += (right ? speed : -speed) * Time::frameTime();
    what->localPosition(place);
    if (right ? place.x >= border : place.x <= -border) right = !right;
}
void Move::Update() {
    if (flag) Shuttle(transform, moveSpeed, borderX, rightFlag);
}
void Wheel::Update() {
    if (flag) Shuttle(moveObject, moveSpeed, borderX, rightFlag);
}

}
