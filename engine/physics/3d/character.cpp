#include "engine/physics/3d/bullet.h"
#include "engine/physics/character.h"

namespace engine {

CharacterController::CharacterController() {
    radius(0.5f);
    height(2);
    center({});
}

// The way of the capsule until it touches something solid; the whole way when nothing is there.
float CharacterController::Sweep(Vector3 at, Vector3 way, RaycastHit& hit) const {
    float length = way.length();
    hit = {};
    if (length == 0) return 0;
    auto& w = PhysicsWorld::the();
    auto& s = *Collider::solver_;
    btTransform from(s.pose.getRotation(), s.pose.getOrigin() + ToBullet(at - transform->position()));
    btVector3 direction = ToBullet(way / length);
    w.EachAlong(*s.shape, from, ToBullet(way), [&](Collider& c) {
        if (&c == this || c.isTrigger() || !w.Meet(*this, c)) return;
        auto& o = PhysicsWorld::Of(c);
        Cast cast{length, {}, {}};
        if (!SweepInto(*s.shape, from, direction, *o.shape, o.pose, cast)) return;
        length = cast.distance;
        hit = PhysicsWorld::HitOf(c, cast);
    });
    return length;
}

void CharacterController::Move(Vector3 delta) {
    if (!Usable("a character's way", delta)) return;
    PhysicsWorld::the().Sync();
    if (!Collider::solver_->on || !Collider::solver_->shape) return;
    Vector3 start = transform->position(), at = start;
    float walkable = std::cos(slopeLimit * DegToRad), lowest = bounds().min().y;
    List<ControllerHit> hits;
    grounded_ = false;
    auto go = [&](Vector3 way, RaycastHit& hit) {  // stays away from everything by a part of its skin
        float gone = std::max(0.f, Sweep(at, way, hit) - (hit ? skinWidth / 4 : 0));
        at += way.normalized() * gone;
        if (hit) hits.push_back({hit.collider, hit.object, hit.body, hit.point, hit.normal, way.normalized()});
        return gone;
    };
    // How far above the feet the thing that was hit has a level top, if that is within reach: the edge of a stair.
    auto stair = [&](const RaycastHit& hit) {
        float feet = lowest + at.y - start.y, rise = -1;
        Vector3 above = Vector3(hit.point.x, feet + stepOffset, hit.point.z) - Vector3(hit.normal.x, 0, hit.normal.z).normalized() * 0.02f;
        for (auto& top : Physics::RaycastAll(above, Vector3::down, stepOffset + skinWidth, -1, Triggers::Ignore))
            if (!(top.collider == this) && top.normal.y >= walkable) rise = std::max(rise, top.point.y - feet);
        return rise;
    };

    // What has come up under his feet raises him.
    RaycastHit risen;
    Vector3 step = Vector3::up * stepOffset;
    float gone = Sweep(at + step, -step, risen);
    if (risen.normal.y >= walkable && gone > 0 && gone < stepOffset - 0.001f) at.y += stepOffset - gone;

    Vector3 left(delta.x, 0, delta.z);
    for (int i = 0; i < 4 && left.length() > 1e-5f; ++i) {  // aside, along walls and up slopes and stairs
        RaycastHit hit, above;
        Vector3 way = left.normalized();
        left -= way * go(left, hit);
        if (!hit) break;
        if (hit.normal.y >= walkable) {
            if (i) go({0, skinWidth / 40, 0}, above);  // off the ground, or he would be caught where two slopes meet
            left = Vector3::ProjectOnPlane(left, hit.normal);
            grounded_ |= delta.y < 0;
        } else if (float rise = stair(hit); rise > 0) {
            go({0, rise + skinWidth / 4, 0}, above);
            grounded_ = true;
        } else left = Vector3::ProjectOnPlane(left, Vector3(hit.normal.x, 0, hit.normal.z).normalized());
    }
    left = {0, delta.y, 0};
    for (int i = 0; i < 3 && left.length() > 1e-5f; ++i) {  // up or down, and off what is too steep to stand on
        RaycastHit hit;
        left -= left.normalized() * go(left, hit);
        if (!hit) break;
        grounded_ |= delta.y < 0 && (hit.normal.y >= walkable || stair(hit) >= -skinWidth);
        if (grounded_) break;
        left = Vector3::ProjectOnPlane(left, hit.normal);
    }
    transform->position(at);
    velocity_ = Time::frameTime() > 0 ? (at - start) / Time::frameTime() : Vector3();
    for (auto& h : hits)
        if (h.collider) Tell(object, Hook::OnControllerHit, [&](Component& c) { c.OnControllerHit(h); });
}

void CharacterController::SimpleMove(Vector3 speed) {
    float time = Time::frameTime();
    fallSpeed_ = grounded_ ? 0 : fallSpeed_;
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
