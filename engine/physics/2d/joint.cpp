#include "engine/physics/2d/box2d.h"

namespace engine {

Joint2D::Joint2D() : solver_(std::make_unique<Solver>()) {}
Joint2D::~Joint2D() = default;
void Joint2D::OnEnable() {
    solver_->far.reset();
    PhysicsWorld2D::the().Add(*this);
}
void Joint2D::OnDisable() { PhysicsWorld2D::the().Remove(*this); }
void Joint2D::Rebuild() {
    solver_->far.reset();
    PhysicsWorld2D::Loosen(*this);
}

void Joint2D::connectedBody(Ref<RigidBody2D> v) {
    if (other_ != v) solver_->start.reset();
    other_ = std::move(v);
    Rebuild();
}
void Joint2D::anchor(Vector2 v) {
    if (!Usable("a joint's anchor", v)) return;
    anchor_ = v;
    Rebuild();
}
void Joint2D::connectedAnchor(Vector2 v) {
    if (!Usable("a joint's anchor", v)) return;
    connectedAnchor_ = v;
    auto_ = false;
    Rebuild();
}
void Joint2D::autoConnectedAnchor(bool v) {
    auto_ = v;
    Rebuild();
}
void Joint2D::enableCollision(bool v) {
    enableCollision_ = v;
    Rebuild();
}
Vector2 Joint2D::connectedAnchor() const {
    if (!auto_) return connectedAnchor_;
    if (solver_->far) return *solver_->far;
    Vector3 p = transform->TransformPoint(anchor_);
    return other_ ? other_->transform->InverseTransformPoint(p) : p;
}
Vector2 Joint2D::reactionForce() const { return solver_->reaction; }

void HingeJoint2D::useMotor(bool v) {
    useMotor_ = v;
    PhysicsWorld2D::Tune(*this);
}
void HingeJoint2D::motorSpeed(float v) {
    if (!Usable("a motor's speed", v)) return;
    motorSpeed_ = v;
    PhysicsWorld2D::Tune(*this);
}
void HingeJoint2D::maxMotorTorque(float v) {
    if (!Usable("a motor's torque", std::min(v, LargestUsable))) return;
    maxMotorTorque_ = v;
    PhysicsWorld2D::Tune(*this);
}
void HingeJoint2D::useLimits(bool v) {
    useLimits_ = v;
    PhysicsWorld2D::Tune(*this);
}
void HingeJoint2D::limits(Vector2 v) {
    if (!Usable("a hinge's limit", v)) return;
    limits_ = v;
    PhysicsWorld2D::Tune(*this);
}
float HingeJoint2D::jointAngle() const {
    auto* pin = static_cast<b2RevoluteJoint*>(PhysicsWorld2D::Of(*this).joint);
    return pin ? pin->GetJointAngle() * RadToDeg : 0;
}

static float Grown(float size, float before) { return std::fabs(size - before) > 1e-5f * before ? size / before : 1; }
void DistanceJoint2D::distance(float v) {
    if (!Usable("a joint's distance", v)) return;
    distance_ = v;
    Rebuild();
}
void DistanceJoint2D::maxDistanceOnly(bool v) {
    maxDistanceOnly_ = v;
    Rebuild();
}
float DistanceJoint2D::distance() const {
    if (distance_ >= 0) return distance_;
    if (!object) return 0;
    auto& s = PhysicsWorld2D::Of(*this);
    if (s.start) return *s.start * Grown(transform->worldScale().length(), s.size);
    Vector3 far = connectedAnchor();
    return Vector2::Distance(transform->TransformPoint(anchor()), connectedBody() ? connectedBody()->transform->TransformPoint(far) : far);
}
void SpringJoint2D::frequency(float v) {
    if (!Usable("a spring's frequency", v)) return;
    frequency_ = v;
    Rebuild();
}
void SpringJoint2D::dampingRatio(float v) {
    if (!Usable("a spring's damping", v)) return;
    dampingRatio_ = v;
    Rebuild();
}

void PhysicsWorld2D::Detach(Joint2D& j) {
    if (auto* joint = std::exchange(Of(j).joint, nullptr)) world.DestroyJoint(joint);
}

void PhysicsWorld2D::Tune(HingeJoint2D& hinge) {
    auto* pin = static_cast<b2RevoluteJoint*>(Of(hinge).joint);
    if (!pin) return;
    auto [lowest, highest] = std::minmax(hinge.limits_.x, hinge.limits_.y);
    pin->EnableMotor(hinge.useMotor_);
    pin->SetMotorSpeed(hinge.motorSpeed_ * DegToRad);
    pin->SetMaxMotorTorque(std::max(hinge.maxMotorTorque_, 0.f));
    pin->EnableLimit(hinge.useLimits_);
    pin->SetLimits(lowest * DegToRad, highest * DegToRad);
}

void PhysicsWorld2D::Connect(Joint2D& j, RigidBody2D& own, RigidBody2D* partner) {
    auto& s = Of(j);
    const Vector3 size = j.transform->worldScale();
    b2Body *a = partner ? Of(*partner).body : ground, *b = Of(own).body;
    Vector3 far = j.connectedAnchor();
    if (partner && size.x * size.y * partner->transform->worldScale().x != 0) s.far = far;
    b2Vec2 there = ToBox2D(partner ? partner->transform->TransformPoint(far) : far),
           here = ToBox2D(j.transform->TransformPoint(j.anchor()));
    if (!Usable("a joint's anchor", FromBox2D(here), FromBox2D(there))) return;
    auto create = [&](auto& d) {
        d.bodyA = a;
        d.localAnchorA = a->GetLocalPoint(there);
        d.bodyB = b;
        d.localAnchorB = b->GetLocalPoint(here);
        d.collideConnected = j.enableCollision_;
        s.joint = world.CreateJoint(&d);
    };
    if (auto* hinge = dynamic_cast<HingeJoint2D*>(&j)) {
        const bool mirrored = (size.x * size.y < 0) != Of(own).place.turnedAway;
        if (!s.start) {
            s.start = b->GetAngle() - a->GetAngle();
            s.mirrored = mirrored;
        }
        b2RevoluteJointDef d;
        d.referenceAngle = *s.start;
        if (mirrored != s.mirrored) {  // seen from the other body, its angle, limits and motor are as before
            std::swap(a, b);
            std::swap(here, there);
            const float angle = b->GetAngle() - a->GetAngle();
            d.referenceAngle = angle - std::remainder(angle - *s.start, 2 * Pi);
        }
        create(d);
        Tune(*hinge);
    } else if (auto* rod = dynamic_cast<DistanceJoint2D*>(&j)) {
        const float length = rod->distance();
        if (size.length() > 0) {
            s.start = length;  // from now on, wherever the bodies go
            s.size = size.length();
        }
        b2DistanceJointDef d;
        d.length = d.maxLength = std::max(length, b2_linearSlop);
        d.minLength = rod->maxDistanceOnly_ ? 0 : d.length;
        if (auto* spring = dynamic_cast<SpringJoint2D*>(rod)) {
            // for the masses that the bodies have once they are let go
            auto ease = [](RigidBody2D* r) { return !r || r->type_ != BodyType2D::Dynamic ? 0 : 1 / std::max(r->mass_, 0.0001f); };
            float both = ease(&own) + ease(partner), mass = both > 0 ? 1 / both : own.mass_;
            float swing = 2 * Pi * Clamp(spring->frequency_, 0.01f, 1e6f);
            d.minLength = 0;
            d.maxLength = 1e6f;
            d.stiffness = mass * swing * swing;
            d.damping = 2 * mass * spring->dampingRatio_ * swing;
        }
        create(d);
    }
    b->SetAwake(true);
    a->SetAwake(true);
}

void PhysicsWorld2D::BreakJoints(float) {
    std::vector<Ref<Joint2D>> broken;
    for (auto* j : joints) {
        auto& s = Of(*j);
        if (!s.joint) continue;
        s.reaction = FromBox2D(s.joint->GetReactionForce(1 / part));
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
