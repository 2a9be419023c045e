#include "engine/physics/3d/bullet.h"

namespace engine {

Joint::Joint() : solver_(std::make_unique<Solver>()) {}
Joint::~Joint() = default;
void Joint::OnEnable() {
    solver_->fresh = true;
    PhysicsWorld::the().Add(*this);
}
void Joint::OnDisable() { PhysicsWorld::the().Remove(*this); }

// The bodies are tied anew, as they lie then.
void Joint::Rebuild() {
    solver_->fresh = true;
    PhysicsWorld::Loosen(*this);
}
void Joint::connectedBody(Ref<RigidBody> v) {
    other_ = std::move(v);
    Rebuild();
}
void Joint::anchor(Vector3 v) {
    if (!Usable("a joint's anchor", v)) return;
    anchor_ = v;
    Rebuild();
}
void Joint::enableCollision(bool v) {
    enableCollision_ = v;
    PhysicsWorld::Loosen(*this);
}
Quaternion Joint::start() const {
    if (!solver_->constraint) PhysicsWorld::the().Sync();
    return FromBullet(solver_->inOther.getRotation());
}
void ConfigurableJoint::Motion(int axis, JointMotion v) {
    motion_[axis] = v;
    Rebuild();
}
void ConfigurableJoint::linearLimit(float v) {
    if (!Usable("a joint's limit", v)) return;
    linearLimit_ = v;
    Rebuild();
}
void ConfigurableJoint::angularLimit(Vector3 v) {
    if (!Usable("a joint's limit", v)) return;
    angularLimit_ = v;
    Rebuild();
}

void PhysicsWorld::Detach(Joint& j) {
    auto& s = Of(j);
    if (!s.constraint) return;
    for (auto* b : {&s.constraint->getRigidBodyA(), &s.constraint->getRigidBodyB()}) {
        b->activate();
        if (b->getBroadphaseHandle()) world.refreshBroadphaseProxy(b);  // the two may collide from now on
    }
    world.removeConstraint(s.constraint.get());
    s.constraint = nullptr;
}

// A figure that is scaled keeps its shape.
static btTransform Scaled(btTransform anchor, Vector3 size, Vector3 before) {
    if (Vector3::Distance(size, before) > 1e-5f * size.length())
        for (int i = 0; i < 3; ++i) anchor.getOrigin()[i] *= size[i] / before[i];
    return anchor;
}

void PhysicsWorld::Connect(Joint& j, RigidBody& own, RigidBody* partner) {
    auto& s = Of(j);
    auto* other = partner ? &Of(*partner) : nullptr;
    btTransform there = other ? other->shown : btTransform::getIdentity(), here = Of(own).shown;
    Vector3 size = own.transform->worldScale(), otherSize = partner ? partner->transform->worldScale() : Vector3::one;
    if (s.fresh) {
        s.inOwn = btTransform(btQuaternion::getIdentity(), ToBullet(j.anchor_ * size));
        s.inOther = there.inverseTimes(here * s.inOwn);
        s.ownSize = size;
        s.otherSize = otherSize;
        s.fresh = size.x * size.y * size.z * otherSize.x * otherSize.y * otherSize.z == 0;  // has no shape yet
    }
    btTransform inOwn = Scaled(s.inOwn, size, s.ownSize), inOther = Scaled(s.inOther, otherSize, s.otherSize);
    auto& a = other ? other->body : btTypedConstraint::getFixedBody();
    auto c = std::make_unique<SixWayJoint>(a, Of(own).body, other ? other->back * inOther : inOther, Of(own).back * inOwn);
    auto* free = dynamic_cast<ConfigurableJoint*>(&j);
    for (int i = 0; i < 6; ++i) {
        auto motion = free ? free->motion_[i] : JointMotion::Locked;
        float limit = motion == JointMotion::Locked ? 0 : i < 3 ? free->linearLimit_ : free->angularLimit_[i - 3] * DegToRad;
        if (motion == JointMotion::Free) c->setLimit(i, 1, -1);  // none
        else c->setLimit(i, -limit, limit);
    }
    s.feedback.m_appliedForceBodyB = s.feedback.m_appliedTorqueBodyB = {0, 0, 0};
    c->setJointFeedback(&s.feedback);
    c->enableFeedback(true);
    world.addConstraint(c.get(), !j.enableCollision_);
    if (!j.enableCollision_) world.refreshBroadphaseProxy(&Of(own).body);  // forgets a contact that the two already have
    Of(own).body.activate();
    s.constraint = std::move(c);
}

// A new target or other springs wake the two bodies.
void PhysicsWorld::Drive(Joint& joint) {
    auto* j = dynamic_cast<ConfigurableJoint*>(&joint);
    auto* c = Of(joint).constraint.get();
    if (!j || !c) return;
    if (!Usable("a joint's target", j->targetRotation_)) j->targetRotation_ = FromBullet(c->target);
    std::array drives{j->driveX_, j->driveYZ_, j->driveYZ_};
    if (drives == c->drives && ToBullet(j->targetRotation_) == c->target) return;
    c->drives = drives;
    c->target = ToBullet(j->targetRotation_);
    c->getRigidBodyA().activate();
    c->getRigidBodyB().activate();
}

// In the library a body that code moves leaves those asleep that hang from it.
void PhysicsWorld::Rouse(Joint& j) {
    auto* c = Of(j).constraint.get();
    if (!c) return;
    auto &a = c->getRigidBodyA(), &b = c->getRigidBodyB();
    if (a.isKinematicObject() && a.isActive()) b.activate();
    if (b.isKinematicObject() && b.isActive()) a.activate();
}

void PhysicsWorld::BreakJoints(float) {
    std::vector<std::pair<Ref<Joint>, float>> broken;
    for (auto* j : joints) {
        auto& s = Of(*j);
        if (!s.constraint) continue;
        float force = s.feedback.m_appliedForceBodyB.length(), torque = s.feedback.m_appliedTorqueBodyB.length();
        if (force > j->breakForce_ || torque > j->breakTorque_) broken.push_back({Ref(j), force > j->breakForce_ ? force : torque});
    }
    for (auto& [j, force] : broken) {
        if (!j) continue;
        Tell(j->object, Hook::OnJointBreak, [force = force](Component& c) { c.OnJointBreak(force); });
        DestroyNow(j);
    }
}

}

using namespace engine;

DESCRIBE(engine::Joint, Component) {
    FIELDS(enablePreprocessing)
    PROPERTIES(connectedBody, anchor, breakForce, breakTorque, enableCollision)
}
DESCRIBE(engine::FixedJoint, Joint) {}
DESCRIBE(engine::JointMotion) { VALUES(Free, Limited, Locked) }
DESCRIBE(engine::JointProjection) { VALUES(None, PositionAndRotation) }
DESCRIBE(engine::JointDrive) { FIELDS(spring, damper, maximumForce) }
DESCRIBE(engine::ConfigurableJoint, Joint) {
    FIELDS(projectionMode, projectionDistance, projectionAngle)
    PROPERTIES(xMotion, yMotion, zMotion, angularXMotion, angularYMotion, angularZMotion, linearLimit, angularLimit, targetRotation,
               angularXDrive, angularYZDrive)
}
