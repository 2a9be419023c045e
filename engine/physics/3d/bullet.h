#pragma once
#include "engine/physics/joint.h"
#include "engine/physics/world.h"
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

struct Collider::Solver : ColliderEntry<RigidBody> {
    std::unique_ptr<btCollisionShape> shape;  // scaled; its user pointer is the collider
    btTransform pose;                         // of the shape in the world
    btTransform inBody;                       // the same as its body's object sees it
    Vector3 scale;
    std::unique_ptr<btCollisionObject> fixed;  // a solid one without a body
    btDbvtNode* leaf = nullptr;
};

struct RigidBody::Solver : BodyEntry<Collider> {
    btRigidBody body{btRigidBody::btRigidBodyConstructionInfo(1, nullptr, nullptr)};
    std::unique_ptr<btCollisionShape> own;                         // holds the colliders' shapes, unless there is just one
    btTransform frame = btTransform::getIdentity(), back = frame;  // the mass as the object sees it, and the other way round
    btTransform shown = frame;                                     // the object's pose as of the last step
    Vector3 before;                                                // the velocity before the step
    std::optional<Vector3> moveTo;
    std::optional<Quaternion> turnTo;
};

// Limits on the six ways to move, and springs that turn the joint to a target.
struct SixWayJoint final : btGeneric6DofSpring2Constraint {
    std::array<JointDrive, 3> drives;
    btQuaternion target = btQuaternion::getIdentity();

    using btGeneric6DofSpring2Constraint::btGeneric6DofSpring2Constraint;
    bool Driven() const;
    void getInfo1(btConstraintInfo1* info) override;
    void getInfo2(btConstraintInfo2* info) override;

private:
    int limitRows_ = 0;
};

// The library's solver, mended for drives, for frozen axes and for what the scene moves.
struct ContactSolver final : btSequentialImpulseConstraintSolver {
    int step = 0;
    void Shift(btCollisionObject& o) const { o.setUserIndex(step); }  // the scene has moved it since the last step
    bool Shifted(const btCollisionObject& o) const { return o.getUserIndex() == step; }

private:
    btScalar solveGroup(btCollisionObject** bodies, int bodyCount, btPersistentManifold** manifolds, int manifoldCount,
                        btTypedConstraint** joints, int jointCount, const btContactSolverInfo&, btIDebugDraw*, btDispatcher*) override;
    void convertJoints(btTypedConstraint** joints, int count, const btContactSolverInfo&) override;
    void convertContacts(btPersistentManifold** manifolds, int count, const btContactSolverInfo&) override;
    void CountFrozenAxes(btSolverConstraint& row);
};

struct Joint::Solver : JointEntry {
    std::unique_ptr<SixWayJoint> constraint;  // none while one of the bodies is missing
    btJointFeedback feedback;
    btTransform inOwn, inOther;  // the joint as the two objects saw it when it was tied
    Vector3 ownSize, otherSize;  // the scales of the two, then
    bool fresh = true;           // is to be tied as they lie then
};

// ---- shapes: what is near, in the way or overlapping, all in world units ----------------------------------------------------------

// The library takes the origin of a shape for the middle of its mass, so a mesh's hull is built round that.
struct Hull {
    btVector3 middle;  // as the mesh's object sees it, scaled
    std::vector<btVector3> corners;
    float margin;
    explicit Hull(const std::vector<btVector3>& points);
};
struct HullShape final : btConvexHullShape {
    std::shared_ptr<const Hull> hull;
};

struct Nearest {
    btVector3 point;    // of the shape
    btVector3 away;     // unit, from there to the given point
    btScalar distance;  // 0 inside
};
Nearest NearestPoint(const btCollisionShape& shape, const btTransform& at, const btVector3& to);

constexpr btScalar boxSkin = 0.01f;  // a ray looks a little beyond a shape's box
struct Cast {
    btScalar distance;  // in: the farthest, out: the hit's
    btVector3 point, normal;
};
// A sphere on its way, or a ray when the radius is 0. What it touches at the start isn't hit.
bool CastInto(const btCollisionShape& shape, const btTransform& at, const btVector3& from, const btVector3& direction, btScalar radius,
              Cast& c);
// The same for any convex shape that keeps its rotation.
bool SweepInto(const btCollisionShape& mover, btTransform from, const btVector3& direction, const btCollisionShape& shape,
               const btTransform& at, Cast& c);
// Convex or not. The surface counts.
bool Overlap(const btCollisionShape& a, const btTransform& atA, const btCollisionShape& b, const btTransform& atB);

// ---- the world -----------------------------------------------------------------------------------------------------------------------

