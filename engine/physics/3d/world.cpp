#include "engine/physics/3d/bullet.h"
#include "engine/physics/navigation.h"
#include <BulletCollision/CollisionDispatch/btCollisionObjectWrapper.h>
#include <BulletCollision/CollisionDispatch/btCompoundCollisionAlgorithm.h>
#include <BulletCollision/CollisionDispatch/btInternalEdgeUtility.h>
#include <BulletCollision/CollisionDispatch/btCompoundCompoundCollisionAlgorithm.h>

namespace engine {

static const AtStage stepping(Stage::Physics, [] {
    if (Physics::autoSimulation) PhysicsWorld::the().Step(Time::fixedStep());
});
static const PhysicsWorld::Stages stages;

// ---- who meets whom ------------------------------------------------------------------------------------------------------------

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
                if (!x->isTrigger() && !y->isTrigger() && PhysicsWorld::Meet(*x, *y)) return true;
        return false;
    }
};
static PairFilter pairFilter;

static Collider* ColliderOf(const btCollisionShape* shape) { return static_cast<Collider*>(shape->getUserPointer()); }
static bool PartsMeet(const btCollisionShape* a, const btCollisionShape* b) {
    auto *x = ColliderOf(a), *y = ColliderOf(b);
    return !x || !y || PhysicsWorld::Meet(*x, *y);  // a body of many parts asks again for each
}

// The solver closes a gap, and mends a shallow overlap, with speed. How high a ball bounces would depend on where in a step it lands.
static float BounceError(const btManifoldPoint& p, const Collider& a, const Collider& b, bool shifted) {
    auto& solver = PhysicsWorld::the().world.getSolverInfo();
    float closing = p.m_normalWorldOnB.dot(ToBullet(PhysicsWorld::VelocityBefore(b) - PhysicsWorld::VelocityBefore(a))),
          gap = p.getDistance() + solver.m_linearSlop;
    if (closing < 1 || gap < (shifted ? 0 : solver.m_splitImpulsePenetrationThreshold)) return 0;
    return (gap > 0 ? gap : gap * solver.m_erp2) / Time::fixedStep() / closing;
}

static constexpr float joint = 0.07f;  // boxes that make a floor may lie so far apart

// Whether another solid that stands there fills this place beside a box, for the one who comes along.
static bool Covered(const btVector3& place, const btCollisionShape* box, const btCollisionShape* mover) {
    bool covered = false;
    PhysicsWorld::the().Each(place, place, [&](Collider& c) {
        auto& s = PhysicsWorld::Of(c);
        if (c.isTrigger() || (s.body && PhysicsWorld::Free(*s.body)) || s.shape->isConcave() || s.shape.get() == box) return;
        covered = covered || (PhysicsWorld::Meet(c, *ColliderOf(mover)) && NearestPoint(*s.shape, s.pose, place).distance == 0);
    });
    return covered;
}

