#include "engine/physics/2d/box2d.h"
#include "engine/core/engine.h"

namespace engine {

static const AtStage stepping(Stage::Physics, [] {
    if (Physics2D::simulationMode == Physics2D::Simulation::FixedUpdate) PhysicsWorld2D::the().Step(Time::fixedStep());
});
static const AtStage everyFrame(Stage::AfterSteps, [] {
    if (Physics2D::simulationMode == Physics2D::Simulation::Update && Time::frameTime() > 0) PhysicsWorld2D::the().Step(Time::frameTime());
});
static std::unique_ptr<PhysicsWorld2D> theWorld;
static const AtStage ending(Stage::Stopped, [] { theWorld = nullptr, PhysicsWorld2D::partings.ForgetPairs(); });
Partings PhysicsWorld2D::partings;

PhysicsWorld2D& PhysicsWorld2D::the() {
    if (!theWorld) theWorld = std::make_unique<PhysicsWorld2D>();
    return *theWorld;
}

// Triggers take no part in the solver: it would not tell of those that meet without a free body.
struct Filter2D final : b2ContactFilter {
    bool ShouldCollide(b2Fixture* a, b2Fixture* b) override {
        return !a->IsSensor() && !b->IsSensor() && theWorld->Meet(PhysicsWorld2D::ColliderOf(*a), PhysicsWorld2D::ColliderOf(*b));
    }
};
static Filter2D filter;

bool PhysicsWorld2D::Meet(const Collider2D& a, const Collider2D& b) const {
    return !partings.Apart(Of(a).layer, Of(b).layer) && !partings.Apart(a, b);
}

PhysicsWorld2D::PhysicsWorld2D() {
    world.SetContactFilter(&filter);
    b2BodyDef d;
    ground = world.CreateBody(&d);
}
PhysicsWorld2D::~PhysicsWorld2D() {                                // some objects may outlive the engine
    while (!joints.empty()) Remove(*joints.back());
    for (auto& s : std::vector(roster.seats)) if (s.collider) Remove(*s.collider);
    while (!bodies.empty()) Remove(*bodies.back());
}

// ---- coming and going ------------------------------------------------------------------------------------------------------------

void PhysicsWorld2D::Add(Collider2D& c) {
    auto& s = Of(c);
    if (s.seat >= 0) return;
    s.seat = roster.Add(c);
    s.layer = c.object->layer;
    s.stale = changed = true;
    triggers += c.isTrigger_;
}
void PhysicsWorld2D::Remove(Collider2D& c) {
    auto& s = Of(c);
    if (s.seat < 0) return;
    Detach(c);
    if (s.body) std::erase(Of(*s.body).colliders, &c), s.body = nullptr;
    roster.Remove(std::exchange(s.seat, -1));
    triggers -= c.isTrigger_;
}
void PhysicsWorld2D::Detach(Collider2D& c) {
    auto& s = Of(c);
    s.stale = changed = true;
    if (s.fixed) world.DestroyBody(std::exchange(s.fixed, nullptr));
    else for (auto* f : s.fixtures) f->GetBody()->DestroyFixture(f);
    s.fixtures.clear();
    if (s.body) Of(*s.body).stale = true;
}

void PhysicsWorld2D::Add(RigidBody2D& r) {
    auto& s = Of(r);
    if (s.body) return;
    s.place = Place2D(*r.transform);
    b2BodyDef d;
    d.type = b2_dynamicBody;
    d.position = ToBox2D(s.place.position), d.angle = s.place.angle;
    d.linearVelocity = ToBox2D(s.velocity), d.angularVelocity = s.spin;
    s.body = world.CreateBody(&d);
    s.stale = changed = regrouped = true;
    bodies.push_back(&r);
}
void PhysicsWorld2D::Remove(RigidBody2D& r) {
    auto& s = Of(r);
    if (!s.body) return;
    s.velocity = r.velocity(), s.spin = s.body->GetAngularVelocity();
    for (auto* j : joints) if (j->object == r.object || j->other_.get() == &r) Detach(*j);
    for (auto* c : std::vector(s.colliders)) Detach(*c), Of(*c).body = nullptr;
    s.colliders.clear();
    s.hold = nullptr;                                              // goes with the body
    world.DestroyBody(std::exchange(s.body, nullptr));
    std::erase(bodies, &r);
    changed = regrouped = true;
}

// ---- keeping up with the scene ---------------------------------------------------------------------------------------------------

static void WakeNeighbours(b2Body& b) {
    for (auto* e = b.GetContactList(); e; e = e->next) e->other->SetAwake(true);
}

void PhysicsWorld2D::Sync() {
    if (moves == Transform::moves && !changed) return;
    moves = Transform::moves;
    if (regrouped) {
        auto depth = [](RigidBody2D* r) {
            int d = 0;
            for (auto t = r->transform->parent(); t; t = t->parent()) ++d;
            return std::pair(d, r->instanceId());
        };
        std::sort(bodies.begin(), bodies.end(), [&](auto* a, auto* b) { return depth(a) < depth(b); });
    }
    for (auto* r : bodies) {
        if (!r->transform->Changed(Transform::Physics2D)) continue;
        auto& s = Of(*r);
        Place2D old = std::exchange(s.place, Place2D(*r->transform));
        if (old.position.x == s.place.position.x && old.position.y == s.place.position.y && old.angle == s.place.angle) continue;
        WakeNeighbours(*s.body);
        s.body->SetTransform(ToBox2D(s.place.position), s.place.angle);
        s.body->SetAwake(true);
    }
    for (size_t i = 0; i < roster.seats.size(); ++i) {
        Collider2D* c = roster.seats[i].collider;
        if (c && (regrouped || Of(*c).stale || c->transform->Changed(Transform::Physics2D))) Read(*c);
    }
    for (auto* r : bodies) {
        r->transform->TakeChanged(Transform::Physics2D);
        if (Of(*r).stale) Weigh(*r);
    }
    for (auto& seat : roster.seats) if (seat.collider) seat.collider->transform->TakeChanged(Transform::Physics2D);
    changed = regrouped = false;
    for (auto* j : joints) if (Of(*j).stale) Connect(*j);
}

void PhysicsWorld2D::Read(Collider2D& c) {
    auto& s = Of(c);
    auto nearest = c.attachedBody();
    RigidBody2D* body = nearest && Of(*nearest).body ? nearest.get() : nullptr;
    if (body != s.body) {
        Detach(c);
        if (s.body) std::erase(Of(*s.body).colliders, &c);
        s.body = body;
        if (body) Of(*body).colliders.push_back(&c);
    }
    Place2D place = body ? Of(*body).place : Place2D(*c.transform);
    Frame2D frame(*c.transform, place);
    if (!s.stale && frame.Near(s.frame)) {
        if (!s.fixed) return;
        WakeNeighbours(*s.fixed);
        s.fixed->SetTransform(ToBox2D(place.position), place.angle);
        return;
    }
    Detach(c);
    s.frame = frame, s.stale = false;
    Shapes2D shapes{s.frame, {}};
    c.MakeShapes(shapes);
    b2BodyDef d;
    d.position = ToBox2D(place.position), d.angle = place.angle;
    b2Body* on = body ? Of(*body).body : s.fixed = world.CreateBody(&d);
    for (auto& shape : shapes.made) {
        b2FixtureDef f;
        f.shape = shape.get();
        f.friction = c.material_.friction, f.restitution = c.material_.bounciness;
        f.isSensor = c.isTrigger_;
        f.userData.pointer = reinterpret_cast<uintptr_t>(&c);
        s.fixtures.push_back(on->CreateFixture(&f));
    }
}

// Its mass spreads over its solid colliders by area, or over the triggers when it has no others.
void PhysicsWorld2D::Weigh(RigidBody2D& r) {
    auto& s = Of(r);
    auto& b = *s.body;
    s.stale = false;
    bool still = r.constraints_ == Freeze::All || (r.constraints_ & (Freeze::PositionX | Freeze::PositionY | Freeze::RotationZ)) ==
                                                     (Freeze::PositionX | Freeze::PositionY | Freeze::RotationZ);
    b.SetType(r.type_ == BodyType2D::Static || (still && r.type_ == BodyType2D::Dynamic) ? b2_staticBody
              : r.type_ == BodyType2D::Kinematic ? b2_kinematicBody : b2_dynamicBody);
    b.SetEnabled(r.simulated_);
    b.SetFixedRotation(r.freezeRotation());
    b.SetBullet(r.detection_ != CollisionDetectionMode::Discrete);
    b.SetGravityScale(r.gravityScale_);
    b.SetLinearDamping(r.drag_), b.SetAngularDamping(r.angularDrag_);

    bool solid = std::any_of(s.colliders.begin(), s.colliders.end(), [](auto* c) { return !c->isTrigger(); });
    for (auto* c : s.colliders) for (auto* f : Of(*c).fixtures) f->SetDensity(c->isTrigger() && solid ? 0 : 1);
    b.ResetMassData();
    float mass = std::max(r.mass_, 0.0001f), spread = 0;
    for (auto* c : s.colliders) for (auto* f : Of(*c).fixtures) {
        b2MassData m;
        f->GetMassData(&m);
        spread += m.mass;
    }
    b2MassData all{mass, {0, 0}, mass * 0.1f};
    if (spread > 0) {
        b2MassData natural;
        b.GetMassData(&natural);
        all = {mass, natural.center, natural.I * mass / spread};
    }
    b.SetMassData(&all);
    for (auto* j : joints) if ((j->object == r.object || j->other_.get() == &r) && dynamic_cast<SpringJoint2D*>(j)) Detach(*j);

    // a body that may move along one axis only slides on a rail
    if (s.hold) world.DestroyJoint(std::exchange(s.hold, nullptr));
    bool x = (r.constraints_ & Freeze::PositionX) != Freeze::None, y = (r.constraints_ & Freeze::PositionY) != Freeze::None;
    if (b.GetType() != b2_dynamicBody || (!x && !y)) return;
    if (x && y) {
        b2RevoluteJointDef d;
        d.Initialize(ground, &b, b.GetWorldCenter());
        d.collideConnected = true;
        s.hold = world.CreateJoint(&d);
    } else {
        b2WheelJointDef d;
        d.Initialize(ground, &b, b.GetWorldCenter(), x ? b2Vec2(0, 1) : b2Vec2(1, 0));
        d.collideConnected = true;
        s.hold = world.CreateJoint(&d);
    }
}

// ---- a step ------------------------------------------------------------------------------------------------------------------------

void PhysicsWorld2D::Step(float step) {
    if (bodies.empty() && triggers == 0) return;
    for (auto& seat : roster.seats)
        if (auto* c = seat.collider; c && Of(*c).layer != c->object->layer) Of(*c).layer = c->object->layer, Refilter(*c);
    ++steps;
    Sync();
    for (auto* r : bodies) {
        auto& s = Of(*r);
        auto& b = *s.body;
        s.before = FromBox2D(b.GetLinearVelocity());
        s.moving = b.IsAwake() && b.GetType() != b2_staticBody;
        if (!s.moveTo && !s.turnTo) continue;
        Vector2 to = s.moveTo.value_or(s.place.position);
        float angle = s.turnTo ? *s.turnTo * DegToRad : s.place.angle;
        if (b.GetType() == b2_kinematicBody) {                     // with the velocity of this way, so that it pushes and carries
            s.velocity = s.before, s.spin = b.GetAngularVelocity();
            b.SetLinearVelocity(ToBox2D((to - s.place.position) / step));
            b.SetAngularVelocity(DeltaAngle(s.place.angle * RadToDeg, angle * RadToDeg) * DegToRad / step);
        } else {
            b.SetTransform(ToBox2D(to), angle);
            b.SetAwake(true);
        }
        s.moving = true;
    }
    world.SetGravity(ToBox2D(Physics2D::gravity()));
    world.Step(step, 8, 3);
    WriteBack();
    TellTriggers<Collider2D>(*this, Overlaps(), Hook::OnTriggerEnter2D,
                             {&Component::OnTriggerEnter2D, &Component::OnTriggerStay2D, &Component::OnTriggerExit2D});
    TellCollisions<Collision2D>(*this, Touches(), Hook::OnCollisionEnter2D,
                                {&Component::OnCollisionEnter2D, &Component::OnCollisionStay2D, &Component::OnCollisionExit2D});
    BreakJoints(step);
}

void PhysicsWorld2D::WriteBack() {
    for (auto* r : bodies) {
        auto& s = Of(*r);
        auto& b = *s.body;
        if (!s.moving && !b.IsAwake() && !r->transform->Changed(Transform::Physics2D)) continue;      // the last: its parent has moved
        if (s.moveTo || s.turnTo) {
            if (b.GetType() == b2_kinematicBody) b.SetLinearVelocity(ToBox2D(s.velocity)), b.SetAngularVelocity(s.spin);
            s.moveTo.reset(), s.turnTo.reset();
        }
        if (b.GetType() == b2_staticBody) continue;
        s.place.position = FromBox2D(b.GetPosition()), s.place.angle = b.GetAngle();
        auto& t = *r->transform;
        t.SetPlace({s.place.position.x, s.place.position.y, t.position().z},
                   Quaternion::AngleAxis(s.place.angle * RadToDeg, Vector3::forward) * s.place.upright);
        t.TakeChanged(Transform::Physics2D);
    }
}

// ---- telling ------------------------------------------------------------------------------------------------------------------------

std::vector<Contact> PhysicsWorld2D::Touches() {
    std::vector<Contact> found;
    found.reserve(touching.size() + 16);
    for (auto* c = world.GetContactList(); c; c = c->GetNext())
        if (c->IsTouching()) found.emplace_back(roster, Of(ColliderOf(*c->GetFixtureA())).seat, Of(ColliderOf(*c->GetFixtureB())).seat, c);
    return found;
}

// What the first or the second collider of a contact hears.
Collision2D PhysicsWorld2D::Describe(const Contact& contact, bool second) const {
    Collider2D *me = roster.seats[contact.seatA].collider, *other = roster.seats[contact.seatB].collider;
    if (second) std::swap(me, other);
    auto before = [](Collider2D* c) { auto* r = Of(*c).body; return r ? Of(*r).before : Vector2(); };
    Collision2D c;
    c.object = OwnerOf(*other);
    c.transform = c.object->transform;
    c.collider = Ref(other);
    c.body = Ref(Of(*other).body);
    c.relativeVelocity = before(other) - before(me);
    if (auto* solver = static_cast<const b2Contact*>(contact.solver)) {
        b2WorldManifold m;
        solver->GetWorldManifold(&m);
        bool first = &ColliderOf(*solver->GetFixtureA()) == me;        // the normal points from the first to the second
        for (int i = 0; i < solver->GetManifold()->pointCount; ++i)
            c.contacts.push_back({FromBox2D(m.points[i]), FromBox2D(m.normal) * (first ? -1.f : 1.f), m.separations[i], Ref(me), Ref(other)});
    }
    return c;
}

// Triggers notice everything that has a body, and each other. Things that merely stand about notice nothing.
std::vector<Contact> PhysicsWorld2D::Overlaps() {
    std::vector<Contact> found;
    if (!triggers) return found;
    Sync();
    for (auto& seat : roster.seats) {
        Collider2D* c = seat.collider;
        if (!c || !c->isTrigger_) continue;
        auto& s = Of(*c);
        for (auto* f : s.fixtures) {
            if (!f->GetBody()->IsEnabled()) continue;
            Each(f->GetAABB(0), [&](b2Fixture& g) {
                auto& o = ColliderOf(g);
                auto& t = Of(o);
                if (&o == c || (o.isTrigger_ && t.seat < s.seat) || s.body == t.body || !Meet(*c, o)) return;
                if (Distance(*f->GetShape(), f->GetBody()->GetTransform(), *g.GetShape(), g.GetBody()->GetTransform()) <= 0)
                    found.emplace_back(roster, s.seat, t.seat);
            });
        }
    }
    return found;
}

}
