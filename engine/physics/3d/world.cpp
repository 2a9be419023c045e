#include "engine/physics/3d/bullet.h"
#include "engine/core/engine.h"
#include <BulletCollision/CollisionDispatch/btCollisionObjectWrapper.h>
#include <BulletCollision/CollisionDispatch/btCompoundCollisionAlgorithm.h>
#include <BulletCollision/CollisionDispatch/btInternalEdgeUtility.h>
#include <BulletCollision/CollisionDispatch/btCompoundCompoundCollisionAlgorithm.h>

namespace engine {

static const AtStage stepping(Stage::Physics, [] { if (Physics::autoSimulation) PhysicsWorld::the().Step(Time::fixedStep()); });
static std::unique_ptr<PhysicsWorld> theWorld;
static const AtStage ending(Stage::Stopped, [] { theWorld = nullptr, PhysicsWorld::partings.ForgetPairs(); });
Partings PhysicsWorld::partings;

PhysicsWorld& PhysicsWorld::the() {
    if (!theWorld) theWorld = std::make_unique<PhysicsWorld>();
    return *theWorld;
}

// ---- who meets whom ------------------------------------------------------------------------------------------------------------

static bool Detects(const RigidBody* r) { return !r || r->detectCollisions(); }

bool PhysicsWorld::Meet(const Collider& a, const Collider& b) const {
    return !partings.Apart(Of(a).layer, Of(b).layer) && !partings.Apart(a, b) && Detects(Of(a).body) && Detects(Of(b).body);
}

// A pair of solver objects comes into question when any two of their colliders may meet. At least one has to move freely.
struct PairFilter final : btOverlapFilterCallback {
    static std::span<Collider* const> CollidersOf(const btCollisionObject& o, Collider*& single) {
        if (btRigidBody::upcast(&o)) return PhysicsWorld::Of(*static_cast<RigidBody*>(o.getUserPointer())).colliders;
        single = static_cast<Collider*>(o.getUserPointer());
        return {&single, 1};
    }
    bool needBroadphaseCollision(btBroadphaseProxy* p, btBroadphaseProxy* q) const override {
        auto &a = *static_cast<btCollisionObject*>(p->m_clientObject), &b = *static_cast<btCollisionObject*>(q->m_clientObject);
        if (a.isStaticOrKinematicObject() && b.isStaticOrKinematicObject()) return false;
        Collider *singleA, *singleB;
        for (auto* x : CollidersOf(a, singleA))
            for (auto* y : CollidersOf(b, singleB))
                if (!x->isTrigger() && !y->isTrigger() && theWorld->Meet(*x, *y)) return true;
        return false;
    }
};
static PairFilter pairFilter;

static Collider* ColliderOf(const btCollisionShape* shape) { return static_cast<Collider*>(shape->getUserPointer()); }
static bool PartsMeet(const btCollisionShape* a, const btCollisionShape* b) {
    auto *x = ColliderOf(a), *y = ColliderOf(b);
    return !x || !y || theWorld->Meet(*x, *y);                     // a body of many parts asks again for each
}

// Each point of contact learns which two colliders touch there, and takes their materials.
static bool ContactAdded(btManifoldPoint& p, const btCollisionObjectWrapper* a, int, int, const btCollisionObjectWrapper* b, int part, int index) {
    auto find = [](const btCollisionObjectWrapper* w) {
        while (!w->m_shape->getUserPointer()) w = w->m_parent;
        return ColliderOf(w->m_shape);
    };
    Collider *x = find(a), *y = find(b);
    // The edge of a triangle whose neighbour lies flush with it is nothing to catch on: such a point is moved out of reach.
    btVector3 normal = p.m_normalWorldOnB;
    btAdjustInternalEdgeContacts(p, b, a, part, index);            // the second one is the mesh, if any is
    if (normal.dot(p.m_normalWorldOnB) < 0.999f) {
        p.m_distance1 = 1;
        p.m_positionWorldOnB = p.m_positionWorldOnA - p.m_normalWorldOnB;
        p.m_localPointB = b->m_collisionObject->getWorldTransform().invXform(p.m_positionWorldOnB);
    }
    p.m_index0 = PhysicsWorld::Of(*x).seat, p.m_index1 = PhysicsWorld::Of(*y).seat;
    auto m = x->material(), n = y->material();
    p.m_combinedFriction = std::sqrt(m.friction * n.friction);
    p.m_combinedRestitution = std::max(m.bounciness, n.bounciness);
    return true;
}

PhysicsWorld::PhysicsWorld() {
    gContactAddedCallback = ContactAdded;
    gCompoundChildShapePairCallback = gCompoundCompoundChildShapePairCallback = PartsMeet;
    gDeactivationTime = 0.5f;
    broadphase.getOverlappingPairCache()->setOverlapFilterCallback(&pairFilter);
    world.setForceUpdateAllAabbs(false);
    world.setGravity({0, 0, 0});                                   // each body has its own
}
PhysicsWorld::~PhysicsWorld() {
    while (!roster.seats.empty()) {                                // some objects may outlive the engine
        if (auto* c = roster.seats.back().collider) Remove(*c);
        roster.seats.pop_back();
    }
    while (!joints.empty()) Remove(*joints.back());
    while (!bodies.empty()) Remove(*bodies.back());
}

// ---- coming and going ------------------------------------------------------------------------------------------------------------

void PhysicsWorld::Add(Collider& c) {
    auto& s = Of(c);
    if (s.seat >= 0) return;
    s.seat = roster.Add(c);
    s.layer = c.object->layer;
    s.stale = changed = true;
    triggers += c.isTrigger_;
}
void PhysicsWorld::Remove(Collider& c) {
    auto& s = Of(c);
    if (s.seat < 0) return;
    Detach(c);
    if (s.body) std::erase(Of(*s.body).colliders, &c), s.body = nullptr;
    if (s.leaf) tree.remove(std::exchange(s.leaf, nullptr));
    roster.Remove(std::exchange(s.seat, -1));
    triggers -= c.isTrigger_;
}
// Out of the solver, until the next look at the scene puts it back.
void PhysicsWorld::Detach(Collider& c) {
    auto& s = Of(c);
    if (c.isTrigger_) return;
    if (s.shape) WakeAround(s.pose, *s.shape);
    if (s.fixed) world.removeCollisionObject(s.fixed.get()), s.fixed = nullptr;
    if (s.body) Detach(*s.body);
}
void PhysicsWorld::Detach(RigidBody& r) {
    auto& s = Of(r);
    if (s.body.getBroadphaseHandle()) world.removeRigidBody(&s.body);
    s.stale = changed = true;
}

void PhysicsWorld::Add(RigidBody& r) {
    auto& s = Of(r);
    if (std::exchange(s.on, true)) return;
    s.shown = PoseOf(*r.transform);
    s.stale = changed = regrouped = true;
    bodies.push_back(&r);
}
void PhysicsWorld::Remove(RigidBody& r) {
    auto& s = Of(r);
    if (!std::exchange(s.on, false)) return;
    for (auto* j : joints) if (Of(*j).body == &r || j->other_.get() == &r) Detach(*j);
    for (auto* c : s.colliders) Of(*c).body = nullptr;
    s.colliders.clear();
    Detach(r);
    std::erase(bodies, &r);
    regrouped = true;
}

void PhysicsWorld::WakeAround(const btTransform& pose, const btCollisionShape& shape) {
    btVector3 min, max, skin(0.05f, 0.05f, 0.05f);
    shape.getAabb(pose, min, max);
    Each(min - skin, max + skin, [](Collider& c) { if (auto* r = Of(c).body) Of(*r).body.activate(); });
}

// ---- keeping up with the scene ---------------------------------------------------------------------------------------------------

void PhysicsWorld::Sync() {
    if (moves == Transform::moves && !changed) return;
    moves = Transform::moves;
    if (regrouped) {
        for (auto* r : bodies) {
            Of(*r).depth = 0;
            for (auto t = r->transform->parent(); t; t = t->parent()) ++Of(*r).depth;
        }
        std::sort(bodies.begin(), bodies.end(), [](auto* a, auto* b) {
            return std::pair(Of(*a).depth, a->instanceId()) < std::pair(Of(*b).depth, b->instanceId());
        });
    }
    for (auto* r : bodies) if (r->transform->Changed(Transform::Physics)) Place(*r);
    for (size_t i = 0; i < roster.seats.size(); ++i) {
        Collider* c = roster.seats[i].collider;
        if (!c) continue;
        auto& s = Of(*c);
        if (regrouped || s.stale || c->transform->Changed(Transform::Physics)) Read(*c);
        else if (s.body && Of(*s.body).ahead) {
            s.pose = Of(*s.body).shown * s.inBody;
            Enter(*c);
        }
    }
    for (auto* r : bodies) {
        r->transform->TakeChanged(Transform::Physics);
        Of(*r).ahead = false;
        if (Of(*r).stale) Assemble(*r);
    }
    for (auto& seat : roster.seats) if (seat.collider) seat.collider->transform->TakeChanged(Transform::Physics);
    changed = regrouped = false;
    for (auto* j : joints) if (Of(*j).stale) Connect(*j);
}

// The scene has put a body somewhere else. It keeps its velocity.
void PhysicsWorld::Place(RigidBody& r) {
    auto& s = Of(r);
    btTransform pose = PoseOf(*r.transform);
    if (!r.isKinematic_) for (auto* c : s.colliders) if (Of(*c).shape) WakeAround(Of(*c).pose, *Of(*c).shape);
    s.shown = pose;
    s.body.setWorldTransform(pose * s.frame);
    s.body.setInterpolationWorldTransform(s.body.getWorldTransform());
    s.body.activate(true);
    if (s.body.getBroadphaseHandle()) world.updateSingleAabb(&s.body);
}

void PhysicsWorld::Shape(Collider& c) {
    auto& s = Of(c);
    Vector3 scale = c.transform->worldScale();
    if (s.stale || !(scale == s.scale)) {
        Detach(c);
        auto body = c.attachedBody();
        s.shape = c.MakeShape(scale, body && !body->isKinematic_);
        if (s.shape) s.shape->setUserPointer(&c);
        s.scale = scale, s.stale = false;
    }
    s.pose = Pose(c.transform->TransformPoint(c.Middle()), c.transform->rotation());
}

// The query tree follows a collider.
void PhysicsWorld::Enter(Collider& c) {
    auto& s = Of(c);
    if (!s.shape) {
        if (s.leaf) tree.remove(std::exchange(s.leaf, nullptr));
        return;
    }
    btVector3 min, max;
    s.shape->getAabb(s.pose, min, max);
    auto box = btDbvtVolume::FromMM(min, max);
    if (!s.leaf) s.leaf = tree.insert(box, &c);
    else if (!s.leaf->volume.Contain(box)) tree.update(s.leaf, box, 0.05f);
}

static bool Near(const btTransform& a, const btTransform& b) {
    return (a.getOrigin() - b.getOrigin()).length2() < 1e-8f && std::fabs(a.getRotation().dot(b.getRotation())) > 0.9999999f;
}

void PhysicsWorld::Read(Collider& c) {
    auto& s = Of(c);
    auto nearest = c.attachedBody();
    RigidBody* body = nearest && Of(*nearest).on ? nearest.get() : nullptr;
    if (body != s.body) {
        Detach(c);
        if (s.body) std::erase(Of(*s.body).colliders, &c);
        s.body = body;
        if (body) Of(*body).colliders.push_back(&c), Of(*body).stale = true;
    }
    btTransform old = s.pose;
    Shape(c);
    Enter(c);
    if (!s.shape) return;
    if (body) {
        btTransform place = Of(*body).shown.inverseTimes(s.pose);
        if (!Near(place, s.inBody)) s.inBody = place, Of(*body).stale = true;
    } else if (!c.isTrigger_) {
        if (s.fixed) {
            WakeAround(old, *s.shape), WakeAround(s.pose, *s.shape);
            s.fixed->setWorldTransform(s.pose);
            world.updateSingleAabb(s.fixed.get());
        } else {
            s.fixed = std::make_unique<btCollisionObject>();
            s.fixed->setCollisionShape(s.shape.get());
            s.fixed->setWorldTransform(s.pose);
            s.fixed->setUserPointer(&c);
            s.fixed->setCollisionFlags(btCollisionObject::CF_STATIC_OBJECT | btCollisionObject::CF_CUSTOM_MATERIAL_CALLBACK);
            world.addCollisionObject(s.fixed.get());
        }
    }
}

static btVector3 Factors(Freeze f, Freeze x, Freeze y, Freeze z) {
    auto one = [f](Freeze axis) { return (f & axis) == Freeze::None ? 1.f : 0.f; };
    return {one(x), one(y), one(z)};
}

// One body out of its colliders: their shapes, the middle of their mass and how it resists turning.
void PhysicsWorld::Assemble(RigidBody& r) {
    auto& s = Of(r);
    auto& b = s.body;
    Detach(r);
    s.stale = false;
    std::sort(s.colliders.begin(), s.colliders.end(), [](auto* x, auto* y) { return x->instanceId() < y->instanceId(); });
    std::vector<Collider*> solid;
    for (auto* c : s.colliders) if (!c->isTrigger_ && Of(*c).shape) solid.push_back(c);

    float mass = std::max(r.mass_, 0.0001f);
    btVector3 inertia(mass, mass, mass);
    btCollisionShape* shape;
    s.frame.setIdentity();
    if (solid.size() == 1) {
        shape = Of(*solid[0]).shape.get();
        s.frame = Of(*solid[0]).inBody;
        if (!r.isKinematic_) shape->calculateLocalInertia(mass, inertia);
        s.own = nullptr;
    } else if (solid.empty()) {
        s.own = std::make_unique<btEmptyShape>();
        shape = s.own.get();
        inertia *= 0.1f;
    } else {
        auto all = std::make_unique<btCompoundShape>(true, int(solid.size()));
        std::vector<btScalar> masses;
        float sum = 0;
        for (auto* c : solid) {
            btVector3 min, max;
            all->addChildShape(Of(*c).inBody, Of(*c).shape.get());
            Of(*c).shape->getAabb(btTransform::getIdentity(), min, max);
            btVector3 size = max - min;
            masses.push_back(size.x() * size.y() * size.z());
            sum += masses.back();
        }
        if (!r.isKinematic_) {
            for (auto& m : masses) m *= mass / sum;
            all->calculatePrincipalAxisTransform(masses.data(), s.frame, inertia);
            for (size_t i = 0; i < solid.size(); ++i) all->updateChildTransform(int(i), s.frame.inverseTimes(Of(*solid[i]).inBody), false);
            all->recalculateLocalAabb();
        }
        shape = all.get();
        s.own = std::move(all);
    }
    s.back = s.frame.inverse();

    b.setUserPointer(&r);
    b.setCollisionShape(shape);
    b.setMassProps(r.isKinematic_ ? 0 : mass, r.isKinematic_ ? btVector3(0, 0, 0) : inertia);
    b.setCollisionFlags(btCollisionObject::CF_CUSTOM_MATERIAL_CALLBACK | (r.isKinematic_ ? btCollisionObject::CF_KINEMATIC_OBJECT : 0));
    b.setLinearFactor(Factors(r.constraints_, Freeze::PositionX, Freeze::PositionY, Freeze::PositionZ));
    b.setAngularFactor(Factors(r.constraints_, Freeze::RotationX, Freeze::RotationY, Freeze::RotationZ));
    b.setWorldTransform(s.shown * s.frame);
    b.setInterpolationWorldTransform(b.getWorldTransform());
    b.updateInertiaTensor();
    btVector3 min, max;
    shape->getAabb(btTransform::getIdentity(), min, max);
    float thin = (max - min)[(max - min).minAxis()], sweep = r.detection_ == CollisionDetectionMode::Discrete ? 0 : 1;
    b.setCcdMotionThreshold(thin * 0.5f * sweep), b.setCcdSweptSphereRadius(thin * 0.4f * sweep);
    world.addRigidBody(&b);
    b.activate(true);
}

// New filters for what already touches: the solver has to find its pairs again.
void PhysicsWorld::Refilter(Collider& c) {
    auto& s = Of(c);
    if (s.fixed) world.refreshBroadphaseProxy(s.fixed.get());
    if (!s.body) return;
    auto& b = Of(*s.body).body;
    if (b.getBroadphaseHandle()) world.refreshBroadphaseProxy(&b);
    b.activate();
}
void PhysicsWorld::RefilterAll() {
    for (auto& seat : roster.seats) if (seat.collider) Refilter(*seat.collider);
}

// ---- a step ------------------------------------------------------------------------------------------------------------------------

void PhysicsWorld::Step(float step) {
    if (bodies.empty() && triggers == 0) return;
    for (auto& seat : roster.seats)
        if (auto* c = seat.collider; c && Of(*c).layer != c->object->layer) Of(*c).layer = c->object->layer, Refilter(*c);
    ++steps;
    Sync();
    Prepare(step);
    world.getSolverInfo().m_numIterations = std::max(10, Physics::defaultSolverIterations());
    world.stepSimulation(step, 0);
    WriteBack();
    TellTriggers<Collider>(*this, Overlaps(), Hook::OnTriggerEnter, {&Component::OnTriggerEnter, &Component::OnTriggerStay, &Component::OnTriggerExit});
    TellCollisions<Collision>(*this, Touches(), Hook::OnCollisionEnter,
                              {&Component::OnCollisionEnter, &Component::OnCollisionStay, &Component::OnCollisionExit});
    BreakJoints();
}

static btVector3 Capped(const btVector3& v, float most) {
    btScalar l = v.length();
    return l > most ? v * (most / l) : v;
}

void PhysicsWorld::Prepare(float step) {
    for (auto* j : joints) Drive(*j, step);
    btVector3 gravity = ToBullet(Physics::gravity());
    for (auto* r : bodies) {
        auto& s = Of(*r);
        auto& b = s.body;
        if (s.moveTo || s.turnTo) {
            btTransform to = s.shown;
            if (s.moveTo) to.setOrigin(ToBullet(*s.moveTo));
            if (s.turnTo) to.setRotation(ToBullet(*s.turnTo));
            s.shown = to;
            b.setWorldTransform(to * s.frame);                     // a kinematic one gets the velocity of this way
            if (!r->isKinematic_) b.setInterpolationWorldTransform(b.getWorldTransform());
            b.activate(true);
            s.moveTo.reset(), s.turnTo.reset();
            s.moving = true;
        } else s.moving = b.isActive() && !r->isKinematic_;
        if (r->isKinematic_ || !b.isActive()) {
            s.before = {0, 0, 0};
            continue;
        }
        // drag acts on the speed at the end of the step, so that none is too strong
        btVector3 force = b.getTotalForce() + (r->useGravity_ ? gravity * (1 / b.getInvMass()) : btVector3(0, 0, 0));
        btVector3 torque = b.getTotalTorque();
        float slow = 1 / (1 + r->drag_ * step), calm = 1 / (1 + r->angularDrag_ * step);
        b.clearForces();
        b.applyCentralForce(force * slow);
        b.applyTorque(torque * calm);
        b.setLinearVelocity(b.getLinearVelocity() * b.getLinearFactor() * slow);
        b.setAngularVelocity(Capped(b.getAngularVelocity() * b.getAngularFactor() * calm, r->maxAngularVelocity_));
        s.before = b.getLinearVelocity();
    }
}

void PhysicsWorld::WriteBack() {
    for (auto* r : bodies) {
        auto& s = Of(*r);
        bool moved = s.moving || (!r->isKinematic_ && (s.body.isActive() || r->transform->Changed(Transform::Physics)));
        if (!moved) continue;
        if (!r->isKinematic_) {
            s.shown = s.body.getWorldTransform() * s.back;
            s.body.setAngularVelocity(Capped(s.body.getAngularVelocity(), r->maxAngularVelocity_));
        }
        r->transform->SetPlace(FromBullet(s.shown.getOrigin()), FromBullet(s.shown.getRotation()));
        r->transform->TakeChanged(Transform::Physics);
        s.ahead = true;
    }
}

// ---- telling ------------------------------------------------------------------------------------------------------------------------

std::vector<Contact> PhysicsWorld::Touches() const {
    std::vector<Contact> found;
    auto& d = const_cast<btCollisionDispatcher&>(dispatcher);
    found.reserve(touching.size() + 16);
    for (int i = 0, n = d.getNumManifolds(); i < n; ++i) {
        auto* m = d.getManifoldByIndexInternal(i);
        if (!m->getNumContacts()) continue;
        // a contact begins when the shapes are near enough and lasts until they part
        auto& p = m->getContactPoint(0);
        Contact c(roster, p.m_index0, p.m_index1, m);
        float gap = p.getDistance();
        for (int k = 1; k < m->getNumContacts(); ++k) gap = std::min(gap, m->getContactPoint(k).getDistance());
        if (gap > Physics::defaultContactOffset() &&
            !std::binary_search(touching.begin(), touching.end(), c, [](auto& x, auto& y) { return x.key() < y.key(); })) continue;
        found.push_back(c);
    }
    return found;
}

// What the first or the second collider of a contact hears.
Collision PhysicsWorld::Describe(const Contact& contact, bool second) const {
    Collider *me = roster.seats[contact.seatA].collider, *other = roster.seats[contact.seatB].collider;
    if (second) std::swap(me, other);
    int mySeat = Of(*me).seat;
    auto before = [](Collider* c) { auto* r = Of(*c).body; return r ? Of(*r).before : btVector3(0, 0, 0); };
    Collision c;
    c.object = OwnerOf(*other);
    c.transform = c.object->transform;
    c.collider = Ref(other);
    c.body = Ref(Of(*other).body);
    c.relativeVelocity = FromBullet(before(other) - before(me));
    if (auto* m = static_cast<const btPersistentManifold*>(contact.solver))
        for (int i = 0; i < m->getNumContacts(); ++i) {
            auto& p = m->getContactPoint(i);
            float sign = p.m_index0 == mySeat ? 1.f : -1.f;        // the solver's normal points to its first object
            Vector3 normal = FromBullet(p.m_normalWorldOnB) * sign;
            c.contacts.push_back({FromBullet(p.getPositionWorldOnB()), normal, p.getDistance(), Ref(me), Ref(other)});
            c.impulse += normal * p.getAppliedImpulse();
        }
    return c;
}

// Triggers notice everything that has a body or walks, and each other. Things that merely stand about notice nothing.
std::vector<Contact> PhysicsWorld::Overlaps() {
    std::vector<Contact> found;
    if (!triggers) return found;
    Sync();
    for (auto& seat : roster.seats) {
        Collider* c = seat.collider;
        if (!c || !c->isTrigger_ || !Of(*c).leaf) continue;
        auto& s = Of(*c);
        btVector3 min, max;
        s.shape->getAabb(s.pose, min, max);
        Each(min, max, [&](Collider& o) {
            auto& t = Of(o);
            if (&o == c || (o.isTrigger_ && t.seat < s.seat) || (s.body && s.body == t.body)) return;
            if (!s.body && !t.body && !c->IsCharacter() && !o.IsCharacter()) return;
            if (Meet(*c, o) && Overlap(*s.shape, s.pose, *t.shape, t.pose)) found.emplace_back(roster, s.seat, t.seat);
        });
    }
    return found;
}

}
