#include "engine/physics/2d/box2d.h"
#include "engine/draw/sprite.h"

namespace engine {

// ---- bodies ----------------------------------------------------------------------------------------------------------------------

RigidBody2D::RigidBody2D() : solver_(std::make_unique<Solver>()) {}
RigidBody2D::~RigidBody2D() = default;
void RigidBody2D::OnEnable() { PhysicsWorld2D::the().Add(*this); }
void RigidBody2D::OnDisable() {
    PhysicsWorld2D::the().Remove(*this);
    velocity({});
    angularVelocity(0);
    solver_->moveTo.reset();
    solver_->turnTo.reset();
}
void RigidBody2D::CopiedFrom(const Component& other) {
    auto& body = static_cast<const RigidBody2D&>(other);
    if (body.solver_->on) return;  // the copy of one that moves begins at rest
    velocity(body.velocity());
    angularVelocity(body.angularVelocity());
}

// Its freedom or mass: at once, so that the next call already acts on the new kind of body.
void RigidBody2D::Changed() {
    PhysicsWorld2D::Touch(*this);
    if (solver_->body) PhysicsWorld2D::the().Sync();
}
void RigidBody2D::bodyType(BodyType2D v) {
    if (std::exchange(type_, v) != v) Changed();
}
void RigidBody2D::mass(float v) {
    if (!Usable("a body's mass", v)) return;
    if (std::exchange(mass_, v) != v) Changed();
}
void RigidBody2D::gravityScale(float v) {
    if (!Usable("a body's gravity", v)) return;
    if (std::exchange(gravityScale_, v) != v) Changed();
}
void RigidBody2D::drag(float v) {
    if (!Usable("a body's drag", v)) return;
    if (std::exchange(drag_, v) != v) Changed();
}
void RigidBody2D::angularDrag(float v) {
    if (!Usable("a body's drag", v)) return;
    if (std::exchange(angularDrag_, v) != v) Changed();
}
void RigidBody2D::constraints(Freeze v) {
    if (std::exchange(constraints_, v) != v) Changed();
}
void RigidBody2D::collisionDetectionMode(CollisionDetectionMode v) {
    if (std::exchange(detection_, v) != v) Changed();
}
void RigidBody2D::simulated(bool v) {
    if (std::exchange(simulated_, v) == v) return;
    PhysicsWorld2D::EndContacts(*this);
    Changed();
}
void RigidBody2D::freezeRotation(bool v) { constraints(v ? constraints_ | Freeze::RotationZ : constraints_ & ~Freeze::RotationZ); }

Vector2 RigidBody2D::velocity() const { return solver_->body ? FromBox2D(solver_->body->GetLinearVelocity()) : solver_->velocity; }
void RigidBody2D::velocity(Vector2 v) {
    if (!Usable("a body's velocity", v)) return;
    solver_->velocity = v;
    if (solver_->body) solver_->body->SetLinearVelocity(ToBox2D(v));
}
float RigidBody2D::angularVelocity() const { return (solver_->body ? solver_->body->GetAngularVelocity() : solver_->spin) * RadToDeg; }
void RigidBody2D::angularVelocity(float v) {
    if (!Usable("a body's velocity", v)) return;
    solver_->spin = v * DegToRad;
    if (solver_->body) solver_->body->SetAngularVelocity(v * DegToRad);
}
Vector2 RigidBody2D::position() const { return transform->position(); }
void RigidBody2D::position(Vector2 v) {
    if (!Usable("a body's position", v)) return;
    transform->position({v.x, v.y, transform->position().z});
}
float RigidBody2D::rotation() const { return Place2D(*transform).angle * RadToDeg; }
void RigidBody2D::rotation(float v) {
    if (!Usable("a body's rotation", v)) return;
    transform->rotation(Quaternion::AngleAxis(v, Vector3::forward) * Place2D(*transform).upright);
}

// The solver's body, up to date, for those that can be pushed.
b2Body* RigidBody2D::Pushable() const {
    if (!solver_->on) return nullptr;
    PhysicsWorld2D::the().Sync();
    return solver_->body->GetType() == b2_dynamicBody ? solver_->body : nullptr;
}
Vector2 RigidBody2D::worldCenterOfMass() const {
    if (!solver_->on) return transform->position();
    PhysicsWorld2D::the().Sync();
    return FromBox2D(solver_->body->GetWorldCenter());
}
Vector2 RigidBody2D::GetPointVelocity(Vector2 p) const {
    return velocity() + Vector2::Perpendicular(p - worldCenterOfMass()) * (angularVelocity() * DegToRad);
}

void RigidBody2D::AddForce(Vector2 f, ForceMode mode) { AddForceAtPosition(f, worldCenterOfMass(), mode); }
void RigidBody2D::AddRelativeForce(Vector2 f, ForceMode mode) {
    AddForce(FromBox2D(b2Mul(b2Rot(Place2D(*transform).angle), ToBox2D(f))), mode);
}
void RigidBody2D::AddForceAtPosition(Vector2 f, Vector2 point, ForceMode mode) {
    if (!Usable("a force", f, point)) return;
    auto* b = Pushable();
    if (!b) return;
    if (mode == ForceMode::Acceleration || mode == ForceMode::VelocityChange) f *= b->GetMass();
    if (mode == ForceMode::Force || mode == ForceMode::Acceleration) b->ApplyForce(ToBox2D(f), ToBox2D(point), true);
    else b->ApplyLinearImpulse(ToBox2D(f), ToBox2D(point), true);
}
void RigidBody2D::AddTorque(float t, ForceMode mode) {
    if (!Usable("a torque", t)) return;
    auto* b = Pushable();
    if (!b) return;
    if (mode == ForceMode::Acceleration || mode == ForceMode::VelocityChange) t *= b->GetInertia();
    if (mode == ForceMode::Force || mode == ForceMode::Acceleration) b->ApplyTorque(t, true);
    else b->ApplyAngularImpulse(t, true);
}
void RigidBody2D::MovePosition(Vector2 p) {
    if (!Usable("a body's position", p)) return;
    solver_->moveTo = p;
}
void RigidBody2D::MoveRotation(float degrees) {
    if (!Usable("a body's rotation", degrees)) return;
    solver_->turnTo = degrees;
}
void RigidBody2D::Sleep() {
    if (auto* b = Pushable()) b->SetAwake(false);
}
void RigidBody2D::WakeUp() {
    if (solver_->body) solver_->body->SetAwake(true);
}
bool RigidBody2D::IsSleeping() const { return solver_->body ? !solver_->body->IsAwake() : !solver_->on; }
int RigidBody2D::GetContacts(List<Ref<Collider2D>>& colliders) const {
    colliders.clear();
    if (solver_->body)
        for (auto* e = solver_->body->GetContactList(); e; e = e->next) {
            if (!e->contact->IsTouching()) continue;
            auto* f = e->contact->GetFixtureA()->GetBody() == e->other ? e->contact->GetFixtureA() : e->contact->GetFixtureB();
            if (Ref c(&PhysicsWorld2D::ColliderOf(*f)); !colliders.Contains(c)) colliders.push_back(c);
        }
    std::sort(colliders.begin(), colliders.end());
    return colliders.count();
}

// ---- colliders -------------------------------------------------------------------------------------------------------------------

Collider2D::Collider2D() : solver_(std::make_unique<Solver>()) {}
Collider2D::~Collider2D() = default;
void Collider2D::OnEnable() { PhysicsWorld2D::the().Add(*this); }
void Collider2D::OnDisable() { PhysicsWorld2D::the().Remove(*this); }

void Collider2D::isTrigger(bool v) { PhysicsWorld2D::Switch(*this, isTrigger_, v); }
void Collider2D::material(PhysicsMaterial v) {
    if (!Usable("a material", v.friction, v.bounciness)) return;
    material_ = v;
    Reshape();
}
void Collider2D::Reshape() { PhysicsWorld2D::Touch(*this); }
Ref<RigidBody2D> Collider2D::attachedBody() const { return GetComponentInParent<RigidBody2D>(); }
Bounds Collider2D::SpriteBounds() const {
    auto r = object ? GetComponent<SpriteRenderer>() : Ref<SpriteRenderer>();
    return r && r->sprite ? r->localBounds() : Bounds{{}, Vector3::one};
}

Bounds Collider2D::bounds() const {
    Bounds all{transform->position(), {}};
    Frame2D inWorld(*transform, Place2D());
    Shapes2D shapes{inWorld, {}};
    if (solver_->on) PhysicsWorld2D::the().Sync();
    else MakeShapes(shapes);  // switched off, it has none in the solver
    bool first = true;
    auto take = [&](const b2Shape& shape, const b2Transform& at) {
        b2AABB box;
        shape.ComputeAABB(&box, at, 0);
        float skin = shape.GetType() == b2Shape::e_polygon ? b2_polygonRadius : 0;
        Bounds b;
        b.SetMinMax({box.lowerBound.x + skin, box.lowerBound.y + skin}, {box.upperBound.x - skin, box.upperBound.y - skin});
        if (std::exchange(first, false)) all = b;
        else all.Encapsulate(b);
    };
    for (auto* f : solver_->fixtures) take(*f->GetShape(), f->GetBody()->GetTransform());
    for (auto& shape : shapes.made) take(*shape, b2Transform({0, 0}, b2Rot(0)));
    return all;
}
Vector2 Collider2D::ClosestPoint(Vector2 p) const {
    PhysicsWorld2D::the().Sync();
    b2CircleShape point;
    b2Transform at(ToBox2D(p), b2Rot(0));
    Vector2 best = p;
    float least = Infinity;
    for (auto* f : solver_->fixtures) {
        b2Vec2 on;
        float d = Distance(*f->GetShape(), f->GetBody()->GetTransform(), point, at, &on);
        if (d < least) {
            least = d;
            best = d > 0 ? FromBox2D(on) : p;
        }
    }
    return best;
}
bool Collider2D::OverlapPoint(Vector2 p) const {
    PhysicsWorld2D::the().Sync();
    return !solver_->fixtures.empty() && ClosestPoint(p) == p;
}

}

