#pragma once
#include "engine/physics/physics.h"

class b2Body;

// The flat world beside the one in space; the two never touch. It reads and writes x, y and the turn about z only.
namespace engine {

class Collider2D;

enum class BodyType2D { Dynamic, Kinematic, Static };

class RigidBody2D : public Component {
public:
    RigidBody2D();
    ~RigidBody2D() override;

    BodyType2D bodyType() const { return type_; }
    void bodyType(BodyType2D v);  // only dynamic ones feel forces; joints stay on
    bool isKinematic() const { return type_ == BodyType2D::Kinematic; }
    void isKinematic(bool v) { bodyType(v ? BodyType2D::Kinematic : BodyType2D::Dynamic); }
    float mass() const { return mass_; }
    void mass(float v);
    float gravityScale() const { return gravityScale_; }
    void gravityScale(float v);
    float drag() const { return drag_; }
    void drag(float v);
    float angularDrag() const { return angularDrag_; }
    void angularDrag(float v);
    bool simulated() const { return simulated_; }  // false: no movement, no contacts, not found by queries
    void simulated(bool v);
    Freeze constraints() const { return constraints_; }
    void constraints(Freeze v);
    bool freezeRotation() const { return (constraints_ & Freeze::RotationZ) != Freeze::None; }
    void freezeRotation(bool v);
    CollisionDetectionMode collisionDetectionMode() const { return detection_; }
    void collisionDetectionMode(CollisionDetectionMode v);
    bool interpolation = true;

    Vector2 velocity() const;
    void velocity(Vector2 v);
    float angularVelocity() const;  // degrees per second, counter-clockwise
    void angularVelocity(float v);
    Vector2 position() const;
    void position(Vector2 v);
    float rotation() const;  // degrees
    void rotation(float v);
    Vector2 worldCenterOfMass() const;
    Vector2 GetPointVelocity(Vector2 point) const;

    void AddForce(Vector2 force, ForceMode mode = ForceMode::Force);
    void AddRelativeForce(Vector2 force, ForceMode mode = ForceMode::Force);
    void AddTorque(float torque, ForceMode mode = ForceMode::Force);
    void AddForceAtPosition(Vector2 force, Vector2 point, ForceMode mode = ForceMode::Force);
    void MovePosition(Vector2 position);  // in the next step; a kinematic body carries what stands on it
    void MoveRotation(float degrees);
    void Sleep();
    void WakeUp();
    bool IsSleeping() const;
    int GetContacts(List<Ref<Collider2D>>& colliders) const;  // everything solid that it touches now

    void OnEnable() override;
    void OnDisable() override;
    void CopiedFrom(const Component& other) override;  // also the speed that a template gives it

private:
    friend struct PhysicsWorld2D;
    friend class Collider2D;
    void Changed();
    b2Body* Pushable() const;
    struct Solver;
    std::unique_ptr<Solver> solver_;
    BodyType2D type_ = BodyType2D::Dynamic;
    float mass_ = 1, gravityScale_ = 1, drag_ = 0, angularDrag_ = 0.05f;
    Freeze constraints_ = Freeze::None;
    CollisionDetectionMode detection_ = CollisionDetectionMode::Discrete;
    bool simulated_ = true;
};

struct Shapes2D;

// Sizes are local and grow with the object's scale; without any it fits the object's sprite.
class Collider2D : public Component {
public:
    Collider2D();
    ~Collider2D() override;

    bool isTrigger() const { return isTrigger_; }
    void isTrigger(bool v);
    PhysicsMaterial material() const { return material_; }
    void material(PhysicsMaterial v);
    Vector2 offset() const { return offset_ ? *offset_ : sized() ? Vector2() : Vector2(SpriteBounds().center); }
    void offset(Vector2 v) { Reshape(offset_, v); }

