#include "minigames/games/aim_duel_arena/ophrinal/Devices.h"
#include "engine/animation/animator.h"
#include "engine/draw/sprite.h"
#include "minigames/games/aim_duel_arena/ophrinal/OphrinalEnter.h"
#include "minigames/games/aim_duel_arena/ophrinal/PlayerCtrl.h"

using namespace engine;

DESCRIBE(Ophrinal::Door, Component) { METHODS(openDoor) }
DESCRIBE(Ophrinal::WallLaser, Component) {
    FIELDS(fxHit, mAtk, mRate)
    STATE(lastHitTime)
    METHODS(close, ReSet)
}
DESCRIBE(Ophrinal::TurrelWireButton, Component) {
    FIELDS(wall)
    METHODS(ReSet)
}
DESCRIBE(Ophrinal::LvCamera, Component) {
    FIELDS(point1, point2, Spot, speed, mRed)
    STATE(temp, cha, hasTigger, isStop)
}
DESCRIBE(Ophrinal::LvStart, Component) {
    ORDER(-1)  // the camera follows him
    METHODS(aniOver)
}
DESCRIBE(Ophrinal::LvEnd, Component) { FIELDS(step1, step2) }

namespace Ophrinal {

void Door::OnTriggerEnter(Ref<Collider> other) {
    if (other->name() != "Character") return;
    auto player = other->GetComponent<PlayerCtrl>();
    if (!player->haskey) return;
    player->haskey = false;
    player->keyObj->SetActive(false);
    openDoor();
}

void Door::openDoor() {
    for (auto* part : {"Well_p2", "Well_p1"}) transform->Find(part)->GetComponent<RigidBody>()->isKinematic(false);
    transform->Find("FX_Open-Lock")->GetComponent<ParticleSystem>()->Play();
    GetComponent<Animator>()->Play("Door");
    GetComponent<BoxCollider>()->enabled(false);
    transform->Find("DoorLeaf/Door")->GetComponent<BoxCollider>()->enabled(false);
}

// ---- lasers --------------------------------------------------------------------------------------------------------------------

void WallLaser::OnTriggerStay(Ref<Collider> other) {
    if (other->name() != "Character" || Time::gameTime() - lastHitTime <= mRate) return;
    lastHitTime = Time::gameTime();
    other->GetComponent<PlayerCtrl>()->BeAtk(mAtk, transform->position());
    EventManager::Instance().Broadcast(EventDefine::Camera_Shake);
    fxHit->transform->position(other->transform->position() + Vector3::up);
    fxHit->Play();
}

void WallLaser::close() {
    GetComponent<BoxCollider>()->enabled(false);
    GetComponent<Animator>()->Play("close");
}

void WallLaser::ReSet() {
    GetComponent<BoxCollider>()->enabled(true);
    GetComponent<Animator>()->Play("doorinit");
}

void TurrelWireButton::Start() {
    if (!wall) LogError("按钮没有设置对应的门");
    Listen(EventDefine::Battle_Reset, &TurrelWireButton::ReSet);
}

void TurrelWireButton::OnTriggerEnter(Ref<Collider> other) {
    if (other->name() != "Character" || !wall) return;
    wall->GetComponent<WallLaser>()->close();
    GetComponent<BoxCollider>()->enabled(false);
    GetComponent<Animator>()->Play("button");
}

void TurrelWireButton::ReSet() {
    GetComponent<BoxCollider>()->enabled(true);
    GetComponent<Animator>()->Play("buttoninit");
}

// ---- the lift ------------------------------------------------------------------------------------------------------------------

// The platform rises in frames. Lifted by it in steps alone, he would shake, and the camera with him.
void LvStart::LateUpdate() {
    const auto animator = GetComponent<Animator>();
    const auto platform = transform->Find("Platform");
    if (!platform || !animator->enabled() || !animator->CurrentState().IsName("lvStart")) return;
    auto rider = LevelPart("Character")->transform;
    const Vector3 place = rider->position();
    rider->position({place.x, platform->position().y, place.z});
}

// ---- the camera ----------------------------------------------------------------------------------------------------------------

constexpr float SpotRadius = 2.072359f;

void LvCamera::Start() {
    to1_ = Quaternion::LookRotation(point1->transform->position() - transform->position());
    to2_ = Quaternion::LookRotation(point2->transform->position() - transform->position());
    temp = 0;
    hasTigger = isStop = false;
}

void LvCamera::Update() {
    if (Time::frameTime() == 0) return;  // it sweeps by frames
    if (!isStop) {
        temp += speed;
        if (temp >= 1 || temp <= 0) speed = -speed;
        transform->localRotation(Quaternion::Slerp(to1_, to2_, temp));
    }
    if (!cha) cha = FindByTag("Player")->transform;
    Vector3 way = cha->position() - Spot->transform->position();
    way.y = 0;
    isStop = way.length() < SpotRadius;
    Spot->GetComponent<SpriteRenderer>()->color = isStop ? mRed : Color(1, 1, 1);
    if (isStop && !hasTigger) EventManager::Instance().Broadcast(EventDefine::EenemyWarn_Start);
    hasTigger = isStop;
}

}
