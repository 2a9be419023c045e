#pragma once
#include "engine/core/asset.h"
#include "engine/physics/physics2d.h"

// Ropes of particles, beside both worlds of bodies. A rope is simulated by the solver on its object or above it, just before
// each physics step. It meets only what has a RopeCollider, and neither itself nor other ropes.
namespace engine {

class Mesh;
class Rope;

// The shape and make of a rope, in the space of the rope's object.
class RopeBlueprint : public Asset {
public:
    List<Vector3> points;     // control points, joined by straight lines
    float thickness = 0.1f;   // a particle's radius
    float resolution = 0.5f;  // particles lie thickness / resolution apart
    float mass = 0.1f;        // of one particle
    bool closed = false;      // it runs back to the first point, and its ends hold each other

    void Generate();  // after each change
    int activeParticleCount() const { return places_.count(); }

private:
    friend class Rope;
    List<Vector3> places_;
    List<int> groups_;  // the particle at each control point
    float spacing_ = 0;
};

// Lets ropes meet the collider of its object, 3D or 2D. A trigger is reported, but stops nothing.
class RopeCollider : public Component {
public:
    void OnEnable() override;  // adds a RopeBody to the collider's body
    void OnDisable() override;
};

// Ropes push the body of this object, unless told not to.
class RopeBody : public Component {
public:
    bool kinematicForParticles = false;
};

enum class RopeAttachmentType {
    Static,   // the particle follows the target
    Dynamic,  // it and the target's body pull each other; without a body it is let go
};

// Ties the rope of this object, or of one above, to a target. The particle keeps the offset that it has when they first meet.
class RopeAttachment : public Component {
public:
    Ref<Transform> target;
    int particleGroup = 0;  // a control point; -1 is the last
    RopeAttachmentType attachmentType = RopeAttachmentType::Static;
    bool snap = false;  // no offset: a new rope is laid to the target

private:
    friend class Rope;
    Ref<Transform> boundTo_;
    Vector3 offset_;
};

// Ties a particle, by its number in the blueprint, to a place on a collider. They pull each other when that has a body.
struct RopePin {
    int particle = 0;
    Ref<Component> collider;
    Vector3 offset;
    float breakForce = Infinity;  // a stronger pull of the rope takes the pin away
};

struct RopeContact {
    Ref<Rope> rope;
    int particle = 0;  // counted along the rope as it is now
    Ref<RopeCollider> collider;
    Vector3 normal;      // from the collider to the rope
    float distance = 0;  // between their surfaces; near misses are reported too
    float normalImpulse = 0;
};

class RopeSolver : public Component {
public:
    Vector3 gravity{0, -9.81f, 0};                                 // in the solver's own space; changes act in the next step
    float damping = 0.5f;                                          // the share of their speed that particles lose in a second
    Event<Ref<RopeSolver>, const List<RopeContact>&> onCollision;  // after each step, also without contacts

    void FixedUpdate() override;

private:
    friend struct RopeStep;
    std::map<int, int> grips_;  // in how many places ropes held each body in the last step
};

class Rope : public Component {
public:
    struct Particle {
        Vector3 position, velocity;  // in the world
        float rest = 0;              // the length of the element that leads to the next one; 0: there is none
        int number = -1;             // in the blueprint
        bool tearing = false;        // that element goes at the next rebuild
    };
    // Where a particle is tied.
    struct Hold {
        int particle;
        Ref<Transform> target;
        Vector3 point;
        bool pulls;
    };

    float stiffness = 20000;      // the force that doubles its length
    float stretchingScale = 1;    // it strives for its rest length times this
    float maxCompression = 0;     // the share by which it may be shorter without pushing back
    float maxBending = 0;         // how far a particle may stand out between its neighbours before it is straightened
    bool selfCollisions = false;  // only kept
    PhysicsMaterial collisionMaterial{0.2f, 0};
    List<RopePin> pins;

    Ref<RopeBlueprint> blueprint() const { return blueprint_; }
    void blueprint(Ref<RopeBlueprint> v);  // lays it out anew; none takes it away
    const std::vector<Particle>& particles() const { return particles_; }
    float radius() const { return radius_; }
    float restLength() const;
    float currentLength() const;
    int elementCount() const;

    void Tear(int element);  // beyond the last: the last. It parts at the rebuild
    void RebuildConstraintsFromElements();
    void AddForce(Vector3 force, ForceMode mode = ForceMode::Force);  // shared among all particles
    std::vector<Hold> Holds();                                        // by its attachments and pins, along the rope

    void OnEnable() override;
    void OnDisable() override;

private:
    friend struct RopeStep;
    friend class RopeCursor;
    friend class RopeTubeRenderer;
    int StartOf(int element) const;  // its first particle; -1 without elements
    void LayOut();
    void GoAlong();
    void LayToHolds(const std::vector<Hold>& holds);

    Ref<RopeBlueprint> blueprint_;
    std::vector<Particle> particles_;
    List<int> groups_;
    float radius_ = 0, mass_ = 0, spacing_ = 0;
    bool closed_ = false, fresh_ = false;  // fresh: not yet simulated
    bool shown_ = false;                   // not yet since it was switched on or laid out
    Matrix4 laidFrom_;                     // where its object was when it was laid out
};

// Pays out and takes in the rope of its object.
class RopeCursor : public Component {
public:
    float cursorPosition = 0;  // where, from 0 to 1
    float sourcePosition = 0;  // only kept: all particles are alike
    bool direction = true;     // it takes in what lies towards the end

    void ChangeLength(float restLength);  // it never takes in a particle that is tied
};

// The outline of a tube; the last point repeats the first. A circle unless content says otherwise.
class RopeSection : public DataAsset {
public:
    RopeSection();
    List<Vector2> points;
    int segments() const { return points.count() - 1; }
};

// Shows the rope of its object through that object's mesh renderer.
class RopeTubeRenderer : public Component {
public:
    Ref<RopeSection> section;  // none: a circle
    Vector2 uvScale{1, 1};
    float uvAnchor = 0;       // where along the rope the texture stands still, from 0 to 1
    bool normalizeV = false;  // the texture spans the whole rope, not one unit
    float thicknessScale = 1;

    void Awake() override;
    void LateUpdate() override;

private:
    Ref<Mesh> mesh_;
};

// A cross-cut of a tube. They are blended by scaling and adding.
struct PathFrame {
    Vector3 position, tangent, normal, binormal;
    Vector4 color;
    float thickness = 0;

    PathFrame operator*(float f) const { return {position * f, tangent * f, normal * f, binormal * f, color * f, thickness * f}; }
    PathFrame operator+(const PathFrame& o) const {
        return {position + o.position, tangent + o.tangent, normal + o.normal,
                binormal + o.binormal, color + o.color,     thickness + o.thickness};
    }
};

}
