#include "engine/physics/2d/box2d.h"

namespace engine {

static const AtStage stepping(Stage::Physics, [] {
    if (Physics2D::simulationMode == Physics2D::Simulation::FixedUpdate) PhysicsWorld2D::the().Step(Time::fixedStep());
});
static const AtStage everyFrame(Stage::AfterSteps, [] {
    if (Physics2D::simulationMode == Physics2D::Simulation::Update && Time::frameTime() > 0) PhysicsWorld2D::the().Step(Time::frameTime());
});
static const PhysicsWorld2D::Stages stages;

PhysicsWorld2D::PhysicsWorld2D() {
    world.SetContactFilter(this);
    world.SetContactListener(this);
    b2BodyDef d;
    ground = world.CreateBody(&d);
}

// Triggers take no part in the solver: it would not tell of those that meet without a free body.
bool PhysicsWorld2D::ShouldCollide(b2Fixture* a, b2Fixture* b) {
    if (a->IsSensor() || b->IsSensor() || !Meet(ColliderOf(*a), ColliderOf(*b))) return false;
    // What rests doesn't notice what the scene puts there.
    auto stirs = [](b2Body& body) { return body.IsAwake() && body.GetType() != b2_staticBody; };
    if (!stirs(*a->GetBody()) && !stirs(*b->GetBody()))
        for (auto* f : {a, b}) f->GetBody()->SetAwake(true);
    return true;
}

// ---- keeping up with the scene ---------------------------------------------------------------------------------------------------

void PhysicsWorld2D::Detach(Collider2D& c) {
    auto& s = Of(c);
    if (s.fixed) world.DestroyBody(std::exchange(s.fixed, nullptr));
    else
        for (auto* f : s.fixtures) f->GetBody()->DestroyFixture(f);
    s.fixtures.clear();
    if (s.body) Touch(*s.body);
}
void PhysicsWorld2D::Detach(RigidBody2D& r) {
    auto& s = Of(r);
    if (!s.body) return;
    s.hold = nullptr;  // goes with the body
    world.DestroyBody(std::exchange(s.body, nullptr));
}

// What touches it or hangs from it.
static void WakeAround(b2Body& b) {
    for (auto* e = b.GetContactList(); e; e = e->next) e->other->SetAwake(true);
    for (auto* e = b.GetJointList(); e; e = e->next) e->other->SetAwake(true);
}

// False: it is there already. Whole turns are kept, as hinges count them.
static bool Move(b2Body& b, const Place2D& to) {
    float turn = std::remainder(to.angle - b.GetAngle(), 2 * Pi);
    if (b.GetPosition() == ToBox2D(to.position) && std::fabs(turn) < 1e-6f) return false;
    WakeAround(b);
    b.SetTransform(ToBox2D(to.position), b.GetAngle() + turn);
    b.SetAwake(true);
    return true;
}

static Quaternion RotationOf(const Place2D& p) { return Quaternion::AngleAxis(p.angle * RadToDeg, Vector3::forward) * p.upright; }
static void PutBack(Transform& t, const Place2D& to) {
    float depth = t.position().z;
    t.SetPlace({to.position, Within(LargestUsable, depth) ? depth : 0}, RotationOf(to));
}

void PhysicsWorld2D::Place(RigidBody2D& r) {
    auto& s = Of(r);
    const bool wasTurned = s.place.turnedAway;
    const Vector3 size = r.transform->worldScale();
    if (UsablePlace(*r.transform)) s.place = Place2D(*r.transform);
    else PutBack(*r.transform, s.place);
    // The anchors are on its other side, or farther out.
    if (s.place.turnedAway != wasTurned || Vector3::Distance(size, s.size) > 1e-5f * size.length()) Untie(r);
    s.size = size;
    if (!s.body) {
        b2BodyDef d;
        d.type = b2_dynamicBody;
        d.linearVelocity = ToBox2D(s.velocity);
        d.angularVelocity = s.spin;
        s.body = world.CreateBody(&d);
    }
    if (Move(*s.body, s.place) && s.hold) Hold(r);
}

void PhysicsWorld2D::Read(Collider2D& c) {
    auto& s = Of(c);
    Place2D place(s.body ? *s.body->transform : *c.transform);
    Frame2D frame(*c.transform, place);
    if (!s.stale && frame.Near(s.frame, place.position.length())) {
        if (s.fixed) s.wanders |= Move(*s.fixed, place);
        return;
    }
    Detach(c);
    s.frame = frame;
    s.stale = false;
    Shapes2D shapes{s.frame, {}};
    c.MakeShapes(shapes);
    if (!s.body) {
        b2BodyDef d;
        d.position = ToBox2D(place.position);
        d.angle = place.angle;
        s.fixed = world.CreateBody(&d);
    }
    for (auto& shape : shapes.made) {
        b2FixtureDef f;
        f.shape = shape.get();
        f.friction = c.material_.friction;
        f.restitution = c.material_.bounciness;
        f.isSensor = c.isTrigger_;
        f.userData.pointer = reinterpret_cast<uintptr_t>(&c);
        s.fixtures.push_back((s.body ? Of(*s.body).body : s.fixed)->CreateFixture(&f));
    }
}

static std::pair<bool, bool> Held(const RigidBody2D& r) {  // along x and y
    auto held = [&](Freeze axis) { return (r.constraints() & axis) != Freeze::None; };
    return {held(Freeze::PositionX), held(Freeze::PositionY)};
}

void PhysicsWorld2D::Assemble(RigidBody2D& r) {
    auto& s = Of(r);
    auto& b = *s.body;
    auto [holdX, holdY] = Held(r);
    bool free = r.type_ == BodyType2D::Dynamic && !(holdX && holdY && r.freezeRotation());
    b.SetType(free ? b2_dynamicBody : r.type_ == BodyType2D::Kinematic ? b2_kinematicBody : b2_staticBody);
    if (b.IsEnabled() != r.simulated_) WakeAround(b);
    b.SetEnabled(r.simulated_);
    b.SetFixedRotation(r.freezeRotation());
    b.SetBullet(r.detection_ != CollisionDetectionMode::Discrete);
    b.SetGravityScale(r.gravityScale_);
    b.SetLinearDamping(std::max(r.drag_, 0.f));
    b.SetAngularDamping(std::max(r.angularDrag_, 0.f));
    b.SetAwake(true);
    Weigh(r);
    for (auto* j : joints)  // their stiffness goes by the masses
        if ((j->object == r.object || j->other_.get() == &r) && dynamic_cast<SpringJoint2D*>(j)) Touch(*j);
    Hold(r);
}

// A body that may only turn sits on a pin, one that may move along one axis slides on a rail.
void PhysicsWorld2D::Hold(RigidBody2D& r) {
    auto& s = Of(r);
    auto& b = *s.body;
    if (s.hold) world.DestroyJoint(std::exchange(s.hold, nullptr));
    auto [holdX, holdY] = Held(r);
    if (b.GetType() != b2_dynamicBody || (!holdX && !holdY)) return;
    b2RevoluteJointDef pin;
    b2WheelJointDef rail;
    pin.Initialize(ground, &b, b.GetWorldCenter());
    rail.Initialize(ground, &b, b.GetWorldCenter(), holdX ? b2Vec2(0, 1) : b2Vec2(1, 0));
    s.hold = holdX && holdY ? world.CreateJoint(&pin) : world.CreateJoint(&rail);
}

// Its mass spreads over its solid colliders by area, or over the triggers when it has no others.
void PhysicsWorld2D::Weigh(RigidBody2D& r) {
    auto& s = Of(r);
    bool solid = std::any_of(s.colliders.begin(), s.colliders.end(), [](auto* c) { return !c->isTrigger(); });
    b2MassData sum{0, {0, 0}, 0};
    for (auto* c : s.colliders) {
        if (c->isTrigger() && solid) continue;
        for (auto* f : Of(*c).fixtures) {
            b2MassData part;
            f->GetShape()->ComputeMass(&part, 1);
            sum = {sum.mass + part.mass, sum.center + part.mass * part.center, sum.I + part.I};
        }
    }
    float mass = std::max(r.mass_, 0.0001f);
    b2MassData all{mass, {0, 0}, mass * 0.1f};
    if (sum.mass > 0) all = {mass, 1 / sum.mass * sum.center, sum.I * mass / sum.mass};
    all.I = std::max(all.I, mass * all.center.LengthSquared() * 1.0001f);  // something small, far from its body's object
    s.body->SetMassData(&all);
}

// ---- a step ------------------------------------------------------------------------------------------------------------------------

static bool Moves(const b2Body& b) {
    if (!b.IsEnabled() || !b.IsAwake()) return false;
    return b.GetType() == b2_dynamicBody || b.GetLinearVelocity() != b2Vec2(0, 0) || b.GetAngularVelocity() != 0;
}

// The solver moves nothing further than b2_maxTranslation at once, which would hold a world measured in pixels back.
int PhysicsWorld2D::PartsOf(float step) {
    constexpr float Most = 20;
    float furthest = 0;
    for (auto* r : bodies)
        if (auto& b = *Of(*r).body; Moves(b))
            furthest = std::max(furthest, (b.GetLinearVelocity() + step * b.GetGravityScale() * world.GetGravity()).Length() * step);
    return int(std::ceil(Clamp(furthest / b2_maxTranslation, 1.f, Most)));
}

void PhysicsWorld2D::Solve(float step) {
    for (auto* r : bodies) Prepare(*r, step);
    begun.clear();
    world.SetGravity(ToBox2D(Physics2D::gravity()));
    world.SetContinuousPhysics(Physics2D::continuous);
    world.SetAutoClearForces(false);
    const int parts = PartsOf(step);
    part = step / float(parts);
    for (int i = 0; i < parts; ++i) world.Step(part, 8, 3);
    world.ClearForces();
    for (auto* r : bodies) Of(*r).moving |= Moves(*Of(*r).body);
}

void PhysicsWorld2D::Prepare(RigidBody2D& r, float step) {
    auto& s = Of(r);
    auto& b = *s.body;
    s.moving = s.moveTo || s.turnTo || Moves(b);
    if (s.moveTo || s.turnTo) {
        Place2D to = s.Wanted();
        s.velocity = r.velocity();
        s.spin = b.GetAngularVelocity();
        if (b.GetType() == b2_kinematicBody && r.simulated_) {  // with the velocity of this way, so that it pushes and carries
            b.SetLinearVelocity(ToBox2D((to.position - s.place.position) / step));
            b.SetAngularVelocity(std::remainder(to.angle - s.place.angle, 2 * Pi) / step);
        } else if (Move(b, to) && s.hold) Hold(r);
    }
    s.before = FromBox2D(b.GetLinearVelocity());
}

Placement PhysicsWorld2D::Arrive(RigidBody2D& r) {
    auto& s = Of(r);
    auto& b = *s.body;
    if ((s.moveTo || s.turnTo) && b.GetType() == b2_kinematicBody) {
        Move(b, s.Wanted());  // the solver may not have come so far
        b.SetLinearVelocity(ToBox2D(s.velocity));
        b.SetAngularVelocity(s.spin);
    }
    s.moveTo.reset();
    s.turnTo.reset();
    s.place.position = FromBox2D(b.GetPosition());
    s.place.angle = b.GetAngle();
    return {{s.place.position, r.transform->position().z}, RotationOf(s.place)};
}

// ---- what has met ----------------------------------------------------------------------------------------------------------------

Contact PhysicsWorld2D::ContactOf(const b2Contact& c) const {
    return {roster, Of(ColliderOf(*c.GetFixtureA())).seat, Of(ColliderOf(*c.GetFixtureB())).seat, &c};
}
PhysicsWorld2D::Touching PhysicsWorld2D::Where(const b2Contact& c) const {
    Touching where{ContactOf(c), {}, c.GetManifold()->pointCount, Of(ColliderOf(*c.GetFixtureA())).seat};
    c.GetWorldManifold(&where.points);
    return where;
}

// What slides over a floor of boxes meets the next one beyond its corner, where there is only the solver's skin. It passes over.
bool PhysicsWorld2D::PassesOver(const b2Contact& c) {
    auto &a = *c.GetFixtureA(), &b = *c.GetFixtureB();
    if (a.GetType() != b2Shape::e_polygon || b.GetType() != b2Shape::e_polygon) return false;
    b2WorldManifold touch;
    c.GetWorldManifold(&touch);
    b2Transform push({0, 0}, b2Rot());  // its x is the normal
    push.q.c = touch.normal.x;
    push.q.s = touch.normal.y;
    b2AABB one, other;
    a.GetShape()->ComputeAABB(&one, b2MulT(push, a.GetBody()->GetTransform()), 0);
    b.GetShape()->ComputeAABB(&other, b2MulT(push, b.GetBody()->GetTransform()), 0);
    float overlap = std::min(one.upperBound.y, other.upperBound.y) - std::max(one.lowerBound.y, other.lowerBound.y);
    return overlap < 2 * b2_polygonRadius + b2_linearSlop;
}

std::vector<Contact> PhysicsWorld2D::Touches() {
    std::stable_sort(begun.begin(), begun.end(), [](auto& a, auto& b) { return a.contact < b.contact; });
    std::vector<Contact> found;
    found.reserve(size_t(world.GetContactCount()));
    for (auto& b : begun) found.push_back(b.contact);
    for (auto* c = world.GetContactList(); c; c = c->GetNext())
        if (c->IsTouching() && c->IsEnabled()) found.push_back(ContactOf(*c));
    return found;
}

void PhysicsWorld2D::Describe(const Contact& contact, Collider2D& me, Collision2D& c) const {
    auto early = std::lower_bound(begun.begin(), begun.end(), contact, [](auto& b, auto& wanted) { return b.contact < wanted; });
    Touching where = early != begun.end() && early->contact == contact ? *early : Where(*static_cast<const b2Contact*>(contact.solver));
    Vector2 normal = FromBox2D(where.points.normal) * (where.first == Of(me).seat ? -1.f : 1.f);
    for (int i = 0; i < where.count; ++i)
        c.contacts.push_back({FromBox2D(where.points.points[i]), normal, where.points.separations[i], Ref(&me), c.collider});
}

// Triggers notice everything that has a body or is moved about, and each other. Things that merely stand notice nothing.
std::vector<Contact> PhysicsWorld2D::Overlaps() {
    std::vector<Contact> found;
    roster.Each([&](Collider2D& c) {
        if (!c.isTrigger_) return;
        auto& s = Of(c);
        for (auto* f : s.fixtures) {
            if (!f->GetBody()->IsEnabled()) return;
            Each(f->GetAABB(0), [&](b2Fixture& g) {
                auto& other = ColliderOf(g);
                auto& o = Of(other);
                if ((other.isTrigger_ && o.seat <= s.seat) || other.object == c.object || !Meet(c, other)) return;
                if (s.body == o.body && (s.body || (!s.wanders && !o.wanders))) return;
                if (Distance(*f->GetShape(), f->GetBody()->GetTransform(), *g.GetShape(), g.GetBody()->GetTransform()) <= 0)
                    found.emplace_back(roster, s.seat, o.seat);
            });
        }
    });
    return found;
}

}
