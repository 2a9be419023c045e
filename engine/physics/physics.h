#pragma once
#include "engine/core/scene.h"
#include <memory>
#include <optional>

class btCollisionShape;
class btRigidBody;

// Solid bodies in space. Units, seconds and kilograms; angular velocities are radians per second.
// A step moves the bodies first and tells the components afterwards, so that a handler may change, move or destroy anything.
// A number that is not finite is refused with an error in the log.
namespace engine {

class Collider;
class Mesh;
struct RaycastHit;

// How long a push lasts and whether the mass counts.
enum class ForceMode {
    Force,           // until the next step, divided by the mass
    Impulse,         // at once, divided by the mass
    VelocityChange,  // at once, whatever the mass
    Acceleration,    // until the next step, whatever the mass
};
enum class CollisionDetectionMode { Discrete, Continuous, ContinuousDynamic, ContinuousSpeculative };

// What a body may not do, in 2D as in 3D: bits, along or about the axes of the world.
enum class Freeze {
    None = 0,
    PositionX = 2,
    PositionY = 4,
    PositionZ = 8,
    Position = 14,
    RotationX = 16,
    RotationY = 32,
    RotationZ = 64,
    Rotation = 112,
    All = 126,
};
constexpr Freeze operator|(Freeze a, Freeze b) { return Freeze(int(a) | int(b)); }
constexpr Freeze operator&(Freeze a, Freeze b) { return Freeze(int(a) & int(b)); }
constexpr Freeze operator~(Freeze a) { return Freeze(int(Freeze::All) & ~int(a)); }

struct PhysicsMaterial {
    float friction = 0.6f;
    float bounciness = 0;  // 1 gives all the speed back
    bool operator==(const PhysicsMaterial&) const = default;
};

// Moves its object by the laws of motion, together with all colliders on it and below, down to the next body.
// Hiding it stops it.
class RigidBody : public Component {
public:
    RigidBody();
    ~RigidBody() override;

    float mass() const { return mass_; }
    void mass(float v);  // 0 acts as the smallest mass
    float drag() const { return drag_; }
    void drag(float v);
    float angularDrag() const { return angularDrag_; }
    void angularDrag(float v);
    bool useGravity() const { return useGravity_; }
    void useGravity(bool v);
    bool isKinematic() const { return isKinematic_; }  // moved by code only, pushed by nothing
    void isKinematic(bool v);                          // stops the body
    Freeze constraints() const { return constraints_; }
    void constraints(Freeze v);
    CollisionDetectionMode collisionDetectionMode() const { return detection_; }
    void collisionDetectionMode(CollisionDetectionMode v);
    float maxAngularVelocity() const { return maxAngularVelocity_; }
    void maxAngularVelocity(float v) { maxAngularVelocity_ = v; }
    float maxDepenetrationVelocity() const { return maxDepenetrationVelocity_; }
    void maxDepenetrationVelocity(float v) { maxDepenetrationVelocity_ = v; }
    bool detectCollisions() const { return detectCollisions_; }  // false: no contacts and not found by queries
    void detectCollisions(bool v);
    bool interpolation = true;  // late hooks and cameras see it between its last two steps

    Vector3 velocity() const;
    void velocity(Vector3 v);
    Vector3 angularVelocity() const;
    void angularVelocity(Vector3 v);
    Vector3 position() const;
    void position(Vector3 v);
    Quaternion rotation() const;
    void rotation(Quaternion v);
    Vector3 worldCenterOfMass() const;
    Vector3 GetPointVelocity(Vector3 point) const;

    void AddForce(Vector3 force, ForceMode mode = ForceMode::Force);
    void AddRelativeForce(Vector3 force, ForceMode mode = ForceMode::Force);  // along the body's own axes
    void AddTorque(Vector3 torque, ForceMode mode = ForceMode::Force);
    void AddForceAtPosition(Vector3 force, Vector3 point, ForceMode mode = ForceMode::Force);
    // Away from the centre, falling to nothing at the radius; `upwards` lowers the centre for the direction only.
    void AddExplosionForce(float force, Vector3 centre, float radius, float upwards = 0, ForceMode mode = ForceMode::Force);
    // In the next step. A kinematic body pushes what is in its way.
    void MovePosition(Vector3 position);
    void MoveRotation(Quaternion rotation);
    void Sleep();
    void WakeUp();
    bool IsSleeping() const;

