#include "minigames/games/casual/kembelvastro/Props.h"
#include "engine/ui/input.h"
#include "engine/ui/pointer.h"
#include "minigames/games/casual/kembelvastro/KemBelvastroEnter.h"
#include "minigames/kits/small/Stroke.h"

using namespace engine;

DESCRIBE(KemBelvastro::Script::Line::Line, Component) {
    FIELDS(width, maxIndex)
    STATE(_index, _points, _points3, line, edge, body)
    METHODS(AddPoint, SetSimulated)
}
DESCRIBE(KemBelvastro::Script::DrawLine, Component) {
    FIELDS(Distance, LineTemplate)
    STATE(lastpoint, Line, IsDown, bBreak)
}
DESCRIBE(KemBelvastro::Script::Collision::CollisionToEnd, Component) {
    FIELDS(Collisions, includeLine, isOverOrNext)
    STATE(overed)
    METHODS(AddCollision, AddLineToCollisions)
}
DESCRIBE(KemBelvastro::Script::GameStart::StartSimulated, Component) {
    FIELDS(Velocity, bSimulatedWhenStart, sustain)
    STATE(body)
}
DESCRIBE(KemBelvastro::Script::GameStart::StartAnimation, Component) { STATE(animator) }
DESCRIBE(KemBelvastro::Script::Custom::airplane, Component) {
    FIELDS(Bullet, Offset, interval, CollisionToEnd)
    STATE(temps)
    METHODS(Spawn)
}
DESCRIBE(KemBelvastro::Script::Light::luminous, Component) {
    FIELDS(TargetColor)
    STATE(tempMaterial)
}

namespace KemBelvastro {

static constexpr const char* GameStart = "GameStart";  // the line is released

// ---- the line ------------------------------------------------------------------------------------------------------------------

void Line::Awake() {
    line = GetComponent<LineRenderer>();
    edge = GetComponent<EdgeCollider2D>();
    body = GetComponent<RigidBody2D>();
    if (line) line->startWidth = line->endWidth = width;
    edge->edgeRadius(width / 2);
    body->simulated(false);
    EventManager::AddEvent(GameStart, {this, &Line::Release});
}
void Line::OnDestroy() { EventManager::RemoveEvent(GameStart, {this, &Line::Release}); }

void Line::AddPoint(Vector3 p) {
    if (_index >= maxIndex || !line) return;
    ++_index;
    _points3.Add(p);
    _points.Add({p.x, p.y});
    line->positions = _points3;
    edge->points(_points);
    auto bead = object->AddComponent<CircleCollider2D>();
    bead->radius(width / 2);
    bead->offset({p.x, p.y});
}

void DrawLine::Update() {
    auto main = MainManager::Instance;
    if (!main || main->GameStart) return;
    if (Input::ButtonDown() && !IsPointerOverUI()) {
        NewLine();
        IsDown = true;
    }
    if (!IsDown) return;
    if (Input::ButtonHeld()) Follow(Vector3(Input::pointerPosition()));
    if (!Input::ButtonUp()) return;
    lastpoint = Vector3::zero;
    IsDown = bBreak = false;
    if (!kits::GivesWay()) main->LevelStart();
}

void DrawLine::NewLine() {
    auto main = MainManager::Instance;
    main->DestroyLine();
    Line = main->Line = Instantiate(LineTemplate, main->GameRoot->transform)->GetComponent<KemBelvastro::Line>();
}

void DrawLine::Follow(Vector3 finger) {
    auto World = [](Vector3 screen) { return Vector2(MainManager::Instance->mainCamera->ScreenToWorldPoint(screen)); };
    const Vector2 p = World(finger);
    if (lastpoint != Vector3::zero) {
        const float way = (finger - lastpoint).lengthSquared();
        if (way <= Distance) return;
        const Vector2 step = p - World(lastpoint);
        auto hit = Physics2D::Raycast(p, step, step.lengthSquared());  // ahead of the finger, the further the faster it is
        bBreak = (hit && hit.object != Line->object) || (bBreak && way >= 5 * Distance);
        if (bBreak) return;
    }
    lastpoint = finger;
    Line->AddPoint(p);
}

// ---- who ends the level --------------------------------------------------------------------------------------------------------

void CollisionToEnd::Met(const Ref<SceneObject>& body, const Ref<SceneObject>& part) {
    auto main = MainManager::Instance;
    if (!main) return;
    if (Collisions.Contains(body) || Collisions.Contains(part)) Judge();
    if (includeLine && main->Line && main->Line->object == body) Judge();
}

void CollisionToEnd::Judge() {
    auto main = MainManager::Instance;
    if (!main || !main->GameStart || main->LevelIsOver || tqKemBelvastroEnter::Instance()->finished() || std::exchange(overed, true))
        return;
    if (!isOverOrNext) return main->Succeed();
    main->LevelIsOver = true;
    object->SetActive(false);
    main->PlayEffect(main->Audios->FailedEffect);
    main->StartRoutine(kem::FunctionLibrary::WaitSecondToDo({main, &MainManager::Failed}, 1));
    main->SpawnDeathEffect(transform->position(), 1);
}

// ---- what waits for the start --------------------------------------------------------------------------------------------------

void StartSimulated::Awake() {
    EventManager::AddEvent(GameStart, {this, &StartSimulated::Begin});
    body = object->NeedComponent<RigidBody2D>();
    body->simulated(false);
}
void StartSimulated::OnDestroy() { EventManager::RemoveEvent(GameStart, {this, &StartSimulated::Begin}); }
void StartSimulated::Begin(Value) {
    body->simulated(bSimulatedWhenStart);
    body->velocity(Velocity);
}
void StartSimulated::Update() {
    if (sustain) body->velocity(Velocity);
}

void StartAnimation::Awake() {
    animator = GetComponent<Animator>();
    EventManager::AddEvent(GameStart, {this, &StartAnimation::Begin});
}
void StartAnimation::OnDestroy() { EventManager::RemoveEvent(GameStart, {this, &StartAnimation::Begin}); }
void StartAnimation::Begin(Value) {
    if (animator) animator->Play("Default");
}

void airplane::Start() { EventManager::AddEvent(GameStart, {this, &airplane::Begin}); }
void airplane::OnDestroy() {
    EventManager::RemoveEvent(GameStart, {this, &airplane::Begin});
    for (auto& one : temps)
        if (one) Destroy(one);
}
void airplane::Spawn() {
    if (!MainManager::Instance) return;
    auto thrown = Instantiate(Bullet, transform->position() + Offset, Quaternion::identity, MainManager::Instance->GameRoot->transform);
    CollisionToEnd->AddCollision(thrown);
    temps.Add(thrown);
}

void luminous::Start() {
    auto renderer = GetComponent<Renderer>();
    renderer->sharedMaterial(MainManager::Instance->LightMaterial);
    tempMaterial = renderer->material();
    tempMaterial->SetColor("_MainColor", TargetColor);
    tempMaterial->color(TargetColor);
}

}
