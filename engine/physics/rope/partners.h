#pragma once
#include "engine/physics/rope.h"

// What ropes meet, 3D and 2D alike, as it stands before a step. For the source files of this folder only.
namespace engine {

// A body that a rope is tied to or presses on.
struct RopeLoad {
    Ref<RigidBody> body;
    Ref<RigidBody2D> flat;
    Vector3 centre, velocity, spin;
    float mass = 0;       // 0: ropes can't move it
    float gyration = 0;   // about the square of its radius of inertia
    int gripsBefore = 1;  // its mass is shared among the places where ropes hold it: so many in the last step,
    int grips = 0;        // and in this one
    // The last rope whose turn it was among those tied to it: a rope doesn't meet the loose body at its end.
    const Rope* tied = nullptr;

    explicit RopeLoad(const Component& of);
    Vector3 VelocityAt(Vector3 point) const { return velocity + Vector3::Cross(spin, point - centre); }
    // What one grip feels of it, at this distance from its middle.
    float MassAt(float lever) const { return mass / float(gripsBefore) / (1 + lever * lever / gyration); }
    void Push(Vector3 impulse, Vector3 point) const;
};

struct RopeObstacle {
    struct Surface {
        Vector3 normal;
        float distance;  // negative inside
    };
    Ref<RopeCollider> owner;
    Ref<Collider> collider;
    Ref<Collider2D> flat;  // reaches through all depths
    bool solid = true;
    Vector3 min, max, travel;  // travel: in this step; the box is where that ends
    RopeLoad* load = nullptr;

    static std::vector<RopeObstacle> All();
    bool Near(Vector3 low, Vector3 high) const {
        return low.x <= max.x && high.x >= min.x && low.y <= max.y && high.y >= min.y && low.z <= max.z && high.z >= min.z;
    }
    Surface Nearest(Vector3 to) const;

private:
    Vector3 Closest(Vector3 p) const { return collider ? collider->ClosestPoint(p) : Vector3(flat->ClosestPoint(p), p.z); }
};

}
