#include "engine/physics/3d/bullet.h"
#include "engine/data/jobs.h"
#include "engine/physics/box-cast.h"

namespace engine {

// ---- settings --------------------------------------------------------------------------------------------------------------------

struct PhysicsSettings {
    Vector3 gravity{0, -9.81f, 0};
    float contactOffset = 0.01f;
    int iterations = 6, velocityIterations = 1;
};
static PhysicsSettings settings;
bool Physics::autoSimulation = true, Physics::autoSyncTransforms = false, Physics::reuseCollisionCallbacks = false,
     Physics::queriesHitTriggers = true;

Vector3 Physics::gravity() { return settings.gravity; }
void Physics::gravity(Vector3 v) {
    if (!Usable("gravity", v)) return;
    if (settings.gravity == v) return;
    settings.gravity = v;
    for (auto* r : PhysicsWorld::the().bodies) r->WakeUp();
}
float Physics::defaultContactOffset() { return settings.contactOffset; }
void Physics::defaultContactOffset(float v) { settings.contactOffset = v; }
int Physics::defaultSolverIterations() { return settings.iterations; }
void Physics::defaultSolverIterations(int v) { settings.iterations = v; }
int Physics::defaultSolverVelocityIterations() { return settings.velocityIterations; }
void Physics::defaultSolverVelocityIterations(int v) { settings.velocityIterations = v; }

void Physics::IgnoreLayerCollision(int a, int b, bool ignore) { PhysicsWorld::Ignore(a, b, ignore); }
bool Physics::GetIgnoreLayerCollision(int a, int b) { return PhysicsWorld::Ignores(a, b); }
void Physics::IgnoreCollision(Ref<Collider> a, Ref<Collider> b, bool ignore) { PhysicsWorld::Ignore(a, b, ignore); }

static const Setting kept([] {
    std::array flags{Physics::autoSimulation, Physics::autoSyncTransforms, Physics::reuseCollisionCallbacks, Physics::queriesHitTriggers};
    return [s = settings, layers = PhysicsWorld::ignoredLayers(), flags] {
        Physics::gravity(s.gravity);
        settings = s;
        Physics::autoSimulation = flags[0];
        Physics::autoSyncTransforms = flags[1];
        Physics::reuseCollisionCallbacks = flags[2];
        Physics::queriesHitTriggers = flags[3];
        PhysicsWorld::ignoredLayers(layers);
    };
});

// ---- queries ---------------------------------------------------------------------------------------------------------------------

static bool Asked(const Collider& c, int mask, Triggers triggers) {
    if (!(mask >> (c.object->layer & 31) & 1) || !PhysicsWorld::Detected(c)) return false;
    return !c.isTrigger() || triggers == Triggers::Hit || (triggers == Triggers::Default && Physics::queriesHitTriggers);
}
RaycastHit PhysicsWorld::HitOf(Collider& c, const Cast& cast) {
    auto owner = OwnerOf(c);
    return {FromBullet(cast.point), FromBullet(cast.normal), cast.distance, Ref(&c), owner, owner->transform, Ref(Of(c).body)};
}

// Everything in the way or only the nearest. Only reads the world, and counts no references: for any thread.
using Crossing = std::pair<Collider*, Cast>;
static std::vector<Crossing> Crossings(const PhysicsWorld& w, Vector3 origin, float radius, Vector3 direction, float distance, int mask,
                                       Triggers triggers, bool nearestOnly) {
    std::vector<Crossing> found;
    Vector3 way = direction.normalized();
    if (way == Vector3::zero || !(distance > 0) || !w.tree.m_root) return found;
    // endless rays end where the world does
    btVector3 from = ToBullet(origin), to = ToBullet(way), middle = w.tree.m_root->volume.Center(), half = w.tree.m_root->volume.Extents();
    distance = std::min(distance, (middle - from).length() + half.length() + radius);
    Cast best{distance, {}, {}};
    Collider* nearest = nullptr;
    w.EachInWay(from, to, distance, radius, [&](Collider& c) {
        auto& s = PhysicsWorld::Of(c);
        if (!Asked(c, mask, triggers)) return;
        Cast cast = best;
        if (!CastInto(*s.shape, s.pose, from, to, radius, cast)) return;
        // Of a mesh that has left out only the triangles that it touches at the start.
        if (radius > 0 && s.shape->isConcave() && Overlap(btSphereShape(radius), Pose(origin, {}), *s.shape, s.pose)) return;
        if (!nearestOnly) found.emplace_back(&c, cast);
        else if (!nearest || cast.distance < best.distance || c.instanceId() < nearest->instanceId()) {
            best = cast;
            nearest = &c;
        }
    });
    if (nearest) found.emplace_back(nearest, best);
    return found;
}

// The same as hits, nearest first.
static List<RaycastHit> CastAll(Vector3 origin, float radius, Vector3 direction, float distance, int mask, Triggers triggers,
                                bool nearestOnly) {
    auto& w = PhysicsWorld::the().Sync();
    List<RaycastHit> hits;
    if (!Usable("a ray", origin, radius, direction)) return hits;
    for (auto& [collider, cast] : Crossings(w, origin, radius, direction, distance, mask, triggers, nearestOnly))
        hits.push_back(PhysicsWorld::HitOf(*collider, cast));
    std::sort(hits.begin(), hits.end(),
              [](auto& a, auto& b) { return std::pair(a.distance, a.collider.id()) < std::pair(b.distance, b.collider.id()); });
    return hits;
}

RaycastHit Physics::Raycast(Vector3 origin, Vector3 direction, float distance, int mask, Triggers triggers) {
    return First(CastAll(origin, 0, direction, distance, mask, triggers, true));
}
RaycastHit Physics::Linecast(Vector3 from, Vector3 to, int mask, Triggers triggers) {
    return Raycast(from, to - from, Vector3::Distance(from, to), mask, triggers);
}
RaycastHit Physics::SphereCast(Vector3 origin, float radius, Vector3 direction, float distance, int mask, Triggers triggers) {
    return First(CastAll(origin, radius, direction, distance, mask, triggers, true));
}
List<RaycastHit> Physics::RaycastAll(Vector3 origin, Vector3 direction, float distance, int mask, Triggers triggers) {
    return CastAll(origin, 0, direction, distance, mask, triggers, false);
}

List<RaycastHit> Physics::RaycastBatch(const List<Ray>& rays, float distance, int mask, int raysPerJob) {
    auto& w = PhysicsWorld::the().Sync();
    List<std::vector<Crossing>> found(rays.size());
    Jobs::ParallelFor(rays.count(), raysPerJob, [&](int begin, int end) {
        for (int i = begin; i < end; ++i)
            found[i] = Crossings(w, rays[i].origin, 0, rays[i].direction, distance, mask, Triggers::Default, true);
    }).Wait();
    List<RaycastHit> hits;
    for (auto& nearest : found) hits.push_back(nearest.empty() ? RaycastHit() : PhysicsWorld::HitOf(*nearest[0].first, nearest[0].second));
    return hits;
}

int Physics::RaycastNonAlloc(Vector3 origin, Vector3 direction, List<RaycastHit>& hits, float distance, int mask, Triggers triggers) {
    return Fill(hits, RaycastAll(origin, direction, distance, mask, triggers));
}

RaycastHit BoxCast(Vector3 centre, Vector3 halfExtents, Quaternion rotation, Vector3 direction, float distance, int mask,
                   Triggers triggers) {
    auto& w = PhysicsWorld::the().Sync();
    Vector3 way = direction.normalized();
    if (!Usable("a box on its way", centre, halfExtents, rotation, direction, distance) || way == Vector3::zero) return {};
    btBoxShape box(ToBullet(halfExtents));
    btTransform from = Pose(centre, rotation);
    Cast best{distance, {}, {}};
    Collider* nearest = nullptr;
    w.EachAlong(box, from, ToBullet(way * distance), [&](Collider& c) {
        auto& s = PhysicsWorld::Of(c);
        Cast cast = best;
        if (!Asked(c, mask, triggers) || !SweepInto(box, from, ToBullet(way), *s.shape, s.pose, cast)) return;
        if (!nearest || cast.distance < best.distance || c.instanceId() < nearest->instanceId()) {
            best = cast;
            nearest = &c;
        }
    });
    return nearest ? PhysicsWorld::HitOf(*nearest, best) : RaycastHit();
}

static List<Ref<Collider>> Overlapping(const btCollisionShape& shape, const btTransform& at, int mask, Triggers triggers) {
    auto& w = PhysicsWorld::the().Sync();
    List<Ref<Collider>> found;
    w.EachAlong(shape, at, {0, 0, 0}, [&](Collider& c) {
        if (Asked(c, mask, triggers) && Overlap(shape, at, *PhysicsWorld::Of(c).shape, PhysicsWorld::Of(c).pose)) found.push_back(Ref(&c));
    });
    std::sort(found.begin(), found.end());
    return found;
}
List<Ref<Collider>> Physics::OverlapSphere(Vector3 centre, float radius, int mask, Triggers triggers) {
    return Overlapping(btSphereShape(std::max(radius, 0.f)), Pose(centre, {}), mask, triggers);
}
List<Ref<Collider>> Physics::OverlapBox(Vector3 centre, Vector3 halfExtents, Quaternion rotation, int mask, Triggers triggers) {
    return Overlapping(btBoxShape(ToBullet(halfExtents)), Pose(centre, rotation), mask, triggers);
}
List<Ref<Collider>> Physics::OverlapCapsule(Vector3 a, Vector3 b, float radius, int mask, Triggers triggers) {
    return Overlapping(btCapsuleShape(radius, Vector3::Distance(a, b)), Pose((a + b) / 2, Quaternion::FromToRotation(Vector3::up, b - a)),
                       mask, triggers);
}
bool Physics::CheckSphere(Vector3 centre, float radius, int mask, Triggers triggers) {
    return !OverlapSphere(centre, radius, mask, triggers).empty();
}
int Physics::OverlapSphereNonAlloc(Vector3 centre, float radius, List<Ref<Collider>>& colliders, int mask, Triggers triggers) {
    return Fill(colliders, OverlapSphere(centre, radius, mask, triggers));
}

void Physics::Simulate(float step) { PhysicsWorld::the().Step(step); }
void Physics::SyncTransforms() { PhysicsWorld::the().Sync(); }

}

using namespace engine;

DESCRIBE(engine::Triggers) { VALUES(Default, Ignore, Hit) }
DESCRIBE(engine::RaycastHit) { FIELDS(point, normal, distance, collider, object, transform, body) }
DESCRIBE(engine::ContactPoint) { FIELDS(point, normal, separation, thisCollider, otherCollider) }
DESCRIBE(engine::Collision) { FIELDS(object, transform, collider, body, contacts, relativeVelocity, impulse) }
DESCRIBE(engine::Physics) {
    STATICS(autoSimulation, autoSyncTransforms, reuseCollisionCallbacks, queriesHitTriggers)
    PROPERTIES(gravity, defaultContactOffset, defaultSolverIterations, defaultSolverVelocityIterations)
    METHODS(GetIgnoreLayerCollision, IgnoreLayerCollision, IgnoreCollision, SyncTransforms, Simulate, RaycastAll, Linecast, OverlapSphere,
            CheckSphere)
    OVERLOAD(Raycast, RaycastHit(Vector3, Vector3, float, int, Triggers))
    OVERLOAD(Raycast, RaycastHit(Ray, float, int, Triggers))
}
