#include "minigames/games/app_shell_a/torvenik/AiBullet.h"

DESCRIBE(TorvenikEnter::AiBullet, shella::Pooled_BehaviorUnit) {
    FIELDS(box, mesh, rig, range, myEnemyVision)
    STATE(index, atk)
    METHODS(Blast)
}
DESCRIBE(TorvenikEnter::Parabola, engine::Component) {
    FIELDS(aiBullet)
    STATE(speed, verticalSpeed)
}
DESCRIBE(TorvenikEnter::AiBulletPool, shella::BaseBehavior) {
    FIELDS(itemPrefab)
    STATE(explosionPos)
    STATICS(instance)
    METHODS(RestoreAll)
}

namespace TorvenikEnter {

Ref<SceneObject> AiBulletPool::CreateBullet(int index, Ref<Transform> startObj, Vector3 _bulletEnd, float _atk, int _explodeTime,
                                            bool _front) {
    auto made = Make(index, {});
    made->transform->localScale(Vector3::one);
    made->transform->SetPlace(startObj->position(), Quaternion::identity);
    made->GetComponent<AiBullet>()->Init(index, _bulletEnd, _atk, _explodeTime, _front);
    return made;
}

// ---- bullets and grenades --------------------------------------------------------------------------------------------------------

void AiBullet::Init(int _index, Vector3 _bulletEnd, float _atk, int _explodeTime, bool _front) {
    const auto& hero = *PlayerControl::instance;
    index = _index;
    atk = _atk;
    endV3 = hero.rayPoint->position();
    if (box) StartRoutine(EnableBox());
    if (index == Shell || index == Bomb) {
        GetComponent<Parabola>()->Init(_bulletEnd);
        if (index == Shell) EfPool::instance->CreateItem(Ef::Landing, _bulletEnd);
    } else if (index == Grenade) {
        explodeTime = _explodeTime;
        front = _front;
        endPoint = hero.moveObj->position();
        rig->useGravity(!front);
        rig->isKinematic(front);
        if (!front) rig->AddForce(AiBulletPool::instance->explosionPos, ForceMode::Impulse);
    } else moveBool = true;
}

Routine AiBullet::EnableBox() {
    box->enabled(false);
    co_await Seconds(0.5f);
    box->enabled(true);
}

void AiBullet::OnUpdate() {
    if (moveBool) Fly();
    if (index != Grenade) return;
    if (explodeTime >= 1 && !PlayerControl::instance->stopBool) Burn();
    if (front) Drop();
}
void AiBullet::LateUpdate() {
    if (index == Grenade) range->position({mesh->position().x, 0.03f, mesh->position().z});
}

// Through walls, to where the hero was.
void AiBullet::Fly() {
    constexpr int Frames = 150;
    constexpr float Speed = 15;
    transform->position(Vector3::MoveTowards(transform->position(), endV3, Speed * Time::frameTime()));
    if (++timeNum < Frames && Vector3::Distance(transform->position(), endV3) > 0.1f) return;
    moveBool = false;
    Destroy(object);
}

void AiBullet::Burn() {
    if (++explodeTimeGo < explodeTime) return;
    explodeTime = 0;
    EfPool::instance->CreateItem(Ef::FuseBurst, mesh->position());
    if (myEnemyVision->testPlayerBool) PlayerControl::instance->ReduceBloodVolume(atk);
    Blast(false);
}

void AiBullet::Drop() {
    constexpr float Speed = 3;
    transform->position(Vector3::MoveTowards(transform->position(), endPoint, Speed * Time::frameTime()));
    if (Vector3::Distance(transform->position(), endPoint) > 0.2f) return;
    rig->useGravity(true);
    rig->isKinematic(false);
    front = false;
}

void AiBullet::OnTriggerEnter(Ref<Collider> other) {
    if (!moveBool || other->object->tag != "Player") return;
    moveBool = false;
    if (index != Blank && other->GetComponent<PlayerTrigger>()) PlayerControl::instance->ReduceBloodVolume(atk);
    Destroy(object);
}

void AiBullet::Blast(bool _atkBool) {
    if (object->dying()) return;
    PlaySound(SoundId::bomb);
    if (_atkBool) EfPool::instance->CreateItem(Ef::Explosion, mesh->position(), {}, int(atk));
    Destroy(object);
}

// ---- shells and bombs ------------------------------------------------------------------------------------------------------------

static constexpr float Gravity = 9.8f;

void Parabola::Init(Vector3 _target) {
    target = _target;
    moveDirection = target - transform->position();
    const float des = moveDirection.length();
    static constexpr float Speeds[] = {0.7f, 1.5f, 2, 2, 2.5f, 3, 3.5f, 4, 4.5f, 5, 5.5f};  // for each unit of the way
    speed = Speeds[Clamp(CeilToInt(des) - 1, 0, 10)];
    const float half = std::max(des / speed * 0.5f, 0.01f);
    verticalSpeed = half * Gravity;
    angle = std::atan(verticalSpeed / speed) * RadToDeg;
    angleSpeed = angle / half;
    transform->LookAt(target);
    time = 0;
    moveBool = true;
}

void Parabola::Update() {
    if (!moveBool || PlayerControl::instance->stopBool) return;
    if (transform->position().y < target.y) return Explode(target);
    const float step = Time::frameTime();
    time += step;
    transform->position(transform->position() + moveDirection.normalized() * (speed * step) +
                        Vector3(0, (verticalSpeed - Gravity * time) * step, 0));
    const Vector3 turn = transform->eulerAngles();
    transform->eulerAngles({angleSpeed * time - angle, turn.y, turn.z});
}

void Parabola::OnTriggerEnter(Ref<Collider> other) {
    const auto& tag = other->object->tag;
    if (moveBool && aiBullet->index == AiBullet::Shell && (tag == "Obstacle" || tag == "Boundary"))
        Explode(other->ClosestPointOnBounds(transform->position()));
}

void Parabola::Explode(Vector3 at) {
    moveBool = false;
    PlaySound(SoundId::bomb);
    EfPool::instance->CreateItem(aiBullet->index == AiBullet::Bomb ? Ef::BombExplosion : Ef::Explosion, at, {}, int(aiBullet->atk));
    Destroy(object);
}

}