    void OnEnable() override;
    void OnDisable() override;
    void CopiedFrom(const Component& other) override;  // also the speed that a template gives it

private:
    friend struct PhysicsWorld;
    void Changed();
    void Stop();
    btRigidBody* Pushable();
    struct Solver;
    std::unique_ptr<Solver> solver_;
    float mass_ = 1, drag_ = 0, angularDrag_ = 0.05f, maxAngularVelocity_ = 7, maxDepenetrationVelocity_ = Infinity;
    Freeze constraints_ = Freeze::None;
    CollisionDetectionMode detection_ = CollisionDetectionMode::Discrete;
    bool useGravity_ = true, isKinematic_ = false, detectCollisions_ = true;
};

// A shape that others touch. Sizes are local and grow with the object's scale; without any it fits the object's mesh.
class Collider : public Component {
public:
    Collider();
    ~Collider() override;

    bool isTrigger() const { return isTrigger_; }  // noticed, but not solid
    void isTrigger(bool v);
    PhysicsMaterial material() const { return material_; }
    void material(PhysicsMaterial v);

    Ref<RigidBody> attachedBody() const;    // the nearest one on the object or above it
    Bounds bounds() const;                  // in the world, as it stands now
    Vector3 ClosestPoint(Vector3 p) const;  // p itself when inside
    Vector3 ClosestPointOnBounds(Vector3 p) const { return bounds().ClosestPoint(p); }
    RaycastHit Raycast(Ray ray, float distance = Infinity) const;  // this collider alone

    void OnEnable() override;
    void OnDisable() override;

protected:
    Bounds MeshBounds() const;  // a cube of size 1 without a mesh
    void Reshape();             // a size has changed
    template<class T> void Reshape(T& size, const auto& v) {
        if (size != v) {
            size = v;
            Reshape();
        }
    }

private:
    friend struct PhysicsWorld;
    friend class RigidBody;
    friend class CharacterController;
    const btCollisionShape* Shape() const;
    virtual Vector3 Middle() const { return {}; }  // of the shape, in the object's space
    virtual bool IsCharacter() const { return false; }
    virtual std::unique_ptr<btCollisionShape> MakeShape(Vector3 scale, bool moving) const = 0;
    struct Solver;
    std::unique_ptr<Solver> solver_;
    PhysicsMaterial material_;
    bool isTrigger_ = false;
};

class BoxCollider : public Collider {
public:
    Vector3 center() const { return center_ ? *center_ : size_ ? Vector3() : MeshBounds().center; }
    void center(Vector3 v) { Reshape(center_, v); }
    Vector3 size() const { return size_ ? *size_ : MeshBounds().size; }
    void size(Vector3 v) { Reshape(size_, v); }
    void CopiedFrom(const Component& c) override;

private:
    Vector3 Middle() const override { return center(); }
    std::unique_ptr<btCollisionShape> MakeShape(Vector3 scale, bool moving) const override;
    std::optional<Vector3> center_, size_;
};

class SphereCollider : public Collider {
public:
    Vector3 center() const { return center_ ? *center_ : radius_ ? Vector3() : MeshBounds().center; }
    void center(Vector3 v) { Reshape(center_, v); }
    float radius() const;
    void radius(float v) { Reshape(radius_, v); }
    void CopiedFrom(const Component& c) override;

private:
    Vector3 Middle() const override { return center(); }
    std::unique_ptr<btCollisionShape> MakeShape(Vector3 scale, bool moving) const override;
    std::optional<Vector3> center_;
    std::optional<float> radius_;
};

class CapsuleCollider : public Collider {
public:
    Vector3 center() const { return center_ ? *center_ : radius_ || height_ ? Vector3() : MeshBounds().center; }
    void center(Vector3 v) { Reshape(center_, v); }
    float radius() const;
    void radius(float v) { Reshape(radius_, v); }
    float height() const;  // with both caps
    void height(float v) { Reshape(height_, v); }
    int direction() const { return direction_; }  // 0, 1, 2: along x, y, z
    void direction(int v) { Reshape(direction_, Clamp(v, 0, 2)); }
    void CopiedFrom(const Component& c) override;

private:
    Vector3 Middle() const override { return center(); }
    std::unique_ptr<btCollisionShape> MakeShape(Vector3 scale, bool moving) const override;
    std::optional<Vector3> center_;
    std::optional<float> radius_, height_;
    int direction_ = 1;
};

class MeshCollider : public Collider {
public:
    Ref<Mesh> sharedMesh() const;
    void sharedMesh(Ref<Mesh> v);            // takes the vertices as they are, also of the same mesh again
    bool convex() const { return convex_; }  // its hull; a body that moves freely always uses that
    void convex(bool v) { Reshape(convex_, v); }
    void CopiedFrom(const Component& c) override;

private:
    std::unique_ptr<btCollisionShape> MakeShape(Vector3 scale, bool moving) const override;
    Ref<Mesh> mesh_;
    bool convex_ = false;
};

struct ContactPoint {
    Vector3 point;
    Vector3 normal;  // from the other side towards the receiver
    float separation = 0;
    Ref<Collider> thisCollider, otherCollider;
};

// What the handler of a collision learns about the other side.
struct Collision {
    Ref<SceneObject> object;  // its body's object, or its collider's without a body
    Ref<Transform> transform;
    Ref<Collider> collider;
    Ref<RigidBody> body;          // may be none
    List<ContactPoint> contacts;  // empty when the contact has ended
    Vector3 relativeVelocity;     // the other side's less the receiver's, before the impact
    Vector3 impulse;
};

// False when nothing was hit; then all members are zero.
struct RaycastHit {
    Vector3 point, normal;
    float distance = 0;
    Ref<Collider> collider;
    Ref<SceneObject> object;  // the body's, or the collider's own without a body
    Ref<Transform> transform;
    Ref<RigidBody> body;
    explicit operator bool() const { return bool(collider); }
    bool operator==(const RaycastHit&) const = default;
};

enum class Triggers { Default, Ignore, Hit };  // Default: as Physics::queriesHitTriggers says

class Physics {
public:
    static constexpr int DefaultMask = ~(1 << 20);  // all layers but "Ignore Raycast"