// Boxes that lie flush are one floor, or one wall. What slides along there, or came so fast that it has sunk in, may touch a side that a
// neighbour covers. It meets the open side that it came from instead, or only the neighbour when it is beside this box.
static bool MeetsFace(btManifoldPoint& p, const btCollisionObjectWrapper& thing, const btCollisionObjectWrapper& box, bool thingIsFirst) {
    if (!thing.m_shape->isConvex() || box.m_shape->getShapeType() != BOX_SHAPE_PROXYTYPE) return true;
    if (!box.m_collisionObject->isStaticOrKinematicObject()) return true;
    const float sign = thingIsFirst ? 1 : -1;
    // Most things rest on the ground, and need no search.
    const btVector3 normal = p.m_normalWorldOnB * sign, down = ToBullet(Physics::gravity()),
                    speed = static_cast<const btRigidBody*>(thing.m_collisionObject)->getLinearVelocity();
    if (normal.dot(down) < -0.99999f * down.length() && std::fabs(speed.dot(down)) < 0.1f * down.length()) return true;

    // Where they were says from which side it came. The neighbours, if they move, are known to be where they were.
    const btTransform &at = box.getWorldTransform(), &before = PhysicsWorld::Of(*ColliderOf(box.m_shape)).pose;
    const btVector3 half = static_cast<const btBoxShape*>(box.m_shape)->getHalfExtentsWithMargin(), away = normal * at.getBasis(),
                    from = before.invXform(thing.getWorldTransform().getOrigin() - speed * Time::fixedStep());
    auto out = [&](int i) { return std::fabs(from[i]) - half[i]; };  // how far beyond a side its middle was
    auto covered = [&](int i) {
        if (out(i) > 0 && out((i + 1) % 3) < 0 && out((i + 2) % 3) < 0) return false;  // it was right in front
        constexpr float below = 0.005f;
        const btVector3 inside = half - btVector3(below, below, below);
        btVector3 low, high, place = from;
        thing.m_shape->getAabb(at.inverseTimes(thing.getWorldTransform()), low, high);
        place.setMax(-inside);
        place.setMin(inside);
        place[i] = Sign(from[i]) * (half[i] + std::min(joint, (high[i] - low[i]) / 2));  // what is thin may fit into the joint
        return Covered(before * place, box.m_shape, thing.m_shape);
    };

    btVector3 open = away;  // what of it points to no neighbour
    for (int i = 0; i < 3; ++i)
        if (std::fabs(away[i]) > 0.001f && covered(i)) open[i] = 0;
    if (open == away) return true;
    int axis = open.closestAxis();
    float side = Sign(open[axis]);
    if (std::fabs(open[axis]) < 0.1f) {
        if (out(away.closestAxis()) > joint) return false;
        axis = -1;
        for (int i = 0; i < 3; ++i)
            if ((axis < 0 || out(i) > out(axis)) && !covered(i)) axis = i;
        if (axis < 0) return false;
        side = Sign(from[axis]);
    } else if (std::fabs(open[axis]) < 0.99f * open.length()) return true;  // it leans over an edge that is free

    auto &onThing = thingIsFirst ? p.m_positionWorldOnA : p.m_positionWorldOnB,
         &onBox = thingIsFirst ? p.m_positionWorldOnB : p.m_positionWorldOnA;
    const btVector3 face = at.getBasis().getColumn(axis) * side;
    if (!thing.m_shape->isPolyhedral()) onThing += (normal - face) * thing.m_shape->getMargin();  // which is its radius
    p.m_distance1 = (onThing - at.getOrigin()).dot(face) - half[axis];
    onBox = onThing - face * p.m_distance1;
    p.m_normalWorldOnB = face * sign;
    (thingIsFirst ? p.m_localPointA : p.m_localPointB) = thing.m_collisionObject->getWorldTransform().invXform(onThing);
    (thingIsFirst ? p.m_localPointB : p.m_localPointA) = box.m_collisionObject->getWorldTransform().invXform(onBox);
    return true;
}

// Each point of contact learns which two colliders touch there, and takes their materials.
static bool ContactAdded(btManifoldPoint& p, const btCollisionObjectWrapper* a, int, int, const btCollisionObjectWrapper* b, int part,
                         int index) {
    auto find = [](const btCollisionObjectWrapper* w) {
        while (!w->m_shape->getUserPointer()) w = w->m_parent;
        return ColliderOf(w->m_shape);
    };
    Collider *x = find(a), *y = find(b);
    // The edge of a triangle whose neighbour lies flush with it is nothing to catch on: such a point is moved out of reach.
    btVector3 normal = p.m_normalWorldOnB;
    btAdjustInternalEdgeContacts(p, b, a, part, index);  // the second one is the mesh, if any is
    if (normal.dot(p.m_normalWorldOnB) < 0.999f || !MeetsFace(p, *a, *b, true) || !MeetsFace(p, *b, *a, false)) {
        p.m_distance1 = 1;
        p.m_positionWorldOnB = p.m_positionWorldOnA - p.m_normalWorldOnB;
        p.m_localPointB = b->m_collisionObject->getWorldTransform().invXform(p.m_positionWorldOnB);
    }
    p.m_index0 = PhysicsWorld::Of(*x).seat;
    p.m_index1 = PhysicsWorld::Of(*y).seat;
    auto m = x->material(), n = y->material();
    p.m_combinedFriction = std::sqrt(m.friction * n.friction);
    p.m_combinedRestitution = std::max(m.bounciness, n.bounciness);
    auto& solver = PhysicsWorld::the().solver;
    if (p.m_combinedRestitution > 0)
        p.m_combinedRestitution += BounceError(p, *x, *y, solver.Shifted(*a->m_collisionObject) || solver.Shifted(*b->m_collisionObject));
    return true;
}

