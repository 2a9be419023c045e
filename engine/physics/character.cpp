/*
 * Moves a capsule by casting it ahead and sliding along what it hits, not by forces. SimpleMove
 * turns a speed into a way for Move, which works on a local position through repeated sweeps and
 * sets the transform once at the end. The grounded flag that one Move leaves decides whether the
 * next SimpleMove goes on falling.
 */
#include "engine/physics/bullet.h"
#include "engine/physics/character.h"

namespace engine {

CharacterController::CharacterController() { radius(0.5f), height(2), center({}); }

// The way of the capsule until it touches something solid; the whole way when nothing is there.
float CharacterController::Sweep(Vector3 at, Vector3 way, RaycastHit& hit) const {
    float length = way.length();
    hit = {};
    if (length == 0) return 0;
    auto& w = PhysicsWorld::the();
    auto& s = *Collider::solver_;
    // The stored pose belongs to the object's present place, but Move is already further on, so
    // the difference is added.
    btTransform from(s.pose.getRotation(), s.pose.getOrigin() + ToBullet(at - transform->position()));
    btVector3 direction = ToBullet(way / length), min, max, endMin, endMax;
    s.shape->getAabb(from, min, max);
    endMin = min, endMax = max;
    // The box now spans both the start and the end of the way.
    min.setMin(endMin + direction * length), max.setMax(endMax + direction * length);
    w.Each(min, max, [&](Collider& c) {
        if (&c == this || c.isTrigger() || !w.Meet(*this, c)) return;
        auto& o = PhysicsWorld::Of(c);
        Cast cast{length, {}, {}};
        if (!SweepInto(*s.shape, from, direction, *o.shape, o.pose, cast)) return;
        // Each hit shortens the way for the casts after it, so the nearest one remains.
        length = cast.distance;
        hit = PhysicsWorld::HitOf(c, cast);
    });
    return length;
}

void CharacterController::Move(Vector3 delta) {
    auto& w = PhysicsWorld::the();
    w.Sync();
    if (Collider::solver_->seat < 0 || !Collider::solver_->shape) return;
    Vector3 start = transform->position(), at = start, left = delta;
    float walkable = std::cos(slopeLimit * DegToRad);
    List<ControllerHit> hits;
    grounded_ = false;
    auto go = [&](Vector3 way, RaycastHit& hit) {                  // stays its skin's width away from everything
        // Stops a quarter of the skin short: with 0.08, a hit after 1 unit gives 0.98.
        float gone = std::max(0.f, Sweep(at, way, hit) - (hit ? skinWidth / 4 : 0));
        at += way.normalized() * gone;
        return gone;
    };
    for (int i = 0; i < 4 && left.length() > 1e-5f; ++i) {
        RaycastHit hit;
        Vector3 way = left.normalized();
        left -= way * go(left, hit);
        if (!hit) break;
        hits.push_back({hit.collider, hit.object, hit.body, hit.point, hit.normal, way});
        if (hit.normal.y >= walkable) grounded_ = true;
        // up a stair: over its edge, on, and down again
        Vector3 flat(left.x, 0, left.z);
        if (std::fabs(hit.normal.y) < walkable && flat.length() > 1e-4f && stepOffset > 0) {
            Vector3 before = at;
            RaycastHit above, ahead, below;
            go({0, stepOffset, 0}, above);
            float on = go(flat, ahead);
            // Down only by the height really gained, as a ceiling may have cut the rise short.
            go({0, before.y - at.y, 0}, below);
            if (on > 1e-3f && below && below.normal.y >= walkable) {
                grounded_ = true;
                left = {};
                break;
            }
            // No walkable stair, so the trial is undone and the capsule slides instead.
            at = before;
        }
        left = Vector3::ProjectOnPlane(left, hit.normal);
        if (hit.normal.y > 0 && hit.normal.y < walkable) left.y = std::min(left.y, 0.f);           // too steep to climb
    }
    transform->position(at);
    // From the way really covered, so walking against a wall gives about zero.
    velocity_ = Time::frameTime() > 0 ? (at - start) / Time::frameTime() : Vector3();
    // Told last, so that handlers find the position and velocity already set.
    for (auto& h : hits) if (h.collider) Tell(object, Hook::OnControllerHit, [&](Component& c) { c.OnControllerHit(h); });
}

void CharacterController::SimpleMove(Vector3 speed) {
    float time = Time::frameTime();
    fallSpeed_ = grounded_ ? 0 : fallSpeed_;
    // Gravity acts on the ground too: without this push down, a level Move would find no floor and
    // clear the grounded flag.
    fallSpeed_ += Physics::gravity().y * time;
    Move(Vector3(speed.x, fallSpeed_, speed.z) * time);
}

}

using namespace engine;

DESCRIBE(engine::ControllerHit) { FIELDS(collider, object, body, point, normal, moveDirection) }
DESCRIBE(engine::CharacterController, CapsuleCollider) {
    FIELDS(slopeLimit, stepOffset, skinWidth)
    VIEWS(isGrounded, velocity)
    METHODS(Move, SimpleMove)
}
