#include "engine/physics/2d/box2d.h"

namespace engine {

Joint2D::Joint2D() : solver_(std::make_unique<Solver>()) {}
Joint2D::~Joint2D() = default;
void Joint2D::OnEnable() {
    object->NeedComponent<RigidBody2D>();
    PhysicsWorld2D::the().Add(*this);
}
void Joint2D::OnDisable() { PhysicsWorld2D::the().Remove(*this); }
void Joint2D::Rebuild() { if (solver_->on) PhysicsWorld2D::the().Detach(*this); }

void Joint2D::connectedBody(Ref<RigidBody2D> v) { other_ = std::move(v), Rebuild(); }
void Joint2D::anchor(Vector2 v) { anchor_ = v, Rebuild(); }
void Joint2D::connectedAnchor(Vector2 v) { connectedAnchor_ = v, auto_ = false, Rebuild(); }
void Joint2D::autoConnectedAnchor(bool v) { auto_ = v, Rebuild(); }
void Joint2D::enableCollision(bool v) { enableCollision_ = v, Rebuild(); }
Vector2 Joint2D::connectedAnchor() const {
    if (!auto_) return connectedAnchor_;
    Vector3 p = transform->TransformPoint(anchor_);
    return other_ ? other_->transform->InverseTransformPoint(p) : p;
}
Vector2 Joint2D::reactionForce() const { return solver_->reaction; }

void HingeJoint2D::useMotor(bool v) { useMotor_ = v, Rebuild(); }
void HingeJoint2D::motorSpeed(float v) { motorSpeed_ = v, Rebuild(); }
void HingeJoint2D::maxMotorTorque(float v) { maxMotorTorque_ = v, Rebuild(); }
void HingeJoint2D::useLimits(bool v) { useLimits_ = v, Rebuild(); }
void HingeJoint2D::limits(Vector2 v) { limits_ = v, Rebuild(); }
float HingeJoint2D::jointAngle() const {
    float own = Place2D(*transform).angle, other = connectedBody() ? Place2D(*connectedBody()->transform).angle : 0;
    return (own - other - start_) * RadToDeg;
}
void DistanceJoint2D::distance(float v) { distance_ = v, Rebuild(); }
void DistanceJoint2D::maxDistanceOnly(bool v) { maxDistanceOnly_ = v, Rebuild(); }
float DistanceJoint2D::distance() const {
    if (distance_ >= 0 || !object) return std::max(distance_, 0.f);
    Vector3 far = connectedAnchor();
    return Vector2::Distance(transform->TransformPoint(anchor()), connectedBody() ? connectedBody()->transform->TransformPoint(far) : far);
}
void SpringJoint2D::frequency(float v) { frequency_ = v, Rebuild(); }
void SpringJoint2D::dampingRatio(float v) { dampingRatio_ = v, Rebuild(); }

void PhysicsWorld2D::Add(Joint2D& j) {
    if (std::exchange(Of(j).on, true)) return;
    Of(j).stale = changed = true;
    joints.push_back(&j);
}
void PhysicsWorld2D::Remove(Joint2D& j) {
    if (!std::exchange(Of(j).on, false)) return;
    Detach(j);
    std::erase(joints, &j);
}
void PhysicsWorld2D::Detach(Joint2D& j) {
    auto& s = Of(j);
    s.stale = changed = true;
    if (s.joint) world.DestroyJoint(std::exchange(s.joint, nullptr));
}

void PhysicsWorld2D::Connect(Joint2D& j) {
    Detach(j);
    auto& s = Of(j);
    s.stale = false;
    auto own = j.GetComponent<RigidBody2D>();
    if (!own || !Of(*own).body) return;
    if (j.other_.object() && (!j.other_ || !Of(*j.other_).body)) return;         // its partner is gone: it holds nothing
    b2Body *a = j.other_ ? Of(*j.other_).body : ground, *b = Of(*own).body;
    Vector3 far = j.connectedAnchor();
    b2Vec2 there = ToBox2D(j.other_ ? j.other_->transform->TransformPoint(far) : far), here = ToBox2D(j.transform->TransformPoint(j.anchor()));
    if (auto* h = dynamic_cast<HingeJoint2D*>(&j)) {
        if (!h->started_) h->start_ = b->GetAngle() - a->GetAngle(), h->started_ = true;
        b2RevoluteJointDef d;
        d.bodyA = a, d.bodyB = b, d.localAnchorA = a->GetLocalPoint(there), d.localAnchorB = b->GetLocalPoint(here);
        d.referenceAngle = h->start_;
        d.enableMotor = h->useMotor_, d.motorSpeed = h->motorSpeed_ * DegToRad, d.maxMotorTorque = h->maxMotorTorque_;
        d.enableLimit = h->useLimits_;
        d.lowerAngle = std::min(h->limits_.x, h->limits_.y) * DegToRad, d.upperAngle = std::max(h->limits_.x, h->limits_.y) * DegToRad;
        d.collideConnected = j.enableCollision_;
        s.joint = world.CreateJoint(&d);
    } else if (auto* k = dynamic_cast<DistanceJoint2D*>(&j)) {
        b2DistanceJointDef d;
        d.bodyA = a, d.bodyB = b, d.localAnchorA = a->GetLocalPoint(there), d.localAnchorB = b->GetLocalPoint(here);
        k->distance_ = k->distance();                              // from now on, wherever the bodies go
        d.length = std::max(k->distance_, b2_linearSlop), d.minLength = d.maxLength = d.length;
        if (k->maxDistanceOnly_) d.minLength = 0;
        if (auto* spring = dynamic_cast<SpringJoint2D*>(k)) {
            d.minLength = 0, d.maxLength = 1e6f;
            // for the masses that the bodies have once they are let go
            auto ease = [](RigidBody2D* r) { return !r || r->type_ != BodyType2D::Dynamic ? 0 : 1 / std::max(r->mass_, 0.0001f); };
            float both = ease(own.get()) + ease(j.other_.get()), mass = both > 0 ? 1 / both : own->mass_;
            float swing = 2 * Pi * std::max(spring->frequency_, 0.01f);
            d.stiffness = mass * swing * swing, d.damping = 2 * mass * spring->dampingRatio_ * swing;
        }
        d.collideConnected = j.enableCollision_;
        s.joint = world.CreateJoint(&d);
    }
    b->SetAwake(true), a->SetAwake(true);
}

void PhysicsWorld2D::BreakJoints(float step) {
    std::vector<Ref<Joint2D>> broken;
    for (auto* j : joints) {
        auto& s = Of(*j);
        if (!s.joint) continue;
        s.reaction = FromBox2D(s.joint->GetReactionForce(1 / step));
        if (s.reaction.length() > j->breakForce) broken.push_back(Ref(j));
    }
    for (auto& j : broken) {
        if (!j) continue;
        Tell(j->object, Hook::OnJointBreak2D, [&](Component& c) { c.OnJointBreak2D(j); });
        DestroyNow(j);
    }
}

}

using namespace engine;

DESCRIBE(engine::Joint2D, Component) {
    FIELDS(breakForce)
    PROPERTIES(connectedBody, anchor, connectedAnchor, autoConnectedAnchor, enableCollision)
    VIEWS(reactionForce)
}
DESCRIBE(engine::HingeJoint2D, Joint2D) {
    PROPERTIES(useMotor, motorSpeed, maxMotorTorque, useLimits, limits)
    VIEWS(jointAngle)
}
DESCRIBE(engine::DistanceJoint2D, Joint2D) {
    VIEWS(distance)
    PROPERTIES(maxDistanceOnly)
}
DESCRIBE(engine::SpringJoint2D, DistanceJoint2D) { PROPERTIES(frequency, dampingRatio) }
