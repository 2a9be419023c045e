#pragma once
#include "engine/physics/events.h"
#include "engine/physics/joint2d.h"
#include <box2d/b2_distance.h>
#include <box2d/box2d.h>

// What stands behind the 2D components, for the source files of this folder only.
namespace engine {

inline b2Vec2 ToBox2D(Vector2 v) { return {v.x, v.y}; }
inline Vector2 FromBox2D(b2Vec2 v) { return {v.x, v.y}; }

// Where an object stands in the plane, and how it would lie without that turn.
struct Place2D {
    Vector2 position;
    float angle = 0;                                               // radians
    Quaternion upright;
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
    bool Near(const Frame2D& o) const { return (x - o.x).lengthSquared() + (y - o.y).lengthSquared() + (origin - o.origin).lengthSquared() < 1e-9f; }
};

// Takes the pieces of a collider in the object's space.
struct Shapes2D {
    const Frame2D& frame;
    std::vector<std::unique_ptr<b2Shape>> made;
    void Circle(Vector2 centre, float radius);
    void Convex(List<Vector2> points);
    void Outline(const List<Vector2>& points);                     // any that doesn't cross itself
    void Edge(Vector2 a, Vector2 b, float radius);
};

struct Collider2D::Solver {
    std::vector<b2Fixture*> fixtures;
    RigidBody2D* body = nullptr;
    b2Body* fixed = nullptr;                                       // stands still; of a collider without a body
    Frame2D frame;
    int seat = -1;                                                 // in the roster; -1: switched off
    int layer = 0;
    Ears ears;                                                     // of its owner
    bool stale = true;                                             // the shapes are to be made anew
};

struct RigidBody2D::Solver {
    b2Body* body = nullptr;                                        // none while switched off
    b2Joint* hold = nullptr;                                       // where it may not move along an axis
    Place2D place;                                                 // as of the last step
    Vector2 velocity, before;                                      // while switched off; before the step
    float spin = 0;
    std::optional<Vector2> moveTo;
    std::optional<float> turnTo;
    std::vector<Collider2D*> colliders;
    bool stale = true;                                             // its mass or freedom has changed
    bool moving = false;                                           // in this step
};

struct Joint2D::Solver {
    b2Joint* joint = nullptr;
    Vector2 reaction;
    bool on = false, stale = true;
};

struct PhysicsWorld2D {
    b2World world{{0, 0}};
    b2Body* ground;                                                // what joints to the world hold on to

    Roster<Collider2D> roster;
    std::vector<RigidBody2D*> bodies;                              // parents before children
    std::vector<Joint2D*> joints;
    std::vector<Contact> touching, overlapping;                    // as of the last step
    uint32_t steps = 0;
    uint32_t moves = 0;                                            // of transforms, when they were last looked at
    int triggers = 0;
    bool changed = true, regrouped = true;                         // something is stale; colliders have to look for their bodies

    static Partings partings;                                      // outlive the world, as settings do

    PhysicsWorld2D();
    ~PhysicsWorld2D();
    static PhysicsWorld2D& the();                                  // made when first needed, gone with the engine

    void Add(Collider2D& c);
    void Remove(Collider2D& c);
    void Add(RigidBody2D& r);
    void Remove(RigidBody2D& r);
    void Add(Joint2D& j);
    void Remove(Joint2D& j);
    void Detach(Collider2D& c);                                    // out of the solver, until the next look at the scene
    void Detach(Joint2D& j);

    void Sync();                                                   // colliders and bodies stand where their objects do
    void Read(Collider2D& c);
    void Weigh(RigidBody2D& r);
    void Connect(Joint2D& j);
    void Refilter(Collider2D& c) { for (auto* f : Of(c).fixtures) f->Refilter(); }
    void RefilterAll() { for (auto& s : roster.seats) if (s.collider) Refilter(*s.collider); }

    void Step(float step);
    void WriteBack();
    std::vector<Contact> Touches();
    std::vector<Contact> Overlaps();
    Collision2D Describe(const Contact& contact, bool second) const;
    void BreakJoints(float step);

    bool Meet(const Collider2D& a, const Collider2D& b) const;     // as layers and ignored pairs have it
    static Collider2D::Solver& Of(const Collider2D& c) { return *c.solver_; }
    static RigidBody2D::Solver& Of(const RigidBody2D& r) { return *r.solver_; }
    static Joint2D::Solver& Of(const Joint2D& j) { return *j.solver_; }
    static Ref<SceneObject> OwnerOf(const Collider2D& c) { auto* b = Of(c).body; return b ? b->object : c.object; }
    static Collider2D& ColliderOf(const b2Fixture& f) { return *reinterpret_cast<Collider2D*>(const_cast<b2Fixture&>(f).GetUserData().pointer); }

    // Calls f for each piece of a collider whose box meets this one.
    template<class F> void Each(const b2AABB& box, F f) const {
        struct Visit : b2QueryCallback {
            F& f;
            explicit Visit(F& f) : f(f) {}
            bool ReportFixture(b2Fixture* x) override { return f(*x), true; }
        } visit(f);
        world.QueryAABB(&visit, box);
    }
};

// How far two shapes are apart, 0 when they overlap, and the nearest points of both. Exact: the solver's own skins don't count.
float Distance(const b2Shape& a, const b2Transform& atA, const b2Shape& b, const b2Transform& atB, b2Vec2* onA = nullptr, b2Vec2* onB = nullptr);

}
