#include "minigames/games/climb_roll_run/zorrimund/Player.h"
#include "engine/animation/animator.h"
#include "engine/draw/camera.h"
#include "engine/ui/pointer.h"
#include "minigames/games/climb_roll_run/zorrimund/TrackPieces.h"
#include "minigames/games/climb_roll_run/zorrimund/ZorrimundEnter.h"

using namespace engine;

DESCRIBE(Zorrimund::MoveDirection) { VALUES(NONE, STRAIGHT, LEFT, RIGHT) }
DESCRIBE(Zorrimund::LevelData) { STATICS(bulletAttackArr) }
DESCRIBE(Zorrimund::MoveControl, Component) { STATE(startPos) }
DESCRIBE(Zorrimund::Gun, Component) {
    FIELDS(GunParent, Human, type, currentGun)
    METHODS(ChangeAnimator, ChangeGun, Shoot, SingleShoot)
}
DESCRIBE(Zorrimund::Player, Component) {
    FIELDS(gunType, moveSpeedZ, shotSpeed, currShotSpeed, shotSpeedArea, bulletSpeed, bulletDistance, distanceArea, border, bulletCount,
           multiX)
    FIELDS(currMoveDir, initThreeList, initFiveList)
    METHODS(DragOver, ColliderOver, ResetPeoplePosition)
}
DESCRIBE(Zorrimund::Bullet, Component) {
    FIELDS(shotSpeed, atk, shotFlag, startPos, distance)
    METHODS(Shot, GetAttack)
}
DESCRIBE(Zorrimund::FixedFollowCamera, kits::FollowCamera) {}

