#pragma once
#include "engine/physics/joint2d.h"
#include "engine/physics/world.h"
#include <box2d/b2_distance.h>
#include <box2d/box2d.h>

// What stands behind the 2D components, for the source files of this folder only.
namespace engine {

inline b2Vec2 ToBox2D(Vector2 v) { return {v.x, v.y}; }
inline Vector2 FromBox2D(b2Vec2 v) { return {v.x, v.y}; }

// Where an object stands in the plane, and how it would lie without that turn.
struct Place2D {
    Vector2 position;
    float angle = 0;  // radians
    Quaternion upright;
    bool turnedAway = false;  // shows its back, as a figure does that has turned round
    explicit Place2D(const Transform& t);
    Place2D() = default;
};

// From an object's own space into that of the body that carries it: scale, mirroring and lower objects included.
struct Frame2D {
    Vector2 x{1, 0}, y{0, 1}, origin;
    Frame2D() = default;
    Frame2D(const Transform& t, const Place2D& body);
    Vector2 operator()(Vector2 p) const { return x * p.x + y * p.y + origin; }
    float scale() const { return std::max(x.length(), y.length()); }
    // Equal but for rounding, which grows with the distance from the middle of the world.
    bool Near(const Frame2D& o, float distance) const {
        return (x - o.x).length() + (y - o.y).length() <= 1e-5f * scale() && (origin - o.origin).length() < 1e-4f + 1e-6f * distance;
    }
};

// Takes the pieces of a collider in the object's space.
struct Shapes2D {
    const Frame2D& frame;
    std::vector<std::unique_ptr<b2Shape>> made;
    void Circle(Vector2 centre, float radius);
    void Convex(List<Vector2> points);
    void Outlines(List<List<Vector2>> paths);  // any that don't cross themselves
    void Edge(Vector2 a, Vector2 b, float radius);
};

struct Collider2D::Solver : ColliderEntry<RigidBody2D> {
    std::vector<b2Fixture*> fixtures;
    b2Body* fixed = nullptr;  // stands still; of a collider without a body
    Frame2D frame;
    bool wanders = false;  // has no body, but its object has been moved
};

struct RigidBody2D::Solver : BodyEntry<Collider2D> {
    b2Body* body = nullptr;   // none until the first look at the scene, and while switched off
    b2Joint* hold = nullptr;  // where it may not move along an axis
    Place2D place;            // as of the last step
    Vector3 size;             // of its object, when its joints were tied
    Vector2 velocity;         // while it has no body, or is moved to a given place
    float spin = 0;
    Vector2 before;  // the velocity before the step
    std::optional<Vector2> moveTo;
    std::optional<float> turnTo;
    Place2D Wanted() const {
        Place2D to = place;
        if (moveTo) to.position = *moveTo;
        if (turnTo) to.angle = *turnTo * DegToRad;
        return to;
    }
};

struct Joint2D::Solver : JointEntry {
    b2Joint* joint = nullptr;
    Vector2 reaction;
    std::optional<Vector2> far;  // the anchor in its partner: one that is found anew in each frame of a pop would wander
    std::optional<float> start;  // how the two bodies lay at first: a hinge's angle in radians, a rod's length
    float size = 1;              // of its object then
    bool mirrored = false;       // as it was then
};

struct PhysicsWorld2D : World<PhysicsWorld2D, Collider2D, RigidBody2D, Joint2D>, private b2ContactFilter, private b2ContactListener {
    using Record = Collision2D;
    static constexpr auto follower = Transform::Physics2D;
    static constexpr ContactHooks<const Collision2D&> collisions{
        Hook::OnCollisionEnter2D, {&Component::OnCollisionEnter2D, &Component::OnCollisionStay2D, &Component::OnCollisionExit2D}};
    static constexpr ContactHooks<Ref<Collider2D>> triggers{
        Hook::OnTriggerEnter2D, {&Component::OnTriggerEnter2D, &Component::OnTriggerStay2D, &Component::OnTriggerExit2D}};

    // Where two colliders touch.
    struct Touching {
        Contact contact;
        b2WorldManifold points;
        int count;
        int first;  // the seat of the one that the normal points away from
    };

    b2World world{{0, 0}};
    float part = 0;               // the seconds that the solver takes at once
    b2Body* ground;               // what joints to the world hold on to
    std::vector<Touching> begun;  // in this step, at whose end a fast body may be far away again

    PhysicsWorld2D();
    ~PhysicsWorld2D() override { Clear(); }

    static Collider2D::Solver& Of(const Collider2D& c) { return *c.solver_; }
    static RigidBody2D::Solver& Of(const RigidBody2D& r) { return *r.solver_; }
    static Joint2D::Solver& Of(const Joint2D& j) { return *j.solver_; }
    static bool Free(const RigidBody2D& r) { return r.simulated_ && Of(r).body->GetType() == b2_dynamicBody; }
    static Collider2D& ColliderOf(const b2Fixture& f) {
        return *reinterpret_cast<Collider2D*>(const_cast<b2Fixture&>(f).GetUserData().pointer);
    }

    void Detach(Collider2D& c);
    void Detach(RigidBody2D& r);
    void Detach(Joint2D& j);
    void Place(RigidBody2D& r);
    void Read(Collider2D& c);
    void Assemble(RigidBody2D& r);
    void Hold(RigidBody2D& r);
    void Weigh(RigidBody2D& r);
    void Connect(Joint2D& j, RigidBody2D& own, RigidBody2D* partner);
    static void Tune(HingeJoint2D& hinge);  // its motor and limits, without tying it anew
    void Refilter(Collider2D& c) {
        for (auto* f : Of(c).fixtures) f->Refilter();
    }

    int PartsOf(float step);
    void Solve(float step);
    void Prepare(RigidBody2D& r, float step);
    Placement Arrive(RigidBody2D& r);
    bool ShouldCollide(b2Fixture* a, b2Fixture* b) override;
    static bool PassesOver(const b2Contact& c);
    void BeginContact(b2Contact* c) override {
        if (!PassesOver(*c)) begun.push_back(Where(*c));
    }
    void PreSolve(b2Contact* c, const b2Manifold*) override { c->SetEnabled(!PassesOver(*c)); }
    Contact ContactOf(const b2Contact& c) const;
    Touching Where(const b2Contact& c) const;
    std::vector<Contact> Touches();
    void Describe(const Contact& contact, Collider2D& me, Collision2D& c) const;
    std::vector<Contact> Overlaps();
    void BreakJoints(float step);

    // Calls f for each piece of a collider whose box meets this one.
    template<class F> void Each(const b2AABB& box, F f) const {
        struct Visit : b2QueryCallback {
            F& f;
            explicit Visit(F& f) : f(f) {}
            bool ReportFixture(b2Fixture* x) override {
                f(*x);
                return true;
            }
        } visit(f);
        world.QueryAABB(&visit, box);
    }
};

// How far two shapes are apart, 0 when they overlap, and the nearest points of both. Exact: the solver's own skins don't count.
float Distance(const b2Shape& a, const b2Transform& atA, const b2Shape& b, const b2Transform& atB, b2Vec2* onA = nullptr,
               b2Vec2* onB = nullptr);

}
