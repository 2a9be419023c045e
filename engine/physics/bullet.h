#pragma once
#include "engine/physics/joint.h"
#include <btBulletDynamicsCommon.h>
#include <BulletCollision/BroadphaseCollision/btDbvt.h>
#include <set>

// What stands behind the 3D components, for the source files of this folder only.
namespace engine {

inline btVector3 ToBullet(Vector3 v) { return {v.x, v.y, v.z}; }
inline btQuaternion ToBullet(Quaternion q) { return {q.x, q.y, q.z, q.w}; }
inline Vector3 FromBullet(const btVector3& v) { return {v.x(), v.y(), v.z()}; }
inline Quaternion FromBullet(const btQuaternion& q) { return {q.x(), q.y(), q.z(), q.w()}; }

struct Collider::Solver {
    std::unique_ptr<btCollisionShape> shape;                       // scaled
    btTransform pose;                                              // of the shape in the world
    Vector3 scale;
    std::unique_ptr<btCollisionObject> fixed;                      // of a solid one without a body
    RigidBody* body = nullptr;
    btDbvtNode* leaf = nullptr;
    int slot = -1;                                                 // in the world's list; -1: switched off
    int layer = 0;
    uint32_t since = 0;                                            // when it was last switched on or changed its kind
    bool stale = true;                                             // the shape is to be made anew
    bool moved = true;                                             // the pose has to be read again
};

struct RigidBody::Solver {
    btRigidBody body{btRigidBody::btRigidBodyConstructionInfo(1, nullptr, nullptr)};
    std::unique_ptr<btCompoundShape> compound;
    std::vector<Collider*> colliders;                              // solid ones, in the order of their creation
    btVector3 centre{0, 0, 0};                                     // of mass, from the object's place, turned with it
    btVector3 before{0, 0, 0};                                     // the velocity before the step
    std::optional<Vector3> moveTo;
    std::optional<Quaternion> turnTo;
    int depth = 0;                                                 // in the tree of objects
    bool on = false, inWorld = false;
    bool stale = true;                                             // its colliders or its mass have changed
};

struct Joint::Solver {
    std::unique_ptr<btTypedConstraint> constraint;
    btJointFeedback feedback;
    btQuaternion start;                                            // the own body as the other one saw it
    bool on = false, stale = true;
};

// Two colliders that touch or overlap. Creation numbers first: events come in their order.
struct Contact {
    int a, b;
    uint32_t since;                                                // a contact starts afresh when either side did
    int slotA, slotB;
    const btPersistentManifold* manifold;
    bool operator<(const Contact& o) const { return a != o.a ? a < o.a : b < o.b; }
    bool Same(const Contact& o) const { return a == o.a && b == o.b && since == o.since; }
};

struct PhysicsWorld {
    btDefaultCollisionConfiguration configuration;
    btCollisionDispatcher dispatcher{&configuration};
    btDbvtBroadphase broadphase;
    btSequentialImpulseConstraintSolver solver;
    btDiscreteDynamicsWorld world{&dispatcher, &broadphase, &solver, &configuration};
    btDbvt tree;                                                   // every collider, triggers too: for queries and triggers

    std::vector<Collider*> colliders;                              // by slot; none where one has left
    std::vector<int> freeSlots;
    std::vector<RigidBody*> bodies;                                // parents before children
    std::vector<Joint*> joints;
    std::vector<Contact> touching, overlapping;                    // as of the last step
    std::set<std::pair<int, int>> ignored;                         // creation numbers, the lower one first
    uint32_t now = 0;
    int triggers = 0;
    bool unsorted = false;

    PhysicsWorld();
    ~PhysicsWorld();
    static PhysicsWorld& the();

    void Add(Collider& c);
    void Remove(Collider& c);
    void Unhinge(Collider& c);                                     // out of the solver; comes back with the next step
    void Add(RigidBody& r);
    void Remove(RigidBody& r);
    void Add(Joint& j);
    void Remove(Joint& j);

    void Sync();                                                   // the colliders stand where their objects do
    void Read(Collider& c);
    void Place(RigidBody& r);
    void Assemble(RigidBody& r);
    void Fix(Collider& c);
    void Connect(Joint& j);
    void Drive(Joint& j, float step);
    void Refilter();
    void WakeAround(const btVector3& min, const btVector3& max);

    void Step(float step);
    void Prepare(float step);
    void WriteBack();
    void FindContacts(std::vector<Contact>& found);
    void FindOverlaps(std::vector<Contact>& found);
    void BreakJoints(float step);

    bool Meet(const Collider& a, const Collider& b) const;         // layers and ignored pairs
    static bool Ignored(const btCollisionShape* a, const btCollisionShape* b);
    static Collider::Solver& Of(const Collider& c) { return *c.solver_; }
    static RigidBody::Solver& Of(const RigidBody& r) { return *r.solver_; }
    static Joint::Solver& Of(const Joint& j) { return *j.solver_; }
    static Ref<RigidBody> BodyOf(const Collider& c);

    // Calls f for each collider whose box meets this one.
    template<class F> void Each(const btVector3& min, const btVector3& max, F f) {
        struct Visit : btDbvt::ICollide {
            F& f;
            explicit Visit(F& f) : f(f) {}
            void Process(const btDbvtNode* n) override { f(*static_cast<Collider*>(n->data)); }
        } visit(f);
        tree.collideTV(tree.m_root, btDbvtVolume::FromMM(min, max), visit);
    }
};

bool Overlap(const btCollisionShape& a, const btTransform& atA, const btCollisionShape& b, const btTransform& atB);

}