struct PhysicsWorld : World<PhysicsWorld, Collider, RigidBody, Joint> {
    using Record = Collision;
    static constexpr auto follower = Transform::Physics;
    static constexpr ContactHooks<const Collision&> collisions{
        Hook::OnCollisionEnter, {&Component::OnCollisionEnter, &Component::OnCollisionStay, &Component::OnCollisionExit}};
    static constexpr ContactHooks<Ref<Collider>> triggers{
        Hook::OnTriggerEnter, {&Component::OnTriggerEnter, &Component::OnTriggerStay, &Component::OnTriggerExit}};

    btDefaultCollisionConfiguration configuration;
    btCollisionDispatcher dispatcher{&configuration};
    btDbvtBroadphase broadphase;
    ContactSolver solver;
    btDiscreteDynamicsWorld world{&dispatcher, &broadphase, &solver, &configuration};
    btDbvt tree;  // all colliders, triggers too: for queries and triggers

    PhysicsWorld();
    ~PhysicsWorld() { Clear(); }

    static Collider::Solver& Of(const Collider& c) { return *c.solver_; }
    static RigidBody::Solver& Of(const RigidBody& r) { return *r.solver_; }
    static Joint::Solver& Of(const Joint& j) { return *j.solver_; }
    static bool Free(const RigidBody& r) { return !r.isKinematic_; }
    static bool Detected(const Collider& c) { return !Of(c).body || Of(c).body->detectCollisions_; }
    static bool Meet(const Collider& a, const Collider& b) { return World::Meet(a, b) && Detected(a) && Detected(b); }
    static RaycastHit HitOf(Collider& c, const Cast& cast);

    void Detach(Collider& c);
    void Detach(RigidBody& r);
    void Detach(Joint& j);
    void Place(RigidBody& r);
    void Shift(btCollisionObject& o);  // the scene has put it elsewhere
    void Read(Collider& c);
    void Shape(Collider& c);  // makes it anew if need be, and tells where it is
    void Remesh(Collider& c);
    void Enter(Collider& c);  // where it is now into the tree
    void Assemble(RigidBody& r);
    void Connect(Joint& j, RigidBody& own, RigidBody* partner);
    void Refilter(Collider& c);
    void WakeAround(const Collider& c);

    void Tidy();
    void Solve(float step);
    void Prepare(RigidBody& r, float step);
    void Drive(Joint& j);
    void Rouse(Joint& j);
    void Sweep(RigidBody& r);
    void StopRunaway(RigidBody& r);
    Placement Arrive(RigidBody& r);
    std::vector<Contact> Touches();
    void Describe(const Contact& contact, Collider& me, Collision& c) const;
    std::vector<Contact> Overlaps();
    void BreakJoints(float step);

    // Calls f for each collider whose box meets this one.
    template<class F> void Each(const btVector3& min, const btVector3& max, F f) const {
        Visit<F> visit(f);
        tree.collideTV(tree.m_root, btDbvtVolume::FromMM(min, max), visit);
    }
    // The same for a sphere on its way, or a ray when the radius is 0; `direction` is a unit vector.
    template<class F> void EachInWay(const btVector3& from, const btVector3& direction, float distance, float radius, F f) const {
        const btVector3 room(radius + boxSkin, radius + boxSkin, radius + boxSkin), to = from + direction * distance;
        btVector3 min = from, max = from, inverse;
        min.setMin(to);
        max.setMax(to);
        if (direction.absolute()[direction.absolute().maxAxis()] == 1) return Each(min - room, max + room, f);  // its box is no larger
        unsigned signs[3];
        for (int i = 0; i < 3; ++i) {
            inverse[i] = direction[i] == 0 ? BT_LARGE_FLOAT : 1 / direction[i];
            signs[i] = inverse[i] < 0;
        }
        Visit<F> visit(f);
        btAlignedObjectArray<const btDbvtNode*> stack;
        tree.rayTestInternal(tree.m_root, from, to, inverse, signs, distance, -room, room, stack, visit);
    }
    // The same for all that a shape may meet on its way.
    template<class F> void EachAlong(const btCollisionShape& shape, const btTransform& from, const btVector3& way, F f) const {
        btVector3 min, max;
        shape.getAabb(from, min, max);
        min.setMin(min + way);
        max.setMax(max + way);
        Each(min, max, f);
    }

private:
    template<class F> struct Visit : btDbvt::ICollide {
        F& f;
        explicit Visit(F& f) : f(f) {}
        void Process(const btDbvtNode* n) override { f(*static_cast<Collider*>(n->data)); }
    };
};

}
