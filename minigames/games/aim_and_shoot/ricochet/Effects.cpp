#include "minigames/games/aim_and_shoot/ricochet/Effects.h"
#include "engine/animation/camera-rig.h"
#include "engine/math/random.h"
#include "engine/draw/camera.h"
#include "minigames/games/aim_and_shoot/ricochet/LevelGameController.h"

using namespace engine;

DESCRIBE(Pemoski::FXDieControl::ControlMode) { VALUES(Tank, Direct) }
DESCRIBE(Pemoski::FXDieControl, Component) {
    FIELDS(deadFxPrefab, m_rigidBody, m_controlMode, m_interpolation)
    STATE(m_currentV, m_currentH, m_currentDirection)
    METHODS(Die)
}
DESCRIBE(Pemoski::FXETRotation::spaceEnum) { VALUES(Local, World) }
DESCRIBE(Pemoski::FXETRotation, Component) { FIELDS(rotateVector, rotateSpace) }
DESCRIBE(Pemoski::FXExplosion, Component) {
    FIELDS(layerMask, explodeOnStart, offset, radius, forceRange, upward)
    METHODS(Explode)
}
DESCRIBE(Pemoski::FXUtils, Component) {
    FIELDS(gameObjects, particleSystems, isPlaying, enableAutoDestroy, enableAutoEnable, autoDestroyTime, autoDestroyDelay, autoEnableTime)
    STATE(autoDestroyTimer, autoEnableTimer)
    VIEWS(IsPlaying)
    METHODS(Destroy, PlayOnce)
}
DESCRIBE(Pemoski::UIButton, Component) {
    FIELDS(PointerEnter, PointerExit, PointerDown, PointerUp, PointerClick, PointerClickDouble, PointerMove, eventName)
}
DESCRIBE(Pemoski::Rope::SegmentSelectionMode) { VALUES(RoundRobin, Random) }
DESCRIBE(Pemoski::Rope::LineOverflowMode) { VALUES(Round, Shrink, Extend) }
DESCRIBE(Pemoski::Rope, Component) {
    FIELDS(SegmentsPrefabs, SegmentsMode, OverflowMode, useBendLimit, bendLimit, HangFirstSegment, HangLastSegment,
           FirstSegmentConnectionAnchor, LastSegmentConnectionAnchor, BreakableJoints, BreakForce, overlapFactor, nodes, EnablePhysics)
}
DESCRIBE(Pemoski::LevelEnter, starter::LevelEnter) {}

namespace Pemoski {

std::map<std::string, Event<>> Events::bus;

float VectorUtils::Random(Vector2 range) { return engine::Random::Range(range.x, range.y); }
int VectorUtils::Random(int from, int to) { return engine::Random::Range(from, to + 1); }

// ---- breaking -------------------------------------------------------------------------------------------------------------------

void FXDieControl::Die() {
    auto effect = Instantiate(deadFxPrefab, GetComponentInParent<LevelGameController>()->effectArea)->transform;
    effect->localScale(transform->localScale());
    effect->SetPlace(transform->position(), transform->rotation());
    engine::Destroy(object);
}
void FXDieControl::OnCollisionEnter(const Collision& c) {
    if (LayerName(c.object->layer) == "Weapon") Die();
}

void FXDieControl::FixedUpdate() {
    float share = Time::frameTime() * m_interpolation;
    m_currentV = Lerp(m_currentV, Input::Axis("Vertical"), share);
    m_currentH = Lerp(m_currentH, Input::Axis("Horizontal"), share);
    if (m_controlMode != ControlMode::Tank && m_controlMode != ControlMode::Direct) LogError("Unsupported state");
    auto camera = m_controlMode == ControlMode::Direct ? Camera::main() : Ref<Camera>();
    if (!camera) return;
    Vector3 way = camera->transform->forward() * m_currentV + camera->transform->right() * m_currentH;
    way = Vector3(way.x, 0, way.z).normalized() * way.length();
    if (way == Vector3::zero) return;
    m_currentDirection = Vector3::Slerp(m_currentDirection, way, share);
    transform->rotation(Quaternion::LookRotation(m_currentDirection));
}

void FXExplosion::Explode() {
    Vector3 centre = transform->TransformPoint(offset);
    for (auto& c : Physics::OverlapSphere(centre, radius, layerMask))
        if (auto body = c->attachedBody()) body->AddExplosionForce(VectorUtils::Random(forceRange), centre, radius, upward);
    if (auto shake = GetComponent<CameraImpulseSource>()) shake->Generate();
}

// ---- switching ------------------------------------------------------------------------------------------------------------------

void FXUtils::IsPlaying(bool v) {
    if (v == isPlaying) return;
    isPlaying = v;
    for (auto& o : gameObjects) o->SetActive(v);
    for (auto& p : particleSystems) p->emission = v;
}
void FXUtils::Destroy() {
    IsPlaying(false);
    engine::Destroy(object, autoDestroyDelay);
}
void FXUtils::PlayOnce() {
    for (auto& p : particleSystems) p->Play();
}
void FXUtils::Update() {
    if (enableAutoDestroy && autoDestroyTime > 0 && (autoDestroyTimer += Time::frameTime()) >= autoDestroyTime) {
        Destroy();
        enableAutoDestroy = false;
    }
    if (enableAutoEnable && autoEnableTime > 0 && (autoEnableTimer += Time::frameTime()) >= autoEnableTime) {
        IsPlaying(true);
        enableAutoEnable = false;
    }
}

// ---- buttons --------------------------------------------------------------------------------------------------------------------

void UIButton::OnPointerClick(PointerEvent& e) {
    Ref<UIButton> keep(this);
    int clicks = e.clickCount;
    PointerClick();
    if (auto heard = Events::bus.find(eventName); !eventName.empty() && heard != Events::bus.end()) heard->second();
    if (clicks == 2) PointerClickDouble();
}

void UIButton::Update() {
    auto system = EventSystem::current();
    if (!system || system->selected() != object) return;
    if (std::ranges::any_of(std::array{Key::Up, Key::Down, Key::Left, Key::Right}, Input::KeyDown)) PointerMove();
}

}