    static Vector3 gravity();
    static void gravity(Vector3 v);
    static float defaultContactOffset();  // how near two shapes are when their contact begins
    static void defaultContactOffset(float v);
    static int defaultSolverIterations();
    static void defaultSolverIterations(int v);
    static int defaultSolverVelocityIterations();
    static void defaultSolverVelocityIterations(int v);
    static bool autoSimulation, autoSyncTransforms, reuseCollisionCallbacks, queriesHitTriggers;

    // Pairs that pass through each other, triggers too. Queries don't care.
    static void IgnoreLayerCollision(int a, int b, bool ignore = true);
    static bool GetIgnoreLayerCollision(int a, int b);
    static void IgnoreCollision(Ref<Collider> a, Ref<Collider> b, bool ignore = true);

    // All queries see the scene as it is now. What holds the start of a ray is not hit by it.
    static RaycastHit Raycast(Vector3 origin, Vector3 direction, float distance = Infinity, int mask = DefaultMask,
                              Triggers = Triggers::Default);
    static RaycastHit Raycast(Ray ray, float distance = Infinity, int mask = DefaultMask, Triggers triggers = Triggers::Default) {
        return Raycast(ray.origin, ray.direction, distance, mask, triggers);
    }
    static RaycastHit Linecast(Vector3 from, Vector3 to, int mask = DefaultMask, Triggers = Triggers::Default);
    static RaycastHit SphereCast(Vector3 origin, float radius, Vector3 direction, float distance = Infinity, int mask = DefaultMask,
                                 Triggers = Triggers::Default);
    static List<RaycastHit> RaycastAll(Vector3 origin, Vector3 direction, float distance = Infinity, int mask = DefaultMask,
                                       Triggers = Triggers::Default);  // one a collider, nearest first
    // The nearest hit of each ray, found on all cores in jobs of so many. The caller helps and waits: the world must stand still.
    static List<RaycastHit> RaycastBatch(const List<Ray>& rays, float distance, int mask, int raysPerJob = 16);
    // Overlapping colliders in the order of their creation.
    static List<Ref<Collider>> OverlapSphere(Vector3 centre, float radius, int mask = DefaultMask, Triggers = Triggers::Default);
    static List<Ref<Collider>> OverlapBox(Vector3 centre, Vector3 halfExtents, Quaternion rotation = Quaternion::identity,
                                          int mask = DefaultMask, Triggers = Triggers::Default);
    static List<Ref<Collider>> OverlapCapsule(Vector3 a, Vector3 b, float radius, int mask = DefaultMask, Triggers = Triggers::Default);
    static bool CheckSphere(Vector3 centre, float radius, int mask = DefaultMask, Triggers = Triggers::Default);
    // Into a list that the caller sized; as many as fit, and how many those are.
    static int RaycastNonAlloc(Vector3 origin, Vector3 direction, List<RaycastHit>& hits, float distance = Infinity, int mask = DefaultMask,
                               Triggers = Triggers::Default);
    static int OverlapSphereNonAlloc(Vector3 centre, float radius, List<Ref<Collider>>& colliders, int mask = DefaultMask,
                                     Triggers = Triggers::Default);

    static void Simulate(float step);  // one step with its events, without the fixed-step hooks
    static void SyncTransforms();
};

}
