#include "engine/physics/3d/bullet.h"

namespace engine {

RigidBody::RigidBody() : solver_(std::make_unique<Solver>()) { solver_->body.setFlags(BT_DISABLE_WORLD_GRAVITY); }
RigidBody::~RigidBody() = default;
void RigidBody::OnEnable() { PhysicsWorld::the().Add(*this); }
void RigidBody::OnDisable() {
    PhysicsWorld::the().Remove(*this);
    Stop();
    solver_->moveTo.reset();
    solver_->turnTo.reset();
}
void RigidBody::CopiedFrom(const Component& other) {
    auto& body = static_cast<const RigidBody&>(other);
    if (body.solver_->on) return;  // the copy of one that moves begins at rest
    velocity(body.velocity());
    angularVelocity(body.angularVelocity());
}

void RigidBody::Stop() {
    solver_->body.setLinearVelocity({0, 0, 0});
    solver_->body.setAngularVelocity({0, 0, 0});
    solver_->body.clearForces();
}
void RigidBody::Changed() { PhysicsWorld::Touch(*this); }
void RigidBody::mass(float v) {
    if (!Usable("a body's mass", v)) return;
    if (std::exchange(mass_, v) != v) Changed();
}
void RigidBody::drag(float v) {
    if (Usable("a body's drag", v)) drag_ = std::max(v, 0.f);
}
void RigidBody::angularDrag(float v) {
    if (Usable("a body's drag", v)) angularDrag_ = std::max(v, 0.f);
}
void RigidBody::useGravity(bool v) {
    if (std::exchange(useGravity_, v) != v) solver_->body.activate();
}
void RigidBody::constraints(Freeze v) {
    if (std::exchange(constraints_, v) != v) Changed();
}
void RigidBody::collisionDetectionMode(CollisionDetectionMode v) { detection_ = v; }
void RigidBody::isKinematic(bool v) {
    if (v || isKinematic_) Stop();
    if (v == isKinematic_) return;
    isKinematic_ = v;
    for (auto* c : solver_->colliders)
        if (dynamic_cast<MeshCollider*>(c)) c->Reshape();  // only still things are hollow
    Changed();
}
void RigidBody::detectCollisions(bool v) {
    if (std::exchange(detectCollisions_, v) == v) return;
    for (auto* c : solver_->colliders) PhysicsWorld::the().WakeAround(*c);
    PhysicsWorld::EndContacts(*this);
    Changed();
}

Vector3 RigidBody::velocity() const { return FromBullet(solver_->body.getLinearVelocity()); }
void RigidBody::velocity(Vector3 v) {
    if (!Usable("a body's velocity", v)) return;
    if (isKinematic_) return;
    solver_->body.setLinearVelocity(ToBullet(v));
    if (!(v == Vector3::zero)) solver_->body.activate();
}
Vector3 RigidBody::angularVelocity() const { return FromBullet(solver_->body.getAngularVelocity()); }
void RigidBody::angularVelocity(Vector3 v) {
    if (!Usable("a body's velocity", v)) return;
    if (isKinematic_) return;
    solver_->body.setAngularVelocity(ToBullet(v));
    if (!(v == Vector3::zero)) solver_->body.activate();
}
Vector3 RigidBody::position() const { return transform->position(); }
void RigidBody::position(Vector3 v) {
    if (!Usable("a body's position", v)) return;
    transform->position(v);
}
Quaternion RigidBody::rotation() const { return transform->rotation(); }
void RigidBody::rotation(Quaternion v) {
    if (!Usable("a body's rotation", v)) return;
    transform->rotation(v);
}

// The solver's body, up to date and awake, for those that can be pushed.
btRigidBody* RigidBody::Pushable() {
    if (isKinematic_ || !solver_->on) return nullptr;
    PhysicsWorld::the().Sync();
    solver_->body.activate();
    return &solver_->body;
}
Vector3 RigidBody::worldCenterOfMass() const {
    if (!solver_->on) return transform->position();
    PhysicsWorld::the().Sync();
    return FromBullet(solver_->body.getWorldTransform().getOrigin());
}
Vector3 RigidBody::GetPointVelocity(Vector3 p) const { return velocity() + Vector3::Cross(angularVelocity(), p - worldCenterOfMass()); }

void RigidBody::AddForce(Vector3 f, ForceMode mode) {
    if (!Usable("a force", f)) return;
    auto* b = Pushable();
    if (!b) return;
    btVector3 v = ToBullet(f);
    switch (mode) {
    case ForceMode::Force: b->applyCentralForce(v); break;
    case ForceMode::Acceleration: b->applyCentralForce(v / b->getInvMass()); break;
    case ForceMode::Impulse: b->applyCentralImpulse(v); break;
    case ForceMode::VelocityChange: b->applyCentralImpulse(v / b->getInvMass()); break;
    }
}
void RigidBody::AddRelativeForce(Vector3 f, ForceMode mode) { AddForce(transform->rotation() * f, mode); }
void RigidBody::AddTorque(Vector3 t, ForceMode mode) {
    if (!Usable("a torque", t)) return;
    auto* b = Pushable();
    if (!b) return;
    btVector3 v = ToBullet(t);
    if (mode == ForceMode::Acceleration || mode == ForceMode::VelocityChange) v = b->getInvInertiaTensorWorld().inverse() * v;
    if (mode == ForceMode::Force || mode == ForceMode::Acceleration) b->applyTorque(v);
    else b->applyTorqueImpulse(v);
}
void RigidBody::AddForceAtPosition(Vector3 f, Vector3 point, ForceMode mode) {
    if (!Usable("a force", f, point)) return;
    auto* b = Pushable();
    if (!b) return;
    btVector3 v = ToBullet(f), arm = ToBullet(point) - b->getWorldTransform().getOrigin();
    if (mode == ForceMode::Acceleration || mode == ForceMode::VelocityChange) v /= b->getInvMass();
    if (mode == ForceMode::Force || mode == ForceMode::Acceleration) b->applyForce(v, arm);
    else b->applyImpulse(v, arm);
}
void RigidBody::AddExplosionForce(float force, Vector3 centre, float radius, float upwards, ForceMode mode) {
    if (!Pushable()) return;
    Vector3 nearest = worldCenterOfMass();
    for (auto* c : solver_->colliders) {
        Vector3 p = c->ClosestPoint(centre);
        if ((p - centre).lengthSquared() < (nearest - centre).lengthSquared()) nearest = p;
    }
    float distance = Vector3::Distance(nearest, centre);
    if (radius > 0 && distance >= radius) return;
    Vector3 away = worldCenterOfMass() - (centre - Vector3::up * upwards);
    if (away.lengthSquared() == 0) away = Vector3::up;
    AddForceAtPosition(away.normalized() * (radius > 0 ? force * (1 - distance / radius) : force),
                       nearest == centre ? worldCenterOfMass() : nearest, mode);
}

void RigidBody::MovePosition(Vector3 p) {
    if (!Usable("a body's position", p)) return;
    solver_->moveTo = p;
}
void RigidBody::MoveRotation(Quaternion q) {
    if (!Usable("a body's rotation", q)) return;
    solver_->turnTo = q;
}
void RigidBody::Sleep() {
    if (solver_->on) PhysicsWorld::the().Sync();  // which would wake it later
    Stop();
    solver_->body.forceActivationState(ISLAND_SLEEPING);
}
void RigidBody::WakeUp() { solver_->body.activate(true); }
bool RigidBody::IsSleeping() const { return !solver_->body.isActive(); }

}

using namespace engine;

DESCRIBE(engine::ForceMode) { VALUES(Force, Impulse, VelocityChange, Acceleration) }
DESCRIBE(engine::CollisionDetectionMode) { VALUES(Discrete, Continuous, ContinuousDynamic, ContinuousSpeculative) }
DESCRIBE(engine::Freeze) {
    VALUES(None, PositionX, PositionY, PositionZ, Position, RotationX, RotationY, RotationZ, Rotation, All)
    OTHER_NUMBERS
}
DESCRIBE(engine::RigidBody, Component) {
    FIELDS(interpolation)
    PROPERTIES(mass, drag, angularDrag, useGravity, isKinematic, constraints, collisionDetectionMode, maxAngularVelocity,
               maxDepenetrationVelocity, detectCollisions)
    VIEWS(velocity, angularVelocity, position, rotation, worldCenterOfMass)
    METHODS(MovePosition, MoveRotation, Sleep, WakeUp, IsSleeping, GetPointVelocity)
    METHODS(AddForce, AddRelativeForce, AddTorque, AddExplosionForce, AddForceAtPosition)
}
