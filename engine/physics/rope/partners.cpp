#include "engine/physics/rope/partners.h"

namespace engine {

static List<Ref<RopeCollider>> ropeColliders;

void RopeCollider::OnEnable() {
    ropeColliders.Add(Ref(this));
    if (auto body = GetComponentInParent<RigidBody>()) body->object->NeedComponent<RopeBody>();
    else if (auto flat = GetComponentInParent<RigidBody2D>()) flat->object->NeedComponent<RopeBody>();
}
void RopeCollider::OnDisable() { ropeColliders.Remove(Ref(this)); }

RopeLoad::RopeLoad(const Component& of) : body(of.GetComponent<RigidBody>()), flat(of.GetComponent<RigidBody2D>()) {
    auto take = [&](auto& b, auto collider, bool free) {
        centre = b->worldCenterOfMass();
        velocity = b->velocity();
        auto link = of.GetComponent<RopeBody>();
        auto frozen = [&](Freeze f) { return (b->constraints() & f) == f; };
        if (free && !frozen(Freeze::Position) && !(link && link->kinematicForParticles)) mass = b->mass();
        gyration = frozen(Freeze::Rotation) ? Infinity
                   : collider               ? std::max(collider->bounds().extents().lengthSquared() / 6, 1e-4f)
                                            : 0.1f;
    };
    if (body) {
        take(body, of.GetComponentInChildren<Collider>(), !body->isKinematic());
        spin = body->angularVelocity();
    } else {
        take(flat, of.GetComponentInChildren<Collider2D>(), flat->bodyType() == BodyType2D::Dynamic);
        spin.z = flat->angularVelocity() * DegToRad;
    }
}

void RopeLoad::Push(Vector3 impulse, Vector3 point) const {
    if (grips > gripsBefore) impulse *= float(gripsBefore) / float(grips);  // more of its mass was counted on than it has
    if (body) body->AddForceAtPosition(impulse, point, ForceMode::Impulse);
    else flat->AddForceAtPosition(impulse, point, ForceMode::Impulse);
}

static bool TakesPart(const Collider& c) { return c.enabled() && (!c.attachedBody() || c.attachedBody()->detectCollisions()); }
static bool TakesPart(const Collider2D& c) { return c.enabled() && (!c.attachedBody() || c.attachedBody()->simulated()); }

std::vector<RopeObstacle> RopeObstacle::All() {
    std::vector<RopeObstacle> all;
    auto add = [&](RopeObstacle o, auto& collider) {
        Bounds box = collider->bounds();
        if (o.flat) box.size.z = Infinity;
        o.solid = !collider->isTrigger();
        o.min = box.min();
        o.max = box.max();
        all.push_back(std::move(o));
    };
    for (auto& owner : ropeColliders) {
        if (auto c = owner->GetComponent<Collider>(); c && TakesPart(*c)) add({.owner = owner, .collider = c}, c);
        else if (auto f = owner->GetComponent<Collider2D>(); f && TakesPart(*f)) add({.owner = owner, .flat = f}, f);
    }
    return all;
}

RopeObstacle::Surface RopeObstacle::Nearest(Vector3 to) const {
    to -= travel;
    Vector3 way = to - Closest(to);
    if (float distance = way.length(); distance > 1e-4f) return {way / distance, distance};

    // Inside: the shortest way out, straight from the middle or along one of the collider's axes.
    Bounds box = collider ? collider->bounds() : flat->bounds();
    auto& t = *owner->transform;
    Surface best{Vector3::up, -Infinity};
    for (Vector3 out : {to - box.center, t.up(), -t.up(), t.right(), -t.right(), t.forward(), -t.forward()}) {
        out = Vector3(out.x, out.y, flat ? 0 : out.z).normalized();
        if (out == Vector3::zero) continue;
        float distance = Vector3::Dot(to - Closest(to + out * (10 * box.size.length())), out);
        if (distance > best.distance) best = {out, distance};
    }
    return best;
}

}

DESCRIBE(engine::RopeCollider, engine::Component) {}
DESCRIBE(engine::RopeBody, engine::Component) { FIELDS(kinematicForParticles) }