namespace Zorrimund {

using enum MoveDirection;
constexpr float RunPace = 0.85f;                                // of the animation
constexpr float RangeAPoint = 0.005f, SecondsAPoint = 0.0004f;  // what a gate's number is worth
constexpr int MostMembers = 5;

static Ref<ZorrimundLevelEnter> Root() { return ZorrimundLevelEnter::Ins(); }

// What an event brings; a script may send anything.
template<class T> static const T& Given(const Value& v) {
    if (auto given = v.If<T>()) return *given;
    throw Error(Format("an event brought {}", v.text()));
}

// ---- the finger ----------------------------------------------------------------------------------------------------------------

void MoveControl::OnPointerDown(PointerEvent& event) {
    EventMgr::ExecuteEvent("DragOver", {STRAIGHT});
    startPos = event.position;
}
void MoveControl::OnDrag(PointerEvent& event) {
    Vector3 now = event.position;
    EventMgr::ExecuteEvent("DragOver", {now.x > startPos.x ? RIGHT : LEFT, now, startPos});
    startPos = now;
}
void MoveControl::OnPointerUp(PointerEvent&) { EventMgr::ExecuteEvent("DragOver", {NONE}); }

// ---- the squad -----------------------------------------------------------------------------------------------------------------

void Player::Start() {
    EventMgr::RegisterEvent("ColliderOver", {this, &Player::ColliderOver});
    EventMgr::RegisterEvent("DragOver", {this, &Player::DragOver});
    for (auto& member : Members()) member->ChangeGun(gunType);
}

void Player::Update() {
    if (currMoveDir == NONE) return;
    currShotSpeed -= Time::frameTime();
    if (currShotSpeed <= 0) {
        for (auto& member : Members()) member->Shoot(bulletSpeed, bulletDistance, bulletCount);
        currShotSpeed = shotSpeed;
    }
    transform->localPosition(transform->localPosition() + Vector3::forward * (moveSpeedZ * Time::frameTime()));
}

Value Player::DragOver(List<Value> args) {
    auto direction = Given<MoveDirection>(args[0]);
    Root()->HideStartTips();
    if (direction != NONE && currMoveDir == NONE)
        for (auto& member : Members()) member->ChangeAnimator("run", RunPace);
    if (direction == NONE && currMoveDir != NONE) Halt();
    currMoveDir = direction;
    if (direction != LEFT && direction != RIGHT) return {};

    auto camera = Root()->cameras->GetComponent<Camera>();
    float depth = camera->WorldToScreenPoint(transform->position()).z;
    auto WorldX = [&](const Value& v) { return camera->ScreenToWorldPoint({Given<Vector3>(v).x, Given<Vector3>(v).y, depth}).x; };
    Vector3 place = transform->localPosition();
    place.x = Clamp(place.x + (WorldX(args[1]) - WorldX(args[2])) * multiX, -border, border);
    transform->localPosition(place);
    return {};
}

Value Player::ColliderOver(List<Value> args) {
    using enum ColliderType;
    const float amount = float(args[1].number());
    switch (Given<ColliderType>(args[0])) {
    case CUBE:
    case WHEEL: Lose(Given<Ref<SceneObject>>(args[1])); break;
    case GUN:
        Play(SoundType::Gun);
        gunType = int(amount);
        for (auto& member : Members()) member->ChangeGun(gunType);
        break;
    case DISTANCE: bulletDistance = Clamp(bulletDistance + amount * RangeAPoint, distanceArea.x, distanceArea.y); break;
    case PEOPLE: Recruit(); break;
    case FIRERATE: shotSpeed = Clamp(shotSpeed - amount * SecondsAPoint, shotSpeedArea.x, shotSpeedArea.y); break;
    case TRIPLE: bulletCount = 3; break;
    case END:
        Halt();
        Root()->GameSuccess(Given<Ref<SceneObject>>(args[1])->transform->position());
        break;
    default: break;
    }
    return {};
}

void Player::Lose(Ref<SceneObject> member) {
    if (member->transform->parent() != transform) return;  // it met two things in one step
    if (transform->childCount() > 1) {
        member->transform->SetParent({});
        return Destroy(member);
    }
    Halt();
    Root()->GameFail();
}

void Player::Recruit() {
    if (transform->childCount() >= MostMembers) return;
    auto member = Instantiate(Members()[0], transform);
    member->ChangeGun(gunType);
    member->ChangeAnimator("run", RunPace);
    ResetPeoplePosition();
}

void Player::ResetPeoplePosition() {
    auto& places = transform->childCount() < 4 ? initThreeList : initFiveList;
    for (int i = 0; i < transform->childCount(); ++i) transform->child(i)->localPosition(places[i]);
}

void Player::Halt() {
    currMoveDir = NONE;
    for (auto& member : Members()) member->ChangeAnimator("stand", 1);
}

// ---- a member and its bullets --------------------------------------------------------------------------------------------------

void Gun::ChangeAnimator(const std::string& animName, float speed) {
    auto animator = Human->GetComponent<Animator>();
    animator->CrossFade(animName, 0);
    animator->speed = speed;
}

void Gun::ChangeGun(int gun) {
    type = gun;
    for (auto& model : GunParent->children()) model->object->SetActive(false);
    currentGun = GunParent->child(type - 1);
    currentGun->object->SetActive(true);
}

void Gun::Shoot(float shotSpeed, float shotDistance, int bulletCount) {
    if (bulletCount == 1) SingleShoot(shotSpeed, shotDistance, 0);
    if (bulletCount == 3)
        for (float dir : {-15.f, 0.f, 15.f}) SingleShoot(shotSpeed, shotDistance, dir);
}

void Gun::SingleShoot(float shotSpeed, float shotDistance, float dir) {
    auto model = Root()->bulletPrefabList[type - 1];
    if (!model) return;
    auto bullet = Instantiate(model, currentGun->child(0)->position(), {}, Root()->parentObj->transform);
    bullet->GetComponent<Bullet>()->Shot(shotSpeed, shotDistance, dir, LevelData::bulletAttackArr[type - 1]);
}

void Bullet::Shot(float speed, float range, float dir, int damage) {
    shotSpeed = speed;
    distance = range;
    atk = damage;
    startPos = transform->localPosition();
    transform->localEulerAngles({0, dir, 0});
    shotFlag = true;
}

void Bullet::Update() {
    if (!shotFlag) return;
    transform->Translate(Vector3::forward * (shotSpeed * Time::frameTime()));
    if (Vector3::Distance(transform->localPosition(), startPos) < distance) return;
    shotFlag = false;
    DestroyNow(object);
}

// ---- the camera ----------------------------------------------------------------------------------------------------------------

void FixedFollowCamera::Start() {
    transform->localEulerAngles({23.503f, -4.212f, 0.28f});
    transform->localPosition({1.3f, 8.87f, -9.18f});
    FollowCamera::Start();
    SetTarget(target);
}

}