    Ref<RigidBody2D> attachedBody() const;  // the nearest one on the object or above it
    Bounds bounds() const;                  // in the world, as it stands now
    Vector2 ClosestPoint(Vector2 p) const;  // p itself when inside
    bool OverlapPoint(Vector2 p) const;

    void OnEnable() override;
    void OnDisable() override;

protected:
    Bounds SpriteBounds() const;  // a square of size 1 without a sprite
    void Reshape();               // a size has changed
    template<class T> void Reshape(T& size, const auto& v) {
        if (size != v) {
            size = v;
            Reshape();
        }
    }
    void CopiedFrom(const Component& c) override { offset_ = static_cast<const Collider2D&>(c).offset_; }

private:
    friend struct PhysicsWorld2D;
    virtual bool sized() const { return true; }  // its size was written
    virtual void MakeShapes(Shapes2D& shapes) const = 0;
    struct Solver;
    std::unique_ptr<Solver> solver_;
    PhysicsMaterial material_{0.4f, 0};
    std::optional<Vector2> offset_;
    bool isTrigger_ = false;
};

class CircleCollider2D : public Collider2D {
public:
    float radius() const { return radius_ ? *radius_ : std::max(SpriteBounds().size.x, SpriteBounds().size.y) / 2; }
    void radius(float v) { Reshape(radius_, v); }

private:
    bool sized() const override { return radius_.has_value(); }
    void MakeShapes(Shapes2D& shapes) const override;
    void CopiedFrom(const Component& c) override {
        Collider2D::CopiedFrom(c);
        radius_ = static_cast<const CircleCollider2D&>(c).radius_;
    }
    std::optional<float> radius_;
};

class BoxCollider2D : public Collider2D {
public:
    Vector2 size() const { return size_ ? *size_ : Vector2(SpriteBounds().size); }
    void size(Vector2 v) { Reshape(size_, v); }

private:
    bool sized() const override { return size_.has_value(); }
    void MakeShapes(Shapes2D& shapes) const override;
    void CopiedFrom(const Component& c) override {
        Collider2D::CopiedFrom(c);
        size_ = static_cast<const BoxCollider2D&>(c).size_;
    }
    std::optional<Vector2> size_;
};

class CapsuleCollider2D : public Collider2D {
public:
    Vector2 size() const { return size_ ? *size_ : Vector2(SpriteBounds().size); }  // with both caps
    void size(Vector2 v) { Reshape(size_, v); }
    bool horizontal() const { return horizontal_; }  // the caps are left and right
    void horizontal(bool v) { Reshape(horizontal_, v); }

private:
    bool sized() const override { return size_.has_value(); }
    void MakeShapes(Shapes2D& shapes) const override;
    void CopiedFrom(const Component& c) override {
        Collider2D::CopiedFrom(c);
        size_ = static_cast<const CapsuleCollider2D&>(c).size_;
    }
    std::optional<Vector2> size_;
    bool horizontal_ = false;
};

// Closed outlines, concave ones too; one that lies inside another is a hole in it. They are kept and handed out as given.
// Without any it is the rectangle of the object's sprite.
class PolygonCollider2D : public Collider2D {
public:
    const List<Vector2>& points() const { return GetPath(0); }
    void points(List<Vector2> v) { SetPath(0, std::move(v)); }
    int pathCount() const { return int(paths_.size()); }
    void pathCount(int v);
    const List<Vector2>& GetPath(int i) const { return paths_[size_t(i)]; }
    void SetPath(int i, List<Vector2> points);  // i may be the count: one more
    const List<List<Vector2>>& paths() const { return paths_; }
    void paths(List<List<Vector2>> v) {
        paths_ = std::move(v);
        Reshape();
    }

private:
    void MakeShapes(Shapes2D& shapes) const override;
    List<List<Vector2>> paths_{1};
};

// An open chain of lines.
class EdgeCollider2D : public Collider2D {
public:
    const List<Vector2>& points() const { return points_; }
    void points(List<Vector2> v) {
        points_ = std::move(v);
        Reshape();
    }
    float edgeRadius() const { return edgeRadius_; }
    void edgeRadius(float v) { Reshape(edgeRadius_, v); }

private:
    void MakeShapes(Shapes2D& shapes) const override;
    List<Vector2> points_;
    float edgeRadius_ = 0;
};

struct ContactPoint2D {
    Vector2 point;
    Vector2 normal;  // from the other side towards the receiver
    float separation = 0;
    Ref<Collider2D> thisCollider, otherCollider;
};

// What the handler of a 2D collision learns about the other side.
struct Collision2D {
    Ref<SceneObject> object;  // its body's object, or its collider's without a body
    Ref<Transform> transform;
    Ref<Collider2D> collider;
    Ref<RigidBody2D> body;          // may be none
    List<ContactPoint2D> contacts;  // empty when the contact has ended
    Vector2 relativeVelocity;       // the other side's less the receiver's, before the impact
};

struct RaycastHit2D {
    Vector2 point, normal;
    float distance = 0;
    Ref<Collider2D> collider;
    Ref<SceneObject> object;  // the collider's own
    Ref<Transform> transform;
    Ref<RigidBody2D> body;
    explicit operator bool() const { return bool(collider); }
    bool operator==(const RaycastHit2D&) const = default;
};

class Physics2D {
public:
    enum class Simulation { FixedUpdate, Update, Script };  // Script: it stands still unless Simulate is called

