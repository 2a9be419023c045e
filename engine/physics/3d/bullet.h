#pragma once
#include "engine/physics/events.h"
#include "engine/physics/joint.h"
#include <btBulletDynamicsCommon.h>
#include <BulletCollision/BroadphaseCollision/btDbvt.h>

// What stands behind the 3D components, for the source files of this folder only.
namespace engine {

inline btVector3 ToBullet(Vector3 v) { return {v.x, v.y, v.z}; }
inline btQuaternion ToBullet(Quaternion q) { return {q.x, q.y, q.z, q.w}; }
inline Vector3 FromBullet(const btVector3& v) { return {v.x(), v.y(), v.z()}; }
inline Quaternion FromBullet(const btQuaternion& q) { return {q.x(), q.y(), q.z(), q.w()}; }
inline btTransform Pose(Vector3 position, Quaternion rotation) { return btTransform(ToBullet(rotation), ToBullet(position)); }
inline btTransform PoseOf(const Transform& t) { return Pose(t.position(), t.rotation()); }

struct Collider::Solver {
    std::unique_ptr<btCollisionShape> shape;                       // scaled; its user pointer is the collider
    btTransform pose;                                              // of the shape in the world
    btTransform inBody;                                            // the same as its body's object sees it
    Vector3 scale;
    std::unique_ptr<btCollisionObject> fixed;                      // a solid one without a body
    RigidBody* body = nullptr;
    btDbvtNode* leaf = nullptr;
    int seat = -1;                                                 // in the roster; -1: switched off
    int layer = 0;
    Ears ears;                                                     // of its owner
    bool stale = true;                                             // the shape is to be made anew
};

struct RigidBody::Solver {
    btRigidBody body{btRigidBody::btRigidBodyConstructionInfo(1, nullptr, nullptr)};
    std::unique_ptr<btCollisionShape> own;                         // holds the colliders' shapes, unless there is just one
    std::vector<Collider*> colliders;                              // the solid ones, in the order of their creation
    btTransform frame = btTransform::getIdentity(), back = frame;  // the mass as the object sees it, and the other way round
    btTransform shown;                                             // the object's pose as of the last step
    btVector3 before{0, 0, 0};                                     // the velocity before the step
    std::optional<Vector3> moveTo;
    std::optional<Quaternion> turnTo;
    int depth = 0;                                                 // in the tree of objects
    bool on = false;
    bool moving = false;                                           // in this step
    bool stale = true;                                             // its colliders or its mass have changed
    bool ahead = false;                                            // the colliders have not followed it yet
};

struct Joint::Solver {
    std::unique_ptr<btTypedConstraint> constraint;                 // none while one of the bodies is missing
    btJointFeedback feedback;
    RigidBody* body = nullptr;                                     // its own one
    btTransform inOwn, inOther;                                    // the joint as the two objects saw it when it was tied
    bool on = false, stale = true, fresh = true;
};

// ---- shapes: what is near, in the way or overlapping, all in world units ----------------------------------------------------------

struct Nearest {
    btVector3 point;                                               // of the shape
    btVector3 away;                                                // unit, from there to the given point
    btScalar distance;                                             // 0 inside
};
Nearest NearestPoint(const btCollisionShape& shape, const btTransform& at, const btVector3& to);

struct Cast {
    btScalar distance;                                             // in: the farthest, out: the hit's
    btVector3 point, normal;
};
// A sphere on its way, or a ray when the radius is 0. What it touches at the start isn't hit.
bool CastInto(const btCollisionShape& shape, const btTransform& at, const btVector3& from, const btVector3& direction, btScalar radius, Cast& c);
// The same for any convex shape that keeps its rotation.
bool SweepInto(const btCollisionShape& mover, btTransform from, const btVector3& direction, const btCollisionShape& shape, const btTransform& at, Cast& c);
// Convex or not. The surface counts.
bool Overlap(const btCollisionShape& a, const btTransform& atA, const btCollisionShape& b, const btTransform& atB);

// ---- the world -----------------------------------------------------------------------------------------------------------------------

struct PhysicsWorld {
    btDefaultCollisionConfiguration configuration;
    btCollisionDispatcher dispatcher{&configuration};
    btDbvtBroadphase broadphase;
    btSequentialImpulseConstraintSolver solver;
    btDiscreteDynamicsWorld world{&dispatcher, &broadphase, &solver, &configuration};
    btDbvt tree;                                                   // all colliders, triggers too: for queries and triggers

    Roster<Collider> roster;
    std::vector<RigidBody*> bodies;                                // parents before children
    std::vector<Joint*> joints;
    std::vector<Contact> touching, overlapping;                    // as of the last step
    uint32_t steps = 0;
    uint32_t moves = 0;                                            // of transforms, when they were last looked at
    int triggers = 0;
    bool changed = true;                                           // something is stale
    bool regrouped = true;                                         // colliders have to look for their bodies

    static Partings partings;                                      // outlive the world, as settings do

    PhysicsWorld();
    ~PhysicsWorld();
    static PhysicsWorld& the();                                    // made when first needed, gone with the engine

    void Add(Collider& c);
    void Remove(Collider& c);
    void Add(RigidBody& r);
    void Remove(RigidBody& r);
    void Add(Joint& j);
    void Remove(Joint& j);
    void Detach(Collider& c);                                      // out of the solver, until the next look at the scene
    void Detach(RigidBody& r);
    void Detach(Joint& j);

    void Sync();                                                   // colliders and bodies stand where their objects do
    void Read(Collider& c);
    void Enter(Collider& c);                                       // where it is now into the tree
    void Shape(Collider& c);                                       // makes it anew if need be, and tells where it is
    void Place(RigidBody& r);
    void Assemble(RigidBody& r);
    void Connect(Joint& j);
    void Refilter(Collider& c);                                    // its layer or partners have changed
    void RefilterAll();
    void WakeAround(const btTransform& pose, const btCollisionShape& shape);

    void Step(float step);
    void Prepare(float step);
    void Drive(Joint& j, float step);
    void WriteBack();
    std::vector<Contact> Touches() const;
    std::vector<Contact> Overlaps();
    Collision Describe(const Contact& contact, bool second) const;
    void BreakJoints();

    bool Meet(const Collider& a, const Collider& b) const;         // as layers and ignored pairs have it
    static Collider::Solver& Of(const Collider& c) { return *c.solver_; }
    static RigidBody::Solver& Of(const RigidBody& r) { return *r.solver_; }
    static Joint::Solver& Of(const Joint& j) { return *j.solver_; }
    static Ref<SceneObject> OwnerOf(const Collider& c) { auto* b = Of(c).body; return b ? b->object : c.object; }

    static RaycastHit HitOf(Collider& c, const Cast& cast);

    // Calls f for each collider whose box meets this one.
    template<class F> void Each(const btVector3& min, const btVector3& max, F f) const {
        struct Visit : btDbvt::ICollide {
            F& f;
            explicit Visit(F& f) : f(f) {}
            void Process(const btDbvtNode* n) override { f(*static_cast<Collider*>(n->data)); }
        } visit(f);
        tree.collideTV(tree.m_root, btDbvtVolume::FromMM(min, max), visit);
    }
};

}