PhysicsWorld::PhysicsWorld() {
    gContactAddedCallback = ContactAdded;
    gCompoundChildShapePairCallback = gCompoundCompoundChildShapePairCallback = PartsMeet;
    gDeactivationTime = 0.5f;
    broadphase.getOverlappingPairCache()->setOverlapFilterCallback(&pairFilter);
    broadphase.m_cupdates = 100;  // percent: pairs that have parted go at once, not when their turn comes
    world.setForceUpdateAllAabbs(false);
    world.setGravity({0, 0, 0});  // each body has its own
    auto& info = world.getSolverInfo();
    // Without these two, heaps tremble and never sleep: what rests would lose touch again and again, or slip aside.
    info.m_linearSlop = 0.002f;
    info.m_solverMode |= SOLVER_USE_2_FRICTION_DIRECTIONS;
    info.m_minimumSolverBatchSize = 1;  // each heap by itself, as some need more rounds
}

// ---- keeping up with the scene ---------------------------------------------------------------------------------------------------

void PhysicsWorld::Detach(Collider& c) {
    auto& s = Of(c);
    WakeAround(c);
    if (s.leaf) tree.remove(std::exchange(s.leaf, nullptr));
    if (s.fixed) world.removeCollisionObject(s.fixed.get());
    s.fixed = nullptr;
    if (s.body && !c.isTrigger_) Detach(*s.body);
}
void PhysicsWorld::Detach(RigidBody& r) {
    auto& b = Of(r).body;
    if (b.getBroadphaseHandle()) world.removeRigidBody(&b);
    Touch(r);
}

void PhysicsWorld::WakeAround(const Collider& c) {
    auto& s = Of(c);
    if (!s.leaf || c.isTrigger_) return;
    btVector3 min, max, skin(0.05f, 0.05f, 0.05f);
    s.shape->getAabb(s.pose, min, max);
    if (!s.body) {
        Bounds box;
        box.SetMinMax(FromBullet(min), FromBullet(max));
        Navigation::Forget(c, box);
    }
    Each(min - skin, max + skin, [](Collider& near) {
        if (auto* r = Of(near).body) Of(*r).body.activate();
    });
}

// The scene has put a body somewhere else. It keeps its velocity.
void PhysicsWorld::Place(RigidBody& r) {
    auto& s = Of(r);
    if (!UsablePlace(*r.transform)) return r.transform->SetPlace(FromBullet(s.shown.getOrigin()), FromBullet(s.shown.getRotation()));
    btTransform pose = PoseOf(*r.transform);
    if (pose == s.shown) return;
    for (auto* c : s.colliders) WakeAround(*c);
    s.shown = pose;
    s.body.setWorldTransform(pose * s.frame);
    s.body.setInterpolationWorldTransform(s.body.getWorldTransform());
    s.body.activate(true);
    if (s.body.getBroadphaseHandle()) Shift(s.body);
}

// The library keeps what touched it at its old place for a while, and would push it back from there.
void PhysicsWorld::Shift(btCollisionObject& o) {
    auto& box = *o.getBroadphaseHandle();
    const btVector3 min = box.m_aabbMin, max = box.m_aabbMax;
    world.updateSingleAabb(&o);
    solver.Shift(o);
    if (!TestPointAgainstAabb2(min, max, (box.m_aabbMin + box.m_aabbMax) / 2)) world.refreshBroadphaseProxy(&o);
}

void PhysicsWorld::Shape(Collider& c) {
    auto& s = Of(c);
    Vector3 scale = c.transform->worldScale();
    if (s.stale || (scale - s.scale).length() > 1e-5f * scale.length()) {
        auto body = c.attachedBody();
        auto shape = UsableShape(c.Middle() * scale) ? c.MakeShape(scale, body && !body->isKinematic_) : nullptr;
        if (!s.fixed || !shape || !shape->isConcave() || !s.shape->isConcave()) Detach(c);
        s.shape = std::move(shape);
        if (s.shape) s.shape->setUserPointer(&c);
        if (s.fixed) Remesh(c);
        s.scale = scale;
        s.stale = false;
    }
    s.pose = Pose(c.transform->TransformPoint(c.Middle()), c.transform->rotation());
    if (s.shape && s.shape->getShapeType() == CONVEX_HULL_SHAPE_PROXYTYPE)
        s.pose.setOrigin(s.pose * static_cast<HullShape&>(*s.shape).hull->middle);
}

