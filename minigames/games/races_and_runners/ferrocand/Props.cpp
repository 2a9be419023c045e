#include "minigames/games/races_and_runners/ferrocand/Props.h"
#include "engine/animation/tween.h"
#include "engine/draw/particles.h"
#include "minigames/games/races_and_runners/ferrocand/AILogic.h"
#include "minigames/games/races_and_runners/ferrocand/GameDetermine.h"
#include "minigames/games/races_and_runners/ferrocand/LunTaiScr.h"
#include "minigames/games/races_and_runners/ferrocand/SoundManager.h"
#include "minigames/games/races_and_runners/ferrocand/TireCreate.h"

using namespace engine;

DESCRIBE(Ferrocand::Trampoline, Component) {
    FIELDS(Force)
    STATE(fptime, fatime)
}
DESCRIBE(Ferrocand::conveyor, Component) {
    FIELDS(goforword, speed)
    STATE(meshRenderer, ftime)
}
DESCRIBE(Ferrocand::PowerDash, Component) {
    STATE(accelerate, transCar)
    METHODS(End)
}
DESCRIBE(Ferrocand::WooddeScr, Component) {
    STATE(isbno, rig)
    METHODS(Listen)
}
DESCRIBE(Ferrocand::BoxBomb, Component) {
    FIELDS(ani)
    STATE(pengci, box)
    METHODS(OnPneg)
}
DESCRIBE(Ferrocand::Rolling, Component) { FIELDS(clockwise, speed) }
DESCRIBE(Ferrocand::Windmill, Component) {}
DESCRIBE(Ferrocand::StarRock, Component) { FIELDS(speed) }
DESCRIBE(Ferrocand::UpandDown::moveposition) { VALUES(Up, Down, HalfUp, HalfDown) }
DESCRIBE(Ferrocand::UpandDown, Component) {
    FIELDS(fspeed, DelayT, dirMove)
    STATE(bnext)
}
DESCRIBE(Ferrocand::ManNode, Component) {
    FIELDS(head)
    STATE(isflag, speed)
    METHODS(OnsetWangGuan, OnHideWangGuan)
}
DESCRIBE(Ferrocand::ChanEnd, Component) { METHODS(Onset) }

