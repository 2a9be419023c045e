#include "minigames/games/app_shell_a/torvenik/Obstacles.h"
#include "minigames/games/app_shell_a/torvenik/PlayerControl.h"
#include "minigames/games/app_shell_a/torvenik/SetPieces.h"

DESCRIBE(TorvenikEnter::ObstaclesInfo) { FIELDS(obstaclesId, des) }
DESCRIBE(TorvenikEnter::NoShowObstacles, engine::Component) { FIELDS(obstaclesInfo) }
DESCRIBE(TorvenikEnter::Obstacles::ShuAnimName) { VALUES(Left, Right, Up, Down) }
DESCRIBE(TorvenikEnter::Obstacles, shella::Pooled_BehaviorUnit) {
    FIELDS(obstaclesInfo, shuAnim)
    METHODS(PlayHuaPanAnim)
}
DESCRIBE(TorvenikEnter::ObstaclesBox, engine::Component) { FIELDS(obstacles, desObst) }
DESCRIBE(TorvenikEnter::ObstaclesPool, shella::BaseBehavior) {
    FIELDS(itemPrefab)
    STATICS(instance)
    METHODS(RestoreAll)
}
DESCRIBE(TorvenikEnter::ItemObsType) { VALUES(ItemObs0, ItemObs1, ItemObs2) }
DESCRIBE(TorvenikEnter::ItemObs0) { FIELDS(moveBool, endObj, moveSpeed, rotateSpeed, direction) }
DESCRIBE(TorvenikEnter::ItemObs1) { FIELDS(upDownBool, speed, topStopTime, downStopTime) }
DESCRIBE(TorvenikEnter::ItemObsNoShow, engine::Component) { FIELDS(itemObsType, itemObs0, itemObs1) }
DESCRIBE(TorvenikEnter::ItemObs, shella::Pooled_BehaviorUnit) {
    FIELDS(itemObsType, moveObj, rotateObj, mCollider)
    STATE(endPoint, moveDirection)
    METHODS(Init, Turn)
}
DESCRIBE(TorvenikEnter::ItemObsPool, shella::BaseBehavior) {
    FIELDS(itemPrefab)
    STATICS(instance)
    METHODS(RestoreAll)
}
DESCRIBE(TorvenikEnter::ChangeColor, engine::Component) { FIELDS(changeBool, changeTime, MaterialList, mesh) }