// A standing mesh has other triangles. What rests on it keeps the points of contact that still lie on them, or it would wobble.
void PhysicsWorld::Remesh(Collider& c) {
    auto& s = Of(c);
    s.fixed->setCollisionShape(s.shape.get());
    btSphereShape near(2 * s.shape->getMargin());
    for (int i = 0; i < dispatcher.getNumManifolds(); ++i) {
        auto& m = *dispatcher.getManifoldByIndexInternal(i);
        if (m.getBody0() != s.fixed.get() && m.getBody1() != s.fixed.get()) continue;
        for (int k = m.getNumContacts(); k--;) {
            auto& p = m.getContactPoint(k);
            btTransform at(btQuaternion::getIdentity(), m.getBody0() == s.fixed.get() ? p.m_localPointA : p.m_localPointB);
            if (!Overlap(near, at, *s.shape, btTransform::getIdentity())) m.removeContactPoint(k);
        }
    }
}

// The query tree follows a collider.
void PhysicsWorld::Enter(Collider& c) {
    auto& s = Of(c);
    if (!s.shape) return;
    btVector3 min, max;
    s.shape->getAabb(s.pose, min, max);
    auto box = btDbvtVolume::FromMM(min, max);
    if (!s.leaf) s.leaf = tree.insert(box, &c);
    else if (!s.leaf->volume.Contain(box)) tree.update(s.leaf, box, 0.05f);
}

// Equal but for rounding, which grows with the distance from the middle of the world.
static bool Near(const btTransform& a, const btTransform& b, float distance) {
    for (int i = 0; i < 3; ++i)
        if (a.getBasis()[i].distance(b.getBasis()[i]) > 1e-4f) return false;
    return a.getOrigin().distance(b.getOrigin()) < 1e-4f + 1e-6f * distance;
}

void PhysicsWorld::Read(Collider& c) {
    auto& s = Of(c);
    if (s.fixed) WakeAround(c);
    Shape(c);
    if (!s.shape) return;
    if (s.body) {
        btTransform place = PoseOf(*s.body->transform).inverseTimes(s.pose);
        if (!s.leaf || !Near(place, s.inBody, s.pose.getOrigin().length())) {
            s.inBody = place;
            if (!c.isTrigger_) Touch(*s.body);
        }
        s.pose = Of(*s.body).shown * s.inBody;
    } else if (s.fixed) {
        const bool moved = !(s.pose == s.fixed->getWorldTransform());
        s.fixed->setWorldTransform(s.pose);
        moved ? Shift(*s.fixed) : world.updateSingleAabb(s.fixed.get());
    } else if (!c.isTrigger_) {
        s.fixed = std::make_unique<btCollisionObject>();
        s.fixed->setCollisionShape(s.shape.get());
        s.fixed->setWorldTransform(s.pose);
        s.fixed->setUserPointer(&c);
        s.fixed->setActivationState(ISLAND_SLEEPING);  // else each step looks at it again
        s.fixed->setCollisionFlags(btCollisionObject::CF_STATIC_OBJECT | btCollisionObject::CF_CUSTOM_MATERIAL_CALLBACK);
        world.addCollisionObject(s.fixed.get());
    }
    Enter(c);
    if (s.fixed) WakeAround(c);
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
    Untie(r);  // joints hold on to the middle of the mass
    std::sort(s.colliders.begin(), s.colliders.end(), [](auto* x, auto* y) { return x->instanceId() < y->instanceId(); });
    std::vector<Collider*> solid;
    for (auto* c : s.colliders)
        if (!c->isTrigger_ && Of(*c).shape) solid.push_back(c);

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
    b.setSleepingThresholds(0.1f, 0.2f);  // the library's own would stop what merely moves slowly
    world.addRigidBody(&b);
    b.activate(true);
}

// New filters for what already touches: the solver has to find its pairs again.
void PhysicsWorld::Refilter(Collider& c) {
    auto& s = Of(c);
    if (s.fixed) world.refreshBroadphaseProxy(s.fixed.get());
    WakeAround(c);
    if (!s.body) return;
    auto& b = Of(*s.body).body;
    if (b.getBroadphaseHandle()) world.refreshBroadphaseProxy(&b);
    b.activate();
}

