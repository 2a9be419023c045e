#include "minigames/games/component_games/vosarnovel/Vehicles.h"
#include "engine/device/sound.h"
#include "engine/physics/joint2d.h"
#include "minigames/games/component_games/vosarnovel/CameraMgr.h"
#include "minigames/games/component_games/vosarnovel/Level.h"
#include "minigames/games/component_games/vosarnovel/Supports.h"

DESCRIBE(DezoroRevo::VoSarnovel::SarnLevel_Wheel, trelm::TrelmMono) { STATE(onCollisionEnter2D) }
DESCRIBE(DezoroRevo::VoSarnovel::SarnLevel_Car, trelm::TrelmMono) {
    FIELDS(winWaitTime, normalWaitTime, beginSfx, endSfx, doingSfx, leftWheelRb, rightWheelRb, carRb, torque, force, waitTime)
    FIELDS(wheel1, wheel2, carType)
    STATE(isLevelCompleted, isLevelDestroyed, canUpdate, prePos, isNotMoving, isNotMovingTimer, p2d, p3d, doingSfxSource)
    STATE(onSetNotMoving)
    METHODS(SetCanUpdate, SetLevelCompleted, SetLevelDestroyed, OnP2DDestro)
}
DESCRIBE(DezoroRevo::VoSarnovel::SarnLevel_WinLoseCollider, trelm::TrelmMono) {
    FIELDS(isWin)
    STATE(onTriggerEnter)
}
DESCRIBE(DezoroRevo::VoSarnovel::SarnLevel_Water, trelm::TrelmMono) {
    FIELDS(cube)
    METHODS(BeginRun, EndRun)
}
DESCRIBE(DezoroRevo::VoSarnovel::SarnLevel_Balloon, trelm::TrelmMono) {
    FIELDS(rb2d, grid, joint)
    STATE(gridRb2d, canUpdate)
    METHODS(SetCanUpdate)
}
DESCRIBE(DezoroRevo::VoSarnovel::UI::SarnLevel_AirPlaner, trelm::TrelmMono) { FIELDS(beginSfx, endSfx, doingSfx) }
DESCRIBE(DezoroRevo::VoSarnovel::SarnLevel_Test, trelm::TrelmMono) {}