using namespace engine;

DESCRIBE(engine::BodyType2D) { VALUES(Dynamic, Kinematic, Static) }
DESCRIBE(engine::RigidBody2D, Component) {
    FIELDS(interpolation)
    PROPERTIES(bodyType, mass, gravityScale, drag, angularDrag, simulated, constraints, collisionDetectionMode)
    VIEWS(isKinematic, freezeRotation, velocity, angularVelocity, position, rotation, worldCenterOfMass)
    METHODS(MovePosition, MoveRotation, Sleep, WakeUp, IsSleeping, GetPointVelocity)
    METHODS(AddForce, AddRelativeForce, AddTorque, AddForceAtPosition)
}
DESCRIBE(engine::Collider2D, Component) {
    PROPERTIES(isTrigger, material)
    VIEWS(offset, attachedBody, bounds)
    METHODS(ClosestPoint, OverlapPoint)
}
DESCRIBE(engine::CircleCollider2D, Collider2D) { VIEWS(radius) }
DESCRIBE(engine::BoxCollider2D, Collider2D) { VIEWS(size) }
DESCRIBE(engine::CapsuleCollider2D, Collider2D) {
    VIEWS(size)
    PROPERTIES(horizontal)
}
DESCRIBE(engine::PolygonCollider2D, Collider2D) {
    PROPERTIES(paths)
    VIEWS(points, pathCount)
    METHODS(GetPath, SetPath)
}
DESCRIBE(engine::EdgeCollider2D, Collider2D) { PROPERTIES(points, edgeRadius) }