    static Vector2 gravity();
    static void gravity(Vector2 v);
    static Simulation simulationMode;
    static bool reuseCollisionCallbacks;
    static bool continuous;  // what is fast passes through nothing thin; dear where things are stuck in each other

    static void IgnoreLayerCollision(int a, int b, bool ignore = true);
    static bool GetIgnoreLayerCollision(int a, int b);
    static int GetLayerCollisionMask(int layer);
    static void SetLayerCollisionMask(int layer, int mask);
    static void IgnoreCollision(Ref<Collider2D> a, Ref<Collider2D> b, bool ignore = true);

    // All queries see the scene as it is now and find triggers too. A ray without a direction, or that starts inside a
    // collider, hits that one at distance 0; one of negative length hits nothing.
    static RaycastHit2D Raycast(Vector2 origin, Vector2 direction, float distance = Infinity, int mask = -1);
    static List<RaycastHit2D> RaycastAll(Vector2 origin, Vector2 direction, float distance = Infinity, int mask = -1);  // nearest first
    static RaycastHit2D Linecast(Vector2 from, Vector2 to, int mask = -1);
    static List<RaycastHit2D> LinecastAll(Vector2 from, Vector2 to, int mask = -1);
    static List<RaycastHit2D> CircleCastAll(Vector2 origin, float radius, Vector2 direction, float distance = Infinity, int mask = -1);
    static RaycastHit2D BoxCast(Vector2 origin, Vector2 size, float angle, Vector2 direction, float distance = Infinity, int mask = -1);
    static List<RaycastHit2D> BoxCastAll(Vector2 origin, Vector2 size, float angle, Vector2 direction, float distance = Infinity,
                                         int mask = -1);
    // The first one, or all, in the order of their creation.
    static Ref<Collider2D> OverlapPoint(Vector2 point, int mask = -1);
    static List<Ref<Collider2D>> OverlapPointAll(Vector2 point, int mask = -1);
    static Ref<Collider2D> OverlapCircle(Vector2 centre, float radius, int mask = -1);
    static List<Ref<Collider2D>> OverlapCircleAll(Vector2 centre, float radius, int mask = -1);
    static Ref<Collider2D> OverlapBox(Vector2 centre, Vector2 size, float angle, int mask = -1);
    static List<Ref<Collider2D>> OverlapBoxAll(Vector2 centre, Vector2 size, float angle, int mask = -1);

    static void Simulate(float step);
    static void SyncTransforms();
};

}