// ---- a step ------------------------------------------------------------------------------------------------------------------------

// The tree may grow in play. The library's own way of keeping it flat looks at where its nodes lie in memory.
void PhysicsWorld::Tidy() {
    for (int i = 0; i < 10 && tree.m_root; ++i) {
        auto* node = tree.m_root;
        for (unsigned way = tree.m_opath++; node->isinternal(); way = std::rotr(way, 1)) node = node->childs[way & 1];
        tree.update(node);
    }
}

void PhysicsWorld::Solve(float step) {
    Tidy();
    for (auto* j : joints) Drive(*j);
    for (auto* r : bodies) Prepare(*r, step);
    for (auto* j : joints) Rouse(*j);
    world.getSolverInfo().m_numIterations = std::max(10, Physics::defaultSolverIterations());
    world.stepSimulation(step, 0);
    ++solver.step;
    for (auto* r : bodies) {
        if (r->isKinematic_ || Of(*r).body.getActivationState() == ISLAND_SLEEPING) continue;
        Of(*r).moving = true;
        StopRunaway(*r);
        if (r->detection_ != CollisionDetectionMode::Discrete) Sweep(*r);
    }
}

void PhysicsWorld::StopRunaway(RigidBody& r) {
    auto& s = Of(r);
    auto& b = s.body;
    auto& at = b.getWorldTransform();
    auto usable = [](const btVector3& v) { return Within(LargestUsable, FromBullet(v)); };
    if (b.isActive() && usable(at.getOrigin()) && usable(at.getBasis()[0]) && usable(b.getLinearVelocity()) &&
        std::isfinite(b.getAngularVelocity().length2()))
        return;
    LogError(Format("the body of \"{}\" has run away and was stopped", r.name()));
    b.forceActivationState(ACTIVE_TAG);  // the library lets go of what is too fast
    r.velocity({});
    r.angularVelocity({});
    b.setCenterOfMassTransform(s.shown * s.frame);
    Detach(r);  // its contacts are no better
}

static btVector3 Capped(const btVector3& v, float most) {
    btScalar l = v.length();
    return l > most ? v * (most / l) : v;
}

void PhysicsWorld::Prepare(RigidBody& r, float step) {
    auto& s = Of(r);
    auto& b = s.body;
    s.before = {};
    s.moving = s.moveTo || s.turnTo;
    if (s.moving) {
        if (s.moveTo) s.before = (*s.moveTo - FromBullet(s.shown.getOrigin())) / step;
        if (s.moveTo) s.shown.setOrigin(ToBullet(*s.moveTo));
        if (s.turnTo) s.shown.setRotation(ToBullet(*s.turnTo));
        s.moveTo.reset();
        s.turnTo.reset();
        b.setWorldTransform(s.shown * s.frame);  // a kinematic one gets the velocity of this way
        b.activate(true);
        if (!r.isKinematic_) b.setInterpolationWorldTransform(b.getWorldTransform());
    }
    if (r.isKinematic_ || !b.isActive()) return;
    s.moving = true;
    // Drag acts on the speed at the end of the step, so that none is too strong.
    float slow = 1 / (1 + r.drag_ * step), calm = 1 / (1 + r.angularDrag_ * step);
    btVector3 force = b.getTotalForce();
    if (r.useGravity_) force += ToBullet(Physics::gravity()) / b.getInvMass();
    b.applyTorqueImpulse(b.getTotalTorque() * step);
    b.clearForces();
    b.applyCentralForce(force * slow);
    b.setLinearVelocity(b.getLinearVelocity() * b.getLinearFactor() * slow);
    b.setAngularVelocity(Capped(b.getAngularVelocity() * b.getAngularFactor() * calm, r.maxAngularVelocity_));
    s.before = FromBullet(b.getLinearVelocity());
}