namespace TorvenikEnter {

int DirectionOfYaw(float yaw) {
    const int quarter = RoundToInt(yaw / 90);
    if (std::abs(yaw - float(quarter) * 90) > 0.01f) return -1;
    constexpr int Of[] = {2, 1, 3, 0};
    return Of[(quarter % 4 + 4) % 4];
}

std::optional<Vector3> HaltBefore(const RaycastHit& hit, int direction, float desObst, Vector3 from, float height) {
    constexpr float FromBoundary = 0.75f;
    const auto& tag = hit.collider->object->tag;
    if (tag != "Obstacle" && tag != "Boundary") return {};
    const bool boundary = tag == "Boundary";
    const Vector3 end =
        (boundary ? hit.collider->transform->position() : hit.point) - Directions[direction] * (boundary ? FromBoundary : desObst);
    return direction < 2 ? Vector3(end.x, height, from.z) : Vector3(from.x, height, end.z);
}

// ---- obstacles -------------------------------------------------------------------------------------------------------------------

// A quarter turn of the obstacle moves its reaction on by one.
void Obstacles::PlayHuaPanAnim(int moveDirection) {
    using enum ShuAnimName;
    static constexpr ShuAnimName Clockwise[] = {Left, Up, Right, Down};
    static constexpr int At[] = {0, 2, 1, 3};  // where a move stands there
    if (!shuAnim) return;
    const float yaw = transform->localEulerAngles().y;
    if (DirectionOfYaw(yaw) >= 0) shuAnimName = Clockwise[(At[moveDirection] + RoundToInt(yaw / 90)) % 4];
    shuAnim->Play(EnumName(shuAnimName), 0, 0);
}

Routine ObstaclesBox::Take() {
    co_await Seconds(0.01f);
    if (obstacles) desObst = obstacles->obstaclesInfo.des;
}

// ---- traps -----------------------------------------------------------------------------------------------------------------------

void ItemObs::Init() {
    if (mCollider) mCollider->enabled(true);
    diciTime = 0;
    if (itemObsType == ItemObsType::ItemObs0) {
        moveObj->localPosition({});
        rotateObj->localRotation(Quaternion::identity);
        item0Start = moveObj->position();
        item0End = itemObs0.endObj ? itemObs0.endObj->position() : item0Start;
        returns_ = false;
    } else if (itemObsType == ItemObsType::ItemObs1) {
        moveObj->localPosition({0, 0.25f, 0});
        spikes_ = itemObs1.upDownBool ? Spikes::Up : Spikes::Still;
    } else StartRoutine(FindWay());
}

void ItemObs::OnUpdate() {
    if (itemObsType == ItemObsType::ItemObs0) Spin();
    else if (itemObsType == ItemObsType::ItemObs1 && spikes_ != Spikes::Still) RiseAndSink();
}

void ItemObs::Spin() {
    const float turn = Time::frameTime() * itemObs0.rotateSpeed * 10;
    rotateObj->Rotate({0, itemObs0.direction ? turn : -turn, 0});
    if (!itemObs0.moveBool) return;
    const Vector3 to = returns_ ? item0Start : item0End;
    moveObj->position(Vector3::MoveTowards(moveObj->position(), to, Time::frameTime() * itemObs0.moveSpeed * 0.3f));
    if (Vector3::Distance(moveObj->position(), to) <= 0.01f) returns_ = !returns_;
}

bool ItemObs::MoveSpikes(Vector3 to) {
    moveObj->localPosition(Vector3::MoveTowards(moveObj->localPosition(), to, Time::frameTime() * itemObs1.speed * 0.5f));
    return Vector3::Distance(moveObj->localPosition(), to) <= 0.01f;
}

// A phase that ends hands over to the next within the frame, but for the last.
void ItemObs::RiseAndSink() {
    auto waited = [this](float seconds) {
        if (float(++diciTime) < seconds * 60) return false;
        diciTime = 0;
        return true;
    };
    if (spikes_ == Spikes::Up && waited(itemObs1.topStopTime)) spikes_ = Spikes::Sinking;
    if (spikes_ == Spikes::Sinking && MoveSpikes({0, -0.25f, 0})) {
        if (mCollider) mCollider->enabled(false);
        spikes_ = Spikes::Down;
    }
    if (spikes_ == Spikes::Down && waited(itemObs1.downStopTime)) spikes_ = Spikes::Rising;
    if (spikes_ == Spikes::Rising) {
        if (mCollider) mCollider->enabled(true);
        if (MoveSpikes({0, 0.25f, 0})) spikes_ = Spikes::Up;
    }
}

static Ref<Obstacles> Springs(const RaycastHit& hit) {
    const auto box = hit ? hit.collider->GetComponent<ObstaclesBox>() : nullptr;
    return box && box->obstacles && box->obstacles->Reacts() ? box->obstacles : nullptr;
}

// A tile's arrow points against its own front.
Routine ItemObs::FindWay() {
    constexpr float Lift = 0.3f;
    co_await Seconds(0.4f);
    if (const int front = DirectionOfYaw(transform->localEulerAngles().y); front >= 0) moveDirection = front ^ 1;
    const auto hit =
        Physics::Raycast(transform->position() + Vector3(0, Lift, 0), Directions[moveDirection], 100, DatasInfo::instance->layerMask);
    if (!hit || Vector3::Distance(transform->position(), hit.point) < 1) co_return;
    const auto box = hit.collider->GetComponent<ObstaclesBox>();
    endPoint = HaltBefore(hit, moveDirection, box ? box->desObst : 1, transform->position(), 0).value_or(endPoint);
    obstacles = Springs(hit);
    turnQu = Facing(moveDirection);
}

void ItemObs::Turn() {
    auto& hero = *PlayerControl::instance;
    if (hero.endPoint == endPoint) return;  // both his slide and the physics tell of him
    hero.obstacles = obstacles;
    hero.moveObj->position(transform->position());
    hero.QuMoveObj(turnQu);
    hero.moveDirection = moveDirection;  // so that guards are knocked the right way
    hero.endPoint = endPoint;
}

void ChangeColor::Update() {
    if (!changeBool || PlayerControl::instance->stopBool || MaterialList.empty()) return;
    if (++goTime >= changeTime) {
        goTime = 0;
        index = (index + 1) % MaterialList.count();
    }
    mesh->sharedMaterial(MaterialList[index]);
}

}
