#include "minigames/games/action/yorbinth/Props.h"
#include "engine/math/usable.h"
#include "minigames/games/action/yorbinth/EnemyBase.h"
#include "minigames/games/action/yorbinth/PlayerController.h"
#include "minigames/kits/small/Delays.h"

using namespace engine;

DESCRIBE(Yorbinth::PropBase, Component) { METHODS(TakeEffect, EnemyTakeEffect) }
DESCRIBE(Yorbinth::Bomb, Yorbinth::PropBase) { FIELDS(internalTime, moveLength, canMove, explodeparticle, explodeRange) }
DESCRIBE(Yorbinth::Powder, Yorbinth::PropBase) { FIELDS(explodeparticle, explodeRange) }
DESCRIBE(Yorbinth::Crashed, Yorbinth::PropBase) {
    FIELDS(playsoundName, canBeNoneCol)
    STATE(_colliders, Rigidbodies, parentCol, parentRig, triggered)
    METHODS(SmashIt)
}
DESCRIBE(Yorbinth::Gear, Yorbinth::PropBase) { FIELDS(internalTime, moveLength, startToLeftOrDown, isUpDown) }
DESCRIBE(Yorbinth::AirBox, Component) {}
DESCRIBE(Yorbinth::Paotai, Component) {
    FIELDS(connectedEnemy, grayMat)
    STATE(playerController, center, bullet, _collider, isToLeft, turnGray)
    METHODS(LimitViewZ, Fire)
}

namespace Yorbinth {

static bool On(const Collision& c, const char* layer) { return c.object->layer == LayerByName(layer); }

// The hero whom it has touched, or none.
static Ref<PlayerController> Touched(const Collision& c) {
    return On(c, "L12") ? c.object->GetComponentInParent<PlayerController>() : Ref<PlayerController>();
}

static void Blast(const PropBase& prop, const Ref<ParticleSystem>& effect) {
    AudioManager::Instance->PlaySound("05bang");
    if (effect) Instantiate(effect, prop.transform->position(), prop.transform->rotation(), prop.transform->parent())->Play();
}

// ---- bombs and kegs --------------------------------------------------------------------------------------------------------------

void Bomb::Start() {
    if (canMove) Tweens::MoveX(transform, moveLength, internalTime).SetEase(Ease::Linear).SetLoops(-1, LoopKind::Yoyo);
}
void Bomb::OnCollisionEnter(const Collision& c) {
    if (auto hero = Touched(c)) hero->PlayerDead(hero->transform->position() - transform->position());
    else if (!On(c, "L15")) return;
    TakeEffect();
}
void Bomb::TakeEffect() {
    if (!object->active()) return;
    const Vector3 place = transform->position();
    Blast(*this, explodeparticle);
    if (auto hero = HeroNear(place, explodeRange, "L13")) hero->PlayerDead(hero->transform->position() - place);
    object->SetActive(false);
    Tweens::KillTarget(transform);
}

void Powder::TakeEffect() {
    if (!object->active()) return;
    const Vector3 place = transform->position();
    Blast(*this, explodeparticle);
    List<Ref<EnemyBase>> victims;
    for (auto& part : Physics::OverlapSphere(place, explodeRange, LayerMask({"L15"})))
        if (auto enemy = part->GetComponentInParent<EnemyBase>(); enemy && !victims.Contains(enemy)) victims.Add(enemy);
    for (auto& enemy : victims) {
        const Vector3 away = (enemy->transform->position() - place).normalized();
        enemy->EnemyDead(away, away, 15);
    }
    object->SetActive(false);
}

// ---- what breaks -----------------------------------------------------------------------------------------------------------------

void Crashed::Awake() {
    _colliders = GetComponentsInChildren<Collider>();
    Rigidbodies = GetComponentsInChildren<RigidBody>();
    parentCol = GetComponent<Collider>();
    parentRig = GetComponent<RigidBody>();
}
void Crashed::Start() {
    if (!triggered) Solid(false);
    for (auto& body : Rigidbodies) body->mass(0);
}
void Crashed::FixedUpdate() {
    if (parentRig->isKinematic()) return;
    parentRig->velocity({});
    parentRig->angularVelocity({});
}
void Crashed::Solid(bool on) {
    for (auto& c : _colliders)
        if (c && c->object != object) c->enabled(on);
}
void Crashed::OnCollisionEnter(const Collision& c) {
    if (On(c, "L15") || On(c, "L12") || On(c, "L13")) SmashIt();
}
void Crashed::SmashIt() {
    if (std::exchange(triggered, true)) return;
    AudioManager::Instance->PlaySound(playsoundName);
    parentCol->enabled(false);
    parentRig->isKinematic(true);
    for (auto& body : Rigidbodies)
        if (body != parentRig) body->isKinematic(false);
    Solid(true);
    if (canBeNoneCol) kits::DelayExtend::NewDelay(this, 3, [self = Ref(this)] { self->Solid(false); });
}

// ---- saws ------------------------------------------------------------------------------------------------------------------------

void Gear::Start() {
    if (!Usable("a saw's time or way", internalTime, moveLength)) return;
    const Vector3 way = (isUpDown ? Vector3::up : Vector3::right) * (startToLeftOrDown ? -moveLength : moveLength);
    auto sequence = Tweens::Sequence();
    sequence.AppendInterval(1.5f);
    sequence.Append(Tweens::MoveTo(transform, way, internalTime).SetRelative().SetEase(Ease::Linear));
    s = sequence.SetLoops(-1, LoopKind::Yoyo);
}
// It doesn't collide with a hero who holds on to his weapon, as both are kinematic then: so it asks.
void Gear::FixedUpdate() {
    const Vector3 place = transform->position();
    if (auto hero = HeroNear(place, GetComponent<Collider>()->bounds().size.y / 2)) hero->PlayerDead(hero->transform->position() - place);
}

// ---- guns ------------------------------------------------------------------------------------------------------------------------

void Paotai::Awake() {
    center = transform->child(0);
    bullet = GetComponentInChildren<EnemyWeaponBase>(true);
    _collider = GetComponent<Collider>();
}
void Paotai::Start() {
    isToLeft = true;
    playerController = GameManager::Instance->playerController;
}
void Paotai::Update() {
    if (!connectedEnemy) return;
    if (connectedEnemy->isDead) {
        if (!std::exchange(turnGray, true)) TurnGray(object, grayMat);
        return;
    }
    if (!playerController) return;
    if (isToLeft) {
        const Vector3 toHero = playerController->transform->position() - center->position();
        center->forward(Vector3::Lerp(center->forward(), toHero, Clamp01(Time::frameTime())));
        LimitViewZ(-45, 30, Vector3::forward);
    }
    if (timer.seconds() > 2) {
        timer.Restart();
        Fire();
    }
}
void Paotai::LimitViewZ(float minView, float MaxView, Vector3) {
    const Vector3 angles = center->localEulerAngles();
    const float pitch = angles.x > 180 ? angles.x - 360 : angles.x;
    if (pitch < minView || pitch > MaxView) center->localEulerAngles({pitch < minView ? minView : MaxView, angles.y, angles.z});
}
void Paotai::Fire() {
    if (!bullet) return;
    auto shot = Instantiate(bullet, bullet->transform->position(), bullet->transform->rotation(), transform->parent());
    shot->object->SetActive(true);
    if (_collider) Physics::IgnoreCollision(_collider, shot->_collider);
    shot->WeaponAttack(transform->up(), {});
}

}