// Takes a fast body back to where the core of one of its colliders ran into something. It keeps its velocity, and the next step
// finds an ordinary impact. (The library's own sweep knows bodies of one piece only, and takes the speed out of the impact.)
void PhysicsWorld::Sweep(RigidBody& r) {
    auto travel = [](const Collider& c) {
        auto* body = Of(c).body;
        if (!body) return btVector3(0, 0, 0);
        return Of(*body).body.getWorldTransform().getOrigin() - Of(*body).shown * Of(*body).frame.getOrigin();
    };
    auto& b = Of(r).body;
    btVector3 excess(0, 0, 0);
    for (auto* c : Of(r).colliders) {
        auto& s = Of(*c);
        if (c->isTrigger_ || !s.shape) continue;
        btVector3 min, max, own = travel(*c);
        s.shape->getAabb(btTransform::getIdentity(), min, max);
        btVector3 size = max - min, middle = s.pose * ((min + max) / 2);
        float core = 0.4f * size[size.minAxis()];
        if (own.length() < core) continue;
        EachAlong(*s.shape, s.pose, own, [&](Collider& other) {
            auto& o = Of(other);
            if (other.isTrigger_ || o.body == &r || !Meet(*c, other) || (o.body && !b.checkCollideWith(&Of(*o.body).body))) return;
            btVector3 way = own - travel(other);
            float length = way.length();
            Cast cast{length, {}, {}};
            if (length < core || !CastInto(*o.shape, o.pose, middle, way / length, core, cast)) return;
            if (length - cast.distance > excess.length()) excess = way * (1 - cast.distance / length);
        });
    }
    b.getWorldTransform().getOrigin() -= excess * b.getLinearFactor();
}

Placement PhysicsWorld::Arrive(RigidBody& r) {
    auto& s = Of(r);
    if (!r.isKinematic_) {
        s.shown = s.body.getWorldTransform() * s.back;
        s.body.setAngularVelocity(Capped(s.body.getAngularVelocity(), r.maxAngularVelocity_));
    }
    for (auto* c : s.colliders) {
        Of(*c).pose = s.shown * Of(*c).inBody;
        Enter(*c);
    }
    return {FromBullet(s.shown.getOrigin()), FromBullet(s.shown.getRotation())};
}

// ---- what has met ----------------------------------------------------------------------------------------------------------------

// A contact begins when the shapes are near enough or have pushed each other, and lasts until they part.
std::vector<Contact> PhysicsWorld::Touches() {
    std::vector<Contact> found;
    found.reserve(size_t(dispatcher.getNumManifolds()));
    float offset = Physics::defaultContactOffset();
    for (int i = 0; i < dispatcher.getNumManifolds(); ++i) {
        auto& m = *dispatcher.getManifoldByIndexInternal(i);
        if (!m.getNumContacts()) continue;
        Contact c(roster, m.getContactPoint(0).m_index0, m.getContactPoint(0).m_index1, &m);
        bool near = false;
        for (int k = 0; k < m.getNumContacts() && !near; ++k)
            near = m.getContactPoint(k).getDistance() <= offset || m.getContactPoint(k).getAppliedImpulse() > 0;
        if (near || Touched(c)) found.push_back(c);
    }
    return found;
}

void PhysicsWorld::Describe(const Contact& contact, Collider& me, Collision& c) const {
    auto& m = *static_cast<const btPersistentManifold*>(contact.solver);
    for (int i = 0; i < m.getNumContacts(); ++i) {
        auto& p = m.getContactPoint(i);
        float sign = p.m_index0 == Of(me).seat ? 1.f : -1.f;  // the solver's normal points to its first object
        Vector3 normal = FromBullet(p.m_normalWorldOnB) * sign;
        c.contacts.push_back({FromBullet(p.getPositionWorldOnB()), normal, p.getDistance(), Ref(&me), c.collider});
        c.impulse += normal * p.getAppliedImpulse();
    }
}

// Triggers notice everything that has a body or walks, and each other. Things that merely stand about notice nothing.
std::vector<Contact> PhysicsWorld::Overlaps() {
    std::vector<Contact> found;
    roster.Each([&](Collider& c) {
        auto& s = Of(c);
        if (!c.isTrigger_ || !s.leaf) return;
        EachAlong(*s.shape, s.pose, {0, 0, 0}, [&](Collider& other) {
            auto& o = Of(other);
            if ((other.isTrigger_ && o.seat <= s.seat) || (s.body == o.body && (s.body || !other.IsCharacter()))) return;
            if (Meet(c, other) && Overlap(*s.shape, s.pose, *o.shape, o.pose)) found.emplace_back(roster, s.seat, o.seat);
        });
    });
    return found;
}

}