namespace DezoroRevo::VoSarnovel {

static BodyType2D TypeWhen(bool moves) { return moves ? BodyType2D::Dynamic : BodyType2D::Static; }

void SarnLevel_Wheel::OnCollisionEnter2D(const Collision2D& hit) {
    if (hit.object->tag == "tag1") onCollisionEnter2D(hit);
}

// ---- vehicles --------------------------------------------------------------------------------------------------------------------

void SarnLevel_Car::Start() {
    if (auto group = GetComponentInParent<SarnLevel_Animation>()) waitTime = group->wait;
    waitTime /= 3;
    p2d = object->NeedComponent<PhysicObject2D>();
    p3d = GetComponentInChildren<PhysicObject3D>();
    if (auto world = GetMgr<Physic3DWorldMgr>(); world && p3d) world->AddP3D(p2d->instanceId(), p3d);
    p2d->onDestro.Add({this, &SarnLevel_Car::OnP2DDestro});
    for (auto& wheel : {wheel1, wheel2})
        if (wheel) wheel->onCollisionEnter2D.Add({this, &SarnLevel_Car::OnWheelHit});
}

void SarnLevel_Car::SetCanUpdate(bool on) {
    StopRoutine(settingOff_);
    if (!on || waitTime <= 0) Switch(on);
    if (on) settingOff_ = StartRoutine(SetOff());
}

Routine SarnLevel_Car::SetOff() {
    if (waitTime > 1) co_await Seconds(waitTime - 1);
    PlaySound(beginSfx);
    co_await Seconds(waitTime > 0 ? std::min(waitTime, 1.f) : 0.3f);
    if (isLevelCompleted || isLevelDestroyed) co_return;
    if (auto sounds = GetMgr<SfxMgr>()) doingSfxSource = sounds->PlaySfx(doingSfx);
    if (!canUpdate) Switch(true);
}

void SarnLevel_Car::Switch(bool on) {
    if (auto cameras = GetMgr<CameraMgr>()) cameras->FollowTran(transform);
    canUpdate = on;
    for (auto& body : Bodies()) body->bodyType(TypeWhen(on));
    prePos = transform->position();
}

void SarnLevel_Car::FixedUpdate() {
    if (isLevelCompleted || isLevelDestroyed) {  // it rolls out
        for (auto& body : Bodies()) {
            body->drag(1);
            body->angularDrag(1);
        }
        return;
    }
    if (!canUpdate) return;
    const float step = Time::frameTime();
    static List<Ref<Collider2D>> touched;
    for (auto& wheel : {leftWheelRb, rightWheelRb}) {
        wheel->AddTorque(torque * step);
        if (wheel->GetContacts(touched) > 0) wheel->AddForce(transform->right() * (force * carRb->mass() * step));
    }
    touched.clear();
}

void SarnLevel_Car::Update() {
    if (!canUpdate || Time::frameTime() <= 0) return;
    const float speed = Vector3::Distance(transform->position(), prePos) / Time::frameTime();
    prePos = transform->position();
    if (speed >= 2) isNotMoving = false;
    if (speed >= 2 || !isNotMoving) isNotMovingTimer = 0;
    if (speed >= 2) return;
    isNotMoving = true;
    if (isNotMovingTimer <= (isLevelCompleted ? winWaitTime : normalWaitTime)) {
        isNotMovingTimer += Time::frameTime();
        return;
    }
    SilenceEngine(endSfx);  // the level may be decided, and then hears no car any more
    onSetNotMoving(this);
}

void SarnLevel_Car::OnCollisionEnter2D(const Collision2D& hit) {
    if (hit.object->tag == "tag1") OnP2DDestro();
}

void SarnLevel_Car::OnP2DDestro() {
    if (!object->active() || Running(exploding_)) return;
    PlayPreset(*this, HapticType::Warning);
    if (auto level = GetMgr<SarnLevelMgr>()->curLevel) level->OnCarCollideEnvObj(this);
    exploding_ = StartRoutine(Explode());
}

Routine SarnLevel_Car::Explode() {
    PlayEffect("SpikyExplosionFire", 2, transform->position() + transform->forward() * 0.5f + transform->up() * 0.5f,
               Quaternion::Euler({-90, 0, 0}));
    co_await Seconds(0.15f);
    object->SetActive(false);
}

void SarnLevel_Car::SilenceEngine(const std::string& with) {
    const auto loop = std::exchange(doingSfxSource, nullptr);
    const auto sounds = loop ? GetMgr<SfxMgr>() : Ref<SfxMgr>();
    if (!sounds) return;
    sounds->BackSfx(loop);
    PlaySound(with);
}

void SarnLevel_Car::SetLevelCompleted() {
    isLevelCompleted = true;
    SilenceEngine(endSfx);
}

void SarnLevel_Car::SetLevelDestroyed(const std::string& crashSound) {
    isLevelDestroyed = true;
    SilenceEngine(crashSound);
}

void SarnLevel_Car::OnDisable() {
    if (hub() && !hub()->dying()) SilenceEngine(endSfx);
}

// ---- water, balloons and hazards ---------------------------------------------------------------------------------------------------

void SarnLevel_Water::BeginRun() {
    if (cube) cube->enabled(false);
}
void SarnLevel_Water::EndRun() {
    if (cube) cube->enabled(true);
}

void SarnLevel_Water::OnTriggerEnter2D(Ref<Collider2D> other) {
    if (other->object->tag == "Road" && other->GetComponent<Supports>()) other->object->SetActive(false);
}

void SarnLevel_Balloon::SetCanUpdate(bool on) {
    canUpdate = on;
    rb2d->bodyType(TypeWhen(on));
    const Vector2 place = grid->posInGrid();
    const auto anchor = GetMgr<GridMgr>()->PointAt(place);
    if (!anchor) return LogError(Format("no ({:.2f}, {:.2f})", place.x, place.y));
    gridRb2d = anchor->rb;
    gridRb2d->bodyType(TypeWhen(on));
    gridRb2d->mass(2);
    joint->connectedBody(gridRb2d);
}

void SarnLevel_AirPlaner::OnTriggerEnter(Ref<Collider> other) {
    const auto mirror = other->GetComponent<PhysicObject3D>();
    if (mirror && other->object->tag == "Respawn") mirror->Destro();
    if (mirror && other->object->tag == "Player") mirror->DestroCar();
}

void SarnLevel_Test::OnCollisionEnter2D(const Collision2D& hit) {
    if (hit.object->GetComponent<Supports>()) hit.object->SetActive(false);
}

}