namespace Ferrocand {

// ---- what moves the bikes ------------------------------------------------------------------------------------------------------

// The twentieth frame over the pads throws.
bool Trampoline::Counts(Ref<Transform> rider, Ref<Transform> pad, float& frames) const {
    const Vector3 p = rider->child(1)->position(), at = pad->position();
    if (std::fabs(p.z - at.z) > 1 || p.y > at.y + 0.5f || ++frames < 20) return false;
    frames = 0;
    auto burst = pad->child(1);
    burst->object->SetActive(true);
    if (auto particles = burst->GetComponentInChildren<ParticleSystem>()) particles->Play();
    for (int axle : {2, 3})
        if (auto body = rider->child(axle)->GetComponent<RigidBody>())
            body->AddForce({0, Force * 5, (at.z + 1 - p.z) * 4}, ForceMode::Impulse);
    return true;
}
void Trampoline::Update() {
    if (!Game()->wanjia) return;
    for (int pad = 0; pad + 1 < transform->childCount(); pad += 2) {
        if (Counts(Game()->wanjia, transform->child(pad), fptime)) PlaySound(SoundType::Trampoline, Ref(this));
        Counts(Game()->ai, transform->child(pad + 1), fatime);
    }
}

static bool IsRider(Ref<Collider> other) { return other->object->tag == "tag5"; }

void conveyor::Update() {
    ftime -= 0.01f;
    meshRenderer->material()->mainTextureOffset({0, ftime * speed});
}
void conveyor::OnTriggerEnter(Ref<Collider> other) {
    if (auto body = other->attachedBody(); body && IsRider(other)) body->AddForce({0, 0, goforword ? 20.f : -20.f});
}
void conveyor::OnTriggerStay(Ref<Collider> other) {
    auto body = other->attachedBody();
    if (!body || !IsRider(other)) return;
    body->AddForce({0, 0, goforword ? 20.f : -10.f});
    if (goforword) return;
    for (int axle : {2, 3})
        if (auto wheels = body->transform->parent()->child(axle)->GetComponent<RigidBody>()) wheels->AddForce({0, 0, -5});
}

// The player's rider is the referee's child 3.
Ref<Bike> PowerDash::Taker() const {
    auto rider = transCar->parent()->parent();
    return rider == rider->parent()->child(3) ? Ref<Bike>(Game()->changjcaozuo) : Ref<Bike>(Game()->aicaozuo);
}
void PowerDash::OnTriggerEnter(Ref<Collider> other) {
    if (accelerate || !IsRider(other)) return;
    accelerate = true;
    transCar = other->transform;
    auto bike = Taker();
    bike->lun2->SpeedUp();
    bike->lun1->SpeedUp();
    object->SetActive(false);
    CallLater("End", 7);
}
void PowerDash::End() {
    auto bike = Taker();
    bike->lun2->EndSpeedUp();
    bike->lun1->EndSpeedUp();
}

// ---- what is in their way ------------------------------------------------------------------------------------------------------

void WooddeScr::Start() {
    rig = GetComponent<RigidBody>();
    CallLater("Listen", 1);
}
void WooddeScr::OnCollisionEnter(const Collision& collision) {
    if (isbno || !collision.collider || rig->velocity().length() <= 0.6f) return;
    auto wheel = collision.collider->transform;  // a stick of it
    while (wheel && wheel->object->tag != "tag3") wheel = wheel->parent();
    if (!wheel) return;
    isbno = true;
    PlaySound(SoundType::Wood, Ref(this));
    CallLater("Listen", 0.3f);
}

void BoxBomb::OnPneg() {
    if (++pengci != 5) return;
    ani->Play("break");
    ani->transform->SetParent(transform->parent());
    object->SetActive(false);
    Destroy(ani->object, 0.7f);
    Destroy(object, 0.7f);
}

void Rolling::Update() {
    auto body = GetComponent<RigidBody>();
    body->maxAngularVelocity(speed);
    body->AddTorque({clockwise ? 20000.f : -20000.f, 0, 0}, ForceMode::Acceleration);
}

void Windmill::Start() { GetComponent<RigidBody>()->maxAngularVelocity(1); }
void Windmill::FixedUpdate() {
    GetComponent<RigidBody>()->AddTorque({1000, 0, 0});
    const Vector3 p = transform->localPosition();
    transform->localEulerAngles({0, transform->localEulerAngles().y, 0});
    transform->localPosition({p.x, 0, p.z});
}

void UpandDown::Swing(float height, float seconds) {
    Tweens::MoveY(transform, height, seconds).SetRelative().SetEase(Ease::Linear).OnComplete([self = Ref(this)] { self->bnext = true; });
}
void UpandDown::Start() {
    const float height = dirMove == moveposition::Up || dirMove == moveposition::Down ? 0.4f : 0.2f;
    const bool up = dirMove == moveposition::Up || dirMove == moveposition::HalfUp;
    next_ = up ? -2 * height : 2 * height;
    Swing(up ? height : -height, fspeed + DelayT);
}
void UpandDown::Update() {
    if (!std::exchange(bnext, false)) return;
    Swing(next_, fspeed * 2);
    next_ = -next_;
}

// ---- the riders and the finish -------------------------------------------------------------------------------------------------

void ManNode::OnsetWangGuan() {
    if (std::exchange(isflag, true)) return;
    PlaySound(SoundType::ChangeCrown, Ref(this));
    auto crown = Game()->cjkongzhiqi->wangguan->transform;
    crown->SetParent(head->transform);
    crown->position(head->transform->position() + Vector3(0, 0.05f, 0));
    crown->localRotation({0.5f, -0.5f, -0.5f, -0.5f});
}
void ManNode::Update() {
    if (isflag) Game()->cjkongzhiqi->wangguan->transform->Rotate(speed);
}

void ChanEnd::Awake() { Game()->endscr = Ref(this); }
void ChanEnd::Onset() {
    auto finish = Game()->cjkongzhiqi->endmode->transform;
    finish->SetParent(transform->parent());
    finish->SetPlace(transform->position(), transform->rotation());
    finish->localScale(transform->localScale());
}

}
